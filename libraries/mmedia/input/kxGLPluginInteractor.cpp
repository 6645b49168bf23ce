/*
 * Turns input events into commands on the view. A button press goes first to the overlay base,
 * which updates the buttons, the cursor and the key combination. It is then written into the
 * shared input state and offered to the modes, and if none takes it, the command bound to the
 * combination runs and the handlers are told. Commands take no arguments and read that state, so
 * it has to be written before they run. Initialize creates the state, the mapping and the builder.
 */
#include "mmedia/input/kxGLPluginInteractor.h"

#include "misc/errors/kxException.h"
#include "mmedia/arena/WindowUtilities.h"
#include "mmedia/input/bindings/kxGLCommandBuilder.h"
#include "mmedia/input/bindings/kxGLKeyMappingActionStringSheet.h"
#include "mmedia/input/bindings/kxGLKeyMappingService.h"
#include "mmedia/input/gestures/Gestures.h"
#include "mmedia/input/view/kxGLScreenUserInputNotificationHandler.h"
#include "platform/Messages.h"

namespace mmedia
{

using ButtonEvent = kxGLInputState::ButtonEvent;

// Ends an exception inside the event, so that it doesn't reach the window procedure. The steps
// after the throw are skipped: when the command of a button event fails, the handlers aren't told
// of that event.
template <class Event>
void kxGLPluginInteractor::ShowErrorsOf(const Event& event)
{
    try
    {
        event();
    }
    catch (const misc::kxException& error)
    {
        ShowMessage(error.GetFullMessage());
    }
    catch (...)
    {
        ShowMessage(L"An internal error has occurred");
    }
}

void kxGLPluginInteractor::ShowMessage(const kxstring& text)
try
{
    platform::ShowMessage({{}, text.WideToMultiByte()});
    // Set before the service draws the text, so that the next bound action wipes it even when
    // drawing fails halfway. Without a service it stays false, which lets RunBoundAction use the
    // service unchecked.
    m_isMessageShown = static_cast<bool>(m_service);
    if (m_service)
        m_service->ShowMessage(text);
}
catch (...)
{
    // A view that can't be drawn can't say so either.
}

kxGLPluginInteractor::kxGLPluginInteractor(platform::Window& window) : Overlay(window) {}

kxGLPluginInteractor::~kxGLPluginInteractor() = default;

void kxGLPluginInteractor::Initialize(const ActionServicePointer& service, platform::Window& window)
{
    m_service = service;
    const kxAutoPointer sheet(new kxGLKeyMappingActionStringSheet);
    sheet->FillSheet();
    m_keyMapping = kxAutoPointer(new kxGLKeyMappingService(sheet));
    m_keyMapping->InitDefaultMapping();
    // Created before the builder and the rotation gesture, because both are handed this one
    // object.
    m_input = kxAutoPointer(new kxGLInputState(window));
    m_builder = kxAutoPointer(new kxGLCommandBuilder(sheet, m_service, m_input));
    m_builder->RegisterCommands();
    m_continuousRotation = kxAutoPointer(new kxContinuousRotationGesture(window, m_service, m_input));
}

void kxGLPluginInteractor::AddScreenInputHandler(const kxAutoPointer<Handler>& handler)
{
    m_handlers.push_back(handler);
}

// The modes

void kxGLPluginInteractor::StartRotatePosGesture()
{
    // Each start replaces the gesture of the last one. Until the first start the pointer is empty,
    // which is why the queries below test it before asking.
    m_rotatePos = kxAutoPointer(new kxRotatePosGesture(GetWindow(), m_service, m_input));
    m_rotatePos->SetArmed(true);
}

void kxGLPluginInteractor::StartCommandGesture(const kxstring& actionString)
{
    m_commandGesture = kxAutoPointer(new kxCommandGesture(GetWindow(), m_service, m_builder->GetCommand(actionString)));
    m_commandGesture->Arm();
}

void kxGLPluginInteractor::StartZoomWindowGesture()
{
    m_zoomWindow = kxAutoPointer(new kxZoomWindowGesture(GetWindow(), m_service, m_input));
    m_zoomWindow->Arm();
}

bool kxGLPluginInteractor::IsRotatePosArmed() const
{
    return m_rotatePos && m_rotatePos->IsArmed();
}

bool kxGLPluginInteractor::IsRotatePosCaptured() const
{
    return m_rotatePos && m_rotatePos->IsCaptured();
}

bool kxGLPluginInteractor::IsCommandGestureOn() const
{
    return m_commandGesture && m_commandGesture->IsOn();
}

bool kxGLPluginInteractor::IsZoomWindowArmed() const
{
    return m_zoomWindow && m_zoomWindow->IsArmed();
}

bool kxGLPluginInteractor::AreModesBusy() const
{
    return IsRotatePosArmed() || IsCommandGestureOn() || IsZoomWindowArmed();
}

// Expects RecordPress to have run, because the click is tested at the recorded position. A press
// that a mode uses up skips FinishPress, so no bound action runs and no handler hears of it.
bool kxGLPluginInteractor::OfferLeftPressToModes()
{
    if (IsZoomWindowArmed())
    {
        m_zoomWindow->BeginDrag();
        if (!m_zoomWindow->IsPending())
            return true;
    }
    if (IsCommandGestureOn())
    {
        // A click outside the view ends the mode and is still used up, so it doesn't run the bound
        // action as well.
        if (IsPointInClientArea(m_input->currentPosition, GetWindow()))
            m_commandGesture->GetCommand()->Execute();
        else
            m_commandGesture->Disarm();
        return true;
    }
    return IsRotatePosArmed() && m_rotatePos->OnPress();
}

// Ends one mode at a time, in the order tested, so two modes that are on take two presses of
// Escape.
bool kxGLPluginInteractor::OfferEscapeToModes()
{
    if (IsRotatePosArmed())
    {
        // The mode has swallowed the release of the button.
        m_input->buttonEvent = ButtonEvent::Release;
        m_input->zoomPosition = m_cursor;
        // The left button still counts as down after a swallowed release. Without this, the next
        // move would drag the view with no button held.
        m_left = m_middle = m_right = {};
        m_rotatePos->Deactivate();
        m_rotatePos->ReleaseIfIdle();
    }
    else if (IsCommandGestureOn())
        m_commandGesture->Disarm();
    else if (IsZoomWindowArmed())
        m_zoomWindow->Cancel();
    else
        return false;
    return true;
}

// The steps that events have in common

kxAutoPointer<misc::kxCommand> kxGLPluginInteractor::FindBoundCommand() const
{
    const kxstring action = m_keyMapping->GetAction(m_combination);
    return action == misc::unknownAction ? nullptr : m_builder->GetCommand(action);
}

// The message is wiped here and not in Drag or OnMouseWheel, which look their command up
// themselves, so it stays readable while the mouse moves.
void kxGLPluginInteractor::RunBoundAction()
{
    if (std::exchange(m_isMessageShown, false))
        m_service->ShowMessage({});
    // It would find the actions that are listed as unbound.
    if (m_combination == misc::kxKeyCombination())
        return;
    if (const auto command = FindBoundCommand())
        command->Execute();
}

void kxGLPluginInteractor::Notify(Notification notification, std::int64_t l)
{
    // Taken from the overlay's state, which has already changed: an accepted press includes its
    // own button and a release doesn't. With left and right held the mask is 1 | 8 = 9, and 1
    // after the right one is released.
    const std::uint32_t buttons = (m_left.isDown ? Handler::leftButton : 0) |
                                  (m_middle.isDown ? Handler::middleButton : 0) |
                                  (m_right.isDown ? Handler::rightButton : 0);
    // A copy, because a handler may add another.
    for (const auto& handler : std::vector(m_handlers))
        ((*handler).*notification)(platform::UnpackPoint(l), buttons);
}

void kxGLPluginInteractor::RecordButton(ButtonEvent event, std::int64_t l)
{
    m_input->buttonEvent = event;
    // The overlay has to run first, since it sets m_cursor. This point is on the screen, the next
    // one in the client area.
    m_input->zoomPosition = m_cursor;
    m_input->currentPosition = platform::UnpackPoint(l);
}

void kxGLPluginInteractor::RecordPress(std::int64_t l)
{
    // Otherwise the command of a press could still see the notches of an earlier turn.
    m_input->wheel = 0;
    RecordButton(ButtonEvent::Press, l);
}

void kxGLPluginInteractor::FinishPress(Notification notification, std::int64_t l)
{
    m_continuousRotation->StopOnPress();
    RunBoundAction();
    Notify(notification, l);
}

void kxGLPluginInteractor::FinishRelease(Notification notification, std::int64_t l)
{
    m_continuousRotation->StartOnRelease();
    RunBoundAction();
    Notify(notification, l);
}

void kxGLPluginInteractor::FinishDoubleClick(ButtonEvent event, Notification notification, std::int64_t l)
{
    RecordButton(event, l);
    RunBoundAction();
    Notify(notification, l);
}

/// Here and not only in the commands, because a modifier may have changed during the drag.
void kxGLPluginInteractor::EndRotation()
{
    m_service->HideRotationCenter();
    m_service->ResetHorizonAxis();
}

// Runs the command for the distance since the last step and then moves the anchor on, so the steps
// add up to the whole drag. A press at x = 100 with moves to 103 and 110 gives steps of 3 and 7.
void kxGLPluginInteractor::Drag()
{
    // With left and right held together, the right button's anchor is the one that advances;
    // ReleaseSide sets the left one anew when the drag goes back to it.
    Button& button = m_right.isDown ? m_right : m_middle.isDown ? m_middle : m_left;
    if (!button.isDown)
        return;
    // Once the rotate mode has captured the mouse, its own command runs, whatever the current
    // combination is bound to.
    const kxAutoPointer<misc::kxCommand> command =
        IsRotatePosCaptured() ? m_rotatePos->GetCommand() : FindBoundCommand();
    if (!command)
        return;

    // Resets the flag even when the command throws; otherwise the command of a later button event
    // would take itself for a drag step. After a throw the anchor stays, so the next step covers
    // the distance again.
    struct StepEnd
    {
        kxGLInputState& input;
        ~StepEnd() { input.dragStep = false; }
    } stepEnd{*m_input};
    m_input->dragStep = true;
    m_input->previousPosition = button.anchor;
    m_input->currentPosition = m_cursor;
    command->Execute();
    button.anchor = m_cursor;
}

// The mouse

void kxGLPluginInteractor::OnLeftButtonDown(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnLeftButtonDown(w, l);
            RecordPress(l);
            if (!OfferLeftPressToModes())
                FinishPress(&Handler::OnLeftButtonDown, l);
        });
}

