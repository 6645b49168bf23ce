#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <optional>
#include <vector>

namespace cadcam
{

/// Draws a contour stroke by stroke. A line that is only rounding is left out, and the joints are exact all the same.
class ContourPen
{
public:
    using Point = kxTPoint2d<double>;

    explicit ContourPen(const Point& start) : m_start(start) {}

    ContourPen& LineTo(const Point& end);
    ContourPen& ArcTo(const Point& center, const Point& end, bool clockwise);

    kx2dContour<double> GetContour() const;
    /// With a line back to the start.
    kx2dContour<double> Close() { return LineTo(m_start).GetContour(); }

private:
    struct Stroke
    {
        Point end;
        std::optional<Point> center;
        bool clockwise = false;
    };

    Point m_start;
    std::vector<Stroke> m_strokes;
};

} // namespace cadcam
