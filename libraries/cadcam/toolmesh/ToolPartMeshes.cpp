/*
 * Meshes one solid in its own units and then brings the result into the units and the place that
 * the caller asks for.
 */
#include "cadcam/toolmesh/ToolPartMeshes.h"

#include "cadcam/mesh/MeshPlacement.h"
#include "cadcam/toolmesh/kxToolPartMeshCreator.h"

namespace cadcam
{

template <class T>
kxTMesh<T> CreatePlacedPartMesh(const kxSolidDefinition<double>& solid, measures::Units units,
                                const kxMatrix<T, 4, 4>& placement, T offset, T tolerance)
{
    // Offset and tolerance arrive in the caller's units, but the creator works in those of the
    // solid: for a solid in inches, an offset of 2.54 mm becomes 0.1.
    const double toSolidUnits = measures::GetScaleFactor(units, solid.GetUnits());
    kxToolPartMeshCreator<double> creator(offset * toSolidUnits, tolerance * toSolidUnits);
    solid.AcceptVisitor(creator);
    kxTMesh<T> mesh(units);
    CopyMeshData(creator.GetMesh(), mesh);
    // The units are settled before the placement, so the matrix acts on a mesh that is already in
    // the caller's units.
    mesh.SetUnits(units, false);
    PlaceMesh(mesh, placement);
    return mesh;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxTMesh<T> CreatePlacedPartMesh(const kxSolidDefinition<double>&, measures::Units,                        \
                                             const kxMatrix<T, 4, 4>&, T, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
