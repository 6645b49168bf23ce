#pragma once

#include "platform/view/Picture.h"
#include "platform/view/Window.h"

namespace platform
{

/// Offers the picture to other programs as "image/bmp" and "image/png". X keeps no copy: they get
/// it from the event loop, for as long as the window lives. False when the display refuses.
bool CopyToClipboard(Window& owner, Picture picture);

} // namespace platform
