#pragma once

#include "cadcam/geometry/plane/kx2dLine.h"

#include <vector>

namespace cadcam
{

/// Whether any of the segments cross, overlap or touch. Two of them may share an end point when no
/// third one meets them there. Those without length are left out.
///
/// A line sweeps over the segments, and only those next to each other on it are compared: n segments
/// take about n log n steps.
template <class T>
bool DoSegmentsMeet(const std::vector<kx2dLine<T>>& segments);

} // namespace cadcam
