/*
 * Finds how far a plane geometry reaches from the origin along either axis. The public method
 * dispatches on the concrete kind to an overload, and the one for contours calls the public method
 * again for each element, so nested contours work too.
 */
#include "cadcam/geometry/algebra/kxScaleCalculator.h"

#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
T GetPointScale(const kxTPoint2d<T>& point)
{
    return std::max(std::abs(point.x), std::abs(point.y));
}

// Starting from 0 gives an empty polyline the scale 0.
template <class T>
T GetKindScale(const kx2dPolyLine<T>& polyLine)
{
    T scale = 0;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        scale = std::max(scale, GetPointScale(point));
    return scale;
}

template <class T>
T GetKindScale(const kx2dContour<T>& contour)
{
    T scale = 0;
    for (const auto& element : contour.GetElements())
        scale = std::max(scale, kxScaleCalculator<T>::GetScale(*element));
    return scale;
}

// Bounds both axes at once: centre (3, -4) and radius 2 give 4 + 2 = 6, the reach of the circle
// down to y = -6.
template <class T>
T GetKindScale(const kx2dArc<T>& arc)
{
    return GetPointScale(arc.GetCenter()) + arc.GetRadius();
}

/// Of lines and points.
template <class T>
T GetKindScale(const kx2dGeometry<T>& geometry)
{
    return std::max(GetPointScale(geometry.GetStartPoint()), GetPointScale(geometry.GetEndPoint()));
}

} // namespace

template <class T>
T kxScaleCalculator<T>::GetScale(const kx2dGeometry<T>& geometry)
{
    T scale = 0;
    VisitKind(geometry, [&](const auto& kind) { scale = GetKindScale(kind); });
    return scale;
}

template struct kxScaleCalculator<float>;
template struct kxScaleCalculator<double>;

} // namespace cadcam
