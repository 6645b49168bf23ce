#include "cadcam/tools/revolved/BarrelMills.h"

#include "cadcam/tools/revolved/RevolvedToolRules.h"

#include <algorithm>

namespace cadcam
{

using namespace rules;

namespace
{

kxTool::Arbor MakeLongArbor()
{
    return MakeArbor({{5, 0}, {5, 20}, {6, 30}});
}

/// The other leg of a right triangle. The code is thrown when its square is negative by more than rounding. A square
/// that may be nothing but rounding gives 0, as its root would differ visibly from one unit to the other.
double RequireLeg(double hypotenuse, double leg, std::uint32_t code)
{
    constexpr double smallestSquare = 1e-14;
    const double largest = hypotenuse * hypotenuse;
    const double square = largest - leg * leg;
    Require(square >= -roundingTolerance * largest, code);
    return square > smallestSquare * largest ? std::sqrt(square) : 0;
}

/// Lengthens the flutes to where the profile reaches the shank, and with them a neck that begins where they end. Those
/// that already end there stay as they are.
void RaiseFlutes(Dimensions& dimensions, double leastLength)
{
    if (dimensions.fluteLength >= leastLength - field::followed)
        return;
    if (dimensions.shoulder)
    {
        Shoulder neck = *dimensions.shoulder;
        neck.SetUnits(dimensions.units, false);
        if (std::abs(neck.GetShoulderBaseLength() - dimensions.fluteLength) <= roundingTolerance)
        {
            neck.SetShoulderBaseLength(leastLength);
            dimensions.shoulder = neck;
        }
    }
    dimensions.fluteLength = leastLength;
}

double GetCenterHeight(const kxBarrelMillParameters& barrel, const kxTypedRevolvedTool& tool)
{
    const double fromCenter = barrel.upperDiameter / 2 + barrel.profileRadius - tool.GetDiameter() / 2;
    return tool.GetFluteLength() - RequireLeg(barrel.profileRadius, fromCenter, barrelValuesDoNotFit);
}

} // namespace

// Barrel mill

kxBarrelMill::kxBarrelMill()
    : kxBarrelMill(10, 20, CreateStandardHolder(), 30, 18, MakeLongArbor(), 0.1, 12, Units::METRIC)
{
}

kxBarrelMill::kxBarrelMill(double upperDiameter, double diameter, const Holder& holder, double shoulderLength,
                           double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius,
                           const Shoulder& shoulder, Units units)
    : kxBarrelMill({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units},
                   {upperDiameter, cornerRadius, profileRadius})
{
}

kxBarrelMill::kxBarrelMill(double upperDiameter, double diameter, const Holder& holder, double shoulderLength,
                           double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius,
                           Units units)
    : kxBarrelMill({diameter, holder, shoulderLength, fluteLength, arbor, {}, units},
                   {upperDiameter, cornerRadius, profileRadius})
{
}

double kxBarrelMill::GetProfileCenterAxialPosition() const
{
    return GetCenterHeight(m_parameters, *this);
}

void kxBarrelMillParameters::Complete(Dimensions& dimensions) const
{
    DeriveShoulder(dimensions, upperDiameter, dimensions.fluteLength);
}

void kxBarrelMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    Require(upperDiameter >= dimensionTolerance, upperDiameterNotPositive);
    Require(tool.GetFluteLength() >= dimensionTolerance, fluteLengthNotPositive);
    Require(tool.GetFluteLength() - tool.GetShoulderLength() <= dimensionTolerance, shoulderNotAboveFlute);
    Require(upperDiameter - tool.GetDiameter() <= dimensionTolerance, maximumDiameterNotMaximal);

    const double height = GetCenterHeight(*this, tool);
    Require(height >= dimensionTolerance && profileRadius - height >= dimensionTolerance, barrelValuesDoNotFit);

