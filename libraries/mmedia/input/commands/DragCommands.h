#pragma once

#include "mmedia/input/commands/kxGLCommand.h"

/// The commands that turn a drag of the mouse, or its wheel, into a change of the view.
namespace mmedia
{

/// Is run for the press, for each step and for the release. The view is stored once a drag, before
/// the first step that changes it.
class DragCommand : public kxGLInputCommand
{
public:
    using kxGLInputCommand::kxGLInputCommand;
    void Execute() override;

protected:
    virtual void OnPress() {}
    /// By how many pixels the mouse has moved, y downwards.
    virtual void OnStep(const platform::Point& move) = 0;
    virtual void OnRelease() {}

    void StoreViewOnce();

private:
    bool m_isHistoryStored = false;
};

/// The model follows the mouse.
class kxGLCommandMouseMove : public DragCommand
{
public:
    using DragCommand::DragCommand;

private:
    void OnStep(const platform::Point& move) override;
};

/// About the centre of the view; dragging upwards enlarges.
class kxGLCommandMouseZoom : public DragCommand
{
public:
    using DragCommand::DragCommand;
    void Execute() override;

private:
    void OnStep(const platform::Point& move) override;
};

/// A drag across the whole window is a full turn about the screen's axes.
class RotateCommand : public DragCommand
{
public:
    using DragCommand::DragCommand;

protected:
    virtual void Rotate(double a, double b) { m_service->MouseRotate(a, b, 0); }
    void OnStep(const platform::Point& move) override;
    void OnRelease() override { m_service->HideRotationCenter(); }
};

class kxGLCommandMouseRotate : public RotateCommand
{
public:
    using RotateCommand::RotateCommand;

private:
    void OnPress() override { m_service->SetRotationCenterToViewCenter(); }
};

class kxGLCommandMouseRotatePos : public RotateCommand
{
public:
    using RotateCommand::RotateCommand;

private:
    void OnPress() override { m_service->SetRotationCenterAtCursor(); }
};

/// Keeps the horizon level, whatever the view's own setting is.
class kxGLCommandLockHorizonRotate : public RotateCommand
{
public:
    using RotateCommand::RotateCommand;

private:
    void OnPress() override;
    void Rotate(double a, double b) override;
    void OnRelease() override;
};

/// A virtual trackball that fills the window.
class kxGLCommandMouseRotateSphere : public DragCommand
{
public:
    using DragCommand::DragCommand;

private:
    void OnPress() override { m_service->SetRotationCenterToSceneCenter(); }
    void OnStep(const platform::Point& move) override;
    void OnRelease() override { m_service->HideRotationCenter(); }
};

/// The wheel zooms about the cursor, a drag about where it began.
class kxGLCommandMousePositionZoom : public kxGLInputCommand
{
public:
    using kxGLInputCommand::kxGLInputCommand;
    void Execute() override;

protected:
    bool m_isInverted = false;
};

/// With the wheel the other way round.
class kxGLCommandMousePositionZoomInvert : public kxGLCommandMousePositionZoom
{
public:
    kxGLCommandMousePositionZoomInvert(ActionServicePointer service, InputStatePointer input)
        : kxGLCommandMousePositionZoom(std::move(service), std::move(input))
    {
        m_isInverted = true;
    }
};

} // namespace mmedia
