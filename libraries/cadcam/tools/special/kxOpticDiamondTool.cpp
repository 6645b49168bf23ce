/*
 * Accepts an optic diamond only if its faces form a body, and gives its box. The constructor with
 * parameters checks the single values first and then intersects the faces at offset 0, comparing
 * the corners with each other; the second step takes tangents and cosines of angles that the first
 * has limited. The box is derived from the same clearance surface, so the front face lies where
 * the checks assumed it.
 */
#include "cadcam/tools/special/kxOpticDiamondTool.h"

#include "cadcam/intersect/space/kxPlaneIntersector.h"
#include "cadcam/tools/ToolChecks.h"
#include "cadcam/tools/special/OpticDiamondGeometry.h"
#include "misc/units/Angles.h"

namespace cadcam
{

using enum kxcadcamException::Code;
using measures::Units;

namespace
{

constexpr double toRadians = measures::radiansPerDegree<double>;
// In degrees. Exactly 90 is refused, where the tangent of the clearance angle has its pole.
constexpr double belowRightAngle = 89.999999999999;

kxOpticDiamondClearanceSurface<double> BuildSurface(const kxOpticDiamondParameters& tool)
{
    return BuildOpticDiamondClearanceSurface(tool.radius, tool.option1 == 0, tool.clearanceAngle * toRadians,
                                             tool.rakeAngle * toRadians);
}

// Each condition is written so that NaN fails it. The rake may have either sign, while the
// clearance may be 0 but not negative.
void CheckRanges(const kxOpticDiamondParameters& tool)
{
    Require(tool.radius >= roundingTolerance, radiusNotPositive);
    Require(tool.includedAngle >= roundingTolerance && tool.includedAngle <= belowRightAngle, invalidIncludedAngle);
    Require(std::abs(tool.rakeAngle) <= belowRightAngle, invalidRakeAngle);
    Require(tool.clearanceAngle >= 0 && tool.clearanceAngle <= belowRightAngle, invalidClearanceAngle);
    Require(tool.length > 0 && tool.width > 0 && tool.thickness > 0, dimensionsNotPositive);
}

/// Whether the faces meet each other in the order that makes the body.
void CheckCorners(const kxOpticDiamondParameters& tool)
{
    using Plane = OpticDiamondPlane;
    const bool isCutTurned = tool.option2 != 0;
    const double clearance = tool.clearanceAngle * toRadians;
    const auto surface = BuildSurface(tool);
    const auto planes = BuildOpticDiamondPlanes(tool.includedAngle * toRadians, tool.length, tool.width, tool.thickness,
                                                tool.rakeAngle * toRadians, clearance, isCutTurned, surface, 0.0);
    const auto corner = [&](std::size_t a, std::size_t b, std::size_t c)
    { return ::intersect::kxPlaneIntersector<double>::IntersectThreePlanes(planes[a], planes[b], planes[c]); };

    // At the height of the nose center the flank must not have passed the side face yet: with a
    // width of 10, y = -4 is accepted and y = -6 is not.
    Require(corner(Plane::Front, Plane::NoseCenter, Plane::NegativeFlank).y >= -tool.width / 2, rakePlaneTooWide);
    Require(corner(Plane::Back, Plane::NegativeFlank, Plane::NegativeSide).z <= planes[Plane::Top].offset,
            slantPlaneTouchesTop);

    // How far the back face lies behind the tip: a nose center at x = -1 and a thickness of 5 give
    // 6.
    const double backDepth = planes[Plane::Back].offset;
    const double relief = std::tan(clearance) * backDepth;
    // A cone narrows towards the back by the relief, a cylinder doesn't. Radius 2, a clearance of
    // 10 degrees and a depth of 6 give a relief of 1.058 and a back radius of 0.942.
    const double backRadius = tool.option1 == 0 ? tool.radius - relief : tool.radius;
    const double cutAtBack = isCutTurned ? -relief : 0;
    Require(backRadius >= 0, backCurveDegenerate);
    // The curve at the back reaches to y = -backRadius, and the cut must not lie beyond that. With
    // the numbers above, a turned cut at -1.058 misses the curve at -0.942 and throws.
    Require(-backRadius <= cutAtBack, backFlattened);
    Require(corner(Plane::Back, Plane::NoseCenter, Plane::NegativeFlank).y <= cutAtBack, invalidToolDefinition);

    // The line runs upwards in both the rake and the cut plane, starting level with the nose
    // center, so the end of the edge is found behind the start. Without rake and with an unturned
    // cut, radius 2 starts at z = 2 and ends at the tip.
    const auto edgeEnd = IntersectLineWithQuadric(BuildClearanceSurfaceQuadric(surface, 0.0),
                                                  CrossProduct(planes[Plane::Rake].normal, planes[Plane::Cut].normal),
                                                  corner(Plane::NoseCenter, Plane::Front, Plane::Cut));
    // The line may miss the surface, so the result must be tested before its height is read.
    Require(edgeEnd && edgeEnd->z >= -backDepth, invalidToolDefinition);
    // An unturned cut lies at y = 0 and so within the width; only a turned one can leave it.
    Require(!isCutTurned || corner(Plane::Top, Plane::Front, Plane::Cut).y <= tool.width / 2, invalidToolDefinition);
    Require(corner(Plane::Back, Plane::Generator, Plane::NegativeFlank).y <= cutAtBack, invalidToolDefinition);
}

} // namespace

// Goes straight to the base, so neither of the two checks runs for the default parameters.
kxOpticDiamondTool::kxOpticDiamondTool() : kxToolKind({}, Units::METRIC) {}

kxOpticDiamondTool::kxOpticDiamondTool(const Holder& holder, const Arbor& arbor, const Parameters& parameters,
                                       Units units)
    : kxToolKind(parameters, holder, arbor, units)
{
    CheckRanges(parameters);
    // Must follow CheckRanges, since it computes with the angles and the radius.
    CheckCorners(parameters);
}

kxOpticDiamondTool::kxOpticDiamondTool(const Holder& holder, const Arbor& arbor, double radius, double includedAngle,
                                       std::int32_t option1, double clearanceAngle, double rakeAngle,
                                       std::int32_t option2, double length, double width, double thickness, Units units)
    : kxOpticDiamondTool(holder, arbor,
                         {radius, includedAngle, option1, clearanceAngle, rakeAngle, option2, length, width, thickness},
                         units)
{
}

kxTool::Box& kxOpticDiamondTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    // With a cone of radius 1, a rake of 30 degrees and a thickness of 5, the front is at x =
    // -0.577. The plate then starts at -5.577, and the tip extends it to 0.
    const double front = BuildSurface(m_parameters).noseCenter.x;
    Box plate({front - GetThickness(), -GetWidth() / 2, 0}, {front, GetWidth() / 2, GetLength()});
    plate.Extend(kxTPoint3d<double>()); // with a positive rake the tip stands out of the front face
    return StackOnBody(box, partMask, plate);
}

} // namespace cadcam
