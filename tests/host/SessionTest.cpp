// Whatever a host does with a checker that records, the log replays.

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"
#include "support/CheckerHost.h"
#include "support/Random.h"
#include "support/Refusal.h"
#include "support/TemporaryFolder.h"
#include "support/Tools.h"

#include <functional>

using namespace host;
using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

using Part = kxAutoPointer<cadcam::kxTMesh<double>>;
using PartSolid = cadcam::kxMeshSolidDefinition<double>;

// Builds a box mesh centred on the z axis. Width is measured from the axis, so MakePart(8, 0, 10)
// gives a box of 16 by 16 that stands 10 high from z = 0.
Part MakePart(double width, double bottom, double top)
{
    return cadcam::kxMeshFactory<double>::CreateBoxMesh({-width, -width, bottom}, {width, width, top}, metric);
}

/// Either may be empty.
Tool MillWithMeshes(const Part& arbor, const Part& holder)
{
    PartSolid arborSolid(metric), holderSolid(metric);
    arborSolid.SetMesh(arbor);
    holderSolid.SetMesh(holder);
    return Tool(new cadcam::kxEndMill(10, cadcam::kxTool::Holder(holderSolid), 40, 20,
                                      cadcam::kxTool::Arbor(arborSolid), metric));
}

/// Of a class that the library doesn't know.
struct HostsOwnTool : cadcam::kxEndMill
{
    // The cast picks the visitor's overload for a plain tool. A visitor therefore isn't told that
    // this is an end mill, although it derives from one.
    void AcceptVisitor(cadcam::kxToolVisitor& visitor) const override
    {
        visitor.Visit(static_cast<const kxTool&>(*this));
    }
};

/// Some can't be checked, and some not even be stored.
std::vector<Tool> MakeOddTools()
{
    const Part arbor = MakePart(8, 0, 10), holder = MakePart(20, 0, 30), torn = MakePart(9, 0, 30);
    // Twelve triangles need at most 36 points even if they share none, so index 99 refers to no
    // point of the box.
    torn->ChangeTriangles()[5].points[1] = 99;
    const Part strewn = MakePart(9, 0, 30);
    strewn->ChangePoints().emplace_back(NAN, 0, 0); // of no triangle
    const Part bare(new cadcam::kxTMesh<double>(metric));
    return {Mill(),
            BareMill(),
            MillWithMeshes(arbor, holder),
            MillWithMeshes(holder, holder),
            MillWithMeshes(MakePart(7, 0, 10), torn),
            MillWithMeshes(MakePart(7, 0, 10), strewn),
            MillWithMeshes(MakePart(7, 0, 10), nullptr),
            MillWithMeshes(MakePart(7, 0, 10), bare),
            MillWithMeshes(nullptr, holder),
            Tool(new HostsOwnTool),
            nullptr};
}

// Starts with a sound mesh, a null pointer and a mesh without triangles, then adds meshes that are
// sound but for a single change. What the checker says of each can so be put down to that change.
std::vector<Mesh> MakeOddMeshes()
{
    const auto makeWaves = [] { return Waves(40, 50); };
    std::vector<Mesh> meshes{makeWaves(), nullptr, Mesh(new cadcam::kxTMesh<float>(metric))};
    // Every change gets a fresh mesh. Copies of a Mesh point to the same object, so changes to a
    // shared one would pile up.
    const auto spoil = [&](auto change)
    {
        meshes.push_back(makeWaves());
        change(*meshes.back());
    };
    using Odd = cadcam::kxTMesh<float>;
    spoil([](Odd& mesh) { mesh.ChangePoints()[3].z = NAN; });
    spoil([](Odd& mesh) { mesh.ChangePoints().emplace_back(NAN, 0, 0); }); // of no triangle
    // Negative zero equals zero in a comparison and differs from it only in the sign bit.
    spoil([](Odd& mesh) { mesh.ChangePoints()[0].z = -0.f; });
    spoil([](Odd& mesh) { mesh.ChangeTriangles()[3].normal.z = NAN; });
    spoil([](Odd& mesh) { mesh.ChangeTriangles()[3].points[2] = 1000; });
    spoil([](Odd& mesh) { mesh.SetUnits(measures::Units::INCH, true); });
    // As when only the triangles of a smooth mesh are taken over.
    spoil([](Odd& mesh) { mesh.ChangeTriangles()[3].normals = {4, 5, -7}; });
    spoil(
        [](Odd& mesh)
        {
            mesh.ChangeNormals() = {{0, 0, 1}};
            // With a single normal, 0 is the only index in range. 1 lies just past the end and -1
            // below the start.
            mesh.ChangeTriangles()[3].normals = {0, 1, -1};
        });
    return meshes;
}

