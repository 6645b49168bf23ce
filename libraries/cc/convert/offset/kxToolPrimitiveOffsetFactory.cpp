/*
 * Offsets each kind of primitive by its own rule and appends the results to one output list.
 * Cylinders and cones go through OffsetConic, which picks a rule by mode, while barrels and
 * truncated pieces share OffsetArc, which works on the arc of their profile. Growth is put
 * together from moved sides plus flat tori around the ends, so one primitive can become several.
 * The lower and upper offsets, the rough flag and the surroundings are shared by these steps, so
 * the options have to be set before the first visit.
 */
#include "cc/convert/offset/kxToolPrimitiveOffsetFactory.h"

#include "cc/convert/describe/StackOutline.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double equalOffsets = 1e-12;
constexpr double smallestSize = 1e-9;
constexpr double smallestRadius = 1e-5;
constexpr double narrowestRing = 1e-5;

/// The part of a cone that is wide enough; one without height when nothing is.
StandingCone CutTip(StandingCone cone)
{
    // A side from radius 0 to 1 over a height of 10 lacks 1e-5 at its lower end, so 10 * 1e-5 / 1
    // = 1e-4 of its height is cut off there.
    const double missing = smallestRadius - std::min(cone.bottomRadius, cone.topRadius);
    const double widening = cone.topRadius - cone.bottomRadius;
    if (!(missing > 0.0))
        return cone;
    // Even the wider end doesn't exceed the smallest radius here.
    if (missing >= std::abs(widening))
        return {};
    const double height = (cone.top - cone.bottom) * missing / std::abs(widening);
    (widening > 0.0 ? cone.bottom : cone.top) += widening > 0.0 ? height : -height;
    (widening > 0.0 ? cone.bottomRadius : cone.topRadius) = smallestRadius;
    return cone;
}

/// Moves the side outwards, or with a negative sense inwards, with both ends square to it.
StandingCone MoveSideBy(const StandingCone& cone, double lower, double upper, double sense)
{
    // The offset is split along the normal of the side. With height 4 and widening 3 the length is
    // 5, so an offset of 1 moves the side out by 0.8 and down by 0.6. A side without length counts
    // as upright.
    const double height = cone.top - cone.bottom;
    const double widening = cone.topRadius - cone.bottomRadius;
    const double length = std::hypot(height, widening);
    const double outwards = sense * (length > 0.0 ? height / length : 1.0);
    const double downwards = sense * (length > 0.0 ? widening / length : 0.0);
    // Different offsets would tip a flat side over. The larger one is on the safe side.
    if (std::abs(downwards * (upper - lower)) > 0.5 * height)
        lower = upper = std::max(lower, upper);
    // The new height is the old one less downwards * (upper - lower). After the check above at
    // least half of it is left, so the ends can't change places.
    return {cone.bottom - downwards * lower, cone.top - downwards * upper, cone.bottomRadius + outwards * lower,
            cone.topRadius + outwards * upper};
}

/// Where a covered bottom lies when the tool shrinks. Only at the tool's tip, at height 0 or below, it isn't covered.
double DrawBackTip(double bottom, double offset)
{
    // With an offset of -1 a bottom at 0 rises to 1 and one at 5 stays. One at 0.5 also rises to
    // 1, because it would otherwise stick out below the shortened tip.
    return std::max(bottom, std::min(bottom, 0.0) - offset);
}

