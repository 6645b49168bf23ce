/*
 * Works out the current key combination from raw mouse, key and 3D mouse events. A mouse handler
 * updates the buttons and the cursor first and then names the gesture, since the name can depend
 * on which buttons are down at that moment. A derived class calls the handler and then reads the
 * protected fields; nothing is returned or notified.
 */
#include "mmedia/input/kxWndUserInputHijackerGLOverlay.h"

namespace mmedia
{

using Overlay = kxWndUserInputHijackerGLOverlay;

/// The message's own point: when drawing is slow, the pointer is far ahead of it by now.
platform::Point Overlay::GetScreenPoint(std::int64_t l) const
{
    return GetWindow().ToScreen(platform::UnpackPoint(l));
}

void Overlay::SetKey(const misc::kxKeyCode& key)
{
    using misc::kxKeyCombination;
    using platform::IsKeyDown;
    // Read anew for each gesture, moves included, so pressing or releasing a modifier during a
    // drag changes the action that is looked up.
    const int modifiers = (IsKeyDown(platform::key::shift) ? kxKeyCombination::shift : 0) |
                          (IsKeyDown(platform::key::control) ? kxKeyCombination::ctrl : 0) |
                          (IsKeyDown(platform::key::alt) ? kxKeyCombination::alt : 0);
    m_combination = kxKeyCombination(key, static_cast<std::uint16_t>(modifiers));
}

void Overlay::SetGesture(const wchar_t* name)
{
    SetKey(misc::KeyCodeFromName(name));
}

void Overlay::Press(Button& button, std::int64_t l)
{
    button.isDown = true;
    // With the capture, moves and the release arrive even when the pointer has left the window.
    GetWindow().Capture();
    button.anchor = m_cursor = GetScreenPoint(l);
}

void Overlay::Release(Button& button)
{
    button.isDown = button.isDouble = false;
    GetWindow().ReleaseCapture();
}

void Overlay::PressSide(Button& button, Button& other, const wchar_t* gesture, std::int64_t l)
{
    if (m_middle.isDown)
        return;
    Press(button, l);
    // Both buttons start the joint drag from the same point, whichever of them the drag then uses.
    if (other.isDown)
        other.anchor = button.anchor;
    SetGesture(other.isDown ? L"lrMouse" : gesture);
}

void Overlay::ReleaseSide(Button& button, Button& other, const wchar_t* gesture, std::int64_t l)
{
    if (!button.isDown)
        return;
    Release(button);
    // A joint drag moves only the right button's anchor on. If left was anchored at x = 100 and
    // both were dragged to 150, releasing right without this would make the next left step jump by
    // 50.
    if (other.isDown)
        other.anchor = GetScreenPoint(l);
    SetGesture(other.isDown ? L"lrMouse" : gesture);
}

void Overlay::OnLeftButtonDown(std::uint64_t, std::int64_t l)
{
    PressSide(m_left, m_right, L"lMouse", l);
}

void Overlay::OnLeftButtonUp(std::uint64_t, std::int64_t l)
{
    ReleaseSide(m_left, m_right, L"lMouse", l);
}

void Overlay::OnRightButtonDown(std::uint64_t, std::int64_t l)
{
    PressSide(m_right, m_left, L"rMouse", l);
}

void Overlay::OnRightButtonUp(std::uint64_t, std::int64_t l)
{
    ReleaseSide(m_right, m_left, L"rMouse", l);
}

void Overlay::OnMiddleButtonDown(std::uint64_t, std::int64_t l)
{
    if (m_left.isDown || m_right.isDown)
        return;
    Press(m_middle, l);
    SetGesture(L"mMouse");
}

void Overlay::OnMiddleButtonUp(std::uint64_t, std::int64_t)
{
    if (!m_middle.isDown)
        return;
    Release(m_middle);
    SetGesture(L"mMouse");
}

void Overlay::OnLeftButtonDoubleClick(std::uint64_t, std::int64_t l)
{
    if (m_middle.isDown || m_right.isDown)
        return;
    // Stays set until the release, so the moves in between give "dlMouse" and not "lMouse".
    m_left.isDouble = true;
    Press(m_left, l);
    SetGesture(L"dlMouse");
}

void Overlay::OnRightButtonDoubleClick(std::uint64_t, std::int64_t l)
{
    m_right.isDouble = true;
    Press(m_right, l);
    SetGesture(L"drMouse");
}

void Overlay::OnMiddleButtonDoubleClick(std::uint64_t, std::int64_t l)
{
    Press(m_middle, l);
    SetGesture(L"dmMouse");
}

const wchar_t* Overlay::GetDragGesture() const
{
    // A double click wins over the pair: right double-clicked with left held gives "drMouse", not
    // "lrMouse".
    if (m_right.isDouble)
        return L"drMouse";
    if (m_left.isDouble)
        return L"dlMouse";
    if (m_left.isDown)
        return m_right.isDown ? L"lrMouse" : L"lMouse";
    if (m_right.isDown)
        return L"rMouse";
    return m_middle.isDown ? L"mMouse" : L"";
}

void Overlay::OnMouseMove(std::uint64_t w, std::int64_t l)
{
    GetWindow().Focus();
    m_keyFlags = static_cast<std::uint16_t>(w);
    m_cursor = GetScreenPoint(l);
    SetGesture(GetDragGesture());
}

void Overlay::OnMouseWheel(std::uint64_t w, std::int64_t l)
{
    m_keyFlags = static_cast<std::uint16_t>(w);
    m_wheelSteps = platform::GetWheelTurn(w) / platform::wheelNotch;
    // A wheel message carries its point on the screen already, unlike the other mouse messages.
    m_cursor = platform::UnpackPoint(l);
    SetGesture(L"wMouse");
}

void Overlay::OnKeyDown(std::uint64_t w, std::int64_t l)
{
    // The extended flag tells apart keys that share a code, such as the two Enter keys.
    SetKey({static_cast<std::uint32_t>(w), (l & platform::keyFlag::extended) != 0});
}

void Overlay::OnSpaceMouseMotion(const SpaceAxes& translation, const SpaceAxes& rotation)
{
    constexpr std::int32_t damping = 6;
    for (std::size_t axis = 0; axis < translation.size(); ++axis)
    {
        // Integer division drops small movement: 20 gives 3, and values from -5 to 5 give 0.
        m_spaceTranslation[axis] = translation[axis] / damping;
        m_spaceRotation[axis] = rotation[axis] / damping;
    }
    SetGesture(L"SbMove");
}

void Overlay::OnSpaceMouseZero()
{
    m_spaceTranslation = m_spaceRotation = {};
    SetGesture(L"SbZero");
}

void Overlay::OnSpaceMouseButtonDown(std::int32_t button)
{
    m_spaceButton = button;
    SetGesture(L"SbButtDwn");
}

void Overlay::OnSpaceMouseButtonUp(std::int32_t)
{
    m_spaceButton = -1;
    SetGesture(L"SbButtUp");
}

} // namespace mmedia
