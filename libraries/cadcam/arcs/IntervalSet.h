#pragma once

#include <vector>

namespace cadcam
{

/// A set of numbers made of closed intervals, down to single numbers. They are ascending and don't touch.
class IntervalSet
{
public:
    struct Interval
    {
        double lower;
        double upper;
    };

    /// Stands for infinity.
    static constexpr double limit = 5e307;

    IntervalSet() = default;
    /// Empty when the upper end is below the lower one.
    IntervalSet(double lower, double upper);
    static IntervalSet All() { return {-limit, limit}; }

    bool IsEmpty() const { return m_intervals.empty(); }
    const std::vector<Interval>& GetIntervals() const { return m_intervals; }

    IntervalSet& operator|=(const IntervalSet& other);
    IntervalSet& operator&=(const IntervalSet& other);

    friend IntervalSet operator|(IntervalSet a, const IntervalSet& b) { return a |= b; }
    friend IntervalSet operator&(IntervalSet a, const IntervalSet& b) { return a &= b; }

private:
    std::vector<Interval> m_intervals;
};

/// Where a t + b >= 0.
IntervalSet SolveLinearInequality(double a, double b);
/// Where a x² + b x + c >= 0. The caller knows b² - 4 a c in a form that keeps its digits when the roots are close.
IntervalSet SolveSquareInequality(double a, double b, double c, double discriminant);

} // namespace cadcam
