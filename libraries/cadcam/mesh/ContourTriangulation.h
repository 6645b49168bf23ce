#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// How the plane lies in space, by the axes along which its x and y run.
enum class CoordinatePlane
{
    XY,
    XZ,
    YZ
};

/// A point of the plane at this level of the third axis.
template <class T>
kxTPoint3d<T> ExtrusionPointTo3d(const kxTPoint2d<T>& point, T level, CoordinatePlane plane)
{
    switch (plane)
    {
    case CoordinatePlane::XY:
        return {point.x, point.y, level};
    case CoordinatePlane::XZ:
        return {point.x, level, point.y};
    case CoordinatePlane::YZ:
        return {level, point.x, point.y};
    }
    return {};
}

/// The region that closed polylines bound by the even-odd rule, as a mesh in a plane at this level of the
/// third axis. Its normals point along +z, -y or +x, or the other way when reversed. An outline without area
/// adds nothing.
///
/// kxWMException 7053 for polylines that cross, or touch so that they pinch the region.
template <class T>
kxTMesh<T> TriangulateOutlines(const std::vector<kx2dPolyLine<T>>& outlines, std::type_identity_t<T> level,
                               measures::Units units, bool isReversed, CoordinatePlane plane);

} // namespace cadcam
