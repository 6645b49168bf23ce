#pragma once

#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include <type_traits>

/// Turns loose closed polylines into regions and back.
namespace cadcam
{

/// A region for each polyline that lies in no other, with all that lie inside it, oriented with the
/// outer polyline clockwise. A depth step cuts the nesting every so many levels: with 2 a region is an
/// outer polyline with its holes, and an island starts a region of its own. With validate crossing
/// polylines throw kxException.
template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>> BuildMultipleClosedPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                        std::size_t depthStep, bool validate);
/// Builds each region anew with another depth step; with 0 they stay as they are.
template <class T>
void RegroupMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>& regions, std::size_t depthStep);

/// Keeps the polylines of more than this area. The inclusion numbers have to be calculated again.
template <class T>
void RemoveSmallContours(std::vector<kx2dMultipleClosedPolyLine<T>>& regions, std::type_identity_t<T> minimumArea);
/// All polylines, region after region.
template <class T>
std::vector<kx2dPolyLine<T>> FlattenMultipleClosedPolyLines(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions);

template <class T>
void CalculateInclusionNumbers(std::vector<kx2dMultipleClosedPolyLine<T>>& regions);
/// With the outer polylines clockwise.
template <class T>
void OrientMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>& regions);

/// Leaves the boundary around a polyline that intersects itself, with its touching points apart by the
/// tolerance. Empty when nothing is left.
template <class T>
void ResolvePolyLineSelfIntersection(std::type_identity_t<T> tolerance, kx2dPolyLine<T>& polyLine);

} // namespace cadcam
