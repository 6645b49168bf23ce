/*
 * Keeps the named dimensions of a revolved tool consistent and turns them into a bounding box. The
 * constructor stores all values first, with the shoulder brought into the tool's units, and then
 * checks them in order, because the check of one length reads the other from its member. The
 * shoulder's setters check before they assign, whereas Resize and Scale multiply without a check.
 * Equality asks a virtual method for its rounding, so a derived kind can loosen it.
 */
#include "cadcam/tools/revolved/kxTypedRevolvedTool.h"

#include "cadcam/tools/ToolChecks.h"

namespace cadcam
{

using enum kxcadcamException::Code;

namespace
{

kxTool::Box GetCylinderBox(double diameter, double height)
{
    return {{-diameter / 2, -diameter / 2, 0}, {diameter / 2, diameter / 2, height}};
}

bool IsNear(double first, double second)
{
    return std::abs(first - second) <= roundingTolerance;
}

// Both ends belong to the range, widened by the rounding tolerance. NaN on either side gives
// false.
bool IsBaseInRange(const kxTypedRevolvedTool::Shoulder& shoulder, double fluteLength, double shoulderLength)
{
    const double base = shoulder.GetShoulderBaseLength();
    return base >= fluteLength - roundingTolerance && base <= shoulderLength + roundingTolerance;
}

kxTypedRevolvedTool::Shoulder GetShoulderInToolUnits(const kxTypedRevolvedTool::Dimensions& tool)
{
    // Without a given shoulder this is a placeholder with both values 1, which the constructor
    // overwrites.
    kxTypedRevolvedTool::Shoulder given = tool.shoulder.value_or(kxTypedRevolvedTool::Shoulder(tool.units));
    kxTypedRevolvedTool::Shoulder converted = given;
    // The converted shoulder is kept only if its base then lies on the tool. With a flute length
    // of 20 mm, a shoulder length of 50 mm and a base of 30 labelled as inches, the conversion
    // gives 762, so the label is replaced and 30 stays.
    converted.SetUnits(tool.units, false);
    if (IsBaseInRange(converted, tool.fluteLength, tool.shoulderLength))
        return converted;
    // If it is on the tool at all, its values are in the tool's units and only its label is wrong.
    given.SetUnits(tool.units, true);
    return given;
}

} // namespace

// Only Given can change: 1e-7 and -1e-7 become None, while -5 stays Given.
CornerRadiusType NormalizeCornerRadiusType(CornerRadiusType type, double cornerRadius)
{
    return type == CornerRadiusType::Given && std::abs(cornerRadius) <= dimensionTolerance ? CornerRadiusType::None
                                                                                           : type;
}

kxTypedRevolvedTool::kxShoulderDefinitionExtender::kxShoulderDefinitionExtender(double shoulderDiameter,
                                                                                double shoulderBaseLength,
                                                                                measures::Units units)
    : kxMeasurable(units)
{
    SetShoulderDiameter(shoulderDiameter);
    SetShoulderBaseLength(shoulderBaseLength);
}

void kxTypedRevolvedTool::Shoulder::SetShoulderDiameter(double diameter)
{
    ValidateShoulderDiameter(diameter);
    m_diameter = diameter;
}

void kxTypedRevolvedTool::Shoulder::SetShoulderBaseLength(double length)
{
    ValidateShoulderBaseLength(length);
    m_baseLength = length;
}

void kxTypedRevolvedTool::Shoulder::ValidateShoulderDiameter(double diameter)
{
    // NaN fails this comparison as well; infinity passes it.
    Require(diameter > roundingTolerance, invalidShoulderDiameter);
}

void kxTypedRevolvedTool::Shoulder::ValidateShoulderBaseLength(double length)
{
    Require(length > roundingTolerance, invalidShoulderBaseLength);
}

void kxTypedRevolvedTool::Shoulder::Resize(double factor)
{
    m_diameter *= factor;
    m_baseLength *= factor;
}

kxTypedRevolvedTool::kxTypedRevolvedTool(const Dimensions& dimensions)
    : kxRevolvedTool(dimensions.holder, dimensions.arbor, dimensions.units), m_diameter(dimensions.diameter),
      m_fluteLength(dimensions.fluteLength), m_shoulderLength(dimensions.shoulderLength),
      m_shoulder(GetShoulderInToolUnits(dimensions))
{
    // Qualified or not, these calls run the versions of this class, since overrides of a derived
    // class aren't reached during its base's construction.
    kxTypedRevolvedTool::ValidateDiameterNonNegative(m_diameter);
    kxTypedRevolvedTool::ValidateFluteLength(m_fluteLength);
    kxTypedRevolvedTool::ValidateShoulderLength(m_shoulderLength);
    // The setters demand more than 1e-12, so a diameter of 0, which passed above, is accepted only
    // together with a given shoulder.
    if (!dimensions.shoulder)
    {
        m_shoulder.SetShoulderBaseLength(m_fluteLength);
        m_shoulder.SetShoulderDiameter(m_diameter);
    }
    ValidateShoulderExtension();
}

// The shoulder is filled in even if none was given. Whoever changes the diameter in the result and
// builds a tool from it therefore keeps the old shoulder diameter. The result must not outlive the
// holder and the arbor it refers to.
kxTypedRevolvedTool::Dimensions kxTypedRevolvedTool::GetDimensions() const
{
    return {m_diameter, GetHolder(), m_shoulderLength, m_fluteLength, GetArbor(), m_shoulder, GetUnits()};
}

kxTool::Box& kxTypedRevolvedTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    Box stack;
    box = Box();
    StackPartBox(stack, box, partMask, GetCylinderBox(m_diameter, m_fluteLength), CUTTING_PART);
    // Both lengths count from the tip, so this part has only their difference as height: 50 and 20
    // give 30.
    StackPartBox(stack, box, partMask,
                 GetCylinderBox(m_shoulder.GetShoulderDiameter(), m_shoulderLength - m_fluteLength), NON_CUTTING_PART);
    return StackArborAndHolder(stack, box, partMask);
}

