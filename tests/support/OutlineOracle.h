/*
 * Answers winding, distance, direction and area questions about outlines by plain formulas in
 * double precision, as a reference for tests. The constructor flattens contours, nested ones too,
 * into one list of lines and arcs, and the queries run over that list without changing it. The
 * contours have to be closed, or the turns and the area lose their meaning. The pieces keep their
 * running direction, on which the signs of turns, directions and area depend.
 */
#pragma once

#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

/// What closed outlines of lines and arcs enclose, and how far a point is from them, straight from the
/// definitions: angles turned about the point, and feet on lines and circles.
class OutlineOracle
{
public:
    using Point = cadcam::kxTPoint2d<double>;

    OutlineOracle() = default;
    template <class T>
    explicit OutlineOracle(const std::vector<cadcam::kx2dContour<T>>& contours)
    {
        for (const auto& contour : contours)
            Add(contour);
    }

    /// By the even-odd rule.
    bool IsInside(const Point& point) const { return std::lround(GetTurns(point)) % 2 != 0; }

    /// How often the outlines run round the point, counter-clockwise.
    double GetTurns(const Point& point) const
    {
        // Each piece adds the angle its chord spans seen from the point, from -180 to 180 degrees.
        // A point within one counter-clockwise outline ends up at 1, a point outside at 0, and a
        // point in a clockwise hole at 0 again.
        double turned = 0;
        for (const Piece& piece : m_pieces)
        {
            const Point a = piece.start - point, b = piece.end - point;
            const double chord = piece.start == piece.end ? 0 : std::atan2(CrossProduct(a, b), DotProduct(a, b));
            turned += chord;
            // Take the upper unit half-circle from (1, 0) to (-1, 0). From (0, 0.5) the chord
            // spans -127 degrees against a positive sweep, so a full turn is added and gives 233.
            // From (0, -0.5) it spans 127, which is already right.
            if (piece.sweep == 0 || !((piece.center - point).Length() < piece.radius))
                continue;
            // Between the arc and its chord the arc passes on the other side of the point.
            if (piece.start == piece.end || (chord > 0) != (piece.sweep > 0))
                turned += piece.sweep > 0 ? 2 * std::numbers::pi : -2 * std::numbers::pi;
        }
        return turned / (2 * std::numbers::pi);
    }

    double GetDistance(const Point& point) const
    {
        // Also the answer when there are no pieces.
        double least = 1e300;
        for (const Piece& piece : m_pieces)
            least = std::min(least, GetDistance(point, piece));
        return least;
    }

    /// The direction in which the outlines pass the point where they are nearest to it; zero at a corner.
    Point GetDirectionBeside(const Point& point) const
    {
        // Needs at least one piece, as the result is dereferenced.
        const auto nearest = std::min_element(m_pieces.begin(), m_pieces.end(),
                                              [&](const Piece& a, const Piece& b)
                                              { return GetDistance(point, a) < GetDistance(point, b); });
        const double toEnds = std::min((point - nearest->start).Length(), (point - nearest->end).Length());
        // The nearest spot is an end of the piece, where two pieces may meet with different
        // directions.
        if (toEnds - GetDistance(point, *nearest) < 1e-9)
            return {};
        if (nearest->sweep == 0)
            return (nearest->end - nearest->start).GetNormalized();
        const Point radius = (point - nearest->center).GetNormalized();
        // The radius turned by a quarter: beside (1, 0) of a counter-clockwise circle about the
        // origin this gives (0, 1).
        return nearest->sweep > 0 ? Point(-radius.y, radius.x) : Point(radius.y, -radius.x);
    }

    /// Negative inside.
    double GetSignedDistance(const Point& point) const
    {
        return IsInside(point) ? -GetDistance(point) : GetDistance(point);
    }

    /// By Green's formula; outlines that run counter-clockwise count positive.
    double GetArea() const
    {
        double area = 0;
        // Adds the triangle from the origin to the chord and the segment between chord and arc. A
        // line has radius 0 and so no segment. A full counter-clockwise circle of radius 2 has no
        // triangle and gives 4 * 2 pi / 2 = 4 pi.
        for (const Piece& piece : m_pieces)
            area += CrossProduct(piece.start, piece.end) / 2 +
                    piece.radius * piece.radius * (piece.sweep - std::sin(piece.sweep)) / 2;
        return area;
    }

private:
    // The sweep tells lines from arcs, and is positive for counter-clockwise; center and radius
    // count only when it is not 0.
    struct Piece
    {
        Point start;
        Point end;
        Point center;
        double radius = 0;
        double sweep = 0; ///< in radians; 0 for a line
    };

    template <class T>
    void Add(const cadcam::kx2dGeometry<T>& geometry)
    {
        // Overload resolution on the concrete kind picks AddKind; a contour comes back here for
        // each of its elements.
        cadcam::VisitKind(geometry, [&](const auto& kind) { AddKind(kind); });
    }
    template <class T>
    void AddKind(const cadcam::kx2dContour<T>& contour)
    {
        for (const auto& element : contour.GetElements())
            Add(*element);
    }
    template <class T>
    void AddKind(const cadcam::kx2dArc<T>& arc)
    {
        // The geometry's sweep is in degrees, the piece's in radians.
        m_pieces.push_back({Widen(arc.GetStartPoint()), Widen(arc.GetEndPoint()), Widen(arc.GetCenter()),
                            double(arc.GetRadius()), arc.GetSweepAngle() * std::numbers::pi / 180});
    }
    template <class T>
    void AddKind(const cadcam::kx2dPolyLine<T>& polyLine)
    {
        // Makes one line fewer than there are points, and none for an empty list. The last point
        // is not joined to the first.
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            m_pieces.push_back({Widen(polyLine.GetPoints()[i - 1]), Widen(polyLine.GetPoints()[i]), {}, 0, 0});
    }
    template <class Geometry>
    void AddKind(const Geometry& geometry)
    {
        // Takes every kind without an overload of its own as a straight line between its ends.
        m_pieces.push_back({Widen(geometry.GetStartPoint()), Widen(geometry.GetEndPoint()), {}, 0, 0});
    }
    template <class T>
    static Point Widen(const cadcam::kxTPoint2d<T>& point)
    {
        return {double(point.x), double(point.y)};
    }

    static double GetDistance(const Point& point, const Piece& piece)
    {
        const double toEnds = std::min((point - piece.start).Length(), (point - piece.end).Length());
        if (piece.sweep == 0)
        {
            const Point along = piece.end - piece.start;
            // The foot lies within the line for shares between 0 and 1. A line without length
            // gives 0 / 0, for which both comparisons fail, so the distance to its ends is taken.
            const double share = DotProduct(point - piece.start, along) / along.SquaredLength();
            return 0 < share && share < 1 ? std::abs(CrossProduct(along, point - piece.start)) / along.Length()
                                          : toEnds;
        }
        const Point a = piece.start - piece.center, v = point - piece.center;
        // Measures from the arc's start in the arc's own sense, brought to 0 or more below. For a
        // counter-clockwise quarter from (1, 0) about the origin, the point (0, -2) gives -90 and
        // then 270 degrees; that exceeds 90, so the nearer end counts.
        double turn = std::atan2(CrossProduct(a, v), DotProduct(a, v)) * (piece.sweep > 0 ? 1 : -1);
        if (turn < 0)
            turn += 2 * std::numbers::pi;
        return turn <= std::abs(piece.sweep) ? std::abs(v.Length() - piece.radius) : toEnds;
    }

    std::vector<Piece> m_pieces;
};
