#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

/// Predicts how a run of points on a circular arc goes on, in the plane or in space. Points that no
/// circle holds are continued by finite differences.
namespace cadcam
{

enum class ArcStepKind
{
    Radians,
    Degrees,
    Length
};

/// The next point of a quadratic curve taken at equal steps.
template <class Point>
Point ExtrapolatePoint(const Point& a, const Point& b, const Point& c)
{
    return a + decltype(a.x)(3) * (c - b);
}

/// The angles in radians, in [0, pi], between neighbours as seen from the centre of the circle
/// through a, b and c; their distances when there is none.
template <class Point, class T>
void GetArcSteps(const Point& a, const Point& b, const Point& c, const Point& d, T& step1, T& step2, T& step3);

/// The point that lies the step beyond c, in the sense in which the arc runs from a through b to c.
template <class Point, class T>
Point ExtrapolateArcPoint(const Point& a, const Point& b, const Point& c, T step, ArcStepKind kind);

/// Continues the run p by the step, and the run q by as much as the ratio of the last steps of both
/// runs foretells.
template <class Point, class T>
void ExtrapolateArcPointPair(const Point& p0, const Point& q0, const Point& p1, const Point& q1, const Point& p2,
                             const Point& q2, Point& p3, Point& q3, T step, ArcStepKind kind);

} // namespace cadcam
