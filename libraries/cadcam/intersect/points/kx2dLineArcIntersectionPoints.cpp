/*
 * Computes where two segments, a segment and an arc, or two arcs meet, with parameters on both.
 * Segments are decided by CheckSegments, and the rest is about placing the point well when they
 * are nearly parallel. Pairs with an arc first rule out distant boxes, then treat geometries
 * without length as points, and only then solve the equations of line and circle or of two
 * circles. Solutions outside either geometry are dropped. At last the end points are tested by
 * distance, because rounding can push a contact there just past the end. The tolerances for arcs
 * grow with the size of the coordinates, measured as one scale for both geometries.
 */
#include "cadcam/intersect/points/IntersectionPoints.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/intersect/segments/LineCircle.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace cadcam::kxIsIntersect
{

namespace
{

template <class T>
constexpr T relativeTolerance = GeometryConstants<T>::relativeTolerance;

// Both ends count, but without tolerance: a parameter of -1e-9 is off the geometry. For arcs
// AppendTouchingEnds brings such contacts back.
template <class T>
bool IsOnGeometry(T parameter)
{
    return 0 <= parameter && parameter <= 1;
}

template <class T, class G1, class G2>
T GetCommonScale(const G1& g1, const G2& g2)
{
    return std::max(kxScaleCalculator<T>::GetScale(g1), kxScaleCalculator<T>::GetScale(g2));
}

/// Whether the boxes are too far apart for a contact within any tolerance.
template <class T, class G1, class G2>
bool AreApart(const G1& g1, const G2& g2, T scale)
{
    // The margin doesn't shrink below the relative tolerance when the scale is less than 1.
    return !g1.GetBoundingBox().Overlaps(g2.GetBoundingBox(), relativeTolerance<T> * std::max(T(1), scale));
}

// Two lines.

/// Segments on one line meet in every end that lies on both.
template <class T>
IntersectionPoints<T> GetOverlapEnds(const kx2dLine<T>& a, const kx2dLine<T>& b)
{
    // Every point projects onto a line without length.
    if (a.GetStartPoint() == a.GetEndPoint())
        return {{0, kxGeometryEvaluator::GetProjectionPointParameter(b, a.GetStartPoint()), a.GetStartPoint()}};
    // Neither of the two branches tests the contact. They rely on the caller, who gets here only
    // after CheckSegments has found one.
    if (b.GetStartPoint() == b.GetEndPoint())
        return {{kxGeometryEvaluator::GetProjectionPointParameter(a, b.GetStartPoint()), 0, b.GetStartPoint()}};

    IntersectionPoints<T> result;
    // For a from 0 to 4 and b from 2 to 6 on one axis, the end at 4 has the parameters 1 and 0.5,
    // the one at 2 has 0.5 and 0, and both are kept; 0 and 6 lie on one segment only. If a ended
    // where b starts, that point would be listed twice, once as an end of each.
    for (const kxTPoint2d<T>& end : {a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint()})
    {
        const T onA = kxGeometryEvaluator::GetProjectionPointParameter(a, end);
        const T onB = kxGeometryEvaluator::GetProjectionPointParameter(b, end);
        if (IsOnGeometry(onA) && IsOnGeometry(onB))
            result.push_back({onA, onB, end});
    }
    return result;
}

template <class T>
kxTPoint2d<T> GetPointAt(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, T parameter)
{
    return start + parameter * (end - start);
}

/// For segments so nearly on one line that each places their meeting point elsewhere: looks again at
/// the pieces around the first findings. The point lies on the first segment.
template <class T>
IntersectionPoint<T> RefineSegmentsIntersection(const kx2dLine<T>& a, const kx2dLine<T>& b, T onA, T onB)
{
    constexpr T window = T(0.01);
    const T lengthA = a.GetLength();
    const T lengthB = b.GetLength();
    const kxTPoint2d<T> gap =
        GetPointAt(b.GetStartPoint(), b.GetEndPoint(), onB) - GetPointAt(a.GetStartPoint(), a.GetEndPoint(), onA);
    // A segment stays whole unless the other is at most a hundredth of its length. With lengths
    // 1000 for a and 5 for b, 5 > 10 fails, so a is cut down to the part around its finding, while
    // b stays whole.
    bool keepA = lengthB > window * lengthA;
    bool keepB = lengthA > window * lengthB;
    // Segments of comparable length are both cut when their two findings lie too far apart. With a
    // small gap both stay whole.
    if (keepA && keepB && gap.SquaredLength() > relativeTolerance<T>)
        keepA = keepB = false;

    const auto getPiece = [](const kx2dLine<T>& line, T parameter, bool isWhole)
    {
        if (isWhole)
            return line;
        // The piece reaches a hundredth of the length to both sides and is cut off at the ends:
        // around 0.995 it runs from 0.985 to 1.
        return kx2dLine<T>(GetPointAt(line.GetStartPoint(), line.GetEndPoint(), std::max(T(0), parameter - window)),
                           GetPointAt(line.GetStartPoint(), line.GetEndPoint(), std::min(parameter + window, T(1))));
    };
    const kx2dLine<T> pieceA = getPiece(a, onA, keepA);
    const kx2dLine<T> pieceB = getPiece(b, onB, keepB);
    // The parameter found here belongs to the piece, not to the whole segment. That is why the
    // point is projected onto both originals afterwards.
    const kxTPoint2d<T> point =
        GetPointAt(pieceA.GetStartPoint(), pieceA.GetEndPoint(),
                   GetSegmentsIntersectionParameter(pieceA.GetStartPoint(), pieceA.GetEndPoint(),
                                                    pieceB.GetStartPoint(), pieceB.GetEndPoint()));
    return {kxGeometryEvaluator::GetProjectionPointParameter(a, point),
            kxGeometryEvaluator::GetProjectionPointParameter(b, point), point};
}

/// A geometry without length is a point. Nothing where both have one.
template <class T, class G1, class G2>
std::optional<IntersectionPoints<T>> GetIntersectionWithPoint(const G1& g1, const G2& g2, T scale)
{
    const bool isPoint1 = std::abs(g1.GetLength()) <= relativeTolerance<T>;
    const bool isPoint2 = std::abs(g2.GetLength()) <= relativeTolerance<T>;
    const kxTPoint2d<T>& start1 = g1.GetStartPoint();
    const kxTPoint2d<T>& start2 = g2.GetStartPoint();
    // At least the coincidence distance, and more where large coordinates round more coarsely.
    const T squaredTolerance =
        std::max(GeometryConstants<T>::squaredCoincidence, GetRounding(scale) * GetRounding(scale));
    const auto isOn = [&](const kxTPoint2d<T>& point, const auto& geometry, T& parameter)
    {
        kxTPoint2d<T> closest;
        return kxMinSquaredDistance::CalculateToGeometry(point, geometry, parameter, closest) < squaredTolerance;
    };
    T parameter = 0;
    // No value means that both have a length and the caller must go on with the curves. An empty
    // list is different: a point was involved and it misses the other geometry, so the search is
    // over.
    if (!isPoint1 && !isPoint2)
        return std::nullopt;
    if (isPoint1 && isPoint2)
        return DoPointsCoincide(start1, start2) ? IntersectionPoints<T>{{0, 0, start1}} : IntersectionPoints<T>();
    if (isPoint1)
        return isOn(start1, g2, parameter) ? IntersectionPoints<T>{{0, parameter, start1}} : IntersectionPoints<T>();
    return isOn(start2, g1, parameter) ? IntersectionPoints<T>{{parameter, 0, start2}} : IntersectionPoints<T>();
}

// Contacts that the equations of the curves miss by rounding.

/// Spares most points the angles that the distance to an arc takes.
template <class T>
bool IsNearCircle(const kxTPoint2d<T>& point, const kx2dArc<T>& arc, T tolerance)
{
    // A point within the tolerance of the arc is also within it of the full circle, so this quick
    // test loses no contact. It can pass points beyond the arc's ends, which the exact distance
    // then rejects.
    return std::abs((point - arc.GetCenter()).Length() - arc.GetRadius()) <= tolerance;
}
// Lets IsTouching treat lines and arcs alike; for a line the distance itself is cheap enough.
template <class T>
bool IsNearCircle(const kxTPoint2d<T>&, const kx2dLine<T>&, T)
{
    return true;
}

/// Whether a point lies on a geometry within the tolerance, or is one of its end points.
template <class T, class G>
bool IsTouching(const kxTPoint2d<T>& point, const G& geometry, T tolerance, T& parameter)
{
    // End points are tried first, and the distance is needed only when that fails. The parameter
    // may be used only when the result is true.
    kxTPoint2d<T> closest;
    return kxGeometryEvaluator::GetParameterFromEndPoint(geometry, point, parameter) ||
           (IsNearCircle(point, geometry, tolerance) &&
            kxMinSquaredDistance::CalculateToGeometry(point, geometry, parameter, closest) <= tolerance * tolerance);
}

/// Adds the ends that lie on the other geometry and aren't known yet.
template <class T, class G1, class G2>
void AppendTouchingEnds(const G1& g1, const G2& g2, T tolerance, IntersectionPoints<T>& points)
{
    const auto append = [&](const IntersectionPoint<T>& touch)
    {
        // The reach is a hundred times the tolerance, since a computed point can lie further off
        // the end it stands for than a touch may. With a tolerance of 0.001 an end 0.05 away from
        // a known point is left out, and one 0.2 away is added. Touches added earlier in the same
        // call count as known, so an end common to both geometries comes once.
        const bool isKnown = std::any_of(points.begin(), points.end(),
                                         [&](const IntersectionPoint<T>& point)
                                         { return (point.point - touch.point).Length() <= 100 * tolerance; });
        if (!isKnown)
            points.push_back(touch);
    };
    T parameter;
    for (const T end : {T(0), T(1)})
    {
        const kxTPoint2d<T>& end1 = end == 0 ? g1.GetStartPoint() : g1.GetEndPoint();
        if (IsTouching(end1, g2, tolerance, parameter))
            append({end, parameter, end1});
        const kxTPoint2d<T>& end2 = end == 0 ? g2.GetStartPoint() : g2.GetEndPoint();
        if (IsTouching(end2, g1, tolerance, parameter))
            append({parameter, end, end2});
    }
}

// A line and an arc.

/// The point where the line comes closest to the centre, when it lies on both.
template <class T>
std::optional<IntersectionPoint<T>> GetTangentPoint(const kx2dLine<T>& line, const kx2dArc<T>& arc, T tolerance)
{
    // The parameters start as placeholders and are filled by the two checks. Both are needed: the
    // foot of the perpendicular may lie beyond the segment's ends, or on a part of the circle that
    // the arc doesn't cover.
    IntersectionPoint<T> touch{0, 0, kxGeometryEvaluator::GetProjectionPoint(line, arc.GetCenter())};
    if (IsTouching(touch.point, line, tolerance, touch.firstParam) &&
        IsTouching(touch.point, arc, tolerance, touch.secondParam))
        return touch;
    return {};
}

// Two arcs.

/// Any fixed order, so that both orders of the arguments compute the same numbers.
template <class T>
bool ArcLess(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    // Compares exactly, going on to the next value only on a tie. Arcs equal in all five values
    // are not less than one another, and then their order makes no difference.
    if (a.GetCenter().y != b.GetCenter().y)
        return a.GetCenter().y < b.GetCenter().y;
    if (a.GetCenter().x != b.GetCenter().x)
        return a.GetCenter().x < b.GetCenter().x;
    if (a.GetRadius() != b.GetRadius())
        return a.GetRadius() < b.GetRadius();
    if (a.GetStartAngle() != b.GetStartAngle())
        return a.GetStartAngle() < b.GetStartAngle();
    return a.GetSweepAngle() < b.GetSweepAngle();
}

template <class T>
IntersectionPoints<T> GetOrderedIntersectionPoints(const kx2dArc<T>& p, const kx2dArc<T>& q, T scale)
{
    const T rp = p.GetRadius();
    const T rq = q.GetRadius();
    const T tolerance = relativeTolerance<T> * scale;
    const kxTPoint2d<T> between = q.GetCenter() - p.GetCenter();
    const T distance = between.Length();
    const bool areApart = distance > rp + rq + tolerance;
    const bool isOneInside = std::abs(rp - rq) - tolerance > distance;
    // Circles too far apart or one within the other can't meet. Nearly equal centres are given up
    // as well, which covers arcs of one circle and keeps the distance from being a divisor near
    // zero below. Nothing is tested for touching ends in these cases.
    if (areApart || isOneInside || distance <= tolerance)
        return {};

    // The chord that the circles share, seen from the smaller one. Of the three squares those are subtracted
    // first that may be nearly equal.
    const T smaller = std::min(rp, rq), larger = std::max(rp, rq);
    // Measured from the smaller circle's centre towards the larger one's. Radii 5 and 3 at
    // distance 4 take the second form: (-1 * 9 + 9) / 8 = 0, so the chord runs through the smaller
    // centre and its half is 3. Radii 5 and 4 at distance 2 take the first: (4 - 1 * 9) / 4 =
    // -1.25, a chord on the side away from the larger centre.
    const T toChord = distance < larger / 2
                          ? (distance * distance - (larger - smaller) * (larger + smaller)) / (2 * distance)
                          : ((distance - larger) * (distance + larger) + smaller * smaller) / (2 * distance);
    const T squaredHalf = (smaller - toChord) * (smaller + toChord);
    // A square at or below the touch limit counts as one point of contact and never reaches the
    // root.
    const T half = squaredHalf <= GetTouch(smaller, GetRounding(scale)) ? T(0) : std::sqrt(squaredHalf);
    const kxTPoint2d<T> along = between / distance;
    // The direction runs from p to q, so it is followed backwards when q is the smaller circle.
    // Equal radii count p as the smaller.
    const kxTPoint2d<T> middle = rp <= rq ? p.GetCenter() + toChord * along : q.GetCenter() - toChord * along;
    const kxTPoint2d<T> across(-along.y, along.x);

    IntersectionPoints<T> result;
    // When half is 0 both points are the same, and a touch is listed twice.
    for (const kxTPoint2d<T>& point : {middle + half * across, middle - half * across})
    {
        const T onP = kxGeometryEvaluator::GetProjectionPointParameter(p, point);
        const T onQ = kxGeometryEvaluator::GetProjectionPointParameter(q, point);
        if (IsOnGeometry(onP) && IsOnGeometry(onQ))
            result.push_back({onP, onQ, point});
    }
    AppendTouchingEnds(p, q, GetRounding(scale), result);
    return result;
}

} // namespace

template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>& a, const kx2dLine<T>& b)
{
    const kxTPoint2d<T>& a0 = a.GetStartPoint();
    const kxTPoint2d<T>& a1 = a.GetEndPoint();
    const kxTPoint2d<T>& b0 = b.GetStartPoint();
    const kxTPoint2d<T>& b1 = b.GetEndPoint();
    if (!CheckSegments(a0, a1, b0, b1))
        return {};
    // With a contact already certain, a zero product means that the segments share a line or that
    // one has no length. Both have no single crossing to solve for.
    if (CrossProduct(a1 - a0, b1 - b0) == 0)
        return GetOverlapEnds(a, b);

    const T onA = GetSegmentsIntersectionParameter(a0, a1, b0, b1);
    const T onB = GetSegmentsIntersectionParameter(b0, b1, a0, a1);
    const kxTPoint2d<T> pointOfA = GetPointAt(a0, a1, onA);
    const kxTPoint2d<T> pointOfB = GetPointAt(b0, b1, onB);
    // The crossing is computed once along each segment. If the two places agree, the one on a is
    // taken.
    if (DoPointsCoincide(pointOfA, pointOfB))
        return {{onA, onB, pointOfA}};
    const bool isOnB = kxGeometryEvaluator::IsPointOnGeometry(b, pointOfA, relativeTolerance<T>);
    const bool isOnA = kxGeometryEvaluator::IsPointOnGeometry(a, pointOfB, relativeTolerance<T>);
    // If both places lie on the other segment or neither does, nothing speaks for one of them and
    // the pieces around them are searched again. Otherwise the place that lies on both segments
    // wins, while the two parameters stay as first computed.
    if (isOnA == isOnB)
        return {RefineSegmentsIntersection(a, b, onA, onB)};
    return {{onA, onB, isOnB ? pointOfA : pointOfB}};
}

