#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"

/// Places 2D geometry in a horizontal plane.
namespace cadcam
{

template <class T>
kx3dPoint<T> To3dPoint(const kx2dPoint<T>& point, T height = 0);
template <class T>
kx3dLine<T> To3dLine(const kx2dLine<T>& line, T height = 0);
/// A full circle throws kxException: no single arc in space holds it.
template <class T>
kx3dArc<T> To3dArc(const kx2dArc<T>& arc, T height = 0);
/// Points that coincide with the one before them are dropped.
template <class T>
kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>& polyLine, T height = 0);
/// In the plane through the start of the axis and perpendicular to it, the origin on that start.
template <class T>
kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>& polyLine, const kx3dLine<T>& axis);
/// A contour of lines and arcs; any other element throws "Not implemented". A full circle becomes
/// two arcs.
template <class T>
kx3dContour<T> To3dContour(const kx2dContour<T>& contour, T height = 0);

} // namespace cadcam
