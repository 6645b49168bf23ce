/*
 * Pins down the binary session log byte by byte. A recording checker writes a header, one record
 * per logged call and an end marker; the tests build the same bytes by hand and compare. Replaying
 * a log into a second recorder must give the current format again, whether the log was new or in
 * an older layout. Logs are read after the recording checker is destroyed, because the end marker
 * is written then. Damaged logs must be refused with a fixed error code.
 */
#include "SessionTest.h"

#include "cadcam/serialize/tools/kxBOTools.h"
#include "support/Tools.h"

using namespace host;
using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

using LogFormat = SessionTest;

Bytes StoredAt(float x, float y, float z)
{
    // Four rows of four floats: the rotation is the identity, and the translation stands last in
    // each of the first three rows.
    return Bytes::Of(1.f, 0.f, 0.f, x, 0.f, 1.f, 0.f, y, 0.f, 0.f, 1.f, z, 0.f, 0.f, 0.f, 1.f);
}

Bytes Stored(const Tool& tool)
{
    misc::kxMemoryIOStream stream;
    cadcam::kxBOTools(stream, false) << *tool;
    // The unit comes first, as an int, and then the tool's own serialized form.
    return Bytes::Of(int(metric), Bytes::In(stream));
}

Mesh Triangle()
{
    const Mesh mesh(new cadcam::kxTMesh<float>(metric));
    mesh->ChangePoints() = {{-50, -50, 0}, {50, -50, 0}, {0, 50, 0}};
    mesh->ChangeTriangles() = {{{0, 1, 2}, {-1, -1, -1}, {0, 0, 1}}};
    return mesh;
}

/// Without its tag.
template <class T = float>
Bytes StoredTriangle(std::uint32_t version)
{
    const auto point = [](T x, T y, T z) { return Bytes::Of(x, y, z); };
    // After the unit come the number of points and the points, then the number of triangles, each
    // with three point indices and its normal. From version 961 on, three ints and one more count
    // follow. Coordinates have the type T, since logs before 789 hold doubles.
    return Bytes::Of(int(metric), Count(3), point(-50, -50, 0), point(50, -50, 0), point(0, 50, 0), Count(1), Count(0),
                     Count(1), Count(2), point(0, 0, 1), Bytes::If(version >= 961, -1, -1, -1, Count(0)));
}

