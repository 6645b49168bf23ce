#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

/// How a tool is turned about its own axis, up. The side is a unit vector perpendicular to up; its
/// angle, in radians, is the one it has from the x axis after the shortest rotation that carries up
/// onto the z axis. For an up along either direction of z nothing is rotated.
namespace cadcam
{

/// Stands for no side at all.
constexpr double NoRotationAngle = -1e308;

/// NoRotationAngle for a zero side. misc::kxException unless both are perpendicular unit vectors.
double AngleFromSideVector(const kxTPoint3d<double>& up, const kxTPoint3d<double>& side);

/// misc::kxException unless up is a unit vector and the angle lies in [-pi, pi].
kxTPoint3d<double> SideVectorFromAngle(const kxTPoint3d<double>& up, double angle);

} // namespace cadcam
