#include "cadcam/tools/revolved/kxRevolvedTool.h"

#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/tools/ToolChecks.h"

namespace cadcam
{

kxRevolvedTool::kxRevolvedTool(const Holder& holder, const Arbor& arbor, measures::Units units)
    : kxMountedTool(holder, arbor, units)
{
    CheckUnder(kxcadcamException::cannotConstructRevolvedTool,
               [&]
               {
                   ValidateHolderProfile(holder);
                   ValidateArborProfile(arbor);
               });
}

void kxRevolvedTool::ValidateHolder(const Holder& holder) const
{
    ValidateHolderProfile(holder);
}

void kxRevolvedTool::ValidateArbor(const Arbor& arbor) const
{
    ValidateArborProfile(arbor);
}

} // namespace cadcam
