#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "solid/adapters/kxCollObject.h"

#include <list>

namespace collision
{

/// Turns geometry into collision objects, which then no longer depend on it. A new object has the identity as its
/// placement, and so stands where the geometry stands.
template <class T>
class kxCollObjectFactory
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;

    virtual ~kxCollObjectFactory() = default;

    /// Of a point, a line or a polyline. The plane lies at z = 0.
    virtual Pointer CreateFrom3dGeometry(const cadcam::kx3dGeometry<T>& geometry, const misc::kxstring& name) const = 0;
    virtual Pointer CreateFrom2dGeometry(const cadcam::kx2dGeometry<T>& geometry, const misc::kxstring& name) const = 0;
    /// The placement says where a mesh lies in the object. Everything else ignores it.
    virtual Pointer CreateFromObject(const cadcam::kx3dObject<T>& object, const cadcam::kxMatrix<T, 4, 4>& placement,
                                     const misc::kxstring& name) const = 0;
    virtual Pointer CreateFromObject(const cadcam::kx3dObject<T>& object, const misc::kxstring& name) const = 0;

    virtual Pointer CreateGroup(const std::list<Pointer>& objects, const misc::kxstring& name) const = 0;
    /// A group of "name [shape]", or of "name [shape 1]", "name [shape 2]" and so on.
    virtual Pointer CreateFromShapeList(const cadcam::kx3dShapeList<T>& shapes, const misc::kxstring& name) const = 0;

    /// All sums of a point of each, and the convex hull of both, as they stand now. The result has the part flags of
    /// both, their rotation and the sum of their translations. kxSolidAdaptersException unless they are convex leaves
    /// with the same rotation.
    virtual Pointer CreateMinkowskiSum(const Pointer& first, const Pointer& second) const = 0;
    virtual Pointer CreateHull(const Pointer& first, const Pointer& second) const = 0;
};

} // namespace collision

namespace solid
{

/// Has no state, so threads may share one.
class kxCollSolidObjectFactory : public collision::kxCollObjectFactory<double>
{
public:
    Pointer CreateFrom3dGeometry(const cadcam::kx3dGeometry<double>& geometry,
                                 const misc::kxstring& name) const override;
    Pointer CreateFrom2dGeometry(const cadcam::kx2dGeometry<double>& geometry,
                                 const misc::kxstring& name) const override;
    Pointer CreateFromObject(const cadcam::kx3dObject<double>& object, const cadcam::kxMatrix<double, 4, 4>& placement,
                             const misc::kxstring& name) const override;
    Pointer CreateFromObject(const cadcam::kx3dObject<double>& object, const misc::kxstring& name) const override;
    /// As CreateFromObject, without a copy of the mesh in double, and on up to so many threads.
    Pointer CreateFromMesh(const cadcam::kxTMesh<float>& mesh, const misc::kxstring& name, int threads = 1) const;
    Pointer CreateGroup(const std::list<Pointer>& objects, const misc::kxstring& name) const override;
    Pointer CreateFromShapeList(const cadcam::kx3dShapeList<double>& shapes, const misc::kxstring& name) const override;
    Pointer CreateMinkowskiSum(const Pointer& first, const Pointer& second) const override;
    Pointer CreateHull(const Pointer& first, const Pointer& second) const override;
};

void CreateCollSolidObjectFactory(misc::kxAutoPointer<collision::kxCollObjectFactory<double>>& factory);

} // namespace solid
