#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <vector>

namespace confspace
{

/// The points of a net as (x, y, value): first the knots, row by row, then the inner points of the edges.
template <class T>
class kxGridPoints
{
public:
    using Point = cadcam::kxTPoint3d<T>;

    /// The coordinates of the columns and rows of knots, and a value for each knot; else misc::kxException.
    kxGridPoints(std::vector<T> xs, std::vector<T> ys, std::vector<T> values);

    void AddInnerPoint(const Point& point) { m_innerPoints.push_back(point); }

    std::size_t GetKnotsPerRow() const { return m_xs.size(); }
    std::size_t GetKnotsPerColumn() const { return m_ys.size(); }
    std::size_t GetPointCount() const { return m_values.size() + m_innerPoints.size(); }
    /// Both throw misc::kxException for an index beyond.
    Point GetKnotPoint(std::size_t index) const;
    Point GetPoint(std::size_t index) const;

private:
    std::vector<T> m_xs;
    std::vector<T> m_ys;
    std::vector<T> m_values;
    std::vector<Point> m_innerPoints;
};

extern template class kxGridPoints<float>;
extern template class kxGridPoints<double>;

} // namespace confspace
