/*
 * Finds where arcs, lines, segments, a box, a circle and a triangle meet in the plane by handing
 * them to Wild Magic. Values pass through the ToWm conversions into an intersector, Find or Test
 * does the work, and AddPoints copies the hits back. Around that lie the special cases: lines that
 * coincide, arcs that share a piece, and triangles or segments too small or too thin for Wild
 * Magic. IsPointOnSegment and IsPointOnArc are plain geometry, which IntersectArcWithSegment uses
 * to cut an endless line back to its segment. No state is kept between calls.
 */
#include "cadcam/wildmagic/WMIntersections2d.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/wildmagic/WMConversions.h"
#include "misc/errors/kxException.h"

#include <libwildmagic/Wm5IntrArc2Arc2.h>
#include <libwildmagic/Wm5IntrLine2Line2.h>
#include <libwildmagic/Wm5IntrSegment2Arc2.h>
#include <libwildmagic/Wm5IntrSegment2Box2.h>
#include <libwildmagic/Wm5IntrSegment2Circle2.h>
#include <libwildmagic/Wm5IntrSegment2Segment2.h>
#include <libwildmagic/Wm5IntrSegment2Triangle2.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

// The intersector must have run Find before, since this only reads what Find left in it. The type
// of Point picks the FromWmVector2 overload, so lists of points and of vectors both work.
template <class Intersector, class Point>
void AddPoints(const Intersector& intersector, std::vector<Point>& points)
{
    for (int i = 0; i < intersector.GetQuantity(); ++i)
        FromWmVector2(intersector.GetPoint(i), points.emplace_back());
}

/// None for parallel lines, 1 for a point, and more for lines that coincide.
template <class T>
int CountCommonPoints(const kx2dLine<T>& line1, const kx2dLine<T>& line2, kxTPoint2d<T>& point)
{
    // The intersector keeps pointers to the two lines, so they are named variables that outlive
    // it. Conversions written straight into its constructor would be gone before Find runs.
    const Wm5::Line2<T> wmLine1 = ToWmLine2(line1);
    const Wm5::Line2<T> wmLine2 = ToWmLine2(line2);
    Wm5::IntrLine2Line2<T> intersector(wmLine1, wmLine2);
    if (!intersector.Find())
        return 0;
    // Only a single crossing writes the point. Otherwise the caller's value stays as it was.
    if (intersector.GetQuantity() == 1)
        FromWmVector2(intersector.GetPoint(), point);
    return intersector.GetQuantity();
}

} // namespace

template <class T>
bool IntersectArcs(const kx2dArc<T>& arc1, const kx2dArc<T>& arc2, Points2d<T>& points,
                   misc::kxAutoPointer<kx2dArc<T>>& overlap)
{
    // Both results are reset before the test, so that a return of false leaves nothing from an
    // earlier call.
    overlap = nullptr;
    points.clear();
    const Wm5::Arc2<T> wmArc1 = ToWmArc2(arc1);
    const Wm5::Arc2<T> wmArc2 = ToWmArc2(arc2);
    Wm5::IntrArc2Arc2<T> intersector(wmArc1, wmArc2);
    if (!intersector.Find())
        return false;
    AddPoints(intersector, points);
    // Success without points means that the arcs lie on one circle and share a piece, which the
    // intersector then holds as an arc.
    if (!points.empty())
        return true;
    const Wm5::Arc2<T>& shared = intersector.GetIntersectionArc();
    overlap = misc::kxAutoPointer<kx2dArc<T>>(new kx2dArc<T>);
    // This reads equal ends as no turn, so the sweep of a full circle has to be set afterwards.
    FromWmArc2(shared, *overlap);
    // Two full circles share all of it.
    if (shared.End0 == shared.End1)
        overlap->SetSweepAngle(360);
    return true;
}

