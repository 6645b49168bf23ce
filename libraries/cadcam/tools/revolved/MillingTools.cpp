#include "cadcam/tools/revolved/MillingTools.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/revolved/RevolvedToolRules.h"

namespace cadcam
{

using namespace rules;

kxEndMill::kxEndMill() : kxEndMill(10, CreateStandardHolder(), 40, 20, MakeArbor(), Units::METRIC) {}

kxSpherMill::kxSpherMill() : kxSpherMill(10, CreateStandardHolder(), 40, 25, MakeArbor(), Units::METRIC) {}

kxRadMill::kxRadMill() : kxRadMill(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, Units::METRIC) {}

// Bull mill

kxBullMill::kxBullMill() : kxBullMill(10, CreateStandardHolder(), 40, 25, MakeArbor(), 2, Units::METRIC) {}

void kxBullMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireCornerRadius(cornerRadius);
    RequireDiameter(tool);
    RequireCornerWithin(cornerRadius, tool.GetDiameter());
}

// Chamfer mill

kxChamferMill::kxChamferMill()
    : kxChamferMill(2, CreateStandardHolder(), 25, 20, MakeArbor({{5, 0}, {5, 25}, {6, 35}}), 0, 45, 20,
                    CornerRadiusType::None, Units::METRIC)
{
}

double kxChamferMill::ComputeShoulderBaseLength(double diameter, double outsideDiameter, double taperAngle,
                                                double fluteLength)
{
    const double coneHeight = (outsideDiameter / 2 - diameter / 2) / Tan(taperAngle);
    return coneHeight + roundingTolerance >= fluteLength ? coneHeight : fluteLength;
}

void kxChamferMillParameters::Complete(Dimensions& dimensions) const
{
    DeriveShoulder(dimensions, outsideDiameter,
                   kxChamferMill::ComputeShoulderBaseLength(dimensions.diameter, outsideDiameter, taperAngle,
                                                            dimensions.fluteLength));
}

void kxChamferMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    const double diameter = tool.GetDiameter();
    const double cornerAngle = 90 - taperAngle;
    const double fullRadius = diameter / 2 / Tan(cornerAngle / 2);
    const bool asksForCorner = cornerRadiusType != CornerRadiusType::None;

    RequireCornerRadius(cornerRadius);
    ResolveCorner(*this, fullRadius);
    RequireTaperAngle(taperAngle);
    Require(outsideDiameter > 0, outsideDiameterNotPositive);
    const double cornerEnd = diameter / 2 - cornerRadius * Tan(cornerAngle / 2) + cornerRadius * Sin(cornerAngle);
    Require(outsideDiameter / 2 - cornerEnd >= -dimensionTolerance, invalidOutsideDiameter);
    Require((outsideDiameter - diameter) / 2 / Tan(taperAngle) <= tool.GetShoulderLength() + dimensionTolerance,
            taperMissesShoulder);
    Require(diameter - dimensionTolerance <= outsideDiameter, outsideDiameterBelowToolDiameter);
    Require(diameter != 0 || !asksForCorner, cornerRadiusWithoutDiameter);
    Require(cornerRadius <= fullRadius + dimensionTolerance, cornerRadiusNotBelowFull);
}

// Dovetail mill

kxDoveMill::kxDoveMill()
    : kxDoveMill(20, CreateStandardHolder(5), 40, 6, MakeArbor({{4, 0}, {5, 10}}), 0, 45, CornerRadiusType::None,
                 Shoulder(8, 6, Units::METRIC), Units::METRIC)
{
}

double kxDoveMill::ComputeUpperDiameter(double diameter, double cornerRadius, double taperAngle, double height)
{
    return 2 * ((Cos(taperAngle) - 1) * cornerRadius + diameter / 2 -
                (height - (Sin(taperAngle) + 1) * cornerRadius) * Tan(taperAngle));
}

void kxDoveMillParameters::Complete(Dimensions& dimensions) const
{
    const double radius = cornerRadiusType == CornerRadiusType::Given ? cornerRadius : 0;
    const double upperDiameter =
        kxDoveMill::ComputeUpperDiameter(dimensions.diameter, radius, taperAngle, dimensions.fluteLength);
    DeriveShoulder(dimensions, std::abs(upperDiameter), dimensions.fluteLength);
}

void kxDoveMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    const double givenRadius = cornerRadius;
    ResolveCorner(*this);
    Require(givenRadius >= -roundingTolerance, negativeCornerRadius);

    const double radius = tool.GetDiameter() / 2;
    const double cornerHeight = cornerRadius * (1 + Sin(taperAngle));
    const double narrowing = Tan(taperAngle) * (tool.GetFluteLength() - cornerHeight);
    Require(narrowing - roundingTolerance <= radius - cornerRadius * (1 - Cos(taperAngle)), invalidToolDefinition);
    Require(cornerRadius <= radius + roundingTolerance, invalidToolDefinition);
    Require(cornerHeight <= tool.GetFluteLength() + roundingTolerance, invalidToolDefinition);
    RequireTaperAngle(taperAngle);
    const double upperDiameter =
        kxDoveMill::ComputeUpperDiameter(tool.GetDiameter(), cornerRadius, taperAngle, tool.GetFluteLength());
    Require(upperDiameter > roundingTolerance, invalidUpperDiameter);
    RequireDiameter(tool);
}

// Face mill

kxFaceMill::kxFaceMill()
    : kxFaceMill(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, 1, 0.1, CornerRadiusType::None, Units::METRIC)
{
}

void kxFaceMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    ResolveCorner(*this);
    RequireTaperAngle(taperAngle, 90.000001);
    const double cornerAngle = 90 - taperAngle;
    Require((1 - Cos(cornerAngle)) * cornerRadius <= tool.GetShoulderLength() + dimensionTolerance,
            taperMissesShoulder);
    Require(tool.GetDiameter() / 2 + cornerRadius * Sin(cornerAngle) <= outsideDiameter / 2 + dimensionTolerance,
            taperMissesShoulder);
    RequireDiameter(tool);
}

// Lollipop mill

kxLolMill::kxLolMill() : kxLolMill(10, CreateStandardHolder(4), 40, 10, MakeArbor({{3, 0}, {4, 10}}), 6, Units::METRIC)
{
}

kxLolMill::kxLolMill(double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                     const Arbor& arbor, Units units)
    : kxLolMill(diameter, holder, shoulderLength, fluteLength, arbor,
                GetArborFirstDiameter(arbor) * measures::GetScaleFactor(arbor.GetSolidDefinition()->GetUnits(), units),
                units)
{
}

double kxLolMill::GetArborFirstDiameter(const Arbor& arbor)
{
    const auto* const solid = GetSolidIf<kxRevolvedSolidDefinition<double>>(*arbor.GetSolidDefinition());
    if (!solid)
        return 0;
    const kx2dPolyLine<double> profile = solid->GetProfilePolyLine();
    Require(!profile.GetPoints().empty(), arborNotDefined);
    for (const kxTPoint2d<double>& point : profile.GetPoints())
        if (point.x > roundingTolerance)
            return 2 * point.x;
    return 0;
}

void kxLolMillParameters::Complete(Dimensions& dimensions) const
{
    DeriveShoulder(dimensions, outsideDiameter, dimensions.fluteLength);
}

void kxLolMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    Require(outsideDiameter > dimensionTolerance, invalidOutsideDiameter);
    Require(outsideDiameter <= tool.GetDiameter() + dimensionTolerance, outsideDiameterNotBelowToolDiameter);
    const double shoulderDiameter = tool.GetShoulderDefinitionExtender().GetShoulderDiameter();
    if (std::abs(shoulderDiameter - outsideDiameter) > roundingTolerance)
    {
        Require(outsideDiameter - dimensionTolerance <= shoulderDiameter, outsideDiameterNotBelowShaft);
        Require(tool.GetDiameter() / 2 - dimensionTolerance <= tool.GetFluteLength(), fluteNotAboveBallRadius);
    }
    RequireDiameter(tool);
}

// Slot mill

kxSlotMill::kxSlotMill()
    : kxSlotMill(50, CreateStandardHolder(), 4, MakeArbor({{5, 0}, {5, 40}, {6, 50}}), 0, CornerRadiusType::None,
                 Units::METRIC)
{
}

kxSlotMill::kxSlotMill(double diameter, const Holder& holder, double fluteLength, const Arbor& arbor,
                       double cornerRadius, CornerRadiusType cornerRadiusType, double shoulderLength,
                       const Shoulder& shoulder, Units units)
    : kxSlotMill({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units},
                 {cornerRadius, cornerRadiusType})
{
}

kxSlotMill::kxSlotMill(double diameter, const Holder& holder, double fluteLength, const Arbor& arbor,
                       double cornerRadius, CornerRadiusType cornerRadiusType, Units units)
    : kxSlotMill({diameter, holder, fluteLength, fluteLength, arbor, {}, units}, {cornerRadius, cornerRadiusType})
{
}

void kxSlotMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireCornerRadius(cornerRadius);
    ResolveCorner(*this, tool.GetFluteLength() / 2);
    Require(2 * cornerRadius - dimensionTolerance <= tool.GetFluteLength(), fluteBelowTwoCornerRadii);
    RequireDiameter(tool);
    ValidateAtMostHalf(cornerRadius, tool.GetDiameter());
}

// Taper mill

kxTaperMill::kxTaperMill()
    : kxTaperMill(6, CreateStandardHolder(8), 30, 28, MakeArbor({{7.2162, 0}, {7.2172, 35}, {8, 45}}), 0, 8,
                  CornerRadiusType::None, Units::METRIC)
{
}

bool kxTaperMill::HasShoulderExtension() const
{
    return std::abs(GetShoulderDefinitionExtender().GetShoulderBaseLength() - GetShoulderLength()) > roundingTolerance;
}

double kxTaperMill::ComputeDiameterAtHeight(double diameter, double cornerRadius, double taperAngle, double height,
                                            double fluteLength)
{
    const bool hasCorner = std::abs(cornerRadius) > roundingTolerance;
    const double cornerEnd = diameter / 2 - cornerRadius + (hasCorner ? cornerRadius * Cos(taperAngle) : 0);
    const double cornerHeight = hasCorner ? cornerRadius - cornerRadius * Sin(taperAngle) : 0;
    const double slope = Tan(taperAngle);
    return 2 * (cornerEnd + (fluteLength - cornerHeight) * slope + (height - fluteLength) * slope);
}

void kxTaperMillParameters::Complete(Dimensions& dimensions) const
{
    if (dimensions.shoulder)
        return;
    const double radius = ResolveCornerRadius(cornerRadiusType, cornerRadius, dimensions.diameter / 2);
    const double top = dimensions.shoulderLength;
    DeriveShoulder(
        dimensions,
        kxTaperMill::ComputeDiameterAtHeight(dimensions.diameter, radius, taperAngle, top, dimensions.fluteLength),
        top);
}

void kxTaperMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireCornerRadius(cornerRadius);
    ResolveCorner(*this, tool.GetDiameter() / 2);
    RequireCornerWithin(cornerRadius, tool.GetDiameter());
    RequireTaperAngle(taperAngle);
    RequireDiameter(tool);
}

} // namespace cadcam
