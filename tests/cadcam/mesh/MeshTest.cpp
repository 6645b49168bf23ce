/*
 * Exercises kxTMesh<double>, mostly on a cube whose corners lie at 0 and 2. The tests change a
 * mesh through its setters, through the arrays that ChangePoints and ChangeTriangles hand out, or
 * through pointers it shares, and then compare box, normals and corners with values worked out
 * afresh. The main rule is about ownership: a mesh built from pointers goes on using those very
 * vectors, while a copied or assigned mesh must be independent of them. Bad indices and matrices
 * without volume have to be refused with the mesh left as it was.
 */
#include "cadcam/mesh/kxTMesh.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Random.h"

#include <cmath>
#include <thread>

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;
using Mesh = kxTMesh<double>;
using Point = kxTPoint3d<double>;
using Box = kx3dBoundingBox<double>;

Mesh Cube()
{
    return kxContainerMesh<double>(MakeCube<double>({0, 0, 0}, 2), metric);
}

/// Expects that all face normals are those of the corners.
void ExpectCurrentNormals(const Mesh& mesh, double tolerance = 0)
{
    // A tolerance of 0 leaves no room for rounding, which suits normals taken straight from the
    // corners. Normals that went through a matrix need some slack.
    for (std::size_t i = 0; i < mesh.GetTriangleCount(); ++i)
        EXPECT_TRUE(mesh.GetTriangleNormal(i).IsTolerantEqual(
            GetFaceNormal(mesh.GetTrianglePoint(i, 0), mesh.GetTrianglePoint(i, 1), mesh.GetTrianglePoint(i, 2)),
            tolerance));
}

} // namespace

TEST(Mesh, ChangesOfACopyReachNobodyElse)
{
    const misc::kxAutoPointer<std::vector<Point>> points(new std::vector<Point>(Cube().GetPoints()));
    const misc::kxAutoPointer<std::vector<kxMeshTriangle<double>>> triangles(
        new std::vector<kxMeshTriangle<double>>(Cube().GetTriangles()));
    const Mesh original(points, triangles, metric);
    // The addresses are compared because the mesh has to adopt the vector, not clone it. The
    // changes below therefore start from storage that has other holders.
    EXPECT_EQ(&original.GetPoints(), points.Get());

    // Lambdas without captures convert to plain function pointers, so such different changes fit
    // into one table.
    const std::vector<void (*)(Mesh&)> changes = {
        [](Mesh& mesh) {
            mesh.SetPoint(0, {9, 9, 9}, true);
        },
        [](Mesh& mesh) { mesh.SetUnits(measures::Units::INCH, false); },
        [](Mesh& mesh) { mesh.ChangeTriangles().pop_back(); },
        [](Mesh& mesh) { mesh.Append(Cube()); },
        [](Mesh& mesh) {
            mesh.Merge(kxContainerMesh<double>(MakeCube<double>({1, 0, 0}, 1), metric));
        },
        [](Mesh& mesh) {
            // Maps x to 2x + 1, so the cube then reaches from 1 to 5 along x.
            mesh.Transform(kxMatrix<double, 4, 4>({2, 0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}));
        },
        [](Mesh& mesh) {
            mesh.SetPointsAndTriangles(std::vector<Point>{{5, 0, 0}}, std::vector<kxMeshTriangle<double>>{{{0, 0, 0}}});
        },
        [](Mesh& mesh) { mesh.UpdateTriangleNormal(0); },
        [](Mesh& mesh) { mesh.Clear(); },
    };
    for (const auto& change : changes)
    {
        Mesh copy = original;
        // Copying and assigning are separate paths, so both get the same change. This one starts
        // out with other units and no points.
        Mesh assigned(measures::Units::INCH);
        assigned = original;
        for (Mesh* mesh : {&copy, &assigned})
        {
            // Asking for the box before the change matters: if the mesh remembers it, a change
            // that fails to discard it shows up as a difference from CalculateBoundingBox below.
            EXPECT_EQ(mesh->GetBoundingBox(), Box({0, 0, 0}, {2, 2, 2}));
            change(*mesh);
            EXPECT_EQ(mesh->GetBoundingBox(), mesh->CalculateBoundingBox());
            EXPECT_TRUE(original.IsEqual(Cube()));
        }
    }
    EXPECT_TRUE(original.IsEqual(Cube()));
}

