/*
 * Converts between a parameter in [0, 1] and a point on a line, arc, polyline, contour or geometry
 * of unnamed kind. GetPoint leads from parameter to point, FindParameter from point to parameter
 * if the point lies on the geometry, and Project gives a parameter without asking that. Polylines
 * and contours walk their parts, turn the parameter of the whole into that of one part, or the
 * reverse, and leave the part itself to the code for its kind. A general geometry is resolved with
 * VisitKind and goes on to the overload of its kind. Failures leave through Refuse.
 */
#include "cadcam/measure/kxGeometryEvaluator.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/measure/ForEachKind.h"
#include "cadcam/measure/kxArcFrame.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace cadcam
{

namespace
{

using Evaluator = kxGeometryEvaluator;

template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

constexpr const wchar_t* zeroLength = L"Impossible to evaluate zero-length geometry.";
constexpr const wchar_t* outsideRange = L"Param should be within [0, 1] range";
constexpr const wchar_t* notOnGeometry = L"Point is not on the given geometry.";

[[noreturn]] void Refuse(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxGeometryEvaluator::") + operation + L": " + text);
}

/// The operations that the refusals of chains name.
struct ChainOperations
{
    const wchar_t* point;
    const wchar_t* pointFromStart;
    const wchar_t* pointFromEnd;
    const wchar_t* lengthToPoint;
};

template <class Chain>
constexpr ChainOperations operations =
    IsPolyLine<Chain>
        ? ChainOperations{L"GetPolyPointFromParameterTemplate", L"GetPolyPointFromParameterFromStartOrEndTemplate",
                          L"GetPolyPointFromParameterFromStartOrEndTemplate",
                          L"GetPolyLengthFromStartOrEndToPointTemplate"}
        : ChainOperations{L"GetContPointFromParameterTemplate", L"GetContPointFromParameterFromStartTemplate",
                          L"GetContPointFromParameterFromEndTemplate", L"GetContourLengthFromStartToPointTemplate"};

/// False for NaN.
template <class T>
bool IsInRange(T t)
{
    // Both ends are widened by the tolerance, so that in double a parameter of -5e-13 still
    // passes.
    return t + tolerance<T> >= 0 && t <= 1 + tolerance<T>;
}

/// Takes the segments or elements of a chain from its start, or from its end, until the function
/// returns true.
template <IsPolyLine PolyLine, class Function>
bool WalkParts(const PolyLine& polyLine, bool fromStart, const Function& function)
{
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        // From the end of 4 points, i = 1, 2, 3 gives end = 3, 2, 1. The segments come in reverse
        // order, but each still runs from its lower index to its higher one, so a parameter on it
        // counts the same way in both walks. Fewer than two points give no segment and the result
        // false.
        const std::size_t end = fromStart ? i : points.size() - i;
        if (function(typename SpaceOf<PolyLine>::Line(points[end - 1], points[end])))
            return true;
    }
    return false;
}
template <IsContour Contour, class Function>
bool WalkParts(const Contour& contour, bool fromStart, const Function& function)
{
    const auto& elements = contour.GetElements();
    const auto visit = [&](const auto& element) { return function(*element); };
    return fromStart ? std::any_of(elements.begin(), elements.end(), visit)
                     : std::any_of(elements.rbegin(), elements.rend(), visit);
}

// Points at a parameter.

/// The radius vector turned by a share of the arc's sweep.
template <class T>
kxTPoint2d<T> Turn(const kx2dArc<T>& arc, const kxTPoint2d<T>& vector, T share)
{
    // A negative share turns back against the sweep: -0.25 of 180 degrees turns by -45.
    const double angle = arc.GetSweepAngle() * share * measures::radiansPerDegree<T>;
    const T cosine = static_cast<T>(mathdef::FastCos(angle));
    const T sine = static_cast<T>(mathdef::FastSin(angle));
    return {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}
template <class T>
kxTPoint3d<T> Turn(const kx3dArc<T>& arc, const kxTPoint3d<T>& vector, T share)
{
    const double angle = arc.GetSweepAngle() * share * measures::radiansPerDegree<T>;
    const T cosine = static_cast<T>(mathdef::FastCos(angle));
    const T sine = static_cast<T>(mathdef::FastSin(angle));
    // The normal has to be of unit length for this rotation, and the vector at right angles to it;
    // a part along the normal would need a third term.
    return vector * cosine + CrossProduct(arc.GetNormal().GetNormalized(), vector) * sine;
}

/// A line or arc without length has points only between its ends.
template <class Curve>
void CheckEvaluable(const Curve& curve, ScalarOf<Curve> t, const wchar_t* operation)
{
    if (!IsInRange(t) && curve.GetLength() == 0)
        Refuse(operation, zeroLength);
}

template <IsLine Line>
PointOf<Line> GetPoint(const Line& line, ScalarOf<Line> t)
{
    CheckEvaluable(line, t, L"GetPointFromParameter");
    // Weighting both ends gives exactly the start at 0 and exactly the end at 1, and a parameter
    // of 1.5 goes on beyond the end by half the line.
    return (1 - t) * line.GetStartPoint() + t * line.GetEndPoint();
}

template <IsArc Arc>
PointOf<Arc> GetPoint(const Arc& arc, ScalarOf<Arc> t)
{
    CheckEvaluable(arc, t, L"GetPointFromParameter");
    // The turn is made from the nearer end, so for a parameter on the arc it covers at most half
    // the sweep: 0.75 becomes 0.25 back from the end.
    return t < ScalarOf<Arc>(0.5) ? Evaluator::GetPointFromParameterFromStart(arc, t)
                                  : Evaluator::GetPointFromParameterFromEnd(arc, 1 - t);
}

template <class Geometry>
bool IsAnyChain(const Geometry& geometry)
{
    bool isChain = false;
    VisitKind(geometry, [&]<class Kind>(const Kind&) { isChain = IsChain<Kind>; });
    return isChain;
}

template <IsChain Chain>
PointOf<Chain> GetPoint(const Chain& chain, ScalarOf<Chain> t)
{
    using T = ScalarOf<Chain>;
    const T wholeLength = chain.GetLength();
    if (wholeLength == 0)
        Refuse(operations<Chain>.point, zeroLength);
    // Measured from the nearer end. With parts 2, 6 and 2 long and t = 0.7, the share is 0.3 from
    // the end and the target 3. The last part is passed over, and the middle one is met at 1/6
    // from its end, which is 5/6 from its start.
    const bool fromStart = t < T(0.5);
    const T share = fromStart ? t : 1 - t;
    const wchar_t* const operation = fromStart ? operations<Chain>.pointFromStart : operations<Chain>.pointFromEnd;
    // The share is at most one half here, so what is refused is a parameter that lies outside an
    // end by more than the tolerance, such as 1.5 with its share of -0.5, or NaN.
    if (!IsInRange(share))
        Refuse(operation, outsideRange);
    if (share <= 0)
        return fromStart ? chain.GetStartPoint() : chain.GetEndPoint();

    const T target = wholeLength * share;
    T passed = 0;
    PointOf<Chain> result;
    const auto findTarget = [&](const auto& part)
    {
        const T length = part.GetLength();
        // A part without length can't be divided by. The comparison is negated so that one with
        // NaN passes the part over, and the walk then ends in the refusal below.
        if (length == 0 || !(passed + length + tolerance<T> >= target))
        {
            passed += length;
            return false;
        }
        T local = (target - passed) / length;
        // The tolerance may be a large share of a short part, and chains don't go on beyond their ends.
        if (local > 1 && IsAnyChain(part))
            local = 1;
        // A walk from the end measures from the part's end, while the evaluator counts from its
        // start.
        result = Evaluator::GetPointFromParameter(part, fromStart ? local : 1 - local);
        return true;
    };
    if (!WalkParts(chain, fromStart, findTarget))
        Refuse(operation, L"Calculation failed");
    return result;
}

template <IsOfAnyKind Geometry>
PointOf<Geometry> GetPoint(const Geometry& geometry, ScalarOf<Geometry> t)
{
    if (geometry.GetLength() == 0)
        Refuse(L"GetPointFromParameter", zeroLength);
    PointOf<Geometry> result;
    if (Evaluator::GetEndPointFromParameter(geometry, t, result))
        return result;
    const auto evaluate = [&](const auto& kind)
    {
        // A point has no length and doesn't get here.
        if constexpr (!IsPoint<std::remove_cvref_t<decltype(kind)>>)
            result = GetPoint(kind, t);
    };
    VisitKind(geometry, evaluate);
    return result;
}

// Parameters of a point.

/// Travelled on from the start in the arc's sense, in [0, 360 / sweep).
template <class T>
T GetProjection(const kx2dArc<T>& arc, const kxTPoint2d<T>& point)
{
    const T start = GetPolarAngleDeg2d(arc.GetStartPoint() - arc.GetCenter());
    T angle = GetPolarAngleDeg2d(point - arc.GetCenter());
    // Brings the angle past the start in the sense of travel. From 350 with a sweep of 90, a point
    // at 10 becomes 370 and gives 20 / 90; from 10 with a sweep of -90, a point at 350 becomes -10
    // and gives -20 / -90.
    if (arc.GetSweepAngle() > 0 && angle < start)
        angle += 360;
    else if (arc.GetSweepAngle() < 0 && angle > start)
        angle -= 360;
    return (angle - start) / arc.GetSweepAngle();
}
template <class T>
T GetProjection(const kx3dArc<T>& arc, const kxTPoint3d<T>& point)
{
    const kxArcFrame<T> frame(arc);
    const kxTPoint3d<T> vector = frame.GetVectorTo(point);
    // A point that projects onto the centre has no direction, so it gets the parameter of the
    // start.
    return vector.SquaredLength() <= GeometryConstants<T>::squaredCoincidence
               ? 0
               : frame.GetTurn(vector) / arc.GetSweepAngle();
}

template <IsLine Line>
ScalarOf<Line> Project(const Line& line, const PointOf<Line>& point)
{
    return Evaluator::GetProjectionPointParameter(line.GetStartPoint(), line.GetEndPoint(), point);
}
template <IsArc Arc>
ScalarOf<Arc> Project(const Arc& arc, const PointOf<Arc>& point)
{
    if (arc.GetLength() == 0)
        Refuse(L"GetProjectionPointParameter", zeroLength);
    ScalarOf<Arc> t;
    // An end is matched before the projection, because with a sweep of 90 degrees a point just
    // before the start projects to nearly 4, not to nearly 0.
    return Evaluator::GetParameterFromEndPoint(arc, point, t) ? t : GetProjection(arc, point);
}
template <IsChain Chain>
ScalarOf<Chain> Project(const Chain& chain, const PointOf<Chain>& point)
{
    if (chain.GetLength() == 0)
        Refuse(L"GetProjectionPointParameter", zeroLength);
    ScalarOf<Chain> t;
    if (Evaluator::GetParameterFromEndPoint(chain, point, t))
        return t;
    PointOf<Chain> closest;
    // The search looks for the nearest point, so a point off the chain gets a parameter as well.
    // The cast picks the overload for general geometries.
    kxMinSquaredDistance::CalculateToGeometry(point, static_cast<const typename SpaceOf<Chain>::Geometry&>(chain), t,
                                              closest);
    return t;
}

template <class Point>
auto GetLargestCoordinate(const Point& point)
{
    decltype(Point::x) largest = 0;
    detail::AllAxes(&point,
                    [&](auto axis)
                    {
                        largest = std::max(largest, std::abs(point.*axis));
                        return true;
                    });
    return largest;
}

template <class Point, class T>
T GetAllowedDistance(const Point& point, T tolerance)
{
    // The tolerance is absolute up to a coordinate of 1 and grows with larger ones: 1e-6 at a
    // coordinate of 500 allows 5e-4.
    return std::max<T>(1, GetLargestCoordinate(point)) * tolerance;
}

// Whether a point lies on a line or arc. Where a large one passes the origin, the points computed on
// it are as inexact as the coordinates that they come from, although their own are small.

template <class T>
constexpr T rounding = 5 * std::numeric_limits<T>::epsilon();

template <IsLine Line>
bool IsOnCurve(const Line& line, const PointOf<Line>& point)
{
    using T = ScalarOf<Line>;
    T t;
    PointOf<Line> closest;
    const T squaredDistance = kxMinSquaredDistance::CalculateToGeometry(point, line, t, closest);
    const T allowed = GetAllowedDistance(point, tolerance<T>);
    if (squaredDistance <= allowed * allowed)
        return true;
    const auto& box = line.GetBoundingBox();
    // Second chance, axis by axis, with the line's own coordinates as the measure. In float, a
    // line from -1e6 to 1e6 along an axis allows about 0.6 there, even for a point near 0 whose
    // first bound was 1e-6.
    const auto isRounded = [&](auto axis)
    {
        const T largest = std::max(std::abs(box.min.*axis), std::abs(box.max.*axis));
        return std::abs(point.*axis - closest.*axis) <= largest * rounding<T>;
    };
    return detail::AllAxes(&point, isRounded);
}

template <IsArc Arc>
bool IsOnCurve(const Arc& arc, const PointOf<Arc>& point)
{
    using T = ScalarOf<Arc>;
    // No coordinate of the arc can exceed this in size. With the centre at (1e6, 0) and a radius
    // of 1e6 the extent is 2e6, which in float allows about 1.2 even where the arc passes the
    // origin.
    const T extent = GetLargestCoordinate(arc.GetCenter()) + arc.GetRadius();
    const T allowed = std::max(GetAllowedDistance(point, tolerance<T>), extent * rounding<T>);
    return kxMinSquaredDistance::CalculateToGeometry(point, arc) <= allowed * allowed;
}

// The parameter of a point, or none when it doesn't lie on the geometry.

template <IsOfAnyKind Geometry>
std::optional<ScalarOf<Geometry>> FindParameter(const Geometry& geometry, const PointOf<Geometry>& point);

template <IsLine Line>
std::optional<ScalarOf<Line>> FindParameter(const Line& line, const PointOf<Line>& point)
{
    return IsOnCurve(line, point) ? std::optional(Project(line, point)) : std::nullopt;
}

template <IsArc Arc>
std::optional<ScalarOf<Arc>> FindParameter(const Arc& arc, const PointOf<Arc>& point)
{
    ScalarOf<Arc> t;
    if (Evaluator::GetParameterFromEndPoint(arc, point, t))
        return t;
    if (!IsOnCurve(arc, point))
        return std::nullopt;
    t = Project(arc, point);
    if (IsInRange(t))
        return t;
    // Just beside an end, where the projection goes on round the circle: the nearer end.
    const ScalarOf<Arc> wholeCircle = 360 / std::abs(arc.GetSweepAngle());
    // A sweep of 90 degrees makes the whole circle 4. A t of 3.99 lies 0.01 before the start and
    // gives 0, while 1.01 lies 0.01 behind the end and gives 1.
    return t - 1 <= wholeCircle - t ? 1 : 0;
}

/// How far the point lies along the chain from its start, or from its end, where the chain first
/// passes it.
template <IsChain Chain>
std::optional<ScalarOf<Chain>> FindLength(const Chain& chain, const PointOf<Chain>& point, bool fromStart)
{
    ScalarOf<Chain> passed = 0;
    const auto findPoint = [&](const auto& part)
    {
        const ScalarOf<Chain> length = part.GetLength();
        // There is no share to take of a part without length. It adds nothing to the way, but a
        // point that lies here ends the walk.
        if (length == 0)
            return Evaluator::IsPointOnGeometry(part, point, tolerance<ScalarOf<Chain>>);
        const auto t = FindParameter(part, point);
        // A part without the point counts whole. The one that has it counts up to the point from
        // the side of the walk: with length 10 and t = 0.3 that is 3 from the start and 7 from the
        // end.
        passed += !t ? length : fromStart ? length * *t : length * (1 - *t);
        return t.has_value();
    };
    return WalkParts(chain, fromStart, findPoint) ? std::optional(passed) : std::nullopt;
}

template <IsChain Chain>
std::optional<ScalarOf<Chain>> FindParameter(const Chain& chain, const PointOf<Chain>& point)
{
    using T = ScalarOf<Chain>;
    const T length = chain.GetLength();
    if (length == 0)
        Refuse(L"GetParameterFromPointContourTemplate", zeroLength);
    T t;
    if (Evaluator::GetParameterFromEndPoint(chain, point, t))
        return t;
    const std::optional<T> fromStart = FindLength(chain, point, true);
    if (!fromStart)
        return std::nullopt;
    // A point beside an end of the chain may lie a little before or behind it.
    if (const T share = *fromStart / length; share < T(0.5))
        return std::max<T>(share, 0);
    // The second walk asks the same parts the same questions, so it finds the point too and the
    // optional can't be empty. Where the chain passes the point several times, it meets the last
    // passage: with passages at 0.6 and 0.9 the result is 0.9.
    return std::min<T>(1 - *FindLength(chain, point, false) / length, 1);
}

template <IsOfAnyKind Geometry>
std::optional<ScalarOf<Geometry>> FindParameter(const Geometry& geometry, const PointOf<Geometry>& point)
{
    if (geometry.GetLength() == 0)
        Refuse(L"GetParameterFromPoint", zeroLength);
    ScalarOf<Geometry> t;
    if (Evaluator::GetParameterFromEndPoint(geometry, point, t))
        return t;
    std::optional<ScalarOf<Geometry>> result;
    const auto find = [&](const auto& kind)
    {
        // A point has no length and doesn't get here.
        if constexpr (!IsPoint<std::remove_cvref_t<decltype(kind)>>)
            result = FindParameter(kind, point);
    };
    VisitKind(geometry, find);
    return result;
}

} // namespace

template <class Geometry>
PointOf<Geometry> kxGeometryEvaluator::GetPointFromParameter(const Geometry& geometry, ScalarOf<Geometry> t)
{
    return GetPoint(geometry, t);
}

template <class Arc>
PointOf<Arc> kxGeometryEvaluator::GetPointFromParameterFromStart(const Arc& arc, ScalarOf<Arc> t)
{
    CheckEvaluable(arc, t, L"GetPointFromParameterFromStart");
    PointOf<Arc> result;
    if (GetEndPointFromParameter(arc, t, result))
        return result;
    const PointOf<Arc> vector = arc.GetStartPoint() - arc.GetCenter();
    // Adds the change of the radius vector to the start point, so a turn that shrinks to nothing
    // leads back to the start point itself, without the rounding of centre plus radius.
    return Turn(arc, vector, t) - vector + arc.GetStartPoint();
}

template <class Arc>
PointOf<Arc> kxGeometryEvaluator::GetPointFromParameterFromEnd(const Arc& arc, ScalarOf<Arc> u)
{
    CheckEvaluable(arc, u, L"GetPointFromParameterFromEnd");
    PointOf<Arc> result;
    if (GetEndPointFromParameter(arc, 1 - u, result))
        return result;
    const PointOf<Arc> vector = arc.GetEndPoint() - arc.GetCenter();
    return Turn(arc, vector, -u) - vector + arc.GetEndPoint();
}

template <class Geometry>
ScalarOf<Geometry> kxGeometryEvaluator::GetParameterFromPoint(const Geometry& geometry, const PointOf<Geometry>& point)
{
    const auto t = FindParameter(geometry, point);
    if (!t)
    {
        if constexpr (IsChain<Geometry>)
            Refuse(operations<Geometry>.lengthToPoint, notOnGeometry);
        Refuse(L"GetParameterFromPointTemplate", notOnGeometry);
    }
    return *t;
}

template <class Chain>
ScalarOf<Chain> kxGeometryEvaluator::GetParameterFromPart(const Chain& chain, std::size_t part, ScalarOf<Chain> t)
{
    using T = ScalarOf<Chain>;
    T before = 0, after = 0;
    std::size_t index = 0;
    const auto sum = [&](const auto& visited)
    {
        const T length = visited.GetLength();
        // Parts ahead of the given one count for before, later ones for after, and the given one
        // is split at t. Parts 2, 6 and 2 long with part 0 and t = 0.5 give 1 and 9, so the result
        // is 0.1.
        before += index < part ? length : index == part ? length * t : 0;
        after += index > part ? length : index == part ? length * (1 - t) : 0;
        ++index;
        return false;
    };
    WalkParts(chain, true, sum);
    // From the nearer end, which gives exactly 0 and 1 there.
    const T length = before + after;
    return length == 0 ? 0 : before < after ? before / length : 1 - after / length;
}

template <class Geometry>
ScalarOf<Geometry> kxGeometryEvaluator::GetProjectionPointParameter(const Geometry& geometry,
                                                                    const PointOf<Geometry>& point)
{
    return Project(geometry, point);
}

template <class Geometry>
bool kxGeometryEvaluator::IsPointOnGeometry(const Geometry& geometry, const PointOf<Geometry>& point,
                                            ScalarOf<Geometry> tolerance)
{
    // Unlike IsOnCurve, this allows only for the size of the point's own coordinates, not for
    // those of the geometry.
    const ScalarOf<Geometry> distance = GetAllowedDistance(point, tolerance);
    return kxMinSquaredDistance::CalculateToGeometry(point, geometry) <= distance * distance;
}

#define KX_INSTANTIATE(Geometry)                                                                                       \
    template PointOf<Geometry> kxGeometryEvaluator::GetPointFromParameter(const Geometry&, ScalarOf<Geometry>);        \
    template ScalarOf<Geometry> kxGeometryEvaluator::GetParameterFromPoint(const Geometry&, const PointOf<Geometry>&); \
    template bool kxGeometryEvaluator::IsPointOnGeometry(const Geometry&, const PointOf<Geometry>&, ScalarOf<Geometry>);
// The member templates are defined here and not in a header, so other sources can link only the
// types instantiated here and below.
KX_FOR_EACH_KIND(KX_INSTANTIATE)
#undef KX_INSTANTIATE

#define KX_INSTANTIATE(Geometry)                                                                                       \
    template ScalarOf<Geometry> kxGeometryEvaluator::GetProjectionPointParameter(const Geometry&,                      \
                                                                                 const PointOf<Geometry>&);
KX_FOR_EACH_CHAIN(KX_INSTANTIATE)
KX_FOR_EACH_CURVE(KX_INSTANTIATE)
#undef KX_INSTANTIATE

#define KX_INSTANTIATE(Chain)                                                                                          \
    template ScalarOf<Chain> kxGeometryEvaluator::GetParameterFromPart(const Chain&, std::size_t, ScalarOf<Chain>);
KX_FOR_EACH_CHAIN(KX_INSTANTIATE)
#undef KX_INSTANTIATE

#define KX_INSTANTIATE(Arc)                                                                                            \
    template PointOf<Arc> kxGeometryEvaluator::GetPointFromParameterFromStart(const Arc&, ScalarOf<Arc>);              \
    template PointOf<Arc> kxGeometryEvaluator::GetPointFromParameterFromEnd(const Arc&, ScalarOf<Arc>);
KX_INSTANTIATE(kx2dArc<float>)
KX_INSTANTIATE(kx2dArc<double>)
KX_INSTANTIATE(kx3dArc<float>)
KX_INSTANTIATE(kx3dArc<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
