/*
 * Closes gaps in contours by moving the ends of their elements onto each other, and turns nearly
 * straight arcs into lines. CloseSmallGaps treats a contour of one element apart; in others it
 * moves the lines first and then has ReconnectArc fit the arcs that still don't meet their
 * neighbours. ReconnectArc takes its trimming angles from ChordLengthToAngle and checks with
 * IsArcNearLine whether lines may replace the trimmed parts. Contours of several elements are
 * rebuilt in a separate result that is moved in at the end, so an exception on the way leaves them
 * as they were.
 */
#include "cadcam/contours/repair/ContourRepair.h"

#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "misc/errors/kxException.h"
#include "misc/math/SafeTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kx2dContourUtils
{

namespace
{

template <class T>
using Element = misc::kxAutoPointer<kx2dGeometry<T>>;

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

// The place to start from is given in degrees from the start of the arc, with the sign of the
// sweep. The new start angle is brought back into 0 to 360: 350 and 20 give 10, 10 and -20 give
// 350.
template <class T>
kx2dArc<T> GetPiece(const kx2dArc<T>& arc, T from, T sweep)
{
    return kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), measures::FloorModulo<T>(arc.GetStartAngle() + from, 360),
                      sweep);
}

/// Leaves a gap that is wider than the tolerance.
template <class T>
kxTPoint2d<T> GetJoint(const kxTPoint2d<T>& own, const kxTPoint2d<T>& neighbour, T tolerance)
{
    return (neighbour - own).SquaredLength() <= tolerance * tolerance ? neighbour : own;
}

template <class T>
void CloseSingleArc(kx2dContour<T>& contour, T tolerance)
{
    const kx2dArc<T>* const arc = FindArc(*contour.GetElements().front());
    if (!arc)
        return;
    if (arc->GetRadius() <= epsilon<T>)
        return contour.Clear();
    // The tolerance as an angle: 0.1 at a radius of 10 is about 0.573 degrees, so a sweep of 359.5
    // passes. The gap alone wouldn't do, as it is small for a very short arc too.
    const T allowedTurn = tolerance * measures::degreesPerRadian<T> / arc->GetRadius() + epsilon<T>;
    const T gap = (arc->GetStartPoint() - arc->GetEndPoint()).Length();
    if (std::abs(std::abs(arc->GetSweepAngle()) - 360) > allowedTurn || gap > tolerance + epsilon<T>)
        return;
    contour.ChangeElements().front() = Element<T>(
        new kx2dArc<T>(arc->GetCenter(), arc->GetRadius(), arc->GetStartAngle(), arc->IsClockwise() ? -360 : 360));
}

} // namespace

template <class T>
bool ChordLengthToAngle(T length, std::type_identity_t<T> radius, T& angle)
{
    if (!(radius > 0 && length >= 0))
        throw misc::kxException(0, L"Incorrect input parameters for chorde length calculation");
    const bool fits = length <= 2 * radius;
    angle = 0;
    // A chord of 10 at a radius of 10 gives 2 * asin(0.5) = 60 degrees, and one of 20 the full
    // 180.
    if (fits)
        angle =
            std::min<T>(180, 2 * mathdef::SafeAsin<T>(length / (2 * radius), T(1e-10)) * measures::degreesPerRadian<T>);
    return fits;
}

