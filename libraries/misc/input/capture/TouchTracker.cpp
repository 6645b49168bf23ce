/*
 * Turns pointer messages into steps of a two-finger gesture. Track updates the contacts, feeds the
 * positions of exactly two fingers to two smoothers, and compares their last two averages to get
 * the zoom ratio and the shift.
 */
#include "misc/input/capture/TouchTracker.h"

#include <cmath>

namespace misc
{

namespace
{

TouchVector GetCenter(const platform::Point& a, const platform::Point& b)
{
    return {float(a.x + b.x) * 0.5f, float(a.y + b.y) * 0.5f};
}

float GetDistance(const platform::Point& a, const platform::Point& b)
{
    const auto dx = float(a.x - b.x);
    const auto dy = float(a.y - b.y);
    return std::sqrt(dx * dx + dy * dy);
}

} // namespace

TwoFingerMotion TwoFingerGesture(const SimplePathSmoother& a, const SimplePathSmoother& b)
{
    const platform::Point aNow = a.GetPastPosition(0), aBefore = a.GetPastPosition(1);
    // With a single average in the history, age 1 gives that one too, so the first step of a
    // gesture has ratio 1 and no shift.
    const platform::Point bNow = b.GetPastPosition(0), bBefore = b.GetPastPosition(1);
    TwoFingerMotion motion{GetCenter(aBefore, bBefore), GetCenter(aNow, bNow), std::nullopt};
    // Fingers on the same point would give a ratio of zero or a division by zero. Moving apart
    // from 100 to 200 gives 0.5.
    if (aBefore != bBefore && aNow != bNow)
        motion.ratio = GetDistance(aBefore, bBefore) / GetDistance(aNow, bNow);
    return motion;
}

bool TouchTracker::IsPointerMessage(std::uint32_t message)
{
    constexpr std::uint32_t frameUpdate = 0x0241, frameUp = 0x0243, enter = 0x0249, leave = 0x024A;
    return (message >= frameUpdate && message <= frameUp) || (message >= pointerUpdate && message <= pointerUp) ||
           message == enter || message == leave;
}

std::optional<platform::Point> TouchTracker::FindContact(std::uint32_t pointerId) const
{
    const std::optional<PointerInfo> info = m_query ? m_query(pointerId) : std::nullopt;
    if (!info || !info->isInContact)
        return std::nullopt;
    return info->screenPosition;
}

std::optional<TouchTracker::Step> TouchTracker::Track(const platform::Window& window, std::uint64_t w)
{
    const auto pointerId = static_cast<std::uint16_t>(w);
    if (const auto position = FindContact(pointerId))
        m_contacts[pointerId] = window.ToClient(*position);
    // The stored contacts are queried again, so a lifted finger goes even when the message is
    // about another one.
    std::erase_if(m_contacts, [this](const auto& contact) { return !FindContact(contact.first); });
    if (m_contacts.size() != 2)
    {
        // A later pair must not be averaged with positions of this one.
        m_first.Reset();
        m_second.Reset();
        return std::nullopt;
    }

    const platform::Point first = m_contacts.begin()->second;
    const platform::Point second = m_contacts.rbegin()->second;
    m_first.AddPosition(first);
    // Both smoothers are fed and reset together, so their averages are complete at the same call
    // and one result speaks for both.
    if (!m_second.AddPosition(second))
        return std::nullopt;

    const auto [before, now, ratio] = TwoFingerGesture(m_first, m_second);
    const platform::Point middle =
        window.ToScreen({first.x + (second.x - first.x) / 2, first.y + (second.y - first.y) / 2});
    // The shift has opposite signs in x and y: a centre going from (100, 100) to (110.5, 120)
    // gives (-10, 20), with fractions cut towards zero.
    return Step{
        {float(middle.x), float(middle.y)}, ratio, {std::trunc(before[0] - now[0]), std::trunc(now[1] - before[1])}};
}

} // namespace misc
