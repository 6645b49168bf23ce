#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/intersect/regions/kx2dPolyLinesWithSegmentsTree.h"

#include <vector>

/// Whether some stretch of a figure lies strictly inside, or strictly outside, a region bounded by
/// closed polylines or a closed contour. Several polylines combine by the even-odd rule. What runs
/// along the boundary is neither inside nor outside. An open region throws.
namespace cadcam::kxIsIntersect
{

template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const kx2dPolyLine<T>& region);
template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const std::vector<kx2dPolyLine<T>>& region);
template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const kx2dPolyLinesWithSegmentsTree<T>& region);
template <class T>
bool IsSomeOfPolyLineOut(const kx2dPolyLine<T>& polyLine, const kx2dPolyLine<T>& region);

template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLine<T>& region);
template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const std::vector<kx2dPolyLine<T>>& region);
template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLinesWithSegmentsTree<T>& region);
/// Also tells where on the segment the stretch begins.
template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLinesWithSegmentsTree<T>& region, T& parameter);

template <class T>
bool IsSomeOfGeometryIn(const kx2dGeometry<T>& geometry, const kx2dPolyLine<T>& region);

/// Of lines and arcs.
template <class T>
bool IsSomeOfContourIn(const kx2dContour<T>& contour, const kx2dPolyLinesWithSegmentsTree<T>& region);
template <class T>
bool IsSomeOfContourOut(const kx2dContour<T>& contour, const kx2dContour<T>& region);

} // namespace cadcam::kxIsIntersect
