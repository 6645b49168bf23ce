/*
 * Builds half the profile of a revolved tool, with x as the radius and y as the height, from a
 * start on the axis at the height of the offset. The drawing methods append to m_outline and keep
 * m_position at its end, so their order is the order of the contour. LineTo and CutOffAbove may
 * also take pieces back. Once the shaft is drawn, Split divides the outline at a height and drops
 * what lies on or beyond the axis.
 */
#include "cadcam/approximations/OutlinePen.h"

#include "cadcam/approximations/SplitContourAtHeights.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/split/kx2dContourSplit.h"
#include "cadcam/tools/revolved/kxTypedRevolvedTool.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using Point = OutlinePen::Point;
using Contour = OutlinePen::Contour;

constexpr const wchar_t* offsetTooLarge = L"profile tolerance larger than toolRadius";
/// Two formulas for one point agree within this.
constexpr double rounding = 1e-9;

/// Whether the way on from the end of a line leads back over it.
bool TurnsBack(const kx2dGeometry<double>& last, const Point& next)
{
    // A line from (5, 0) to (5, 10) followed by (5, 8) gives a negative dot product and a cross
    // product of 0, so it turns back. An arc does not count.
    const Point before = last.GetEndPoint() - last.GetStartPoint(), after = next - last.GetEndPoint();
    return kxGeometryUtils::Is2dLine(last) && DotProduct(before, after) < 0 &&
           std::abs(CrossProduct(before, after)) <= rounding * std::max(before.Length(), after.Length());
}

/// The gaps that this leaves inside the contour are closed along the axis.
Contour KeepOffAxis(const Contour& contour)
{
    const kx2dBoundingBox<double>& box = contour.GetBoundingBox();
    Contour beyond, pieces;
    if (box.min.x < -rounding)
        intersect::kx2dContourSplit<double>(&beyond, &pieces, {{0, box.min.y - 1}, {0, box.max.y + 1}},
                                            intersect::ImpossibleSplitOption::SKIP)
            .Visit(contour);
    else
        pieces = contour;

    Contour kept;
    for (const auto& piece : pieces.GetElements())
    {
        // A piece on the axis has no radius and so sweeps no surface when turned.
        if (piece->GetBoundingBox().max.x <= rounding)
            continue;
        if (!kept.GetElements().empty() && kept.GetEndPoint() != piece->GetStartPoint())
            kept.AddGeometry(MakeLine(kept.GetEndPoint(), piece->GetStartPoint()));
        kept.AddGeometry(piece);
    }
    return kept.GetBoundingBox().GetSizeY() > rounding ? kept : Contour();
}

} // namespace

OutlinePen::OutlinePen(const kxTypedRevolvedTool& tool, double offset)
    : m_tool(tool), m_offset(offset), m_cuttingHeight(tool.GetPartsHeight(CUTTING_PART)),
      m_shaftHeight(tool.GetPartsHeight(CUTTING_PART | NON_CUTTING_PART)), m_position(0, offset)
{
}

double OutlinePen::Reduce(double radius) const
{
    // Stops at 0, so a small corner vanishes under a large offset. A negative offset makes the
    // radius larger.
    return std::max(0.0, radius - m_offset);
}

double OutlinePen::GetToolRadius() const
{
    return GetToolRadius(offsetTooLarge);
}

double OutlinePen::GetToolRadius(const wchar_t* refusal) const
{
    const double radius = m_tool.GetDiameter() / 2 - m_offset;
    if (!(radius > nothing))
        throw misc::kxException(0, refusal);
    return radius;
}

void OutlinePen::ThrowOffsetTooLarge()
{
    throw misc::kxException(0, offsetTooLarge);
}

