/*
 * Zooms by scaling the volume of a parallel view and pans by moving eye and centre together. A
 * factor below 1 magnifies; it first passes LimitZoom, which checks it against the scale bar and
 * the distance of the eye. Zooming at a point or into a rectangle joins a zoom and a move, with
 * the pixel size measured before the volume changes. Window positions count y downwards and the
 * viewport counts it upwards, so ZoomAtPoint and ZoomWindow convert y first.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/arena/navigation/ViewAxes.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// Of the length that the scale bar shows.
constexpr double shortestBarForZooming = 9.999e-5;
constexpr double shortestBarForMoving = 0.00999;
/// Never in the way of seeing the whole scene.
double GetLongestBar(const kxScaleBar& scaleBar)
{
    return std::max(100000.0, 2.0 * scaleBar.GetLengthLimit());
}

/// A camera that is given by its field of view has no volume to scale.
void ScaleVolume(kxOpenGLCamera& camera, float factor)
{
    // The bounds scale about the line of sight: -4 to 4 with a factor of 0.5 becomes -2 to 2.
    if (camera.GetLeft() != camera.GetRight())
        camera.SetOrthographic(camera.GetLeft() * factor, camera.GetRight() * factor, camera.GetBottom() * factor,
                               camera.GetTop() * factor, camera.GetNear(), camera.GetFar());
}

/// Widens an interval on both sides, as far as the viewport reaches.
void Widen(float& low, float& high, float by, int start, int length, const kxstring& axis)
{
    // In a viewport from 0 to 800, widening 100 to 300 by 150 gives 0 to 450; what is cut off on
    // one side isn't added to the other. An interval outside the viewport ends with low above high
    // and throws.
    low = std::max(low - by, float(start));
    if (low > high)
        ThrowViewError(L"Minimum " + axis + L" is more than maximum " + axis + L"!");
    high = std::min(high + by, float(start + length));
    if (low > high)
        ThrowViewError(L"Maximum " + axis + L" is less than minimum " + axis + L"!");
}

float GetShiftInto(float low, float high, int start, int length)
{
    // In a viewport from 0 to 800, the interval 700 to 850 gives -50 and -30 to 100 gives 30. The
    // far end is looked at first, so an interval too long for the viewport can still stick out at
    // the start.
    return high >= float(start + length) ? float(start + length) - high : std::max(float(start) - low, 0.f);
}

} // namespace

bool kxOpenGLInteractiveArena::IsZoomAllowed(float factor) const
{
    const double bar = m_scaleBar.GetBarLength();
    // Beyond a limit the way back stays open: too long a bar still lets the view zoom in, too
    // short a one still lets it zoom out.
    return bar > GetLongestBar(m_scaleBar) ? factor < 1 : bar >= shortestBarForZooming || factor >= 1;
}

bool kxOpenGLInteractiveArena::IsMoveAllowed(const Point3d& from, const Point3d& to) const
{
    const double bar = m_scaleBar.GetBarLength();
    const float distance = (to - from).Length();
    return bar > GetLongestBar(m_scaleBar) ? distance < 1
                                           : bar >= shortestBarForMoving || distance >= 1 || !m_camera.IsOrthographic();
}

bool kxOpenGLInteractiveArena::IsZoomOutOfRange(float factor) const
{
    const double distance = ((m_camera.GetEye() - m_camera.GetCenter()) * factor).Length();
    // Written as a negation so that NaN counts as out of range.
    return !(distance >= 1e-10 && distance <= 1e15);
}

std::optional<float> kxOpenGLInteractiveArena::LimitZoom(float factor) const
{
    if (!(factor > 0) || !IsZoomAllowed(factor))
        return std::nullopt;
    // The scale bar may change the factor, so the range is checked afterwards, on the value that
    // will be applied.
    factor = m_scaleBar.LimitZoomFactor(factor);
    return IsZoomOutOfRange(factor) ? std::nullopt : std::optional(factor);
}

void kxOpenGLInteractiveArena::Zoom(float factor, bool redraw)
{
    const std::optional<float> limited = LimitZoom(factor);
    if (!limited)
        return;
    ScaleVolume(m_camera, *limited);
    if (redraw)
        Draw(true);
}

void kxOpenGLInteractiveArena::ZoomToWidth(float width, bool redraw)
{
    // Going from a width of 10 to 5 is a factor of 0.5. A camera without a volume has no width to
    // divide by.
    if (const float now = m_camera.GetRight() - m_camera.GetLeft(); now != 0)
        Zoom(width / now, redraw);
}

void kxOpenGLInteractiveArena::ZoomAtPoint(const Point2d& point, float factor)
{
    const ContextScope scope(*this);
    const std::optional<float> limited = LimitZoom(factor);
    if (!limited)
        return;
    ApplyCamera();
    // The move below is counted in pixels of the view before the zoom.
    const float pixelSize = GetPixelSize();
    if (m_camera.IsOrthographic())
        ScaleVolume(m_camera, *limited);
    const platform::Point corner = m_window->ToScreen({});
    const Point2d pixel(point.x - float(corner.x), float(m_windowHeight) - (point.y - float(corner.y)));
    // Keeps the point in its place on the screen. At 100 pixels from the middle and 0.02 per pixel
    // it is 2 away; a factor of 0.5 moves the view by 1, and the remaining 1 is again 100 pixels
    // at 0.01.
    MoveCamera((pixel - GetViewportCenter()) * (1 - *limited), true, true, pixelSize);
}

void kxOpenGLInteractiveArena::ZoomAtCursor(float factor)
{
    if (const auto cursor = GetCursorInWindow())
    {
        const platform::Point onScreen = m_window->ToScreen(*cursor);
        ZoomAtPoint({float(onScreen.x), float(onScreen.y)}, factor);
    }
}

void kxOpenGLInteractiveArena::ZoomWindow(const Point2d& corner1, const Point2d& corner2)
{
    const ContextScope scope(*this);
    m_isMouseSelectedAreaShown = false;
    if (m_viewport.width <= 0 || m_viewport.height <= 0)
        return;
    // The larger y becomes the lower edge: in a window 600 high, 100 and 250 turn into 500 and
    // 350.
    Point2d low(std::min(corner1.x, corner2.x), float(m_windowHeight) - std::max(corner1.y, corner2.y));
    Point2d high(std::max(corner1.x, corner2.x), float(m_windowHeight) - std::min(corner1.y, corner2.y));
    const Point2d view = GetViewAround(high - low);
    const Point2d padding = (view - (high - low)) * 0.5f;
    // GetViewAround lengthens at most one side. Widen may throw, which here still leaves the
    // camera untouched.
    if (padding.x > 0)
        Widen(low.x, high.x, padding.x, m_viewport.x, m_viewport.width, L"x");
    else
        Widen(low.y, high.y, padding.y, m_viewport.y, m_viewport.height, L"y");

    ApplyCamera();
    const float pixelSize = GetPixelSize();
    // A view 200 pixels wide in a viewport of 800 gives 0.25. A rectangle without area gives 0,
    // which is refused, and the view just moves there. MoveCamera does the drawing for both steps.
    Zoom(view.x / float(m_viewport.width), false);
    MoveCamera((low + high) * 0.5f - GetViewportCenter(), true, true, pixelSize);
}

Point2d kxOpenGLInteractiveArena::GetViewportCenter() const
{
    return {float(m_viewport.x) + float(m_viewport.width) / 2, float(m_viewport.y) + float(m_viewport.height) / 2};
}

Point2d kxOpenGLInteractiveArena::ClampRectToViewport(Point2d& corner1, Point2d& corner2, Point2d& p, Point2d& q) const
{
    // Takes corner1 as the lower corner in both directions. One shift for all four points keeps
    // the size of the rectangle and the places of p and q relative to it.
    const Point2d shift(GetShiftInto(corner1.x, corner2.x, m_viewport.x, m_viewport.width),
                        GetShiftInto(corner1.y, corner2.y, m_viewport.y, m_viewport.height));
    for (Point2d* point : {&corner1, &corner2, &p, &q})
        *point += shift;
    return q;
}

void kxOpenGLInteractiveArena::Pan(const Point2d& delta, bool redraw, bool isInPixels)
{
    const ContextScope scope(*this);
    ApplyCamera();
    MoveCamera(delta, redraw, isInPixels, GetPixelSize());
}

void kxOpenGLInteractiveArena::MoveCamera(const Point2d& delta, bool redraw, bool isScaled, float scale)
{
    // Stored even when the move is given up below.
    m_lastPanDelta = delta;
    const kxLookAt& now = m_camera.GetLookAt();
    const ViewAxes axes(now);
    const Point3d offset = (axes.right * delta.x + axes.up * delta.y) * (isScaled ? scale : 1);
    if (now.eye + offset == now.center + offset)
        return;
    m_camera.SetLookAt({now.eye + offset, now.center + offset, now.up});
    if (redraw)
        Draw(true);
}

void kxOpenGLInteractiveArena::TranslateView(float x, float y, float z)
{
    constexpr float stepsAcrossView = 2500;
    constexpr double barPerHalfWidth = 0.269;
    constexpr double smallestHalfWidth = 0.000251;
    if (Point3d(x, y, z).IsZero())
        return;
    // Both the resizing and the move go by this copy, since the volume may change in between.
    const kxOpenGLCamera before = m_camera;
    const Point2d step =
        Point2d(before.GetRight() - before.GetLeft(), before.GetTop() - before.GetBottom()) / stepsAcrossView;
    // Growing stops where the bar would pass its limit. For shrinking, both sides close in by a
    // 2500th of the width per unit, so z = -1250 would leave no width at all.
    const bool isAtLimit = z > 1e-6
                               ? (before.GetRight() + step.x * z) * barPerHalfWidth - m_scaleBar.GetLengthLimit() > 1e-6
                               : before.GetRight() <= smallestHalfWidth || 2 * z <= -stepsAcrossView;
    // With a width of 10, z = 100 adds 0.4 on both sides and gives 10.8.
    if (before.IsOrthographic() && !isAtLimit)
        m_camera.SetOrthographic(before.GetLeft() - z * step.x, before.GetRight() + z * step.x,
                                 before.GetBottom() - z * step.y, before.GetTop() + z * step.y, before.GetNear(),
                                 before.GetFar());

    const ViewAxes axes(before.GetLookAt());
    // The camera goes against the input, so that the scene seems to follow it.
    const Point3d offset = (axes.right * -x - axes.up * y) * step.Length();
    if (IsMoveAllowed(before.GetEye(), offset))
        m_camera.SetLookAt({before.GetEye() + offset, before.GetCenter() + offset, before.GetUp()});
}

void kxOpenGLInteractiveArena::MoveView(float tx, float ty, float tz, float rx, float ry, float rz)
{
    // Moving comes first because RotateView may turn about the camera's centre, which the move
    // shifts. Neither of the two draws.
    TranslateView(tx, ty, tz);
    RotateView(rx, ry, rz);
    Draw(true);
}

} // namespace mmedia
