/*
 * Measures how near a point lies to points, lines, arcs, polylines and contours of the plane and
 * of space, and to planes, as squared distances. The CalculateToGeometry overloads for a single
 * geometry mostly go through MeasureAny, which resolves the concrete kind, to the Measure overload
 * for it. Polylines are searched segment by segment; a contour sends each element back through
 * CalculateToGeometry, so the two levels recurse. Vectors of polylines or contours are searched
 * the same way, member by member. Nothing is kept between calls: results leave by return value and
 * reference parameters.
 */
#include "cadcam/measure/kxMinSquaredDistance.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/measure/ForEachKind.h"
#include "cadcam/measure/kxArcFrame.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <tuple>

namespace cadcam
{

namespace
{

using Distance = kxMinSquaredDistance;

// One value serves in three units: degrees for the sweep of a plane arc, a fraction of the radius
// near the axis of an arc in space, and a squared length in IsWithinSweepAngle. A change moves all
// three limits.
template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
// Start value of the searches. A candidate must be strictly below it to be taken, so it is also
// the result when nothing was found.
template <class T>
constexpr T noDistance = GeometryConstants<T>::noDistance;

// Being noreturn, it lets callers refuse in the middle of a function without returning a value
// afterwards.
[[noreturn]] void Refuse(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxMinSquaredDistance::") + operation + L": " + text);
}

[[noreturn]] void RefuseGeometry(const wchar_t* text)
{
    Refuse(L"CalculateToGeometry", text);
}

/// The nearer end of an arc, for points beside it.
template <class Point, class Arc, class T>
T MeasureToEnds(const Point& p, const Arc& arc, T& t)
{
    // Squares suffice to compare the two ends and spare the roots. With equal distances t becomes
    // 1, the end.
    const T toStart = (arc.GetStartPoint() - p).SquaredLength();
    const T toEnd = (arc.GetEndPoint() - p).SquaredLength();
    t = toStart < toEnd ? 0 : 1;
    return std::min(toStart, toEnd);
}

// Works by angle in degrees: if the direction from the centre to p falls within the sweep, the
// nearest point lies on that ray, otherwise it is one of the ends. It yields only t; the caller
// that needs the point derives it from t.
template <class T>
T MeasureArc(const kxTPoint2d<T>& p, const kx2dArc<T>& arc, T& t)
{
    const T sweep = std::abs(arc.GetSweepAngle());
    // An arc with next to no sweep counts as its start point. This also keeps the division by
    // sweep below away from zero.
    if (sweep <= tolerance<T>)
    {
        t = 0;
        return (arc.GetStartPoint() - p).SquaredLength();
    }
    const kxTPoint2d<T> fromCenter = p - arc.GetCenter();
    // The turn from the start to p in the direction of travel, brought into 0 to 360. A
    // counterclockwise arc starting at 350 with p at 10 gives -340, thus 20. A clockwise arc
    // starting at 90 with p at 45 gives -45, negated to 45; with a sweep of 90, t is 0.5.
    const T difference = GetPolarAngleDeg2d(fromCenter) - arc.GetStartAngle();
    const T turn = measures::FloorModulo<T>(arc.IsClockwise() ? -difference : difference, 360);
    // Written as a negation so that a turn that is not a number also goes to the ends. The
    // tolerance admits directions just past the end, and the minimum below brings their t back to
    // 1.
    if (!(turn <= sweep + tolerance<T>))
        return MeasureToEnds(p, arc, t);
    t = std::min<T>(turn / sweep, 1);
    // Within the sweep only the radial difference counts, and its sign vanishes in the square:
    // radius 5 and a point 3 from the centre give 4, as does a point 7 from it.
    const T gap = arc.GetRadius() - fromCenter.Length();
    return gap * gap;
}

/// A vector in the arc's plane; whether the arc passes in its direction.
template <class T>
bool FindInDirection(const kxTPoint3d<T>& vector, const kx3dArc<T>& arc, const kxArcFrame<T>& frame,
                     kxTPoint3d<T>& closest, T& t)
{
    // An arc whose ends coincide has no length, but a distance is taken from the full circle.
    const bool full = DoPointsCoincide(arc.GetStartVector(), arc.GetEndVector());
    // Coinciding ends would otherwise leave no sweep to compare with or divide by. As a full
    // circle, a turn of 90 gives t = 0.25.
    const T sweep = full ? T(360) : frame.GetTurn(arc.GetEndVector());
    const T turn = frame.GetTurn(vector);
    if (!(turn <= sweep))
        return false;
    // Both outputs are written only on success, so after false the caller must fill them itself or
    // leave them unused.
    closest = arc.GetCenter() + frame.GetRadiusVector(vector);
    t = turn / sweep;
    return true;
}

// Finds the direction in the arc's plane but measures from p itself, so height above the plane
// counts. For a full circle of radius 5 around the origin in the plane z = 0, p = (8, 0, 4) has
// its nearest point at (5, 0, 0) and the result is 9 + 16 = 25.
template <class T>
T MeasureArc(const kxTPoint3d<T>& p, const kx3dArc<T>& arc, T& t, kxTPoint3d<T>& closest)
{
    const kxArcFrame<T> frame(arc);
    const kxTPoint3d<T> fromCenter = frame.GetVectorTo(p);
    // On the axis every direction is as near as the start.
    const bool onAxis = fromCenter.Length() <= tolerance<T> * arc.GetRadius();
    if (!onAxis && FindInDirection(fromCenter, arc, frame, closest, t))
        return (closest - p).SquaredLength();
    // Only t is wanted from MeasureToEnds here. It selects the end below, and the distance is then
    // taken from that point.
    if (!onAxis)
        MeasureToEnds(p, arc, t);
    else
        t = 0;
    closest = t == 0 ? arc.GetStartPoint() : arc.GetEndPoint();
    return (closest - p).SquaredLength();
}

// The index is that of the segment's first point, and t runs along that segment alone, not along
// the whole polyline.
template <class Space>
struct NearestSegment
{
    typename Space::Scalar squaredDistance = noDistance<typename Space::Scalar>;
    std::size_t index = 0;
    typename Space::Scalar t = 0;
    typename Space::Point closest;
};

template <class Space>
NearestSegment<Space> FindNearestSegment(const typename Space::Point& p, const kxPolyLineBase<Space>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    if (points.empty())
        RefuseGeometry(L"Impossible to calculate distance to epmty polyline");
    // A single point has no segment for the loop to visit, so it is answered as segment 0 with t =
    // 0.
    if (points.size() == 1)
        return {(points[0] - p).SquaredLength(), 0, 0, points[0]};

    NearestSegment<Space> nearest;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
    {
        typename Space::Scalar t;
        typename Space::Point closest;
        // A segment whose points coincide yields its first point and t = 0, without a division.
        const auto squaredDistance = Distance::CalculatePointToSegment(p, points[i], points[i + 1], t, closest);
        // Strictly less keeps the earlier segment on a tie. For (0, 0), (10, 0), (10, 10) and p =
        // (12, -1) both segments find the corner at 5, and the result is index 0 with t = 1, not
        // index 1 with t = 0.
        if (squaredDistance < nearest.squaredDistance)
            nearest = {squaredDistance, i, t, closest};
    }
    return nearest;
}

// Element and position refer into the contour without owning anything, so they hold only while its
// elements stay unchanged. The position means something only when element is not null.
template <class Space>
struct NearestElement
{
    typename Space::Scalar squaredDistance = noDistance<typename Space::Scalar>;
    const typename Space::Geometry* element = nullptr;
    typename kxContourBase<Space>::Elements::const_iterator position;
};

template <class Space>
NearestElement<Space> FindNearestElement(const typename Space::Point& p, const kxContourBase<Space>& contour)
{
    // Only contours of space are refused here. An empty contour of the plane passes the loop and
    // comes back with a null element and noDistance, which callers must be ready for.
    constexpr bool inSpace = std::is_same_v<Space, kx3dSpace<typename Space::Scalar>>;
    if (inSpace && contour.GetElements().empty())
        RefuseGeometry(L"Impossible to calculate distance to empty contour");

    NearestElement<Space> nearest;
    for (auto position = contour.GetElements().begin(); position != contour.GetElements().end(); ++position)
    {
        // Asks for the distance alone. The place on the element is worked out by the callers that
        // want it, once, for the winner.
        const auto squaredDistance = Distance::CalculateToGeometry(p, **position);
        if (squaredDistance < nearest.squaredDistance)
            nearest = {squaredDistance, position->Get(), position};
    }
    return nearest;
}

// The distance to each kind, with the place of the nearest point and alone.

template <IsPoint Geometry>
ScalarOf<Geometry> Measure(const PointOf<Geometry>& p, const Geometry& point, ScalarOf<Geometry>& t,
                           PointOf<Geometry>& closest)
{
    t = 0;
    closest = point.GetPoint();
    return (closest - p).SquaredLength();
}
template <IsLine Line>
ScalarOf<Line> Measure(const PointOf<Line>& p, const Line& line, ScalarOf<Line>& t, PointOf<Line>& closest)
{
    return Distance::CalculatePointToSegment(p, line.GetStartPoint(), line.GetEndPoint(), t, closest);
}
template <class T>
T Measure(const kxTPoint2d<T>& p, const kx2dArc<T>& arc, T& t, kxTPoint2d<T>& closest)
{
    const T result = MeasureArc(p, arc, t);
    // The distance comes from the radial gap or the ends, and the point is rebuilt from t, so t
    // must be final before this call.
    closest = kxGeometryEvaluator::GetPointFromParameter(arc, t);
    return result;
}
template <class T>
T Measure(const kxTPoint3d<T>& p, const kx3dArc<T>& arc, T& t, kxTPoint3d<T>& closest)
{
    return MeasureArc(p, arc, t, closest);
}
template <IsPolyLine PolyLine>
ScalarOf<PolyLine> Measure(const PointOf<PolyLine>& p, const PolyLine& polyLine, ScalarOf<PolyLine>& t,
                           PointOf<PolyLine>& closest)
{
    const auto nearest = FindNearestSegment(p, polyLine);
    closest = nearest.closest;
    // Turns the place on one segment into a place on the whole polyline, in proportion to length.
    t = kxGeometryEvaluator::GetParameterFromPart(polyLine, nearest.index, nearest.t);
    return nearest.squaredDistance;
}
template <IsContour Contour>
ScalarOf<Contour> Measure(const PointOf<Contour>& p, const Contour& contour, ScalarOf<Contour>& t,
                          PointOf<Contour>& closest)
{
    const auto nearest = FindNearestElement(p, contour);
    if (nearest.element)
    {
        // Measures the winner a second time, now with its place. The element is handed over by its
        // base type, so t covers the element's whole length even for a polyline, as
        // GetParameterFromPart expects. Without an element, t and closest stay unwritten.
        Distance::CalculateToGeometry(p, *nearest.element, t, closest);
        const auto index = std::distance(contour.GetElements().begin(), nearest.position);
        t = kxGeometryEvaluator::GetParameterFromPart(contour, static_cast<std::size_t>(index), t);
    }
    return nearest.squaredDistance;
}

// Serves the kinds for which finding the place costs little extra. The overloads below are
// preferred for the others and save the rebuilt point, the conversion of t or the second
// measurement.
template <class Geometry>
ScalarOf<Geometry> Measure(const PointOf<Geometry>& p, const Geometry& geometry)
{
    ScalarOf<Geometry> t;
    PointOf<Geometry> closest;
    return Measure(p, geometry, t, closest);
}
template <class T>
T Measure(const kxTPoint2d<T>& p, const kx2dArc<T>& arc)
{
    T t;
    return MeasureArc(p, arc, t);
}
template <IsPolyLine PolyLine>
ScalarOf<PolyLine> Measure(const PointOf<PolyLine>& p, const PolyLine& polyLine)
{
    return FindNearestSegment(p, polyLine).squaredDistance;
}
template <IsContour Contour>
ScalarOf<Contour> Measure(const PointOf<Contour>& p, const Contour& contour)
{
    return FindNearestElement(p, contour).squaredDistance;
}

// Outputs is either empty or t and closest, so one function serves both forms. Every Measure
// overload must be declared above it: they sit in an unnamed namespace, where argument-dependent
// lookup from a template does not find later ones.
template <class Geometry, class... Outputs>
ScalarOf<Geometry> MeasureAny(const PointOf<Geometry>& p, const Geometry& geometry, Outputs&... outputs)
{
    if constexpr (IsOfAnyKind<Geometry>)
    {
        ScalarOf<Geometry> result = 0;
        VisitKind(geometry, [&](const auto& kind) { result = Measure(p, kind, outputs...); });
        return result;
    }
    else
        return Measure(p, geometry, outputs...);
}

/// A contour known as one must have elements.
template <class Geometry>
void CheckElements(const Geometry& geometry)
{
    // Decided by the static type: a contour passed by its base is not checked here. For contours
    // of the plane this is the check that throws, since FindNearestElement lets them through.
    if constexpr (IsContour<Geometry>)
        if (geometry.GetElements().empty())
            RefuseGeometry(L"Impossible to calculate distance to empty contour");
}

/// Takes over what the nearest member reports.
template <class Chain, class Measure, class... Outputs>
ScalarOf<Chain> FindNearestMember(const std::vector<Chain>& chains, const Measure& measure, std::size_t& member,
                                  Outputs&... outputs)
{
    if (chains.empty())
        RefuseGeometry(L"Impossible to calculate distance to empty polylines vector");
    // If no member comes below this value, member and the outputs keep what the caller had in
    // them.
    auto best = noDistance<ScalarOf<Chain>>;
    for (std::size_t i = 0; i < chains.size(); ++i)
    {
        // Each member writes into its own tuple, so a farther one cannot overwrite the outputs of
        // the best so far. Squared distances 9, 4, 4 give member 1, the first of the equals.
        std::tuple<Outputs...> found;
        const auto squaredDistance =
            std::apply([&](Outputs&... values) { return measure(chains[i], values...); }, found);
        if (squaredDistance < best)
        {
            best = squaredDistance;
            member = i;
            std::tie(outputs...) = found;
        }
    }
    return best;
}

} // namespace

// Defined here because the template in the header calls it, while Refuse is visible only in this
// file.
void kxMinSquaredDistance::ThrowDegenerateLine()
{
    Refuse(L"CalculateToLine", L"Impossible to calculate distance to degenerate line");
}

template <class T>
T kxMinSquaredDistance::CalculateToPlane(const kxTPoint3d<T>& p, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                                         const kxTPoint3d<T>& c)
{
    // The length of the normal is twice the area of the triangle a, b, c, so it is zero when they
    // are collinear. The comparison is with exactly zero.
    const kxTPoint3d<T> normal = CrossProduct(b - a, c - a);
    if (normal.SquaredLength() == 0)
        Refuse(L"CalculateToPlane", L"Impossible to calculate distance to degenerate plane.");
    // The signed height over the plane; the square drops the sign, so the order of a, b and c
    // doesn't matter. With a = (0, 0, 0), b = (2, 0, 0), c = (0, 2, 0) and p = (1, 1, 3) the
    // normal is (0, 0, 4), the height 12 / 4 = 3 and the result 9.
    const T distance = DotProduct(p - a, normal) / normal.Length();
    return distance * distance;
}

template <class Geometry>
ScalarOf<Geometry> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Geometry>& p, const Geometry& geometry)
{
    CheckElements(geometry);
    return MeasureAny(p, geometry);
}

