/*
 * Measures the time between consecutive cancel checks of the whole process and keeps a record when
 * it reaches the interval. RecordRareCall compares each check with the last one and then takes its
 * place, so checks on different threads end each other's gaps. One lock guards the data; the
 * enabled flag stands outside it.
 */
#include "misc/progress/RareCallStatistics.h"

#include "misc/progress/kxUpdateHandlerExecutant.h"
#include "misc/text/NumberText.h"

#include <atomic>
#include <chrono>
#include <mutex>

namespace interact
{

namespace
{

constinit std::atomic<bool> isEnabled = false;

struct Statistics
{
    std::mutex lock;
    std::uint32_t interval = 10000;
    std::uint64_t firstCall = 0;
    std::uint64_t lastCall = 0;
    std::uint32_t callCount = 0;
    misc::kxstring lastCaller;
    std::map<misc::kxstring, RareCallRecord> records;
};

/// Never destroyed: destructors may still report when the process ends.
Statistics& GetStatistics()
{
    static Statistics& statistics = *new Statistics;
    return statistics;
}

std::uint64_t GetMilliseconds()
{
    using namespace std::chrono;
    constexpr std::uint64_t from1601To1970 = 11644473600000;
    return from1601To1970 + duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

} // namespace

bool IsRareCallStatisticsEnabled()
{
    // Relaxed is enough, because no other data is published through the flag; the records have
    // their own lock.
    return isEnabled.load(std::memory_order_relaxed);
}

void SetRareCallStatisticsEnabled(bool enabled)
{
    isEnabled = enabled;
}

std::uint32_t GetRareCallInterval()
{
    Statistics& statistics = GetStatistics();
    const std::lock_guard guard(statistics.lock);
    return statistics.interval / 1000;
}

void SetRareCallInterval(std::uint32_t seconds)
{
    Statistics& statistics = GetStatistics();
    const std::lock_guard guard(statistics.lock);
    // Up to 4294967 seconds fit when counted in milliseconds.
    statistics.interval = seconds * 1000;
}

void RecordRareCall(const kxUpdateHandlerExecutant& caller)
{
    Statistics& statistics = GetStatistics();
    // Read before the lock below, because it takes the handler's lock. SetProgress arrives here
    // with that one held, so the order is handler first, statistics second; the reverse could
    // deadlock.
    const std::uint64_t currentObject = caller.GetCurrentObject();
    const std::lock_guard guard(statistics.lock);
    const std::uint64_t now = GetMilliseconds();
    ++statistics.callCount;
    if (statistics.firstCall == 0)
        statistics.firstCall = now;

    // At the first check lastCall is 0 and the gap means nothing, so the test below skips it. With
    // an interval of 10000, a gap of 9999 isn't recorded and one of 10000 is.
    const auto gap = static_cast<std::uint32_t>(now - statistics.lastCall);
    if (statistics.lastCall != 0 && gap >= statistics.interval)
        statistics.records.try_emplace(caller.GetName() + L"_" + misc::ToString(now),
                                       RareCallRecord{gap, statistics.callCount, caller.GetObjectCount(),
                                                      caller.GetStart(), caller.GetEnd(), currentObject,
                                                      statistics.lastCaller, now - statistics.firstCall});
    statistics.lastCall = now;
    statistics.lastCaller = caller.GetName();
}

std::map<misc::kxstring, RareCallRecord> GetRareCallRecords()
{
    Statistics& statistics = GetStatistics();
    const std::lock_guard guard(statistics.lock);
    return statistics.records;
}

void ResetRareCallStatistics()
{
    Statistics& statistics = GetStatistics();
    const std::lock_guard guard(statistics.lock);
    isEnabled = false;
    statistics.interval = 10000;
    // With 0 here, the next check only starts a new gap.
    statistics.lastCall = 0;
    statistics.callCount = 0;
    statistics.lastCaller.clear();
    statistics.records.clear();
}

} // namespace interact