// Two proper balls, then shapes at or beyond the limit of what has a volume: radii of zero or
// less, a null pointer, and a box with one side of zero length.
std::vector<kxAutoPointer<cadcam::kx3dShape<double>>> MakeOddShapes()
{
    using Cylinder = cadcam::kxCylinder<double>;
    using Cone = cadcam::kxTruncatedCone<double>;
    return {Ball(15),
            Ball(4),
            Ball(0),
            Ball(-1),
            nullptr,
            kxAutoPointer(new Cylinder({0, 0, -5}, 0, {0, 0, 5})),
            kxAutoPointer(new Cone({0, 0, -5}, 0, {0, 0, 5}, 0)),
            kxAutoPointer(new cadcam::kxBox<double>({0, 0, 0}, 0, 10, 10)),
            kxAutoPointer(new cadcam::kxClosedTorus<double>({0, 0, 0}, {0, 0, 5}, 0))};
}

/// Calls the checker back while a check is on, which is refused.
struct Meddler : kxOrvexCollisionCheckerNotificationHandler
{
    explicit Meddler(Checker& checker) : checker(checker) {}

    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int&) override { Meddle(event); }
    void OnProximityEvent(const kxOrvexProximityEvent& event) override { Meddle(event); }

    // Tries each call that would alter the scene or start another check, and expects the same
    // refusal from all of them. None may slip through, as the running check still uses the scene.
    void Meddle(const kxOrvexObjectInterferenceEvent& event)
    {
        // With thread-safe notification the handlers run when the check is over. The calls would
        // then be accepted, and Reset or RemoveObject would really change the scene.
        if (checker.IsThreadSafeNotificationEnabled())
            return;
        const kxstring &a = event.GetFirstObjectId(), &b = event.GetSecondObjectId();
        int lastStep = 0;
        const std::function<void()> calls[] = {[&] { checker.CheckCollision(); },
                                               [&] {
                                                   checker.SimulateMotion({{{a, At(0, 0, 99)}}}, {}, lastStep);
                                               },
                                               [&] { checker.AddObject(a, BareMill(), 0.1); },
                                               [&] { checker.AddObject(a, BareMill(), 0.1, {1}); },
                                               [&] { checker.AddObject(a, BareMill(), 0.1, {1}, true); },
                                               [&] { checker.AddObject(a, Ball(1)); },
                                               [&] { checker.AddObject(a, Mesh()); },
                                               [&] { checker.RemoveObject(a); },
                                               [&] { checker.Reset(); },
                                               [&] { checker.AddCollisionPair(a, b); },
                                               [&] { checker.AddCollisionPair(a, b, 1.0); },
                                               [&] { checker.AddCollisionPair(a, b, std::vector{1.0}); },
                                               [&] { checker.AddCollisionPair(a, b, std::vector<Checker::Point>()); },
                                               [&] { checker.RemoveCollisionPair(a, b); },
                                               [&] { checker.RemoveCollisionPairsInvolvingGivenObject(a); },
                                               [&] { checker.SetSafetyDistances(a, b, std::vector{9.0}); },
                                               [&] { checker.SetSafetyDistances(a, b, std::vector<Checker::Point>()); },
                                               [&] { checker.SetIgnoreToolCuttingParts(a, b, true); }};
        // The difference of the two addresses is the position in the list, so a failure tells
        // which call was let through.
        for (const std::function<void()>& call : calls)
            EXPECT_EQ(GetRefusal(call), "Task not completed") << &call - calls;
        // Lets the test prove that events came while a check was on. Without it, a run in which no
        // call was tried would pass unnoticed.
        ++count;
    }

    Checker& checker;
    int count = 0;
};

/// Many of its calls are refused: ids are missing, distances negative, matrices singular.
class RandomHost
{
public:
    explicit RandomHost(Checker& checker) : checker(checker) {}

