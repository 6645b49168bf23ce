/*
 * Reads the processor's clock rate from the system's text file and its cycle count from the time
 * stamp counter.
 */
#include "platform/Processor.h"

#include <x86intrin.h>

#include <charconv>
#include <fstream>
#include <string>

namespace platform
{

std::optional<std::uint64_t> GetReportedClockMHz()
{
    std::ifstream processors("/proc/cpuinfo");
    for (std::string line; std::getline(processors, line);)
    {
        const std::size_t digits = line.find_first_of("0123456789");
        if (!line.starts_with("cpu MHz") || digits == std::string::npos)
            continue;
        std::uint64_t clock = 0;
        // Parsing stops at the decimal point, so 2399.998 gives 2399. A line that yields zero is
        // passed over.
        std::from_chars(line.data() + digits, line.data() + line.size(), clock);
        if (clock != 0)
            return clock;
    }
    return std::nullopt;
}

std::uint64_t ReadTimeStampCounter()
{
    return __rdtsc();
}

} // namespace platform
