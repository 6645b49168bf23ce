/*
 * Checks a store of settings that lives in a file: ReadSettings returns what the file holds, and
 * ChangeSettings hands the current settings to a function and writes back what it leaves. Each
 * test works in a SettingsFolder of its own. The tests try odd names, spoilt lines, many writers
 * at once, failing writes and killed writers. After each of them a reader must find whole
 * settings, either the old or the new ones.
 */
#include "platform/SettingsStore.h"

#include "support/Processes.h"

#include <sys/resource.h>

#include <chrono>
#include <csignal>
#include <fstream>
#include <thread>

using namespace platform;

namespace
{

// A missing key or name counts as "0", so counters need no first value.
std::string Number(const Settings& settings, const wchar_t* name)
{
    const auto key = settings.find(L"Software\\Test");
    return key != settings.end() && key->second.contains(name) ? key->second.at(name).bytes : "0";
}

// The old number is read inside the change. If it were read before, another writer could come in
// between and its step would be lost.
void Increment(const wchar_t* name)
{
    ChangeSettings(
        [&](Settings& settings)
        { settings[L"Software\\Test"][name].bytes = std::to_string(std::stoi(Number(settings, name)) + 1); });
}

} // namespace

TEST(SettingsStore, KeepsAnyNameAndAnyBytes)
{
    const support::SettingsFolder folder;
    EXPECT_TRUE(ReadSettings().empty());

    std::string allBytes;
    for (int byte = 0; byte < 256; ++byte)
        allBytes += static_cast<char>(byte);
    // These names would upset a careless file format: an empty one, one made of the format's own
    // signs, a line break, half a surrogate pair, and a text that looks like an escaped A and must
    // not turn into one.
    const std::wstring names[] = {L"", L"[a]=b&c;", L"line\nbreak", L"\u00E4\xD800", L"&#65;"};
    ChangeSettings(
        [&](Settings& settings)
        {
            for (const std::wstring& key : names)
                for (const std::wstring& name : names)
                    settings[key][name] = {7, allBytes};
        });
    const Settings settings = ReadSettings();
    ASSERT_EQ(settings.size(), std::size(names));
    for (const std::wstring& key : names)
        for (const std::wstring& name : names)
        {
            EXPECT_EQ(settings.at(key).at(name).kind, 7u);
            EXPECT_EQ(settings.at(key).at(name).bytes, allBytes);
        }
}

TEST(SettingsStore, PassesOverSpoiltLines)
{
    const support::SettingsFolder folder;
    std::filesystem::create_directories(folder.GetFile().parent_path());
    // One flaw for each line: no key yet, a bad escape in the key, an odd number of digits, no
    // kind, no hexadecimal digits, a kind beyond 32 bits, a character beyond Unicode, and escapes
    // or a key left open. The second "lost" must not slip into another key.
    std::ofstream(folder.GetFile()) << "lost=3:00\n[a&#;]\nlost=3:00\n[key]\n\nodd=3:123\nno kind=00\nx=3:xy\n"
                                       "huge=fffffffff:00\n&#99999999999;=3:00\n&#65=3:00\n&=3:00\ngood=3:41\n[open";
    const Settings settings = ReadSettings();
    ASSERT_EQ(settings.size(), 1u);
    ASSERT_EQ(settings.at(L"key").size(), 1u);
    // The byte is written in hexadecimal, and 0x41 is "A".
    EXPECT_EQ(settings.at(L"key").at(L"good").bytes, "A");
}

TEST(SettingsStore, KeepsAFileEditedElsewhereAndFollowsNoLink)
{
    const support::SettingsFolder folder;
    const std::filesystem::path parent = folder.GetFile().parent_path();
    std::filesystem::create_directories(parent);
    // Key and name differ in case from those that Increment uses, and the lines end as on Windows.
    // The byte 0x35 is the digit 5, so the next value is 6.
    std::ofstream(folder.GetFile()) << "[SOFTWARE\\test]\r\nCount=3:35\r\n";
    std::ofstream(parent / "other") << "untouched";
    // A change that wrote through this link would alter the 9 bytes of "untouched".
    std::filesystem::create_symlink(parent / "other", parent / "settings.new");

    Increment(L"count");
    EXPECT_EQ(Number(ReadSettings(), L"COUNT"), "6");
    EXPECT_EQ(std::filesystem::file_size(parent / "other"), 9u);
}

