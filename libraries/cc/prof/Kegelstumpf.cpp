/*
 * Answers distance, depth and extreme point queries for a truncated cone, mostly in its profile,
 * where a point is a height z and a distance r from the axis. The constructor derives the side's
 * normal, the bisectors and the deepest points once, and the queries only read them.
 * NearestInProfile handles single points and leaves those outside to NearestFromOutside. The two
 * HeightOf methods find where a straight or hyperbolic line in the profile comes nearest to the
 * shape or runs deepest in it. They compare the side with the discs and then work from one rim
 * inwards.
 */
#include "cc/prof/Kegelstumpf.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

// Distance from the origin to the farther rim. No point of the shape is farther away, since its
// profile is convex.
double FartherRim(double bottom, double bottomRadius, double top, double topRadius)
{
    return std::max(std::hypot(bottom, bottomRadius), std::hypot(top, topRadius));
}

} // namespace

Kegelstumpf::Kegelstumpf(double height, double bottomRadius, double topRadius, double axialPosition)
    : Werkzeug_irreg(FartherRim(axialPosition, bottomRadius, axialPosition + height, topRadius), axialPosition,
                     axialPosition + height),
      m_bottom{axialPosition, bottomRadius, 1.0}, m_top{axialPosition + height, topRadius, 1.0},
      m_middle(axialPosition + 0.5 * height), m_sideNormal{0.0, 1.0}, m_slope(0.0)
{
    // Written as a negation so that NaN sizes are refused as well.
    if (!(height >= 0.0 && bottomRadius >= 0.0 && topRadius >= 0.0))
        throw WerkzeugFehler();

    // For height 4 and radii 2 and 5 the widening is 3, the side's length 5, its normal (-0.6,
    // 0.8) and its slope 0.75. The bisectors become 0.5 at the bottom and 2 at the top.
    const double widening = topRadius - bottomRadius;
    m_sideLength = std::hypot(height, widening);
    if (height > 0.0)
    {
        m_sideNormal[0] = -widening / m_sideLength;
        m_sideNormal[1] = height / m_sideLength;
        m_slope = widening / height;
        // The product of the two bisectors is 1. The gentle one is written without cancellation.
        const double gentle = height / (m_sideLength + std::abs(widening));
        m_bottom.bisector = widening > 0.0 ? gentle : 1.0 / gentle;
        m_top.bisector = 1.0 / m_bottom.bisector;
    }

    m_deepestHeight = m_middle;
    // Follows the bottom's bisector to mid height, where the top's arrives at the same radius. In
    // the example above that is 2 - 2 * 0.5 = 1, and 5 - 2 * 2 = 1 from the top.
    m_deepestRadius = bottomRadius - 0.5 * height * m_bottom.bisector;
    m_greatestDepth = 0.5 * height;
    if (m_deepestRadius < 0.0)
    {
        // The bisector of the wider end reaches the axis at the deepest point.
        m_deepestRadius = 0.0;
        // For height 4 and radii 0 and 3, the radius at mid height would be -1. The top's bisector
        // of 2 reaches the axis after 3 / 2 = 1.5, which is the greatest depth. With equal radii
        // the deepest height stays in the middle.
        m_greatestDepth = widening > 0.0 ? topRadius / m_top.bisector : bottomRadius / m_bottom.bisector;
        if (widening != 0.0)
            m_deepestHeight = widening > 0.0 ? m_top.height - m_greatestDepth : m_bottom.height + m_greatestDepth;
    }
}

// Expects a point outside the shape, with its distance from the side's line in side. The discs
// must be ruled out first: the later tests place the foot on the side's line alone and clamp it to
// the rims.
ProfileFoot Kegelstumpf::NearestFromOutside(double z, double r, double side) const
{
    if (z > m_top.height && r <= m_top.radius)
        return ProfileFoot::Facing(z - m_top.height, 1.0, 0.0, m_top.height, r);
    if (z < m_bottom.height && r <= m_bottom.radius)
        return ProfileFoot::Facing(m_bottom.height - z, -1.0, 0.0, m_bottom.height, r);
    const double along = AlongSide(z, r);
    if (along <= 0.0)
        return ProfileFoot::Corner(z, r, m_bottom.height, m_bottom.radius);
    if (along >= m_sideLength)
        return ProfileFoot::Corner(z, r, m_top.height, m_top.radius);
    return ProfileFoot::Facing(side, m_sideNormal[0], m_sideNormal[1], z - side * m_sideNormal[0],
                               r - side * m_sideNormal[1]);
}

