/*
 * Makes a new generic tool whose solids are offset one by one, and leaves the given tool as it is.
 * Offset has OffsetGenericTool rebuild the four groups of parts, all through OffsetParts, and
 * passes the result to CloseGaps for the tool that it returns.
 */
#include "cc/convert/generic/kxGenericToolOffsetter.h"

#include "cc/convert/generic/kxSolidDefinitionOffsetter.h"
#include "platform/Messages.h"

namespace
{

// Keeps the order and number of the parts, so an empty group stays empty. Every placement has to
// hold a part, since its pointer is followed unchecked.
template <class Part>
std::vector<cadcam::kxPartPlacement<Part>> OffsetParts(const std::vector<cadcam::kxPartPlacement<Part>>& parts,
                                                       measures::Units units, double offset, double tolerance)
{
    std::vector<cadcam::kxPartPlacement<Part>> result;
    for (const auto& [part, placement] : parts)
    {
        // The solid is fetched in the tool's units, so offset and tolerance have to be given in
        // these too.
        const auto solid = kxSolidDefinitionOffsetter::Offset(*part->GetSolidIn(units), offset, tolerance);
        // The placement is taken over as it was; only the solid changes.
        result.push_back({misc::kxAutoPointer<Part>(new Part(*solid)), placement});
    }
    return result;
}

} // namespace

auto kxGenericToolOffsetter::Offset(const cadcam::kxGenericTool& tool, double offset, double tolerance) -> ToolPointer
{
    // The intermediate tool lives only until this statement ends, so CloseGaps must not return
    // anything that refers to it.
    return CloseGaps(*OffsetGenericTool(tool, offset, tolerance), tool, offset, tolerance);
}

auto kxGenericToolOffsetter::OffsetGenericTool(const cadcam::kxGenericTool& tool, double offset, double tolerance)
    -> ToolPointer
{
    platform::WriteDebugOutput(L"kxGenericToolOffsetter::OffsetGenericTool:\tWARNING: kxGenericTool offsetting not yet "
                               L"fully implemented !!\n");
    // One unit for all groups, and for the new tool built from them.
    const measures::Units units = tool.GetUnits();
    cadcam::kxGenericToolParts parts;
    parts.cuttingParts = OffsetParts(tool.GetCuttingParts(), units, offset, tolerance);
    parts.nonCuttingParts = OffsetParts(tool.GetNonCuttingParts(), units, offset, tolerance);
    parts.arbors = OffsetParts(tool.GetArbors(), units, offset, tolerance);
    parts.holders = OffsetParts(tool.GetHolders(), units, offset, tolerance);
    return ToolPointer(new cadcam::kxGenericTool(parts, units));
}

auto kxGenericToolOffsetter::CloseGaps(const cadcam::kxGenericTool& offsetTool, const cadcam::kxGenericTool&, double,
                                       double) -> ToolPointer
{
    platform::WriteDebugOutput(
        L"kxGenericToolOffsetter::CloseGaps:\tWARNING: kxGenericTool gap closing NOT yet implemented !!\n");
    return ToolPointer(new cadcam::kxGenericTool(offsetTool));
}
