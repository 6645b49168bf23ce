/*
 * Extends and closes contours and polylines so that neighbouring pieces meet in exactly equal
 * points. A small gap is closed by SnapJoint, which moves both ends to their middle, and where it
 * refuses, a line bridges the gap. AppendJoined instead moves the ends of the new element onto the
 * contour. Elements aren't altered in place: a new one is made and the pointer is set to it.
 */
#include "cadcam/contours/pieces/ContourBuilding.h"

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/measure/ArcEndDeviation.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kx2dContourUtils
{

namespace
{

template <class T>
using Element = misc::kxAutoPointer<kx2dGeometry<T>>;

/// On the circle of the arc. The ends may lie as far off it as the arc's own.
template <class T>
kx2dArc<T> MakeArcBetween(const kx2dArc<T>& arc, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, bool clockwise)
{
    // An arc whose own ends lie on its circle needs only centre and ends. Otherwise radius and
    // angles are given explicitly, because the ends don't determine them exactly, and the ends are
    // allowed twice the deviation of the arc.
    const T deviation = GetArcEndDeviation(arc);
    if (!(deviation > GeometryConstants<T>::relativeTolerance))
        return kx2dArc<T>(arc.GetCenter(), start, end, clockwise);
    const T startAngle = GetPolarAngleDeg2d(start - arc.GetCenter());
    // The counter-clockwise turn from start to end, from 0 up to but not including 360. From 350
    // to 20 degrees the difference of -330 becomes 30, and clockwise the same ends give 30 - 360 =
    // -330.
    const T turn = measures::FloorModulo<T>(GetPolarAngleDeg2d(end - arc.GetCenter()) - startAngle, 360);
    return kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), startAngle, clockwise ? turn - 360 : turn, start, end,
                      2 * deviation);
}

/// About the same centre and turning as far as the arc, give or take what its ends move.
template <class T>
kx2dArc<T> MoveEndsOnCircle(const kx2dArc<T>& arc, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    // Equal ends don't tell a full turn from none, nor do those that have passed each other.
    const T sweep = arc.GetSweepAngle();
    // Only matters when the ends are equal or have passed each other: a sweep over half a turn is
    // then taken as a full circle, a smaller one as none.
    const bool isFullCircle = std::abs(sweep) > 180;
    if (!(start == end))
    {
        const kx2dArc<T> moved = MakeArcBetween(arc, start, end, arc.IsClockwise());
        // A jump of more than half a turn shows that the ends have passed each other. An arc of 5
        // degrees whose ends cross by 1 comes out as 359, so it is made again the other way round,
        // with -1.
        if (std::abs(moved.GetSweepAngle() - sweep) <= 180)
            return moved;
        if (!isFullCircle)
            return MakeArcBetween(arc, start, end, !arc.IsClockwise());
    }
    // Here the given end is dropped and the arc ends in its start. The sign of the old sweep keeps
    // the direction of a full circle.
    return kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(),
                      isFullCircle ? std::copysign(360, sweep) : 0, start, start);
}

void MakeBox(const auto& box, auto& chain)
{
    // Chosen at compile time by whether the chain has points, so each kind of chain compiles only
    // its own call.
    if constexpr (requires { chain.GetPoints(); })
        MakeBoxPolyLine(box, chain);
    else
        MakeBoxContour(box, chain);
}

template <class T>
void AppendWayBack(kx2dContour<T>& contour)
{
    // A separate copy, as the contour can't be reversed and still hold the way out.
    kx2dContour<T> back(contour);
    back.Reverse();
    contour.AppendContour(back);
}
template <class T>
void AppendWayBack(kx2dPolyLine<T>& polyLine)
{
    auto& points = polyLine.GetPoints();
    // With fewer points the way back would be empty, and the search below would step before its
    // beginning.
    if (points.size() < 2)
        return;
    // Starts at the last point but one, since the last is where the way turns. A, B, C thus
    // becomes A, B, C, B, A. Points that coincide with the turning point are skipped, so that no
    // step without length follows it.
    std::vector back(points.rbegin() + 1, points.rend());
    const auto isDistinct = [end = points.back()](const kxTPoint2d<T>& point) { return !DoPointsCoincide(point, end); };
    // The last one is the start, which closes the polyline in any case.
    const auto first = std::find_if(back.begin(), back.end() - 1, isDistinct);
    points.insert(points.end(), first, back.end());
}

} // namespace

template <class Chain>
void AddBox(std::vector<Chain>& chains, ScalarOf<Chain> offset)
{
    if (chains.empty())
        throw misc::kxException(0, L"cadcam::kx2dContourUtils::AddBox: Can't add box to empty contour vector.");
    // Measured before the outline is added, which then stands last in the vector.
    auto box = GetBoundingBox(chains);
    box.Inflate(offset, offset);
    Chain outline;
    MakeBox(box, outline);
    chains.push_back(std::move(outline));
}

template <class T>
void AppendJoined(const misc::kxAutoPointer<kx2dGeometry<T>>& element, kx2dContour<T>& contour)
{
    kxTPoint2d<T> end = element->GetEndPoint();
    if (contour.GetElements().empty())
        return contour.AddGeometry(element);
    // Takes over the exact start of the contour when the element comes back to it, so the contour
    // closes without a remaining gap.
    if (DoPointsCoincide(contour.GetStartPoint(), end))
        end = contour.GetStartPoint();
    const kx2dArc<T>* const arc = FindArc(*element);
    // The start of the element is replaced by the end of the contour, however far apart they are.
    // An arc keeps its centre; whatever isn't an arc becomes a straight line.
    contour.AddGeometry(arc ? Element<T>(new kx2dArc<T>(MoveEndsOnCircle(*arc, contour.GetEndPoint(), end)))
                            : MakeLine(contour.GetEndPoint(), end));
}

