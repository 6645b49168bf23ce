/*
 * Finds least squared distances between segments, polylines and arcs by breaking polylines into
 * segments and comparing a few candidate points for each pair. FindInside offers the candidate
 * between the interiors of two segments, FindClosestPair adds their four ends, and ForEachSegment
 * feeds the polyline overloads. A search starts at noDistance and shrinks as nearer candidates
 * come in. Where closest points are handed out, the first lies on the first argument and the
 * second on the second.
 */
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/intersect/kxIsIntersect.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using Distance = kxMinSquaredDistance;

// A candidate result: two points and the square of their distance. A default one stands for
// "nothing found", because its distance is noDistance.
template <class Point>
struct ClosestPair
{
    decltype(Point::x) squaredDistance = GeometryConstants<decltype(Point::x)>::noDistance;
    Point onFirst;
    Point onSecond;

    void Take(const ClosestPair& other)
    {
        // The strict comparison keeps the earlier pair on a tie, so a crossing found with distance
        // 0 is not replaced by a touching end. A distance that is NaN is not taken over either.
        if (other.squaredDistance < squaredDistance)
            *this = other;
    }
};

/// Where two segments come closest in their interior. Nothing when that is at an end of one of them.
template <class T>
ClosestPair<kxTPoint2d<T>> FindInside(const kx2dLine<T>& a, const kx2dLine<T>& b)
{
    T t;
    if (!kxIsIntersect::IsIntersect(a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint(), t))
        return {};
    // The parameter runs along the first segment. Clamping keeps a value that rounding pushed
    // slightly past 0 or 1 from giving a point off the segment.
    const kxTPoint2d<T> common = kxGeometryEvaluator::GetPointFromParameter(a, std::clamp<T>(t, 0, 1));
    return {0, common, common};
}
template <class T>
ClosestPair<kxTPoint3d<T>> FindInside(const kx3dLine<T>& a, const kx3dLine<T>& b)
{
    // Solves s * u - t * v = gap for the feet of the common perpendicular. Crossing with v removes
    // t, crossing with u removes s, and the dot product with the normal leaves both parameters
    // multiplied by the squared length of the normal. With u = (2, 0, 0), v = (0, 2, 0) and gap =
    // (1, -1, 3), that squared length is 16 and both products are 8, so both parameters are 0.5
    // and the squared distance is 9.
    const kxTPoint3d<T> u = a.GetEndPoint() - a.GetStartPoint();
    const kxTPoint3d<T> v = b.GetEndPoint() - b.GetStartPoint();
    const kxTPoint3d<T> gap = b.GetStartPoint() - a.GetStartPoint();
    const kxTPoint3d<T> normal = CrossProduct(u, v);
    const T squaredSine = normal.SquaredLength();
    const T s = DotProduct(CrossProduct(gap, v), normal);
    const T t = DotProduct(CrossProduct(gap, u), normal);
    // Comparing with squaredSine instead of 1 puts off the division until it is known not to be by
    // 0. Parallel segments and those without length give a zero normal and leave here, as does NaN
    // thanks to the negated form. The ends then decide.
    if (!(squaredSine > 0 && s >= 0 && s <= squaredSine && t >= 0 && t <= squaredSine))
        return {};
    // Between nearly parallel segments the two parameters don't fit each other well, a foot does.
    ClosestPair<kxTPoint3d<T>> pair;
    pair.onFirst = a.GetStartPoint() + (s / squaredSine) * u;
    T foot;
    pair.squaredDistance =
        Distance::CalculatePointToSegment(pair.onFirst, b.GetStartPoint(), b.GetEndPoint(), foot, pair.onSecond);
    return pair;
}

// Two segments come closest either inside both or at an end of one of them, so one interior
// candidate and four ends are enough.
template <class Line>
ClosestPair<PointOf<Line>> FindClosestPair(const Line& a, const Line& b)
{
    using Pair = ClosestPair<PointOf<Line>>;
    Pair best = FindInside(a, b);
    const auto measureEnd = [](const PointOf<Line>& end, const Line& line)
    {
        Pair pair;
        pair.onFirst = end;
        pair.squaredDistance = Distance::CalculateToGeometry(end, line, pair.onSecond);
        return pair;
    };
    // For the ends of b the measured pair has its first point on b. Exchanging restores the order
    // that callers rely on, with onFirst on a.
    const auto exchange = [](const Pair& pair) { return Pair{pair.squaredDistance, pair.onSecond, pair.onFirst}; };
    best.Take(measureEnd(a.GetStartPoint(), b));
    best.Take(measureEnd(a.GetEndPoint(), b));
    best.Take(exchange(measureEnd(b.GetStartPoint(), a)));
    best.Take(exchange(measureEnd(b.GetEndPoint(), a)));
    return best;
}

/// Calls the function with every segment. A single point is a segment without length.
template <class PolyLine, class Function>
void ForEachSegment(const PolyLine& polyLine, const Function& function)
{
    using Line = typename SpaceOf<PolyLine>::Line;
    // An empty polyline leads to no call, n points to n - 1 calls. The last point is not joined to
    // the first here, so a closing edge counts only if the points contain it.
    const auto& points = polyLine.GetPoints();
    if (points.size() == 1)
        function(Line(points[0], points[0]));
    for (std::size_t i = 1; i < points.size(); ++i)
        function(Line(points[i - 1], points[i]));
}

