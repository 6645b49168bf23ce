/*
 * Runs the checker with different numbers of threads, with and without a worker and thread-safe
 * notification, and expects the same results from all of them. Populate builds the crowded scene
 * that several tests share, and RunJob plays a fixed motion in it and returns the events. Other
 * tests let handlers throw, change the scene or quit in the middle of a check. Tests that would
 * harm their own process run in a forked child and are judged by its exit status. The last ones
 * look at when threads are used at all and whether quiet steps allocate memory.
 */
#include "cadcam/moves/axes/kxAxesMove.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"
#include "solid/convex/ConvexCollision.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/FailingAllocation.h"
#include "support/Processes.h"
#include "support/Random.h"
#include "support/Traps.h"

#include <sys/resource.h>

#include <algorithm>
#include <filesystem>
#include <future>
#include <thread>

using namespace host;

namespace
{

constexpr int toolCount = 8, meshCount = 68;

std::string Name(const char* kind, int number)
{
    return kind + std::to_string(number);
}

/// Large enough for eight threads. The tools are swept.
void Populate(Machine& machine, const Tool& tool, const Mesh& mesh, const Mesh& firstMesh)
{
    // Only the first object gets the mesh of its own; the other 67 share one.
    for (int i = 0; i < meshCount; ++i)
        machine.AddObject(Name("m", i), i == 0 ? firstMesh : mesh);
    for (int i = 0; i < toolCount; ++i)
    {
        machine.AddObject(Name("t", i), tool, 0.01);
        // Neighbouring tools overlap in two meshes: t0 is paired with m0 to m4 and t1 with m3 to
        // m7. The last tool reaches m25, well within the 68.
        for (int k = 0; k < 5; ++k)
            machine.AddCollisionPair(Name("t", i), Name("m", 3 * i + k), 2.0);
    }
    // The remainder closes the ring, so m67 is paired with m0, m1 and m2. This adds 204 different
    // pairs to the 40 of the tools.
    for (int i = 0; i < meshCount; ++i)
        for (int k = 1; k <= 3; ++k)
            machine.AddCollisionPair(Name("m", i), Name("m", (i + k) % meshCount), std::vector{1.0, 3.0});
}

// Linux keeps one directory entry here for each thread of the process. The empty braces make the
// end iterator.
auto CountThreads()
{
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
}

Events RunJob(const Tool& tool, const Mesh& mesh, int threads, bool worker, bool threadSafe)
{
    // Declared before the machine and so destroyed after it, which keeps the traps set for the
    // machine's whole life.
    const Traps traps;
    Machine machine(0.01, {0.1, 1}, true, true, 0, true);
    machine.SetMaxNumberOfParallelChecks(threads);
    machine.RunCheckOnSeparateThread(worker);
    machine.ThreadSafeNotification(threadSafe);
    // Built once and shared by all jobs. Two jobs may get here at the same time, which the
    // initialization of a local static allows.
    static const Mesh largeEnoughItself = Waves(40, 25'000);
    Populate(machine, tool, mesh, largeEnoughItself);
    // More threads than processors are never asked for: with 8 allowed on 4 processors, 4 are
    // expected.
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(nullptr),
              std::min<int>(threads, std::thread::hardware_concurrency()));

    // The same seed in every job gives the same motion, without which the events couldn't be
    // compared.
    Random random(1);
    Checker::Motion motion(5);
    // Each step places all 76 objects: 0 to 7 are the tools, 8 is m0 and 75 is m67.
    for (auto& step : motion)
        for (int i = 0; i < meshCount + toolCount; ++i)
            step.push_back({i < toolCount ? Name("t", i) : Name("m", i - toolCount),
                            cadcam::MakeTranslationMatrix(random.Point3d<float>(25))});
    int last = 0;
    machine.SimulateMotion(motion, {}, last);
    return machine.ear->events;
}

} // namespace

TEST(Threads, AllWaysToRunGiveTheSameEvents)
{
    const Tool tool = Mill();
    const Mesh mesh = Waves(40, 50);
    std::thread([] {}).join(); // the thread sanitizer adds one of its own
    const auto threadsBefore = CountThreads();
    // One thread without a worker sets the standard for all other ways to run.
    const Events expected = RunJob(tool, mesh, 1, false, true);
    EXPECT_GT(expected.size(), 100u);
    EXPECT_EQ(RunJob(tool, mesh, 8, false, true), expected);
    // Without thread-safe notification the handlers are called from the checking threads, so only
    // the set of events is fixed and not their order.
    EXPECT_TRUE(std::ranges::is_permutation(RunJob(tool, mesh, 8, true, false), expected));
    // Threads may take a moment to vanish from the list after their work, so this waits for up to
    // about a second.
    for (int attempt = 0; attempt < 1000 && CountThreads() > threadsBefore; ++attempt)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_LE(CountThreads(), threadsBefore) << "a host couldn't unload the library";

    // Two machines check at the same time here and share the tool and the meshes.
    auto other = std::async(std::launch::async, RunJob, tool, mesh, 1, true, true);
    EXPECT_EQ(RunJob(tool, mesh, 4, true, true), expected);
    EXPECT_EQ(other.get(), expected);
}