/// Makes every kind of call, and returns the records that they should leave.
Bytes MakeEveryCall(Checker& checker)
{
    Bytes log;
    // Adds the record expected from the call just made, so the bytes grow in the order of the
    // calls.
    const auto expect = [&](std::uint32_t id, const auto&... fields) { log.Add(Bytes::Of(id, fields...)); };
    const Bytes mill = Stored(Mill());

    checker.SetCollisionDetectionTolerance(0.02, {0.5, 0.25});
    // The depths are a set, so 0.5 and 0.25 are written in ascending order.
    expect(22, 0.02, Count(2), 0.25, 0.5);
    checker.SetDynamicCollisionEnabled(true);
    expect(23, true);
    checker.SetToolPartSafetyDistances(nullptr);
    // The flag says that there are no distances; with false, three values follow.
    expect(24, true);
    checker.SetToolPartSafetyDistances(kxAutoPointer(new Checker::ToolPartSafetyDistances{3, 2, 1}));
    expect(24, false, 3.0, 2.0, 1.0);
    checker.SetMaxNumberOfParallelChecks(-1);
    expect(26, -1);
    checker.ThreadSafeNotification(false);
    expect(28, false);
    checker.RunCheckOnSeparateThread(true);
    expect(29, true);

    checker.AddObject(L"T1", Mill(), 0.1);
    expect(1, u"T1", mill, 0.1);
    checker.AddObject(L"T2", Mill(), 0.2, {});
    expect(16, u"T2", mill, 0.2, 0u);
    checker.AddObject(L"T3", Mill(), 0.3, {2, 1}, true);
    expect(18, u"T3", mill, 0.3, 2u, 1.0, 2.0, true);
    checker.AddObject(L"a", Triangle());
    expect(2, u"a", Count(1), StoredTriangle(2003));
    checker.AddObject(L"b", Triangle());
    // This mesh was built separately but equals the one of "a", so its tag alone is written and
    // the content is not repeated.
    expect(2, u"b", Count(1));
    checker.AddObject(L"\U0001F529", Ball(4));
    expect(27, u"\U0001F529", Count(1), 1, 0.0, 0.0, 0.0, 4.0);
    checker.AddObject(L"", decltype(Ball(0))());
    expect(27, u"", Count(0));
    checker.AddObject(L"", Mesh());
    expect(2, u"", Count(0));
    checker.AddObject(L"", Tool(), 0.1);
    // A null tool leaves the record of a null mesh, whichever overload was called; tolerance,
    // depths and flag are dropped.
    expect(2, u"", Count(0));
    checker.AddObject(L"", Tool(), 0.1, {2, 1}, true);
    expect(2, u"", Count(0));
    checker.RemoveObject(L"");
    expect(3, u"");

    checker.AddCollisionPair(L"T1", L"a");
    expect(5, u"T1", u"a");
    checker.AddCollisionPair(L"T2", L"a", 1.5);
    expect(6, u"T2", u"a", 1.5);
    checker.AddCollisionPair(L"T3", L"b", std::vector{2.0, 1.0});
    // These distances are a vector, so they keep the order given, unlike the depths above.
    expect(14, u"T3", u"b", 2u, 2.0, 1.0);
    checker.AddCollisionPair(L"a", L"b", std::vector{Checker::Point(1, 2, 3)});
    expect(19, u"a", u"b", 1u, 1.0, 2.0, 3.0);
    checker.SetSafetyDistances(L"T1", L"a", std::vector{4.0});
    expect(15, u"T1", u"a", 1u, 4.0);
    checker.SetSafetyDistances(L"b", L"a", std::vector{Checker::Point(4, 5, 6)});
    expect(20, u"b", u"a", 1u, 4.0, 5.0, 6.0);
    checker.SetIgnoreObjectParts(L"T3", L"b", 8, 4);
    expect(17, u"T3", u"b", 8u, 4u);
    checker.SetIgnoreToolCuttingParts(L"T2", L"a", true);
    // Ignoring cutting parts has no id of its own: it is written as ignored parts with flag 1 for
    // both objects.
    expect(17, u"T2", u"a", 1u, 1u);

    checker.ObjectChanged(L"b", At(1, 2, 3));
    expect(21, u"b", StoredAt(1, 2, 3));
    checker.ObjectChanged(L"T1", At(0, 0, 9), At(0, 0, -5));
    expect(7, u"T1", StoredAt(0, 0, 9), StoredAt(0, 0, -5));
    checker.CheckCollision(true);
    expect(8, true);
    checker.GetSpatialInformation(L"a", L"b");
    expect(9, u"a", u"b");
    // Leaves no record, as it merely asks.
    checker.IsObjectAdded(L"a");
    checker.EnableObject(L"T3", false);
    expect(4, u"T3", false);
    checker.EnableCollisionPair(L"a", L"b", false);
    expect(30, u"a", u"b", false);
    int lastStep = 0;
    checker.SimulateMotion({{{L"T1", At(0, 0, 2)}, {L"T2", At(0, 0, -25)}}, {}}, {true}, lastStep);
    // The flag is followed by the number of steps, here 2, and for each step its number of moves:
    // two for the first, none for the second. The last step, which the call hands back, is not
    // part of the record.
    expect(12, true, Count(2), Count(2), u"T1", StoredAt(0, 0, 2), u"T2", StoredAt(0, 0, -25), Count(0));

    checker.RemoveCollisionPair(L"a", L"T1");
    expect(13, u"a", u"T1");
    checker.RemoveCollisionPairsInvolvingGivenObject(L"b");
    expect(25, u"b");
    checker.Reset();
    expect(11);
    return log;
}

/// Passes every call on to a checker of its own.
struct Forwarder : Player::Callback
{
    using Depths = const std::set<double>&;
    using Zones = const std::vector<double>&;
    using AxisZones = const std::vector<Checker::Point>&;
    using Name = const kxstring&;

    explicit Forwarder(Checker& target) : target(target) {}

