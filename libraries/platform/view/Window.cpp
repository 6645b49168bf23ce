/*
 * Implements windows on top of X: their creation, geometry, titles, cursors, focus, timers and
 * messages. A message reaches the procedure through NativeWindow::Deliver, directly when the
 * sender is on the window's own thread. Otherwise it passes through the connection's queue, where
 * Post leaves it and Send waits for the answer. The client size is kept on this side and changes
 * through TakeSize, which informs the procedure. Window requests are skipped once the native
 * window is no longer alive.
 */
#include "platform/view/Connection.h"

#include "platform/Text.h"

#include <X11/cursorfont.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace platform
{

namespace
{

constexpr std::uint32_t backgroundGrey = 0xF0F0F0;
constexpr int usualDpi = 96;

/// X has no window without area.
Point GetDrawableSize(int width, int height)
{
    return {std::max(width, 1), std::max(height, 1)};
}

/// How far the window manager's frame reaches beyond each edge.
Rect GetFrame(const NativeWindow& window)
{
    // Child windows have no frame, and the zero result lets callers do their sums without a
    // special case.
    if (window.parent || !window.IsAlive())
        return {};
    Atom type = 0;
    int format = 0;
    unsigned long count = 0;
    unsigned long left = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(window.connection.display, window.id, window.connection.GetAtom("_NET_FRAME_EXTENTS"), 0, 4,
                       False, XA_CARDINAL, &type, &format, &count, &left, &data);
    Rect frame;
    if (data && format == 32 && count == 4)
    {
        // Xlib returns 32-bit items as an array of long, even where long has 64 bits. The
        // property's order is left, right, top, bottom, hence the indices 0, 2, 1, 3 for a Rect.
        const auto* extents = reinterpret_cast<const long*>(data);
        frame = {int(extents[0]), int(extents[2]), int(extents[1]), int(extents[3])};
    }
    if (data)
        XFree(data);
    return frame;
}

void SetSizeHints(const NativeWindow& window, const Point& minimum)
{
    XSizeHints hints{};
    // Setting the hints replaces the whole property, so the flags for position and size are
    // repeated whenever the minimum changes.
    hints.flags = USPosition | USSize | PMinSize;
    hints.min_width = minimum.x;
    hints.min_height = minimum.y;
    XSetWMNormalHints(window.connection.display, window.id, &hints);
}

void IntroduceToWindowManager(const NativeWindow& window)
{
    // Without this protocol a window manager closes a window by cutting the program's connection
    // instead of sending a message.
    Atom closeRequest = window.connection.GetAtom("WM_DELETE_WINDOW");
    XSetWMProtocols(window.connection.display, window.id, &closeRequest, 1);
    SetSizeHints(window, {1, 1});
}

std::shared_ptr<QueuedMessage> Enqueue(NativeWindow& window, std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    Connection& connection = window.connection;
    // Shared between queue and sender, so that Send can still read the result after the entry has
    // left the queue.
    const auto queued = std::make_shared<QueuedMessage>(QueuedMessage{&window, message, w, l, std::nullopt});
    const std::lock_guard guard(connection.queueLock);
    connection.queue.push_back(queued);
    eventfd_write(connection.wakeUp, 1);
    return queued;
}

void DropQueuedMessages(NativeWindow& window)
{
    Connection& connection = window.connection;
    const std::lock_guard guard(connection.queueLock);
    // The answer 0 is set before the entries go, because a thread waiting in Send wakes for good
    // only when a result is there.
    for (const auto& queued : connection.queue)
        if (queued->target == &window)
            queued->result = 0;
    std::erase_if(connection.queue, [&](const auto& queued) { return queued->target == &window; });
    connection.answered.notify_all();
}

} // namespace

std::intptr_t NativeWindow::Deliver(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    // A copy, because the procedure may replace itself.
    return Window::Procedure(procedure)(&owner, message, w, l);
}

void NativeWindow::TakeSize(const Point& newSize)
{
    // The new size is stored before the comparison, and an unchanged one ends here. Thus a size
    // that Move has already taken isn't announced again when it is reported later.
    if (std::exchange(size, newSize) == newSize)
        return;
    if (canvas)
        XResizeWindow(connection.display, canvas, size.x, size.y);
    connection.Synchronize();
    // Comes last, so the procedure finds the new size and a resized canvas.
    Deliver(message::size, 0, PackPoint(size));
}

Window::Window(Window* parent, const Rect& rect, Procedure procedure)
    : m_native(std::make_unique<NativeWindow>(*this, parent ? parent->m_native->connection : GetConnection()))
{
    NativeWindow& window = *m_native;
    Connection& connection = window.connection;
    SetProcedure(std::move(procedure));
    window.parent = parent ? parent->m_native.get() : nullptr;
    // May be 0, although the X window is made at least 1 by 1; GetClientRect reports this value.
    window.size = {std::max(rect.GetWidth(), 0), std::max(rect.GetHeight(), 0)};

    if (connection.Synchronize(); connection.isLost)
        throw ServiceError("The connection to the display is lost");
    const Point size = GetDrawableSize(window.size.x, window.size.y);
    window.id = XCreateSimpleWindow(connection.display, parent ? window.parent->id : connection.GetRoot(), rect.left,
                                    rect.top, size.x, size.y, 0, 0, connection.GetPixel(backgroundGrey));
    constexpr long ofAll = ExposureMask | ButtonPressMask | ButtonReleaseMask | PointerMotionMask | StructureNotifyMask;
    // Children don't ask for keys or focus changes. X passes their key events up to the top-level
    // window, whose `focused` names the window that has the focus.
    XSelectInput(connection.display, window.id,
                 parent ? ofAll : ofAll | KeyPressMask | KeyReleaseMask | FocusChangeMask);
    if (!parent)
        IntroduceToWindowManager(window);
    SetCursor(cursor::arrow);
    if (connection.Synchronize() != 0)
        throw ServiceError("Couldn't create a window");
    // Entered only after creation has succeeded: a constructor that throws gets no destructor
    // call, and the entry would be left pointing to a dead window.
    connection.windows[window.id] = &window;
}

Window::~Window()
{
    NativeWindow& window = *m_native;
    // First of all, so that threads waiting in Send are released and no queued message still
    // points to this window.
    DropQueuedMessages(window);
    ReleaseCapture();
    // The focus falls back to the top-level window, since the pointer would otherwise outlive its
    // target.
    if (NativeWindow& top = window.GetTopLevel(); top.focused == &window)
        top.focused = &top;
    if (!window.parent)
        ForgetKeys();
    // Searched by window and not by id, so that every id leading here is removed.
    std::erase_if(window.connection.windows, [&](const auto& entry) { return entry.second == &window; });
    if (window.IsAlive())
        XDestroyWindow(window.connection.display, window.id);
    window.connection.Synchronize();
}

Window::Procedure Window::SetProcedure(Procedure procedure)
{
    if (!procedure)
        procedure = [](Window*, std::uint32_t, std::uint64_t, std::int64_t) { return std::intptr_t(0); };
    return std::exchange(m_native->procedure, std::move(procedure));
}

void Window::ReportDoubleClicks()
{
    m_native->reportsDoubleClicks = true;
}

void Window::Show()
{
    if (m_native->IsAlive())
        XMapWindow(m_native->connection.display, m_native->id);
    m_native->connection.Synchronize();
}

void Window::SetTitle(std::wstring_view title)
{
    if (!m_native->IsAlive())
        return;
    const Connection& connection = m_native->connection;
    const std::string text = ToUtf8(title).value_or(std::string());
    // The type STRING means Latin-1, which agrees with UTF-8 for ASCII alone; other titles are
    // marked as UTF-8 in both properties.
    const bool isAscii = std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; });
    const Atom utf8 = connection.GetAtom("UTF8_STRING");
    const auto set = [&](Atom property, Atom type)
    {
        XChangeProperty(connection.display, m_native->id, property, type, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    };
    set(XA_WM_NAME, isAscii ? XA_STRING : utf8);
    set(connection.GetAtom("_NET_WM_NAME"), utf8);
    XFlush(connection.display);
}

