/*
 * Checks the solid that kxCylinderPolyLineIntersection makes from a closed profile, a radius and
 * limits. Random profiles are compared with a volume summed here from thin level slices. Further
 * cases cover the input it refuses, growing and shrinking, and the meshes it writes to files.
 */
#include "cadcam/mesh/kxCylinderPolyLineIntersection.h"
#include "support/Exceptions.h"
#include "support/Random.h"
#include "support/SolidMeshes.h"
#include "support/TemporaryFolder.h"

using namespace cadcam;

namespace
{

using Mesher = intersect::kxCylinderPolyLineIntersection;
using PolyLine = kx2dPolyLine<double>;

constexpr double unlimited = 1e308;
const PolyLine bar({{0, -5}, {20, -5}, {20, 5}, {0, 5}, {0, -5}});

kxTMesh<double> MeshOf(const Mesher& mesher)
{
    // The mesher hands its mesh out through the pointer; returning a copy lets the result outlive
    // a temporary mesher.
    misc::kxAutoPointer<kxTMesh<double>> mesh;
    mesher.GetResultingMesh(mesh);
    return *mesh;
}

/// The length of a horizontal within the profile.
double GetWidthAt(const PolyLine& profile, double z)
{
    // Adds x where an edge crosses the level upwards and subtracts it where one crosses downwards;
    // bar at z = 0 gives 20 - 0 = 20. The half-open test counts an outline that passes through a
    // corner on the level once. It also leaves level edges out, which keeps b.y - a.y from being
    // 0.
    double width = 0;
    const auto& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
        if (const auto a = points[i - 1], b = points[i]; (a.y < z) != (b.y < z))
            width += (a.x + (b.x - a.x) * (z - a.y) / (b.y - a.y)) * (a.y < z ? 1 : -1);
    return std::abs(width);
}

} // namespace

TEST(CylinderPolyLineIntersection, IsClosedAndHasTheVolumeOfItsSlices)
{
    Random random(5);
    for (int i = 0; i < GetCaseCount(100); ++i)
    {
        // Stars with whole coordinates: concave, with level edges and with corners on the levels of the bands.
        PolyLine profile;
        const int corners = random.Integer(4, 9);
        for (int corner = 0; corner < corners; ++corner)
        {
            // Odd and even runs turn opposite ways, so both windings are tested.
            const double angle = (i % 2 ? 2 : -2) * std::numbers::pi * corner / corners;
            const double length = random.Number(4, 10);
            profile.GetPoints().emplace_back(std::round(2 * length * std::cos(angle)),
                                             std::round(length * std::sin(angle)));
        }
        profile.Close();
        const double reach = std::max(profile.GetBoundingBox().max.y, -profile.GetBoundingBox().min.y);
        const double excess = random.Flip() ? 0 : random.Number(0, 5);
        const double low = random.Flip() ? -unlimited : random.Number(-8, 2);
        // At least 0.5 above low, so the two limits don't leave an empty range.
        const double high = random.Flip() ? unlimited : std::max(low, -2.0) + random.Number(0.5, 8);
        const double zLow = random.Flip() ? unlimited : random.Number(1, 8);
        const double zHigh = random.Flip() ? unlimited : random.Number(1, 8);
        const auto mesh = MeshOf(Mesher(profile, 0.001, reach + excess, high, low, -zLow, zHigh));

        constexpr int slices = 4000;
        const double bottom = -std::min(zLow, reach);
        const double step = (std::min(zHigh, reach) - bottom) / slices;
        double volume = 0;
        for (int slice = 0; slice < slices; ++slice)
        {
            const double z = bottom + (slice + 0.5) * step;
            // Each wall is a cylinder of radius reach + excess, moved inwards by excess. With
            // reach 10 and excess 5, the level z = 9 gives sqrt(225 - 81) - 5 = 7.
            const double half = std::sqrt(std::pow(reach + excess, 2) - z * z) - excess;
            // Where the limits lie wholly beyond a wall, the difference is negative and must count
            // as 0.
            volume += step * GetWidthAt(profile, z) * std::max(0.0, std::min(half, high) - std::max(-half, low));
        }
        ASSERT_TRUE(IsClosedSurface(mesh) && DoNormalsFollowCorners(mesh)) << i;
        ASSERT_NEAR(GetEnclosedVolume(mesh), volume, 0.002 * volume + 0.3) << i;
    }
}

TEST(CylinderPolyLineIntersection, RefusesWhatItCannotMesh)
{
    const auto mesh = [](const PolyLine& profile, double tolerance, double radius)
    { return MeshOf(Mesher(profile, tolerance, radius, -unlimited, unlimited, unlimited, unlimited)); };
    EXPECT_THROW(mesh(bar, 0, 5), Mesher::ToleranceException);
    EXPECT_THROW(mesh(bar, 2, 5), Mesher::StepSizeException);
    EXPECT_THROW(mesh(bar, 1e-14, 5), misc::kxException);
    EXPECT_MESSAGE(mesh(bar, 0.01, 4),
                   L"For this profile the radius must be at least 5.000000 . You have inserted 4.000000");
    // 0.005 short of the needed radius 5 is within the tolerance, so the mesh is made and still
    // reaches the full height.
    EXPECT_NEAR(mesh(bar, 0.01, 4.995).GetBoundingBox().max.y, 5, 1e-12);
    EXPECT_CODE(mesh(PolyLine({{0, 0}, {1, 0}, {1, 1}}), 0.01, 0), 2192);
    EXPECT_CODE(mesh(PolyLine(), 0.01, 0), 2190);
}

TEST(CylinderPolyLineIntersection, ShrinksNoMoreThanItGrewAndWritesItsMeshes)
{
    Mesher mesher(bar, 0.01, 0, -unlimited, unlimited, unlimited, unlimited);
    mesher.Grow(2);
    // Shrinking by more than was grown has no effect. Of the growth of 2, the next call leaves 1
    // on each side: 10 + 2 * 1 = 12.
    mesher.Shrink(3);
    mesher.Shrink(1);
    EXPECT_NEAR(MeshOf(mesher).GetBoundingBox().GetSizeY(), 12, 1e-12);

    const TemporaryFolder folder;
    mesher.WriteAllMeshes(misc::kxFileName(folder() + L"/"));
    for (const char* name : {"kxvRootMeshPositiveHalf.stl", "kxvUnionMesh.stl", "kxvResultingMesh.stl"})
        EXPECT_NE(folder.Read(name).find("vertex"), std::string::npos) << name;
}