    Require(cornerRadius <= profileRadius, cornerRadiusNotBelowProfileRadius);
    Require(cornerRadius <= height + roundingTolerance, filletDoesNotFitBarrel);
    const double toFillet = RequireLeg(profileRadius - cornerRadius, height - cornerRadius, filletDoesNotFitBarrel);
    Require(profileRadius - toFillet <= tool.GetDiameter() / 2 + roundingTolerance, filletDoesNotFitBarrel);

    RequireDiameter(tool);
    RequireCornerRadius(cornerRadius);
}

// Advanced barrel mill

namespace
{

struct DefinitionRules
{
    double defaultValue; ///< in millimetres, for type 0
    std::uint32_t unknownType;
    std::optional<std::uint32_t> notPositive;
};

constexpr DefinitionRules GetRules(BarrelFluteHeightType)
{
    return {10, unknownFluteHeightType, fluteHeightValueNotPositive};
}

constexpr DefinitionRules GetRules(BarrelAxialPositionType)
{
    return {8.253205655191037, unknownAxialPositionType, negativeAxialPositionValue};
}

constexpr DefinitionRules GetRules(BarrelRadialPositionType)
{
    return {-2, unknownRadialPositionType, {}};
}

/// All that the three definitions say, in both of their ways.
struct AdvancedProfile
{
    double diameter;
    double centerRadius;
    double referenceDiameter;
    double centerHeight;
    double fluteLength;
    double upperDiameter;

    explicit AdvancedProfile(const kxBarrelAdvancedMillParameters& barrel)
    {
        PlaceRadially(barrel.radialPosition, barrel.profileRadius);
        PlaceAxially(barrel.axialPosition, barrel.profileRadius);
        EndFlutes(barrel.fluteHeight, barrel.profileRadius);
    }

    void PlaceRadially(const kxBarrelAdvancedMill::RadialPositionDefinition& given, double radius)
    {
        if (given.GetType() == BarrelRadialPositionType::MaximumDiameter)
        {
            diameter = given.GetValue();
            centerRadius = diameter / 2 - radius;
            if (std::abs(centerRadius) <= roundingTolerance)
                centerRadius = 0;
            return;
        }
        centerRadius = given.GetValue();
        Require(radius + centerRadius > roundingTolerance, profileRadiusNotAboveRadialDistance);
        diameter = 2 * (radius + centerRadius);
    }

    void PlaceAxially(const kxBarrelAdvancedMill::AxialPositionDefinition& given, double radius)
    {
        if (given.GetType() == BarrelAxialPositionType::ReferenceDiameter)
        {
            referenceDiameter = given.GetValue();
            centerHeight = RequireLeg(radius, referenceDiameter / 2 - centerRadius, profileRadiusMissesReferenceRadius);
            return;
        }
        centerHeight = given.GetValue();
        referenceDiameter = 2 * (RequireLeg(radius, centerHeight, profileRadiusNotAboveAxialDistance) + centerRadius);
    }

    void EndFlutes(const kxBarrelAdvancedMill::FluteHeightDefinition& given, double radius)
    {
        if (given.GetType() == BarrelFluteHeightType::FluteLength)
        {
            fluteLength = given.GetValue();
            upperDiameter =
                2 * (RequireLeg(radius, fluteLength - centerHeight, profileRadiusMissesFluteEnd) + centerRadius);
            return;
        }
        upperDiameter = given.GetValue();
        fluteLength =
            RequireLeg(radius, upperDiameter / 2 - centerRadius, profileRadiusMissesUpperRadius) + centerHeight;
    }

    /// Of the largest circle between the tip plane and the arc.
    double GetFullCornerRadius(double radius) const
    {
        if (centerRadius > roundingTolerance)
            return (radius + centerHeight) / 2;
        return (centerHeight * centerHeight + centerRadius * centerRadius - radius * radius) /
               (2 * (centerHeight - radius));
    }
};

} // namespace

template <class Way>
kxBarrelDefinition<Way>::kxBarrelDefinition(Units units) : kxMeasurable(units)
{
    Reset();
}

template <class Way>
kxBarrelDefinition<Way>::kxBarrelDefinition(Type type, double value, Units units) : kxMeasurable(units)
{
    SetType(type);
    SetValue(value);
}

