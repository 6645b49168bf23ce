/*
 * Joins the corners of triangle soups into shared points, merges and appends whole meshes, and
 * checks that the triangles stay the same. A soup gives each triangle three points of its own, and
 * building a kxContainerMesh from it joins those within the precision. Merging joins points
 * between meshes, while appending only adds them with shifted indices. A call refused for its
 * units, precision, indices or coordinates must leave the target as it was. MergeMeshPointsByHash
 * groups points by rounded position instead.
 */
#include "cadcam/mesh/MeshMerge.h"
#include "cadcam/mesh/MeshPointMerge.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Random.h"

#include <cmath>
#include <limits>
#include <map>

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;

// Compares in order, so it also fails if the same triangles come out in another order or with
// turned corners.
template <class T>
void ExpectSameTriangles(const std::vector<Corners<T>>& actual, const std::vector<Corners<T>>& expected, T tolerance)
{
    ASSERT_EQ(actual.size(), expected.size());
    for (std::size_t i = 0; i < actual.size(); ++i)
        for (int corner = 0; corner < 3; ++corner)
            ASSERT_TRUE(actual[i][corner].IsTolerantEqual(expected[i][corner], tolerance)) << "triangle " << i;
}

/// Corners on a grid, some of them a little off, so that coordinates of different points nearly agree
/// everywhere.
template <class T>
kxMeshArrays<T> RandomSoup(Random& random, int count, double noise)
{
    const auto coordinate = [&]
    { return T(random.Integer(0, 3) + (random.Flip() ? random.Number(-noise, noise) : 0)); };
    const auto point = [&] { return kxTPoint3d<T>(coordinate(), coordinate(), coordinate()); };
    kxMeshArrays<T> arrays;
    // Counts the stored triangles, since AddTriangle leaves out those without area and a fixed
    // number of calls could end with too few.
    while (int(arrays.triangles->size()) < count)
        AddTriangle<T>(arrays, {point(), point(), point()});
    return arrays;
}

} // namespace

template <class T>
class MeshMergeTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MeshMergeTest, Precisions);

TYPED_TEST(MeshMergeTest, JoinsPointsAndKeepsTriangles)
{
    using T = TypeParam;
    constexpr T tolerance = kxMeshArrays<T>::defaultPrecision;
    Random random(1);
    // Noise of 0.4 tolerances keeps copies of a grid point at most 0.8 apart on each axis, so they
    // join into 4 * 4 * 4 = 64 points at most. With 3 tolerances, copies may stay apart.
    for (const double noise : {0.0, 0.4 * tolerance, 3.0 * tolerance})
        for (int i = 0; i < 20; ++i)
        {
            const kxMeshArrays<T> soup = RandomSoup<T>(random, random.Integer(1, 200), noise);
            const kxContainerMesh<T> mesh(soup, metric);
            ExpectSameTriangles(GetCorners(mesh), GetCorners(soup), tolerance);

            const auto& points = mesh.GetPoints();
            for (std::size_t a = 0; a < points.size(); ++a)
                for (std::size_t b = 0; b < a; ++b)
                    EXPECT_FALSE(points[a].IsTolerantEqual(points[b], tolerance));
            EXPECT_LE(points.size(), noise < tolerance / 2 ? 64 : 3 * soup.triangles->size());
            EXPECT_EQ(soup.points->size(), 3 * soup.triangles->size());
        }
}

TYPED_TEST(MeshMergeTest, EqualPointsBecomeOneInDenseMeshes)
{
    using T = TypeParam;
    // So dense that most points agree with several that don't agree with each other.
    Random random(2);
    std::vector<kxTPoint3d<T>> points;
    const T precision = kxMeshArrays<T>::defaultPrecision;
    for (int i = 0; i < 300; ++i)
        points.push_back(random.Point3d<T>(6 * precision) + kxTPoint3d<T>(16, 16, 16) * precision);
    std::vector<kxTPoint3d<T>> corners;
    std::vector<kxMeshTriangle<T>> triangles;
    for (std::uint32_t i = 0; i < 1000; ++i)
    {
        triangles.push_back({{3 * i, 3 * i + 1, 3 * i + 2}});
        for (int corner = 0; corner < 3; ++corner)
            corners.push_back(points[random.Integer(0, 299)]);
    }
    kxMeshArrays<T> soup;
    // Set directly, not through AddTriangle, which would drop some of these tiny triangles and so
    // break the lookup by i / 3 below.
    soup.points = corners;
    soup.triangles = triangles;
    const kxContainerMesh<T> mesh(soup, metric);
    std::map<std::array<T, 3>, std::uint32_t> indices;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const std::uint32_t index = mesh.GetTriangles()[i / 3].points[i % 3];
        // The first corner at a position stores its index, and each later one with the same
        // coordinates must have the same.
        EXPECT_EQ(indices.try_emplace({corners[i].x, corners[i].y, corners[i].z}, index).first->second, index);
    }
}

