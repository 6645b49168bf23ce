/*
 * Runs mesh decimation on generated shapes and checks what has to survive it: open borders,
 * topology, closeness to the old points, colour edges, and the input itself when a call fails. The
 * makers merge equal points first, so that a cube or a tube is joined along its seams before it is
 * decimated. GetBorder and GetEulerNumber then compare the meshes before and after by position and
 * by count, not by point number. Tests on the half-edge form go through ToHalfEdges, and
 * DecimateInRegions gives them several regions in a small mesh. The TEST_P cases run once for each
 * value of vertexMode.
 */
#include "cadcam/mesh/decimation/kxMeshDecimator.h"

#include "cadcam/mesh/MeshPointMerge.h"
#include "cadcam/mesh/decimation/MeshRegions.h"
#include "misc/settings/kxOpenMPParams.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/ProgressListener.h"
#include "support/Random.h"
#include "support/SolidOracle.h"
#include "support/Surfaces.h"

#include <sched.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <map>
#include <set>

using namespace OpenMeshUtils;

// Atomic because the replaced function below reads it on whatever thread calls it. A test that
// sets it has to clear it again, or later tests in the same process would meet refusals too.
static std::atomic<bool> refusesPriorities = false;

/// In place of the C library's, for a system that refuses.
extern "C" int sched_setscheduler(pid_t thread, int policy, const sched_param* parameters) noexcept
{
    // Set in advance, since errno has a meaning only together with a result of -1. If the real
    // system call fails, it puts its own code here.
    errno = EPERM;
    return refusesPriorities ? -1 : int(syscall(SYS_sched_setscheduler, thread, policy, parameters));
}

namespace
{

using Mesh = cadcam::kxTMesh<float>;
using Position = std::array<float, 3>;
using Edges = std::set<std::pair<Position, Position>>;

/// The edges that no triangle runs through the other way. Expects that none is run through twice the same way.
Edges GetBorder(const Mesh& mesh)
{
    // An edge is a pair of positions in the direction its triangle runs through it. Positions stay
    // comparable between two meshes that number their points differently. In a consistently
    // oriented mesh, neighbours run through their common edge in opposite ways, so a failed
    // insertion means a doubled or flipped triangle.
    Edges edges;
    for (const auto& corners : GetCorners(mesh))
        for (int i = 0; i < 3; ++i)
        {
            const auto& [from, to] = std::pair(corners[i], corners[(i + 1) % 3]);
            EXPECT_TRUE(edges.insert({{from.x, from.y, from.z}, {to.x, to.y, to.z}}).second);
        }
    Edges border;
    for (const auto& [from, to] : edges)
        if (!edges.contains({to, from}))
            border.insert({from, to});
    return border;
}

int GetEulerNumber(const Mesh& mesh)
{
    // Points minus edges plus triangles, without counting edges. Each triangle has three sides and
    // inner edges are shared by two, so E = (3F + B) / 2 for B border edges, and P - E + F becomes
    // P - (F + B) / 2. A closed cube of 8 points and 12 triangles gives 8 - 6 = 2, a closed torus
    // gives 0. A point that no triangle uses would falsify the result.
    return int(mesh.GetPoints().size()) - int(mesh.GetTriangleCount() + GetBorder(mesh).size()) / 2;
}

Mesh ToFloat(const cadcam::kxTMesh<double>& source)
{
    Mesh mesh(source.GetUnits());
    CopyMeshData(source, mesh);
    return mesh;
}

/// Its faces have so many squares a side.
Mesh MakeFineCube(unsigned squares)
{
    Mesh cube(measures::Units::METRIC);
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {0.0f, 16.0f})
            cube.Merge(MakeSurface<float>(squares, squares,
                                          [&](double u, double v)
                                          {
                                              cadcam::kxTPoint3d<float> point;
                                              point[axis] = side;
                                              // u and v change places between the two sides of an
                                              // axis, so that opposite faces are wound in opposite
                                              // senses seen along the axis. Without this,
                                              // neighbouring faces would run through their common
                                              // edge the same way and GetBorder would fail.
                                              point[(axis + 1) % 3] = 16.0f * float(side > 0.0f ? u : v);
                                              point[(axis + 2) % 3] = 16.0f * float(side > 0.0f ? v : u);
                                              return point;
                                          }));
    // The six faces come with their own copies of the points along the cube's edges. Until these
    // are merged, every face has an open border. A distance of 0 is enough because the copies have
    // equal coordinates.
    cadcam::MergeMeshPointsByHash(cube, 0.0f);
    return cube;
}

