/*
 * Finds heights in a tool that nothing fills, and closes them by stretching a neighbouring
 * primitive or by adding a cylinder. The steps that look for gaps sort the primitives into a list
 * of Members, which FindGaps reduces to pairs of what lies below and above a gap. A Member points
 * to a primitive and to its stack, so that a step can change either through it. Stretching, adding
 * and cutting make such lists outdated, so each function collects its own and none is kept between
 * calls.
 */
#include "cc/convert/reshape/CloseSeams.h"

#include "cc/convert/reshape/ClipParts.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/reshape/StretchPrimitive.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"
#include "cc/primitives/shapes/kxCollCylinder.h"

#include <algorithm>

namespace cc
{

namespace
{

// Also the slack when radii are compared, so that a difference of this size doesn't count as
// sticking out.
constexpr double overlap = 1e-6;
constexpr double widestSeam = 3e-6;
constexpr double narrowestGap = 1e-7; // that parts an outline

// Owns nothing: it is valid only as long as the stack stays where it is and holds the primitive.
struct Member
{
    kxPrimitiveVector* vector;
    kxCollPrimitiveGeo* primitive;

    double GetBottom() const { return primitive->GetBottomHeight(); }
    double GetTop() const { return primitive->GetTopHeight(); }

    bool HasRoundEnds() const
    {
        using enum kxCollPrimitiveType;
        const kxCollPrimitiveType type = GetPrimitiveType(*primitive);
        return type == Sphere || type == Torus || type == Lens;
    }
    /// Of its top or its bottom. Both round ends of a primitive are alike.
    double GetFaceRadius(bool isTop) const
    {
        if (!HasRoundEnds())
            return isTop ? primitive->GetTopRadius() : primitive->GetBottomRadius();
        // At its very end a round primitive may have no width, so the radius is taken slightly
        // further in. For a ball of radius 5 that is about 0.003, the root of 2 * 5 * 1e-6.
        StackOutline outline;
        outline.Add(*primitive);
        return outline.GetRadiusAt(GetBottom() + overlap);
    }
    bool IsSolid() const { return dynamic_cast<const kxCollAnalyticGeo*>(primitive) != nullptr; }
    bool IsMesh() const { return GetPrimitiveType(*primitive) == kxCollPrimitiveType::Mesh; }
    /// 0 unless it is hollow.
    double GetBoreRadius(bool isTop) const
    {
        const auto* hollow = dynamic_cast<const CollisionHollowGeometry*>(primitive);
        return !hollow ? 0.0 : isTop ? hollow->GetInterior().topRadius : hollow->GetInterior().bottomRadius;
    }
    // Whether both its walls are upright and have these radii, so that stretching it fills exactly
    // the ring between them.
    bool IsTube(double bore, double radius) const
    {
        const auto isNear = [](double a, double b) { return std::abs(a - b) <= 1e-9; };
        return isNear(GetBoreRadius(false), bore) && isNear(GetBoreRadius(true), bore) &&
               isNear(GetFaceRadius(false), radius) && isNear(GetFaceRadius(true), radius);
    }
};

void AddMembers(std::vector<Member>& members, kxPrimitiveVector& vector)
{
    for (const auto& primitive : vector)
        members.push_back({&vector, primitive.get()});
}

std::vector<Member> SortByBottom(std::span<kxCollToolPart* const> parts)
{
    std::vector<Member> members;
    for (kxCollToolPart* part : parts)
        for (kxPrimitiveVector& vector : part->vectors)
            AddMembers(members, vector);
    // FindGaps and the loops over pairs that stop early rely on this order.
    std::ranges::stable_sort(members, {}, &Member::GetBottom);
    return members;
}

/// What lies below and above each range of heights that nothing fills.
std::vector<std::pair<Member, Member>> FindGaps(const std::vector<Member>& members, double narrowest = widestSeam)
{
    std::vector<std::pair<Member, Member>> gaps;
    // The highest top so far counts, not that of the previous member: with 0 to 10, 2 to 4 and 12
    // to 15, the gap goes from 10 to 12 and its lower neighbour is the first.
    const Member* highest = nullptr;
    for (const Member& next : members)
    {
        if (highest && next.GetBottom() - highest->GetTop() > narrowest)
            gaps.emplace_back(*highest, next);
        if (!highest || next.GetTop() > highest->GetTop())
            highest = &next;
    }
    return gaps;
}

std::vector<std::pair<Member, Member>> FindGaps(std::span<kxCollToolPart* const> parts)
{
    return FindGaps(SortByBottom(parts));
}

kxCollCylinder MakeBridge(const Member& lower, const Member& upper, double radius)
{
    // Reaches 2e-6 into both neighbours. Even if they already overlap by nearly 1e-6, as
    // OverlapFaces allows, a height of about 3e-6 is left.
    return {lower.GetTop() - 2.0 * overlap, radius, upper.GetBottom() - lower.GetTop() + 4.0 * overlap,
            OffsetMode::CoveredEnds, lower.vector->GetTolerance()};
}

/// Of a radius over the heights between the two.
template <class GetRadius>
double GetLeast(GetRadius getRadius, const Member& lower, const Member& upper)
{
    // Both ends count too, which makes nine samples: a gap from 0 to 8 is probed at each whole
    // height.
    constexpr int probes = 8;
    double least = getRadius(lower.GetTop());
    for (int i = 1; i <= probes; ++i)
        least = std::min(least, getRadius(std::lerp(lower.GetTop(), upper.GetBottom(), double(i) / probes)));
    return least;
}

/// The first height on the way from one to another at which something holds, or the last if it doesn't anywhere.
template <class Condition>
double FindFirst(Condition holds, double from, double to)
{
    // The probes find the first step in which the condition begins to hold, and the halvings
    // narrow it down. On a way of 32, a step is 1 long, and 20 halvings bring it below the
    // overlap. The start itself isn't tested: the caller has to know that the condition fails
    // there.
    constexpr int probes = 32, halvings = 50;
    double before = from, after = to;
    for (int i = 1; i < probes; ++i)
    {
        const double z = std::lerp(from, to, double(i) / probes);
        if (holds(z))
        {
            after = z;
            break;
        }
        before = z;
    }
    for (int i = 0; i < halvings && std::abs(after - before) > overlap; ++i)
    {
        const double z = 0.5 * (before + after);
        (holds(z) ? after : before) = z;
    }
    // Of the two bounds this is the one where the condition holds, or the untested last height.
    return after;
}

/// Adds a shrunk primitive without the ends that lie less than the least depth in the tool. These are cut back to where
/// it lies as deep as it should.
void AddCovered(kxPrimitiveVector& output, const kxCollPrimitiveGeo& primitive, const ErodedOutline& tool, double depth,
                double leastDepth)
{
    StackOutline own;
    own.Add(primitive);
    const auto sticksOut = [&](double z, double at)
    { return own.GetRadiusAt(z) > std::max(tool.GetReach(z, at).radius, 0.0) + overlap; };
    const auto cutEnd = [&](double end, double other)
    {
        // The end itself would tell too little, since a ball has no width there. The least depth
        // decides whether to cut at all, the full depth how far, so a cut end lies properly deep
        // and not just at the limit.
        const double justWithin = std::lerp(end, other, 1e-6);
        return sticksOut(justWithin, leastDepth) ? FindFirst([&](double z) { return !sticksOut(z, depth); }, end, other)
                                                 : end;
    };
    const double bottom = cutEnd(primitive.GetBottomHeight(), primitive.GetTopHeight());
    const double top = cutEnd(primitive.GetTopHeight(), primitive.GetBottomHeight());
    // The rim of a lens, whose ends are points, is left to FillSlits as a whole.
    const double widest = own.GetSides().empty() ? bottom : own.GetSides().front().GetWidestHeight();
    if (bottom < widest && widest < top && sticksOut(widest, leastDepth))
        return;
    // The comparison may be exact, because cutEnd returns an end that stays unchanged. Cloning
    // also keeps the primitives that the clipping factory ignores or throws for.
    if (bottom == primitive.GetBottomHeight() && top == primitive.GetTopHeight())
        return output.Add(primitive.Clone());
    // If no height is covered, each end has moved to the opposite one. The range is then upside
    // down, and the factory adds nothing.
    kxToolPrimitiveClippingFactory factory(output, 0.0, bottom, top);
    primitive.Accept(factory);
}

void StretchOver(const Member& lower, const Member& upper, bool isUpperNarrower)
{
    const double length = upper.GetBottom() - lower.GetTop() + overlap;
    if (isUpperNarrower)
        StretchDownward(*upper.vector, *upper.primitive, length);
    else
        StretchUpward(*lower.vector, *lower.primitive, length);
}

/// Where the narrower end is round, a cylinder as wide as its flat face comes in between.
void Close(const Member& lower, const Member& upper)
{
    const double below = lower.GetFaceRadius(true);
    const double above = upper.GetFaceRadius(false);
    // The narrower end is the one to lengthen, since the wider one would stick out over it. With
    // equal radii that is the upper one, and IsLeftToRings has to choose alike.
    const Member& narrower = above <= below ? upper : lower;
    if (narrower.HasRoundEnds())
        narrower.vector->Add(MakeBridge(lower, upper, std::min(below, above)).Clone());
    else
        StretchOver(lower, upper, above <= below);
}

/// Only where the faces lie over each other, so that a bore or a groove beside them stays open.
void CloseRing(const Member& lower, const Member& upper)
{
    // The ring in which both faces have material: radii of 10 and 8 with bores of 4 and 6 leave
    // the one from 6 to 8.
    const double radius = std::min(lower.GetFaceRadius(true), upper.GetFaceRadius(false));
    const double bore = std::max(lower.GetBoreRadius(true), upper.GetBoreRadius(false));
    if (radius - bore <= overlap)
        return;
    // To stretch a tube saves a primitive.
    if (upper.IsTube(bore, radius) || lower.IsTube(bore, radius))
        return StretchOver(lower, upper, upper.IsTube(bore, radius));
    const kxCollCylinder bridge = MakeBridge(lower, upper, radius);
    const Member& hollow = upper.IsSolid() ? lower : upper; // a solid stack has to stay one
    hollow.vector->Add(
        std::make_unique<CollisionHollowGeometry>(bridge, CollisionInteriorCylinder(bore, bridge.GetHeight())));
}

/// A solid end that is the narrower goes on into the bore instead: checked alone, it has to reach the other part.
bool IsLeftToRings(const Member& lower, const Member& upper)
{
    const bool isUpperNarrower = upper.GetFaceRadius(false) <= lower.GetFaceRadius(true);
    return !lower.IsMesh() && !upper.IsMesh() && !(isUpperNarrower ? upper : lower).IsSolid();
}

/// Where faces have grooves, two parts touch in several rings at one height, and FindGaps sees one of them at most.
/// What is open within a stack is a groove of its own.
void CloseRings(std::span<kxCollToolPart* const> parts, double widest)
{
    const std::vector<Member> members = SortByBottom(parts);
    for (auto lower = members.begin(); lower != members.end(); ++lower)
        for (auto upper = lower + 1; upper != members.end(); ++upper)
        {
            // Negative where the two overlap in height. Bottoms ascend, so once the gap is too
            // wide for one upper member, it is for those after it.
            const double gap = upper->GetBottom() - lower->GetTop();
            if (gap > widest)
                break;
            const bool isRing = lower->GetBoreRadius(true) > 0.0 || upper->GetBoreRadius(false) > 0.0;
            // Narrower gaps are left to OverlapFaces, which runs afterwards.
            if (gap > widestSeam && isRing && lower->vector != upper->vector && !lower->IsMesh() && !upper->IsMesh())
                CloseRing(*lower, *upper);
        }
}

/// The top of the flutes and the shank may both be missing because they were thinner than the tolerance.
double GetWidestOmission(std::span<kxCollToolPart* const> parts)
{
    double tolerance = 0.0;
    for (const kxCollToolPart* part : parts)
        tolerance = std::max(tolerance, part->tolerance.GetTolerance());
    // Room for two pieces that were each just thinner than the tolerance: 0.020003 for a tolerance
    // of 0.01.
    return 2.0 * tolerance + widestSeam;
}

void OverlapFaces(std::span<kxCollToolPart* const> parts)
{
    const std::vector<Member> members = SortByBottom(parts);
    for (auto lower = members.begin(); lower != members.end(); ++lower)
        for (auto upper = lower + 1; upper != members.end(); ++upper)
        {
            const double gap = upper->GetBottom() - lower->GetTop();
            if (gap > 2.0 * widestSeam)
                break;
            // Ends that overlap by 1e-6 or more are left alone, as those that StretchOver has
            // lengthened should be.
            if (gap > -overlap && gap <= widestSeam)
                Close(*lower, *upper);
        }
}

} // namespace

void BridgeThinGaps(std::span<kxCollToolPart* const> parts)
{
    // Goes below the usual widestSeam, because even a gap of 1e-6 would split the outline that
    // later steps measure against. Wider ones than an omission are real openings, which
    // FindOpenings reports by the same limit.
    for (const auto& [lower, upper] : FindGaps(SortByBottom(parts), narrowestGap))
        if (upper.GetBottom() - lower.GetTop() <= GetWidestOmission(parts) && lower.IsSolid() && upper.IsSolid())
            lower.vector->Add(
                MakeBridge(lower, upper, std::min(lower.GetFaceRadius(true), upper.GetFaceRadius(false))).Clone());
}

void CutBareEnds(kxCollToolPart& part, const ErodedOutline& tool, double depth)
{
    // A depth of 2 with a tolerance of 0.1 gives 1.5, and a depth of 0.2 gives 0.1. If the
    // tolerance is as large as the depth, nothing is left to demand and the part stays as it is.
    const double leastDepth = std::min(0.75 * depth, depth - part.tolerance.GetTolerance());
    if (!(leastDepth > 0.0))
        return;
    for (kxPrimitiveVector& vector : part.vectors)
    {
        kxPrimitiveVector cut(vector.GetTolerance());
        for (const auto& primitive : vector)
            AddCovered(cut, *primitive, tool, depth, leastDepth);
        vector = std::move(cut);
    }
    // Stacks move when others are erased, so pointers to them from before this call are no longer
    // valid.
    std::erase_if(part.vectors, [](const kxPrimitiveVector& vector) { return vector.GetSize() == 0; });
}

void StretchCylindersOverGaps(std::span<kxCollToolPart* const> parts, const ErodedOutline& tool, double depth)
{
    const auto getReach = [&](double z) { return tool.GetReach(z, depth).radius; };
    for (const auto& [lower, upper] : FindGaps(parts))
    {
        // Two ends that each draw back by the depth open no more than this: 1.000003 for a depth
        // of 0.5. In a wider gap a whole piece has vanished.
        if (upper.GetBottom() - lower.GetTop() > 2.0 * depth + widestSeam)
            continue;
        const bool isUpperNarrower = upper.primitive->GetBottomRadius() <= lower.primitive->GetTopRadius() + 1e-9;
        const auto* cylinder = dynamic_cast<const kxCollCylinder*>((isUpperNarrower ? upper : lower).primitive);
        // The cylinder keeps its radius over the whole gap, so the narrowest place there decides.
        if (cylinder && cylinder->GetRadius() <= GetLeast(getReach, lower, upper) + overlap)
            StretchOver(lower, upper, isUpperNarrower);
    }
}

void BridgeHiddenGaps(kxPrimitiveVector& stack, const StackOutline& shrunkTool)
{
    std::vector<Member> members;
    AddMembers(members, stack);
    std::ranges::stable_sort(members, {}, &Member::GetBottom);
    const auto getRadius = [&](double z) { return shrunkTool.GetRadiusAt(z); };
    // The cylinder has to fit under both faces and within the tool between them: with faces of 6
    // and 5 and a tool that narrows to 3, its radius is 3.
    for (const auto& [lower, upper] : FindGaps(members))
        if (const double radius =
                std::min({lower.GetFaceRadius(true), upper.GetFaceRadius(false), GetLeast(getRadius, lower, upper)});
            radius > overlap)
            stack.Add(MakeBridge(lower, upper, radius).Clone());
}

std::vector<HeightRange> FindOpenings(std::span<kxCollToolPart* const> parts)
{
    std::vector<HeightRange> openings;
    for (const auto& [lower, upper] : FindGaps(parts))
        if (upper.GetBottom() - lower.GetTop() > GetWidestOmission(parts))
            openings.push_back({lower.GetTop(), upper.GetBottom()});
    return openings;
}

void CloseGaps(std::span<kxCollToolPart* const> parts, std::span<const HeightRange> openings, double depth)
{
    const double widest = 2.0 * depth + GetWidestOmission(parts);
    for (const auto& [lower, upper] : FindGaps(parts))
    {
        const double bottom = lower.GetTop(), top = upper.GetBottom();
        // It is enough that the ranges overlap, since shrinking moves the edges of an opening: one
        // from 10 to 50 may now be a gap from 9 to 51. Ranges that only touch don't count.
        const bool isOpening = std::ranges::any_of(openings, [&](const HeightRange& opening)
                                                   { return opening.bottom < top && opening.top > bottom; });
        // Without a positive depth every gap is a seam. With one, a gap between two solid pieces
        // stays, and so does one that is wider than the depth and an omission explain.
        const bool isSeam = !(depth > 0.0) || (!(lower.IsSolid() && upper.IsSolid()) && top - bottom <= widest);
        if (isSeam && !isOpening && !(depth > 0.0 && IsLeftToRings(lower, upper)))
            Close(lower, upper);
    }
    // This and OverlapFaces sort the parts anew, and so see the ends as Close has left them.
    if (depth > 0.0)
        CloseRings(parts, widest);
    OverlapFaces(parts);
}

} // namespace cc
