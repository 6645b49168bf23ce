#pragma once

#include "platform/view/Window.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

/// The inside of the window layer, for its sources alone.
namespace platform
{

inline constexpr char xLibrary[] = "libX11.so.6";

// clang-format off
#define KX_X(name) KX_IMPORT(xLibrary, name)
KX_X(XChangeProperty) KX_X(XCreateColormap) KX_X(XCreateFontCursor) KX_X(XCreateSimpleWindow) KX_X(XCreateWindow)
KX_X(XDefineCursor) KX_X(XDestroyWindow) KX_X(XEventsQueued) KX_X(XFlush) KX_X(XFree) KX_X(XFreeColormap)
KX_X(XFreeCursor) KX_X(XGetGeometry) KX_X(XGetSelectionOwner) KX_X(XGetWindowProperty) KX_X(XInitImage)
KX_X(XInitThreads) KX_X(XInternAtom) KX_X(XMapWindow) KX_X(XMoveResizeWindow) KX_X(XNextEvent) KX_X(XOpenDisplay)
KX_X(XPeekEvent) KX_X(XPending) KX_X(XPutImage) KX_X(XQueryPointer) KX_X(XRefreshKeyboardMapping) KX_X(XResizeWindow)
KX_X(XSelectInput) KX_X(XSendEvent) KX_X(XSetErrorHandler) KX_X(XSetIOErrorExitHandler) KX_X(XSetIOErrorHandler)
KX_X(XSetInputFocus) KX_X(XSetSelectionOwner) KX_X(XSetWMNormalHints) KX_X(XSetWMProtocols) KX_X(XSync)
KX_X(XTranslateCoordinates) KX_X(XUnlockDisplay) KX_X(XkbKeycodeToKeysym) KX_X(XkbSetDetectableAutoRepeat)
#undef KX_X
    // clang-format on

    using XWindow = ::Window;
using Clock = std::chrono::steady_clock;

/// A message on its way from another thread, or to a later moment.
struct QueuedMessage
{
    NativeWindow* target;
    std::uint32_t message;
    std::uint64_t w;
    std::int64_t l;
    std::optional<std::intptr_t> result;
};

/// Our own connection to the display. It is never closed, because that would unload the GL driver.
struct Connection
{
    Display* display = nullptr;
    std::atomic<bool> isLost = false;
    std::atomic<int> lastError = 0;

    std::map<XWindow, NativeWindow*> windows;
    NativeWindow* captured = nullptr;

    /// Guards the queue and the results of its messages.
    std::mutex queueLock;
    std::condition_variable_any answered;
    std::deque<std::shared_ptr<QueuedMessage>> queue;
    /// Wakes the event loop for the queue.
    int wakeUp = -1;

    XWindow GetRoot() const { return DefaultRootWindow(display); }
    /// The value with which the screen shows 0xRRGGBB.
    unsigned long GetPixel(std::uint32_t color) const;
    Atom GetAtom(const char* name) const { return XInternAtom(display, name, False); }
    /// Waits until the server has done what was asked so far. Returns the code of the last error
    /// since the call before, 0 for none.
    int Synchronize();
};

/// Connects at the first call, and again after a loss. Throws ServiceError.
Connection& GetConnection();

struct NativeWindow
{
    struct Timer
    {
        Clock::duration period;
        Clock::time_point due;
    };
    struct Click
    {
        unsigned button = 0;
        Time time = 0;
        Point position;
    };

    NativeWindow(Window& owner, Connection& connection) : owner(owner), connection(connection) {}

    Window& owner;
    Connection& connection;
    const std::thread::id thread = std::this_thread::get_id();
    NativeWindow* parent = nullptr;
    XWindow id = 0;
    /// A child that covers the window and has the visual that GL needs.
    XWindow canvas = 0;
    Window::Procedure procedure;

    Point size;
    int cursor = 0;
    bool isDestroyed = false;
    bool needsPaint = false;
    bool reportsDoubleClicks = false;
    Click lastClick;
    /// Of a top-level window: which of its family gets the keys.
    NativeWindow* focused = this;
    std::map<int, Timer> timers;
    std::optional<int> modalResult;
    /// Sees the events that belong to no window of ours, and those of selections.
    std::function<void(const XEvent&)> serveClipboard;

    bool IsAlive() const { return !isDestroyed && !connection.isLost; }
    NativeWindow& GetTopLevel() { return parent ? parent->GetTopLevel() : *this; }
    std::intptr_t Deliver(std::uint32_t message, std::uint64_t w = 0, std::int64_t l = 0);
    void TakeSize(const Point& newSize);
};

/// Turn events of keyboard and mouse into messages.
void DeliverKey(NativeWindow& window, const XKeyEvent& event);
void DeliverButton(NativeWindow& window, const XButtonEvent& event);
void DeliverMotion(NativeWindow& window, const XMotionEvent& event);
/// Releases that happen elsewhere are never reported.
void ForgetKeys();

} // namespace platform
