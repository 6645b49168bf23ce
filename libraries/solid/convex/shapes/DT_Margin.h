#pragma once

#include "solid/convex/math/Vector.h"

#include <algorithm>

namespace convex
{

/// How far a shape grows along the axes of its own frame: by a ball when the three values are equal,
/// otherwise by an ellipsoid with these semi-axes, which is a segment when two of them are 0.
class DT_Margin
{
public:
    DT_Margin() = default;
    /// Negative values count as 0.
    explicit DT_Margin(const Vector& m) : m_extent{std::max(m.x, 0.0), std::max(m.y, 0.0), std::max(m.z, 0.0)} {}

    const Vector& Extent() const { return m_extent; }
    bool IsUniform() const { return m_extent.x == m_extent.y && m_extent.y == m_extent.z; }
    bool IsZero() const { return IsUniform() && m_extent.x == 0; }

private:
    Vector m_extent;
};

inline DT_Margin operator+(const DT_Margin& a, const DT_Margin& b)
{
    return DT_Margin(a.Extent() + b.Extent());
}

} // namespace convex
