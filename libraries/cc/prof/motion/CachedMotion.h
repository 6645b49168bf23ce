#pragma once

#include "cc/prof/motion/Bewegung.h"

namespace prof
{

/// The motion of a tool's frame, made only when it is asked for. The frame moves between two places, each an origin and
/// a unit axis; the tool's reference point lies at a fixed offset from the origin along the axis.
class CachedMotion
{
public:
    explicit CachedMotion(double axisOffset) : m_axisOffset(axisOffset) {}

    void SetMove(const double* startOrigin, const double* startAxis, const double* endOrigin, const double* endAxis);
    /// A tool at rest.
    void SetPosition(const double* origin, const double* axis);

    /// Whether the last setter was a move.
    bool IsMoving() const { return m_moving; }
    const Bewegung& GetMotion();

private:
    struct Place
    {
        double origin[3] = {0.0, 0.0, 0.0};
        double axis[3] = {0.0, 0.0, 1.0};
    };

    Bewegung m_motion;
    Place m_start;
    Place m_end;
    bool m_stale = true;
    bool m_moving = false;
    double m_axisOffset;
};

} // namespace prof
