/*
 * Decides whether points, segments, triangles and closed polylines of the plane meet.
 * PolyLineSetsOverlap goes from bounding boxes to start points, located by GetPointLocation, and
 * then to a check of the polylines against each other. The other tests are arithmetic on a few
 * coordinates and partly build on one another: IsPointNearTriangle begins with IsPointInTriangle,
 * and AreSegmentsCollinearOverlapping ends in GetIntervalRelation. No state survives a call.
 * Interval ends and cross products are compared exactly, while the axis test allows a small
 * tolerance.
 */
#include "cadcam/intersect/regions/SimpleShapeOverlap.h"

#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <utility>

namespace cadcam
{

namespace
{

/// Whether a polyline of the first set starts in the region of the second.
template <class T>
bool StartsInside(const std::vector<kx2dPolyLine<T>>& polyLines, const std::vector<kx2dPolyLine<T>>& region)
{
    // One point speaks for the whole polyline only while the boundaries don't cross, so
    // PolyLineSetsOverlap also needs its crossing check. A start that lies on the boundary doesn't
    // count as inside.
    return std::ranges::any_of(polyLines,
                               [&](const kx2dPolyLine<T>& polyLine)
                               {
                                   // An empty polyline has no start point to ask for, so this test
                                   // must come first.
                                   return !polyLine.GetPoints().empty() &&
                                          GetPointLocation(polyLine.GetStartPoint(), region, 0) ==
                                              PointLocation::Inside;
                               });
}

} // namespace

// Intersects the intervals and looks at the sign of what is left. [0, 2] and [2, 5] give lo = hi =
// 2 and touch; [0, 1] and [3, 4] give lo = 3 > hi = 1 and are apart. Each interval must be given
// with its lower end first. One of zero length can touch but never overlap.
template <class T>
IntervalRelation GetIntervalRelation(T a0, T a1, T b0, T b1)
{
    const T lo = std::max(a0, b0);
    const T hi = std::min(a1, b1);
    if (lo == hi)
        return IntervalRelation::Touching;
    return lo < hi ? IntervalRelation::Overlapping : IntervalRelation::Apart;
}

// Finds where the segment reaches the edge's line, then checks that this place lies within both.
// For the edge (2, 0)-(2, 4) and the segment (0, 1)-(4, 3), parameter is (2 - 0) / 4 = 0.5 and
// meeting is 1 + 0.5 * 2 = 2, which is within [0, 4], so they meet. Ends count on both sides.
template <class T>
bool IsAxisEdgeCrossedBySegment(const kxTPoint2d<T>& p0, const kxTPoint2d<T>& p1, const kxTPoint2d<T>& q0,
                                const kxTPoint2d<T>& q1)
{
    const auto isAlong = [](T from, T to) { return std::abs(from - to) <= GeometryConstants<T>::relativeTolerance; };
    const bool edgeIsVertical = isAlong(p0.x, p1.x);
    const bool edgeIsHorizontal = isAlong(p0.y, p1.y);
    if (!edgeIsVertical && !edgeIsHorizontal)
        throw misc::kxException(0, L"Segment must be vertical or horizontal");

    // An edge without length is crossed in whatever way the segment runs.
    const bool crossAlongX = edgeIsVertical && !(edgeIsHorizontal && std::abs(q1.x - q0.x) < std::abs(q1.y - q0.y));
    // Member pointers let one formula serve both directions: across is the coordinate that stays
    // constant on the edge, along the one that varies.
    const auto across = crossAlongX ? &kxTPoint2d<T>::x : &kxTPoint2d<T>::y;
    const auto along = crossAlongX ? &kxTPoint2d<T>::y : &kxTPoint2d<T>::x;
    // This also keeps the divisor below away from zero.
    if (isAlong(q0.*across, q1.*across))
        return false;
    const T parameter = (p0.*across - q0.*across) / (q1.*across - q0.*across);
    const T meeting = q0.*along + parameter * (q1.*along - q0.*along);
    const auto [lo, hi] = std::minmax(p0.*along, p1.*along);
    return parameter >= 0 && parameter <= 1 && meeting >= lo && meeting <= hi;
}

// Each cross product tells on which side of an edge the point lies. Inside, the three signs agree,
// all positive for one turning direction of the corners and all negative for the other. Zero
// passes both checks, which is what includes the border.
template <class T>
bool IsPointInTriangle(const kxTPoint2d<T>& point, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                       const kxTPoint2d<T>& c)
{
    const T sides[] = {CrossProduct(b - a, point - a), CrossProduct(c - b, point - b), CrossProduct(a - c, point - c)};
    return std::ranges::all_of(sides, [](T side) { return side >= 0; }) ||
           std::ranges::all_of(sides, [](T side) { return side <= 0; });
}

// The inside test is needed because a point deep in a large triangle can be further than distance
// from all three edges. Distances are compared squared, which avoids a root; parameter and closest
// are required outputs that go unused.
template <class T>
bool IsPointNearTriangle(const kxTPoint2d<T>& point, T distance, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                         const kxTPoint2d<T>& c)
{
    const auto isNear = [&](const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
    {
        T parameter;
        kxTPoint2d<T> closest;
        return kxMinSquaredDistance::CalculatePointToSegment(point, start, end, parameter, closest) <=
               distance * distance;
    };
    return IsPointInTriangle(point, a, b, c) || isNear(a, b) || isNear(b, c) || isNear(c, a);
}

// Both directions of StartsInside are needed, since either set may lie wholly within the other.
// The box test comes first so that sets far apart skip the costlier steps.
template <class T>
bool PolyLineSetsOverlap(const std::vector<kx2dPolyLine<T>>& a, const std::vector<kx2dPolyLine<T>>& b)
{
    const auto getBox = [](const std::vector<kx2dPolyLine<T>>& polyLines)
    {
        kx2dBoundingBox<T> box;
        for (const kx2dPolyLine<T>& polyLine : polyLines)
            box.Extend(polyLine.GetBoundingBox());
        return box;
    };
    // A polyline inside the other region crosses none of its boundaries.
    return getBox(a).Overlaps(getBox(b)) &&
           (StartsInside(a, b) || StartsInside(b, a) || kxIsIntersect::CheckPolyLines(a, b));
}

// Projects the second segment onto the first one's direction without normalising, so the first
// spans [0, squared length]. For (0, 0)-(2, 0) and (3, 0)-(1, 0) the products are 6 and 2, and [0,
// 4] overlaps [2, 6]. Segments that share just an end point only touch, giving false, as does a
// segment without length.
template <class T>
bool AreSegmentsCollinearOverlapping(const kx2dLine<T>& first, const kx2dLine<T>& second)
{
    const kxTPoint2d<T> direction = first.GetEndPoint() - first.GetStartPoint();
    const kxTPoint2d<T> toStart = second.GetStartPoint() - first.GetStartPoint();
    const kxTPoint2d<T> toEnd = second.GetEndPoint() - first.GetStartPoint();
    if (CrossProduct(direction, second.GetEndPoint() - second.GetStartPoint()) != 0 ||
        CrossProduct(toStart, direction) != 0)
        return false;
    // The second segment may run against the first, so its products have to be put in order before
    // the interval test.
    const auto [lo, hi] = std::minmax({DotProduct(toStart, direction), DotProduct(toEnd, direction)});
    return GetIntervalRelation<T>(0, direction.SquaredLength(), lo, hi) == IntervalRelation::Overlapping;
}

// The template bodies are visible only in this source file, so other files can link only against
// the types instantiated here. A new function template declared in the header needs its line in
// this list.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsPointNearTriangle(const kxTPoint2d<T>&, T, const kxTPoint2d<T>&, const kxTPoint2d<T>&,             \
                                      const kxTPoint2d<T>&);                                                           \
    template bool PolyLineSetsOverlap(const std::vector<kx2dPolyLine<T>>&, const std::vector<kx2dPolyLine<T>>&);       \
    template IntervalRelation GetIntervalRelation(T, T, T, T);                                                         \
    template bool IsAxisEdgeCrossedBySegment(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,         \
                                             const kxTPoint2d<T>&);                                                    \
    template bool IsPointInTriangle(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,                  \
                                    const kxTPoint2d<T>&);                                                             \
    template bool AreSegmentsCollinearOverlapping(const kx2dLine<T>&, const kx2dLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
