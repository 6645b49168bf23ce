#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Whether a figure meets itself other than where one of its pieces follows on another: pieces cross,
/// overlap or touch. Several contours or polylines count as one figure.
///
/// Arcs and lines are supported, none of them without length or 1e12 times shorter than another; else
/// kxException. Figures of 55 pieces or more let two ends that meet alone pass, so open polylines may
/// be joined there.
class kx2dSelfIntersectionChecker
{
public:
    template <class T>
    static bool IsContourSelfIntersecting(const kx2dContour<T>& contour);
    template <class T>
    static bool IsContourSelfIntersecting(const std::vector<kx2dContour<T>>& contours);

    /// Fewer than three points never do.
    template <class T>
    static bool IsPolyLineSelfIntersecting(const kx2dPolyLine<T>& polyLine);
    template <class T>
    static bool IsPolyLineSelfIntersecting(const std::vector<kx2dPolyLine<T>>& polyLines);
};

/// Whether two geometries meet inside one of them, further than rounding from both of its ends.
template <class T>
bool GeometriesIntersectInside(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b);

/// Whether pieces that follow on one another meet elsewhere, too, or run over each other.
template <class T>
bool AreNeighboursIntersecting(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b);

} // namespace cadcam
