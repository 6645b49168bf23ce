#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

/// What this storey calculates with, in double precision.
namespace solid
{

using Matrix = cadcam::kxMatrix<double, 4, 4>;
using Point = cadcam::kxTPoint3d<double>;

} // namespace solid
