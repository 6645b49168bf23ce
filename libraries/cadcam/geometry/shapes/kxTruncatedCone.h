/*
 * Passes two independent radii to the centre-line body, which does the calculations, and adds the
 * dispatch to shape visitors.
 */
#pragma once

#include "cadcam/geometry/shapes/kxCenterlineShape.h"

namespace cadcam
{

template <class T>
class kxTruncatedCone : public kxCenterlineShape<T>
{
public:
    // The second radius is 0, so the default body ends in a tip.
    kxTruncatedCone() : kxTruncatedCone({0, 0, -50}, 50, {0, 0, 50}, 0) {}
    kxTruncatedCone(const kxTPoint3d<T>& center1, T radius1, const kxTPoint3d<T>& center2, T radius2,
                    std::uint32_t surfaceMask = kxAllSurfaces)
        : kxCenterlineShape<T>(center1, radius1, center2, radius2, surfaceMask)
    {
    }
    template <PointPointer<T> Pointer>
    kxTruncatedCone(const Pointer& center1, T radius1, const Pointer& center2, T radius2,
                    std::uint32_t surfaceMask = kxAllSurfaces)
        : kxTruncatedCone(kx3dShape<T>::CoordinatesOf(center1), radius1, kx3dShape<T>::CoordinatesOf(center2), radius2,
                          surfaceMask)
    {
    }

    using kx3dShape<T>::AcceptVisitor;
    // Here the object has the static type kxTruncatedCone, so a derived cone arrives at that
    // overload too.
    void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
