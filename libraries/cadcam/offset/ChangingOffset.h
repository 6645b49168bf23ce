#pragma once

#include "cadcam/offset/OffsetCurve.h"

#include <vector>

/// Offsets ways of straight segments to their right: each segment moves across itself, round a corner goes an arc, and
/// what comes too close to any segment, corner or open end is cut away. The results are runs of curves that meet
/// exactly.
///
/// A way has at least one point, and no two neighbours are equal. The nearer to the origin, the more exact it is.
namespace cadcam
{

/// By another distance at each point, which changes evenly in between. The way has a length.
///
/// A closed way that doesn't cross itself bounds a region, and so does its offset: where a large distance reaches
/// through the region and beyond a small one on its far side, the offset follows the large one.
std::vector<std::vector<OffsetCurve>> OffsetByDistances(const std::vector<OffsetCurve::Point>& points,
                                                        std::vector<double> distances);

/// All together, by one positive distance.
std::vector<std::vector<OffsetCurve>> OffsetByDistance(const std::vector<std::vector<OffsetCurve::Point>>& ways,
                                                       double distance);

} // namespace cadcam