// Guards the overloads that would otherwise run through no segment and return noDistance as if it
// were a result.
template <class PolyLine>
void CheckHasPoints(const PolyLine& polyLine)
{
    if (polyLine.GetPoints().empty())
        throw misc::kxException(0, L"cadcam::kxMinSquaredDistance::CalculateToGeometry: Impossible to calculate "
                                   L"distance to epmty polyline");
}

} // namespace

template <IsLine Line>
ScalarOf<Line> kxMinSquaredDistance::CalculateToGeometry(const Line& line1, const Line& line2, PointOf<Line>& closest1,
                                                         PointOf<Line>& closest2)
{
    const auto pair = FindClosestPair(line1, line2);
    closest1 = pair.onFirst;
    closest2 = pair.onSecond;
    return pair.squaredDistance;
}

template <IsLine Line, IsPolyLine PolyLine>
ScalarOf<Line> kxMinSquaredDistance::CalculateToGeometry(const Line& line, const PolyLine& polyLine)
{
    CheckHasPoints(polyLine);
    auto best = GeometryConstants<ScalarOf<Line>>::noDistance;
    ForEachSegment(polyLine, [&](const Line& segment) { best = std::min(best, CalculateToGeometry(line, segment)); });
    return best;
}

template <IsPolyLine PolyLine>
ScalarOf<PolyLine> kxMinSquaredDistance::CalculateToGeometry(const PolyLine& polyLine1, const PolyLine& polyLine2,
                                                             PointOf<PolyLine>& closest1, PointOf<PolyLine>& closest2)
{
    using Line = typename SpaceOf<PolyLine>::Line;
    // Only plane polylines throw when one is empty. In space the loops find nothing, noDistance is
    // returned and both closest points keep the values the caller gave them.
    const bool isEmpty = polyLine1.GetPoints().empty() || polyLine2.GetPoints().empty();
    if (isEmpty && std::is_same_v<Line, kx2dLine<ScalarOf<PolyLine>>>)
        throw misc::kxException(0, L"cadcam::kxMinSquaredDistance::CalculateToGeometry: Distance from empty object is "
                                   L"undefined and impossible to calculate.");
    ClosestPair<PointOf<PolyLine>> best;
    // Measures every segment of the first polyline against every segment of the second, so the
    // cost grows with the product of their sizes.
    const auto measure = [&](const Line& segment1)
    { ForEachSegment(polyLine2, [&](const Line& segment2) { best.Take(FindClosestPair(segment1, segment2)); }); };
    ForEachSegment(polyLine1, measure);
    if (!isEmpty)
    {
        closest1 = best.onFirst;
        closest2 = best.onSecond;
    }
    return best.squaredDistance;
}

template <class T>
T kxMinSquaredDistance::CalculateToGeometry(const kx2dLine<T>& line, const kx2dArc<T>& arc)
{
    // The candidates below miss a crossing, where the distance is 0 although no end or foot need
    // lie on the other shape.
    if (kxIsIntersect::IsIntersect<T>(line, arc))
        return 0;
    // Besides the ends only the point of the line that is nearest to the centre can be the closest.
    const T t = kxGeometryEvaluator::GetProjectionPointParameter(line, arc.GetCenter());
    // A foot beyond the line is clamped to its nearer end, which merely repeats a candidate. For
    // the line from (-5, 3) to (5, 3) and the upper half of the unit circle the foot is (0, 3),
    // and its squared distance 4 beats the 9 from the ends of the arc.
    const kxTPoint2d<T> foot = kxGeometryEvaluator::GetPointFromParameter(line, std::clamp<T>(t, 0, 1));
    return std::min({CalculateToGeometry(line.GetStartPoint(), arc), CalculateToGeometry(line.GetEndPoint(), arc),
                     CalculateToGeometry(arc.GetStartPoint(), line), CalculateToGeometry(arc.GetEndPoint(), line),
                     CalculateToGeometry(foot, arc)});
}

// Takes the arc first but hands each segment on as the first argument, since the overload for a
// single line expects that order.
template <class T>
T kxMinSquaredDistance::CalculateToGeometry(const kx2dArc<T>& arc, const kx2dPolyLine<T>& polyLine)
{
    CheckHasPoints(polyLine);
    auto best = GeometryConstants<T>::noDistance;
    ForEachSegment(polyLine,
                   [&](const kx2dLine<T>& segment) { best = std::min(best, CalculateToGeometry(segment, arc)); });
    return best;
}

// The template bodies are in a source file, so other sources can link only to the combinations
// instantiated here. A new scalar or shape type needs its own entry.
#define KX_INSTANTIATE_SPACE(Line, PolyLine, T)                                                                        \
    template T kxMinSquaredDistance::CalculateToGeometry(const Line&, const Line&, PointOf<Line>&, PointOf<Line>&);    \
    template T kxMinSquaredDistance::CalculateToGeometry(const Line&, const PolyLine&);                                \
    template T kxMinSquaredDistance::CalculateToGeometry(const PolyLine&, const PolyLine&, PointOf<Line>&,             \
                                                         PointOf<Line>&);
#define KX_INSTANTIATE(T)                                                                                              \
    KX_INSTANTIATE_SPACE(kx2dLine<T>, kx2dPolyLine<T>, T)                                                              \
    KX_INSTANTIATE_SPACE(kx3dLine<T>, kx3dPolyLine<T>, T)                                                              \
    template T kxMinSquaredDistance::CalculateToGeometry(const kx2dLine<T>&, const kx2dArc<T>&);                       \
    template T kxMinSquaredDistance::CalculateToGeometry(const kx2dArc<T>&, const kx2dPolyLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
