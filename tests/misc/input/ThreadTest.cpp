/*
 * Checks a thread that waits to be resumed, and a timer whose ticks reach a window as messages.
 * Job runs a given function as its thread's work and hands back the result as exit code, so a test
 * can judge from outside what happened inside.
 */
#include "misc/input/threads/kxEnhancedWinTimer.h"
#include "platform/Threads.h"

#include "support/Exceptions.h"
#include "support/VirtualDisplay.h"

namespace
{

using namespace misc;
using namespace std::chrono_literals;

struct Job : kxThreadUnsafe
{
    explicit Job(std::function<std::uint32_t()> work) : body(std::move(work)) {}
    // Ends the thread here because body and this class's Run are already gone when the base
    // destructor runs.
    ~Job() override { End(); }
    std::uint32_t Run() override { return body(); }

    std::uint32_t Finish()
    {
        // The exit code is read only after the thread has finished.
        Resume();
        while (IsAlive())
            std::this_thread::sleep_for(1ms);
        return GetExitCode();
    }

    std::function<std::uint32_t()> body;
};

TEST(Thread, RunsOnlyOnceItIsResumed)
{
    const Job never(
        []
        {
            ADD_FAILURE();
            return 0;
        });

    Job job([] { return platform::GetThreadPriority() == platform::threadPriority::belowNormal ? 42 : 1; });
    // Suspending a job that has not started does not add up: the single Resume in Finish still
    // gets it going.
    EXPECT_EQ(job.Suspend(), 1u);
    EXPECT_TRUE(job.SetPriority(kxThreadPriority::Lowest));
    EXPECT_MESSAGE(job.SetPriority(kxThreadPriority(7)), "Internal error");
    EXPECT_TRUE(job.IsAlive());
    EXPECT_EQ(job.Finish(), 42u);
    EXPECT_FALSE(job.UseCallerPriority());

    EXPECT_CODE(Job([]() -> int { throw kxException(9, L""); }).Finish(), 9);
}

TEST(Timer, TicksWhileResumedAndNeverPilesUp)
{
    UseVirtualDisplay();
    int ticks = 0;
    // The comparison comes before the addition, so message 20024 adds 1 and others add 0.
    platform::Window window(nullptr, {0, 0, 10, 10},
                            [&](platform::Window*, std::uint32_t message, std::uint64_t, std::int64_t)
                            { return ticks += message == 20024; });
    {
        kxEnhancedWinTimer timer(window, 1);
        platform::ProcessEvents(20ms);
        EXPECT_EQ(ticks, 0);

        timer.Resume();
        while (ticks < 3)
            platform::ProcessEvents(1ms);
        ticks = 0;
        // Nothing handles messages during this sleep, so ticks could gather. At most one may be
        // waiting afterwards.
        std::this_thread::sleep_for(30ms);
        timer.Suspend();
        platform::ProcessEvents(30ms);
        EXPECT_LE(ticks, 1);

        // It ends while it waits for this very thread.
        ticks = 0;
        timer.Resume();
        std::this_thread::sleep_for(20ms);
    }
    platform::ProcessEvents();
    EXPECT_EQ(ticks, 0);
}

} // namespace
