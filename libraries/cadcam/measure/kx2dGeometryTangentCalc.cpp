/*
 * Finds a vector along a geometry at a parameter by picking the GetDirectionOf overload for its
 * kind. Lines and polylines subtract neighbouring points, while an arc takes a radius vector,
 * turns it to the parameter and then sets it at a right angle. A contour looks up the element at
 * the parameter and goes back through GetDirection with that element's own parameter.
 */
#include "cadcam/measure/kx2dGeometryTangentCalc.h"

#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "misc/errors/kxRangeException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class T>
bool IsAt(T t, T end)
{
    return std::abs(t - end) <= GeometryConstants<T>::relativeTolerance;
}

template <class T>
kxTPoint2d<T> GetDirectionOf(const kx2dPoint<T>&, T)
{
    ThrowNotImplemented();
}

template <class T>
kxTPoint2d<T> GetDirectionOf(const kx2dLine<T>& line, T)
{
    return line.GetEndPoint() - line.GetStartPoint();
}

template <class T>
kxTPoint2d<T> GetDirectionOf(const kx2dArc<T>& arc, T t)
{
    kxTPoint2d<T> radius = (IsAt<T>(t, 1) ? arc.GetEndPoint() : arc.GetStartPoint()) - arc.GetCenter();
    if (!IsAt<T>(t, 0) && !IsAt<T>(t, 1))
    {
        // The radius is still the start vector here, so it is turned by the share t of the sweep:
        // 90 degrees and t = 0.5 turn it by 45.
        const double angle = arc.GetSweepAngle() * measures::radiansPerDegree<T> * t;
        const T cosine = static_cast<T>(mathdef::FastCos(angle));
        const T sine = static_cast<T>(mathdef::FastSin(angle));
        radius = {radius.x * cosine - radius.y * sine, radius.x * sine + radius.y * cosine};
        if (radius == kxTPoint2d<T>())
            ThrowNullVectorNormalization();
    }
    // A quarter turn in the sense of travel: the radius (1, 0) gives (0, 1) counterclockwise and
    // (0, -1) clockwise.
    return arc.IsClockwise() ? kxTPoint2d<T>(radius.y, -radius.x) : kxTPoint2d<T>(-radius.y, radius.x);
}

template <class T>
kxTPoint2d<T> GetDirectionOf(const kx2dPolyLine<T>& polyLine, T t)
{
    const auto refuse = [](const wchar_t* text)
    {
        const wchar_t* const scalar = std::is_same_v<T, float> ? L"float" : L"double";
        throw misc::kxException(0, misc::kxstring(L"cadcam::kx2dGeometryTangentCalc<") + scalar +
                                       L">::kxDirectionCalcVisitor::Visit: " + text);
    };
    const auto& points = polyLine.GetPoints();
    // Both ends need two points: the first segment answers at 0, the last at 1.
    if (points.size() < 2)
        refuse(L"Can't determine tangent for empty polyline");
    if (!IsAt<T>(t, 0) && !IsAt<T>(t, 1))
        refuse(L"Custom parameter direction is not implemented!");
    return IsAt<T>(t, 0) ? points[1] - points[0] : points.back() - points[points.size() - 2];
}

/// Where two elements meet, the earlier one counts.
template <class T>
kxTPoint2d<T> GetDirectionOf(const kx2dContour<T>& contour, T t)
{
    using Calculator = kx2dGeometryTangentCalc<T>;
    const auto& elements = contour.GetElements();
    if (elements.empty())
        throw misc::kxException(0, L"Can't determine tangent for empty contour");
    if (IsAt<T>(t, 0))
        return Calculator::GetDirection(*elements.front(), 0);
    if (IsAt<T>(t, 1))
        return Calculator::GetDirection(*elements.back(), 1);

    const T target = contour.GetLength() * t;
    T passed = 0;
    for (const auto& element : elements)
    {
        const T length = element->GetLength();
        // With elements 4 and 6 long and t = 0.4 the target is 4, so the first element answers at
        // its parameter 1. The tolerance can accept an element that ends just short of the target,
        // where the quotient exceeds 1; without the clamp GetDirection would throw. Elements
        // without length are passed over, as they can't be divided by.
        if (length > 0 && passed + length >= target - GeometryConstants<T>::relativeTolerance)
            return Calculator::GetDirection(*element, std::clamp<T>((target - passed) / length, 0, 1));
        passed += length;
    }
    throw misc::kxException(0, L"Can't reach geometry with needed param");
}

} // namespace

template <class T>
kxTPoint2d<T> kx2dGeometryTangentCalc<T>::GetDirection(const kx2dGeometry<T>& geometry, T t)
{
    if (t < 0 || t > 1)
        throw misc::kxRangeException<T>(0, 1, t, 0);
    kxTPoint2d<T> direction;
    VisitKind(geometry, [&](const auto& kind) { direction = GetDirectionOf(kind, t); });
    return direction;
}

template class kx2dGeometryTangentCalc<float>;
template class kx2dGeometryTangentCalc<double>;

} // namespace cadcam
