#pragma once

#include "solid/convex/shapes/DT_Convex.h"

namespace convex
{

/// How two cores lie to each other: a point of a's, seen from its centre, and the vector that leads there from the
/// nearest point of b's.
struct CoreGap
{
    Vector pointOfA;
    Vector between;
};

/// The closest points of a ball and a ball, box or cylinder in closed form, which takes half as long as a search.
/// False for anything else, for what a placement has sheared, and for what has ellipsoids.
bool FindBallGap(const DT_Convex& a, const DT_Convex& b, CoreGap& gap);

} // namespace convex
