/*
 * Lists the tool types that convert to primitives and makes random tools of them.
 * MakeConvertibleTool draws a holder first, then takes a random tool of the wanted type and builds
 * it anew around that holder, so the remaining dimensions still fit each other.
 */
#pragma once

#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "support/RandomRevolvedTools.h"
#include "support/SectionOracle.h"

/// The tools that have primitives.

#define KX_LIST_TOOL(Name) , cadcam::kx##Name
// The macro puts a comma before every name, so the list needs something in front of the first one;
// void takes that place and is dropped here.
template <class, class... Tools>
using AllButFirst = testing::Types<Tools...>;
using ConvertibleTools = AllButFirst<void KX_CONVERTIBLE_TOOLS(KX_LIST_TOOL)>;
#undef KX_LIST_TOOL

/// With a holder of arcs, grooves and bores. Half of them are odd ones in all that MakeOddRevolvedTool varies.
template <class Tool>
Tool MakeConvertibleTool(Random& random)
{
    constexpr measures::Units units = measures::Units::METRIC;
    cadcam::kxRevolvedSolidDefinition<double> solid(MakeRandomHolderProfile(random), units);
    // Lets the holder's units differ from those of the tool, which stay metric.
    if (random.Integer(0, 3) == 0)
        solid.SetUnits(measures::Units::INCH, false);
    const cadcam::kxTool::Holder holder(solid);
    if constexpr (std::is_same_v<Tool, cadcam::kxGenericRevolvedTool>)
    {
        const Tool tool = MakeRandomTool<Tool>(random);
        if (random.Integer(0, 2) > 0)
            return Tool(holder, tool.GetArbor(), tool.GetShaftParts(), units);
        // A hollow cutter on a shank that is wider than its bore.
        const double bore = random.Number(1, 5), side = bore + random.Number(1, 5), height = random.Number(5, 30);
        // With bore 2, side 5 and height 10 the ring covers radii 2 to 5 up to 10. It keeps off
        // the axis and so repeats its first point to close, while the rod begins and ends on the
        // axis.
        const cadcam::kx2dPolyLine<double> ring({{bore, 0}, {side, 0}, {side, height}, {bore, height}, {bore, 0}});
        const cadcam::kx2dPolyLine<double> rod({{0, 0}, {side, 0}, {side, 20}, {0, 20}});
        return Tool(holder, tool.GetArbor(),
                    cadcam::kxNonCuttingPartDefinition<double>(cadcam::kxRevolvedSolidDefinition<double>(rod, units)),
                    cadcam::kxCuttingPartDefinition<double>(cadcam::kxRevolvedSolidDefinition<double>(ring, units)),
                    units);
    }
    else
    {
        const Tool tool = random.Flip() ? MakeRandomTool<Tool>(random) : MakeOddRevolvedTool<Tool>(random);
        return Tool({tool.GetDiameter(), holder, tool.GetShoulderLength(), tool.GetFluteLength(), tool.GetArbor(),
                     tool.GetShoulderDefinitionExtender(), units},
                    tool.GetParameters());
    }
}
