/*
 * Checks collision and near-miss reports for milling tools, meshes and balls against distances
 * worked out by hand. A typical test builds a Machine, adds objects, pairs them, moves one, and
 * compares the returned Events with a literal list of names, margins and levels. Order matters
 * throughout: tolerance, part distances and replaced objects act differently depending on whether
 * the object or pair was already there. The Pairs tests run twice, with the fixture's parameter
 * choosing the mode, while the others set up their own Machine. Many placements lie just either
 * side of a limit, so changing a coordinate or a tool size can turn an expectation around.
 */
#include "kxOrvexCollisionChecker/ProximityThreshold.h"
#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"

#include <limits>

using namespace host;

namespace
{

using Point = Checker::Point;

// These are the names that events carry when a tool is reported part by part; a tool reported as a
// whole appears as plain "T".
const std::string flute = "T (Flute Part)", shaft = "T (Shaft Part)", arbor = "T (Arbor Part)",
                  holder = "T (Holder Part)";

/// Every test runs at rest and swept; where the tool stands still, both must say the same.
class Pairs : public testing::TestWithParam<bool>
{
protected:
    // The parameter fills both mode flags, so a test built on this must give the same answer for
    // false and true.
    static Machine MakeMachine(bool perPart, double safetyDistance = 0)
    {
        return Machine(0.01, {}, GetParam(), GetParam(), safetyDistance, perPart);
    }
    // Start and end placement are equal, so a sweep covers no distance. Fields that may differ
    // between the modes are overwritten before comparing, which is why expected warnings here end
    // in -1 and expected collisions leave their margin and level at the defaults. A test that
    // cares about those fields has to call Check itself.
    static Events Standing(Machine& machine, const Matrix& placement)
    {
        machine.ObjectChanged(L"T", placement, placement);
        Events events = machine.Check();
        for (Heard& heard : events)
            if (heard.isCollision)
                heard.from = heard.level = 0; // a sweep names the tolerance as its left margin
            else
                heard.level = -1;
        return events;
    }
};

} // namespace

INSTANTIATE_TEST_SUITE_P(AtRestAndSwept, Pairs, testing::Bool());

TEST_P(Pairs, EachPartKeepsItsOwnDistance)
{
    Machine machine = MakeMachine(false, 7);
    // The three values belong to holder, arbor and shaft in that order, as the table below pairs
    // them. The flute gets none, and the general distance of 7 is still returned by the getter but
    // does not widen the pair's zones.
    machine.SetToolPartSafetyDistances(misc::kxAutoPointer(new Checker::ToolPartSafetyDistances{2, 1, 0.5}));
    EXPECT_EQ(machine.GetSafetyDistance(), 7);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"pin", Block({0, -1, -1}, {50, 1, 1}));
    machine.AddCollisionPair(L"T", L"pin");

    // Each row holds a radius of the tool and a height at which that radius is found. Moving the
    // tool down by the height brings that part level with the pin, whose end face is at x = 0.
    const struct
    {
        std::string part;
        float radius, height, distance;
    } parts[] = {{shaft, 5, 30, 0.5}, {arbor, 8, 45, 1}, {holder, 20, 65, 2}};
    for (const auto& [part, radius, height, distance] : parts)
    {
        // For the holder this is x = -22.01, a gap of 2.01 against a distance of 2, so nothing is
        // heard. The next placement leaves 1.99 and warns, and the third overlaps by 0.03, more
        // than the tolerance of 0.01.
        EXPECT_EQ(Standing(machine, At(-radius - distance - 0.01f, 0, -height)), Events{});
        EXPECT_EQ(Standing(machine, At(-radius - distance + 0.01f, 0, -height)),
                  Events{Warning(part, "pin", distance, -1)});
        EXPECT_EQ(Standing(machine, At(-radius + 0.03f, 0, -height)), (Events{{part, "pin"}}));
    }
    // The pin now lies 15 from the tool axis, within the holder's radius of 20, and takes up tool
    // heights 46.1 to 48.1. The distance that counts is therefore the one along the axis, up to
    // the holder's underside.
    EXPECT_EQ(Standing(machine, At(-15, 0, -47.1f)), Events{Warning(holder, "pin", 2, -1)}) << "below its shoulder";
    // The flute only touches the pin here. Silence shows that neither the general 7 nor another
    // part's distance is applied to it.
    EXPECT_EQ(Standing(machine, At(-5, 0, -10)), Events{});
    EXPECT_EQ(Standing(machine, At(-4.97f, 0, -10)), (Events{{flute, "pin"}}));

    // Clearing the part distances resets the general distance to 0 but leaves the existing pair as
    // it is. The holder, 1 away from the pin, still warns at 2 until the tool is added again.
    machine.SetToolPartSafetyDistances(nullptr);
    EXPECT_EQ(machine.GetSafetyDistance(), 0);
    EXPECT_EQ(Standing(machine, At(-21, 0, -65)), Events{Warning(holder, "pin", 2, -1)});
    machine.AddObject(L"T", Mill(), 0.01);
    EXPECT_EQ(Standing(machine, At(-21, 0, -65)), Events{});
    EXPECT_EQ(Standing(machine, At(-19, 0, -65)), (Events{{holder, "pin"}}));
}

