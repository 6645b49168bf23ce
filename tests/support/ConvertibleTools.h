#pragma once

#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "support/RandomRevolvedTools.h"
#include "support/SectionOracle.h"

/// The tools that have primitives.

#define KX_LIST_TOOL(Name) , cadcam::kx##Name
template <class, class... Tools>
using AllButFirst = testing::Types<Tools...>;
using ConvertibleTools = AllButFirst<void KX_CONVERTIBLE_TOOLS(KX_LIST_TOOL)>;
#undef KX_LIST_TOOL

/// The spigot of a shell mill: it reaches down into a tool of this height.
inline cadcam::kxTool::Arbor MakeRandomSpigot(Random& random, double toolHeight)
{
    const double radius = random.Number(1, 8), bottom = -random.Number(0, 0.95) * toolHeight;
    const cadcam::kx2dPolyLine<double> profile(
        {{0, bottom}, {radius, bottom}, {radius, 2}, {radius + 3, 2}, {radius + 3, random.Number(5, 20)}});
    return cadcam::kxTool::Arbor(cadcam::kxRevolvedSolidDefinition<double>(profile, measures::Units::METRIC));
}

/// With a holder of arcs, grooves and bores. Half of them are odd ones in all that MakeOddRevolvedTool varies, and some
/// stand on a spigot.
template <class Tool>
Tool MakeConvertibleTool(Random& random)
{
    constexpr measures::Units units = measures::Units::METRIC;
    cadcam::kxRevolvedSolidDefinition<double> solid(MakeRandomHolderProfile(random), units);
    if (random.Integer(0, 3) == 0)
        solid.SetUnits(measures::Units::INCH, false);
    const cadcam::kxTool::Holder holder(solid);
    if constexpr (std::is_same_v<Tool, cadcam::kxGenericRevolvedTool>)
    {
        const Tool tool = MakeRandomTool<Tool>(random);
        return Tool(holder, tool.GetArbor(), tool.GetShaftParts(), units);
    }
    else
    {
        const Tool tool = random.Flip() ? MakeRandomTool<Tool>(random) : MakeOddRevolvedTool<Tool>(random);
        const cadcam::kxTool::Arbor arbor =
            random.Integer(0, 3) == 0 ? MakeRandomSpigot(random, tool.GetToolHeight()) : tool.GetArbor();
        return Tool({tool.GetDiameter(), holder, tool.GetShoulderLength(), tool.GetFluteLength(), arbor,
                     tool.GetShoulderDefinitionExtender(), units},
                    tool.GetParameters());
    }
}
