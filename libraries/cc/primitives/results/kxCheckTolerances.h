#pragma once

#include "cc/primitives/results/kxTolerance.h"

#include <algorithm>
#include <cmath>

namespace cc
{

/// Finer tolerances that follow from the collision tolerance, in its units.
class kxCheckTolerances
{
public:
    explicit kxCheckTolerances(const kxTolerance& tolerance)
        : kxCheckTolerances(tolerance.GetTolerance(), tolerance.GetUnits() == measures::Units::METRIC ? 1.0 : 25.0)
    {
    }
    /// The factor tells how many millimetres a unit has, roughly.
    kxCheckTolerances(double tolerance, double unitFactor)
        : m_tolerance(tolerance), m_pointTolerance(std::min(tolerance / 4.0, 0.01 / (4.0 * unitFactor)))
    {
    }

    double GetTolerance() const { return m_tolerance; }

    /// How close two points may be to count as one; a quarter of it with each level.
    double GetPointTolerance() const { return m_pointTolerance; }
    double GetPointToleranceAt(int level) const { return std::ldexp(m_pointTolerance, -2 * level); }

    /// The same as a share of a motion's length, when that exceeds 1.
    void SetMotionLength(double length) { m_motionLength = std::max(length, 1.0); }
    double GetRelativePointTolerance() const { return GetRelativePointToleranceAt(0); }
    double GetRelativePointToleranceAt(int level) const { return GetPointToleranceAt(level) / m_motionLength; }

private:
    double m_tolerance;
    double m_pointTolerance;
    double m_motionLength = 1.0;
};

} // namespace cc
