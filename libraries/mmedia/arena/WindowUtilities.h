#pragma once

#include "platform/view/Window.h"

namespace mmedia
{

/// Returns the cursor before.
inline int CaptureMouseWithCursor(platform::Window& window, int cursor)
{
    window.Capture();
    return window.SetCursor(cursor);
}

/// The edges belong to it.
inline bool IsPointInClientArea(const platform::Point& point, const platform::Window& window)
{
    return window.GetClientRect().Contains(point);
}

} // namespace mmedia
