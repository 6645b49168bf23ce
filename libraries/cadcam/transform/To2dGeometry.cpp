/*
 * Flattens geometry in space by dropping z. Points, lines, polylines and boxes only need their
 * coordinates projected, while an arc also needs its radius, start angle and signed sweep worked
 * out anew. A contour is converted element by element, with a visitor telling arcs from lines and
 * the functions for single elements doing the work.
 */
#include "cadcam/transform/To2dGeometry.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
kxTPoint2d<T> Project(const kxTPoint3d<T>& point)
{
    return {point.x, point.y};
}

} // namespace

template <class T>
kx2dPoint<T> To2dPoint(const kx3dPoint<T>& point)
{
    return kx2dPoint<T>(Project(point.GetPoint()));
}

template <class T>
kx2dLine<T> To2dLine(const kx3dLine<T>& line)
{
    return {Project(line.GetStartPoint()), Project(line.GetEndPoint())};
}

// The radius is measured in space and the end points are projected. In an arc parallel to the
// plane they agree; in a tilted one a projected end can lie nearer to the centre than the radius,
// which the flat arc's check finds.
template <class T>
kx2dArc<T> To2dArc(const kx3dArc<T>& arc)
{
    // Taken from the points rather than from the stored vectors, so that radius and start angle
    // belong to the start point that is passed on. The difference between the two goes into the
    // tolerance.
    const kxTPoint3d<T> start = arc.GetStartPoint() - arc.GetCenter();
    const kxTPoint3d<T> end = arc.GetEndPoint() - arc.GetCenter();
    // What the end points of the arc in space may be off, those of the flat one may be, too.
    const T tolerance = 2 * ((start - arc.GetStartVector()).Length() + (end - arc.GetEndVector()).Length() +
                             std::abs(start.Length() - end.Length()));
    // The sweep in space is counted about the normal, the flat one counter-clockwise as seen from
    // +z. A 90 degree arc about (0, 0, -1) therefore becomes one of -90 degrees.
    return kx2dArc<T>(Project(arc.GetCenter()), start.Length(), GetPolarAngleDeg2d(Project(start)),
                      arc.GetNormal().z > 0 ? arc.GetSweepAngle() : -arc.GetSweepAngle(), Project(arc.GetStartPoint()),
                      Project(arc.GetEndPoint()), tolerance);
}

// Points that differ in height alone merge: (0, 0, 0), (0, 0, 5), (3, 0, 5) gives (0, 0), (3, 0).
template <class T>
kx2dPolyLine<T> To2dPolyLine(const kx3dPolyLine<T>& polyLine)
{
    kx2dPolyLine<T> result;
    for (const kxTPoint3d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(result, Project(point));
    return result;
}

template <class T>
kx2dContour<T> To2dContour(const kx3dContour<T>& contour)
{
    using Element = typename kx2dContour<T>::Element;
    kx2dContour<T> result;
    // One visitor serves the whole loop. The arc is asked for first, so a line that follows an arc
    // relies on its visit clearing visitedArc.
    kx3dArcOrLineVisitor<T> kind;
    for (const auto& element : contour.GetElements())
    {
        element->AcceptConstVisitor(kind);
        // Both branches are wrapped in Element because the conditional operator needs one common
        // type. The contour receives new objects and shares none with the source.
        result.AddGeometry(kind.visitedArc ? Element(new kx2dArc<T>(To2dArc(*kind.visitedArc)))
                                           : Element(new kx2dLine<T>(To2dLine(*kind.visitedLine))));
    }
    return result;
}

template <class T>
kx2dBoundingBox<T> To2dBoundingBox(const kx3dBoundingBox<T>& box)
{
    // An empty box has no corners worth projecting, so it becomes an empty flat box.
    return box.IsInitialized() ? kx2dBoundingBox<T>(Project(box.min), Project(box.max)) : kx2dBoundingBox<T>();
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dPoint<T> To2dPoint(const kx3dPoint<T>&);                                                              \
    template kx2dLine<T> To2dLine(const kx3dLine<T>&);                                                                 \
    template kx2dArc<T> To2dArc(const kx3dArc<T>&);                                                                    \
    template kx2dPolyLine<T> To2dPolyLine(const kx3dPolyLine<T>&);                                                     \
    template kx2dContour<T> To2dContour(const kx3dContour<T>&);                                                        \
    template kx2dBoundingBox<T> To2dBoundingBox(const kx3dBoundingBox<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
