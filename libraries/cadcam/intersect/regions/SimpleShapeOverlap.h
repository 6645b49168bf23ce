#pragma once

#include "cadcam/geometry/plane/kx2dLine.h"

#include <vector>

/// Small tests whether simple shapes of the plane share a point.
namespace cadcam
{

enum class IntervalRelation
{
    Apart,
    Touching,
    Overlapping
};

/// Of [a0, a1] and [b0, b1].
template <class T>
IntervalRelation GetIntervalRelation(T a0, T a1, T b0, T b1);

/// Whether the segment from q0 to q1 meets the edge from p0 to p1, which runs along an axis; any
/// other edge throws kxException. A segment that runs along the edge's direction doesn't meet it.
template <class T>
bool IsAxisEdgeCrossedBySegment(const kxTPoint2d<T>& p0, const kxTPoint2d<T>& p1, const kxTPoint2d<T>& q0,
                                const kxTPoint2d<T>& q1);

/// Inside or on the border, whichever way the corners run.
template <class T>
bool IsPointInTriangle(const kxTPoint2d<T>& point, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                       const kxTPoint2d<T>& c);

template <class T>
bool IsPointNearTriangle(const kxTPoint2d<T>& point, T distance, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                         const kxTPoint2d<T>& c);

/// Whether the regions that two sets of closed polylines bound share a point. What lies in an even
/// number of polylines of a set, as in a hole, is outside.
template <class T>
bool PolyLineSetsOverlap(const std::vector<kx2dPolyLine<T>>& a, const std::vector<kx2dPolyLine<T>>& b);

/// Whether the segments share a piece of some length.
template <class T>
bool AreSegmentsCollinearOverlapping(const kx2dLine<T>& first, const kx2dLine<T>& second);

} // namespace cadcam
