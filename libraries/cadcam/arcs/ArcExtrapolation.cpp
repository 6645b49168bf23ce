/*
 * Continues runs of points along the circle through their last three points. GetArcSteps measures
 * the steps already taken, ExtrapolateArcPoint adds one step of a given size, and
 * ExtrapolateArcPointPair combines both to keep a second run in pace with the first. The overloads
 * of GetAngle and Turn hide the difference between plane and space from these templates.
 */
#include "cadcam/arcs/ArcExtrapolation.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
T GetAngle(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return std::abs(GetSignedAngleInRad2d(a, b));
}
template <class T>
T GetAngle(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    return GetAngleInRad3d(a, b);
}

/// Turns the vector in the sense in which the path a, b, c turns.
template <class T>
kxTPoint2d<T> Turn(const kxTPoint2d<T>& vector, T angle, const kxTPoint2d<T>& ab, const kxTPoint2d<T>& bc)
{
    // A negative cross product means a clockwise path. With an angle of pi/2 the vector (1, 0)
    // becomes (0, 1) on a left turn and (0, -1) on a right turn.
    const T sine = CrossProduct(ab, bc) < 0 ? -std::sin(angle) : std::sin(angle);
    return vector * std::cos(angle) + kxTPoint2d<T>(-vector.y, vector.x) * sine;
}
template <class T>
kxTPoint3d<T> Turn(const kxTPoint3d<T>& vector, T angle, const kxTPoint3d<T>& ab, const kxTPoint3d<T>& bc)
{
    // The caller has found a circle through the points, so the axis has a direction. The vector
    // lies in the plane of that circle, at right angles to the axis, which is why the rotation
    // needs no term along the axis.
    const kxTPoint3d<T> axis = CrossProduct(ab, bc).GetNormalized();
    return vector * std::cos(angle) + CrossProduct(axis, vector) * std::sin(angle);
}

} // namespace

template <class Point, class T>
void GetArcSteps(const Point& a, const Point& b, const Point& c, const Point& d, T& step1, T& step2, T& step3)
{
    Point center;
    T radius;
    const bool onCircle = GetCircleThroughPoints(a, b, c, center, radius);
    const auto getStep = [&](const Point& from, const Point& to)
    { return onCircle ? GetAngle(from - center, to - center) : (to - from).Length(); };
    step1 = getStep(a, b);
    step2 = getStep(b, c);
    step3 = getStep(c, d);
}

template <class Point, class T>
Point ExtrapolateArcPoint(const Point& a, const Point& b, const Point& c, T step, ArcStepKind kind)
{
    Point center;
    T radius;
    // Without a circle the step and its kind are ignored: 0, 1, 4 goes on with 0 + 3 * (4 - 1) =
    // 9.
    if (!GetCircleThroughPoints(a, b, c, center, radius))
        return ExtrapolatePoint(a, b, c);
    // Turn needs radians. A length of 2 on a radius of 4 becomes 0.5.
    if (kind == ArcStepKind::Degrees)
        step *= measures::radiansPerDegree<T>;
    else if (kind == ArcStepKind::Length)
        step /= radius;
    return center + Turn(c - center, step, b - a, c - b);
}

template <class Point, class T>
void ExtrapolateArcPointPair(const Point& p0, const Point& q0, const Point& p1, const Point& q1, const Point& p2,
                             const Point& q2, Point& p3, Point& q3, T step, ArcStepKind kind)
{
    const Point next = ExtrapolateArcPoint(p0, p1, p2, step, kind);
    T pStep1, pStep2, pStep3, qStep1, qStep2, unused;
    GetArcSteps(p0, p1, p2, next, pStep1, pStep2, pStep3);
    GetArcSteps(q0, q1, q2, next, qStep1, qStep2, unused);

    // Carries the change of the ratio on in a straight line. With p steps of 0.1 and 0.1 and q
    // steps of 0.2 and 0.3 the ratios are 2 and 3, so the next is 2 * 3 - 2 = 4. If the first p
    // step is zero, the last ratio is kept; if the second is zero, q gets a zero step.
    T ratio = 0;
    if (pStep2 != 0)
        ratio = pStep1 == 0 ? qStep2 / pStep2 : 2 * qStep2 / pStep2 - qStep1 / pStep1;
    q3 = ExtrapolateArcPoint(q0, q1, q2, ratio * pStep3, ArcStepKind::Radians);
    // Written last, after the inputs have been read, so p3 and q3 may refer to points of the runs.
    p3 = next;
}

#define KX_INSTANTIATE(Point, T)                                                                                       \
    template void GetArcSteps(const Point&, const Point&, const Point&, const Point&, T&, T&, T&);                     \
    template Point ExtrapolateArcPoint(const Point&, const Point&, const Point&, T, ArcStepKind);                      \
    template void ExtrapolateArcPointPair(const Point&, const Point&, const Point&, const Point&, const Point&,        \
                                          const Point&, Point&, Point&, T, ArcStepKind);
KX_INSTANTIATE(kxTPoint2d<float>, float)
KX_INSTANTIATE(kxTPoint2d<double>, double)
KX_INSTANTIATE(kxTPoint3d<float>, float)
KX_INSTANTIATE(kxTPoint3d<double>, double)
#undef KX_INSTANTIATE

} // namespace cadcam