TEST(Threads, AnExceptionOfAHandlerReachesTheCallerAndTheCheckerGoesOn)
{
    struct Touchy : Ear
    {
        void OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int&) override
        {
            // Disarmed before it throws, so the check that follows runs to its end.
            if (std::exchange(isArmed, false))
                throw std::out_of_range("from the host");
        }
        bool isArmed = false;
    };
    Machine machine(0.01, {}, 0, true);
    const misc::kxAutoPointer touchy(new Touchy);
    machine.RegisterNotificationHandler(touchy);
    machine.SetMaxNumberOfParallelChecks(8);
    Populate(machine, Mill(), Waves(40, 8), Waves(40, 8));
    const std::size_t count = machine.Check().size();
    // The two bits of mode cover all combinations: bit 0 turns the worker on and bit 1 thread-safe
    // notification. Mode 2, for example, is thread-safe without a worker.
    for (int mode = 0; mode < 4; ++mode)
    {
        machine.RunCheckOnSeparateThread(mode & 1);
        machine.ThreadSafeNotification(mode & 2);
        touchy->isArmed = true;
        EXPECT_THROW(machine.Check(), std::out_of_range);
        // The same number of events as before shows that the aborted check left nothing behind and
        // lost nothing.
        EXPECT_EQ(machine.Check().size(), count);
    }
}

TEST(Threads, AHandlerMayChangeTheSceneUnlessItIsCalledDuringTheCheck)
{
    struct Meddler : Ear
    {
        void OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int&) override
        {
            // Emptied before it is called. Otherwise the nested CheckCollision would notify this
            // handler again and recurse without end.
            if (call)
                std::exchange(call, {})();
        }
        std::function<void()> call;
    };
    Machine machine(0.01, {}, 0, true);
    const misc::kxAutoPointer meddler(new Meddler);
    machine.RegisterNotificationHandler(meddler);
    const std::function<void()> calls[] = {[&] { machine.CheckCollision(); }, [&] { machine.RemoveObject(L"T"); },
                                           [&] { machine.AddObject(L"T", BareMill(), 0.01); },
                                           [&] { machine.Reset(); }};
    for (const bool worker : {false, true})
        for (const std::function<void()>& call : calls)
        {
            machine.RunCheckOnSeparateThread(worker);
            // The scene is set up anew in every round, since the call of the round before may have
            // removed or replaced the tool or emptied the scene.
            machine.AddObject(L"T", Mill(), 0.01);
            machine.AddObject(L"wall", Block({0, -50, -9}, {1, 50, 99}));
            machine.AddCollisionPair(L"T", L"wall");

            machine.ThreadSafeNotification(false);
            meddler->call = call;
            // The handler is called during the check, so its call is refused, and the refusal
            // comes out of Check as the exception.
            EXPECT_MESSAGE(machine.Check(), L"Task not completed");
            machine.ThreadSafeNotification(true);
            // The first check used the call up, so it has to be set again.
            meddler->call = call;
            // The events were gathered before the handler changed the scene, so they still arrive.
            // A nested check may add its own, hence no exact number.
            EXPECT_GE(machine.Check().size(), 4u);
        }
}

TEST(Threads, ThresholdsThatAHandlerSetsAreForLaterChecks)
{
    struct Setter : Ear
    {
        void OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int& depthLevel) override
        {
            levels.push_back(depthLevel);
            // Replaces three thresholds by one while the events of the current check are still
            // being reported.
            machine->SetCollisionDetectionTolerance(0.01, {0.1});
        }
        Machine* machine;
        std::vector<unsigned int> levels;
    };
    for (const bool threadSafe : {false, true})
    {
        Machine machine(0.01, {0.1, 0.2, 0.3}, 0, false);
        const misc::kxAutoPointer setter(new Setter);
        // Must be set before the first check, because the handler uses the pointer without a test.
        setter->machine = &machine;
        machine.RegisterNotificationHandler(setter);
        machine.ThreadSafeNotification(threadSafe);
        machine.AddObject(L"T", Mill(), 0.01);
        for (const char* const id : {"wall", "other wall"})
        {
            machine.AddObject(id, Block({0, -50, -9}, {1, 50, 99}));
            machine.AddCollisionPair(L"T", id);
        }
        machine.Check();
        machine.Check();
        // Each check reports two walls. With three thresholds the deepest level is 4, and it holds
        // for both events of the first check although the handler has already changed them after
        // the first. The second check has one threshold left, so its deepest level is 2.
        EXPECT_EQ(setter->levels, (std::vector{4u, 4u, 2u, 2u})) << threadSafe;
    }
}