void Window::SetMinimumSize(const Point& size)
{
    if (m_native->IsAlive())
        SetSizeHints(*m_native, size);
}

void Window::Move(const Rect& rect)
{
    if (!m_native->IsAlive())
        return;
    // `rect` includes the frame, but X wants the size without it: a width of 800 with 5 pixels of
    // frame on either side asks for 790.
    const Rect frame = GetFrame(*m_native);
    const Point size =
        GetDrawableSize(rect.GetWidth() - frame.left - frame.right, rect.GetHeight() - frame.top - frame.bottom);
    XMoveResizeWindow(m_native->connection.display, m_native->id, rect.left, rect.top, size.x, size.y);
    m_native->connection.Synchronize();
    // Taken at once instead of waiting for the server's event, so GetClientRect is right as soon
    // as Move returns.
    m_native->TakeSize(size);
}

Rect Window::GetOuterRect() const
{
    const Rect frame = GetFrame(*m_native);
    // A client corner at (105, 130) with a frame of 5 on the left and 30 on top gives an outer
    // corner at (100, 100).
    const Point corner = ToScreen({});
    return {corner.x - frame.left, corner.y - frame.top, corner.x + m_native->size.x + frame.right,
            corner.y + m_native->size.y + frame.bottom};
}

Rect Window::GetClientRect() const
{
    return {0, 0, m_native->size.x, m_native->size.y};
}

