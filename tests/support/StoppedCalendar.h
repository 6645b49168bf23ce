#pragma once

#include <atomic>
#include <chrono>
#include <ctime>

/// While it lives, std::time stands still unless the test moves it on, however slow the machine is.
class StoppedCalendar
{
public:
    StoppedCalendar() { s_now = Read(); }
    ~StoppedCalendar() { s_now = 0; }

    void Advance(std::chrono::seconds by) { s_now += by.count(); }

    static std::time_t Read()
    {
        const std::time_t stopped = s_now;
        return stopped != 0 ? stopped : std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
    }

private:
    static inline std::atomic<std::time_t> s_now = 0;
};

extern "C" [[gnu::used]] inline std::time_t time(std::time_t* result) noexcept
{
    const std::time_t now = StoppedCalendar::Read();
    return result ? *result = now : now;
}
