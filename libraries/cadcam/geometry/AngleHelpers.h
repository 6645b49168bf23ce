#pragma once

#include "cadcam/geometry/kxTPoint2d.h"
#include "cadcam/geometry/kxTPoint3d.h"

namespace cadcam
{

/// The direction of a vector in degrees, in [0, 360), counter-clockwise from the x axis.
template <class T>
T GetPolarAngleDeg2d(const kxTPoint2d<T>& vector);

} // namespace cadcam