TEST_P(Pairs, IgnoredPartsStayWithTheToolWhicheverWayItWasPaired)
{
    Machine machine = MakeMachine(false);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"plate", Block({-50, -50, -1}, {50, 50, 0}));
    machine.AddCollisionPair(L"plate", L"T");
    const Events hit{{"plate", "T"}};
    EXPECT_EQ(Standing(machine, At(0, 0, -5)), hit);

    // The pair was added as plate and T, but the arguments here come as T and plate. The part
    // masks must follow the objects they are given with, not the order of the pair.
    machine.SetIgnoreObjectParts(L"T", L"plate", cadcam::CUTTING_PART, 0);
    EXPECT_EQ(Standing(machine, At(0, 0, -5)), Events{});
    // Setting a distance afterwards must not bring the ignored flute back, so the plunge of 5
    // stays silent.
    machine.SetSafetyDistances(L"T", L"plate", std::vector{3.0});
    EXPECT_EQ(Standing(machine, At(0, 0, -5)), Events{});
    // The plate's edge is at x = 50 and the tool's radius there is 5, which leaves a gap of 2,
    // inside the distance of 3. The plate is level with tool heights 24 to 25, above the ignored
    // cutting part.
    EXPECT_EQ(Standing(machine, At(57, 0, -25)), Events{Warning("plate", "T", 3, -1)});
    EXPECT_EQ(Standing(machine, At(0, 0, -25)), hit);

    machine.SetIgnoreObjectParts(L"plate", L"T", 0, cadcam::ALL_TOOL_PARTS);
    EXPECT_EQ(Standing(machine, At(0, 0, -25)), Events{});
    // This lifts the ignoring from the cutting part even though it was set through the mask of all
    // parts, so the shallow plunge counts again.
    machine.SetIgnoreToolCuttingParts(L"plate", L"T", false);
    EXPECT_EQ(Standing(machine, At(0, 0, -5)), hit);
}

TEST_P(Pairs, SurviveAChangeToAToolWithFewerPartsButLoseTheirDistances)
{
    Machine machine = MakeMachine(true);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"wall", Block({0, -50, -100}, {1, 50, 100}));
    machine.AddCollisionPair(L"T", L"wall", 3.0);
    // With the axis 10 from the wall, the arbor of radius 8 leaves 2 and warns, and the holder of
    // radius 20 collides. Flute and shaft leave 5, more than the distance of 3, and stay silent.
    EXPECT_EQ(Standing(machine, At(-10, 0, 0)), (Events{Warning(arbor, "wall", 3, -1), {holder, "wall"}}));

    // The pair is switched off before the tool is replaced, yet collisions are expected
    // afterwards: adding the new tool makes the pair count again. The gap of 1 at x = -6 no longer
    // warns, as the distance of 3 went with the old tool.
    machine.EnableCollisionPair(L"T", L"wall", false);
    machine.AddObject(L"T", BareMill(), 0.01);
    EXPECT_EQ(Standing(machine, At(-6, 0, 0)), Events{});
    EXPECT_EQ(Standing(machine, At(-4, 0, 0)), (Events{{flute, "wall"}, {shaft, "wall"}}));

    // Replacing the wall must swap its shape inside the existing pairs. The old place at x = 0 is
    // free now, and at 16 the tool reaches to 21, past the new face at 20, with both of its parts.
    machine.AddObject(L"wall", Block({20, -50, -100}, {21, 50, 100}));
    EXPECT_EQ(Standing(machine, At(-4, 0, 0)), Events{});
    EXPECT_EQ(Standing(machine, At(16, 0, 0)).size(), 2u);
}