/// The height at which an arc ends when it has grown; the sense is 1 for its upper end and -1 for the lower. Square to
/// the arc the end can move beyond the old one. But a flat arc that widens towards its end would run far out of the
/// offset there, and leaves the last bit to the rounding about the old end.
double GrowArcEnd(const ArcProfile& source, double end, double sense, double offset)
{
    constexpr double mostExcess = 0.5; // as a share of the offset
    const double arcRadius = source.arcRadius + offset;
    const double rise = sense * (end - source.centerHeight);
    // From the centre towards the end the arc narrows, and the end moves along its own radius: 2
    // above the centre of an arc of radius 4, an offset of 1 puts it at 2 * 5 / 4 = 2.5.
    if (rise >= 0.0)
        return source.centerHeight + sense * rise * arcRadius / source.arcRadius;
    const auto getOther = [&](double leg) { return std::sqrt(std::max((arcRadius - leg) * (arcRadius + leg), 0.0)); };
    const double width = source.GetRadiusAt(end) + offset - source.centerRadius;
    // The old height stays if the grown arc is there at most half an offset wider than wanted;
    // otherwise the end draws back to where the width fits. For an arc of radius 13 centred on the
    // axis, an upper end 12 below the centre has radius 5. An offset of 1 would give 7.21 there
    // instead of 6, so the end drops to 12.65 below the centre.
    return getOther(rise) <= width + mostExcess * offset ? end : source.centerHeight - sense * getOther(width);
}

} // namespace

kxToolPrimitiveOffsetFactory::kxToolPrimitiveOffsetFactory(kxPrimitiveVector& output, const kxOffsetTriple& offsets)
    : m_output(output), m_lower(offsets.GetLower()), m_upper(offsets.GetUpper())
{
    // One sum is enough to check all three, as an infinity or NaN in any of them can't cancel out
    // to a finite value.
    if (!std::isfinite(offsets.lowerRadial + offsets.upperRadial + offsets.axial))
        throw misc::kxException(0, L"Invalid offset");
}

// Slides both ends along the line of the side, to lengthen or to shorten it. Radii can turn
// negative on the way; AddCone cuts such a part off later.
StandingCone kxToolPrimitiveOffsetFactory::Extend(const StandingCone& cone, double bottom, double top)
{
    const double slope = cone.top > cone.bottom ? (cone.topRadius - cone.bottomRadius) / (cone.top - cone.bottom) : 0.0;
    return {bottom, top, cone.bottomRadius + slope * (bottom - cone.bottom), cone.topRadius + slope * (top - cone.top)};
}

StandingCone kxToolPrimitiveOffsetFactory::MoveSide(const StandingCone& cone) const
{
    return MoveSideBy(cone, m_lower, m_upper, 1.0);
}

StandingCone kxToolPrimitiveOffsetFactory::MoveAll(const StandingCone& cone) const
{
    // The ends move by the full offset along the axis and the radii follow the slope. Radii 2 and
    // 5 at heights 0 and 4 become 2.5 and 7 at -1 and 5 with an offset of 1.
    return Extend(MoveSide(cone), cone.bottom - m_lower, cone.top + m_upper);
}

bool kxToolPrimitiveOffsetFactory::StandsOut(double radius, double neighbourRadius) const
{
    // A neighbour radius of 0 means that there is no neighbour, and then only the outline of a
    // whole tool proves the end free. The margin keeps equal radii from counting as a ring because
    // of rounding.
    return neighbourRadius > 0.0 ? radius > neighbourRadius + narrowestRing : m_isWholeTool;
}

bool kxToolPrimitiveOffsetFactory::IsBottomFree(double height, double radius) const
{
    // Without surroundings no end counts as free here, and the mode of the primitive alone
    // decides.
    return m_surroundings && StandsOut(radius, m_surroundings->GetRadiusBelow(height));
}

bool kxToolPrimitiveOffsetFactory::IsTopFree(double height, double radius) const
{
    return m_surroundings && StandsOut(radius, m_surroundings->GetRadiusAbove(height));
}

/// Grows the ends that nothing covers after all, such as the tip of the tool.
void kxToolPrimitiveOffsetFactory::AddFreeEnds(const StandingCone& ends)
{
    // A bottom at height 0 or below is taken for the tip and rounded even without surroundings.
    if (ends.bottom <= 0.0 || IsBottomFree(ends.bottom, ends.bottomRadius))
        AddRoundDisc(ends.bottomRadius, ends.bottom, m_lower);
    if (IsTopFree(ends.top, ends.topRadius))
        AddRoundDisc(ends.topRadius, ends.top, m_upper);
}

