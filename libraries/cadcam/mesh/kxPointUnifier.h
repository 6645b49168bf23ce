#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <array>
#include <cstdint>
#include <vector>

namespace cadcam
{

/// Numbers points so that those which agree within a tolerance in every coordinate get one number.
/// Which number a point gets never depends on the points that come after it, so equal points always
/// share theirs. A coordinate that isn't a number agrees with nothing.
template <class T>
class kxPointUnifier
{
public:
    using Point = kxTPoint3d<T>;

    explicit kxPointUnifier(T tolerance);

    /// The number of the first different point that agrees with this one. A new point gets the next
    /// number, from 0.
    std::uint32_t Add(const Point& point);

    /// The different points by their numbers.
    const std::vector<Point>& GetPoints() const { return m_points; }

private:
    /// Space is divided into cells much larger than the tolerance, so that few points have to look
    /// into a neighbouring cell.
    using Cell = std::array<double, 3>;
    Cell GetCell(const Point& point, double shift) const;
    std::uint32_t& Bucket(const Cell& cell);
    void Insert(std::uint32_t number);
    void Grow();

    double m_tolerance;
    double m_cellsPerUnit;
    std::vector<Point> m_points;
    /// A hash table with chains: the number of the latest point of each bucket, and of the one
    /// before it for each point.
    std::vector<std::uint32_t> m_buckets;
    std::vector<std::uint32_t> m_previous;
};

extern template class kxPointUnifier<float>;
extern template class kxPointUnifier<double>;

} // namespace cadcam
