#pragma once

#include <chrono>
#include <cstdint>

/// Stopwatches for short intervals.
namespace mmedia
{

class kxPerformanceTimer
{
public:
    void Start() { m_start = Clock::now(); }
    double GetElapsedSeconds() const { return std::chrono::duration<double>(Clock::now() - m_start).count(); }

private:
    using Clock = std::chrono::steady_clock;

    Clock::time_point m_start = Clock::now();
};

/// Sums intervals.
class kxAccumulatingTimer
{
public:
    void Start();
    /// Adds and returns the seconds since the last start, which stays where it is; 0 before the first.
    double AddElapsed();
    double GetTotal() const { return m_totalSeconds; }
    void ResetTotal() { m_totalSeconds = 0; }

private:
    double m_totalSeconds = 0;
    kxPerformanceTimer m_timer;
    bool m_isStarted = false;
};

/// As the system reports it, else measured within a 32nd of a second.
std::uint64_t GetCpuClockMHz();

} // namespace mmedia
