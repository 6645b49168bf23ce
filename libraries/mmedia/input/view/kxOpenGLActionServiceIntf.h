#pragma once

#include "mmedia/scene/SceneRecords.h"
#include "platform/view/WindowMessages.h"

namespace mmedia
{

/// Everything that a command of the viewer can do to the view. What changes the view draws it.
/// Angles are in degrees, points and offsets in pixels of the window.
class kxOpenGLActionServiceIntf
{
public:
    virtual ~kxOpenGLActionServiceIntf() = default;

    // The centre that rotations turn about.
    virtual void SetRotationCenterToViewCenter() = 0;
    virtual void SetRotationCenterAtCursor() = 0;
    virtual void SetRotationCenterToSceneCenter() = 0;
    virtual void ShowRotationCenter() = 0;
    virtual void HideRotationCenter() = 0;
    virtual void SetFixedRotationCenter(bool isFixed) = 0;

    // Rotations about one axis of the model alone: with the horizon locked, and continuously, where each is one step.
    virtual void SetHorizonLock(bool isLocked) = 0;
    virtual bool IsHorizonLocked() const = 0;
    virtual void UpdateHorizonAxis() = 0;
    virtual void ResetHorizonAxis() = 0;
    virtual void SetContinuousRotation(bool isOn) = 0;
    virtual bool IsContinuousRotation() const = 0;
    virtual void UpdateContinuousRotationAxis() = 0;
    virtual void ResetContinuousRotationAxis() = 0;
    virtual void SetRotationStep(double angle) = 0;
    virtual void RotateStep() = 0;

    // Zooming. A factor below 1 enlarges. The point of MousePositionZoom is one on the screen.
    virtual void MouseZoom(double factor) = 0;
    virtual void ZoomIn() = 0;
    virtual void ZoomOut() = 0;
    virtual void MousePositionZoom(const Point2d& point, double factor) = 0;
    virtual void MouseCursorZoom(double factor) = 0;
    virtual void MousePositionZoomIn() = 0;
    virtual void MousePositionZoomOut() = 0;
    virtual void Fit() = 0;
    virtual void ZoomWindow(const platform::Point& corner1, const platform::Point& corner2) = 0;
    virtual void DrawMouseSelectedArea(const platform::Point& corner1, const platform::Point& corner2) = 0;
    virtual void HideMouseSelectedArea() = 0;

    // Panning. The steps say where the model goes; the mouse moves the camera, right and up.
    virtual void MoveUp() = 0;
    virtual void MoveDown() = 0;
    virtual void MoveLeft() = 0;
    virtual void MoveRight() = 0;
    virtual void MouseMove(const Point2d& delta) = 0;

    // Rotating, about the right, up and viewing axes of the screen.
    virtual void MouseRotate(double a, double b, double c) = 0;
    virtual void MouseRotateSphere(const Point3d& axis, double angle) = 0;
    virtual void VerticalRotateUp() = 0;
    virtual void VerticalRotateDown() = 0;
    virtual void HorizontalRotateLeft() = 0;
    virtual void HorizontalRotateRight() = 0;
    virtual void OrbitalRotateLeft() = 0;
    virtual void OrbitalRotateRight() = 0;
    virtual void RotateNinetyLeft() = 0;
    virtual void RotateNinetyRight() = 0;
    virtual void RotateNinetyUp() = 0;
    virtual void RotateNinetyDown() = 0;

    // Whole views. Going back doesn't draw.
    virtual void FrontView() = 0;
    virtual void BackView() = 0;
    virtual void TopView() = 0;
    virtual void BottomView() = 0;
    virtual void LeftView() = 0;
    virtual void RightView() = 0;
    virtual void IsometricView() = 0;
    virtual void StoreViewInHistory() = 0;
    virtual void GoToPreviousView() = 0;
    virtual void SaveViewer() = 0;
    virtual void LoadViewer() = 0;
    virtual void ScreenSave() = 0;

    // The 3D mouse. Only the last draws.
    virtual void SpaceBallTranslate(double x, double y, double z) = 0;
    virtual void SpaceBallRotate(double x, double y, double z) = 0;
    virtual void SpaceBallMove(double tx, double ty, double tz, double rx, double ry, double rz) = 0;

    /// Of an action that has failed, over the view. An empty text takes it away.
    virtual void ShowMessage(const kxstring& text) = 0;

    // Questions.
    virtual bool HitTest(int x, int y, Point3d& start, Point3d& end) = 0;
    virtual kxScenePickRay CreatePickRay(int x, int y) = 0;
    virtual void GetViewportSize(int* width, int* height) const = 0;
    virtual void GetViewportOrigin(int* x, int* y) const = 0;
    virtual int GetDpi() const = 0;
};

} // namespace mmedia
