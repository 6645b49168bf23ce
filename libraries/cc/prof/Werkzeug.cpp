/*
 * Answers distance, contact and section queries for a body of revolution about the z axis by
 * reducing them to its profile in the (z, r) half-plane. Queries with and without contact share
 * the same Nearest routines and differ in where the contact point is written. A line query first
 * picks one point of the line, in closed form where HeightOfTrace or HeightOfHyperbola answers and
 * by SearchLine otherwise, and then looks at the profile there. Extreme points along a direction
 * carry the plane tests, Support and the touches of a swept edge.
 */
#include "cc/prof/Werkzeug.h"

#include "cc/prof/Kante.h"
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace prof
{

Werkzeug::Werkzeug(double boundingRadius, double bottom, double top)
    : m_boundingRadius(boundingRadius), m_bottom(bottom), m_top(top)
{
    // SearchLine builds its first bracket from the bounding radius, as a ball around the origin of
    // the tool's frame. An infinite or NaN radius would leave it without a usable bracket.
    if (!std::isfinite(boundingRadius) || !std::isfinite(bottom) || !std::isfinite(top))
        throw WerkzeugFehler();
}

bool Werkzeug::DistanceToPoint(const double* point, const double* firstNormal, int* firstSide,
                               const double* secondNormal, int* secondSide, double* direction, double& distance) const
{
    // The contact is computed anyway and dropped here, which lets a const tool answer.
    double contact[3];
    return NearestToPoint(point, firstNormal, firstSide, secondNormal, secondSide, direction, distance, contact);
}

bool Werkzeug::DistanceToLine(const double* point, const double* line, const double* normal, const double* companion,
                              double* direction, double& distance) const
{
    double contact[3];
    return NearestToLine(point, line, normal, companion, direction, distance, contact);
}

double Werkzeug::DistanceToPlane(const double* point, const double* normal, double* direction) const
{
    double contact[3];
    return NearestToPlane(point, normal, direction, contact);
}

bool Werkzeug::DistanceToPointWithContact(const double* point, const double* firstNormal, int* firstSide,
                                          const double* secondNormal, int* secondSide, double* direction,
                                          double& distance)
{
    // Writes the contact into the tool, so this form isn't const and each such query overwrites
    // the contact of the one before.
    return NearestToPoint(point, firstNormal, firstSide, secondNormal, secondSide, direction, distance, m_contactPoint);
}

bool Werkzeug::DistanceToLineWithContact(const double* point, const double* line, const double* normal,
                                         const double* companion, double* direction, double& distance)
{
    return NearestToLine(point, line, normal, companion, direction, distance, m_contactPoint);
}

double Werkzeug::DistanceToPlaneWithContact(const double* point, const double* normal, double* direction)
{
    return NearestToPlane(point, normal, direction, m_contactPoint);
}

// Each side is written only when its normal is given, so a normal needs a valid side pointer with
// it. When the foot faces any direction, the result is true and the sides stay as they were.
bool Werkzeug::NearestToPoint(const double* point, const double* firstNormal, int* firstSide,
                              const double* secondNormal, int* secondSide, double* direction, double& distance,
                              double* contact) const
{
    const ProfileTurn turn(point);
    const ProfileFoot foot = NearestInProfile(point[2], turn.GetRadius());
    distance = foot.distance;
    turn.FromProfile(foot.facing, direction);
    turn.FromProfile(foot.contact, contact);

    // A single direction can be tested in space as it is. The fans and cones stand for whole
    // families of directions, so for them the normals are turned into the profile's plane instead
    // and classified there against the slope.
    if (foot.set == FacingSet::Single)
    {
        if (firstNormal)
            *firstSide = SideCode(Dot(direction, firstNormal));
        if (secondNormal)
            *secondSide = SideCode(Dot(direction, secondNormal));
        // The direction is refused when it lies on the positive side of the first normal or on the
        // negative side of the second. A missing normal refuses nothing.
        return !(firstNormal && *firstSide > 0) && !(secondNormal && *secondSide < 0);
    }
    if (foot.set == FacingSet::Any)
        return true;

    double turnedFirst[3];
    double turnedSecond[3];
    if (firstNormal)
        turn.ToProfile(firstNormal, turnedFirst);
    if (secondNormal)
        turn.ToProfile(secondNormal, turnedSecond);
    const auto classify = [&](auto routine)
    {
        return routine(foot.slope, firstNormal ? turnedFirst : nullptr, firstSide,
                       secondNormal ? turnedSecond : nullptr, secondSide);
    };
    switch (foot.set)
    {
    case FacingSet::LowerFan:
        return classify(ClassifyNormalsLowerFan);
    case FacingSet::UpperFan:
        return classify(ClassifyNormalsUpperFan);
    case FacingSet::MidFan:
        return classify(ClassifyNormalsMidFan);
    case FacingSet::LowerCone:
        return classify(ClassifyNormalsLowerCone);
    // Single and Any have returned above, so UpperCone is what remains.
    default:
        return classify(ClassifyNormalsUpperCone);
    }
}

// The companion is read whenever a normal is given and the foot faces a fan or cone, so it must
// not be null then. Without a normal every direction is accepted.
bool Werkzeug::NearestToLine(const double* point, const double* line, const double* normal, const double* companion,
                             double* direction, double& distance, double* contact) const
{
    double chosen[3];
    ChoosePointOfLine(point, line, chosen);
    const ProfileTurn turn(chosen);
    const ProfileFoot foot = NearestInProfile(chosen[2], turn.GetRadius());
    distance = foot.distance;
    turn.FromProfile(foot.facing, direction);
    turn.FromProfile(foot.contact, contact);

    if (!normal || foot.set == FacingSet::Any)
        return true;
    // The tolerance keeps a direction that is perpendicular to the normal but for rounding: -5e-9
    // passes, -1e-7 doesn't.
    if (foot.set == FacingSet::Single)
        return Dot(direction, normal) >= -1e-8;

    double turnedLine[3];
    double turnedNormal[3];
    double turnedCompanion[3];
    turn.ToProfile(line, turnedLine);
    turn.ToProfile(normal, turnedNormal);
    turn.ToProfile(companion, turnedCompanion);
    switch (foot.set)
    {
    case FacingSet::LowerCone:
        return CheckLineNormalLowerCone(foot.slope, turnedLine, turnedNormal, turnedCompanion);
    case FacingSet::UpperCone:
        return CheckLineNormalUpperCone(foot.slope, turnedLine, turnedNormal, turnedCompanion);
    case FacingSet::LowerFan:
        return CheckLineNormalLowerFan(turnedNormal, turnedCompanion);
    default:
        return CheckLineNormalUpperFan(turnedNormal, turnedCompanion);
    }
}

namespace
{

/// A point of the set, the middle one of a segment.
void MiddleOf(const ExtremePoint& extreme, double* out)
{
    // For a circle p is the centre on the axis, so the middle of a disc needs no case of its own.
    if (extreme.kind == ExtremePoint::Segment)
        LinearCombination(0.5, extreme.p, 0.5, extreme.q, out);
    else
        std::copy(extreme.p, extreme.p + 3, out);
}

} // namespace

// The plane goes through the point, and its normal must have unit length, since offsets along it
// are taken as distances.
double Werkzeug::NearestToPlane(const double* point, const double* normal, double* direction, double* contact) const
{
    const double offset = Dot(point, normal);
    const double across = Length2d(normal);
    // A plane across the axis has one height, offset / normal[2], and is looked up on the axis.
    // For the normal (0, 0, -1) and a point at z = 5 this is -5 / -1 = 5. It also keeps the
    // divisions by across below away from 0.
    if (across < 1e-9)
    {
        const ProfileFoot foot = NearestInProfile(offset / normal[2], 0.0);
        direction[0] = direction[1] = contact[0] = contact[1] = 0.0;
        direction[2] = foot.facing[0];
        contact[2] = foot.contact[0];
        return foot.distance;
    }

    ExtremePoint extremes[2];
    ExtremePoints(normal, extremes[0], extremes[1]);
    const double gaps[2] = {offset - Dot(normal, extremes[0].p), offset - Dot(normal, extremes[1].p)};
    // Gaps of one sign mean that the whole shape lies on one side of the plane. With gaps 7 and 2
    // the second extreme is nearer, the distance is 2 and the direction is the normal itself, from
    // the shape towards the plane. A gap of 0 counts as touching and goes on below.
    if (gaps[0] * gaps[1] > 0.0)
    {
        const int nearer = std::abs(gaps[1]) < std::abs(gaps[0]);
        LinearCombination(gaps[nearer] > 0.0 ? 1.0 : -1.0, normal, 0.0, normal, direction);
        MiddleOf(extremes[nearer], contact);
        return std::abs(gaps[nearer]);
    }

    // By symmetry the deepest point lies on the plane's trace in the plane that holds the axis and the normal.
    const double onTrace[3] = {offset * normal[0], offset * normal[1], offset * normal[2]};
    // Unit vector in the plane of axis and normal, perpendicular to the normal. The normal (0.6,
    // 0, 0.8) gives across = 0.6 and the trace (-0.8, 0, 0.6).
    const double trace[3] = {-normal[2] * normal[0] / across, -normal[2] * normal[1] / across, across};
    ChoosePointOfLine(onTrace, trace, contact);
    std::copy(normal, normal + 3, direction);
    // The plane cuts or touches the shape here, so a small positive distance can only be rounding
    // and becomes 0.
    return std::min(NearestInProfile(contact[2], Length2d(contact)).distance, 0.0);
}

// The plane is Dot(normal, x) + offset = 0, so the offset has the opposite sign to the one in
// NearestToPlane. The point is written only when the result is true.
bool Werkzeug::IntersectsPlane(const double* normal, double offset, double* point) const
{
    ExtremePoint first;
    ExtremePoint second;
    ExtremePoints(normal, first, second);
    const double firstHeight = Dot(normal, first.p) + offset;
    const double secondHeight = Dot(normal, second.p) + offset;
    if (std::min(firstHeight, secondHeight) > 1e-9 || std::max(firstHeight, secondHeight) < -1e-9)
        return false;
    double a[3];
    double b[3];
    MiddleOf(first, a);
    MiddleOf(second, b);
    const double range = firstHeight - secondHeight;
    // Heights 3 and -1 give the share 3 / 4, where the connection of the extremes has height 0.
    // Equal heights would divide by 0. The clamp matters when the tolerance has let a shape pass
    // that ends just short of the plane.
    const double share = range == 0.0 ? 0.0 : std::clamp(firstHeight / range, 0.0, 1.0);
    LinearCombination(1.0 - share, a, share, b, point);
    return true;
}

// By symmetry any direction around the axis will do, so the radial part is laid along x. A
// circle's p lies on the axis, which is why the rim's share is added.
double Werkzeug::Support(double axial, double radial) const
{
    const double direction[3] = {radial, 0.0, axial};
    ExtremePoint first;
    ExtremePoint second;
    ExtremePoints(direction, first, second);
    const auto reach = [&](const ExtremePoint& extreme)
    { return Dot(direction, extreme.p) + (extreme.kind == ExtremePoint::Circle ? radial * extreme.radius : 0.0); };
    return std::max(reach(first), reach(second));
}

bool Werkzeug::HeightOfTrace(const ProfileLine&, double&) const
{
    // Answers that there is no closed form and leaves the height alone. ChoosePointOfLine then
    // searches numerically.
    return false;
}

bool Werkzeug::HeightOfHyperbola(const SweptHyperbola&, double&) const
{
    return false;
}

/// The point of the line that is nearest to the shape or deepest in it.
void Werkzeug::ChoosePointOfLine(const double* point, const double* line, double* chosen) const
{
    // The line may have any length except 0. From here on travels are true lengths along the unit
    // vector.
    const double length = Length(line);
    const double unit[3] = {line[0] / length, line[1] / length, line[2] / length};
    const double run = Length2d(unit);

    // The line's point nearest to the axis. On a steep line it can be far away.
    const double toWaist = run >= 1e-9 ? -Dot2d(point, unit) / (run * run) : 0.0;
    double waist[3];
    LinearCombination(1.0, point, toWaist, unit, waist);
    const double radius = Length2d(waist);

    // A height says little about the place on a nearly horizontal line.
    const bool horizontal = unit[2] * unit[2] * 1e9 < run * run;
    // Over the whole bounding ball the height changes by less than 1e-14, so the point nearest to
    // the axis is the answer. With unit[2] = 1e-5 and a bounding radius of 10 the line is
    // horizontal too, but its height changes by 1e-4 and it goes to SearchLine.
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
            // Change of radius per unit of height. A line parallel to the axis has a constant
            // radius, one through the axis the straight trace slope * (z - waist[2]). Any other
            // follows r^2 = radius^2 + slope^2 (z - waist[2])^2: with radius 3, slope 0.5 and the
            // waist at z = 4 the radius at z = 12 is sqrt(9 + 16) = 5.
            const double slope = run / unit[2];
            if (run < 1e-9)
                found = HeightOfTrace({0.0, radius}, height);
            else if (radius < 1e-9)
                found = HeightOfTrace({slope, -slope * waist[2]}, height);
            else
                found = HeightOfHyperbola({slope * slope, waist[2], radius}, height);
        }
        catch (const WerkzeugFehler&)
        {
            // A closed form that fails isn't an error of the query, since SearchLine needs only
            // the profile's distances.
            found = false;
        }
    }
    // A height converts to a travel only off the horizontal, where unit[2] isn't 0. From z = 2 to
    // the height 12 with unit[2] = 0.5 the travel is 20.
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
        // A foot that faces every way has no slope to follow. The rate 0 ends the search there.
        range[0] = range[1] = 0.0;
        return;
    case FacingSet::LowerCone:
    case FacingSet::UpperCone:
        // A cone's directions go all round the axis, so some lean against the line's radial
        // component, just as for a point on the axis.
        onAxis = true;
        range[0] = range[1] = rate(-foot.slope, 1.0, 1.0);
        break;
    case FacingSet::MidFan:
        range[0] = rate(-foot.slope, 1.0, 1.0);
        range[1] = rate(foot.slope, 1.0, 1.0);
        break;
    default:
        // One end of the fan is the slanted direction, the other points straight along the axis,
        // down or up. For a LowerFan with slope 0.75, axial 0.6 and radial 0.8 the rates are
        // (-0.45 + 0.8) / 1.25 = 0.28 and -0.6. They enclose 0, so the distance has its minimum
        // there.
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
        // On the axis every horizontal move leads away from it, so the whole horizontal length
        // counts.
        const double radial = onAxis ? Length2d(unitLine) : Dot2d(x, unitLine) / r;
        double range[2];
        GrowthRange(foot, unitLine[2], radial, onAxis, range);
        // At a kink the rate nearest to 0 is taken, and 0 itself when the range holds it, which
        // marks the minimum of a convex function.
        return End{travel, foot.distance, range[0] > 0.0 ? range[0] : range[1] < 0.0 ? range[1] : 0.0};
    };

    // Beyond the shape's bounding ball the distance grows on either side.
    const double foot = -Dot(point, unitLine);
    const double reach = m_boundingRadius + 1e-3;
    // The bracket is centred on the line's point nearest to the origin. Low has to be an end where
    // the distance falls and high one where it grows; the loop keeps it so.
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
        // Recorded before the nudge below, which may replace this point by its neighbour.
        if (end.distance < lowest.distance)
            lowest = end;
        // Rounding spoils the direction of a point that all but touches the shape. One next to it knows the way.
        constexpr double nudge = 1e-7;
        if (end.distance > 0.0 && end.distance < 1e-9)
            end = look(travel + nudge);
        if (end.rate == 0.0)
            return end.travel;
        (end.rate > 0.0 ? high : low) = end;

        const double width = high.travel - low.travel;
        // First the crossing of both tangents, then the zero of the rate between the ends. With
        // low at travel 0, distance 4, rate -1 and high at travel 10, distance 6, rate 1 the
        // tangents meet at (6 - 4 - 10) / -2 = 4, the secant gives 5. Tangents suit kinks, secants
        // smooth stretches, and the halving makes sure that the bracket shrinks.
        if (step % 3 == 0)
            travel = low.travel + (high.distance - low.distance - high.rate * width) / (low.rate - high.rate);
        else if (step % 3 == 1)
            travel = low.travel - low.rate * width / (high.rate - low.rate);
        // A step that rounding has put outside the bracket, or made NaN, is replaced by halving.
        if (step % 3 == 2 || !(travel > low.travel && travel < high.travel))
            travel = low.travel + 0.5 * width;
        // No number is left between the ends.
        if (!(travel > low.travel && travel < high.travel))
            break;
    }
    const End& last = low.distance < high.distance ? low : high;
    // Near a flat minimum the distances differ by rounding alone, so the bracket's end is
    // preferred unless the lowest point seen beats it by 1e-12 or more.
    return last.distance < lowest.distance + 1e-12 ? last.travel : lowest.travel;
}

