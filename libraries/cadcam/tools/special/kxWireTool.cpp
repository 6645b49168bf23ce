/*
 * Answers for a tool that is nothing but its wire, so asking for a holder or arbor throws.
 */
#include "cadcam/tools/special/kxWireTool.h"

#include "misc/errors/kxException.h"

namespace cadcam
{

const kxTool::Holder& kxWireTool::GetHolder() const
{
    throw misc::kxException(0, L"WireTool has no holder!");
}

const kxTool::Arbor& kxWireTool::GetArbor() const
{
    throw misc::kxException(0, L"WireTool has no arbor!");
}

kxTool::Box& kxWireTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    const double radius = GetDiameter() / 2;
    // A mask without CUTTING_PART still overwrites the caller's box, with a default one.
    return box = partMask & CUTTING_PART ? Box({-radius, -radius, 0}, {radius, radius, GetLength()}) : Box();
}

} // namespace cadcam