/// The side between covered ends. It may not draw back from the neighbours there.
StandingCone kxToolPrimitiveOffsetFactory::MoveCoveredSide(const StandingCone& cone) const
{
    const StandingCone side = MoveSide(cone);
    const double top = m_upper < 0.0 && IsTopFree(cone.top, cone.topRadius) ? cone.top + m_upper : cone.top;
    // MoveSide shifts a side that widens upwards down, and one that narrows up. Taking the outer
    // one of the old and the moved end keeps the side from leaving a gap to its neighbour.
    if (m_lower >= 0.0)
        return Extend(side, std::min(side.bottom, cone.bottom), m_upper < 0.0 ? top : std::max(side.top, top));
    // When shrinking, a free bottom rises by the whole amount, while a covered one stays unless it
    // is the tip.
    const bool isFree = IsBottomFree(cone.bottom, cone.bottomRadius);
    return Extend(side, isFree ? cone.bottom - m_lower : DrawBackTip(cone.bottom, m_lower), top);
}

double kxToolPrimitiveOffsetFactory::GetUniformOffset() const
{
    // Arcs have just one radius to change, so different offsets at the two ends can't be applied
    // to them.
    if (std::abs(m_lower - m_upper) > equalOffsets)
        throw misc::kxException(0, L"Lower and Upper offset are not supported for current primitive!");
    return m_upper;
}

void kxToolPrimitiveOffsetFactory::AddCone(StandingCone cone, std::uint32_t mode)
{
    // Callers may pass a side whose ends have met or crossed; it is dropped here. The second test
    // is needed because CutTip can use up the rest.
    if (!(cone.top > cone.bottom))
        return;
    cone = CutTip(cone);
    if (cone.top > cone.bottom)
        m_output.AddCone(cone.bottomRadius, cone.topRadius, cone.top - cone.bottom, cone.bottom, mode);
}

void kxToolPrimitiveOffsetFactory::AddRoundDisc(double radius, double height, double offset)
{
    // AddTorus takes the outer radius first: a disc of radius 5 at height 0 with an offset of 1
    // gives outer radius 6 and corner radius 1, from -1 to 1. Shrinking adds nothing.
    if (offset >= smallestSize)
        m_output.AddTorus(std::max(radius, 0.0) + offset, offset, height - offset);
}

void kxToolPrimitiveOffsetFactory::OffsetCovered(const StandingCone& cone)
{
    // The side leaves covered ends unrounded, so the discs for free ends have to come in addition
    // to it.
    AddFreeEnds(cone);
    AddSide(cone, MoveCoveredSide(cone));
}

void kxToolPrimitiveOffsetFactory::AddSide(const StandingCone& cone, const StandingCone& side)
{
    // No point of the grown solid may be wider than the wider end plus its offset. Take radii 1
    // and 5 at heights 0 and 3 and an offset of 1: extended to the old top the side reaches 6.67,
    // but 6 is the limit. So the cone ends at 2.5 with radius 6, and a cylinder goes on to 3.
    const double widest = std::max(cone.bottomRadius + m_lower, cone.topRadius + m_upper);
    const double excess = std::max(side.bottomRadius, side.topRadius) - widest;
    const double widening = side.topRadius - side.bottomRadius;
    // An excess within the output's tolerance isn't worth a second primitive.
    if (!(excess > std::max(m_output.GetTolerance().GetTolerance(), smallestRadius)))
        return AddCone(side, OffsetMode::CoveredEnds);

    // What lies in the plane of a face doesn't collide, so the pieces overlap.
    constexpr double overlap = 1e-8;
    // The limit of 1 covers a side that is too wide over its whole height, or has no widening to
    // divide by. It then becomes a cylinder, and AddCone drops the cone without height.
    const double height = (side.top - side.bottom) * std::min(excess / std::abs(widening), 1.0);
    if (widening > 0.0)
    {
        AddCone({side.bottom, side.top - height, side.bottomRadius, widest}, OffsetMode::CoveredEnds);
        AddCone({side.top - height - overlap, side.top, widest, widest}, OffsetMode::CoveredEnds);
    }
    else
    {
        AddCone({side.bottom, side.bottom + height + overlap, widest, widest}, OffsetMode::CoveredEnds);
        AddCone({side.bottom + height, side.top, widest, side.topRadius}, OffsetMode::CoveredEnds);
    }
}