void Werkzeug::SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const
{
    // The two senses give the section's ends on either side along the line normal.
    first = SearchSection(sweep, 1.0);
    second = SearchSection(sweep, -1.0);
}

/// The section's end along the line normal w (times the sense) is also the shape's farthest point along some direction
/// between the plane's normal n, through w, and -n. On the way that farthest point crosses the plane once.
Werkzeug::SectionExtreme Werkzeug::SearchSection(const EdgeSweep& sweep, double sense) const
{
    const auto heightOf = [&](const double* point) { return Dot(sweep.planeNormal, point) + sweep.planeOffset; };

    SectionExtreme extreme;
    double before[3]; // farthest points on either side of the plane
    double behind[3];
    double low = 0.0;
    double high = M_PI;
    // Both start from sweep.section, so a side that the bisection never reaches still holds a
    // point.
    std::copy(sweep.section, sweep.section + 3, before);
    std::copy(sweep.section, sweep.section + 3, behind);
    while (true)
    {
        // The angle 0 looks along the plane normal, pi against it and pi / 2 along the line normal
        // times the sense. The bisection runs until no number lies between the two angles.
        const double angle = 0.5 * (low + high);
        if (!(angle > low && angle < high))
            break;
        double direction[3];
        LinearCombination(std::cos(angle), sweep.planeNormal, sense * std::sin(angle), sweep.lineNormal, direction);
        ExtremePoint ends[2];
        ExtremePoints(direction, ends[0], ends[1]);
        const ExtremePoint& farthest = ends[Dot(direction, ends[1].p) > Dot(direction, ends[0].p)];
        const double height = heightOf(farthest.p);
        if (farthest.kind == ExtremePoint::Circle)
        {
            // The plane may cut the disc along a chord, which is as far everywhere.
            const double across = Length2d(sweep.planeNormal);
            // The height is that of the disc's centre, so the plane passes the axis at the
            // distance |height| / across. With across 1, height -3 and radius 5 the chord lies 3
            // from the axis, and its middle is returned with the slack sqrt(25 - 9) = 4.
            if (across > 0.0 && std::abs(height) <= across * farthest.radius)
            {
                const double offset = -height / across;
                extreme.point[0] = offset * sweep.planeNormal[0] / across;
                extreme.point[1] = offset * sweep.planeNormal[1] / across;
                extreme.point[2] = farthest.p[2];
                extreme.slack = std::sqrt(farthest.radius * farthest.radius - offset * offset);
                return extreme;
            }
        }
        const double other = farthest.kind == ExtremePoint::Segment ? heightOf(farthest.q) : height;
        // A segment with ends on both sides holds the crossing itself. A single point gets here
        // only at height 0 and then fills both places.
        if (height * other <= 0.0)
        {
            std::copy(farthest.p, farthest.p + 3, before);
            std::copy(farthest.kind == ExtremePoint::Segment ? farthest.q : farthest.p,
                      (farthest.kind == ExtremePoint::Segment ? farthest.q : farthest.p) + 3, behind);
            break;
        }
        // A farthest point above the plane means that the direction still leans too much to the
        // normal, so the angle has to grow.
        std::copy(farthest.p, farthest.p + 3, height > 0.0 ? before : behind);
        (height > 0.0 ? low : high) = angle;
    }

    const double from = heightOf(before);
    const double to = heightOf(behind);
    double between[3];
    LinearCombination(1.0, behind, -1.0, before, between);
    // When both points lie in the plane, so does their connection. All of it is equally far, which
    // makes its middle the answer and half its length the slack, and from / (from - to) could be 0
    // / 0. Otherwise heights 0.3 and -0.1 give the share 0.75.
    const bool within = std::max(std::abs(from), std::abs(to)) < 1e-9;
    LinearCombination(1.0, before, within ? 0.5 : from / (from - to), between, extreme.point);
    extreme.slack = within ? 0.5 * Length(between) : 0.0;
    return extreme;
}