TEST_P(Pairs, AWholeToolIsWholeWhateverItIsCalled)
{
    Machine machine = MakeMachine(false);
    // The object's name contains the name of a part. Only the holder reaches the wall at x = 15,
    // so the collision would be missed if the name made the whole tool count as a flute.
    machine.AddObject(L"Flute Part 3", Mill(), 0.01);
    machine.AddObject(L"wall", Block({15, -50, 0}, {16, 50, 100}));
    machine.AddCollisionPair(L"Flute Part 3", L"wall");
    EXPECT_EQ(machine.Check().size(), 1u);
}

TEST_P(Pairs, ADistanceAlongAnyAxisWarns)
{
    // Each case has a distance of 5 on a single axis and a gap of 2 along it. For x that is 23
    // less the holder's radius of 20 and the cube's half width of 1.
    const std::pair<Point, Matrix> cases[] = {
        {{5, 0, 0}, At(-23, 0, -70)}, {{0, 5, 0}, At(0, -23, -70)}, {{0, 0, 5}, At(0, 0, 3)}};
    for (const auto& [distances, placement] : cases)
    {
        Machine machine = MakeMachine(false);
        machine.AddObject(L"T", Mill(), 0.01);
        machine.AddObject(L"cube", Block({-1, -1, -1}, {1, 1, 1}));
        machine.AddCollisionPair(L"T", L"cube", std::vector{distances});
        const Events events = Standing(machine, placement);
        ASSERT_EQ(events.size(), 1u);
        EXPECT_FALSE(events[0].isCollision);
    }
}

TEST_P(Pairs, OnlyThresholdsBeyondTheToleranceCount)
{
    Machine machine(0.01, {0.1, 1}, GetParam(), GetParam(), 0, false);
    machine.AddObject(L"floor", Block({-50, -50, -10}, {50, 50, 0}));
    const auto check = [&](float depth)
    {
        machine.ObjectChanged(L"T", At(0, 0, -depth), At(0, 0, -depth));
        return machine.Check();
    };
    // The tolerance is raised before the tool is added, so the old threshold of 0.1 now lies below
    // it. A depth of 0.3 stays silent, but 0.1 still counts in the numbering, which is why 0.7 is
    // level 2 and not 1.
    machine.SetCollisionDetectionTolerance(0.5, machine.GetAdditionalDepthThresholds());
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddCollisionPair(L"T", L"floor");
    machine.Check();
    EXPECT_EQ(check(0.3f), Events{});
    EXPECT_EQ(check(0.7f), (Events{{"T", "floor", true, 0.5, 1, 2}}));
    EXPECT_EQ(check(1.5f), (Events{{"T", "floor", true, 1, 0, 3}}));
}