void OutlinePen::LineTo(const Point& end)
{
    if (!m_outline.GetElements().empty() && TurnsBack(*m_outline.GetElements().back(), end))
    {
        // The line that is led back over goes out and the new one begins at its start: (5, 0) to
        // (5, 10) and back to 8 leaves one line up to (5, 8).
        m_position = m_outline.GetElements().back()->GetStartPoint();
        m_outline.ChangeElements().pop_back();
    }
    // The pen stays where the outline ends, since moving it without a line would open a gap.
    if ((end - m_position).Length() <= rounding)
        return;
    m_outline.AddGeometry(MakeLine(m_position, end));
    m_position = end;
}

void OutlinePen::LineUpTo(const Point& end)
{
    CutOffAbove(end.y);
    LineTo(end);
}

void OutlinePen::FlankUpTo(double height, double widening, double lowering)
{
    if (m_position.y < height)
        LineTo({m_position.x + widening * (height - m_position.y + lowering), height});
    else
        CutOffAbove(height);
}

void OutlinePen::Arc(const Point& center, double radius, double startAngle, double sweepAngle)
{
    const kx2dArc<double> arc(center, radius, startAngle, sweepAngle);
    LineTo(arc.GetStartPoint());
    if (arc.GetLength() <= rounding)
        return;
    // LineTo may have stopped short of the arc's start by up to rounding, so the arc begins at the
    // pen's position and gets a tolerance to match.
    m_outline.AddGeometry(Contour::Element(
        new kx2dArc<double>(center, radius, startAngle, sweepAngle, m_position, arc.GetEndPoint(), 2 * rounding)));
    m_position = arc.GetEndPoint();
}

void OutlinePen::ArcBetween(const Point& center, double radius, const Point& from, const Point& towards)
{
    const auto getAngle = [&](const Point& point)
    { return std::atan2(point.y - center.y, point.x - center.x) * measures::degreesPerRadian<double>; };
    // Without a radius nothing is drawn, and the next piece joins up by its own line. A point
    // straight below the centre is at -90, which becomes a start of 270, while the sweep comes
    // from the unwrapped angles: on to 0 it is 90.
    if (radius > nothing)
        Arc(center, radius, measures::FloorModulo(getAngle(from), 360.0),
            std::max(0.0, getAngle(towards) - getAngle(from)));
}

void OutlinePen::Corner(double x, double radius, double sweepAngle)
{
    Arc({x, m_offset + radius}, radius, 270, sweepAngle);
}

void OutlinePen::CreateStraightShaftContour()
{
    CutOffAbove(m_shaftHeight);
    LineTo({m_position.x, m_shaftHeight});
}

void OutlinePen::CreateShaftContour()
{
    if (!m_tool.HasShoulderExtension())
        return CreateStraightShaftContour();
    if (m_position.y < m_cuttingHeight)
        LineTo({m_position.x, m_cuttingHeight});
    CutOffAbove(m_tool.GetShoulderDefinitionExtender().GetShoulderBaseLength());
    AddShoulder();
}

void OutlinePen::AddShoulder()
{
    const double base = m_tool.GetShoulderDefinitionExtender().GetShoulderBaseLength();
    // The line to the shoulder may slant, but it doesn't go down when the outline has already
    // passed the base.
    LineTo({GetShoulderRadius(), std::max(base, m_position.y)});
    CreateStraightShaftContour();
}

void OutlinePen::Split(double height, Contour& lower, Contour& upper) const
{
    Contour below, above;
    SplitContourAtHeights(m_outline, height, below, above);
    lower.AppendContour(KeepOffAxis(below));
    upper.AppendContour(KeepOffAxis(above));
}

void OutlinePen::CutOffAbove(double height)
{
    if (m_position.y < height - rounding)
        return;
    Contour below, above;
    SplitContourAtHeights(m_outline, height, below, above);
    m_outline = std::move(below);
    // The pen must follow the cut, or the next line would start from a point that is gone.
    m_position = m_outline.GetElements().empty() ? Point(0, height) : m_outline.GetEndPoint();
}

double OutlinePen::GetShoulderRadius() const
{
    return Reduce(m_tool.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2);
}

} // namespace cadcam