Point Window::ToScreen(const Point& client) const
{
    Point corner;
    XWindow child = 0;
    if (m_native->IsAlive())
        XTranslateCoordinates(m_native->connection.display, m_native->id, m_native->connection.GetRoot(), 0, 0,
                              &corner.x, &corner.y, &child);
    return {corner.x + client.x, corner.y + client.y};
}

Point Window::ToClient(const Point& screen) const
{
    const Point corner = ToScreen({});
    return {screen.x - corner.x, screen.y - corner.y};
}

int Window::GetDpi() const
{
    constexpr double millimetresPerInch = 25.4;
    const Screen* screen = DefaultScreenOfDisplay(m_native->connection.display);
    // A display may not know its physical width, and dividing by it would fail. 1920 pixels over
    // 508 mm give 96.
    if (screen->mwidth <= 0)
        return usualDpi;
    return static_cast<int>(std::lround(screen->width * millimetresPerInch / screen->mwidth));
}

void Window::Invalidate()
{
    // Leaves a mark and paints nothing here, so several calls before the next painting amount to
    // one.
    m_native->needsPaint = true;
}

int Window::SetCursor(int cursor)
{
    if (m_native->IsAlive() && cursor != m_native->cursor)
    {
        Display* display = m_native->connection.display;
        const Cursor shape = XCreateFontCursor(display, cursor == cursor::cross ? XC_crosshair : XC_left_ptr);
        XDefineCursor(display, m_native->id, shape);
        // The server keeps the shape for as long as a window uses it, so the id can be freed right
        // away.
        XFreeCursor(display, shape);
    }
    return std::exchange(m_native->cursor, cursor);
}

void Window::Focus()
{
    // Focus is kept per top-level window. The loser is told after the change, and nothing is sent
    // when the window already had it.
    NativeWindow* const before = std::exchange(m_native->GetTopLevel().focused, m_native.get());
    if (before != m_native.get())
        before->Deliver(message::killFocus);
}

void Window::Capture()
{
    // There is one capture per connection. A later call takes it over, and ReleaseCapture by a
    // window that doesn't hold it has no effect.
    m_native->connection.captured = m_native.get();
}

void Window::ReleaseCapture()
{
    if (m_native->connection.captured == m_native.get())
        m_native->connection.captured = nullptr;
}

void Window::SetTimer(int id, std::chrono::milliseconds period)
{
    // An id already in use gets the new period and starts counting afresh.
    m_native->timers[id] = {period, Clock::now() + period};
}

void Window::KillTimer(int id)
{
    m_native->timers.erase(id);
}

void Window::Post(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    Enqueue(*m_native, message, w, l);
}

std::intptr_t Window::Send(std::uint32_t message, std::uint64_t w, std::int64_t l, std::stop_token stop)
{
    // Waiting for an answer here would block the very thread that has to give it.
    if (std::this_thread::get_id() == m_native->thread)
        return m_native->Deliver(message, w, l);

    // The window may end while this thread waits; its connection doesn't.
    Connection& connection = m_native->connection;
    const auto queued = Enqueue(*m_native, message, w, l);
    std::unique_lock guard(connection.queueLock);
    // False means that the stop was requested before an answer came. The entry is then withdrawn,
    // so a message still queued isn't delivered later, and the caller gets 0.
    if (!connection.answered.wait(guard, stop, [&] { return queued->result.has_value(); }))
        std::erase(connection.queue, queued);
    return queued->result.value_or(0);
}

void Window::EndModal(int result)
{
    m_native->modalResult = result;
}

} // namespace platform