template <class T>
bool IntersectLines(const kx2dLine<T>& line1, const kx2dLine<T>& line2, Points2d<T>& points)
{
    kxTPoint2d<T> point;
    const int count = CountCommonPoints(line1, line2, point);
    if (count == 0)
        return false;
    if (count == 1)
    {
        points.push_back(point);
        return true;
    }
    // The lines coincide. Sorted along them, the two inner ends are the second and third: 0 to 10
    // and 4 to 6 sort to 0, 4, 6, 10 and give 5. For pieces that lie apart, such as 0 to 2 and 6
    // to 8, the result is 4, in the gap.
    std::array ends{line1.GetStartPoint(), line1.GetEndPoint(), line2.GetStartPoint(), line2.GetEndPoint()};
    // An upright line has the same x everywhere and could not be sorted by it, so y takes over.
    const bool byX = std::abs(ends[0].x - ends[1].x) > GeometryConstants<T>::relativeTolerance;
    std::sort(ends.begin(), ends.end(), CoordinateLess<T>{byX});
    points.push_back((ends[1] + ends[2]) / T(2));
    return true;
}

template <class T>
bool IntersectArcWithSegment(const kx2dArc<T>& arc, const kx2dLine<T>& segment, Points2d<T>& points)
{
    const Wm5::Arc2<T> wmArc = ToWmArc2(arc);
    // The whole line, so that no rounding in its middle and extent cuts an end off.
    Wm5::Segment2<T> wmLine = ToWmSegment2(segment);
    // Center and Direction stay those of the segment. Only the reach grows, so hits beyond the
    // ends turn up too and are removed below.
    wmLine.Extent = std::numeric_limits<T>::max();
    Wm5::IntrSegment2Arc2<T> intersector(wmLine, wmArc);
    if (!intersector.Find())
        return false;
    // A list of its own keeps the filter away from points that the caller already had, and lets
    // the result depend on the new ones alone.
    Points2d<T> found;
    AddPoints(intersector, found);
    std::erase_if(found, [&](const kxTPoint2d<T>& point)
                  { return !IsPointOnSegment(point, segment) || !IsPointOnArc(point, arc); });
    points.insert(points.end(), found.begin(), found.end());
    return !found.empty();
}

template <class T>
bool IntersectSegmentWithBox(const kx2dLine<T>& segment, const kx2dBoundingBox<T>& box, Points2d<T>& points)
{
    // Without this check an empty box would be converted to a point in the origin, and a segment
    // through the origin could hit it.
    if (!box.IsInitialized())
        return false;
    const Wm5::Segment2<T> wmSegment = ToWmSegment2(segment);
    const Wm5::Box2<T> wmBox = ToWmBox2(box);
    // The false makes the box a mere outline, which is why a segment wholly inside it gives no
    // hit.
    Wm5::IntrSegment2Box2<T> intersector(wmSegment, wmBox, false);
    if (!intersector.Find())
        return false;
    AddPoints(intersector, points);
    return true;
}

template <class T>
bool IntersectSegmentWithCircle(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem2d<T>>& segment,
                                const geoDef::kxTCircle<T, geoDef::kxTAbstractCoordSystem2d<T>>& circle,
                                std::vector<mathdef::kxTVector2<T>>& points)
{
    const Wm5::Segment2<T> wmSegment(ToWmVector2(segment.GetCornerPoint(1)), ToWmVector2(segment.GetCornerPoint(2)));
    const Wm5::Circle2<T> wmCircle(ToWmVector2(circle.GetCoordSystem().GetOrigin()),
                                   circle.GetBaseGeometry().GetRadius());
    Wm5::IntrSegment2Circle2<T> intersector(wmSegment, wmCircle);
    const bool found = intersector.Find();
    // Cleared whether or not there is a hit, so that the list matches the result.
    points.clear();
    AddPoints(intersector, points);
    return found;
}

