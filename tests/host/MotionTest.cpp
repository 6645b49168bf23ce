/*
 * Checks what a collision check reports about the way between two placements, not just about its
 * end. The fixture leaves a mill at x = -50, already checked once, with a thin wall at 0; a test
 * then gives new placements and compares the events of the next check. A check that succeeds uses
 * up the move, whereas one that throws leaves it for the next. The last test stands apart and
 * compares sweeps over a wavy mesh with many checks at rest along the same way.
 */
#include "cadcam/tools/special/SawingTools.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/Placements.h"

using namespace host;

namespace
{

using Placement = cadcam::kxMatrix<double, 4, 4>;
using Point = Checker::Point;

/// A mill, and a thin wall at x = 0.
class Motion : public testing::Test
{
protected:
    Motion()
    {
        machine.AddObject(L"T", BareMill(), 0.01);
        machine.AddObject(L"wall", Block({0, -100, -100}, {0.1f, 100, 100}));
        machine.AddCollisionPair(L"T", L"wall");
        // Both placements come before the first check, so the step from 50 to -50 crosses the wall
        // unheard. The start matrix here is all zeros, which is no placement, and it does no harm
        // for the same reason.
        machine.ObjectChanged(L"T", Matrix(decltype(Matrix::values){}), At(50, 0, 0));
        EXPECT_EQ(machine.CheckWith(L"T", At(-50, 0, 0)), Events{}) << "the way to the first check isn't swept";
    }

    Machine machine{0.01, {1, 2}, true, true, 0, false};
    // The depth isn't limited by the wall's 0.1: a mill that passes right through is deeper than
    // the last threshold, 2, which gives level 3.
    const Events through{{"T", "wall", true, 2, 0, 3}};
};

} // namespace

TEST_F(Motion, ARapidMoveThroughAThinWallIsReported)
{
    machine.ObjectChanged(L"T", At(50, 0, 0));
    // Both ends of the way are free, so a check at rest finds nothing, and it leaves the move for
    // the swept check below.
    EXPECT_EQ(machine.Check(true), Events{});
    EXPECT_EQ(machine.Check(), through);
    EXPECT_EQ(machine.Check(), (Events{{"T", "wall"}})) << "asked again";
    EXPECT_EQ(machine.CheckWith(L"T", At(50, 0, 0)), Events{});

    // An explicit start replaces the place where the mill stood, 50. Its side ends 1.5 beyond the
    // wall's face, between the thresholds 1 and 2; a way from 50 would have gone deeper than 2.
    machine.ObjectChanged(L"T", At(-50, 0, 0), At(-3.5f, 0, 0));
    EXPECT_EQ(machine.Check(), (Events{{"T", "wall", true, 1, 2, 2}}));
}

TEST_F(Motion, AFinishedMoveIsNotSweptAgainWhenTheOtherMoves)
{
    EXPECT_EQ(machine.CheckWith(L"T", At(50, 0, 0)), through);
    // If the mill's way from -50 to 50 were still pending, this small step of the wall would
    // report it again. In the next line the wall itself passes the resting mill at 50.
    EXPECT_EQ(machine.CheckWith(L"wall", At(1, 0, 0)), Events{});
    EXPECT_EQ(machine.CheckWith(L"wall", At(99, 0, 0)), through);
    EXPECT_EQ(machine.CheckWith(L"T", At(51, 0, 0)), Events{});
}

TEST_F(Motion, AMeshThatIsAddedAnewTakesNoWayToItsPlace)
{
    machine.ObjectChanged(L"T", At(100, 0, 0), At(100, 0, 0));
    machine.ObjectChanged(L"wall", At(200, 0, 0), At(200, 0, 0));
    EXPECT_EQ(machine.Check(), Events{});
    // A way from the origin to 200 would pass the mill at 100.
    machine.AddObject(L"wall", Block({0, -100, -100}, {0.1f, 100, 100}));
    EXPECT_EQ(machine.CheckWith(L"wall", At(200, 0, 0)), Events{});
}

TEST_F(Motion, AWarningNamesTheOutermostZoneOnce)
{
    machine.SetSafetyDistances(L"T", L"wall", std::vector{1.0, 4.0});
    // The gap of 0.5 lies within both distances. The sweep names 4 alone, while the check at rest
    // below names the inner one, 1.
    EXPECT_EQ(machine.CheckWith(L"T", At(-5.5f, 0, 0)), Events{Warning("T", "wall", 4, -1)});
    EXPECT_EQ(machine.Check(), Events{});
    EXPECT_EQ(machine.Check(true), Events{Warning("T", "wall", 1, 0)});
}

