#pragma once

#include "solid/convex/SearchControl.h"
#include "solid/convex/math/Vector.h"

#include <array>
#include <functional>

/// Triangles that dwarf what they are checked against: a floor that reaches to the horizon, or a mesh with one spoilt
/// vertex. Measured as a whole, such a triangle drowns its neighbourhood in the rounding of its far corners.
namespace convex
{

using Triangle = std::array<Vector, 3>;

/// Whether a triangle of some size is too large to be measured as a whole from within this reach. No part of a usual
/// machine is.
constexpr double largestUsualSize = 1e5;
inline bool IsVast(double size, double reach)
{
    constexpr double largestUsualRatio = 64;
    return size > largestUsualSize && size > largestUsualRatio * reach;
}

/// Visits the parts of a triangle that come within reach of a place: triangles not much larger than that, which keep
/// its sense of rotation. The edges are halved again and again, which rounds next to nothing, whereas a cut anywhere
/// else would have to be computed from the far corners.
SearchControl VisitNearbyParts(const Triangle& triangle, const Vector& place, double reach,
                               const std::function<SearchControl(const Triangle&)>& visitor);

} // namespace convex
