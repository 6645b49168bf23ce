/*
 * Tests how the recorder treats its file when something goes wrong around it: tools that cannot be
 * written, killed or forked processes, full disks and logs already in use. It also covers how the
 * log's path is chosen from an argument or a settings file. Most tests compare whole logs or
 * replay them and count events. Tests that kill the process or limit its files do so in a forked
 * child, to spare the test program.
 */
#include "SessionTest.h"

#include "cadcam/tools/visitors/kxToolVisitor.h"
#include "kxOrvexCollisionChecker/session/SessionRecorder.h"
#include "support/Processes.h"
#include "support/Refusal.h"

#include <gmock/gmock.h>

#include <signal.h>
#include <sys/resource.h>

using namespace host;
using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

using Recording = SessionTest;

// The balls coincide at the origin, so a check gives one event, and events can stand for checks
// that were logged.
void AddTwoBalls(Checker& checker)
{
    checker.AddObject(L"a", Ball(1));
    checker.AddObject(L"b", Ball(1));
    checker.AddCollisionPair(L"a", L"b");
}

} // namespace

TEST_F(Recording, AToolThatCannotBeWrittenLeavesNoTrace)
{
    struct HostsOwnTool : cadcam::kxEndMill
    {
        void AcceptVisitor(cadcam::kxToolVisitor& visitor) const override
        {
            // The cast picks the visitor's overload for the base class, so the visitor meets a
            // tool of no class it knows, though this one derives from an end mill.
            visitor.Visit(static_cast<const kxTool&>(*this));
        }
    };
    {
        Checker checker(0.01, 0, false, folder("log"));
        EXPECT_THROW(checker.AddObject(L"T", Tool(new HostsOwnTool), 0.1), misc::kxException);
    }
    // A temporary, gone at the end of the line, so its log holds no calls. The refused tool must
    // leave the same bytes.
    Checker(0.01, 0, false, folder("empty"));
    EXPECT_EQ(Read("log"), Read("empty"));
}

TEST_F(Recording, DepthsThatAHandlerSetsGradeLaterChecks)
{
    struct Setter : Ear
    {
        explicit Setter(Checker& checker) : checker(checker) {}

        void OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int&) override
        {
            // Called from within a check, so the new depths must enter the log between the check
            // under way and those after it.
            checker.SetCollisionDetectionTolerance(0.01, {});
        }
        Checker& checker;
    };
    Events events;
    {
        Machine machine(0.01, {0.1, 1}, 0, true, folder("log"));
        machine.RegisterNotificationHandler(kxAutoPointer(new Setter(machine)));
        machine.AddObject(L"T", Mill(), 0.01);
        machine.AddObject(L"wall", Block({-1, -50, -9}, {1, 50, 99}));
        machine.AddCollisionPair(L"T", L"wall");
        events = machine.Check();
    }
    ASSERT_EQ(events.size(), 4u);
    for (const Heard& event : events)
        EXPECT_EQ(event.level, 3) << event;
    // The ear listening here sets no depths. The replay can match just because the handler's calls
    // were logged too.
    Player(folder("log"), ear).Play();
    EXPECT_EQ(ear->events, events);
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
            // SIGKILL cannot be caught, so the checker is not destroyed and the log gets no end
            // marker.
            raise(SIGKILL);
        });
    EXPECT_TRUE(WIFSIGNALED(support::WaitFor(child)));
    EXPECT_CODE(Player(folder("log"), ear).Play(), 2018);
    // Each check gives one event, so more than 5000 of the 10,000 checks must have reached the
    // file before the kill.
    EXPECT_GT(ear->events.size(), checks / 2);
}

TEST_F(Recording, AForkedChildLeavesTheLogToItsParent)
{
    // Makes the same calls around whatever happens in between, so that two logs can be compared
    // byte for byte.
    const auto record = [&](const char* name, auto between)
    {
        auto checker = std::make_unique<Checker>(0.01, 0, false, folder(name));
        AddTwoBalls(*checker);
        between(checker);
        checker->CheckCollision();
    };
    const auto fork = [&](std::unique_ptr<Checker>& checker)
    {
        const pid_t child = support::Fork(
            [&]
            {
                checker->AddObject(L"waves", Waves(100, 2000));
                // Destroys the child's copy, which must write neither the new object nor an end
                // marker into the file shared with the parent.
                checker.reset();
            });
        EXPECT_EQ(support::WaitFor(child), 0);
        // The child has ended and closed its copy, yet the parent's log must still count as in
        // use.
        EXPECT_CODE(Checker(0.01, 0, false, folder("log")), 2149);
    };
    record("log", fork);
    record("plain", [](const auto&) {});
    EXPECT_EQ(Read("log"), Read("plain"));
}