TEST_P(Pairs, BadInputLeavesTheSceneAsItWas)
{
    Machine machine = MakeMachine(false);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"plate", Block({-50, -50, -1}, {50, 50, 0}));
    machine.AddCollisionPair(L"T", L"plate", 2.0);
    machine.ObjectChanged(L"T", At(0, 0, 1));

    const float nan = std::numeric_limits<float>::quiet_NaN();
    // One matrix flattens the z axis and the other has its translation in the wrong place after
    // transposing, so neither is a rigid placement although all their numbers are finite.
    Matrix flat;
    flat(2, 2) = 0;
    Matrix transposed = At(0, 0, 9);
    transposed.Transpose();
    for (const Matrix& bad :
         {At(nan, 0, 0), At(0, std::numeric_limits<float>::infinity(), 0), At(1e20f, 0, 0), flat, transposed})
    {
        EXPECT_THROW(machine.ObjectChanged(L"T", bad), misc::kxException);
        int last = -1;
        // The plate's move is valid and comes first in the same step. It must not be carried out
        // when the tool's placement is refused, or the warnings checked at the end would be gone.
        EXPECT_THROW(machine.SimulateMotion({{{L"plate", At(0, 0, -99)}, {L"T", bad}}}, {}, last), misc::kxException);
        EXPECT_EQ(last, -1);
    }
    Mesh broken = Block({0, 0, 0}, {1, 1, 1});
    broken->SetPoint(3, {0, nan, 0}, false);
    EXPECT_THROW(machine.AddObject(L"plate", broken), misc::kxException);
    broken = Block({0, 0, 0}, {1, 1, 1});
    broken->ChangeTriangles()[5].points[1] = 8;
    EXPECT_THROW(machine.AddObject(L"new", broken), misc::kxException);
    EXPECT_THROW(machine.AddObject(L"plate", Ball(nan)), misc::kxException);
    EXPECT_THROW(machine.SetCollisionDetectionTolerance(nan, {}), misc::kxException);
    EXPECT_MESSAGE(machine.AddObject(L"T", Mill(), 0.01, {0.009}),
                   L"Additional depth thresholds need to be larger than the collision detection tolerance");
    for (const double bad : {-1.0, double(nan)})
        EXPECT_MESSAGE(machine.SetSafetyDistances(L"T", L"plate", std::vector{bad}),
                       L"Negative proximity thresholds are not allowed!");
    EXPECT_THROW(machine.SetSafetyDistances(L"T", L"plate", std::vector{1e16}), misc::kxException);
    EXPECT_CODE(machine.AddCollisionPair(L"T", L"T"), 52);
    EXPECT_THROW(machine.AddCollisionPair(L"T", L"new"), kxCollisionCheckFormatException);
    EXPECT_MESSAGE(machine.SetSafetyDistances(L"a", L"b", std::vector{1.0}),
                   L"Given collision pair for setting proximity threshold does not exist!");
    EXPECT_MESSAGE(machine.SetIgnoreObjectParts(L"T", L"b", 1, 1),
                   L"Given collision pair for setting ignore object parts does not exist!");
    // A tolerance of 30 exceeds even the holder's radius of 20, so the new tool cannot be built.
    // The tool added earlier has to stay in use, as the last checks show.
    machine.SetCollisionDetectionTolerance(30, {});
    EXPECT_THROW(machine.AddObject(L"T", Mill(), 0.01), misc::kxException) << "nothing of it is left";

    EXPECT_FALSE(machine.IsObjectEnabled(L"new"));
    // The tool still stands 1 above the plate with a distance of 2, so this one warning shows that
    // objects, placements, pair and distance all outlived the refused calls.
    EXPECT_EQ(machine.Check(true), Events{Warning("T", "plate", 2, 0)});
    EXPECT_EQ(Standing(machine, At(0, 0, 1)), Events{Warning("T", "plate", 2, -1)});
    EXPECT_EQ(Standing(machine, At(0, 0, 3)), Events{});
}

TEST(TwoTools, MeetPartByPartAndKeepTheirOwnIgnoredParts)
{
    Machine machine(0.01, {}, true, true, 0, true);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"U", BareMill(), 0.01);
    machine.AddCollisionPair(L"T", L"U");
    // The holder's radius of 20 and the bare mill's 5 touch at 25. The mill starts at height 45 of
    // T, so its flute and its shaft both pass beside the holder.
    EXPECT_EQ(machine.CheckWith(L"U", At(25.01f, 0, 45)), Events{});
    const Events both{{holder, "U (Flute Part)"}, {holder, "U (Shaft Part)"}};
    EXPECT_EQ(machine.CheckWith(L"U", At(24.9f, 0, 45)), both);
    // U is named first here although the pair was added as T and U. Its ignored flute drops out,
    // while ignoring the arbor of T changes nothing because only the holder is touched.
    machine.SetIgnoreObjectParts(L"U", L"T", cadcam::CUTTING_PART, cadcam::ARBOR_PART);
    EXPECT_EQ(machine.Check(), Events{both[1]});
    // Several part combinations were checked, but they count as the single pair that was added.
    EXPECT_EQ(machine.RemoveCollisionPairsInvolvingGivenObject(L"U").size(), 1u);
}

TEST(TwoTools, KeepTheLargerDistanceOfTheirParts)
{
    for (const bool isHolderFirst : {false, true})
    {
        Machine machine(0.01, {}, 0, false);
        machine.SetToolPartSafetyDistances(misc::kxAutoPointer(new Checker::ToolPartSafetyDistances{2, 1, 0.5}));
        machine.AddObject(L"T", Mill(), 0.01);
        machine.AddObject(L"U", BareMill(), 0.01);
        // The pair is added in both orders, since the larger distance must win whichever tool
        // comes first. At 26.9 the gap is 1.9, inside the holder's 2, and at 27.1 it is 2.1.
        isHolderFirst ? machine.AddCollisionPair(L"T", L"U") : machine.AddCollisionPair(L"U", L"T");
        // The flute of U, which has no distance of its own, beside the holder of T.
        EXPECT_EQ(machine.CheckWith(L"U", At(26.9f, 0, 65)).size(), 1u) << isHolderFirst;
        EXPECT_EQ(machine.CheckWith(L"U", At(27.1f, 0, 65)), Events{}) << isHolderFirst;
    }
}

