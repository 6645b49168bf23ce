#pragma once

#include "cadcam/intersect/points/IntersectionParameters.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PartsInRegion.h"
#include "cadcam/intersect/segments/LineRayIntersection.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"

#include <cstddef>
#include <map>
#include <vector>

/// Everything about intersection in the plane, and its plainest question.
namespace cadcam::kxIsIntersect
{

/// Whether two lines, arcs or contours share a point.
template <class T>
bool IsIntersect(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b);
template <class T>
bool IsIntersect(const kx2dLine<T>& a, const kx2dLine<T>& b)
{
    return CheckSegments(a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint());
}

/// The segments a0-a1 and b0-b1. On request also where on the first one they meet.
template <class T>
bool IsIntersect(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0, const kxTPoint2d<T>& b1)
{
    return CheckSegments(a0, a1, b0, b1);
}
template <class T>
bool IsIntersect(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0, const kxTPoint2d<T>& b1,
                 T& parameter)
{
    const bool areMeeting = CheckSegments(a0, a1, b0, b1);
    if (areMeeting)
        parameter = GetSegmentsIntersectionParameter(a0, a1, b0, b1);
    return areMeeting;
}

/// Whether the point lies on the line or arc, closer than the coincidence distance.
template <class T>
bool IsIntersect(const kxTPoint2d<T>& point, const kx2dGeometry<T>& geometry);
template <class T>
bool IsIntersect(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& point)
{
    return IsIntersect(point, geometry);
}

/// Whether the segment meets the outline of the box. One that lies inside doesn't.
template <class T>
bool IsIntersect(const kx2dBoundingBox<T>& box, const kx2dLine<T>& segment);

/// With the segments of polylines that come with a tree of them.
template <class T>
bool GetSegmentTreeIntersectionParameters(const kx2dLine<T>& line, const kx2dPolyLinesWithSegmentsTree<T>& polyLines,
                                          std::vector<T>& parameters)
{
    return GetSegmentTreeIntersectionParameters(line, polyLines.GetSegmentsTree(), parameters);
}
template <class T>
bool GetArcTreeIntersectionPoints(const kx2dArc<T>& arc, const kx2dPolyLinesWithSegmentsTree<T>& polyLines,
                                  std::vector<kxTPoint2d<T>>& points)
{
    return GetArcTreeIntersectionPoints(arc, polyLines.GetSegmentsTree(), points);
}

/// Parameters by the index of the segment that they lie on, in the order in which they were found.
template <class T>
using SegmentParameters = std::map<std::size_t, std::vector<T>>;

/// Where two polylines meet, on the segments of both. A polyline of one point leaves them alone.
template <class T>
bool GetPolyLinesIntersectionParameters(const kx2dPolyLine<T>& p, const kx2dPolyLine<T>& q,
                                        SegmentParameters<T>& parametersOfP, SegmentParameters<T>& parametersOfQ);

} // namespace cadcam::kxIsIntersect
