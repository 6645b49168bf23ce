#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>
#include <vector>

/// Cuts arcs where they pass the top, the bottom and the sides of their circle, so that every piece
/// runs one way in x and in y and reaches no further than its end points. A cut that would leave an
/// end piece with a chord of no more than the tolerance is not made.
namespace cadcam
{

/// The pieces in the order of travel.
template <class T>
std::vector<kx2dArc<T>> SplitArcAtQuadrantPoints(const kx2dArc<T>& arc, std::type_identity_t<T> tolerance);

/// A new contour of the pieces and of copies of the lines and points.
template <class T>
kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance);
/// With a tolerance that suits the size of the contour.
template <class T>
kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>& contour);

} // namespace cadcam
