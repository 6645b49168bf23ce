/*
 * Builds view commands from lists of service operations given as template arguments, so that a
 * command without values of its own needs only an alias. The alias templates add what comes before
 * the operation: nothing, a history entry, or an entry and a change to the rotation centre.
 * Commands that pass on values from the 3D mouse or a rectangle are classes with an Execute of
 * their own. A rectangle command must be given its corners before it is run.
 */
#pragma once

#include "mmedia/input/commands/kxGLCommand.h"

/// The commands that are a fixed sequence of view actions. For a new one, name its sequence here and
/// give it a row in bindings/Actions.cpp.
namespace mmedia
{

using ActionService = kxOpenGLActionServiceIntf;
using ViewOperation = void (ActionService::*)();

// Base decides the constructor: kxGLCommand takes the service alone, kxGLInputCommand the input
// state too. Equal lists make one and the same type, so kxGLCommandMousePositionZoomIn and
// kxGLCommandMousePositionZoomInM cannot be told apart by type.
template <class Base, ViewOperation... operations>
class SequenceCommand : public Base
{
public:
    using Base::Base;

    // The fold over the comma calls the operations from left to right, and an exception from one
    // skips the rest. An empty list, as in kxGLCommandSpaceBallButtonUp, does nothing. Base is a
    // template parameter, so m_service has to be reached through this.
    void Execute() override { (((*this->m_service).*operations)(), ...); }
};

// Adds no history entry of its own, as for GoToPreviousView.
template <ViewOperation operation>
using PlainCommand = SequenceCommand<kxGLCommand, operation>;
/// The user can come back to the view before it.
template <ViewOperation... operations>
using StoringCommand = SequenceCommand<kxGLCommand, &ActionService::StoreViewInHistory, operations...>;
// kxGLCommandZoomIn, for example, runs StoreViewInHistory, HideRotationCenter and ZoomIn, in this
// order.
template <ViewOperation zoom>
using ZoomCommand = StoringCommand<&ActionService::HideRotationCenter, zoom>;
// The centre has to be set before the turn, which would otherwise go about whichever centre was
// set last.
template <ViewOperation turn>
using TurnCommand =
    StoringCommand<&ActionService::SetRotationCenterToSceneCenter, &ActionService::ShowRotationCenter, turn>;

using kxGLCommandZoomIn = ZoomCommand<&ActionService::ZoomIn>;
using kxGLCommandZoomOut = ZoomCommand<&ActionService::ZoomOut>;
using kxGLCommandMousePositionZoomIn = ZoomCommand<&ActionService::MousePositionZoomIn>;
using kxGLCommandMousePositionZoomOut = ZoomCommand<&ActionService::MousePositionZoomOut>;
using kxGLCommandMousePositionZoomInM = kxGLCommandMousePositionZoomIn;
using kxGLCommandMousePositionZoomOutM = kxGLCommandMousePositionZoomOut;
using kxGLCommandFit = StoringCommand<&ActionService::Fit>;

using kxGLCommandMoveUp = StoringCommand<&ActionService::MoveUp>;
using kxGLCommandMoveDown = StoringCommand<&ActionService::MoveDown>;
using kxGLCommandMoveLeft = StoringCommand<&ActionService::MoveLeft>;
using kxGLCommandMoveRight = StoringCommand<&ActionService::MoveRight>;

using kxGLCommandVerticalRotateUp = TurnCommand<&ActionService::VerticalRotateUp>;
using kxGLCommandVerticalRotateDown = TurnCommand<&ActionService::VerticalRotateDown>;
using kxGLCommandHorizontalRotateLeft = TurnCommand<&ActionService::HorizontalRotateLeft>;
using kxGLCommandHorizontalRotateRight = TurnCommand<&ActionService::HorizontalRotateRight>;
using kxGLCommandOrbitalRotateLeft = TurnCommand<&ActionService::OrbitalRotateLeft>;
using kxGLCommandOrbitalRotateRight = TurnCommand<&ActionService::OrbitalRotateRight>;
using kxGLCommandRotateNinetyLeft = StoringCommand<&ActionService::RotateNinetyLeft>;
using kxGLCommandRotateNinetyRight = StoringCommand<&ActionService::RotateNinetyRight>;
using kxGLCommandRotateNinetyUp = StoringCommand<&ActionService::RotateNinetyUp>;
using kxGLCommandRotateNinetyDown = StoringCommand<&ActionService::RotateNinetyDown>;

using kxGLCommandFrontView = StoringCommand<&ActionService::FrontView>;
using kxGLCommandBackView = StoringCommand<&ActionService::BackView>;
using kxGLCommandTopView = StoringCommand<&ActionService::TopView>;
using kxGLCommandBottomView = StoringCommand<&ActionService::BottomView>;
using kxGLCommandLeftView = StoringCommand<&ActionService::LeftView>;
using kxGLCommandRightView = StoringCommand<&ActionService::RightView>;
using kxGLCommandIsometricView = StoringCommand<&ActionService::IsometricView>;

using kxGLCommandPreviousView = PlainCommand<&ActionService::GoToPreviousView>;
using kxGLCommandScreenSave = PlainCommand<&ActionService::ScreenSave>;
using kxGLCommandSaveViewer = PlainCommand<&ActionService::SaveViewer>;
using kxGLCommandLoadViewer = PlainCommand<&ActionService::LoadViewer>;

using kxGLCommandSpaceBallZero = SequenceCommand<kxGLInputCommand, &ActionService::StoreViewInHistory,
                                                 &ActionService::SetRotationCenterToViewCenter>;
using kxGLCommandSpaceBallButtonUp = SequenceCommand<kxGLInputCommand>;

// Passes the translation and rotation of the input state on to the view, with a history entry for
// each run.
class kxGLCommandSpaceBallMove : public kxGLInputCommand
{
public:
    using kxGLInputCommand::kxGLInputCommand;
    void Execute() override;
};

/// The buttons of the 3D mouse give the standard views, quarter turns and the fit.
class kxGLCommandSpaceBallButtonDown : public kxGLInputCommand
{
public:
    using kxGLInputCommand::kxGLInputCommand;
    void Execute() override;
};

/// A command about a rectangle of the window.
class RectangleCommand : public kxGLInputCommand
{
public:
    using kxGLInputCommand::kxGLInputCommand;

    // The reference follows the next SetFirstCorner; copy the point to keep the old value.
    const platform::Point& GetFirstCorner() const { return m_firstCorner; }
    void SetFirstCorner(const platform::Point& corner) { m_firstCorner = corner; }
    const platform::Point& GetSecondCorner() const { return m_secondCorner; }
    void SetSecondCorner(const platform::Point& corner) { m_secondCorner = corner; }

private:
    // The corners are kept as given, not sorted: after a drag up and to the left, the second is
    // smaller than the first in both coordinates.
    platform::Point m_firstCorner;
    platform::Point m_secondCorner;
};

// Stores the view before it zooms to the rectangle.
class kxGLCommandZoomWindow : public RectangleCommand
{
public:
    using RectangleCommand::RectangleCommand;
    void Execute() override;
};

// Stores no view, since kxZoomWindowGesture runs it again for each step of a drag.
class kxGLCommandDrawMouseSelectedArea : public RectangleCommand
{
public:
    using RectangleCommand::RectangleCommand;
    void Execute() override;
};

} // namespace mmedia
