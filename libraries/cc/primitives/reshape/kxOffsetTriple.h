#pragma once

#include <algorithm>
#include <cmath>

namespace cc
{

/// The offsets of a tool part: radial ones at its lower and its upper end, and an axial one. They share a common offset
/// that goes all round; what the others hold beyond it applies in their own direction only.
struct kxOffsetTriple
{
    double lowerRadial = 0.0;
    double upperRadial = 0.0;
    double axial = 0.0;

    double GetCommon() const { return std::max(std::min(axial, lowerRadial), std::min(0.0, lowerRadial)); }
    double GetLower() const { return GetCommon(); }
    double GetUpper() const { return GetCommon() + upperRadial - lowerRadial; }
    double GetRadialRest() const { return lowerRadial - GetCommon(); }
    double GetAxialRest() const { return axial - GetCommon(); }

    bool IsUniform() const { return !IsSet(lowerRadial - upperRadial) && !IsSet(lowerRadial - axial); }
    bool IsNonZero() const { return IsSet(lowerRadial) || IsSet(upperRadial) || IsSet(axial); }

private:
    static bool IsSet(double offset) { return std::abs(offset) > 1e-12; }
};

} // namespace cc
