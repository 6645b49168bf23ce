/*
 * Lengthens a primitive at one end, either by giving it new sizes or by adding a filler to its
 * part. StretchDownward and StretchUpward build a short-lived Stretcher, whose Stretch picks a
 * method by the primitive's kind. For conic, barrel, truncated and hollow kinds the method first
 * works out the side at the new end. If that is usable, the primitive is overwritten in place;
 * otherwise a cylinder or tube goes into the part and the primitive keeps its size.
 */
#include "cc/primitives/reshape/StretchPrimitive.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"

namespace cc
{

namespace
{

constexpr double smallestRadius = 1e-8;
constexpr double flattestSide = 100.0; // that may go on outwards, by how much it widens over its height

class Stretcher
{
public:
    // One of the two lengths stays zero, so the methods can apply both without asking for the
    // direction. Upwards by 5 gives 0 below and 5.000001 above, and IsUpwards reads the direction
    // back from that.
    Stretcher(kxPrimitiveVector& part, double length, bool upwards)
        : m_part(part), m_below(upwards ? 0.0 : length + more), m_above(upwards ? length + more : 0.0)
    {
    }

    /// True when the primitive itself was stretched.
    bool Stretch(kxCollPrimitiveGeo& primitive)
    {
        if (auto* conic = dynamic_cast<kxCollConicGeo*>(&primitive))
            return StretchConic(*conic);
        if (auto* barrel = dynamic_cast<kxCollBarrelGeo*>(&primitive))
            return StretchBarrel(*barrel);
        if (auto* piece = dynamic_cast<kxCollPrimitiveTruncatedGeo*>(&primitive))
            return StretchTruncated(*piece);
        if (auto* hollow = dynamic_cast<CollisionHollowGeometry*>(&primitive))
            return StretchHollow(*hollow);
        // Analytic kinds not caught above get a cylinder that starts at half their height: one
        // from 0 to 10, stretched upwards by 3, gets a cylinder from 5 to 13.000001.
        if (dynamic_cast<kxCollAnalyticGeo*>(&primitive))
            return AddCylinder(primitive, 0.5 * (primitive.GetTopHeight() - primitive.GetBottomHeight()),
                               OffsetMode::CoveredEnds);
        if (GetPrimitiveType(primitive) != kxCollPrimitiveType::Mesh)
            throw misc::kxException(0, L"visitor called for unknown geometry, please implement visitor function");
        return false;
    }

private:
    static constexpr double more = 1e-6;

    /// Takes over the sizes of a longer primitive. Kinds with one base differ in their names only, so any of them will
    /// do. The primitive stays where it is.
    template <class Base>
    static bool Replace(Base& primitive, Base&& stretched)
    {
        // The new primitive was built from sizes only, so it needs the old placement before the
        // assignment below overwrites everything.
        if (primitive.IsMoving())
            stretched.SetMotion(primitive.GetMotion());
        else
            stretched.SetPosition(primitive.GetPosition());
        primitive = stretched;
        return true;
    }

    bool IsUpwards() const { return m_above > 0.0; }

    /// Fills the stretch, and overlaps the primitive up to a depth.
    kxCollCylinder MakeFiller(const kxCollPrimitiveGeo& primitive, double depth, std::uint32_t mode) const
    {
        // The end that is stretched sets the radius. With a top at 10, a length of 5 and a depth
        // of 1e-6, the cylinder runs from 9.999999 to 15.000001.
        const double radius = IsUpwards() ? primitive.GetTopRadius() : primitive.GetBottomRadius();
        const double bottom = IsUpwards() ? primitive.GetTopHeight() - depth : primitive.GetBottomHeight() - m_below;
        return {bottom, std::max(radius, smallestRadius), m_below + m_above + depth, mode, m_part.GetTolerance()};
    }

    bool AddCylinder(const kxCollPrimitiveGeo& primitive, double depth, std::uint32_t mode)
    {
        m_part.Add(MakeFiller(primitive, depth, mode).Clone());
        return false;
    }

    /// False when its side would meet the axis, or is almost level and would run far outwards.
    bool ContinueConic(kxCollConicGeo& conic) const
    {
        const StandingCone& solid = conic.GetSolid();
        const double bottom = solid.bottom - m_below;
        const double height = solid.top + m_above - bottom;
        if (solid.bottomRadius == solid.topRadius)
            return Replace<kxCollConicGeo>(
                conic, kxCollCylinder(bottom, solid.bottomRadius, height, conic.GetMode(), conic.GetTolerance()));

        const double slope = (solid.topRadius - solid.bottomRadius) / (solid.top - solid.bottom);
        const double bottomRadius = solid.bottomRadius - slope * m_below;
        const double topRadius = solid.topRadius + slope * m_above;
        // Radii of 2 and 4 over a height of 10 give a slope of 0.2; going down by 15 would need a
        // radius of about -1, so the side can't go on. The slope is tested for widening towards
        // the stretched end only, as narrowing is caught by the radius.
        if (std::min(bottomRadius, topRadius) < 0.0 || (IsUpwards() ? slope : -slope) > flattestSide)
            return false;
        if (std::max(bottomRadius, topRadius) <= smallestRadius)
            throw misc::kxException(0, L"invalid cone : the cone has both radius 0.");
        // A radius between zero and the smallest one is raised to it, so a side may run on right
        // into its tip.
        return Replace<kxCollConicGeo>(conic, kxCollCone(bottom, std::max(bottomRadius, smallestRadius),
                                                         std::max(topRadius, smallestRadius), height, conic.GetMode(),
                                                         conic.GetTolerance()));
    }