void kxToolPrimitiveOffsetFactory::OffsetConic(const kxCollConicGeo& conic)
{
    const StandingCone& cone = conic.GetSolid();
    const std::uint32_t mode = conic.GetMode();
    if (m_rough || mode == OffsetMode::FreeEnds)
        return AddCone(MoveAll(cone), mode);
    // From here on the two offsets are equal for all modes but CoveredEnds, so the round modes can
    // read m_upper for both ends.
    if (mode != OffsetMode::CoveredEnds && std::abs(m_lower - m_upper) > equalOffsets)
        throw misc::kxException(0, L"Lower and Upper offset are supported only for rough offset!");
    switch (mode)
    {
    case OffsetMode::CoveredEnds:
        return OffsetCovered(cone);
    case OffsetMode::CoveredWhenGrowing:
        return m_upper < 0.0 ? AddCone(MoveAll(cone), mode) : OffsetCovered(cone);
    case OffsetMode::RoundEnds:
    case OffsetMode::RoundBottom:
    case OffsetMode::RoundTop:
        return OffsetRound(cone, mode);
    default:
        return;
    }
}

void kxToolPrimitiveOffsetFactory::OffsetRound(const StandingCone& cone, std::uint32_t mode)
{
    // Shrinking a convex edge leaves it sharp, so the tori are needed for growth only.
    if (m_upper < 0.0)
        return AddCone(MoveAll(cone), mode);
    const StandingCone side = MoveSide(cone);
    // The end that isn't round is extended by the offset and stays sharp; at a round end the disc
    // takes over. A cylinder of radius 5 from 0 to 10 with RoundBottom and an offset of 1 becomes
    // one of radius 6 from 0 to 11, with a disc reaching down to -1.
    AddSide(cone, Extend(side, mode == OffsetMode::RoundTop ? cone.bottom - m_upper : side.bottom,
                         mode == OffsetMode::RoundBottom ? cone.top + m_upper : side.top));
    if (mode != OffsetMode::RoundTop)
        AddRoundDisc(cone.bottomRadius, cone.bottom, m_upper);
    if (mode != OffsetMode::RoundBottom)
        AddRoundDisc(cone.topRadius, cone.top, m_upper);
}

void kxToolPrimitiveOffsetFactory3ax::OffsetRound(const StandingCone& cone, std::uint32_t mode)
{
    const bool isCylinder = cone.bottomRadius == cone.topRadius;
    const double offset = GetOffset();
    // The shortcut is for cylinders with a round bottom or two round ends, and for growing cones
    // with a round bottom. All else takes the general way.
    if (mode == OffsetMode::RoundTop || (!isCylinder && (mode == OffsetMode::RoundEnds || offset < 0.0)))
        return kxToolPrimitiveOffsetFactory::OffsetRound(cone, mode);
    if (offset < 0.0)
        return AddCone(Extend(MoveSide(cone), cone.bottom - offset, cone.top - offset), mode);
    AddRoundDisc(cone.bottomRadius, cone.bottom, offset);
    const StandingCone side = MoveSide(cone);
    // The top goes up by the full offset with a sharp edge, even for RoundEnds, and so replaces
    // the upper torus.
    AddCone(Extend(side, side.bottom, cone.top + offset), OffsetMode::CoveredEnds);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollCylinder& cylinder)
{
    OffsetConic(cylinder);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollCone& cone)
{
    OffsetConic(cone);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollSphere& sphere)
{
    const double offset = GetUniformOffset();
    // The bottom goes down by as much as the radius grows, so the centre stays: radius 5 from
    // height 0 and an offset of 1 give radius 6 from -1.
    if (sphere.GetRadius() + offset >= 0.0)
        m_output.AddSphere(sphere.GetRadius() + offset, sphere.GetBottomHeight() - offset);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTorus& torus)
{
    const double offset = GetUniformOffset();
    const double cornerRadius = torus.GetMinorRadius() + offset;
    // The circle that the corner turns about keeps its place; the sum is the new outer radius.
    if (cornerRadius >= smallestSize)
        m_output.AddTorus(torus.GetMajorRadius() + cornerRadius, cornerRadius, torus.GetBottomHeight() - offset);
}

