#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"

#include <array>
#include <cstdint>

/// Tests and repair of placements. "Rotation" is the upper left 3x3 block.
namespace cadcam
{

/// Every element within 1e-6.
template <class T>
bool AreMatricesEqual(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b);
template <class T>
bool HasDifferentRotation(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b);
template <class T>
bool HasRotation(const kxMatrix<T, 4, 4>& matrix);

/// Whether the matrix keeps all distances; it may mirror.
template <class T>
bool IsIsometry(const kxMatrix<T, 4, 4>& matrix);
/// Whether the matrix is anything but a rotation with a translation.
template <class T>
bool IsNotRigidMotion(const kxMatrix<T, 4, 4>& matrix);

/// Whether every axis goes to an axis, so that boxes along the axes stay so. The axis to which each
/// one goes is then written, counted from 1, negative when it goes against its direction.
template <class T>
bool IsAxisPermutation(const kxMatrix<T, 4, 4>& matrix, std::array<std::int32_t, 3>& axes);

/// Of the rotation; kxException "The homogenous matrix is bad." when it is at most 1e-6 in magnitude.
template <class T>
double GetGuardedDeterminant(const kxMatrix<T, 4, 4>& matrix);

/// The placement with perpendicular unit axes. The axis that was most nearly perpendicular to the
/// others keeps its direction. Throws like GetGuardedDeterminant.
template <class T>
kxMatrix<T, 4, 4> Orthonormalize(const kxMatrix<T, 4, 4>& matrix);

/// The rotation and translation that is left without scaling, skew and mirroring: z keeps its
/// direction, y its side of z, and x completes the right-handed frame. kxcadcamException 2189 when
/// y and z are parallel.
template <class T>
kxMatrix<T, 4, 4> GetRigidPart(const kxMatrix<T, 4, 4>& matrix);

} // namespace cadcam
