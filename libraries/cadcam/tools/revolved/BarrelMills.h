#pragma once

#include "cadcam/tools/revolved/BarrelMillProfiles.h"
#include "cadcam/tools/revolved/kxTypedRevolvedKind.h"

/// The cutters whose edge is an arc of a large radius, the profile radius. Their diameter is their largest. In every
/// constructor the SHOULDER length comes before the FLUTE length. The default constructors build valid metric tools.

namespace cadcam
{

struct kxBarrelMillParameters
{
    double upperDiameter;
    double cornerRadius;
    double profileRadius;

    using Own = kxBarrelMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::upperDiameter), field::Length(&Own::cornerRadius),
                                       field::Length(&Own::profileRadius)};
    static constexpr auto failure = kxcadcamException::cannotConstructBarrelMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A flat tip, a corner, and an arc that bulges to the diameter and returns to the upper diameter at the flutes' top.
class kxBarrelMill : public kxTypedRevolvedKind<kxBarrelMill, kxBarrelMillParameters>
{
public:
    static constexpr ToolType type = ToolType::BarrelMill;
    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxBarrelMill();
    kxBarrelMill(double upperDiameter, double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                 const Arbor& arbor, double cornerRadius, double profileRadius, const Shoulder& shoulder,
                 measures::Units units);
    kxBarrelMill(double upperDiameter, double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                 const Arbor& arbor, double cornerRadius, double profileRadius, measures::Units units);

    double GetUpperDiameter() const { return m_parameters.upperDiameter; }
    double GetProfileRadius() const { return m_parameters.profileRadius; }
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    bool HasCornerRadius() const { return GetCornerRadius() > dimensionTolerance; }
    /// The height at which the barrel is widest.
    double GetProfileCenterAxialPosition() const;
    bool HasShoulderExtension() const override { return IsShoulderOtherThan(GetUpperDiameter()); }
};

enum class BarrelFluteHeightType : std::uint32_t
{
    UpperDiameter = 0,
    FluteLength = 1
};

enum class BarrelAxialPositionType : std::uint32_t
{
    AxialDistance = 0,    ///< of the arc's centre from the tip
    ReferenceDiameter = 1 ///< at which the arc meets the tip plane
};

enum class BarrelRadialPositionType : std::uint32_t
{
    RadialDistance = 0, ///< of the arc's centre; negative beyond the axis
    MaximumDiameter = 1
};

/// One dimension of an advanced barrel that can be given in two ways. It starts as that of the default barrel.
/// A tool keeps it converted to its own units.
template <class Way>
class kxBarrelDefinition : public measures::kxMeasurable
{
public:
    using Type = Way;

    explicit kxBarrelDefinition(measures::Units units = measures::Units::METRIC);
    kxBarrelDefinition(Type type, double value, measures::Units units);

    /// Types and values, not the units.
    bool operator==(const kxBarrelDefinition& other) const;

    Type GetType() const { return m_type; }
    double GetValue() const { return m_value; }
    void SetType(Type type);
    /// Only a radial position may be 0 or less.
    void SetValue(double value);
    void Reset();
    void Resize(double factor) { m_value *= factor; }

private:
    void Scale(measures::Units, const double& factor) override { Resize(factor); }

    Type m_type{};
    double m_value = 0;
};

extern template class kxBarrelDefinition<BarrelFluteHeightType>;
extern template class kxBarrelDefinition<BarrelAxialPositionType>;
extern template class kxBarrelDefinition<BarrelRadialPositionType>;

struct kxBarrelAdvancedMillParameters
{
    kxBarrelDefinition<BarrelFluteHeightType> fluteHeight;
    kxBarrelDefinition<BarrelAxialPositionType> axialPosition;
    kxBarrelDefinition<BarrelRadialPositionType> radialPosition;
    CornerRadiusType cornerRadiusType;
    double cornerRadius;
    double profileRadius;
    // These follow from the above, as do the tool's diameter and flute length.
    double referenceDiameter = 0;
    double upperDiameter = 0;
    double centerHeight = 0;
    double centerRadius = 0;

    using Own = kxBarrelAdvancedMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::profileRadius, field::nearly),
                                       field::Length(&Own::cornerRadius, field::followed),
                                       field::Length(&Own::referenceDiameter, field::followed),
                                       field::Length(&Own::upperDiameter, field::followed),
                                       field::Plain(&Own::cornerRadiusType),
                                       field::Length(&Own::centerHeight, field::followed),
                                       field::Length(&Own::centerRadius, field::followed),
                                       field::Part(&Own::fluteHeight),
                                       field::Part(&Own::axialPosition),
                                       field::Part(&Own::radialPosition)};
    static constexpr auto failure = kxcadcamException::cannotConstructBarrelMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
    void SetDefinitionUnits(measures::Units units, bool keepValues);
};

/// The same barrel, given by where the centre of its arc lies and where its flutes end.
class kxBarrelAdvancedMill : public kxTypedRevolvedKind<kxBarrelAdvancedMill, kxBarrelAdvancedMillParameters>
{
public:
    static constexpr ToolType type = ToolType::BarrelAdvancedMill;
    using FluteHeightDefinition = kxBarrelDefinition<BarrelFluteHeightType>;
    using AxialPositionDefinition = kxBarrelDefinition<BarrelAxialPositionType>;
    using RadialPositionDefinition = kxBarrelDefinition<BarrelRadialPositionType>;

    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxBarrelAdvancedMill();
    kxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight, const AxialPositionDefinition& axialPosition,
                         const RadialPositionDefinition& radialPosition, CornerRadiusType cornerRadiusType,
                         double cornerRadius, double shoulderLength, double profileRadius, const Holder& holder,
                         const Arbor& arbor, const Shoulder& shoulder, measures::Units units);
    kxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight, const AxialPositionDefinition& axialPosition,
                         const RadialPositionDefinition& radialPosition, CornerRadiusType cornerRadiusType,
                         double cornerRadius, double shoulderLength, double profileRadius, const Holder& holder,
                         const Arbor& arbor, measures::Units units);

    double GetProfileRadius() const { return m_parameters.profileRadius; }
    /// As the type resolves it.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetReferenceDiameter() const { return m_parameters.referenceDiameter; }
    double GetUpperDiameter() const { return m_parameters.upperDiameter; }
    double GetProfileCenterAxialPosition() const { return m_parameters.centerHeight; }
    double GetProfileCenterRadialPosition() const { return m_parameters.centerRadius; }
    const FluteHeightDefinition& GetFluteHeightDefinition() const { return m_parameters.fluteHeight; }
    const AxialPositionDefinition& GetAxialPositionDefinition() const { return m_parameters.axialPosition; }
    const RadialPositionDefinition& GetRadialPositionDefinition() const { return m_parameters.radialPosition; }
    bool HasShoulderExtension() const override { return IsShoulderOtherThan(GetUpperDiameter()); }
};

struct kxBarrelLensMillParameters
{
    double cornerRadius;
    double profileRadius;