    // Keeps the checker that the player made for the replay, so that the test can see that the
    // replayed calls went past it.
    void SetCollisionChecker(kxAutoPointer<Checker> checker) override { offered = checker; }
// Parameters and arguments come in their own brackets, so that their commas do not split the
// macro's arguments. The conversion to Result also works for void, so one macro serves both kinds
// of call.
#define FORWARD(Result, Operation, parameters, arguments)                                                              \
    Result Operation parameters override                                                                               \
    {                                                                                                                  \
        return Result(target.Operation arguments);                                                                     \
    }
    FORWARD(void, AddObject, (Name a, const decltype(Ball(0))& b), (a, b))
    FORWARD(void, AddObject, (Name a, const Mesh& b), (a, b))
    FORWARD(void, AddObject, (Name a, const Tool& b, const double& c, Depths d, bool e), (a, b, c, d, e))
    FORWARD(void, AddObject, (Name a, const Tool& b, const double& c, Depths d), (a, b, c, d))
    FORWARD(void, AddObject, (Name a, const Tool& b, const double& c), (a, b, c))
    FORWARD(void, RemoveObject, (Name a), (a))
    FORWARD(void, EnableObject, (Name a, bool b), (a, b))
    FORWARD(void, Reset, (), ())
    FORWARD(void, AddCollisionPair, (Name a, Name b, AxisZones c), (a, b, c))
    FORWARD(void, AddCollisionPair, (Name a, Name b, Zones c), (a, b, c))
    FORWARD(void, AddCollisionPair, (Name a, Name b, double c), (a, b, c))
    FORWARD(void, AddCollisionPair, (Name a, Name b), (a, b))
    FORWARD(void, EnableCollisionPair, (Name a, Name b, bool c), (a, b, c))
    FORWARD(void, RemoveCollisionPair, (Name a, Name b), (a, b))
    FORWARD(void, RemoveCollisionPairsInvolvingGivenObject, (Name a), (a))
    FORWARD(void, SetSafetyDistances, (Name a, Name b, AxisZones c), (a, b, c))
    FORWARD(void, SetSafetyDistances, (Name a, Name b, Zones c), (a, b, c))
    FORWARD(void, SetToolPartSafetyDistances, (const kxAutoPointer<Checker::ToolPartSafetyDistances>& a), (a))
    FORWARD(void, SetIgnoreObjectParts, (Name a, Name b, unsigned c, unsigned d), (a, b, c, d))
    FORWARD(void, ObjectChanged, (Name a, const Matrix& b, const Matrix& c), (a, b, c))
    FORWARD(void, ObjectChanged, (Name a, const Matrix& b), (a, b))
    FORWARD(bool, CheckCollision, (bool a), (a))
    FORWARD(bool, SimulateMotion, (const Checker::Motion& a, const Checker::SimulationTraits& b, int& c), (a, b, c))
    FORWARD(Checker::SpatialInformation, GetSpatialInformation, (Name a, Name b), (a, b))
    FORWARD(void, ThreadSafeNotification, (bool a), (a))
    FORWARD(void, RunCheckOnSeparateThread, (bool a), (a))
    FORWARD(void, SetMaxNumberOfParallelChecks, (int a), (a))
    FORWARD(void, SetDynamicCollisionEnabled, (bool a), (a))
    FORWARD(void, SetCollisionDetectionTolerance, (const double& a, Depths b), (a, b))

    Checker& target;
    kxAutoPointer<Checker> offered;
};

// The start of a log from MakeRecordingMachine: version, two flags for the width of texts and
// sizes, tolerance, the depths with their number, safety distance and three flags. The depths 1
// and 0.1 appear sorted.
const Bytes header = Bytes::Of(2003u, true, true, 0.01, 2u, 0.1, 1.0, 0.5, false, true, false);

Machine MakeRecordingMachine(const kxstring& logFile)
{
    return Machine(0.01, {1, 0.1}, true, false, 0.5, false, logFile);
}

} // namespace

TEST_F(LogFormat, EveryCallLeavesItsRecordAndIsReplayed)
{
    Bytes records;
    Events events;
    {
        // The machine must end with this block, or the log would lack its end marker when it is
        // read below.
        Machine machine = MakeRecordingMachine(folder("log"));
        records = MakeEveryCall(machine);
        events = machine.ear->events;
    }
    const Bytes log = Bytes::Of(header, records, endMarker);
    EXPECT_EQ(Read("log"), log);

    // The replay goes through a recorder as well, so equal bytes show that no call was lost, added
    // or altered on the way.
    EXPECT_EQ(Rerecord(log), log);
    // Guards the comparison below, which two empty lists would also pass.
    EXPECT_GE(events.size(), 4u);
    EXPECT_EQ(ear->events, events);
}

TEST_F(LogFormat, ACallbackGetsEveryCallInPlaceOfTheChecker)
{
    Bytes records;
    {
        Machine machine = MakeRecordingMachine(folder("log"));
        records = MakeEveryCall(machine);
    }
    {
        Machine target = MakeRecordingMachine(folder("forwarded"));
        const kxAutoPointer forwarder(new Forwarder(target));
        Player player(folder("log"), ear);
        player.SetCallBack(forwarder);
        // Set before the replay, the number goes to the player's own checker and so appears in
        // "offered", not in "forwarded".
        player.SetMaxNumberOfThreads(4);
        player.Play(folder("offered"));
        EXPECT_EQ(forwarder->offered->GetSafetyDistance(), 0.5);
        // After the replay the setting goes through the callback: 0 leaves no record, and 2
        // becomes the last record of "forwarded".
        player.SetMaxNumberOfThreads(0);
        player.SetMaxNumberOfThreads(2);
    }
    EXPECT_EQ(Read("forwarded"), Bytes::Of(header, records, 26u, 2, endMarker));
    // Holds none of the replayed calls, since the callback took them in place of this checker.
    EXPECT_EQ(Read("offered"), Bytes::Of(header, 26u, 4, endMarker));
}

