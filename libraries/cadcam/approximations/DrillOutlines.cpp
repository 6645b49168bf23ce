/*
 * Draws the outlines of drilling tools. Each starts at the pen's place on the axis, goes out over
 * a cone, chamfer, corner or flat, and ends with CreateShaftContour. The helpers for cones take
 * whole tip angles and halve them.
 */
#include "cadcam/approximations/ToolOutlines.h"

#include "cadcam/tools/revolved/DrillingTools.h"

#include <algorithm>

namespace cadcam
{

namespace
{

/// From where the pen is, out to a radius.
void DrawCone(OutlinePen& pen, double wholeAngle, double radius)
{
    const OutlinePen::Point start = pen.GetPosition();
    pen.LineTo({radius, start.y + GetFlankRise(wholeAngle / 2) * (radius - start.x)});
}

/// The offset lifts the apex of this one, but not its rim.
void DrawSpottingCone(OutlinePen& pen, double tipAngle, double radius)
{
    pen.LineTo({radius, GetFlankRise(tipAngle / 2) * radius});
}

/// Taps, which have no thread here, and countersinks.
template <class Tool>
void DrawRoundedCone(const Tool& tool, OutlinePen& pen)
{
    const double radius = pen.GetToolRadius();
    const double apex = pen.Reduce(tool.GetCornerRadius());
    // An apex that is blunter than the tool is wide reaches the side itself.
    const double toSide = std::asin(std::min(1.0, radius / apex)) * 180 / std::numbers::pi;
    // The arc ends where its slope is that of the cone, after 45 degrees for a tip angle of 90.
    // With a radius of 3 and an apex of 6 it meets the side after 30 degrees, and the cone adds
    // nothing.
    pen.Corner(0, apex, std::min(90 - tool.GetTipAngle() / 2, toSide));
    DrawCone(pen, tool.GetTipAngle(), radius);
    pen.CreateShaftContour();
}

} // namespace

void DrawOutline(const kxDrill& drill, OutlinePen& pen)
{
    DrawCone(pen, drill.GetTipAngle(), pen.GetToolRadius());
    pen.CreateShaftContour();
}

void DrawOutline(const kxSpotDrill& drill, OutlinePen& pen)
{
    DrawSpottingCone(pen, drill.GetTipAngle(), pen.GetToolRadius());
    pen.CreateShaftContour();
}

void DrawOutline(const kxCtrDrill& drill, OutlinePen& pen)
{
    const double radius = pen.GetToolRadius();
    const double pilot = pen.Reduce(drill.GetPilotDiameter() / 2);
    DrawSpottingCone(pen, drill.GetTipAngle(), pilot);
    // The pilot's upper end comes down by the offset but not below the tip, and a cone that rises
    // past it is cut off there.
    pen.LineUpTo({pilot, std::max(drill.GetPilotLength() - pen.GetOffset(), pen.GetOffset())});
    DrawCone(pen, drill.GetShoulderAngle(), radius);
    pen.CreateShaftContour();
}

void DrawOutline(const kxReamer& reamer, OutlinePen& pen)
{
    const double radius = pen.GetToolRadius();
    // The distance is a fraction of the reduced radius: 0.1 of 5 gives 0.5. Without a chamfer but
    // with a positive offset the second line leads down, and the pen takes it back when the shaft
    // goes up.
    const double chamfer = std::max(0.0, reamer.GetChamferDistance()) * radius;
    pen.LineTo({radius - chamfer, pen.GetOffset()});
    pen.LineTo({radius, chamfer});
    pen.CreateShaftContour();
}

void DrawOutline(const kxCntrBore&, OutlinePen& pen)
{
    pen.LineTo({pen.GetToolRadius(offsetTooLargeForCorner), pen.GetOffset()});
    pen.CreateShaftContour();
}

void DrawOutline(const kxBoreBar& bar, OutlinePen& pen)
{
    DrawUndercut(pen, bar.GetCornerRadius(), bar.GetTaperAngle(), 0);
    pen.CreateShaftContour();
}

void DrawOutline(const kxCSink& sink, OutlinePen& pen)
{
    DrawRoundedCone(sink, pen);
}

void DrawOutline(const kxTapLH& tap, OutlinePen& pen)
{
    DrawRoundedCone(tap, pen);
}

void DrawOutline(const kxTapRH& tap, OutlinePen& pen)
{
    DrawRoundedCone(tap, pen);
}

} // namespace cadcam
