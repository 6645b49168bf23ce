/*
 * Connects mouse events to a view cube: move, left press and left release share the fields below
 * to tell a click from a drag, and the other button events do nothing.
 */
#pragma once

#include "mmedia/input/view/kxGLScreenUserInputNotificationHandler.h"
#include "mmedia/input/view/kxViewCube.h"

namespace mmedia
{

/// Highlights what the mouse is over on a view cube, and clicks it when the left button is pressed
/// and released without a move.
class kxViewCubeInputHandler : public kxGLScreenUserInputNotificationHandler
{
public:
    explicit kxViewCubeInputHandler(kxViewCube* cube) : m_cube(cube) {}

    void OnMouseMove(const platform::Point& point, std::uint32_t buttons) override;
    void OnLeftButtonDown(const platform::Point& point, std::uint32_t buttons) override;
    void OnLeftButtonUp(const platform::Point& point, std::uint32_t buttons) override;
    void OnLeftButtonDoubleClick(const platform::Point&, std::uint32_t) override {}
    void OnRightButtonDoubleClick(const platform::Point&, std::uint32_t) override {}
    void OnMiddleButtonDoubleClick(const platform::Point&, std::uint32_t) override {}
    void OnMiddleButtonDown(const platform::Point&, std::uint32_t) override {}
    void OnMiddleButtonUp(const platform::Point&, std::uint32_t) override {}
    void OnRightButtonDown(const platform::Point&, std::uint32_t) override {}
    void OnRightButtonUp(const platform::Point&, std::uint32_t) override {}

private:
    int GetRowFromBottom(const platform::Point& point) const;

    // Not owned, so it must outlive the handler.
    kxViewCube* m_cube;
    // The hover state after the last move. The next move is compared with it to decide on a
    // redraw.
    kxViewCubeHoverState m_previous;
    // Since the last press of the left button.
    bool m_hasMoved = false;
    // Set by moves alone, not by presses.
    platform::Point m_lastPoint;
};

} // namespace mmedia
