/*
 * Does set algebra on sorted lists of closed intervals and solves linear and square inequalities
 * into such sets. Both operators rely on ascending, separate intervals and leave them so. The
 * solvers use the limit of the class for an open side.
 */
#include "cadcam/arcs/IntervalSet.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace cadcam
{

IntervalSet::IntervalSet(double lower, double upper)
{
    // Equal ends make a single number; NaN makes the set empty.
    if (lower <= upper)
        m_intervals.push_back({lower, upper});
}

IntervalSet& IntervalSet::operator|=(const IntervalSet& other)
{
    std::vector<Interval> all;
    std::ranges::merge(m_intervals, other.m_intervals, std::back_inserter(all), {}, &Interval::lower, &Interval::lower);
    m_intervals.clear();
    // Intervals that merely touch are joined: [0, 1] and [1, 2] give [0, 2]. The larger upper end
    // is kept because one interval may contain the next.
    for (const Interval& interval : all)
        if (m_intervals.empty() || m_intervals.back().upper < interval.lower)
            m_intervals.push_back(interval);
        else
            m_intervals.back().upper = std::max(m_intervals.back().upper, interval.upper);
    return *this;
}

IntervalSet& IntervalSet::operator&=(const IntervalSet& other)
{
    std::vector<Interval> common;
    auto a = m_intervals.begin();
    for (auto b = other.m_intervals.begin(); a != m_intervals.end() && b != other.m_intervals.end();)
    {
        const Interval both{std::max(a->lower, b->lower), std::min(a->upper, b->upper)};
        if (both.lower <= both.upper)
            common.push_back(both);
        // The interval that ends first can't meet anything later in the other set.
        if (a->upper < b->upper)
            ++a;
        else
            ++b;
    }
    m_intervals = std::move(common);
    return *this;
}

IntervalSet SolveLinearInequality(double a, double b)
{
    if (a == 0)
        return b >= 0 ? IntervalSet::All() : IntervalSet();
    const double root = -b / a;
    return a > 0 ? IntervalSet(root, IntervalSet::limit) : IntervalSet(-IntervalSet::limit, root);
}

IntervalSet SolveSquareInequality(double a, double b, double c, double discriminant)
{
    if (a == 0)
        return SolveLinearInequality(b, c);
    if (discriminant < 0)
        return a > 0 ? IntervalSet::All() : IntervalSet();
    // Neither root comes from a difference.
    const double sum = -(b + std::copysign(std::sqrt(discriminant), b)) / 2;
    // For x² - 5x + 6 the sum is 3 and the roots are 3 / 1 and 6 / 3. The sum is 0 only when b and
    // the discriminant are, and then both roots are 0.
    const auto [lower, upper] = std::minmax({sum / a, sum == 0 ? 0 : c / sum});
    return a > 0 ? IntervalSet(-IntervalSet::limit, lower) | IntervalSet(upper, IntervalSet::limit)
                 : IntervalSet(lower, upper);
}

} // namespace cadcam
