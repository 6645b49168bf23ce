/*
 * Keeps the parameter stretches of a move sorted and merged, so that stretches which overlap or
 * touch become one. Insert does the merging, and MergeList passes another list through it stretch
 * by stretch. Tidy relies on the ascending order, because it compares a stretch only with the last
 * one it kept.
 */
#include "cc/primitives/results/kxParamIntervalList.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double touching = 1e-12;

} // namespace

bool kxParamInterval::operator==(const kxParamInterval& other) const
{
    return std::abs(m_start - other.m_start) < touching && std::abs(m_end - other.m_end) < touching;
}

void kxParamInterval::Extend(const kxParamInterval& other)
{
    m_start = std::min(m_start, other.m_start);
    m_end = std::max(m_end, other.m_end);
}

void kxParamIntervalList::Insert(const kxParamInterval& interval)
{
    constexpr double swappable = 5e-9;
    // Written as a negation so that NaN is refused too. Ends of 0.3 and 0.299999999 are reversed
    // by 1e-9 and get swapped below.
    if (!(interval.GetStart() - interval.GetEnd() < swappable))
        throw misc::kxException(0, L"Interval compare failed");
    kxParamInterval merged(std::min(interval.GetStart(), interval.GetEnd()),
                           std::max(interval.GetStart(), interval.GetEnd()));

    const auto first = std::ranges::find_if(m_intervals, [&](const kxParamInterval& element)
                                            { return element.GetEnd() >= merged.GetStart() - touching; });
    // Walks over the stretches that the new one reaches. Inserting 0.1 to 0.5 into 0 to 0.2 and
    // 0.5 to 0.6 gives 0 to 0.6, which replaces the first of them while the others are erased.
    auto last = first;
    for (; last != m_intervals.end() && last->GetStart() <= merged.GetEnd() + touching; ++last)
        merged.Extend(*last);
    if (first == last)
    {
        m_intervals.insert(first, merged);
        return;
    }
    *first = merged;
    m_intervals.erase(first + 1, last);
}

void kxParamIntervalList::MergeList(const kxParamIntervalList& other)
{
    const std::vector<kxParamInterval> intervals = other.m_intervals; // the other list may be this one
    for (const kxParamInterval& interval : intervals)
        Insert(interval);
}

void kxParamIntervalList::Tidy(double tolerance)
{
    std::vector<kxParamInterval> tidy;
    for (const kxParamInterval& interval : m_intervals)
    {
        // Short stretches must go before gaps are measured, or they would bridge them. At a
        // tolerance of 0.01, a stretch from 0.306 to 0.309 doesn't join one ending at 0.3 to one
        // starting at 0.312.
        if (interval.GetEnd() - interval.GetStart() < tolerance)
            continue;
        if (!tidy.empty() && interval.GetStart() - tidy.back().GetEnd() < tolerance)
            tidy.back().Extend(interval);
        else
            tidy.push_back(interval);
    }
    if (!tidy.empty() && tidy.front().GetStart() < tolerance)
        tidy.front().Extend({0.0, 0.0});
    m_intervals = std::move(tidy);
}

bool kxParamIntervalList::CoversWholeMove() const
{
    return m_intervals.size() == 1 && m_intervals.front() == kxParamInterval(0.0, 1.0);
}

} // namespace cc
