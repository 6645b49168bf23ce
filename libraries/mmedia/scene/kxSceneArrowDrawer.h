#pragma once

#include "mmedia/scene/SceneTypes.h"

struct GLUquadric;

namespace mmedia
{

class kxOpenGLScene;

/// Arrows in a scene, for its draw hooks. The size is in units of the model; or, for an arrow that
/// is sized in pixels, in tens of them.
class kxSceneArrowDrawer
{
public:
    explicit kxSceneArrowDrawer(const kxOpenGLScene& scene) : m_scene(scene) {}

    /// Thinner where it is too short for its size.
    void DrawArrowBetween(const Point3d& from, const Point3d& to, const RgbColor& color, bool isPixelSized,
                          float size) const;
    /// misc::kxException for a zero direction.
    void DrawArrowAlong(const Point3d& origin, const Point3d& direction, const RgbColor& color, bool isPixelSized,
                        float size) const;
    /// An arrow along the axis with three that circle it.
    void DrawRotationGizmo(const Point3d& origin, const Point3d& axis, const RgbColor& color, bool isPixelSized,
                           float size) const;

    /// A piece of a bent arrow, whose ends first move by the radius of a shaft towards the reference
    /// point. kxcadcamException 2189 when the three points lie on one line.
    static void DrawOffsetCylinder(GLUquadric* quadric, Point3d& start, Point3d& end, const Point3d& reference,
                                   float size);
    static void DrawOffsetCone(GLUquadric* quadric, Point3d& start, Point3d& end, const Point3d& reference, float size);

private:
    float GetModelSize(bool isPixelSized, float size) const;
    void DrawArrow(const Point3d& start, const Point3d& direction, const RgbColor& color, float size,
                   float shaft) const;

    const kxOpenGLScene& m_scene;
};

} // namespace mmedia
