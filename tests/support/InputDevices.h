/*
 * Gives tests a 3D mouse driver that logs its calls, and fingers that touch a window. The driver's
 * callback writes names to a static log under a mutex, and tests drain it with TakeCalls or
 * AwaitDecoding. Fingers are kept in a map which the hijacker queries by id while it handles the
 * pointer messages sent here.
 */
#pragma once

#include "misc/input/capture/kxWndUserInputHijacker.h"

#include "standins/siappdll/StandInDriver.h"

#include <dlfcn.h>

#include <algorithm>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

/// For its life, the library finds the stand-in under the name of the 3D mouse's driver.
class InstalledDriver
{
public:
    using Calls = std::vector<std::string>;

    explicit InstalledDriver(const std::string& kind = "whole")
        : m_library(dlopen((KX_STAND_INS "/" + kind + "/libsiappdll.so").c_str(), RTLD_NOW))
    {
        if (!m_library)
            throw std::runtime_error(dlerror());
        // The log is static and outlives each instance, so calls left by an earlier one are
        // dropped.
        TakeCalls();
        Get().onCall = [](const char* name)
        {
            const std::lock_guard guard(s_lock);
            s_calls.push_back(name);
        };
    }
    ~InstalledDriver()
    {
        // Comes before dlclose, while this handle still keeps the driver's code loaded.
        misc::spaceMouse::SiTerminate();
        dlclose(m_library);
    }

    StandInDriver& Get() const { return *static_cast<StandInDriver*>(dlsym(m_library, "standInDriver")); }

    /// Since the last time.
    static Calls TakeCalls()
    {
        const std::lock_guard guard(s_lock);
        return std::exchange(s_calls, {});
    }

    /// Sends the window messages until they are shown to the driver. Returns the calls up to then.
    static Calls AwaitDecoding(platform::Window& window)
    {
        Calls calls;
        // Gives up after 10000 rounds of at least a millisecond each; the calls returned then lack
        // SiGetEvent.
        for (int attempt = 0; attempt < 10000 && std::ranges::count(calls, "SiGetEvent") == 0; ++attempt)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            window.Send(0);
            std::ranges::copy(TakeCalls(), std::back_inserter(calls));
        }
        return calls;
    }

    static void Report(platform::Window& window, const StandInDriver::Report& report)
    {
        // Only the address travels in the message, so the report has to live until the window has
        // handled it.
        window.Send(StandInDriver::reportMessage, 0, reinterpret_cast<std::int64_t>(&report));
    }

private:
    void* m_library;
    static inline std::mutex s_lock;
    static inline Calls s_calls;
};

/// Fingers on a window. Points lie in its client area.
class TouchScreen
{
public:
    TouchScreen(platform::Window& window, misc::kxWndUserInputHijacker& hijacker) : m_window(window)
    {
        // The query captures this object, which therefore has to stay in place as long as the
        // hijacker may ask. An id never put yields nullopt.
        hijacker.SetPointerQuery([this](std::uint32_t id)
                                 { return m_fingers.contains(id) ? std::optional(m_fingers[id]) : std::nullopt; });
    }

    void Put(std::uint32_t id, const platform::Point& point)
    {
        // The map changes before the message goes out, so that a query made during its handling
        // sees the new position.
        const bool isNew = m_fingers.insert_or_assign(id, misc::PointerInfo{true, m_window.ToScreen(point)}).second;
        m_window.Send(isNew ? misc::TouchTracker::pointerDown : misc::TouchTracker::pointerUpdate, id);
    }

    void Lift(std::uint32_t id)
    {
        // The entry stays in the map, so a query during pointerUp still finds the last position,
        // now without contact.
        m_fingers[id].isInContact = false;
        m_window.Send(misc::TouchTracker::pointerUp, id);
    }

private:
    platform::Window& m_window;
    std::map<std::uint32_t, misc::PointerInfo> m_fingers;
};
