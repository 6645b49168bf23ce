#pragma once

#include "support/Tools.h"

/// One of each of the 25 typed revolved classes.

using RevolvedTools = std::vector<misc::kxAutoPointer<cadcam::kxTypedRevolvedTool>>;

inline RevolvedTools MakeDefaultRevolvedTools()
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>) { tools.emplace_back(new Tool); });
    return tools;
}

inline RevolvedTools MakeRandomRevolvedTools(Random& random)
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>)
                              { tools.emplace_back(new Tool(MakeRandomTool<Tool>(random))); });
    return tools;
}

/// Valid, but not what one could buy: the flutes may end within the tip, the shoulder may be narrow, begin with a step
/// or have no length.
template <class Tool>
Tool MakeOddRevolvedTool(Random& random)
{
    for (;;)
        try
        {
            const Tool usual = MakeRandomTool<Tool>(random);
            cadcam::kxTypedRevolvedTool::Dimensions dimensions = usual.GetDimensions();
            const double shaft = random.Integer(0, 5) == 0 ? 0 : random.Number(0.2, 2) * dimensions.diameter;
            if constexpr (Tool::type != cadcam::ToolType::BarrelAdvancedMill)
                dimensions.fluteLength *= random.Number(0.1, 1.1);
            dimensions.shoulderLength = dimensions.fluteLength + shaft;
            dimensions.shoulder.reset();
            if (random.Flip())
                dimensions.shoulder.emplace(random.Number(0.5, 1.5) * dimensions.diameter,
                                            dimensions.fluteLength + (random.Flip() ? 0 : random.Number(0, 1) * shaft),
                                            dimensions.units);
            return Tool(dimensions, usual.GetParameters());
        }
        catch (const misc::kxException&)
        {
        }
}

inline RevolvedTools MakeOddRevolvedTools(Random& random)
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>)
                              { tools.emplace_back(new Tool(MakeOddRevolvedTool<Tool>(random))); });
    return tools;
}
