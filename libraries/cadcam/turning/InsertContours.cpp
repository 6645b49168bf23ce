/*
 * Builds the outline of a turning insert by a visitor with one overload for each supported tool
 * type. Inserts with three or four corners start as sharp polygons, are turned as the holder's
 * style demands and are rounded last. Their cutting corner is therefore placed beyond the origin,
 * just so far that the centre of its arc lands there. Polygons with more sides ignore the holder,
 * groove inserts are left to BuildGrooveInsertContour, and contour tools supply their own outline.
 */
#include "cadcam/turning/InsertContours.h"

#include "cadcam/turning/Polyline2dCornerSmoother.h"
#include "cadcam/turning/TurningGeometry.h"
#include "cadcam/turning/kxTurningToolHelper.h"

namespace cadcam
{
namespace
{

using namespace turning;

/// The angle is the direction of its first corner from its centre.
PolyLine MakeRegularPolygon(const Point& center, double inscribedDiameter, double angle, int sides)
{
    std::vector<Point> corners;
    for (int i = 0; i < sides; ++i)
        corners.push_back(Polar(inscribedDiameter / 2 / CosDeg(180.0 / sides), angle + 360.0 * i / sides));
    return MakePolygon(corners, center);
}

/// The direction in which the cutting corner of a triangle points.
double GetStartAngle(const kxTurningSolidDefinition<double>& holder)
{
    // At 150 degrees the edge to the right of the corner runs along +x, because the edges leave a
    // triangle's corner 30 degrees off the line to its centre. F lowers that edge: 5 makes the
    // corner point at 145.
    const std::uint32_t style = holder.GetDefinitionType();
    if (style == 3)
        return 150 - holder.GetF();
    return style == 1 || style == 2 ? 90 : 150;
}

/// How far the holder turns an insert of four corners whose cutting corner points along +y.
double GetRotatedAngle(const kxTurningSolidDefinition<double>& holder, double cornerAngle)
{
    // This turn lays the right edge along +x: a corner of 90 degrees is turned by 45, points at
    // 135, and its right edge leaves at 135 + 180 + 45 = 360. Subtracting a holder angle lowers
    // the edge by that much.
    const double edgeAlongX = 90 - cornerAngle / 2;
    switch (holder.GetDefinitionType())
    {
    case 0:
    case 2:
        return edgeAlongX - holder.GetF();
    case 1:
    case 3:
    case 9:
        return edgeAlongX - holder.GetG();
    case 8:
        return edgeAlongX - holder.GetD();
    case 10:
        return 90;
    default:
        return 0;
    }
}

/// The lengths are those of the edges that leave the cutting corner to the left and to the right.
Contour BuildParallelogram(const kxTool& tool, double radius, double angle, double leftEdge, double rightEdge)
{
    const double axis = 90 + GetRotatedAngle(kxTurningToolHelper::GetHolderTurningSolidDefinition(tool), angle);
    // The negative lengths make both edges run back from the corner, against the direction in
    // which it points.
    const Point left = Polar(-leftEdge, axis - angle / 2);
    const Point right = Polar(-rightEdge, axis + angle / 2);
    // An arc that touches both edges has its centre radius / sin(angle / 2) behind the corner, so
    // the corner is moved out by that: 2 for radius 1 and 60 degrees.
    return BuildRoundedContour(MakePolygon({{}, left, left + right, right}, Polar(radius / SinDeg(angle / 2), axis)),
                               radius);
}

Contour BuildCenteredPolygon(const kxPolygonInsert& insert, double angle, int sides)
{
    return BuildRoundedContour(MakeRegularPolygon({}, insert.inscribedCircleDiameter, angle, sides),
                               insert.cornerRadius);
}

class TypeExtrudedToolCuttingPartDefinitionGetter final : public kxToolVisitor
{
public:
    explicit TypeExtrudedToolCuttingPartDefinitionGetter(InsertExtent extent) : m_extent(extent) {}

    using kxToolVisitor::Visit;
    void Visit(const kxContourTurningTool& tool) override { result = Contour(tool.GetContour()); }
    void Visit(const kxGrooveTurningTool& tool) override { result = BuildGrooveInsertContour(tool, m_extent); }
    void Visit(const kxPentagonalTurningTool& tool) override
    {
        result = BuildCenteredPolygon(tool.GetParameters(), 90, 5);
    }
    void Visit(const kxHexagonalTurningTool& tool) override
    {
        result = BuildCenteredPolygon(tool.GetParameters(), 90, 6);
    }
    void Visit(const kxOctagonalTurningTool& tool) override
    {
        // The corners are 45 degrees apart, so here too one of them points along +y, on which the
        // holder's outline relies.
        result = BuildCenteredPolygon(tool.GetParameters(), 45, 8);
    }
    void Visit(const kxRoundTurningTool& tool) override
    {
        result.AddGeometry(Contour::Element(new kx2dArc<double>({}, tool.GetDiameter() / 2, 0, 360)));
    }
    void Visit(const kxTriangleTurningTool& tool) override
    {
        const auto [radius, diameter] = tool.GetParameters();
        const double angle = GetStartAngle(kxTurningToolHelper::GetHolderTurningSolidDefinition(tool));
        // The arc's centre lies (diameter / 2 - radius) / cos 60 = diameter - 2 * radius from the
        // triangle's centre, hence the shift back by that amount: 8 for diameter 10 and radius 1.
        result =
            BuildRoundedContour(MakeRegularPolygon(Polar(2 * radius - diameter, angle), diameter, angle, 3), radius);
    }
    void Visit(const kxSquareTurningTool& tool) override
    {
        const auto [radius, side] = tool.GetParameters();
        result = BuildParallelogram(tool, radius, 90, side, side);
    }
    void Visit(const kxDiamondTurningTool& tool) override
    {
        const auto [radius, diameter, angle] = tool.GetParameters();
        // The diameter is measured between opposite sides, so at 30 degrees a diameter of 10 needs
        // edges of 20.
        result = BuildParallelogram(tool, radius, angle, diameter / SinDeg(angle), diameter / SinDeg(angle));
    }
    void Visit(const kxParallelogramTurningTool& tool) override
    {
        const auto [radius, angle, width, length] = tool.GetParameters();
        // Only the width is measured across the insert; the length is already that of an edge.
        result = BuildParallelogram(tool, radius, angle, length, width / SinDeg(angle));
    }
    void Default(const kxTool&) override
    {
        throw misc::kxException(0, L"`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::Default: "
                                   L"Unsupported kxTypedExtrudedTool tool");
    }

    Contour result;

private:
    InsertExtent m_extent;
};

} // namespace

kx2dContour<double> GetCuttingPartContour(const kxTool& tool, InsertExtent extent)
{
    TypeExtrudedToolCuttingPartDefinitionGetter getter(extent);
    tool.AcceptVisitor(getter);
    return std::move(getter.result);
}

} // namespace cadcam