template <class Geometry>
ScalarOf<Geometry> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Geometry>& p, const Geometry& geometry,
                                                             ScalarOf<Geometry>& t, PointOf<Geometry>& closest)
{
    CheckElements(geometry);
    // Here t stays on the nearest segment. For (0, 0), (10, 0), (10, 30) and a nearest point (10,
    // 15) it is 15 / 30 = 0.5; the same polyline passed by its base reaches Measure and gives 25 /
    // 40 = 0.625.
    if constexpr (IsPolyLine<Geometry>)
    {
        const auto nearest = FindNearestSegment(p, geometry);
        t = nearest.t;
        closest = nearest.closest;
        return nearest.squaredDistance;
    }
    else
        return MeasureAny(p, geometry, t, closest);
}

template <class PolyLine>
ScalarOf<PolyLine> kxMinSquaredDistance::CalculateToGeometry(const PointOf<PolyLine>& p, const PolyLine& polyLine,
                                                             SegmentPosition<PolyLine>& segment, ScalarOf<PolyLine>& t)
{
    const auto nearest = FindNearestSegment(p, polyLine);
    // The iterator points into the caller's polyline and lasts as long as its points do. For a
    // polyline of one point it is that point, and no second point follows it.
    segment = polyLine.GetPoints().begin() + static_cast<std::ptrdiff_t>(nearest.index);
    t = nearest.t;
    return nearest.squaredDistance;
}

