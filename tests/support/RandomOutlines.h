#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "support/Random.h"

#include <cmath>
#include <numbers>
#include <vector>

/// A contour that grows from point to point, on straight ways and arcs.
class OutlineBuilder
{
public:
    using Point = cadcam::kxTPoint2d<double>;

    explicit OutlineBuilder(const Point& start) : m_start(start), m_end(start) {}

    OutlineBuilder& LineTo(const Point& end)
    {
        m_contour.AddGeometry(Element(new cadcam::kx2dLine<double>(m_end, end)));
        m_end = end;
        return *this;
    }
    /// The arc turns by so many degrees, to the left when positive.
    OutlineBuilder& ArcTo(const Point& end, double sweep)
    {
        const Point chord = end - m_end;
        const double toCenter = 0.5 / std::tan(sweep * std::numbers::pi / 360);
        const Point center = 0.5 * (m_end + end) + toCenter * Point(-chord.y, chord.x);
        const Point radius = m_end - center;
        const double angle = std::atan2(radius.y, radius.x) * 180 / std::numbers::pi;
        m_contour.AddGeometry(Element(
            new cadcam::kx2dArc<double>(center, radius.Length(), angle < 0 ? angle + 360 : angle, sweep, m_end, end)));
        m_end = end;
        return *this;
    }
    OutlineBuilder& Close() { return LineTo(m_start); }

    operator cadcam::kx2dContour<double>() const { return m_contour; }

private:
    using Element = cadcam::kx2dContour<double>::Element;

    cadcam::kx2dContour<double> m_contour;
    Point m_start;
    Point m_end;
};

/// Contours that cross themselves and each other as they like. On the grid they have small whole coordinates
/// and turn by right angles, so that they touch and run along each other all the time.
struct RandomOutlines
{
    using Point = OutlineBuilder::Point;

    Random& random;
    bool onGrid;
    // What every point goes through.
    double scale = 1;
    Point shift{};
    double noise = 0;

    Point GetPoint()
    {
        const Point point = onGrid ? Point(random.Integer(-4, 4), random.Integer(-4, 4)) : random.Point2d<double>(5);
        return scale * point + shift + random.Point2d<double>(noise);
    }
    double GetSweep()
    {
        return (random.Flip() ? 1 : -1) * (onGrid ? 90 * random.Integer(1, 3) : random.Number(1, 350));
    }

    cadcam::kx2dContour<double> GetContour(int elements, bool isClosed)
    {
        std::vector<Point> points{GetPoint()};
        while (int(points.size()) < elements + !isClosed)
        {
            const Point point = GetPoint();
            // Neighbours differ by more than noise.
            if ((point - points.back()).Length() > 1e-3 * scale && (point - points.front()).Length() > 1e-3 * scale)
                points.push_back(point);
        }
        if (isClosed)
            points.push_back(points.front());
        OutlineBuilder builder(points.front());
        for (std::size_t i = 1; i < points.size(); ++i)
            random.Flip() ? builder.LineTo(points[i]) : builder.ArcTo(points[i], GetSweep());
        return builder;
    }
};
