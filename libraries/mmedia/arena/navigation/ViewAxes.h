#pragma once

#include "mmedia/scene/view/kxOpenGLCamera.h"

namespace mmedia
{

/// The directions of the screen in the model, as perpendicular unit vectors, also where the up vector
/// of the look-at leans towards the eye. kxcadcamException 2189 where it is zero or points at the eye.
struct ViewAxes
{
    Point3d back; ///< from the centre to the eye
    Point3d right;
    Point3d up;

    explicit ViewAxes(const kxLookAt& lookAt)
        : back((lookAt.eye - lookAt.center).GetNormalized()), right(CrossProduct(lookAt.up, back).GetNormalized()),
          up(CrossProduct(back, right))
    {
    }
};

/// Orthographic about the line of sight, with its depth range kept.
inline void SetCenteredVolume(kxOpenGLCamera& camera, const Point2d& size)
{
    camera.SetOrthographic(-size.x / 2, size.x / 2, -size.y / 2, size.y / 2, camera.GetNear(), camera.GetFar());
}

} // namespace mmedia
