#include "cadcam/approximations/kxToolProfileContourExtractor.h"
#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "support/Tools.h"

using namespace cc;

namespace
{

/// With a holder of arcs, grooves and bores, and some of them with a neck.
template <class Tool>
Tool MakeTool(Random& random)
{
    const Tool tool = MakeRandomTool<Tool>(random);
    const cadcam::kxTool::Holder holder(
        cadcam::kxRevolvedSolidDefinition<double>(MakeRandomHolderProfile(random), metric));
    if constexpr (std::is_same_v<Tool, cadcam::kxGenericRevolvedTool>)
        return Tool(holder, tool.GetArbor(), tool.GetShaftParts(), metric);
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
                     shoulder, metric},
                    tool.GetParameters());
    }
}

/// As the drawing of tools has it, which knows nothing of primitives.
Section GetSection(const cadcam::kxTool& tool)
{
    misc::kxAutoPointer<cadcam::kx2dContour<double>> profile;
    cadcam::kxToolProfileContourExtractor(tool).GetContour(profile, {true, true, true, true}, false);
    return Section(*profile);
}

template <class Tool>
class ToolOutlines : public testing::Test
{
protected:
    /// The offset is drawn for each tool; a grown one may reach so many times as far.
    void ExpectOffsets(unsigned seed, double smallest, double largest, double growth)
    {
        Random random(seed);
        for (int i = 0; i < GetCaseCount(8); ++i)
        {
            const Tool tool = MakeTool<Tool>(random);
            const double offset =
                smallest == 0.0 ? 0.0 : smallest * std::pow(largest / smallest, std::sqrt(random.Number(0.0, 1.0)));
            const Section section = GetSection(tool);
            // Where the floor of a bore shrinks away, the arbor is stretched up into the bore.
            const auto& holder = CastToRevolvedSolidDefinition(*tool.GetHolder().GetSolidDefinition()).GetProfile();
            const bool hasBore = holder.GetEndPoint().y < holder.GetBoundingBox().max.y;
            const double excess = offset > 0.0 ? growth * offset : hasBore ? -offset : 0.0;
            const kxCollTool primitives(tool, MakeSettings(offset));
            const auto contains = [&](const Section::Point& point) { return Contains(primitives, point); };
            ASSERT_TRUE(section.IsOffset(contains, offset, excess, 0.003, random, 400)) << i << section.Describe();
            ExpectNoOpenSeam(primitives, section, offset);
        }
    }

    /// A level plate is free where it lies in the very plane of a face.
    static void ExpectNoOpenSeam(const kxCollTool& tool, const Section& section, double offset)
    {
        for (const kxCollToolPart* part : tool.GetParts())
            for (const kxPrimitiveVector& vector : part->vectors)
                for (const auto& primitive : vector)
                    for (const double height : {primitive->GetBottomHeight(), primitive->GetTopHeight()})
                        if (const Section::Point point(0.5 * primitive->GetTopRadius(), height);
                            section.GetDistance(point) < std::min(offset, 2.0 * offset) - 0.003)
                        {
                            ASSERT_TRUE(Contains(tool, point))
                                << point.x << ", " << height << " by " << offset << section.Describe();
                        }
    }
};

#define KX_LIST_TOOL(Name) , cadcam::kx##Name
template <class, class... Tools>
using AllButFirst = testing::Types<Tools...>;
using ConvertibleTools = AllButFirst<void KX_CONVERTIBLE_TOOLS(KX_LIST_TOOL)>;

} // namespace

TYPED_TEST_SUITE(ToolOutlines, ConvertibleTools);

TYPED_TEST(ToolOutlines, PrimitivesAreTheTool)
{
    this->ExpectOffsets(1, 0.0, 0.0, 0.0);
}

TYPED_TEST(ToolOutlines, GrownToolHoldsAllWithinTheDistance)
{
    this->ExpectOffsets(2, 0.001, 10.0, 3.5);
}

TYPED_TEST(ToolOutlines, ShrunkToolHasNoSlitAndStaysWithinTheTool)
{
    this->ExpectOffsets(3, -0.001, -3.0, 0.0);
}
