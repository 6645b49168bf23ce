#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"

/// Projections onto the xy plane.
namespace cadcam
{

template <class T>
kx2dPoint<T> To2dPoint(const kx3dPoint<T>& point);
template <class T>
kx2dLine<T> To2dLine(const kx3dLine<T>& line);
/// "Arc end points are in conflict with other data." when the arc isn't parallel to the plane.
template <class T>
kx2dArc<T> To2dArc(const kx3dArc<T>& arc);
/// Points that coincide in the plane with the one before them are dropped.
template <class T>
kx2dPolyLine<T> To2dPolyLine(const kx3dPolyLine<T>& polyLine);
/// A contour of lines and arcs; any other element throws "Not implemented".
template <class T>
kx2dContour<T> To2dContour(const kx3dContour<T>& contour);
template <class T>
kx2dBoundingBox<T> To2dBoundingBox(const kx3dBoundingBox<T>& box);

} // namespace cadcam
