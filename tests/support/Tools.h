#pragma once

#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/AllTools.h"
#include "cadcam/turning/HolderContours.h"
#include "cadcam/turning/InsertContours.h"
#include "support/Placements.h"
#include "support/Random.h"
#include "support/TurningTools.h"

#include <vector>

/// A default and a random instance of every tool class, all metric. The random ones are valid, and have the proportions
/// of real tools: diameters of 2 to 30, and corners and cones that end within the flutes.

using ToolPointer = misc::kxAutoPointer<const cadcam::kxTool>;

template <class Tool>
ToolPointer ShareTool(const Tool& tool)
{
    return ToolPointer(new Tool(tool));
}

/// A revolved solid from height 0 upwards, in cylinders, cones and flat steps.
inline cadcam::kxRevolvedSolidDefinition<double> MakeRandomRevolvedSolid(Random& random, double radius, int steps)
{
    cadcam::kx2dPolyLine<double> profile({{radius * random.Number(0.5, 1), 0}});
    for (int step = 0; step < steps; ++step)
    {
        cadcam::kxTPoint2d<double> point = profile.GetPoints().back();
        const int form = random.Integer(0, 2);
        if (form != 0)
            point.x = radius * random.Number(0.5, 1.5);
        if (form != 1 || step % 2 == 0 || step == steps - 1)
            point.y += random.Number(2, 10);
        profile.GetPoints().push_back(point);
    }
    return {profile, measures::Units::METRIC};
}

inline cadcam::kxTool::Holder MakeRandomHolder(Random& random, int steps = 4)
{
    return cadcam::kxTool::Holder(MakeRandomRevolvedSolid(random, random.Number(15, 30), steps));
}

inline cadcam::kxTool::Arbor MakeRandomArbor(Random& random, int steps = 2)
{
    return cadcam::kxTool::Arbor(MakeRandomRevolvedSolid(random, random.Number(3, 10), steps));
}

/// A box in the XZ plane, extruded along -Y.
inline cadcam::kxExtrudedSolidDefinition<double> MakePrism(cadcam::kxTPoint2d<double> low,
                                                           cadcam::kxTPoint2d<double> high, double depth)
{
    const cadcam::kx2dPolyLine<double> outline({low, {high.x, low.y}, high, {low.x, high.y}, low});
    return cadcam::kxExtrudedSolidDefinition<double>::CreateFromContours({cadcam::PolyLineToContour(outline)}, 1e-6,
                                                                         -depth, 0, measures::Units::METRIC);
}

namespace random_tools
{

using namespace cadcam;
using measures::Units;

inline double Tan(double degrees)
{
    return std::tan(degrees * std::numbers::pi / 180);
}

/// The random sizes from which a tool takes what it needs.
struct Draw
{
    Random& random;
    double diameter = random.Number(2, 30);
    double flutes = diameter * random.Number(1, 3);
    double shoulder = flutes * random.Number(1.1, 2);
    kxTool::Holder holder = MakeRandomHolder(random);
    kxTool::Arbor arbor = MakeRandomArbor(random);
    CornerRadiusType cornerType = CornerRadiusType(random.Integer(0, 2));
    double corner = cornerType == CornerRadiusType::None ? 0 : diameter * random.Number(0.02, 0.15);

    double operator()(double from, double to) { return random.Number(from, to); }
    double Share(double from, double to) { return diameter * random.Number(from, to); }

