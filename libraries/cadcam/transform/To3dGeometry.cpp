/*
 * Lifts flat geometry to a given height or, for polylines, into the plane across an axis. Lines
 * and points just gain a z coordinate. Arcs need more care, as in space the sweep follows from the
 * end points and the normal: a full circle, whose ends coincide, would be lost. A single arc of
 * that kind is therefore refused, and in a contour it is split into two halves. Both paths ask the
 * same test and build their arcs with the same helper.
 */
#include "cadcam/transform/To3dGeometry.h"

#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/transform/PlacementInterpolation.h"
#include "cadcam/transform/kx3dTransformationFactory.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam
{

namespace
{

/// The part of the arc between two of its points.
template <class T>
kx3dArc<T> PlaceArc(const kx2dArc<T>& arc, const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, T height)
{
    const kxTPoint2d<T>& center = arc.GetCenter();
    // The normal carries the sense of rotation: +z for a positive sweep, -z for a negative one. It
    // can't be left to the end vectors, because for half a circle they are opposite and their
    // cross product is zero.
    return kx3dArc<T>(kxTPoint3d<T>(center, height), kxTPoint3d<T>(from - center), kxTPoint3d<T>(to - center),
                      {0, 0, arc.GetSweepAngle() > 0 ? T(1) : T(-1)}, kxTPoint3d<T>(from, height),
                      kxTPoint3d<T>(to, height), GeometryConstants<T>::largestRadius);
}

/// In space an arc goes by its ends alone. Where these agree up to rounding, they don't tell a turn from none.
template <class T>
bool IsFullCircle(const kx2dArc<T>& arc)
{
    const T sweep = std::abs(arc.GetSweepAngle());
    // The trial arc shows what would be left of the sweep. If the ends of a 359.99999 degree arc
    // round to one point, it comes out near 0, the loss exceeds 180 and the arc counts as a full
    // circle. An arc of 270 degrees loses nothing. Exactly 360 is settled before a trial arc is
    // built.
    return sweep == 360 ||
           (sweep > 180 && sweep - PlaceArc(arc, arc.GetStartPoint(), arc.GetEndPoint(), T(0)).GetSweepAngle() > 180);
}

// The contour takes over a copy on the heap, so temporaries may be passed.
template <class T, class G>
void Add(kx3dContour<T>& contour, const G& geometry)
{
    contour.AddGeometry(misc::kxAutoPointer<G>(new G(geometry)));
}

} // namespace

template <class T>
kx3dPoint<T> To3dPoint(const kx2dPoint<T>& point, T height)
{
    return kx3dPoint<T>(kxTPoint3d<T>(point.GetPoint(), height));
}

template <class T>
kx3dLine<T> To3dLine(const kx2dLine<T>& line, T height)
{
    return {kxTPoint3d<T>(line.GetStartPoint(), height), kxTPoint3d<T>(line.GetEndPoint(), height)};
}

template <class T>
kx3dArc<T> To3dArc(const kx2dArc<T>& arc, T height)
{
    if (IsFullCircle(arc))
        throw misc::kxException(0, L"A full circle can't be converted into one 3d arc.");
    return PlaceArc(arc, arc.GetStartPoint(), arc.GetEndPoint(), height);
}

template <class T>
kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>& polyLine, T height)
{
    kx3dPolyLine<T> result;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(result, kxTPoint3d<T>(point, height));
    return result;
}

// Only the direction of the axis and its start matter, not its length. For an axis along +x the
// plane turns about y: the point (1, 0) lands at (0, 0, -1) from the start, and (0, 1) at (0, 1,
// 0).
template <class T>
kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>& polyLine, const kx3dLine<T>& axis)
{
    const kxMatrix<T, 4, 4> placement =
        MakeVectorToVectorRotation(axis.GetEndPoint() - axis.GetStartPoint(), {0, 0, 1}, axis.GetStartPoint());
    // The polyline is first laid at height 0, so that the plane passes through the start of the
    // axis.
    return kx3dTransformationFactory::TransformPolyLine(To3dPolyLine(polyLine), placement);
}

template <class T>
kx3dContour<T> To3dContour(const kx2dContour<T>& contour, T height)
{
    kx3dContour<T> result;
    // Reused for all elements. Since the line is asked for first, an arc that follows a line
    // relies on its visit clearing visitedLine.
    kx2dArcOrLineConstVisitor<T> kind;
    for (const auto& element : contour.GetElements())
    {
        element->AcceptConstVisitor(kind);
        if (kind.visitedLine)
            Add(result, To3dLine(*kind.visitedLine, height));
        else if (const kx2dArc<T>& arc = *kind.visitedArc; IsFullCircle(arc))
        {
            // A circle of radius 5 about the origin that starts at (5, 0) is cut at (-5, 0). Both
            // halves take their sense from the whole arc and meet in the same middle point, so the
            // contour stays connected.
            Add(result, PlaceArc(arc, arc.GetStartPoint(), arc.GetMiddlePoint(), height));
            Add(result, PlaceArc(arc, arc.GetMiddlePoint(), arc.GetEndPoint(), height));
        }
        else
            Add(result, To3dArc(arc, height));
    }
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx3dPoint<T> To3dPoint(const kx2dPoint<T>&, T);                                                           \
    template kx3dLine<T> To3dLine(const kx2dLine<T>&, T);                                                              \
    template kx3dArc<T> To3dArc(const kx2dArc<T>&, T);                                                                 \
    template kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>&, T);                                                  \
    template kx3dPolyLine<T> To3dPolyLine(const kx2dPolyLine<T>&, const kx3dLine<T>&);                                 \
    template kx3dContour<T> To3dContour(const kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
