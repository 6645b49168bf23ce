/*
 * Answers collision questions by joining a tool manager, which supplies the tool built for the
 * given offsets, with a set of checks on one shared mesh. A request fetches its tool first and
 * then hands it to the static, dynamic or info check. The requests that pull a tool back go
 * through RetractUntilFree, which alternates a static check with a move of the frame. A tool has
 * to be set before a request can fetch one, while part parameters may change between requests.
 */
#include "cc/operations/CollOperation.h"

#include "cc/operations/checks/DropRange.h"
#include "cc/operations/checks/kxCheckCollToolSet.h"
#include "cc/operations/checks/kxCollToolRetractor.h"
#include "cc/operations/kxToolManager.h"

namespace cc
{

namespace
{

// Serves both as a fraction of a move and as a length, so it only separates zero, or a whole move,
// from rounding noise.
constexpr double negligible = 1e-12;
constexpr CollOperationIf::Distance freeDistance{true, 1e308};

constexpr std::uint32_t noExtenderFor3dDrop = 5051;
constexpr std::uint32_t noExtenderFor2dDrop = 5400;

std::unique_ptr<kxCheckCollToolSet> MakeChecks(const CollOptMesh& mesh)
{
    // The filter manager is built on the same mesh as the checks, because the indices that its
    // filters hand out are looked up in that mesh's triangles.
    return std::make_unique<kxCheckCollToolSet>(mesh, CheckStrategy::FilterManager(new kxCollFilterManager(mesh)));
}

} // namespace

CollOperation::CollOperation(interact::kxUpdateHandlerExecutant& progress, measures::Units units,
                             const CollOptMesh::Meshes& meshes, kxCollOptMeshCache& cache,
                             const kxCollOpPartParams& partParams, double tolerance, std::uint64_t requestedCellCount,
                             bool limitCellCount)
    : CollOperation(units, cache.GetOptMesh(progress, meshes, requestedCellCount, limitCellCount), partParams,
                    tolerance)
{
}

// The mesh pointer must not be empty, as it is dereferenced for the checks. The checks work on a
// reference to the mesh, so m_mesh is declared before m_checks and is released after it.
CollOperation::CollOperation(measures::Units units, const misc::kxAutoPointer<const CollOptMesh>& mesh,
                             const kxCollOpPartParams& partParams, double tolerance)
    : m_units(units), m_mesh(mesh), m_toolManager(std::make_unique<kxToolManager>(false, false, tolerance, mesh)),
      m_checks(MakeChecks(*mesh))
{
    m_toolManager->SetPartParams(partParams);
}

// The mesh is shared and the tool manager copied, but the checks are made anew: filters change
// during a check, so two operations can't use the same ones.
CollOperation::CollOperation(const CollOperation& other)
    : m_units(other.m_units), m_mesh(other.m_mesh),
      m_toolManager(std::make_unique<kxToolManager>(*other.m_toolManager)), m_checks(MakeChecks(*m_mesh))
{
}

// Defaulted here because the header only declares the tool manager and the check set, and
// unique_ptr needs their complete types to delete them.
CollOperation::~CollOperation() = default;

std::unique_ptr<CollOperationIf> CollOperation::Clone() const
{
    return std::make_unique<CollOperation>(*this);
}

void CollOperation::SetTool(const ToolPointer& tool, const kxCollOpToolParams& params,
                            const kxCollOpPartParams& partParams, bool coneExtensions)
{
    m_toolManager->SetToolInfo(tool, params, partParams, m_units, coneExtensions);
}

void CollOperation::SetTool(const ToolPointer& tool, const kxCollOpToolParams& params, bool coneExtensions)
{
    // Keeps the part parameters that are in force by passing the manager's own back to it.
    SetTool(tool, params, GetPartParams(), coneExtensions);
}

const kxCollOpPartParams& CollOperation::GetPartParams() const
{
    return m_toolManager->GetPartParams();
}

void CollOperation::SetPartParams(const kxCollOpPartParams& partParams)
{
    m_toolManager->SetPartParams(partParams);
}

/// The manager keeps it.
kxCollTool& CollOperation::GetTool(const kxCollOpToolParams& params)
{
    // Checks place this very object, so it carries the placement of the last check and must be
    // placed again before the next.
    return *m_toolManager->GetTool(params);
}

bool CollOperation::CheckPosition(const kxFrame& frame, const kxCollOpToolParams& params)
{
    return m_checks->GetStaticCheck().CheckCollision(GetTool(params), frame);
}

bool CollOperation::CheckMotion(const kxFrameMove& move, const kxCollOpToolParams& params)
{
    return m_checks->GetDynamicCheck().CheckCollision(GetTool(params), move);
}

std::uint32_t CollOperation::CheckPositionParts(const kxFrame& frame, const kxCollOpToolParams& params)
{
    return m_checks->GetStaticCheck().CheckCollisionParts(GetTool(params), frame);
}

std::uint32_t CollOperation::CheckMotionParts(const kxFrameMove& move, const kxCollOpToolParams& params)
{
    return m_checks->GetDynamicCheck().CheckCollisionParts(GetTool(params), move);
}

double CollOperation::GetFirstCollisionParameter(const kxFrameMove& move, const kxCollOpToolParams& params)
{
    return m_checks->GetInfoCheck().GetFirstCollisionParameter(GetTool(params), move);
}

void CollOperation::GetCheckInfo(kxParamIntervalList& intervals, const kxFrameMove& move,
                                 const kxCollOpToolParams& params, const Progress& progress)
{
    // Replaces what the caller's list held; nothing is appended to it.
    intervals = m_checks->GetInfoCheck().GetCheckInfo(GetTool(params), move, progress);
}

// One retraction may bring the tool into other triangles, so each move is followed by a new check
// of the whole tool. Steps of 3 and 0.5 return 3.5. A tool that is free at the start returns 0 and
// leaves both the frame and the contact point as they were.
double CollOperation::RetractUntilFree(kxCollTool& tool, kxFrame& frame, const Point& direction, Point* contactPoint)
{
    constexpr double stuck = 1e-9;
    kxCollToolRetractor retractor(tool, *m_mesh, m_checks->GetFilterManager());
    double total = 0.0;
    while (m_checks->GetStaticCheck().CheckCollision(tool, frame))
    {
        Point contact;
        const double distance =
            contactPoint ? retractor.Retract(frame, direction, contact) : retractor.RetractSum(frame, direction);
        // Written as a negation so that a NaN ends the loop too. A step under 1e-9 would let the
        // loop run on without progress; it ends the search, and neither its length nor its contact
        // is recorded, though the tool may still collide.
        if (!(distance >= stuck))
            break;
        total += distance;
        // Later steps overwrite earlier ones, so the caller gets the contact of the last step that
        // counted.
        if (contactPoint)
            *contactPoint = contact;
    }
    return total;
}

// Sweeps the tool over the maximum distance and scales the parameter of the first collision. With
// a maximum of 100, a parameter of 0.25 gives 25 and one of 1 gives a free result. At a parameter
// of 0 the tool collides where it stands, and if it has to go back by 3.5 the answer is -3.5.
CollOperation::Distance CollOperation::GetDistanceAlongDirection(const kxFrame& frame, const Point& direction,
                                                                 double maxDistance, const kxCollOpToolParams& params)
{
    const Point unit = direction.GetNormalized();
    kxFrame end = frame;
    // Only the origin changes and the orientation stays, which is why the move's parameter is
    // proportional to the distance travelled.
    end.SetOrigin(frame.GetOrigin() + maxDistance * unit);
    const double t = GetFirstCollisionParameter(kxFrameMove(frame, end), params);
    if (t >= 1.0 - negligible)
        return freeDistance;
    if (t > negligible)
        return {false, t * maxDistance};
    // A tool that only touches has no way back, and none forwards either.
    kxFrame retracted = frame;
    // Subtracting from 0.0 yields a plain zero when nothing was retracted, where a minus sign
    // would yield -0.0.
    return {false, 0.0 - RetractUntilFree(GetTool(params), retracted, -unit)};
}

double CollOperation::RetractAlongVector(const kxFrame& frame, const Point& vector, const kxCollOpToolParams& params)
{
    kxFrame retracted = frame;
    // For a vector of length 2, a retraction by 5 returns 2.5. GetNormalized throws for a vector
    // without a length, so the division never sees a zero.
    return RetractUntilFree(GetTool(params), retracted, vector.GetNormalized()) / vector.Length();
}

DropTool3dResult CollOperation::DropTool3d(const DropLine& line, const kxCollOpToolParams& params)
{
    kxCollTool& tool = GetTool(params);
    if (!tool.GetExtender().active)
        throw misc::kxException(noExtenderFor3dDrop, L"Infinite Extender Part must be active for using 3D Drop Tool");
    const DropRange range = FindDropRange(*m_mesh, tool, line);
    // An empty mesh, or a line that doesn't pass through the widened mesh box, is answered without
    // moving the tool.
    if (range.result)
        return *range.result;

    // Starts at the lower end of the range, with the axis along the line. Only the extender
    // reaches up through the meshes from there, so it is what detects them.
    kxFrame frame(range.bottom, line.direction, {1.0, 0.0, 0.0});
    Point contactPoint;
    const double distance = RetractUntilFree(tool, frame, line.direction.GetNormalized(), &contactPoint);
    // Steps that count are at least 1e-9 long, so the sum is either exactly 0, which means that
    // nothing was retracted, or well above this limit.
    return {distance <= negligible, frame.GetOrigin(), contactPoint};
}

DropTool2dResult CollOperation::DropTool2d(double x, double y, const kxCollOpToolParams& params)
{
    kxCollTool& tool = GetTool(params);
    if (!tool.GetExtender().active)
        throw misc::kxException(noExtenderFor2dDrop, L"Infinite Extender Part must be active for u/sing 2D Drop Tool");
    DropTool2dResult result;
    if (!GetMeshBox().IsInitialized())
        return result;

    kxFrame frame;
    // The start lies below the lowest point of the meshes by the drop clearance. With a lowest z
    // of 10 and a clearance of 130 it is -120, and a retraction by 125 leaves the tool at z = 5.
    frame.SetOrigin({x, y, GetMeshBox().min.z - GetDropClearance(tool)});
    result.isFree = RetractUntilFree(tool, frame, {0.0, 0.0, 1.0}, &result.contactPoint) <= negligible;
    // A free tool has no resting height, so z keeps noCoordinate.
    if (!result.isFree)
        result.z = frame.GetOrigin().z;
    return result;
}

DropTool3dResult CollOperation::SweepDropTool3d(const DropLine& line, const kxCollOpToolParams& params)
{
    // Needs no active extender, since it searches downwards from above the meshes for the first
    // contact.
    return m_checks->GetInfoCheck().DropTool3d(GetTool(params), line);
}

void CollOperation::Unsupported()
{
    throw misc::kxException(0, L"Not implemented");
}

double CollOperation::GetTolerance() const
{
    return m_toolManager->GetTolerance();
}

double CollOperation::GetToolSize(const kxCollOpToolParams& params)
{
    return GetTool(params).GetBoxDiagonal();
}

cadcam::ToolParts<double> CollOperation::GetPartRadii(const kxCollOpToolParams& params)
{
    const kxCollTool& tool = GetTool(params);
    return cadcam::MakeToolParts(
        [&](cadcam::ToolPartFlag part)
        {
            // In the default frame the tool's axis is z, so the box's x size is the diameter of
            // the widest circle. A diameter of 12 gives 6. A part with no geometry left has an
            // uninitialized box, whose size must not be read.
            const kxCollTool::Box box = kxCollTool::GetPartBoundingBox(tool.GetPart(part), kxFrame());
            return box.IsInitialized() ? 0.5 * box.GetSizeX() : 0.0;
        });
}

void CollOperation::CopyTools(const CollOperation& other)
{
    m_toolManager->CopyTools(*other.m_toolManager);
}

void CollOperation::KeepTools(std::span<const kxCollOpToolParams> params)
{
    m_toolManager->KeepTools(params);
}

void CollOperation::ClearFilterMarks()
{
    m_checks->GetFilterManager()->ClearMarks();
}

} // namespace cc
