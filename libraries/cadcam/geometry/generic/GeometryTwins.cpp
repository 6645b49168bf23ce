/*
 * Compares two plane geometries by kind and then by course. AreTwins visits the first and, inside
 * that, the second, so that overload resolution on both concrete types picks the AreSame to run;
 * the general one answers for mixed kinds and for points. Lines and arcs go through HaveSameEnds,
 * and contours call AreTwins again for each pair of elements.
 */
#include "cadcam/geometry/generic/GeometryTwins.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

/// Of different kinds, or of points.
template <class A, class B>
bool AreSame(const A&, const B&)
{
    return false;
}

template <class T>
bool HaveSameEnds(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, const kxTPoint2d<T>& fromMiddle)
{
    // The larger scale of the two counts, so the result doesn't depend on the order of the
    // arguments. Each coordinate is compared by itself, not the distance. Start is held against
    // start, so a line and its reverse aren't twins unless they are shorter than the tolerance.
    const T tolerance = GeometryConstants<T>::relativeTolerance *
                        std::max(kxScaleCalculator<T>::GetScale(a), kxScaleCalculator<T>::GetScale(b));
    const auto isNothing = [tolerance](const kxTPoint2d<T>& difference)
    { return std::abs(difference.x) <= tolerance && std::abs(difference.y) <= tolerance; };
    return isNothing(a.GetStartPoint() - b.GetStartPoint()) && isNothing(a.GetEndPoint() - b.GetEndPoint()) &&
           isNothing(fromMiddle);
}
template <class T>
bool AreSame(const kx2dLine<T>& a, const kx2dLine<T>& b)
{
    return HaveSameEnds<T>(a, b, {});
}
template <class T>
bool AreSame(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    // Circles can have all three points in common and run round in opposite ways.
    return HaveSameEnds<T>(a, b, a.GetMiddlePoint() - b.GetMiddlePoint()) && a.IsClockwise() == b.IsClockwise();
}
template <class T>
bool AreSame(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    // Given both ends, std::equal also rejects contours of different length, and two empty ones
    // are twins. A contour that holds a point isn't even a twin of itself, and a polyline among
    // the compared elements throws.
    return std::equal(a.GetElements().begin(), a.GetElements().end(), b.GetElements().begin(), b.GetElements().end(),
                      [](const auto& first, const auto& second) { return AreTwins<T>(*first, *second); });
}

} // namespace

template <class T>
bool AreTwins(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second)
{
    bool areTwins = false;
    VisitKind(first,
              [&](const auto& a)
              {
                  VisitKind(second,
                            [&](const auto& b)
                            {
                                // One polyline is enough to throw, even against a line, where the
                                // general AreSame would have said false. The parameters are const
                                // references, so the types compared must be too.
                                constexpr bool isAnyPolyLine = std::is_same_v<decltype(a), const kx2dPolyLine<T>&> ||
                                                               std::is_same_v<decltype(b), const kx2dPolyLine<T>&>;
                                if constexpr (isAnyPolyLine)
                                    ThrowNotImplemented();
                                else
                                    areTwins = AreSame(a, b);
                            });
              });
    return areTwins;
}

template bool AreTwins(const kx2dGeometry<float>&, const kx2dGeometry<float>&);
template bool AreTwins(const kx2dGeometry<double>&, const kx2dGeometry<double>&);

} // namespace cadcam
