/*
 * Sweeps a tool against a mesh along its last move, in the coordinates of the mesh, and keeps the
 * answer until a motion is set anew. PrepareDepths builds the tools ahead: one grown by the
 * warning distance and a series shrunk by the depths. CheckMotion tries the grown one for a
 * warning, then the shrunk ones from the least depth on. The operation remembers which parts were
 * last asked for, so SetPartParams has to come before a query for others.
 */
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/transform/PlacementInterpolation.h"
#include "cc/operations/CollOperation.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/objects/NarrowParts.h"
#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"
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
    // Takes points of the first object into the coordinates of the second, so that the mesh stands
    // still and the tool makes the whole relative move.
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
    // Only the origin, z and x are handed over. The direction of y is lost, so GetMove has to look
    // for mirroring itself.
    return {GetColumn(placement, 3), GetColumn(placement, 2), GetColumn(placement, 0)};
}

bool IsMirrored(const Placement& placement)
{
    return DotProduct(CrossProduct(GetColumn(placement, 0), GetColumn(placement, 1)), GetColumn(placement, 2)) < 0;
}

unsigned int GetMeshedParts(const cadcam::kxTool& tool)
{
    const auto flagIfMeshed = [](const auto& part) -> unsigned int
    { return part.GetSolidDefinition()->GetKind() == cadcam::SolidKind::Mesh ? part.flag : 0; };
    // A tool that isn't revolved yields 0, which turns off the mirror test in GetMove.
    const auto* const revolved = dynamic_cast<const cadcam::kxRevolvedTool*>(&tool);
    return revolved ? flagIfMeshed(revolved->GetHolder()) | flagIfMeshed(revolved->GetArbor()) : 0;
}

/// Tells of nearly all triangles that they aren't degenerate, in a fraction of the time that the full test takes.
bool IsClearlyWide(const Point& a, const Point& b, const Point& c)
{
    constexpr double squaredLength = 1e-5;
    constexpr double squaredShare = 1e-6; // of the area in that of a square over the longest edge
    const double longest2 = std::max({(b - a).SquaredLength(), (c - b).SquaredLength(), (a - c).SquaredLength()});
    // The cross product is twice the area, and both sides are squared to save roots. With a
    // longest edge of 10 the limit is 0.01: a height of 0.02 gives 0.04 and passes, while 0.005
    // gives 0.0025. Failing doesn't mean degenerate; the full test decides then.
    return longest2 > squaredLength && CrossProduct(b - a, c - a).SquaredLength() > squaredShare * longest2 * longest2;
}

/// Each becomes a needle along its longest edge.
void WidenDegenerateTriangles(cadcam::kxTMesh<double>& mesh)
{
    constexpr double width = 5e-5; // the least at which a point gets an area that counts
    for (std::size_t index = 0; index < mesh.GetTriangleCount(); ++index)
    {
        std::array corners{mesh.GetTrianglePoint(index, 0), mesh.GetTrianglePoint(index, 1),
                           mesh.GetTrianglePoint(index, 2)};
        if (IsClearlyWide(corners[0], corners[1], corners[2]) ||
            !cc::IsDegenerateTriangle(cc::CTriang(&corners[0], &corners[1], &corners[2])))
            continue;
        const auto edgeFrom = [&](std::size_t i) { return corners[(i + 1) % 3] - corners[i]; };
        const std::size_t first =
            std::ranges::max({0u, 1u, 2u}, {}, [&](std::size_t i) { return edgeFrom(i).SquaredLength(); });
        // An edge no longer than the width gives no dependable direction, so x is taken. A
        // triangle whose corners coincide becomes a needle 5e-5 long and 5e-5 high.
        const Point along = edgeFrom(first).Length() > width ? edgeFrom(first) : Point(width, 0, 0);
        const Point across = along.GetNormalized().GetOrthogonal().GetNormalized() * width;

        auto& points = mesh.ChangePoints();
        const auto added = static_cast<std::uint32_t>(points.size());
        // New points are appended instead of moving the old ones, which neighbouring triangles may
        // share. The third corner gives way to a point beside the middle of the longest edge.
        points.insert(points.end(), {corners[first], corners[first] + along, corners[first] + along / 2 + across});
        mesh.ChangeTriangles()[index].points = {added, added + 1, added + 2};
    }
}

