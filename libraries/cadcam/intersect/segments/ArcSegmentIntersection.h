#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"

#include <cstdint>
#include <vector>

namespace cadcam
{

template <class T>
struct kxArcSegmentIntersectionResult
{
    std::int32_t kind = 0; ///< 1 when there is any point
    std::vector<kxTPoint2d<T>> points;
};

/// Where an arc meets the straight segment between the end points of a geometry: up to two points. A
/// touch gives one. Points may lie beyond the segment's ends by as little as the relative tolerance.
template <class T>
kxArcSegmentIntersectionResult<T> kxArcSegmentIntersection(const kx2dArc<T>& arc, const kx2dGeometry<T>& segment);

} // namespace cadcam
