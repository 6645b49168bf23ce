/*
 * Reduces the two growths of a request to one number, and turns a bit mask into part parameters.
 */
#include "cc/operations/CollOpParams.h"

#include "cadcam/toolparts/ToolParts.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cc
{

double kxCollOpToolParams::GetOffsetValue() const
{
    // The negated test also throws for NaN, for which the comparison is false.
    if (!(std::abs(xyOffset - zOffset) <= 1e-12))
        throw misc::kxException(0, L"cc::kxCollOpToolParams::GetOffsetValue: "
                                   L"Can't get common offset, XY and Z offsets are different");
    return xyOffset;
}

kxCollOpPartParams kxCollOpPartParams::OfParts(std::uint32_t mask)
{
    // All that the mask doesn't cover keeps its default.
    kxCollOpPartParams params;
    params.activeParts = mask & cadcam::ALL_TOOL_PARTS;
    params.tipActive = mask & cadcam::CUTTING_PART;
    return params;
}

} // namespace cc
