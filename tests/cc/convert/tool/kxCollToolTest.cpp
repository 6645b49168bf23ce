/*
 * Converts whole tools to collision primitives and checks the parts, their seams and the refusals.
 * Settings are changed first and then passed to the constructor, which builds the cutting part,
 * shank, arbor, holder and extender on top of each other. Position and motion can be set
 * afterwards. Simple tools are compared piece by piece with known heights and radii. Tools with
 * awkward corners are scanned in small height steps instead, to find a slit or a lip wherever it
 * may appear.
 */
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"
#include "cc/primitives/shapes/kxCollMesh.h"
#include "support/Meshes.h"
#include "support/Tools.h"

using namespace cc;
using namespace cadcam;
using enum kxCollPrimitiveType;

namespace
{

constexpr double unclipped = kxCollTool::unclipped;

/// Flutes up to 20, shank up to 50, an arbor 16 wide up to 60 and a holder 40 wide up to 90.
kxEndMill MakeEndMill(const kxTool::Holder& holder = CreateHolderFromCylinder(40, 30, metric))
{
    // The first numbers are diameters, so the radii are 5 for the mill, 8 for the arbor and 20 for
    // the holder.
    return {10, holder, 50, 20, CreateArborFromCylinder(16, 10, metric), metric};
}

const kxPrimitiveVector& Only(const kxCollToolPart& part)
{
    EXPECT_EQ(part.vectors.size(), 1u);
    // The expectation above doesn't stop the test, but at() throws when the part is empty.
    return part.vectors.at(0);
}

} // namespace

