#include "cadcam/tools/PartBases.h"

namespace cadcam
{

namespace
{

/// Where StackPartBox would put the next part.
double GetTop(const kxTool& tool, std::int32_t partMask)
{
    kxTool::Box box;
    return tool.GetBoundingBox(box, partMask).IsInitialized() ? box.max.z : 0;
}

} // namespace

double GetArborBase(const kxTool& tool)
{
    return GetTop(tool, CUTTING_PART | NON_CUTTING_PART);
}

double GetHolderBase(const kxTool& tool)
{
    return GetTop(tool, CUTTING_PART | NON_CUTTING_PART | ARBOR_PART);
}

} // namespace cadcam
