#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <span>

/// The two searches behind kx2dSelfIntersectionChecker, for contours or polylines that it has
/// validated.
namespace cadcam
{

/// Compares every piece with every other one.
template <class Item>
bool IsSelfIntersectingByPairs(std::span<const Item> items);

/// For figures of straight pieces.
template <class Item>
bool IsSelfIntersectingBySweepLine(std::span<const Item> items);

} // namespace cadcam
