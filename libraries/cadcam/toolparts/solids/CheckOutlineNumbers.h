#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"

namespace cadcam
{

/// Throws kxcadcamException invalidPartContour when a coordinate or a radius is no number, or so large that no geometry
/// can be computed with it.
template <class T>
void CheckOutlineNumbers(const kx2dGeometry<T>& outline);

} // namespace cadcam