template <class Contour>
ScalarOf<Contour> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Contour>& p, const Contour& contour,
                                                            ElementPosition<Contour>& element, ScalarOf<Contour>& t)
{
    // CheckElements is deliberately not part of this path, so an empty contour of the plane
    // returns noDistance and leaves element and t unwritten.
    const auto nearest = FindNearestElement(p, contour);
    if (nearest.element)
    {
        PointOf<Contour> closest;
        // The nearest point itself is not reported; it is taken only because this overload
        // delivers t along with it.
        CalculateToGeometry(p, *nearest.element, t, closest);
        element = nearest.position;
    }
    return nearest.squaredDistance;
}

template <class Chain>
ScalarOf<Chain> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Chain>& p, const std::vector<Chain>& chains)
{
    std::size_t member;
    // One empty member is enough to make the whole search throw, since each is measured by the
    // overload for a single chain.
    return FindNearestMember(
        chains, [&](const Chain& chain) { return CalculateToGeometry(p, chain); }, member);
}

template <class Chain>
ScalarOf<Chain> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Chain>& p, const std::vector<Chain>& chains,
                                                          std::size_t& member, PointOf<Chain>& closest)
{
    const auto measure = [&](const Chain& chain, PointOf<Chain>& point)
    { return CalculateToGeometry(p, chain, point); };
    return FindNearestMember(chains, measure, member, closest);
}

