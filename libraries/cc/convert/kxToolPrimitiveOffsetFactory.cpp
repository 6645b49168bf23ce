/*
 * Visits collision primitives and adds the offset counterpart of each to m_output, sometimes as
 * several primitives or none. Cylinders and cones can take a lower offset that differs from the
 * upper one, while spheres, tori and barrels need both equal. The mode of a primitive decides
 * whether its ends move with the offset, stay or get a rounded edge; a rough offset moves the ends
 * of cylinders and cones in every mode. Straight sides are moved first and then extended to the
 * wanted heights, and what becomes too small is left out.
 */
#include "cc/convert/kxToolPrimitiveOffsetFactory.h"

#include "cc/primitives/CollisionHollowGeometry.h"
#include "cc/primitives/kxCollBarrel.h"
#include "cc/primitives/kxCollCone.h"
#include "cc/primitives/kxCollCylinder.h"
#include "cc/primitives/kxCollSphere.h"
#include "cc/primitives/kxCollTorus.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double equalOffsets = 1e-12;
constexpr double smallestSize = 1e-9;
constexpr double smallestRadius = 1e-5;

/// The part of a cone that is wide enough; one without height when nothing is.
StandingCone CutTip(StandingCone cone)
{
    // Extending a cone can push one radius below zero. With radii -1 and 3 over heights 0 to 8,
    // missing is 1.00001 and the bottom rises by 8 * 1.00001 / 4 = 2.00002, where the radius is
    // 1e-5.
    const double missing = smallestRadius - std::min(cone.bottomRadius, cone.topRadius);
    const double widening = cone.topRadius - cone.bottomRadius;
    if (!(missing > 0.0))
        return cone;
    // Here even the wider end doesn't exceed the smallest radius. Equal radii that are too small
    // end here too, so the division below can't be by zero.
    if (missing >= std::abs(widening))
        return {};
    const double height = (cone.top - cone.bottom) * missing / std::abs(widening);
    (widening > 0.0 ? cone.bottom : cone.top) += widening > 0.0 ? height : -height;
    (widening > 0.0 ? cone.bottomRadius : cone.topRadius) = smallestRadius;
    return cone;
}

/// Moves the side outwards, with both ends square to it.
StandingCone MoveSideBy(const StandingCone& cone, double lower, double upper)
{
    // The unit vector (outwards, -downwards) is square to the side. Height 4 and radii 1 and 4
    // give length 5, so offset 1 adds 0.8 to both radii and lowers both ends by 0.6. A cone with
    // neither height nor widening counts as an upright wall.
    const double height = cone.top - cone.bottom;
    const double widening = cone.topRadius - cone.bottomRadius;
    const double length = std::hypot(height, widening);
    const double outwards = length > 0.0 ? height / length : 1.0;
    const double downwards = length > 0.0 ? widening / length : 0.0;
    return {cone.bottom - downwards * lower, cone.top - downwards * upper, cone.bottomRadius + outwards * lower,
            cone.topRadius + outwards * upper};
}

/// Where a covered bottom lies when the tool shrinks. Only at the tool's tip, at height 0 or below, it isn't covered.
double DrawBackTip(double bottom, double offset)
{
    // With offset -1 a bottom at 0 rises to 1, one at 0.4 also to 1, one at -2 to -1, and one at 5
    // stays.
    return std::max(bottom, std::min(bottom, 0.0) - offset);
}

} // namespace

StandingCone kxToolPrimitiveOffsetFactory::Extend(const StandingCone& cone, double bottom, double top)
{
    // Carries the straight side on to the new heights, so a radius may come out negative and has
    // to go through CutTip before it is used. Radii 2 and 4 over 0 to 10, extended to -5 and 15,
    // become 1 and 5. Without height the radii are kept.
    const double slope = cone.top > cone.bottom ? (cone.topRadius - cone.bottomRadius) / (cone.top - cone.bottom) : 0.0;
    return {bottom, top, cone.bottomRadius + slope * (bottom - cone.bottom), cone.topRadius + slope * (top - cone.top)};
}

StandingCone kxToolPrimitiveOffsetFactory::MoveSide(const StandingCone& cone) const
{
    return MoveSideBy(cone, m_lower, m_upper);
}

StandingCone kxToolPrimitiveOffsetFactory::MoveAll(const StandingCone& cone) const
{
    return Extend(MoveSide(cone), cone.bottom - m_lower, cone.top + m_upper);
}

/// The side between covered ends. It may not draw back from the neighbours there.
StandingCone kxToolPrimitiveOffsetFactory::MoveCoveredSide(const StandingCone& cone) const
{
    const StandingCone side = MoveSide(cone);
    // Growing may lengthen the side but not shorten it, or a gap would open to the neighbours;
    // shrinking leaves both heights alone but for the tip.
    if (m_lower >= 0.0)
        return Extend(side, std::min(side.bottom, cone.bottom), std::max(side.top, cone.top));
    return Extend(side, DrawBackTip(cone.bottom, m_lower), cone.top);
}

