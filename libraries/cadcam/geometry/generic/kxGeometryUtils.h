#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dGeometry.h"

#include <algorithm>
#include <vector>

/// Questions about a geometry or several.
namespace cadcam::kxGeometryUtils
{

/// The z of a flat, horizontal geometry. kxException when its box is higher than the tolerance.
template <class T>
double GetAverageHeight(const kx3dGeometry<T>& geometry, T tolerance);

/// Whether the geometry has no gap larger than the tolerance, none between its ends either.
template <class T>
bool IsGeometryClosed(const kx2dGeometry<T>& geometry, T tolerance);
template <class T>
bool IsGeometryClosed(const kx3dGeometry<T>& geometry, T tolerance);
/// The same, but an empty contour throws kxException.
template <class T>
bool IsClosed(const kx2dContour<T>& contour, T tolerance);
/// Whether every contour is closed.
template <class T>
bool IsClosed(const std::vector<kx2dContour<T>>& contours, T tolerance);

/// For any kind of 3D geometry.
template <class G, class T>
bool AreContoursClosed(const std::vector<G>& geometries, T tolerance)
{
    return std::ranges::all_of(geometries, [&](const G& geometry) { return IsGeometryClosed<T>(geometry, tolerance); });
}
/// For any kind of 2D geometry.
template <class G, class T>
bool AreContoursContinuous(const std::vector<G>& geometries, T tolerance)
{
    return std::ranges::all_of(geometries, [&](const G& geometry) { return geometry.IsContinuous(tolerance); });
}

/// Looks at the elements themselves, not into contours among them.
template <class T>
bool ContainsArc(const kx2dContour<T>& contour);
template <class T>
bool ContainsArc(const kx3dContour<T>& contour);

/// Whether the bounding box is, within rounding, that of the two end points.
template <class T>
bool IsExtentGivenByEndPoints(const kx2dGeometry<T>& geometry);
template <class T>
bool IsExtentGivenByEndPoints(const kx3dGeometry<T>& geometry);
/// For a vector of pointers of any kind to geometries.
template <class Pointer>
bool AreExtentsGivenByEndPoints(const std::vector<Pointer>& geometries)
{
    return std::ranges::all_of(geometries, [](const Pointer& geometry) { return IsExtentGivenByEndPoints(*geometry); });
}

/// Each bound within the tolerance.
template <class T>
bool AreBoxesEqual(const kx2dBoundingBox<T>& a, const kx2dBoundingBox<T>& b, T tolerance);
template <class T>
bool AreBoxesEqual(const kx3dBoundingBox<T>& a, const kx3dBoundingBox<T>& b, T tolerance);

} // namespace cadcam::kxGeometryUtils
