#pragma once

#include "cadcam/geometry/shapes/kxAxialShape.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

/// A torus with its hole filled: a disc swept by a ball. The disc lies in the middle between the
/// two centres, whose distance is the diameter of the ball.
template <class T>
class kxClosedTorus : public kxAxialShape<T>
{
public:
    kxClosedTorus() : kxClosedTorus({0, 0, 0}, {0, 0, 50}, 100) {}
    /// kxException when the centres coincide.
    kxClosedTorus(const kxTPoint3d<T>& center1, const kxTPoint3d<T>& center2, T radius)
        : kxAxialShape<T>(center1, center2, GeometryConstants<T>::relativeTolerance), m_radius(radius)
    {
    }
    template <PointPointer<T> Pointer>
    kxClosedTorus(const Pointer& center1, const Pointer& center2, T radius)
        : kxClosedTorus(kx3dShape<T>::CoordinatesOf(center1), kx3dShape<T>::CoordinatesOf(center2), radius)
    {
    }

    using kx3dShape<T>::AcceptVisitor;
    void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// Of the disc.
    T GetRadius() const { return m_radius; }
    /// The radius of the ball.
    T GetHalfCenterDistance() const { return this->GetCenterDistance() / 2; }

    /// Both throw "This function is not implemented yet.".
    T GetVolume() const override { ThrowNotImplementedYet(); }
    T GetSurfaceArea() const override { ThrowNotImplementedYet(); }

private:
    [[noreturn]] static void ThrowNotImplementedYet()
    {
        throw misc::kxException(0, L"This function is not implemented yet.");
    }
    /// Encloses the cylinder around the body, so it is larger than needed when the axis is oblique.
    kx3dBoundingBox<T> CalculateBoundingBox() const override
    {
        const T reach = GetHalfCenterDistance() + m_radius;
        return this->GetBoxOfDiscs(reach, reach);
    }

    T m_radius;
};

} // namespace cadcam