TEST_F(Recording, AFullDiskFailsTheCallAndAllThatFollow)
{
    // Opening this device works, but each write to it fails for lack of space.
    EXPECT_CODE(Checker(0.01, 0, false, L"/dev/full"), 2149);
    EXPECT_CODE(Checker(0.01, 0, false, folder()), 2149);
    const pid_t child = support::Fork(
        [&]
        {
            Checker checker(0.01, 0, false, folder("log"));
            rlimit room;
            getrlimit(RLIMIT_FSIZE, &room);
            // Lowers just the soft limit; the hard one stays, so that the soft limit can be raised
            // again.
            const rlimit noRoom{1000, room.rlim_max};
            // By default this signal ends the process; ignored, it lets the write fail with an
            // error.
            signal(SIGXFSZ, SIG_IGN);
            setrlimit(RLIMIT_FSIZE, &noRoom);
            const std::string refusal = GetRefusal([&] { checker.AddObject(L"waves", Waves(100, 2000)); });
            // With room again, the failure of CheckCollision below must come from the earlier
            // error, which the recorder keeps.
            setrlimit(RLIMIT_FSIZE, &room);

            EXPECT_THAT(refusal, testing::HasSubstr("Unexpected end of output stream!"));
            // The call failed as a whole: an object that is not in the log is not in the checker
            // either.
            EXPECT_FALSE(checker.IsObjectAdded(L"waves"));
            EXPECT_CODE(checker.CheckCollision(), 2149);
        });
    EXPECT_EQ(support::WaitFor(child), 0);
}

TEST_F(Recording, NeedsAFolderThatExists)
{
    EXPECT_EQ(session::ChooseLogFile(folder("log")).path, folder("log"));
    // An empty path, a bare name without a folder and a missing folder all give an empty path.
    for (const kxstring& nowhere : {kxstring(), kxstring(L"log"), folder("missing/log")})
        EXPECT_EQ(session::ChooseLogFile(nowhere).path, L"");
}

TEST_F(Recording, CheckersThatFollowTheSettingsGiveWay)
{
    folder.Write("settings", "logFile = " + folder.Native("crash.log").string());
    // The settings file wins over the path given as argument.
    const session::LogFile file = session::ChooseLogFile(folder("ignored"), folder("settings"));
    const auto record = [](const session::LogFile& target)
    { return std::make_unique<SessionRecorder>(target, 0.25, std::set<double>(), 0, false, false, false); };
    // Initialized from left to right, so they get crash.log, crash-2.log and crash-3.log.
    auto first = record(file), second = record(file), third = record(file);
    // A file given by its path alone has no numbered substitutes, so a log in use is an error.
    EXPECT_CODE(record({file.path}), 2149);
    EXPECT_MESSAGE(record({file.path}), L"The session log " + file.path + L" is in use.");
    second = nullptr;
    const std::string ended = folder.Read("crash-2.log");
    EXPECT_FALSE(ended.empty());
    // The third checker is still open: its log already holds the header and lacks just the end
    // marker, the last four bytes.
    EXPECT_EQ(folder.Read("crash-3.log"), ended.substr(0, ended.size() - sizeof endMarker));

    std::filesystem::create_hard_link(folder.Native("crash-2.log"), folder.Native("link"));
    // The link shows that files are compared by identity, not by name alone.
    for (const char* const name : {"crash.log", "crash-3.log", "link"})
        EXPECT_TRUE(file.MayLeadTo(folder(name))) << name;
    EXPECT_FALSE(session::LogFile{file.path}.MayLeadTo(folder("link")));
    for (const char* const name : {"other.log", "crash-2b.log", "crash-2.txt", "crash2.log"})
    {
        folder.Write(name, "");
        EXPECT_FALSE(file.MayLeadTo(folder(name))) << name;
    }
}

TEST_F(Recording, SettingsAreTrimmedAndTheFirstCounts)
{
    // The first line has no equals sign and sets nothing. The value of the third runs from its
    // first equals sign to the end, trimmed, so it keeps the inner blank and the second equals
    // sign. The later entry is passed over.
    const std::string ascii = "logFile\r\nother = 1\r\n\tlogFile  = /a b/c=d \r\nlogFile = second\r\n";
    std::string wide = "\xFF\xFE";
    // Makes UTF-16 in little-endian order: each ASCII character is followed by a zero byte.
    for (const char character : ascii)
        wide += {character, 0};
    // Also covers UTF-8 with a byte order mark, and a line before the setting that is not valid
    // UTF-8. An empty value differs from a missing one, and case matters in names.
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
        // The replay is asked to record into the log it reads, by name and then by link; both
        // times the log must stay as it was.
        Player(folder("log"), nullptr).PreparePlay(folder(name));
        EXPECT_EQ(Read("log"), log);
    }

    Player player(folder("log"), ear);
    // The player was made before the file goes, so Play must manage with what it already holds.
    std::filesystem::remove(folder.Native("log"));
    player.Play();
    EXPECT_EQ(ear->events.size(), 1u);

    // The log no longer exists: playing does nothing and the report stays empty, but asking for
    // the next call is an error.
    Player idle(folder("log"), ear);
    idle.Play();
    EXPECT_EQ(idle.LoggedPlay().GetTotalNumberOfCollCheckCalls(), 0u);
    EXPECT_MESSAGE(idle.Next(), L"Accessing KX_NULL pointer");
}
