#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"

namespace cadcam
{

/// The direction in which a geometry runs on from start to end.
template <class T>
class kx2dGeometryTangentCalc
{
public:
    /// At a parameter in [0, 1], which runs along the length. The result isn't of unit length: it is a
    /// whole line or segment, or as long as the radius of an arc. A polyline has a direction at its
    /// ends only, a point none.
    static kxTPoint2d<T> GetDirection(const kx2dGeometry<T>& geometry, T t);
};

extern template class kx2dGeometryTangentCalc<float>;
extern template class kx2dGeometryTangentCalc<double>;

} // namespace cadcam
