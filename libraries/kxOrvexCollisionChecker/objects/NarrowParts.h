#pragma once

#include "cadcam/toolparts/ToolParts.h"

/// Which parts are too narrow for a depth threshold, given the radii of their widest circles; 0 for a part that isn't
/// there. Whatever passes through such a part would never count as that deep, so it stays as it was for the threshold
/// before. Any other part shrinks, and if to nothing.
inline unsigned int GetNarrowParts(const cadcam::ToolParts<double>& radii, double threshold)
{
    constexpr double rounding = 1e-6;
    unsigned int narrow = 0;
    for (const cadcam::ToolPartFlag part : cadcam::PartsOf(cadcam::ALL_TOOL_PARTS))
        if (radii[part] > 0 && radii[part] <= threshold + rounding)
            narrow |= part;
    return narrow;
}
