#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <type_traits>
#include <vector>

/// Measures, cuts and converts polylines of the plane and of space.
///
/// A place on a polyline is given by its vertex parameter: the index of a segment's first point, and
/// behind the decimal point the share of that segment. Parameters before the start or behind the end
/// stand for these. Where points are appended, those that coincide with the last one are left out.
namespace cadcam::kxPolyLineUtils
{

template <class PolyLine>
PointOf<PolyLine> GetPointOnPolylineFromParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t);
/// Of the nearest place to any point; 0 on a polyline without segments.
template <class PolyLine>
ScalarOf<PolyLine> GetParameterOnPolylineFromPoint(const PolyLine& polyLine, const PointOf<PolyLine>& point);

template <class PolyLine>
ScalarOf<PolyLine> GetLengthOnPolylineFromStartToParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t);
/// Up to the first segment that the point is within the tolerance of, and from its start straight to
/// the point. Throws when there is none.
template <class PolyLine>
ScalarOf<PolyLine> GetLengthOnPolylineFromStartToPoint(const PolyLine& polyLine, const PointOf<PolyLine>& point,
                                                       ScalarOf<PolyLine> tolerance);
/// Up to the place that is nearest to the point. Throws when that is further away than the tolerance.
template <class Contour>
ScalarOf<Contour> GetLengthOnContourFromStartToPoint(const Contour& contour, const PointOf<Contour>& point,
                                                     ScalarOf<Contour> tolerance);

/// A polyline without segments throws, here and in the next two.
template <class PolyLine>
ScalarOf<PolyLine> GetMaxSegmentLength(const PolyLine& polyLine);
template <class PolyLine>
ScalarOf<PolyLine> GetMaxSegmentLength(const std::vector<PolyLine>& polyLines);
template <class PolyLine>
ScalarOf<PolyLine> GetMinSegmentLength(const PolyLine& polyLine);
template <class PolyLine>
bool HasSegmentsLessLength(const PolyLine& polyLine, ScalarOf<PolyLine> length);

/// Of the points from first up to, not including, last. Throws for indices outside the polyline.
template <class PolyLine>
ScalarOf<PolyLine> GetSubPolylineLength(const PolyLine& polyLine, std::size_t first, std::size_t last);
template <class PolyLine>
PolyLine GetSubPolyline(const PolyLine& polyLine, std::size_t first, std::size_t last);

/// Both parts hold the point between them. At an end one part stays empty.
template <class PolyLine>
void SplitPolylineAtParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t, PolyLine& firstPart,
                              PolyLine& secondPart);
/// Cuts off and returns what comes behind a point; both parts hold it. A closed polyline is not cut
/// but starts there then.
template <class PolyLine>
PolyLine SplitPolylineAtPoint(PolyLine& polyLine, typename PolyLine::PointIterator point);

/// Of a closed polyline, which gets a point there unless it has one.
template <class PolyLine>
void SetBeginAtParameter(std::type_identity_t<ScalarOf<PolyLine>> t, PolyLine& polyLine);
/// Of a closed polyline that has a point in the lower left corner of its box; others stay.
template <class PolyLine>
void SetBeginAtBoundingBoxMinimum(PolyLine& polyLine);
/// Closes a polyline whose ends are closer than the tolerance.
template <class PolyLine>
void SnapEndToStart(PolyLine& polyLine, ScalarOf<PolyLine> tolerance);

/// Takes away this length. Of a shorter polyline only the other end stays.
template <class PolyLine>
void TrimPolylineStart(PolyLine& polyLine, ScalarOf<PolyLine> length);
template <class PolyLine>
void TrimPolylineEnd(PolyLine& polyLine, ScalarOf<PolyLine> length);

/// Divides segments into equal parts until there are at least so many. All points stay.
template <class PolyLine>
void IncreaseLinesNumberInPolyline(PolyLine& polyLine, std::size_t minimumLines);

template <class PolyLine>
std::vector<typename SpaceOf<PolyLine>::Line> PolyLineToLines(const PolyLine& polyLine);
template <class PolyLine>
std::vector<typename SpaceOf<PolyLine>::Line> PolyLinesToLines(const std::vector<PolyLine>& polyLines);
template <class T>
kx2dPolyLine<T> PointsToPolyLine(const std::vector<kxTPoint2d<T>>& points);
template <class T>
kx3dPolyLine<T> PointsToPolyLine(const std::vector<kxTPoint3d<T>>& points);
template <class PolyLine>
std::size_t GetTotalPointCount(const std::vector<PolyLine>& polyLines);

/// Whether every point coincides with the one at the same place. The operator == compares exactly.
template <class PolyLine>
bool AreEqualWithinTolerance(const PolyLine& polyLine1, const PolyLine& polyLine2);
template <class PolyLine>
bool AreEqualWithinTolerance(const std::vector<PolyLine>& polyLines1, const std::vector<PolyLine>& polyLines2);

} // namespace cadcam::kxPolyLineUtils
