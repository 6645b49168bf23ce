#include "cc/prof/Kante.h"
#include "cc/prof/Kegelstumpf.h"
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"
#include "cc/prof/Punkt.h"

#include <algorithm>
#include <limits>

/// Where a travelling truncated cone meets points and edges.
namespace prof
{

static constexpr double tolerance = 1e-9;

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
    if (Dot(motion, motion) == 0.0 && c <= 0.0)
        throw WerkzeugFehler(); // it never leaves
    double roots[2];
    const int count = SolveQuadratic(a, b, c, roots);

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