template <class PolyLine>
ScalarOf<PolyLine> kxMinSquaredDistance::CalculateToGeometry(const PointOf<PolyLine>& p,
                                                             const std::vector<PolyLine>& polyLines,
                                                             std::size_t& member, SegmentPosition<PolyLine>& segment,
                                                             ScalarOf<PolyLine>& t)
{
    // The polyline is taken by reference, so the reported position points into the caller's vector
    // and not into a copy.
    const auto measure =
        [&](const PolyLine& polyLine, SegmentPosition<PolyLine>& position, ScalarOf<PolyLine>& parameter)
    { return CalculateToGeometry(p, polyLine, position, parameter); };
    return FindNearestMember(polyLines, measure, member, segment, t);
}

template <class T>
bool kxMinSquaredDistance::IsWithinSweepAngle(const kxTPoint3d<T>& p, const kx3dArc<T>& arc, kxTPoint3d<T>& closest,
                                              T& t)
{
    const kxTPoint3d<T> vector = p - arc.GetCenter();
    // Near the centre there is no direction to test. The limit applies to the squared length and
    // doesn't scale with the radius, unlike the axis test in MeasureArc.
    if (vector.SquaredLength() <= tolerance<T>)
        Refuse(L"IsWithinSweepAngle", L"Point direction must be non-zero length.");
    const kxArcFrame<T> frame(arc);
    const kxTPoint3d<T> inPlane = frame.GetVectorTo(p);
    // What remains after removing the part in the plane is the height of p above it, again
    // compared as a square.
    if ((vector - inPlane).SquaredLength() > tolerance<T>)
        Refuse(L"IsWithinSweepAngle", L"Point must be on the arc plane.");
    // The distance of p from the centre plays no part: with the centre at the origin, radius 5 and
    // the start at (5, 0, 0), p = (2, 0, 0) gives closest (5, 0, 0) and t = 0.
    return FindInDirection(inPlane, arc, frame, closest, t);
}

