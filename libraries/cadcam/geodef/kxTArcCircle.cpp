/*
 * Turns different descriptions of a circular arc into one form: radius, start angle, sweep angle
 * and a coordinate system around the centre. The constructors that take points hand them to a
 * Place overload, which finds centre and sweep, refuses bad input and lets BuildArcCoordSystem
 * choose the axes. The x axis points to the start, so these arcs begin at angle 0, and the y axis
 * is set so that the sweep leads to the end point. GetPointAtAngle goes the other way, from angles
 * to points.
 */
#include "cadcam/geodef/kxTArcCircle.h"

#include "cadcam/geometry/algebra/GeometryConstants.h"
#include "misc/errors/kxException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/math/SafeTrigonometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace geoDef
{

namespace
{

template <class T>
constexpr T tolerance = cadcam::GeometryConstants<T>::relativeTolerance;
/// For points that describe an arc with one value too many.
constexpr float pointTolerance = 1e-6f;

template <class T>
constexpr T pi = std::numbers::pi_v<T>;

template <class V>
using Number = std::remove_cvref_t<decltype(std::declval<V>()[0])>;

template <class T>
mathdef::kxTVector3<T> InSpace(const mathdef::kxTVector2<T>& vector)
{
    return {vector[0], vector[1], 0};
}
template <class T>
const mathdef::kxTVector3<T>& InSpace(const mathdef::kxTVector3<T>& vector)
{
    return vector;
}

/// Along the normal into the plane through the other point.
template <class V>
V ProjectIntoPlane(const V& point, const V& other, const V& normal)
{
    // The normal must have length 1; with another length the point would miss the plane.
    return point - (point - other).Dot(normal) * normal;
}

[[noreturn]] void Refuse(const wchar_t* message)
{
    throw misc::kxException(0, message);
}

} // namespace

// The centre is a weighted sum of the points, with weights that add up to 1. That needs no normal
// and keeps it in their plane, in two and three dimensions. For (1, 0), (0, 1), (-1, 0) the
// divisor is -8, the weights are 0.5, 0 and 0.5, and the centre is (0, 0).
template <class V>
V CalcCircleCenter(const V& p1, const V& p2, const V& p3)
{
    using T = Number<V>;
    const V a = p2 - p1;
    const V b = p3 - p2;
    const V c = p1 - p3;
    const T divisor = -2 * (c.Dot(c) * b.Dot(b) - c.Dot(b) * c.Dot(b));
    // The divisor is 0 when the points lie on a line or two of them coincide. Written as a
    // negation, the test refuses NaN as well.
    if (!(std::abs(divisor) > 0))
        Refuse(L"Passed points does not define an circle.");
    const T weight1 = c.Dot(a) * b.Dot(b) / divisor;
    const T weight2 = b.Dot(a) * c.Dot(c) / divisor;
    return weight1 * p1 + weight2 * p2 + (1 - weight1 - weight2) * p3;
}

// The vectors run from the centre. The angle covers the way from start through inner to end and
// carries no sign; BuildArcCoordSystem turns the axes to suit.
template <class V>
auto CalcArcSweepAngle(const V& start, const V& inner, const V& end) -> std::remove_cvref_t<decltype(start[0])>
{
    using T = Number<V>;
    if (!((start - inner).Length() > tolerance<T> && (end - inner).Length() > tolerance<T>))
        Refuse(L"Inner point is equal with start point or end point.");
    const T cosine = start.GetNormalized().Dot(end.GetNormalized());
    // On a large circle the ends of a short arc lie as close together, with the inner point between them.
    const bool isShort = (start - inner).Dot(end - inner) < 0;
    if ((start - end).Length() <= tolerance<T> || (std::abs(cosine - 1) <= tolerance<T> && !isShort))
        return 2 * pi<T>;
    // Opposite ends span no plane with the centre, so the cross product below would give no
    // normal. Either way round is half a turn anyhow.
    if (std::abs(cosine + 1) <= tolerance<T>)
        return pi<T>;

    const auto& a = InSpace(start);
    const auto& b = InSpace(inner);
    const auto& e = InSpace(end);
    const auto normal = a.UnitCross(e);
    // Signed angles from start to inner and from inner to end, about the normal of start and end.
    // With inner at 200 and end at 270 degrees they are 160 and -70, which add up to 90; the arc
    // is the rest, 270.
    const T first = mathdef::GuardedAtan2(a.Cross(b).Dot(normal), a.Dot(b));
    const T second = mathdef::GuardedAtan2(b.Cross(e).Dot(normal), b.Dot(e));
    // When the halves turn against each other, the arc takes the long way round.
    const T angle = std::abs(first + second);
    return first * second < 0 ? 2 * pi<T> - angle : angle;
}

template <class V>
V BuildOrthogonalOnBase(const V& base, const V& direction)
{
    const V unit = base.GetNormalized();
    // Takes away the part along the base: for base (2, 0) and direction (3, 4), (0, 4) is left and
    // gives (0, 1).
    const V rest = direction - direction.Dot(unit) * unit;
    if (!(rest.Length() > tolerance<Number<V>>))
        Refuse(L"Can not build orthogonal vector on base, base and direction are colinear");
    return rest.GetNormalized();
}

// Start, middle and end are vectors from the centre. The y axis must lie a quarter turn ahead of
// the start in the sense of positive angles. It is taken from the end, or from the middle where
// the end lies on or close to the line through the start. The sweep must stay within one turn, as
// the end angle is brought into range by a single turn.
template <class V, class T>
misc::kxAutoPointer<kxTAbstractCoordSystem<V>> BuildArcCoordSystem(const V& start, const V& middle, const V& end,
                                                                   const V& center, T sweepAngle)
{
    // The end lies at this angle, whichever way the arc runs there.
    const T endAngle = sweepAngle < 0 ? sweepAngle + 2 * pi<T> : sweepAngle;
    const T offHalfTurn = std::abs(endAngle - pi<T>);
    // Nearly opposite the start, the end gives the axis only as exactly as it lies off the line through the start.
    constexpr T nearHalfTurn = T(0.01);
    const auto getWayOffLine = [&](const V& vector) { return InSpace(start).Cross(InSpace(vector)).Length(); };
    V j;
    if (offHalfTurn <= tolerance<T> || std::abs(endAngle - 2 * pi<T>) <= tolerance<T> ||
        (offHalfTurn <= nearHalfTurn && getWayOffLine(middle) > getWayOffLine(end)))
    {
        // The y axis goes to the side of the middle, so a positive sweep passes it in its first
        // half turn. A negative sweep turns the other way and needs the opposite axis.
        j = BuildOrthogonalOnBase(start, middle);
        if (sweepAngle < 0)
            j = -j;
    }
    else
    {
        j = BuildOrthogonalOnBase(start, end);
        // Past half a turn the end lies on the negative side of y: for a sweep of -90 degrees the
        // end angle is 270, and the axis points away from the end.
        if (endAngle > pi<T>)
            j = -j;
    }
    return CreateCoordSystem(center, start.GetNormalized(), j);
}

template <class T, class CS>
kxTArcCircle<T, CS>::kxTArcCircle(const Base& base, int corner, const CS& system, const Parent& parent)
    : kxTArcCircle(MakeWithPointAtOrigin(base, system, kxTArcCircle(base, system).GetCornerPoint(corner), parent))
{
}

template <class T, class CS>
kxTArcCircle<T, CS>::kxTArcCircle(const Vector& start, const Vector& inner, const Vector& end, const Parent& parent)
    : kxTArcCircle(Place(start, inner, end), parent)
{
}

template <class T, class CS>
kxTArcCircle<T, CS>::kxTArcCircle(const Vector& start, const Vector& end, const Vector& center, const Vector& normal,
                                  std::uint32_t turns, const Parent& parent) requires isInSpace<CS>
    : kxTArcCircle(start, end, center, normal, (ProjectIntoPlane(center, start, normal) - start).Length(), turns,
                   parent)
{
}

template <class T, class CS>
kxTArcCircle<T, CS>::kxTArcCircle(const Vector& start, const Vector& end, const Vector& center, const Vector& normal,
                                  T radius, std::uint32_t turns, const Parent& parent) requires isInSpace<CS>
    : kxTArcCircle(Place(start, end, center, normal, radius, turns), parent)
{
}

template <class T, class CS>
kxTArcCircle<T, CS>::kxTArcCircle(const Vector& start, const Vector& end, const Vector& normal, T bulge,
                                  const Parent& parent) requires isInSpace<CS>
    : kxTArcCircle(Place(start, end, normal, bulge), parent)
{
}

template <class T, class CS>
typename kxTArcCircle<T, CS>::Placement kxTArcCircle<T, CS>::Place(const Vector& start, const Vector& inner,
                                                                   const Vector& end)
{
    const Vector center = CalcCircleCenter(start, inner, end);
    const T sweep = CalcArcSweepAngle(start - center, inner - center, end - center);
    return {{(start - center).Length(), 0, sweep},
            BuildArcCoordSystem(start - center, inner - center, end - center, center, sweep)};
}

template <class T, class CS>
typename kxTArcCircle<T, CS>::Placement kxTArcCircle<T, CS>::Place(const Vector& start, const Vector& end,
                                                                   const Vector& center, const Vector& normal, T radius,
                                                                   std::uint32_t turns)
{
    // turns - 1 is unsigned and would wrap round for 0.
    if (turns == 0)
        Refuse(L"An arc has at least one turn.");
    const Vector projectedEnd = ProjectIntoPlane(end, start, normal);
    const Vector levelCenter = ProjectIntoPlane(center, start, normal);
    radius = std::abs(radius);
    if (!(std::abs((levelCenter - start).Length() - radius) <= pointTolerance))
        Refuse(L"Invalid radius passed (distance from startPoint to centerPoint must be equal with radius)");

    const Vector toStart = (start - levelCenter).GetNormalized();
    const Vector toEnd = (projectedEnd - levelCenter).GetNormalized();
    const T cosine = toStart.Dot(toEnd);
    T angle = pi<T>;
    if (!(std::abs(cosine + 1) <= tolerance<T>))
    {
        // Rounding must not turn a full circle into a tiny arc.
        angle = (start - projectedEnd).Length() <= pointTolerance
                    ? mathdef::SafeAcos<T>(cosine, std::max(T(1e-10), tolerance<T>))
                    : mathdef::SafeAcos<T>(cosine);
        // The arc cosine gives at most half a turn. With start (1, 0), end (0, -1) and the normal
        // along z it is 90 degrees, the cross product is negative, and the angle becomes 270.
        if (toStart.Cross(toEnd).Dot(normal) < 0)
            angle = 2 * pi<T> - angle;
    }
    if (std::abs(angle) <= tolerance<T>)
        angle = 2 * pi<T>;

    // The point a quarter turn on from the start serves as the middle, for ends that give no axis.
    const Vector quarter = radius * normal.Cross(toStart).GetNormalized();
    // Whole turns count in the sweep only, as the axes need the angle within one turn: 3 turns
    // with a quarter turn to the end sweep 2 * 360 + 90 = 810 degrees.
    return {{radius, 0, static_cast<T>(2 * pi<double> * (turns - 1) + angle)},
            BuildArcCoordSystem(start - levelCenter, quarter, projectedEnd - levelCenter, levelCenter, angle)};
}

// The magnitude of the bulge is the tangent of a quarter of the angle. A positive bulge turns
// about the normal, a negative one the other way over the rest of the same circle: from (0, 0) to
// (2, 0) with the normal along z, 0.4142 gives 90 degrees around (1, 1), and -0.4142 gives -270
// around the same centre.
template <class T, class CS>
typename kxTArcCircle<T, CS>::Placement kxTArcCircle<T, CS>::Place(const Vector& start, const Vector& end,
                                                                   const Vector& normal, T bulge)
{
    // Far from the origin points are as inexact as their coordinates.
    const T extent = std::max({T(1), start.Length(), end.Length()});
    if (!(std::abs(normal.Dot(start - end)) <= tolerance<T> * extent))
        Refuse(L"start and end point must be in the same plane defined by normalToPlane");
    const T magnitude = std::abs(bulge);
    if (!(magnitude > tolerance<T>))
        Refuse(L"Zero bulge factor not allowed");

    const T radius = (start - end).Length() / (4 * magnitude) * (magnitude * magnitude + 1);
    const T angle = 4 * std::atan(magnitude);
    const T sweep = bulge > 0 ? angle : angle - 2 * pi<T>;

    const Vector direction = (end - start).GetNormalized();
    const Vector side = normal.Cross(direction).GetNormalized();
    const T length = (end - start).Dot(direction);
    const Vector chordMiddle = start + length / 2 * direction;
    // Negative for a magnitude above 1: the angle is then more than half a turn, and the centre
    // lies on the other side of the chord.
    const T centerDistance = (1 / magnitude - magnitude) / 4 * length;
    const Vector center = chordMiddle + centerDistance * side;
    // Halfway along the arc, one radius from the centre: (1, -0.414) for the positive bulge of the
    // example and (1, 2.414) for the negative one.
    const Vector middle = chordMiddle + (bulge > 0 ? centerDistance - radius : centerDistance + radius) * side;
    return {{radius, 0, sweep}, BuildArcCoordSystem(start - center, middle - center, end - center, center, sweep)};
}

template <class T, class CS>
typename kxTArcCircle<T, CS>::Vector kxTArcCircle<T, CS>::GetPointAtAngle(T angle) const
{
    // Reckoned in double even for float arcs; only the two coordinates are rounded to T.
    const double radius = this->GetBaseGeometry().GetRadius();
    return this->ToGlobal(static_cast<T>(radius * mathdef::FastCos(double(angle))),
                          static_cast<T>(radius * mathdef::FastSin(double(angle))));
}

template <class T, class CS>
typename kxTArcCircle<T, CS>::Vector kxTArcCircle<T, CS>::GetCornerPoint(int corner) const
{
    const Base& base = this->GetBaseGeometry();
    if (corner == End)
        return GetPointAtAngle(base.GetStartAngle() + base.GetSweepAngle());
    if (corner == Start)
        return GetPointAtAngle(base.GetStartAngle());
    Refuse(L"Unknown ArcCircle corner type.");
}

template class kxTArcCircle<float, kxTAbstractCoordSystem2d<float>>;
template class kxTArcCircle<double, kxTAbstractCoordSystem2d<double>>;
template class kxTArcCircle<float, kxTAbstractCoordSystem3d<float>>;
template class kxTArcCircle<double, kxTAbstractCoordSystem3d<double>>;

#define KX_INSTANTIATE(V, T)                                                                                           \
    template V CalcCircleCenter(const V&, const V&, const V&);                                                         \
    template T CalcArcSweepAngle(const V&, const V&, const V&);                                                        \
    template V BuildOrthogonalOnBase(const V&, const V&);                                                              \
    template misc::kxAutoPointer<kxTAbstractCoordSystem<V>> BuildArcCoordSystem(const V&, const V&, const V&,          \
                                                                                const V&, T);
KX_INSTANTIATE(mathdef::kxTVector2<float>, float)
KX_INSTANTIATE(mathdef::kxTVector2<double>, double)
KX_INSTANTIATE(mathdef::kxTVector3<float>, float)
KX_INSTANTIATE(mathdef::kxTVector3<double>, double)
#undef KX_INSTANTIATE

} // namespace geoDef
