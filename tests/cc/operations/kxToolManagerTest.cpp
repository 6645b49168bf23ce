/*
 * Checks how kxToolManager turns a mill, the offsets of its parts and the offsets of a request
 * into a collision tool, and when it hands out one that it has built before. The fixture gives the
 * manager a ball mill first; tests that change the parts pass them on again through SetToolInfo or
 * SetPartParams before they ask for a tool. Equal pointers show that a tool was reused, and
 * bounding boxes show which offsets went into it.
 */
#include "Scenes.h"
#include "Tools.h"

#include "cc/operations/kxToolManager.h"
#include "support/Exceptions.h"

using namespace cc;
using enum cadcam::ToolPartFlag;

namespace
{

class ToolManager : public testing::Test
{
protected:
    ToolManager() { manager.SetToolInfo(MakeBallMill(), {}, parts, metric, false); }

    static double GetRadius(const kxCollToolPart& part) { return kxCollTool::GetPartBoundingBox(part, {}).max.x; }
    // How far the cutting part reaches beyond the mill's own radius of 5.
    static double GetGrowth(const kxToolManager::CollTool& tool)
    {
        return GetRadius(tool->GetPart(CUTTING_PART)) - 5.0;
    }

    kxCollOpPartParams parts = kxCollOpPartParams::OfParts(15);
    kxToolManager manager{false, false, 0.01, Optimise({Share(MakeWaves(10.0, 1))})};
};

} // namespace

TEST_F(ToolManager, AddsTheOffsetsOfRequestAndPart)
{
    parts.holderLowerOffset = parts.holderUpperOffset = 3.0;
    parts.arborLowerOffset = parts.arborUpperOffset = -1.0;
    manager.SetToolInfo(MakeBallMill(), {}, parts, metric, false);
    const auto tool = manager.GetTool({0.25, 1.0, 2.0});
    // The first number of the request is taken off the other two: 1 - 0.25 = 0.75 sideways and 2 -
    // 0.25 = 1.75 downwards. Parts add their own offset, so the arbor gets 6 + 0.75 - 1 = 5.75 and
    // the holder 20 + 0.75 + 3 = 23.75.
    EXPECT_NEAR(GetGrowth(tool), 0.75, 1e-5);
    EXPECT_NEAR(tool->GetBoundingBox({}).min.z, -1.75, 1e-5);
    EXPECT_NEAR(GetRadius(tool->GetPart(ARBOR_PART)), 5.75, 1e-5);
    EXPECT_NEAR(GetRadius(tool->GetPart(HOLDER_PART)), 23.75, 1e-5);
    // Half the size of the part's own offset, whatever its sign: 3 gives 1.5 and -1 gives 0.5.
    EXPECT_EQ(tool->GetPart(HOLDER_PART).tolerance.GetTolerance(), 1.5);
    EXPECT_EQ(tool->GetPart(ARBOR_PART).tolerance.GetTolerance(), 0.5);
}

TEST_F(ToolManager, BuildsEachToolOnce)
{
    const auto tool = manager.GetTool({0.0, 1.0, 1.0});
    // Offsets that differ by 1e-13 count as the same request, those that differ by 1e-11 don't. A
    // copied manager builds its own tools.
    EXPECT_EQ(manager.GetTool({0.0, 1.0 + 1e-13, 1.0}), tool);
    EXPECT_NE(manager.GetTool({0.0, 1.0 + 1e-11, 1.0}), tool);
    EXPECT_NE(kxToolManager(manager).GetTool({0.0, 1.0, 1.0}), tool);

    manager.SetPartParams(kxCollOpPartParams::OfParts(3));
    EXPECT_FALSE(manager.GetTool({0.0, 1.0, 1.0})->GetPart(HOLDER_PART).IsPresent());
    // Going back to the earlier parts finds the earlier tool, so a change of parts must not throw
    // away what was built.
    manager.SetPartParams(parts);
    EXPECT_EQ(manager.GetTool({0.0, 1.0, 1.0}), tool);

    const auto larger = manager.GetTool({0.0, 2.0, 2.0});
    manager.KeepTools({{kxCollOpToolParams{0.0, 1.0, 1.0}}});
    EXPECT_EQ(manager.GetTool({0.0, 1.0, 1.0}), tool);
    EXPECT_NE(manager.GetTool({0.0, 2.0, 2.0}), larger);

    manager.SetToolInfo(MakeBullMill(), {}, parts, metric, false);
    EXPECT_NE(manager.GetTool({0.0, 1.0, 1.0}), tool);
}

TEST_F(ToolManager, CopiesOnlyToolsOfTheSameTolerance)
{
    const auto mill = MakeBallMill();
    manager.SetToolInfo(mill, {}, parts, metric, false);
    const auto tool = manager.GetTool({});
    for (const double tolerance : {0.01, 0.001})
    {
        kxToolManager other(false, false, tolerance, Optimise({Share(MakeWaves(10.0, 1))}));
        other.SetToolInfo(mill, {}, parts, metric, false);
        other.CopyTools(manager);
        // Even at equal tolerance the other manager hands out an object of its own, and its tools
        // carry the tolerance of the manager that serves them.
        EXPECT_NE(other.GetTool({}), tool);
        EXPECT_EQ(other.GetTool({})->GetPart(HOLDER_PART).tolerance.GetTolerance(), tolerance);
    }
}

TEST_F(ToolManager, GoesOnAfterABuildThatFails)
{
    parts.activeParts &= ~CUTTING_PART; // but the tip is
    manager.SetPartParams(parts);
    EXPECT_THROW(manager.GetTool({}), misc::kxException);
    // The failed build must leave nothing behind that spoils the next request.
    manager.SetPartParams(kxCollOpPartParams::OfParts(1));
    EXPECT_NEAR(GetGrowth(manager.GetTool({})), 0.0, 1e-9);
}

TEST_F(ToolManager, ServesClearancesFromTheNextLevel)
{
    // Less the first argument, 1.0, the levels are 0.5, 1, 2 and 4, each twice the one before. A
    // first level equal to that argument leaves nothing to multiply and is refused below.
    manager.SetClearanceLevels(1.0, 1.5, 5.0, 4); // 1.5, 2, 3, 5
    // A request is served from the first level that is no smaller: 1.6 gets 2.0, and 3.0 stays at
    // 3.0. Beyond the last level it is served as it is, like 6.25.
    const double cases[][2] = {{0.2, 1.5}, {1.5, 1.5}, {1.6, 2.0}, {3.0, 3.0}, {3.01, 5.0}, {6.25, 6.25}};
    for (const auto& [wanted, served] : cases)
        EXPECT_NEAR(GetGrowth(manager.GetClearanceTool({1.0, wanted + 1.0, wanted + 1.0}, 0.0)), served, 1e-5);
    EXPECT_MESSAGE(manager.GetClearanceTool({0.0, 1.0, 1.1}, 0.0),
                   L"cc::kxCollOpToolParams::GetOffsetValue: Can't get common offset, XY and Z offsets are different");
    EXPECT_THROW(manager.SetClearanceLevels(1.0, 1.0, 5.0, 4), misc::kxException);

    const auto leaning = manager.GetClearanceTool({}, 2.00004);
    EXPECT_GT(GetRadius(leaning->GetPart(HOLDER_PART)), 21.0);
    // Angles this close share a tool, but only for the same offsets.
    EXPECT_EQ(manager.GetClearanceTool({}, 2.00009), leaning);
    EXPECT_NE(manager.GetClearanceTool({0.0, 1.0, 1.0}, 2.00009), leaning);
}
