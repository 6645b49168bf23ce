#include "cc/prof/Kegelstumpf.h"

#include "cc/prof/Kante.h"
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"
#include "cc/prof/Punkt.h"

#include <algorithm>
#include <limits>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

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
    if (!(height >= 0.0 && bottomRadius >= 0.0 && topRadius >= 0.0))
        throw WerkzeugFehler();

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
    m_deepestRadius = bottomRadius - 0.5 * height * m_bottom.bisector;
    m_greatestDepth = 0.5 * height;
    if (m_deepestRadius < 0.0)
    {
        // The bisector of the wider end reaches the axis at the deepest point.
        m_deepestRadius = 0.0;
        m_greatestDepth = widening > 0.0 ? topRadius / m_top.bisector : bottomRadius / m_bottom.bisector;
        if (widening != 0.0)
            m_deepestHeight = widening > 0.0 ? m_top.height - m_greatestDepth : m_bottom.height + m_greatestDepth;
    }
}

inline double Kegelstumpf::OutsideSide(double z, double r) const
{
    return m_sideNormal[0] * (z - m_bottom.height) + m_sideNormal[1] * (r - m_bottom.radius);
}

/// Place of a profile point's foot on the side's line, from 0 at the bottom rim to the side's length at the top.
inline double Kegelstumpf::AlongSide(double z, double r) const
{
    return m_sideNormal[1] * (z - m_bottom.height) - m_sideNormal[0] * (r - m_bottom.radius);
}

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
    const double distance = std::max(side, faces);
    if (distance > 0.0)
    {
        // What lies within the tolerance of the surface touches it.
        const ProfileFoot foot = NearestFromOutside(z, r, side);
        if (foot.distance > tolerance)
            return foot;
    }

    if (distance <= tolerance - m_greatestDepth)
        return ProfileFoot::Shared(distance, z, r, FacingSet::Any);
    if (side >= faces - tolerance)
    {
        if (r <= tolerance)
            return ProfileFoot::Shared(distance, z, r, m_slope > 0.0 ? FacingSet::LowerCone : FacingSet::UpperCone,
                                       m_slope);
        if (side <= faces + tolerance)
            return ProfileFoot::Shared(distance, z, r, z < m_middle ? FacingSet::LowerFan : FacingSet::UpperFan,
                                       m_slope);
        return ProfileFoot::Facing(std::min(side, 0.0), m_sideNormal[0], m_sideNormal[1], z, r);
    }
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
    const double outside = line.RadiusAt(rim.height) - rim.radius;
    double fromRim;
    if (outside > 0.0)
        fromRim = -slope * outside / (slope * slope + 1.0);
    else
    {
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
        const double z = zw - m_sideNormal[0] * c / std::sqrt(k * flatter);
        const double r = HyperbolaRadius(line, z);
        const double side = OutsideSide(z, r);
        if (side >= std::max(m_bottom.height - z, z - m_top.height))
        {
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
    const double crossing =
        b > 0.0 ? (b + root) / a : (k * waist * waist + c * c - rim.radius * rim.radius) / (b - root);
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

int Kegelstumpf::IntersectLine(const Punkt& point, const double* motion, double travels[2]) const
{
    const double* p = point.GetPoint();
    // First the travels between the planes of the discs.
    double range[2] = {-std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    if (motion[2] != 0.0)
    {
        range[0] = (p[2] - (motion[2] > 0.0 ? m_top.height : m_bottom.height)) / motion[2];
        range[1] = (p[2] - (motion[2] > 0.0 ? m_bottom.height : m_top.height)) / motion[2];
    }
    else if (p[2] < m_bottom.height - tolerance || p[2] > m_top.height + tolerance)
        return 0;

    // Between them the track is inside where this is negative: n^2 |xy|^2 - (n r)^2, with the side's radius r at the
    // track's height and the radial part n of the side's normal.
    const double n = m_sideNormal[1];
    const double sideRadius = n * m_bottom.radius - m_sideNormal[0] * (p[2] - m_bottom.height);
    const double sideGrowth = m_sideNormal[0] * motion[2];
    const double a = n * n * Dot2d(motion, motion) - sideGrowth * sideGrowth;
    const double b = -2.0 * (n * n * Dot2d(motion, p) + sideGrowth * sideRadius);
    const double c = n * n * Dot2d(p, p) - sideRadius * sideRadius;
    double roots[2];
    const int count = SolveQuadratic(a, b, c, roots);
    if (count == 3 && motion[2] == 0.0)
        throw WerkzeugFehler();

    // The roots cut the range into pieces, each inside or outside as a whole. Those inside are neighbours.
    double cuts[4] = {range[0], range[0], range[1], range[1]};
    if (count == 1 || count == 2)
    {
        cuts[1] = std::clamp(roots[0], range[0], range[1]);
        cuts[2] = std::clamp(roots[count - 1], range[0], range[1]);
    }
    bool found = false;
    for (int i = 0; i < 3; ++i)
    {
        const double between = 0.5 * (cuts[i] + cuts[i + 1]);
        const bool touches = i == 1 && count == 1 && between == roots[0];
        if (!std::isfinite(between) || ((a * between + b) * between + c > 0.0 && !touches))
            continue;
        if (!found)
            travels[0] = cuts[i];
        travels[1] = cuts[i + 1];
        found = true;
    }
    return found ? 2 : 0;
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
        extreme.kind = std::abs(rise) < level ? ExtremePoint::Segment : ExtremePoint::Point;
        rimPoint(rise < 0.0 ? m_bottom : m_top, extreme.p);
        rimPoint(rise < 0.0 ? m_top : m_bottom, extreme.q);
    }
}

int Kegelstumpf::ClassifyPoint(const double* surfacePoint, const double* edge, const double*, int) const
{
    const ProfileTurn turn(surfacePoint);
    const double z = surfacePoint[2];
    const double side = OutsideSide(z, turn.GetRadius());
    const double faces = std::max(m_bottom.height - z, z - m_top.height);
    const double face[3] = {0.0, 0.0, z < m_middle ? -1.0 : 1.0};
    if (faces > side + tolerance)
        return ClassifySurfaceNormals(face, nullptr, edge);
    double outward[3];
    turn.FromProfile(m_sideNormal, outward);
    return ClassifySurfaceNormals(outward, side > faces + tolerance ? nullptr : face, edge);
}

void Kegelstumpf::SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const
{
    // Places in the sweep plane are counted from the section's known point: along the edge and across it.
    struct Place
    {
        double along;
        double across;
    };
    Place places[6];
    int count = 0;
    double edge[3] = {sweep.edge.GetVector()[0], sweep.edge.GetVector()[1], sweep.edge.GetVector()[2]};
    Normalize(edge);

    // The ends of the chords in which the plane cuts the two discs.
    const double* normal = sweep.planeNormal;
    const double level = Length2d(normal);
    if (level >= tolerance)
    {
        for (const Rim& rim : {m_bottom, m_top})
        {
            const double fromAxis = -(sweep.planeOffset + normal[2] * rim.height) / level;
            if (!(std::abs(fromAxis) <= rim.radius))
                continue;
            const double half = std::sqrt(rim.radius * rim.radius - fromAxis * fromAxis);
            for (const double sign : {half, -half})
            {
                const double end[3] = {(fromAxis * normal[0] + sign * normal[1]) / level - sweep.section[0],
                                       (fromAxis * normal[1] - sign * normal[0]) / level - sweep.section[1],
                                       rim.height - sweep.section[2]};
                places[count++] = {Dot(end, edge), Dot(end, sweep.lineNormal)};
            }
        }
    }

    // The side's points whose tangent runs along the edge. The side is the zero set of a quadratic form, as in
    // IntersectLine.
    const double n = m_sideNormal[1];
    const double sideRadius = n * m_bottom.radius - m_sideNormal[0] * (sweep.section[2] - m_bottom.height);
    const auto form = [&](const double* u, const double* v)
    { return n * n * Dot2d(u, v) - m_sideNormal[0] * m_sideNormal[0] * u[2] * v[2]; };
    const auto slope = [&](const double* u)
    { return n * n * Dot2d(sweep.section, u) + sideRadius * m_sideNormal[0] * u[2]; };
    const double* across = sweep.lineNormal;
    const double a = form(edge, edge);
    const double b = form(edge, across);
    const double d = slope(edge);
    if (a > 1e-14)
    {
        const double constant = n * n * Dot2d(sweep.section, sweep.section) - sideRadius * sideRadius;
        double roots[2];
        const int found = SolveQuadratic(a * form(across, across) - b * b, 2.0 * (a * slope(across) - b * d),
                                         a * constant - d * d, roots);
        for (int i = 0; i < (found == 3 ? 0 : found); ++i)
        {
            const double along = -(b * roots[i] + d) / a;
            const double z = sweep.section[2] + along * edge[2] + roots[i] * across[2];
            if (z >= m_bottom.height - tolerance && z <= m_top.height + tolerance)
                places[count++] = {along, roots[i]};
        }
    }
    if (count == 0)
        places[count++] = {0.0, 0.0}; // the plane only touches the shape

    for (const double sign : {1.0, -1.0})
    {
        SectionExtreme& extreme = sign > 0.0 ? first : second;
        double farthest = -std::numeric_limits<double>::infinity();
        for (int i = 0; i < count; ++i)
            farthest = std::max(farthest, sign * places[i].across);
        double from = std::numeric_limits<double>::infinity();
        double to = -from;
        for (int i = 0; i < count; ++i)
        {
            if (sign * places[i].across >= farthest - tolerance)
            {
                from = std::min(from, places[i].along);
                to = std::max(to, places[i].along);
            }
        }
        double middle[3];
        LinearCombination(0.5 * (from + to), edge, sign * farthest, across, middle);
        LinearCombination(1.0, sweep.section, 1.0, middle, extreme.point);
        extreme.slack = 0.5 * (to - from);
    }
}

} // namespace prof
