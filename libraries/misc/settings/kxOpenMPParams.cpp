/*
 * Holds the thread counts of the process, one for normal use and one for debugging, and loads them
 * from stored settings. The getters and setters go through initialize, which reads the settings
 * once and stores defaults for missing ones. After that the getters read atomics without the lock,
 * while changes to the counts and work with the storage happen under it. A setter changes the
 * running value and, if asked, the stored one; ReloadThreadCount fetches the stored thread count
 * again.
 */
#include "misc/settings/kxOpenMPParams.h"

#include "misc/settings/kxWinRegOrCustomParamStorage.h"
#include "platform/ParallelFor.h"
#include "platform/Threads.h"

#include <atomic>
#include <mutex>

namespace
{

using misc::kxWinRegOrCustomParamStorage;

constexpr wchar_t threadCountName[] = L"ThreadCount";
constexpr wchar_t debugThreadCountName[] = L"DebugThreadCount";
constexpr std::uint32_t absent = 0xFFFFFFFF;
constexpr std::uint32_t largestSensibleCount = 4096;

struct Parameters
{
    std::mutex lock;
    std::atomic<bool> isInitialized = false;
    std::atomic<std::uint32_t> threadCount = kxOpenMPParams::GetNumberOfProcessors();
    std::atomic<std::uint32_t> debugThreadCount = 1;
    std::atomic<bool> isDebugCountStored = false;
    std::unique_ptr<kxWinRegOrCustomParamStorage> storage;

    /// Called under the lock.
    kxWinRegOrCustomParamStorage& GetStorage()
    {
        if (!storage)
            storage = std::make_unique<kxWinRegOrCustomParamStorage>(L"KX", L"zentrak", L"OpenmpParams");
        return *storage;
    }

    /// The stored count, or the default, which is stored when there is none. Called under the lock.
    std::uint32_t ReadOrStore(const wchar_t* name, std::uint32_t byDefault, bool& wasStored)
    {
        const std::uint32_t stored = GetStorage().GetULongOrDefault(name, absent);
        wasStored = stored != absent;
        if (!wasStored)
            GetStorage().SetULong(name, byDefault);
        // A missing value was read as absent, 0xFFFFFFFF, and so fails the upper limit. A stored 0
        // or 5000 gives the default as well, but stays in the settings; 8 is taken as it is.
        return stored == 0 || stored > largestSensibleCount ? byDefault : stored;
    }

    void Set(std::atomic<std::uint32_t>& count, const wchar_t* name, std::uint32_t value, bool store)
    {
        const std::lock_guard guard(lock);
        if (store)
            GetStorage().SetULong(name, value);
        // Comes after the storage, so a write that throws leaves the running count as it was.
        count = value;
    }
};

Parameters& GetParameters()
{
    static Parameters parameters;
    return parameters;
}

Parameters& GetInitialized()
{
    kxOpenMPParams::initialize();
    return GetParameters();
}

} // namespace

void kxOpenMPParams::initialize()
{
    Parameters& parameters = GetParameters();
    if (parameters.isInitialized)
        return;
    const std::lock_guard guard(parameters.lock);
    if (parameters.isInitialized)
        return;
    try
    {
        // Keeps the answer of the last call only, so the debug count has to be read second.
        bool wasStored = false;
        parameters.threadCount = parameters.ReadOrStore(threadCountName, GetNumberOfProcessors(), wasStored);
        parameters.debugThreadCount = parameters.ReadOrStore(debugThreadCountName, 1, wasStored);
        parameters.isDebugCountStored = wasStored;
    }
    catch (const misc::kxParamStorageException&)
    {
        // A machine whose settings can't be written still calculates, with the defaults.
    }
    // Set after a failure, too, so the settings are not tried again at each call. It comes last,
    // because other threads skip the lock as soon as they see it.
    parameters.isInitialized = true;
}

std::uint32_t kxOpenMPParams::GetThreadCount()
{
    return GetInitialized().threadCount;
}

std::uint32_t kxOpenMPParams::GetDebugThreadCount()
{
    return GetInitialized().debugThreadCount;
}

bool kxOpenMPParams::IsDebugThreadCountStored()
{
    return GetInitialized().isDebugCountStored;
}

void kxOpenMPParams::SetThreadCount(std::uint32_t count, bool store)
{
    if (count == 0)
        throw misc::kxException(0, L"kxOpenMPParams invalid number of threads specified");
    // Initialized before the count is set; otherwise the first read afterwards would replace it
    // with the stored one.
    Parameters& parameters = GetInitialized();
    parameters.Set(parameters.threadCount, threadCountName, count, store);
}

void kxOpenMPParams::SetDebugThreadCount(std::uint32_t count, bool store)
{
    if (count == 0)
        throw misc::kxException(0, L"kxOpenMPParams invalid number of threads specified for Debug");
    Parameters& parameters = GetInitialized();
    parameters.Set(parameters.debugThreadCount, debugThreadCountName, count, store);
}

std::uint32_t kxOpenMPParams::StoreThreadCount(std::uint32_t count)
{
    Parameters& parameters = GetInitialized();
    parameters.Set(parameters.threadCount, threadCountName, count, true);
    return count;
}

void kxOpenMPParams::ReloadThreadCount()
{
    // Must come before the guard, since initialize may take the same lock, and one thread can't
    // take a std::mutex twice.
    Parameters& parameters = GetInitialized();
    const std::lock_guard guard(parameters.lock);
    const std::uint32_t processors = GetNumberOfProcessors();
    std::uint32_t stored = processors;
    try
    {
        // Unlike initialize, this stores nothing when the value is missing.
        stored = parameters.GetStorage().GetULongOrDefault(threadCountName, processors);
    }
    catch (const misc::kxParamStorageException&)
    {
        // Settings that can't be used count like empty ones.
    }
    parameters.threadCount = stored == 0 || stored > largestSensibleCount ? processors : stored;
}

std::uint32_t kxOpenMPParams::GetNumberOfProcessors()
{
    return platform::GetProcessorCount();
}

bool kxOpenMPParams::IsInParallel()
{
    return platform::IsInParallelLoop();
}

void kxOpenMPParams::Release()
{
    // Not GetInitialized, which could open the storage only to close it. The counts stay, and
    // GetStorage makes a new storage when one is needed.
    Parameters& parameters = GetParameters();
    const std::lock_guard guard(parameters.lock);
    parameters.storage.reset();
}
