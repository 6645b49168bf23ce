/*
 * Joins, intersects and subtracts parameter intervals kept as a flat list, with starts at even
 * places and ends at odd ones. The functions rely on ascending pairs and leave them that way, so
 * one can work on the result of another.
 */
#include "cadcam/cutters/ParameterIntervals.h"

#include <algorithm>

namespace intersect
{

template <class T>
void AddInterval(std::vector<T>& intervals, std::type_identity_t<T> start, std::type_identity_t<T> end,
                 std::type_identity_t<T> tolerance)
{
    if (!(start < end))
        return;
    std::size_t first = 0;
    while (first < intervals.size() && intervals[first + 1] + tolerance < start)
        first += 2;
    std::size_t last = first;
    // The end grows with what is swallowed. Adding 0.25 to 0.45 to {0, 0.2, 0.5, 0.6} gives {0,
    // 0.6} with a tolerance of 0.1. With 0.01 nothing is swallowed, the erased range is empty, and
    // the new pair goes in between.
    for (; last < intervals.size() && intervals[last] <= end + tolerance; last += 2)
    {
        start = std::min(start, intervals[last]);
        end = std::max(end, intervals[last + 1]);
    }
    const auto position = intervals.erase(intervals.begin() + first, intervals.begin() + last);
    intervals.insert(position, {start, end});
}

template <class T>
void IntersectIntervals(std::vector<T>& intervals, const std::vector<T>& others, std::type_identity_t<T> tolerance)
{
    std::vector<T> common;
    // Moves on from whichever interval ends first, as it can't meet a later one of the other list.
    // {0, 0.5, 0.7, 1} and {0.4, 0.8} give {0.4, 0.5, 0.7, 0.8} without tolerance.
    for (std::size_t i = 0, j = 0; i < intervals.size() && j < others.size();)
    {
        const T start = std::max(intervals[i], others[j]);
        const T end = std::min(intervals[i + 1], others[j + 1]);
        if (end > start + tolerance)
            common.insert(common.end(), {start, end});
        (intervals[i + 1] < others[j + 1] ? i : j) += 2;
    }
    intervals = std::move(common);
}

template <class T>
void SubtractInterval(std::vector<T>& intervals, std::type_identity_t<T> start, std::type_identity_t<T> end,
                      std::type_identity_t<T> tolerance)
{
    if (!(start < end))
        return;
    std::vector<T> rest;
    for (std::size_t i = 0; i < intervals.size(); i += 2)
    {
        const T from = intervals[i], to = intervals[i + 1];
        if (to <= start || from >= end)
        {
            rest.insert(rest.end(), {from, to});
            continue;
        }
        // Both sides can remain: {0, 1} without 0.3 to 0.6 becomes {0, 0.3, 0.6, 1}. Without 0.05
        // to 1 and with a tolerance of 0.1, nothing remains.
        if (start > from + tolerance)
            rest.insert(rest.end(), {from, start});
        if (to > end + tolerance)
            rest.insert(rest.end(), {end, to});
    }
    intervals = std::move(rest);
}

template void AddInterval(std::vector<float>&, float, float, float);
template void AddInterval(std::vector<double>&, double, double, double);
template void IntersectIntervals(std::vector<float>&, const std::vector<float>&, float);
template void IntersectIntervals(std::vector<double>&, const std::vector<double>&, double);
template void SubtractInterval(std::vector<float>&, float, float, float);
template void SubtractInterval(std::vector<double>&, double, double, double);

} // namespace intersect