ProfileFoot Kegelstumpf::NearestInProfile(double z, double r) const
{
    const double side = OutsideSide(z, r);
    const double faces = std::max(m_bottom.height - z, z - m_top.height);
    // Inside, the larger of the two negative values is the exact distance to the surface. Outside
    // it tells only that the point is out, because the nearest point may be a rim.
    const double distance = std::max(side, faces);
    bool onRim = false;
    if (distance > 0.0)
    {
        const ProfileFoot foot = NearestFromOutside(z, r, side);
        if (foot.distance > tolerance)
            return foot;
        // Within the tolerance the point touches the shape. Rounding spoils its direction from a rim.
        const Rim& rim = z < m_middle ? m_bottom : m_top;
        onRim = foot.contact[0] == rim.height && foot.contact[1] == rim.radius;
    }

    // Deepest points have no preferred direction. A shape without height has a greatest depth of
    // 0, so every point that touches it ends here.
    if (distance <= tolerance - m_greatestDepth)
        return ProfileFoot::Shared(distance, z, r, FacingSet::Any);
    // More than one direction is equally short at a rim, on a bisector, and on the axis where the
    // side is nearest all around.
    if (onRim || std::abs(side - faces) <= tolerance || (side > faces && r <= tolerance))
    {
        if (r <= tolerance)
            return ProfileFoot::Shared(distance, z, r, m_slope > 0.0 ? FacingSet::LowerCone : FacingSet::UpperCone,
                                       m_slope);
        return ProfileFoot::Shared(distance, z, r, z < m_middle ? FacingSet::LowerFan : FacingSet::UpperFan, m_slope);
    }
    // A point outside by less than the tolerance reports 0, never a small positive distance.
    if (side > faces)
        return ProfileFoot::Facing(std::min(side, 0.0), m_sideNormal[0], m_sideNormal[1], z, r);
    return ProfileFoot::Facing(std::min(faces, 0.0), z < m_middle ? -1.0 : 1.0, 0.0, z, r);
}

bool Kegelstumpf::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    const ProfileLine line = trace.FacingAt(m_deepestHeight);
    if (line.RadiusAt(m_deepestHeight) <= m_deepestRadius)
    {
        height = m_deepestHeight;
        return true;
    }

    // The line comes nearer to the side towards one of the rims. Heights are counted from there into the shape.
    const bool down = m_sideNormal[1] * line.slope + m_sideNormal[0] >= 0.0;
    const Rim& rim = down ? m_bottom : m_top;
    const double inward = down ? 1.0 : -1.0;
    const double slope = inward * line.slope;
    // Positive when the line passes outside the rim. Then the nearest point is the foot of the
    // perpendicular from the rim: with outside 2 and slope -1 it lies 1 from the rim's height.
    const double outside = line.RadiusAt(rim.height) - rim.radius;
    double fromRim;
    if (outside > 0.0)
        fromRim = -slope * outside / (slope * slope + 1.0);
    else
    {
        // Where the line meets the bisector: 1 inside the rim with slope 0 and a bisector of 1
        // gives a depth of 1.
        fromRim = -outside / (slope + rim.bisector);
        if (slope > 0.0)
            fromRim = std::max(fromRim, -(outside + rim.radius) / slope); // where it meets the axis
    }
    height = rim.height + inward * fromRim;
    return true;
}

