/*
 * Tests collision checks between one tool and a floor, at rest and along a move. The fixture hands
 * the tool's leaf and the floor's solid to a static checker, and that checker together with a
 * swept motion check to a dynamic one. The tests place the leaf or feed in moves through visitors,
 * run a check, and read the depth from the event that comes back.
 */
#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"
#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"
#include "kxOrvexCollisionChecker/pairs/kxDynamicCollisionChecker.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"

using namespace host;
using Creator = kxSolidCollObjectCreator;

namespace
{

/// A mill over a floor whose top is at z = 0.
class PairCheckers : public testing::Test
{
protected:
    void MoveTool(const Matrix& start, const Matrix& end)
    {
        // The count is raised first, so the move and the updater carry the same new number. The
        // floor gets the empty move.
        const ObjectMove move{start, end, ++check}, none;
        kxTransformCollisionCheckerUpdater updater(move, none, check, FollowedMoves::All);
        dynamic.AcceptVisitor(updater);
    }
    static double GetDepth(const kxCollisionChecker::Event& event)
    {
        // The cast to a reference throws on an event of another kind, so a mere proximity event
        // cannot pass for a depth.
        return dynamic_cast<const kxOrvexCollisionEvent&>(*event).GetLeftMargin();
    }

    // Members are built in the order of declaration, and later ones take earlier ones, so this
    // order must stay.
    const Tool tool = BareMill();
    const Mesh floor = Block({-10, -10, -50}, {10, 10, 0});
    const ObjectLeaf leaf = Creator::CreateToolObjects(tool, L"T", 0.01, 0.1, false, false, {1, 2}).leaves.at(0);
    const collision::ObjectPointer floorObject = Creator::CreateMeshObject(floor, L"floor");
    const misc::kxAutoPointer<kxStaticCollisionChecker> atRest{new kxStaticCollisionChecker(
        leaf.object, floorObject, leaf.depthObjects, 0.1, ProximityThresholdFactory::Create(3.0))};
    SweptMesh swept{*floor};
    SweptTool sweptTool{tool};
    kxDynamicCollisionChecker dynamic{
        atRest, misc::kxAutoPointer(new kxToolMotionCheck(sweptTool, 15, swept, 0.1, {1, 2}, nullptr, 0.1))};
    std::uint64_t check = 0;
};

} // namespace

TEST_F(PairCheckers, StepsGiveTheDeepestCollisionAndPutTheObjectsBack)
{
    const ObjectLeaf::Placement home(At(0, 0, 40));
    leaf.Place(home);
    EXPECT_FALSE(atRest->CheckSteps({}));
    EXPECT_FALSE(atRest->CheckSteps({At(0, 0, 9), At(0, 0, 4)}));
    // The proximity threshold is 3: heights 9 and 4 gave nothing, while 2 gives a warning.
    EXPECT_TRUE(dynamic_cast<kxOrvexProximityEvent*>(atRest->CheckSteps({At(0, 0, 2), At(0, 0, 9)}).Get()));
    // -0.5 stays short of depth 1, and -1.5 passes 1 but not 2. The result is 1 although the last
    // step is shallower.
    EXPECT_EQ(GetDepth(atRest->CheckSteps({At(0, 0, 2), At(0, 0, -0.5f), At(0, 0, -1.5f), At(0, 0, -0.2f)})), 1);
    EXPECT_EQ(leaf.object->GetPlacement(), home);
    EXPECT_FALSE(atRest->CheckAtDepth(2));
    EXPECT_MESSAGE(atRest->CheckAtDepth(3), L"Invalid additional depth threshold index specified");
}

TEST_F(PairCheckers, InterpolationSamplesAMoveUntilTheToolIsChanged)
{
    dynamic.SetInterpolate(true);
    MoveTool(At(0, 0, 50), At(0, 0, 50));
    EXPECT_FALSE(dynamic.Check(false));
    // The counts fit steps of 3: a length of 60 takes 20 steps, hence 21 placements with both
    // ends, and 29.9 rounds up to 10 steps. A length of 3000 would take 1000, but gets 500.
    for (const auto& [length, placements] : {std::pair(29.9f, 11u), {3000, 501}, {60, 21}})
    {
        MoveTool(At(-length / 2, 0, -1.5f), At(length / 2, 0, -1.5f));
        EXPECT_EQ(dynamic.GetMotionCheck().GetInterpolationSteps().size(), placements);
        EXPECT_EQ(GetDepth(dynamic.Check(false)), 1);
    }

    MoveTool(At(0, 0, -9), At(20, 0, -55));
    // The tool changes after the move was set, so the check applies the new tool to a move given
    // for the old one.
    dynamic.ChangeTool(Mill());
    EXPECT_EQ(GetDepth(dynamic.Check(false)), 2) << "the new tool's holder";
    const Tool hair(new cadcam::kxEndMill(0.2, cadcam::kxHolderDefinition<double>(metric), 9, 9,
                                          cadcam::kxArborDefinition<double>(metric), metric));
    EXPECT_CODE(dynamic.ChangeTool(hair), 191);
    kxInterpolationChecker sampler({});
    EXPECT_CODE(dynamic.AcceptVisitor(sampler), 192);
    // The cast picks the overload for the base class, which refuses even a dynamic checker.
    EXPECT_CODE(sampler.Visit(static_cast<kxCollisionChecker&>(dynamic)), 177);
}

TEST_F(PairCheckers, OtherSolidsReplaceThoseAtRest)
{
    leaf.Place(ObjectLeaf::Placement(At(0, 0, 40)));
    const auto ball = Creator::CreateShapeObject(Ball(1), L"ball");
    kxSolidCollisionCheckerUpdater updater(kxStaticCollisionChecker(ball, floorObject, 0, nullptr));
    // The dynamic checker comes first: the static one it was built from must still find nothing
    // after that update.
    for (kxCollisionChecker* checker : std::initializer_list<kxCollisionChecker*>{&dynamic, atRest.Get()})
    {
        EXPECT_FALSE(checker->Check(true));
        checker->AcceptVisitor(updater);
        EXPECT_EQ(checker->Check(true)->GetFirstObjectId(), L"ball");
    }
}