    /// Half of the tools get a wider shoulder than their own.
    template <class Tool>
    Tool Build(const typename Tool::Parameters& parameters)
    {
        const Tool plain({diameter, holder, shoulder, flutes, arbor, {}, Units::METRIC}, parameters);
        if (random.Flip())
            return plain;
        kxTypedRevolvedTool::Dimensions dimensions = plain.GetDimensions();
        dimensions.shoulder->SetShoulderDiameter(dimensions.shoulder->GetShoulderDiameter() * random.Number(1.1, 1.5));
        dimensions.shoulder->SetShoulderBaseLength(random.Number(plain.GetFluteLength(), shoulder));
        return Tool(dimensions, parameters);
    }
};

template <class Tool>
Tool MakeTypedRevolved(Draw& draw)
{
    using enum ToolType;
    constexpr ToolType type = Tool::type;
    const double diameter = draw.diameter;
    if constexpr (type == BullMill || type == RadMill)
        return draw.Build<Tool>({draw.Share(0.02, 0.45)});
    else if constexpr (type == ChamferMill)
        return draw.Build<Tool>({draw.corner, draw(45, 60), draw.Share(2, 2.5), draw.cornerType});
    else if constexpr (type == DoveMill || type == BoreBar)
    {
        draw.flutes = draw.Share(0.3, 0.5);
        return draw.Build<Tool>({draw.corner, draw(5, 35), draw.cornerType});
    }
    else if constexpr (type == FaceMill)
        return draw.Build<Tool>({draw.corner, draw.Share(1.4, 1.8), draw(30, 70), draw.cornerType});
    else if constexpr (type == LolMill)
        return draw.Build<Tool>({draw.Share(0.3, 0.8)});
    else if constexpr (type == SlotMill)
    {
        draw.flutes = draw.Share(0.35, 0.6);
        return draw.Build<Tool>({draw.corner, draw.cornerType});
    }
    else if constexpr (type == TaperMill)
        return draw.Build<Tool>({draw.corner, draw(1, 20), draw.cornerType});
    else if constexpr (type == CSink)
        return draw.Build<Tool>({draw.corner, draw.cornerType, draw(60, 150)});
    else if constexpr (type == TapLH || type == TapRH)
        return draw.Build<Tool>(
            {draw.corner, draw.cornerType, draw(60, 150), std::uint32_t(draw.random.Integer(0, 9))});
    else if constexpr (type == CtrDrill)
        return draw.Build<Tool>({draw(90, 140), draw(70, 120), draw.Share(0.35, 0.6), draw.Share(0.35, 0.5)});
    else if constexpr (type == Drill || type == SpotDrill)
        return draw.Build<Tool>({draw(60, 160)});
    else if constexpr (type == Reamer)
        return draw.Build<Tool>({draw(0.05, 0.6)});
    else if constexpr (type == BarrelLensMill)
        return draw.Build<Tool>({draw.corner, draw.Share(0.7, 3)});
    else if constexpr (type == ConvexTipMill)
        return draw.Build<Tool>({draw.corner, draw.Share(0.7, 3), draw.random.Flip() ? 0 : draw.Share(0.05, 0.25)});
    else if constexpr (type == BarrelTangentMill)
    {
        draw.shoulder += 2 * diameter;
        draw.flutes = draw.Share(0.5, 2);
        return draw.Build<Tool>({draw.Share(0.7, 4), draw.Share(0.02, 0.3)});
    }
    else if constexpr (type == BarrelTaperMill)
    {
        draw.shoulder += 2 * diameter;
        return draw.Build<Tool>({draw(15, 40), draw.Share(0.05, 0.25), draw.Share(10, 30), draw.Share(0.1, 0.5)});
    }
    else if constexpr (type == BarrelMill || type == BarrelAdvancedMill)
    {
        const double radius = draw.Share(0.6, 2);
        const double center = diameter / 2 - radius;
        const auto heightAt = [&](double width)
        { return std::sqrt(radius * radius - std::pow(width / 2 - center, 2)); };
        const double reference = draw.Share(0.5, 0.8);
        const double upper = draw.Share(0.5, 0.9);
        draw.flutes = heightAt(reference) + heightAt(upper);
        draw.shoulder = draw.flutes * draw(1.1, 2);
        if constexpr (type == BarrelMill)
            return draw.Build<Tool>({upper, draw.corner, radius});
        else
        {
            const auto either = [&]<class Way>(Way, double first, double second)
            {
                return draw.random.Flip() ? kxBarrelDefinition<Way>(Way{0}, first, Units::METRIC)
                                          : kxBarrelDefinition<Way>(Way{1}, second, Units::METRIC);
            };
            const CornerRadiusType cornerType = draw.corner > 0 ? CornerRadiusType::Given : CornerRadiusType::None;
            return draw.Build<Tool>({either(BarrelFluteHeightType(), upper, draw.flutes),
                                     either(BarrelAxialPositionType(), heightAt(reference), reference),
                                     either(BarrelRadialPositionType(), center, diameter), cornerType, draw.corner,
                                     radius});
        }
    }
    else
        return draw.Build<Tool>({});
}

/// About the default insert, in a default holder of any style and hand.
template <class Tool>
Tool MakeTurning(Draw& draw)
{
    std::uint32_t style = 0;
    do
        style = draw.random.Integer(0, 10);
    while (!IsValidDefinitionType(Tool::insertType, style));
    typename Tool::Parameters insert = Tool().GetParameters();
    if constexpr (Tool::insertType == InsertType::Groove)
        insert = kxGrooveInsert::GetDefaults(Units::METRIC, GrooveType(draw.random.Integer(0, 4)));
    field::Scale(insert, Units::METRIC, draw(0.8, 1.2));
    if constexpr (requires { insert.cornerRadius; })
        insert.cornerRadius *= draw(0.4, 1);
    if constexpr (requires { insert.angle; })
        insert.angle = draw(55, 90);
    return Tool(MakeTurningHolder(Tool::insertType, style, TurningHand(draw.random.Flip())), draw(2, 5), insert);
}

inline kxContourTurningTool MakeContourTurning(Draw& draw)
{
    const kxDiamondTurningTool model = MakeTurning<kxDiamondTurningTool>(draw);
    const kxContourTurningSolidDefinition<double> holder(GetHolderContour(model), draw(10, 20),
                                                         TurningHand(draw.random.Flip()), ShankKind::SK_RECTANGULAR,
                                                         Units::METRIC);
    return {kxTool::Holder(holder), GetCuttingPartContour(model), model.GetThickness()};
}

template <class Part>
kxPartPlacement<Part> Place(Random& random, const Part& part)
{
    return {misc::kxAutoPointer<Part>(new Part(part)),
            misc::kxAutoPointer(new auto(MakeRandomPlacement<double>(random, 30)))};
}

template <class Tool>
Tool Make(Draw& draw)
{
    using enum ToolType;
    using Cutting = kxCuttingPartDefinition<double>;
    using NonCutting = kxNonCuttingPartDefinition<double>;
    constexpr ToolType type = Tool::type;
    Random& random = draw.random;
    const auto solid = [&] { return MakeRandomRevolvedSolid(random, draw.diameter / 2, 3); };

    if constexpr (std::is_base_of_v<kxTypedRevolvedTool, Tool>)
        return MakeTypedRevolved<Tool>(draw);
    else if constexpr (type == ContourTurning)
        return MakeContourTurning(draw);
    else if constexpr (std::is_base_of_v<kxTypedExtrudedTool, Tool>)
        return MakeTurning<Tool>(draw);
    else if constexpr (type == SpeedShape)
        return Tool{draw.holder, draw.arbor,  draw(4, 12),  draw(1, 2),  draw(0.2, 1.9), draw(15, 25),
                    draw(2, 20), draw(0, 10), draw(30, 90), draw(5, 40), Units::METRIC};
    else if constexpr (type == GenericRevolved)
        return Tool{draw.holder, draw.arbor, NonCutting(solid()), Cutting(solid()), Units::METRIC};
    else if constexpr (type == Generic)
        return Tool{Place(random, draw.holder), Place(random, draw.arbor), Place(random, NonCutting(solid())),
                    Place(random, Cutting(MakePrism({0, 0}, {draw(2, 9), draw(2, 9)}, draw(1, 4)))), Units::METRIC};
    else if constexpr (type == GenericExtruded)
        return Tool{Cutting(MakePrism({0, 0}, {draw(5, 9), draw(5, 9)}, draw(1, 4))),
                    kxTool::Holder(MakePrism({2, 3}, {draw(15, 25), draw(40, 80)}, draw(10, 20))), Units::METRIC};
    else if constexpr (type == Wire)
        return Tool{draw(0.1, 2), draw(20, 200), Units::METRIC, false};
    else if constexpr (type == GenericSawing)
        return Tool{draw.holder, draw(1, 8), Units::METRIC};
    else if constexpr (type == ChainSaw)
        return Tool{draw.holder, draw(5, 30),    random.Integer(0, 1), random.Integer(0, 1), draw(80, 120),
                    draw(2, 8),  draw(400, 600), draw(200, 350),       draw(50, 79),         Units::METRIC};
    else
    {
        static_assert(type == OpticDiamond);
        return Tool{draw.holder,   draw.arbor, draw(0.5, 0.7), draw(50, 65), random.Integer(0, 1), draw(5, 15),
                    draw(-15, -1), 0,          draw(4, 6),     draw(2, 3),   draw(0.6, 1),         Units::METRIC};
    }
}

} // namespace random_tools