template <class T>
bool IntersectSegments(const kx2dLine<T>& segment1, const kx2dLine<T>& segment2, Points2d<T>& points)
{
    kxTPoint2d<T> point;
    // The infinite lines are compared first, because segments on one line need their own answer
    // even when they do not touch. Parallel lines count none and go on to the segment test, which
    // finds nothing.
    if (CountCommonPoints(segment1, segment2, point) > 1)
    {
        points.push_back(segment1.GetStartPoint());
        points.push_back(segment1.GetEndPoint());
        return false;
    }
    const Wm5::Segment2<T> wmSegment1 = ToWmSegment2(segment1);
    const Wm5::Segment2<T> wmSegment2 = ToWmSegment2(segment2);
    Wm5::IntrSegment2Segment2<T> intersector(wmSegment1, wmSegment2);
    if (!intersector.Find() || intersector.GetQuantity() != 1)
        return false;
    AddPoints(intersector, points);
    return true;
}

template <class T>
bool TestTriangleSegment(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c, const kxTPoint2d<T>& p,
                         const kxTPoint2d<T>& q, T tolerance)
{
    // One number that is infinite or not a number spoils the sum, so a single check covers all ten
    // coordinates. Coordinates whose squares overflow are refused as well.
    T squaredExtent = 0;
    for (const kxTPoint2d<T>& point : {a, b, c, p, q})
        squaredExtent += point.SquaredLength();
    if (!std::isfinite(squaredExtent))
        throw misc::kxException(0, L"A triangle or a segment is too far away, or not a number");
    // Even without a tolerance, rounding decides about what is shorter.
    const T rounding = std::numeric_limits<T>::epsilon() * std::sqrt(squaredExtent);
    // The tolerance is never less than what rounding can blur at this distance from the origin. A
    // negative one is raised to that too.
    tolerance = std::max(rounding, tolerance);
    const T least = tolerance * tolerance;
    // A segment this short is tested as the point p. It lies inside when it is on the same side of
    // all three edges, whichever way the corners run. For (0,0), (4,0), (0,4) and the point (1,1)
    // the three products share one sign; for (5,1) the second one differs.
    if ((q - p).SquaredLength() <= 2 * least)
    {
        const T side1 = CrossProduct(b - a, a - p);
        const T side2 = CrossProduct(c - b, b - p);
        const T side3 = CrossProduct(a - c, c - p);
        return (side1 < 0) == (side2 < 0) && (side2 < 0) == (side3 < 0);
    }

    // Wild Magic takes what is shorter than its own tolerance for nothing.
    const T scale = (std::is_same_v<T, float> ? T(1e-6) : T(1e-8)) / tolerance;
    // Scaling brings the tolerance to the length that Wild Magic still tells from nothing: for
    // double and 0.001 the factor is 1e-5, and 0.001 becomes 1e-8. All points are scaled alike, so
    // the answer does not change. The division cannot meet a zero tolerance, since then all points
    // are in the origin and the branch above has returned.
    const auto scaled = [scale](const kxTPoint2d<T>& point) { return ToWmVector2(point * scale); };
    const Wm5::Segment2<T> segment(scaled(p), scaled(q));
    // In a triangle that is hardly wider than rounding it finds contradictions, and ends the process.
    const T leastArea = std::max(least, 100 * rounding * std::max((b - a).Length(), (c - b).Length()));
    // Both products are twice the triangle's area, but they are rounded differently, so each must
    // pass. Twice the area is a side times the height on it, so the limit asks for a height of
    // about 100 roundings.
    if (std::abs(CrossProduct(b - a, c - b)) >= leastArea && std::abs(CrossProduct(c - b, a - c)) >= leastArea)
    {
        const Wm5::Triangle2<T> triangle(scaled(a), scaled(b), scaled(c));
        // It also ends the process when all corners lie on the segment's line. Then the ways along that line decide.
        T first = std::numeric_limits<T>::max(), last = -first, furthest = 0;
        for (const Wm5::Vector2<T>& corner : triangle.V)
        {
            const Wm5::Vector2<T> offset = corner - segment.Center;
            first = std::min(first, segment.Direction.Dot(offset));
            last = std::max(last, segment.Direction.Dot(offset));
            furthest = std::max(furthest, std::abs(segment.Direction.DotPerp(offset)));
        }
        // The segment covers the ways from -Extent to Extent, the triangle those from first to
        // last, and they touch if these ranges overlap. With an extent of 5, corners from 3 to 9
        // touch and corners from 6 to 9 do not.
        if (furthest <= T(1.01) * Wm5::Math<T>::ZERO_TOLERANCE)
            return first <= segment.Extent && last >= -segment.Extent;
        return Wm5::IntrSegment2Triangle2<T>(segment, triangle).Test();
    }
    // A triangle without usable area is no more than its edges, so each is tested as a segment.
    const std::array<std::pair<kxTPoint2d<T>, kxTPoint2d<T>>, 3> edges{{{a, b}, {b, c}, {c, a}}};
    return std::any_of(edges.begin(), edges.end(),
                       [&](const auto& edge)
                       {
                           // Such an edge is too short to have a direction that Wild Magic could
                           // use.
                           if ((edge.second - edge.first).SquaredLength() <= least)
                               return false;
                           const Wm5::Segment2<T> side(scaled(edge.first), scaled(edge.second));
                           return Wm5::IntrSegment2Segment2<T>(segment, side).Test();
                       });
}

