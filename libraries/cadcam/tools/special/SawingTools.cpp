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
    CheckUnder(cannotConstructSawingTool,
               [&]
               {
                   ValidateHolderProfile(holder);
                   Require(bladeThickness > roundingTolerance, invalidBladeThickness);
               });
}

bool kxSawingTool::operator==(const kxSawingTool& other) const
{
    return kxMountedTool::operator==(other) && std::abs(m_bladeThickness - other.m_bladeThickness) <= roundingTolerance;
}

void kxSawingTool::ValidateHolder(const Holder& holder) const
{
    ValidateHolderProfile(holder);
}

void kxSawingTool::Scale(Units units, const double& factor)
{
    kxMountedTool::Scale(units, factor);
    m_bladeThickness *= factor;
}

kxGenericSawingTool::kxGenericSawingTool() : kxGenericSawingTool(Holder(Units::METRIC), 5, Units::METRIC) {}

kxGenericSawingTool::kxGenericSawingTool(const Holder& holder, double bladeThickness, Units units)
    : kxToolKind({}, holder, bladeThickness, units)
{
}

kxTool::Box& kxGenericSawingTool::GetBoundingBox(Box&, std::int32_t) const
{
    throw kxcadcamException(notImplemented);
}

kxChainSawTool::kxChainSawTool() : kxChainSawTool(CreateStandardHolder(), 20, 0, 1, 100, 5, 500, 300, 80, Units::METRIC)
{
}

kxChainSawTool::kxChainSawTool(const Holder& holder, double cornerRadius, std::int32_t cornerRadiusMode,
                               std::int32_t lengthCheckFlag, double bladeWidth, double bladeThickness,
                               double bladeLength, double straightBladeLength, double bladeUpperWidth, Units units)
    : kxToolKind({cornerRadius, cornerRadiusMode, lengthCheckFlag, bladeWidth, bladeLength, straightBladeLength,
                  bladeUpperWidth},
                 holder, bladeThickness, units)
{
    Require(cornerRadius > roundingTolerance, negativeCornerRadius);
    Require(bladeWidth > roundingTolerance, invalidBladeWidth);
    Require(bladeLength > roundingTolerance, invalidBladeLength);
    Require(straightBladeLength > roundingTolerance, invalidStraightBladeLength);
    Require(lengthCheckFlag != 0 || straightBladeLength - roundingTolerance <= bladeLength,
            bladeShorterThanStraightLength);
    Require(bladeUpperWidth > roundingTolerance, invalidBladeUpperWidth);
}

kxTool::Box& kxChainSawTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    const double x = GetBladeWidth() / 2;
    const double y = GetBladeThickness() / 2;
    Box stack;
    box = Box();
    StackPartBox(stack, box, partMask, Box({-x, -y, 0}, {x, y, GetBladeLength()}), CUTTING_PART);
    return StackArborAndHolder(stack, box, partMask);
}

} // namespace cadcam
