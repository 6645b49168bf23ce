#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/space/kx3dContour.h"

#include <vector>

namespace cadcam::kx2dContourUtils
{

/// Cuts a contour of lines and arcs, of the plane or of space, into runs of lines and single arcs. An
/// arc without length, or a line that would start a run, is left out. Other elements throw kxException.
template <class Contour>
std::vector<Contour> SplitOnHomogeneousContours(const Contour& contour);

} // namespace cadcam::kx2dContourUtils
