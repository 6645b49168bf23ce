/*
 * Checks the meshes of tools that are made by revolving an outline. Volumes are compared with an
 * integral over the outline or with values worked out by hand, and surfaces must be closed, also
 * after shrinking has split a holder. Further tests cover holders given as meshes, the profile
 * behind a mesh, wire tools, and a creator that is used as a visitor and keeps its last result.
 */
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"

#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/special/kxWireTool.h"
#include "support/Exceptions.h"
#include "support/RandomRevolvedTools.h"
#include "support/RevolvedToolOutline.h"
#include "support/ToolMeshes.h"

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;
constexpr double pi = std::numbers::pi;

// Adds up discs of area pi * r * r, taking the radius in the middle of each slice. An empty range
// gives 0.
double Integrate(const RevolvedToolOutline& outline, std::int32_t parts, double from, double to)
{
    constexpr int slices = 4000;
    double sum = 0;
    for (int i = 0; i < slices; ++i)
        sum += std::pow(outline.GetRadius(from + (i + 0.5) * (to - from) / slices, parts), 2);
    return pi * sum * (to - from) / slices;
}

template <class T>
void ExpectSolidsOfTheirOutline(const RevolvedTools& tools)
{
    for (const auto& tool : tools)
        for (const std::int32_t parts : {CUTTING_PART, ALL_TOOL_PARTS})
        {
            SCOPED_TRACE(testing::Message() << "type " << int(tool->GetType()) << ", parts " << parts);
            const RevolvedToolOutline outline(*tool);
            const double flute = tool->GetFluteLength();
            // The range is divided at 0 and at the end of the flutes, where the radius can jump,
            // so that no slice straddles a jump.
            const double volume = Integrate(outline, parts, outline.GetBottom(), 0) +
                                  Integrate(outline, parts, 0, flute) +
                                  Integrate(outline, parts, flute, outline.GetTop());
            const auto mesh = MeshTool<T>(*tool, parts, tool->GetDiameter() / 2000);
            EXPECT_TRUE(IsClosedSurface(*mesh));
            EXPECT_NEAR(GetEnclosedVolume(*mesh), volume, 0.006 * volume);
        }
}

TEST(RevolvedToolMesh, IsAClosedSolidWithTheVolumeOfTheOutline)
{
    ExpectSolidsOfTheirOutline<double>(MakeDefaultRevolvedTools());
    Random random(1);
    for (int i = 0; i < GetCaseCount(1); ++i)
        ExpectSolidsOfTheirOutline<float>(MakeOddRevolvedTools(random));
}

TEST(RevolvedToolMesh, AMeshHolderStandsOnTheTopOfTheArborInTheUnitsOfTheTool)
{
    // The box is given in inches but the mill in millimetres, so its half width of 1 must become
    // 25.4.
    const kxTool::Holder holder(kxMeshSolidDefinition<double>(
        kxMeshFactory<double>::CreateBoxMesh({-1, -1, 0}, {1, 1, 1}, measures::Units::INCH)));
    const kxEndMill mill(10, holder, 40, 20, CreateArborFromPoints({{5, 5}, {6, 15}}, metric), metric);
    kxRevolvedToolMeshCreator<float> creator(mill, 0.01f, 0, HOLDER_PART);
    // The second call must give the same mesh; scaling or lifting the holder again would show
    // here.
    for (int call = 0; call < 2; ++call)
    {
        const auto mesh = creator.GetMesh();
        // The holder stands at 55: the mill is 40 long and the arbor's outline ends 15 above it.
        EXPECT_TRUE(mesh->GetBoundingBox().min.IsTolerantEqual({-25.4f, -25.4f, 55}, 1e-4f));
        EXPECT_EQ(mesh->GetTriangleCount(), 12u);
    }
    // The cutting part is a cylinder of radius 5 and height 20, so 500 * pi. The box holds 2 * 2 *
    // 1 cubic inches.
    EXPECT_NEAR(GetEnclosedVolume(*MeshTool(mill, CUTTING_PART | HOLDER_PART)), 500 * pi + 4 * std::pow(25.4, 3), 1);
    EXPECT_EQ(MeshTool(mill, 0)->GetTriangleCount(), 0u);
}

