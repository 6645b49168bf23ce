#pragma once

#include "solid/convex/shapes/OwnedConvex.h"

namespace convex
{

/// The convex as it stands under a placement, as a shape of its own.
OwnedConvex MakePlaced(const OwnedConvex& shape, const DT_Placement& placement);

/// The convex hull of two convexes.
OwnedConvex MakeHull(const OwnedConvex& first, const OwnedConvex& second);

/// The Minkowski sum: all sums of a point of each. Where one of them is a ball, a point or a disk, the sum is again a
/// plain convex: a rounded or a truncated shape answers as fast as the one it is made from.
OwnedConvex MakeMinkowski(const OwnedConvex& first, const OwnedConvex& second);

} // namespace convex
