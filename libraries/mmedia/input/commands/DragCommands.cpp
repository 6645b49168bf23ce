/*
 * Turns the mouse positions, wheel count and button event of the shared input state into calls on
 * the view's service. DragCommand::Execute sorts each run into press, step or release, and the
 * subclasses supply what happens there. One command object has to serve a whole drag, because it
 * remembers between runs whether the view was stored. Zooms and rotations return before they store
 * the view when a step gives no usable factor, area or axis.
 */
#include "mmedia/input/commands/DragCommands.h"

#include "misc/math/kxTVector3.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

using Vector = mathdef::kxTVector3<float>;

constexpr float zoomPerPixel = 0.005f;
constexpr float zoomPerNotch = 1.2f;

/// A negative amount zooms the other way. Zero is no factor.
float ToZoomFactor(float amount)
{
    // Amounts of 1.2 and -1.2 give 1.2 and about 0.83, so one wheel notch back undoes one forward.
    return amount < 0 ? -1.0f / amount : amount;
}

float GetDragZoomFactor(int pixelsDown)
{
    // Adding 1 makes a still mouse give the factor 1; 20 pixels down give 1.1 and 20 up give 0.9.
    return ToZoomFactor(static_cast<float>(pixelsDown) * zoomPerPixel + 1.0f);
}

/// From the centre of the window to the ball above a point of the screen; beyond its rim, to the point.
Vector LiftOntoTrackball(const platform::Point& point, const platform::Rect& window)
{
    const double halfWidth = window.GetWidth() * 0.5;
    const double halfHeight = window.GetHeight() * 0.5;
    const double radius = std::min(halfWidth, halfHeight);
    const double u = point.x - window.left - halfWidth;
    const double v = point.y - window.top - halfHeight;
    const double distance = std::sqrt(u * u + v * v);
    // The height falls as a cosine from the radius at the centre to 0 at the rim. In a window of
    // 800 by 600 the radius is 300, and a point 150 pixels right of the centre gives (150, 0,
    // 212).
    const double height = distance < radius ? radius * std::cos(distance / radius * std::numbers::pi / 2) : 0;
    // v grows downwards on the screen, so its sign is turned to make y point up.
    return {static_cast<float>(u), static_cast<float>(-v), static_cast<float>(height)};
}

} // namespace

void DragCommand::Execute()
{
    const kxGLInputState& input = *m_input;
    // Tested before the button event, which may still be Press during a step.
    if (input.dragStep)
        return OnStep(
            {input.currentPosition.x - input.previousPosition.x, input.currentPosition.y - input.previousPosition.y});
    if (input.buttonEvent == kxGLInputState::ButtonEvent::Release)
        return OnRelease();
    // Lets the new drag make its own history entry.
    m_isHistoryStored = false;
    OnPress();
}

void DragCommand::StoreViewOnce()
{
    if (!m_isHistoryStored)
        m_service->StoreViewInHistory();
    m_isHistoryStored = true;
}

void kxGLCommandMouseMove::OnStep(const platform::Point& move)
{
    if (move != platform::Point())
        StoreViewOnce();
    m_service->MouseMove({static_cast<float>(-move.x), static_cast<float>(move.y)});
    // The next step then measures from here and does not count this movement again.
    m_input->previousPosition = m_input->currentPosition;
}

void kxGLCommandMouseZoom::Execute()
{
    m_service->HideRotationCenter();
    DragCommand::Execute();
}

void kxGLCommandMouseZoom::OnStep(const platform::Point& move)
{
    const float factor = GetDragZoomFactor(move.y);
    if (factor == 0)
        return;
    // A purely sideways step has the factor 1: MouseZoom is still called, but no view is stored
    // for it.
    if (move.y != 0)
        StoreViewOnce();
    m_service->MouseZoom(factor);
}

void RotateCommand::OnStep(const platform::Point& move)
{
    constexpr double fullTurn = 360;
    const platform::Rect area = m_input->window->GetClientRect();
    // Both sizes are divisors below.
    if (area.GetWidth() <= 0 || area.GetHeight() <= 0)
        return;
    if (move != platform::Point())
        StoreViewOnce();
    m_service->ShowRotationCenter();
    // In an area of 800 by 600, 60 pixels down turn by 36 degrees and 80 to the right by -36.
    Rotate(double(move.y) / area.GetHeight() * fullTurn, double(-move.x) / area.GetWidth() * fullTurn);
}

void kxGLCommandLockHorizonRotate::OnPress()
{
    m_service->SetRotationCenterToSceneCenter();
    m_service->UpdateHorizonAxis();
}

void kxGLCommandLockHorizonRotate::Rotate(double a, double b)
{
    // A lock that is already on is the view's own setting, which the Unlocker below would switch
    // off.
    if (m_service->IsHorizonLocked())
        return RotateCommand::Rotate(a, b);
    // Stands before the lock is set, so that the lock is taken off again even if a call throws.
    struct Unlocker
    {
        kxOpenGLActionServiceIntf& service;
        ~Unlocker() { service.SetHorizonLock(false); }
    } unlocker{*m_service};
    m_service->SetHorizonLock(true);
    RotateCommand::Rotate(a, b);
}

void kxGLCommandLockHorizonRotate::OnRelease()
{
    RotateCommand::OnRelease();
    m_service->ResetHorizonAxis();
}

void kxGLCommandMouseRotateSphere::OnStep(const platform::Point&)
{
    const platform::Rect window = m_input->window->GetOuterRect();
    if (window.GetWidth() <= 0 || window.GetHeight() <= 0)
        return;
    const Vector from = LiftOntoTrackball(m_input->previousPosition, window);
    const Vector to = LiftOntoTrackball(m_input->currentPosition, window);
    const Vector axis = from.Cross(to);
    const float length = std::sqrt(axis.Dot(axis));
    // Parallel vectors, as from a mouse that did not move, give no axis to turn about.
    if (length == 0)
        return;
    // The lifted vectors differ in length, so the dot product is divided by both lengths. The
    // clamp keeps a quotient rounded to just above 1 from making acos return NaN.
    const float angle = std::acos(std::clamp(from.Dot(to) / std::sqrt(to.Dot(to) * from.Dot(from)), -1.0f, 1.0f));

    // Twice the ball's own angle: from rim to rim is a full turn.
    constexpr double degreesPerBallRadian = 360 / std::numbers::pi;
    StoreViewOnce();
    m_service->ShowRotationCenter();
    m_service->MouseRotateSphere({axis[0] / length, axis[1] / length, axis[2] / length}, angle * degreesPerBallRadian);
}

void kxGLCommandMousePositionZoom::Execute()
{
    const kxGLInputState& input = *m_input;
    // A step with the button down zooms by its vertical movement. Any other run goes by the wheel,
    // where a count of 0 gives the factor 0 and ends without a history entry.
    const bool isDrag = input.dragStep && input.buttonEvent == kxGLInputState::ButtonEvent::Press;
    const float factor =
        isDrag ? GetDragZoomFactor(input.currentPosition.y - input.previousPosition.y)
               : ToZoomFactor(static_cast<float>(m_isInverted ? -input.wheel : input.wheel) * zoomPerNotch);
    if (factor == 0)
        return;
    m_service->StoreViewInHistory();
    if (isDrag)
        m_service->MousePositionZoom({float(input.zoomPosition.x), float(input.zoomPosition.y)}, factor);
    else
        m_service->MouseCursorZoom(factor);
}

} // namespace mmedia