TEST_F(Motion, SimulationAnswersForItsLastStep)
{
    const Checker::Motion motion{{{L"T", At(-40, 0, 0)}}, {{L"T", At(40, 0, 0)}}, {{L"T", At(50, 0, 0)}}};
    int last = -1;
    EXPECT_FALSE(machine.SimulateMotion({}, {}, last));
    EXPECT_EQ(last, -1);
    EXPECT_TRUE(machine.SimulateMotion(motion, {true}, last));
    // The simulation stops at step 1, the way from -40 to 40. Without the stop it goes on to step
    // 2 and returns false, since that step is free.
    EXPECT_EQ(last, 1);
    machine.ear->events.clear();
    EXPECT_FALSE(machine.SimulateMotion(motion, {false}, last));
    EXPECT_EQ(last, 2);
    EXPECT_EQ(machine.ear->events.size(), 2u);
}

TEST_F(Motion, WhatCannotBeSweptIsRefusedNotCalledFree)
{
    const Tool saw(new cadcam::kxChainSawTool);
    try
    {
        machine.AddObject(L"T", saw, 0.01);
        ADD_FAILURE();
    }
    catch (const misc::kxException& error)
    {
        EXPECT_EQ(error.GetMessageBits().at(0).second,
                  L"The tool T can't be swept. Switch dynamic collision off while you add the tool or the pair");
    }
    machine.AddObject(L"saw", saw, 0.01);
    EXPECT_THROW(machine.AddCollisionPair(L"saw", L"wall"), misc::kxException);
    // The refused saw hasn't replaced the mill, which still sweeps through the wall.
    EXPECT_EQ(machine.CheckWith(L"T", At(50, 0, 0)), through);

    Matrix scaled = At(60, 0, 0);
    scaled(0, 0) = 2;
    EXPECT_THROW(machine.CheckWith(L"T", scaled), misc::kxException);
    // The scaled placement stays pending after the refusal, so a plain check fails as well.
    EXPECT_THROW(machine.Check(), misc::kxException);

    machine.SetDynamicCollisionEnabled(false);
    machine.RemoveObject(L"T");
    machine.AddCollisionPair(L"saw", L"wall");
    EXPECT_EQ(machine.Check().size(), 1u);
}

TEST_F(Motion, AToolThatIsThinnerThanARaisedToleranceIsRefused)
{
    machine.SetCollisionDetectionTolerance(6, {});
    // The refusal comes when the wall is added again, not when the tolerance is raised, and the
    // old mill and wall remain in use.
    EXPECT_CODE(machine.AddObject(L"wall", Block({0, -100, -100}, {0.1f, 100, 100})), 191);
    EXPECT_EQ(machine.CheckWith(L"T", At(50, 0, 0)).size(), 1u);
}

TEST_F(Motion, APairThatCannotBeCheckedSilencesNoOther)
{
    // Added first, so that it fails first.
    machine.RemoveCollisionPair(L"T", L"wall");
    machine.AddObject(L"U", BareMill(), 0.01);
    machine.AddCollisionPair(L"U", L"wall");
    machine.AddCollisionPair(L"T", L"wall", 1.0);
    machine.ObjectChanged(L"U", At(-50, 0, 0));
    EXPECT_EQ(machine.Check(), Events{});

    const auto expectFailure = [&](const Events& heard)
    {
        machine.ear->events.clear();
        try
        {
            machine.CheckCollision();
            ADD_FAILURE();
        }
        catch (const misc::kxException& error)
        {
            EXPECT_EQ(error.GetMessageBits().at(0).second, L"U, wall");
        }
        EXPECT_EQ(machine.ear->events, heard);
    };
    machine.ObjectChanged(L"T", At(50, 0, 0));
    // A half turn leads equally well either way round, and the sweep refuses it. The move stays
    // pending, so U fails again in the following checks while T is still reported.
    const Matrix upsideDown = At(50, 0, 0) * cadcam::MakeRotationMatrix<float>({1, 0, 0}, 180);
    machine.ObjectChanged(L"U", upsideDown);
    expectFailure(through);
    expectFailure({{"T", "wall"}});
    machine.ObjectChanged(L"T", At(-5.5f, 0, 0), At(-5.5f, 0, 0));
    expectFailure({Warning("T", "wall", 1, -1)});
    EXPECT_EQ(machine.CheckWith(L"U", upsideDown), Events{}) << "a new placement ends the move";
}

