#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstddef>
#include <memory>
#include <type_traits>
#include <vector>

/// Where a point lies relative to a closed region. A point within the tolerance of the boundary is
/// on it. Several boundaries combine by the even-odd rule, so a point in a hole is outside.
///
/// The answer counts how often the ray from the point towards +x crosses the boundary.
namespace cadcam
{

template <class T>
class kx2dMultipleClosedPolyLine;

enum class PointLocation
{
    Outside,
    Inside,
    OnBoundary
};

/// An open polyline throws.
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dPolyLine<T>& boundary,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dPolyLine<T>>& boundaries,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dMultipleClosedPolyLine<T>& region,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dMultipleClosedPolyLine<T>>& regions,
                               std::type_identity_t<T> tolerance);

/// Of lines and arcs. The caller knows that the contour is closed.
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dContour<T>& boundary,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dContour<T>>& boundaries,
                               std::type_identity_t<T> tolerance);

// Boundaries given by their pieces, lines and arcs in any order. A piece reaches no further than its
// end points, as SplitContourAtQuadrantPoints makes them; a list is tested for that, a tree isn't.

template <class T, template <class> class Pointer>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<Pointer<kx2dGeometry<T>>>& pieces,
                               std::type_identity_t<T> tolerance);
template <class T, template <class> class Pointer>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>& pieces,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                               std::type_identity_t<T> tolerance);

/// How many pieces the ray crosses, and on how many the point lies. Those aren't crossed.
template <class T, template <class> class Pointer>
void CountRightRayIntersection(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>& pieces,
                               std::type_identity_t<T> tolerance, std::size_t& crossings, std::size_t& boundaryHits);
template <class T>
void CountRightRayIntersection(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                               std::type_identity_t<T> tolerance, std::size_t& crossings, std::size_t& boundaryHits);

/// Of the plane or of space.
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dBoundingBox<T>& box,
                               std::type_identity_t<T> tolerance);
template <class T>
PointLocation GetPointLocation(const kxTPoint3d<T>& point, const kx3dBoundingBox<T>& box,
                               std::type_identity_t<T> tolerance);

} // namespace cadcam
