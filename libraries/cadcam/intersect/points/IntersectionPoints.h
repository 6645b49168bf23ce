#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <vector>

/// Where lines, arcs and contours meet; any other kind throws "Not implemented".
namespace cadcam::kxIsIntersect
{

/// A point that two geometries share. The parameters run from 0 at a geometry's start to 1 at its
/// end, along a contour by length.
template <class T>
struct IntersectionPoint
{
    T firstParam = 0;
    T secondParam = 0;
    kxTPoint2d<T> point;
};

template <class T>
using IntersectionPoints = std::vector<IntersectionPoint<T>>;

/// Touching counts, and a touch may be listed twice. Segments that overlap report the ends that lie
/// on the other one; arcs of one circle never report anything. The points of a contour come element
/// by element; one at the start of a closed contour comes at both of its ends.
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b);
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dContour<T>& a, const kx2dContour<T>& b);
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>& a, const kx2dLine<T>& b);
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dLine<T>& line, const kx2dArc<T>& arc);
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dArc<T>& a, const kx2dArc<T>& b);

/// Appends what the two share and tells whether there was anything.
template <class A, class B, class T>
bool AppendIntersectionPoints(const A& a, const B& b, std::vector<IntersectionPoint<T>>& points)
{
    const IntersectionPoints<T> found = GetIntersectionPoints(a, b);
    points.insert(points.end(), found.begin(), found.end());
    return !found.empty();
}
template <class A, class B, class T>
bool AppendIntersectionPoints(const A& a, const B& b, std::vector<kxTPoint2d<T>>& points)
{
    const IntersectionPoints<T> found = GetIntersectionPoints(a, b);
    for (const IntersectionPoint<T>& meeting : found)
        points.push_back(meeting.point);
    return !found.empty();
}

} // namespace cadcam::kxIsIntersect
