#pragma once

#include "support/Random.h"

#include <array>

/// Triangles of any size that look alike from near a place: it is a corner, in the middle of an edge, or in the middle
/// of the face. All coordinates are exact up to a size of 2^40.
class TriangleOfAnySize
{
public:
    using Point = cadcam::kxTPoint3d<double>;

    explicit TriangleOfAnySize(Random& random)
        : m_place(Round(random.Point3d<double>(100))), m_kind(random.Integer(0, 2))
    {
        const Point first = random.Direction3d<double>();
        const Point square = CrossProduct(first, random.Direction3d<double>()).GetNormalized();
        const double angle = random.Number(0.5, 2);
        m_sides[0] = Round(first);
        m_sides[1] = Round(std::cos(angle) * first + std::sin(angle) * square);
    }

    const Point& GetPlace() const { return m_place; }
    /// From 500 on it covers all that is within 100 of the place.
    std::array<Point, 3> GetCorners(double size) const
    {
        const Point u = size * m_sides[0], v = size * m_sides[1];
        if (m_kind == 0)
            return {m_place, m_place + u, m_place + v};
        if (m_kind == 1)
            return {m_place - u, m_place + u, m_place + v};
        return {m_place - u - v, m_place + u + u - v, m_place + v + v - u};
    }

private:
    static Point Round(const Point& point)
    {
        constexpr double steps = 1024;
        return {std::round(point.x * steps) / steps, std::round(point.y * steps) / steps,
                std::round(point.z * steps) / steps};
    }

    Point m_place;
    int m_kind;
    Point m_sides[2];
};
