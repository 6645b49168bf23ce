#include "cc/primitives/contact/ConeTriangleContact.h"

#include "cc/primitives/contact/UnitIntervalRoots.h"
#include "cc/prof/motion/ToolPlacement.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Point = kxFrame::Point;

Polynomial Line(double start, double slope)
{
    return {{start, slope}};
}

Polynomial Constant(double value)
{
    return {{value}};
}

/// The parameters at which a contact can begin or end, over a piece of the move: where a feature of the cone touches
/// one of the triangle. All conditions are polynomials but for the length |a(t)| of the interpolated axis; a parabola
/// that agrees at the ends of the piece and halfway takes its place.
class Events
{
public:
    Events(const StandingCone& cone, const kxFrameMove& move, const collTri& triangle, double from, double to)
        : m_cone(cone), m_from(from), m_to(to)
    {
        const kxFrame& start = move.GetStart();
        const kxFrame& end = move.GetEnd();
        m_travel = (to - from) * (end.GetOrigin() - start.GetOrigin());
        m_origin = start.GetOrigin() + from * (end.GetOrigin() - start.GetOrigin());
        m_turn = (to - from) * (end.GetAxis() - start.GetAxis());
        m_axis = start.GetAxis() + from * (end.GetAxis() - start.GetAxis());

        const double first = m_axis.Length();
        const double middle = (m_axis + 0.5 * m_turn).Length();
        const double last = (m_axis + m_turn).Length();
        m_length = {{first, 4.0 * middle - 3.0 * first - last, 2.0 * (first - 2.0 * middle + last)}};
        m_squaredLength = {{first * first, 2.0 * DotProduct(m_axis, m_turn), m_turn.SquaredLength()}};
        m_slope = cone.top > cone.bottom ? (cone.topRadius - cone.bottomRadius) / (cone.top - cone.bottom) : 0.0;
        m_radiusAtOrigin = cone.bottomRadius - m_slope * cone.bottom;

        for (std::size_t i = 0; i < 3; ++i)
        {
            AddVertex(triangle.GetVertex(i));
            AddEdge(triangle.GetVertex(i), triangle.GetVertex((i + 1) % 3) - triangle.GetVertex(i));
        }
        AddFace(triangle.GetVertex(0), triangle.GetNormal());
        m_parameters[m_count++] = to;
        std::sort(m_parameters, m_parameters + m_count);
    }

    const double* begin() const { return m_parameters; }
    const double* end() const { return m_parameters + m_count; }

private:
    /// Where a polynomial vanishes. The roots of its derivative serve for double roots, which rounding can hide.
    void Add(const Polynomial& condition)
    {
        for (const Polynomial& polynomial : {condition, condition.GetDerivative()})
        {
            double roots[Polynomial::maxDegree];
            for (int i = FindRootsOnUnitInterval(polynomial, roots) - 1; i >= 0; --i)
                m_parameters[m_count++] = m_from + roots[i] * (m_to - m_from);
        }
    }

    /// The component of a moving point's offset from the frame's origin along a fixed vector, and along the axis times
    /// |a(t)|.
    Polynomial Along(const Point& point, const Point& vector) const
    {
        return Line(DotProduct(point - m_origin, vector), -DotProduct(m_travel, vector));
    }
    Polynomial AlongAxis(const Point& point) const
    {
        return Along(point, m_axis) + Line(0.0, 1.0) * Along(point, m_turn);
    }
    Polynomial SquaredDistance(const Point& point) const
    {
        const Point offset = point - m_origin;
        return {{offset.SquaredLength(), -2.0 * DotProduct(offset, m_travel), m_travel.SquaredLength()}};
    }

    /// A vertex enters or leaves through the planes of the bottom and the top and through the side.
    void AddVertex(const Point& vertex)
    {
        const Polynomial height = AlongAxis(vertex);
        for (const double end : {m_cone.bottom, m_cone.top})
            Add(height - end * m_length);
        const Polynomial radius = m_radiusAtOrigin * m_length + m_slope * height;
        Add(SquaredDistance(vertex) * m_squaredLength - height * height - radius * radius);
    }

