/*
 * Aims the camera at the scene and sizes its view, at once or in an animation. The fitting methods
 * build a target camera from the bounds of what is shown and hand it to SetCamera or MoveToCamera,
 * which first animate m_camera and then assign the target, so that the view ends exactly on it.
 * AnimateMove keeps the centre, while AnimateToCamera also blends the centre and the size of the
 * volume. UpdateClippingRange stores a depth range in the camera; GetFittedProjection derives one
 * from what is in view and leaves the camera unchanged.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "mmedia/arena/navigation/ViewAxes.h"
#include "mmedia/arena/navigation/kx3dSceneFrustumCalc.h"
#include "mmedia/scene/support/Timers.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

constexpr float pi = std::numbers::pi_v<float>;
constexpr float negligible = 1e-6f;

/// Calls the step with the milliseconds gone by, as often as time allows and at least once.
template <class Step>
void Animate(std::uint32_t duration, Step step)
{
    const kxPerformanceTimer timer;
    // The last step begins before the duration is over, so the end position isn't reached here and
    // has to be set after the animation.
    for (double time = 0; time < duration; time = timer.GetElapsedSeconds() * 1000)
        step(static_cast<float>(time));
}

/// From 0 to 1, gently at both ends.
float Ease(float fraction)
{
    return (1 - std::cos(fraction * pi)) / 2;
}

template <class Value>
Value Blend(const Value& from, const Value& to, float fraction)
{
    return from + (to - from) * fraction;
}

/// A step of an animation that has no direction to look in keeps the one before.
void SetLookAtIfSound(kxOpenGLCamera& camera, const kxLookAt& lookAt)
{
    // An up vector that is zero or parallel to the line of sight defines no view; the cross
    // product vanishes in both cases.
    const Point3d back = lookAt.eye - lookAt.center;
    if (back.Length() > 2 * negligible && CrossProduct(back, lookAt.up).SquaredLength() > 1e-24)
        camera.SetLookAt(lookAt);
}

/// From which a ball fills the narrower side of a perspective view.
float GetFillingDistance(const kxOpenGLCamera& camera, float radius)
{
    // The scale entries are cotangents of half the opening angles, the larger one for the narrower
    // side. The ball needs radius / sin(half angle), which is radius * sqrt(1 + cotangent²): at 90
    // degrees a radius of 5 needs 7.07.
    const Matrix& projection = camera.GetProjectionMatrix();
    return radius * std::hypot(1.f, std::max(projection(0, 0), projection(1, 1)));
}

/// Of the eye in a parallel view: far enough that rounding in its coordinates doesn't turn the view.
float GetSteadyDistance(const Point3d& center, float least)
{
    // A centre 100000 from the origin puts the eye at least 1000 away from it, even for a scene of
    // size 5.
    return std::max(least, center.Length() * 0.01f);
}

} // namespace

void kxOpenGLInteractiveArena::SetCamera(const kxOpenGLCamera& camera, bool animate)
{
    if (animate)
        AnimateMove(camera.GetEye(), camera.GetUp(), m_animationDuration);
    // Has to stand between the two: AnimateMove starts from the former camera, and the clipping
    // range is written into the new one.
    m_camera = camera;
    if (!m_camera.HasFixedDepthRange())
        UpdateClippingRange();
    if (animate)
        Draw(true);
}

void kxOpenGLInteractiveArena::UpdateClippingRange()
{
    constexpr float diagonalsToFar = 100;
    constexpr float nearPerFar = 1e-4f;
    // A diagonal of 10 gives a far plane at 1000 and, for a view given by its angle, a near plane
    // at 0.1.
    const float far = diagonalsToFar * m_boundingBox.GetDiagonal();
    if (!(far > 0 && std::isfinite(far)))
        return;
    // Only a parallel view can see what lies behind the eye.
    if (m_camera.IsOrthographic())
    {
        m_camera.SetNear(-far);
        m_camera.SetFar(far);
    }
    else if (m_camera.IsFieldOfViewBased())
        m_camera.SetPerspective(m_camera.GetFieldOfView(), m_camera.GetAspect(), far * nearPerFar, far);
    else
        m_camera.SetFar(far);
}

Matrix kxOpenGLInteractiveArena::GetFittedProjection(const Matrix& view) const
{
    Matrix projection = m_camera.GetProjectionMatrix();
    if (!m_camera.IsOrthographic() || m_camera.HasFixedDepthRange())
        return projection;
    // Across the view from -1 to 1, and along it in lengths.
    projection(2, 2) = -1;
    // Makes z the distance in front of the eye, as the view looks along its negative z axis.
    projection(2, 3) = 0;
    // Labels and the rotation centre are in world coordinates already, so they go without the
    // scene's matrix.
    const Matrix seen = projection * view, seenWithScene = seen * GetCombinedMatrix();
    BoundingBox inView;
    const auto extend = [&](const BoundingBox& box)
    {
        // What lies beside the view must not stretch the depth range.
        if (box.min.x <= 1 && box.max.x >= -1 && box.min.y <= 1 && box.max.y >= -1)
            inView.Extend(box);
    };
    for (const auto& [object, list] : m_drawList)
        if (object->IsShown() && IsMeasurable(object->GetBoundingBox()))
            extend(TransformBox(object->GetBoundingBox(), seenWithScene * object->GetTransformation()));
    const auto extendByPoint = [&](const Point3d& point, const Matrix& matrix) {
        extend({Transformed(point, matrix), Transformed(point, matrix)});
    };
    for (const kxOverlayLabelItem& label : m_overlayLabels)
        extendByPoint(label.Position, seen);
    for (const auto& [name, group] : m_groups)
        if (group.Frame.AxesAtGroupFrame)
            extendByPoint(Point3d(GetTranslation(GetGroupPlacement(group))), seenWithScene);
    if (AreOriginMarkersShown())
        extendByPoint({}, seenWithScene);
    if (m_isRotationCenterCrossShown)
        extendByPoint(m_rotationCenter, seen);

    if (!inView.IsInitialized())
        return m_camera.GetProjectionMatrix();
    // Room for markers, whose size goes with that of the view.
    const float margin = 1 / projection(0, 0);
    // The margin is half the width of the view and keeps the thickness above zero for a flat
    // scene. Objects 10 to 30 before the eye and a half width of 5 give a nearest of 5 and a
    // thickness of 30.
    const float nearest = inView.min.z - margin, thickness = inView.max.z + margin - nearest;
    if (!std::isfinite(thickness))
        return m_camera.GetProjectionMatrix();
    // The front half of the depth buffer is for what stands before the objects.
    projection(2, 2) = -1 / thickness;
    // Depth is now (distance - nearest) / thickness: in that example 5 becomes 0, 20 becomes 0.5
    // and 35 becomes 1.
    projection(2, 3) = -nearest / thickness;
    return projection;
}

// The smallest view of the viewport's shape that holds the given size: a viewport of 800 by 400
// turns 100 by 100 into 200 by 100.
Point2d kxOpenGLInteractiveArena::GetViewAround(const Point2d& size) const
{
    const auto width = float(std::max(m_viewport.width, 1)), height = float(std::max(m_viewport.height, 1));
    return width * size.y > height * size.x ? Point2d(width * size.y / height, size.y)
                                            : Point2d(size.x, height * size.x / width);
}

// Normalizes the direction in the caller's variable. In a parallel view the distance also sets the
// size of the view.
void kxOpenGLInteractiveArena::SetView(const Point3d& point, Point3d& direction, float distance, bool redraw)
{
    direction.Normalize();
    const auto& [x, y, z] = direction;
    // At a right angle to the direction, since the terms of their dot product cancel out, and so
    // fit as an up vector. It vanishes where x, y and z are equal, and (z, 0, -x) steps in. The
    // direction (0, 0, -1) gets (1, 0, 0).
    const Point3d across(z * z - x * y, x * x - y * z, y * y - z * x);
    m_camera.SetLookAt(
        {point - direction * distance, point, (across.IsZero() ? Point3d(z, 0, -x) : across).GetNormalized()});
    if (m_camera.IsOrthographic())
        SetCenteredVolume(m_camera, GetViewAround({distance, distance}));
    if (redraw)
        Draw(true);
}

void kxOpenGLInteractiveArena::LookFromDirection(const Point3d& direction, const Point3d& up, bool animate)
{
    const Point3d center = m_camera.GetCenter();
    const Point3d offset = direction.GetNormalized() * (m_camera.GetEye() - center).Length();
    if (animate)
        AnimateMove(center + offset, up, m_animationDuration);
    m_camera.SetLookAt({center + offset, center, up});
    if (animate)
        Draw(true);
}

void kxOpenGLInteractiveArena::MoveToCamera(const kxOpenGLCamera& target, bool animate)
{
    if (animate)
        AnimateToCamera(target, m_animationDuration);
    m_camera = target;
    if (animate)
        Draw(true);
}

void kxOpenGLInteractiveArena::AdaptCameraToViewport()
{
    constexpr float imperceptible = 1e-4f;
    const auto width = float(m_viewport.width), height = float(m_viewport.height);
    // Pixels are square when both products agree: a volume 8 by 4 in 800 by 400 pixels gives 2 / 8
    // * 800 = 200 and 2 / 4 * 400 = 200.
    const Matrix& projection = m_camera.GetProjectionMatrix();
    // The projection may differ from what its bounds say, so a view that fits isn't touched.
    if (width > 0 && height > 0 &&
        std::abs(projection(0, 0) * width - projection(1, 1) * height) > imperceptible * projection(1, 1) * height)
        m_camera.AdaptToViewport(width, height);
}

void kxOpenGLInteractiveArena::GoToPreviousView()
{
    if (m_viewHistory.GetCount() == 0)
        return;
    m_viewHistory.GoToPreviousView();
    AdaptCameraToViewport();
}

// Keeps the direction of view and goes by the diagonal of the box, so the scene fits whichever way
// it is turned.
void kxOpenGLInteractiveArena::FitAll(bool animate)
{
    const BoundingBox box = ComputeShownBoundingBox();
    const float diagonal = box.GetDiagonal();
    if (!(diagonal > negligible && std::isfinite(diagonal)))
        return;
    kxOpenGLCamera target = m_camera;
    const Point3d center = (box.min + box.max) * 0.5f;
    // In perspective the ball around the box has to fit: a diagonal of 10 needs 19.3 at an angle
    // of 30 degrees. At 90 degrees 7.07 would do, and the diagonal is used.
    const float distance = target.IsOrthographic() ? GetSteadyDistance(center, diagonal)
                                                   : std::max(diagonal, GetFillingDistance(target, diagonal / 2));
    target.SetLookAt(
        {center + (target.GetEye() - target.GetCenter()).GetNormalized() * distance, center, target.GetUp()});
    if (!target.IsOrthographic())
        return SetCamera(target, animate);
    SetCenteredVolume(target, GetViewAround({diagonal, diagonal}));
    MoveToCamera(target, animate);
}

void kxOpenGLInteractiveArena::Fit(bool animate)
{
    constexpr float allowance = 1.01f;
    if (!m_camera.IsOrthographic())
        return FitAll(animate);
    const ViewAxes axes(m_camera.GetLookAt());
    const Matrix combined = GetCombinedMatrix();
    // The order of the directions decides what the reaches below mean: 0 and 2 add up to the
    // width, 1 and 3 to the height, 4 and 5 to the depth.
    kx3dSceneFrustumCalc frustum({-axes.right, axes.up, axes.right, -axes.up, -axes.back, axes.back}, combined);
    if (!frustum.Compute(m_drawList))
        return;
    const std::array<float, 6>& reach = frustum.MaxProjections;
    // The check below grows with the coordinates: with the centre 1000000 from the origin, a size
    // of 1 is still taken for rounding.
    const Point2d size(reach[0] + reach[2], reach[1] + reach[3]);
    // A line that is seen end-on has only the size of its rounding.
    if (!(std::max(size.x, size.y) > negligible * (reach[4] + reach[5] + frustum.BoxCenter.Length())))
        return;

    kxOpenGLCamera target = m_camera;
    const float distance = GetSteadyDistance(frustum.BoxCenter, (frustum.FaceCenter - frustum.BoxCenter).Length() + 1);
    target.SetLookAt({frustum.BoxCenter + axes.back * distance, frustum.BoxCenter, target.GetUp()});
    // Kept for the next fit, which works out from it how far the scene matrices have moved since.
    target.SetModelViewMatrix(combined);
    SetCenteredVolume(target, GetViewAround(size * allowance));

    // The animation starts from where the scene matrices have carried the view since the last fit.
    const Matrix carry = combined * m_camera.GetModelViewMatrix().GetInverse();
    // Has to come before MoveToCamera, which starts from m_camera and then overwrites it. With
    // unchanged scene matrices the carry is the identity.
    SetLookAtIfSound(
        m_camera, {Transformed(m_camera.GetEye(), carry), Transformed(m_camera.GetCenter(), carry), m_camera.GetUp()});
    MoveToCamera(target, animate);
}

// An eye that already stands at its goal skips the animation, even if the up vector differs.
void kxOpenGLInteractiveArena::AnimateMove(const Point3d& newEye, const Point3d& newUp, std::uint32_t duration)
{
    const kxLookAt from = m_camera.GetLookAt();
    const kxLookAt to{newEye, from.center, newUp};
    const Point3d way = to.eye - from.eye;
    if (duration == 0 || way.Length() <= negligible)
        return;

    // Then the up vector would pass through the line of sight, so it takes a detour.
    const Point3d turn = (to.up - from.up).GetNormalizedOrZero();
    // With the centre at the origin, going from eye (1, 0, 0) and up (0, 0, 1) to eye (0, 0, 1)
    // and up (1, 0, 0) makes both (0.5, 0, 0.5) halfway. Such opposite movements have a dot
    // product of -1.
    if (std::abs(DotProduct(way.GetNormalized(), turn) + 1) <= negligible)
    {
        // If a component of the turn is zero, its axis is taken, which is at a right angle to the
        // turn; in the example that is y.
        const Point3d detour = turn.x == 0 ? Point3d(1, 0, 0) : turn.y != 0 ? Point3d(0, 0, 1) : Point3d(0, 1, 0);
        AnimateMove(Blend(from.eye, to.eye, 0.5f), detour, duration / 2);
        // Reads the camera anew and so goes on from where the first half ended.
        return AnimateMove(to.eye, to.up, duration / 2);
    }

    const bool isAlongAxis =
        (std::abs(way.x) <= negligible) + (std::abs(way.y) <= negligible) + (std::abs(way.z) <= negligible) == 2;
    Animate(duration,
            [&](float time)
            {
                const float fraction = time / float(std::max(m_animationDuration, duration));
                Point3d eye = Blend(from.eye, to.eye, isAlongAxis ? fraction : Ease(time / float(duration)));
                // Swings another coordinate out and back: a start of 10 is -10 at fraction 0.5.
                if (const std::size_t swinging = way.x == 0 ? 0 : 1; isAlongAxis)
                    eye[swinging] = std::cos(2 * pi * fraction) * from.eye[swinging];
                SetLookAtIfSound(m_camera, {eye, from.center, Blend(from.up, to.up, fraction)});
                Draw(true);
            });
}

void kxOpenGLInteractiveArena::AnimateToCamera(const kxOpenGLCamera& target, std::uint32_t duration)
{
    constexpr float squaredStandstill = 0.001f;
    if (duration == 0)
        return;
    const kxLookAt from = m_camera.GetLookAt(), to = target.GetLookAt();
    if (std::max({(to.eye - from.eye).SquaredLength(), (to.center - from.center).SquaredLength(),
                  (to.up - from.up).SquaredLength()}) < squaredStandstill)
    {
        m_camera.SetLookAt(to);
        return Draw(true);
    }
    // Twice the right and top bounds are the full size just for volumes centred on the line of
    // sight.
    const Point2d fromSize(2 * m_camera.GetRight(), 2 * m_camera.GetTop()),
        toSize(2 * target.GetRight(), 2 * target.GetTop());
    Animate(duration,
            [&](float time)
            {
                const float fraction = Ease(time / float(duration));
                SetCenteredVolume(m_camera, Blend(fromSize, toSize, fraction));
                SetLookAtIfSound(m_camera, {Blend(from.eye, to.eye, fraction), Blend(from.center, to.center, fraction),
                                            Blend(from.up, to.up, fraction)});
                Draw(true);
            });
}

} // namespace mmedia
