#pragma once

#include "mmedia/scene/view/kxOpenGLCamera.h"

namespace mmedia
{

/// The view as a whole, and as a 3D mouse moves it. What is animated is drawn, too.
class kx3dSceneViewManipulationAble
{
public:
    virtual void SetCamera(const kxOpenGLCamera& camera, bool animate) = 0;
    virtual kxOpenGLCamera GetCamera() const = 0;
    /// Pans by x and y and zooms out by z, in 2500ths of the view. Doesn't draw.
    virtual void TranslateView(float x, float y, float z) = 0;
    /// About the screen's right, up and viewing axes, in fifths of a degree. Doesn't draw.
    virtual void RotateView(float a, float b, float c) = 0;
    /// Both, and draws.
    virtual void MoveView(float tx, float ty, float tz, float rx, float ry, float rz) = 0;
    /// So that the scene's bounding box fits whichever way it is turned.
    virtual void FitAll(bool animate) = 0;
    virtual void NoOperation() = 0;

protected:
    ~kx3dSceneViewManipulationAble() = default;
};

} // namespace mmedia
