#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// The profile of a tool in the xz plane: (radius, height) becomes (radius, 0, height). An open one is led to the axis
/// at both ends. Points that coincide with the one before them are dropped.
template <class T>
kx3dPolyLine<T> ToRevolveProfile(const kx2dPolyLine<double>& profile);

/// The solid of such a profile about the z axis, facing outwards unless flipped. Empty for fewer than two points.
template <class T>
misc::kxAutoPointer<kxTMesh<T>> RevolveToolProfile(const kx3dPolyLine<T>& profile, T tolerance, measures::Units units,
                                                   bool flip = false);

} // namespace cadcam