double GetOutermostDistance(const kxCollisionChecker::Threshold& threshold)
{
    if (!threshold)
        return 0;
    // A sweep works with one distance for all directions, so limits of 1, 2 and 5 count as 5.
    const Point limits = threshold->GetOutermostLimits();
    return std::max({limits.x, limits.y, limits.z});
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
    // The copy is in double because float can't hold a needle's width far out: near 1000 its steps
    // are about 6e-5, more than the 5e-5 needed.
    const misc::kxAutoPointer copy(new cadcam::kxTMesh<double>(source.GetUnits()));
    CopyMeshData(source, *copy);
    WidenDegenerateTriangles(*copy);
    mesh = copy;
}

kxToolMotionCheck::kxToolMotionCheck(SweptTool& sweptTool, unsigned int partSelector, SweptMesh& otherMesh,
                                     double tolerance, const std::set<double>& depthThresholds,
                                     const kxCollisionChecker::Threshold& threshold, double precision)
    : m_partSelector(partSelector), m_parts(partSelector), m_tolerance(tolerance),
      m_depths(depthThresholds.upper_bound(tolerance), depthThresholds.end()),
      m_proximityDistance(GetOutermostDistance(threshold))
{
    const misc::kxAutoPointer<const cadcam::kxTool>& tool = sweptTool.tool;
    // Only thresholds above the tolerance were taken over, so the tolerance becomes the least
    // depth. Thresholds 0.01, 0.1 and 0.5 with a tolerance of 0.05 give 0.05, 0.1 and 0.5.
    m_depths.insert(tolerance);
    interact::kxUpdateHandlerExecutant progress(L"");
    m_operation =
        std::make_shared<cc::CollOperation>(progress, tool->GetUnits(), cc::CollOptMesh::Meshes{otherMesh.mesh},
                                            otherMesh.grid, cc::kxCollOpPartParams::OfParts(m_parts), precision);
    m_operation->SetTool(tool, {}, false);
    m_partRadii = GetRevolvedRadii(*tool);
    // Checks with the same tool and part selector pass on tools already built. The weak pointer
    // doesn't keep an operation alive. Copying has to come before PrepareDepths to spare it the
    // building, and the entry changes only once that has succeeded.
    std::weak_ptr<const cc::CollOperation>& last = sweptTool.operations[partSelector];
    if (const auto built = last.lock())
        m_operation->CopyTools(*built);
    PrepareDepths(m_parts, m_proximityDistance);
    last = m_operation;
    m_meshedParts = GetMeshedParts(*tool);
}

void kxToolMotionCheck::SetTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool)
{
    // Tested before the operation gets the tool, so a tool that is too thin leaves the former one
    // in place. A radius of 5 with a tolerance of 5 is refused.
    if (!(cadcam::kxToolCaster::CastToRevolved(*tool).GetDiameter() / 2 > m_tolerance + 1e-12))
        throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::toleranceLargerThanTool);
    m_operation->SetTool(tool, {}, false);
    // PrepareDepths reads these radii to find narrow parts, so they must belong to the new tool by
    // then.
    m_partRadii = GetRevolvedRadii(*tool);
    m_meshedParts = GetMeshedParts(*tool);
    PrepareDepths(m_parts, m_proximityDistance);
    // PrepareDepths ends just a move that has been answered. One still untested was made with the
    // former tool and has to end as well.
    EndMoves();
}

void kxToolMotionCheck::SetProximityThreshold(const kxCollisionChecker::Threshold& threshold)
{
    PrepareDepths(m_parts, GetOutermostDistance(threshold));
}

void kxToolMotionCheck::SetIgnoredParts(unsigned int mask)
{
    // Starts from the selector and not from m_parts, so that parts come back when the mask is
    // lifted: selector 7 with mask 2 leaves 5, and mask 0 gives 7 again.
    PrepareDepths(m_partSelector & ~mask, m_proximityDistance);
}

