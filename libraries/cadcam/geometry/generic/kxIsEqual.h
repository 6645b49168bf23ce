#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"

namespace cadcam::kxIsEqual
{

/// Whether two geometries are of one kind and equal in every value, exactly. A helix throws "Not
/// implemented". With reverse the first may also be the second travelled the other way, which
/// different points and every arc in space refuse.
template <class T>
bool IsEqual(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second, bool reverse);
template <class T>
bool IsEqual(const kx3dGeometry<T>& first, const kx3dGeometry<T>& second, bool reverse);

} // namespace cadcam::kxIsEqual
