#pragma once

#include "cadcam/geometry/algebra/GeometryConstants.h"
#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"

#include <vector>

/// Compare the length of a geometry of any kind with a bound, and sum no more of a polyline or a
/// contour than that needs. A total that is asked for is written only when all of it was summed.
namespace cadcam
{

/// Whether the length exceeds the given one by more than the tolerance.
template <class T>
bool IsGeometryLongerThan(const kx2dGeometry<T>& geometry, T length,
                          T tolerance = GeometryConstants<T>::relativeTolerance, T* total = nullptr);
template <class T>
bool IsGeometryLongerThan(const kx3dGeometry<T>& geometry, T length,
                          T tolerance = GeometryConstants<T>::relativeTolerance, T* total = nullptr);
/// Of all arcs together.
template <class T>
bool AreArcsLongerThan(const std::vector<kx2dArc<T>>& arcs, T length,
                       T tolerance = GeometryConstants<T>::relativeTolerance, T* total = nullptr);

/// Whether the length is more than nothing; a length that is not a number is.
template <class T>
bool IsGeometryLengthAbove(const kx2dGeometry<T>& geometry, T tolerance, T* total = nullptr);
template <class T>
bool IsGeometryLengthAbove(const kx3dGeometry<T>& geometry, T tolerance, T* total = nullptr);

template <class T>
bool IsGeometryLengthBelow(const kx2dGeometry<T>& geometry, T tolerance)
{
    return !IsGeometryLengthAbove(geometry, tolerance);
}
template <class T>
bool IsGeometryLengthBelow(const kx3dGeometry<T>& geometry, T tolerance)
{
    return !IsGeometryLengthAbove(geometry, tolerance);
}

/// At most 1e-6 in float, 1e-12 in double.
template <class T>
bool IsZeroLengthGeometry(const kx2dGeometry<T>& geometry)
{
    return IsGeometryLengthBelow(geometry, GeometryConstants<T>::relativeTolerance);
}
template <class T>
bool IsZeroLengthGeometry(const kx3dGeometry<T>& geometry)
{
    return IsGeometryLengthBelow(geometry, GeometryConstants<T>::relativeTolerance);
}

} // namespace cadcam
