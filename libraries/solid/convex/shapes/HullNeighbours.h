#pragma once

#include "solid/convex/math/Vector.h"

#include <cstdint>
#include <vector>

namespace convex
{

/// For every point the corners of the convex hull that it shares an edge with, sorted; none for a
/// point that is no corner. Empty when the points span no volume or can't be hulled for another reason.
std::vector<std::vector<std::uint32_t>> HullNeighbourLists(const std::vector<Vector>& points);

} // namespace convex
