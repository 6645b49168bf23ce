/*
 * Turns what arrives from other threads, the X server and the clock into messages to windows.
 * Serve does one piece of work per call: it looks at the queue, then at X events, then for a
 * window to paint, then for a timer that is due, and sleeps if it finds nothing. RunModal and
 * ProcessEvents repeat it until their own condition is met. Handlers run inside these calls and
 * may add or remove windows, so the searches for paints and timers end with the first delivery.
 */
#include "platform/view/Connection.h"

#include <poll.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <utility>

namespace platform
{

namespace
{

bool ServeQueue(Connection& connection)
{
    std::unique_lock guard(connection.queueLock);
    if (connection.queue.empty())
        return false;
    const auto queued = connection.queue.front();
    connection.queue.pop_front();
    // Unlocked during delivery, since a handler that queues a message itself would otherwise block
    // on its own thread's lock.
    guard.unlock();

    const auto answer = [&](std::intptr_t result)
    {
        guard.lock();
        queued->result = result;
        connection.answered.notify_all();
    };
    try
    {
        answer(queued->target->Deliver(queued->message, queued->w, queued->l));
    }
    catch (...)
    {
        // Without an answer a sender that waits for the result would not be woken.
        answer(0);
        throw;
    }
    return true;
}

/// A drag, or a key that is held, would fall behind if each of its steps were drawn.
void SkipToLastStep(Display* display, XEvent& event)
{
    // Merges only direct neighbours, so a motion stays ahead of the button release that followed
    // it. Repeated keys must also agree in their modifiers.
    for (XEvent next; XEventsQueued(display, QueuedAfterReading) > 0; XNextEvent(display, &event))
    {
        XPeekEvent(display, &next);
        const bool isSameKey =
            next.type != KeyPress || (next.xkey.keycode == event.xkey.keycode && next.xkey.state == event.xkey.state);
        if (next.type != event.type || next.xany.window != event.xany.window || !isSameKey)
            return;
    }
}

/// The event itself may be older than a later Move, so the server is asked.
void OnConfigure(NativeWindow& window)
{
    if (window.parent)
        return;
    XWindow root = 0;
    Point position;
    unsigned width = 0, height = 0, border = 0, depth = 0;
    if (!XGetGeometry(window.connection.display, window.id, &root, &position.x, &position.y, &width, &height, &border,
                      &depth))
        return;
    window.TakeSize({static_cast<int>(width), static_cast<int>(height)});
    // XGetGeometry counts the position from the parent, which may be a window manager's frame, so
    // ToScreen supplies the one to report.
    window.Deliver(message::move, 0, PackPoint(window.owner.ToScreen({})));
}

void OnFocusOut(NativeWindow& window, const XFocusChangeEvent& event)
{
    // A grab is temporary, NotifyInferior means that a child window got the focus, and
    // NotifyPointer concerns the window under the pointer.
    if (event.mode == NotifyGrab || event.detail == NotifyInferior || event.detail == NotifyPointer)
        return;
    ForgetKeys();
    window.focused->Deliver(message::killFocus);
}

void Dispatch(NativeWindow& window, XEvent& event)
{
    Connection& connection = window.connection;
    NativeWindow& underMouse = connection.captured ? *connection.captured : window;
    switch (event.type)
    {
    case KeyPress:
        SkipToLastStep(connection.display, event);
        [[fallthrough]];
    case KeyRelease:
        return DeliverKey(*window.GetTopLevel().focused, event.xkey);
    case ButtonPress:
    case ButtonRelease:
        return DeliverButton(underMouse, event.xbutton);
    case MotionNotify:
        SkipToLastStep(connection.display, event);
        return DeliverMotion(underMouse, event.xmotion);
    case Expose:
        // Only marks the window and its parents, so a burst of Expose events can end in a single
        // paint of each.
        for (NativeWindow* uncovered = &window; uncovered; uncovered = uncovered->parent)
            uncovered->needsPaint = true;
        return;
    case ConfigureNotify:
        return OnConfigure(window);
    case MapNotify:
        // Without a window manager nobody else hands out the focus.
        if (!window.parent)
            XSetInputFocus(connection.display, window.id, RevertToParent, CurrentTime);
        return;
    case FocusOut:
        return OnFocusOut(window, event.xfocus);
    case ClientMessage:
        if (static_cast<Atom>(event.xclient.data.l[0]) == connection.GetAtom("WM_DELETE_WINDOW"))
            window.Deliver(message::close);
        return;
    case DestroyNotify:
        // Set first, so that IsAlive is already false when the handler runs.
        window.isDestroyed = true;
        window.Deliver(message::destroy);
        return;
    }
}

bool ServeEvent(Connection& connection)
{
    // XPending also sends off buffered requests and may itself discover the loss, so the flag is
    // read after it.
    if (XPending(connection.display) <= 0 || connection.isLost)
        return false;
    XEvent event{};
    XNextEvent(connection.display, &event);
    if (event.type == MappingNotify)
        XRefreshKeyboardMapping(&event.xmapping);
    else if (event.type == SelectionRequest || event.type == SelectionClear || event.type == PropertyNotify)
    {
        // A PropertyNotify of a transfer names the receiver's window, so it can't be looked up in
        // the map and goes to the windows with an offer. Comparing the ids keeps a window entered
        // under a second id from seeing it twice.
        for (const auto& [id, window] : connection.windows)
            if (id == window->id && window->serveClipboard)
                window->serveClipboard(event);
    }
    else if (const auto found = connection.windows.find(event.xany.window); found != connection.windows.end())
        Dispatch(*found->second, event);
    return true;
}

bool ServePaint(Connection& connection)
{
    // The mark is cleared before delivery, so one that is set during painting leads to another
    // paint.
    for (const auto& [id, window] : connection.windows)
        if (std::exchange(window->needsPaint, false) && window->IsAlive())
        {
            window->Deliver(message::paint);
            return true;
        }
    return false;
}

/// Otherwise brings the moment forward to when the next timer is due.
bool ServeTimer(Connection& connection, Clock::time_point& until)
{
    const Clock::time_point now = Clock::now();
    for (const auto& [id, window] : connection.windows)
        for (auto& [timerId, timer] : window->timers)
        {
            if (timer.due <= now)
            {
                // Counted from now, so missed periods aren't made up: with a period of 10 ms, due
                // at 100 but served at 135, the next is at 145. Set before delivery, because the
                // handler may remove the timer.
                timer.due = now + timer.period;
                window->Deliver(message::timer, static_cast<std::uint64_t>(timerId));
                return true;
            }
            until = std::min(until, timer.due);
        }
    return false;
}

void Wait(const Connection& connection, Clock::time_point until)
{
    using std::chrono::milliseconds;
    constexpr milliseconds longestWait(1000);
    // Rounded up, since 0.4 ms would otherwise become 0 and the loop would spin. The limit brings
    // the endless wait of RunModal into the range of poll.
    const milliseconds wait = std::clamp(std::chrono::ceil<milliseconds>(until - Clock::now()), {}, longestWait);
    pollfd sources[] = {{ConnectionNumber(connection.display), POLLIN, 0}, {connection.wakeUp, POLLIN, 0}};
    poll(sources, std::size(sources), static_cast<int>(wait.count()));
    eventfd_t count = 0;
    // Resets the counter, or poll would keep returning at once.
    eventfd_read(connection.wakeUp, &count);
}

/// Serves one message or event. Else waits for one, at most until the moment, and returns false.
bool Serve(Connection& connection, Clock::time_point until)
{
    const bool served = !connection.isLost && (ServeQueue(connection) || ServeEvent(connection) ||
                                               ServePaint(connection) || ServeTimer(connection, until));
    if (connection.isLost)
        throw ServiceError("The connection to the display is lost");
    if (!served)
        Wait(connection, until);
    return served;
}

} // namespace

int Window::RunModal()
{
    while (!m_native->modalResult && !m_native->isDestroyed)
        Serve(m_native->connection, Clock::time_point::max());
    // Taken out, so that the next modal run doesn't end at once. A window destroyed without a
    // result gives 0.
    return std::exchange(m_native->modalResult, std::nullopt).value_or(0);
}

void ProcessEvents(std::chrono::milliseconds duration)
{
    Connection& connection = GetConnection();
    connection.Synchronize();
    const Clock::time_point end = Clock::now() + duration;
    // Waiting work is served even past the end, so a duration of 0 still handles what has arrived.
    while (Serve(connection, end) || Clock::now() < end)
    {
    }
}

} // namespace platform
