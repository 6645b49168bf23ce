#pragma once

#include "cadcam/offset/kx2dContourOffsetGraph.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace cadcam
{

struct OffsetBoundaryPart
{
    OffsetCurve curve;
    std::size_t edge = 0;    ///< that it is the offset of, or after which it leads round the vertex
    bool isJunction = false; ///< round a vertex
};
/// Parts that follow each other, the first also the last one.
using OffsetLoop = std::vector<OffsetBoundaryPart>;

/// The curves on which every point is as far from the contours of a graph as the distance, and none closer. They
/// run with the contours on their left.
///
/// What belongs together is decided at a distance that is larger by the shift: there nothing touches by chance,
/// as shapes of round measures like to. So gaps of up to twice the shift close. Nothing comes back when the
/// curves don't close; another shift may help then. Curves that are closer than the rounding can't be told apart.
std::optional<std::vector<OffsetLoop>> TraceOffsetBoundary(const kx2dContourOffsetGraph& graph, double distance,
                                                           double shift, double rounding);

} // namespace cadcam
