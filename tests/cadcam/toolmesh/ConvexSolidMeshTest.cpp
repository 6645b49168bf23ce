/*
 * Builds meshes of the solid that a set of planes encloses and compares them with corners found
 * independently from the planes. Each plane keeps the side that its normal points away from. The
 * tests cover random solids, planes that add nothing, and sets of planes that enclose no solid.
 */
#include "cadcam/toolmesh/ConvexSolidMesh.h"

#include "cadcam/intersect/space/kxPlaneIntersector.h"
#include "cadcam/mesh/MeshCleanUp.h"
#include "support/Random.h"
#include "support/SolidMeshes.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Planes = std::vector<kxPlane<double>>;

kxTMesh<double> Build(const Planes& planes, bool omitFirst = false)
{
    kxTMesh<double> mesh = *BuildConvexSolidMesh(planes, planes.front(), measures::Units::METRIC, omitFirst);
    // Joins the points that several faces share, so that the number of points is the number of
    // corners.
    WeldMeshPoints(mesh, 1e-12);
    return mesh;
}

const Planes cube{{{1, 0, 0}, 1}, {{-1, 0, 0}, 1}, {{0, 1, 0}, 1}, {{0, -1, 0}, 1}, {{0, 0, 1}, 1}, {{0, 0, -1}, 1}};

TEST(ConvexSolidMesh, HasTheCornersOfAllTriplesOfPlanesThatLieInside)
{
    Random random(3);
    for (int n = 0; n < GetCaseCount(30); ++n)
    {
        // The cube keeps the solid bounded whatever random planes are added.
        Planes planes = cube;
        for (int i = 0; i < 12; ++i)
            planes.push_back({random.Direction3d<double>(), random.Number(0.3, 1.5)});
        const kxTMesh<double> mesh = Build(planes);
        EXPECT_TRUE(IsClosedSurface(mesh));
        // The planes are at least 0.3 from the origin, so a ball of that radius fits inside. Its
        // volume is 4 / 3 * pi * 0.027, about 0.113.
        EXPECT_GT(GetEnclosedVolume(mesh), 0.1);

        std::size_t corners = 0;
        // With k < j < i each triple of planes is tried once.
        for (std::size_t i = 0; i < planes.size(); ++i)
            for (std::size_t j = 0; j < i; ++j)
                for (std::size_t k = 0; k < j; ++k)
                {
                    const auto corner =
                        intersect::kxPlaneIntersector<double>::SolveThreePlanes(planes[i], planes[j], planes[k]);
                    const auto cutsOff = [&](const auto& plane) { return plane.GetSignedDistance(*corner) > 1e-10; };
                    // Planes without a common point give no corner. That test must come first,
                    // since cutsOff dereferences the corner.
                    if (!corner || std::ranges::any_of(planes, cutsOff))
                        continue;
                    ++corners;
                    EXPECT_TRUE(std::ranges::any_of(mesh.GetPoints(), [&](const auto& point)
                                                    { return point.IsTolerantEqual(*corner, 1e-8); }));
                }
        // Relies on random planes: if four met in one point, several triples would count the same
        // corner.
        EXPECT_EQ(mesh.GetPoints().size(), corners);
    }
}

TEST(ConvexSolidMesh, PlanesThatRepeatOrOnlyTouchAddNothing)
{
    Planes planes = cube;
    planes.push_back(cube[2]);
    // This plane, x + y = 2, touches the cube along an edge, and the next one only at the corner
    // (1, 1, 1).
    planes.push_back(MakePlaneFromNormalAndPoint<double>({1, 1, 0}, {1, 1, 1}));
    planes.push_back(MakePlaneFromNormalAndPoint<double>({1, 1, 1}, {1, 1, 1}));
    // Six square faces make 12 triangles; without the first face 10 are left.
    EXPECT_EQ(Build(planes).GetTriangleCount(), 12u);
    EXPECT_EQ(Build(planes, true).GetTriangleCount(), 10u);
}

TEST(ConvexSolidMesh, IsEmptyWithoutASolid)
{
    Planes planes = cube;
    // At -1 the first plane coincides with the opposite face and leaves a solid without thickness.
    // At -2 the two exclude each other.
    for (const double offset : {-1.0, -2.0})
    {
        planes[0].offset = offset;
        EXPECT_EQ(Build(planes).GetTriangleCount(), 0u);
    }
    // Without its first plane the cube is open towards positive x, and an unbounded solid gives no
    // mesh either.
    EXPECT_EQ(Build({cube.begin() + 1, cube.end()}).GetTriangleCount(), 0u);
}

} // namespace