double kxToolPrimitiveOffsetFactory::GetUniformOffset() const
{
    if (std::abs(m_lower - m_upper) > equalOffsets)
        throw misc::kxException(0, L"Lower and Upper offset are not supported for current primitive!");
    return m_upper;
}

void kxToolPrimitiveOffsetFactory::AddCone(StandingCone cone, std::uint32_t mode)
{
    if (!(cone.top > cone.bottom))
        return;
    // The height is tested again after the cut, because CutTip answers with a cone of height zero
    // when nothing is left.
    cone = CutTip(cone);
    if (cone.top > cone.bottom)
        m_output.AddCone(cone.bottomRadius, cone.topRadius, cone.top - cone.bottom, cone.bottom, mode);
}

void kxToolPrimitiveOffsetFactory::AddRoundDisc(double radius, double height)
{
    // Rounds the edge of a flat disc: radius 5 at height 0 with offset 1 becomes a torus of outer
    // radius 6 and corner radius 1 with its bottom at -1.
    if (m_upper >= smallestSize)
        m_output.AddTorus(radius + m_upper, m_upper, height - m_upper);
}

void kxToolPrimitiveOffsetFactory::OffsetConic(const kxCollConicGeo& conic)
{
    const StandingCone& cone = conic.GetSolid();
    const std::uint32_t mode = conic.GetMode();
    if (m_rough || mode == FreeEnds)
        return AddCone(MoveAll(cone), mode);
    if (mode != CoveredEnds && std::abs(m_lower - m_upper) > equalOffsets)
        throw misc::kxException(0, L"Lower and Upper offset are supported only for rough offset!");
    switch (mode)
    {
    case CoveredEnds:
        return AddCone(MoveCoveredSide(cone), CoveredEnds);
    case CoveredWhenGrowing:
        // When the piece shrinks, its ends move and the mode is kept; when it grows, the
        // neighbours cover them and the result is marked CoveredEnds.
        return m_upper < 0.0 ? AddCone(MoveAll(cone), mode) : AddCone(MoveCoveredSide(cone), CoveredEnds);
    case RoundEnds:
    case RoundBottom:
    case RoundTop:
        return OffsetRound(cone, mode);
    default:
        return;
    }
}

void kxToolPrimitiveOffsetFactory::OffsetRound(const StandingCone& cone, std::uint32_t mode)
{
    if (m_upper < 0.0)
        return AddCone(MoveAll(cone), mode);
    // At a rounded end the side stops where the torus takes over; the other end is flat and moves
    // by the whole offset. RoundBottom on a cylinder of radius 5 from 0 to 20 with offset 1 gives
    // a side of radius 6 from 0 to 21 and a torus around height 0.
    const StandingCone side = MoveSide(cone);
    AddCone(Extend(side, mode == RoundTop ? cone.bottom - m_upper : side.bottom,
                   mode == RoundBottom ? cone.top + m_upper : side.top),
            CoveredEnds);
    if (mode != RoundTop)
        AddRoundDisc(cone.bottomRadius, cone.bottom);
    if (mode != RoundBottom)
        AddRoundDisc(cone.topRadius, cone.top);
}

void kxToolPrimitiveOffsetFactory3ax::OffsetRound(const StandingCone& cone, std::uint32_t mode)
{
    const bool isCylinder = cone.bottomRadius == cone.topRadius;
    const double offset = GetOffset();
    // With the three round modes, what gets past this test is a cylinder with RoundEnds or
    // RoundBottom, or a cone with RoundBottom that doesn't shrink.
    if (mode == RoundTop || (!isCylinder && (mode == RoundEnds || offset < 0.0)))
        return kxToolPrimitiveOffsetFactory::OffsetRound(cone, mode);
    if (offset < 0.0)
        return AddCone(Extend(MoveSide(cone), cone.bottom - offset, cone.top - offset), mode);
    AddRoundDisc(cone.bottomRadius, cone.bottom);
    const StandingCone side = MoveSide(cone);
    const StandingCone raised = Extend(side, side.bottom, cone.top + offset);
    // A side that doesn't widen upwards is left out, so a grown cylinder is given by its bottom
    // disc alone.
    if (raised.topRadius > raised.bottomRadius)
        AddCone(raised, CoveredEnds);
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
    if (sphere.GetRadius() + offset >= 0.0)
        m_output.AddSphere(sphere.GetRadius() + offset, sphere.GetBottomHeight() - offset);
}

void kxToolPrimitiveOffsetFactory::Visit(const kxCollTorus& torus)
{
    const double offset = GetUniformOffset();
    const double cornerRadius = torus.GetMinorRadius() + offset;
    if (cornerRadius >= smallestSize)
        m_output.AddTorus(torus.GetMajorRadius() + cornerRadius, cornerRadius, torus.GetBottomHeight() - offset);
}

