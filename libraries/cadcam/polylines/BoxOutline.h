#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace cadcam::kx2dContourUtils
{

/// The border of a box as a closed polyline: up the left side, then clockwise. Sides without length
/// are left out, an empty box has no points, and a box that is a single point throws
/// kxcadcamException 2216.
template <class T>
kx2dPolyLine<T> BoxToPolyLine(const kx2dBoundingBox<T>& box)
{
    kx2dPolyLine<T> outline;
    if (!box.IsInitialized())
        return outline;
    for (const kxTPoint2d<T>& corner :
         {box.min, kxTPoint2d<T>(box.min.x, box.max.y), box.max, kxTPoint2d<T>(box.max.x, box.min.y)})
        AddPointIfDistinct(outline, corner);
    outline.Close();
    return outline;
}

} // namespace cadcam::kx2dContourUtils
