#include "cadcam/tools/kxTool.h"

#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

double kxTool::GetPartsHeight(std::int32_t partMask) const
{
    Box box;
    return GetBoundingBox(box, partMask).GetSizeZ();
}

ToolType kxTool::GetType() const
{
    throw misc::kxException(0, L"Unable to visit abstract class");
}

misc::kxAutoPointer<kxTool> kxTool::Clone() const
{
    throw kxcadcamException(kxcadcamException::unknownToolType);
}

bool kxTool::IsEqual(const kxTool&) const
{
    throw misc::kxException(0, L"Can't compare abstract class kxTool");
}

void kxTool::StackPartBox(Box& stack, Box& result, std::int32_t partMask, const Box& partBox, std::int32_t partFlag)
{
    if (partMask < partFlag)
        return;
    Box placed;
    PlacePartBox(placed, stack, partBox);
    if (partMask & partFlag)
        result.Extend(placed);
}

void kxTool::PlacePartBox(Box& placed, Box& stack, const Box& partBox)
{
    placed = partBox;
    if (placed.IsInitialized() && stack.IsInitialized())
    {
        placed.min.z += stack.max.z;
        placed.max.z += stack.max.z;
    }
    stack.Extend(placed);
}

kxTool::Box& kxTool::StackArborAndHolder(Box& stack, Box& result, std::int32_t partMask) const
{
    StackPartBox(stack, result, partMask, GetArbor().GetBoundingBoxIn(GetUnits()), ARBOR_PART);
    StackPartBox(stack, result, partMask, GetHolder().GetBoundingBoxIn(GetUnits()), HOLDER_PART);
    return result;
}

kxTool::Box& kxTool::StackOnBody(Box& result, std::int32_t partMask, const Box& body) const
{
    Box stack;
    result = Box();
    StackPartBox(stack, result, partMask, body, partMask & CUTTING_PART ? CUTTING_PART : NON_CUTTING_PART);
    return StackArborAndHolder(stack, result, partMask);
}

} // namespace cadcam