TEST(Depths, GradeACollision)
{
    Machine machine(0.1, 0, false);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"floor", Block({-50, -50, -10}, {50, 50, 0}));
    machine.AddCollisionPair(L"T", L"floor");
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -0.09f)), Events{});
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -0.15f)), (Events{{"T", "floor", true, 0.1, 0.2, 1}}));
    // The margin is written as 3 * 0.1 because that product is not the same double as 0.3, and the
    // comparison is with the computed threshold. An upper margin of 0, as in the deepest case,
    // means that no further threshold follows.
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -0.25f)), (Events{{"T", "floor", true, 0.2, 3 * 0.1, 2}}));
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -0.9f)), (Events{{"T", "floor", true, 3 * 0.1, 1, 3}}));
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -2)), (Events{{"T", "floor", true, 1, 0, 4}}));

    // Enough to be built in parallel; the bare mill is gone at 5.
    std::set<double> many;
    for (int i = 1; i <= 40; ++i)
        many.insert(0.25 * i);
    machine.AddObject(L"T", BareMill(), 0.01, many);
    // The margins come from the forty thresholds given with the tool, but the level remains 4, the
    // one that depths beyond 1 have above, rather than the place among the forty.
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -3.1f)), (Events{{"T", "floor", true, 3, 3.25, 4}}));
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -9)).at(0).to, 0);
}

TEST(Depths, AToleranceThatIsRaisedBeforeAPairIsAddedHidesNoCollision)
{
    Machine machine(0.01, {0.1, 1}, 0, false);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"floor", Block({-50, -50, -10}, {50, 50, 0}));
    machine.SetCollisionDetectionTolerance(0.5, {1});
    machine.AddCollisionPair(L"T", L"floor");
    // The tool was added under the tolerance of 0.01, so a depth of 0.05 still counts after the
    // tolerance is raised to 0.5. The event carries the new margins, though the real depth is
    // below the lower one.
    EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, -0.05f)), (Events{{"T", "floor", true, 0.5, 1, 1}}));
}

TEST(Depths, ANegativeToleranceKeepsTheToolAway)
{
    for (const bool swept : {false, true})
    {
        Machine machine(-0.5, {}, swept, swept, 0.1, false);
        machine.AddObject(L"T", Mill(), 0.01);
        machine.AddObject(L"floor", Block({-50, -50, -10}, {50, 50, 0}));
        machine.AddCollisionPair(L"T", L"floor");
        // The tolerance of -0.5 makes a gap of 0.4 a collision. A gap of 0.7 is free even if the
        // safety distance of 0.1 is added on top, which reaches 0.6.
        EXPECT_EQ(machine.CheckWith(L"T", At(0, 0, 0.7f)), Events{});
        EXPECT_TRUE(machine.CheckWith(L"T", At(0, 0, 0.4f)).at(0).isCollision);
    }
    // For a negative tolerance the factors divide instead of multiplying: -1 / 2 gives -0.5 and -1
    // / 10 gives -0.1, so the thresholds lie between the tolerance and 0.
    EXPECT_EQ(kxCollisionCheckHelper::GetAdditionalDepthThresholds(-1, {2, 10}), (std::set{-0.5, -0.1}));
}

TEST(Depths, APartTooThinForTheToleranceIsNamed)
{
    for (const bool perPart : {false, true})
    {
        Machine machine(0.6, {}, 0, perPart);
        machine.RegisterNotificationHandler(misc::kxAutoPointer(new Ear), true);
        machine.RegisterNotificationHandler(misc::kxAutoPointer(new Ear));
        const Tool needle(new cadcam::kxEndMill(1, cadcam::CreateHolderFromCylinder(40, 30, metric), 20, 20,
                                                cadcam::kxArborDefinition<double>(metric), metric));
        machine.AddObject(L"T", needle, 0.01);
        // The flute is too thin to survive a tolerance of 0.6 and is named by its part even when
        // the tool is reported as a whole. The rest of the tool is still checked, so the wall at x
        // = 15 is hit.
        EXPECT_EQ(machine.ear->unchecked, std::set<misc::kxstring>{L"T (Flute Part)"});
        machine.AddObject(L"wall", Block({15, -50, 0}, {16, 50, 100}));
        machine.AddCollisionPair(L"T", L"wall");
        EXPECT_EQ(machine.Check().size(), 1u);
    }
}

