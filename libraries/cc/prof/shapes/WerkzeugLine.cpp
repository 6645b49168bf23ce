#include "cc/prof/shapes/Werkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>
#include <limits>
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
    const bool vertical = run < 1e-12;
    const double toWaist =
        vertical ? (0.5 * (m_bottom + m_top) - point[2]) / unit[2] : -Dot2d(point, unit) / (run * run);
    double waist[3];
    LinearCombination(1.0, point, toWaist, unit, waist);
    const double rise = std::abs(unit[2]);
    if (rise < 1e-3 && rise * m_boundingRadius < 1e-14)
    {
        std::copy(waist, waist + 3, chosen);
        return;
    }

    const double radius = Length2d(waist);
    const double slope = run / unit[2];
    double height = 0.0;
    const bool found = vertical        ? HeightOfTrace({0.0, radius}, height)
                       : radius < 1e-9 ? HeightOfTrace({slope, -slope * waist[2]}, height)
                                       : HeightOfHyperbola({slope * slope, waist[2], radius}, height);
    double travel = (height - point[2]) / unit[2];
    if (!found)
        travel = SearchLine(point, unit, toWaist, m_boundingRadius);
    else if (rise < 1e-3) // the last digits of a height stand for a long stretch of a nearly horizontal line
        travel = SearchLine(point, unit, travel, 1e-15 * (std::abs(height) + std::abs(point[2])) / rise);
    LinearCombination(1.0, point, travel, unit, chosen);
}

namespace
{

/// Range of the rates at which the distance grows along a direction with the given axial and radial components, for all
/// directions that the foot faces. On the axis the radial component has no sign.
void GrowthRange(const ProfileFoot& foot, double axial, double radial, bool onAxis, double range[2])
{
    const auto rate = [&](double z, double r, double sign)
    { return (z * axial + sign * r * radial) / std::sqrt(z * z + r * r); };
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
/// change. The search walks downhill from the guess in growing strides until it has passed the lowest point, then
/// narrows that bracket by secants of the rate, by tangents and by halving in turn. Guess and result are travels from
/// the point.
double Werkzeug::SearchLine(const double* point, const double* unitLine, double guess, double stride) const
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
    const double resolution = 1e-15 * reach;
    const double first = foot - reach;
    const double last = foot + reach;
    stride = std::max(stride, 4.0 * resolution);

    constexpr double unknown = std::numeric_limits<double>::infinity();
    End low = {first, unknown, 0.0};
    End high = {last, unknown, 0.0};
    End lowest = low;
    double travel = guess > first ? std::min(guess, last) : first;
    int narrowed = 0;
    constexpr int maxSteps = 200;
    for (int step = 0; step < maxSteps; ++step)
    {
        End end = look(travel);
        if (!(std::abs(end.rate) > 1e-14))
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
        if (!(width > resolution))
            break;
        if (low.distance == unknown || high.distance == unknown)
        {
            travel = std::clamp(end.travel - std::copysign(stride, end.rate), first, last);
            stride *= 16.0;
            continue;
        }
        const int turn = narrowed++ % 3;
        if (turn == 0)
            travel = low.travel - low.rate * width / (high.rate - low.rate);
        else if (turn == 1)
            travel = low.travel + (high.distance - low.distance - high.rate * width) / (low.rate - high.rate);
        if (turn == 2 || !(travel > low.travel && travel < high.travel))
            travel = low.travel + 0.5 * width;
        if (!(travel > low.travel && travel < high.travel))
            break;
    }
    const End& nearer = low.distance < high.distance ? low : high;
    return nearer.distance < lowest.distance + 1e-12 ? nearer.travel : lowest.travel;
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
    if (speed == 0.0)
    {
        if (distanceAt(0.0) > 0.0)
            return 0;
        throw WerkzeugFehler(); // it never leaves
    }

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
