/*
 * Turns the camera about a pivot and chooses that pivot. The turning methods say how the model
 * should seem to move, and TurnCamera moves eye, centre and up together to match. The pivot is
 * m_rotationCenter, set from the depth buffer or the scene's centre, though RotateView can use the
 * camera's own centre instead. With a locked horizon, turns go about an axis of the scene that up
 * has been snapped to.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/arena/navigation/ViewAxes.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

constexpr double radiansPerDegree = std::numbers::pi / 180;

/// Of the model as the viewer sees it; the camera goes the other way round.
struct Turn
{
    Point3d axis;
    double degrees;
};

/// One turn after the other. False, and no change, where eye and centre would fall together.
bool TurnCamera(kxOpenGLCamera& camera, const Point3d& pivot, std::initializer_list<Turn> turns)
{
    // Offsets keep the distance between eye and centre through the turns. With the pivot at the
    // centre the arm is zero, and the centre stays.
    Point3d back = camera.GetEye() - camera.GetCenter(), arm = camera.GetCenter() - pivot, up = camera.GetUp();
    // The axes remain those given at the start; an earlier turn doesn't carry the later ones
    // along.
    for (auto [axis, degrees] : turns)
        for (Point3d* vector : {&back, &arm, &up})
            *vector = RotateAboutAxis(*vector, axis, static_cast<float>(degrees * radiansPerDegree));
    const Point3d center = pivot + arm;
    // Beside large coordinates, rounding can swallow a short offset.
    if (center + back == center)
        return false;
    camera.SetLookAt({center + back, center, up});
    return true;
}

} // namespace

// Continuous rotation ignores the three angles, and a locked horizon ignores c, as a roll would
// tilt it.
void kxOpenGLInteractiveArena::Rotate(float a, float b, float c)
{
    constexpr float speedOnViewCube = 4;
    if (IsContinuousRotation())
    {
        // Comes first because m_lockedUpAxis may still be zero.
        KeepHorizonLocked();
        return RotateAroundWorldAxis(m_lockedUpAxis, GetRotationStep());
    }
    const float speed = m_viewCube.IsPressed() ? speedOnViewCube : 1;
    if (IsHorizonLocked())
    {
        if (m_alignmentAxis.IsZero())
            AlignUpToNearestAxis();
        RotateAroundWorldAxis(ViewAxes(m_camera.GetLookAt()).right, a * speed);
        return RotateAroundWorldAxis(m_alignmentAxis, b * speed);
    }
    const ViewAxes axes(m_camera.GetLookAt());
    if (TurnCamera(m_camera, m_rotationCenter,
                   {{axes.back, c * speed}, {axes.right, a * speed}, {m_camera.GetUp(), -b * speed}}))
        Draw(true);
}

void kxOpenGLInteractiveArena::RotateAroundWorldAxis(const Point3d& axis, double angle)
{
    if (angle != 0 && TurnCamera(m_camera, m_rotationCenter, {{axis, angle}}))
        Draw(true);
}

void kxOpenGLInteractiveArena::RotateAroundViewAxis(const Point3d& axis, double angle)
{
    if (angle == 0)
        return;
    const ViewAxes axes(m_camera.GetLookAt());
    // The axis is in the viewer's terms: (0, 0, 1) runs from the centre to the eye and makes the
    // view roll.
    RotateAroundWorldAxis(axes.right * axis.x + axes.up * axis.y + axes.back * axis.z, angle);
}

void kxOpenGLInteractiveArena::RotateView(float a, float b, float c)
{
    constexpr double stepsPerDegree = 5;
    if (Point3d(a, b, c).IsZero())
        return;
    const ViewAxes axes(m_camera.GetLookAt());
    // An input of 10 turns by 2 degrees. Drawing is left to the caller.
    TurnCamera(m_camera, m_isRotationCenterPointShown ? m_rotationCenter : m_camera.GetCenter(),
               {{axes.right, a / stepsPerDegree}, {axes.up, b / stepsPerDegree}, {axes.back, -c / stepsPerDegree}});
}

// The chosen axis is stored even when the view needs no turn.
void kxOpenGLInteractiveArena::SnapUpToNearestAxis(Point3d& axis)
{
    constexpr float levelEnough = 0.005f;
    const Point3d up = m_camera.GetUp().GetNormalized();
    const Matrix combined = GetCombinedMatrix();
    std::array<Point3d, 6> candidates;
    for (std::size_t i = 0; i < 3; ++i)
    {
        // The columns are the scene's axes as they stand in the world. Of these and their
        // opposites, the largest dot product marks the one closest to up.
        candidates[i] = Point3d(combined(0, i), combined(1, i), combined(2, i)).GetNormalized();
        candidates[i + 3] = -candidates[i];
    }
    axis = std::ranges::max(candidates, {}, [&](const Point3d& candidate) { return DotProduct(candidate, up); });

    // The horizon is level when right is at a right angle to the axis, even if up leans forward or
    // back. The tolerance is about 0.3 degrees.
    if (std::abs(DotProduct(ViewAxes(m_camera.GetLookAt()).right, axis)) <= levelEnough)
        return;
    const Point3d hinge = CrossProduct(up, axis);
    // If up is 10 degrees off, the sine 0.17 and the cosine 0.98 give 10, negated because a Turn
    // describes the model and not the camera.
    RotateAroundWorldAxis(hinge, -std::atan2(hinge.Length(), DotProduct(up, axis)) / radiansPerDegree);
}

void kxOpenGLInteractiveArena::KeepHorizonLocked()
{
    const Point3d right =
        CrossProduct(m_camera.GetUp(), m_camera.GetEye() - m_camera.GetCenter()).GetNormalizedOrZero();
    if (m_lockedUpAxis.IsZero() || !AreAlike(DotProduct(right, m_lockedUpAxis), 0.0001f))
        SnapUpToNearestAxis(m_lockedUpAxis);
}

void kxOpenGLInteractiveArena::SetRotationalCenterToSceneCenter()
{
    if (m_isRotationCenterCrossShown)
        return;
    const BoundingBox box = ComputeShownBoundingBox();
    // A scene without size or bounds leaves the former centre in place.
    if (const float diagonal = box.GetDiagonal(); diagonal > 1e-6 && std::isfinite(diagonal))
        m_rotationCenter = (box.min + box.max) * 0.5f;
}

void kxOpenGLInteractiveArena::PickRotationalCenterAt(int x, int y)
{
    constexpr int radius = 5;
    if (!m_boundingBox.IsInitialized())
        return;
    const ContextScope scope(*this);
    RenderForDepthPick();
    // A hit writes m_rotationCenter directly; a miss within the radius falls back to the scene's
    // centre.
    if (!FindDepthPointNear(x, y, m_rotationCenter, radius))
        SetRotationalCenterToSceneCenter();
    Draw(true);
}

void kxOpenGLInteractiveArena::PickRotationalCenter()
{
    m_isRotationCenterPointShown = false;
    if (const auto cursor = GetCursorInWindow())
        PickRotationalCenterAt(cursor->x, cursor->y);
}

void kxOpenGLInteractiveArena::ReleaseRotationalCenter()
{
    // RotateView goes back to the camera's centre, while Rotate still uses m_rotationCenter.
    m_isRotationCenterPointShown = false;
    Draw(true);
}

void kxOpenGLInteractiveArena::SetRotationCenterCrossShown(bool isShown)
{
    // The flag also keeps SetRotationalCenterToSceneCenter from moving the centre.
    m_isRotationCenterCrossShown = isShown;
    Draw(true);
}

} // namespace mmedia