/// A tube with sharp steps, cones and rounded shoulders.
Mesh MakeRandomTurnedPart(Random& random)
{
    std::vector<cadcam::kxTPoint2d<double>> profile{{random.Number(4, 10), 0}};
    for (int i = random.Integer(2, 6); i > 0; --i)
    {
        const auto from = profile.back();
        const double radius = random.Flip() ? from.x : random.Number(4, 10);
        // Only even steps may be flat rings, so two of them never follow each other at one height,
        // where the second could fold back over the first. A ring also needs a new radius, or the
        // step would have no length.
        const bool isLevel = i % 2 == 0 && radius != from.x && random.Flip();
        const double height = from.y + (isLevel ? 0 : random.Number(0.5, 5));
        // The factor k * (4 - k) is 3, 4, 3, 0 for the four points of a step, so the bulge is
        // greatest in the middle, at most 0.3 * 4 = 1.2, and vanishes at the end of the step.
        const double bulge = random.Flip() ? random.Number(0, 0.3) : 0;
        for (int k = 1; k <= 4; ++k)
            profile.emplace_back(std::lerp(from.x, radius, k / 4.0) + bulge * k * (4 - k),
                                 std::lerp(from.y, height, k / 4.0));
    }
    const auto pointAt = [&](double u, double v)
    {
        const auto& [radius, height] = profile[std::size_t(std::lround(v * double(profile.size() - 1)))];
        // The sine of 2 * pi is not exactly 0 in floating point. Taking angle 0 for u = 1 makes
        // the last column equal to the first, so that the merge at distance 0 closes the tube.
        const double angle = u == 1 ? 0 : 2 * std::numbers::pi * u;
        return cadcam::kxTPoint3d<float>(float(radius * std::cos(angle)), float(radius * std::sin(angle)),
                                         float(height));
    };
    Mesh mesh = MakeSurface<float>(unsigned(random.Integer(12, 60)), unsigned(profile.size() - 1), pointAt);
    cadcam::MergeMeshPointsByHash(mesh, 0.0f);
    return mesh;
}

DecimationMesh ToHalfEdges(const Mesh& mesh)
{
    DecimationMesh working;
    ConvertToDecimationMesh(working, mesh);
    return working;
}

/// With regions small enough for a small mesh to have several.
void DecimateInRegions(DecimationMesh& mesh, bool vertexMode, bool finalPass,
                       const kxMeshDecimator::Handler& handler = {})
{
    kxMeshDecimator::DecimateHalfEdgeMesh(&mesh, 0.2f, vertexMode, finalPass, false, 1.04f, 10.0f, 16, 20, 0, 100, 150,
                                          5, handler);
}

class MeshDecimator : public testing::TestWithParam<bool>
{
protected:
    const bool vertexMode = GetParam();
};

} // namespace

INSTANTIATE_TEST_SUITE_P(VertexMode, MeshDecimator, testing::Bool());

TEST_P(MeshDecimator, KeepsTopologyAndBorders)
{
    // Tolerances of 100 are far larger than the shapes, so there only the rules on topology can
    // stop the decimation: the thin torus has to keep its hole and the cube must not collapse. The
    // cube of 16 squares a side starts with 6 * 16 * 16 * 2 = 3072 triangles and has to come down
    // to the 12 it needs, even with a negative tolerance.
    const struct
    {
        Mesh mesh;
        float tolerance;
        std::size_t mostTriangles;
    } cases[] = {{MakeTorusMesh<float>(40.0, 15.0, 100, 50), 0.3f, 5500},
                 {MakeTorusMesh<float>(10.0, 0.5, 60, 12), 100.0f, 200},
                 {ToFloat(MakeWaves(60.0, 50)), 0.1f, 2500},
                 {MakeFineCube(16), -5.0f, 12},
                 {MakeFineCube(4), 100.0f, 12}};
    for (const auto& [original, tolerance, mostTriangles] : cases)
    {
        Mesh mesh = original;
        kxMeshDecimator::DecimateMesh(mesh, tolerance, vertexMode, nullptr);
        EXPECT_LE(mesh.GetTriangleCount(), mostTriangles);
        EXPECT_EQ(GetBorder(mesh), GetBorder(original));
        EXPECT_EQ(GetEulerNumber(mesh), GetEulerNumber(original));
    }
}

