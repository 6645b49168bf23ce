/*
 * Leads the straight and round shapes to one of two calls, VisitConic or VisitRound, so that a
 * derived visitor handles two forms instead of ten overloads. Round shapes travel as a RoundPiece,
 * which places the profile of the whole solid and limits it by cuts; AddTo turns it back into a
 * primitive. A lens takes another path: GetCaps splits it into two such pieces.
 */
#include "cc/convert/describe/PrimitiveFamilyVisitor.h"

#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

namespace cc
{

namespace
{

using Kind = RoundPiece::Kind;

RoundPiece Whole(Kind kind, const ArcProfile& profile, const kxCollPrimitiveGeo& primitive)
{
    return {kind, false, profile, primitive.GetBottomHeight(), {0.0, profile.height, OffsetMode::CoveredEnds}};
}

// The position is where the whole solid would begin: a piece with its bottom at 10 and its lower
// cut at 2 gets 8, so GetBottom() gives 10 again.
RoundPiece Truncated(Kind kind, const kxCollPrimitiveTruncatedGeo& piece)
{
    return {kind, true, piece.GetProfile(), piece.GetBottomHeight() - piece.GetLowerCutHeight(), piece.GetCuts()};
}

} // namespace

void RoundPiece::AddTo(kxPrimitiveVector& output) const
{
    // A ball goes the same way as a torus, as one whose centre radius is zero.
    if (!IsBarrel() && isTruncated)
        return output.AddTruncatedTorus(profile.GetLargestRadius(), profile.arcRadius, GetBottom(), cuts);
    if (!IsBarrel())
        return output.AddTorus(profile.GetLargestRadius(), profile.arcRadius, position);
    if (isTruncated)
        return kind == Kind::Barrel ? output.AddTruncatedBarrel(profile, GetBottom(), cuts)
                                    : output.AddTruncatedBarrelAdvanced(profile, GetBottom(), cuts);
    // Measures the profile from the lower cut instead of the bottom of the whole solid. Cuts at 2
    // and 8 with the centre at 5 give a height of 6 and the centre at 3.
    const ArcProfile band = {cuts.upper - cuts.lower, profile.arcRadius, profile.centerRadius,
                             profile.centerHeight - cuts.lower};
    kind == Kind::Barrel ? output.AddBarrel(band, GetBottom()) : output.AddBarrelAdvanced(band, GetBottom());
}

void PrimitiveFamilyVisitor::Visit(const kxCollCylinder& cylinder)
{
    VisitConic(cylinder);
}

void PrimitiveFamilyVisitor::Visit(const kxCollCone& cone)
{
    VisitConic(cone);
}

void PrimitiveFamilyVisitor::Visit(const kxCollSphere& sphere)
{
    VisitRound(Whole(Kind::Sphere, ArcProfile::OfSphere(sphere.GetRadius()), sphere));
}

void PrimitiveFamilyVisitor::Visit(const kxCollTorus& torus)
{
    const double corner = torus.GetMinorRadius();
    VisitRound(Whole(Kind::Torus, {2.0 * corner, corner, torus.GetMajorRadius(), corner}, torus));
}

void PrimitiveFamilyVisitor::Visit(const kxCollBarrel& barrel)
{
    VisitRound(Whole(Kind::Barrel, barrel.GetProfile(), barrel));
}

void PrimitiveFamilyVisitor::Visit(const kxCollBarrelAdvanced& barrel)
{
    VisitRound(Whole(Kind::BarrelAdvanced, barrel.GetProfile(), barrel));
}

void PrimitiveFamilyVisitor::Visit(const kxCollTruncatedSphere& piece)
{
    VisitRound(Truncated(Kind::Sphere, piece));
}

void PrimitiveFamilyVisitor::Visit(const kxCollTruncatedTorus& piece)
{
    VisitRound(Truncated(Kind::Torus, piece));
}

void PrimitiveFamilyVisitor::Visit(const kxCollTruncatedBarrel& piece)
{
    VisitRound(Truncated(Kind::Barrel, piece));
}

void PrimitiveFamilyVisitor::Visit(const kxCollTruncatedBarrelAdvanced& piece)
{
    VisitRound(Truncated(Kind::BarrelAdvanced, piece));
}

std::pair<RoundPiece, RoundPiece> GetCaps(const kxCollLens& lens)
{
    const double radius = lens.GetProfileRadius();
    const double half = 0.5 * lens.GetHeight();
    const ArcProfile profile = {2.0 * radius, radius, lens.GetFlatnessRadius(), radius};
    // Both caps are cut from a solid 2 * radius tall, and the upper one hangs from the top of the
    // lens. With radius 10, height 4 and bottom 0 its position is -16 and its cuts are 18 and 20,
    // so it spans 2 to 4 and meets the lower cap, from 0 to 2, at the rim.
    return {{Kind::Torus, true, profile, lens.GetBottomHeight(), {0.0, half, OffsetMode::CoveredEnds}},
            {Kind::Torus,
             true,
             profile,
             lens.GetTopHeight() - profile.height,
             {profile.height - half, profile.height, OffsetMode::CoveredEnds}}};
}

void AddLensAt(kxPrimitiveVector& output, const kxCollLens& lens, double bottom)
{
    output.AddLens(lens.GetDiameter(), lens.GetProfileRadius(), bottom, lens.GetMode(), lens.GetFlatnessRadius(),
                   lens.GetRadiusReserve(), lens.GetShrinkLimit());
}

} // namespace cc
