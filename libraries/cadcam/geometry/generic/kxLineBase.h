#pragma once

#include "cadcam/geometry/generic/GeometrySpace.h"

#include <utility>

namespace cadcam
{

/// What the line segments of plane and space share. A line may have no length.
template <class Space>
class kxLineBase : public Space::Geometry
{
public:
    using T = typename Space::Scalar;
    using Point = typename Space::Point;

    kxLineBase() : kxLineBase(Point(), Point()) {}
    kxLineBase(const Point& start, const Point& end) : m_start(start), m_end(end), m_box(start, end) {}

    void SetStartPoint(const Point& start) { SetPoints(start, m_end); }
    void SetEndPoint(const Point& end) { SetPoints(m_start, end); }
    void SetPoints(const Point& start, const Point& end)
    {
        // The arguments may be this line's own points.
        const Point newEnd = end;
        m_start = start;
        m_end = newEnd;
        m_box = {m_start, m_end};
    }

    const typename Space::Box& GetBoundingBox() const override { return m_box; }
    const Point& GetStartPoint() const override { return m_start; }
    const Point& GetEndPoint() const override { return m_end; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override { return (m_end - m_start).Length(); }
    void Reverse() override { std::swap(m_start, m_end); }

private:
    Point m_start;
    Point m_end;
    typename Space::Box m_box;
};

} // namespace cadcam
