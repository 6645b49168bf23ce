#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <array>
#include <vector>

namespace WMAdapter
{

template <class T>
using Triangle2d = std::array<cadcam::kxTPoint2d<T>, 3>;

/// Cuts a region into triangles, each counter-clockwise. The first of the closed polylines is its border,
/// the others are holes inside; they may run either way. A border without area has no triangles.
///
/// kxWMException 7053 when polylines cross, or touch so that they pinch the region.
template <class T>
std::vector<Triangle2d<T>> TriangulatePolygon(const std::vector<cadcam::kx2dPolyLine<T>>& polygon);

/// A closed polyline as the edges of those triangles follow it: without its spikes, where it turns straight back.
/// Empty when it has nothing else.
template <class T>
cadcam::kx2dPolyLine<T> GetTriangulatedBorder(const cadcam::kx2dPolyLine<T>& outline);

} // namespace WMAdapter
