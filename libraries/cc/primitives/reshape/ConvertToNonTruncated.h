#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// The whole solid that a truncated primitive is a piece of, where it was cut from. Throws misc::kxException for other
/// kinds.
std::unique_ptr<kxCollPrimitiveGeo> ConvertToNonTruncated(const kxCollPrimitiveGeo& primitive);

} // namespace cc
