#include "SessionTest.h"

#include "cadcam/tools/visitors/kxToolVisitor.h"
#include "kxOrvexCollisionChecker/session/LogFiles.h"
#include "support/Processes.h"
#include "support/Random.h"

#include <gmock/gmock.h>

#include <signal.h>
#include <sys/resource.h>

using namespace host;
using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

using Recording = SessionTest;

/// Many of them are refused: ids are missing, distances negative, matrices singular.
void MakeRandomCall(Checker& checker, Random& random)
{
    const auto name = [&] { return kxstring(wchar_t(L'a' + random.Integer(0, 3))); };
    const auto distance = [&] { return random.Number(-1, 8); };
    const auto place = [&]
    {
        Matrix matrix = cadcam::MakeTranslationMatrix(random.Point3d<float>(20));
        matrix(0, 0) = random.Integer(0, 20) > 0;
        return matrix;
    };
    const kxstring a = name(), b = name();
    const bool flag = random.Integer(0, 3) > 0;
    int lastStep = 0;
    const std::function<void()> calls[] = {
        [&] { checker.AddObject(a, Mill(), 0.1); },
        [&] { checker.AddObject(a, BareMill(), 0.1, {distance() - 2}); },
        [&] {
            checker.AddObject(a, Mill<cadcam::kxSpherMill>(), 0.1, {1, 2}, flag);
        },
        [&] {
            checker.AddObject(a, Block({-20, -20, 0}, {20, 20, float(random.Integer(1, 3))}));
        },
        [&] { checker.AddObject(a, Ball(random.Number(1, 20))); },
        [&] { flag ? checker.RemoveObject(a) : checker.Reset(); },
        [&] { checker.EnableObject(a, flag); },
        [&] { checker.AddCollisionPair(a, b); },
        [&] { checker.AddCollisionPair(a, b, distance()); },
        [&] {
            checker.AddCollisionPair(a, b, std::vector{distance(), distance()});
        },
        [&] { checker.AddCollisionPair(a, b, std::vector{Checker::Point(distance(), 2, 3)}); },
        [&] { checker.EnableCollisionPair(a, b, flag); },
        [&] { flag ? checker.RemoveCollisionPair(a, b) : void(checker.RemoveCollisionPairsInvolvingGivenObject(a)); },
        [&] { checker.SetSafetyDistances(a, b, std::vector{distance()}); },
        [&] { checker.SetSafetyDistances(a, b, std::vector{Checker::Point(1, distance(), 3)}); },
        [&] {
            checker.SetToolPartSafetyDistances(
                kxAutoPointer(flag ? nullptr : new Checker::ToolPartSafetyDistances{3, 2, 1}));
        },
        [&] { checker.SetIgnoreObjectParts(a, b, random.Integer(0, 15), flag); },
        [&] { checker.ObjectChanged(a, place()); },
        [&] { checker.ObjectChanged(a, At(0, 0, 30), place()); },
        [&] { checker.CheckCollision(flag); },
        [&] {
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

/// Empty when the call succeeds.
template <class Call>
std::string GetRefusal(Call call)
try
{
    call();
    return {};
}
catch (const misc::kxException& error)
{
    return misc::ToStdString(error.GetFullMessage());
}

void AddTwoBalls(Checker& checker)
{
    checker.AddObject(L"a", Ball(1));
    checker.AddObject(L"b", Ball(1));
    checker.AddCollisionPair(L"a", L"b");
}

} // namespace

TEST_F(Recording, RandomCallsReplayWithTheSameEventsAndRefusals)
{
    Random random(4);
    std::vector<std::string> refusals;
    Events events;
    {
        Machine machine(0.01, {0.1, 1}, true, true, 1, false, folder("log"));
        for (int i = 0; i < GetCaseCount(3000); ++i)
            refusals.push_back(GetRefusal([&] { MakeRandomCall(machine, random); }));
        events = machine.ear->events;
    }
    EXPECT_GT(events.size(), refusals.size() / 50);
    EXPECT_LT(std::ranges::count(refusals, ""), refusals.size() * 0.9);
    {
        Player player(folder("log"), ear);
        player.PreparePlay(folder("again"));
        for (const std::string& refusal : refusals)
            ASSERT_EQ(GetRefusal([&] { Player(player).Next(); }), refusal);
        EXPECT_FALSE(player.Next());
        EXPECT_CODE(player.Next(), 2018);
    }
    EXPECT_EQ(ear->events, events);
    EXPECT_EQ(Read("again"), Read("log"));
}

TEST_F(Recording, AToolThatCannotBeWrittenLeavesNoTrace)
{
    struct HostsOwnTool : cadcam::kxEndMill
    {
        void AcceptVisitor(cadcam::kxToolVisitor& visitor) const override
        {
            visitor.Visit(static_cast<const kxTool&>(*this));
        }
    };
    {
        Checker checker(0.01, 0, false, folder("log"));
        EXPECT_MESSAGE(checker.AddObject(L"T", Tool(), 0.1), L"Accessing KX_NULL pointer");
        EXPECT_THROW(checker.AddObject(L"T", Tool(new HostsOwnTool), 0.1), misc::kxException);
    }
    Checker(0.01, 0, false, folder("empty"));
    EXPECT_EQ(Read("log"), Read("empty"));
}

TEST_F(Recording, TheLogOfAKilledHostPlaysAsFarAsItGoes)
{
    constexpr std::size_t checks = 10'000;
    const pid_t child = support::Fork(
        [&]
        {
            Checker checker(0.01, 0, false, folder("log"));
            AddTwoBalls(checker);
            for (std::size_t i = 0; i < checks; ++i)
                checker.CheckCollision();
            raise(SIGKILL);
        });
    EXPECT_TRUE(WIFSIGNALED(support::WaitFor(child)));
    EXPECT_CODE(Player(folder("log"), ear).Play(), 2018);
    EXPECT_GT(ear->events.size(), checks / 2);
}

TEST_F(Recording, AFullDiskFailsTheCallAndAllThatFollow)
{
    EXPECT_CODE(Checker(0.01, 0, false, L"/dev/full"), 2149);
    EXPECT_CODE(Checker(0.01, 0, false, folder()), 2149);
    const pid_t child = support::Fork(
        [&]
        {
            Checker checker(0.01, 0, false, folder("log"));
            rlimit room;
            getrlimit(RLIMIT_FSIZE, &room);
            const rlimit noRoom{1000, room.rlim_max};
            signal(SIGXFSZ, SIG_IGN);
            setrlimit(RLIMIT_FSIZE, &noRoom);
            const std::string refusal = GetRefusal([&] { checker.AddObject(L"waves", Waves(100, 2000)); });
            setrlimit(RLIMIT_FSIZE, &room);

            EXPECT_THAT(refusal, testing::HasSubstr("Unexpected end of output stream!"));
            EXPECT_FALSE(checker.IsObjectAdded(L"waves"));
            EXPECT_CODE(checker.CheckCollision(), 2149);
        });
    EXPECT_EQ(support::WaitFor(child), 0);
}

TEST_F(Recording, NeedsAFolderThatExists)
{
    EXPECT_EQ(session::ChooseLogFile(folder("log")), folder("log"));
    for (const kxstring& nowhere : {kxstring(), kxstring(L"log"), folder("missing/log")})
        EXPECT_EQ(session::ChooseLogFile(nowhere), L"");
}

TEST_F(Recording, SettingsAreTrimmedAndTheFirstCounts)
{
    const std::string ascii = "logFile\r\nother = 1\r\n\tlogFile  = /a b/c=d \r\nlogFile = second\r\n";
    std::string wide = "\xFF\xFE";
    for (const char character : ascii)
        wide += {character, 0};
    const std::pair<std::string, std::optional<kxstring>> cases[] = {{ascii, L"/a b/c=d"},
                                                                     {wide, L"/a b/c=d"},
                                                                     {"\xEF\xBB\xBFlogFile=/\xC3\xA4", L"/\u00E4"},
                                                                     {"caf\xE9\nlogFile=", L""},
                                                                     {"logfile=/a", std::nullopt}};
    for (const auto& [content, value] : cases)
    {
        folder.Write("settings", content);
        EXPECT_EQ(session::ReadSetting(folder("settings"), L"logFile"), value) << content;
    }
}

TEST_F(Recording, AReplayLeavesItsLogAloneAndNeedsItNoLonger)
{
    {
        Checker checker(0.01, 0, false, folder("log"));
        AddTwoBalls(checker);
        checker.CheckCollision();
    }
    const Bytes log = Read("log");
    std::filesystem::create_hard_link(folder.Native("log"), folder.Native("link"));
    for (const char* const name : {"log", "link"})
    {
        Player(folder("log"), nullptr).PreparePlay(folder(name));
        EXPECT_EQ(Read("log"), log);
    }

    Player player(folder("log"), ear);
    std::filesystem::remove(folder.Native("log"));
    player.Play();
    EXPECT_EQ(ear->events.size(), 1u);

    Player idle(folder("log"), ear);
    idle.Play();
    EXPECT_EQ(idle.LoggedPlay().GetTotalNumberOfCollCheckCalls(), 0u);
    EXPECT_MESSAGE(idle.Next(), L"Accessing KX_NULL pointer");
}