// The templates are defined in this file, so other files can link only to the types instantiated
// from here on. A new kind or scalar must be added, and the list must stay below the definitions.
// Vectors of chains are instantiated for the plane only.
#define KX_INSTANTIATE(Geometry)                                                                                       \
    template ScalarOf<Geometry> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Geometry>&, const Geometry&);  \
    template ScalarOf<Geometry> kxMinSquaredDistance::CalculateToGeometry(const PointOf<Geometry>&, const Geometry&,   \
                                                                          ScalarOf<Geometry>&, PointOf<Geometry>&);
// The macro is undefined right after use because its name is taken again below, there with the
// scalar type as its parameter.
KX_FOR_EACH_KIND(KX_INSTANTIATE)
#undef KX_INSTANTIATE

#define KX_INSTANTIATE_POLYLINE(PolyLine, T)                                                                           \
    template T kxMinSquaredDistance::CalculateToGeometry(const PointOf<PolyLine>&, const PolyLine&,                    \
                                                         std::vector<PointOf<PolyLine>>::const_iterator&, T&);
#define KX_INSTANTIATE_CONTOUR(Contour, T)                                                                             \
    template T kxMinSquaredDistance::CalculateToGeometry(const PointOf<Contour>&, const Contour&,                      \
                                                         Contour::Elements::const_iterator&, T&);
