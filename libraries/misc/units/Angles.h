#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

/// The arithmetic of angles on the circle, in degrees unless a name says otherwise, for float and
/// double.
namespace measures
{

template <class T>
inline constexpr T radiansPerDegree = static_cast<T>(std::numbers::pi / 180);
template <class T>
inline constexpr T degreesPerRadian = static_cast<T>(180 / std::numbers::pi);

/// Within 1e-6 for float, 1e-12 for double, whatever the unit.
template <class T>
bool AreAnglesEqual(T a, T b)
{
    return std::abs(static_cast<double>(a - b)) <= (sizeof(T) == sizeof(float) ? 1e-6 : 1e-12);
}

/// False when one of the three is NaN.
template <class T>
bool IsInRange(T lo, T hi, T x)
{
    return x >= lo && hi >= x;
}

/// The remainder of a division that rounds down: in [0, p), or in (p, 0] for a negative p. For
/// p = 0 it is x.
template <class T>
T FloorModulo(T x, T p)
{
    if (x > 0 && x < p)
        return x;
    if (p == 0)
        return x;
    const T r = x - std::floor(x / p) * p;
    const T shifted = r + p;
    // A tiny remainder of the wrong sign is lost in the shift and would give p itself.
    if (p > 0)
        return r >= p || (r < 0 && shifted == p) ? 0 : r < 0 ? shifted : r;
    return r <= p || (r > 0 && shifted == p) ? 0 : r > 0 ? shifted : r;
}

/// Into [0, 360).
template <class T>
void NormalizeAngleDeg360(T& angle)
{
    angle = FloorModulo<T>(angle, 360);
}

/// Into (-180, 180]. Infinite angles stay.
template <class T>
void NormalizeAngleDeg180(T& angle)
{
    if (std::isinf(angle))
        return;
    if (std::abs(angle) >= 540)
        angle = std::remainder(angle, T(360));
    if (angle > 180)
        angle -= 360;
    else if (angle <= -180)
        angle += 360;
}

/// Into (-pi/2, pi/2], where a hair beside the upper end counts as that end. Infinite angles stay.
template <class T>
void NormalizeAngleRad90(T& angle);

/// How far to turn counter-clockwise from one direction to the other, in [0, 360).
template <class T>
T GetSweepCcwDeg(T from, T to)
{
    const T a = FloorModulo<T>(from, 360);
    const T b = FloorModulo<T>(to, 360);
    return a <= b ? b - a : b + 360 - a;
}

/// The angle between two directions, in [0, 180].
template <class T>
T GetSmallerArcDeg(T a, T b);

/// Of the arcs between two angles that lie less than a turn apart, the larger one.
template <class T>
T GetLargerArcDeg(T a, T b);

/// The turns to add to b - a for a difference in [-180, 180].
template <class T>
std::int32_t GetTurnsToNearest(T a, T b);

/// Whether the counter-clockwise arc from start to end holds the angle. Ends that coincide make a
/// full circle.
template <class T>
bool IsAngleInSweepDeg(T start, T end, T angle)
{
    if (end - start >= 360)
        return true;
    const T s = FloorModulo<T>(start, 360);
    const T x = FloorModulo<T>(angle, 360);
    const T e = FloorModulo<T>(end, 360);
    return x >= s ? e >= x || s >= e : e >= x && s >= e;
}

/// Takes an angle within the tolerance of the arc for one in it.
template <class T>
bool IsAngleInSweepDeg(T start, T end, T angle, T tolerance)
{
    if (end - start >= 360 - tolerance)
        return true;
    const T s = FloorModulo<T>(start, 360);
    const T x = FloorModulo<T>(angle, 360);
    const T e = FloorModulo<T>(end, 360);
    const bool behindStart = x + tolerance >= s;
    const bool beforeEnd = e + tolerance >= x;
    return (behindStart && beforeEnd) || (beforeEnd && s + tolerance >= e) || (s + tolerance >= e && behindStart);
}

/// Adds or takes away full turns until the angle lies in [lo, hi]. When it can't, the angle is
/// left at the last value tried.
template <class T>
bool BringAngleIntoRange(T& angle, T lo, T hi);

/// The angle between two directions given by longitude and latitude, all in radians.
template <class T>
T GetCentralAngleRad(T longitude1, T latitude1, T longitude2, T latitude2);

/// The angle in radians between two directions given in degrees by their azimuth and their angle
/// from the pole.
template <class T>
T GetCentralAngleDeg(T azimuth1, T polar1, T azimuth2, T polar2);

/// Brings an index of a closed sequence of n > 0 elements into [0, n).
template <class T>
T WrapIndex(T index, T n)
{
    if (index >= 0 && index < n)
        return index;
    const T remainder = static_cast<T>(index % n);
    return remainder < 0 ? remainder + n : remainder;
}

} // namespace measures