#ifndef __SANITIZE_THREAD__  // which allows no new threads after a fork
#ifndef __SANITIZE_ADDRESS__ // whose memory stays locked in a child if a thread was just taking some
TEST(Threads, MayBeLostInAForkAndMayBeRefused)
{
    const std::set<double> depths{0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1};
    Machine machine(0.01, depths, 0, true);
    machine.SetMaxNumberOfParallelChecks(8);
    Populate(machine, Mill(), Waves(40, 8), Waves(40, 8));
    const Events expected = machine.Check();
    EXPECT_GT(expected.size(), 100u);
    // A forked child has a copy of the machine but only the thread that called fork. Threads that
    // the checker started earlier are gone there, and the check must neither wait for them nor
    // give other events.
    const auto checkInChild = [&](const auto& prepare)
    {
        const auto check = [&]
        {
            // Ends a child that hangs, which WaitFor then reports as something other than 0.
            alarm(60);
            prepare();
            EXPECT_EQ(machine.Check(), expected);
        };
        EXPECT_EQ(support::WaitFor(support::Fork(check)), 0);
    };
    const auto forbidThreads = [&]
    {
        const rlimit one{1, 1};
        // The limit counts all that the user runs, so with 1 no further thread can start. It is
        // set in the child and doesn't bind the parent.
        setrlimit(RLIMIT_NPROC, &one);
        EXPECT_TRUE(getuid() != 0 || setuid(65534) == 0) << "root has no limit";
        // Makes sure that the limit really works, or the check below would prove nothing.
        EXPECT_THROW(std::thread([] {}), std::system_error);
        // The spare tool belongs to no pair, so the expected events stay the same.
        machine.AddObject("spare", Mill(), 0.01);
    };
    checkInChild(forbidThreads);
    // The worker is put to use in the parent first, so that the next child is forked from a
    // process that already had one.
    machine.RunCheckOnSeparateThread(true);
    machine.Check();
    checkInChild([] {});
}
#endif

TEST(Threads, DontKeepAHandlerFromEndingTheProcess)
{
    struct Quitter : Ear
    {
        void OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int&) override { std::exit(0); }
    };
    for (const bool worker : {false, true})
        for (const bool threadSafe : {false, true})
        {
            const auto quit = [&]
            {
                alarm(10);
                // Being static, the machine is destroyed by std::exit, which the handler calls
                // while the machine's own check is still under way. If the destructor waited for
                // that check, the process would hang until the alarm.
                static Machine machine(0.01, {}, 0, true);
                machine.RegisterNotificationHandler(misc::kxAutoPointer(new Quitter));
                machine.SetMaxNumberOfParallelChecks(8);
                machine.RunCheckOnSeparateThread(worker);
                machine.ThreadSafeNotification(threadSafe);
                Populate(machine, Mill(), Waves(40, 8), Waves(40, 8));
                machine.Check();
                // Reached only if no handler ended the process.
                ADD_FAILURE();
            };
            EXPECT_EQ(support::WaitFor(support::Fork(quit)), 0) << worker << threadSafe;
        }
}

/// Static objects are destroyed when what the library keeps for their thread is gone.
TEST(Threads, LetStaticObjectsWorkToTheEnd)
{
    struct Host
    {
        // Working here first makes the library set up what it keeps for the thread, so the
        // destructor finds it used and already gone.
        Host()
        {
            moves.push_back(cadcam::kxAxesMove(3));
            Work();
        }
        ~Host()
        {
            alarm(10);
            Work();
        }
        void Work()
        {
            const misc::kxMemoryPoolList<cadcam::kxAxesMove> copy(moves);
            interact::kxUpdateHandlerExecutant(L"work").SetProgress(0.5);

            const double low[] = {1, 1, 1}, high[] = {2, 2, 2}, source[] = {0, 0, 0}, target[] = {3, 3, 3};
            BP_Scene* const boxes = BP_CreateScene(nullptr, nullptr, nullptr);
            // The box from 1 to 2 lies across the ray from 0 to 3, and the callback accepts every
            // hit. The cast must therefore return the pointer given here.
            BP_CreateProxy(boxes, this, low, high);
            double parameter = 1;
            const auto hit = [](void*, void*, const double*, const double*, double*) { return true; };
            const void* const found = BP_RayCast(boxes, hit, nullptr, source, target, &parameter);
            BP_DestroyScene(boxes);

            DT_Shape* const tetrahedron = DT_NewPolytope(nullptr);
            for (const double* corner : {low, high, source, target})
                DT_Vertex(corner);
            DT_EndPolytope();
            DT_DeleteShape(tetrahedron);
            // During std::exit a second call of it isn't allowed, so _exit ends the process at
            // once with a failure.
            if (copy != moves || found != this || !tetrahedron)
                _exit(1);
        }
        misc::kxMemoryPoolList<cadcam::kxAxesMove> moves;
    };
    const auto end = []
    {
        static Host host;
        std::exit(0);
    };
    EXPECT_EQ(support::WaitFor(support::Fork(end)), 0);
}
#endif

