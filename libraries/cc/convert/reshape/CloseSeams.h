#pragma once

#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <span>

/// Joining primitives lengthens their sides as they end. Over a wide gap a cone then runs out of the tool, and a round
/// end is filled up to a cylinder. These close gaps and seams beforehand, without leaving the tool. Each takes all
/// parts of a tool together.
namespace cc
{

/// Fills the gaps that are left where a piece of the tool was thinner than the tolerance.
void BridgeThinGaps(std::span<kxCollToolPart* const> parts);

/// Lengthens the narrower end of each gap where that is a cylinder which stays within an outline.
void StretchCylindersOverGaps(std::span<kxCollToolPart* const> parts, const StackOutline& limit);

/// Leaves a thread along the axis where a neck has shrunk to nothing. Gaps next to a cavity or a mesh stay.
void ThreadGaps(std::span<kxCollToolPart* const> parts);

/// What lies in the plane of a face doesn't collide. So wherever one primitive ends at the height at which another
/// begins, this makes them overlap a little.
void OverlapSeams(std::span<kxCollToolPart* const> parts);

} // namespace cc