bool Kegelstumpf::HeightOfHyperbola(const SweptHyperbola& line, double& height) const
{
    const auto& [k, zw, c] = line;
    // Where the line is as steep as the side it comes nearest to it. A line that is steeper everywhere does so towards
    // the wider end.
    const double flatter = k * m_sideNormal[1] * m_sideNormal[1] - m_sideNormal[0] * m_sideNormal[0];
    bool down = m_slope < 0.0;
    if (flatter > 0.0)
    {
        // Here the hyperbola's slope equals the side's. Such a height exists only if the line
        // finally widens faster than the side, which is what a positive flatter says.
        const double z = zw - m_sideNormal[0] * c / std::sqrt(k * flatter);
        const double r = HyperbolaRadius(line, z);
        const double side = OutsideSide(z, r);
        if (side >= std::max(m_bottom.height - z, z - m_top.height))
        {
            // Inside, the side's distance decides as it is. Outside, it holds only if the foot
            // lies between the rims; otherwise the nearer rim takes over.
            const double along = AlongSide(z, r);
            if (side <= 0.0 || (along >= 0.0 && along <= m_sideLength))
            {
                height = z;
                return true;
            }
            const double rim[2] = {along < 0.0 ? m_bottom.height : m_top.height,
                                   along < 0.0 ? m_bottom.radius : m_top.radius};
            HyperbolaPointDistance(rim, line, height);
            return true;
        }
        down = z < m_middle;
    }

    // The line runs through a disc, and is deepest where it crosses the bisector or the mid plane, or it misses the
    // disc's rim. Heights are counted from the rim into the shape.
    const Rim& rim = down ? m_bottom : m_top;
    const double inward = down ? 1.0 : -1.0;
    const double waist = inward * (zw - rim.height);
    const double a = k - rim.bisector * rim.bisector;
    const double b = k * waist - rim.bisector * rim.radius;
    const double bisectorAtWaist = rim.radius - rim.bisector * waist;
    const double root = std::sqrt(std::max(0.0, k * bisectorAtWaist * bisectorAtWaist - a * c * c));
    // Both forms give the same root of a h^2 - 2 b h + (k waist^2 + c^2 - radius^2) = 0; the sign
    // of b picks the one that adds instead of cancelling. With k = 0, c = 1, radius 2 and bisector
    // 1, b is -2 and root 1, so crossing is -3 / -3 = 1.
    const double crossing =
        b > 0.0 ? (b + root) / a : (k * waist * waist + c * c - rim.radius * rim.radius) / (b - root);
    // Beyond mid height the opposite disc would be nearer, so the depth stops there.
    if (crossing >= 0.0)
        height = rim.height + inward * std::min(crossing, m_middle - m_bottom.height);
    else
    {
        const double corner[2] = {rim.height, rim.radius};
        HyperbolaPointDistance(corner, line, height);
    }
    return true;
}

double Kegelstumpf::RadiusAtHeight(double z) const
{
    if (z < m_bottom.height || z > m_top.height)
        return 0.0;
    const double share = (z - m_bottom.height) / (m_top.height - m_bottom.height);
    return m_bottom.radius + share * (m_top.radius - m_bottom.radius);
}

void Kegelstumpf::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    // Discs and sides count as a whole only when nothing but rounding tilts them.
    constexpr double level = 1e-12;
    const double across = Length2d(direction);
    if (across < level)
    {
        first = {ExtremePoint::Circle, {0.0, 0.0, m_bottom.height}, {}, m_bottom.radius};
        second = {ExtremePoint::Circle, {0.0, 0.0, m_top.height}, {}, m_top.radius};
        return;
    }
    for (const double sign : {1.0, -1.0})
    {
        ExtremePoint& extreme = sign > 0.0 ? first : second;
        const double x = sign * direction[0] / across;
        const double y = sign * direction[1] / across;
        const auto rimPoint = [&](const Rim& rim, double* out)
        {
            out[0] = rim.radius * x;
            out[1] = rim.radius * y;
            out[2] = rim.height;
        };
        // Component of the side's upward direction along the query.
        const double rise = sign * direction[2] * m_sideNormal[1] - across * m_sideNormal[0];
        // A rise near 0 means the query runs along the side's normal, so the whole line between
        // the rims is extreme. The thresholds are absolute, so the direction should have about
        // unit length. q is filled for a single point too.
        extreme.kind = std::abs(rise) < level ? ExtremePoint::Segment : ExtremePoint::Point;
        rimPoint(rise < 0.0 ? m_bottom : m_top, extreme.p);
        rimPoint(rise < 0.0 ? m_top : m_bottom, extreme.q);
    }
}

} // namespace prof