TEST(SettingsStore, ThreadsAndProcessesLoseNoChange)
{
    const support::SettingsFolder folder;
    constexpr int processes = 4, threads = 3, changes = 10;
    std::vector<pid_t> children;
    for (int process = 0; process < processes; ++process)
        children.push_back(support::Fork(
            []
            {
                // The threads are joined when this vector goes, so a child ends only after all its
                // changes.
                std::vector<std::jthread> workers;
                for (int thread = 0; thread < threads; ++thread)
                    workers.emplace_back(
                        []
                        {
                            for (int i = 0; i < changes; ++i)
                                Increment(L"count");
                        });
            }));
    for (const pid_t child : children)
        EXPECT_EQ(support::WaitFor(child), 0);
    // Four processes with three threads and ten changes each make 120, and any lost change would
    // leave less.
    EXPECT_EQ(Number(ReadSettings(), L"count"), std::to_string(processes * threads * changes));
}

TEST(SettingsStore, AWriterKilledInTheMiddleLeavesTheOldSettings)
{
    const support::SettingsFolder folder;
    Increment(L"count");
    // The new value alone has 200,000 bytes, so even the largest limit stops the writer midway.
    for (const rlim_t written : {0, 1, 60, 5000, 100'000})
    {
        // The system kills a process that writes more than its limit, after the part that fits.
        const pid_t writer = support::Fork(
            [&]
            {
                // The limits hold for the child alone, and the test itself goes on without them.
                const rlimit noCore{0, 0}, limit{written, written};
                setrlimit(RLIMIT_CORE, &noCore);
                setrlimit(RLIMIT_FSIZE, &limit);
                const auto grow = [](Settings& settings) { settings[L"Software\\Test"][L"new"].bytes.resize(200'000); };
                std::signal(SIGXFSZ, SIG_IGN); // then it is like a full disk
                EXPECT_THROW(ChangeSettings(grow), std::system_error);
                // With the default action back, the same write now ends the process instead of
                // failing with an error.
                std::signal(SIGXFSZ, SIG_DFL);
                ChangeSettings(grow);
            });
        EXPECT_EQ(WTERMSIG(support::WaitFor(writer)), SIGXFSZ);
        const Settings settings = ReadSettings();
        // Only "count" may be there: "new" belongs to changes that never came to an end.
        EXPECT_EQ(settings.at(L"Software\\Test").size(), 1u);
        EXPECT_EQ(Number(settings, L"count"), "1");
    }
}

TEST(SettingsStore, AWriterKilledAtAnyTimeLeavesOldOrNewSettings)
{
    const support::SettingsFolder folder;
    for (int round = 0; round < 20; ++round)
    {
        const pid_t writer = support::Fork(
            []
            {
                for (;;)
                    ChangeSettings(
                        [](Settings& settings)
                        {
                            const std::string next = std::to_string(std::stoi(Number(settings, L"first")) + 1);
                            // Both names get the same number in a single change, so a reader that
                            // sees two different numbers has caught half a change.
                            settings[L"Software\\Test"] = {{L"first", {3, next}}, {L"second", {3, next}}};
                        });
            });
        // On a busy machine the first writer needs a while to get going.
        while (Number(ReadSettings(), L"first") == "0")
            std::this_thread::yield();
        // The delay grows from 1000 to 8543 microseconds, so the writers are struck at different
        // points of their work.
        std::this_thread::sleep_for(std::chrono::microseconds(1000 + 397 * round));
        kill(writer, SIGKILL);
        support::WaitFor(writer);
        EXPECT_EQ(Number(ReadSettings(), L"first"), Number(ReadSettings(), L"second"));
    }
    const int reached = std::stoi(Number(ReadSettings(), L"first"));
    // A killed writer must leave nothing behind that blocks the next change, such as a lock or a
    // half-written file.
    Increment(L"first");
    EXPECT_EQ(Number(ReadSettings(), L"first"), std::to_string(reached + 1));
}

TEST(SettingsStore, AFailedChangeChangesNothing)
{
    const support::SettingsFolder folder;
    Increment(L"count");
    // The function empties the settings before it throws. The exception must reach the caller and
    // the emptied settings must not reach the file.
    EXPECT_THROW(ChangeSettings(
                     [](Settings& settings)
                     {
                         settings.clear();
                         throw std::runtime_error("");
                     }),
                 std::runtime_error);
    EXPECT_EQ(Number(ReadSettings(), L"count"), "1");

    // No folder can be made in /proc, so the change has to fail. This comes last because the
    // variable stays set for the rest of the test.
    setenv("XDG_CONFIG_HOME", "/proc", 1);
    EXPECT_THROW(Increment(L"count"), std::system_error);
}
