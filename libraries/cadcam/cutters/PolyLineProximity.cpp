/*
 * Measures how near points and polylines come to each other, from distances to single segments. In
 * the plane, ArePolyLinesWithinDistance tries the points of both polylines through
 * HasVertexWithinDistance before it looks for a crossing; in space it asks for the smallest
 * distance directly.
 */
#include "cadcam/cutters/PolyLineProximity.h"

#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <cmath>

namespace intersect
{

using namespace cadcam;

template <class PolyLine>
bool IsPointWithinDistance(const PointOf<PolyLine>& point, const PolyLine& polyLine, ScalarOf<PolyLine> distance)
{
    const auto& points = polyLine.GetPoints();
    ScalarOf<PolyLine> t;
    PointOf<PolyLine> closest;
    // The distance is compared squared, so without the check a negative one would pass for its
    // opposite, -2 for 2. A polyline of fewer than two points has no segment and gives false.
    for (std::size_t i = 1; i < points.size() && distance >= 0; ++i)
        if (kxMinSquaredDistance::CalculatePointToSegment(point, points[i - 1], points[i], t, closest) <=
            distance * distance)
            return true;
    return false;
}

template <class T>
bool HasVertexWithinDistance(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b, std::type_identity_t<T> distance)
{
    if (b.GetPoints().empty())
        return false;
    // The box is a copy, so inflating it leaves the caller's alone. For a segment from (0, 0) to
    // (10, 0) and a distance of 2, the point (11.9, 1.9) passes the box but fails the exact test
    // below, with 7.22 against 4.
    const auto isInside = [distance](const kxTPoint2d<T>& point, kx2dBoundingBox<T> box)
    {
        return GetPointLocation(point, box.Inflate(distance, distance), GeometryConstants<T>::relativeTolerance) ==
               PointLocation::Inside;
    };
    const kx2dBoundingBox<T> box = b.GetBoundingBox();
    for (const kxTPoint2d<T>& point : a.GetPoints())
        if (isInside(point, box))
            for (auto segment = b.LinesBegin(); segment != b.LinesEnd(); ++segment)
                if (isInside(point, segment->GetBoundingBox()) &&
                    kxMinSquaredDistance::CalculateToGeometry(point, *segment) <= distance * distance)
                    return true;
    return false;
}

template <class T>
bool ArePolyLinesWithinDistance(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b, std::type_identity_t<T> distance)
{
    // Segments that don't cross are nearest at an end of one of them, hence the points both ways.
    // Two that cross at their middles can have far ends, which the last check catches.
    return HasVertexWithinDistance(a, b, distance) || HasVertexWithinDistance(b, a, distance) ||
           kxIsIntersect::CheckPolyLines(a, b);
}

template <class T>
bool ArePolyLinesWithinDistance(const kx3dPolyLine<T>& a, const kx3dPolyLine<T>& b, std::type_identity_t<T> distance)
{
    // Rounding may push the squared distance below zero, where the root would be NaN and the
    // comparison false. Taking the root instead of squaring the distance also makes a negative
    // distance fail.
    return std::sqrt(std::max<T>(kxMinSquaredDistance::CalculateToGeometry(a, b), 0)) <= distance;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsPointWithinDistance(const kxTPoint2d<T>&, const kx2dPolyLine<T>&, T);                              \
    template bool IsPointWithinDistance(const kxTPoint3d<T>&, const kx3dPolyLine<T>&, T);                              \
    template bool HasVertexWithinDistance(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&, T);                          \
    template bool ArePolyLinesWithinDistance(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&, T);                       \
    template bool ArePolyLinesWithinDistance(const kx3dPolyLine<T>&, const kx3dPolyLine<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace intersect