TEST(Traps, DontSpringInTheOtherServicesEither)
{
    const Traps traps;
    cadcam::kxToolMeshCreator<double> creator(0.01, 0.1, cadcam::ALL_TOOL_PARTS);
    Mill()->AcceptVisitor(creator);
    EXPECT_GT(creator.GetMesh()->GetTriangleCount(), 0u);

    DT_Shape* const sphere = DT_NewSphere(1);
    DT_Object* const object = DT_CreateObject(nullptr, sphere);
    const double source[] = {-5, 0, 0}, target[] = {5, 0, 0};
    double parameter = 0, normal[3];
    EXPECT_TRUE(DT_ObjectRayCast(object, source, target, 1, &parameter, normal));
    // The ray runs from x = -5 to 5 and meets the unit sphere at x = -1, after 4 of its 10 units.
    EXPECT_NEAR(parameter, 0.4, 1e-6);
    // The object goes first because it was made from the shape.
    DT_DestroyObject(object);
    DT_DeleteShape(sphere);
}

TEST(Threads, FollowTheSizeOfTheScene)
{
    if (std::thread::hardware_concurrency() < 2)
        GTEST_SKIP() << "one processor";
    Machine machine(0.01, 0, false);
    for (int i = 0; i < 30; ++i)
        machine.AddObject(Name("b", i), Ball(1));
    // Gives a different pair for every i from 0 to 80. Below 30 it joins neighbours, from 30 on
    // balls two apart, and from 60 on three apart: 30 gives b0 and b2, 80 gives b20 and b23.
    const auto pair = [&](int i) { machine.AddCollisionPair(Name("b", i % 30), Name("b", (i + 1 + i / 30) % 30)); };
    for (int i = 0; i < 80; ++i)
        pair(i);
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(nullptr), 1);
    machine.SetMaxNumberOfParallelChecks(2);
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(nullptr), 1) << "until the pairs change";
    // One step with 19 matrices, against a motion without any step.
    const Checker::Motion crowded{std::vector<Checker::DecoratedMatrix>(19)}, none;
    // The motion counts along with the pairs: the 80 pairs alone need one thread, with 19
    // placements they need two.
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(&crowded), 2);
    // The 81st pair crosses the threshold, and a change of pairs also brings the new maximum into
    // effect.
    pair(80);
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(nullptr), 2);
    EXPECT_EQ(machine.GetRequiredNumberOfParallelChecks(&none), 1);
}

TEST(Steps, WithoutAnEventAllocateNothing)
{
    for (const bool swept : {false, true})
    {
        Machine machine(0.01, {0.1, 1}, swept, swept, 0.2, true);
        // Long enough not to fit into a string object itself, so a needless copy of the id would
        // show as an allocation.
        const misc::kxstring tool = L"a tool with a long name";
        machine.AddObject(tool, Mill<cadcam::kxSpherMill>(), 0.01);
        machine.AddObject(L"waves", Waves(100, 5000));
        machine.AddCollisionPair(tool, L"waves");
        const auto travel = [&]
        {
            bool found = false;
            for (int step = -80; step <= 80; ++step)
            {
                // Goes from 40 down to 0 and back to 40, so each place but the middle one is
                // visited twice.
                const float x = 0.5f * float(std::abs(step));
                machine.ObjectChanged(tool, At(x, 0, GetWaveHeight(x, 0) + 0.5f));
                // The check stands on the left of the operator, so it runs in every step even
                // after something was found.
                found = machine.CheckCollision() || found;
            }
            return found;
        };
        // Shows that the path is free of events, and also lets the checker take the memory that it
        // keeps for later steps.
        ASSERT_FALSE(travel());
        // Repeats the same path with allocations made to fail. Zero means that there was none to
        // fail.
        EXPECT_EQ(ForEachFailingAllocation(travel), 0);
    }
}
