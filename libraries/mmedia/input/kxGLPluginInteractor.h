#pragma once

#include "misc/input/commands/kxGenericCommandObjectBuilder.h"
#include "misc/input/keys/kxKeyMappingService.h"
#include "mmedia/input/kxGLInputState.h"
#include "mmedia/input/kxWndUserInputHijackerGLOverlay.h"

#include <vector>

namespace mmedia
{

class kxCommandGesture;
class kxContinuousRotationGesture;
class kxGLScreenUserInputNotificationHandler;
class kxOpenGLActionServiceIntf;
class kxRotatePosGesture;
class kxZoomWindowGesture;

/// Lets the user steer a view. Attached to the view's window, it looks up the action that is bound
/// to each key or mouse gesture and runs its command. The command of a drag runs at the press, at
/// each move and at the release.
///
/// What goes wrong in an event is shown as a message, and the window lives on. For continuous
/// rotation the window's own procedure answers misc::kxEnhancedWinTimer::tickMessage with the
/// service's RotateStep. The interactor ends before the window and the service do.
class kxGLPluginInteractor : public kxWndUserInputHijackerGLOverlay
{
public:
    explicit kxGLPluginInteractor(platform::Window& window);
    ~kxGLPluginInteractor() override;

    /// Once, before the first event. A service that its arena owns comes in a pointer that has
    /// released its ownership.
    virtual void Initialize(const misc::kxAutoPointer<kxOpenGLActionServiceIntf>& service, platform::Window& window);
    /// The bindings in force, to load a mapping file into.
    misc::kxKeyMappingService& GetKeyMappingService() { return *m_keyMapping; }

    // Modes that take the mouse over until they are done, or until Escape.

    /// From the next click to the one after it, the view turns about the point clicked.
    void StartRotatePosGesture();
    /// Each click in the view runs the action.
    void StartCommandGesture(const misc::kxstring& actionString);
    /// The next drag zooms to its rectangle.
    void StartZoomWindowGesture();

    /// Handlers are told in the order of their addition.
    void AddScreenInputHandler(const misc::kxAutoPointer<kxGLScreenUserInputNotificationHandler>& handler);

protected:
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
    void OnKeyUp(std::uint64_t w, std::int64_t l) override;
    void OnKillFocus() override;
    void OnSpaceMouseMotion(const SpaceAxes& translation, const SpaceAxes& rotation) override;
    void OnSpaceMouseZero() override;
    void OnSpaceMouseButtonDown(std::int32_t button) override;
    void OnSpaceMouseButtonUp(std::int32_t button) override;
    void OnTouchZoom(std::uint64_t w, std::int64_t l, const misc::TouchVector& screenPoint, float ratio) override;
    void OnTouchPan(const misc::TouchVector& offset) override;

private:
    using Overlay = kxWndUserInputHijackerGLOverlay;
    using Handler = kxGLScreenUserInputNotificationHandler;
    using Notification = void (Handler::*)(const platform::Point&, std::uint32_t);

    template <class Event>
    void ShowErrorsOf(const Event& event);
    void ShowMessage(const misc::kxstring& text);

    bool IsRotatePosArmed() const;
    bool IsRotatePosCaptured() const;
    bool IsCommandGestureOn() const;
    bool IsZoomWindowArmed() const;
    bool AreModesBusy() const;
    /// Both tell whether a mode has used the event up.
    bool OfferLeftPressToModes();
    bool OfferEscapeToModes();

    void RecordButton(kxGLInputState::ButtonEvent event, std::int64_t l);
    void RecordPress(std::int64_t l);
    void FinishPress(Notification notification, std::int64_t l);
    void FinishRelease(Notification notification, std::int64_t l);
    void FinishDoubleClick(kxGLInputState::ButtonEvent event, Notification notification, std::int64_t l);
    void EndRotation();
    void Drag();
    void RunSpaceMouseMotion(bool isCommandRun);
    void RunSpaceMouseButton();

    /// Empty when nothing is bound to the current combination.
    misc::kxAutoPointer<misc::kxCommand> FindBoundCommand() const;
    void RunBoundAction();
    void Notify(Notification notification, std::int64_t l);

    misc::kxAutoPointer<misc::kxKeyMappingService> m_keyMapping;
    misc::kxAutoPointer<misc::kxGenericCommandObjectBuilder> m_builder;
    misc::kxAutoPointer<kxOpenGLActionServiceIntf> m_service;
    misc::kxAutoPointer<kxGLInputState> m_input;
    misc::kxAutoPointer<kxRotatePosGesture> m_rotatePos;
    misc::kxAutoPointer<kxCommandGesture> m_commandGesture;
    misc::kxAutoPointer<kxZoomWindowGesture> m_zoomWindow;
    misc::kxAutoPointer<kxContinuousRotationGesture> m_continuousRotation;
    std::vector<misc::kxAutoPointer<Handler>> m_handlers;
    /// Until the next action.
    bool m_isMessageShown = false;
};

} // namespace mmedia
