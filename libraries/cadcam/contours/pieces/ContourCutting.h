#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// Cuts chains at distances along them, which come in ascending order. A cut is not made next to the end
/// of an element or segment, nor twice in one place.
namespace cadcam::kx2dContourUtils
{

/// A copy whose lines and arcs end at the distances. Elements next to without length are left out.
template <class T>
kx2dContour<T> CutContourAtLengths(const kx2dContour<T>& contour, const std::vector<T>& lengths);
template <class T>
kx2dPolyLine<T> InsertPointsAtLengths(const kx2dPolyLine<T>& polyLine, const std::vector<T>& lengths);

/// The pieces between the distances. What comes before the first cut is joined to what comes after the
/// last one, as on a closed contour; so that piece comes first.
template <class T>
std::vector<kx2dContour<T>> SplitContourAtLengths(const kx2dContour<T>& contour, const std::vector<T>& lengths);

} // namespace cadcam::kx2dContourUtils