void kxToolMotionCheck::PrepareDepths(unsigned int parts, double proximityDistance)
{
    // With no parts the old shrunk tools stay, but CheckMotion returns before it would use them.
    // The next call with parts builds them anew.
    if (parts != 0)
    {
        // m_proximityDistance still holds the old distance here, so the tools for it outlast this
        // call. The members take the new settings only after the building, which can throw.
        ForgetOtherDistances();
        m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(parts));
        // The returned size isn't needed. The call serves to have the grown tool ready before the
        // first sweep.
        if (proximityDistance != 0)
            m_operation->GetToolSize(GrownBy(proximityDistance));
        BuildShrunkTools(parts);
    }
    m_parts = parts;
    m_proximityDistance = proximityDistance;
    // Other settings don't bring back a move that is over.
    if (m_result != Result::Untested)
        EndMoves();
}

void kxToolMotionCheck::ForgetOtherDistances()
{
    std::vector<cc::kxCollOpToolParams> inUse{GrownBy(m_proximityDistance)};
    std::ranges::transform(m_depths, std::back_inserter(inUse), ShrunkBy);
    m_operation->KeepTools(inUse);
}

cadcam::ToolParts<double> kxToolMotionCheck::GetThinnedRadii(unsigned int parts)
{
    const auto isEmpty = [](const cadcam::ToolParts<double>& radii)
    { return std::ranges::all_of(radii, [](double radius) { return radius == 0; }); };
    // Expects the operation to be set to these parts already. The radii may all be 0 when other
    // parts of the tool survive the tolerance; the caller then keeps none of these parts.
    const cadcam::ToolParts<double> radii = m_operation->GetPartRadii(ShrunkBy(m_tolerance));
    if (!isEmpty(radii))
        return radii;
    // One part may be too thin for the tolerance. The tool may not: nothing would ever collide.
    m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS));
    if (isEmpty(m_operation->GetPartRadii(ShrunkBy(m_tolerance))))
        throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::toleranceLargerThanTool);
    // Back to the caller's parts, as BuildShrunkTools goes on to ask for their radii.
    m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(parts));
    return radii;
}

void kxToolMotionCheck::BuildShrunkTools(unsigned int parts)
{
    std::vector<ShrunkTool> tools;
    const cadcam::ToolParts<double> thinned = GetThinnedRadii(parts);
    // For each part, the last depth at which it wasn't narrow. The depths rise, so this is the
    // deepest usable one so far; a part that is narrow from the start stays at the tolerance.
    cadcam::ToolParts<double> lastDepth = cadcam::MakeToolParts([&](cadcam::ToolPartFlag) { return m_tolerance; });
    for (const double depth : m_depths)
    {
        const cadcam::ToolParts<double> radii = m_operation->GetPartRadii(ShrunkBy(depth));
        const unsigned int narrow = GetNarrowParts(m_partRadii, depth);
        std::map<double, unsigned int> kept; // by the depth that they are left at
        // A narrow part that vanishes at this depth is kept as it last was, unless the tolerance
        // had already removed it. Take depths 0.1, 1 and 3 and a part that is narrow and gone at
        // 3: the tool for 3 consists of the parts shrunk by 3, plus this one shrunk by 1. A narrow
        // part with some radius left needs no such extra entry.
        for (const cadcam::ToolPartFlag part : cadcam::PartsOf(parts))
            if (!(narrow & part))
                lastDepth[part] = depth;
            else if (thinned[part] > 0 && radii[part] == 0)
                kept[lastDepth[part]] |= part;

        ShrunkTool& tool = tools.emplace_back(ShrunkTool{{depth, parts}});
        for (const auto& [before, keptParts] : kept)
        {
            m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(keptParts));
            m_operation->GetToolSize(ShrunkBy(before));
            tool.push_back({before, keptParts});
        }
        // The next round asks for the radii of all these parts again, not just of those kept last.
        m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(parts));
    }
    // One entry for each depth, in the order of m_depths. CheckMotionCollision relies on this to
    // turn a position in one into a depth of the other.
    m_shrunkTools = std::move(tools);
}

void kxToolMotionCheck::SetMotion(const PairMotion& motion)
{
    m_motion = motion;
    m_result = Result::Untested;
}

void kxToolMotionCheck::EndMoves()
{
    const auto stand = [](const PairMotion::Travel& travel) { return PairMotion::Travel{travel.end, travel.end}; };
    // Both objects now stand at their ends. The number 0 lets the next numbered move through in
    // kxTransformCollisionCheckerUpdater, which passes on only higher ones.
    SetMotion({0, stand(m_motion.first), stand(m_motion.second)});
}

