#include "cc/prof/ProfExceptions.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/profile/ProfileRoutines.h"
#include "cc/prof/shapes/Kegelstumpf.h"

#include <algorithm>
#include <limits>

/// Where a travelling truncated cone meets points and edges.
namespace prof
{

static constexpr double tolerance = 1e-9;

int Kegelstumpf::IntersectLine(const Punkt& point, const double* motion, double travels[2]) const
{
    // First the travels between the planes of the discs.
    const double* from = point.GetPoint();
    const double run = Dot2d(motion, motion);
    const double nearest = run > 0.0 ? Dot2d(from, motion) / run : 0.0; // to the axis
    double range[2] = {-std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    // A motion along the discs that rounding tilts stays in their planes as long as it passes them.
    const double width = std::max({1.0, m_bottom.radius, m_top.radius});
    const bool isLevel = motion[2] == 0.0 || std::abs(motion[2]) * width < tolerance * std::sqrt(run);
    if (!isLevel)
    {
        range[0] = (from[2] - (motion[2] > 0.0 ? m_top.height : m_bottom.height)) / motion[2];
        range[1] = (from[2] - (motion[2] > 0.0 ? m_bottom.height : m_top.height)) / motion[2];
    }
    else if (const double height = from[2] - nearest * motion[2];
             height < m_bottom.height - tolerance || height > m_top.height + tolerance)
        return 0;

    // Counted from the track's point there that is nearest to the axis, a start far away costs no digits.
    const double start = std::clamp(nearest, range[0], range[1]);
    double p[3];
    LinearCombination(1.0, from, -start, motion, p);
    range[0] -= start;
    range[1] -= start;

    // Between the planes the track is inside where this is negative: n^2 |xy|^2 - (n r)^2, with the side's radius r at
    // the track's height and the radial part n of the side's normal.
    const double n = m_sideNormal[1];
    const double sideRadius = n * m_bottom.radius - m_sideNormal[0] * (p[2] - m_bottom.height);
    const double sideGrowth = m_sideNormal[0] * motion[2];
    const double a = n * n * run - sideGrowth * sideGrowth;
    const double b = -2.0 * (n * n * Dot2d(motion, p) + sideGrowth * sideRadius);
    const double c = n * n * Dot2d(p, p) - sideRadius * sideRadius;
    if (run == 0.0 && motion[2] == 0.0 && c <= 0.0)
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
            travels[0] = start + cuts[i];
        travels[1] = start + cuts[i + 1];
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
    Place places[8];
    int count = 0;
    double edge[3] = {sweep.edge.GetVector()[0], sweep.edge.GetVector()[1], sweep.edge.GetVector()[2]};
    Normalize(edge);
    const auto add = [&](const double* point)
    {
        double offset[3];
        LinearCombination(1.0, point, -1.0, sweep.section, offset);
        places[count++] = {Dot(offset, edge), Dot(offset, sweep.lineNormal)};
    };

    // The ends of the chords in which the plane cuts the two discs.
    const double* normal = sweep.planeNormal;
    const double level = Length2d(normal);
    if (level > 0.0)
    {
        for (const Rim& rim : {m_bottom, m_top})
        {
            const double fromAxis = -(sweep.planeOffset + normal[2] * rim.height) / level;
            if (!(std::abs(fromAxis) <= rim.radius))
                continue;
            const double half = std::sqrt(rim.radius * rim.radius - fromAxis * fromAxis);
            for (const double sign : {half, -half})
            {
                const double end[3] = {(fromAxis * normal[0] + sign * normal[1]) / level,
                                       (fromAxis * normal[1] - sign * normal[0]) / level, rim.height};
                add(end);
            }
        }
    }

    // Where the plane cuts the two straight lines of the side along which its normal is square to the edge.
    const double run = Length2d(edge);
    const double cosine = m_slope * edge[2] / run;
    if (std::abs(cosine) <= 1.0)
    {
        const double root = std::sqrt(1.0 - cosine * cosine);
        for (const double sine : {root, -root})
        {
            const double x = (cosine * edge[0] - sine * edge[1]) / run;
            const double y = (cosine * edge[1] + sine * edge[0]) / run;
            const double bottom[3] = {m_bottom.radius * x, m_bottom.radius * y, m_bottom.height};
            const double top[3] = {m_top.radius * x, m_top.radius * y, m_top.height};
            const double below = Dot(normal, bottom) + sweep.planeOffset;
            const double above = Dot(normal, top) + sweep.planeOffset;
            if (std::max(std::abs(below), std::abs(above)) <= tolerance)
            {
                add(bottom);
                add(top);
            }
            else if (std::min(below, above) <= tolerance && std::max(below, above) >= -tolerance)
            {
                const double share = std::clamp(below / (below - above), 0.0, 1.0);
                double crossing[3];
                add(LinearCombination(1.0 - share, bottom, share, top, crossing));
            }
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
        LinearCombination(0.5 * (from + to), edge, sign * farthest, sweep.lineNormal, middle);
        LinearCombination(1.0, sweep.section, 1.0, middle, extreme.point);
        extreme.slack = 0.5 * (to - from);
    }
}

} // namespace prof
