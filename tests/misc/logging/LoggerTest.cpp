/*
 * Checks the logger, its stream, the function tracer and the progress trace by what ends up in the
 * log file. The logger's settings are static, so the fixture points it to a file of its own and
 * resets level and options before each test. GetLines then reads that file back and also checks
 * its encoding.
 */
#include "misc/logging/kxFunctionTracer.h"
#include "misc/logging/kxLogger.h"
#include "misc/progress/TraceProgress.h"
#include "misc/text/NumberText.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

using misc::kxFunctionTracer;
using misc::kxLogger;
using testing::ElementsAre;
using testing::MatchesRegex;

namespace
{

class Logger : public testing::Test
{
protected:
    Logger()
    {
        std::filesystem::remove(file);
        kxLogger::SetLogFileName(misc::kxstring(file));
        kxLogger::SetLevel(0);
        kxLogger::SetOptions(false, false, false);
    }
    ~Logger() override { std::filesystem::remove(file); }

    /// The file's characters behind the byte-order mark, line by line.
    std::vector<std::string> GetLines() const
    {
        // Binary mode keeps the line breaks as they were written, so that \r\n can be checked.
        std::ifstream stream(file, std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(stream), {});
        EXPECT_TRUE(bytes.starts_with("\xFF\xFE"));
        std::vector<std::string> lines;
        std::string line;
        // Takes one UTF-16 unit per step, low byte first, starting behind the two bytes of the
        // mark. The high byte has to be 0, which holds for the plain texts used here.
        for (std::size_t i = 2; i + 1 < bytes.size(); i += 2)
        {
            EXPECT_EQ(bytes[i + 1], 0);
            line += bytes[i];
            if (!line.ends_with("\r\n"))
                continue;
            lines.push_back(line.substr(0, line.size() - 2));
            line.clear();
        }
        // A rest would mean that the last line lacks its line break.
        EXPECT_EQ(line, "");
        return lines;
    }

    // The process number keeps test processes that run side by side apart. As a member it is set
    // before the constructor's body uses it.
    const std::string file = testing::TempDir() + "logger-test-" + std::to_string(getpid()) + ".txt";
};

void Write(std::int32_t level, const wchar_t* message = L"message")
{
    kxLogger::Write(message, L"place", 7, level);
}

} // namespace

TEST_F(Logger, LinesShowWhatTheOptionsSay)
{
    Write(0);
    kxLogger::SetOptions(false, true, true);
    Write(1);
    // Without a line number only the place is shown. Without a place, as in the next call, the
    // whole location is dropped, even though a line is given.
    kxLogger::Write(L"message", L"place", kxLogger::noLineNumber, 2);
    kxLogger::Write(L"message", L"", 7, 10);
    // Level names fill seven characters, so Error gets two blanks. A level without a name, here
    // 10, is shown as Unknown.
    EXPECT_THAT(GetLines(), ElementsAre("message", "Warning:message, location: place:7",
                                        "Error  :message, location: place", "Unknown:message"));

    kxLogger::SetOptions(true, true, true);
    Write(0);
    // The day takes two characters and may begin with a blank.
    EXPECT_THAT(GetLines().back(),
                MatchesRegex("Debug  :[A-Z][a-z]{2} [A-Z][a-z]{2} [ 1-3][0-9] [0-9]{2}:[0-9]{2}:[0-9]{2} [0-9]{4}: "
                             "message, location: place:7"));
}

TEST_F(Logger, DropsWhatLiesBelowTheLevel)
{
    Write(-1);
    kxLogger::SetLevel(3);
    Write(2);
    Write(3);
    // A message at the level itself is kept: of -1 at level 0, and 2 and 3 at level 3, only the
    // last is written.
    EXPECT_EQ(GetLines().size(), 1u);
    EXPECT_TRUE(kxLogger::IsEnabled());
    kxLogger::SetLevel(10);
    EXPECT_FALSE(kxLogger::IsEnabled());

    // Logging must not disturb the caller when there is no file to write to.
    for (const wchar_t* nowhere : {L"", L"/no such folder/log.txt"})
    {
        kxLogger::SetLogFileName(nowhere);
        EXPECT_NO_THROW(Write(10));
    }
}

TEST_F(Logger, TheStreamWritesBareValues)
{
    kxLogger::SetOptions(true, true, true);
    // Each value becomes a line of its own, without level, time or place although all options are
    // on.
    kxLogger::GetStream() << 2.5 << std::uint64_t(1) << L"text";
    EXPECT_THAT(GetLines(), ElementsAre("2.500000", "1", "text"));
}

TEST_F(Logger, TracesCallsByNumber)
{
    {
        const kxFunctionTracer outer(L"outer");
        const kxFunctionTracer inner(L"inner");
    }
    try
    {
        const kxFunctionTracer outer(L"outer");
        throw 1;
    }
    catch (int)
    {
        const kxFunctionTracer inner(L"inner");
    }
    // Calls are numbered for each name on its own, so the second outer and the second inner both
    // get 1. The inner one in the handler ends normally, because the exception has been caught by
    // then.
    EXPECT_THAT(GetLines(), ElementsAre("-> [0] outer", "-> [0] inner", "<- [0] inner", "<- [0] outer", "-> [1] outer",
                                        "<- [1] outer [exception]", "-> [1] inner", "<- [1] inner"));
}

TEST_F(Logger, TracesProgress)
{
    interact::TraceProgress({.operation = 3, .objectType = 4, .objectCount = 6}, {5, 0.25, 0.5}, L"name",
                            misc::kxstring(file));
    // This call names another file, so nothing of it may appear in the fixture's log.
    interact::TraceProgress({}, {}, L"", L"elsewhere.txt");
    EXPECT_THAT(GetLines(), ElementsAre("Operation: 3", "Object type 4: 5 of 6",
                                        "Progress value: 0.250000 Overall progress: 0.500000"));
}

TEST_F(Logger, ThreadsDoNotMixTheirLines)
{
    {
        // The threads are joined at the end of this block, so all 4 * 50 = 200 lines are written
        // before the file is read.
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < 4; ++thread)
            threads.emplace_back(
                []
                {
                    for (int i = 0; i < 50; ++i)
                        Write(0, L"a line of some length");
                });
    }
    EXPECT_THAT(GetLines(), testing::AllOf(testing::SizeIs(200), testing::Each("a line of some length")));
}

TEST(LoggerFile, IsNamedAfterTheTime)
{
    // Five numbers without leading zeros come before the four-digit one, as in
    // kxlog-3-14-9-5-0-2024.txt.
    EXPECT_THAT(misc::ToStdString(kxLogger::MakeDefaultLogFileName()),
                MatchesRegex(".*kxlog(-[1-9]?[0-9]){5}-[0-9]{4}\\.txt"));
}
