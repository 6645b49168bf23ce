/*
 * Implements the whole action interface on top of a single arena, so that commands can be written
 * against the interface without knowing the arena. An object is only a pointer: it can be made
 * cheaply, and two objects on the same arena act on the same view and the same rotation settings.
 * The order of calls matters just where the arena remembers something between them, as with the
 * rotation step or the view history.
 */
#pragma once

#include "mmedia/input/view/kxOpenGLActionServiceIntf.h"

namespace mmedia
{

// A declaration is enough here, as only a pointer is stored. The full header is included by the
// source file, which keeps it away from users of this one.
class kxOpenGLInteractiveArena;

/// Hands each action to an arena, with the sizes of the steps.
class kxOpenGLActionServiceDefault : public kxOpenGLActionServiceIntf
{
public:
    // Only stores the pointer and calls nothing on the arena, so the arena may still be under
    // construction at this point.
    explicit kxOpenGLActionServiceDefault(kxOpenGLInteractiveArena* arena) : m_arena(arena) {}

    void SetRotationCenterToViewCenter() override;
    void SetRotationCenterAtCursor() override;
    void SetRotationCenterToSceneCenter() override;
    void ShowRotationCenter() override;
    void HideRotationCenter() override;
    void SetFixedRotationCenter(bool isFixed) override;

    void SetHorizonLock(bool isLocked) override;
    bool IsHorizonLocked() const override;
    void UpdateHorizonAxis() override;
    void ResetHorizonAxis() override;
    void SetContinuousRotation(bool isOn) override;
    bool IsContinuousRotation() const override;
    void UpdateContinuousRotationAxis() override;
    void ResetContinuousRotationAxis() override;
    // Stays in effect for later calls of RotateStep, which takes no angle.
    void SetRotationStep(double angle) override;
    void RotateStep() override;

    void MouseZoom(double factor) override;
    void ZoomIn() override;
    void ZoomOut() override;
    void MousePositionZoom(const Point2d& point, double factor) override;
    void MouseCursorZoom(double factor) override;
    void MousePositionZoomIn() override;
    void MousePositionZoomOut() override;
    void Fit() override;
    void ZoomWindow(const platform::Point& corner1, const platform::Point& corner2) override;
    // Only shows the rectangle. ZoomWindow gets its corners anew and doesn't read them from here.
    void DrawMouseSelectedArea(const platform::Point& corner1, const platform::Point& corner2) override;
    void HideMouseSelectedArea() override;

    void MoveUp() override;
    void MoveDown() override;
    void MoveLeft() override;
    void MoveRight() override;
    void MouseMove(const Point2d& delta) override;

    void MouseRotate(double a, double b, double c) override;
    void MouseRotateSphere(const Point3d& axis, double angle) override;
    void VerticalRotateUp() override;
    void VerticalRotateDown() override;
    void HorizontalRotateLeft() override;
    void HorizontalRotateRight() override;
    void OrbitalRotateLeft() override;
    void OrbitalRotateRight() override;
    void RotateNinetyLeft() override;
    void RotateNinetyRight() override;
    void RotateNinetyUp() override;
    void RotateNinetyDown() override;

    void FrontView() override;
    void BackView() override;
    void TopView() override;
    void BottomView() override;
    void LeftView() override;
    void RightView() override;
    void IsometricView() override;
    void StoreViewInHistory() override;
    void GoToPreviousView() override;
    void SaveViewer() override;
    void LoadViewer() override;
    void ScreenSave() override;
    void ShowMessage(const kxstring& text) override;

    void SpaceBallTranslate(double x, double y, double z) override;
    void SpaceBallRotate(double x, double y, double z) override;
    void SpaceBallMove(double tx, double ty, double tz, double rx, double ry, double rz) override;

    bool HitTest(int x, int y, Point3d& start, Point3d& end) override;
    kxScenePickRay CreatePickRay(int x, int y) override;
    // Both pointers must be valid, as the results are written through them unchecked.
    void GetViewportSize(int* width, int* height) const override;
    void GetViewportOrigin(int* x, int* y) const override;
    int GetDpi() const override;

private:
    // Not owned and never deleted here. Every method dereferences it without a check, so it must
    // not be null and the arena must outlive the calls.
    kxOpenGLInteractiveArena* m_arena;
};

} // namespace mmedia
