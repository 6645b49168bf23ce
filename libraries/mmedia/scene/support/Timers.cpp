/*
 * Sums stopwatch readings and finds the processor's clock rate.
 */
#include "mmedia/scene/support/Timers.h"

#include "platform/Processor.h"

namespace mmedia
{

void kxAccumulatingTimer::Start()
{
    m_timer.Start();
    m_isStarted = true;
}

double kxAccumulatingTimer::AddElapsed()
{
    const double seconds = m_isStarted ? m_timer.GetElapsedSeconds() : 0;
    // The start isn't moved: calls 1 s and 3 s after it add 4 s in all.
    m_totalSeconds += seconds;
    return seconds;
}

std::uint64_t GetCpuClockMHz()
{
    if (const auto reported = platform::GetReportedClockMHz())
        return *reported;
    constexpr double interval = 1.0 / 32;
    const kxPerformanceTimer timer;
    const std::uint64_t start = platform::ReadTimeStampCounter();
    double seconds = 0;
    while (seconds < interval)
        seconds = timer.GetElapsedSeconds();
    // Divides by the time really waited: 93,750,000 ticks in 1/32 s give 3000 MHz.
    return static_cast<std::uint64_t>(static_cast<double>(platform::ReadTimeStampCounter() - start) / seconds / 1e6);
}

} // namespace mmedia
