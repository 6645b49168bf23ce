#pragma once

#include "misc/input/capture/kxWndUserInputHijacker.h"
#include "misc/input/keys/kxKeyCombination.h"

namespace mmedia
{

/// Keeps the state of the mouse, and turns each input event into the current key combination: a
/// key, or a gesture such as "lrMouse", with the modifiers held. It runs nothing itself.
///
/// The middle button excludes the other two: whichever comes second is ignored, and an ignored
/// event changes nothing. Double clicks of the right and the middle button always count.
class kxWndUserInputHijackerGLOverlay : public misc::kxWndUserInputHijacker
{
public:
    using kxWndUserInputHijacker::kxWndUserInputHijacker;

protected:
    struct Button
    {
        bool isDown = false;
        /// It went down by a double click.
        bool isDouble = false;
        /// On the screen: where its drag began, or was last anchored.
        platform::Point anchor;
    };

    void OnLeftButtonDown(std::uint64_t w, std::int64_t l) override;
    void OnLeftButtonUp(std::uint64_t w, std::int64_t l) override;
    void OnLeftButtonDoubleClick(std::uint64_t w, std::int64_t l) override;
    void OnRightButtonDoubleClick(std::uint64_t w, std::int64_t l) override;
    void OnMiddleButtonDoubleClick(std::uint64_t w, std::int64_t l) override;
    void OnRightButtonDown(std::uint64_t w, std::int64_t l) override;
    void OnRightButtonUp(std::uint64_t w, std::int64_t l) override;
    void OnMiddleButtonDown(std::uint64_t w, std::int64_t l) override;
    void OnMiddleButtonUp(std::uint64_t w, std::int64_t l) override;
    void OnMouseMove(std::uint64_t w, std::int64_t l) override;
    void OnMouseWheel(std::uint64_t w, std::int64_t l) override;
    void OnKeyDown(std::uint64_t w, std::int64_t l) override;
    void OnKeyUp(std::uint64_t, std::int64_t) override {}
    void OnKillFocus() override {}
    void OnSpaceMouseMotion(const SpaceAxes& translation, const SpaceAxes& rotation) override;
    void OnSpaceMouseZero() override;
    void OnSpaceMouseButtonDown(std::int32_t button) override;
    void OnSpaceMouseButtonUp(std::int32_t button) override;

    Button m_left;
    Button m_middle;
    Button m_right;
    /// On the screen, at the last press, move or turn of the wheel.
    platform::Point m_cursor;
    SpaceAxes m_spaceTranslation{};
    SpaceAxes m_spaceRotation{};
    /// -1 after a release.
    std::int32_t m_spaceButton = 0;
    /// The platform::mouseFlag bits of the last move or turn of the wheel.
    std::uint32_t m_keyFlags = 0;
    std::int32_t m_wheelSteps = 0;
    misc::kxKeyCombination m_combination;

private:
    platform::Point GetScreenPoint(std::int64_t l) const;
    void Press(Button& button, std::int64_t l);
    void Release(Button& button);
    // For the left and the right button, which make a gesture of their own together.
    void PressSide(Button& button, Button& other, const wchar_t* gesture, std::int64_t l);
    void ReleaseSide(Button& button, Button& other, const wchar_t* gesture, std::int64_t l);
    const wchar_t* GetDragGesture() const;
    void SetGesture(const wchar_t* name);
    void SetKey(const misc::kxKeyCode& key);
};

} // namespace mmedia
