#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// Cleans polylines of points that are too close to each other, and sets of polylines without area.
namespace cadcam
{

/// Without the points that are closer than the tolerance to the last one that stays. The first and the
/// last point stay.
template <class T>
kx2dPolyLine<T> RemoveShortSegments(const kx2dPolyLine<T>& polyLine, T tolerance);
template <class T>
std::vector<kx2dPolyLine<T>> RemoveShortSegments(const std::vector<kx2dPolyLine<T>>& polyLines, T tolerance);

/// Keeps a closed polyline closed, and closes one whose ends are within the tolerance. A closed one that
/// shrinks to a point loses that, too.
template <class T>
void RemoveShortSegmentsInPlace(kx2dPolyLine<T>& polyLine, T tolerance);
/// Drops the polylines that have no points left.
template <class T>
void RemoveShortSegmentsInPlace(std::vector<kx2dPolyLine<T>>& polyLines, T tolerance);

/// Segments shorter than the longest one of the set by a factor of 1e10.
template <class T>
std::vector<kx2dPolyLine<T>> RemoveNegligibleSegments(const std::vector<kx2dPolyLine<T>>& polyLines);

/// Drops polylines that have no points or no area. Open ones throw kxcadcamException 2192, unless only
/// the closed ones are to be measured; then nothing has changed.
template <class T>
void RemoveDegeneratePolyLines(std::vector<kx2dPolyLine<T>>& polyLines, bool onlyClosed);

} // namespace cadcam