template <class T>
void AppendContour(kx2dContour<T>& target, const kx2dContour<T>& source)
{
    if (source.GetElements().empty())
        return;
    // SnapJoint may replace the first element, which must not show in the source. The copy also
    // lets a contour be appended to itself.
    kx2dContour<T> copy(source);
    // The order matters: an empty target has no last element to snap, and equal points need no
    // change. The line is added when the gap is too wide or snapping would bend an element too
    // far.
    if (!target.GetElements().empty() && !(target.GetEndPoint() == copy.GetStartPoint()) &&
        !SnapJoint(target.ChangeElements().back(), copy.ChangeElements().front(),
                   GeometryConstants<T>::relativeTolerance))
        target.AddGeometry(MakeLine(target.GetEndPoint(), copy.GetStartPoint()));
    target.AppendContour(copy);
}

template <class T>
void CloseContour(kx2dContour<T>& contour)
{
    if (contour.GetStartPoint() == contour.GetEndPoint())
        return;
    auto& elements = contour.ChangeElements();
    // In a contour of one element, back and front are the same pointer, a case that SnapJoint
    // handles.
    if (!SnapJoint(elements.back(), elements.front(), GeometryConstants<T>::relativeTolerance))
        contour.AddGeometry(MakeLine(contour.GetEndPoint(), contour.GetStartPoint()));
}

template <class Chain>
void CloseWithReversedCopy(Chain& chain)
{
    if (!chain.IsClosed())
        AppendWayBack(chain);
}

template <class T>
void ReplaceEndPoints(misc::kxAutoPointer<kx2dGeometry<T>>& element, const kxTPoint2d<T>& start,
                      const kxTPoint2d<T>& end)
{
    Element<T> replacement;
    if (const kx2dArc<T>* const arc = FindArc(*element))
    {
        // The arc is laid through its old middle, so it keeps its bulge while centre and radius
        // may change. A half circle from (-1, 0) over (0, 1) to (1, 0) whose end moves to (1.01,
        // 0) still passes through (0, 1).
        const kxTPoint2d<T> middle = kxGeometryEvaluator::GetPointFromParameter(*element, T(0.5));
        // Equal ends leave only two different points, too few for an arc through three, so a full
        // circle is made with the old direction.
        if (start == end && !(start == middle))
            replacement = Element<T>(new kx2dArc<T>(MakeFullCircle(start, middle, arc->IsClockwise())));
        else
            replacement = CreateArcOrLineThroughThreePoints(start, middle, end);
    }
    // Reached without a replacement for elements that aren't arcs, and when no arc or line came
    // out of the three points.
    element = replacement ? replacement : MakeLine(start, end);
}

template <class T>
bool SnapJoint(misc::kxAutoPointer<kx2dGeometry<T>>& first, misc::kxAutoPointer<kx2dGeometry<T>>& second,
               std::type_identity_t<T> tolerance)
{
    const kxTPoint2d<T> end = first->GetEndPoint(), start = second->GetStartPoint();
    // Written as a negation so that a distance that isn't a number is refused too.
    if (!((start - end).SquaredLength() <= tolerance * tolerance + GeometryConstants<T>::relativeTolerance))
        return false;
    const kxTPoint2d<T> joint = (end + start) * T(0.5);
    // A single element that closes on itself gets both ends moved to the joint; otherwise the far
    // ends stay where they are.
    const bool isOneElement = &first == &second;
    Element<T> newFirst = first, newSecond = second;
    ReplaceEndPoints(newFirst, isOneElement ? joint : kxTPoint2d<T>(first->GetStartPoint()), joint);
    ReplaceEndPoints(newSecond, joint, isOneElement ? joint : kxTPoint2d<T>(second->GetEndPoint()));
    // Both replacements are measured against the old elements before either is stored, so a
    // refusal leaves first and second unchanged.
    const T gap = (start - end).Length();
    if (!StaysNear(*first, *newFirst, gap) || !StaysNear(*second, *newSecond, gap))
        return false;
    first = newFirst;
    second = newSecond;
    return true;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void AddBox(std::vector<kx2dContour<T>>&, T);                                                             \
    template void AddBox(std::vector<kx2dPolyLine<T>>&, T);                                                            \
    template void AppendJoined(const misc::kxAutoPointer<kx2dGeometry<T>>&, kx2dContour<T>&);                          \
    template void AppendContour(kx2dContour<T>&, const kx2dContour<T>&);                                               \
    template void CloseContour(kx2dContour<T>&);                                                                       \
    template void CloseWithReversedCopy(kx2dContour<T>&);                                                              \
    template void CloseWithReversedCopy(kx2dPolyLine<T>&);                                                             \
    template void ReplaceEndPoints(misc::kxAutoPointer<kx2dGeometry<T>>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&); \
    template bool SnapJoint(misc::kxAutoPointer<kx2dGeometry<T>>&, misc::kxAutoPointer<kx2dGeometry<T>>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
