/*
 * Builds full circles and judges whether one element can stand in for another. Both checks look at
 * a few chosen points instead of the whole course: for an arc against a line those that can be
 * farthest away, for a rebuilt element those at a quarter, half and three quarters.
 */
#include "cadcam/contours/pieces/ElementBuilding.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class T>
bool PassesAngle(const kx2dArc<T>& arc, T angle)
{
    // Measures the turn in the direction of travel. For a clockwise arc from 90 with a sweep of
    // -60, the angle 45 gives 45 and is passed; 100 gives -10, which becomes 350, and is not.
    const T turn = arc.IsClockwise() ? arc.GetStartAngle() - angle : angle - arc.GetStartAngle();
    return measures::FloorModulo<T>(turn, 360) <= std::abs(arc.GetSweepAngle());
}

} // namespace

template <class T>
kx2dArc<T> MakeFullCircle(const kxTPoint2d<T>& start, const kxTPoint2d<T>& opposite, bool clockwise)
{
    const kxTPoint2d<T> center = (start + opposite) * T(0.5);
    return kx2dArc<T>(center, (start - center).Length(), GetPolarAngleDeg2d(start - center), clockwise ? -360 : 360,
                      start, start, GeometryConstants<T>::largestRadius);
}

template <class T>
bool IsArcNearLine(const kx2dArc<T>& arc, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, T tolerance)
{
    const kx2dLine<T> line(start, end);
    const auto isNear = [&](const kxTPoint2d<T>& point)
    {
        return std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, line)) <=
               tolerance + GeometryConstants<T>::relativeTolerance;
    };
    // The farthest point is an end, or lies straight across the line or straight away from one of its ends.
    const kxTPoint2d<T> across(start.y - end.y, end.x - start.x);
    // For the line from (0, 0) to (10, 0) and the short arc between its ends around (5, -12) with
    // radius 13, only the direction at 90 degrees is passed. It gives (5, 1), so a tolerance of 1
    // is enough and 0.5 isn't.
    for (const kxTPoint2d<T>& direction : {across, -across, arc.GetCenter() - start, arc.GetCenter() - end})
    {
        const T angle = GetPolarAngleDeg2d(direction);
        if (PassesAngle(arc, angle) && !isNear(arc.GetPointAtAngle(angle)))
            return false;
    }
    return isNear(arc.GetStartPoint()) && isNear(arc.GetEndPoint());
}

template <class T>
bool StaysNear(const kx2dGeometry<T>& before, const kx2dGeometry<T>& after, T distance)
{
    // Rounding grows with the coordinates and the length, so the allowance does too: a start 1000
    // from the origin and a length of 99 add 11000 relative tolerances.
    const T size = before.GetStartPoint().Length() + before.GetLength();
    distance += 10 * GeometryConstants<T>::relativeTolerance * (1 + size);
    if (before.GetLength() == 0 || after.GetLength() == 0)
        return std::max(before.GetLength(), after.GetLength()) <= distance;
    const auto isNear = [&](T t)
    {
        return (kxGeometryEvaluator::GetPointFromParameter(after, t) -
                kxGeometryEvaluator::GetPointFromParameter(before, t))
                   .Length() <= distance;
    };
    // If a sweep of 359 at radius 10 turns into one of 1, the halfway points lie about 20 apart.
    return isNear(T(0.25)) && isNear(T(0.5)) && isNear(T(0.75));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dArc<T> MakeFullCircle(const kxTPoint2d<T>&, const kxTPoint2d<T>&, bool);                              \
    template bool IsArcNearLine(const kx2dArc<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&, T);                     \
    template bool StaysNear(const kx2dGeometry<T>&, const kx2dGeometry<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
