#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/space/Visitors3d.h"

namespace cadcam
{

/// Everything that has a place in space: geometries, solid shapes, meshes, point clouds. Several
/// threads may read an object at once.
template <class T>
class kx3dObject
{
public:
    virtual ~kx3dObject() = default;

    virtual void AcceptVisitor(kx3dObjectVisitor<T>& visitor) const = 0;
    /// Good until the object changes.
    virtual const kx3dBoundingBox<T>& GetBoundingBox() const = 0;

protected:
    kx3dObject() = default;
    kx3dObject(const kx3dObject&) = default;
    kx3dObject(kx3dObject&&) = default;
    kx3dObject& operator=(const kx3dObject&) = default;
    kx3dObject& operator=(kx3dObject&&) = default;
};

} // namespace cadcam
