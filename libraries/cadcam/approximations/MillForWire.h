#pragma once

#include "cadcam/tools/revolved/MillingTools.h"
#include "cadcam/tools/special/kxWireTool.h"

namespace cadcam
{

/// The kxEndMill or kxSpherMill that stands in for a wire: as thick and as long, all flute, without arbor and holder.
template <class Mill>
Mill MakeMillForWire(const kxWireTool& wire)
{
    const measures::Units units = wire.GetUnits();
    return Mill(wire.GetDiameter(), kxTool::Holder(units), wire.GetLength(), wire.GetLength(), kxTool::Arbor(units),
                units);
}

} // namespace cadcam
