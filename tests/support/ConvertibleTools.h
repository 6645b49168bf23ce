#pragma once

#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "support/SectionOracle.h"
#include "support/Tools.h"

/// The tools that have primitives.

#define KX_LIST_TOOL(Name) , cadcam::kx##Name
template <class, class... Tools>
using AllButFirst = testing::Types<Tools...>;
using ConvertibleTools = AllButFirst<void KX_CONVERTIBLE_TOOLS(KX_LIST_TOOL)>;
#undef KX_LIST_TOOL

/// With a holder of arcs, grooves and bores, and some of them with a neck.
template <class Tool>
Tool MakeConvertibleTool(Random& random)
{
    constexpr measures::Units units = measures::Units::METRIC;
    const Tool tool = MakeRandomTool<Tool>(random);
    const cadcam::kxTool::Holder holder(
        cadcam::kxRevolvedSolidDefinition<double>(MakeRandomHolderProfile(random), units));
    if constexpr (std::is_same_v<Tool, cadcam::kxGenericRevolvedTool>)
        return Tool(holder, tool.GetArbor(), tool.GetShaftParts(), units);
    else
    {
        auto shoulder = tool.GetShoulderDefinitionExtender();
        // The drawing of these ignores a neck, and a lollipop can't have one.
        using enum cadcam::ToolType;
        constexpr cadcam::ToolType type = Tool::type;
        if constexpr (type == FaceMill)
            shoulder.SetShoulderDiameter(tool.GetOutsideDiameter() * random.Number(1.1, 1.3));
        else if (type == SlotMill && random.Flip())
            shoulder.SetShoulderDiameter(tool.GetDiameter() * random.Number(0.2, 0.4));
        else if (type != CtrDrill && type != LolMill && (type != TaperMill || tool.HasShoulderExtension()) &&
                 random.Integer(0, 2) == 0)
            shoulder.SetShoulderDiameter(shoulder.GetShoulderDiameter() * random.Number(0.4, 0.9));
        return Tool({tool.GetDiameter(), holder, tool.GetShoulderLength(), tool.GetFluteLength(), tool.GetArbor(),
                     shoulder, units},
                    tool.GetParameters());
    }
}
