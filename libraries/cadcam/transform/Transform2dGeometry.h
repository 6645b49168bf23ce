#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/plane/Visitors2d.h"

/// Transformed copies of 2D geometry. Of a placement in the plane only the first two rows are read.
/// Contours: kx2dContourTransformationVisitor.
namespace cadcam
{

template <class T>
kxTPoint2d<T> Transform2dPoint(const kxTPoint2d<T>& point, const kxMatrix<T, 3, 3>& matrix);
template <class T>
kx2dLine<T> Transform2dLine(const kx2dLine<T>& line, const kxMatrix<T, 3, 3>& matrix);
/// Its end points are those of the source, transformed, so joints stay joints. A matrix that turns
/// the circle into an ellipse throws "Arc end points are in conflict with other data." unless both
/// ends still fit a circle.
template <class T>
kx2dArc<T> Transform2dArc(const kx2dArc<T>& arc, const kxMatrix<T, 3, 3>& matrix);
/// Points that coincide with the one before them are dropped; a closed polyline stays closed. A
/// polyline of one point throws "Not implemented".
template <class T>
kx2dPolyLine<T> Transform2dPolyLine(const kx2dPolyLine<T>& polyLine, const kxMatrix<T, 3, 3>& matrix);

} // namespace cadcam
