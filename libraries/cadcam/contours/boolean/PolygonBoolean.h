#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include <cstdint>
#include <type_traits>
#include <vector>

/// What two regions of the plane have in common, or what they cover together.
namespace cadcam
{

enum class PolygonOperation : std::uint32_t
{
    Intersection = 0,
    Difference = 1,          ///< the first without the second
    SymmetricDifference = 2, ///< the first without the second, followed by the second without the first
    Union = 3
};

/// Each result is an outer polyline, clockwise, with its holes, counter-clockwise. Anything else than the
/// operations above throws kxException, and so does a point that isn't finite; an open polyline kxcadcamException 2192.
template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>> BooleanOperation(const std::vector<kx2dMultipleClosedPolyLine<T>>& a,
                                                            const std::vector<kx2dMultipleClosedPolyLine<T>>& b,
                                                            PolygonOperation operation);
/// Closed polylines inside others are holes and islands. Those of the result come region by region.
template <class T>
std::vector<kx2dPolyLine<T>> BooleanOperation(const std::vector<kx2dPolyLine<T>>& a,
                                              const std::vector<kx2dPolyLine<T>>& b, PolygonOperation operation);
/// Of lines and arcs. The arcs are polygonized within the tolerance, and what the result keeps of them
/// is arcs again.
template <class T>
std::vector<kx2dContour<T>> BooleanOperation(const std::vector<kx2dContour<T>>& a, const std::vector<kx2dContour<T>>& b,
                                             PolygonOperation operation, std::type_identity_t<T> tolerance);

} // namespace cadcam
