#pragma once

#include "misc/input/threads/kxThreadUnsafe.h"
#include "platform/view/Window.h"

#include <atomic>

namespace misc
{

/// Once resumed, sends a window a tick after every period. It waits until the window has handled
/// each, so ticks never pile up. The window outlives the timer.
class kxEnhancedWinTimer final : public kxThreadUnsafe
{
public:
    static constexpr std::uint32_t tickMessage = 20024;

    /// The period is in milliseconds.
    kxEnhancedWinTimer(platform::Window& window, std::uint32_t period) : m_window(&window), m_period(period) {}
    /// Takes back a tick that is waiting.
    ~kxEnhancedWinTimer() override { End(); }

    /// Changes hold from the next tick on.
    std::uint32_t GetPeriod() const { return m_period; }
    void SetPeriod(std::uint32_t period) { m_period = period; }
    platform::Window& GetWindow() const { return *m_window; }
    void SetWindow(platform::Window& window) { m_window = &window; }

private:
    std::uint32_t Run() override
    {
        while (Sleep(std::chrono::milliseconds(GetPeriod())))
            GetWindow().Send(tickMessage, 0, 0, GetStopToken());
        return 0;
    }

    std::atomic<platform::Window*> m_window;
    std::atomic<std::uint32_t> m_period;
};

} // namespace misc