template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>& line, const kx2dArc<T>& arc)
{
    const T scale = GetCommonScale<T>(line, arc);
    if (AreApart(line, arc, scale))
        return {};
    // This tests whether there is an answer, not whether it holds points; an empty list ends the
    // search too.
    if (const auto points = GetIntersectionWithPoint(line, arc, scale))
        return *points;

    const LineCircle<T> meeting(line, arc);
    const T rounding = GetRounding(scale);
    // A positive square below the touch limit would give two roots of little worth close together,
    // so such a line is left to GetTangentPoint. So is a negative one, where the line just misses
    // the circle. Exactly 0 still uses the roots.
    const bool isCrossing =
        meeting.squaredHalfChord == 0 || meeting.squaredHalfChord >= GetTouch(arc.GetRadius(), rounding);

    IntersectionPoints<T> result;
    if (isCrossing)
        for (const T onLine : meeting.GetRoots())
        {
            if (!IsOnGeometry(onLine))
                continue;
            const kxTPoint2d<T> point = kxGeometryEvaluator::GetPointFromParameter(line, onLine);
            const T onArc = kxGeometryEvaluator::GetProjectionPointParameter(arc, point);
            if (IsOnGeometry(onArc))
                result.push_back({onLine, onArc, point});
        }
    // This must come before the ends are added, or a touching end would fill the list and keep the
    // tangent point from being looked for. It also runs when the roots fell outside the segment or
    // the arc.
    if (result.empty())
        if (const auto touch = GetTangentPoint(line, arc, rounding))
            result.push_back(*touch);
    AppendTouchingEnds(line, arc, rounding, result);
    return result;
}

template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    const T scale = GetCommonScale<T>(a, b);
    if (AreApart(a, b, scale))
        return {};
    if (const auto points = GetIntersectionWithPoint(a, b, scale))
        return *points;
    // The arc that isn't less goes first, so both orders of the arguments give the same points in
    // the same sequence. The parameters are swapped back below to match the caller's order.
    const bool isExchanged = ArcLess(a, b);
    IntersectionPoints<T> result =
        isExchanged ? GetOrderedIntersectionPoints(b, a, scale) : GetOrderedIntersectionPoints(a, b, scale);
    if (isExchanged)
        for (IntersectionPoint<T>& point : result)
            std::swap(point.firstParam, point.secondParam);
    return result;
}

// The general GetIntersectionPoints for geometries of unknown kind ends in these three overloads,
// so they must exist for the same number types.
#define KX_INSTANTIATE(T)                                                                                              \
    template IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>&, const kx2dLine<T>&);                      \
    template IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>&, const kx2dArc<T>&);                       \
    template IntersectionPoints<T> GetIntersectionPoints(const kx2dArc<T>&, const kx2dArc<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
