#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <array>

/// Whether a triangle and a box in space share a point; touching counts. The box has a centre, three
/// perpendicular unit vectors as axes, and an extent to either side along each.
namespace cadcam
{

template <class T>
using kxTriangle3d = std::array<kxTPoint3d<T>, 3>;
template <class T>
using kxBoxAxes3d = std::array<kxTPoint3d<T>, 3>;

template <class T>
bool kxTriangleBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center, const kxBoxAxes3d<T>& axes,
                          const kxTPoint3d<T>& halfExtents);

/// For a box along the coordinate axes.
template <class T>
bool kxTriangleAlignedBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center,
                                 const kxTPoint3d<T>& halfExtents);
template <class T>
bool kxTriangleOrientedBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center,
                                  const kxBoxAxes3d<T>& axes, const kxTPoint3d<T>& halfExtents);

} // namespace cadcam
