#pragma once

#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/generic/GeometrySpace.h"
#include "cadcam/geometry/generic/kxLineContainerConstIteratorConvertor.h"

#include <vector>

namespace cadcam
{

/// What the polylines of plane and space share: points joined by straight segments. A closed
/// polyline repeats its first point at the end, bit for bit.
template <class Space>
class kxPolyLineBase : public Space::Geometry
{
public:
    using T = typename Space::Scalar;
    using Point = typename Space::Point;
    using Points = std::vector<Point>;
    using PointIterator = typename Points::iterator;
    using LineIterator = kxLineContainerConstIteratorConvertor<Point, typename Space::Line>;

    kxPolyLineBase() = default;
    explicit kxPolyLineBase(Points points) : m_points(std::move(points)) {}

    bool operator==(const kxPolyLineBase& other) const { return m_points == other.m_points; }

    const Points& GetPoints() const { return m_points; }
    /// May be changed directly.
    Points& GetPoints() { return m_points; }
    void Reserve(std::size_t count) { m_points.reserve(count); }

    LineIterator LinesBegin() const { return {m_points, 0}; }
    LineIterator LinesEnd() const { return {m_points, m_points.empty() ? 0 : m_points.size() - 1}; }

    const typename Space::Box& GetBoundingBox() const override;
    /// The end points of an empty polyline throw kxcadcamException 2230.
    const Point& GetStartPoint() const override;
    const Point& GetEndPoint() const override;
    bool IsContinuous(T) const override { return !m_points.empty(); }
    T GetLength() const override;
    void Reverse() override;

    /// Whether the last point equals the first. kxcadcamException 2190 when empty.
    bool IsClosed() const;
    /// Ends the polyline with an exact copy of its first point, in place of end points that merely
    /// coincide with it. kxcadcamException 2216 when fewer than two points would be left to close.
    void Close();
    /// Cycles a closed polyline so that the point comes first.
    void SetBegin(PointIterator point);
    /// Returns the position of the following point.
    PointIterator RemovePoint(PointIterator point);

private:
    Points m_points;
    kxPublishedValue<typename Space::Box> m_box;
};

extern template class kxPolyLineBase<kx2dSpace<float>>;
extern template class kxPolyLineBase<kx2dSpace<double>>;
extern template class kxPolyLineBase<kx3dSpace<float>>;
extern template class kxPolyLineBase<kx3dSpace<double>>;

} // namespace cadcam
