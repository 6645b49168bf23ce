/*
 * Helps to build and replace contour elements: one function makes a full circle from two opposite
 * points, the other tells whether a changed element still runs where the old one did.
 */
#include "cadcam/contours/ElementBuilding.h"

#include "cadcam/geometry/AngleHelpers.h"
#include "cadcam/measure/kxGeometryEvaluator.h"

#include <algorithm>

namespace cadcam
{

// The two points are the ends of a diameter: (10, 0) and (0, 0) give the centre (5, 0) and radius
// 5. Start and end are the same point, so only the sweep of 360 or -360 tells the circle from an
// empty arc.
template <class T>
kx2dArc<T> MakeFullCircle(const kxTPoint2d<T>& start, const kxTPoint2d<T>& opposite, bool clockwise)
{
    const kxTPoint2d<T> center = (start + opposite) * T(0.5);
    return kx2dArc<T>(center, (start - center).Length(), GetPolarAngleDeg2d(start - center), clockwise ? -360 : 360,
                      start, start, GeometryConstants<T>::largestRadius);
}

template <class T>
bool KeepsItsPlace(const kx2dGeometry<T>& before, const kx2dGeometry<T>& after)
{
    // The larger shift of the two ends sets the scale. If an end moved by 0.1, points in between
    // may move by 0.2; if neither moved, only rounding is allowed.
    const T moved = std::max((after.GetStartPoint() - before.GetStartPoint()).Length(),
                             (after.GetEndPoint() - before.GetEndPoint()).Length());
    const auto isAllowed = [&](T distance, const kxTPoint2d<T>& point)
    {
        const T rounding = 10 * GeometryConstants<T>::relativeTolerance * (1 + point.Length() + before.GetLength());
        return distance <= 2 * moved + rounding;
    };
    // When one element has shrunk to a point, the length of the other is compared instead. A line
    // of 0.1 that collapses into its start passes, but a full circle that vanishes doesn't, as its
    // ends haven't moved.
    if (before.GetLength() == 0 || after.GetLength() == 0)
        return isAllowed(std::max(before.GetLength(), after.GetLength()), before.GetStartPoint());
    const auto isNear = [&](T t)
    {
        const kxTPoint2d<T> point = kxGeometryEvaluator::GetPointFromParameter(before, t);
        return isAllowed((kxGeometryEvaluator::GetPointFromParameter(after, t) - point).Length(), point);
    };
    // Equal ends don't prove an equal course, as an arc may bulge to the other side. Points at the
    // same parameter are therefore compared in between.
    return isNear(T(0.25)) && isNear(T(0.5)) && isNear(T(0.75));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dArc<T> MakeFullCircle(const kxTPoint2d<T>&, const kxTPoint2d<T>&, bool);                              \
    template bool KeepsItsPlace(const kx2dGeometry<T>&, const kx2dGeometry<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
