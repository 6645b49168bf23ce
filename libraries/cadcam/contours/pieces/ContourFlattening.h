#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

/// Any geometry as one contour of points, lines and arcs: contours are taken apart at every depth, and
/// polylines into a line for each segment. All elements are new.
namespace cadcam::kx2dContourUtils
{

template <class T>
kx2dContour<T> FlattenContour(const kx2dGeometry<T>& geometry);

/// In another precision. Elements that met exactly still do.
template <class S, class D>
kx2dContour<D> ConvertContourType(const kx2dGeometry<S>& geometry);

} // namespace cadcam::kx2dContourUtils
