/*
 * Checks how thread counts are chosen, stored and reloaded, and how a scope lowers the priority of
 * its thread. Since a process reads the counts once, the tests prepare settings in the parent and
 * look at the counts in child processes. What one child stores is found by the next, as each is
 * waited for before another starts.
 */
#include "misc/settings/ThreadPriorityLowerer.h"
#include "misc/settings/kxOpenMPParams.h"
#include "misc/settings/kxWinRegParamStorage.h"
#include "platform/ParallelFor.h"
#include "platform/Threads.h"
#include "support/Exceptions.h"
#include "support/Processes.h"

#include <atomic>

using namespace misc;

namespace
{

const std::uint32_t processors = kxOpenMPParams::GetNumberOfProcessors();

/// The counts are read once in a process, so each start of the library is a process of its own.
template <class Action>
void Start(Action action)
{
    // The parent must not ask for a thread count itself, as a forked child would inherit the
    // values already read.
    EXPECT_EQ(support::WaitFor(support::Fork(action)), 0);
}

} // namespace

TEST(OpenMPParams, RemembersTheThreadCount)
{
    const support::SettingsFolder folder;
    Start(
        []
        {
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), processors);
            EXPECT_EQ(kxOpenMPParams::GetDebugThreadCount(), 1u);
            EXPECT_FALSE(kxOpenMPParams::IsDebugThreadCountStored());

            // Storing is meant for later processes, while SetThreadCount with false changes this
            // process alone. The next process therefore finds 3, not 5.
            kxOpenMPParams::StoreThreadCount(3);
            kxOpenMPParams::SetThreadCount(5, false);
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), 5u);
            // Zero threads are refused whether or not the value is to be stored.
            EXPECT_MESSAGE(kxOpenMPParams::SetDebugThreadCount(0, true),
                           L"kxOpenMPParams invalid number of threads specified for Debug");
            EXPECT_THROW(kxOpenMPParams::SetThreadCount(0, false), kxException);
        });
    Start(
        []
        {
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), 3u);
            EXPECT_TRUE(kxOpenMPParams::IsDebugThreadCountStored());
            kxOpenMPParams::SetThreadCount(7, false);
            // The 7 was held in memory only, so reading the settings again brings back the stored
            // 3.
            kxOpenMPParams::ReloadThreadCount();
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), 3u);
        });
}

TEST(OpenMPParams, CountsProcessorsWithoutASensibleSetting)
{
    const support::SettingsFolder folder;
    kxWinRegParamStorage storage(L"KX", L"zentrak", L"OpenmpParams");
    // One value is too small and the other too large to be a thread count; both give way to the
    // number of processors.
    for (const std::uint32_t senseless : {0u, 1000000u})
    {
        storage.SetULong(L"ThreadCount", senseless);
        Start([] { EXPECT_EQ(kxOpenMPParams::GetThreadCount(), processors); });
    }
    Start(
        []
        {
            // No file can be created under /proc, so storing fails here. The variable is changed
            // in the child and leaves the parent's settings alone.
            setenv("XDG_CONFIG_HOME", "/proc", 1);
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), processors);
            EXPECT_THROW(kxOpenMPParams::StoreThreadCount(2), kxParamStorageException);
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), processors);
            // One more than the fallback, so that the reload visibly changes the count.
            kxOpenMPParams::SetThreadCount(processors + 1, false);
            kxOpenMPParams::ReloadThreadCount();
            EXPECT_EQ(kxOpenMPParams::GetThreadCount(), processors);
        });
}

TEST(OpenMPParams, KnowsParallelLoops)
{
    EXPECT_FALSE(kxOpenMPParams::IsInParallel());
    std::atomic<int> inside = 0;
    // Each pass adds 1 if it finds itself in a parallel loop, and the sum of 2 shows that both
    // did.
    platform::ParallelFor(2, 2, 1, [&](std::size_t) { inside += kxOpenMPParams::IsInParallel(); });
    EXPECT_EQ(inside, 2);
}

TEST(ThreadPriority, IsLoweredForAScope)
{
    using platform::GetThreadPriority;
    {
        const ThreadPriorityLowerer untouched(false);
        EXPECT_EQ(GetThreadPriority(), platform::threadPriority::normal);
        const ThreadPriorityLowerer outer(true);
        EXPECT_EQ(GetThreadPriority(), platform::threadPriority::belowNormal);
        {
            // The end of the inner scope must restore the priority it found, which is already
            // lowered, not the normal one.
            const ThreadPriorityLowerer inner(true);
        }
        EXPECT_EQ(GetThreadPriority(), platform::threadPriority::belowNormal);
    }
    EXPECT_EQ(GetThreadPriority(), platform::threadPriority::normal);
}