TEST_F(LogFormat, EveryClassOfToolComesBack)
{
    Random random(17);
    {
        Checker checker(0.01, 0, true, folder("log"));
        for (const Tool& tool : MakeRandomTools(random))
            if (tool->GetType() != cadcam::ToolType::GenericSawing) // which has no blade, and is refused
                checker.AddObject(L"T", tool, 0.1);
    }
    EXPECT_EQ(Rerecord(Read("log")), Read("log"));
    EXPECT_NO_THROW(Load(Read("log")).LoggedPlay());
}

TEST_F(LogFormat, OlderVersionsAreReadByTheirGates)
{
    // The versions stand on both sides of each change: 788 and 789 for the mesh, 820 and 821 for
    // the depths, 1079 and 1080 for the two header flags, 1085 and 1086 for the flag of a check.
    // 921 is a case of its own, without a mesh tag.
    for (const std::uint32_t version : {788u, 789u, 820u, 821u, 921u, 1079u, 1080u, 1085u, 1086u})
    {
        const bool hasDepths = version > 820, canSweep = version >= 1080, hasFlag = version >= 1086;
        const Bytes mesh = version < 789 ? Bytes::Of(77, StoredTriangle<double>(version))
                                         : Bytes::Of(Bytes::If(version != 921, Count(5)), StoredTriangle(version));
        // The depths 2, 1, 2 hold a duplicate on purpose: reading them into a set leaves 1 and 2.
        const Bytes old =
            Bytes::Of(version, true, true, 0.25, Bytes::If(hasDepths, 3u, 2.0, 1.0, 2.0), 0.5, true,
                      Bytes::If(canSweep, true, true), 2u, u"a", mesh, 8u, Bytes::If(hasFlag, true), endMarker);
        // A log without depths gets the defaults 0.5, 0.75 and 2.5.
        const Bytes depths = hasDepths ? Bytes::Of(2u, 1.0, 2.0) : Bytes::Of(3u, 0.5, 0.75, 2.5);
        // The result has the current layout for each version: flags that the old log lacks become
        // false, and the mesh has the tag 1 whatever tag it had.
        EXPECT_EQ(Rerecord(old), Bytes::Of(2003u, true, true, 0.25, depths, 0.5, true, canSweep, canSweep, 2u, u"a",
                                           Count(1), StoredTriangle(2003), 8u, hasFlag, endMarker))
            << version;
    }
}

TEST_F(LogFormat, TextsAndSizesMayBeNarrowAndUnknownIdsArePassedOver)
{
    // Both width flags are false, so text has one byte per character and sizes are 32 bits wide.
    // The ids 0, 10, 31 and the one after the end marker are unknown; each is passed over alone,
    // and the next number is read as an id again.
    const Bytes old = Bytes::Of(3u, false, false, 0.25, 0.0, false, 0u, 10u, 31u, endMarker + 1, 12u, false, 1u, 1u, 2u,
                                'a', '\xE9', StoredAt(1, 2, 3), 22u, 0.5, 1u, 2.0, endMarker);
    // The byte E9 becomes the character U+00E9, and sizes are written at full width.
    EXPECT_EQ(Rerecord(old),
              Bytes::Of(2003u, true, true, 0.25, 3u, 0.5, 0.75, 2.5, 0.0, false, false, false, 12u, false, Count(1),
                        Count(1), u"a\u00E9", StoredAt(1, 2, 3), 22u, 0.5, Count(1), 2.0, endMarker));
}

TEST_F(LogFormat, DamagedLogsAreRefused)
{
    // The nearest versions outside the range: 3 and 2003 are read by other tests here.
    for (const std::uint32_t version : {2u, 2004u})
        EXPECT_CODE(Load(Bytes::Of(version, true, true)), 2335);
    // Each record claims the greatest possible number of elements but ends at once. This must fail
    // like a log cut short, not with a failed allocation.
    for (const Bytes& endless : {Bytes::Of(3u, ~Count(0)), Bytes::Of(12u, true, ~Count(0), ~Count(0)),
                                 Bytes::Of(14u, u"", u"", ~0u), Bytes::Of(22u, 0.1, ~Count(0))})
        EXPECT_CODE(Load(Bytes::Of(header, endless, endMarker)).Play(), 2018);

    const Bytes log = Bytes::Of(header, 1u, u"T", Stored(BareMill()), 0.1, 21u, u"T", StoredAt(1, 2, 3), endMarker);
    // One more byte goes in each round before the log is loaded, so the whole log is not tried,
    // but the empty one is. No cut may pass for a regular end, not even one between two records.
    for (Bytes part = log; !part.empty();)
    {
        part.pop_back();
        EXPECT_CODE(Load(part).Play(), 2018);
    }
}
