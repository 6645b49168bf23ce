#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/space/Visitors3d.h"
#include "misc/memory/kxAutoPointer.h"

/// Moved copies of objects that are known by their family only. Points are transformed, sizes and
/// radii stay: right for rotations, translations and mirrors. A helix and a point cloud refuse; a
/// cone becomes a truncated cone.
namespace cadcam::kx3dObjectTransformation
{

template <class T>
misc::kxAutoPointer<kx3dGeometry<T>> Transform(const kx3dGeometry<T>& geometry, const kxMatrix<T, 4, 4>& matrix);
template <class T>
misc::kxAutoPointer<kx3dShape<T>> Transform(const kx3dShape<T>& shape, const kxMatrix<T, 4, 4>& matrix);
template <class T>
misc::kxAutoPointer<kx3dObject<T>> Transform(const kx3dObject<T>& object, const kxMatrix<T, 4, 4>& matrix);

} // namespace cadcam::kx3dObjectTransformation
