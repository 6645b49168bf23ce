#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// The outline of a primitive's side from its bottom to its top, of a lens up to its rim: one line or one
/// anticlockwise arc. x is the distance from the axis and y the height along it. Throws misc::kxException for hollow
/// and mesh primitives.
cadcam::kx2dContour<double> GetContourFromPrimitive(const kxCollPrimitiveGeo& primitive);

} // namespace cc
