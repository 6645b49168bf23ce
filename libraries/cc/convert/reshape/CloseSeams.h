#pragma once

#include "cc/convert/offset/FillSlits.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <span>
#include <vector>

/// How the seams between a tool's primitives are closed. Those that shrink draw back from each other, and what comes in
/// between must neither let anything slip through nor stick out of the tool. kxCollTool takes these steps in this
/// order, each for what the ones before it leave:
///
/// 1. BridgeThinGaps completes the tool at its nominal size. Its outline is what the next three go by.
/// 2. CutBareEnds takes away what sticks out of the shrunk tool.
/// 3. StretchCylindersOverGaps closes most of its gaps, and needs no further primitives for it.
/// 4. FillSlits adds cones where it still lacks something.
/// 5. BridgeHiddenGaps closes what another part has hidden from these steps, since each may be checked alone.
/// 6. CloseGaps closes those next to a cavity or a mesh, which the outline doesn't know, and makes faces that touch
///    overlap.
///
/// A tool that doesn't shrink needs the last one only. Functions that take a span want all parts of a tool together.
namespace cc
{

/// Fills the gaps that are left where a piece of the tool was thinner than the tolerance.
void BridgeThinGaps(std::span<kxCollToolPart* const> parts);

/// Cuts back the ends of a shrunk part that stick out because their cover has shrunk away, as below a thin collar or a
/// flat cone: what touches them isn't that deep in the tool. Each cut may take another primitive to close, so those
/// stay that lie nearly deep enough, or stick out by no more than the part's tolerance.
void CutBareEnds(kxCollToolPart& part, const ErodedOutline& tool, double depth);

/// Lengthens the narrower end of each gap where that is a cylinder which stays that deep in the tool. Gaps between
/// other shapes, and slits beside a primitive, are left to FillSlits. So are those where a whole part has shrunk away:
/// it has to fill them itself, since its neighbours may be ignored.
void StretchCylindersOverGaps(std::span<kxCollToolPart* const> parts, const ErodedOutline& tool, double depth);

/// Fills each gap within a stack as far as the shrunk tool covers it.
void BridgeHiddenGaps(kxPrimitiveVector& stack, const StackOutline& shrunkTool);

/// A range of heights.
struct HeightRange
{
    double bottom;
    double top;
};
/// Where the tool as it is drawn has nothing, as below a meshed holder that begins above its origin.
std::vector<HeightRange> FindOpenings(std::span<kxCollToolPart* const> parts);

/// Stretches one of its ends over each gap, unless that is an opening. In a tool that has shrunk by a depth, solid
/// pieces have no gap left but where a neck has shrunk to nothing: these stay, and only what the depth can have opened
/// is closed. There, hollow pieces are closed ring by ring, and their bores and grooves stay open. What lies in the
/// plane of a face doesn't collide, so faces that touch are made to overlap a little.
void CloseGaps(std::span<kxCollToolPart* const> parts, std::span<const HeightRange> openings, double depth);

} // namespace cc