    bool StretchConic(kxCollConicGeo& conic)
    {
        return ContinueConic(conic) || AddCylinder(conic, more, conic.GetMode());
    }

    bool StretchBarrel(kxCollBarrelGeo& barrel)
    {
        ArcProfile profile = barrel.GetProfile();
        profile.height += m_below + m_above;
        // Heights in the profile count from the barrel's bottom. When that sinks by 3, a centre at
        // 4 must become 7 to stay where it is.
        profile.centerHeight += m_below;
        if (!(profile.GetRadiusAt(IsUpwards() ? profile.height : 0.0) >= 0.0))
            return AddCylinder(barrel, more, OffsetMode::CoveredEnds);
        return Replace<kxCollBarrelGeo>(
            barrel, kxCollBarrel(profile, barrel.GetBottomHeight() - m_below, barrel.GetTolerance()));
    }

    /// At most up to the ends of the whole solid.
    bool StretchTruncated(kxCollPrimitiveTruncatedGeo& piece)
    {
        constexpr double tolerance = 1e-12;
        TruncationCuts cuts = piece.GetCuts();
        // Cuts count from the bottom of the whole solid. A lower cut of 2 can go down by 1.5 to
        // 0.5, but not by 2.5, which would pass the solid's end.
        cuts.lower -= m_below;
        cuts.upper += m_above;
        const ArcProfile& profile = piece.GetProfile();
        const double cut = IsUpwards() ? cuts.upper : cuts.lower;
        if (!(cut >= -tolerance && cut <= profile.height + tolerance && profile.GetRadiusAt(cut) >= 0.0))
            return AddCylinder(piece, more, OffsetMode::CoveredEnds);
        return Replace<kxCollPrimitiveTruncatedGeo>(
            piece, kxCollTruncatedBarrel(profile, piece.GetBottomHeight() - m_below, cuts, piece.GetTolerance()));
    }

    /// Where the wall can't go on, or the cavity would close up or break through it, a tube is added.
    bool StretchHollow(CollisionHollowGeometry& hollow)
    {
        // Works on copies of wall and cavity, so the hollow stays untouched when one of them can't
        // go on.
        const std::unique_ptr<kxCollPrimitiveGeo> outer = hollow.GetOuter().Clone();
        const bool continues = ContinueConic(dynamic_cast<kxCollConicGeo&>(*outer));
        CollisionInteriorGeometry cavity = hollow.GetInterior();
        double& opening = IsUpwards() ? cavity.topRadius : cavity.bottomRadius;
        // Must come before the cavity's height grows: its heights count from its own bottom, so
        // the new end lies at the old height plus m_above, or at minus m_below.
        const double stretched = cavity.GetRadiusAt(IsUpwards() ? cavity.height + m_above : -m_below);
        const double radius = IsUpwards() ? outer->GetTopRadius() : outer->GetBottomRadius();
        const bool isFlat = opening - stretched > flattestSide * (m_below + m_above);
        if (!continues || isFlat || stretched < smallestRadius || stretched > radius)
        {
            // The opening still has its old radius here and serves both ends of the tube, so the
            // cavity goes on straight.
            const kxCollCylinder tube = MakeFiller(hollow, more, hollow.GetOuter().GetMode());
            m_part.Add(std::make_unique<CollisionHollowGeometry>(
                tube, CollisionInteriorGeometry{opening, opening, tube.GetHeight()}));
            return false;
        }
        opening = stretched;
        cavity.height += m_below + m_above;
        hollow = CollisionHollowGeometry(*outer, cavity);
        return true;
    }

    kxPrimitiveVector& m_part;
    double m_below;
    double m_above;
};

} // namespace

void StretchDownward(kxPrimitiveVector& part, kxCollPrimitiveGeo& primitive, double length)
{
    Stretcher(part, length, false).Stretch(primitive);
}

void StretchUpward(kxPrimitiveVector& part, kxCollPrimitiveGeo& primitive, double length)
{
    Stretcher(part, length, true).Stretch(primitive);
}

} // namespace cc
