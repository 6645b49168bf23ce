/*
 * Offsets solids and whole generic tools and turns them into shapes, checking the results by
 * boxes, volumes and sampled points. The fixture collects the debug output, because several
 * services report a fallback or a missing feature there and the tests compare those lines too.
 * Lines gather over a whole test, so a check of the full list has to come before further calls
 * that log. Solids go through the Offset helper, which also makes sure that the kind of solid
 * stays the same.
 */
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/generic/kxGenericToolOffsetter.h"
#include "cc/convert/generic/kxGenericToolToShapesConverter.h"
#include "cc/convert/generic/kxSolidDefinitionOffsetter.h"
#include "platform/Messages.h"
#include "standins/kxVolumex/StandIn.h"
#include "support/SolidMeshes.h"
#include "support/Tools.h"

#include <gmock/gmock.h>

using namespace cadcam;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

using Box = kx3dBoundingBox<double>;
using Revolved = kxRevolvedSolidDefinition<double>;
using Wire = kxWireSolidDefinition<double>;
using Converter = kxGenericToolToShapesConverter;

class GenericToolServices : public testing::Test
{
protected:
    void SetUp() override
    {
        // The messages are narrowed character by character, which keeps plain ASCII text intact.
        platform::SetDebugOutput([this](const std::wstring& line) { lines.emplace_back(line.begin(), line.end()); });
    }
    // The sink holds a pointer to this fixture. Left in place, it would write into a destroyed
    // list at the next message of a later test.
    void TearDown() override { platform::SetDebugOutput({}); }

    std::vector<std::string> lines;
};

template <class Solid>
Solid Offset(const Solid& solid, double offset)
{
    // The cast to a reference throws if the result is another kind of solid. The solid is returned
    // as a copy, since the offsetter's own result ends with this statement.
    return dynamic_cast<const Solid&>(*kxSolidDefinitionOffsetter::Offset(solid, offset, 0.001));
}

Box GetBox(const kxSolidDefinition<double>& solid)
{
    Box box;
    return solid.GetBoundingBox(box);
}

void ExpectBox(const Box& box, const Box& expected, double tolerance = 1e-9)
{
    EXPECT_LE((box.min - expected.min).Length(), tolerance);
    EXPECT_LE((box.max - expected.max).Length(), tolerance);
}

} // namespace

// One test, since the library can't be unloaded again.
TEST_F(GenericToolServices, MeshIsOffsetOnlyWithTheSimulationLibrary)
{
    const kxMeshSolidDefinition<double> cube(kxMeshFactory<double>::CreateBoxMesh({-1, -2, -3}, {1, 2, 3}, metric));
    // Without the library the very same mesh is handed on, not a copy, even though an offset of 1
    // was asked for.
    EXPECT_EQ(Offset(cube, 1.0).GetMeshPtr().Get(), cube.GetMeshPtr().Get());
    EXPECT_THAT(
        lines, ElementsAre(
                   "kxSolidDefinitionOffsetter::kxSolidDefinitionOffsetterVisitor::Visit:\tkxMeshSolidDefinition ...\n",
                   HasSubstr("lib not available"), HasSubstr("original mesh is used")));

    // This has to follow the checks above, because from here on the library stays loaded.
    StandInState& standIn = LoadVolumexStandIn();
    ExpectBox(GetBox(Offset(cube, 1.0)), {{-2, -3, -4}, {2, 3, 4}});
    // The library is given 0.01, not the 0.001 that the Offset helper passes in.
    EXPECT_FLOAT_EQ(standIn.tolerance, 0.01f);
    EXPECT_FLOAT_EQ(standIn.scaledTolerance, 0.6f);
    standIn.failsToOffset = true;
    EXPECT_MESSAGE(Offset(cube, 1.0), L"Accessing KX_NULL pointer");
    // Also after a failed offset no object of the library may be left over.
    EXPECT_EQ(standIn.objectCount, 0);
}

TEST_F(GenericToolServices, RevolvedSolidHoldsAllWithinTheOffset)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        const kx2dContour<double> profile = MakeRandomHolderProfile(random);
        // The first round takes 0 so that a solid without any offset is sure to be covered.
        const double offset = i == 0 ? 0.0 : random.Number(-0.1, 2.0);
        const Section source(profile);
        const Section result(Offset(Revolved(profile, metric), offset).GetProfile());
        const auto contains = [&](const Section::Point& point) { return result.GetDistance(point) <= 0.0; };
        // An outer corner may reach further than the offset itself: for 1.0 material may extend up
        // to 2.3. For a negative offset the larger value is the offset, as with -0.1 against
        // -0.23, so no extra is granted.
        ASSERT_TRUE(source.IsOffset(contains, offset, std::max(2.3 * offset, offset), 0.001, random, 100))
            << source.Describe();
    }
    // A solid without a profile comes back equal instead of being refused.
    EXPECT_EQ(Offset(Revolved(metric), 1.0), Revolved(metric));
}