// No point between the ends is further from either than the segment is long. On a segment from 0
// to 10, the point 12 is 12 away from the start and fails. The ends themselves count as on it.
template <class T>
bool IsPointOnSegment(const kxTPoint2d<T>& point, const kx2dLine<T>& segment)
{
    const T length = segment.GetLength();
    return (point - segment.GetStartPoint()).Length() <= length && (point - segment.GetEndPoint()).Length() <= length;
}

template <class T>
bool IsPointOnArc(const kxTPoint2d<T>& point, const kx2dArc<T>& arc)
{
    constexpr T tolerance = T(1e-6); // in degrees
    const T sweep = arc.GetSweepAngle();
    // The angle from the arc's start to the point, measured in the arc's own direction. Starting
    // at 350 with a sweep of 30, a point at 10 gives -340, and a full turn more makes it 20, which
    // is within 30. Only one turn is added, so the two angles must be less than a turn apart.
    T travelled = GetPolarAngleDeg2d(point - arc.GetCenter()) - arc.GetStartAngle();
    if (sweep < 0)
        travelled = -travelled;
    if (travelled < 0)
        travelled += 360;
    // A point a hair before the start has travelled almost 360, so the tolerance at the start
    // needs this second test.
    return travelled <= std::abs(sweep) + tolerance || travelled >= 360 - tolerance;
}

// The templates are defined only in this source, so other sources can link only to what is
// instantiated here. A new function needs its line in this list.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool IntersectArcs(const kx2dArc<T>&, const kx2dArc<T>&, Points2d<T>&, misc::kxAutoPointer<kx2dArc<T>>&); \
    template bool IntersectLines(const kx2dLine<T>&, const kx2dLine<T>&, Points2d<T>&);                                \
    template bool IntersectArcWithSegment(const kx2dArc<T>&, const kx2dLine<T>&, Points2d<T>&);                        \
    template bool IntersectSegmentWithBox(const kx2dLine<T>&, const kx2dBoundingBox<T>&, Points2d<T>&);                \
    template bool IntersectSegmentWithCircle(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem2d<T>>&,        \
                                             const geoDef::kxTCircle<T, geoDef::kxTAbstractCoordSystem2d<T>>&,         \
                                             std::vector<mathdef::kxTVector2<T>>&);                                    \
    template bool IntersectSegments(const kx2dLine<T>&, const kx2dLine<T>&, Points2d<T>&);                             \
    template bool TestTriangleSegment(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,                \
                                      const kxTPoint2d<T>&, const kxTPoint2d<T>&, T);                                  \
    template bool IsPointOnSegment(const kxTPoint2d<T>&, const kx2dLine<T>&);                                          \
    template bool IsPointOnArc(const kxTPoint2d<T>&, const kx2dArc<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace WMAdapter
