/*
 * Checks a tool along a move by setting the motion once and then querying the filter anew for each
 * primitive. Both public checks share this path and differ only in whether they stop at the first
 * colliding part.
 */
#include "cc/operations/checks/kxCheckCollToolDynamic.h"

namespace cc
{

bool kxCheckCollToolDynamic::CheckCollision(kxCollTool& tool, const kxFrameMove& move)
{
    return CheckParts(tool, move, Wanted::FirstPart) != 0;
}

std::uint32_t kxCheckCollToolDynamic::CheckCollisionParts(kxCollTool& tool, const kxFrameMove& move)
{
    return CheckParts(tool, move, Wanted::AllParts);
}

std::uint32_t kxCheckCollToolDynamic::CheckParts(kxCollTool& tool, const kxFrameMove& move, Wanted wanted)
{
    // Must precede the search, because mesh primitives check themselves and are given no move
    // there.
    tool.SetMotion(move);
    return FindParts(tool, wanted,
                     [&](const kxCollPrimitiveGeo& primitive, CollFilterIf& filter)
                     {
                         // Sets the query that TouchesFiltered then walks through.
                         filter.SetMovingPrimitive(primitive, move);
                         return TouchesFiltered(primitive, filter);
                     });
}

} // namespace cc
