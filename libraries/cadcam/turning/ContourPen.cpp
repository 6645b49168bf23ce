/*
 * Keeps only the end of each stroke, plus a centre for arcs, and builds the elements on request;
 * each element starts where the previous stroke ended, so shifting a stored end keeps the joints
 * closed.
 */
#include "cadcam/turning/ContourPen.h"

#include "cadcam/contours/pieces/ElementBuilding.h"

namespace cadcam
{

/// A corner radius may exceed its limit by 1e-12, which leaves several times that between two arcs.
constexpr double shortestLine = 1e-10;

ContourPen& ContourPen::LineTo(const Point& end)
{
    // Before the first stroke a too short line is dropped and the start stays; later the last
    // stroke is moved to the new end, an arc keeping its centre.
    if ((end - (m_strokes.empty() ? m_start : m_strokes.back().end)).Length() > shortestLine)
        m_strokes.push_back({end, {}});
    else if (!m_strokes.empty())
        m_strokes.back().end = end;
    return *this;
}

ContourPen& ContourPen::ArcTo(const Point& center, const Point& end, bool clockwise)
{
    m_strokes.push_back({end, center, clockwise});
    return *this;
}

kx2dContour<double> ContourPen::GetContour() const
{
    kx2dContour<double> contour;
    Point start = m_start;
    for (const auto& [end, center, clockwise] : m_strokes)
    {
        contour.AddGeometry(center ? kx2dContour<double>::Element(new kx2dArc<double>(*center, start, end, clockwise))
                                   : MakeLine(start, end));
        start = end;
    }
    return contour;
}

} // namespace cadcam
