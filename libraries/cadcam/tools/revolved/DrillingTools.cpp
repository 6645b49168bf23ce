/*
 * Gives the hole-making tools their default sizes and the geometric rules their parameters must
 * meet. The default and shortened constructors delegate to fuller ones, filling in what the caller
 * left out. A Check reads the common dimensions from the tool it is handed and tests its own
 * parameters against them; it may also adjust those parameters, so the values kept can differ from
 * those given. Within a Check the order matters: the tip angle is tested before the cone height,
 * which divides by its tangent. The reamer's chamfer limits stand apart, in its setter.
 */
#include "cadcam/tools/revolved/DrillingTools.h"

#include "cadcam/tools/revolved/RevolvedToolRules.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

using namespace rules;

namespace
{

// Both ends of the range are allowed, and NaN fails the comparisons. The code parameter lets a
// second cone, such as the centre drill's shoulder, report its own error.
void RequireConeAngle(double angle, std::uint32_t code = invalidTipAngle)
{
    Require(angle >= 1 && angle <= 180, code);
}

/// The tip's cone must reach the full diameter below the top of the shoulder.
void RequireTipWithin(const kxTypedRevolvedTool& tool, double tipAngle)
{
    // Half the diameter over the tangent of the half angle is the cone's height. For diameter 1
    // and tip angle 45 that is 0.5 / 0.414 = 1.207, which fits a shoulder length of 1.5 though it
    // exceeds a flute length of 1.
    Require(tool.GetDiameter() / 2 / Tan(tipAngle / 2) <= tool.GetShoulderLength() + dimensionTolerance,
            tipMissesShoulder);
}

} // namespace

kxCntrBore::kxCntrBore() : kxCntrBore(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), Units::METRIC) {}

// Boring bar

kxBoreBar::kxBoreBar()
    : kxBoreBar(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, 0.1, CornerRadiusType::None, Units::METRIC)
{
}

// Finds the radius left at the top of the flutes, where the inward taper makes the bar thinnest,
// and requires it to stay clear of the axis.
void kxBoreBarParameters::Check(const kxTypedRevolvedTool& tool)
{
    ResolveCorner(*this);
    RequireTaperAngle(taperAngle);
    RequireDiameter(tool);

    const double radius = tool.GetDiameter() / 2 - roundingTolerance;
    const double corner = cornerRadius > roundingTolerance ? cornerRadius - roundingTolerance : 0;
    const double flutes = tool.GetFluteLength();
    // The corner arc meets the flank at (1 + sin) corner radii above the tip; the flank is what
    // remains. With diameter 10, corner 1, taper 10 and flutes 20, it is about 18.83 high and
    // leaves a top radius near 1.67; flutes of 40 would cross the axis. Without a corner the flank
    // formula serves even the shortest flutes, as the root would be of a negative number.
    const double flankHeight = flutes - ((1 + Sin(taperAngle)) * corner + roundingTolerance);
    // Low flutes end within the corner.
    const double topRadius = flankHeight > 0 || corner == 0
                                 ? radius - (1 - Cos(taperAngle)) * corner - flankHeight * Tan(taperAngle)
                                 : radius - corner + std::sqrt(flutes * (2 * corner - flutes));
    Require(topRadius > roundingTolerance, profileIntersectsAxis);
}

// Countersink

kxCSink::kxCSink()
    : kxCSink(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, CornerRadiusType::None, 45, Units::METRIC)
{
}

void kxCSinkParameters::Check(const kxTypedRevolvedTool& tool)
{
    ResolveCorner(*this);
    RequireConeAngle(tipAngle);
    RequireCornerWithin(cornerRadius, tool.GetDiameter());
    RequireTipWithin(tool, tipAngle);
    RequireDiameter(tool);
}

// Centre drill

kxCtrDrill::kxCtrDrill() : kxCtrDrill(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 45, 1, Units::METRIC) {}

// Only the pilot length is missing here; it is derived from the full diameter, not the pilot's, so
// diameter 9 gives 4.5.
kxCtrDrill::kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                       const Arbor& arbor, double tipAngle, double shoulderAngle, double pilotDiameter,
                       const Shoulder& shoulder, Units units)
    : kxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle, pilotDiameter,
                 Parameters::GetDefaultPilotLength(diameter), shoulder, units)
{
}

