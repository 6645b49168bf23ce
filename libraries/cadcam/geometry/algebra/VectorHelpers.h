#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

/// Relations, projections, perpendiculars and rotations of vectors. Angles are in radians. A vector
/// that must be normalised and is zero throws kxcadcamException 2189.
namespace cadcam
{

/// The vectors are taken as they are: of different lengths they aren't opposite.
template <class T>
bool AreOpposite(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b);

/// Compares the squared length of the cross product; the vectors are taken as they are.
template <class T>
bool AreParallel3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T tolerance);

/// Whether b lies clockwise of a or on its line.
template <class T>
bool IsClockwiseOrParallel2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b);

template <class T>
kxTPoint3d<T> ProjectOnDirection(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& direction);
/// What the projection leaves: the part perpendicular to the direction.
template <class T>
kxTPoint3d<T> RejectFromDirection(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& direction);
/// The plane holds the points whose dot product with the unit normal is the offset.
template <class T>
kxTPoint3d<T> ProjectPointOnPlane(const kxTPoint3d<T>& point, const kxTPoint3d<T>& normal, T offset);

/// A unit vector perpendicular to a vector; kxException for the zero vector.
template <class T>
kxTPoint3d<T> GetNormal(const kxTPoint3d<T>& vector);
/// A unit vector perpendicular to both within the last digits; zero when they are parallel.
template <class T>
kxTPoint3d<T> GetPrecisionNormal(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b);

/// A point of the circle about the origin that u and v, perpendicular unit vectors, span.
template <class T>
kxTPoint3d<T> GetPointOnCircle(const kxTPoint3d<T>& u, const kxTPoint3d<T>& v, T angle, T radius);

/// Turns the vector in the plane that it spans with the reference direction, away from that
/// direction for positive angles. kxcadcamException 2254 for a zero vector, 2257 for parallel ones.
template <class T>
kxTPoint3d<T> RotateInPlane(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& reference, T angle);
/// Turns the vector about the axis by the negative angle. kxcadcamException 2254 for a zero vector,
/// 2258 when the axis isn't perpendicular to the vector.
template <class T>
kxTPoint3d<T> RotateAboutPerpendicularAxis(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& axis, T angle);

/// The coordinates of the vector in a frame that is turned by the angle: the vector itself turns
/// the other way.
template <class T>
kxTPoint3d<T> RotateAboutX(const kxTPoint3d<T>& vector, T angle);
template <class T>
kxTPoint3d<T> RotateAboutY(const kxTPoint3d<T>& vector, T angle);
template <class T>
kxTPoint3d<T> RotateAboutZ(const kxTPoint3d<T>& vector, T angle);

/// a at 0, b at 1; any other value gives a point of their line.
template <class T>
kxTPoint3d<T> InterpolatePoint(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, double parameter)
{
    return a + (b - a) * static_cast<T>(parameter);
}
template <class T>
void TranslatePointAlong(kxTPoint3d<T>& point, const kxTPoint3d<T>& direction, double distance)
{
    point += direction * static_cast<T>(distance);
}

/// Halves go away from zero.
template <class T>
T RoundToNearestMultiple(T value, T step);
/// Puts a value of at most the tolerance on a grid so fine that only noise is lost.
template <class T>
T SnapSmallValue(T value, T tolerance);
template <class T>
kxTPoint3d<T> SnapSmallComponents(const kxTPoint3d<T>& vector, T tolerance);
/// The unit vector without the noise in its small components.
template <class T>
kxTPoint3d<T> GetSnappedNormal(const kxTPoint3d<T>& vector);

} // namespace cadcam