    /// Where an edge touches the side, the points in which its line cuts the side are one. And a rim touches it where
    /// the rim's plane cuts the line on the rim.
    void AddEdge(const Point& start, const Point& edge)
    {
        const Polynomial height = AlongAxis(start);
        const Polynomial climb = Line(DotProduct(edge, m_axis), DotProduct(edge, m_turn));
        const Polynomial along = Along(start, edge);
        const Polynomial radius = m_radiusAtOrigin * m_length + m_slope * height;
        const double squaredLength = edge.SquaredLength();

        const Polynomial linear = along * m_squaredLength - climb * height - m_slope * (climb * radius);
        const Polynomial quadratic = squaredLength * m_squaredLength - (1.0 + m_slope * m_slope) * (climb * climb);
        const Polynomial constant = SquaredDistance(start) * m_squaredLength - height * height - radius * radius;
        Add(linear * linear - quadratic * constant);

        for (const auto& [end, rim] : {std::pair(m_cone.bottom, m_cone.bottomRadius), {m_cone.top, m_cone.topRadius}})
        {
            const Polynomial rise = end * m_length - height;
            Add((SquaredDistance(start) - Constant(rim * rim + end * end)) * (climb * climb) +
                2.0 * (along * climb * rise) + squaredLength * (rise * rise));
        }
    }

    /// A rim touches the plane of the triangle where its centre is as far from it as the rim reaches.
    void AddFace(const Point& vertex, const Point& normal)
    {
        const Polynomial lean = Line(DotProduct(normal, m_axis), DotProduct(normal, m_turn));
        const Polynomial distance = Along(vertex, normal) * m_length;
        for (const auto& [end, rim] : {std::pair(m_cone.bottom, m_cone.bottomRadius), {m_cone.top, m_cone.topRadius}})
        {
            const Polynomial ofCenter = distance - end * lean;
            Add(ofCenter * ofCenter - rim * rim * (m_squaredLength - lean * lean));
        }
    }

    static constexpr int maxEvents = 1 + 20 * (2 * Polynomial::maxDegree - 1);

    const StandingCone& m_cone;
    double m_from;
    double m_to;
    Point m_origin;
    Point m_travel;
    Point m_axis; ///< not normalised
    Point m_turn;
    Polynomial m_squaredLength; ///< of the interpolated axis
    Polynomial m_length;
    double m_slope;
    double m_radiusAtOrigin; ///< of the cone's side, continued to height 0

    double m_parameters[maxEvents];
    int m_count = 0;
};

} // namespace

kxCheckRes FindConeTriangleContact(const StandingCone& cone, const kxFrameMove& move, const collTri& triangle,
                                   double t0, double t1)
{
    const auto touches = [&](double t)
    {
        const Point origin = move.GetAxisPointAt(0.0, t);
        const Point axis = move.GetAxisAt(t);
        const prof::ToolPlacement placement(origin.GetCoordinates(), axis.GetCoordinates());
        Point vertices[3];
        for (std::size_t i = 0; i < 3; ++i)
            placement.PointToTool(triangle.GetVertex(i).GetCoordinates(), vertices[i].GetCoordinates());
        return cone.TouchesTriangle(vertices[0], vertices[1], vertices[2]);
    };
    /// The end of a contact between a parameter within it and one beyond it.
    const auto findEnd = [&](double inside, double outside)
    {
        if (touches(outside))
            return outside;
        while (std::abs(outside - inside) > 1e-12)
        {
            const double middle = 0.5 * (inside + outside);
            (touches(middle) ? inside : outside) = middle;
        }
        return inside;
    };

    // Short enough for the parabola.
    constexpr double longestPiece = 0.05;
    constexpr double maxPieces = 1000.0;
    const Point& firstAxis = move.GetStart().GetAxis();
    const Point& lastAxis = move.GetEnd().GetAxis();
    const double halfTurn = (lastAxis - firstAxis).Length() / (lastAxis + firstAxis).Length();
    const int pieces = static_cast<int>(std::min(1.0 + halfTurn * (t1 - t0) / longestPiece, maxPieces));

    double first = 2.0;
    double last = -1.0;
    double before = t0; // the last place tried before the first contact
    double after = t1;  // and the first one after the last contact
    double previous = t0;
    for (int piece = 0; piece < pieces; ++piece)
        for (const double event :
             Events(cone, move, triangle, t0 + (t1 - t0) * piece / pieces, t0 + (t1 - t0) * (piece + 1) / pieces))
        {
            const double middle = 0.5 * (previous + event);
            previous = event;
            if (touches(middle))
            {
                first = std::min(first, middle);
                last = middle;
                after = t1;
            }
            else if (last < 0.0)
                before = middle;
            else if (after == t1)
                after = middle;
        }
    if (last < 0.0)
        return {};
    return {findEnd(first, before), findEnd(last, after), true};
}

} // namespace cc
