/*
 * Cuts one arc or line at its crossings with a directed segment and hands the pieces to a left and
 * a right list. Crossings at the ends are dropped first, and those left on an arc are put in the
 * order of travel, since the cutting works with growing turns. SortPieces then picks a side for
 * each piece, or puts the uncut original back when no piece lies on the other side. The pieces are
 * new objects that the lists own.
 */
#include "cadcam/split/SplitByLine.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/intersect/segments/ArcSegmentIntersection.h"
#include "cadcam/wildmagic/WMIntersections2d.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace intersect
{

using cadcam::kx2dArc;
using cadcam::kx2dLine;
using cadcam::kxTPoint2d;

namespace
{

template <class T>
bool IsSamePoint(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return (a - b).Length() <= T(1e-6);
}

template <class T>
bool IsAtEnd(const cadcam::kx2dGeometry<T>& geometry, const kxTPoint2d<T>& point)
{
    return IsSamePoint(point, geometry.GetStartPoint()) || IsSamePoint(point, geometry.GetEndPoint());
}

/// How far the arc turns from its start to the point, in degrees.
template <class T>
T GetTurnTo(const kx2dArc<T>& arc, const kxTPoint2d<T>& point)
{
    // The result lies from 0 up to, but not including, 360. On a clockwise arc that starts at 30,
    // a point at 300 gives a difference of 270, negated -270, and so a turn of 90.
    const T turn = cadcam::GetPolarAngleDeg2d(point - arc.GetCenter()) - arc.GetStartAngle();
    return measures::FloorModulo<T>(arc.IsClockwise() ? -turn : turn, 360);
}

// The turn is a size without sign; its direction comes from the original sweep. The ends are
// passed on as given rather than computed from angles, so that neighbouring pieces share the very
// same point.
template <class T>
kx2dArc<T> CutArc(const kx2dArc<T>& arc, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, T turn)
{
    return kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), cadcam::GetPolarAngleDeg2d(start - arc.GetCenter()),
                      std::copysign(turn, arc.GetSweepAngle()), start, end,
                      cadcam::GeometryConstants<T>::largestRadius);
}

/// At points in the order of travel.
template <class T>
std::vector<kx2dArc<T>> CutArc(const kx2dArc<T>& arc, const std::vector<kxTPoint2d<T>>& cuts)
{
    if (cuts.empty())
        return {arc};
    std::vector<kx2dArc<T>> pieces;
    kxTPoint2d<T> start = arc.GetStartPoint();
    T passed = 0;
    // A sweep of 180 with cuts at 60 and 120 gives three pieces of 60. The last one takes what is
    // left of the sweep, so the pieces add up to the original.
    for (const kxTPoint2d<T>& cut : cuts)
    {
        const T turn = GetTurnTo(arc, cut);
        pieces.push_back(CutArc(arc, start, cut, turn - passed));
        start = cut;
        passed = turn;
    }
    pieces.push_back(CutArc(arc, start, arc.GetEndPoint(), std::abs(arc.GetSweepAngle()) - passed));
    return pieces;
}

template <class T>
kxTPoint2d<T> GetMiddlePoint(const kx2dArc<T>& arc)
{
    return arc.GetMiddlePoint();
}
template <class T>
kxTPoint2d<T> GetMiddlePoint(const kx2dLine<T>& line)
{
    return T(0.5) * (line.GetStartPoint() + line.GetEndPoint());
}

/// Each piece goes to the side of its own middle: where the cut lies next to an end of it, that end would
/// tell nothing. When all come to one side the whole goes there; the segment only touches it.
template <class Geometry, class T>
void SortPieces(const std::vector<Geometry>& pieces, const Geometry& whole, const kx2dLine<T>& splitSegment,
                GeometryList<T>& left, GeometryList<T>& right)
{
    GeometryList<T> newLeft, newRight;
    for (const Geometry& piece : pieces)
        (IsOnRightSide(splitSegment, GetMiddlePoint(piece)) ? newRight : newLeft).emplace_back(new Geometry(piece));
    // There is at least one piece, so at most one of the two lists is empty. The pieces in the
    // full one are then replaced by a single copy of the whole.
    if (newLeft.empty())
        newRight = {misc::kxAutoPointer<cadcam::kx2dGeometry<T>>(new Geometry(whole))};
    if (newRight.empty())
        newLeft = {misc::kxAutoPointer<cadcam::kx2dGeometry<T>>(new Geometry(whole))};
    left.splice(left.end(), newLeft);
    right.splice(right.end(), newRight);
}

