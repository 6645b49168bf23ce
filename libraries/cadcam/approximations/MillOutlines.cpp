/*
 * Draws the outlines of milling cutters, as half profiles from the axis out and up, and holds two
 * helpers for tapered flanks. Each DrawOutline shrinks the radii by the offset, draws the cutting
 * part from the tip, and leaves the way to the top to the pen. The steps depend on their order,
 * since an arc or line starts where the pen stands.
 */
#include "cadcam/approximations/ToolOutlines.h"

#include "cadcam/tools/revolved/MillingTools.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

double GetFlankWidening(double angle)
{
    return mathdef::FastTan(angle * measures::radiansPerDegree<double>);
}

// The corner turns past the upright by the taper angle, so the flank leans inwards as it rises.
// The lowering adds height over which it narrows: with no corner left and the offset as lowering,
// the narrowing counts from height 0.
void DrawUndercut(OutlinePen& pen, double cornerRadius, double taperAngle, double lowering)
{
    const double corner = pen.Reduce(cornerRadius);
    pen.Corner(pen.GetToolRadius() - corner, corner, 90 + taperAngle);
    pen.FlankUpTo(pen.GetCuttingHeight(), -GetFlankWidening(taperAngle), lowering);
}

void DrawOutline(const kxEndMill&, OutlinePen& pen)
{
    pen.LineTo({pen.GetToolRadius(), pen.GetOffset()});
    pen.CreateShaftContour();
}

void DrawOutline(const kxSpherMill&, OutlinePen& pen)
{
    pen.Corner(0, pen.GetToolRadius(offsetTooLargeForCorner), 90);
    pen.CreateShaftContour();
}

void DrawOutline(const kxBullMill& mill, OutlinePen& pen)
{
    const double corner = pen.Reduce(mill.GetCornerRadius());
    pen.Corner(pen.GetToolRadius() - corner, corner, 90);
    pen.CreateShaftContour();
}

void DrawOutline(const kxChamferMill& mill, OutlinePen& pen)
{
    const double radius = pen.Reduce(mill.GetDiameter() / 2);
    const double outside = pen.Reduce(mill.GetOutsideDiameter() / 2);
    const double corner = pen.Reduce(mill.GetCornerRadius());
    const double sweep = 90 - mill.GetTaperAngle();
    // The diameter is that of the sharp edge which the corner rounds off.
    pen.Corner(radius - GetFlankWidening(sweep / 2) * corner, corner, sweep);
    // The height is counted from 0 and not from the pen: at 45 degrees, from a radius of 5 to 8
    // outside, the line ends at height 3.
    pen.LineTo({outside, GetFlankRise(mill.GetTaperAngle()) * (outside - radius)});
    pen.CreateShaftContour();
}

void DrawOutline(const kxDoveMill& mill, OutlinePen& pen)
{
    DrawUndercut(pen, mill.GetCornerRadius(), mill.GetTaperAngle(), pen.GetOffset());
    pen.CreateShaftContour();
}

void DrawOutline(const kxFaceMill& mill, OutlinePen& pen)
{
    // The diameter is that of the flat tip: the corner bulges beyond it.
    pen.Corner(pen.GetToolRadius(), pen.Reduce(mill.GetCornerRadius()), 90 - mill.GetTaperAngle());
    const OutlinePen::Point start = pen.GetPosition();
    const double outside = std::max(start.x, pen.Reduce(mill.GetOutsideDiameter() / 2));
    pen.LineTo({outside, start.y + GetFlankRise(mill.GetTaperAngle()) * (outside - start.x)});
    pen.CreateShaftContour();
}

