/*
 * Makes a contour continuous by moving the ends of its elements within a tolerance, and by drawing
 * lines where that isn't possible. Empty containers are removed first; then a visitor walks along
 * the elements and holds back the latest line or arc, whose end may still move to the start of
 * what follows. Elements too small to matter are swallowed, but their points are remembered, and a
 * held piece may move only while it stays near them. Polylines and nested contours are written at
 * once, so their ends are fixed from then on. The finished output must be continuous without any
 * tolerance, or an exception is thrown.
 */
#include "cadcam/contours/repair/kx2dContourGapCloser.h"

#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"
#include "platform/Messages.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace cadcam::kx2dContourGapCloser
{

namespace
{

template <class T>
using Element = misc::kxAutoPointer<kx2dGeometry<T>>;

/// The contour without polylines and contours that hold nothing, at any depth.
template <class T>
kx2dContour<T> RemoveEmptyContainers(const kx2dContour<T>& contour)
{
    kx2dContour<T> result;
    for (const Element<T>& element : contour.GetElements())
    {
        const auto* const polyLine = dynamic_cast<const kx2dPolyLine<T>*>(element.Get());
        // Null elements are dropped as well. The walk asks containers for their end points, which
        // empty ones don't have.
        if (!element || (polyLine && polyLine->GetPoints().empty()))
            continue;
        const auto* const nested = dynamic_cast<const kx2dContour<T>*>(element.Get());
        if (!nested)
        {
            result.AddGeometry(element);
            continue;
        }
        kx2dContour<T> cleaned = RemoveEmptyContainers(*nested);
        // Tested after the recursion, so a contour that holds only empty contours goes too.
        if (!cleaned.GetElements().empty())
            result.AddGeometry(Element<T>(new kx2dContour<T>(std::move(cleaned))));
    }
    return result;
}

/// The arc from its start to another end, turned and scaled as a whole.
template <class T>
std::optional<kx2dArc<T>> TurnArcEndTo(const kx2dArc<T>& arc, const kxTPoint2d<T>& end)
{
    const kxTPoint2d<T>& start = arc.GetStartPoint();
    const kxTPoint2d<T> chord = arc.GetEndPoint() - start, newChord = end - start;
    // A large arc whose ends fall together becomes a full circle. A smaller one would shrink to a
    // point and is refused below.
    if (end == start && std::abs(arc.GetSweepAngle()) > 180)
        return MakeFullCircle(start, arc.GetMiddlePoint(), arc.IsClockwise());
    const T squaredLength = chord.SquaredLength();
    if (end == start || !(squaredLength > 0))
        return std::nullopt;
    // The quotient of the new and the old chord as complex numbers, that is, one turn and scaling
    // in one. From (2,0) to (0,2) it is (0,1), a quarter turn; from (2,0) to (3,0) it is (1.5,0),
    // and the radius grows by half.
    const kxTPoint2d<T> change =
        kxTPoint2d<T>(DotProduct(chord, newChord), CrossProduct(chord, newChord)) / squaredLength;
    // The same factor applied to the vector from the centre to the start gives the new centre. The
    // sweep stays as it is, since turning and scaling keep angles.
    const kxTPoint2d<T> vector = start - arc.GetCenter();
    const kxTPoint2d<T> newVector(vector.x * change.x - vector.y * change.y, vector.x * change.y + vector.y * change.x);
    // Written as a negation so that NaN is refused too.
    if (!(newVector.Length() <= GeometryConstants<T>::largestRadius))
        return std::nullopt;
    return kx2dArc<T>(start - newVector, newVector.Length(), GetPolarAngleDeg2d(newVector), arc.GetSweepAngle(), start,
                      end, GeometryConstants<T>::largestRadius);
}

/// Nothing when that would take the arc away from where it was originally.
template <class T>
std::optional<kx2dArc<T>> MoveArcEndTo(const kx2dArc<T>& arc, const kxTPoint2d<T>& end, const kx2dArc<T>& original,
                                       T tolerance)
{
    if (end == arc.GetEndPoint())
        return arc;
    const std::optional<kx2dArc<T>> moved = TurnArcEndTo(arc, end);
    // Compared with the original and not with the arc as it is now, so that moving first the start
    // and then the end can't add up to more than the tolerance.
    return moved && StaysNear(original, *moved, tolerance) ? moved : std::nullopt;
}

/// Walks along a contour and writes the new one. The last piece is held back, so that its end can still
/// move to where the next element starts.
template <class T>
class kx2dGapCloserVisitor : public kx2dGeometryConstVisitor<T>
{
    using Point = kxTPoint2d<T>;

public:
    kx2dGapCloserVisitor(kx2dContour<T>& output, T tolerance, bool adjustArcs)
        : m_output(output), m_tolerance(tolerance), m_adjustArcs(adjustArcs)
    {
    }

    /// Starts and ends in the given points where the contour does so within the tolerance.
    void Walk(const kx2dContour<T>& contour, const Point& start, const Point& end)
    {
        // A closed contour has to come back to the exact point where it started, so the last join
        // is forced. An open one may stop within the tolerance of its target.
        const bool isClosed = IsNear(contour.GetStartPoint(), contour.GetEndPoint());
        m_pieceStart = m_currentPoint = IsNear(contour.GetStartPoint(), start) ? start : contour.GetStartPoint();
        m_endTarget = isClosed ? m_currentPoint : IsNear(contour.GetEndPoint(), end) ? end : contour.GetEndPoint();
        for (const Element<T>& element : contour.GetElements())
            element->AcceptConstVisitor(*this);
        Join(m_endTarget, isClosed);
    }

    void Visit(const kx2dCurve<T>&) override
    {
        throw misc::kxException(0, L"Contour gap closing is not implemented for kx2dCurve segment.");
    }

    void Visit(const kx2dLine<T>& line) override
    {
        // Both ends have to be near: a short line on the far side of a gap must still be reached.
        // The points of a swallowed line go on restricting the held piece.
        if (line.GetLength() <= m_tolerance && IsNear(line.GetStartPoint(), m_currentPoint) &&
            IsNear(line.GetEndPoint(), m_currentPoint))
        {
            m_passed.insert(m_passed.end(), {line.GetStartPoint(), line.GetEndPoint()});
            return;
        }
        HoldLine(line.GetStartPoint(), line.GetEndPoint());
    }

    void Visit(const kx2dArc<T>& arc) override
    {
        const bool isSmall = std::abs(arc.GetSweepAngle()) <= m_tolerance || arc.GetRadius() <= m_tolerance ||
                             arc.GetLength() <= m_tolerance;
        const auto isNearLine = [&](const Point& start, const Point& end)
        { return IsArcNearLine(arc, start, end, m_tolerance); };
        // All of the arc lies about the current point, so it adds no piece, only points to stay
        // near.
        if (isSmall && isNearLine(m_currentPoint, m_currentPoint))
            return PassPointsOf(arc);
        // The line may start where the output ends now.
        const Point start = IsNear(m_currentPoint, arc.GetStartPoint()) ? m_currentPoint : arc.GetStartPoint();
        // A short, flat arc is held as a line. It has to be near both its own chord and the one
        // from the actual start, as the line may begin there.
        if (isSmall && isNearLine(arc.GetStartPoint(), arc.GetEndPoint()) && isNearLine(start, arc.GetEndPoint()))
        {
            HoldLine(arc.GetStartPoint(), arc.GetEndPoint());
            return PassPointsOf(arc);
        }

        kx2dArc<T> piece = arc;
        // When arcs may not be adjusted the join is forced, and the arc is taken as it is.
        if (!Join(arc.GetStartPoint(), !m_adjustArcs))
        {
            // The output ends near the start of the arc but not in it. MoveArcEndTo moves only
            // ends, so the arc is reversed, moved and reversed back; if that bends it too far, a
            // short line fills the gap.
            kx2dArc<T> reversed = arc;
            reversed.Reverse();
            if (auto moved = MoveArcEndTo(reversed, m_currentPoint, reversed, m_tolerance))
            {
                moved->Reverse();
                piece = *moved;
            }
            else
                AddLineTo(arc.GetStartPoint());
        }
        m_currentPoint = arc.GetEndPoint();
        m_arc = piece;
        m_originalArc = arc;
    }

    void Visit(const kx2dPolyLine<T>& polyLine) override
    {
        // The result needn't be looked at, as the polyline begins at the current point in either
        // case.
        Join(polyLine.GetStartPoint(), false);
        // A polyline can't be moved once it is written, so its end is snapped to the target
        // beforehand.
        const Point end = IsNear(polyLine.GetEndPoint(), m_endTarget) ? m_endTarget : polyLine.GetEndPoint();
        kx2dPolyLine<T> result({m_currentPoint});
        auto& points = result.GetPoints();
        // The distance counts from the last point kept, so small steps can't add up unnoticed.
        // With a tolerance of 0.1 and x = 0, 0.08, 0.16, 1 the point at 0.08 goes and the one at
        // 0.16 stays.
        for (std::size_t i = 1; i + 1 < polyLine.GetPoints().size(); ++i)
            if (!IsNear(points.back(), polyLine.GetPoints()[i]))
                AddPointIfDistinct(result, polyLine.GetPoints()[i]);
        // All of it may lie about one point. Else the end stays, however close the point before it is.
        const bool isPoint =
            points.size() == 1 && IsNear(points.back(), end) && IsNear(points.back(), polyLine.GetEndPoint());
        if (!isPoint && !(points.back() == end))
            points.push_back(end);
        Add(result);
    }

    void Visit(const kx2dContour<T>& contour) override
    {
        kx2dContour<T> nested;
        // Arcs inside a nested contour keep their ends; gaps beside them are closed by lines or by
        // moving lines.
        kx2dGapCloserVisitor visitor(nested, m_tolerance, false);
        visitor.Walk(contour, m_currentPoint, m_endTarget);
        if (nested.GetElements().empty())
        {
            // It lies about one point, which may be on the other side of a gap.
            if (!IsNear(m_currentPoint, visitor.m_currentPoint))
                Join(visitor.m_currentPoint, true);
            // The swallowed points are handed on, so that the outer piece stays near them as well.
            m_passed.insert(m_passed.end(), visitor.m_passed.begin(), visitor.m_passed.end());
            return;
        }
        // The nested contour is finished and can't move its start any more, so the output has to
        // come to it.
        Join(nested.GetStartPoint(), true);
        Add(nested);
    }

    // A point adds no element; it only draws the end of the output to itself.
    void Visit(const kx2dPoint<T>& point) override { Join(point.GetStartPoint(), false); }

private:
    // The tolerance itself still counts as near, and with a tolerance of 0 only equal points do.
    bool IsNear(const Point& a, const Point& b) const { return (a - b).SquaredLength() <= m_tolerance * m_tolerance; }

    void HoldLine(const Point& start, const Point& end)
    {
        // If the join leaves the output short of the start, the line simply begins where the
        // output ends. The true ends are remembered, so later moves are measured against them.
        Join(start, false);
        m_currentPoint = end;
        m_passed.insert(m_passed.end(), {start, end});
    }

    void PassPointsOf(const kx2dArc<T>& arc)
    {
        // Nine points, both ends included, stand for the whole arc.
        for (int eighth = 0; eighth <= 8; ++eighth)
            m_passed.push_back(arc.GetPointAtAngle(arc.GetStartAngle() + arc.GetSweepAngle() * T(eighth) / 8));
    }

    /// Brings the output to the point. False when the next element may as well start where the output
    /// ends, and nothing forces it to come here.
    bool Join(const Point& point, bool isForced)
    {
        if (IsNear(m_currentPoint, point) && !(m_currentPoint == point))
        {
            // Without a held piece there is nothing to move. With a tolerance of 0.1, a held line
            // from (0,0) to (10,0) and a next start at (10.05,0), the line is stretched to there.
            const bool canMove = m_arc ? m_adjustArcs : !(m_currentPoint == m_pieceStart);
            if (canMove)
                MovePieceEndTo(point);
            else if (!isForced)
            {
                FlushPiece();
                return false;
            }
        }
        // Covers the remaining cases: after a successful move or at equal points it only writes
        // the piece, and otherwise it also draws a line, however wide the gap. A next start at
        // (12,0) gives a line from (10,0) to there.
        AddLineTo(point);
        return true;
    }

    /// Unless that would take the piece away from what it has to pass.
    void MovePieceEndTo(const Point& point)
    {
        const auto passesAll = [&](const kx2dGeometry<T>& piece)
        {
            return std::ranges::all_of(
                m_passed, [&](const Point& passed)
                { return std::sqrt(kxMinSquaredDistance::CalculateToGeometry(passed, piece)) <= m_tolerance; });
        };
        if (m_arc)
        {
            const auto moved = MoveArcEndTo(*m_arc, point, m_originalArc, m_tolerance);
            // A refusal leaves the piece unchanged, and the caller bridges the gap with a line.
            if (!moved || !passesAll(*moved))
                return;
            m_arc = moved;
        }
        else if (!passesAll(kx2dLine<T>(m_pieceStart, point)))
            return;
        m_currentPoint = point;
    }

    void AddLineTo(const Point& point)
    {
        // The first call writes the held piece, the second the line from its end to the point, or
        // nothing if they are equal.
        FlushPiece();
        m_currentPoint = point;
        FlushPiece();
    }

    void FlushPiece()
    {
        // An arc is written even when its ends are equal, as it may be a full circle; a line
        // without length is not.
        if (m_arc)
            m_output.AddGeometry(Element<T>(new kx2dArc<T>(*m_arc)));
        else if (!(m_pieceStart == m_currentPoint))
            m_output.AddGeometry(MakeLine(m_pieceStart, m_currentPoint));
        m_arc.reset();
        m_pieceStart = m_currentPoint;
        // Until something has been written the points are kept, so that the first piece stays near
        // the elements swallowed before it, and a nested walk without output can hand them on.
        if (!m_output.GetElements().empty())
            m_passed.clear();
    }

    // The chain has to start at the current point; the callers see to that before.
    template <class Chain>
    void Add(const Chain& chain)
    {
        FlushPiece();
        m_pieceStart = m_currentPoint = chain.GetEndPoint();
        m_output.AddGeometry(Element<T>(new Chain(chain)));
    }

    kx2dContour<T>& m_output;
    T m_tolerance;
    bool m_adjustArcs;
    Point m_endTarget;               ///< where the contour has to end
    Point m_pieceStart;              ///< the output ends here, and the piece that is held back starts
    Point m_currentPoint;            ///< its end
    std::optional<kx2dArc<T>> m_arc; ///< the piece when it isn't a line
    kx2dArc<T> m_originalArc;        ///< as it was visited
    std::vector<Point> m_passed;     ///< what the piece has to stay near
};

} // namespace

template <class T>
kx2dContour<T> CloseGaps(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance, bool adjustArcs)
{
    kx2dContour<T> output;
    if (contour.GetElements().empty())
        return output;
    const kx2dContour<T> cleaned = RemoveEmptyContainers(contour);
    if (!cleaned.GetElements().empty())
        kx2dGapCloserVisitor<T>(output, tolerance, adjustArcs)
            .Walk(cleaned, cleaned.GetStartPoint(), cleaned.GetEndPoint());
    // Also reached when nothing but empty containers came in. That is reported but is no error.
    if (output.GetElements().empty())
        platform::WriteDebugOutput(
            L"cadcam::kx2dContourGapCloser::CloseGaps:\tWarning: contour degenerated to zero: all segments were "
            L"smaller than specified tolerance, returning empty contour !!\n");
    else if (!output.IsContinuous(0))
        throw misc::kxException(0, L"Contounr gap closing failed!");
    return output;
}

template kx2dContour<float> CloseGaps(const kx2dContour<float>&, float, bool);
template kx2dContour<double> CloseGaps(const kx2dContour<double>&, double, bool);

} // namespace cadcam::kx2dContourGapCloser
