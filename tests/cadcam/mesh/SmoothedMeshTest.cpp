/*
 * Checks how kxTMeshVNorm joins loose triangles into a mesh with shared points, neighbours, corner
 * normals and crease edges, given a bend angle in degrees. MakeSoup hands over triangles that
 * share no points, so any connection in the result was found by the class itself. The tests mainly
 * count: points stay separate where faces meet at more than the angle, and a crease inside the
 * surface is counted once from each of its two triangles.
 */
#include "cadcam/mesh/kxTMeshVNorm.h"

#include "misc/errors/kxException.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace cadcam
{
namespace
{

using Point = kxTPoint3d<float>;
using Smoothed = kxTMeshVNorm<float>;

/// With three points of its own for each triangle.
misc::kxAutoPointer<kxTMesh<float>> MakeSoup(const std::vector<Corners<float>>& triangles)
{
    misc::kxAutoPointer mesh(new kxTMesh<float>(measures::Units::INCH));
    for (const auto& [a, b, c] : triangles)
    {
        // Has to be read before the insertion, while the size is still the index of the first new
        // point.
        const auto first = static_cast<std::uint32_t>(mesh->GetPoints().size());
        mesh->ChangePoints().insert(mesh->ChangePoints().end(), {a, b, c});
        mesh->ChangeTriangles().push_back({{first, first + 1, first + 2}, {-1, -1, -1}, GetFaceNormal(a, b, c)});
    }
    return mesh;
}

TEST(SmoothedMesh, CubeOfAnyWindingIsCleanedAndSplitAtItsTwelveEdges)
{
    std::mt19937 random(3);
    auto triangles = GetCorners(MakeCube<float>({-1, -1, -1}, 2));
    // Shuffling the corners turns some triangles inside out, yet all normals are expected to point
    // outwards later. The first triangle keeps its winding.
    for (std::size_t i = 1; i < triangles.size(); ++i)
        std::ranges::shuffle(triangles[i], random);
    // Adds the first triangle again with opposite winding, and then one with two corners just
    // 1e-13 apart. Both must vanish, which leaves 12.
    triangles.push_back({triangles[0][2], triangles[0][1], triangles[0][0]});
    triangles.push_back({Point(0, 0, 0), Point(1e-13f, 0, 0), Point(1, 1, 1)});

    const Smoothed cube(MakeSoup(triangles), 20);
    ASSERT_EQ(cube.GetTriangleCount(), 12u);
    // Three sides meet at each of the 8 corners at 90 degrees, far above the limit of 20, so each
    // corner is needed three times.
    EXPECT_EQ(cube.GetPoints().size(), 24u);
    EXPECT_EQ(cube.GetUnits(), measures::Units::INCH);
    int creases = 0;
    for (std::size_t t = 0; t < 12; ++t)
        for (std::size_t k = 0; k < 3; ++k)
        {
            creases += cube.IsCreaseEdge(t, k);
            EXPECT_EQ(DotProduct(GetCornerNormal(cube, t, k), cube.GetTrianglePoint(t, k)), 1)
                << "a unit axis, outwards";
            // Edge k runs from corner k to the next one, and neighbour k must contain both ends,
            // one match each. An index that stands for no triangle makes at() throw.
            const auto other = GetCorners(cube).at(cube.GetNeighbours(t)[k]);
            EXPECT_EQ(std::ranges::count(other, cube.GetTrianglePoint(t, k)) +
                          std::ranges::count(other, cube.GetTrianglePoint(t, (k + 1) % 3)),
                      2);
        }
    // Each of the twelve edges is seen from two sides. The diagonals within the flat sides must
    // not add to this.
    EXPECT_EQ(creases, 2 * 12);
    EXPECT_CODE(cube.IsCreaseEdge(0, 3), 22639);

    // With false the given winding stays, but the doubled and the thin triangle still go, so the
    // first twelve remain exactly as shuffled.
    const Smoothed asWound(MakeSoup(triangles), 20, false);
    triangles.resize(12);
    EXPECT_EQ(GetCorners(asWound), triangles);
}

TEST(SmoothedMesh, OutlinesBodiesOfAnySizeAndNoSeamOfAFlatFace)
{
    // A square of which one half has a point on its diagonal, but for rounding.
    const Point a(0, 0, 0), b(1, 0, 0), c(1, 1, 0), d(0, 1, 0), seam(0.5f, 0.5f, 1e-8f);
    // A fixed distance for joining points would merge the whole body at 1e-5 or miss rounding
    // errors at 1e6.
    for (const float size : {1e-5f, 0.03f, 1.f, 1e6f})
    {
        const auto countCreases = [&](std::vector<Corners<float>> triangles)
        {
            for (auto& triangle : triangles)
                for (Point& corner : triangle)
                    corner = corner * size;
            const Smoothed mesh(MakeSoup(triangles), 20);
            int creases = 0;
            for (std::size_t t = 0; t < mesh.GetTriangleCount(); ++t)
                for (std::size_t k = 0; k < 3; ++k)
                    creases += mesh.IsCreaseEdge(t, k);
            return creases;
        };
        EXPECT_EQ(countCreases(GetCorners(MakeCube<float>({}, 1))), 2 * 12) << size;
        // The triangle a, c, seam has almost no height, so its normal says little about the
        // surface. Only the four outer edges may count, once each as they have a single triangle.
        EXPECT_EQ(countCreases({{a, b, c}, {a, c, seam}, {a, seam, d}, {seam, c, d}}), 4) << size;
    }
}

TEST(SmoothedMesh, TubeIsRoundAboveItsBendAndFacetedBelow)
{
    constexpr int facets = 24;
    // The remainder makes the last facet end on exactly the points where the first begins, which
    // closes the tube.
    const auto at = [](int i, float z)
    {
        const float angle = 2 * std::numbers::pi_v<float> * float(i % facets) / facets;
        return Point(std::cos(angle), std::sin(angle), z);
    };
    std::vector<Corners<float>> triangles;
    for (int i = 0; i < facets; ++i)
        triangles.insert(triangles.end(), {{at(i, 0), at(i + 1, 0), at(i + 1, 1)}, {at(i, 0), at(i + 1, 1), at(i, 1)}});

    // 24 facets bend by 15 degrees each. At 14 every facet keeps four points of its own, 96 in
    // all; at 16 neighbours share them, which leaves 48.
    EXPECT_EQ(Smoothed(MakeSoup(triangles), 14).GetPoints().size(), 4u * facets);
    const Smoothed round(MakeSoup(triangles), 16);
    ASSERT_EQ(round.GetPoints().size(), 2u * facets);
    // The tube has radius 1, so this allows a normal to be about 3.6 degrees off the radius.
    for (std::size_t i = 0; i < round.GetPoints().size(); ++i)
        EXPECT_GT(DotProduct(round.GetNormals()[i], round.GetPoints()[i]), 0.998);
    // Edge 0 of the first triangle lies on the open lower rim; edge 1 is the upright line to the
    // next facet.
    EXPECT_TRUE(round.IsCreaseEdge(0, 0)) << "a border";
    EXPECT_FALSE(round.IsCreaseEdge(0, 1));
}

} // namespace
} // namespace cadcam
