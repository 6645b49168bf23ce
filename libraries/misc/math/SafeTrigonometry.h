#pragma once

#include <cmath>
#include <numbers>

/// Scalar mathematics of the inner loops. Angles are in radians unless a name ends in Deg.
namespace mathdef
{

/// Inverse cosine that takes a cosine just outside [-1, 1] for the nearest end.
template <class T>
T SafeAcos(T x)
{
    if (x > 1)
        return 0;
    if (x < -1)
        return std::numbers::pi_v<T>;
    return std::acos(x);
}

/// Takes everything within the tolerance of 1 or -1 for that end.
template <class T>
T SafeAcos(T x, T tolerance)
{
    if (x > 1 - tolerance)
        return 0;
    if (x < tolerance - 1)
        return std::numbers::pi_v<T>;
    return std::acos(x);
}

template <class T>
T SafeAsin(T x, T tolerance)
{
    if (x > 1 - tolerance)
        return std::numbers::pi_v<T> / 2;
    if (x < tolerance - 1)
        return -std::numbers::pi_v<T> / 2;
    return std::asin(x);
}

/// The standard function leaves the caller's floating-point environment alone.
template <class T>
T GuardedAtan2(T y, T x)
{
    return std::atan2(y, x);
}

} // namespace mathdef
