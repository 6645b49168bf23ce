#pragma once

#include "cadcam/wildmagic/WMIntersections3d.h"

namespace cadcam
{

/// The points, none, one or two, where the infinite line meets the box.
template <class T>
using kxLineBoxIntersectionResult = WMAdapter::IntersectionResult3d<T>;

template <class T>
kxLineBoxIntersectionResult<T> kxLineBoxIntersection3d(const kx3dLine<T>& line, const kx3dBoundingBox<T>& box)
{
    return WMAdapter::IntersectLineWithBox(line, box, false);
}

} // namespace cadcam
