#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <array>
#include <cstdint>
#include <vector>

/// Convex hulls that Wild Magic computes. Points without extent in every dimension, within epsilon
/// or the rounding, have no hull: the result is empty.
namespace WMAdapter
{

/// Three points for every triangle of the hull, counter-clockwise seen from outside. Unless it is
/// exact, points are rounded to a grid of a millionth of their extent, and what is only twenty of its
/// cells thick counts as flat.
template <class T>
void ConvexHull3d(const std::vector<cadcam::kxTPoint3d<T>>& points, std::vector<cadcam::kxTPoint3d<T>>& hull, T epsilon,
                  bool isExact = false);

/// A closed polyline, counter-clockwise.
template <class T>
void ConvexHull2d(const std::vector<cadcam::kxTPoint2d<T>>& points, cadcam::kx2dPolyLine<T>& hull, T epsilon);

} // namespace WMAdapter
