#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <cstddef>

/// Numerics of arcs and circles that polygonizing, arc fitting and extrapolation share.
namespace cadcam
{

/// 64 megabytes of points: nothing polygonizes an arc into more chords.
inline constexpr std::size_t maximumArcSegments = std::size_t(1) << 22;

/// The largest step in radians whose chord stays within the tolerance of the arc; never less than
/// 1e-6 in float, 1e-12 in double.
template <class T>
T GetArcStepAngle(T tolerance, T radius);

/// How many chords an arc needs to stay within the tolerance, at least 1. The sweep is in degrees,
/// of either sign. A tolerance next to nothing asks for up to 1e13: compare with the maximum before
/// making them.
template <class T>
std::size_t GetArcSegmentCount(T tolerance, T radius, T sweepAngle);

/// In the plane or in space. False, and nothing written, when the points are collinear or two of
/// them coincide.
template <class Point, class T>
bool GetCircleThroughPoints(const Point& a, const Point& b, const Point& c, Point& center, T& radius);

/// How far along the direction, of any length, the circle or sphere lies ahead: the far side when
/// the ray starts inside, 0 when it leaves. False when the line misses.
template <class Point, class T>
bool GetRayDistanceToCircle(const Point& center, T radius, const Point& origin, const Point& direction, T& distance);

template <class Point>
concept PointGeometry = requires(const Point& point)
{
    point.GetPoint();
};

/// The same for points that are geometries.
template <PointGeometry Point, class T>
bool GetCircleThroughPoints(const Point& a, const Point& b, const Point& c, Point& center, T& radius)
{
    auto found = center.GetPoint();
    const bool exists = GetCircleThroughPoints(a.GetPoint(), b.GetPoint(), c.GetPoint(), found, radius);
    center.SetPoint(found);
    return exists;
}
template <PointGeometry Point, class T>
bool GetRayDistanceToCircle(const Point& center, T radius, const Point& origin, const Point& direction, T& distance)
{
    return GetRayDistanceToCircle(center.GetPoint(), radius, origin.GetPoint(), direction.GetPoint(), distance);
}

} // namespace cadcam