    using Own = kxBarrelLensMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::profileRadius, field::nearly),
                                       field::Length(&Own::cornerRadius, field::nearly)};
    static constexpr auto failure = kxcadcamException::cannotConstructBarrelLensMill;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A cylinder whose bottom is a lens. Built from (diameter, holder, shoulder length, flute length, arbor, corner
/// radius, profile radius, [shoulder,] units).
class kxBarrelLensMill : public kxMillKind<kxBarrelLensMill, kxBarrelLensMillParameters, double, double>
{
public:
    static constexpr ToolType type = ToolType::BarrelLensMill;
    using kxMillKind::kxMillKind;
    kxBarrelLensMill();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    bool HasCornerRadius() const { return GetCornerRadius() > dimensionTolerance; }
    double GetProfileRadius() const { return m_parameters.profileRadius; }
};

struct kxBarrelTangentMillParameters
{
    double profileRadius;
    double cornerRadius;
    double referenceDiameter = 0;
    double centerHeight = 0;
    double centerRadius = 0;

    using Own = kxBarrelTangentMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::profileRadius), field::Length(&Own::cornerRadius),
                                       field::Length(&Own::referenceDiameter).Derived(),
                                       field::Length(&Own::centerHeight).Derived(),
                                       field::Length(&Own::centerRadius).Derived()};
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A ball of the corner radius at the tip, then an arc that runs tangentially into the shank. Shorter flutes are
/// lengthened to the end of the arc.
class kxBarrelTangentMill : public kxTypedRevolvedKind<kxBarrelTangentMill, kxBarrelTangentMillParameters>
{
public:
    static constexpr ToolType type = ToolType::BarrelTangentMill;
    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxBarrelTangentMill();
    kxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius, const Holder& holder,
                        double shoulderLength, double fluteLength, const Arbor& arbor, const Shoulder& shoulder,
                        measures::Units units);
    kxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius, const Holder& holder,
                        double shoulderLength, double fluteLength, const Arbor& arbor, measures::Units units);

    double GetProfileRadius() const { return m_parameters.profileRadius; }
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    double GetReferenceDiameter() const { return m_parameters.referenceDiameter; }
    double GetProfileCenterAxialPosition() const { return m_parameters.centerHeight; }
    double GetProfileCenterRadialPosition() const { return m_parameters.centerRadius; }
};

struct kxBarrelTaperMillParameters
{
    double taperAngle;
    double cornerRadius;
    double profileRadius;
    double upperCornerRadius;

    using Own = kxBarrelTaperMillParameters;
    static constexpr std::tuple fields{field::Plain(&Own::taperAngle), field::Length(&Own::cornerRadius),
                                       field::Length(&Own::profileRadius), field::Length(&Own::upperCornerRadius)};
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A ball of the corner radius at the tip, an arc tilted by the taper angle, and a fillet into the shank. Shorter
/// flutes are lengthened to the end of that fillet.
class kxBarrelTaperMill : public kxTypedRevolvedKind<kxBarrelTaperMill, kxBarrelTaperMillParameters>
{
public:
    static constexpr ToolType type = ToolType::BarrelTaperMill;
    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxBarrelTaperMill();
    kxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius, double profileRadius,
                      double upperCornerRadius, const Holder& holder, double shoulderLength, double fluteLength,
                      const Arbor& arbor, const Shoulder& shoulder, measures::Units units);
    kxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius, double profileRadius,
                      double upperCornerRadius, const Holder& holder, double shoulderLength, double fluteLength,
                      const Arbor& arbor, measures::Units units);

    double GetTaperAngle() const { return m_parameters.taperAngle; }
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    double GetProfileRadius() const { return m_parameters.profileRadius; }
    double GetUpperCornerRadius() const { return m_parameters.upperCornerRadius; }
};

struct kxConvexTipMillParameters
{
    double cornerRadius;
    double convexTipRadius;
    double flatnessRadius;

    using Own = kxConvexTipMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius, field::nearly),
                                       field::Length(&Own::convexTipRadius, field::nearly),
                                       field::Length(&Own::flatnessRadius, field::nearly)};
    static constexpr auto failure = kxcadcamException::cannotConstructConvexTipMill;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A cylinder whose bottom is flat out to the flatness radius and then curves up. Built from (diameter, holder,
/// shoulder length, flute length, arbor, corner radius, convex tip radius, flatness radius, [shoulder,] units).
class kxConvexTipMill : public kxMillKind<kxConvexTipMill, kxConvexTipMillParameters, double, double, double>
{
public:
    static constexpr ToolType type = ToolType::ConvexTipMill;
    using kxMillKind::kxMillKind;
    kxConvexTipMill();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    bool HasCornerRadius() const { return GetCornerRadius() > dimensionTolerance; }
    double GetConvexTipRadius() const { return m_parameters.convexTipRadius; }
    double GetFlatnessRadius() const { return m_parameters.flatnessRadius; }
};

} // namespace cadcam
