/*
 * Checks the meshes of chain saw blades against areas worked out by hand. MakeSaw builds the
 * blades and puts a small cylindrical holder on them, and MeshTool turns the parts in a mask into
 * triangles, given a chord tolerance and an offset that shrinks the solid. Fixed blades are
 * compared by volume, random ones for being closed and within bounds, and unusable input by the
 * message of its refusal.
 */
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/special/SawingTools.h"
#include "support/Exceptions.h"
#include "support/Random.h"
#include "support/ToolMeshes.h"

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;
constexpr double pi = std::numbers::pi;

/// 2 mm thick.
kxChainSawTool MakeSaw(double corner, bool isRound, bool isTangent, double width, double length, double straight,
                       double upperWidth)
{
    return {CreateHolderFromCylinder(10, 7, metric),
            corner,
            isRound,
            isTangent,
            width,
            2,
            length,
            straight,
            upperWidth,
            metric};
}

TEST(SawingToolMesh, TheBladeHasItsAreaTimesItsThickness)
{
    // The tangents from an apex 10 above the centre of a nose of radius 6 lean by the angle whose
    // sine is 6 / 10.
    const double tilt = std::asin(0.6);
    const struct
    {
        const char* name;
        kxChainSawTool saw;
        // Of the outline. Two corners of radius 5 cut 50 off the rectangle and give back two
        // quarter discs, 12.5 * pi. A round nose makes the blade at least two radii wide, so a
        // width of 1 turns into 20 for a radius of 10. The blade shorter than its nose is a
        // segment of the disc, 5 high.
        double area;
    } cases[] = {
        {"straight", MakeSaw(5, false, false, 20, 100, 100, 20), 2000 - 50 + 12.5 * pi},
        {"wider than its corners", MakeSaw(5, true, false, 20, 100, 100, 20), 2000 - 50 + 12.5 * pi},
        {"tapering", MakeSaw(10, true, false, 1, 100, 60, 10), 50 * pi + 1000 + 600},
        {"tangent flanks that meet", MakeSaw(6, true, true, 1, 16, 1, 1e-9), 36 * (pi / 2 + tilt) + 48},
        {"shorter than its nose", MakeSaw(10, true, false, 1, 5, 5, 10), 100 * pi / 3 - 5 * std::sqrt(75)},
    };
    for (const auto& [name, saw, area] : cases)
    {
        SCOPED_TRACE(name);
        EXPECT_NEAR(GetEnclosedVolume(*MeshTool(saw, CUTTING_PART, 1e-4)), 2 * area, 0.01);
        EXPECT_NEAR(GetEnclosedVolume(*MeshTool<float>(saw, CUTTING_PART, 1e-4)), 2 * area, 0.01);
    }
}

TEST(SawingToolMesh, AnyBladeIsClosedAndStaysInsideItsOffset)
{
    Random random(8);
    for (int n = 0; n < GetCaseCount(300); ++n)
    {
        const double corner = std::pow(10, random.Number(-1, 1.3)), length = random.Number(10, 60);
        // Tangent flanks are tried only where the top clears the nose circle, which is two radii
        // high.
        const bool isTangent = random.Flip() && length > 2 * corner;
        const kxChainSawTool saw = MakeSaw(corner, corner > 1 && random.Flip(), isTangent, 2 * corner + 3, length,
                                           std::min(length, random.Number(1, 70)), random.Number(2, 40));
        // Stays below 1, which is half the thickness and half the smallest upper width, so that
        // something is left of the blade.
        const double offset = random.Flip() ? 0 : random.Number(0, 0.9);
        const auto mesh = MeshTool<float>(saw, CUTTING_PART, std::pow(10, random.Number(-3, 2)), offset);
        ASSERT_TRUE(IsClosedSurface(*mesh)) << n;
        ASSERT_GT(GetEnclosedVolume(*mesh), 0) << n;
        const kx3dBoundingBox<float>& box = mesh->GetBoundingBox();
        ASSERT_TRUE(box.min.IsTolerantEqual(kxTPoint3d<float>(-box.max.x, offset - 1, offset), 1e-5f)) << n;
        ASSERT_LE(box.max.z, float(length)) << n;
    }
}

TEST(SawingToolMesh, TheHolderStandsOnTheExtendedBlade)
{
    const kxChainSawTool saw = MakeSaw(5, false, false, 20, 100, 50, 10);
    EXPECT_EQ(MeshTool(saw, HOLDER_PART)->GetBoundingBox().min.z, 100);
    EXPECT_EQ(MeshTool(saw, HOLDER_PART, 1e-4, 0.5)->GetBoundingBox().min.z, 100.5);
    EXPECT_EQ(MeshTool(saw, NON_CUTTING_PART | ARBOR_PART)->GetTriangleCount(), 0u);
    kxToolMeshCreator<double> creator(1e-4, 0, ALL_TOOL_PARTS, 30);
    saw.AcceptVisitor(creator);
    // The blade of 100, its extension by 30 and the holder of 7.
    EXPECT_EQ(creator.GetMesh()->GetBoundingBox().max.z, 137);
    // The outline counts 20 * 130 = 2600, the full width up to the extended end. The holder adds a
    // cylinder of radius 5 and height 7.
    EXPECT_NEAR(GetEnclosedVolume(*creator.GetMesh()), 2 * (2600 - 50 + 12.5 * pi) + 175 * pi, 0.1);
}

TEST(SawingToolMesh, Refusals)
{
    // Half the thickness is 1 and half the upper width 0.5. The offset of 1.1 uses up the first,
    // 0.6 just the second.
    const kxChainSawTool saw = MakeSaw(5, false, false, 20, 100, 50, 1);
    EXPECT_MESSAGE(MeshTool(saw, CUTTING_PART, 0), L" Profile Tolerance must be greater than zero. ");
    EXPECT_MESSAGE(MeshTool(saw, CUTTING_PART, 0.1, 1.1),
                   L" Blade thickness is not big enough for the coll det tolernace.");
    EXPECT_MESSAGE(MeshTool(saw, CUTTING_PART, 0.1, 0.6),
                   L" Lower/ upper blade width is not big enough for the coll det tolernace.");
    // The end of the upper edge, at (1, 15), lies inside the nose circle around (0, 10), so no
    // tangent can be drawn from it.
    EXPECT_MESSAGE(MeshTool(MakeSaw(10, true, true, 20, 15, 5, 2), CUTTING_PART),
                   L" Tool can not be constructed. The upper tool width is to small for the choosen tool height. ");
    EXPECT_MESSAGE(MeshTool(kxGenericSawingTool(), CUTTING_PART), L"kxSawingToolMeshCreator: Not implemented!");
}

} // namespace
