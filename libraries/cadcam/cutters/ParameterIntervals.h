#pragma once

#include <type_traits>
#include <vector>

/// Parts of a line or arc by their parameters: start, end, start, end and so on, ascending. No two
/// intervals touch.
namespace intersect
{

/// Joins the interval with those that it touches, or misses by no more than the tolerance. One that
/// doesn't end behind its start changes nothing.
template <class T>
void AddInterval(std::vector<T>& intervals, std::type_identity_t<T> start, std::type_identity_t<T> end,
                 std::type_identity_t<T> tolerance);

/// Leaves what both have in common, without pieces that are no longer than the tolerance.
template <class T>
void IntersectIntervals(std::vector<T>& intervals, const std::vector<T>& others, std::type_identity_t<T> tolerance);

/// Takes the interval away. What is left of one that it touches stays if it is longer than the tolerance.
template <class T>
void SubtractInterval(std::vector<T>& intervals, std::type_identity_t<T> start, std::type_identity_t<T> end,
                      std::type_identity_t<T> tolerance);

} // namespace intersect
