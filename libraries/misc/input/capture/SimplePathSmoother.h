#pragma once

#include "platform/view/WindowMessages.h"

#include <array>
#include <deque>

namespace misc
{

/// Calms the path of a finger: every two positions give one average, and the last 100 averages are kept.
class SimplePathSmoother
{
public:
    /// True when the position has completed a new average.
    bool AddPosition(const platform::Point& position);
    /// The average of the last two positions, or the only one. kxException without any.
    platform::Point GetPosition() const;
    /// Age 0 is the newest average; too great an age gives the oldest. GetPosition before the first.
    platform::Point GetPastPosition(std::size_t age) const;
    void Reset() { *this = {}; }

private:
    std::array<platform::Point, 2> m_window;
    std::size_t m_nextSlot = 0;
    /// The newest first.
    std::deque<platform::Point> m_history;
};

} // namespace misc
