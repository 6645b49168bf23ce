/*
 * Keeps the thickness that the typed turning tools share and offers the checks from which their
 * inserts build their own. Each check throws its own error code, and lengths must exceed
 * roundingTolerance, not just 0.
 */
#include "cadcam/tools/turning/kxTypedExtrudedTool.h"

#include "cadcam/tools/ToolChecks.h"
#include "cadcam/turning/kxTurningToolHelper.h"

#include <cmath>

namespace cadcam
{

kxTypedExtrudedTool::kxTypedExtrudedTool(const Holder& holder, double thickness, measures::Units units)
    : kxExtrudedTool(holder, Arbor(units), units), m_thickness(thickness)
{
    // Runs before a derived constructor's body, so a bad thickness is reported under this code and
    // not under that of the insert's shape.
    CheckUnder(kxcadcamException::cannotConstructTypedExtrudedTool, [&] { ValidateThickness(thickness); });
}

kxTypedExtrudedTool::kxTypedExtrudedTool(const Holder& holder, measures::Units units)
    : kxTypedExtrudedTool(holder, units == measures::Units::METRIC ? 3.0 : 0.11, units)
{
}

bool kxTypedExtrudedTool::operator==(const kxTypedExtrudedTool& other) const
{
    // Thicknesses that differ by no more than the tolerance count as equal, so equality is not
    // strictly transitive.
    return kxExtrudedTool::operator==(other) && std::abs(m_thickness - other.m_thickness) <= roundingTolerance;
}

void kxTypedExtrudedTool::Scale(measures::Units units, const double& factor)
{
    kxExtrudedTool::Scale(units, factor);
    // The base knows nothing of this member: with a factor of 25.4, a thickness of 0.11 becomes
    // 2.794.
    m_thickness *= factor;
}

void kxTypedExtrudedTool::ValidateThickness(double thickness)
{
    Require(thickness > roundingTolerance, kxcadcamException::thicknessNotPositive);
}

void kxTypedExtrudedTool::ValidateCornerRadius(double cornerRadius)
{
    Require(cornerRadius > roundingTolerance, kxcadcamException::cornerRadiusNotPositive);
}

void kxTypedExtrudedTool::ValidateInscribedCircleDiameter(double diameter)
{
    Require(diameter > roundingTolerance, kxcadcamException::inscribedDiameterNotPositive);
}

void kxTypedExtrudedTool::ValidateCornerRadiusForInscribedCircle(double cornerRadius, double diameter)
{
    Require(kxTurningToolHelper::IsCornerRadiusValid(cornerRadius, diameter),
            kxcadcamException::cornerRadiusExceedsInscribedCircle);
}

void kxTypedExtrudedTool::ValidateFormAngle(double angle)
{
    // A right angle passes, and so does one above it by up to the tolerance; 0 does not.
    Require(angle > roundingTolerance && angle <= 90 + roundingTolerance, kxcadcamException::formAngleNotAcute);
}

void kxTypedExtrudedTool::ValidateWidth(double width)
{
    Require(width > roundingTolerance, kxcadcamException::widthNotPositive);
}

void kxTypedExtrudedTool::ValidateCuttingEdgeDistance(double distance)
{
    Require(distance > roundingTolerance, kxcadcamException::cuttingEdgeDistanceNotPositive);
}

void kxTypedExtrudedTool::ValidateHolderDefinition(InsertType insertType) const
{
    // kxTurningKind calls this before the insert's own check, so a seat is only measured in a
    // holder made for that shape.
    Require(kxTurningToolHelper::GetHolderTurningSolidDefinition(*this).GetInsertType() == insertType,
            kxcadcamException::invalidHolderDefinition);
}

} // namespace cadcam
