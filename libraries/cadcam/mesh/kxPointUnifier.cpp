#include "cadcam/mesh/kxPointUnifier.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

constexpr std::uint32_t none = 0xFFFFFFFF;

/// Never decreases with the value, whatever that is, so that no rounding hides a neighbour.
std::int64_t ToCell(double value)
{
    constexpr double limit = 9e18;
    if (!(value > -limit))
        return static_cast<std::int64_t>(-limit);
    return static_cast<std::int64_t>(std::min(value, limit));
}

bool Agree(double a, double b, double tolerance)
{
    return a == b || std::abs(a - b) <= tolerance;
}

} // namespace

template <class T>
kxPointUnifier<T>::kxPointUnifier(T tolerance)
    : m_tolerance(tolerance), m_cellsPerUnit(1 / std::max(16 * m_tolerance, 1e-15)), m_buckets(1024, none)
{
}

template <class T>
typename kxPointUnifier<T>::Cell kxPointUnifier<T>::GetCell(const Point& point, double shift) const
{
    const auto cell = [&](T coordinate) { return ToCell((coordinate + shift) * m_cellsPerUnit); };
    return {cell(point.x), cell(point.y), cell(point.z)};
}

template <class T>
std::uint32_t& kxPointUnifier<T>::Bucket(const Cell& cell)
{
    std::uint64_t hash = 0;
    for (const std::int64_t coordinate : cell)
    {
        hash = (hash ^ static_cast<std::uint64_t>(coordinate)) * 0x9E3779B97F4A7C15;
        hash ^= hash >> 32;
    }
    return m_buckets[hash & (m_buckets.size() - 1)];
}

template <class T>
std::uint32_t kxPointUnifier<T>::Add(const Point& point)
{
    std::uint32_t found = none;
    const Cell low = GetCell(point, -m_tolerance);
    const Cell high = GetCell(point, m_tolerance);
    for (std::int64_t x = low[0]; x <= high[0]; ++x)
        for (std::int64_t y = low[1]; y <= high[1]; ++y)
            for (std::int64_t z = low[2]; z <= high[2]; ++z)
                for (std::uint32_t number = Bucket({x, y, z}); number != none; number = m_previous[number])
                {
                    const Point& other = m_points[number];
                    if (number < found && Agree(point.x, other.x, m_tolerance) &&
                        Agree(point.y, other.y, m_tolerance) && Agree(point.z, other.z, m_tolerance))
                        found = number;
                }
    if (found != none)
        return found;

    if (m_points.size() == m_buckets.size())
        Grow();
    m_points.push_back(point);
    m_previous.push_back(none);
    Insert(static_cast<std::uint32_t>(m_points.size() - 1));
    return static_cast<std::uint32_t>(m_points.size() - 1);
}

template <class T>
void kxPointUnifier<T>::Insert(std::uint32_t number)
{
    std::uint32_t& latest = Bucket(GetCell(m_points[number], 0));
    m_previous[number] = latest;
    latest = number;
}

template <class T>
void kxPointUnifier<T>::Grow()
{
    m_buckets.assign(2 * m_buckets.size(), none);
    for (std::uint32_t number = 0; number < m_points.size(); ++number)
        Insert(number);
}

template class kxPointUnifier<float>;
template class kxPointUnifier<double>;

} // namespace cadcam
