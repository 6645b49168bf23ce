#include "cadcam/transform/kx2dTranslator.h"
#include "cadcam/turning/ContourPen.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/TurningGeometry.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{
namespace
{

using namespace turning;

constexpr bool clockwise = true;
constexpr bool counterClockwise = false;

/// Draws a groove insert with its body standing on y = 0, from x = 0 to D, and its cutting edge at y = A.
class GrooveDrawing : kxGrooveInsert
{
public:
    GrooveDrawing(const kxGrooveInsert& insert, InsertExtent extent)
        : kxGrooveInsert(insert), m_hasBody(extent == InsertExtent::Whole)
    {
    }

    Contour Draw() const
    {
        switch (grooveType)
        {
        case GrooveType::Square:
            return DrawSquare();
        case GrooveType::Tapered:
            return DrawTapered();
        case GrooveType::Pointed:
            return DrawPointed();
        case GrooveType::Dovetail:
            return DrawDovetail();
        default:
            return DrawSlantedDovetail();
        }
    }

    /// Of the arc at the cutting corner, the left one.
    Point GetCornerCenter() const
    {
        const double r = cornerRadius;
        const double x[] = {r, (d - b) / 2, d - b + r, (d - b) / 2 + r, (d - b) / 2 + r};
        return {x[std::size_t(grooveType)], a - r};
    }

private:
    double GetShoulder() const { return a - GetHeadLength(); }
    Point OnCorner(double angle) const { return GetCornerCenter() + Polar(cornerRadius, angle); }

    /// Counter-clockwise round a head with two rounded corners. Its left flank runs from the shoulder at x = foot to
    /// the point of the corner's arc at the angle; the right one is its mirror image in the vertical through the
    /// middle.
    Contour DrawSymmetricHead(double foot, double angle, double middle) const
    {
        const auto mirror = [&](const Point& point) { return Point(2 * middle - point.x, point.y); };
        const Point center = GetCornerCenter();
        const Point leftFoot(foot, GetShoulder());
        ContourPen pen(m_hasBody ? Point() : leftFoot);
        if (m_hasBody)
            pen.LineTo({d, 0}).LineTo({d, GetShoulder()});
        pen.LineTo(mirror(leftFoot)).LineTo(mirror(OnCorner(angle)));
        pen.ArcTo(mirror(center), mirror({center.x, a}), counterClockwise);
        pen.LineTo({center.x, a}).ArcTo(center, OnCorner(angle), counterClockwise);
        if (m_hasBody && grooveType != GrooveType::Square)
            pen.LineTo(leftFoot).LineTo({0, GetShoulder()});
        return pen.Close();
    }

    Contour DrawSquare() const { return DrawSymmetricHead(0, 180, b / 2); }
    Contour DrawTapered() const
    {
        const Point tangent = OnCorner(180 - e);
        return DrawSymmetricHead(tangent.x - TanDeg(e) * (tangent.y - c), 180 - e, d / 2);
    }
    Contour DrawDovetail() const
    {
        const double flank = std::atan2(a - c, (b - d) / 2) * measures::degreesPerRadian<double>;
        return DrawSymmetricHead(0, 270 - flank, d / 2);
    }

    /// Clockwise from the left foot of the head over its one arc, and down the slanted edge to x = right.
    void DrawSlantedEdge(ContourPen& pen, double angle, double right) const
    {
        const Point tangent = OnCorner(90 - e);
        pen.LineTo(OnCorner(angle)).ArcTo(GetCornerCenter(), tangent, clockwise);
        pen.LineTo({right, tangent.y - TanDeg(e) * (right - tangent.x)});
    }

    Contour DrawPointed() const
    {
        const Point foot(d - b, GetShoulder());
        ContourPen pen(m_hasBody ? Point() : foot);
        if (m_hasBody)
            pen.LineTo({0, foot.y}).LineTo(foot);
        DrawSlantedEdge(pen, 180, d);
        return pen.LineTo({d, m_hasBody ? 0 : foot.y}).Close();
    }
    Contour DrawSlantedDovetail() const
    {
        const double undercut = std::atan((b - d) / 2 / (a - c - cornerRadius)) * measures::degreesPerRadian<double>;
        ContourPen pen({0, m_hasBody ? 0 : c});
        pen.LineTo({0, c});
        DrawSlantedEdge(pen, 180 + undercut, (b + d) / 2);
        pen.LineTo({d, c});
        if (m_hasBody)
            pen.LineTo({d, 0});
        return pen.Close();
    }

    bool m_hasBody;
};

} // namespace

kx2dContour<double> BuildGrooveInsertContour(const kxGrooveTurningTool& tool, InsertExtent extent)
{
    const GrooveDrawing drawing(tool.GetParameters(), extent);
    return MirrorAndTurn(kx2dTranslator::Translate(drawing.Draw(), -drawing.GetCornerCenter()), 1,
                         GetGrooveRotatedAngle(tool));
}

double GetGrooveRotatedAngle(const kxTool& tool)
{
    return kxTurningToolHelper::GetHolderTurningSolidDefinition(tool).GetDefinitionType() == 2 ? 90 : 0;
}

kxTPoint2d<double> kxTypedExtrudedToolConverterHelper::GetTranslatePoint(const kxGrooveTurningTool& tool)
{
    return -GrooveDrawing(tool.GetParameters(), InsertExtent::Whole).GetCornerCenter();
}

} // namespace cadcam
