#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <functional>
#include <vector>

namespace cadcam
{

/// Whether the result holds a place, by whether the first region and the second do.
using OverlayRule = std::function<bool(bool isInFirst, bool isInSecond)>;

/// Combines two regions however their boundaries cross, touch or run along each other, and whatever
/// else is wrong with them. Points no further apart than rounding become one.
///
/// Holes run against the boundaries around them. What several boundaries enclose belongs to the region,
/// also where they overlap.
///
/// The result runs clockwise around its region and counter-clockwise around holes. No polyline passes a
/// point twice, but several may pass the same one.
template <class T>
std::vector<kx2dPolyLine<T>> OverlayPolygons(const std::vector<kx2dPolyLine<T>>& first,
                                             const std::vector<kx2dPolyLine<T>>& second, const OverlayRule& rule);

} // namespace cadcam
