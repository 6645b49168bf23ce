#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <map>

/// Finds operations that leave a cancel waiting: while enabled, every long gap between two cancel
/// checks of the process is recorded. Times are in milliseconds.
namespace interact
{

class kxUpdateHandlerExecutant;

/// The check that ended the gap, and who made the one before.
struct RareCallRecord
{
    std::uint32_t gap = 0;
    std::uint32_t callCount = 0;
    std::uint64_t objectCount = 0;
    double start = 0;
    double end = 0;
    std::uint64_t currentObject = 0;
    misc::kxstring previousCaller;
    std::uint64_t sinceFirst = 0;
};

bool IsRareCallStatisticsEnabled();
void SetRareCallStatisticsEnabled(bool enabled);

/// The shortest gap that is recorded, in seconds; 10 at first.
std::uint32_t GetRareCallInterval();
void SetRareCallInterval(std::uint32_t seconds);

void RecordRareCall(const kxUpdateHandlerExecutant& caller);
/// By the caller's name, an underscore and the time of the check since 1601.
std::map<misc::kxstring, RareCallRecord> GetRareCallRecords();
/// Also disables the statistics.
void ResetRareCallStatistics();

} // namespace interact
