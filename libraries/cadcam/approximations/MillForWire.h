#pragma once

#include "cadcam/tools/revolved/MillingTools.h"
#include "cadcam/tools/special/kxWireTool.h"

namespace cadcam
{

/// How far an endless wire reaches from its origin, both ways.
inline constexpr double endlessWireReach = 10000;

/// The kxEndMill or kxSpherMill that stands in for a wire with ends: as thick and as long, all flute, without arbor and
/// holder.
template <class Mill>
Mill MakeMillForWire(const kxWireTool& wire)
{
    const measures::Units units = wire.GetUnits();
    return Mill(wire.GetDiameter(), kxTool::Holder(units), wire.GetLength(), wire.GetLength(), kxTool::Arbor(units),
                units);
}

/// The cylinder that any wire is checked as.
misc::kxAutoPointer<const kxRevolvedTool> MakeRevolvedToolForWire(const kxWireTool& wire);

} // namespace cadcam
