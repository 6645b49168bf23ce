/*
 * Collects positions in a window of two and puts their average into a history whenever the second
 * slot is filled. Until the first average exists, the single position stands in for it.
 */
#include "misc/input/capture/SimplePathSmoother.h"

#include "misc/errors/kxException.h"

#include <algorithm>

namespace misc
{

namespace
{

constexpr std::size_t historyLength = 100;

platform::Point Average(const std::array<platform::Point, 2>& points)
{
    return {(points[0].x + points[1].x) / 2, (points[0].y + points[1].y) / 2};
}

} // namespace

bool SimplePathSmoother::AddPosition(const platform::Point& position)
{
    m_window[m_nextSlot] = position;
    m_nextSlot = (m_nextSlot + 1) % m_window.size();
    if (m_nextSlot != 0)
        return false;
    m_history.push_front(Average(m_window));
    if (m_history.size() > historyLength)
        m_history.pop_back();
    return true;
}

platform::Point SimplePathSmoother::GetPosition() const
{
    // The window slides with each position, the history grows with every second one: after x = 10,
    // 20, 40 this gives 30, while age 0 gives 15.
    if (!m_history.empty())
        return Average(m_window);
    if (m_nextSlot == 0)
        throw kxException(0, L"SimplePathSmoother: Cannot get position before positions were put in.");
    return m_window[0];
}

platform::Point SimplePathSmoother::GetPastPosition(std::size_t age) const
{
    return m_history.empty() ? GetPosition() : m_history[std::min(age, m_history.size() - 1)];
}

} // namespace misc
