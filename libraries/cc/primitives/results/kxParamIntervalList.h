#pragma once

#include <vector>

namespace cc
{

/// A stretch of a move, by its parameters.
class kxParamInterval
{
public:
    kxParamInterval(double start, double end) : m_start(start), m_end(end) {}

    /// Within 1e-12.
    bool operator==(const kxParamInterval& other) const;

    double GetStart() const { return m_start; }
    double GetEnd() const { return m_end; }

    /// Widens it so that it holds the other one.
    void Extend(const kxParamInterval& other);

private:
    double m_start;
    double m_end;
};

/// Disjoint stretches of a move in ascending order. Stretches no more than 1e-12 apart are one.
class kxParamIntervalList
{
public:
    /// Swaps ends that are reversed by less than 5e-9. Throws misc::kxException, and leaves the list as it is, when
    /// they are reversed by more or aren't numbers.
    void Insert(const kxParamInterval& interval);
    void MergeList(const kxParamIntervalList& other);

    /// Drops stretches shorter than the tolerance, closes gaps shorter than that, and lets the first stretch begin at 0
    /// when it nearly does.
    void Tidy(double tolerance);

    bool CoversWholeMove() const;

    const std::vector<kxParamInterval>& GetIntervals() const { return m_intervals; }

private:
    std::vector<kxParamInterval> m_intervals;
};

} // namespace cc