TEST_F(Motion, WhatAFailingHandlerHasKeptFromTheHostIsFoundAgain)
{
    struct Touchy : Ear
    {
        void OnProximityEvent(const kxOrvexProximityEvent&) override
        {
            // Disarmed before it throws, so the next check can deliver its events.
            if (std::exchange(isArmed, false))
                throw std::out_of_range("from the host");
        }
        bool isArmed = true;
    };
    machine.AddObject(L"U", BareMill(), 0.01);
    machine.AddCollisionPair(L"U", L"wall");
    machine.SetSafetyDistances(L"T", L"wall", std::vector{1.0});
    machine.ObjectChanged(L"U", At(-50, 0, 0));
    machine.Check();
    const misc::kxAutoPointer touchy(new Touchy);
    machine.RegisterNotificationHandler(touchy);

    machine.ObjectChanged(L"T", At(-5.5f, 0, 0));
    machine.ObjectChanged(L"U", At(50, 0, 0));
    EXPECT_THROW(machine.CheckCollision(), std::out_of_range);
    EXPECT_EQ(machine.Check(), (Events{Warning("T", "wall", 1, -1), {"U", "wall", true, 2, 0, 3}}));
    for (const bool threadSafe : {false, true})
    {
        machine.ThreadSafeNotification(threadSafe);
        touchy->isArmed = true;
        EXPECT_THROW(machine.CheckCollision(true), std::out_of_range);
        EXPECT_EQ(machine.Check(), (Events{{"U", "wall"}})) << "what a check at rest has lost is no move";
    }
}

TEST(Sweep, AgreesWithDenseChecksAtRest)
{
    // Between two samples no point of the tool travels further than the slack.
    constexpr double tolerance = 0.3, slack = 0.25;
    const Mesh waves = Waves(60, 200);
    const auto build = [&](Machine& machine)
    {
        machine.AddObject(L"T", Mill<cadcam::kxSpherMill>(), 0.01);
        machine.AddObject(L"waves", waves);
        machine.AddCollisionPair(L"T", L"waves");
        machine.Check();
    };
    // A tool counts as hit once it is deeper than the tolerance. A sweep that hits at 0.3 is still
    // at least 0.3 - 0.25 = 0.05 deep at a nearby sample, so the thick tool has to find it. Where
    // the sweep misses, the thin one at 0.31 may find nothing.
    Machine swept(tolerance, {}, true, true, 0, false), thin(tolerance + 0.01, {}, 0, false),
        thick(tolerance - slack, {}, 0, false);
    for (Machine* machine : {&swept, &thin, &thick})
        build(*machine);

    Random random(1);
    int hits = 0, misses = 0;
    for (int i = 0; i < GetCaseCount(240); ++i)
    {
        const Point lean = i % 4 == 3 ? Point(1, 0, 0) : Point(0, 0, 1) + random.Point3d<double>(0.7);
        const Point axes[] = {lean.GetNormalized(), (lean + random.Point3d<double>(i % 2 ? 0 : 0.2)).GetNormalized()};
        const Point tips[] = {random.Point3d<double>(9) + Point(0, 0, 12), random.Point3d<double>(9) + Point(0, 0, 12)};
        const auto relative = [&](double t)
        {
            // The pose of the tool as the mesh sees it. The cross product needs an axis that isn't
            // parallel to y; x, y, z and the tip become the columns of the matrix.
            const Point z = (axes[0] * (1 - t) + axes[1] * t).GetNormalized(), tip = tips[0] * (1 - t) + tips[1] * t;
            const Point x = CrossProduct(Point(0, 1, 0), z).GetNormalized(), y = CrossProduct(z, x);
            return Placement({x.x, y.x, z.x, tip.x, x.y, y.y, z.y, tip.y, x.z, y.z, z.z, tip.z, 0, 0, 0, 1});
        };

        // The tool moves, or the mesh, or both.
        const Placement meshStart = MakeRandomPlacement<double>(random, 500);
        // With the first end the mesh rests. With the second the tool does: its end, meshEnd *
        // relative(1), comes out as meshStart * relative(0), which is its start. With the third
        // both move.
        const Placement meshEnds[] = {meshStart, meshStart * relative(0) * relative(1).GetInverse(),
                                      MakeRandomPlacement<double>(random, 500)};
        const Placement& meshEnd = meshEnds[i % 3];
        swept.ObjectChanged(L"waves", Matrix(meshStart), Matrix(meshEnd));
        swept.ObjectChanged(L"T", Matrix(meshStart * relative(0)), Matrix(meshEnd * relative(1)));
        const bool isHit = swept.CheckCollision();

        // A point up to 100 above the tip moves at most as far as the tip plus 100 times the
        // change of the axis. With 5 and 0.1 that is 15, and 15 / 0.25 + 2 gives 62 steps.
        const int samples = 2 + int(((tips[1] - tips[0]).Length() + 100 * (axes[1] - axes[0]).Length()) / slack);
        bool isSampledHit = false;
        for (int k = 0; k <= samples && !isSampledHit; ++k)
            isSampledHit = !(isHit ? thick : thin).CheckWith(L"T", Matrix(relative(double(k) / samples))).empty();
        EXPECT_EQ(isHit, isSampledHit) << "case " << i;
        ++(isHit ? hits : misses);
    }
    // Neither outcome may be rare, or half of the comparison would hardly be tested.
    EXPECT_GT(hits, misses / 10);
    EXPECT_GT(misses, hits / 10);
}
