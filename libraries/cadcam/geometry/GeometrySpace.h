#pragma once

#include "cadcam/geometry/kx2dGeometry.h"
#include "cadcam/geometry/kx3dGeometry.h"

namespace cadcam
{

/// The types of the plane and of space, for what is written once for both.
template <class T>
struct kx2dSpace
{
    using Scalar = T;
    using Point = kxTPoint2d<T>;
    using Box = kx2dBoundingBox<T>;
    using Geometry = kx2dGeometry<T>;
    using Line = kx2dLine<T>;
};

template <class T>
struct kx3dSpace
{
    using Scalar = T;
    using Point = kxTPoint3d<T>;
    using Box = kx3dBoundingBox<T>;
    using Geometry = kx3dGeometry<T>;
    using Line = kx3dLine<T>;
};

} // namespace cadcam
