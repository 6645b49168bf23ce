#pragma once

#include "mmedia/input/commands/DragCommands.h"
#include "mmedia/input/commands/ViewCommands.h"
#include "mmedia/input/commands/kxGLCommandContinuousRotate.h"

/// The modes of the interactor, which last beyond one press and release. While one waits for a
/// click, the cursor is a cross and the window has the mouse captured.
namespace mmedia
{

/// Keeps the view spinning from the release of its drag until the next press in the view.
class kxContinuousRotationGesture
{
public:
    kxContinuousRotationGesture(platform::Window& window, const ActionServicePointer& service,
                                const InputStatePointer& input);

    void Enable() { m_service->SetContinuousRotation(true); }
    void Disable() { m_service->SetContinuousRotation(false); }
    bool IsEnabled() const { return m_service->IsContinuousRotation(); }
    void StopOnPress();
    void StartOnRelease();

private:
    kxGLCommandContinuousRotate m_command;
    platform::Window& m_window;
    ActionServicePointer m_service;
    InputStatePointer m_input;
};

/// Once armed, a click picks a point of the scene, and the view turns about it until the next click.
class kxRotatePosGesture
{
public:
    kxRotatePosGesture(platform::Window& window, const ActionServicePointer& service, const InputStatePointer& input);

    void SetArmed(bool isArmed);
    bool IsArmed() const { return m_isArmed; }
    /// Mouse moves are steps of its command.
    bool IsCaptured() const { return m_isCaptured; }
    kxAutoPointer<kxGLCommandMouseRotatePos> GetCommand() const { return m_command; }

    /// True for the press that starts the turning.
    bool OnPress();
    void Activate();
    void Deactivate();
    /// Lets the mouse go, unless it is still armed.
    void ReleaseIfIdle();

private:
    bool m_isArmed = false;
    bool m_isCaptured = false;
    platform::Window& m_window;
    kxAutoPointer<kxGLCommandMouseRotatePos> m_command;
    ActionServicePointer m_service;
    InputStatePointer m_input;
};

/// While it is on, the interactor runs its command for every left click in the view.
class kxCommandGesture
{
public:
    kxCommandGesture(platform::Window& window, const ActionServicePointer& service,
                     const kxAutoPointer<misc::kxCommand>& command);

    void Arm();
    void Disarm();
    bool IsOn() const { return m_isOn; }
    kxAutoPointer<misc::kxCommand> GetCommand() const { return m_command; }

private:
    bool m_isOn = false;
    kxAutoPointer<misc::kxCommand> m_command;
    ActionServicePointer m_service;
    platform::Window& m_window;
};

/// Once armed, shows the rectangle of the next drag and zooms to it.
class kxZoomWindowGesture
{
public:
    kxZoomWindowGesture(platform::Window& window, const ActionServicePointer& service, const InputStatePointer& input);

    void Arm();
    bool IsArmed() const { return m_isArmed; }
    /// There was no release since it was armed.
    bool IsPending() const { return m_isPending; }

    /// A press outside the view cancels.
    void BeginDrag();
    void DragTo();
    /// After a drag of at most 20 pixels (at 96 dots per inch), the rectangle goes on following the mouse.
    void EndDrag();
    void Cancel();
    /// Turns a point of the screen into the nearest one of the viewport, in the client area.
    void ClampToViewport(platform::Point& point) const;

private:
    bool m_isArmed = false;
    bool m_isDragging = false;
    bool m_isPending = true;
    kxGLCommandZoomWindow m_zoomCommand;
    kxGLCommandDrawMouseSelectedArea m_areaCommand;
    platform::Window& m_window;
    ActionServicePointer m_service;
    InputStatePointer m_input;
    int m_minDragDistance;
};

} // namespace mmedia