template <class Way>
bool kxBarrelDefinition<Way>::operator==(const kxBarrelDefinition& other) const
{
    return m_type == other.m_type && std::abs(m_value - other.m_value) <= roundingTolerance;
}

template <class Way>
void kxBarrelDefinition<Way>::SetType(Type type)
{
    Require(type <= Type{1}, GetRules(type).unknownType);
    m_type = type;
}

template <class Way>
void kxBarrelDefinition<Way>::SetValue(double value)
{
    if (const auto code = GetRules(m_type).notPositive)
        Require(value > roundingTolerance, *code);
    m_value = value;
}

template <class Way>
void kxBarrelDefinition<Way>::Reset()
{
    m_type = Type{};
    m_value = GetRules(m_type).defaultValue * measures::GetScaleFactor(Units::METRIC, GetUnits());
}

template class kxBarrelDefinition<BarrelFluteHeightType>;
template class kxBarrelDefinition<BarrelAxialPositionType>;
template class kxBarrelDefinition<BarrelRadialPositionType>;

kxBarrelAdvancedMill::kxBarrelAdvancedMill()
    : kxBarrelAdvancedMill(FluteHeightDefinition(), AxialPositionDefinition(), RadialPositionDefinition(),
                           CornerRadiusType::Given, 0.1, 30, 12, CreateStandardHolder(), MakeLongArbor(), Units::METRIC)
{
}

kxBarrelAdvancedMill::kxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight,
                                           const AxialPositionDefinition& axialPosition,
                                           const RadialPositionDefinition& radialPosition,
                                           CornerRadiusType cornerRadiusType, double cornerRadius,
                                           double shoulderLength, double profileRadius, const Holder& holder,
                                           const Arbor& arbor, const Shoulder& shoulder, Units units)
    : kxBarrelAdvancedMill({0, holder, shoulderLength, 0, arbor, shoulder, units},
                           {fluteHeight, axialPosition, radialPosition, cornerRadiusType, cornerRadius, profileRadius})
{
}

kxBarrelAdvancedMill::kxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight,
                                           const AxialPositionDefinition& axialPosition,
                                           const RadialPositionDefinition& radialPosition,
                                           CornerRadiusType cornerRadiusType, double cornerRadius,
                                           double shoulderLength, double profileRadius, const Holder& holder,
                                           const Arbor& arbor, Units units)
    : kxBarrelAdvancedMill({0, holder, shoulderLength, 0, arbor, {}, units},
                           {fluteHeight, axialPosition, radialPosition, cornerRadiusType, cornerRadius, profileRadius})
{
}

void kxBarrelAdvancedMillParameters::SetDefinitionUnits(Units units, bool keepValues)
{
    fluteHeight.SetUnits(units, keepValues);
    axialPosition.SetUnits(units, keepValues);
    radialPosition.SetUnits(units, keepValues);
}

void kxBarrelAdvancedMillParameters::Complete(Dimensions& dimensions) const
{
    kxBarrelAdvancedMillParameters converted = *this;
    converted.SetDefinitionUnits(dimensions.units, false);
    const AdvancedProfile profile(converted);
    dimensions.diameter = profile.diameter;
    // A shoulder may begin where the flutes end, so these are never any longer.
    if (!(dimensions.fluteLength <= profile.fluteLength &&
          dimensions.fluteLength >= profile.fluteLength - field::followed))
        dimensions.fluteLength = profile.fluteLength;
    DeriveShoulder(dimensions, profile.upperDiameter, dimensions.fluteLength);
}

void kxBarrelAdvancedMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    SetDefinitionUnits(tool.GetUnits(), false);
    const AdvancedProfile profile(*this);
    referenceDiameter = profile.referenceDiameter;
    upperDiameter = profile.upperDiameter;
    centerHeight = profile.centerHeight;
    centerRadius = profile.centerRadius;
    const double fullRadius = profile.GetFullCornerRadius(profileRadius);
    cornerRadiusType = NormalizeCornerRadiusType(cornerRadiusType, cornerRadius);
    cornerRadius = ResolveCornerRadius(cornerRadiusType, cornerRadius, fullRadius);

    Require(upperDiameter <= profile.diameter + roundingTolerance, maximumDiameterNotMaximal);
    Require(cornerRadius <= fullRadius + roundingTolerance, barrelCornerRadiusNotBelowFull);
    Require(referenceDiameter < profile.diameter - roundingTolerance, maximumNotAboveReferenceDiameter);
    const kxTPoint2d<double> filletEnd =
        GetBarrelAdvancedMillFilletParameters(profileRadius, cornerRadius, centerHeight, centerRadius).arcTangentPoint;
    Require(filletEnd.x <= profile.diameter / 2 + dimensionTolerance &&
                filletEnd.y <= profile.fluteLength + dimensionTolerance,
            filletDoesNotFitBarrel);
    Require(upperDiameter >= -dimensionTolerance, invalidUpperDiameter);
    RequireDiameter(tool);
    Require(referenceDiameter > roundingTolerance, negativeReferenceDiameter);
}

// Lens mill

kxBarrelLensMill::kxBarrelLensMill()
    : kxBarrelLensMill(10, CreateStandardHolder(), 40, 20, MakeArbor(), 1, 10, Units::METRIC)
{
}

void kxBarrelLensMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireCornerRadius(cornerRadius);
    Require(tool.GetDiameter() / 2 - cornerRadius > roundingTolerance, lensCornerRadiusTooLarge);
    Require(tool.GetDiameter() / 2 - roundingTolerance <= profileRadius, lensRadiusTooSmall);
    RequireDiameter(tool);
}

// Tangent barrel mill

namespace
{

double GetCenterHeight(const kxBarrelTangentMillParameters& barrel, double diameter)
{
    const double beyondAxis = barrel.profileRadius - diameter / 2;
    Require(beyondAxis > roundingTolerance, barrelRadiiDoNotFitDiameter);
    return RequireLeg(barrel.profileRadius - barrel.cornerRadius, beyondAxis, tipRadiusTooLarge) + barrel.cornerRadius;
}

} // namespace

kxBarrelTangentMill::kxBarrelTangentMill()
    : kxBarrelTangentMill(20, 12, 0.1, CreateStandardHolder(), 30, 0, MakeLongArbor(), Units::METRIC)
{
}

kxBarrelTangentMill::kxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius,
                                         const Holder& holder, double shoulderLength, double fluteLength,
                                         const Arbor& arbor, const Shoulder& shoulder, Units units)
    : kxBarrelTangentMill({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units},
                          {profileRadius, cornerRadius})
{
}

kxBarrelTangentMill::kxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius,
                                         const Holder& holder, double shoulderLength, double fluteLength,
                                         const Arbor& arbor, Units units)
    : kxBarrelTangentMill({diameter, holder, shoulderLength, fluteLength, arbor, {}, units},
                          {profileRadius, cornerRadius})
{
}

void kxBarrelTangentMillParameters::Complete(Dimensions& dimensions) const
{
    RaiseFlutes(dimensions, GetCenterHeight(*this, dimensions.diameter));
}

void kxBarrelTangentMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    const double diameter = tool.GetDiameter();
    centerRadius = diameter / 2 - profileRadius;
    centerHeight = GetCenterHeight(*this, diameter);
    // The arc meets the tip plane by sqrt(R² - height²) beyond its centre. In this form nothing cancels out where the
    // barrel is nearly a ball.
    const double widening = (profileRadius + centerHeight) / (profileRadius + centerHeight - 2 * cornerRadius);
    referenceDiameter = 2 * centerRadius * (1 - std::sqrt(widening));

    Require(2 * cornerRadius <= diameter + roundingTolerance, tipRadiusTooLarge);
    Require(referenceDiameter < diameter - roundingTolerance, maximumNotAboveReferenceDiameter);
    const kxBarrelFillet fillet =
        GetBarrelAdvancedMillFilletParameters(profileRadius, cornerRadius, centerHeight, centerRadius);
    Require(std::abs(fillet.filletCenter.x) <= dimensionTolerance, tipCircleOffAxis);
    Require(cornerRadius > dimensionTolerance, tipRadiusNotPositive);
    Require(referenceDiameter > roundingTolerance, negativeReferenceDiameter);
}

