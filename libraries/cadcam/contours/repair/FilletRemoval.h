#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

#include <optional>

namespace cadcam
{

/// Where the tangents at both ends of the arc meet; nowhere for a half circle.
template <class T>
std::optional<kxTPoint2d<T>> GetTangentCorner(const kx2dArc<T>& arc);

namespace kx2dContourUtils
{

/// Puts a sharp corner in place of every rounded one: of every arc of less than a half circle that runs on
/// tangentially from the element before it into the next, when the corner is no further from it than the
/// tolerance. The first and the last element of an open contour stay.
void ReplaceFilletsByCorners(kx2dContour<double>& contour, double tolerance);

} // namespace kx2dContourUtils

} // namespace cadcam