/// The arc moves about its centre, and free ends move along the axis.
auto kxToolPrimitiveOffsetFactory::OffsetArc(const ArcPiece& piece) -> std::optional<ArcPiece>
{
    const double offset = GetUniformOffset();
    const ArcProfile& source = piece.profile;
    const double arcRadius = source.arcRadius + offset;
    // The cuts are measured from the piece's position, not from height 0, so the position is added
    // wherever the surroundings are asked.
    auto [lower, upper, mode] = piece.cuts;
    const double topRadius = source.GetRadiusAt(upper);
    const bool isTopFree = IsTopFree(piece.position + upper, topRadius);
    if (mode == OffsetMode::FreeEnds)
    {
        lower -= offset;
        upper += offset;
    }
    else if (offset > 0.0)
    {
        lower = GrowArcEnd(source, lower, -1.0, offset);
        upper = GrowArcEnd(source, upper, 1.0, offset);
        AddRoundDisc(source.GetRadiusAt(piece.cuts.lower), piece.GetBottom(), offset);
        // If GrowArcEnd has drawn the upper end back, the disc about the old end fills what was
        // lost, even when a neighbour covers it.
        if (isTopFree || upper < piece.cuts.upper)
            AddRoundDisc(topRadius, piece.position + piece.cuts.upper, offset);
    }
    else
    {
        const bool isBottomFree = IsBottomFree(piece.GetBottom(), source.GetRadiusAt(lower));
        // DrawBackTip compares with height 0 of the tool, so the cut is turned into an absolute
        // height and back.
        lower = isBottomFree ? lower - offset : DrawBackTip(piece.GetBottom(), offset) - piece.position;
        upper += isTopFree ? offset : 0.0;
    }

    // The smaller arc can end sooner, or meet the axis.
    const double beyondAxis = std::min(source.centerRadius, 0.0);
    if (!(arcRadius + beyondAxis > 0.0))
        return {};
    // Half the height over which the arc stays outside the axis. A centre 3 beyond the axis and an
    // arc radius of 5 give sqrt(2 * 8) = 4; with the centre on the near side it is the arc radius
    // itself.
    const double reach = std::sqrt((arcRadius + beyondAxis) * (arcRadius - beyondAxis));
    lower = std::max(lower, source.centerHeight - reach);
    upper = std::min(upper, source.centerHeight + reach);
    if (!(upper - lower > smallestSize))
        return {};
    // The position goes down by the offset and the heights measured from it go up by the same, so
    // the centre and the cuts keep their absolute heights.
    return ArcPiece{{source.height + 2.0 * offset, arcRadius, source.centerRadius, source.centerHeight + offset},
                    piece.position - offset,
                    {lower + offset, upper + offset, mode}};
}

auto kxToolPrimitiveOffsetFactory::OffsetPiece(const kxCollPrimitiveTruncatedGeo& piece) -> std::optional<ArcPiece>
{
    TruncationCuts cuts = piece.GetCuts();
    if (m_rough)
        cuts.mode = OffsetMode::FreeEnds;
    // This relies on the order of the OffsetMode values: pieces with a mode after CoveredEnds
    // leave nothing.
    if (cuts.mode > OffsetMode::CoveredEnds)
        return {};
    // The bottom of a piece is its lower cut, so the cut is subtracted to get the position that
    // ArcPiece expects.
    return OffsetArc({piece.GetProfile(), piece.GetBottomHeight() - cuts.lower, cuts});
}

