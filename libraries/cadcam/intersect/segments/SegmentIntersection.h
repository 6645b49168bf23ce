#pragma once

#include "cadcam/geometry/plane/kx2dLine.h"

#include <vector>

/// The decisions about two straight segments on which all intersection stands. Touching counts: a
/// shared end point, an end on the other segment, a collinear overlap. A segment without length is
/// a point.
namespace cadcam::kxIsIntersect
{

/// Whether the segments a0-a1 and b0-b1 share a point.
template <class T>
bool CheckSegments(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0, const kxTPoint2d<T>& b1);

/// Where on a0-a1 two segments meet that share a point: 0 at a0, 1 at a1, the middle of an overlap.
template <class T>
T GetSegmentsIntersectionParameter(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0,
                                   const kxTPoint2d<T>& b1);

/// Appends the point where the segments meet. False when they don't.
template <class T>
bool AppendSegmentsIntersectionPoint(const kx2dLine<T>& line1, const kx2dLine<T>& line2,
                                     std::vector<kxTPoint2d<T>>& points);

/// Whether the segment q0-q1 reaches the infinite line through p0 and p1.
template <class T>
bool IsSegmentReachingLine(const kxTPoint2d<T>& p0, const kxTPoint2d<T>& p1, const kxTPoint2d<T>& q0,
                           const kxTPoint2d<T>& q1);

} // namespace cadcam::kxIsIntersect