template <class T>
std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> ReconnectArc(const kx2dArc<T>& arc, const kxTPoint2d<T>& start,
                                                               const kxTPoint2d<T>& end,
                                                               std::type_identity_t<T> tolerance)
{
    const T radius = arc.GetRadius(), sweep = arc.GetSweepAngle();
    const T startDistance = (start - arc.GetStartPoint()).Length(), endDistance = (end - arc.GetEndPoint()).Length();
    // An end that hardly moves is taken over by the arc itself.
    const bool movesStart = startDistance >= (radius + 1) * epsilon<T>;
    const bool movesEnd = endDistance >= (radius + 1) * epsilon<T>;

    // Tested first below, so that an arc of radius 0 doesn't get to ChordLengthToAngle, which
    // would throw.
    const bool isShort = arc.GetLength() <= tolerance * 2 * std::numbers::pi_v<T>;

    // The arc gives way from its old end by the distance to the new one plus the tolerance: 0.1
    // each at a radius of 10 make a chord of 0.2, about 1.15 degrees. Both trims together must
    // leave some of the sweep.
    T startTurn = 0, endTurn = 0;
    const bool leavesArc = !isShort && ChordLengthToAngle(startDistance + tolerance, radius, startTurn) &&
                           ChordLengthToAngle(endDistance + tolerance, radius, endTurn) &&
                           startTurn + endTurn < std::abs(sweep);
    startTurn = movesStart ? std::copysign(startTurn, sweep) : 0;
    endTurn = movesEnd ? std::copysign(endTurn, sweep) : 0;
    const kx2dArc<T> startPiece = GetPiece<T>(arc, 0, startTurn), endPiece = GetPiece(arc, sweep - endTurn, endTurn);
    const bool canTrim = leavesArc && IsArcNearLine(startPiece, start, startPiece.GetEndPoint(), tolerance) &&
                         IsArcNearLine(endPiece, endPiece.GetStartPoint(), end, tolerance);
    // An arc that is too short, or that can't be trimmed, becomes a single line if that stays near
    // it. Otherwise it is kept whole, and lines lead from the new ends to its old ones.
    if (isShort || ((movesStart || movesEnd) && !canTrim))
    {
        if (IsArcNearLine(arc, start, end, tolerance))
            return {MakeLine(start, end)};
        startTurn = endTurn = 0;
    }

    const T kept = sweep - startTurn - endTurn;
    const kx2dArc<T> trimmed = GetPiece(arc, startTurn, kept);
    const kxTPoint2d<T> arcStart = movesStart ? trimmed.GetStartPoint() : start;
    const kxTPoint2d<T> arcEnd = movesEnd ? trimmed.GetEndPoint() : end;
    const Element<T> piece(new kx2dArc<T>(trimmed.GetCenter(), radius, trimmed.GetStartAngle(), kept, arcStart, arcEnd,
                                          GeometryConstants<T>::largestRadius));
    std::vector<Element<T>> result;
    if (movesStart)
        result.push_back(MakeLine(start, arcStart));
    result.push_back(piece);
    // A full circle ends where it starts, even next to the new end.
    if (!(piece->GetEndPoint() == end))
        result.push_back(MakeLine(kxTPoint2d<T>(piece->GetEndPoint()), end));
    return result;
}

template <class T>
void CloseSmallGaps(kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    if (!(tolerance > 0))
        throw misc::kxException(0, L"Can`t use zero or negative tolerance");
    if (contour.GetElements().empty())
        return;
    tolerance = std::max(tolerance, epsilon<T>);
    if (contour.GetElements().size() == 1)
        return CloseSingleArc(contour, tolerance);

    kx2dContour<T> result;
    result = contour;
    auto& elements = result.ChangeElements();
    // Lines follow whatever is beside them; what is left are gaps between arcs.
    for (const bool isForArcs : {false, true})
        for (auto next = elements.begin(); next != elements.end();)
        {
            // Stepped on before the element is replaced, so erasing it leaves next valid and the
            // new pieces aren't visited in this pass.
            const auto element = next++;
            // The first and the last are neighbours as well. Changes count at once: a line that
            // ends at 10 moves to its neighbour's start at 10.02, and that one then finds its
            // start already met.
            const kx2dGeometry<T>& before = element == elements.begin() ? *elements.back() : **std::prev(element);
            const kx2dGeometry<T>& after = next == elements.end() ? *elements.front() : **next;
            const kxTPoint2d<T> ownStart = (*element)->GetStartPoint(), ownEnd = (*element)->GetEndPoint();
            const kxTPoint2d<T> start = GetJoint(ownStart, before.GetEndPoint(), tolerance);
            const kxTPoint2d<T> end = GetJoint(ownEnd, after.GetStartPoint(), tolerance);
            const kx2dArc<T>* const arc = FindArc(**element);
            if ((start == ownStart && end == ownEnd) || (arc != nullptr) != isForArcs)
                continue;
            if (arc)
                for (const Element<T>& piece : ReconnectArc(*arc, start, end, tolerance))
                    elements.insert(element, piece);
            else
                elements.insert(element, MakeLine(start, end));
            // Only now, since the arc pointer refers to this element.
            elements.erase(element);
        }
    contour = std::move(result);
}

template <class T>
void ReplaceFlatArcsByLines(kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    kx2dContour<T> result;
    for (const Element<T>& element : contour.GetElements())
    {
        const kx2dArc<T>* const arc = FindArc(*element);
        const T length = element->GetLength();
        const T squaredChord = (element->GetEndPoint() - element->GetStartPoint()).SquaredLength();
        // Squares are compared: a length of 10 and a chord of 9.9996 differ by about 0.008 there,
        // which a tolerance of 0.1, squared 0.01, accepts.
        const bool isFlat = arc && std::abs(length * length - squaredChord) <= tolerance * tolerance;
        result.AddGeometry(isFlat ? MakeLine(arc->GetStartPoint(), arc->GetEndPoint()) : element);
    }
    contour = std::move(result);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool ChordLengthToAngle(T, T, T&);                                                                        \
    template std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> ReconnectArc(const kx2dArc<T>&, const kxTPoint2d<T>&,   \
                                                                            const kxTPoint2d<T>&, T);                  \
    template void CloseSmallGaps(kx2dContour<T>&, T);                                                                  \
    template void ReplaceFlatArcsByLines(kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