TEST_F(GenericToolServices, ProfileWithAGapIsOffsetByTheFallback)
{
    // Setting a profile closes its gaps. Rounding can still leave one, as this does.
    Revolved cylinder(ProfilePen().Line(5, 0).Line(5, 10).Line(0, 10).Get(), metric);
    // The contour is changed behind the back of the solid, since its setter would close the gap.
    // The last line now starts 1e-13 above the end of the wall.
    auto& elements = const_cast<kx2dContour<double>&>(cylinder.GetProfile()).ChangeElements();
    elements.back() = MakeLine<double>({5, 10 + 1e-13}, {0, 10});

    ExpectBox(GetBox(Offset(cylinder, 1.0)), {{-6, -6, -1}, {6, 6, 11}}, 0.002);
    // Checked ahead of the second offset, which would add lines of its own.
    EXPECT_THAT(lines, ElementsAre(HasSubstr("kxRevolvedSolidDefinition ..."), HasSubstr("-> FALLBACK")));
    ExpectBox(GetBox(Offset(cylinder, -1.0)), {{-4, -4, 1}, {4, 4, 9}}, 0.002);
}

TEST_F(GenericToolServices, TurningHoldersAreRefusedWithAWarning)
{
    EXPECT_CODE(Offset(kxTurningSolidDefinition<double>(metric), 1.0), 2030);
    EXPECT_CODE(Offset(kxContourTurningSolidDefinition<double>(metric), 1.0), 3414);
    kxSolidDefinitionOffsetter::kxSolidDefinitionOffsetterVisitor visitor(1.0, 0.01);
    // The cast picks the overload for the base class, which a revolved solid would otherwise not
    // reach.
    EXPECT_CODE(visitor.Visit(static_cast<const kxSolidDefinition<double>&>(Revolved(metric))), 2177);
    EXPECT_FALSE(visitor.GetResult());
    // Each refused holder leaves two lines, its name and the warning, and the base class leaves
    // one.
    EXPECT_THAT(lines, ElementsAre(HasSubstr("\tkxTurningSolidDefinition ..."), HasSubstr("NOT yet implemented"),
                                   HasSubstr("\tkxContourTurningSolidDefinition ..."), HasSubstr("NOT yet implemented"),
                                   HasSubstr("base class")));
}

TEST_F(GenericToolServices, PrismGrowsOnAllSidesWhicheverWayItIsExtruded)
{
    for (const double depth : {4.0, -4.0})
    {
        const auto prism = MakePrism({0, 0}, {5, 8}, depth);
        // A depth of -4 puts the far end on the other side of the profile plane, so the offset
        // along the extrusion has to follow its sign. The box then grows by 1 on each side either
        // way.
        ExpectBox(GetBox(Offset(prism, 1.0)), GetBox(prism).Inflate(1, 1, 1));
        ExpectBox(GetBox(Offset(prism, -1.0)), GetBox(prism).Inflate(-1, -1, -1));
        // The height alone makes the prism vanish: 4 - 2 * 2.2 is below 0, while the sides of 5
        // and 8 would still leave 0.6 and 3.6.
        EXPECT_TRUE(Offset(prism, -2.2).GetProfileData().profiles.empty());
    }

    // Leaning by 45 degrees its walls move by the root of 2 within the plane, which itself moves down the slope.
    auto slanted = MakePrism({0, 0}, {5, 8}, -4.0);
    slanted.Set3dPointMember(kx3dPoint<double>(4, 0, 4));
    EXPECT_NEAR(Offset(slanted, 1.0).GetProfilesBoundingBox().max.x, 5.0 - 1.0 + std::sqrt(2.0), 1e-9);
}

TEST_F(GenericToolServices, WireGetsThinnerByAPositiveOffset)
{
    // The first value is a diameter, so it changes by twice the offset, from 10 to 12, and against
    // the sign used for other solids. The length of 7 stays.
    EXPECT_EQ(Offset(Wire(10, 7, metric, false), -1.0), Wire(12, 7, metric, false));
    EXPECT_EQ(Offset(Wire(10, 0, metric, true), 1.0), Wire(8, 0, metric, true));
    // 10 - 2 * 5 leaves no diameter, which is refused rather than returned as an empty wire.
    EXPECT_CODE(Offset(Wire(10, 7, metric, false), 5.0), 2173);
    // The length of 0 that passed above with true is refused with false.
    EXPECT_CODE(Offset(Wire(10, 0, metric, false), 1.0), 2173);
}

TEST_F(GenericToolServices, OffsetToolKeepsItsPlacements)
{
    Random random(1);
    const auto tool = MakeRandomTool<kxGenericTool>(random);
    const auto grown = kxGenericToolOffsetter::Offset(tool, 1.0, 0.01);
    // The first and the last message belong to the tool as a whole, so those of the single parts
    // in between are not compared.
    EXPECT_THAT(lines.front(), HasSubstr("offsetting not yet fully implemented"));
    EXPECT_THAT(lines.back(), HasSubstr("gap closing NOT yet implemented"));
    const auto expectGrown = [](const auto& parts, const auto& sources)
    {
        ASSERT_EQ(parts.size(), 1u);
        // The placement stays although the part grows by 1 at both ends, so its lower end comes to
        // lie 1 below the old one.
        EXPECT_EQ(parts[0].placement.Get(), sources[0].placement.Get());
        EXPECT_NEAR(parts[0].part->GetHeight(), sources[0].part->GetHeight() + 2.0, 1e-9);
    };
    expectGrown(grown->GetHolders(), tool.GetHolders());
    expectGrown(grown->GetArbors(), tool.GetArbors());
    expectGrown(grown->GetNonCuttingParts(), tool.GetNonCuttingParts());
    expectGrown(grown->GetCuttingParts(), tool.GetCuttingParts());
}

