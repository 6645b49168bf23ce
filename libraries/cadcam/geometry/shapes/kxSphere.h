/*
 * Describes a ball by centre and radius, with closed formulas for volume, area and box. Nothing
 * here changes it after construction, so it never has to invalidate the box kept by the base.
 */
#pragma once

#include "cadcam/geometry/shapes/kx3dShape.h"

#include <numbers>

namespace cadcam
{

template <class T>
class kxSphere : public kx3dShape<T>
{
public:
    kxSphere() : kxSphere({}, 100) {}
    kxSphere(const kxTPoint3d<T>& center, T radius) : m_center(center), m_radius(radius) {}
    template <PointPointer<T> Pointer>
    kxSphere(const Pointer& center, T radius) : kxSphere(kx3dShape<T>::CoordinatesOf(center), radius)
    {
    }

    using kx3dShape<T>::AcceptVisitor;
    // Would hide the overload for object visitors without the using declaration above.
    void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    const kxTPoint3d<T>& GetCenter() const { return m_center; }
    T GetRadius() const { return m_radius; }

    T GetVolume() const override { return 4 * std::numbers::pi_v<T> / 3 * m_radius * m_radius * m_radius; }
    T GetSurfaceArea() const override { return 4 * std::numbers::pi_v<T> * m_radius * m_radius; }

private:
    kx3dBoundingBox<T> CalculateBoundingBox() const override
    {
        // A ball reaches its radius along every axis: radius 100 about the origin gives -100 to
        // 100.
        const kxTPoint3d<T> extent(m_radius, m_radius, m_radius);
        return {m_center - extent, m_center + extent};
    }

    kxTPoint3d<T> m_center;
    T m_radius;
};

} // namespace cadcam
