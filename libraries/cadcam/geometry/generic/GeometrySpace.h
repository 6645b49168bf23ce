#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dGeometry.h"

#include <utility>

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
    using Arc = kx2dArc<T>;
    using Contour = kx2dContour<T>;
    using PointGeometry = kx2dPoint<T>;
};

template <class T>
struct kx3dSpace
{
    using Scalar = T;
    using Point = kxTPoint3d<T>;
    using Box = kx3dBoundingBox<T>;
    using Geometry = kx3dGeometry<T>;
    using Line = kx3dLine<T>;
    using Arc = kx3dArc<T>;
    using Contour = kx3dContour<T>;
    using PointGeometry = kx3dPoint<T>;
};

template <class T>
kx2dSpace<T> GetSpace(const kx2dGeometry<T>&);
template <class T>
kx3dSpace<T> GetSpace(const kx3dGeometry<T>&);

/// The space of a geometry of any kind, its coordinates and its points.
template <class Geometry>
using SpaceOf = decltype(GetSpace(std::declval<const Geometry&>()));
template <class Geometry>
using ScalarOf = typename SpaceOf<Geometry>::Scalar;
template <class Geometry>
using PointOf = typename SpaceOf<Geometry>::Point;

} // namespace cadcam