bool kxTypedRevolvedTool::operator==(const kxTypedRevolvedTool& other) const
{
    // With the default rounding of 0 the diameters and flute lengths must match exactly, as the
    // shoulder lengths must in any case.
    const double rounding = GetDimensionRounding();
    return kxMountedTool::operator==(other) && std::abs(m_diameter - other.m_diameter) <= rounding &&
           std::abs(m_fluteLength - other.m_fluteLength) <= rounding && m_shoulderLength == other.m_shoulderLength &&
           IsNear(m_shoulder.GetShoulderDiameter(), other.m_shoulder.GetShoulderDiameter()) &&
           IsNear(m_shoulder.GetShoulderBaseLength(), other.m_shoulder.GetShoulderBaseLength());
}

// Negative values pass here; the constructor refuses them through ValidateDiameterNonNegative.
void kxTypedRevolvedTool::ValidateDiameter(double diameter) const
{
    Require(std::abs(diameter) > 0, invalidToolDiameter);
}

void kxTypedRevolvedTool::ValidateDiameterNonNegative(double diameter) const
{
    Require(diameter >= 0 && std::isfinite(diameter), invalidToolDiameter);
}

void kxTypedRevolvedTool::ValidateFluteLength(double fluteLength) const
{
    // A shoulder length that is no number is the fault of the shoulder.
    Require(fluteLength > 0 && !(fluteLength - dimensionTolerance > m_shoulderLength), invalidFluteLength);
}

void kxTypedRevolvedTool::ValidateShoulderLength(double shoulderLength) const
{
    Require(m_fluteLength - dimensionTolerance <= shoulderLength && std::isfinite(shoulderLength),
            invalidShoulderLength);
}

void kxTypedRevolvedTool::ValidateShoulderExtension() const
{
    Require(IsBaseInRange(m_shoulder, m_fluteLength, m_shoulderLength), shoulderBaseLengthOutOfRange);
}

// Compares diameters only; where the shoulder begins has no influence.
bool kxTypedRevolvedTool::IsShoulderOtherThan(double diameter) const
{
    return !IsNear(m_shoulder.GetShoulderDiameter(), diameter);
}

void kxTypedRevolvedTool::Resize(double factor)
{
    m_diameter *= factor;
    m_fluteLength *= factor;
    m_shoulderLength *= factor;
    m_shoulder.Resize(factor);
}

void kxTypedRevolvedTool::Scale(measures::Units units, const double& factor)
{
    kxRevolvedTool::Scale(units, factor);
    Resize(factor);
    // Resize has already multiplied the shoulder's values, so only the label may change.
    // Converting here would scale twice: 1 inch would become 645.16 instead of 25.4.
    m_shoulder.SetUnits(units, true);
}

} // namespace cadcam
