/*
 * Gathers the triangles of several meshes into one array and builds a grid over it. The
 * constructor turns down an empty list, then BuildTriVect runs StoreTrianglesToVector before it
 * creates the grid, which needs the finished array, its size and its box. The grid refers to
 * triangles by their index in m_triangles, so that array must keep its order afterwards. Storing
 * reports the first half of the progress and sorting the second.
 */
#include "cc/operations/mesh/CollOptMesh.h"

#include "cadcam/mesh/MeshMerge.h"
#include "cc/operations/kxcollControlException.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"

#include <algorithm>
#include <bit>

namespace cc
{

namespace
{

/// Not after every triangle: a report takes longer than the triangle does.
void ReportProgress(interact::kxUpdateHandlerExecutant& progress, std::size_t done, std::size_t count)
{
    constexpr std::size_t reports = 1000;
    // A power of two lets a mask stand in for the remainder. With 5000 triangles, 5000 / 1000 + 1
    // = 6 becomes 8, which gives 625 reports.
    const std::size_t step = std::bit_ceil(count / reports + 1);
    if ((done & (step - 1)) == 0 || done == count)
        progress.SetProgress(double(done) / double(count));
}

} // namespace

bool IsDegenerateTriangle(const CTriang& triangle)
{
    constexpr double squaredEdge = 1e-12;
    // The cross product is twice the area, compared squared. A sliver 1 long and 5e-10 high can
    // pass the edge test but is dropped here.
    constexpr double doubledArea = 1e-9;
    const collTri::Point first = triangle.GetVertex(1) - triangle.GetVertex(0);
    const collTri::Point second = triangle.GetVertex(2) - triangle.GetVertex(0);
    const collTri::Point third = triangle.GetVertex(2) - triangle.GetVertex(1);
    return std::min({first.SquaredLength(), second.SquaredLength(), third.SquaredLength()}) < squaredEdge ||
           triangle.GetNormal().IsZero() || CrossProduct(first, second).SquaredLength() <= doubledArea * doubledArea;
}

CollOptMesh::CollOptMesh(interact::kxUpdateHandlerExecutant& progress, const Meshes& meshes,
                         std::uint64_t requestedCellCount, bool limitCellCount)
    : m_meshes(meshes)
{
    if (meshes.empty())
        throw kxcollControlException(kxcollControlException::noSurfaces);
    try
    {
        BuildTriVect(progress, requestedCellCount, limitCellCount);
    }
    catch (const std::bad_alloc&)
    {
        throw kxcollControlException(kxcollControlException::meshAllocationFailed);
    }
}

void CollOptMesh::BuildTriVect(interact::kxUpdateHandlerExecutant& progress, std::uint64_t cellCount,
                               bool limitCellCount)
{
    constexpr double allowance = 1e-6;
    constexpr std::uint64_t cellsPerTriangle = 3;
    constexpr std::uint64_t fewestCells = 100;

    std::size_t triangleCount = 0;
    for (const auto& mesh : m_meshes)
    {
        progress.IsCancel();
        // This box comes from the meshes themselves, so it can be larger than the grid's, which is
        // drawn round the kept triangles.
        m_meshBox.Extend(mesh->GetBoundingBox());
        triangleCount += mesh->GetTriangleCount();
    }
    // An upper bound, since degenerate triangles are left out; the array never has to grow while
    // it is filled.
    m_triangles.reserve(triangleCount);
    cadcam::kx3dBoundingBox<double> box = StoreTrianglesToVector(progress);

    // Counts the kept triangles, so storing must come first. 1000 of them lower 5000000 cells to
    // 3000; 10 give 30, which the minimum below raises to 100.
    if (limitCellCount && m_triangles.size() < cellCount / cellsPerTriangle)
        cellCount = cellsPerTriangle * m_triangles.size();
    const auto sorting = progress.CreateChild(L"cc::CollOptMesh::BuildTriVect", 0, 0.5, 1.0);
    m_grid = CellGrid(box.Inflate(allowance, allowance, allowance), std::max(cellCount, fewestCells), m_triangles,
                      [&](std::size_t done) { ReportProgress(*sorting, done, m_triangles.size()); });
}

cadcam::kx3dBoundingBox<double> CollOptMesh::StoreTrianglesToVector(interact::kxUpdateHandlerExecutant& progress)
{
    const auto storing = progress.CreateChild(L"cc::CollOptMesh::StoreTrianglesToVector", m_meshes.size(), 0.0, 0.5);
    cadcam::kx3dBoundingBox<double> box;
    for (const auto& mesh : m_meshes)
    {
        storing->NextObject();
        const std::size_t count = mesh->GetTriangleCount();
        for (std::size_t i = 0; i < count; ++i)
        {
            // Reported before the degenerate test, so that skipped triangles count and the last
            // report reaches the full count.
            ReportProgress(*storing, i + 1, count);
            const auto& corners = mesh->GetTriangles()[i].points;
            const CTriang triangle(&mesh->GetPoint(corners[0]), &mesh->GetPoint(corners[1]),
                                   &mesh->GetPoint(corners[2]));
            if (IsDegenerateTriangle(triangle))
                continue;
            m_triangles.push_back(triangle);
            box.Extend(GetTriangleBox(triangle));
        }
    }
    // Without a kept triangle the box would stay unextended; a single point, inflated later, still
    // gives the grid something to cover.
    if (m_triangles.empty())
        box.Extend(collTri::Point());
    return box;
}

// Merges the source meshes, not m_triangles, so degenerate triangles go in too. The constructor
// guarantees that there is a first mesh.
cadcam::kxTMesh<double> CollOptMesh::GetMesh() const
{
    cadcam::kxTMesh<double> merged(m_meshes.front()->GetUnits());
    cadcam::MergeMeshes(merged, m_meshes.begin(), m_meshes.end());
    return merged;
}

} // namespace cc