    // Draws the arguments first, whether or not the chosen call needs them, then makes one call
    // from the list. A refusal leaves as an exception, which the test turns into text with
    // GetRefusal.
    void MakeCall()
    {
        // Reaches below zero so that some distances are refused. The call with the default tools
        // subtracts 2 more, which makes its range -3 to 6.
        const auto distance = [&] { return random.Number(-1, 8); };
        const auto place = [&]
        {
            Matrix matrix = cadcam::MakeTranslationMatrix(random.Point3d<float>(20));
            // The comparison gives 1 or 0. For 20 of the 21 numbers the matrix stays a pure
            // translation, and for 0 the x axis collapses, which makes it singular.
            matrix(0, 0) = random.Integer(0, 20) > 0;
            return matrix;
        };
        // Both bounds of Integer are included, hence the size less one: four ids give the indexes
        // 0 to 3.
        const auto pick = [&](const auto& list) { return list[random.Integer(0, int(list.size()) - 1)]; };
        // The two are drawn independently from four ids, so about a quarter of the calls that take
        // both name the same object twice.
        const kxstring a = pick(ids), b = pick(ids);
        // True for 1, 2 and 3 but not for 0. This favours the choices that keep a scene alive,
        // such as RemoveObject over Reset and enabling over disabling, so that checks find
        // something to report.
        const bool flag = random.Integer(0, 3) > 0;
        int lastStep = 0;
        // One entry is drawn for each call. Adding a mesh stands in the list twice and so comes up
        // twice as often as the others.
        const std::function<void()> calls[] = {
            [&] { checker.AddObject(a, pick(tools), 0.1); },
            [&] { checker.AddObject(a, pick(defaultTools), 0.1, {distance() - 2}); },
            [&] {
                checker.AddObject(a, pick(tools), 0.1, {1, 2}, flag);
            },
            [&] { checker.AddObject(a, pick(meshes)); },
            [&] { checker.AddObject(a, pick(meshes)); },
            [&] { checker.AddObject(a, pick(shapes)); },
            [&] { flag ? checker.RemoveObject(a) : checker.Reset(); },
            [&] { checker.EnableObject(a, flag); },
            [&] { checker.AddCollisionPair(a, b); },
            [&] { checker.AddCollisionPair(a, b, distance()); },
            [&] {
                checker.AddCollisionPair(a, b, std::vector{distance(), distance()});
            },
            [&] { checker.AddCollisionPair(a, b, std::vector{Checker::Point(distance(), 2, 3)}); },
            [&] { checker.EnableCollisionPair(a, b, flag); },
            [&]
            { flag ? checker.RemoveCollisionPair(a, b) : void(checker.RemoveCollisionPairsInvolvingGivenObject(a)); },
            [&] { checker.SetSafetyDistances(a, b, std::vector{distance()}); },
            [&] { checker.SetSafetyDistances(a, b, std::vector{Checker::Point(1, distance(), 3)}); },
            [&] {
                // In three of four draws the pointer is null, otherwise it holds distances.
                checker.SetToolPartSafetyDistances(
                    kxAutoPointer(flag ? nullptr : new Checker::ToolPartSafetyDistances{3, 2, 1}));
            },
            [&] { checker.SetIgnoreObjectParts(a, b, random.Integer(0, 15), flag); },
            [&] { checker.ObjectChanged(a, place()); },
            [&] { checker.ObjectChanged(a, At(0, 0, 30), place()); },
            [&] { checker.CheckCollision(flag); },
            [&] {
                // The first step moves one object and the second both, in the other order. When a
                // and b are the same id, the second step places that object twice.
                checker.SimulateMotion({{{a, place()}}, {{b, place()}, {a, place()}}}, {flag}, lastStep);
            },
            [&] { checker.GetSpatialInformation(a, b); },
            [&] { checker.ThreadSafeNotification(flag); },
            [&] { checker.RunCheckOnSeparateThread(!flag); },
            [&] { checker.SetMaxNumberOfParallelChecks(random.Integer(-1, 3)); },
            [&] { checker.SetDynamicCollisionEnabled(flag); },
            [&] { checker.SetCollisionDetectionTolerance(random.Number(0, 0.1), {0.5}); }};
        calls[random.Integer(0, std::size(calls) - 1)]();
    }

private:
    Checker& checker;
    // The seed is fixed, so a failure can be repeated with the same calls.
    Random random{4};
    // The second id has an accented letter and a character that doesn't fit into 16 bits, so ids
    // must get through the log without loss.
    const std::vector<kxstring> ids{L"a", L"\u00E9\U0001F529", L"", L"d"};
    const std::vector<Tool> tools = MakeOddTools();
    const std::vector<Tool> defaultTools = MakeDefaultTools(); ///< of which some have no body
    const std::vector<Mesh> meshes = MakeOddMeshes();
    const std::vector<kxAutoPointer<cadcam::kx3dShape<double>>> shapes = MakeOddShapes();
};

} // namespace

