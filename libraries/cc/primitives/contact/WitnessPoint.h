#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// A point in the world that shows where a primitive at a frame meets a triangle. Throws CollCoreException for hollow
/// and mesh primitives, which know none.
kxCollPrimitiveGeo::Point CalculateWitnessPoint(const kxCollPrimitiveGeo& primitive, const kxFrame& frame,
                                                const collTri& triangle);

} // namespace cc
