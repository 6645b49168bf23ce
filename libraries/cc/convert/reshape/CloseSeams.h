#pragma once

#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <span>

/// How the seams between a tool's primitives are closed. Those that shrink draw back from each other, and what comes in
/// between must neither let anything slip through nor stick out of the tool. kxCollTool takes these steps in this
/// order, each for what the ones before it leave:
///
/// 1. BridgeThinGaps completes the tool at its nominal size. Its outline is what the next two go by.
/// 2. StretchCylindersOverGaps closes most gaps of the shrunk tool, and needs no further primitives for it.
/// 3. FillSlits adds cones where the shrunk tool still lacks something.
/// 4. ThreadGaps spans the gaps where a neck has shrunk to nothing. Only those next to a cavity or a mesh stay.
/// 5. OverlapSeams makes faces that touch overlap.
/// 6. JoinPrimitiveVectors closes what is left between parts, and StackPrimitives within them. They know no outline and
///    lengthen sides as they end: over a wide gap a cone would run out of the tool, and a round end be filled up to a
///    cylinder.
///
/// A tool that doesn't shrink needs the last two only. The functions below take all parts of a tool together.
namespace cc
{

/// Fills the gaps that are left where a piece of the tool was thinner than the tolerance.
void BridgeThinGaps(std::span<kxCollToolPart* const> parts);

/// Lengthens the narrower end of each gap where that is a cylinder which stays within an outline. Gaps between other
/// shapes, and slits beside a primitive, are left to FillSlits.
void StretchCylindersOverGaps(std::span<kxCollToolPart* const> parts, const StackOutline& limit);

/// Leaves a thread along the axis where a neck has shrunk to nothing. Gaps next to a cavity or a mesh are left to
/// JoinPrimitiveVectors and StackPrimitives.
void ThreadGaps(std::span<kxCollToolPart* const> parts);

/// What lies in the plane of a face doesn't collide. So wherever one primitive ends at the height at which another
/// begins, this makes them overlap a little. Wider gaps stay.
void OverlapSeams(std::span<kxCollToolPart* const> parts);

} // namespace cc
