/*
 * Builds and checks saws in layers: the common base takes care of the holder and the blade
 * thickness, and the chain saw adds the checks of its outline. The base runs first, so its errors
 * come before those of the outline. Only the base wraps its errors in cannotConstructSawingTool;
 * the chain saw's own codes are thrown as they are.
 */
#include "cadcam/tools/special/SawingTools.h"

#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/tools/ToolChecks.h"

namespace cadcam
{

using enum kxcadcamException::Code;
using measures::Units;

kxSawingTool::kxSawingTool(const Holder& holder, double bladeThickness, Units units)
    : kxMountedTool(holder, Arbor(holder.GetUnits()), units), m_bladeThickness(bladeThickness)
{
    // Covers only these two checks: the base and the empty arbor are already constructed, so
    // whatever they throw isn't wrapped.
    CheckUnder(cannotConstructSawingTool,
               [&]
               {
                   ValidateHolderProfile(holder);
                   Require(bladeThickness > roundingTolerance, invalidBladeThickness);
               });
}

bool kxSawingTool::operator==(const kxSawingTool& other) const
{
    // The tolerance is absolute: 5 and 5 + 1e-13 count as equal.
    return kxMountedTool::operator==(other) && std::abs(m_bladeThickness - other.m_bladeThickness) <= roundingTolerance;
}

void kxSawingTool::ValidateHolder(const Holder& holder) const
{
    ValidateHolderProfile(holder);
}

void kxSawingTool::Scale(Units units, const double& factor)
{
    kxMountedTool::Scale(units, factor);
    // The blade thickness belongs to this class, so it must be scaled here: 0.2 inch becomes 5.08
    // mm.
    m_bladeThickness *= factor;
}

kxGenericSawingTool::kxGenericSawingTool() : kxGenericSawingTool(Holder(Units::METRIC), 5, Units::METRIC) {}

kxGenericSawingTool::kxGenericSawingTool(const Holder& holder, double bladeThickness, Units units)
    : kxToolKind({}, holder, bladeThickness, units)
{
}

kxTool::Box& kxGenericSawingTool::GetBoundingBox(Box&, std::int32_t) const
{
    // Thrown at once, so the caller's box stays unchanged.
    throw kxcadcamException(notImplemented);
}

kxChainSawTool::kxChainSawTool() : kxChainSawTool(CreateStandardHolder(), 20, 0, 1, 100, 5, 500, 300, 80, Units::METRIC)
{
}

// The thickness stands between width and length in the arguments but goes to the base. The braces
// fill the parameters by position, so a new order of the struct's members must be repeated here,
// or doubles change places without an error.
kxChainSawTool::kxChainSawTool(const Holder& holder, double cornerRadius, std::int32_t cornerRadiusMode,
                               std::int32_t lengthCheckFlag, double bladeWidth, double bladeThickness,
                               double bladeLength, double straightBladeLength, double bladeUpperWidth, Units units)
    : kxChainSawTool(holder,
                     {cornerRadius, cornerRadiusMode, lengthCheckFlag, bladeWidth, bladeLength, straightBladeLength,
                      bladeUpperWidth},
                     bladeThickness, units)
{
}

kxChainSawTool::kxChainSawTool(const Holder& holder, const Parameters& blade, double bladeThickness, Units units)
    : kxToolKind(blade, holder, bladeThickness, units)
{
    // A corner radius of 0 is refused too, under the same code as a negative one.
    Require(blade.cornerRadius > roundingTolerance, negativeCornerRadius);
    Require(blade.bladeWidth > roundingTolerance, invalidBladeWidth);
    Require(blade.bladeLength > roundingTolerance, invalidBladeLength);
    Require(blade.straightBladeLength > roundingTolerance, invalidStraightBladeLength);
    // With flag 0, a straight length of 600 on a blade of 500 throws; with another flag it passes.
    Require(blade.lengthCheckFlag != 0 || blade.straightBladeLength - roundingTolerance <= blade.bladeLength,
            bladeShorterThanStraightLength);
    Require(blade.bladeUpperWidth > roundingTolerance, invalidBladeUpperWidth);
}

kxTool::Box& kxChainSawTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    const double x = GetBladeWidth() / 2;
    const double y = GetBladeThickness() / 2;
    Box stack;
    box = Box();
    // Centered on the axis in X and Y and standing on Z = 0: the default blade reaches from (-50,
    // -2.5, 0) to (50, 2.5, 500).
    StackPartBox(stack, box, partMask, Box({-x, -y, 0}, {x, y, GetBladeLength()}), CUTTING_PART);
    return StackArborAndHolder(stack, box, partMask);
}

} // namespace cadcam
