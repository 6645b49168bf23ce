/*
 * Stands in front of the window's own procedure and passes each message through fixed stages. An
 * opened 3D mouse looks at it first without consuming it, then finger tracking may consume it,
 * then a table of routes picks the operation to call, and what remains goes to the previous
 * procedure. The slow driver calls run on two helper threads, which report through the atomics
 * m_device and m_isEventInitDone. The window's thread only tests these, and waits for the threads
 * in the destructor alone.
 */
#include "misc/input/capture/kxWndUserInputHijacker.h"

#include "misc/input/capture/SpaceMouseDriver.h"

namespace misc
{

using namespace spaceMouse;

namespace
{

// WindowProc is static and gets no object, so it finds the instance here. It is set once the
// constructor is otherwise done and cleared at the end of the destructor.
constinit std::atomic<kxWndUserInputHijacker*> currentHijacker = nullptr;

} // namespace

kxWndUserInputHijacker::kxWndUserInputHijacker(platform::Window& window) : m_window(window)
{
    // What can fail comes before the window is touched.
    m_deviceThread = std::jthread([this] { DeviceThreadProc(); });
    m_previousProcedure = window.SetProcedure(&WindowProc);
    currentHijacker = this;
}

kxWndUserInputHijacker::~kxWndUserInputHijacker()
{
    // Joined before m_device is read below: until this thread ends it may still store a device,
    // which would then stay open.
    m_deviceThread.join();
    // This thread exists only if a message arrived after the device was ready, and joining a
    // thread that was never started throws.
    if (m_eventInitThread.joinable())
        m_eventInitThread.join();
    m_window.SetProcedure(std::move(m_previousProcedure));
    if (const Device device = m_device)
    {
        SiGrabDevice(device, false);
        SiReleaseDevice(device);
    }
    currentHijacker = nullptr;
}

void kxWndUserInputHijacker::DeviceThreadProc()
{
    // Each early return leaves m_device null, and HandleMessage then skips the 3D mouse.
    if (SiInitialize() == unavailable)
        return;
    OpenData data;
    SiOpenWinInit(&data, &m_window);
    const Device device = SiOpen("kxWndUserInputHijacker", anyDevice, nullptr, eventMode, &data);
    if (!device)
        return SiTerminate();
    SiSetUiMode(device, allControls);
    SiGrabDevice(device, false);
    SiBeep(device, "aaaB");
    // Stored last, because a device that isn't null lets the window's thread start polling, and
    // the setup calls above must be over by then.
    m_device = device;
}

/// The driver's first look at a message may take long, so it is kept off the window's thread.
void kxWndUserInputHijacker::EventInitThreadProc(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    EventData data;
    SiGetEventWinInit(&data, message, w, l);
    m_isEventInitDone = true;
}

void kxWndUserInputHijacker::PollSpaceMouse(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    // The first message after the device is ready starts the thread and is not polled itself. A
    // thread stays joinable after its function has returned, so this happens once; until the flag
    // is set, later messages skip the driver too.
    if (!m_eventInitThread.joinable())
    {
        m_eventInitThread = std::jthread([=, this] { EventInitThreadProc(message, w, l); });
        return;
    }
    if (!m_isEventInitDone)
        return;

    EventData data;
    Event event;
    SiGetEventWinInit(&data, message, w, l);
    if (SiGetEvent(m_device, 0, &data, &event) != isEvent)
        return;
    if (event.type == Event::Type::Motion)
        OnSpaceMouseMotion(event.translation, event.rotation);
    else if (event.type == Event::Type::Zero)
        OnSpaceMouseZero();
    else if (event.type == Event::Type::Button)
    {
        // Both questions are asked, so one event can report a press and a release.
        if (const int pressed = SiButtonPressed(&event); pressed != noButton)
            OnSpaceMouseButtonDown(pressed);
        if (const int released = SiButtonReleased(&event); released != noButton)
            OnSpaceMouseButtonUp(released);
    }
}

bool kxWndUserInputHijacker::TrackTouch(std::uint64_t w, std::int64_t l)
{
    const std::optional<TouchTracker::Step> step = m_touch.Track(m_window, w);
    if (!step)
        return false;
    // Without a ratio the step still pans. With one, the zoom comes before the pan.
    if (step->ratio)
        OnTouchZoom(w, l, step->zoomPoint, *step->ratio);
    OnTouchPan(step->pan);
    return true;
}

std::intptr_t kxWndUserInputHijacker::WindowProc(platform::Window* window, std::uint32_t message, std::uint64_t w,
                                                 std::int64_t l)
{
    // Read once, so that the test and the call use the same pointer.
    kxWndUserInputHijacker* const hijacker = currentHijacker;
    return hijacker ? hijacker->HandleMessage(window, message, w, l) : 1;
}

std::intptr_t kxWndUserInputHijacker::HandleMessage(platform::Window* window, std::uint32_t message, std::uint64_t w,
                                                    std::int64_t l)
{
    using namespace platform::message;
    using Self = kxWndUserInputHijacker;
    struct Route
    {
        std::uint32_t message;
        void (Self::*operation)(std::uint64_t, std::int64_t);
        // A forwarded message reaches the previous procedure after the operation has run; its
        // result is dropped and the answer is 0 either way.
        bool isForwarded = false;
    };
    static constexpr Route routes[] = {{keyDown, &Self::OnKeyDown, true},
                                       {systemKeyDown, &Self::OnKeyDown, true},
                                       {keyUp, &Self::OnKeyUp, true},
                                       {systemKeyUp, &Self::OnKeyUp, true},
                                       {mouseMove, &Self::OnMouseMove, true},
                                       {leftButtonDown, &Self::OnLeftButtonDown},
                                       {leftButtonUp, &Self::OnLeftButtonUp},
                                       {leftButtonDoubleClick, &Self::OnLeftButtonDoubleClick},
                                       {rightButtonDown, &Self::OnRightButtonDown},
                                       {rightButtonUp, &Self::OnRightButtonUp},
                                       {rightButtonDoubleClick, &Self::OnRightButtonDoubleClick},
                                       {middleButtonDown, &Self::OnMiddleButtonDown},
                                       {middleButtonUp, &Self::OnMiddleButtonUp},
                                       {middleButtonDoubleClick, &Self::OnMiddleButtonDoubleClick},
                                       {mouseWheel, &Self::OnMouseWheel}};

    if (m_device)
        PollSpaceMouse(message, w, l);
    // A pointer message that makes no step isn't consumed and goes on below.
    if (TouchTracker::IsPointerMessage(message) && TrackTouch(w, l))
        return 0;
    for (const Route& route : routes)
        if (route.message == message)
        {
            (this->*route.operation)(w, l);
            if (route.isForwarded)
                m_previousProcedure(window, message, w, l);
            return 0;
        }
    switch (message)
    {
    case killFocus:
        OnKillFocus();
        return 0;
    case helpMessage:
        return 0;
    case dialogCodeMessage:
        return wantsAllKeys;
    default:
        return m_previousProcedure(window, message, w, l);
    }
}

} // namespace misc
