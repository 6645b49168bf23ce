#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/transform/PlacementInterpolation.h"
#include "cc/operations/CollOperation.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"

#include <algorithm>
#include <cmath>

namespace
{

using Matrix = kxToolMotionCheck::Matrix;
using Placement = cadcam::kxMatrix<double, 4, 4>;
using Point = cadcam::kxTPoint3d<double>;

/// In double: far from the origin a product in float is off by more than a fine tolerance.
Placement GetRelative(const Matrix& first, const Matrix& second)
{
    return Placement(second).GetInverse() * Placement(first);
}

Point GetColumn(const Placement& placement, std::size_t column)
{
    return {placement(0, column), placement(1, column), placement(2, column)};
}

cc::kxFrame ToFrame(const Placement& placement)
{
    constexpr double largestDistortion = 1e-3; // far above what a chain of float matrices piles up
    for (std::size_t i = 0; i < 3; ++i)
        for (std::size_t k = 0; k <= i; ++k)
            if (!(std::abs(DotProduct(GetColumn(placement, i), GetColumn(placement, k)) - (i == k)) <=
                  largestDistortion))
                throw misc::kxException(0, L"A tool that is scaled against its mesh can't be swept");
    return {GetColumn(placement, 3), GetColumn(placement, 2), GetColumn(placement, 0)};
}

double GetOutermostDistance(const kxCollisionChecker::Threshold& threshold)
{
    return threshold ? threshold->GetOutermostLimits().x : 0;
}

cc::kxCollOpToolParams ShrunkBy(double depth)
{
    return {depth, 0, 0};
}

cc::kxCollOpToolParams GrownBy(double distance)
{
    return {0, distance, distance};
}

} // namespace

SweptMesh::SweptMesh(const cadcam::kxTMesh<float>& source)
{
    const misc::kxAutoPointer copy(new cadcam::kxTMesh<double>(source.GetUnits()));
    CopyMeshData(source, *copy);
    mesh = copy;
}

kxToolMotionCheck::kxToolMotionCheck(const misc::kxAutoPointer<const cadcam::kxTool>& tool, unsigned int partSelector,
                                     SweptMesh& otherMesh, double tolerance, const std::set<double>& depthThresholds,
                                     const kxCollisionChecker::Threshold& threshold)
    : m_partSelector(partSelector), m_parts(partSelector), m_tolerance(tolerance), m_depths(depthThresholds),
      m_proximityDistance(GetOutermostDistance(threshold))
{
    m_depths.insert(tolerance);
    if (otherMesh.mesh->GetTriangleCount() == 0)
        return;
    interact::kxUpdateHandlerExecutant progress(L"");
    m_operation = std::make_unique<cc::CollOperation>(progress, tool->GetUnits(),
                                                      cc::CollOptMesh::Meshes{otherMesh.mesh}, otherMesh.grid,
                                                      cc::kxCollOpPartParams::OfParts(m_parts), std::abs(tolerance));
    m_operation->SetTool(tool, {}, false);
    PrepareDepths(m_parts, m_proximityDistance);
}

void kxToolMotionCheck::SetTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool)
{
    if (!(cadcam::kxToolCaster::CastToRevolved(*tool).GetDiameter() / 2 > m_tolerance + 1e-12))
        throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::toleranceLargerThanTool);
    if (m_operation)
        m_operation->SetTool(tool, ShrunkBy(m_tolerance), false);
    m_second.start = m_second.end;
    m_isFirstPlacement = true;
    PrepareDepths(m_parts, m_proximityDistance);
}

void kxToolMotionCheck::SetProximityThreshold(const kxCollisionChecker::Threshold& threshold)
{
    PrepareDepths(m_parts, GetOutermostDistance(threshold));
}

void kxToolMotionCheck::SetIgnoredParts(unsigned int mask)
{
    PrepareDepths(m_partSelector & ~mask, m_proximityDistance);
}

void kxToolMotionCheck::PrepareDepths(unsigned int parts, double proximityDistance)
{
    if (m_operation && parts != 0)
    {
        m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(parts));
        if (proximityDistance != 0)
            m_operation->GetToolSize(GrownBy(proximityDistance));
        m_depthCount = CountUsableDepths();
    }
    m_parts = parts;
    m_proximityDistance = proximityDistance;
    m_result = Result::Untested;
}

std::ptrdiff_t kxToolMotionCheck::CountUsableDepths()
{
    std::ptrdiff_t count = 0;
    for (const double depth : m_depths)
    {
        try
        {
            m_operation->GetToolSize(ShrunkBy(depth));
        }
        catch (const misc::kxException&)
        {
            // Too thin for a threshold, the tool only loses the grading beyond it.
            if (depth > m_tolerance)
                break;
            throw;
        }
        ++count;
    }
    return count;
}

void kxToolMotionCheck::Move(Travel& travel, Matrix start, const Matrix& end)
{
    if (std::exchange(m_isMoveOver, false))
    {
        m_first.start = m_first.end;
        m_second.start = m_second.end;
    }
    travel = {m_isFirstPlacement ? end : start, end};
    m_result = Result::Untested;
}

cc::kxFrameMove kxToolMotionCheck::GetMove() const
{
    return {ToFrame(GetRelative(m_first.start, m_second.start)), ToFrame(GetRelative(m_first.end, m_second.end))};
}

void kxToolMotionCheck::ClearFirstPlacement()
{
    m_isFirstPlacement = false;
    m_isMoveOver = true;
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotion()
{
    if (m_result != Result::Untested)
        return m_result == Result::Collision ? Event(new kxOrvexCollisionEvent) : nullptr;
    ClearFirstPlacement();
    if (!m_operation || m_parts == 0)
        return nullptr;

    const cc::kxFrameMove move = GetMove();
    Event warning = m_proximityDistance != 0 ? CheckMotionProximity(move) : nullptr;
    // A negative tolerance grows the tool, maybe beyond the distance.
    const bool isKnownFree = m_proximityDistance != 0 && !warning && m_proximityDistance >= -*m_depths.begin();
    Event collision = isKnownFree ? nullptr : CheckMotionCollision(move);
    m_result = collision ? Result::Collision : Result::NoCollision;
    return collision ? collision : warning;
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotionProximity(const cc::kxFrameMove& move)
{
    if (!m_operation->CheckMotion(move, GrownBy(m_proximityDistance)))
        return nullptr;
    return Event(new kxOrvexProximityEvent({}, {}, m_proximityDistance, ProximityZone().zoneIdx));
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotionCollision(const cc::kxFrameMove& move)
{
    const auto end = std::next(m_depths.begin(), m_depthCount);
    const auto free = std::find_if(m_depths.begin(), end,
                                   [&](double depth) { return !m_operation->CheckMotion(move, ShrunkBy(depth)); });
    if (free == m_depths.begin())
        return nullptr;
    return Event(new kxOrvexCollisionEvent({}, {}, *std::prev(free), free == end ? 0 : *free));
}

std::vector<Matrix> kxToolMotionCheck::GetInterpolationSteps() const
{
    constexpr double stepLength = 3, fewestSteps = 10, mostSteps = 500;
    const Placement start = GetRelative(m_first.start, m_second.start);
    const Placement end = GetRelative(m_first.end, m_second.end);
    const double length = (GetColumn(end, 3) - GetColumn(start, 3)).Length();
    const auto count = static_cast<std::uint32_t>(std::clamp(length / stepLength, fewestSteps, mostSteps));
    return InterpolatePlacements(Matrix(start), Matrix(end), count);
}
