/*
 * Builds the primitives of mills, drills and reamers from cylinders, cones, tori and balls. Each
 * conversion finds the height and radius at which one piece passes into the next, starting from
 * the tip at height 0, and ends with Finish or FinishWithin, given the radius with which the shaft
 * goes on. Tapered and dovetail mills share ConvertConicFlutes, and drills share AddDrillCone.
 * Both return what the next step needs, so they are called within its arguments. The OffsetMode of
 * a piece depends on whether another one covers its end.
 */
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"

#include "cadcam/tools/revolved/DrillingTools.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "misc/math/FastTrigonometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cc
{

namespace
{

using mathdef::FastCos;
using mathdef::FastSin;
using mathdef::FastTan;

constexpr double tolerance = 1e-12;
// Shorter corners count as sharp. It is also the least radius of a cone's end, so that none comes
// to a true point.
constexpr double smallestRadius = 1e-9;
// The float literal is part of the value: widened to double it differs slightly from 1e-5.
constexpr double drillTipRadius = 1e-5f;
constexpr double radiansPerDegree = std::numbers::pi / 180.0;

} // namespace

void kxTool2PrimitiveConversionFactory::ConvertEndMill(const cadcam::kxEndMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    // Flutes no higher than the body's tolerance leave no cylinder, but Finish still has to build
    // the rest.
    if (tool.GetFluteLength() > m_body.tolerance.GetTolerance())
        AddBodyCylinder(radius, 0.0, tool.GetFluteLength(), OffsetMode::RoundBottom);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertBullMill(const cadcam::kxBullMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double corner = tool.GetCornerRadius();
    // Diameter 10, corner 2 and flutes of 20 give a torus of outer radius 5 seen from 0 to 2, and
    // a cylinder from 2 to 20. The torus covers the cylinder's lower end; without it the cylinder
    // has to round its own bottom.
    if (corner >= smallestRadius)
        AddCorner(m_tip, radius, corner, 0.0, 0.0, corner);
    if (tool.GetFluteLength() - corner > m_body.tolerance.GetTolerance())
        AddBodyCylinder(radius, corner, tool.GetFluteLength(),
                        corner >= smallestRadius ? OffsetMode::CoveredEnds : OffsetMode::RoundBottom);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertSpherMill(const cadcam::kxSpherMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    // With the corner as wide as the tool, the torus closes to a ball. Its lower half shows, and
    // the cylinder begins at its middle.
    AddCorner(m_tip, radius, radius, 0.0, 0.0, radius);
    if (tool.GetFluteLength() - radius > m_body.tolerance.GetTolerance())
        AddBodyCylinder(radius, radius, tool.GetFluteLength(), OffsetMode::CoveredEnds);
    Finish(tool, radius);
}

double kxTool2PrimitiveConversionFactory::ConvertConicFlutes(const cadcam::kxTypedRevolvedTool& tool,
                                                             double cornerRadius, double angle, double top)
{
    const double radius = 0.5 * tool.GetDiameter();
    const bool hasCorner = cornerRadius >= smallestRadius;
    // The cone starts where it touches the corner, whose centre lies at radius - cornerRadius.
    // Radius 5, corner 1 and 30 degrees give a bottom radius of 4 + 0.866 = 4.866 at height 1 -
    // 0.5 = 0.5. At -30 degrees the radius is the same, but the height is 1.5.
    const double bottomRadius = std::max(radius - cornerRadius + FastCos(angle) * cornerRadius, smallestRadius);
    const double bottom = cornerRadius - FastSin(angle) * cornerRadius;
    const double height = std::max(top - bottom, 0.0);
    // A cone that leans inwards could pass the axis, so its top radius is held above 0. Without
    // any height this is the bottom radius.
    const double topRadius = std::max(bottomRadius + FastTan(angle) * height, smallestRadius);
    if (hasCorner)
        AddCorner(m_tip, radius, cornerRadius, 0.0, 0.0, bottom);
    if (height > 0.0)
        Body().AddCone(bottomRadius, topRadius, height, bottom,
                       hasCorner ? OffsetMode::CoveredEnds : OffsetMode::RoundBottom);
    return topRadius;
}

void kxTool2PrimitiveConversionFactory::ConvertTaperMill(const cadcam::kxTaperMill& tool)
{
    // Without a shoulder extension the cone runs on to the tool's height. Finish then gets the
    // radius up there, not the one at the end of the flutes.
    const double top = tool.HasShoulderExtension() ? tool.GetFluteLength() : tool.GetToolHeight();
    Finish(tool, ConvertConicFlutes(tool, tool.GetCornerRadius(), tool.GetTaperAngle() * radiansPerDegree, top));
}

void kxTool2PrimitiveConversionFactory::ConvertDoveMill(const cadcam::kxDoveMill& tool)
{
    // The negated angle makes the cone narrow upwards.
    Finish(tool, ConvertConicFlutes(tool, tool.GetCornerRadius(), -tool.GetTaperAngle() * radiansPerDegree,
                                    tool.GetFluteLength()));
}

void kxTool2PrimitiveConversionFactory::ConvertChamferMill(const cadcam::kxChamferMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double outerRadius = 0.5 * tool.GetOutsideDiameter();
    const double angle = tool.GetTaperAngle() * radiansPerDegree;
    const double slope = FastTan(angle);
    // The diameter is measured where the cone's line meets height 0. From radius 2 to 5 at 45
    // degrees, the cone ends at height 3.
    const double coneTop = (outerRadius - radius) / slope;

    const double corner = tool.GetCornerRadius();
    const bool hasCorner = tool.GetCornerRadiusType() != cadcam::CornerRadiusType::None && corner >= smallestRadius;
    const double bottom = hasCorner ? (1.0 - FastSin(angle)) * corner : 0.0;
    // A corner cuts off the lowest part of the cone, which stays on the same line. In the example
    // a corner of 1 ends at height 0.293, so the cone starts there with radius 2.293.
    const double bottomRadius = std::max(radius + slope * bottom, smallestRadius);
    if (hasCorner)
        AddCorner(m_tip, bottomRadius - FastCos(angle) * corner + corner, corner, 0.0, 0.0, bottom);
    if (coneTop > bottom + tolerance)
        Body().AddCone(bottomRadius, outerRadius, coneTop - bottom, bottom,
                       hasCorner ? OffsetMode::CoveredEnds : OffsetMode::RoundBottom);
    // The cylinder rounds its own bottom only if no cone lies below it.
    AddBodyCylinder(outerRadius, coneTop, tool.GetFluteLength(),
                    coneTop > tolerance ? OffsetMode::CoveredEnds : OffsetMode::RoundBottom);
    Finish(tool, outerRadius);
}

/// All of its flutes count as its tip.
void kxTool2PrimitiveConversionFactory::ConvertFaceMill(const cadcam::kxFaceMill& tool)
{
    const double flatRadius = 0.5 * tool.GetDiameter();
    const double outerRadius = 0.5 * tool.GetOutsideDiameter();
    const double flutes = tool.GetFluteLength();
    const double corner = tool.GetCornerRadius() >= smallestRadius ? tool.GetCornerRadius() : 0.0;
    const double angle = tool.GetTaperAngle() * radiansPerDegree;
    // Here the diameter is that of the flat, and the corner's centre lies above its rim. The
    // corner therefore reaches out to flatRadius + corner, unlike in ConvertConicFlutes, where the
    // diameter includes it.
    const double bottomRadius = flatRadius + FastCos(angle) * corner;
    const double bottom = (1.0 - FastSin(angle)) * corner;
    // Without an angle there is no cone, and the division by its tangent has to be avoided. The
    // cylinder then begins right at the end of the corner.
    const double top = bottom + (angle > 0.0 ? (outerRadius - bottomRadius) / FastTan(angle) : 0.0);
    if (corner > 0.0)
        AddCorner(m_tip, flatRadius + corner, corner, 0.0, 0.0, bottom);
    if (top > bottom + tolerance)
        Tip().AddCone(bottomRadius, outerRadius, top - bottom, bottom, OffsetMode::CoveredEnds);
    if (flutes > top + tolerance)
        Tip().AddCylinder(outerRadius, flutes - top, top, OffsetMode::CoveredEnds);
    Finish(tool, outerRadius);
}

void kxTool2PrimitiveConversionFactory::ConvertSlotMill(const cadcam::kxSlotMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double corner = tool.GetCornerRadius() >= smallestRadius ? tool.GetCornerRadius() : 0.0;
    // The straight part between two equal corners. Flutes of 6 with corners of 1 leave 4: a
    // cylinder from 1 to 5, and tori placed at 0 and 4. Corners that don't fit throw before
    // anything is added.
    const double side = tool.GetFluteLength() - 2.0 * corner;
    if (side < 0.0)
        throw misc::kxException(kxcollCoreException::toolDefinedWrong, L"tool is defined wrong");
    if (side > m_body.tolerance.GetTolerance())
        AddBodyCylinder(radius, corner, corner + side, corner > 0.0 ? OffsetMode::CoveredEnds : OffsetMode::RoundEnds);
    if (corner > 0.0)
        Tip().AddTorus(radius, corner, 0.0);
    // Without a straight part both tori would be the same one, so the second is left out.
    if (corner > 0.0 && side > 0.0)
        Body().AddTorus(radius, corner, side);
    // The shaft goes on with the shoulder's radius, as a slot mill's flutes are not continued at
    // their own width.
    Finish(tool, 0.5 * tool.GetShoulderDefinitionExtender().GetShoulderDiameter());
}

/// The ball ends where the neck hides it, or a shoulder that begins within it.
void kxTool2PrimitiveConversionFactory::ConvertLolMill(const cadcam::kxLolMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double neckRadius = 0.5 * tool.GetOutsideDiameter();
    const Shoulder& shoulder = tool.GetShoulderDefinitionExtender();
    const double shoulderRadius = 0.5 * shoulder.GetShoulderDiameter();
    // Height at which the upper half of the ball has narrowed to this radius: a ball of 5 and a
    // side of 3 give 5 + 4 = 9. For a side wider than the ball the root is held at 0, which gives
    // the ball's middle.
    const auto leaveBall = [&](double side)
    { return radius + std::sqrt(std::max((radius - side) * (radius + side), 0.0)); };

    double joint = leaveBall(neckRadius);
    if (!tool.HasShoulderExtension())
    {
        // The neck begins in the middle of the ball, so that no gap opens between them when they shrink.
        AddBodyCylinder(neckRadius, radius, std::max(tool.GetFluteLength(), joint), OffsetMode::CoveredEnds);
        AddCorner(m_tip, radius, radius, 0.0, 0.0, joint);
        return Finish(tool, neckRadius);
    }
    // A shoulder based above the joint leaves room for a neck. Otherwise the ball ends at the
    // shoulder: with ball 5, neck 3, shoulder radius 4 and base 7, the ball narrows to 4 at height
    // 8, so the joint drops from 9 to 8. With a base at 8.5 it is 8.5.
    if (shoulder.GetShoulderBaseLength() > joint + tolerance)
        AddNeck(tool, joint);
    else
        joint = std::min(joint, std::max(leaveBall(shoulderRadius), shoulder.GetShoulderBaseLength()));
    AddCorner(m_tip, radius, radius, 0.0, 0.0, joint);
    FinishWithin(tool, shoulderRadius, tool.GetToolHeight());
}

/// One cone, whatever the flutes' length.
void kxTool2PrimitiveConversionFactory::AddNeck(const cadcam::kxLolMill& tool, double joint)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double neckRadius = 0.5 * tool.GetOutsideDiameter();
    const double shoulderRadius = 0.5 * tool.GetShoulderDefinitionExtender().GetShoulderDiameter();
    const double base = tool.GetShoulderDefinitionExtender().GetShoulderBaseLength();
    // The caller has to make sure that the base is above the joint, or this divides by zero.
    const double slope = (shoulderRadius - neckRadius) / (base - joint);
    const auto radiusAt = [&](double z) { return neckRadius + slope * (z - joint); };

    // It goes on into the ball as far as the ball hides it, and no further than to half its width.
    double root = radius;
    // A steep cone would reach the axis before the ball's middle, so it stops at half the neck's
    // radius. Neck 3, joint 9 and slope 3 give 9 - 0.5 = 8.5, where the radius is 1.5. A cone that
    // widens downwards beyond the ball's radius would stick out, and starts at the joint.
    if (radiusAt(root) <= 0.0)
        root = joint - 0.5 * neckRadius / slope;
    else if (radiusAt(root) > radius)
        root = joint;
    Body().AddCone(radiusAt(root), shoulderRadius, base - root, root, OffsetMode::CoveredEnds);
}

double kxTool2PrimitiveConversionFactory::AddDrillCone(double bottomRadius, double topRadius, double angle,
                                                       double bottom, double limit)
{
    // The angle is the whole one at the point, so half of it lies on each side of the axis. Radii
    // from 0 to 5 at 90 degrees give a height of 5; a limit of 3 cuts the cone at radius 3.
    const double whole = (topRadius - bottomRadius) / FastTan(0.5 * angle * radiansPerDegree);
    const double height = std::min(whole, limit - bottom);
    // The negation also catches NaN, as from equal radii with an angle of 0. The caller then goes
    // on from the bottom.
    if (!(height > tolerance))
        return bottom;
    Body().AddCone(std::max(bottomRadius, drillTipRadius), std::lerp(bottomRadius, topRadius, height / whole), height,
                   bottom, OffsetMode::CoveredEnds);
    return bottom + height;
}

void kxTool2PrimitiveConversionFactory::ConvertDrill(const cadcam::kxDrill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    // The cylinder begins at the height that the cone returns: 5 for diameter 10 and a tip of 90
    // degrees.
    AddBodyCylinder(radius, AddDrillCone(0.0, radius, tool.GetTipAngle(), 0.0), tool.GetFluteLength(),
                    OffsetMode::FreeEnds);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertCtrDrill(const cadcam::kxCtrDrill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double pilotRadius = 0.5 * tool.GetPilotDiameter();
    const double pilotTop = tool.GetPilotLength();
    // The pilot's length limits its cone. If the cone uses it up, the cylinder has no height and
    // is left out.
    AddBodyCylinder(pilotRadius, AddDrillCone(0.0, pilotRadius, tool.GetTipAngle(), 0.0, pilotTop), pilotTop,
                    OffsetMode::FreeEnds);
    // The second cone widens from the pilot to the full radius and has no limit, so it can end
    // above the flutes.
    AddBodyCylinder(radius, AddDrillCone(pilotRadius, radius, tool.GetShoulderAngle(), pilotTop), tool.GetFluteLength(),
                    OffsetMode::FreeEnds);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertReamer(const cadcam::kxReamer& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    // The distance is a fraction of the radius: 0.1 at diameter 10 gives 0.5. As this is both the
    // height and the width of the cone, it leans at 45 degrees, here from radius 4.5 to 5.
    const double chamfer = std::max(tool.GetChamferDistance(), 0.0) * radius;
    if (chamfer > tolerance)
        Body().AddCone(std::max(radius - chamfer, smallestRadius), radius, chamfer, 0.0, OffsetMode::RoundBottom);
    AddBodyCylinder(radius, chamfer, tool.GetFluteLength(),
                    chamfer > tolerance ? OffsetMode::CoveredEnds : OffsetMode::RoundBottom);
    Finish(tool, radius);
}

} // namespace cc
