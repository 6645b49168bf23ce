#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>
#include <vector>

/// Gives the arcs back to contours whose arcs have become lines.
namespace cadcam::kx2dContourUtils
{

/// Replaces every run of lines that follows an arc of the sources, in either direction, by that piece of
/// the arc. The tolerance is the one that the arcs were polygonized with: lines further away from an arc
/// only cut across it and stay.
template <class T>
kx2dContour<T> RestoreArcs(const kx2dContour<T>& contour, const std::vector<kx2dContour<T>>& sources,
                           std::type_identity_t<T> tolerance);
template <class T>
std::vector<kx2dContour<T>> RestoreArcs(const std::vector<kx2dContour<T>>& contours,
                                        const std::vector<kx2dContour<T>>& sources, std::type_identity_t<T> tolerance);

/// The piece of a line or arc between two points that lie on it.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>>
GetSubGeometryBetweenPoints(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& first, const kxTPoint2d<T>& second);

} // namespace cadcam::kx2dContourUtils