TYPED_TEST(MeshMergeTest, JoinsThousandsOfPoints)
{
    using T = TypeParam;
    // A chessboard of separate squares, whose corners four of them share.
    constexpr int side = 70;
    kxMeshArrays<T> soup;
    for (int x = 0; x < side; ++x)
        for (int y = 0; y < side; ++y)
        {
            AddTriangle<T>(soup, {{{T(x), T(y), 0}, {T(x + 1), T(y), 0}, {T(x + 1), T(y + 1), 0}}});
            AddTriangle<T>(soup, {{{T(x), T(y), 0}, {T(x + 1), T(y + 1), 0}, {T(x), T(y + 1), 0}}});
        }
    const kxContainerMesh<T> mesh(soup, metric);
    // The 29400 corners of the soup fall on 71 * 71 = 5041 places.
    EXPECT_EQ(mesh.GetPoints().size(), std::size_t((side + 1) * (side + 1)));
    EXPECT_EQ(GetCorners(mesh), GetCorners(soup));
}

TYPED_TEST(MeshMergeTest, MergesManyMeshes)
{
    using T = TypeParam;
    // A row of cubes, each with a side in common with the next.
    std::vector<misc::kxAutoPointer<kxTMesh<T>>> cubes;
    std::vector<Corners<T>> expected;
    for (int i = 0; i < 5; ++i)
    {
        cubes.emplace_back(new kxTMesh<T>(kxContainerMesh<T>(MakeCube<T>({T(i), 0, 0}, 1), metric)));
        // Each cube has one vertex normal, for the first corner of its first triangle.
        cubes.back()->ChangeNormals().push_back({T(i), 0, 1});
        // The index counts within the cube's own normals. Merging has to shift it, so that the
        // first triangle of cube i still finds (i, 0, 1).
        cubes.back()->ChangeTriangles()[0].normals[0] = 0;
        const auto corners = GetCorners(*cubes.back());
        expected.insert(expected.end(), corners.begin(), corners.end());
    }
    kxTMesh<T> empty(metric);
    cubes.emplace_back(new kxTMesh<T>(empty));

    kxTMesh<T> all(metric);
    EXPECT_FALSE(all.GetBoundingBox().IsInitialized());
    MergeMeshes(all, cubes.begin(), cubes.end());
    EXPECT_EQ(GetCorners(all), expected);
    // Five cubes in a row have six planes of four points; unjoined they would have 40.
    EXPECT_EQ(all.GetPoints().size(), 24u);
    EXPECT_EQ(all.GetBoundingBox(), kx3dBoundingBox<T>({0, 0, 0}, {5, 1, 1}));
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(all.GetNormals()[all.GetTriangles()[12 * i].normals[0]], kxTPoint3d<T>(T(i), 0, 1));

    // One after the other gives the same, also when the target is in the range.
    kxTMesh<T> oneByOne(metric);
    for (const auto& cube : cubes)
        oneByOne.Merge(*cube);
    EXPECT_TRUE(oneByOne.IsEqual(all));
    // The target is also the first of the range and must be counted once. After this call it holds
    // the whole row, so the appending below starts with cubes[1].
    MergeMeshes(*cubes[0], cubes.begin(), cubes.end());
    EXPECT_TRUE(cubes[0]->IsEqual(all));

    kxTMesh<T> appended(metric);
    appended.Append(*cubes[1]);
    appended.Append(*cubes[2]);
    appended.Append(empty);
    // Appending joins nothing, so both cubes keep their 8 points; merging would leave 12.
    EXPECT_EQ(appended.GetPoints().size(), 16u);
    EXPECT_EQ(GetCorners(appended), std::vector<Corners<T>>(expected.begin() + 12, expected.begin() + 36));
    // Index 0 moves by the one normal already there, while -1, a corner without a normal, stays.
    EXPECT_EQ(appended.GetTriangles()[12].normals, (std::array<std::int32_t, 3>{1, -1, -1}));
    appended.Append(appended);
    EXPECT_EQ(appended.GetTriangleCount(), 48u);
}

