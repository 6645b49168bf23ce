#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include <type_traits>
#include <vector>

/// Offsets of contours and polylines, with arcs round the corners.
///
/// Regions are bounded by closed contours or polylines, by the even-odd rule; an open one throws kxException. A
/// positive distance grows them, a negative one shrinks them. The left forms also take what is open, and move it
/// to the left of the way it runs, or to the right by a negative distance.
///
/// A distance next to nothing gives a copy of whatever came. Where polylines come out, that is any distance up to
/// the tolerance, which is how far a chord may be from its arc. Else a point or distance that isn't finite throws
/// kxException.
namespace cadcam
{

template <class T>
std::vector<kx2dContour<T>> Offset2dContour(const std::vector<kx2dContour<T>>& contours,
                                            std::type_identity_t<T> distance);
template <class T>
std::vector<kx2dContour<T>> Offset2dContourLeft(const std::vector<kx2dContour<T>>& contours,
                                                std::type_identity_t<T> distance);
template <class T>
std::vector<kx2dPolyLine<T>> Offset2dContourToPolyLines(const std::vector<kx2dContour<T>>& contours,
                                                        std::type_identity_t<T> distance,
                                                        std::type_identity_t<T> tolerance);
/// Moves the boundary back and forth. What is too narrow for the distance goes: notches when it is negative, else
/// tongues.
template <class T>
std::vector<kx2dContour<T>> Reoffset2dContours(const std::vector<kx2dContour<T>>& contours,
                                               std::type_identity_t<T> distance);

template <class T>
std::vector<kx2dContour<T>> Offset2dPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                              std::type_identity_t<T> distance);
template <class T>
std::vector<kx2dPolyLine<T>> Offset2dPolyLinesToPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                          std::type_identity_t<T> distance,
                                                          std::type_identity_t<T> tolerance);
template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>>
Offset2dMultipleClosedPolyLines(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions,
                                std::type_identity_t<T> distance, std::type_identity_t<T> tolerance);
/// Here only a distance next to nothing gives a copy.
template <class T>
std::vector<kx2dPolyLine<T>> Offset2dPolyLinesLeft(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                   std::type_identity_t<T> distance, std::type_identity_t<T> tolerance);
template <class T>
std::vector<kx2dPolyLine<T>> Offset2dPolyLineLeft(const kx2dPolyLine<T>& polyLine, std::type_identity_t<T> distance,
                                                  std::type_identity_t<T> tolerance)
{
    return Offset2dPolyLinesLeft(std::vector{polyLine}, distance, tolerance);
}

/// A contour for each polyline, without points on straight ways, even where they run back for a while. Spikes stay.
template <class T>
std::vector<kx2dContour<T>> CleanPolyLinesToContours(const std::vector<kx2dPolyLine<T>>& polyLines);

} // namespace cadcam
