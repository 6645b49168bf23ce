#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"

#include <cstdint>
#include <vector>

/// Rotations that align directions, and the placements between two. A zero vector throws
/// kxcadcamException 2189.
namespace cadcam
{

/// Turns the source direction onto the target, about the axis perpendicular to both, and puts the
/// origin at the translation.
template <class T>
kxMatrix<T, 4, 4> MakeVectorToVectorRotation(const kxTPoint3d<T>& target, const kxTPoint3d<T>& source,
                                             const kxTPoint3d<T>& translation);

/// The rotation of the direction onto the z axis, and the one back. Both are the identity when a
/// direction without length throws kxException.
template <class T>
void CalculateRotationToZAxis(const kxTPoint3d<T>& direction, kxMatrix<T, 4, 4>& toZ, kxMatrix<T, 4, 4>& fromZ);

/// The placements at 0, 1/n, ..., 1 between a and b, always n + 1 of them; a alone when n is 0.
/// Positions and axes go straight from one to the other, the axes made perpendicular unit vectors
/// again. In a half turn they pass through zero: that placement is turned like the one before.
template <class T>
std::vector<kxMatrix<T, 4, 4>> InterpolatePlacements(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b,
                                                     std::uint32_t n);

} // namespace cadcam