TYPED_TEST(MeshMergeTest, MergingJoinsPointsThatDifferByRounding)
{
    using T = TypeParam;
    Random random(3);
    const auto soup = [&]
    { return kxContainerMesh<T>(RandomSoup<T>(random, 300, 0.2 * kxMeshArrays<T>::defaultPrecision), metric); };
    kxContainerMesh<T> mesh = soup();
    mesh.Merge(soup());
    // Both meshes hold the same grid with different noise, at most 0.4 tolerances apart on each
    // axis, so no point of the second stays on its own.
    EXPECT_EQ(mesh.GetPoints().size(), 64u);
}

TYPED_TEST(MeshMergeTest, MergingJoinsOnlyPointsOfDifferentMeshes)
{
    using T = TypeParam;
    using Mesh = kxContainerMesh<T>;
    const auto triangle = [](std::vector<kxTPoint3d<T>> points, std::uint32_t last = 2) {
        return Mesh(points, std::vector<kxMeshTriangle<T>>{{{0, 1, last}}}, metric, T(0.01));
    };
    // Two points of this mesh are 0.005 apart, closer than the precision of 0.01, and must still
    // stay separate when it is merged with another.
    const Mesh thin = triangle({{0, 0, 0}, {T(0.005), 0, 0}, {0, 1, 0}});
    const Mesh distant = triangle({{-9, 0, 0}, {-8, 0, 0}, {-7, 1, 0}});

    Mesh two = thin;
    two.Merge(distant);
    EXPECT_EQ(GetCorners(two), (std::vector{GetCorners(thin)[0], GetCorners(distant)[0]}));
    Mesh many = thin;
    many.Merge(std::array{&distant});
    // Meshes given as a range come before the target's own triangles, a single mesh comes after
    // them.
    EXPECT_EQ(GetCorners(many), (std::vector{GetCorners(distant)[0], GetCorners(thin)[0]}));

    // Half a default precision off still counts as the same precision, and the empty mesh takes
    // over that of the mesh it merges.
    Mesh empty(metric, T(0.01) + kxMeshArrays<T>::defaultPrecision / 2);
    EXPECT_THROW(empty.Merge(triangle(thin.GetPoints(), 0xFFFFFFFF)), misc::kxException);
    empty.Append(triangle({}));
    empty.Merge(thin);
    EXPECT_EQ(empty.GetPrecision(), thin.GetPrecision());
}

TYPED_TEST(MeshMergeTest, RefusesWhatDoesNotFitAndChangesNothing)
{
    using T = TypeParam;
    const kxMeshArrays<T> cube = MakeCube<T>({0, 0, 0}, 1);
    kxTMesh<T> mesh(kxContainerMesh<T>(cube, metric));
    const kxTMesh<T> before = mesh;

    const auto other = [&](measures::Units units, T precision)
    {
        kxMeshArrays<T> arrays = cube;
        arrays.precision = precision;
        return misc::kxAutoPointer<kxTMesh<T>>(new kxTMesh<T>(kxContainerMesh<T>(arrays, units)));
    };
    const T precision = kxMeshArrays<T>::defaultPrecision;
    // The first mesh fits and the second doesn't, so a merge that changed its target one mesh at a
    // time would show in the comparison with before.
    std::vector<misc::kxAutoPointer<kxTMesh<T>>> meshes{other(metric, precision),
                                                        other(measures::Units::INCH, precision)};
    EXPECT_CODE(MergeMeshes(mesh, meshes.begin(), meshes.end()), 3512);
    EXPECT_CODE(mesh.Append(*meshes[1]), 3512);
    meshes[1] = other(metric, 3 * precision);
    EXPECT_CODE(MergeMeshes(mesh, meshes.begin(), meshes.end()), 3515);
    meshes[1] = nullptr;
    EXPECT_MESSAGE(MergeMeshes(mesh, meshes.begin(), meshes.end()), L"Accessing KX_NULL pointer");

    using Limits = std::numeric_limits<T>;
    for (const T bad : {Limits::quiet_NaN(), Limits::infinity(), -Limits::infinity()})
    {
        kxMeshArrays<T> arrays = cube;
        EXPECT_CODE(AddTriangle<T>(arrays, {cube.points->at(0), {0, bad, 0}, {5, 5, 5}}), 3514);
        // The cube has 12 triangles of 3 points each; a refused triangle adds none of its corners,
        // not even the good ones.
        EXPECT_EQ(arrays.points->size(), 36u);
        arrays.points.Change()[7].z = bad;
        EXPECT_CODE(mesh.AssignUnified(arrays), 3514);
    }
    kxMeshArrays<T> arrays = cube;
    arrays.triangles.Change()[3].points[1] = 36;
    EXPECT_THROW(mesh.AssignUnified(arrays), misc::kxException);
    EXPECT_TRUE(mesh.IsEqual(before));

    mesh.AssignUnified(kxMeshArrays<T>(1));
    EXPECT_TRUE(mesh.GetPoints().empty());
    EXPECT_EQ(mesh.GetPrecision(), precision);
}

