/*
 * Hands one radius to both ends of the centre-line body, whose formulas for volume, area and box
 * then yield those of a cylinder.
 */
#pragma once

#include "cadcam/geometry/shapes/kxCenterlineShape.h"

namespace cadcam
{

/// Between the centres of its two ends: kxCylinder<double>({0, 0, -30}, 100, {0, 0, 30}) has the radius 100 and is 60
/// high.
template <class T>
class kxCylinder : public kxCenterlineShape<T>
{
public:
    kxCylinder() : kxCylinder({0, 0, -50}, 50, {0, 0, 50}) {}
    // Clearing both disc bits leaves the area of an open tube, while volume and bounding box stay
    // those of the solid.
    kxCylinder(const kxTPoint3d<T>& center1, T radius, const kxTPoint3d<T>& center2,
               std::uint32_t surfaceMask = kxAllSurfaces)
        : kxCenterlineShape<T>(center1, radius, center2, radius, surfaceMask)
    {
    }
    template <PointPointer<T> Pointer>
    kxCylinder(const Pointer& center1, T radius, const Pointer& center2, std::uint32_t surfaceMask = kxAllSurfaces)
        : kxCylinder(kx3dShape<T>::CoordinatesOf(center1), radius, kx3dShape<T>::CoordinatesOf(center2), surfaceMask)
    {
    }

    using kx3dShape<T>::AcceptVisitor;
    void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    // Either end would do: both got the same value and no setter changes one alone.
    T GetRadius() const { return this->GetRadius1(); }
};

} // namespace cadcam
