#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cc/operations/mesh/CellGrid.h"

namespace interact
{
class kxUpdateHandlerExecutant;
}

namespace cc
{

using CTriang = collTri;

/// Whether a triangle has an edge shorter than 1e-6, or next to no area.
bool IsDegenerateTriangle(const CTriang& triangle);

/// Meshes that are prepared for collision checks.
class kxCollOptMeshBase
{
public:
    using Meshes = std::vector<misc::kxAutoPointer<const cadcam::kxTMesh<double>>>;

    virtual ~kxCollOptMeshBase() = default;

    /// All of them merged, in the units of the first.
    virtual cadcam::kxTMesh<double> GetMesh() const = 0;
};

/// The optimised collision mesh: the triangles of some meshes in one array, without the degenerate ones, and a grid
/// that finds them by their place. It never changes, so threads may share it. Its triangles point into the meshes,
/// which must not change either.
class CollOptMesh : public kxCollOptMeshBase
{
public:
    using Triangles = platform::LargeVector<CTriang>;

    static constexpr std::uint64_t defaultCellCount = 5000000;

    /// The limit allows three cells a triangle at most; 100 are always allowed. Throws kxcollControlException, 4000 for
    /// no meshes; CollCoreException for a triangle that isn't finite; kxmiscException 6000 when the user cancels.
    CollOptMesh(interact::kxUpdateHandlerExecutant& progress, const Meshes& meshes,
                std::uint64_t requestedCellCount = defaultCellCount, bool limitCellCount = true);

    cadcam::kxTMesh<double> GetMesh() const override;

    const Meshes& GetMeshes() const { return m_meshes; }
    const cadcam::kx3dBoundingBox<double>& GetMeshBox() const { return m_meshBox; }
    const Triangles& GetTriangles() const { return m_triangles; }
    const CellGrid& GetGrid() const { return m_grid; }

private:
    void BuildTriVect(interact::kxUpdateHandlerExecutant& progress, std::uint64_t cellCount, bool limitCellCount);
    /// Returns their box.
    cadcam::kx3dBoundingBox<double> StoreTrianglesToVector(interact::kxUpdateHandlerExecutant& progress);

    Meshes m_meshes;
    cadcam::kx3dBoundingBox<double> m_meshBox;
    Triangles m_triangles;
    CellGrid m_grid;
};

} // namespace cc
