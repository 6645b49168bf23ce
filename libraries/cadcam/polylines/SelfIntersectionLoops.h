#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Cuts a polyline where it meets itself, and appends the pieces in order: each loop, from the segment
/// that is met to the one that meets it, and what lies between the loops. Together they hold every
/// segment once; repeated points go. Of nested loops the inner one is cut. The tolerance is a share of
/// a segment, by which it may miss the other.
template <class T>
void SplitAtSelfIntersectionLoops(const kx2dPolyLine<T>& polyLine, std::vector<kx2dPolyLine<T>>& pieces, T tolerance);

} // namespace cadcam
