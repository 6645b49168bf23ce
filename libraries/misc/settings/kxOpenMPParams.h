#pragma once

#include <cstdint>

/// How many threads the parallel loops of this process use. The counts come from the user's
/// settings, which hold the number of processors until somebody changes it. Where the settings
/// can't be used, or hold no sensible count, the number of processors counts as well.
class kxOpenMPParams
{
public:
    /// Reads the counts once; the other functions call it themselves.
    static void initialize();

    static std::uint32_t GetThreadCount();
    static std::uint32_t GetDebugThreadCount();
    /// Whether the settings had a debug count before this process.
    static bool IsDebugThreadCountStored();

    /// Throws misc::kxException for a count of 0, and misc::kxParamStorageException when the count
    /// can't be stored.
    static void SetThreadCount(std::uint32_t count, bool store);
    static void SetDebugThreadCount(std::uint32_t count, bool store);
    /// Doesn't check the count, which it returns.
    static std::uint32_t StoreThreadCount(std::uint32_t count);
    /// Goes back to the stored count.
    static void ReloadThreadCount();

    static std::uint32_t GetNumberOfProcessors();
    /// Whether the calling thread runs inside a parallel loop.
    static bool IsInParallel();

    /// Lets go of the settings until they are needed again.
    static void Release();
};
