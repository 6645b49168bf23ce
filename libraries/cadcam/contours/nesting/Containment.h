#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/intersect/regions/PointLocation.h"

#include <vector>

/// Whether one closed region lies inside another. Their boundaries may touch and run along each other,
/// so every region lies inside itself.
namespace cadcam
{

/// Nothing lies inside an empty contour. An open one throws kxException, and so does an empty inner one.
template <class T>
bool IsContourInsideContour(const kx2dContour<T>& outer, const kx2dContour<T>& inner);
/// The same; but the inner polyline may be open, and only an equal one lies inside a single point.
template <class T>
bool IsPolygonInsidePolygon(const kx2dPolyLine<T>& outer, const kx2dPolyLine<T>& inner);

/// Regions of several boundaries, which must not touch those of the other region. No outer boundary may
/// lie inside the inner region, so nothing fits around a hole.
template <class T>
bool IsPolygonSetInsidePolygonSet(const std::vector<kx2dPolyLine<T>>& outer, const std::vector<kx2dPolyLine<T>>& inner);
/// Whether all of the polylines start at this location in the region.
template <class T>
bool AreStartPointsLocatedAs(const std::vector<kx2dPolyLine<T>>& polyLines, const std::vector<kx2dPolyLine<T>>& region,
                             PointLocation location);

/// Exactly, point by point.
template <class T>
bool IsPolyLineEqual(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b)
{
    return a == b;
}

/// Whether a lies inside b, in the plane or in space.
template <class Point>
bool IsBoxInsideBox(const kxBoundingBox<Point>& a, const kxBoundingBox<Point>& b)
{
    return detail::AllAxes(&a.min, [&](auto axis) { return a.min.*axis >= b.min.*axis && a.max.*axis <= b.max.*axis; });
}

} // namespace cadcam
