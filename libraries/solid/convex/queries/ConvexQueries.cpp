#include "solid/convex/queries/ConvexQueries.h"

#include "solid/convex/DT_Settings.h"
#include "solid/convex/queries/BallDistance.h"
#include "solid/convex/queries/EpaWorkspace.h"
#include "solid/convex/queries/GjkSimplex.h"

#include <limits>

namespace convex
{

namespace
{

using Outcome = GjkSimplex::Outcome;

constexpr double unbounded = std::numeric_limits<double>::max();

double Precision()
{
    return RelativeError2.load(std::memory_order_relaxed);
}

GjkGoal Intersection(const DT_Convex& a, const DT_Convex& b, double clearance)
{
    // Near the limit the distance decides, so it has to be sharper than the touching distance.
    constexpr double precision = 1e-12;
    const double reach = a.radius + b.radius + clearance;
    return {reach, reach, precision, reach};
}

/// Runs the search unless the old separation still holds, and keeps a new one.
Outcome SearchAfresh(GjkSimplex& simplex, const DT_Convex& a, const DT_Convex& b, const GjkGoal& goal,
                     Separation& separation)
{
    const bool known = Dot(separation, separation) > 0;
    if (known && GjkSimplex::IsApart(a, b, goal.apart, separation))
        return Outcome::Apart;
    Vector direction;
    const Outcome outcome = simplex.Search(a, b, goal, direction);
    if (outcome == Outcome::Apart)
        separation = direction;
    return outcome;
}

/// A stalled search is within rounding of touching and not proven apart.
bool Meets(Outcome outcome)
{
    return outcome == Outcome::Together || outcome == Outcome::Stalled;
}

/// A point in both balls around the closest points of the cores, which is in both convexes.
Witnesses CommonPoint(const DT_Convex& a, const DT_Convex& b, const CoreGap& gap)
{
    const Vector onA = a.centre + gap.pointOfA;
    const Vector onB = onA - gap.between;
    const double reach = a.radius + b.radius;
    if (reach == 0)
        return {onA, onB};
    const Vector common = onA + (onB - onA) * (a.radius / reach);
    return {common, common};
}

/// The closest points of the cores, each moved to the surface of its ball.
Witnesses SurfacePoints(const DT_Convex& a, const DT_Convex& b, const CoreGap& gap, double distance)
{
    const Vector onA = a.centre + gap.pointOfA;
    return {onA - gap.between * (a.radius / distance), onA - gap.between * (1 - b.radius / distance)};
}

CoreGap GapOf(const GjkSimplex& simplex)
{
    return {simplex.PointOfA(), simplex.Closest()};
}

/// Whether the balls round the closest points meet, at most a clearance apart.
bool IsClosed(const DT_Convex& a, const DT_Convex& b, const CoreGap& gap, double clearance)
{
    const double reach = a.radius + b.radius + clearance + GetTouchingDistance(a, b);
    return Dot(gap.between, gap.between) <= reach * reach;
}

} // namespace

bool GjkIntersect(const DT_Convex& a, const DT_Convex& b, double clearance, Separation& separation)
{
    if (CoreGap gap; FindBallGap(a, b, gap))
        return IsClosed(a, b, gap, clearance);
    GjkSimplex simplex;
    return Meets(SearchAfresh(simplex, a, b, Intersection(a, b, clearance), separation));
}

bool GjkCommonPoint(const DT_Convex& a, const DT_Convex& b, Separation& separation, Witnesses& witnesses)
{
    if (CoreGap gap; FindBallGap(a, b, gap))
    {
        if (!IsClosed(a, b, gap, 0))
            return false;
        witnesses = CommonPoint(a, b, gap);
        return true;
    }
    GjkSimplex simplex;
    if (!Meets(SearchAfresh(simplex, a, b, Intersection(a, b, 0), separation)))
        return false;
    witnesses = CommonPoint(a, b, GapOf(simplex));
    return true;
}

double GjkClosestPoints(const DT_Convex& a, const DT_Convex& b, double bound, Vector& direction, Witnesses& witnesses)
{
    const double reach = a.radius + b.radius;
    if (CoreGap gap; FindBallGap(a, b, gap))
    {
        direction = gap.between;
        const double ofCores = Length(gap.between);
        if (IsClosed(a, b, gap, 0))
        {
            witnesses = CommonPoint(a, b, gap);
            return 0;
        }
        if (ofCores - reach > bound)
            return noDistance;
        witnesses = SurfacePoints(a, b, gap, ofCores);
        return ofCores - reach;
    }
    GjkSimplex simplex;
    const Outcome outcome = simplex.Search(a, b, {bound + reach, reach, Precision(), reach}, direction);
    if (outcome == Outcome::Apart)
        return noDistance;
    const double distance = simplex.Distance() - reach;
    if (outcome == Outcome::Together || !(distance > 0))
    {
        witnesses = CommonPoint(a, b, GapOf(simplex));
        return 0;
    }
    if (distance > bound)
        return noDistance;
    witnesses = SurfacePoints(a, b, GapOf(simplex), simplex.Distance());
    return distance;
}

bool HybridPenetrationDepth(const DT_Convex& a, const DT_Convex& b, Separation& separation, Witnesses& witnesses)
{
    const double reach = a.radius + b.radius;
    GjkSimplex simplex;
    const Outcome outcome = SearchAfresh(simplex, a, b, {reach, 0, Precision(), reach}, separation);
    if (outcome == Outcome::Apart)
        return false;
    if (outcome == Outcome::Measured || (outcome == Outcome::Stalled && simplex.Reach() > 0))
    {
        // Only the balls overlap.
        witnesses = SurfacePoints(a, b, GapOf(simplex), simplex.Distance());
        return simplex.Distance() <= reach + simplex.TouchingDistance();
    }
    EpaWorkspace polytope(a, b, simplex.PointOfA());
    polytope.Expand();
    const Vector onA = a.centre + polytope.PointOfA();
    const Vector& direction = polytope.Direction();
    witnesses = {onA + direction * a.radius, onA - polytope.FromPointOfB() - direction * b.radius};
    return true;
}

bool CastConvex(const DT_Convex& a, const DT_Convex& b, const Vector& source, const Vector& target, double& parameter,
                Vector& normal)
{
    constexpr int stepLimit = 100;
    if (!(parameter >= 0))
        return false;
    const double reach = a.radius + b.radius;
    const Vector way = target - source;
    const Vector start = b.centre + source;
    DT_Convex moved = b;
    Vector direction;
    Vector lastDirection;
    double at = 0;
    for (int i = 0; i < stepLimit; ++i)
    {
        moved.centre = start + way * at;
        GjkSimplex simplex;
        const Outcome outcome = simplex.Search(a, moved, {unbounded, reach, Precision(), reach}, direction);
        // One that rounding has stalled was still apart, maybe by far.
        if (outcome == Outcome::Together)
            break;
        // The plane across the direction keeps the two apart until b has come this much nearer.
        const double approach = Dot(direction, way);
        if (!(approach > 0))
            return false;
        const double length = Length(direction);
        const double gap = simplex.Reach() - reach * length;
        if (!(gap > 0))
            break;
        // A way that ends on the surface may fall short of it by rounding.
        if (gap - (parameter - at) * approach > simplex.TouchingDistance() * length / 2)
            return false;
        at = std::min(at + gap / approach, parameter);
        lastDirection = direction * (-1 / length);
    }
    parameter = at;
    normal = lastDirection;
    return true;
}

} // namespace convex
