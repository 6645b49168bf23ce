#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "cadcam/geometry/space/Visitors3d.h"

/// Transformed copies of 3D geometry. Any other object: kx3dObjectTransformation.
namespace cadcam::kx3dTransformationFactory
{

template <class T>
kxTPoint3d<T> TransformPoint(const kxTPoint3d<T>& point, const kxMatrix<T, 4, 4>& matrix)
{
    kxTPoint3d<T> result = point;
    result.Transform(matrix);
    return result;
}
template <class T>
kx3dLine<T> TransformLine(const kx3dLine<T>& line, const kxMatrix<T, 4, 4>& matrix);
/// kxException when the matrix isn't affine, or makes the two radii of the arc differ.
template <class T>
kx3dArc<T> Transform(const kx3dArc<T>& arc, const kxMatrix<T, 4, 4>& matrix);
/// Points that coincide with the one before them are dropped.
template <class T>
kx3dPolyLine<T> TransformPolyLine(const kx3dPolyLine<T>& polyLine, const kxMatrix<T, 4, 4>& matrix);
/// A contour of lines and arcs; any other element throws "Not implemented".
template <class T>
kx3dContour<T> TransformContour(const kx3dContour<T>& contour, const kxMatrix<T, 4, 4>& matrix);

} // namespace cadcam::kx3dTransformationFactory
