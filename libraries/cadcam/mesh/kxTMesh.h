#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/space/kx3dObject.h"
#include "cadcam/mesh/kxContainerMesh.h"

namespace cadcam
{

/// A triangle mesh as an object in space.
template <class T>
class kxTMesh : public kxContainerMesh<T>, public kx3dObject<T>
{
public:
    using typename kxContainerMesh<T>::Arrays;
    using typename kxContainerMesh<T>::Points;
    using typename kxContainerMesh<T>::Triangles;

    explicit kxTMesh(measures::Units units) : kxContainerMesh<T>(units, Arrays::defaultPrecision) {}
    kxTMesh(Points points, Triangles triangles, measures::Units units)
        : kxContainerMesh<T>(std::move(points), std::move(triangles), units, Arrays::defaultPrecision)
    {
    }
    kxTMesh(Points points, Points normals, Triangles triangles, measures::Units units)
        : kxContainerMesh<T>(std::move(points), std::move(normals), std::move(triangles), units,
                             Arrays::defaultPrecision)
    {
    }
    kxTMesh(kxContainerMesh<T> mesh) : kxContainerMesh<T>(std::move(mesh)) {}

    void AcceptVisitor(kx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    /// Of the points that belong to a triangle; empty without triangles.
    const kx3dBoundingBox<T>& GetBoundingBox() const override;

    /// Moves the mesh. The corners keep their order, so a mirrored mesh keeps face normals that point
    /// outwards, until they are calculated anew. misc::kxMathException 7113 for a singular matrix.
    void Transform(const kxMatrix<T, 4, 4>& matrix);

    /// Whether both have the same triangles in the same order, with the same normals, precision and
    /// units.
    bool IsEqual(const kxTMesh& other) const;

protected:
    void OnChange() override { m_box.Invalidate(); }

private:
    kxPublishedValue<kx3dBoundingBox<T>> m_box;
};

/// Makes the target a copy of the source in the target's number type. It takes the units over
/// without rescaling and keeps its precision.
template <class S, class T>
void CopyMeshData(const kxTMesh<S>& source, kxTMesh<T>& target);

extern template class kxTMesh<float>;
extern template class kxTMesh<double>;

} // namespace cadcam
