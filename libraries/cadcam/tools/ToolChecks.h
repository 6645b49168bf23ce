#pragma once

#include "misc/errors/kxcadcamException.h"

/// How tools refuse their parameters.

namespace cadcam
{

/// The condition says what is valid, so that NaN fails it.
inline void Require(bool isValid, std::uint32_t code)
{
    if (!isValid)
        throw kxcadcamException(code);
}

/// Runs checks, and reports their failure under the given code with the first error as its cause.
template <class Checks>
void CheckUnder(std::uint32_t code, Checks checks)
{
    try
    {
        checks();
    }
    catch (const misc::kxException& cause)
    {
        throw kxcadcamException(code, &cause);
    }
}

/// What the checks of dimensions allow for a user's rounding, and for that of the arithmetic.
constexpr double dimensionTolerance = 1e-6;
constexpr double roundingTolerance = 1e-12;

/// 1, -1 or 0.
constexpr double Sign(double value)
{
    return (value > 0) - (value < 0);
}

inline void ValidateAtMostHalf(double value, double reference)
{
    Require(value - roundingTolerance <= reference / 2, kxcadcamException::cornerRadiusAboveToolRadius);
}

} // namespace cadcam
