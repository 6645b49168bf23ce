#pragma once

#include "cc/primitives/kxPrimitiveVector.h"

namespace cc
{

/// Lengthens a primitive of a tool part below its bottom or above its top by a length and a little more. Its side goes
/// on as it ends there. Where it can't, because it would meet the axis, is round or widens almost levelly, a cylinder
/// is added to the part instead. Mesh primitives stay as they are.
void StretchDownward(kxPrimitiveVector& part, kxCollPrimitiveGeo& primitive, double length);
void StretchUpward(kxPrimitiveVector& part, kxCollPrimitiveGeo& primitive, double length);

} // namespace cc
