#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/operations/CollOpParams.h"
#include "cc/operations/DropToolResults.h"
#include "cc/primitives/placement/kxFrameMove.h"
#include "cc/primitives/results/kxParamIntervalList.h"
#include "misc/memory/kxAutoPointer.h"

#include <memory>

namespace cadcam
{
class kxTool;
}
namespace interact
{
class kxUpdateHandlerExecutant;
}

namespace cc
{

class CollOptMesh;

/// Every question about one cutting tool against a fixed set of triangle meshes. Frames and moves place the tool in the
/// coordinates of the meshes, which are surfaces: a tool wholly inside a closed one is free.
///
/// Each request brings its offsets, and the first one with new offsets builds the tool for them. One before SetTool
/// throws kxcollControlException 6501. An operation belongs to one thread at a time.
class CollOperationIf
{
public:
    using Point = kxFrame::Point;
    using ToolPointer = misc::kxAutoPointer<const cadcam::kxTool>;
    using Progress = misc::kxAutoPointer<interact::kxUpdateHandlerExecutant>;

    struct Distance
    {
        bool isFree;
        double distance; ///< 1e308 when free
    };

    virtual ~CollOperationIf() = default;

    /// Shares the meshes and nothing that a check changes.
    virtual std::unique_ptr<CollOperationIf> Clone() const = 0;

    /// Cone extensions lead from each part over to the next wider one.
    virtual void SetTool(const ToolPointer& tool, const kxCollOpToolParams& params,
                         const kxCollOpPartParams& partParams, bool coneExtensions) = 0;
    virtual void SetTool(const ToolPointer& tool, const kxCollOpToolParams& params, bool coneExtensions) = 0;
    virtual const kxCollOpPartParams& GetPartParams() const = 0;
    /// Active parts and offsets count from the next request on, the rest from the next SetTool.
    virtual void SetPartParams(const kxCollOpPartParams& partParams) = 0;

    virtual bool CheckPosition(const kxFrame& frame, const kxCollOpToolParams& params) = 0;
    virtual bool CheckMotion(const kxFrameMove& move, const kxCollOpToolParams& params) = 0;
    /// The parts that collide: cutting 1, non-cutting 2, arbor 4, holder 8, extender 16.
    virtual std::uint32_t CheckPositionParts(const kxFrame& frame, const kxCollOpToolParams& params) = 0;
    virtual std::uint32_t CheckMotionParts(const kxFrameMove& move, const kxCollOpToolParams& params) = 0;

    /// 1 for a free move.
    virtual double GetFirstCollisionParameter(const kxFrameMove& move, const kxCollOpToolParams& params) = 0;
    /// All stretches of the move that collide. The progress may be empty.
    virtual void GetCheckInfo(kxParamIntervalList& intervals, const kxFrameMove& move, const kxCollOpToolParams& params,
                              const Progress& progress) = 0;

    /// How far the tool can travel, up to a maximum. One that collides already gets the way back until it is free, as a
    /// negative distance. Here and below a direction without a length throws kxcadcamException 2189.
    virtual Distance GetDistanceAlongDirection(const kxFrame& frame, const Point& direction, double maxDistance,
                                               const kxCollOpToolParams& params) = 0;
    /// How far the tool must move along a vector until it is free, in multiples of the vector.
    virtual double RetractAlongVector(const kxFrame& frame, const Point& vector, const kxCollOpToolParams& params) = 0;

    /// These two pull the tool up from beneath the meshes until it is free. They need an extender that reaches through
    /// the meshes from there, and throw misc::kxException 5051 and 5400 without one.
    virtual DropTool3dResult DropTool3d(const DropLine& line, const kxCollOpToolParams& params) = 0;
    virtual DropTool2dResult DropTool2d(double x, double y, const kxCollOpToolParams& params) = 0;
    /// This one lowers it from above until it touches. It tells no contact point.
    virtual DropTool3dResult SweepDropTool3d(const DropLine& line, const kxCollOpToolParams& params) = 0;

    /// Throws misc::kxException.
    virtual void Unsupported() = 0;

    virtual double GetTolerance() const = 0;
    virtual double GetGridDiagonal() const = 0;
    virtual cadcam::kx3dBoundingBox<double> GetMeshBox() const = 0;
    /// The diagonal of the tool's box.
    virtual double GetToolSize(const kxCollOpToolParams& params) = 0;
    /// Empty, unless the operation has one.
    virtual misc::kxAutoPointer<const CollOptMesh> GetOptMesh() const;

    /// Forgets where collisions were found. That changes no answer, only where the next search begins.
    virtual void ClearFilterMarks() = 0;
};

} // namespace cc
