#pragma once

#include "misc/input/capture/SimplePathSmoother.h"
#include "platform/view/Window.h"

#include <functional>
#include <map>
#include <optional>

namespace misc
{

/// Pixels, x and y.
using TouchVector = std::array<float, 2>;

struct PointerInfo
{
    bool isInContact = false;
    platform::Point screenPosition;
};

/// Tells where a finger is; nothing for an id that it doesn't know.
using PointerQuery = std::function<std::optional<PointerInfo>(std::uint32_t pointerId)>;

/// How two fingers have moved between their last two averages.
struct TwoFingerMotion
{
    TouchVector previousCenter{};
    TouchVector currentCenter{};
    /// Their distance before by that now: below 1 when they spread. None when either is zero.
    std::optional<float> ratio;
};

TwoFingerMotion TwoFingerGesture(const SimplePathSmoother& a, const SimplePathSmoother& b);

/// Follows the fingers on a window, and turns the motion of exactly two into steps of zoom and pan.
class TouchTracker
{
public:
    struct Step
    {
        /// Between the fingers, on the screen.
        TouchVector zoomPoint{};
        std::optional<float> ratio;
        /// How the camera must move for the picture to follow the fingers: whole pixels, y upwards.
        TouchVector pan{};
    };

    /// The messages about a finger, whose id is in the low 16 bits of w.
    static constexpr std::uint32_t pointerUpdate = 0x0245;
    static constexpr std::uint32_t pointerDown = 0x0246;
    static constexpr std::uint32_t pointerUp = 0x0247;
    static bool IsPointerMessage(std::uint32_t message);

    /// Without a query no finger is ever found.
    void SetPointerQuery(PointerQuery query) { m_query = std::move(query); }

    /// Every second message about two fingers gives a step.
    std::optional<Step> Track(const platform::Window& window, std::uint64_t w);

private:
    std::optional<platform::Point> FindContact(std::uint32_t pointerId) const;

    PointerQuery m_query;
    /// In the client area.
    std::map<std::uint32_t, platform::Point> m_contacts;
    SimplePathSmoother m_first;
    SimplePathSmoother m_second;
};

} // namespace misc
