/*
 * Answers the shape operations for the part of a solid of revolution between two heights. Each
 * query goes to the whole shape first, and the answer is then corrected where it refers to
 * material beyond a cut: distances and extreme points move to the cut's face or rim, and travels
 * are clipped to the height band. The constructor fixes the band and the radii at its ends, which
 * the queries only read. The whole shape is held by reference and must outlive the slice.
 */
#include "cc/prof/shapes/Werkzeugscheibe.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>
#include <limits>

namespace prof
{

static constexpr double tolerance = 1e-9;

Werkzeugscheibe::Werkzeugscheibe(const Werkzeug& shape, double lowerHeight, double upperHeight)
    : Werkzeugscheibe(OfWholeShape({shape, lowerHeight, upperHeight}))
{
}

// The slice fits in a cylinder as well as in the shape's own ball, and the smaller bound wins.
// Heights -1 and 3 with a largest radius of 4 give hypot(3, 4) = 5.
Werkzeugscheibe::Werkzeugscheibe(const Cuts& cuts)
    : Werkzeug_irreg(
          std::min(cuts.shape.GetBoundingRadius(),
                   std::hypot(std::max(std::abs(cuts.lower), std::abs(cuts.upper)), cuts.shape.Support(0.0, 1.0))),
          cuts.lower, cuts.upper),
      m_shape(cuts.shape), m_lowerRadius(cuts.shape.RadiusAtHeight(cuts.lower)),
      m_upperRadius(cuts.shape.RadiusAtHeight(cuts.upper))
{
    // This also catches a slice of a slice whose bands don't overlap: [0, 5] of [6, 8] becomes
    // lower 6, upper 5.
    if (!(cuts.lower < cuts.upper))
        throw WerkzeugFehler();
}

/// A cut asks how deep a point lies in what was cut off, which a slice doesn't know.
auto Werkzeugscheibe::OfWholeShape(const Cuts& cuts) -> Cuts
{
    // One step is enough, because a slice never refers to another slice. Cutting a slice [2, 8] to
    // [0, 5] gives [2, 5] of the whole shape.
    const auto* const slice = dynamic_cast<const Werkzeugscheibe*>(&cuts.shape);
    return slice ? Cuts{slice->m_shape, std::max(cuts.lower, slice->GetLowerHeight()),
                        std::min(cuts.upper, slice->GetUpperHeight())}
                 : cuts;
}

double Werkzeugscheibe::RadiusAtHeight(double z) const
{
    return z < GetLowerHeight() || z > GetUpperHeight() ? 0.0 : m_shape.RadiusAtHeight(z);
}

/// Where the shape's nearest point was cut away, the cut's face takes its place.
ProfileFoot Werkzeugscheibe::NearestInProfile(double z, double r) const
{
    const double lower = GetLowerHeight();
    const double upper = GetUpperHeight();
    const auto faceFoot = [&](double height, double radius, double up)
    {
        return r > radius ? ProfileFoot::Corner(z, r, height, radius)
                          : ProfileFoot::Facing(up * (z - height), up, 0.0, height, r);
    };

    // A face of the shape itself is no cut: the foot knows about it.
    const bool cutAbove = upper < m_shape.GetTopHeight() - tolerance;
    const bool cutBelow = lower > m_shape.GetBottomHeight() + tolerance;
    const ProfileFoot foot = NearestInProfileOf(m_shape, z, r);
    const ProfileFoot outer = cutAbove && foot.contact[0] > upper   ? faceFoot(upper, m_upperRadius, 1.0)
                              : cutBelow && foot.contact[0] < lower ? faceFoot(lower, m_lowerRadius, -1.0)
                                                                    : foot;
    // Within the tolerance the point touches the slice. Rounding spoils its direction from a rim.
    if (outer.distance > tolerance)
        return outer;

    constexpr double infinity = std::numeric_limits<double>::infinity();
    // Without a cut the distance is infinite, so that side can't win below and the shape's own
    // foot stands.
    const double toUpper = cutAbove ? upper - z : infinity;
    const double toLower = cutBelow ? z - lower : infinity;
    const double up = toUpper < toLower ? 1.0 : -1.0;
    const double toCut = std::min(toUpper, toLower);
    // Positive when the shape's surface is nearer than the cut. At 2 below the surface, a cut 3
    // away gives 1 and keeps the foot; a cut 0.5 away gives -1.5 and the cut's face answers with
    // -0.5.
    const double deeper = toCut + foot.distance;
    if (deeper > tolerance || (deeper >= -tolerance && foot.facing[0] * up > 1.0 - 1e-12))
        return foot;
    // Midway between two cuts the nearest directions are opposite, so no side can be told.
    if (std::abs(toUpper - toLower) < tolerance)
        return ProfileFoot::Shared(-toCut, z, r, FacingSet::Any);
    if (deeper < -tolerance)
        return ProfileFoot::Facing(-toCut, up, 0.0, z, r);
    if (foot.set == (up > 0.0 ? FacingSet::UpperCone : FacingSet::LowerCone)) // it encloses the cut's direction
        return foot;
    const FacingSet fan = up > 0.0 ? FacingSet::UpperFan : FacingSet::LowerFan;
    if (foot.set == FacingSet::MidFan) // of the two sides that mirror each other one was cut away
        return ProfileFoot::Shared(-toCut, z, r, fan, up * std::abs(foot.slope));
    // A foot without an outward radial part faces away from the cut here, since one facing the
    // same way has returned already. This also keeps the divisor below from being 0.
    if (foot.set != FacingSet::Single || !(foot.facing[1] > tolerance))
        return ProfileFoot::Shared(-toCut, z, r, FacingSet::Any);
    // The fan's other edge points along (-slope, 1), so a facing of (0.6, 0.8) needs slope -0.75.
    return ProfileFoot::Shared(-toCut, z, r, fan, -foot.facing[0] / foot.facing[1]);
}

int Werkzeugscheibe::IntersectLine(const Punkt& point, const double* motion, double travels[2]) const
{
    double within[2];
    if (m_shape.IntersectLine(point, motion, within) == 0)
        return 0;
    const double z = point.GetPoint()[2];
    if (motion[2] != 0.0)
    {
        // The point's height at travel t is z - t motion[2]. From z = 5 with motion 2, heights 1
        // and 3 are passed at t = 2 and 1; the sign of the motion decides which comes first.
        const double cuts[2] = {(z - GetLowerHeight()) / motion[2], (z - GetUpperHeight()) / motion[2]};
        within[0] = std::max(within[0], std::min(cuts[0], cuts[1]));
        within[1] = std::min(within[1], std::max(cuts[0], cuts[1]));
    }
    else if (z < GetLowerHeight() || z > GetUpperHeight())
        return 0;
    if (!(within[0] <= within[1]))
        return 0;
    std::copy(within, within + 2, travels);
    return 2;
}

void Werkzeugscheibe::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    m_shape.ExtremePoints(direction, first, second);
    // The shape returns its two features in either order, so their roles must be settled before
    // Cut moves them.
    const double sense = Dot(direction, first.p) >= Dot(direction, second.p) ? 1.0 : -1.0;
    Cut(direction, sense, first);
    Cut(direction, -sense, second);
}

