#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// Edits and tests of single polylines.
namespace cadcam
{

/// The inner points of horizontal runs that are not between the ends of their run, as distances from
/// the axis x = 0. In ascending order.
template <class T>
std::vector<std::size_t> FindHorizontalBacktrackPoints(const kx2dPolyLine<T>& polyLine);
/// Whether there were any.
template <class T>
bool RemoveHorizontalBacktrackPoints(kx2dPolyLine<T>& polyLine);

/// About the origin, by degrees.
template <class T>
void RotatePolyLine(kx2dPolyLine<T>& polyLine, T angle);

/// Whether all corners turn the same way. An open polyline counts as if its ends were joined. The
/// number of turns doesn't matter.
template <class T>
bool IsConvex(const kx2dPolyLine<T>& polyLine);

/// Positive when the way from a over b to c turns left, negative when it turns right.
template <class T>
T Orientation(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c)
{
    return CrossProduct(c - b, a - b);
}

/// A bound that is included may be missed by the tolerance; one that isn't must be kept away from by
/// more than that.
inline bool IsInRange(float value, float low, float high, bool includeLow, bool includeHigh, float tolerance)
{
    const bool isAbove = includeLow ? value + tolerance >= low : value - tolerance > low;
    return isAbove && (includeHigh ? high + tolerance >= value : high - tolerance > value);
}

} // namespace cadcam
