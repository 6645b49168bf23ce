/*
 * Keeps a point and a box of no extent around it, replaces the two together in SetPoint, and
 * answers the geometry interface from them, with the point as both ends.
 */
#pragma once

#include "cadcam/geometry/generic/GeometrySpace.h"

namespace cadcam
{

/// What the point geometries of plane and space share: a point that can stand in a contour.
template <class Space>
class kxPointBase : public Space::Geometry
{
public:
    using T = typename Space::Scalar;
    using Point = typename Space::Point;

    kxPointBase() : kxPointBase(Point()) {}
    explicit kxPointBase(const Point& point) : m_point(point), m_box(point, point) {}

    // Lets the geometry stand in where a plain point is expected; the reference is good only while
    // this object lives.
    operator const Point&() const { return m_point; }
    const Point& GetPoint() const { return m_point; }
    void SetPoint(const Point& point)
    {
        m_point = point;
        m_box = {point, point};
    }

    const typename Space::Box& GetBoundingBox() const override { return m_box; }
    const Point& GetStartPoint() const override { return m_point; }
    const Point& GetEndPoint() const override { return m_point; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override { return 0; }

private:
    Point m_point;
    typename Space::Box m_box;
};

} // namespace cadcam
