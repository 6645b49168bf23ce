#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// Whether figures of the plane share a point. Touching counts; an empty figure meets nothing.
namespace cadcam::kxIsIntersect
{

/// Within the coincidence distance.
template <class T>
bool IsPointOnPolyLine(const kxTPoint2d<T>& point, const kx2dPolyLine<T>& polyLine);

/// Any of the first against any of the second.
template <class T>
bool CheckPolyLines(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b);
template <class T>
bool CheckPolyLines(const kx2dPolyLine<T>& a, const std::vector<kx2dPolyLine<T>>& b);
template <class T>
bool CheckPolyLines(const std::vector<kx2dPolyLine<T>>& a, const std::vector<kx2dPolyLine<T>>& b);

template <class T>
bool CheckLinePolyLine(const kx2dLine<T>& line, const kx2dPolyLine<T>& polyLine);
template <class T>
bool CheckLinePolyLine(const kx2dLine<T>& line, const std::vector<kx2dPolyLine<T>>& polyLines);

template <class T>
bool CheckContours(const kx2dContour<T>& a, const kx2dContour<T>& b);
template <class T>
bool CheckContours(const kx2dContour<T>& a, const std::vector<kx2dContour<T>>& b);
template <class T>
bool CheckContours(const std::vector<kx2dContour<T>>& a, const std::vector<kx2dContour<T>>& b);

template <class T>
bool CheckGeometryContours(const kx2dGeometry<T>& geometry, const std::vector<kx2dContour<T>>& contours);

/// Whether a meets b or starts inside it.
template <class T>
bool IsContourMeetingOrInside(const kx2dContour<T>& a, const kx2dContour<T>& b);

// Against the geometries or segments of a tree, of which only those nearby are looked at.

template <class T>
bool CheckContourWithTree(const kx2dContour<T>& contour, const kxBoundingBoxesTree<kx2dGeometry<T>>& tree);
template <class T>
bool CheckContoursWithTree(const std::vector<kx2dContour<T>>& contours,
                           const kxBoundingBoxesTree<kx2dGeometry<T>>& tree);

/// Appends where the segments of the tree meet the line; of an overlap the middle counts.
template <class T>
bool GetSegmentTreeIntersectionParameters(const kx2dLine<T>& line, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                          std::vector<T>& parameters);
template <class T>
bool GetArcTreeIntersectionParameters(const kx2dArc<T>& arc, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                      std::vector<T>& parameters);
template <class T>
bool GetArcTreeIntersectionPoints(const kx2dArc<T>& arc, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                  std::vector<kxTPoint2d<T>>& points);
/// The parameters of a line or an arc; any other kind throws "Not implemented".
template <class T>
bool CheckIntersection(const kx2dGeometry<T>& geometry, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                       std::vector<T>& parameters);

} // namespace cadcam::kxIsIntersect