#define KX_INSTANTIATE_SEVERAL(Chain, T)                                                                               \
    template T kxMinSquaredDistance::CalculateToGeometry(const PointOf<Chain>&, const std::vector<Chain>&);            \
    template T kxMinSquaredDistance::CalculateToGeometry(const PointOf<Chain>&, const std::vector<Chain>&,             \
                                                         std::size_t&, PointOf<Chain>&);
#define KX_INSTANTIATE(T)                                                                                              \
    KX_INSTANTIATE_POLYLINE(kx2dPolyLine<T>, T)                                                                        \
    KX_INSTANTIATE_POLYLINE(kx3dPolyLine<T>, T)                                                                        \
    KX_INSTANTIATE_CONTOUR(kx2dContour<T>, T)                                                                          \
    KX_INSTANTIATE_CONTOUR(kx3dContour<T>, T)                                                                          \
    KX_INSTANTIATE_SEVERAL(kx2dPolyLine<T>, T)                                                                         \
    KX_INSTANTIATE_SEVERAL(kx2dContour<T>, T)                                                                          \
    template T kxMinSquaredDistance::CalculateToGeometry(const kxTPoint2d<T>&, const std::vector<kx2dPolyLine<T>>&,    \
                                                         std::size_t&, std::vector<kxTPoint2d<T>>::const_iterator&,    \
                                                         T&);                                                          \
    template T kxMinSquaredDistance::CalculateToPlane(const kxTPoint3d<T>&, const kxTPoint3d<T>&,                      \
                                                      const kxTPoint3d<T>&, const kxTPoint3d<T>&);                     \
    template bool kxMinSquaredDistance::IsWithinSweepAngle(const kxTPoint3d<T>&, const kx3dArc<T>&, kxTPoint3d<T>&, T&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
