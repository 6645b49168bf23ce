/*
 * Builds small meshes from points and corner numbers, cleans them up and checks what remains and
 * how the corners are renumbered. Normals need triangles with an area, so those without one have
 * to be removed first.
 */
#include "cadcam/mesh/MeshCleanUp.h"

#include "misc/errors/kxcadcamException.h"
#include "support/Exceptions.h"

using namespace cadcam;

namespace
{

using Points = std::vector<kxTPoint3d<float>>;
using Numbers = std::array<std::uint32_t, 3>;

kxTMesh<float> MakeMesh(Points points, const std::vector<Numbers>& corners)
{
    std::vector<kxMeshTriangle<float>> triangles(corners.size());
    for (std::size_t i = 0; i < corners.size(); ++i)
        triangles[i].points = corners[i];
    return {std::move(points), std::move(triangles), measures::Units::METRIC};
}

TEST(MeshCleanUp, WeldsNearPointsAndDropsWhatCollapses)
{
    kxTMesh<float> mesh =
        MakeMesh({{9, 9, 9}, {0, 0, 0}, {1, 0, 0}, {0.0005f, 0, 0}, {0, 0.002f, 0}}, {{0, 1, 3}, {4, 3, 2}});
    // The tolerance is a squared distance: 0.0005 squared is 2.5e-7 and joins, 0.002 squared is
    // 4e-6 and doesn't. The first triangle loses a corner and goes, and with it the point (9, 9,
    // 9).
    WeldMeshPoints(mesh, 1e-6f);
    EXPECT_EQ(mesh.GetPoints(), (Points{{0, 0, 0}, {1, 0, 0}, {0, 0.002f, 0}}));
    ASSERT_EQ(mesh.GetTriangleCount(), 1u);
    EXPECT_EQ(mesh.GetTriangles()[0].points, (Numbers{2, 0, 1}));
}

TEST(MeshCleanUp, ReordersPointsOnlyWhenSomeAreUnused)
{
    kxTMesh<float> mesh = MakeMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {Numbers{2, 0, 1}});
    RemoveUnreferencedPoints(mesh);
    EXPECT_EQ(mesh.GetTriangles()[0].points, (Numbers{2, 0, 1}));
    // Once a point is unused, the others are numbered anew in the order in which the triangles use
    // them.
    mesh.ChangePoints().push_back({5, 5, 5});
    RemoveUnreferencedPoints(mesh);
    EXPECT_EQ(mesh.GetPoints(), (Points{{0, 1, 0}, {0, 0, 0}, {1, 0, 0}}));
    EXPECT_EQ(mesh.GetTriangles()[0].points, (Numbers{0, 1, 2}));
}

TEST(MeshCleanUp, NormalsHaveUnitLengthAndNeedAnArea)
{
    // Sides of 1e-15 still make an area, so the first triangle must survive; the corners of the
    // second lie on one line.
    kxTMesh<float> mesh = MakeMesh({{0, 0, 0}, {1e-15f, 0, 0}, {0, 1e-15f, 0}, {3, 0, 0}}, {{0, 2, 1}, {0, 1, 3}});
    EXPECT_CODE(ComputeFaceNormals(mesh), kxcadcamException::cannotNormalizeNullVector);
    RemoveTrianglesWithoutArea(mesh);
    ComputeFaceNormals(mesh);
    ASSERT_EQ(mesh.GetTriangleCount(), 1u);
    EXPECT_EQ(mesh.GetTriangleNormal(0), kxTPoint3d<float>(0, 0, -1));
}

} // namespace
