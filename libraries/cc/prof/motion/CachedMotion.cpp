/*
 * Setters only copy the places and mark the motion stale; the next GetMotion rebuilds it, and
 * later calls return the same object until a setter runs again.
 */
#include "cc/prof/motion/CachedMotion.h"

#include <algorithm>

namespace prof
{

void CachedMotion::SetMove(const double* startOrigin, const double* startAxis, const double* endOrigin,
                           const double* endAxis)
{
    std::copy(startOrigin, startOrigin + 3, m_start.origin);
    std::copy(startAxis, startAxis + 3, m_start.axis);
    std::copy(endOrigin, endOrigin + 3, m_end.origin);
    std::copy(endAxis, endAxis + 3, m_end.axis);
    m_stale = true;
    m_moving = true;
}

void CachedMotion::SetPosition(const double* origin, const double* axis)
{
    SetMove(origin, axis, origin, axis);
    // Has to follow SetMove, which sets the flag to true.
    m_moving = false;
}

const Bewegung& CachedMotion::GetMotion()
{
    if (m_stale)
    {
        double start[3];
        double end[3];
        LinearCombination(1.0, m_start.origin, m_axisOffset, m_start.axis, start);
        LinearCombination(1.0, m_end.origin, m_axisOffset, m_end.axis, end);
        m_motion = Bewegung(start, m_start.axis, end, m_end.axis);
        // Cleared last: if building the motion throws, it stays stale and the next call tries
        // again.
        m_stale = false;
    }
    return m_motion;
}

} // namespace prof
