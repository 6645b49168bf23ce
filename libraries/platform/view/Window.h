#pragma once

#include "platform/Import.h"
#include "platform/view/WindowMessages.h"

#include <chrono>
#include <functional>
#include <memory>
#include <stop_token>
#include <string_view>

namespace platform
{

struct NativeWindow;

/// A window on the user's X display, whose events reach a procedure as messages.
///
/// One thread at a time has windows, and only Post and Send may be called from another. A window
/// outlives its children and whatever draws into it. Once the display is lost or another program has
/// destroyed the window, its operations do nothing.
class Window
{
public:
    using Procedure = std::function<std::intptr_t(Window*, std::uint32_t message, std::uint64_t w, std::int64_t l)>;

    /// Hidden until Show. The rectangle is the outer one on the screen, for a child the one in its
    /// parent. Throws ServiceError without a display.
    Window(Window* parent, const Rect& rect, Procedure procedure = {});
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Returns the one before, which is never empty.
    Procedure SetProcedure(Procedure procedure);
    /// Otherwise the second click of a double click is a plain press.
    void ReportDoubleClicks();

    void Show();
    void SetTitle(std::wstring_view title);
    /// Of the client area. A window manager keeps the user from going below it.
    void SetMinimumSize(const Point& size);
    /// The rectangle as for the constructor. A new size is reported before the call returns.
    void Move(const Rect& rect);
    /// On the screen, with the window manager's frame.
    Rect GetOuterRect() const;
    /// Starts at (0, 0).
    Rect GetClientRect() const;
    Point ToScreen(const Point& client) const;
    Point ToClient(const Point& screen) const;
    int GetDpi() const;

    /// The paint message comes when nothing else is to do. Uncovering a child paints its parents, too.
    void Invalidate();
    /// Returns the cursor before.
    int SetCursor(int cursor);
    /// Keys go to this window from now on; until the first call, to the top-level window.
    void Focus();
    /// The mouse reports to this window, wherever it is, while a button is held.
    void Capture();
    void ReleaseCapture();

    /// Repeats until it is killed. Setting it again starts it anew.
    void SetTimer(int id, std::chrono::milliseconds period);
    void KillTimer(int id);

    /// Queues a message.
    void Post(std::uint32_t message, std::uint64_t w = 0, std::int64_t l = 0);
    /// On the window's thread, calls the procedure. On another, waits until the window's thread has
    /// done so; or returns 0 when the window ends or a stop is requested first.
    std::intptr_t Send(std::uint32_t message, std::uint64_t w = 0, std::int64_t l = 0, std::stop_token stop = {});

    /// Serves all windows until EndModal and returns its result, 0 when another program has
    /// destroyed the window. Passes on what a procedure throws; ServiceError when the display is lost.
    int RunModal();
    /// May come before RunModal, which then returns at once.
    void EndModal(int result);

    /// For the rest of this layer.
    NativeWindow& GetNative() const { return *m_native; }

private:
    std::unique_ptr<NativeWindow> m_native;
};

/// Serves all windows for this long, and at least until nothing waits. Throws as RunModal.
void ProcessEvents(std::chrono::milliseconds duration = {});

bool HasDisplay();
/// Both throw ServiceError without a display. The monitor is the one that the user has chosen as the primary one, or
/// all that there is to see where nobody tells.
Rect GetPrimaryMonitor();
Point GetCursorPosition();

/// As of the last event that was handled. Needs no display.
bool IsKeyDown(int key);

} // namespace platform
