/*
 * Gives a wire with ends the shape of an end mill, and an endless one that of a cylinder from
 * -10000 to 10000 along the axis, as a tool with a single cutting part.
 */
#include "cadcam/approximations/MillForWire.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"

namespace cadcam
{

misc::kxAutoPointer<const kxRevolvedTool> MakeRevolvedToolForWire(const kxWireTool& wire)
{
    if (!wire.IsInfinite())
        return misc::kxAutoPointer<const kxRevolvedTool>(new kxEndMill(MakeMillForWire<kxEndMill>(wire)));

    using Cutting = kxCuttingPartDefinition<double>;
    const measures::Units units = wire.GetUnits();
    const double radius = wire.GetDiameter() / 2;
    // Starts and ends on the axis, so that turning it gives a solid closed at both ends.
    const kx2dPolyLine<double> profile(
        {{0, -endlessWireReach}, {radius, -endlessWireReach}, {radius, endlessWireReach}, {0, endlessWireReach}});
    const misc::kxAutoPointer<Cutting> part(new Cutting(kxRevolvedSolidDefinition<double>(profile, units)));
    return misc::kxAutoPointer<const kxRevolvedTool>(
        new kxGenericRevolvedTool(kxTool::Holder(units), kxTool::Arbor(units), {part}, units));
}

} // namespace cadcam