TEST(Mesh, OnlyPointsOfTrianglesCount)
{
    Mesh mesh = Cube();
    // No triangle uses this ninth point, so the box must still end at 2 and not at 100, and
    // IsEqual must overlook it.
    mesh.ChangePoints().push_back({100, 0, 0});
    EXPECT_EQ(mesh.GetBoundingBox(), Box({0, 0, 0}, {2, 2, 2}));
    EXPECT_TRUE(mesh.IsEqual(Cube()));
    mesh.ChangeTriangles().clear();
    EXPECT_EQ(mesh.GetBoundingBox(), Box());
}

TEST(Mesh, MovedPointsTurnTheirTriangles)
{
    Mesh mesh = Cube();
    Random random(1);
    // A triangle shares its corners with others, so its normal is final only after the last of its
    // three points has moved. With true as third argument the normals have to follow at every
    // step.
    for (std::size_t i = 0; i < mesh.GetPoints().size(); ++i)
        mesh.SetPoint(i, random.Point3d<double>(5), true);
    ExpectCurrentNormals(mesh);
    EXPECT_GT(mesh.GetBoundingBox().GetDiagonal(), 3);
}

TEST(Mesh, RefusesIndicesOutside)
{
    Mesh mesh = Cube();
    using Exception = misc::kxIdxRangeException<std::uint64_t>;
    // The error has to name the greatest valid index, not the count: 7 for eight points. An action
    // that returns normally reaches ADD_FAILURE, and an exception of another type escapes and
    // fails the test.
    const auto expectRange = [](auto action, std::uint64_t maximum, std::uint64_t index)
    {
        try
        {
            action();
            ADD_FAILURE();
        }
        catch (const Exception& error)
        {
            EXPECT_EQ(error.GetMaximumIndex(), maximum);
            EXPECT_EQ(error.GetIndex(), index);
        }
    };
    expectRange([&] { mesh.SetPoint(8, {}, true); }, 7, 8);
    expectRange([&] { mesh.GetPoint(9); }, 7, 9);
    expectRange([&] { mesh.GetTrianglePoint(12, 0); }, 11, 12);
    expectRange([&] { mesh.GetTrianglePoint(0, 3); }, 2, 3);
    expectRange([&] { mesh.GetTriangleNormal(12); }, 11, 12);
    // With no points at all the maximum is reported as 0; an unsigned 0 - 1 would wrap round to a
    // huge number.
    expectRange([&] { Mesh(metric).GetPoint(0); }, 0, 0);
    EXPECT_TRUE(mesh.IsEqual(Cube()));

    // The array takes any index without a check. The 8 is noticed only when the corner is read or
    // the box is computed.
    mesh.ChangeTriangles()[2].points[2] = 8;
    expectRange([&] { mesh.GetTrianglePoint(2, 2); }, 7, 8);
    expectRange([&] { mesh.GetBoundingBox(); }, 7, 8);
    EXPECT_MESSAGE(Mesh(misc::kxAutoPointer<std::vector<Point>>(), Mesh::Triangles(), metric),
                   L"Accessing KX_NULL pointer");
}

TEST(Mesh, NormalsFollowTheSurface)
{
    Random random(2);
    for (int i = 0; i < 100; ++i)
    {
        // Any affine matrix with some volume.
        kxMatrix<double, 4, 4> matrix;
        // Only the upper three rows are filled; the last keeps the 0 0 0 1 of the default matrix,
        // which makes the map affine.
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
                matrix(row, column) = random.Number(-3, 3);
        const double volume = matrix.GetDeterminant();
        // With hardly any volume the inverse grows large, and rounding would exceed the tolerance
        // of 1e-9.
        if (std::abs(volume) < 0.5)
            continue;
        Mesh mesh = Cube();
        mesh.Transform(matrix);
        // The normals of mesh are scaled next just for the comparison, so the way back starts from
        // this untouched copy.
        const Mesh moved = mesh;
        // The inverse transpose leaves out the factor by which the volume grows.
        for (auto& triangle : mesh.ChangeTriangles())
            triangle.normal *= volume;
        // Doubling x, for example, halves the normal of a side across x although its area stays;
        // times the volume of 2 the length is right again. A mirroring matrix has a negative
        // volume, which turns the normal round just as the mirrored corners do.
        ExpectCurrentNormals(mesh, 1e-9);

        mesh = moved;
        mesh.Transform(matrix.GetInverse());
        for (std::size_t k = 0; k < 8; ++k)
            EXPECT_TRUE(mesh.GetPoint(k).IsTolerantEqual(Cube().GetPoint(k), 1e-9));
    }
    Mesh mesh = Cube();
    // The default matrix is the identity. Without its z scale the determinant is 0, so there is no
    // inverse for the normals, and the refusal must come before any point has moved.
    kxMatrix<double, 4, 4> flat;
    flat(2, 2) = 0;
    EXPECT_CODE(mesh.Transform(flat), 7113);
    EXPECT_TRUE(mesh.IsEqual(Cube()));
}

