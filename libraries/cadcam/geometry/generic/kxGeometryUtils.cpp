/*
 * Answers questions about closure, height, arcs and extents from what a geometry reports about
 * itself: its box, end points, continuity and elements. The public functions are thin; plane and
 * space variants meet in the helper templates of the unnamed namespace, where detail::AllAxes runs
 * one test over the coordinates of either space. Nothing is changed or kept between calls.
 */
#include "cadcam/geometry/generic/kxGeometryUtils.h"

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam::kxGeometryUtils
{

namespace
{

// Both halves are needed, because a contour's IsContinuous ignores the gap between its last and
// first element. That gap is compared squared, which saves a root: with tolerance 0.1 a gap of
// (0.03, 0.04) gives 0.0025 <= 0.01 and counts as closed.
template <class Geometry, class T>
bool IsClosedWithin(const Geometry& geometry, T tolerance)
{
    return geometry.IsContinuous(tolerance) &&
           (geometry.GetEndPoint() - geometry.GetStartPoint()).SquaredLength() <= tolerance * tolerance;
}

template <class Box, class T>
bool AreBoundsEqual(const Box& a, const Box& b, T tolerance)
{
    return detail::AllAxes(&a.min,
                           [&](auto axis) {
                               // axis is a pointer to a coordinate member, so the line tests min
                               // and max of one axis. The limit itself still passes, while a NaN
                               // bound makes the boxes unequal.
                               return std::abs(a.min.*axis - b.min.*axis) <= tolerance &&
                                      std::abs(a.max.*axis - b.max.*axis) <= tolerance;
                           });
}

// Tells whether the geometry stays inside the box spanned by its ends. A polyline (0,0), (1,1),
// (2,3) does; (0,0), (1,3), (2,0) doesn't, since its box reaches y = 3 and its ends only y = 0.
template <class T, class Geometry>
bool IsExtentThatOfEndPoints(const Geometry& geometry)
{
    const auto& box = geometry.GetBoundingBox();
    const std::remove_cvref_t<decltype(box)> ends(geometry.GetStartPoint(), geometry.GetEndPoint());
    // Rounding errors grow with the size of the coordinates, so the tolerance is relative to the
    // largest absolute bound of both boxes. Bounds from (-200, 0) to (100, 50) give a scale of
    // 200. If all bounds are 0 the tolerance is 0 too, and the equal boxes still pass.
    T scale = 0;
    detail::AllAxes(&box.min,
                    [&](auto axis)
                    {
                        scale = std::max({scale, std::abs(box.min.*axis), std::abs(box.max.*axis),
                                          std::abs(ends.min.*axis), std::abs(ends.max.*axis)});
                        // This pass only gathers the maximum and has nothing to refuse.
                        return true;
                    });
    return AreBoundsEqual(ends, box, scale * GeometryConstants<T>::relativeTolerance);
}

} // namespace

template <class T>
double GetAverageHeight(const kx3dGeometry<T>& geometry, T tolerance)
{
    const kx3dBoundingBox<T>& box = geometry.GetBoundingBox();
    // Written as a negated >= so that a NaN height or tolerance is refused as well.
    if (!(tolerance >= std::abs(box.min.z - box.max.z)))
        throw misc::kxException(0, L"cadcam::kxGeometryUtils::GetAverageHeight: Geometry should be planar and normal "
                                   L"to machining direction.");
    // The middle of the remaining height: a box from z = 4 to z = 5, let through by a tolerance of
    // 1, gives 4.5.
    return static_cast<double>(box.max.z + box.min.z) / 2;
}

template <class T>
bool IsGeometryClosed(const kx2dGeometry<T>& geometry, T tolerance)
{
    return IsClosedWithin(geometry, tolerance);
}

template <class T>
bool IsGeometryClosed(const kx3dGeometry<T>& geometry, T tolerance)
{
    return IsClosedWithin(geometry, tolerance);
}

template <class T>
bool IsClosed(const kx2dContour<T>& contour, T tolerance)
{
    // Tested before IsClosedWithin, which could ask the contour for end points it doesn't have.
    if (contour.GetElements().empty())
        throw misc::kxException(0, L"cadcam::kxGeometryUtils::IsClosed: Can't define if empty contour is closed.");
    return IsClosedWithin(contour, tolerance);
}

template <class T>
bool IsClosed(const std::vector<kx2dContour<T>>& contours, T tolerance)
{
    // True for an empty vector. An empty contour throws, unless an open one before it has already
    // ended the search.
    return std::ranges::all_of(contours, [&](const kx2dContour<T>& contour) { return IsClosed(contour, tolerance); });
}

template <class T>
bool ContainsArc(const kx2dContour<T>& contour)
{
    // Stops at the first arc and is false for an empty contour. The elements are dereferenced
    // unchecked, so none may be null.
    return std::ranges::any_of(contour.GetElements(), [](const auto& element) { return Is2dArc<T>(*element); });
}

template <class T>
bool ContainsArc(const kx3dContour<T>& contour)
{
    return std::ranges::any_of(contour.GetElements(), [](const auto& element) { return Is3dArc<T>(*element); });
}

template <class T>
bool IsExtentGivenByEndPoints(const kx2dGeometry<T>& geometry)
{
    // T must be spelled out: the helper takes the geometry as a plain type parameter, from which
    // the scalar can't be deduced.
    return IsExtentThatOfEndPoints<T>(geometry);
}

template <class T>
bool IsExtentGivenByEndPoints(const kx3dGeometry<T>& geometry)
{
    return IsExtentThatOfEndPoints<T>(geometry);
}

template <class T>
bool AreBoxesEqual(const kx2dBoundingBox<T>& a, const kx2dBoundingBox<T>& b, T tolerance)
{
    return AreBoundsEqual(a, b, tolerance);
}

template <class T>
bool AreBoxesEqual(const kx3dBoundingBox<T>& a, const kx3dBoundingBox<T>& b, T tolerance)
{
    return AreBoundsEqual(a, b, tolerance);
}

// A function template added to this file needs a line in this list, or its callers won't link.
#define KX_INSTANTIATE(T)                                                                                              \
    template double GetAverageHeight(const kx3dGeometry<T>&, T);                                                       \
    template bool IsGeometryClosed(const kx2dGeometry<T>&, T);                                                         \
    template bool IsGeometryClosed(const kx3dGeometry<T>&, T);                                                         \
    template bool IsClosed(const kx2dContour<T>&, T);                                                                  \
    template bool IsClosed(const std::vector<kx2dContour<T>>&, T);                                                     \
    template bool ContainsArc(const kx2dContour<T>&);                                                                  \
    template bool ContainsArc(const kx3dContour<T>&);                                                                  \
    template bool IsExtentGivenByEndPoints(const kx2dGeometry<T>&);                                                    \
    template bool IsExtentGivenByEndPoints(const kx3dGeometry<T>&);                                                    \
    template bool AreBoxesEqual(const kx2dBoundingBox<T>&, const kx2dBoundingBox<T>&, T);                              \
    template bool AreBoxesEqual(const kx3dBoundingBox<T>&, const kx3dBoundingBox<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxGeometryUtils
