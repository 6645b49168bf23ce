/*
 * Adds the z size, the volume and a chainable inflation to the shared box. Size and volume of the
 * empty box are zero, but inflating it throws.
 */
#pragma once

#include "cadcam/geometry/bounds/kxBoundingBox.h"

namespace cadcam
{

template <class T>
struct kx3dBoundingBox : kxBoundingBox<kxTPoint3d<T>>
{
    using kxBoundingBox<kxTPoint3d<T>>::kxBoundingBox;

    constexpr T GetSizeZ() const { return this->GetSize(&kxTPoint3d<T>::z); }
    constexpr T GetVolume() const { return this->GetSizeX() * this->GetSizeY() * GetSizeZ(); }

    kx3dBoundingBox& Inflate(T dx, T dy, T dz)
    {
        this->InflateBy({dx, dy, dz});
        return *this;
    }
};

} // namespace cadcam
