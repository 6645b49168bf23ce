#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// Pulls a primitive that stands still along a direction until it is free of a triangle. Returns the travel in
/// multiples of the direction, 0 when both don't touch. Fails like CheckTriangle, and for a direction without a length.
double RetractFromTriangle(kxCollPrimitiveGeo& primitive, const kxCollPrimitiveGeo::Point& direction,
                           const collTri& triangle);

} // namespace cc