void DrawOutline(const kxLolMill& mill, OutlinePen& pen)
{
    const double ball = pen.GetToolRadius();
    if (mill.GetOutsideDiameter() / 2 - pen.GetOffset() < -ball)
        OutlinePen::ThrowOffsetTooLarge();
    const auto getAngle = [&](double side)
    { return std::asin(std::clamp(side / ball, 0.0, 1.0)) * measures::degreesPerRadian<double>; };
    // The arc starts at the bottom: a ball of 5 and a neck of 2.5 give 180 - 30 = 150 degrees,
    // where the radius is back at 2.5.
    const double sweepToNeck = 180 - getAngle(pen.Reduce(mill.GetOutsideDiameter() / 2));
    if (!mill.HasShoulderExtension())
    {
        pen.Corner(0, ball, sweepToNeck);
        return pen.CreateStraightShaftContour();
    }
    // A shoulder that begins within the ball may leave it higher up.
    const auto& shoulder = mill.GetShoulderDefinitionExtender();
    const double sweepToBase = 90 + getAngle(shoulder.GetShoulderBaseLength() - mill.GetDiameter() / 2);
    const double sweepToShoulder = 180 - getAngle(pen.Reduce(shoulder.GetShoulderDiameter() / 2));
    // Goes on to the shoulder's base or, if that comes later, to its radius, but no further than
    // the neck.
    pen.Corner(0, ball, std::min(sweepToNeck, std::max(sweepToBase, sweepToShoulder)));
    pen.AddShoulder();
}

void DrawOutline(const kxRadMill& mill, OutlinePen& pen)
{
    const double corner = pen.Reduce(mill.GetCornerRadius());
    // The centre lies outside the tool and the arc turns backwards, which hollows the profile:
    // without an offset, radius 5 and corner 2 lead from (5, 0) to (7, 2).
    pen.Arc({pen.GetToolRadius() + corner, pen.GetOffset()}, corner, 180, -90);
    pen.CreateShaftContour();
}

/// The disc is shrunk at its top, too, and the neck comes down to meet it.
void DrawOutline(const kxSlotMill& mill, OutlinePen& pen)
{
    const double radius = mill.GetDiameter() / 2 - pen.GetOffset();
    if (!(radius >= 0))
        OutlinePen::ThrowOffsetTooLarge();
    const double corner = pen.Reduce(mill.GetCornerRadius());
    const double top = pen.GetCuttingHeight() - pen.GetOffset();
    // A disc no thicker than twice the offset is gone, and the neck then starts from the axis.
    if (top > pen.GetOffset())
    {
        pen.Corner(radius - corner, corner, 90);
        pen.Arc({radius - corner, std::max(top - corner, pen.GetPosition().y)}, corner, 0, 90);
    }
    if (pen.GetShaftHeight() - pen.GetCuttingHeight() <= dimensionTolerance)
        return;
    const double neck = pen.Reduce(mill.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2);
    const OutlinePen::Point end = pen.GetPosition();
    double joint = end.y;
    if (const double overhang = neck - end.x; overhang > 0)
    {
        // What overhangs the disc must not come down as it shrinks. Thickened, it rises out of the disc's rounding.
        const double rise = std::sqrt(std::max(0.0, (corner - overhang) * (corner + overhang)));
        // With an offset of -0.5, a cutting height of 4 and a corner of 2, the top is 4.5 and the
        // reduced corner 2.5. An overhang of 0.7 gives a rise of 2.4, so the joint lies at 4.5 -
        // 2.5 + 2.4 = 4.4.
        joint = std::max(pen.GetCuttingHeight(), top - corner + rise);
    }
    if (joint < end.y)
        pen.LineUpTo({neck, joint});
    else
    {
        pen.LineTo({end.x, joint});
        pen.LineTo({neck, joint});
    }
    pen.CreateStraightShaftContour();
}

void DrawOutline(const kxTaperMill& mill, OutlinePen& pen)
{
    const double radius = pen.Reduce(mill.GetDiameter() / 2);
    const double corner = std::min(pen.Reduce(mill.GetCornerRadius()), radius);
    pen.Corner(radius - corner, corner, 90 - mill.GetTaperAngle());
    const double top = mill.HasShoulderExtension() ? pen.GetCuttingHeight() : pen.GetShaftHeight();
    // A corner that already passes this height is left as it is, where FlankUpTo would cut it off.
    if (pen.GetPosition().y < top)
        pen.FlankUpTo(top, GetFlankWidening(mill.GetTaperAngle()), pen.GetOffset());
    pen.CreateShaftContour();
}

} // namespace cadcam
