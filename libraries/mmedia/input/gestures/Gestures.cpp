/*
 * Keeps the state of the mouse modes and runs their commands: spinning, turning about a picked
 * point, a command for clicks, and zooming to a rectangle. The owner arms a gesture and passes on
 * presses, moves and releases. Positions come from the shared input state, which must be up to
 * date before each of these calls. Flags carry a mode from one call to the next.
 */
#include "mmedia/input/gestures/Gestures.h"

#include "mmedia/arena/WindowUtilities.h"

#include <algorithm>

namespace mmedia
{

using platform::cursor::arrow;
using platform::cursor::cross;

kxContinuousRotationGesture::kxContinuousRotationGesture(platform::Window& window, const ActionServicePointer& service,
                                                         const InputStatePointer& input)
    : m_command(service, input), m_window(window), m_service(service), m_input(input)
{
}

void kxContinuousRotationGesture::StopOnPress()
{
    // A press outside the view leaves it spinning.
    if (!IsEnabled() || !IsPointInClientArea(m_input->currentPosition, m_window))
        return;
    Disable();
    m_command.Stop();
    // A later drag without sideways movement sets no step, and would otherwise spin at the old
    // speed.
    m_service->SetRotationStep(0);
    m_service->HideRotationCenter();
    m_service->ResetContinuousRotationAxis();
}

void kxContinuousRotationGesture::StartOnRelease()
{
    // Without the test of IsRunning, a second release would resume a timer that already runs.
    if (IsEnabled() && !m_command.IsRunning())
        m_command.Start();
}

kxRotatePosGesture::kxRotatePosGesture(platform::Window& window, const ActionServicePointer& service,
                                       const InputStatePointer& input)
    : m_window(window), m_command(new kxGLCommandMouseRotatePos(service, input)), m_service(service), m_input(input)
{
}

void kxRotatePosGesture::SetArmed(bool isArmed)
{
    CaptureMouseWithCursor(m_window, cross);
    m_isArmed = isArmed;
}

bool kxRotatePosGesture::OnPress()
{
    // The first press in the view starts the turning, as m_isCaptured is still false; the next
    // finds it true and ends it. A press outside ends the mode too.
    const bool starts = !m_isCaptured && m_isArmed && IsPointInClientArea(m_input->currentPosition, m_window);
    if (starts)
        Activate();
    else
        Deactivate();
    return starts;
}

void kxRotatePosGesture::Activate()
{
    m_isCaptured = true;
    CaptureMouseWithCursor(m_window, cross);
    m_service->SetFixedRotationCenter(true);
    // Meant to run as the press of the drag command, which sets the centre at the cursor. For
    // that, the input state must hold neither a step nor a release.
    m_command->Execute();
}

void kxRotatePosGesture::Deactivate()
{
    // m_isCaptured stays true, so that ReleaseIfIdle still knows it has to let the mouse go.
    m_isArmed = false;
    m_service->SetFixedRotationCenter(false);
    m_service->HideRotationCenter();
    CaptureMouseWithCursor(m_window, arrow);
}

void kxRotatePosGesture::ReleaseIfIdle()
{
    if (m_isArmed || !m_isCaptured)
        return;
    m_isCaptured = false;
    m_window.ReleaseCapture();
}

kxCommandGesture::kxCommandGesture(platform::Window& window, const ActionServicePointer& service,
                                   const kxAutoPointer<misc::kxCommand>& command)
    : m_command(command), m_service(service), m_window(window)
{
}

void kxCommandGesture::Arm()
{
    CaptureMouseWithCursor(m_window, cross);
    m_isOn = true;
}

void kxCommandGesture::Disarm()
{
    CaptureMouseWithCursor(m_window, arrow);
    m_isOn = false;
    m_service->HideRotationCenter();
}

// The service must exist here, as its resolution is read at once. Multiplying before dividing
// loses less to rounding: at 144 dots per inch the distance is 144 * 20 / 96 = 30 pixels.
kxZoomWindowGesture::kxZoomWindowGesture(platform::Window& window, const ActionServicePointer& service,
                                         const InputStatePointer& input)
    : m_zoomCommand(service, input), m_areaCommand(service, input), m_window(window), m_service(service),
      m_input(input), m_minDragDistance(service->GetDpi() * 20 / 96)
{
}

void kxZoomWindowGesture::Arm()
{
    CaptureMouseWithCursor(m_window, cross);
    m_isArmed = m_isPending = true;
    m_service->HideRotationCenter();
}

void kxZoomWindowGesture::BeginDrag()
{
    // After a drag that was too short the rectangle still follows the mouse, so the next press
    // must not move its first corner.
    if (m_isDragging)
        return;
    if (!IsPointInClientArea(m_input->currentPosition, m_window))
        return Cancel();
    m_areaCommand.SetFirstCorner(m_input->currentPosition);
    m_areaCommand.SetSecondCorner(m_input->currentPosition);
    m_isDragging = true;
    CaptureMouseWithCursor(m_window, cross);
    m_service->HideRotationCenter();
}

void kxZoomWindowGesture::DragTo()
{
    CaptureMouseWithCursor(m_window, cross);
    if (!m_isDragging)
        return;
    platform::Point corner = m_input->currentPosition;
    ClampToViewport(corner);
    m_areaCommand.SetSecondCorner(corner);
    m_areaCommand.Execute();
}

void kxZoomWindowGesture::ClampToViewport(platform::Point& point) const
{
    point = m_input->window->ToClient(point);
    int left = 0, aboveBottom = 0, width = 0, height = 0;
    m_service->GetViewportOrigin(&left, &aboveBottom);
    m_service->GetViewportSize(&width, &height);
    // The viewport's origin is counted upwards from the lower edge, client coordinates downwards
    // from the upper one. With a client height of 600, aboveBottom 100 and height 400, y is kept
    // between 100 and 500.
    const int bottom = m_window.GetClientRect().bottom - aboveBottom;
    point = {std::min(std::max(point.x, left), left + width), std::min(std::max(point.y, bottom - height), bottom)};
}

void kxZoomWindowGesture::EndDrag()
{
    m_isPending = false;
    const platform::Point first = m_areaCommand.GetFirstCorner();
    const platform::Point second = m_areaCommand.GetSecondCorner();
    m_zoomCommand.SetFirstCorner(first);
    m_zoomCommand.SetSecondCorner(second);
    const std::int64_t dx = second.x - first.x;
    const std::int64_t dy = second.y - first.y;
    // Comparing squares saves the root. With a distance of 20, a drag of 12 by 16 gives 400 and
    // goes on, while 15 by 16 gives 481 and zooms.
    if (dx * dx + dy * dy <= m_minDragDistance * m_minDragDistance)
        return;
    m_zoomCommand.Execute();
    Cancel();
}

void kxZoomWindowGesture::Cancel()
{
    // m_isPending stays as it is; only EndDrag clears it.
    m_isArmed = m_isDragging = false;
    CaptureMouseWithCursor(m_window, arrow);
    m_service->HideMouseSelectedArea();
    m_service->HideRotationCenter();
}

} // namespace mmedia
