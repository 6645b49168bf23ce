#include "cadcam/turning/HolderContours.h"

#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/TurningGeometry.h"
#include "cadcam/turning/kxTurningToolHelper.h"

namespace cadcam
{
namespace
{

using namespace turning;

/// The outlines of the styles. A holder is validated when it is built, so the last style of each family is what
/// remains.
class HolderDrawing : kxHolderDimensions<double>
{
public:
    explicit HolderDrawing(const kxTool& tool)
        : HolderDrawing(kxTurningToolHelper::GetHolderTurningSolidDefinition(tool))
    {
    }

    /// The side is that of the triangle through the centres of the insert's corners.
    PolyLine DrawForTriangle(double side) const
    {
        switch (m_style)
        {
        case 0:
            return ChamferedHead({{0, -b}}, 0);
        case 1:
            return CenteredSeat(side, 60);
        case 2:
            return MakePolygon({{}, {-c / 2, -b}, {-c / 2, -a}, {c / 2, -a}, {c / 2, -b}});
        case 3:
            return SlantedHead({{0, -b}}, d);
        default:
            return MakePolygon({{}, {0, -g}, {d - c, b - a}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
        }
    }

    /// The sides are those of the parallelogram through the centres of the insert's corners: first the one that the
    /// seat follows, then the other at the cutting corner, whose angle this is.
    PolyLine DrawForParallelogram(double side, double otherSide, double angle) const
    {
        switch (m_style)
        {
        case 0:
            return SlantedHead({{0, -b}}, d);
        case 1:
            return ChamferedHead({{0, -b}}, 0);
        case 2:
            return SlantedHead(SeatEdge(f + angle, side), d);
        case 3:
            return ChamferedHead(SeatEdge(g + angle, side), g);
        case 4:
            return PointedHead(angle / 2);
        case 5:
            return PointedHead(d);
        case 6:
            return CenteredSeat(side, angle);
        case 8:
            return FlushHead(SeatEdge(d + angle, side));
        case 9:
            return ChamferedHead({{0, d - c - b}}, 0);
        default:
            return SidewaysHead(Polar(side, -angle / 2), Polar(otherSide, angle / 2));
        }
    }

    /// How far the insert reaches from its centre to the left and upwards.
    PolyLine DrawForRound(double halfWidth, double reach) const
    {
        if (m_style == 0)
            return SymmetricNeck({-d / 2, 0});
        if (m_style == 8)
            return MakePolygon(
                {{}, {0, (d - c) * CotDeg(i) - (a - b)}, {d - c, b - a}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}},
                {h - halfWidth, reach - g});
        const double shank = -b - (c - d) * CotDeg(e);
        return MakePolygon({{},
                            {0, -b},
                            {0, shank + (c - f) * CotDeg(e)},
                            {c - f, shank},
                            {c - f, -a},
                            {c, -a},
                            {c, shank},
                            {d, -b},
                            {d, 0}},
                           {-d / 2, 0});
    }

    /// The holder ends at the shoulder between the insert's body and its head.
    PolyLine DrawForGroove(const kxGrooveTurningTool& tool) const
    {
        const kxGrooveInsert& insert = tool.GetParameters();
        const bool isCentered = insert.grooveType != GrooveType::Square && insert.grooveType != GrooveType::Pointed;
        const Point shift = kxTypedExtrudedToolConverterHelper::GetTranslatePoint(tool) +
                            Point(isCentered ? (insert.d - d) / 2 : 0, insert.a - insert.GetHeadLength());
        if (m_style == 0)
            return SymmetricNeck(shift);
        if (m_style == 1)
            return MakePolygon({{}, {0, -a}, {c, -a}, {c, -b - (c - d) * CotDeg(e)}, {d, -b}, {d, 0}}, shift);
        return MakePolygon({{}, {b, 0}, {b, d - a}, {b + c, d - a}, {b + c, d}, {0, d}}, {-shift.y, shift.x});
    }

private:
    using Points = std::vector<Point>;

    explicit HolderDrawing(const kxTurningSolidDefinition<double>& holder)
        : kxHolderDimensions(holder.GetDimensions()), m_style(holder.GetDefinitionType())
    {
    }

    /// From the origin along the seat, and on round the rest.
    static PolyLine Outline(Points seat, const Points& rest)
    {
        seat.insert(seat.begin(), Point());
        seat.insert(seat.end(), rest.begin(), rest.end());
        return MakePolygon(seat);
    }

    /// Along the trailing side of the insert, which lies the angle below +x, down to the depth of the head.
    Points SeatEdge(double angle, double side) const
    {
        if (angle < 90 - roundingTolerance)
            return {{b * CotDeg(angle), -b}};
        const Point corner = Polar(side, -angle);
        return {corner, {corner.x, -b}};
    }

    /// The right side of the shank lies at x = right.
    PolyLine SlantedHead(const Points& seat, double right) const
    {
        return Outline(seat, {{right - c, -b}, {right - c, -a}, {right, -a}, {right, -right * CotDeg(e)}});
    }
    /// The front falls by the angle as far as the chamfer.
    PolyLine ChamferedHead(const Points& seat, double angle) const
    {
        const double drop = (d - f) * TanDeg(angle);
        return Outline(seat, {{d - c, -b}, {d - c, -a}, {d, -a}, {d, -drop - e}, {d - f, -drop}});
    }
    /// B makes no corner here, and the point of a slim insert is longer.
    PolyLine PointedHead(double halfAngle) const
    {
        const double depth = c / 2 * CotDeg(halfAngle);
        return MakePolygon({{}, {-c / 2, -depth}, {-c / 2, -a}, {c / 2, -a}, {c / 2, -depth}});
    }
    /// For an insert that points along +y.
    PolyLine CenteredSeat(double side, double angle) const
    {
        const Point corner = Polar(side, 270 - angle / 2);
        return SlantedHead({corner, {corner.x, -b}}, d + corner.x);
    }
    /// The shank goes on where the seat ends.
    PolyLine FlushHead(const Points& seat) const
    {
        const double left = seat.back().x;
        const double drop = (left + c - f) * TanDeg(d);
        return Outline(seat, {{left, -a}, {left + c, -a}, {left + c, -drop - e}, {left + c - f, -drop}});
    }
    /// For an insert that points along -x, with the two corners beside its cutting corner.
    PolyLine SidewaysHead(const Point& lower, const Point& upper) const
    {
        const double right = d + lower.x;
        const double top = -lower.y;
        return Outline({lower}, {{right - c, top - b},
                                 {right - c, top - a},
                                 {right, top - a},
                                 {right, top - e},
                                 {d + upper.x - f, upper.y},
                                 upper});
    }
    PolyLine SymmetricNeck(const Point& shift) const
    {
        const double flare = (c - d) / 2;
        const double shank = -b - flare * CotDeg(e);
        return MakePolygon(
            {{}, {0, -b}, {-flare, shank}, {-flare, -a}, {c - flare, -a}, {c - flare, shank}, {d, -b}, {d, 0}}, shift);
    }

    std::uint32_t m_style;
};

/// From the centre of a regular polygon to the centre of the arc at a corner.
double GetCornerDistance(const kxPolygonInsert& insert, int sides)
{
    return (insert.inscribedCircleDiameter / 2 - insert.cornerRadius) / CosDeg(180.0 / sides);
}

class TypedExtrudedToolHolderConverter final : public kxToolVisitor
{
public:
    using kxToolVisitor::Visit;
    void Visit(const kxContourTurningTool& tool) override
    {
        result = kxTurningToolHelper::GetHolderContourTurningSolidDefinition(tool).GetContour();
        if (result.GetElements().empty())
            throw misc::kxException(
                0, L"`anonymous-namespace'::TypedExtrudedToolHolderConverter::Visit: Solid can't be empty!");
    }
    void Visit(const kxGrooveTurningTool& tool) override { Take(HolderDrawing(tool).DrawForGroove(tool)); }
    void Visit(const kxTriangleTurningTool& tool) override
    {
        const auto [radius, diameter] = tool.GetParameters();
        Take(HolderDrawing(tool).DrawForTriangle((diameter - 2 * radius) * TanDeg(60)));
    }
    void Visit(const kxSquareTurningTool& tool) override
    {
        const auto [radius, size] = tool.GetParameters();
        TakeParallelogram(tool, radius, 90, size, size);
    }
    void Visit(const kxDiamondTurningTool& tool) override
    {
        const auto [radius, diameter, angle] = tool.GetParameters();
        TakeParallelogram(tool, radius, angle, diameter, diameter);
    }
    void Visit(const kxParallelogramTurningTool& tool) override
    {
        const auto [radius, angle, width, length] = tool.GetParameters();
        TakeParallelogram(tool, radius, angle, length * SinDeg(angle), width);
    }
    void Visit(const kxRoundTurningTool& tool) override
    {
        Take(HolderDrawing(tool).DrawForRound(tool.GetDiameter() / 2, tool.GetDiameter() / 2));
    }
    void Visit(const kxPentagonalTurningTool& tool) override { TakePolygon(tool, tool.GetParameters(), 5, 18); }
    void Visit(const kxHexagonalTurningTool& tool) override { TakePolygon(tool, tool.GetParameters(), 6, 30); }
    void Visit(const kxOctagonalTurningTool& tool) override { TakePolygon(tool, tool.GetParameters(), 8, 0); }

    Contour result;

private:
    void Take(const PolyLine& outline) { result = PolyLineToContour(outline); }

    /// The widths are measured across the insert, between the ends of its first and of its second side.
    void TakeParallelogram(const kxTool& tool, double radius, double angle, double width, double otherWidth)
    {
        Take(HolderDrawing(tool).DrawForParallelogram((width - 2 * radius) / SinDeg(angle),
                                                      (otherWidth - 2 * radius) / SinDeg(angle), angle));
    }
    /// One corner points along +y; the leftmost lies the angle off the x axis.
    void TakePolygon(const kxTool& tool, const kxPolygonInsert& insert, int sides, double angle)
    {
        const double distance = GetCornerDistance(insert, sides);
        Take(HolderDrawing(tool).DrawForRound(distance * CosDeg(angle) + insert.cornerRadius,
                                              distance + insert.cornerRadius));
    }
};

} // namespace

kx2dContour<double> GetHolderContour(const kxTypedExtrudedTool& tool)
{
    TypedExtrudedToolHolderConverter converter;
    tool.AcceptVisitor(converter);
    return std::move(converter.result);
}

} // namespace cadcam