TEST(Mesh, SharesThePointersItWasGivenButNotWithItsCopies)
{
    const misc::kxAutoPointer points(new std::vector<kxTPoint3d<double>>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    const misc::kxAutoPointer triangles(new std::vector<kxMeshTriangle<double>>{{{0, 1, 2}}});
    Mesh mesh(points, triangles, metric);
    const Mesh copy = mesh;
    Mesh assigned(metric);
    assigned = mesh;

    (*points)[1].x = 5;
    // The vector was changed without the mesh being told. The mesh sees 5 as it reads through the
    // shared pointer, while both copies keep 1.
    EXPECT_EQ(mesh.GetPoint(1).x, 5);
    EXPECT_EQ(copy.GetPoint(1).x, 1);
    EXPECT_EQ(assigned.GetPoint(1).x, 1);

    EXPECT_EQ(mesh.GetBoundingBox(), Box({0, 0, 0}, {5, 1, 0}));
    // Writing through the iterator has to reach the shared vector and also outdate the box asked
    // for one line earlier, whose upper z was 0.
    mesh.GetPointsBegin()->z = 2;
    EXPECT_EQ((*points)[0].z, 2);
    EXPECT_EQ(mesh.GetBoundingBox(), Box({0, 0, 0}, {5, 1, 2}));

    // Assignment must let go of the shared vectors instead of writing into them, or the caller's 5
    // would become the 1 of the copy.
    mesh = copy;
    EXPECT_EQ((*points)[1].x, 5);
}

TEST(Mesh, CopiesBetweenNumberTypes)
{
    Mesh source = Cube();
    source.SetPoint(3, {0.1, 1e-39, 2}, false);
    // 1e-39 and -1e-38 both lie under the least normal float, about 1.18e-38. In a normal they are
    // expected to become 0, whereas the point above keeps its 1e-39.
    source.ChangeTriangles()[0].normal = {1e-39, -1e-38, 0.3};
    source.SetUnits(measures::Units::INCH, true);

    kxTMesh<float> target(metric);
    CopyMeshData(source, target);
    EXPECT_EQ(target.GetUnits(), measures::Units::INCH);
    EXPECT_EQ(target.GetPoint(3), kxTPoint3d<float>(0.1f, 1e-39f, 2));
    EXPECT_EQ(target.GetTriangleNormal(0), kxTPoint3d<float>(0, 0, 0.3f));

    // The precision belongs to the target and must survive the copy, so IsEqual fails further down
    // even when all corners agree.
    Mesh back = kxContainerMesh<double>(metric, 0.5);
    CopyMeshData(target, back);
    EXPECT_EQ(back.GetPrecision(), 0.5);
    EXPECT_EQ(back.GetPoint(3).x, double(0.1f));
    EXPECT_FALSE(back.IsEqual(source));
    // Source and target may be the same mesh.
    CopyMeshData(source, source);
    CopyMeshData(source, back);
    EXPECT_FALSE(back.IsEqual(source)) << "because of the precision";
    EXPECT_EQ(GetCorners(back), GetCorners(source));
}

TEST(Mesh, ManyThreadsReadOneMesh)
{
    // No box is asked for here before the threads start, so several of them can be the first to
    // need it at the same moment.
    const Mesh mesh = Cube();
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back(
            [&mesh]
            {
                EXPECT_EQ(mesh.GetBoundingBox(), Box({0, 0, 0}, {2, 2, 2}));
                Mesh own = mesh;
                own.SetPoint(0, {-1, 0, 0}, true);
                EXPECT_EQ(own.GetBoundingBox().min.x, -1);
                EXPECT_TRUE(mesh.IsEqual(Cube()));
            });
    // The threads hold a reference to the local mesh, and destroying a thread that was not joined
    // would end the program.
    for (std::thread& thread : threads)
        thread.join();
}