// Taper barrel mill

namespace
{

kxBarrelTaperProfile GetProfile(const kxBarrelTaperMillParameters& barrel, double diameter)
{
    Require(diameter > dimensionTolerance, upperDiameterNotPositive);
    RequireTaperAngle(barrel.taperAngle);
    Require(barrel.cornerRadius > dimensionTolerance, tipRadiusNotPositive);
    Require(barrel.profileRadius > dimensionTolerance, invalidProfileRadius);
    Require(barrel.upperCornerRadius > dimensionTolerance, upperCornerRadiusNotPositive);
    Require(2 * barrel.cornerRadius < diameter - roundingTolerance, tipRadiusTooLarge);
    Require(diameter < 2 * barrel.profileRadius - roundingTolerance, barrelRadiiDoNotFitDiameter);
    Require(2 * barrel.upperCornerRadius <= diameter + roundingTolerance, barrelRadiiDoNotFitDiameter);
    return GetBarrelTaperMillProfileParameters(diameter, barrel.taperAngle, barrel.cornerRadius, barrel.profileRadius,
                                               barrel.upperCornerRadius);
}

} // namespace

kxBarrelTaperMill::kxBarrelTaperMill()
    : kxBarrelTaperMill(16, 20, 4, 500, 8, CreateStandardHolder(), 30, 0, MakeLongArbor(), Units::METRIC)
{
}

kxBarrelTaperMill::kxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius, double profileRadius,
                                     double upperCornerRadius, const Holder& holder, double shoulderLength,
                                     double fluteLength, const Arbor& arbor, const Shoulder& shoulder, Units units)
    : kxBarrelTaperMill({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units},
                        {taperAngle, cornerRadius, profileRadius, upperCornerRadius})
{
}

kxBarrelTaperMill::kxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius, double profileRadius,
                                     double upperCornerRadius, const Holder& holder, double shoulderLength,
                                     double fluteLength, const Arbor& arbor, Units units)
    : kxBarrelTaperMill({diameter, holder, shoulderLength, fluteLength, arbor, {}, units},
                        {taperAngle, cornerRadius, profileRadius, upperCornerRadius})
{
}

void kxBarrelTaperMillParameters::Complete(Dimensions& dimensions) const
{
    RaiseFlutes(dimensions, GetProfile(*this, dimensions.diameter).upperCenter.y);
}

void kxBarrelTaperMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    const double diameter = tool.GetDiameter();
    const kxBarrelTaperProfile profile = GetProfile(*this, diameter);
    Require(2 * profile.tipPlanePoint.x < diameter - roundingTolerance, maximumNotAboveReferenceDiameter);
    Require(diameter / 2 - roundingTolerance <= profileRadius + profile.arcCenter.x, maximumDiameterNotMaximal);
}

// Convex tip mill

kxConvexTipMill::kxConvexTipMill()
    : kxConvexTipMill(10, CreateStandardHolder(), 40, 20, MakeArbor(), 1, 10, 0, Units::METRIC)
{
}

void kxConvexTipMillParameters::Check(const kxTypedRevolvedTool& tool)
{
    const double radius = tool.GetDiameter() / 2;
    RequireCornerRadius(cornerRadius);
    Require(flatnessRadius >= -dimensionTolerance, negativeFlatnessRadius);
    Require(flatnessRadius + roundingTolerance < radius - cornerRadius, flatnessRadiusTooLarge);
    Require(radius - flatnessRadius - roundingTolerance <= convexTipRadius, convexTipRadiusTooSmall);
    RequireDiameter(tool);
}

} // namespace cadcam