TEST(kxCollTool, PartsStandOnEachOtherEachWithItsOwnOffsets)
{
    kxCollToolSettings settings = MakeSettings(0.0);
    settings.parts[HOLDER_PART].offsets = {2, 2, 2};
    settings.extender = {fineTolerance, 1, 1, 1, true};
    settings.extenderLength = 500;
    kxCollTool tool(MakeEndMill(), settings);

    ExpectPieces(Only(tool.GetPart(CUTTING_PART)), {{Cylinder, 0, 20, 5, 5}});
    ExpectPieces(Only(tool.GetPart(NON_CUTTING_PART)), {{Cylinder, 20, 50, 5, 5}});
    ExpectPieces(Only(tool.GetPart(ARBOR_PART)), {{Cylinder, 50, 60, 8, 8}});
    // The holder stands from 60 to 90 and grows by its own offset of 2 on all sides, into the
    // arbor as well.
    ExpectPieces(Only(tool.GetPart(HOLDER_PART)), {{Cylinder, 58, 92, 22, 22}});
    // The extender starts at the holder's nominal top, 90, and not at the grown one, 92. Its
    // radius is 20 + 1.
    ExpectPieces(Only(tool.GetExtender()), {{Cylinder, 90, 590, 21, 21}});
    EXPECT_EQ(tool.GetToolRadius(), 5.0);
    // The widest part has a radius of 22, hence 44 by 44, and the height runs from 0 to 92. The
    // extender isn't counted.
    EXPECT_NEAR(tool.GetBoxDiagonal(), std::hypot(44.0, 44.0, 92.0), 1e-9);

    tool.SetPosition({{100, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    // The axis now points along x from 100, so this point is at height 500 and radius 20, within
    // the extender's 21.
    EXPECT_TRUE(Only(tool.GetExtender())[0].CheckPoint({600, 20, 0}).collides);
    kx3dShapeList<double> shapes;
    CollToolToShapes(shapes, tool);
    // One shape for each of the four parts; the extender isn't among them, so the box ends at 100
    // + 92.
    ASSERT_EQ(shapes.GetSize(), 4u);
    EXPECT_NEAR((*shapes.begin())->GetBoundingBox().max.x, 192.0, 1e-9);
    tool.SetMotion({{0, 0, 0}, {100, 0, 0}, {0, 0, 1}});
    // The tool moves 100 along x with a radius of 5. It touches x = 55 when its centre is at 50,
    // halfway.
    EXPECT_NEAR(Only(tool.GetPart(CUTTING_PART))[0].CheckPoint({55, 0, 1}).begin, 0.5, 1e-6);
}

TEST(kxCollTool, InactivePartsAreEmptyAndNothingBridgesThem)
{
    kxCollToolSettings settings = MakeSettings(0.0);
    settings.parts[NON_CUTTING_PART].active = settings.parts[ARBOR_PART].active = false;
    const kxCollTool withGap(MakeEndMill(), settings);
    EXPECT_TRUE(withGap.GetPart(ARBOR_PART).vectors.empty());
    // The flutes end at 20 and the holder begins at 60, so points just inside the gap have to be
    // free.
    EXPECT_FALSE(Contains(withGap, {0, 21}) || Contains(withGap, {0, 59}));

    settings.parts[HOLDER_PART].active = false;
    settings.extender.active = true;
    settings.extenderLength = 100;
    // With the holder switched off too, the extender stands on the flutes, the topmost part that
    // remains, and takes over their radius of 5.
    ExpectPieces(Only(kxCollTool(MakeEndMill(), settings).GetExtender()), {{Cylinder, 20, 120, 5, 5}});

    settings.parts[CUTTING_PART].active = false;
    // No part is left for the extender to stand on. That is refused here, but accepted below once
    // tipActive is cleared as well.
    EXPECT_CODE(kxCollTool(MakeEndMill(), settings), kxcollCoreException::toolHasGaps);
    settings.tipActive = false;
    const kxCollTool nothing(MakeEndMill(), settings);
    EXPECT_TRUE(nothing.GetExtender().vectors.empty());
    EXPECT_EQ(nothing.GetBoxDiagonal(), 0.0);
}

TEST(kxCollTool, EndGrowsUnlessAnActivePartCoversIt)
{
    kxCollToolSettings settings = MakeSettings(2.0);
    settings.tipActive = false;
    const kxBullMill mill(10, kxTool::Holder(metric), 50, 20, kxTool::Arbor(metric), 1, metric);
    // The flutes have no neighbour below, so their end grows downwards even though the tip is
    // switched off.
    EXPECT_TRUE(Contains(kxCollTool(mill, settings), {4, -0.9}));
    settings.parts[CUTTING_PART].active = false;
    EXPECT_TRUE(Contains(kxCollTool(mill, settings), {6, 19.9}));
    // The shank is now the lowest active part. Its end at 20 grows by 2 and so may not pass 18.
    EXPECT_FALSE(Contains(kxCollTool(mill, settings), {6, 17.9}));
}

TEST(kxCollTool, IsTiltedClippedAndRaisedAndGetsCones)
{
    const kxCollToolSettings settings = MakeSettings(0.0);
    const kxCollTool tilted(MakeEndMill(), settings, false, false, 10.0, 0.0, -unclipped, unclipped, {}, false);
    // Tilting by 10 degrees about the bottom edge widens the tool by 30 * tan(10°) at height 30,
    // from 5 to about 10.29.
    const double reach = 5.0 + 30.0 * std::tan(std::numbers::pi / 18.0);
    EXPECT_TRUE(Contains(tilted, {reach - 0.01, 30}));
    EXPECT_FALSE(Contains(tilted, {reach + 0.01, 30}));

    const kxCollTool clipped(MakeEndMill(), settings, false, false, 0.0, 3.0, 25.0, 55.0, {}, false);
    EXPECT_TRUE(clipped.GetPart(CUTTING_PART).vectors.empty() && clipped.GetPart(HOLDER_PART).vectors.empty());
    // The range of 25 to 55 refers to heights before the tool is raised by 3. The shank keeps 25
    // to 50 and the arbor 50 to 55, and both then move up by 3.
    ExpectPieces(Only(clipped.GetPart(NON_CUTTING_PART)), {{Cylinder, 28, 53, 5, 5}});
    ExpectPieces(Only(clipped.GetPart(ARBOR_PART)), {{Cylinder, 53, 58, 8, 8}});

    const kxCollTool coned(MakeEndMill(), settings, false, false, 0.0, 0.0, -unclipped, unclipped, {}, true);
    // The cone fills the first vector by itself and reaches the full radius of 20 at 60, where the
    // holder begins.
    ExpectPieces(coned.GetPart(HOLDER_PART).vectors.at(0), {{Cone, 55, 60, 0.001, 20}});
    ExpectPieces(coned.GetPart(ARBOR_PART).vectors.at(0), {{Cone, 46, 50, 0.001, 8}});
}

TEST(kxCollTool, EveryToolTakesEveryWayOfBuildingOrIsRefusedByName)
{
    Random random(1);
    using enum ToolType;
    constexpr ToolType refused[] = {SpotDrill, TapRH,           TapLH,         BoreBar,  CntrBore, CSink,
                                    RadMill,   GenericExtruded, GenericSawing, ChainSaw, Generic,  OpticDiamond};
    for (int i = 0; i < GetCaseCount(3); ++i)
        for (const ToolPointer& tool : MakeRandomTools(random))
        {
            SCOPED_TRACE(int(tool->GetType()));
            kxCollToolSettings settings = MakeSettings(random.Number(-0.5, 2.0));
            // Tools are refused by type or because they are extruded. The check comes first, as
            // the settings below matter only to tools that can be built.
            if (std::ranges::count(refused, tool->GetType()) > 0 || dynamic_cast<const kxExtrudedTool*>(tool.Get()) ||
                tool->GetType() == SpeedShape)
            {
                EXPECT_MESSAGE(kxCollTool(*tool, settings), L"kxTool2PrimitiveConversionFactory: Not Implemented");
                continue;
            }
            settings.extender.active = random.Flip();
            settings.extenderLength = 100;
            // The tilt is multiplied by 0 or 1, so about half of the tools stand upright.
            const kxCollTool built(*tool, settings, random.Flip(), random.Flip(),
                                   random.Integer(0, 1) * random.Number(0, 15), 0.0,
                                   random.Flip() ? -unclipped : random.Number(0, 5), unclipped, {}, random.Flip());
            if (tool->GetType() != FiniteWire)
            {
                // A point on the axis at the seam below the holder has to be covered whatever the
                // options, also when the tool shrinks.
                EXPECT_TRUE(Contains(built, {0.0, tool->GetHeightBelowHolder()}));
            }
        }
    EXPECT_MESSAGE(kxCollTool(kxWireTool(1, 1, metric, true), MakeSettings(0.0)),
                   L"Can't convert infinite wire tool to primitive.");
    EXPECT_MESSAGE(kxCollTool(MakeEndMill(kxTool::Holder(MakePrism({0, 0}, {5, 5}, 5))), MakeSettings(0.0)),
                   L"cc::kxTool2PrimitiveConversionFactory::ToolPartValidator::Visit: not implemented");
    EXPECT_MESSAGE(kxCollTool(MakeEndMill(), MakeSettings(NAN)), L"Invalid offset");
}

TEST(kxCollTool, HolderIsTakenInTheUnitsOfTheToolOrAsAMesh)
{
    const kxCollTool inches(MakeEndMill(CreateHolderFromCone(1, 2, 1, measures::Units::INCH)), MakeSettings(1.0));
    // The arbor ends at 60, the holder is one inch or 25.4 high, and the offset adds 1.
    EXPECT_NEAR(inches.GetBoundingBox({}).max.z, 60 + 25.4 + 1, 1e-6);

    kxTMesh<double> cube(metric);
    cube.AssignUnified(MakeCube<double>({0, 0, 0}, 20));
    const kxCollTool meshed(MakeEndMill(kxTool::Holder(kxMeshSolidDefinition<double>(cube))), MakeSettings(2.0));
    // A mesh isn't reshaped; it keeps the offset as a margin.
    EXPECT_EQ(dynamic_cast<const kxCollMesh&>(Only(meshed.GetPart(HOLDER_PART))[0]).GetMargin(), 2.0);
    const kxCollTool::Box box = kxCollTool::GetPartBoundingBox(meshed.GetPart(HOLDER_PART), {});
    EXPECT_EQ(box.min.z, 58.0);
    EXPECT_EQ(box.max.z, 82.0);
    // The box has to hold the mesh turned about the axis, so the corner farthest from it counts:
    // hypot(20, 20), about 28.28, plus the margin of 2.
    EXPECT_NEAR(box.max.x, std::hypot(20.0, 20.0) + 2.0, 1e-9);
}

TEST(kxCollTool, ShaftPartWithoutPrimitivesDoesntShiftTheOthers)
{
    const auto cutting = [](const kx2dPolyLine<double>& profile) -> kxToolShaft::PartPointer
    {
        return misc::kxAutoPointer(
            new kxCuttingPartDefinition<double>(kxRevolvedSolidDefinition<double>(profile, metric)));
    };
    const kxGenericRevolvedTool tool(kxTool::Holder{metric}, kxTool::Arbor{metric},
                                     {cutting({}), cutting(MakeConeProfile(4, 10, 10))}, metric);
    // The first shaft part has an empty profile and the cone comes second, yet the cone must still
    // be found in its place with its offset.
    EXPECT_TRUE(Contains(kxCollTool(tool, MakeSettings(1.0)), {4.4, 5}));
}

TEST(kxCollTool, DrillWhoseFlutesEndWithinItsPointIsCutThere)
{
    const kxDrill drill(10, kxTool::Holder(metric), 50, 2, kxTool::Arbor(metric), 90, metric);
    // A point angle of 90 degrees makes the radius equal to the height. The full radius of 5 would
    // need a height of 5, but the flutes end at 2, so the cone stops at radius 2.
    ExpectPieces(Only(kxCollTool(drill, MakeSettings(0.0)).GetPart(CUTTING_PART)), {{Cone, 0, 2, 1e-5, 2}});
}

TEST(kxCollTool, ShrinkingOpensNoSlitAtACornerThatVanishesOrAShankThatIsLeftOut)
{
    const kxConvexTipMill lens(10, kxTool::Holder(metric), 50, 20, kxTool::Arbor(metric), 1, 20, 1, metric);
    // The shank is 2.0005 - 2 = 0.0005 long, far less than the 0.8 taken off, so flutes and arbor
    // have to close up without it.
    const kxEndMill stub(10, kxTool::Holder(metric), 2.0005, 2, CreateArborFromCone(10, 30, 5, metric), metric);
    for (const kxCollTool& tool : {kxCollTool(lens, MakeSettings(-0.8)), kxCollTool(stub, MakeSettings(-0.8))})
        for (double height = 1.3; height < 4.0; height += 0.01)
            ASSERT_TRUE(Contains(tool, {3.9, height})) << height;
}

/// They end just above the cone of a face mill, or within the tip of a lens mill on a thin neck.
TEST(kxCollTool, ShortFlutesKeepTheirShape)
{
    const kxTool::Holder holder(metric);
    const kxTool::Arbor arbor(metric);
    const kxFaceMill face(16, holder, 12, 2.05, arbor, 1.25, 26, 67.38, CornerRadiusType::Given, metric);
    const kxCollTool shrunkFace(face, MakeSettings(-1.0));
    // The fine step of 0.001 is meant to hit even a thin slit near the end of the flutes at 2.05.
    for (double height = 2.0; height < 4.0; height += 0.001)
        ASSERT_TRUE(Contains(shrunkFace, {0.0, height})) << "slit at " << height;

    const kxBarrelLensMill flat(20, holder, 20, 0.8, arbor, 0, 40, {6, 0.8, metric}, metric);
    const kxBarrelLensMill thick(20, holder, 20, 5.2, arbor, 0, 20, {6, 5.2, metric}, metric);
    const kxCollTool grown(flat, MakeSettings(2.0));
    const kxCollTool shrunk(thick, MakeSettings(-0.8));
    for (double height = -2.0; height < 6.0; height += 0.01)
    {
        // A full radius of 10 would grow to 12. The flutes end at 0.8, before the tip gets that
        // wide, so 10.5 stays free.
        ASSERT_FALSE(Contains(grown, {10.5, height})) << height;
        // Above the flutes there is just the neck, whose radius shrinks from 3 to 2.2, so 2.4 has
        // to be free.
        ASSERT_FALSE(height > 5.2 && Contains(shrunk, {2.4, height})) << height;
    }
}

TEST(kxCollTool, FlutesStaySolidWhereASpigotHidesTheirSeams)
{
    // Heights count from the arbor's seat at 20, so the spigot reaches down to -1, below the tip,
    // and nearly fills the flutes' radius of 5.
    const kx2dPolyLine<double> spigot({{0, -21}, {4.99, -21}, {4.99, 2}, {8, 2}, {8, 10}, {0, 10}});
    const kxTool::Arbor arbor{kxRevolvedSolidDefinition<double>(spigot, metric)};
    const kxReamer reamer(10, kxTool::Holder(metric), 20, 15, arbor, metric, 0.2);
    for (const double depth : {0.05, 0.2, 0.6})
    {
        const kxCollTool tool(reamer, MakeSettings(-depth));
        // The cutting part is asked alone, because the spigot would cover a gap in it. Twice the
        // depth is left out at both ends, where shrinking may remove material.
        for (double height = 2.0 * depth; height < 15.0 - 2.0 * depth; height += 0.01)
            ASSERT_TRUE(Contains(tool.GetPart(CUTTING_PART), {1.0, height})) << height << " by " << depth;
    }
}

/// Beside the groove the arbor and the holder touch in two rings, or in a disc and a ring.
TEST(kxCollTool, ShrinkingOpensNoSeamBesideAGrooveInAFace)
{
    // Draws a ring 10 high with a groove between the radii 7 and 9 in its bottom and top face. A
    // groove depth of 0 leaves that face flat, and a bore of 0 makes the ring a disc.
    const auto draw = [](double bore, double radius, double footGroove, double topGroove)
    {
        ProfilePen pen({bore, 0});
        pen.Line(7, 0).Line(7, footGroove).Line(9, footGroove).Line(9, 0).Line(radius, 0).Line(radius, 10);
        pen.Line(9, 10).Line(9, 10 - topGroove).Line(7, 10 - topGroove).Line(7, 10).Line(bore, 10).Line(bore, 0);
        return kxRevolvedSolidDefinition<double>(pen.Get(), metric);
    };
    for (const double bore : {0.0, 4.0})
        for (const auto& [below, above] : {std::pair(2.0, 0.0), std::pair(0.0, 2.0), std::pair(2.0, 2.0)})
            for (const double depth : {0.01, 0.5})
            {
                SCOPED_TRACE(testing::Message() << "bore " << bore << ", grooves " << below << ", " << above);
                const kxTool::Arbor arbor(draw(bore, 12, 0, below));
                const kxTool::Holder holder(draw(bore, 14, above, 0));
                const kxCollTool tool(kxEndMill(10, holder, 50, 20, arbor, metric), MakeSettings(-depth));
                // The faces meet at 60. The scan runs a little farther than the depth of the
                // offset to both sides, so it passes the planes to which shrunk faces would
                // retreat.
                for (double rise = -1.1 * depth; rise < 1.1 * depth; rise += 0.05 * depth)
                {
                    const double height = 60 + rise;
                    // One point on either side of the groove: 5.5 between bore and groove, 10.5
                    // between groove and the arbor's rim at 12.
                    ASSERT_TRUE(Contains(tool, {5.5, height}) && Contains(tool, {10.5, height})) << height;
                    // Closing the seam may not fill the groove, which is tested only on the side
                    // that has one.
                    ASSERT_FALSE((rise > 0 ? above : below) > 0 && Contains(tool, {8, height})) << height;
                    ASSERT_FALSE(bore > 0 && Contains(tool, {bore - 0.1, height})) << height;
                }
            }
}

TEST(kxCollTool, TipDoesntStandOutFromANeck)
{
    const kxSpherMill mill(10, kxTool::Holder(metric), 50, 6, kxTool::Arbor(metric), {4, 6, metric}, metric);
    const kxCollTool tool(mill, MakeSettings({1, 1, 0}));
    // Without an axial offset the flutes grow sideways alone, to 5 + 1 = 6. The neck grows from 2
    // to 3, so just above the flutes' end at 6 a radius of 3.1 has to be free.
    EXPECT_TRUE(Contains(tool, {5.99, 5.5}));
    EXPECT_FALSE(Contains(tool, {3.1, 6.1}));
}

TEST(kxCollTool, LensAndEmptyVectorHaveNoRadius)
{
    const kxPrimitiveVector empty(fineTolerance);
    const kxPrimitiveVector lens = Single(MakeAllKinds()[11]);
    kxCollToolPart extender(fineTolerance, true);
    EXPECT_MESSAGE(kxCollTool::GetRadiusFromBottomElem(empty), L"kxCollTool::GetRadiusFromBottomElem exception");
    // An extender takes its radius from the primitive it stands on. A lens gives none, so it is
    // refused instead of getting an arbitrary width.
    EXPECT_MESSAGE(kxCollTool::MakeInfiniteExtender(lens, MakeSettings(0.0), extender),
                   L"kxCollTool::MakeInfiniteExtender exception 2");
}