TEST(Zones, TheInnermostIsReportedUnderItsPlaceInTheList)
{
    Machine machine(0.01, {}, 0, false);
    machine.AddObject(L"a", Ball(1));
    machine.AddObject(L"b", Ball(2));
    // The list is unsorted and holds a zero, which makes no zone but keeps its place. The balls
    // touch at 3, so at 4 the gap is 1: inside the zones of 4 and 2, and reported as 2 at index 3.
    machine.AddCollisionPair(L"a", L"b", std::vector{0.5, 0.0, 4.0, 2.0});
    EXPECT_EQ(machine.CheckWith(L"b", At(7.01f, 0, 0)), Events{});
    EXPECT_EQ(machine.CheckWith(L"b", At(6.99f, 0, 0)), Events{Warning("a", "b", 4, 2)});
    EXPECT_EQ(machine.CheckWith(L"b", At(0, 3.4f, 0)), Events{Warning("a", "b", 0.5, 0)});
    EXPECT_EQ(machine.CheckWith(L"b", At(0, 0, 4)), Events{Warning("a", "b", 2, 3)});
    // An overlap of 0.001 is below the tolerance of 0.01 and still counts between these two
    // objects.
    EXPECT_EQ(machine.CheckWith(L"b", At(0, 0, 2.999f)), (Events{{"a", "b"}}));
}

TEST(Zones, PerAxisNeedNotEncloseEachOther)
{
    Machine machine(0.01, {}, 0, false);
    machine.AddObject(L"ball", Ball(1));
    machine.AddObject(L"block", Block({-10, -10, -10}, {10, 10, 10}));
    machine.AddCollisionPair(L"ball", L"block", std::vector<Point>{{4, 1, 0}, {1, 3, 0}});
    EXPECT_EQ(machine.CheckWith(L"ball", At(14.9f, 0, 0)), Events{Warning("ball", "block", 4, 0)});
    // The gap of 2.9 along y is inside the second zone's 3, yet the event names 1: the distance it
    // carries is the zone's x value.
    EXPECT_EQ(machine.CheckWith(L"ball", At(0, 13.9f, 0)), Events{Warning("ball", "block", 1, 1)});
    for (const Matrix& free : {At(15.1f, 0, 0), At(0, 14.1f, 0), At(0, 0, 11.1f)})
        EXPECT_EQ(machine.CheckWith(L"ball", free), Events{});
    EXPECT_EQ(machine.CheckWith(L"ball", At(0, 0, 10.9f)), (Events{{"ball", "block"}}));
}

TEST(Zones, PerAxisKeepTheirAxesWhenAnObjectIsReplaced)
{
    // The distance of 4 is along the axis x of whatever leads.
    const std::vector<Point> zones{{4, 1, 1}};
    const Matrix turned = cadcam::MakeRotationMatrix<float>({0, 0, 1}, 90);
    const auto addMill = [](Machine& machine) { machine.AddObject(L"T", BareMill(), 0.01); };
    const auto addOther = [](Machine& machine, bool isMesh) {
        isMesh ? machine.AddObject(L"other", Block({-1, -1, 1}, {1, 1, 9})) : machine.AddObject(L"other", Ball(1));
    };
    for (const bool isMesh : {false, true})
        for (const auto& [isMillFirst, isMillNamedFirst] :
             {std::pair(false, false), {false, true}, {true, false}, {true, true}})
        {
            Machine machine(0.01, {}, 0, false);
            if (isMillFirst)
                addMill(machine);
            addOther(machine, isMesh);
            // If the mill was there first, this replaces it after the other object was added, and
            // it must keep its earlier place.
            addMill(machine);
            isMillNamedFirst ? machine.AddCollisionPair(L"T", L"other") : machine.AddCollisionPair(L"other", L"T");
            // A mesh leads whatever the order of adding; otherwise the object added first does.
            // The order of names in the pair has no say.
            const bool millLeads = isMillFirst && !isMesh;
            for (int round = 0; round < 3; ++round)
            {
                machine.SetSafetyDistances(L"T", L"other", zones);
                machine.ObjectChanged(L"T", turned);
                // The gap is 9 - 5 - 1 = 3 both ways, so only the axis with 4 warns. The mill is
                // turned by 90 degrees, which puts its x axis along the world's y: if it leads,
                // the warning moves from the first placement to the second.
                EXPECT_EQ(machine.CheckWith(L"other", At(9, 0, 0)).size(), millLeads ? 0u : 1u);
                EXPECT_EQ(machine.CheckWith(L"other", At(0, 9, 0)).size(), millLeads ? 1u : 0u);
                // Round 0 ends by replacing the mill and later rounds by replacing the other
                // object. Neither may change who leads in the next round, where distances and
                // placement are set anew.
                round == 0 ? addMill(machine) : addOther(machine, isMesh);
            }
        }
}

