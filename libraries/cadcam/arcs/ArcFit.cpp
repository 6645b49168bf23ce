#include "cadcam/arcs/ArcFit.h"

#include "cadcam/arcs/IntervalSet.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxPolyLineArcFitterInternal
{

namespace
{

using Point = kxTPoint2d<double>;

constexpr double tolerance = GeometryConstants<double>::relativeTolerance;

/// The circles through the ends of a run. Their centres lie on the bisector of the chord, so each is one
/// number: how many chord lengths its centre is to the left of the chord. Every demand on the circle is a
/// set of such numbers. Points are taken relative to the middle of the chord.
class CircleSearch
{
public:
    CircleSearch(Run run, double allowed)
        : m_run(run), m_allowed(allowed), m_middle((run.front() + run.back()) * 0.5),
          m_start((run.front() - run.back()) * 0.5), m_across(2 * m_start.y, -2 * m_start.x)
    {
    }

    Point GetCenter(double t) const { return m_middle + t * m_across; }

    IntervalSet GetRadiusLimitInterval(double maxRadius) const { return CompareWithRadius(maxRadius, 0, 1); }

    /// The circles that pass near every point.
    IntervalSet GetPointsIntervals() const
    {
        IntervalSet result = IntervalSet::All();
        for (const Point& point : m_run)
        {
            if (result.IsEmpty())
                break;
            // |k + m t| <= R(t), which is the same as R(t) - allowed <= |C(t) - X| <= R(t) + allowed.
            const Point x = point - m_middle;
            const double k = (x.SquaredLength() - m_start.SquaredLength() - m_allowed * m_allowed) / (2 * m_allowed);
            const double m = DotProduct(m_start - x, m_across) / m_allowed;
            result &= CompareWithRadius(k, m, -1);
        }
        return result;
    }

    /// The circles that no segment cuts off too much of: the centre is far enough from its line, or the
    /// foot of the centre on that line lies outside the segment.
    IntervalSet GetSegmentsIntervals() const
    {
        IntervalSet result = IntervalSet::All();
        for (std::size_t i = 1; i < m_run.size() && !result.IsEmpty(); ++i)
        {
            const Point a = m_run[i - 1] - m_middle, b = m_run[i] - m_middle, along = b - a;
            const double length = along.Length();
            // The distance of the centre to the left of the line is distance + slope t.
            const double distance = CrossProduct(a, b) / length;
            const double slope = CrossProduct(along, m_across) / length;
            const auto solveBeyond = [&](double side)
            {
                const double beyond = side * distance + m_allowed;
                return CompareWithRadius(beyond, side * slope, 1) & SolveLinearInequality(side * slope, beyond);
            };
            result &= solveBeyond(1) | solveBeyond(-1) | GetFootOutside(a, b);
        }
        return result;
    }

private:
    /// The circles whose radius is at most |k + m t|, or at least that for the sign -1.
    IntervalSet CompareWithRadius(double k, double m, double sign) const
    {
        const double across = m_across.SquaredLength(), start = m_start.SquaredLength();
        return SolveSquareInequality(sign * (m * m - across), sign * 2 * m * k, sign * (k * k - start),
                                     4 * (across * k * k + start * (m * m - across)));
    }

    IntervalSet GetFootOutside(const Point& a, const Point& b) const
    {
        const Point along = b - a;
        const double fromA = DotProduct(a, along), fromB = DotProduct(b, along), speed = DotProduct(m_across, along);
        if (speed == 0)
            return fromA * fromB >= 0 ? IntervalSet::All() : IntervalSet();
        const auto [low, high] = std::minmax({fromA / speed, fromB / speed});
        return IntervalSet(-IntervalSet::limit, low) | IntervalSet(high, IntervalSet::limit);
    }

    Run m_run;
    double m_allowed;
    Point m_middle;
    Point m_start;  ///< the first point
    Point m_across; ///< as long as the chord, to its left
};

double GetLength(Run run)
{
    double length = 0;
    for (std::size_t i = 1; i < run.size(); ++i)
        length += (run[i] - run[i - 1]).Length();
    return length;
}

} // namespace

bool IsArcAlongSubpolyline(const kx2dArc<double>& arc, Run run, double allowed)
{
    const double sweep = arc.GetSweepAngle();
    double low = arc.GetStartAngle() + std::min(sweep, 0.0);
    if (low < 0)
        low += 360;
    // On a large circle, a tiny angle is a long way beyond the end.
    const double slack =
        std::clamp(1e-3 * allowed / arc.GetRadius() * measures::degreesPerRadian<double>, tolerance, 1e-8);
    const double high = low + std::abs(sweep) + slack;
    low -= slack;

    const auto isNearCircle = [&](const Point& vector)
    { return std::abs(vector.Length() - arc.GetRadius()) <= allowed + tolerance; };
    for (std::size_t i = 1; i < run.size(); ++i)
    {
        const Point a = run[i - 1] - arc.GetCenter(), b = run[i] - arc.GetCenter();
        double from = GetPolarAngleDeg2d(a), to = GetPolarAngleDeg2d(b);
        if (from > to)
            to += 360;
        if (to - from >= 180)
        {
            std::swap(from, to);
            to += 360;
        }
        while (from > high)
        {
            from -= 360;
            to -= 360;
        }
        while (from < low)
        {
            from += 360;
            to += 360;
        }
        if (to > high + tolerance || !isNearCircle(a) || !isNearCircle(b))
            return false;
    }
    return true;
}

std::optional<kx2dArc<double>> FitArc(Run run, double allowed, double maxRadius)
{
    const Point& start = run.front();
    const Point& end = run.back();
    const double squaredChord = (end - start).SquaredLength();
    if (squaredChord == 0 || squaredChord > 4 * maxRadius * maxRadius)
        return {};

    const CircleSearch search(run, allowed);
    IntervalSet circles = search.GetRadiusLimitInterval(maxRadius);
    circles &= search.GetPointsIntervals();
    if (!circles.IsEmpty())
        circles &= search.GetSegmentsIntervals();
    if (circles.IsEmpty())
        return {};

    const IntervalSet::Interval& lowest = circles.GetIntervals().front();
    const Point center = search.GetCenter((lowest.lower + lowest.upper) * 0.5);
    const double radius = (center - start).Length();
    const double startAngle = GetPolarAngleDeg2d(start - center);
    double sweep = GetPolarAngleDeg2d(end - center) - startAngle;
    if (sweep <= 0)
        sweep += 360;
    const double longest = 2 * GetLength(run) + tolerance;
    for (const double directed : {sweep, sweep - 360})
    {
        // Ends that only rounding parts can be a full turn apart, but a full circle has just one.
        const kx2dArc<double> arc(center, radius, startAngle, directed, start, end);
        if (arc.GetEndPoint() == end && arc.GetLength() <= longest && IsArcAlongSubpolyline(arc, run, allowed))
            return arc;
    }
    return {};
}

} // namespace cadcam::kxPolyLineArcFitterInternal
