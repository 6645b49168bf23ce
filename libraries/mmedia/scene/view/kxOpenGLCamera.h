#pragma once

#include "mmedia/scene/SceneTypes.h"

namespace mmedia
{

struct kxLookAt
{
    Point3d eye{0, 0, 10};
    Point3d center;
    Point3d up{0, 1, 0};

    bool operator==(const kxLookAt&) const = default;
};

/// How a scene is viewed: from where, and through which projection, which is kept both by its
/// parameters and as a matrix. A plain value; callers pass distinct bounds.
class kxOpenGLCamera
{
public:
    /// None of the constructors checks the look-at.
    kxOpenGLCamera() = default;
    kxOpenGLCamera(const kxLookAt& lookAt, const Matrix& projection) : m_projection(projection), m_lookAt(lookAt) {}
    kxOpenGLCamera(const kxLookAt& lookAt, float fieldOfView, float aspect, float near, float far);
    kxOpenGLCamera(const kxLookAt& lookAt, float left, float right, float bottom, float top, float near, float far);

    void SetOrthographic(float left, float right, float bottom, float top, float near, float far);
    /// The field of view is the vertical one, in radians.
    void SetPerspective(float fieldOfView, float aspect, float near, float far);
    void SetFrustum(float left, float right, float bottom, float top, float near, float far);
    /// The shorter side of an orthographic volume stays, about its centre. A frustum takes the
    /// size in pixels for that of its window.
    void AdaptToViewport(float width, float height);

    /// misc::kxException when eye and centre lie within 1e-6, or infinitely far apart.
    void SetLookAt(const kxLookAt& lookAt);
    const kxLookAt& GetLookAt() const { return m_lookAt; }
    const Point3d& GetEye() const { return m_lookAt.eye; }
    Point3d& GetEye() { return m_lookAt.eye; }
    const Point3d& GetCenter() const { return m_lookAt.center; }
    const Point3d& GetUp() const { return m_lookAt.up; }

    /// Changing the matrix changes none of the parameters.
    const Matrix& GetProjectionMatrix() const { return m_projection; }
    Matrix& GetProjectionMatrix() { return m_projection; }
    /// Has nothing to do with the look-at: the scene matrix for which the view was last fitted.
    const Matrix& GetModelViewMatrix() const { return m_modelView; }
    void SetModelViewMatrix(const Matrix& matrix) { m_modelView = matrix; }

    bool IsOrthographic() const { return m_isOrthographic; }
    bool IsFieldOfViewBased() const { return m_isFieldOfViewBased; }
    float GetLeft() const { return m_left; }
    float GetRight() const { return m_right; }
    float GetBottom() const { return m_bottom; }
    float GetTop() const { return m_top; }
    float GetFieldOfView() const { return m_fieldOfView; }
    float GetAspect() const { return m_aspect; }
    /// Width by height after the last adaptation.
    float GetVolumeAspect() const { return m_volumeAspect; }

    /// The setters reach the matrix when it is next built.
    float GetNear() const { return m_near; }
    float GetFar() const { return m_far; }
    void SetNear(float near) { m_near = near; }
    void SetFar(float far) { m_far = far; }
    /// Otherwise an arena fits near and far to its objects.
    bool HasFixedDepthRange() const { return m_hasFixedDepthRange; }
    void SetFixedDepthRange(bool isFixed) { m_hasFixedDepthRange = isFixed; }

private:
    void SetVolume(float left, float right, float bottom, float top, float near, float far);

    Matrix m_projection;
    Matrix m_modelView;
    bool m_isOrthographic = false;
    bool m_isFieldOfViewBased = false;
    bool m_hasFixedDepthRange = false;
    float m_left = 0;
    float m_right = 0;
    float m_bottom = 0;
    float m_top = 0;
    float m_fieldOfView = 0;
    float m_aspect = 0;
    float m_near = 0;
    float m_far = 0;
    float m_volumeAspect = 1;
    kxLookAt m_lookAt;
};

} // namespace mmedia
