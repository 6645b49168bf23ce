#pragma once

#include "platform/view/WindowMessages.h"

namespace mmedia
{

/// Hears of the mouse beside the commands that are bound to it. The point lies in the client area,
/// y downwards.
class kxGLScreenUserInputNotificationHandler
{
public:
    /// The bits of the buttons that are held.
    static constexpr std::uint32_t leftButton = 1;
    static constexpr std::uint32_t middleButton = 4;
    static constexpr std::uint32_t rightButton = 8;

    virtual ~kxGLScreenUserInputNotificationHandler() = default;

    virtual void OnMouseMove(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnLeftButtonDown(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnLeftButtonUp(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnLeftButtonDoubleClick(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnRightButtonDoubleClick(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnMiddleButtonDoubleClick(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnMiddleButtonDown(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnMiddleButtonUp(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnRightButtonDown(const platform::Point& point, std::uint32_t buttons) = 0;
    virtual void OnRightButtonUp(const platform::Point& point, std::uint32_t buttons) = 0;
};

} // namespace mmedia
