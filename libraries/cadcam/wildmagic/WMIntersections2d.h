#pragma once

#include "cadcam/geodef/RoundBases.h"
#include "cadcam/geodef/kxTSegment.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <vector>

/// Intersections in the plane that Wild Magic computes. Each tells whether there is one, and adds
/// its points to the caller's unless it says otherwise.
namespace WMAdapter
{

template <class T>
using Points2d = std::vector<cadcam::kxTPoint2d<T>>;

/// Replaces the points. Arcs of one circle that share a piece give that piece as the overlap
/// instead.
template <class T>
bool IntersectArcs(const cadcam::kx2dArc<T>& arc1, const cadcam::kx2dArc<T>& arc2, Points2d<T>& points,
                   misc::kxAutoPointer<cadcam::kx2dArc<T>>& overlap);

/// Of the infinite lines. Lines that coincide meet in the middle of their two inner end points.
template <class T>
bool IntersectLines(const cadcam::kx2dLine<T>& line1, const cadcam::kx2dLine<T>& line2, Points2d<T>& points);

template <class T>
bool IntersectArcWithSegment(const cadcam::kx2dArc<T>& arc, const cadcam::kx2dLine<T>& segment, Points2d<T>& points);

/// Gives the ends of the piece inside the box. A segment that lies inside as a whole gives nothing.
template <class T>
bool IntersectSegmentWithBox(const cadcam::kx2dLine<T>& segment, const cadcam::kx2dBoundingBox<T>& box,
                             Points2d<T>& points);

/// Where the segment crosses the circle. Replaces the points.
template <class T>
bool IntersectSegmentWithCircle(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem2d<T>>& segment,
                                const geoDef::kxTCircle<T, geoDef::kxTAbstractCoordSystem2d<T>>& circle,
                                std::vector<mathdef::kxTVector2<T>>& points);

/// For segments on one line, whether they meet or not, adds the ends of the first and returns false.
template <class T>
bool IntersectSegments(const cadcam::kx2dLine<T>& segment1, const cadcam::kx2dLine<T>& segment2, Points2d<T>& points);

/// Whether the triangle and the segment from p to q share a point. Lengths below the tolerance count
/// as none.
template <class T>
bool TestTriangleSegment(const cadcam::kxTPoint2d<T>& a, const cadcam::kxTPoint2d<T>& b, const cadcam::kxTPoint2d<T>& c,
                         const cadcam::kxTPoint2d<T>& p, const cadcam::kxTPoint2d<T>& q, T tolerance);

/// For a point of the segment's line.
template <class T>
bool IsPointOnSegment(const cadcam::kxTPoint2d<T>& point, const cadcam::kx2dLine<T>& segment);
/// For a point of the arc's circle.
template <class T>
bool IsPointOnArc(const cadcam::kxTPoint2d<T>& point, const cadcam::kx2dArc<T>& arc);

/// Orders points by one coordinate.
template <class T>
struct CoordinateLess
{
    bool byX;

    bool operator()(const cadcam::kxTPoint2d<T>& a, const cadcam::kxTPoint2d<T>& b) const
    {
        return byX ? a.x < b.x : a.y < b.y;
    }
};

} // namespace WMAdapter
