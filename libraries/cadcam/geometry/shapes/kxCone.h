/*
 * Builds a truncated cone whose second radius is fixed at 0, and leaves volume, area, box and
 * visiting to the base classes.
 */
#pragma once

#include "cadcam/geometry/shapes/kxTruncatedCone.h"

namespace cadcam
{

/// The truncated cone that ends in a tip, its second centre.
template <class T>
class kxCone : public kxTruncatedCone<T>
{
public:
    kxCone() : kxCone({0, 0, 0}, 50, {0, 0, 100}) {}
    // The bit for the second disc may stay set, as a radius of 0 adds no area.
    kxCone(const kxTPoint3d<T>& center1, T radius, const kxTPoint3d<T>& center2,
           std::uint32_t surfaceMask = kxAllSurfaces)
        : kxTruncatedCone<T>(center1, radius, center2, 0, surfaceMask)
    {
    }
    template <PointPointer<T> Pointer>
    kxCone(const Pointer& center1, T radius, const Pointer& center2, std::uint32_t surfaceMask = kxAllSurfaces)
        : kxCone(kx3dShape<T>::CoordinatesOf(center1), radius, kx3dShape<T>::CoordinatesOf(center2), surfaceMask)
    {
    }
};

} // namespace cadcam