void kxGLPluginInteractor::OnLeftButtonUp(std::uint64_t w, std::int64_t l)
{
    // The release is ignored altogether while the mode is armed. The left button thus still counts
    // as down, and Drag goes on turning the view between the two clicks.
    if (IsRotatePosArmed())
        return;
    ShowErrorsOf(
        [&]
        {
            if (m_rotatePos)
                m_rotatePos->ReleaseIfIdle();
            // Read before the overlay clears it, so that the release of an ignored press doesn't
            // end a rotation.
            const bool wasDown = m_left.isDown;
            Overlay::OnLeftButtonUp(w, l);
            if (wasDown)
                EndRotation();
            RecordButton(ButtonEvent::Release, l);
            if (IsZoomWindowArmed())
                m_zoomWindow->EndDrag();
            FinishRelease(&Handler::OnLeftButtonUp, l);
        });
}

void kxGLPluginInteractor::OnRightButtonDown(std::uint64_t w, std::int64_t l)
{
    // Returns before the overlay runs, so the press neither captures the mouse nor marks the
    // button as down, and later moves don't drag with it.
    if (AreModesBusy())
        return;
    ShowErrorsOf(
        [&]
        {
            Overlay::OnRightButtonDown(w, l);
            RecordPress(l);
            FinishPress(&Handler::OnRightButtonDown, l);
        });
}

