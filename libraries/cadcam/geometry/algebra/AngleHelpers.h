#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

/// Angles between vectors and of directions. Radians unless the name ends in Deg; counter-clockwise
/// is positive. A vector that must be normalised and is zero throws kxcadcamException 2189.
namespace cadcam
{

/// From a to b, in [-pi, pi].
template <class T>
T GetSignedAngleInRad2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b);

/// In [0, pi].
template <class T>
T GetAngleInRad3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b);

/// From a to b as seen against the normal. kxException when a vector is zero, or when the normal
/// is parallel to one of the others.
template <class T>
T GetAngInRad(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& normal);

/// How far to turn clockwise from a to b, in [0, 360].
template <class T>
T GetClockwiseAngleDeg2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b);

/// The direction of a vector in degrees, in [0, 360), counter-clockwise from the x axis.
template <class T>
T GetPolarAngleDeg2d(const kxTPoint2d<T>& vector);

/// Exactly 0 or pi for vectors whose cosine lies within 1e-10 of 1 or -1.
template <class T>
T GetAngleByAcos2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b);
template <class T>
T GetAngleByAcos3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b);

template <class T>
bool IsCosAngleAbove(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T threshold);

/// The angle in (0, 2 pi] of the arc from a to c that passes b, all seen from the circle's centre.
/// kxException when the inner point b is one of the ends.
template <class T>
T GetArcAngleThroughInnerPoint(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c);

/// The unit vector with this azimuth in the xy plane and this angle from the z axis.
template <class T>
kxTPoint3d<T> GetDirectionFromAnglesDeg(T azimuth, T polarAngle);

/// The reverse. The azimuth lies in [0, 360) and is 0 on the z axis.
template <class T>
void GetAnglesFromUnitVectorDeg(const kxTPoint3d<T>& vector, T& azimuth, T& polarAngle);

/// Normalises the vector. kxException when it is shorter than 1e-12.
template <class T>
void GetAnglesFromVectorDeg(kxTPoint3d<T>& vector, T& azimuth, T& polarAngle);

} // namespace cadcam