TYPED_TEST(MeshMergeTest, LeavesTrianglesWithoutAreaOut)
{
    using T = TypeParam;
    kxMeshArrays<T> arrays;
    // Half a precision from the first corner, the third falls together with it and the triangle
    // goes; at 3 * near, one and a half, it stays. The first triangle goes because its corners lie
    // on one line.
    const T near = arrays.precision / 2;
    AddTriangle<T>(arrays, {{{0, 0, 0}, {1, 1, 1}, {2, 2, 2}}});
    AddTriangle<T>(arrays, {{{0, 0, 0}, {1, 0, 0}, {near, 0, near}}});
    EXPECT_TRUE(arrays.points->empty());
    AddTriangle<T>(arrays, {{{0, 0, 0}, {1, 0, 0}, {3 * near, 0, 3 * near}}});
    EXPECT_EQ(arrays.triangles->size(), 1u);
}

TYPED_TEST(MeshMergeTest, MergesPointsByPosition)
{
    using T = TypeParam;
    using Point = kxTPoint3d<T>;
    const auto merge =
        [](const std::vector<Point>& points, const std::vector<std::array<std::uint32_t, 3>>& corners, T tolerance)
    {
        std::vector<kxMeshTriangle<T>> triangles;
        for (const auto& triangle : corners)
            triangles.push_back({triangle});
        kxTMesh<T> mesh(points, triangles, metric);
        MergeMeshPointsByHash(mesh, tolerance);
        return mesh;
    };
    const T nan = std::numeric_limits<T>::quiet_NaN();
    const T infinity = std::numeric_limits<T>::infinity();

    // In the order of first use, with the coordinates of the first point of each group; unused points go.
    const std::vector<Point> points{{9, 9, 9}, {1, 0, 0},      {0, T(0.24), 0}, {T(-0.0), T(0.2), 0},
                                    {1, 0, 0}, {0, T(0.26), 0}};
    // Positions are rounded to multiples of 0.5: 0.24 and 0.2 both go to 0, but 0.26 goes to 0.5
    // and stays apart from 0.24 despite the small gap. -0.0 and 0 count as equal. The triangle
    // that collapses to {1, 2, 2} is kept.
    kxTMesh<T> mesh = merge(points, {{5, 4, 3}, {1, 2, 3}}, T(0.5));
    EXPECT_EQ(mesh.GetPoints(), (std::vector<Point>{points[5], points[1], points[3]}));
    EXPECT_EQ(mesh.GetTriangles()[1].points, (std::array<std::uint32_t, 3>{1, 2, 2}));
    // Without a tolerance only equal coordinates join, here points 1 and 4.
    EXPECT_EQ(merge(points, {{5, 4, 3}, {1, 2, 3}}, 0).GetPoints().size(), 4u);

    // NaN equals nothing, so the two NaN points stay apart, while the infinite ones join. A NaN
    // point used by both triangles still maps to one new point.
    mesh = merge({{nan, 0, 0}, {nan, 0, 0}, {infinity, 0, 0}, {infinity, 0, 0}}, {{0, 1, 2}, {3, 0, 1}}, 0);
    EXPECT_EQ(mesh.GetPoints().size(), 3u);
    EXPECT_EQ(mesh.GetTriangles()[1].points, (std::array<std::uint32_t, 3>{2, 0, 1}));

    EXPECT_TRUE(merge(points, {}, 0).GetPoints().empty());
    EXPECT_THROW(merge(points, {{0, 1, 6}}, 0), misc::kxException);
}
