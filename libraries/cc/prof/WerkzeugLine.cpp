#include "cc/prof/Werkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"
#include "cc/prof/Punkt.h"

#include <algorithm>
#include <utility>

namespace prof
{

bool Werkzeug::HeightOfTrace(const ProfileLine&, double&) const
{
    return false;
}

bool Werkzeug::HeightOfHyperbola(const SweptHyperbola&, double&) const
{
    return false;
}

/// The point of the line that is nearest to the shape or deepest in it.
void Werkzeug::ChoosePointOfLine(const double* point, const double* line, double* chosen) const
{
    const double length = Length(line);
    const double unit[3] = {line[0] / length, line[1] / length, line[2] / length};
    const double run = Length2d(unit);

    // The line's point nearest to the axis. On a steep line it can be far away; a vertical one has it at mid height.
    const double toWaist =
        run >= 1e-9 ? -Dot2d(point, unit) / (run * run) : (0.5 * (m_bottom + m_top) - point[2]) / unit[2];
    double waist[3];
    LinearCombination(1.0, point, toWaist, unit, waist);
    const double radius = Length2d(waist);

    // A height says little about the place on a nearly horizontal line.
    const bool horizontal = unit[2] * unit[2] * 1e6 < run * run;
    if (horizontal && std::abs(unit[2]) * m_boundingRadius < 1e-14)
    {
        std::copy(waist, waist + 3, chosen);
        return;
    }

    bool found = false;
    double height = 0.0;
    if (!horizontal)
    {
        try
        {
            const double slope = run / unit[2];
            if (run < 1e-9)
            {
                // Even the slightest slope says at which end the line is nearer.
                const double growth = radius < 1e-9 ? 0.0 : Dot2d(waist, unit) / (radius * unit[2]);
                found = HeightOfTrace({growth, radius - growth * waist[2]}, height);
            }
            else if (radius < 1e-9)
                found = HeightOfTrace({slope, -slope * waist[2]}, height);
            else
                found = HeightOfHyperbola({slope * slope, waist[2], radius}, height);
        }
        catch (const WerkzeugFehler&)
        {
            found = false;
        }
    }
    const double travel = found ? (height - point[2]) / unit[2] : SearchLine(point, unit, toWaist);
    LinearCombination(1.0, point, travel, unit, chosen);
}

namespace
{

/// Range of the rates at which the distance grows along a direction with the given axial and radial components, for all
/// directions that the foot faces. On the axis the radial component has no sign.
void GrowthRange(const ProfileFoot& foot, double axial, double radial, bool onAxis, double range[2])
{
    const auto rate = [&](double z, double r, double sign)
    { return (z * axial + sign * r * radial) / std::hypot(z, r); };
    switch (foot.set)
    {
    case FacingSet::Single:
        range[0] = range[1] = foot.facing[0] * axial + foot.facing[1] * radial;
        return;
    case FacingSet::Any:
        range[0] = range[1] = 0.0;
        return;
    case FacingSet::LowerCone:
    case FacingSet::UpperCone:
        onAxis = true;
        range[0] = range[1] = rate(-foot.slope, 1.0, 1.0);
        break;
    case FacingSet::MidFan:
        range[0] = rate(-foot.slope, 1.0, 1.0);
        range[1] = rate(foot.slope, 1.0, 1.0);
        break;
    default:
        range[0] = rate(-foot.slope, 1.0, 1.0);
        range[1] = foot.set == FacingSet::LowerFan ? -axial : axial;
        break;
    }
    if (onAxis)
    {
        const double mirrored = rate(-foot.slope, 1.0, -1.0);
        range[0] = std::min({range[0], range[1], mirrored});
        range[1] = std::max({range[0], range[1], mirrored});
    }
    else if (range[0] > range[1])
        std::swap(range[0], range[1]);
}

} // namespace

/// The distance from a convex shape is a convex function along a line, and the foot's direction gives its rate of
/// change. The search narrows the bracket by tangents, by secants of the rate and by halving in turn. Returns the
/// travel from the point; the guess is such a travel too.
double Werkzeug::SearchLine(const double* point, const double* unitLine, double guess) const
{
    struct End
    {
        double travel;
        double distance;
        double rate;
    };
    const auto look = [&](double travel)
    {
        double x[3];
        LinearCombination(1.0, point, travel, unitLine, x);
        const double r = Length2d(x);
        const ProfileFoot foot = NearestInProfile(x[2], r);
        const bool onAxis = r < 1e-12;
        const double radial = onAxis ? Length2d(unitLine) : Dot2d(x, unitLine) / r;
        double range[2];
        GrowthRange(foot, unitLine[2], radial, onAxis, range);
        return End{travel, foot.distance, range[0] > 0.0 ? range[0] : range[1] < 0.0 ? range[1] : 0.0};
    };

    // Beyond the shape's bounding ball the distance grows on either side.
    const double foot = -Dot(point, unitLine);
    const double reach = m_boundingRadius + 1e-3;
    End low = look(foot - reach);
    End high = look(foot + reach);
    End lowest = low.distance < high.distance ? low : high;
    double travel = std::clamp(guess, foot - reach, foot + reach);

    constexpr int maxSteps = 200;
    for (int step = 0; step < maxSteps; ++step)
    {
        End end = look(travel);
        if (std::abs(end.rate) < 1e-15)
            return travel;
        if (end.distance < lowest.distance)
            lowest = end;
        // Rounding spoils the direction of a point that all but touches the shape. One next to it knows the way.
        constexpr double nudge = 1e-7;
        if (end.distance > 0.0 && end.distance < 1e-13)
            end = look(travel + nudge);
        if (end.rate == 0.0)
            return end.travel;
        (end.rate > 0.0 ? high : low) = end;

        const double width = high.travel - low.travel;
        if (step % 3 == 0)
            travel = low.travel + (high.distance - low.distance - high.rate * width) / (low.rate - high.rate);
        else if (step % 3 == 1)
            travel = low.travel - low.rate * width / (high.rate - low.rate);
        if (step % 3 == 2 || !(travel > low.travel && travel < high.travel))
            travel = low.travel + 0.5 * width;
        if (!(travel > low.travel && travel < high.travel))
            break;
    }
    const End& last = low.distance < high.distance ? low : high;
    return last.distance < lowest.distance + 1e-12 ? last.travel : lowest.travel;
}

/// The track is inside on both sides of its deepest point, up to where the distance changes its sign.
int Werkzeug::IntersectLine(const Punkt& point, const double* motion, double travels[2]) const
{
    const double* p = point.GetPoint();
    const double speed = Length(motion);
    const auto distanceAt = [&](double travel)
    {
        double x[3];
        LinearCombination(1.0, p, -travel, motion, x);
        return NearestInProfile(x[2], Length2d(x)).distance;
    };
    double chosen[3];
    ChoosePointOfLine(p, motion, chosen);
    double way[3];
    LinearCombination(1.0, p, -1.0, chosen, way);
    const double deepest = Dot(way, motion) / (speed * speed);
    const double depth = distanceAt(deepest);
    if (depth > 0.0)
        return 0;

    const double reach = (2.0 * m_boundingRadius + 1e-3) / speed;
    const auto endAt = [&](double outside)
    { return FindRoot(distanceAt, outside, distanceAt(outside), deepest, depth, 1e-15, 0.0); };
    travels[0] = endAt(deepest - reach);
    travels[1] = endAt(deepest + reach);
    return 2;
}

} // namespace prof