TEST_F(GenericToolServices, PartBecomesShapesWhereItCanAndElseOneMesh)
{
    kxMatrix<double, 4, 4> lift;
    // Only the shift along z is set, and the rest of the matrix keeps its initial values.
    lift(2, 3) = 10.0;
    // The wire of diameter 2 and length 5 has a ball as its tip. With the lift the ball spans 10
    // to 12, and the cylinder starts at the ball's centre at 11 and ends at 15.
    const auto wire = Converter::ConvertSolidDefinition<double>(Wire(2, 5, metric, false), lift);
    ASSERT_EQ(wire->GetSize(), 2u);
    ExpectBox(dynamic_cast<const kxSphere<double>&>(**wire->begin()).GetBoundingBox(), {{-1, -1, 10}, {1, 1, 12}});
    ExpectBox(dynamic_cast<const kxCylinder<double>&>(**++wire->begin()).GetBoundingBox(), {{-1, -1, 11}, {1, 1, 15}});
    EXPECT_EQ(Converter::ConvertSolidDefinition<float>(Wire(2, 5, metric, true), lift)->GetSize(), 1u);

    // The arc bulges out between two equal radii, and that has no shape. The whole part then
    // becomes one mesh, including the cylinder below the arc.
    const Revolved barrel(ProfilePen().Line(4, 0).Line(4, 2).Arc(4, 12, 40).Line(0, 12).Get(), metric);
    kxMatrix<double, 4, 4> mirror;
    // Mirroring leaves a body of revolution where it was but reverses the winding of its
    // triangles.
    mirror(0, 0) = -1.0;
    const auto meshes = Converter::ConvertSolidDefinition<double>(barrel, mirror);
    ASSERT_EQ(meshes->GetSize(), 1u);
    EXPECT_NEAR(GetEnclosedVolume(dynamic_cast<const kxTMesh<double>&>(**meshes->begin())) /
                    GetRevolvedVolume(barrel.GetProfilePolyLine()),
                1.0, 0.01);
}

TEST_F(GenericToolServices, ShapesOfAToolFillItsPartsWhereTheyArePlaced)
{
    Random random(2);
    for (int i = 0; i < GetCaseCount(10); ++i)
    {
        const auto tool = MakeRandomTool<kxGenericTool>(random);
        std::array<kx3dShapeList<double>, Converter::listCount> lists;
        Converter::Convert<double>(tool, lists);
        EXPECT_EQ(lists[Converter::cuttingParts].GetSize(), 1u);

        const auto& [part, placement] = tool.GetHolders()[0];
        const auto profile = CastToRevolvedSolidDefinition(*part->GetSolidDefinition()).GetProfilePolyLine();
        // Cones that all but continue each other are fitted by an arc, which has no shape.
        if (const auto* mesh = dynamic_cast<const kxTMesh<double>*>(lists[Converter::holders].begin()->Get()))
        {
            // The mesh is only compared by volume, as the checks below need shapes with centres.
            EXPECT_NEAR(GetEnclosedVolume(*mesh) / GetRevolvedVolume(profile), 1.0, 0.005);
            continue;
        }
        // The volumes can simply be added as long as the shapes are stacked without overlap, so a
        // doubled or missing piece shows up here.
        double volume = 0.0;
        for (const auto& shape : lists[Converter::holders])
            volume += dynamic_cast<const kx3dShape<double>&>(*shape).GetVolume();
        EXPECT_NEAR(volume / GetRevolvedVolume(profile), 1.0, 0.002);
        // The first shape has to be the lowest, and it starts at the origin of the holder, whose
        // place is the last column of the matrix.
        const auto& lowest = dynamic_cast<const kxCenterlineShape<double>&>(**lists[Converter::holders].begin());
        EXPECT_LT((lowest.GetCenter1() - kxTPoint3d<double>((*placement)(0, 3), (*placement)(1, 3), (*placement)(2, 3)))
                      .Length(),
                  1e-9);
    }

    kxGenericToolParts parts;
    // The part is in inches and the tool metric, so the diameter of 2 becomes a radius of 25.4 and
    // the height of 1 becomes 25.4.
    parts.holders = {PlacePart(CreateHolderFromCylinder(2, 1, measures::Units::INCH))};
    std::array<kx3dShapeList<double>, Converter::listCount> lists;
    Converter::Convert<double>(kxGenericTool(parts, metric), lists);
    ExpectBox(dynamic_cast<const kxCylinder<double>&>(**lists[Converter::holders].begin()).GetBoundingBox(),
              {{-25.4, -25.4, 0}, {25.4, 25.4, 25.4}});
}
