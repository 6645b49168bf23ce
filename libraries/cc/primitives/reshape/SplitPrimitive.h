#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

#include <utility>

namespace cc
{

/// The pieces of a cylinder or cone below and above a height, which counts from its bottom. They stand at the default
/// frame and keep its mode. Throws misc::kxException for other kinds.
std::pair<std::unique_ptr<kxCollPrimitiveGeo>, std::unique_ptr<kxCollPrimitiveGeo>>
SplitPrimitive(const kxCollPrimitiveGeo& primitive, double height, const kxTolerance& tolerance);

} // namespace cc
