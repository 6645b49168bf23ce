/*
 * Adds up areas in the plane from signed triangles that share the first point of the boundary, so
 * parts outside the shape cancel. For a contour, each arc then adds the piece between itself and
 * its chord. Regions are built from the absolute areas of their contours, with holes subtracted.
 * The GetArea overloads mostly take the absolute value of the signed result, but a list of regions
 * is summed region by region.
 */
#include "cadcam/geometry/algebra/Areas.h"

#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/units/Angles.h"

namespace cadcam
{

namespace
{

// The triangle sums close a boundary silently from its last point to its first, so an open one
// would get a plausible but meaningless area.
template <class Boundary>
void CheckClosed(const Boundary& boundary)
{
    if (!boundary.IsClosed())
        throw kxcadcamException(kxcadcamException::areaOfOpenPolyLine);
}

template <class Item>
auto AddSignedAreas(const std::vector<Item>& items)
{
    // The call inside decltype is never evaluated, so an empty list is fine and has the area 0.
    decltype(GetSignedArea(items.front())) area = 0;
    for (const Item& item : items)
        area += GetSignedArea(item);
    return area;
}

} // namespace

template <class T>
T GetSignedArea(const kx2dPolyLine<T>& boundary)
{
    const auto& points = boundary.GetPoints();
    // Comes before the closed check, so an empty or single-point polyline gives 0 and doesn't
    // throw.
    if (points.size() < 2)
        return 0;
    CheckClosed(boundary);
    // Seen from the boundary itself, or the area of something small drowns in rounding far from the origin.
    const kxTPoint2d<T>& origin = points.front();
    T area = 0;
    // Each cross product is twice the area of one triangle. Triangles with the origin as a further
    // corner are flat, so the loop starts at 2, and a last point that repeats the first adds
    // nothing. The unit square gives 1 + 1, halved to 1.
    for (std::size_t i = 2; i < points.size(); ++i)
        area += CrossProduct(points[i - 1] - origin, points[i] - origin);
    return area / 2;
}

template <class T>
T GetSignedArea(const kx2dContour<T>& boundary)
{
    CheckClosed(boundary);
    const kxTPoint2d<T> origin = boundary.GetStartPoint();
    T area = 0;
    kx2dArcOrLineConstVisitor<T> kind;
    for (const auto& element : boundary.GetElements())
    {
        element->AcceptConstVisitor(kind);
        // Treats every element as its chord; the bulge of an arc follows below. For a half circle
        // of radius 1 closed by its diameter, the triangles add nothing and the arc gives the
        // whole pi / 2.
        area += CrossProduct(element->GetStartPoint() - origin, element->GetEndPoint() - origin) / 2;
        if (kind.visitedArc)
            area += GetArcSegmentArea(*kind.visitedArc);
    }
    return area;
}

template <class T>
T GetSignedArea(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c)
{
    // Both edges start at b. For (0, 0), (1, 0), (0, 1) they are (-1, 1) and (-1, 0), whose cross
    // product of 1 gives +0.5 for a counter-clockwise triangle.
    return CrossProduct(c - b, a - b) / 2;
}

template <class T>
T GetSignedArea(const kx2dMultipleClosedPolyLine<T>& region)
{
    T area = 0;
    for (std::size_t i = 0; i < region.GetContourCount(); ++i)
    {
        // The absolute value drops the direction of the polyline, so IsHole alone decides the
        // sign. A square of area 100 with a hole of area 4 gives 96.
        const T contourArea = GetArea(region.GetContours()[i]);
        area += region.IsHole(i) ? -contourArea : contourArea;
    }
    return area;
}

template <class T>
T GetSignedArea(const std::vector<kx2dPolyLine<T>>& boundaries)
{
    // Unlike in a region, direction counts here: a counter-clockwise square of area 4 and a
    // clockwise one of area 1 add up to 3.
    return AddSignedAreas(boundaries);
}

template <class T>
T GetSignedArea(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions)
{
    return AddSignedAreas(regions);
}

template <class T>
T GetArcSectorArea(const kx2dArc<T>& arc)
{
    // Half the squared radius times the sweep in radians: radius 2 and 90 degrees give pi.
    return arc.GetRadius() * arc.GetRadius() * arc.GetSweepAngle() * measures::radiansPerDegree<T> / 2;
}

template <class T>
T GetArcSegmentArea(const kx2dArc<T>& arc)
{
    const kxTPoint2d<T>& center = arc.GetCenter();
    // Takes the triangle between centre and chord off the sector. Beyond half a turn the cross
    // product changes sign and the triangle is added instead: radius 1 and 270 degrees give about
    // 2.356 + 0.5. For a clockwise arc both terms flip, so the result does too.
    return GetArcSectorArea(arc) - CrossProduct(arc.GetStartPoint() - center, arc.GetEndPoint() - center) / 2;
}

template <class T>
T GetArea(const kx2dPolyLine<T>& boundary)
{
    return std::abs(GetSignedArea(boundary));
}

template <class T>
T GetArea(const kx2dContour<T>& boundary)
{
    return std::abs(GetSignedArea(boundary));
}

template <class T>
T GetArea(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c)
{
    return std::abs(GetSignedArea(a, b, c));
}

template <class T>
T GetArea(const kx2dMultipleClosedPolyLine<T>& region)
{
    return std::abs(GetSignedArea(region));
}

template <class T>
T GetArea(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions)
{
    // The absolute value of the total would let a region with a negative signed area cancel
    // another.
    T area = 0;
    for (const auto& region : regions)
        area += GetArea(region);
    return area;
}

template <class T>
T GetSectorArea(const kx2dArc<T>& arc)
{
    return std::abs(GetArcSectorArea(arc));
}

template <class T>
T GetSegmentArea(const kx2dArc<T>& arc)
{
    return std::abs(GetArcSegmentArea(arc));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template T GetSignedArea(const kx2dPolyLine<T>&);                                                                  \
    template T GetSignedArea(const kx2dContour<T>&);                                                                   \
    template T GetSignedArea(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);                        \
    template T GetSignedArea(const kx2dMultipleClosedPolyLine<T>&);                                                    \
    template T GetSignedArea(const std::vector<kx2dPolyLine<T>>&);                                                     \
    template T GetSignedArea(const std::vector<kx2dMultipleClosedPolyLine<T>>&);                                       \
    template T GetArcSectorArea(const kx2dArc<T>&);                                                                    \
    template T GetArcSegmentArea(const kx2dArc<T>&);                                                                   \
    template T GetArea(const kx2dPolyLine<T>&);                                                                        \
    template T GetArea(const kx2dContour<T>&);                                                                         \
    template T GetArea(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);                              \
    template T GetArea(const kx2dMultipleClosedPolyLine<T>&);                                                          \
    template T GetArea(const std::vector<kx2dMultipleClosedPolyLine<T>>&);                                             \
    template T GetSectorArea(const kx2dArc<T>&);                                                                       \
    template T GetSegmentArea(const kx2dArc<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