template <class T>
std::vector<kx2dArc<T>> CutCircle(const kx2dArc<T>& circle, const std::vector<kxTPoint2d<T>>& cuts)
{
    // With cuts at turns of 30 and 120 the pieces sweep 90 and 270. The second one runs across the
    // circle's own start.
    const T turn = GetTurnTo(circle, cuts.back()) - GetTurnTo(circle, cuts.front());
    return {CutArc(circle, cuts.front(), cuts.back(), turn), CutArc(circle, cuts.back(), cuts.front(), 360 - turn)};
}

} // namespace

template <class T>
bool SplitArcByLine(const kx2dArc<T>& arc, const kx2dLine<T>& splitSegment, GeometryList<T>& left,
                    GeometryList<T>& right)
{
    std::vector<kxTPoint2d<T>> cuts = cadcam::kxArcSegmentIntersection(arc, splitSegment).points;
    // A full circle has no ends: where it starts it is cut like anywhere else.
    const T sweep = std::abs(arc.GetSweepAngle());
    const bool isFullCircle = sweep == 360;
    // A point just before the start has a turn of nearly 360, not a negative one, so the
    // comparison with the sweep drops points on both sides of the arc.
    const auto isBesideArc = [&](const kxTPoint2d<T>& cut)
    { return IsAtEnd(arc, cut) || GetTurnTo(arc, cut) >= sweep; };
    if (!isFullCircle)
        std::erase_if(cuts, isBesideArc);
    std::ranges::sort(cuts, {}, [&](const kxTPoint2d<T>& cut) { return GetTurnTo(arc, cut); });
    if (cuts.size() == 2 && IsSamePoint(cuts.front(), cuts.back()))
        cuts.pop_back();

    // One cut can't divide a circle, so it stays whole. Its centre decides, as the cut lies on the
    // segment and tells no side.
    if (isFullCircle && cuts.size() == 1)
    {
        auto& side = IsOnRightSide(splitSegment, arc.GetCenter()) ? right : left;
        side.emplace_back(new kx2dArc<T>(arc));
        return true;
    }
    SortPieces(isFullCircle && !cuts.empty() ? CutCircle(arc, cuts) : CutArc(arc, cuts), arc, splitSegment, left,
               right);
    return true;
}

template <class T>
bool SplitLineByLine(const kx2dLine<T>& line, const kx2dLine<T>& splitSegment, GeometryList<T>& left,
                     GeometryList<T>& right)
{
    std::vector<kxTPoint2d<T>> points;
    const bool isCrossed = WMAdapter::IntersectSegments(line, splitSegment, points);
    // Points without a crossing mean that the line runs along the segment. No side can be chosen
    // then, and the caller has to decide.
    if (!isCrossed && !points.empty())
        return false;
    std::vector pieces{line};
    // A line from (0, 0) to (10, 0) crossed at x = 4 becomes 0 to 4 and 4 to 10. Crossed at an end
    // it stays in one piece, since a cut there would leave one without length.
    if (isCrossed && !IsAtEnd(line, points.front()))
        pieces = {{line.GetStartPoint(), points.front()}, {points.front(), line.GetEndPoint()}};
    SortPieces(pieces, line, splitSegment, left, right);
    return true;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool SplitArcByLine(const kx2dArc<T>&, const kx2dLine<T>&, GeometryList<T>&, GeometryList<T>&);           \
    template bool SplitLineByLine(const kx2dLine<T>&, const kx2dLine<T>&, GeometryList<T>&, GeometryList<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace intersect