TEST_P(MeshDecimator, KeepsOldCornersNearTheNewSurface)
{
    Random random(1);
    for (int round = 0; round < GetCaseCount(30); ++round)
    {
        const float tolerance = float(std::exp(random.Number(-5, -1)));
        const Mesh original = MakeRandomTurnedPart(random);
        Mesh mesh = original;
        kxMeshDecimator::DecimateMesh(mesh, tolerance, vertexMode, nullptr);
        solids::Mesh result(mesh.GetUnits());
        CopyMeshData(mesh, result);
        // Measured one way only, from each old point to the new surface. The allowance of 1 % and
        // 1e-5 is for rounding in float coordinates; tolerances here run from about 0.007 to 0.37.
        for (const auto& point : original.GetPoints())
            ASSERT_LT(solids::ToMesh(solids::Point(point), result), 1.01 * tolerance + 1e-5) << round;
    }
}

TEST_P(MeshDecimator, GivesTheSameOnOneThreadAndOnEight)
{
    std::vector<Mesh> results(2, Mesh(measures::Units::METRIC));
    for (Mesh& result : results)
    {
        kxOpenMPParams::SetThreadCount(&result == &results[0] ? 1 : 8, false);
        DecimationMesh mesh = ToHalfEdges(MakeTorusMesh<float>(40.0, 15.0, 120, 60));
        DecimateInRegions(mesh, vertexMode, true);
        ConvertFromDecimationMesh(mesh, result);
    }
    // Undoes the thread counts set in the loop, which would otherwise stay in force for later
    // tests.
    kxOpenMPParams::ReloadThreadCount();
    EXPECT_TRUE(results[0].IsEqual(results[1]));
    EXPECT_TRUE(GetBorder(results[1]).empty());
}