kxCtrDrill::kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                       const Arbor& arbor, double tipAngle, double shoulderAngle, double pilotDiameter, Units units)
    : kxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle, pilotDiameter,
                 Parameters::GetDefaultPilotLength(diameter), units)
{
}

kxCtrDrill::kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                       const Arbor& arbor, double tipAngle, double shoulderAngle, const Shoulder& shoulder, Units units)
    : kxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle,
                 Parameters::GetDefaultPilotDiameter(diameter), shoulder, units)
{
}

// Supplies the pilot diameter, then passes through the overload that adds the length: diameter 9
// gives a pilot 6 wide and 4.5 long.
kxCtrDrill::kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength,
                       const Arbor& arbor, double tipAngle, double shoulderAngle, Units units)
    : kxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle,
                 Parameters::GetDefaultPilotDiameter(diameter), units)
{
}

void kxCtrDrillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireConeAngle(tipAngle);
    RequireTipWithin(tool, tipAngle);
    RequireConeAngle(shoulderAngle, invalidShoulderAngle);
    RequireDiameter(tool);
    Require(pilotDiameter >= -roundingTolerance && pilotDiameter <= tool.GetDiameter() + roundingTolerance,
            invalidPilotDiameter);
    // Nothing of the drill lies below its tip.
    pilotLength = std::max(pilotLength, 0.0);
}

// Drills

kxDrill::kxDrill() : kxDrill(8, CreateStandardHolder(), 80, 50, MakeArbor(), 118, Units::METRIC) {}

void kxDrillParameters::Check(const kxTypedRevolvedTool& tool)
{
    // Unlike the other cones, a drill may be sharper than 1 degree, but not 0, which would make
    // the cone height below divide by zero.
    Require(tipAngle > roundingTolerance && tipAngle <= 180, tipAngleOutsideHalfTurn);
    RequireTipWithin(tool, tipAngle);
    RequireDiameter(tool);
}

kxSpotDrill::kxSpotDrill() : kxSpotDrill(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 45, Units::METRIC) {}

void kxSpotDrillParameters::Check(const kxTypedRevolvedTool& tool)
{
    RequireConeAngle(tipAngle);
    RequireTipWithin(tool, tipAngle);
    RequireDiameter(tool);
}

// Reamer

kxReamer::kxReamer() : kxReamer(0.2, MakeEmptyHolder(), 1.6, 1, MakeSmallArbor(0.4), Units::METRIC, 0) {}

kxReamer::kxReamer(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
                   const Shoulder& shoulder, Units units, double chamferDistance)
    : kxReamer({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units}, {chamferDistance})
{
}

kxReamer::kxReamer(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
                   Units units, double chamferDistance)
    : kxReamer({diameter, holder, shoulderLength, fluteLength, arbor, {}, units}, {chamferDistance})
{
}

void kxReamer::SetChamferDistance(double distance)
{
    // Validation throws before the assignment, so a refused distance leaves the old one in place.
    ValidateChamferDistance(distance);
    m_parameters.chamferDistance = distance;
}

void kxReamer::ValidateChamferDistance(double distance) const
{
    // The distance is scaled by the radius before it is compared with the flutes: at diameter 10
    // and flute length 3, 0.6 passes and 0.7 throws. The negated condition also refuses NaN.
    if (!(distance >= 0 && distance <= 1 && GetDiameter() / 2 * distance <= GetFluteLength()))
        throw misc::kxException(0, L"Invalid chamfer distance");
}

// Taps

kxTapLH::kxTapLH()
    : kxTapLH(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, CornerRadiusType::None, 45, 0, Units::METRIC)
{
}

kxTapRH::kxTapRH()
    : kxTapRH(1, MakeEmptyHolder(), 1.5, 1, MakeSmallArbor(), 0, CornerRadiusType::None, 45, 0, Units::METRIC)
{
}

template <std::uint32_t code>
void kxTapParameters<code>::Check(const kxTypedRevolvedTool& tool)
{
    ResolveCorner(*this);
    RequireConeAngle(tipAngle);
    RequireTipWithin(tool, tipAngle);
    RequireDiameter(tool);
}

// The template's Check is defined in this source file, so each error code in use needs an
// instantiation here; a tap with another code would not link.
template struct kxTapParameters<cannotConstructTapLH>;
template struct kxTapParameters<cannotConstructTapRH>;

} // namespace cadcam
