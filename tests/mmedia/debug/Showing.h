#pragma once

#include "platform/view/Picture.h"
#include "platform/view/WindowMessages.h"

#include <functional>
#include <future>
#include <optional>
#include <string>

using Rgb = std::uint32_t;

/// The middle of the pixels of a colour.
std::optional<platform::Point> FindColor(const platform::Picture& picture, Rgb color, int tolerance = 0);
/// Asks again and again, for some seconds.
bool Eventually(const std::function<bool()>& condition);

/// The viewer's window on a thread of its own, as a user sees and handles it. It stands at the corner of the screen
/// and is closed with this object.
class Showing
{
public:
    static constexpr int width = 875;
    static constexpr int height = 500;
    static constexpr int panelWidth = 275;

    explicit Showing(bool listens = false, bool isPlaced = true);
    ~Showing();

    /// Commands of xdotool, in which %1 is the window.
    std::string Do(const std::string& commands) const;
    void Click(const platform::Point& point) const;
    void Press(const std::string& button) const;
    void ClickRow(int row) const;
    /// As "left,top widthxheight".
    std::string GetPlace() const;

    /// To the right of the panel.
    static platform::Picture Grab();
    /// Once it has stopped changing.
    static platform::Picture GrabAtRest();
    /// On the screen.
    static std::optional<platform::Point> Find(Rgb color);

    /// Passes on what Show has thrown.
    bool HasEnded();

private:
    std::future<void> m_show;
    unsigned long m_window = 0;
};
