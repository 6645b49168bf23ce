/*
 * Builds the projection matrix of a camera and keeps the parameters it came from, so that the
 * matrix can be built again for another viewport. Each of the three projection setters writes the
 * matrix and the two flags that tell the kinds apart. AdaptToViewport reads these flags and goes
 * back through the matching setter with changed bounds or aspect. The look-at is independent of
 * all this and enters no matrix here.
 */
#include "mmedia/scene/view/kxOpenGLCamera.h"

#include <algorithm>

namespace mmedia
{

kxOpenGLCamera::kxOpenGLCamera(const kxLookAt& lookAt, float fieldOfView, float aspect, float near, float far)
    : m_lookAt(lookAt)
{
    SetPerspective(fieldOfView, aspect, near, far);
}

kxOpenGLCamera::kxOpenGLCamera(const kxLookAt& lookAt, float left, float right, float bottom, float top, float near,
                               float far)
    : m_lookAt(lookAt)
{
    SetOrthographic(left, right, bottom, top, near, far);
}

// Keeps the bounds for AdaptToViewport and the getters. It leaves m_isOrthographic to the caller,
// because orthographic volumes and frustums share it.
void kxOpenGLCamera::SetVolume(float left, float right, float bottom, float top, float near, float far)
{
    m_left = left;
    m_right = right;
    m_bottom = bottom;
    m_top = top;
    m_near = near;
    m_far = far;
    m_isFieldOfViewBased = false;
}

void kxOpenGLCamera::SetOrthographic(float left, float right, float bottom, float top, float near, float far)
{
    // The differences are divisors, so no two opposite bounds may be equal. Left 0 and right 4
    // give the scale 0.5 and the shift -1, which takes 0 to -1 and 4 to 1.
    const float width = right - left, height = top - bottom, depth = far - near;
    // clang-format off
    m_projection.values = {2 / width, 0,          0,          -(right + left) / width,
                           0,         2 / height, 0,          -(top + bottom) / height,
                           0,         0,          -2 / depth, -(far + near) / depth,
                           0,         0,          0,          1};
    // clang-format on
    SetVolume(left, right, bottom, top, near, far);
    m_isOrthographic = true;
}

void kxOpenGLCamera::SetFrustum(float left, float right, float bottom, float top, float near, float far)
{
    const float width = right - left, height = top - bottom, depth = far - near;
    // clang-format off
    m_projection.values = {2 * near / width, 0,                 (right + left) / width,  0,
                           0,                2 * near / height, (top + bottom) / height, 0,
                           0,                0,                 -(far + near) / depth,   -2 * far * near / depth,
                           0,                0,                 -1,                      0};
    // clang-format on
    SetVolume(left, right, bottom, top, near, far);
    m_isOrthographic = false;
}

void kxOpenGLCamera::SetPerspective(float fieldOfView, float aspect, float near, float far)
{
    // A field of view of pi/2 gives the focus 1. Only the horizontal scale is divided by the
    // aspect, which is why the angle is the vertical one.
    const float focus = 1 / std::tan(fieldOfView * 0.5f);
    // clang-format off
    m_projection.values = {focus / aspect, 0,     0,                           0,
                           0,              focus, 0,                           0,
                           0,              0,     (near + far) / (near - far), 2 * far * near / (near - far),
                           0,              0,     -1,                          0};
    // clang-format on
    m_fieldOfView = fieldOfView;
    m_aspect = aspect;
    m_near = near;
    m_far = far;
    m_isOrthographic = false;
    // From now on AdaptToViewport works from the angle. The four side bounds keep what an earlier
    // volume left in them.
    m_isFieldOfViewBased = true;
}

void kxOpenGLCamera::AdaptToViewport(float width, float height)
{
    // A viewport without height, as of a collapsed window, would divide by zero; its width then
    // serves as the aspect.
    if (m_isFieldOfViewBased)
        return SetPerspective(m_fieldOfView, AreAlike(height, 0) ? width : width / height, m_near, m_far);
    if (!m_isOrthographic)
        return SetFrustum(m_left, m_left + width, m_bottom, m_bottom + height, m_near, m_far);

    m_volumeAspect = (width == 0 ? 1 : width) / (height == 0 ? 1 : height);
    // The shorter side is the measure because it survives each adaptation, so that repeated
    // resizing doesn't make the volume drift. A volume from -1 to 1 both ways in a viewport of 800
    // by 400 has the aspect 2 and the new size 4 by 2; it grows by 1 on the left and right and
    // ends at -2 and 2.
    const float shorter = std::min(m_right - m_left, m_top - m_bottom);
    const Point2d size =
        m_volumeAspect >= 1 ? Point2d(m_volumeAspect * shorter, shorter) : Point2d(shorter, shorter / m_volumeAspect);
    const Point2d growth = (size - Point2d(m_right - m_left, m_top - m_bottom)) * 0.5f;
    SetOrthographic(m_left - growth.x, m_right + growth.x, m_bottom - growth.y, m_top + growth.y, m_near, m_far);
}

void kxOpenGLCamera::SetLookAt(const kxLookAt& lookAt)
{
    const float distance = (lookAt.eye - lookAt.center).Length();
    // Written as a negation so that a distance that is NaN is refused too. The check comes before
    // the assignment, so the former look-at survives the exception.
    if (!(distance > 1e-6 && std::isfinite(distance)))
        ThrowViewError(L"Unsupported model view matrix values");
    m_lookAt = lookAt;
}

} // namespace mmedia
