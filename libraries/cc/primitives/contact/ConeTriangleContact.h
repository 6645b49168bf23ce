#pragma once

#include "cc/primitives/contact/StandingCone.h"
#include "cc/primitives/contact/collTri.h"
#include "cc/primitives/placement/kxFrameMove.h"
#include "cc/primitives/results/kxCheckRes.h"

namespace cc
{

/// The contact of a moving cone or cylinder with a triangle between two parameters of the move. It needs no kernel:
/// feature by feature it finds where a contact can begin or end, and tries the cone at rest in between. That takes much
/// longer. A triangle that the cone only grazes is free.
kxCheckRes FindConeTriangleContact(const StandingCone& cone, const kxFrameMove& move, const collTri& triangle,
                                   double t0, double t1);

} // namespace cc