cc::kxFrameMove kxToolMotionCheck::GetMove() const
{
    const Placement start = GetRelative(m_motion.first.start, m_motion.second.start);
    const Placement end = GetRelative(m_motion.first.end, m_motion.second.end);
    // A frame can't mirror, which only revolved parts don't mind.
    if ((m_parts & m_meshedParts) != 0 && (IsMirrored(start) || IsMirrored(end)))
        throw misc::kxException(0, L"A meshed tool part that is mirrored against its mesh can't be swept");
    return {ToFrame(start), ToFrame(end)};
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotion()
{
    // Asked again without a new motion, it repeats a collision as an event without depths, but
    // doesn't repeat a warning.
    if (m_result != Result::Untested)
        return m_result == Result::Collision ? Event(new kxOrvexCollisionEvent) : nullptr;
    if (m_parts == 0)
    {
        m_result = Result::NoCollision;
        return nullptr;
    }

    // If this throws, the result stays untested, and the next call tries the move again instead of
    // giving an answer.
    const cc::kxFrameMove move = GetMove();
    m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(m_parts)); // copies of this check may ask for others
    Event warning = m_proximityDistance != 0 ? CheckMotionProximity(move) : nullptr;
    // A negative tolerance grows the tool, maybe beyond the distance; and by a positive one, parts that shrink reach
    // into each other.
    const bool isKnownFree = m_proximityDistance != 0 && !warning && m_proximityDistance >= std::abs(m_tolerance);
    // With a distance of 2, a tolerance of 0.01 and no warning, the shrunk tools needn't be swept.
    // A tolerance of -3 grows the tool past those 2, so they are swept in any case. When both are
    // found, the collision is returned and the warning dropped.
    Event collision = isKnownFree ? nullptr : CheckMotionCollision(move);
    m_result = collision ? Result::Collision : Result::NoCollision;
    return collision ? collision : warning;
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotionProximity(const cc::kxFrameMove& move)
{
    if (!m_operation->CheckMotion(move, GrownBy(m_proximityDistance)))
        return nullptr;
    // The sweep knows only the outermost distance, so the event carries that and the default zone
    // index, with the names left empty.
    return Event(new kxOrvexProximityEvent({}, {}, m_proximityDistance, ProximityZone().zoneIdx));
}

kxToolMotionCheck::Event kxToolMotionCheck::CheckMotionCollision(const cc::kxFrameMove& move)
{
    const auto isFree = [&](const ShrunkTool& tool) { return !Collides(move, tool); };
    // The position of the first free tool is carried over to m_depths. If 0.01 and 0.5 collide and
    // 2 is free, the event gets 0.5 and 2; if 2 collides as well, it gets 2 and 0.
    const auto free = std::next(m_depths.begin(), std::ranges::find_if(m_shrunkTools, isFree) - m_shrunkTools.begin());
    if (free == m_depths.begin())
        return nullptr;
    return Event(new kxOrvexCollisionEvent({}, {}, *std::prev(free), free == m_depths.end() ? 0 : *free));
}

bool kxToolMotionCheck::Collides(const cc::kxFrameMove& move, const ShrunkTool& tool)
{
    // Parts that were kept at a lesser depth are swept separately, each group with its own
    // shrinking. One hit is enough for the whole tool.
    return std::ranges::any_of(tool,
                               [&](const ShrunkParts& shrunk)
                               {
                                   m_operation->SetPartParams(cc::kxCollOpPartParams::OfParts(shrunk.parts));
                                   return m_operation->CheckMotion(move, ShrunkBy(shrunk.depth));
                               });
}

std::vector<Matrix> kxToolMotionCheck::GetInterpolationSteps() const
{
    constexpr double stepLength = 3, fewestSteps = 10, mostSteps = 500;
    const Placement start = GetRelative(m_motion.first.start, m_motion.second.start);
    const Placement end = GetRelative(m_motion.first.end, m_motion.second.end);
    const double length = (GetColumn(end, 3) - GetColumn(start, 3)).Length();
    // A path of 90 gives 30 steps, one of 12 is raised from 4 to 10, and one of 3000 is cut from
    // 1000 to 500. Only the path of the tool's origin counts, so a pure turn about it gets 10.
    const auto count = static_cast<std::uint32_t>(std::clamp(length / stepLength, fewestSteps, mostSteps));
    return InterpolatePlacements(Matrix(start), Matrix(end), count);
}
