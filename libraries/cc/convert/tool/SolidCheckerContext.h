#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "solid/adapters/kxCollObject.h"

namespace cc
{

/// What the parts of a tool that are meshes are checked against. It may be empty.
using SolidCheckerContext = misc::kxAutoPointer<collision::kxCollObject<double>>;

} // namespace cc
