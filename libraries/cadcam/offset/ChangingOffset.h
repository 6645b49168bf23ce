#pragma once

#include "cadcam/offset/OffsetCurve.h"

#include <vector>

namespace cadcam
{

/// Offsets a way of straight segments to its right, by another distance at each of its points. In between the
/// distance changes evenly and is measured across the segment; round a corner goes an arc of the distance there.
/// What comes closer to a segment or a corner than that is cut away.
std::vector<OffsetCurve> OffsetByDistances(const std::vector<OffsetCurve::Point>& points,
                                           const std::vector<double>& distances);

} // namespace cadcam
