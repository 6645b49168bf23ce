#pragma once

#include "platform/view/Window.h"

#include <array>

namespace mmedia
{

/// The input event that a command is run for. The interactor writes it, commands and gestures read it.
struct kxGLInputState
{
    enum class ButtonEvent : std::uint32_t
    {
        Press = 0,
        Release = 1
    };

    explicit kxGLInputState(platform::Window& view) : window(&view) {}

    /// True only while a command runs for a mouse move with a button held.
    bool dragStep = false;
    platform::Window* window;
    /// On the screen, during a drag step.
    platform::Point previousPosition;
    /// In the client area at a button event; on the screen during a drag step and at a turn of the wheel.
    platform::Point currentPosition;
    /// Notches, until the next press.
    std::int32_t wheel = 0;
    ButtonEvent buttonEvent = ButtonEvent::Release;
    /// On the screen, at the last button event.
    platform::Point zoomPosition;
    std::array<std::int32_t, 3> spaceTranslation{};
    std::array<std::int32_t, 3> spaceRotation{};
    /// 0xFFFFFFFF after a release.
    std::uint32_t spaceButton = 0;
};

} // namespace mmedia
