#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"

namespace cadcam
{

/// On which side of the line from a to b the point lies, without any rounding: 1 left, -1 right, 0 on
/// the line.
int GetExactSide(const kxTPoint2d<double>& a, const kxTPoint2d<double>& b, const kxTPoint2d<double>& point);

inline int GetExactSide(const kxTPoint2d<float>& a, const kxTPoint2d<float>& b, const kxTPoint2d<float>& point)
{
    return GetExactSide({a.x, a.y}, {b.x, b.y}, kxTPoint2d<double>(point.x, point.y));
}

} // namespace cadcam
