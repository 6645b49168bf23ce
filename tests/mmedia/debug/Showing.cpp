/*
 * Drives the debug viewer from outside, through xdotool and an X connection of its own, so that
 * tests meet it as a user does. The constructor runs Show on a second thread and polls for the
 * window's number, which later commands carry. Pictures come from the root window, so they hold
 * what the screen shows. As the window reacts in its own time, callers wait with Eventually or
 * GrabAtRest instead of looking once. The destructor asks the window to close and waits for its
 * thread.
 */
#include "Showing.h"

#include "mmedia/debug/kxDebugGLView.h"
#include "platform/view/Controls.h"
#include "support/VirtualDisplay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include <X11/Xlib.h>

using namespace std::chrono_literals;

namespace user
{

constexpr char library[] = "libX11.so.6";
KX_IMPORT(library, XOpenDisplay)
KX_IMPORT(library, XGetImage)
KX_IMPORT(library, XInternAtom)
KX_IMPORT(library, XSendEvent)
KX_IMPORT(library, XSync)

Display* GetDisplay()
{
    static Display* const display = XOpenDisplay(nullptr);
    return display;
}

/// As a window manager would.
void AskToClose(Window window)
{
    XEvent event{};
    event.xclient = {.type = ClientMessage,
                     .serial = 0,
                     .send_event = True,
                     .display = nullptr,
                     .window = window,
                     .message_type = XInternAtom(GetDisplay(), "WM_PROTOCOLS", False),
                     .format = 32,
                     .data = {}};
    event.xclient.data.l[0] = static_cast<long>(XInternAtom(GetDisplay(), "WM_DELETE_WINDOW", False));
    XSendEvent(GetDisplay(), window, False, 0, &event);
    // The event could otherwise stay in the output buffer; this sends it and waits until the
    // server has handled it.
    XSync(GetDisplay(), False);
}

std::string Run(const std::string& command)
{
    FILE* pipe = popen(command.c_str(), "r");
    std::string output;
    // An int, because EOF must differ from the byte 0xFF.
    for (int letter; (letter = fgetc(pipe)) != EOF;)
        output += static_cast<char>(letter);
    pclose(pipe);
    return output;
}

} // namespace user

std::optional<platform::Point> FindColor(const platform::Picture& picture, Rgb color, int tolerance)
{
    long sumX = 0, sumY = 0, count = 0;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
        {
            // Byte i counts from the low end of the colour, so pixels are taken as blue first:
            // 0xFF6600 is compared as 00, 66, FF.
            const auto isNear = [&](int i)
            { return std::abs(picture.GetPixel(x, y)[i] - int(color >> 8 * i & 0xFF)) <= tolerance; };
            if (isNear(0) && isNear(1) && isNear(2))
                sumX += x, sumY += y, ++count;
        }
    return count ? std::optional(platform::Point{int(sumX / count), int(sumY / count)}) : std::nullopt;
}

bool Eventually(const std::function<bool()>& condition)
{
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;
         std::this_thread::sleep_for(10ms))
        if (condition())
            return true;
    return false;
}

Showing::Showing(bool listens, bool isPlaced)
{
    // The display has to stand before GetDisplay, which opens its connection just once.
    UseVirtualDisplay();
    user::GetDisplay();
    m_show = std::async(std::launch::async, [=] { debugTools::kxDebugGLView::Show(true, listens, L"a test"); });
    Eventually(
        [&]
        {
            // No match prints nothing, which strtoul turns into 0, so the search goes on.
            m_window = std::strtoul(
                user::Run("xdotool search --onlyvisible --name '^Quillark Debug Viewer: a test$' 2>/dev/null").c_str(),
                nullptr, 10);
            // Stops the wait when Show returns early; what it has thrown leaves the constructor
            // from here.
            return m_window != 0 || HasEnded();
        });
    if (m_window == 0)
        throw std::runtime_error("No window has opened");
    if (isPlaced)
        Do("windowmove %1 0 0 windowsize %1 " + std::to_string(width) + ' ' + std::to_string(height));
    Do("mousemove 800 100");
    // The scale bar is white.
    EXPECT_TRUE(!isPlaced || Eventually([] { return Find(0xFFFFFF) && Grab().GetPixel(0, 0)[0] == 0; }));
}

Showing::~Showing()
{
    // HasEnded has already taken the result, so there is no window left to ask.
    if (!m_show.valid())
        return;
    user::AskToClose(m_window);
    EXPECT_NO_THROW(m_show.get());
}

bool Showing::HasEnded()
{
    // get empties the future, so an exception is passed on once and later calls just return true.
    if (m_show.valid() && m_show.wait_for(0s) == std::future_status::ready)
        m_show.get();
    return !m_show.valid();
}

std::string Showing::Do(const std::string& commands) const
{
    std::string line = commands;
    for (std::size_t at; (at = line.find("%1")) != std::string::npos;)
        line.replace(at, 2, std::to_string(m_window));
    return user::Run("xdotool " + line);
}

void Showing::Click(const platform::Point& point) const
{
    Do("mousemove --window %1 " + std::to_string(point.x) + ' ' + std::to_string(point.y) + " click --delay 0 1");
}

void Showing::Press(const std::string& button) const
{
    const std::string buttons[] = {"Skip", "Front", "Back", "Top", "Bottom",   "Right",   "Left",
                                   "Iso",  "Fit",   "Min",  ">>",  "Show all", "Hide all"};
    // Counted from the top: "Front" has index 1 and is clicked at buttonHeight + 10. A name that
    // is not in the list gives 13, a click below "Hide all".
    Click({25, int(std::ranges::find(buttons, button) - buttons) * platform::ButtonPanel::buttonHeight + 10});
}

void Showing::ClickRow(int row) const
{
    Click({100, 28 + row * platform::ListBox::rowHeight});
}

std::string Showing::GetPlace() const
{
    int x = 0, y = 0, w = 0, h = 0;
    std::sscanf(Do("getwindowgeometry --shell %1").c_str(), "WINDOW=%*d X=%d Y=%d WIDTH=%d HEIGHT=%d", &x, &y, &w, &h);
    return std::to_string(x) + ',' + std::to_string(y) + ' ' + std::to_string(w) + 'x' + std::to_string(h);
}

platform::Picture Showing::Grab()
{
    platform::Picture picture(width - panelWidth, height, 4);
    XImage* image = user::XGetImage(user::GetDisplay(), DefaultRootWindow(user::GetDisplay()), panelWidth, 0,
                                    picture.width, height, AllPlanes, ZPixmap);
    // Takes the rows as they lie, which counts on 4 bytes per pixel and no padding between rows.
    std::copy_n(image->data, picture.pixels.size(), picture.pixels.begin());
    image->f.destroy_image(image);
    return picture;
}

platform::Picture Showing::GrabAtRest()
{
    platform::Picture picture;
    int repeats = 0;
    EXPECT_TRUE(Eventually(
        [&]
        {
            const platform::Picture before = std::exchange(picture, Grab());
            // One change starts the count anew; 30 equal pairs with pauses of 10 ms mean at least
            // 0.3 s of rest.
            repeats = before.pixels == picture.pixels ? repeats + 1 : 0;
            return repeats == 30;
        }));
    return picture;
}

std::optional<platform::Point> Showing::Find(Rgb color)
{
    const auto point = FindColor(Grab(), color);
    return point ? std::optional(platform::Point{point->x + panelWidth, point->y}) : std::nullopt;
}