template <class Tool>
Tool MakeRandomTool(Random& random)
{
    random_tools::Draw draw{random};
    return random_tools::Make<Tool>(draw);
}

/// Calls the action with a std::type_identity of each of the typed revolved classes.
template <class Action>
void ForEachTypedRevolvedClass(Action action)
{
#define KX_CALL(Tool) action(std::type_identity<cadcam::Tool>());
    KX_TYPED_REVOLVED_TOOL_CLASSES(KX_CALL)
}

template <class Action>
void ForEachToolClass(Action action)
{
    ForEachTypedRevolvedClass(action);
    KX_OTHER_TOOL_CLASSES(KX_CALL)
    KX_TURNING_TOOL_CLASSES(KX_CALL)
    KX_CALL(kxSpeedShapeTool)
#undef KX_CALL
}

/// One of each class. The generic tools, the wire, the speed shape and the contour turning tool have no body.
inline std::vector<ToolPointer> MakeDefaultTools()
{
    std::vector<ToolPointer> tools;
    ForEachToolClass([&]<class Tool>(std::type_identity<Tool>) { tools.push_back(ShareTool(Tool())); });
    return tools;
}

/// One of each class.
inline std::vector<ToolPointer> MakeRandomTools(Random& random)
{
    std::vector<ToolPointer> tools;
    ForEachToolClass([&]<class Tool>(std::type_identity<Tool>)
                     { tools.push_back(ShareTool(MakeRandomTool<Tool>(random))); });
    return tools;
}
