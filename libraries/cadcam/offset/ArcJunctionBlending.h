#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"

#include <type_traits>

/// For two arcs of which the first ends where the second starts, and which cross next to that point. Their other ends
/// stay. So do both arcs as a whole when an exception leaves.
namespace cadcam
{

/// Lets them meet midway between the points that lie this far before and behind their junction, or between their
/// middles where they are shorter. If they still cross, they are separated by the same length. kxException when the
/// points of a new arc coincide or lie on one line.
template <class T>
void BlendArcJunction(kx2dArc<T>& first, kx2dArc<T>& second, std::type_identity_t<T> length);

/// Bends them away from each other between their ends, by moving each centre this far. Both get flatter, but for a
/// larger arc whose circle holds the centre of the other. kxcadcamException 2189 for an arc without a radius.
template <class T>
void SeparateArcPair(kx2dArc<T>& first, kx2dArc<T>& second, std::type_identity_t<T> length);

} // namespace cadcam
