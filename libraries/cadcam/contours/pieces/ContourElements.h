#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <memory>
#include <vector>

/// Contours as collections of elements.
namespace cadcam::kx2dContourUtils
{

template <class T>
using GeometryPointers = std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>;
template <class T>
using SharedGeometryPointers = std::vector<std::shared_ptr<kx2dGeometry<T>>>;

/// Copies of the elements, contour after contour.
template <class T>
GeometryPointers<T> GetGeometries(const kx2dContour<T>& contour);
template <class T>
GeometryPointers<T> GetGeometries(const std::vector<kx2dContour<T>>& contours);
template <class T>
SharedGeometryPointers<T> GetSharedGeometries(const kx2dContour<T>& contour);
template <class T>
SharedGeometryPointers<T> GetSharedGeometries(const std::vector<kx2dContour<T>>& contours);

/// The arcs themselves, for reading only. Doesn't look into contours among the elements.
template <class T>
GeometryPointers<T> CollectArcs(const std::vector<kx2dContour<T>>& contours);

/// The first geometry that passes the point and doesn't just end there; so where two geometries of a
/// chain meet, the later one. Empty when there is none.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> FindGeometryThroughPoint(const kxTPoint2d<T>& point,
                                                              const GeometryPointers<T>& geometries);
template <class T>
bool IsPointOnGeometryAfterStart(const kxTPoint2d<T>& point, const kx2dGeometry<T>& geometry);

/// Of all contours or polylines together.
template <class Chain>
kx2dBoundingBox<ScalarOf<Chain>> GetBoundingBox(const std::vector<Chain>& chains)
{
    kx2dBoundingBox<ScalarOf<Chain>> box;
    for (const Chain& chain : chains)
        box.Extend(chain.GetBoundingBox());
    return box;
}

} // namespace cadcam::kx2dContourUtils
