#include "misc/units/Angles.h"

#include <algorithm>
#include <limits>

namespace measures
{

template <class T>
void NormalizeAngleRad90(T& angle)
{
    constexpr bool isFloat = sizeof(T) == sizeof(float);
    constexpr T pi = std::numbers::pi_v<T>;
    constexpr T upper = isFloat ? T(0x1.921fc6p+0) : T(std::numbers::pi / 2 + 1e-12);
    constexpr T lower = isFloat ? T(-0x1.921fa6p+0) : T(-(std::numbers::pi / 2 - 1e-12));
    if (!std::isfinite(angle))
        return;
    // Single steps round as callers know it, but would take for ever from far away.
    if (std::abs(angle) > 1000)
        angle = FloorModulo(angle, pi);
    while (angle > upper)
        angle -= pi;
    while (angle <= lower)
        angle += pi;
}

template <class T>
T GetSmallerArcDeg(T a, T b)
{
    const auto [lo, hi] = std::minmax({FloorModulo<T>(a, 360), FloorModulo<T>(b, 360)});
    return std::min(hi - lo, lo + 360 - hi);
}

template <class T>
T GetLargerArcDeg(T a, T b)
{
    const auto [lo, hi] = std::minmax({a, b});
    return std::max(hi - lo, lo + 360 - hi);
}

template <class T>
std::int32_t GetTurnsToNearest(T a, T b)
{
    const T difference = b - a;
    if (!(std::abs(difference) > 180))
        return 0;
    const double turns = std::trunc((std::abs(static_cast<double>(difference)) - 180) / 360) + 1;
    const auto count = static_cast<std::int32_t>(std::min<double>(turns, std::numeric_limits<std::int32_t>::max()));
    return difference > 0 ? -count : count;
}

template <class T>
bool BringAngleIntoRange(T& angle, T lo, T hi)
{
    if (IsInRange(lo, hi, angle))
        return true;
    const bool isBelow = angle < lo && angle <= hi;
    if (!isBelow && !(angle > hi && angle > lo))
        return false;

    const T turn = isBelow ? 360 : -360;
    const T turns = std::trunc(((isBelow ? lo : hi) - angle) / turn);
    if (!std::isfinite(turns))
        return false;
    if (turns > 1000)
        angle += (turns - 1) * turn;
    while (isBelow ? angle < hi : angle > lo)
    {
        const T previous = angle;
        angle += turn;
        if (IsInRange(lo, hi, angle))
            return true;
        if (angle == previous)
            return false;
    }
    return false;
}

template <class T>
T GetCentralAngleRad(T longitude1, T latitude1, T longitude2, T latitude2)
{
    const T difference = std::abs(longitude2 - longitude1);
    const T sin1 = std::sin(latitude1), cos1 = std::cos(latitude1);
    const T sin2 = std::sin(latitude2), cos2 = std::cos(latitude2);
    const T across = cos2 * std::sin(difference);
    const T along = cos1 * sin2 - sin1 * cos2 * std::cos(difference);
    return std::atan2(std::sqrt(across * across + along * along), sin1 * sin2 + cos1 * cos2 * std::cos(difference));
}

template <class T>
T GetCentralAngleDeg(T azimuth1, T polar1, T azimuth2, T polar2)
{
    constexpr T pi = std::numbers::pi_v<T>;
    const auto longitude = [](T azimuth) { return pi - FloorModulo<T>(azimuth, 360) * radiansPerDegree<T>; };
    const auto latitude = [](T polar) { return pi / 2 - polar * radiansPerDegree<T>; };
    return GetCentralAngleRad(longitude(azimuth1), latitude(polar1), longitude(azimuth2), latitude(polar2));
}

#define INSTANTIATE(T)                                                                                                 \
    template void NormalizeAngleRad90(T&);                                                                             \
    template T GetSmallerArcDeg(T, T);                                                                                 \
    template T GetLargerArcDeg(T, T);                                                                                  \
    template std::int32_t GetTurnsToNearest(T, T);                                                                     \
    template bool BringAngleIntoRange(T&, T, T);                                                                       \
    template T GetCentralAngleRad(T, T, T, T);                                                                         \
    template T GetCentralAngleDeg(T, T, T, T);

INSTANTIATE(float)
INSTANTIATE(double)

#undef INSTANTIATE

} // namespace measures
