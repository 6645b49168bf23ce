#pragma once

#include "misc/input/capture/TouchTracker.h"

#include <atomic>
#include <thread>

namespace misc
{

/// Takes over the input of a window that it doesn't own. For its life it is the window's procedure:
/// mouse, keyboard, 3D mouse and touch become calls of the operations below. Keys and mouse moves
/// then go on to the procedure before, as does every message that isn't input.
///
/// One exists at a time. It lives on the window's thread, and the window outlives it. The 3D mouse
/// is opened in the background; without one, everything else works.
class kxWndUserInputHijacker
{
public:
    using SpaceAxes = std::array<std::int32_t, 3>;

    /// What a dialog asks of its controls, and the answer that claims all keys.
    static constexpr std::uint32_t helpMessage = 0x0053;
    static constexpr std::uint32_t dialogCodeMessage = 0x0087;
    static constexpr std::intptr_t wantsAllKeys = 4;

    explicit kxWndUserInputHijacker(platform::Window& window);
    virtual ~kxWndUserInputHijacker();

    /// HandleMessage of the one that exists; 1 without one.
    static std::intptr_t WindowProc(platform::Window* window, std::uint32_t message, std::uint64_t w, std::int64_t l);
    std::intptr_t HandleMessage(platform::Window* window, std::uint32_t message, std::uint64_t w, std::int64_t l);

    /// The window layer reports no fingers. Whoever sends pointer messages tells here where they are.
    void SetPointerQuery(PointerQuery query) { m_touch.SetPointerQuery(std::move(query)); }

protected:
    platform::Window& GetWindow() const { return m_window; }

    // With the arguments of their messages.
    virtual void OnLeftButtonDown(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnLeftButtonUp(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnLeftButtonDoubleClick(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnRightButtonDoubleClick(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnMiddleButtonDoubleClick(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnRightButtonDown(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnRightButtonUp(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnMiddleButtonDown(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnMiddleButtonUp(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnMouseMove(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnMouseWheel(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnKeyDown(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnKeyUp(std::uint64_t w, std::int64_t l) = 0;
    virtual void OnKillFocus() = 0;

    virtual void OnSpaceMouseMotion(const SpaceAxes& translation, const SpaceAxes& rotation) = 0;
    virtual void OnSpaceMouseZero() = 0;
    virtual void OnSpaceMouseButtonDown(std::int32_t button) = 0;
    virtual void OnSpaceMouseButtonUp(std::int32_t button) = 0;

    // With the values of a TouchTracker::Step.
    virtual void OnTouchZoom(std::uint64_t w, std::int64_t l, const TouchVector& screenPoint, float ratio) = 0;
    virtual void OnTouchPan(const TouchVector& offset) = 0;

private:
    void DeviceThreadProc();
    void EventInitThreadProc(std::uint32_t message, std::uint64_t w, std::int64_t l);
    void PollSpaceMouse(std::uint32_t message, std::uint64_t w, std::int64_t l);
    /// True when the message has made a step of a gesture.
    bool TrackTouch(std::uint64_t w, std::int64_t l);

    platform::Window& m_window;
    platform::Window::Procedure m_previousProcedure;
    TouchTracker m_touch;
    /// The 3D mouse, once it is ready.
    std::atomic<void*> m_device = nullptr;
    std::atomic<bool> m_isEventInitDone = false;
    std::jthread m_deviceThread;
    std::jthread m_eventInitThread;
};

} // namespace misc
