#pragma once

#include "solid/convex/math/Vector.h"

#include <algorithm>
#include <limits>

namespace convex
{

/// A box along the axes. A new one is empty and grows with what is added.
struct AxisBox
{
    static constexpr double infinity = std::numeric_limits<double>::infinity();

    Vector low{infinity, infinity, infinity};
    Vector high{-infinity, -infinity, -infinity};

    void Add(const Vector& point)
    {
        low = Min(low, point);
        high = Max(high, point);
    }
    void Add(const AxisBox& box)
    {
        Add(box.low);
        Add(box.high);
    }
    /// Touching boxes overlap.
    bool Overlaps(const AxisBox& other) const
    {
        const Vector gap = Max(low - other.high, other.low - high);
        return gap.x <= 0 && gap.y <= 0 && gap.z <= 0;
    }
    /// Neither empty nor farther out than any coordinate may lie.
    bool IsUsable() const { return IsCoordinate(low) && IsCoordinate(high); }
};

/// From double to float without ever leaving the box.
inline float RoundedDown(double value)
{
    const auto rounded = static_cast<float>(value);
    return rounded - std::abs(rounded) * 1.2e-7f - std::numeric_limits<float>::min();
}
inline float RoundedUp(double value)
{
    return -RoundedDown(-value);
}

} // namespace convex
