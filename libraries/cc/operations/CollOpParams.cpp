#include "cc/operations/CollOpParams.h"

#include "misc/errors/kxException.h"

#include <cmath>

namespace cc
{

double kxCollOpToolParams::GetOffsetValue() const
{
    if (!(std::abs(xyOffset - zOffset) <= 1e-12))
        throw misc::kxException(0, L"cc::kxCollOpToolParams::GetOffsetValue: "
                                   L"Can't get common offset, XY and Z offsets are different");
    return xyOffset;
}

kxCollOpPartParams kxCollOpPartParams::OfParts(std::uint32_t mask)
{
    kxCollOpPartParams params;
    params.cuttingActive = params.tipActive = mask & 1;
    params.nonCuttingActive = mask & 2;
    params.arborActive = mask & 4;
    params.holderActive = mask & 8;
    return params;
}

} // namespace cc
