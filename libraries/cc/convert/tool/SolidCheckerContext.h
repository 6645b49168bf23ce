#pragma once

#include "misc/memory/kxAutoPointer.h"

namespace collision
{
template <class T>
class kxCollObject;
}

namespace cc
{

/// What the parts of a tool that are meshes are checked against. It may be empty.
using SolidCheckerContext = misc::kxAutoPointer<collision::kxCollObject<double>>;

} // namespace cc