void kxGLPluginInteractor::OnRightButtonUp(std::uint64_t w, std::int64_t l)
{
    if (AreModesBusy())
        return;
    ShowErrorsOf(
        [&]
        {
            const bool wasDown = m_right.isDown;
            Overlay::OnRightButtonUp(w, l);
            if (wasDown)
                EndRotation();
            RecordButton(ButtonEvent::Release, l);
            FinishRelease(&Handler::OnRightButtonUp, l);
        });
}

void kxGLPluginInteractor::OnMiddleButtonDown(std::uint64_t w, std::int64_t l)
{
    if (AreModesBusy())
        return;
    ShowErrorsOf(
        [&]
        {
            Overlay::OnMiddleButtonDown(w, l);
            RecordPress(l);
            FinishPress(&Handler::OnMiddleButtonDown, l);
        });
}

void kxGLPluginInteractor::OnMiddleButtonUp(std::uint64_t w, std::int64_t l)
{
    if (AreModesBusy())
        return;
    ShowErrorsOf(
        [&]
        {
            Overlay::OnMiddleButtonUp(w, l);
            RecordButton(ButtonEvent::Release, l);
            FinishRelease(&Handler::OnMiddleButtonUp, l);
        });
}

void kxGLPluginInteractor::OnLeftButtonDoubleClick(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnLeftButtonDoubleClick(w, l);
            FinishDoubleClick(ButtonEvent::Press, &Handler::OnLeftButtonDoubleClick, l);
        });
}

