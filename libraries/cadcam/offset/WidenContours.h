#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <vector>

namespace cadcam
{

/// The contours flat and in double, with arcs whose ends lie on their circles as exactly as that allows.
template <class T>
std::vector<kx2dContour<double>> WidenContours(const std::vector<kx2dContour<T>>& contours);

} // namespace cadcam