template <class Kind>
void kxToolPrimitiveOffsetFactory::OffsetBarrel(const Kind& barrel)
{
    const ArcProfile& source = barrel.GetProfile();
    // A whole barrel is treated as a piece cut at 0 and at its full height, with covered ends even
    // for a rough offset.
    const auto moved = OffsetArc({source, barrel.GetBottomHeight(), {0.0, source.height, OffsetMode::CoveredEnds}});
    if (!moved)
        return;
    const auto& [lower, upper, mode] = moved->cuts;
    // A barrel has no cuts, so the profile is measured anew from the lower cut, and the centre
    // height shifts with it.
    const ArcProfile profile = {upper - lower, moved->profile.arcRadius, moved->profile.centerRadius,
                                moved->profile.centerHeight - lower};
    m_output.Add(std::make_unique<Kind>(profile, moved->GetBottom(), m_output.GetTolerance()));
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollBarrel& barrel)
{
    OffsetBarrel(barrel);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollBarrelAdvanced& barrel)
{
    OffsetBarrel(barrel);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTruncatedSphere& piece)
{
    if (const auto moved = OffsetPiece(piece))
        m_output.AddTruncatedSphere(moved->profile.arcRadius, moved->GetBottom(), moved->cuts);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTruncatedTorus& piece)
{
    // As with AddTorus, the outer radius is passed and not that of the arc's centre.
    if (const auto moved = OffsetPiece(piece))
        m_output.AddTruncatedTorus(moved->profile.GetLargestRadius(), moved->profile.arcRadius, moved->GetBottom(),
                                   moved->cuts);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTruncatedBarrel& piece)
{
    if (const auto moved = OffsetPiece(piece))
        m_output.AddTruncatedBarrel(moved->profile, moved->GetBottom(), moved->cuts);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTruncatedBarrelAdvanced& piece)
{
    if (const auto moved = OffsetPiece(piece))
        m_output.AddTruncatedBarrelAdvanced(moved->profile, moved->GetBottom(), moved->cuts);
}

/// The cavity shrinks as the wall around it grows. Openings stay open: the ends keep sharp edges.
void kxToolPrimitiveOffsetFactory::Visit(const CollisionHollowGeometry& hollow)
{
    const kxCollConicGeo& outer = hollow.GetOuter();
    const StandingCone& cone = outer.GetSolid();
    const CollisionInteriorGeometry& interior = hollow.GetInterior();
    const bool isCovered = !m_rough && outer.GetMode() == OffsetMode::CoveredEnds;
    const StandingCone outside = isCovered ? MoveCoveredSide(cone) : MoveAll(cone);
    // The negative sense moves the cavity's side towards the axis when the wall grows. Both sides
    // then get the same ends, so their radii can be subtracted below.
    const StandingCone inside =
        Extend(MoveSideBy({cone.bottom, cone.top, interior.bottomRadius, interior.topRadius}, m_lower, m_upper, -1.0),
               outside.bottom, outside.top);

    // The wall ends where it has no thickness left.
    const StandingCone thickness = CutTip({outside.bottom, outside.top, outside.bottomRadius - inside.bottomRadius,
                                           outside.topRadius - inside.topRadius});
    if (!(thickness.top > thickness.bottom))
        return;
    const StandingCone wall = Extend(outside, thickness.bottom, thickness.top);
    const StandingCone cavity = Extend(inside, thickness.bottom, thickness.top);
    AddCone(wall, outer.GetMode());

    // A cavity that closes is bored from the top as far as it reaches.
    const StandingCone open = CutTip(cavity);
    // Boring starts at the top, so a cavity that is closed there is left out and the wall stays
    // solid.
    if (cavity.topRadius > smallestRadius && open.top - open.bottom > smallestRadius)
        m_output.AddInteriorCone(open.bottomRadius, open.topRadius, open.top - open.bottom);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollMesh&)
{
    throw misc::kxException(0, L"cc::kxToolPrimitiveOffsetFactory::Visit: not implemented yet");
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollPrimitiveGeo&)
{
    throw misc::kxException(0, L"Not implemented!");
}

} // namespace cc
