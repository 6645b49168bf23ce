#include "cadcam/tools/PartBases.h"

#include "cadcam/tools/generic/kxGenericRevolvedTool.h"

namespace cadcam
{

namespace
{

double GetBottom(const kxTool& tool)
{
    const auto* const generic = dynamic_cast<const kxGenericRevolvedTool*>(&tool);
    return generic ? generic->GetShaftMinZ() : 0;
}

} // namespace

double GetArborBase(const kxTool& tool)
{
    return GetBottom(tool) + tool.GetToolHeight();
}

double GetHolderBase(const kxTool& tool)
{
    return GetBottom(tool) + tool.GetHeightBelowHolder();
}

} // namespace cadcam