TEST_P(MeshDecimator, TakesMeshesThatAreNotManifoldInSilence)
{
    Random random(1);
    testing::internal::CaptureStderr();
    for (int i = 0; i < GetCaseCount(200); ++i)
    {
        // Triangles between few points: fins, pinched fans, doubled and flipped faces. Some have a surface round them.
        Mesh mesh = ToFloat(MakeWaves(10.0, 4));
        auto& triangles = mesh.ChangeTriangles();
        // The waves have 5 * 5 = 25 points, so each pick is a valid index. Picks may coincide,
        // which gives triangles without area.
        const auto pick = [&] { return std::uint32_t(random.Integer(0, 24)); };
        for (int k = random.Integer(1, 40); k > 0; --k)
            triangles.insert(triangles.begin() + random.Integer(0, int(triangles.size())), {{pick(), pick(), pick()}});
        Mesh kept = mesh;
        kxMeshDecimator::DecimateMesh(kept, 0.0f, vertexMode, nullptr);
        // With a tolerance of 0 the wavy surface, 32 triangles before the strays were added, has
        // to stay nearly whole.
        EXPECT_GE(kept.GetTriangleCount(), 28u);
        kxMeshDecimator::DecimateMesh(mesh, 5.0f, vertexMode, nullptr);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST_P(MeshDecimator, StopsAtAFaceCount)
{
    // The torus starts with 1600 faces, and a collapse on a closed mesh removes two. The
    // decimation ends at the first count below the target, so 500 gives 498 and 1600 still loses
    // one pair. A target of 0 leaves this curved mesh as it is, though the flat faces of the cube
    // in the next test do lose vertices with it.
    const std::pair<int, std::size_t> cases[] = {{500, 498}, {1600, 1598}, {1602, 1600}, {0, 1600}};
    for (const auto& [target, faces] : cases)
    {
        DecimationMesh mesh = ToHalfEdges(MakeTorusMesh<float>(40.0, 15.0, 40, 20));
        kxMeshDecimator::DecimateToFaceCount(&mesh, target, vertexMode, false);
        EXPECT_EQ(mesh.n_faces(), faces) << target;
    }
}

TEST(kxMeshDecimator, KeepsTheEdgeBetweenTwoColours)
{
    for (const bool ignoresColours : {false, true})
    {
        DecimationMesh mesh = ToHalfEdges(MakeFineCube(8));
        mesh.request_vertex_colors();
        // Points are 2 apart, so the colour changes between the rings at z = 6 and z = 8. These
        // are the only rings less than 2 from z = 7, and each has 4 * 8 = 32 points, which makes
        // the 64 expected below.
        for (const Vertex vertex : mesh.vertices())
            mesh.set_color(vertex, {std::uint8_t(mesh.point(vertex)[2] > 7.0f), 0, 0});
        kxMeshDecimator::DecimateToFaceCount(&mesh, 0, true, ignoresColours);
        const auto atEdge =
            mesh.vertices().count_if([&](Vertex vertex) { return std::abs(mesh.point(vertex)[2] - 7.0f) < 2.0f; });
        EXPECT_EQ(atEdge, ignoresColours ? 0 : 64);
    }
}

TEST(kxMeshDecimator, GoesOnWhereTheSystemRefusesAnotherPriority)
{
    DecimationMesh mesh = ToHalfEdges(MakeTorusMesh<float>(40.0, 15.0, 120, 60));
    refusesPriorities = true;
    EXPECT_NO_THROW(DecimateInRegions(mesh, true, true));
    refusesPriorities = false;
    EXPECT_LT(mesh.n_faces(), 10'000u);
}

TEST(kxMeshDecimator, ReportsProgressAndLeavesTheMeshAloneWhenItFails)
{
    const Mesh original = MakeTorusMesh<float>(400.0, 150.0, 120, 60);
    Mesh mesh = original;
    // Reported percentages start above 30 and end near 60, as checked below, so 0 lies before the
    // whole range and 31 inside it. The same mesh goes through both failures and then the
    // successful run, so each failure has to leave it unchanged.
    for (const double percent : {0.0, 31.0})
    {
        const ProgressListener listener(percent);
        EXPECT_CODE(kxMeshDecimator::DecimateMesh(mesh, 2.0f, true, listener.GetHandler()), 6000);
        EXPECT_TRUE(mesh.IsEqual(original));
    }
    const ProgressListener listener;
    kxMeshDecimator::DecimateMesh(mesh, 2.0f, true, listener.GetHandler());
    const std::vector<double>& percentages = listener.GetPercentages();
    ASSERT_GT(percentages.size(), 2u);
    EXPECT_TRUE(std::ranges::is_sorted(percentages));
    EXPECT_GT(percentages.front(), 30.0);
    EXPECT_NEAR(percentages.back(), 60.0, 1.0);

    cadcam::kxTMesh<double> beyondFloat = MakeWaves(10.0, 3);
    // Beyond the greatest float, about 3.4e38, so the points cannot be converted. The call has to
    // fail before it writes anything back.
    beyondFloat.ChangePoints()[5].z = 1e300;
    EXPECT_CODE(kxMeshDecimator::DecimateMesh(beyondFloat, 0.1, true, nullptr), 3514);
    EXPECT_EQ(beyondFloat.GetPoint(5).z, 1e300);

    Mesh empty(measures::Units::INCH);
    kxMeshDecimator::DecimateMesh(empty, 0.1f, true, nullptr);
    EXPECT_TRUE(empty.IsEqual(Mesh(measures::Units::INCH)));
}

TEST(MeshRegions, NeverTouchAndOnlyTheirInsidesChangeWithoutAFinalPass)
{
    DecimationMesh mesh = ToHalfEdges(MakeTorusMesh<float>(40.0, 15.0, 120, 60));
    mesh.update_normals();
    const Partition partition = PartitionIntoRegions({.regionMinVertices = 20, .regionMinCapacity = 0}, mesh);
    EXPECT_GE(partition.regions.size(), 10u);
    std::set<Point> between;
    for (const Vertex vertex : mesh.vertices())
        for (const Vertex neighbour : mesh.vv_range(vertex))
            if (partition.GetRegion(vertex) != partition.GetRegion(neighbour))
            {
                // Where neighbours differ in region, the smaller number has to be the unassigned
                // one, so two regions never share an edge. Both ends of such an edge are
                // collected, since the loops meet it from either side.
                ASSERT_EQ(std::min(partition.GetRegion(vertex), partition.GetRegion(neighbour)), Partition::unassigned);
                between.insert(mesh.point(vertex));
            }

    DecimateInRegions(mesh, true, false);
    EXPECT_LT(mesh.n_vertices(), 6000u);
    // The old positions are looked for among the remaining vertices, because vertex numbers need
    // not survive the decimation. Whatever stays in the set was moved or removed between the
    // regions.
    for (const Vertex vertex : mesh.vertices())
        between.erase(mesh.point(vertex));
    EXPECT_TRUE(between.empty());
}