// Records a random session, then plays its log twice. The first replay must give the same refusals
// and events and write an equal log; the second goes through LoggedPlay and must meet the same
// refusals again.
TEST(Session, WhateverIsAcceptedOrRefusedReplaysTheSame)
{
    const TemporaryFolder folder;
    const auto path = [&](const char* name) { return kxstring(folder.Native(name).string()); };
    std::vector<std::string> refusals;
    Events events;
    {
        // The block ends the machine's life, and with it the recording, before a player opens the
        // log.
        Machine machine(0.01, {0.1, 1}, true, true, 1, false, path("log"));
        const kxAutoPointer meddler(new Meddler(machine));
        // The handler comes in addition to the machine's own ear, which goes on collecting the
        // events that are compared below.
        machine.RegisterNotificationHandler(meddler);
        RandomHost host(machine);
        for (int i = 0; i < GetCaseCount(1500); ++i)
            refusals.push_back(GetRefusal([&] { host.MakeCall(); }));
        // Copied out because the ear goes with the machine.
        events = machine.ear->events;
        // This floor and the two below guard against a session in which little happens. For 1500
        // calls they ask for at least 3 meddlings, more than 15 events and fewer than 1350
        // accepted calls.
        EXPECT_GE(meddler->count, int(refusals.size() / 500));
    }
    EXPECT_GT(events.size(), refusals.size() / 100);
    EXPECT_LT(std::ranges::count(refusals, ""), refusals.size() * 0.9);

    const kxAutoPointer ear(new Ear);
    std::vector<std::string> replayedRefusals;
    {
        kxOrvexCollCheckingSessionDeserializer player(path("log"), ear);
        // The replay is itself recorded, for the comparison of the two logs at the end.
        player.PreparePlay(path("again"));
        // The log lacks what it can't hold, all of which was refused.
        auto expected = refusals.begin();
        // Looks for the outcome of a replayed call among the recorded ones. It may pass over
        // refusals but never over an accepted call, which is an empty text. With "x", "y", ""
        // still expected, a replayed "y" skips "x" and matches; a "z" after that stops at the
        // empty text and fails.
        const auto isReplayed = [&](const std::string& refusal)
        {
            while (expected != refusals.end() && *expected != refusal && !expected->empty())
                ++expected;
            return expected != refusals.end() && *expected++ == refusal;
        };
        bool isAtEnd = false;
        while (!isAtEnd)
        {
            // If Next throws, isAtEnd keeps its value, so a refused call doesn't end the loop.
            const std::string refusal = GetRefusal([&] { isAtEnd = !player.Next(); });
            ASSERT_TRUE(isAtEnd || isReplayed(refusal)) << "call " << expected - refusals.begin() << ": " << refusal;
            if (!refusal.empty())
                replayedRefusals.push_back(refusal);
        }
        // What remains when the log ends may only be refusals. An accepted call among them would
        // be missing from the log.
        EXPECT_EQ(std::count(expected, refusals.end(), ""), 0);
    }
    EXPECT_EQ(ear->events, events);
    EXPECT_TRUE(folder.Read("again") == folder.Read("log"));

    // The report leaves out nothing that the checker accepts.
    kxOrvexCollCheckingSessionDeserializer player(path("log"), nullptr);
    // LoggedPlay stops at the first refusal and passes it on. Next then goes on with the call
    // after it, so the comparison below starts with the second refusal.
    ASSERT_EQ(GetRefusal([&] { player.LoggedPlay(); }), replayedRefusals.front());
    auto expected = replayedRefusals.begin() + 1;
    for (bool isAtEnd = false; !isAtEnd;)
    {
        const std::string refusal = GetRefusal([&] { isAtEnd = !player.Next(); });
        // Here nothing may be skipped: both replays read the same log, so their refusals must
        // agree one by one.
        ASSERT_TRUE(refusal.empty() || (expected != replayedRefusals.end() && refusal == *expected++)) << refusal;
    }
    // The report must not have ended before the last refusal either.
    EXPECT_EQ(expected, replayedRefusals.end());
}
