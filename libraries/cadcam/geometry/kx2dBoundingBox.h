#pragma once

#include "cadcam/geometry/kxBoundingBox.h"

namespace cadcam
{

template <class T>
struct kx2dBoundingBox : kxBoundingBox<kxTPoint2d<T>>
{
    using kxBoundingBox<kxTPoint2d<T>>::kxBoundingBox;

    kx2dBoundingBox& Inflate(T dx, T dy)
    {
        this->InflateBy({dx, dy});
        return *this;
    }
};

} // namespace cadcam