TEST(RevolvedToolMesh, AHolderThatShrinkingTearsApartKeepsItsRim)
{
    using Points = kx2dPolyLine<double>::Points;
    // The outlines are pairs of radius and height. Each has a part only 1 thick, which is used up
    // once 0.5 is taken off both sides, while the rim out to radius 20 is thick enough for the
    // largest offset, 1.9.
    const std::pair<const char*, Points> holders[] = {
        {"wheel", {{0, 0}, {20, 0}, {20, 5}, {15, 5}, {15, 1}, {5, 1}, {5, 5}, {0, 5}}},
        {"dish whose floor vanishes", {{0, 0}, {20, 0}, {20, 5}, {15, 5}, {15, 1}, {0, 1}}},
        {"bell", {{0, 4}, {15, 4}, {15, 0}, {20, 0}, {20, 5}, {0, 5}}},
        {"waisted sleeve", {{9, 0}, {20, 0}, {20, 4}, {10, 4}, {10, 8}, {20, 8}, {20, 12}, {9, 12}, {9, 0}}}};
    for (const auto& [name, points] : holders)
        for (const double offset : {0.3, 0.5, 0.7, 1.0, 1.9})
            for (const std::int32_t parts : {HOLDER_PART, ALL_TOOL_PARTS})
            {
                SCOPED_TRACE(testing::Message() << name << " by " << offset << ", parts " << parts);
                const kxTool::Holder holder(kxRevolvedSolidDefinition<double>(kx2dPolyLine<double>(points), metric));
                const kxEndMill mill(10, holder, 30, 20, CreateArborFromCylinder(20, 10, metric), metric);
                const auto mesh = MeshTool(mill, parts, 0.01, offset);
                EXPECT_TRUE(IsClosedSurface(*mesh));
                // The rim must survive, moved inwards by the offset and no more than a small
                // allowance. The next limit shows that it did shrink: the smallest offset, 0.3,
                // already gives 19.7.
                EXPECT_GT(mesh->GetBoundingBox().max.x, 20 - offset - 0.02);
                EXPECT_LT(mesh->GetBoundingBox().max.x, 19.8);
            }
}

TEST(RevolvedToolMesh, ASleeveRoundTheShankIsABodyOfItsOwn)
{
    const kx2dPolyLine<double> ring({{6, -15}, {10, -15}, {10, 0}, {6, 0}, {6, -15}});
    const kxEndMill mill(10, kxTool::Holder(kxRevolvedSolidDefinition<double>(ring, metric)), 40, 20,
                         kxTool::Arbor(metric), metric);
    // The mill has 25 * 40 = 1000 times pi. The ring has (100 - 36) * 15 = 960 times pi, and with
    // a gap of 1 round the shank the two don't touch.
    EXPECT_NEAR(GetEnclosedVolume(*MeshTool(mill, ALL_TOOL_PARTS, 0.001)), (1000 + 960) * pi, 1);
    // A profile is a single polyline, which can't describe two separate bodies.
    EXPECT_CODE(kxRevolvedToolMeshCreator<double>(mill, 0.001, 0, ALL_TOOL_PARTS).GetProfile(), 2179);
}

TEST(RevolvedToolMesh, CanFaceInwards)
{
    const kxEndMill mill(10, kxTool::Holder(metric), 40, 20, kxTool::Arbor(metric), metric);
    const kxRevolvedToolMeshCreator<double> creator(mill, 0.001, 1, NON_CUTTING_PART);
    // Shrinking by 1 takes the radius from 5 to 4 but leaves the heights 20 and 40 alone.
    EXPECT_EQ(creator.GetProfile(), kx3dPolyLine<double>({{0, 0, 20}, {4, 0, 20}, {4, 0, 40}, {0, 0, 40}}));
    // Triangles that face inwards make the enclosed volume negative: 16 * 20 = 320 times pi.
    EXPECT_NEAR(GetEnclosedVolume(*creator.GetMesh(true)), -320 * pi, 0.1);
}

TEST(ToolMeshCreator, AWireEndsInABallUnlessItIsInfinite)
{
    const auto endless = MeshTool(kxWireTool(6, 10, metric, true), ALL_TOOL_PARTS, 0.001);
    EXPECT_NEAR(endless->GetBoundingBox().min.z, -10000, 1e-6);
    // The radius is 3, so 180000 * pi stands for a length of 20000, from -10000 to 10000.
    EXPECT_NEAR(GetEnclosedVolume(*endless), 180000 * pi, 200);
    // The ball lies within the length of 10: a cylinder of height 7 has 63 * pi and the half ball
    // of radius 3 has 18 * pi.
    EXPECT_NEAR(GetEnclosedVolume(*MeshTool(kxWireTool(6, 10, metric, false), ALL_TOOL_PARTS, 0.001)), 81 * pi, 0.1);
}

TEST(ToolMeshCreator, KeepsTheLastToolThatItCouldVisit)
{
    kxToolMeshCreator<double> creator(0.01, 1.5, CUTTING_PART);
    EXPECT_MESSAGE(creator.GetMesh(), L"Accessing KX_NULL pointer");
    const kxBullMill mill;
    mill.AcceptVisitor(creator);
    // Neither the reamer nor the abstract base class can be meshed. Both calls throw, and the mesh
    // of the mill must outlast them, with its radius of 3.5 after shrinking by 1.5.
    EXPECT_THROW(kxReamer().AcceptVisitor(creator), misc::kxException);
    EXPECT_MESSAGE(creator.Visit(static_cast<const kxTool&>(mill)), L"Abstract class passed in ToolMeshCreator");
    EXPECT_DOUBLE_EQ(creator.GetMesh()->GetBoundingBox().max.x, 3.5);
}

} // namespace
