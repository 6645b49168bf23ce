/*
 * Merges nearly equal points by hashing. Add searches the cells that the tolerance around a point
 * can reach and returns the lowest agreeing number, or else stores the point and chains it in the
 * bucket of its own cell. Different cells may share a bucket, as Add compares the coordinates
 * themselves. m_points and m_previous grow together, one entry for each number.
 */
#include "cadcam/mesh/kxPointUnifier.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace cadcam
{

namespace
{

// Ends a chain and marks an empty bucket. Being above the numbers in use, it also starts the
// search for the lowest.
constexpr std::uint32_t none = 0xFFFFFFFF;

/// Cuts the fraction off. The result never decreases with the value, so no rounding hides a neighbour.
double Truncate(double value)
{
    // Beyond 9e18 the cast would soon overflow, and such a double has no fraction left. Zero comes
    // out without a sign, so -0.5 and 0.5 give the same bits to hash.
    return std::abs(value) < 9e18 ? static_cast<double>(static_cast<std::int64_t>(value)) : value;
}

bool Agree(double a, double b, double tolerance)
{
    // The equality lets equal infinities agree, whose difference is NaN.
    return a == b || std::abs(a - b) <= tolerance;
}

} // namespace

// A tolerance of 0.001 gives cells of 0.016; the lower limit prevents a division by zero. The
// bucket count has to be a power of two for the mask in Bucket.
template <class T>
kxPointUnifier<T>::kxPointUnifier(T tolerance)
    : m_tolerance(tolerance), m_cellsPerUnit(1 / std::max(16 * m_tolerance, 1e-15)), m_buckets(1024, none)
{
}

template <class T>
typename kxPointUnifier<T>::Cell kxPointUnifier<T>::GetCell(const Point& point, double shift) const
{
    const auto cell = [&](T coordinate) { return Truncate((coordinate + shift) * m_cellsPerUnit); };
    return {cell(point.x), cell(point.y), cell(point.z)};
}

template <class T>
std::uint32_t& kxPointUnifier<T>::Bucket(const Cell& cell)
{
    std::uint64_t hash = 0;
    for (const double coordinate : cell)
    {
        hash = (hash ^ std::bit_cast<std::uint64_t>(coordinate)) * 0x9E3779B97F4A7C15;
        // The mask takes low bits, which a multiplication never fills from high ones, and doubles
        // like 1 and 2 differ only high up.
        hash ^= hash >> 32;
    }
    return m_buckets[hash & (m_buckets.size() - 1)];
}

template <class T>
std::uint32_t kxPointUnifier<T>::Add(const Point& point)
{
    std::uint32_t found = none;
    const auto search = [&](const Cell& cell)
    {
        for (std::uint32_t number = Bucket(cell); number != none; number = m_previous[number])
        {
            const Point& other = m_points[number];
            if (number < found && Agree(point.x, other.x, m_tolerance) && Agree(point.y, other.y, m_tolerance) &&
                Agree(point.z, other.z, m_tolerance))
                found = number;
        }
    };
    const Cell low = GetCell(point, -m_tolerance);
    const Cell high = GetCell(point, m_tolerance);
    // A cell is wider than twice the tolerance, so two along each axis suffice. If x and z
    // straddle a border, the mask is 0b101 and corners 0, 1, 4 and 5 are searched.
    const unsigned twoCells = (low[0] != high[0]) | (low[1] != high[1]) << 1 | (low[2] != high[2]) << 2;
    for (unsigned corner = 0; corner < 8; ++corner)
        if ((corner & ~twoCells) == 0)
            search({(corner & 1 ? high : low)[0], (corner & 2 ? high : low)[1], (corner & 4 ? high : low)[2]});
    if (found != none)
        return found;

    // Comes before the point is stored, as Grow links each stored number through m_previous.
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
    // It agrees with nothing, and would only lengthen one bucket.
    if (const Point& point = m_points[number]; std::isnan(point.x) || std::isnan(point.y) || std::isnan(point.z))
        return;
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
