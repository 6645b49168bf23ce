#pragma once

#include "cc/operations/checks/CheckStrategy.h"

namespace cc
{

/// Whether a tool collides anywhere along a move.
class kxCheckCollToolDynamicIf
{
public:
    virtual ~kxCheckCollToolDynamicIf() = default;

    virtual bool CheckCollision(kxCollTool& tool, const kxFrameMove& move) = 0;
    /// The mask of all parts that do.
    virtual std::uint32_t CheckCollisionParts(kxCollTool& tool, const kxFrameMove& move) = 0;
};

/// Checks primitive by primitive, each along the whole of the true move, however far that turns.
class kxCheckCollToolDynamic : public kxCheckCollToolDynamicIf, private CheckStrategy
{
public:
    using CheckStrategy::CheckStrategy;

    bool CheckCollision(kxCollTool& tool, const kxFrameMove& move) override;
    std::uint32_t CheckCollisionParts(kxCollTool& tool, const kxFrameMove& move) override;

private:
    std::uint32_t CheckParts(kxCollTool& tool, const kxFrameMove& move, Wanted wanted);
};

} // namespace cc
