#pragma once

#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

/// Graphic objects and a stack of transformations, whatever draws them.
class kx3dScene
{
public:
    /// The second argument names a group; the markers of kxOpenGLScene may stand in it.
    /// With a name the group takes the object over; without, the caller keeps it alive until it is
    /// removed. When this throws, the object is the caller's and not in the scene.
    virtual void AddGraphicObject(kx3dGraphicObject* object, const kxstring& groupSpecification,
                                  const kxstring& graphicObjectId) = 0;
    virtual void RemoveAllGraphicObjects(bool redraw) = 0;
    /// Takes the object's whole group with it.
    virtual void RemoveGraphicObject(kx3dGraphicObject* object, bool redraw) = 0;

    virtual void Draw(bool labels) = 0;
    virtual void RecompileAndDraw() = 0;

    /// "This function is not implemented yet."
    virtual void PushTransformation(const Matrix& transformation) = 0;
    virtual void PopTransformation() = 0;
    /// Both pop all that was pushed. The values come column by column.
    virtual void LoadTransformation(const std::array<float, 16>& values) = 0;
    virtual void ResetTransformation() = 0;
    virtual void PushTranslation(const Point3d& translation) = 0;
    /// About a unit vector, in degrees.
    virtual void PushRotation(const Point3d& axis, double angle) = 0;
    virtual void PushScale(double x, double y, double z) = 0;
    virtual Matrix GetModelViewMatrix() = 0;

    /// Of all objects, shown or not, without their transformations: how large the scene is, for the depth of the view.
    /// It has no size once the last has been removed singly. What is to be framed is kxOpenGLScene's shown box.
    virtual const BoundingBox& GetBoundingBox() const { return m_boundingBox; }

protected:
    ~kx3dScene() = default;

    BoundingBox m_boundingBox;
};

} // namespace mmedia