void kxGLPluginInteractor::OnRightButtonDoubleClick(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnRightButtonDoubleClick(w, l);
            FinishDoubleClick(ButtonEvent::Release, &Handler::OnRightButtonDoubleClick, l);
        });
}

void kxGLPluginInteractor::OnMiddleButtonDoubleClick(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnMiddleButtonDoubleClick(w, l);
            FinishDoubleClick(ButtonEvent::Release, &Handler::OnMiddleButtonDoubleClick, l);
        });
}

void kxGLPluginInteractor::OnMouseMove(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnMouseMove(w, l);
            Notify(&Handler::OnMouseMove, l);
            if (IsZoomWindowArmed())
            {
                m_input->currentPosition = m_cursor;
                m_zoomWindow->DragTo();
            }
            else if (IsCommandGestureOn())
                CaptureMouseWithCursor(GetWindow(), platform::cursor::cross);
            else
                Drag();
        });
}

void kxGLPluginInteractor::OnMouseWheel(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnMouseWheel(w, l);
            const auto command = FindBoundCommand();
            if (!command)
                return;
            m_input->wheel = m_wheelSteps;
            m_input->currentPosition = m_cursor;
            command->Execute();
        });
}

// The keyboard

void kxGLPluginInteractor::OnKeyDown(std::uint64_t w, std::int64_t l)
{
    ShowErrorsOf(
        [&]
        {
            Overlay::OnKeyDown(w, l);
            if (w != platform::key::escape || !OfferEscapeToModes())
                RunBoundAction();
        });
}

void kxGLPluginInteractor::OnKeyUp(std::uint64_t, std::int64_t)
{
    // The combination isn't changed and no command runs, so a key acts at its press.
    ShowErrorsOf([&] { m_service->HideRotationCenter(); });
}

void kxGLPluginInteractor::OnKillFocus()
{
    if (IsCommandGestureOn())
        m_commandGesture->Disarm();
}

// The 3D mouse

void kxGLPluginInteractor::RunSpaceMouseMotion(bool isCommandRun)
{
    const auto command = FindBoundCommand();
    if (!command)
        return;
    // Stored even when the command is held back, so that the state reads as at rest after a zero
    // event.
    m_input->spaceTranslation = m_spaceTranslation;
    m_input->spaceRotation = m_spaceRotation;
    if (isCommandRun)
        command->Execute();
}

void kxGLPluginInteractor::RunSpaceMouseButton()
{
    const auto command = FindBoundCommand();
    if (!command)
        return;
    m_input->spaceButton = static_cast<std::uint32_t>(m_spaceButton);
    command->Execute();
}

void kxGLPluginInteractor::OnSpaceMouseMotion(const SpaceAxes& translation, const SpaceAxes& rotation)
{
    Overlay::OnSpaceMouseMotion(translation, rotation);
    ShowErrorsOf([&] { RunSpaceMouseMotion(true); });
}

void kxGLPluginInteractor::OnSpaceMouseZero()
{
    Overlay::OnSpaceMouseZero();
    // Coming to rest would move the centre that the user has picked.
    ShowErrorsOf([&] { RunSpaceMouseMotion(!IsRotatePosCaptured()); });
}

void kxGLPluginInteractor::OnSpaceMouseButtonDown(std::int32_t button)
{
    Overlay::OnSpaceMouseButtonDown(button);
    ShowErrorsOf([&] { RunSpaceMouseButton(); });
}

void kxGLPluginInteractor::OnSpaceMouseButtonUp(std::int32_t button)
{
    Overlay::OnSpaceMouseButtonUp(button);
    ShowErrorsOf([&] { RunSpaceMouseButton(); });
}

// Touch

void kxGLPluginInteractor::OnTouchZoom(std::uint64_t, std::int64_t, const misc::TouchVector& screenPoint, float ratio)
{
    // A ratio of 1.0005 is taken for trembling fingers and dropped, while 1.01 or 0.99 zooms.
    constexpr double tremor = 0.001;
    if (m_service && std::abs(ratio - 1.0f) > tremor)
        m_service->MousePositionZoom({screenPoint[0], screenPoint[1]}, ratio);
}

void kxGLPluginInteractor::OnTouchPan(const misc::TouchVector& offset)
{
    // Touch calls the service directly, with no binding or input state, and does nothing before
    // Initialize.
    if (m_service)
        m_service->MouseMove({offset[0], offset[1]});
}

} // namespace mmedia