TEST(Zones, AreMeasuredFromTheToolAsItIs)
{
    Machine machine(0.5, {}, 0, false);
    machine.AddObject(L"T", BareMill(), 0.01);
    machine.AddObject(L"wall", Block({0, -50, -50}, {1, 50, 50}));
    machine.AddCollisionPair(L"T", L"wall", 1.0);
    // The gap from the real radius of 5 is 0.8, inside the distance of 1. Measured from a tool
    // shrunk by the tolerance of 0.5 it would be 1.3, and the warning would be lost.
    EXPECT_EQ(machine.CheckWith(L"T", At(-5.8f, 0, 0)), Events{Warning("T", "wall", 1, 0)});
    EXPECT_EQ(machine.CheckWith(L"T", At(-6.1f, 0, 0)), Events{});
}

TEST(Zones, AreOrderedFromTheOutside)
{
    const auto zones = ProximityThresholdFactory::Create(std::vector{1.0, 0.0, 2.0, 1.0});
    // Zones run from largest to smallest and remember their place in the input. The zero is
    // dropped, and of the two equal distances the later one comes first, giving places 2, 3, 0.
    for (const auto& [index, place] : {std::pair(0, 2), {1, 3}, {2, 0}})
        EXPECT_EQ(zones->GetZone(index).zoneIdx, place);
    EXPECT_MESSAGE(zones->GetZone(3), L"Index exceeds proximity threshold size");
    EXPECT_EQ(ProximityThresholdFactory::Create(Point(2, 4, 6))->GetZoneMargins(2).at(0), Point(2, 3, 4));
    EXPECT_FALSE(ProximityThresholdFactory::Create(std::vector{0.0, 0.0}));
}

TEST(SpatialInformation, GivesThePointsInTheOrderOfTheQuestion)
{
    Machine machine(0, {}, 0, true);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.AddObject(L"ball", Ball(1));
    machine.ObjectChanged(L"ball", At(25, 0, 60));
    // Both objects exist but are not paired yet, which has an error code of its own, distinct from
    // that for an unknown name.
    EXPECT_CODE(machine.GetSpatialInformation(L"T", L"ball"), 193);
    try
    {
        machine.GetSpatialInformation(L"T", L"nobody");
        ADD_FAILURE();
    }
    catch (const kxOrvexCollisionCheckException& error)
    {
        EXPECT_EQ(error.GetErrorCode(), 190u);
        EXPECT_EQ(error.GetMessage(), L"Specified object does not exist");
        EXPECT_EQ(error.GetMessageBits(), (std::vector<misc::kxException::MessageBit>{{0, L"nobody"}}));
    }

    machine.AddCollisionPair(L"ball", L"T");
    const auto fromBall = machine.GetSpatialInformation(L"ball", L"T");
    EXPECT_NEAR(fromBall.distance, 4, 1e-4);
    EXPECT_TRUE(fromBall.firstPoint.IsWithinDistance({24, 0, 60}, 0.02));
    EXPECT_TRUE(fromBall.secondPoint.IsWithinDistance({20, 0, 60}, 0.02));
    // The pair was added as ball and T. Asking the other way round must swap the points, so the
    // first now lies on the holder at x = 20, not on the ball at 24.
    EXPECT_TRUE(machine.GetSpatialInformation(L"T", L"ball").firstPoint.IsWithinDistance({20, 0, 60}, 0.02));
}