/// Moves a feature of the shape that was cut away to the rim of the cut.
void Werkzeugscheibe::Cut(const double* direction, double sense, ExtremePoint& extreme) const
{
    const double lower = GetLowerHeight();
    const double upper = GetUpperHeight();
    if (extreme.kind == ExtremePoint::Segment)
    {
        if (std::min(extreme.p[2], extreme.q[2]) <= upper && std::max(extreme.p[2], extreme.q[2]) >= lower)
        {
            double side[3];
            LinearCombination(1.0, extreme.q, -1.0, extreme.p, side);
            // Both ends slide along the original segment, as side is computed before either moves.
            // Heights 0 and 10 in a band [2, 7] shift by 0.2 and -0.3 of side.
            for (double* end : {extreme.p, extreme.q})
                LinearCombination(1.0, end, (std::clamp(end[2], lower, upper) - end[2]) / side[2], side, end);
            return;
        }
    }
    else if (extreme.p[2] >= lower && extreme.p[2] <= upper)
        return;

    // The shape is convex, so when its farthest feature lies beyond a cut the slice reaches
    // farthest on that cut's rim, or on its whole disc for a vertical direction.
    const bool above = extreme.p[2] > upper;
    const double height = above ? upper : lower;
    const double radius = above ? m_upperRadius : m_lowerRadius;
    const double across = Length2d(direction);
    const bool level = across < 1e-12;
    extreme.kind = level ? ExtremePoint::Circle : ExtremePoint::Point;
    extreme.radius = radius;
    extreme.p[0] = level ? 0.0 : sense * radius * direction[0] / across;
    extreme.p[1] = level ? 0.0 : sense * radius * direction[1] / across;
    extreme.p[2] = height;
}

int Werkzeugscheibe::ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion,
                                   int sense) const
{
    const bool onLower = std::abs(surfacePoint[2] - GetLowerHeight()) < 1e-9;
    const bool onUpper = std::abs(surfacePoint[2] - GetUpperHeight()) < 1e-9;
    if (!onLower && !onUpper)
        return m_shape.ClassifyPoint(surfacePoint, edge, motion, sense);
    const int face = SideCode(onUpper ? edge[2] : -edge[2]);
    if (Length2d(surfacePoint) < (onUpper ? m_upperRadius : m_lowerRadius) - 1e-9)
        return face;
    // On the rim both normals count. The larger code is 1 when either leans along the edge and -1
    // only when both lean against it.
    return std::max(face, m_shape.ClassifyPoint(surfacePoint, edge, motion, sense));
}

} // namespace prof
