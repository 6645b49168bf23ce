/*
 * Builds a new tool of the source's class around another holder and arbor. VisitTool hands the
 * lambda the tool in its concrete type, and the branch for that type is chosen at compile time.
 * Generic revolved and extruded tools go through the two functions below, which can also be called
 * directly with new shaft or cutting parts. The source is only read.
 */
#include "cadcam/toolops/RecreateTool.h"

#include "cadcam/tools/visitors/VisitTool.h"

namespace cadcam
{

using ToolPointer = misc::kxAutoPointer<kxTool>;
using SourcePointer = misc::kxAutoPointer<const kxTool>;

ToolPointer RecreateTool(const SourcePointer& source, const kxTool::Holder& holder, const kxTool::Arbor& arbor)
{
    // Every branch that builds a tool uses the source's units, whether directly or through the
    // functions below.
    const measures::Units units = source->GetUnits();
    return VisitTool(
        *source,
        [&]<class Tool>(const Tool& tool) -> ToolPointer
        {
            // One branch serves every typed revolved class: the common dimensions are listed here
            // with the new holder and arbor, and GetParameters adds what is special to the class.
            // The final else throws at run time, because the lambda must compile for every class
            // that VisitTool can pass.
            if constexpr (std::is_base_of_v<kxTypedRevolvedTool, Tool>)
                return ToolPointer(
                    new Tool(Tool::Rebuild({tool.GetDiameter(), holder, tool.GetShoulderLength(), tool.GetFluteLength(),
                                            arbor, tool.GetShoulderDefinitionExtender(), units},
                                           tool.GetParameters())));
            else if constexpr (OneOf<Tool, kxGenericRevolvedTool>)
                return CreateGenericRevolvedTool(source, holder, arbor, tool.GetShaftParts());
            else if constexpr (OneOf<Tool, kxGenericExtrudedTool>)
                return CreateGenericExtrudedTool(source, holder, tool.GetCuttingPart());
            else if constexpr (OneOf<Tool, kxGenericSawingTool>)
                return ToolPointer(new Tool(holder, tool.GetBladeThickness(), units));
            else if constexpr (OneOf<Tool, kxChainSawTool>)
                return ToolPointer(new Tool(holder, tool.GetParameters(), tool.GetBladeThickness(), units));
            else
                throw kxcadcamException(kxcadcamException::visitNotImplemented);
        });
}

ToolPointer CreateGenericRevolvedTool(const SourcePointer& tool, const kxTool::Holder& holder,
                                      const kxTool::Arbor& arbor, const kxToolShaft::PartList& shaftParts)
{
    // The pointer keeps the concrete type until the return, as SetText is called on it after
    // construction.
    const misc::kxAutoPointer created(new kxGenericRevolvedTool(holder, arbor, shaftParts, tool->GetUnits()));
    // The source may be of another class; then there is no text to take over and the cast gives
    // null.
    if (const auto* const named = dynamic_cast<const kxGenericRevolvedTool*>(tool.Get()))
        created->SetText(named->GetText());
    return created;
}

ToolPointer CreateGenericExtrudedTool(const SourcePointer& tool, const kxTool::Holder& holder,
                                      const kxCuttingPartDefinition<double>& cuttingPart)
{
    return ToolPointer(new kxGenericExtrudedTool(cuttingPart, holder, tool->GetUnits()));
}

} // namespace cadcam
