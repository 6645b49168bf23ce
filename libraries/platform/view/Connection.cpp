/*
 * Opens the connection to the X server that the window layer shares, and answers questions about
 * colours, monitors and the pointer. Connections sit in one process-wide list whose last entry is
 * the current one; after a loss the next GetConnection appends another. Xlib reports errors and
 * losses to two global handlers, which look the display up in that list and leave a note in its
 * Connection, for Synchronize and the event loop to read.
 */
#include "platform/view/Connection.h"

#include <X11/extensions/Xrandr.h>
#include <sys/eventfd.h>

#include <list>

namespace platform
{

namespace
{

constexpr char monitorLibrary[] = "libXrandr.so.2";
KX_IMPORT(monitorLibrary, XRRFreeMonitors)
KX_IMPORT(monitorLibrary, XRRGetMonitors)
KX_IMPORT(monitorLibrary, XRRQueryVersion)

/// Xlib's error handlers serve the whole process, so those of the host keep its own displays.
struct Connections
{
    // Recursive, because a request that GetConnection makes under the lock can fail, and OnError
    // then locks again on the same thread.
    std::recursive_mutex lock;
    // A list, so that references to older connections stay valid when another is added.
    std::list<Connection> all;
    XErrorHandler hostErrorHandler = nullptr;
    XIOErrorHandler hostLossHandler = nullptr;
};

Connections& GetConnections()
{
    // Never freed, so the handlers can still use it while the process exits.
    static auto* const connections = new Connections;
    return *connections;
}

Connection* FindConnection(Display* display)
{
    Connections& connections = GetConnections();
    const std::lock_guard guard(connections.lock);
    for (Connection& connection : connections.all)
        if (connection.display == display)
            return &connection;
    return nullptr;
}

int OnError(Display* display, XErrorEvent* error)
{
    Connection* connection = FindConnection(display);
    if (!connection)
        return GetConnections().hostErrorHandler(display, error);
    connection->lastError = error->error_code;
    return 0;
}

int OnLoss(Display* display)
{
    Connection* connection = FindConnection(display);
    if (!connection)
        return GetConnections().hostLossHandler(display);
    connection->isLost = true;
    return 0;
}

} // namespace

// Scales each colour byte to the width of its mask. A green mask of 0x07E0 has the lowest bit 0x20
// and room for values up to 0x3F, so 0x80 becomes 128 * 63 / 255 = 31, which is placed as 0x3E0.
unsigned long Connection::GetPixel(std::uint32_t color) const
{
    const Visual* visual = DefaultVisual(display, DefaultScreen(display));
    const auto place = [&](unsigned long mask, int shift)
    {
        const unsigned long lowestBit = mask & -mask;
        return mask == 0 ? 0 : (color >> shift & 0xFF) * (mask / lowestBit) / 0xFF * lowestBit;
    };
    return place(visual->red_mask, 16) | place(visual->green_mask, 8) | place(visual->blue_mask, 0);
}

int Connection::Synchronize()
{
    // By the end of this round trip the errors of earlier requests have reached OnError.
    if (!isLost)
        XSync(display, False);
    return isLost ? BadAccess : lastError.exchange(0);
}

Connection& GetConnection()
{
    Connections& connections = GetConnections();
    const std::lock_guard guard(connections.lock);
    if (!connections.all.empty() && !connections.all.back().isLost)
        return connections.all.back();

    XInitThreads();
    Display* display = XOpenDisplay(nullptr);
    if (!display)
        throw ServiceError("Couldn't open the display");
    // Done once only: a second time OnError would be stored as the host's handler and call itself
    // without end.
    if (connections.all.empty())
    {
        connections.hostErrorHandler = XSetErrorHandler(OnError);
        connections.hostLossHandler = XSetIOErrorHandler(OnLoss);
    }
    Connection& connection = connections.all.emplace_back();
    connection.display = display;
    // Non-blocking, because the event loop reads it even when nothing has been written.
    connection.wakeUp = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    // Without it Xlib ends the process after the loss has been reported. It has locked the display for this
    // thread by then, and OpenGL's clean-up at exit would wait for that lock for ever.
    XSetIOErrorExitHandler(
        display, [](Display* lost, void*) { XUnlockDisplay(lost); }, nullptr);
    // Otherwise a held key reports a release before each repetition.
    XkbSetDetectableAutoRepeat(display, True, nullptr);
    return connection;
}

bool HasDisplay()
{
    try
    {
        // A loss may show only in this round trip. The second GetConnection then opens a new
        // connection or throws.
        GetConnection().Synchronize();
        return !GetConnection().isLost;
    }
    catch (const ServiceError&)
    {
        return false;
    }
}

Rect GetPrimaryMonitor()
{
    const Connection& connection = GetConnection();
    const Screen* screen = DefaultScreenOfDisplay(connection.display);
    Rect place{0, 0, screen->width, screen->height};
    int major = 0, minor = 0, count = 0;
    try
    {
        // XRRGetMonitors needs RandR 1.5. The pairs compare the major number first, so 1.4 fails
        // and 2.0 passes.
        if (!XRRQueryVersion(connection.display, &major, &minor) || std::pair(major, minor) < std::pair(1, 5))
            return place;
        XRRMonitorInfo* monitors = XRRGetMonitors(connection.display, connection.GetRoot(), True, &count);
        // The first monitor stands in until a primary one turns up. Without monitors the whole
        // screen remains.
        for (int i = 0; i < count; ++i)
            if (i == 0 || monitors[i].primary)
                place = {monitors[i].x, monitors[i].y, monitors[i].x + monitors[i].width,
                         monitors[i].y + monitors[i].height};
        XRRFreeMonitors(monitors);
    }
    catch (const ServiceError&)
    {
        // Without the extension's library.
    }
    return place;
}

Point GetCursorPosition()
{
    const Connection& connection = GetConnection();
    XWindow window = 0;
    Point position;
    Point inWindow;
    unsigned buttons = 0;
    XQueryPointer(connection.display, connection.GetRoot(), &window, &window, &position.x, &position.y, &inWindow.x,
                  &inWindow.y, &buttons);
    return position;
}

} // namespace platform
