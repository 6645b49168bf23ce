#pragma once

#include <cstdint>

/// What a window's procedure is told. A message is a number with two arguments, w and l.
namespace platform
{

/// In pixels, y downwards.
struct Point
{
    int x = 0;
    int y = 0;

    bool operator==(const Point&) const = default;
};

struct Rect
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    bool operator==(const Rect&) const = default;
    int GetWidth() const { return right - left; }
    int GetHeight() const { return bottom - top; }
    /// All four edges belong to it.
    bool Contains(const Point& p) const { return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }
};

namespace message
{
inline constexpr std::uint32_t destroy = 0x0002; ///< another program has destroyed the window
inline constexpr std::uint32_t move = 0x0003;
inline constexpr std::uint32_t size = 0x0005; ///< l: the client size as a point
inline constexpr std::uint32_t killFocus = 0x0008;
inline constexpr std::uint32_t paint = 0x000F;
inline constexpr std::uint32_t close = 0x0010; ///< a request: the procedure decides

// w: the key; l: keyFlag. The system keys are those pressed together with Alt.
inline constexpr std::uint32_t keyDown = 0x0100;
inline constexpr std::uint32_t keyUp = 0x0101;
inline constexpr std::uint32_t systemKeyDown = 0x0104;
inline constexpr std::uint32_t systemKeyUp = 0x0105;

inline constexpr std::uint32_t command = 0x0111; ///< w: a control's id, and its notification from bit 16 on
inline constexpr std::uint32_t timer = 0x0113;   ///< w: the timer's id

// w: the mouseFlag bits after the event; l: the point in the client area.
inline constexpr std::uint32_t mouseMove = 0x0200;
inline constexpr std::uint32_t leftButtonDown = 0x0201;
inline constexpr std::uint32_t leftButtonUp = 0x0202;
inline constexpr std::uint32_t leftButtonDoubleClick = 0x0203;
inline constexpr std::uint32_t rightButtonDown = 0x0204;
inline constexpr std::uint32_t rightButtonUp = 0x0205;
inline constexpr std::uint32_t rightButtonDoubleClick = 0x0206;
inline constexpr std::uint32_t middleButtonDown = 0x0207;
inline constexpr std::uint32_t middleButtonUp = 0x0208;
inline constexpr std::uint32_t middleButtonDoubleClick = 0x0209;
inline constexpr std::uint32_t mouseWheel = 0x020A; ///< w: also the turn; l: the point on the SCREEN
} // namespace message

namespace mouseFlag
{
inline constexpr std::uint64_t left = 0x01;
inline constexpr std::uint64_t right = 0x02;
inline constexpr std::uint64_t shift = 0x04;
inline constexpr std::uint64_t control = 0x08;
inline constexpr std::uint64_t middle = 0x10;
} // namespace mouseFlag

namespace keyFlag
{
inline constexpr std::int64_t extended = 1 << 24; ///< tells the navigation keys from their twins on the keypad
inline constexpr std::int64_t wasDown = 1 << 30;
} // namespace keyFlag

/// Virtual-key codes. Those of digits and letters are '0' to '9' and 'A' to 'Z'.
namespace key
{
inline constexpr int leftButton = 1;
inline constexpr int rightButton = 2;
inline constexpr int middleButton = 4;
inline constexpr int enter = 13;
inline constexpr int shift = 16;
inline constexpr int control = 17;
inline constexpr int alt = 18;
inline constexpr int escape = 27;
} // namespace key

namespace cursor
{
inline constexpr int arrow = 32512;
inline constexpr int cross = 32515;
} // namespace cursor

/// One notch of the wheel, away from the user.
inline constexpr int wheelNotch = 120;

constexpr std::int64_t PackPoint(const Point& point)
{
    return std::int64_t(std::uint16_t(point.y)) << 16 | std::uint16_t(point.x);
}

constexpr Point UnpackPoint(std::int64_t l)
{
    return {std::int16_t(l), std::int16_t(l >> 16)};
}

constexpr int GetWheelTurn(std::uint64_t w)
{
    return std::int16_t(w >> 16);
}

} // namespace platform