/// The arc moves about its centre, and free ends move along the axis.
auto kxToolPrimitiveOffsetFactory::OffsetArc(const ArcPiece& piece) -> std::optional<ArcPiece>
{
    const double offset = GetUniformOffset();
    const ArcProfile& source = piece.profile;
    const double arcRadius = source.arcRadius + offset;
    auto [lower, upper, mode] = piece.cuts;
    if (mode == FreeEnds)
    {
        lower -= offset;
        upper += offset;
    }
    else if (offset > 0.0)
    {
        // Square to the arc its ends can move beyond those of the piece.
        const double growth = arcRadius / source.arcRadius;
        // Radius 10 growing by 1 gives growth 1.1, so a lower cut 6 below the centre moves to 6.6
        // below it. The old cut is kept where the centre lies outside the piece and scaling would
        // shorten it.
        lower = std::min(lower, source.centerHeight + growth * (lower - source.centerHeight));
        upper = std::max(upper, source.centerHeight + growth * (upper - source.centerHeight));
        AddRoundDisc(source.GetRadiusAt(piece.cuts.lower), piece.GetBottom());
    }
    else
        lower = DrawBackTip(piece.GetBottom(), offset) - piece.position;

    // The smaller arc can end sooner, or meet the axis.
    const double beyondAxis = std::min(source.centerRadius, 0.0);
    // A centre beyond the axis limits the arc to where it meets the axis: arc radius 13 and centre
    // radius -5 give a reach of 12. Otherwise the reach is the whole arc radius.
    const double reach = std::sqrt(arcRadius * arcRadius - beyondAxis * beyondAxis);
    lower = std::max(lower, source.centerHeight - reach);
    upper = std::min(upper, source.centerHeight + reach);
    if (!(arcRadius > 0.0 && upper - lower > smallestSize))
        return {};
    // The origin of the profile drops by the offset while the cuts and the centre rise by it
    // within the profile, so this step doesn't change their heights in the tool.
    return ArcPiece{{source.height + 2.0 * offset, arcRadius, source.centerRadius, source.centerHeight + offset},
                    piece.position - offset,
                    {lower + offset, upper + offset, mode}};
}

auto kxToolPrimitiveOffsetFactory::OffsetPiece(const kxCollPrimitiveTruncatedGeo& piece) -> std::optional<ArcPiece>
{
    TruncationCuts cuts = piece.GetCuts();
    if (m_rough)
        cuts.mode = FreeEnds;
    // Relies on the order of the modes: those after CoveredEnds have no rule for pieces and give
    // nothing.
    if (cuts.mode > CoveredEnds)
        return {};
    return OffsetArc({piece.GetProfile(), piece.GetBottomHeight() - cuts.lower, cuts});
}

/// The bottom of a barrel can be the tip of a tool; above it there is always more.
template <class Kind>
void kxToolPrimitiveOffsetFactory::OffsetBarrel(const Kind& barrel)
{
    const ArcProfile& source = barrel.GetProfile();
    const auto moved = OffsetArc({source, barrel.GetBottomHeight(), {0.0, source.height, CoveredEnds}});
    if (!moved)
        return;
    const auto& [lower, upper, mode] = moved->cuts;
    // Rebases the barrel to start at its lower cut. Height 10, centre height 5, arc radius 50 and
    // offset 1 give cuts 0.9 and 11.1 and centre height 6, hence height 10.2 and centre height
    // 5.1.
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
    const bool isCovered = !m_rough && outer.GetMode() == CoveredEnds;
    const StandingCone wall = CutTip(isCovered ? MoveCoveredSide(cone) : MoveAll(cone));
    if (!(wall.top > wall.bottom))
        return;
    // The cavity is extended to the wall's heights so that the radii can be compared end by end.
    // An upright wall of radius 10 with a cavity of 8 becomes 11 and 7 with offset 1; with offset
    // -1 both become 9, and nothing is left to add.
    const StandingCone cavity =
        Extend(MoveSideBy({cone.bottom, cone.top, interior.bottomRadius, interior.topRadius}, -m_lower, -m_upper),
               wall.bottom, wall.top);
    if (cavity.bottomRadius >= wall.bottomRadius && cavity.topRadius >= wall.topRadius)
        return;

    // The wall goes in before MakeHollow, which is given nothing but the cavity. If the cavity is
    // closed at the top, the wall stays solid.
    AddCone(wall, outer.GetMode());
    if (cavity.topRadius <= smallestRadius)
        return;
    // A cavity that closes is bored from the top as far as it reaches.
    const StandingCone open = CutTip(cavity);
    m_output.MakeHollow({std::min(open.bottomRadius, wall.bottomRadius), std::min(open.topRadius, wall.topRadius),
                         open.top - open.bottom});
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
