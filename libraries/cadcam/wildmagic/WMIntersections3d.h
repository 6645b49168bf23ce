#pragma once

#include "cadcam/geometry/kx3dBoundingBox.h"
#include "cadcam/geometry/kx3dLine.h"

#include <cstdint>
#include <vector>

/// Intersections in space that Wild Magic computes.
namespace WMAdapter
{

template <class T>
struct IntersectionResult3d
{
    std::int32_t kind = 0; ///< the number of points, or 3 for the whole line
    std::vector<cadcam::kxTPoint3d<T>> points;
};

/// Where a line enters and leaves the box. It is infinite, or else the segment between its end points,
/// which also meets the box where it starts or ends inside. kxcadcamException 2189 when an infinite
/// line has no direction.
template <class T>
IntersectionResult3d<T> IntersectLineWithBox(const cadcam::kx3dLine<T>& line, const cadcam::kx3dBoundingBox<T>& box,
                                             bool isSegment);

} // namespace WMAdapter
