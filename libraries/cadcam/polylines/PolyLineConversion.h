#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <vector>

/// Polylines of the plane and of space as contours.
namespace cadcam
{

/// A line for every segment, also for one without length; for a single point that point.
template <class PolyLine, class Contour = typename SpaceOf<PolyLine>::Contour>
Contour PolyLineToContour(const PolyLine& polyLine)
{
    using Space = SpaceOf<PolyLine>;
    using Element = typename Contour::Element;
    const auto& points = polyLine.GetPoints();
    Contour contour;
    if (points.size() == 1)
        contour.AddGeometry(Element(new typename Space::PointGeometry(points.front())));
    for (std::size_t i = 1; i < points.size(); ++i)
        contour.AddGeometry(Element(new typename Space::Line(points[i - 1], points[i])));
    return contour;
}

/// A contour for every polyline, also for an empty one.
template <class PolyLine, class Contour = typename SpaceOf<PolyLine>::Contour>
std::vector<Contour> PolyLinesToContours(const std::vector<PolyLine>& polyLines)
{
    std::vector<Contour> contours;
    contours.reserve(polyLines.size());
    for (const PolyLine& polyLine : polyLines)
        contours.push_back(PolyLineToContour(polyLine));
    return contours;
}
template <class PolyLine, class Contour = typename SpaceOf<PolyLine>::Contour>
std::vector<std::vector<Contour>> PolyLinesToContours(const std::vector<std::vector<PolyLine>>& groups)
{
    std::vector<std::vector<Contour>> contours;
    contours.reserve(groups.size());
    for (const std::vector<PolyLine>& polyLines : groups)
        contours.push_back(PolyLinesToContours(polyLines));
    return contours;
}

/// For callers that have the result already; its former contents go.
template <class PolyLine>
void PolyLineToContour(const PolyLine& polyLine, typename SpaceOf<PolyLine>::Contour& contour)
{
    contour = PolyLineToContour(polyLine);
}
template <class PolyLines, class Contours>
void PolyLinesToContours(const PolyLines& polyLines, Contours& contours)
{
    contours = PolyLinesToContours(polyLines);
}

} // namespace cadcam
