/*
 * Turns the viewer's commands into calls on one arena, which holds the camera and carries them
 * out. What this code adds is the size of each step, the signs that give a command its direction,
 * the choice of standard view and the narrowing of double and integer arguments to float. It keeps
 * no state besides the pointer to the arena, so the result of a call depends on what the arena
 * holds by then, such as the rotation step. A picture that can't be saved is the one outcome
 * turned into an error here.
 */
#include "mmedia/input/view/kxOpenGLActionServiceDefault.h"

#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/input/view/StandardViews.h"

namespace mmedia
{

namespace
{

using Service = kxOpenGLActionServiceDefault;

// The two zoom factors are reciprocal, 0.8 * 1.25 = 1, so a step in and a step out cancel unless a
// zoom limit cuts one of them short. Change them together.
constexpr float zoomIn = 0.8f;
constexpr float zoomOut = 1.25f;
// In pixels, without a sign: each Move method chooses the direction.
constexpr float panStep = 4;
// In degrees. The ninety-degree turns don't use it.
constexpr float turnStep = 2;

Point2d ToFloat(const platform::Point& point)
{
    return {float(point.x), float(point.y)};
}

} // namespace

// clang-format off
void Service::SetRotationCenterToViewCenter() { m_arena->SetRotationalCenterToViewCenter(); }
void Service::SetRotationCenterAtCursor() { m_arena->PickRotationalCenter(); }
void Service::SetRotationCenterToSceneCenter() { m_arena->SetRotationalCenterToSceneCenter(); }
void Service::ShowRotationCenter() { m_arena->ShowRotationCenterPoint(); }
void Service::HideRotationCenter() { m_arena->ReleaseRotationalCenter(); }
// The flag goes on as the visibility of the cross at the centre.
void Service::SetFixedRotationCenter(bool isFixed) { m_arena->SetRotationCenterCrossShown(isFixed); }
void Service::SetHorizonLock(bool isLocked) { m_arena->SetHorizonLocked(isLocked); }
bool Service::IsHorizonLocked() const { return m_arena->IsHorizonLocked(); }
void Service::UpdateHorizonAxis() { m_arena->AlignUpToNearestAxis(); }
void Service::ResetHorizonAxis() { m_arena->ClearAlignmentAxis(); }
void Service::SetContinuousRotation(bool isOn) { m_arena->SetContinuousRotation(isOn); }
bool Service::IsContinuousRotation() const { return m_arena->IsContinuousRotation(); }
void Service::UpdateContinuousRotationAxis() { m_arena->KeepHorizonLocked(); }
void Service::ResetContinuousRotationAxis() { m_arena->ClearHorizonAxis(); }
void Service::SetRotationStep(double angle) { m_arena->SetRotationStep(angle); }
// The three angles are zero because the size of this turn isn't given here: it is the step that
// SetRotationStep has left in the arena, so that call has to come first.
void Service::RotateStep() { m_arena->Rotate(0, 0, 0); }
void Service::MouseZoom(double factor) { m_arena->Zoom(float(factor), true); }
void Service::ZoomIn() { m_arena->Zoom(zoomIn, true); }
void Service::ZoomOut() { m_arena->Zoom(zoomOut, true); }
// The caller gives the screen point here, while MouseCursorZoom leaves it to the arena to find the
// cursor.
void Service::MousePositionZoom(const Point2d& point, double factor)
{
    m_arena->ZoomAtPoint(point, float(factor));
}
void Service::MouseCursorZoom(double factor) { m_arena->ZoomAtCursor(float(factor)); }
// Takes no point in spite of its name: it is MouseCursorZoom with the fixed factor 0.8.
void Service::MousePositionZoomIn() { m_arena->ZoomAtCursor(zoomIn); }
void Service::MousePositionZoomOut() { m_arena->ZoomAtCursor(zoomOut); }
void Service::Fit() { m_arena->Fit(true); }
void Service::ZoomWindow(const platform::Point& corner1, const platform::Point& corner2)
{
    m_arena->ZoomWindow(ToFloat(corner1), ToFloat(corner2));
}
void Service::DrawMouseSelectedArea(const platform::Point& corner1, const platform::Point& corner2)
{
    m_arena->SetMouseSelectedArea(ToFloat(corner1), ToFloat(corner2));
}
void Service::HideMouseSelectedArea() { m_arena->HideMouseSelectedArea(); }
// Pan moves the camera and the command names the way the model goes, so the signs are reversed:
// the offset {0, -4} lowers the camera by 4 pixels and the model rises.
void Service::MoveUp() { m_arena->Pan({0, -panStep}, true, true); }
void Service::MoveDown() { m_arena->Pan({0, panStep}, true, true); }
// Reversed in the same way: the camera goes 4 pixels right, so the model goes left.
void Service::MoveLeft() { m_arena->Pan({panStep, 0}, true, true); }
void Service::MoveRight() { m_arena->Pan({-panStep, 0}, true, true); }
// The offset of the mouse is already one of the camera, so its signs stay as they are.
void Service::MouseMove(const Point2d& delta) { m_arena->Pan(delta, true, true); }
void Service::MouseRotate(double a, double b, double c) { m_arena->Rotate(float(a), float(b), float(c)); }
void Service::MouseRotateSphere(const Point3d& axis, double angle) { m_arena->RotateAroundViewAxis(axis, angle); }
void Service::VerticalRotateUp() { m_arena->Rotate(-turnStep, 0, 0); }
void Service::VerticalRotateDown() { m_arena->Rotate(turnStep, 0, 0); }
// Turns about the up axis with the same sign as RotateNinetyLeft, so 45 of these steps of 2
// degrees make one of those.
void Service::HorizontalRotateLeft() { m_arena->Rotate(0, turnStep, 0); }
void Service::HorizontalRotateRight() { m_arena->Rotate(0, -turnStep, 0); }
// The third angle is about the viewing axis, so the picture turns within its own plane.
void Service::OrbitalRotateLeft() { m_arena->Rotate(0, 0, turnStep); }
void Service::OrbitalRotateRight() { m_arena->Rotate(0, 0, -turnStep); }
void Service::RotateNinetyLeft() { m_arena->Rotate(0, 90, 0); }
void Service::RotateNinetyRight() { m_arena->Rotate(0, -90, 0); }
void Service::RotateNinetyUp() { m_arena->Rotate(90, 0, 0); }
void Service::RotateNinetyDown() { m_arena->Rotate(-90, 0, 0); }
// The standard views come from the same standardView constants as the faces of kxViewCube, so a
// command and a click on the matching face agree on the direction. A change to a constant reaches
// both.
void Service::FrontView()
{
    m_arena->LookFromDirection(standardView::front.direction, standardView::front.up, true);
}
void Service::BackView() { m_arena->LookFromDirection(standardView::back.direction, standardView::back.up, true); }
void Service::TopView() { m_arena->LookFromDirection(standardView::top.direction, standardView::top.up, true); }
void Service::BottomView()
{
    m_arena->LookFromDirection(standardView::bottom.direction, standardView::bottom.up, true);
}
void Service::LeftView() { m_arena->LookFromDirection(standardView::left.direction, standardView::left.up, true); }
void Service::RightView()
{
    m_arena->LookFromDirection(standardView::right.direction, standardView::right.up, true);
}
void Service::IsometricView()
{
    m_arena->LookFromDirection(standardView::isometric.direction, standardView::isometric.up, true);
}
void Service::StoreViewInHistory() { m_arena->GetViewHistory().StoreView(); }
void Service::GoToPreviousView() { m_arena->GoToPreviousView(); }
void Service::SaveViewer() { m_arena->SaveViewer(); }
void Service::LoadViewer() { m_arena->LoadViewer(); }
// The arena reports a failure only by returning false, so a caller learns of it through the error
// raised here.
void Service::ScreenSave()
{
    if (!m_arena->ScreenSave())
        ThrowViewError(L"The picture couldn't be written into the program's folder.");
}
void Service::ShowMessage(const kxstring& text) { m_arena->ShowMessage(text); }
void Service::SpaceBallTranslate(double x, double y, double z)
{
    m_arena->TranslateView(float(x), float(y), float(z));
}
void Service::SpaceBallRotate(double x, double y, double z) { m_arena->RotateView(float(x), float(y), float(z)); }
// Hands over offsets and angles in one call, offsets first. It is the one of the three that draws,
// so a caller of the other two must see to the drawing.
void Service::SpaceBallMove(double tx, double ty, double tz, double rx, double ry, double rz)
{
    m_arena->MoveView(float(tx), float(ty), float(tz), float(rx), float(ry), float(rz));
}
bool Service::HitTest(int x, int y, Point3d& start, Point3d& end) { return m_arena->HitTest(x, y, start, end); }
kxScenePickRay Service::CreatePickRay(int x, int y) { return m_arena->GetPickRay(x, y); }
// The arena takes references, so both pointers are dereferenced without a check and must not be
// null. The same holds for GetViewportOrigin.
void Service::GetViewportSize(int* width, int* height) const { m_arena->GetViewportSize(*width, *height); }
void Service::GetViewportOrigin(int* x, int* y) const { m_arena->GetViewportOrigin(*x, *y); }
int Service::GetDpi() const { return m_arena->GetDpi(); }
// clang-format on

} // namespace mmedia
