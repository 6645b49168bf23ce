#pragma once

#include "cc/operations/DropToolResults.h"
#include "cc/operations/checks/CheckStrategy.h"
#include "cc/primitives/results/kxParamIntervalList.h"

namespace cc
{

/// Where along a move a tool collides. A contact that lasts no longer than 1e-12 doesn't count.
class kxCheckCollToolInfoIf
{
public:
    using Progress = misc::kxAutoPointer<interact::kxUpdateHandlerExecutant>;

    virtual ~kxCheckCollToolInfoIf() = default;

    /// The progress may be empty. It runs from 0 to 1 once for each part.
    virtual kxParamIntervalList GetCheckInfo(kxCollTool& tool, const kxFrameMove& move, const Progress& progress) = 0;
    /// 1 for a free move.
    virtual double GetFirstCollisionParameter(kxCollTool& tool, const kxFrameMove& move) = 0;

    /// Lower the tool from beyond the mesh until it touches, and tell no contact point. One that stays free ends beyond
    /// the mesh on the other side, or upright with its origin at the mesh's lowest z.
    virtual DropTool3dResult DropTool3d(kxCollTool& tool, const DropLine& line) = 0;
    virtual DropTool2dResult DropTool2d(kxCollTool& tool, double x, double y) = 0;
};

class kxCheckCollToolInfo : public kxCheckCollToolInfoIf, private CheckStrategy
{
public:
    using CheckStrategy::CheckStrategy;

    kxParamIntervalList GetCheckInfo(kxCollTool& tool, const kxFrameMove& move, const Progress& progress) override;
    double GetFirstCollisionParameter(kxCollTool& tool, const kxFrameMove& move) override;
    DropTool3dResult DropTool3d(kxCollTool& tool, const DropLine& line) override;
    DropTool2dResult DropTool2d(kxCollTool& tool, double x, double y) override;

private:
    void FindNextCollisions(kxCollToolPart& part, const kxFrameMove& move, CollFilterIf& filter,
                            const Progress& progress, kxParamIntervalList& intervals) const;
    void CollectNextTriangleCollisions(const kxPrimitiveVector& primitives, CollFilterIf& filter,
                                       const Progress& progress, kxParamIntervalList& intervals) const;
    double FindFirstCollision(kxCollPrimitiveGeo& primitive, const kxFrameMove& move, CollFilterIf& filter,
                              double limit) const;
};

} // namespace cc
