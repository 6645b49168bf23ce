/*
 * Breaks memory allocations one after another, first while a collision scene is edited and then
 * while it is checked, and compares the events heard afterwards with those of undisturbed runs.
 * Build sets up the scene and Tour turns its state into a list of events, so two scenes count as
 * equal when their tours are. An edit that fails has to leave the old events or the new ones,
 * nothing between. A check that fails may lose no event and repeat none, counted together with the
 * check that follows it.
 */
#include "support/CheckerHost.h"
#include "support/FailingAllocation.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <utility>

using namespace host;

namespace
{

/// Takes the tool past and through everything, at rest and swept. Ends where it began.
Events Tour(Machine& machine)
{
    Events heard;
    for (const float x : {-20.0f, -5.5f, -4.0f, 20.0f, -20.0f})
    {
        for (const char* const id : {"T", "empty"})
            machine.ObjectChanged(id, At(x, 0, 0));
        // The check at rest comes first because it leaves the pending move alone; the swept check
        // after it uses the move up.
        for (const bool atRest : {true, false})
            std::ranges::move(machine.Check(atRest), std::back_inserter(heard));
    }
    return heard;
}

void Build(Machine& machine)
{
    machine.AddObject(L"T", BareMill(), 0.01);
    machine.AddObject(L"wall", Block({0, -50, -50}, {1, 50, 50}));
    machine.AddObject(L"step", Block({0, -50, -50}, {1, 50, 15})); // meets the flute alone
    machine.AddObject(L"ball", Ball(1));
    machine.AddObject(L"lone", Ball(1));
    machine.AddObject(L"empty", Tool(), 0.01);
    machine.AddCollisionPair(L"T", L"wall", 1.0);
    machine.AddCollisionPair(L"T", L"step");
    machine.AddCollisionPair(L"T", L"ball", std::vector{1.0, 2.0});
    machine.AddCollisionPair(L"empty", L"wall");
    // One tour is made in advance. It leaves the objects where a tour ends, with a check behind
    // them, so that the tours compared later start from the same state.
    Tour(machine);
}

} // namespace

TEST(Failures, OfAnyAllocationLeaveTheSceneAsItWas)
{
    const struct
    {
        const char* name;
        std::function<void(Machine&)> make;
    } calls[] = {
        {"a tool is changed", [](Machine& m) { m.AddObject(L"T", Mill(), 0.01); }},
        {"a tool is taken out", [](Machine& m) { m.AddObject(L"T", Tool(), 0.01); }},
        {"the first tool comes", [](Machine& m) { m.AddObject(L"empty", BareMill(), 0.01); }},
        {"a mesh is replaced",
         [](Machine& m) {
             m.AddObject(L"wall", Block({2, -50, -50}, {3, 50, 50}));
         }},
        {"a shape is replaced", [](Machine& m) { m.AddObject(L"ball", Ball(2)); }},
        {"an object is new", [](Machine& m) { m.AddObject(L"a new object with a long name", Ball(1)); }},
        {"a pair is added",
         [](Machine& m) {
             m.AddCollisionPair(L"lone", L"T", std::vector{1.0, 2.0});
         }},
        {"distances",
         [](Machine& m) {
             m.SetSafetyDistances(L"wall", L"T", std::vector{0.1, 0.7});
         }},
        {"ignored parts", [](Machine& m) { m.SetIgnoreToolCuttingParts(L"T", L"step", true); }},
        {"the tolerance",
         [](Machine& m) {
             m.SetCollisionDetectionTolerance(0.02, {0.5, 1, 2});
         }},
        {"distances of parts",
         [](Machine& m) { m.SetToolPartSafetyDistances(misc::kxAutoPointer(new Checker::ToolPartSafetyDistances{})); }},
        {"a pair is removed", [](Machine& m) { m.RemoveCollisionPairsInvolvingGivenObject(L"wall"); }},
        {"an object is removed", [](Machine& m) { m.RemoveObject(L"ball"); }},
    };
    for (const bool perPart : {false, true})
        for (const auto& [name, make] : calls)
        {
            SCOPED_TRACE(testing::Message() << name << (perPart ? ", part by part" : ""));
            Machine machine(0.01, {0.1}, true, true, 0, perPart), fresh(0.01, {0.1}, true, true, 0, perPart);
            Build(machine);
            Build(fresh);
            const Events before = Tour(fresh);
            // The twin goes through the same edit undisturbed, which yields the two permitted
            // outcomes without touching the machine under test.
            make(fresh);
            const Events after = Tour(fresh);

            bool isMade = false; // some failures only make it slower
            const auto tryToMake = [&]
            {
                try
                {
                    make(machine);
                    isMade = true;
                    // A call that gets through leaves before the tour, which allocates too and
                    // could take the failure meant for the call.
                    return;
                }
                catch (const std::bad_alloc&)
                {
                }
                catch (const misc::kxException&)
                {
                }
                ASSERT_EQ(Tour(machine), isMade ? after : before);
            };
            ForEachFailingAllocation(tryToMake, GetCaseCount(5));
            EXPECT_EQ(Tour(machine), after);
        }
}

TEST(Failures, OfACheckAreMadeGoodByTheNext)
{
    Machine machine(0.01, {0.1}, true, true, 0, false);
    machine.AddObject(L"wall", Block({0, -50, -50}, {1, 50, 50}));
    for (const char* const id : {"near", "through"})
    {
        machine.AddObject(id, BareMill(), 0.01);
        machine.AddCollisionPair(id, L"wall", 1.0);
    }
    const auto move = [&](float near, float through)
    {
        machine.ObjectChanged(L"near", At(near, 0, 0));
        machine.ObjectChanged(L"through", At(through, 0, 0));
    };
    const Events expected{Warning("near", "wall", 1, -1), {"through", "wall", true, 0.1, 0, 2}};
    for (const bool threadSafe : {false, true})
    {
        machine.ThreadSafeNotification(threadSafe);
        const auto check = [&]
        {
            // Failures are switched off while the start is prepared, and the pending one is armed
            // again just before the call under test.
            const long next = std::exchange(failingAllocation, -1);
            move(-20, -20);
            machine.Check();
            move(-5.5f, 20);
            machine.ear->events.clear();
            // Room for the events is set aside, so that a failure isn't spent on growing the
            // listener's list.
            machine.ear->events.reserve(9);
            failingAllocation = next;
            try
            {
                machine.CheckCollision();
            }
            catch (const std::bad_alloc&)
            {
                // What was heard before the failure counts as delivered. Together with the next
                // check it has to hold both expected events exactly once.
                Events heard = machine.ear->events;
                std::ranges::move(machine.Check(), std::back_inserter(heard));
                for (const Heard& event : expected)
                    EXPECT_EQ(std::ranges::count(heard, event), 1) << event;
            }
        };
        // A result of 2 or less would mean that hardly a failure was tried. The last round gets
        // through, and its events stay in the ear for the comparison below.
        EXPECT_GT(ForEachFailingAllocation(check), 2);
        EXPECT_EQ(machine.ear->events, expected);
    }
}