void Werkzeug::EdgeEntryExit(const EdgeSweep& sweep, EdgeTouch& entry, EdgeTouch& exit) const
{
    // Touches that are already known are kept, and the section is searched only when one is
    // missing.
    if (entry.known && exit.known)
        return;
    SectionExtreme extremes[2];
    SectionExtremes(sweep, extremes[0], extremes[1]);

    double travels[2];
    // The travel that carries the extreme point along the motion onto the edge's line. At 6 from
    // the line with Dot(lineNormal, motion) = -2 it is 3. The motion must not run parallel to the
    // line.
    for (int i = 0; i < 2; ++i)
        travels[i] =
            -(Dot(extremes[i].point, sweep.lineNormal) + sweep.lineOffset) / Dot(sweep.lineNormal, sweep.motion);
    // The smaller travel is the entry. Equal travels leave the first extreme as the entry.
    const int first = travels[1] < travels[0];

    const auto touch = [&](int i, EdgeTouch& end, const char* refusal)
    {
        if (end.known)
            return;
        double place[3];
        LinearCombination(1.0, extremes[i].point, travels[i], sweep.motion, place);
        end.parameter = sweep.edge.ParameterOfPoint(place);
        // The slack is a length and is divided by the edge's length to compare it with the
        // parameter. Slack 4 on an edge of length 20 allows -0.2 to 1.2. The parameter isn't
        // clamped, so callers can get values a little outside 0 to 1.
        const double slack = extremes[i].slack / sweep.edge.GetLength() + 1e-9;
        // Negated so that a NaN is refused as well. The end stays unknown then, as known is set
        // last.
        if (!(end.parameter >= -slack && end.parameter <= 1.0 + slack))
        {
            std::fprintf(stderr, refusal, end.parameter);
            throw WerkzeugFehler();
        }
        end.travel = travels[i];
        end.known = true;
    };
    touch(first, entry, "lambda_ein passt nicht: %.10f\n");
    touch(1 - first, exit, "lambda_aus passt nicht: %.10f\n");
}

} // namespace prof
