#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <cmath>

namespace cadcam
{

/// Numbers and vectors of moves that differ by no more count as the same.
constexpr double moveTolerance = 1e-12;

/// A NaN agrees with nothing.
inline bool ValuesAgree(double a, double b)
{
    return std::abs(a - b) <= moveTolerance;
}

inline bool ValuesAgree(const kxTPoint3d<double>& a, const kxTPoint3d<double>& b)
{
    return (a - b).Length() <= moveTolerance;
}

} // namespace cadcam
