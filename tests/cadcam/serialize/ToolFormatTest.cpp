/*
 * Checks that tools survive being stored and that records of many older versions still load. Store
 * and Load wrap the writer and reader, and ExpectLoads compares a loaded tool with one built in
 * code. The record helpers put together the expected bytes from shared parts, so the constants and
 * the functions for holder, arbor and shoulder must describe the same dimensions as both object
 * and bytes. Random and default tools cover the round trip, and handwritten records fix the order
 * of fields. The later tests step through versions on both sides of each change, then cover
 * corrections, refusals and records that end early.
 */
#include "cadcam/serialize/tools/kxBITools.h"
#include "cadcam/serialize/tools/kxBOTools.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionCloner.h"
#include "cadcam/tools/visitors/kxToolComparator.h"
#include "support/Bytes.h"
#include "support/DrawnTools.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Tools.h"

#include <gmock/gmock.h>

using namespace cadcam;
using measures::Units;
using testing::ElementsAre;

namespace
{

using Holder = kxTool::Holder;
using Arbor = kxTool::Arbor;
using Shoulder = kxTypedRevolvedTool::Shoulder;
using CuttingPart = kxCuttingPartDefinition<double>;
using NonCuttingPart = kxNonCuttingPartDefinition<double>;
using Points = std::vector<kxTPoint2d<double>>;
using enum CornerRadiusType;
constexpr Units metric = Units::METRIC;

Bytes Store(const kxTool& tool, bool shortLayout = false)
{
    misc::kxMemoryIOStream stream;
    kxBOTools(stream, shortLayout) << tool;
    return Bytes::In(stream);
}

// A loaded tool and the codes of the corrections made to it, in the order they were reported. An
// empty list means that nothing was altered.
struct Loaded
{
    ToolPointer tool;
    std::vector<int> corrections;
};

Loaded Load(const Bytes& bytes, std::uint32_t version = 2003, bool shortLayout = false, Units units = metric)
{
    misc::kxMemoryIOStream stream = bytes.ToStream();
    LostDataList lostData;
    kxTool* tool = nullptr;
    // The units passed here matter for old records that store none of their own.
    kxBITools(stream, version, shortLayout, true, true, &lostData, units).ReadTool(tool);
    EXPECT_TRUE(IsAtEnd(stream)) << version;
    Loaded loaded{ToolPointer(tool), {}};
    for (const LostDataRecord& record : lostData)
        loaded.corrections.push_back(record.code);
    return loaded;
}

void ExpectLoads(std::uint32_t version, const Bytes& bytes, const kxTool& expected)
{
    EXPECT_TRUE(kxToolComparator(*Load(bytes, version).tool, expected).AreEqual())
        << "type " << int(expected.GetType()) << ", version " << version;
}

/// The record of a contour has tests of its own.
Bytes ContourRecord(const kx2dContour<double>& contour)
{
    misc::kxMemoryIOStream stream;
    kxBOHelper(stream, false).WriteContour(contour);
    return Bytes::In(stream);
}

Bytes ContourRecord(const Points& points)
{
    return ContourRecord(PolyLineToContour(kx2dPolyLine<double>(points)));
}

Bytes PolyLineRecord(const Points& points)
{
    misc::kxMemoryIOStream stream;
    kxBOHelper(stream, false).WritePolyLine(kx2dPolyLine<double>(points));
    return Bytes::In(stream);
}

Bytes RevolvedRecord(const Points& points)
{
    // Units code 1 for metric, then code 0 for a revolved solid, then the outline.
    return Bytes::Of(1, 0, ContourRecord(points));
}

Points Cylinder(double radius, double height)
{
    // Half a cross-section, from the axis at the bottom back to the axis at the top. It isn't
    // closed along the axis.
    return {{0, 0}, {radius, 0}, {radius, height}, {0, height}};
}

const Holder holder = CreateHolderFromCylinder(40, 30, metric);
const Arbor arbor = CreateArborFromCylinder(12, 10, metric);
// The factories take diameters and the profiles take radii, so 40 by 30 becomes radius 20 and
// height 30, and 12 by 10 becomes radius 6.
const Bytes holderRecord = RevolvedRecord(Cylinder(20, 30));
const Bytes arborRecord = RevolvedRecord(Cylinder(6, 10));
const Shoulder shoulder(11, 25, metric);

/// With a shoulder length of 30.
Bytes Block(double diameter = 10, double fluteLength = 20, double shoulderDiameter = 11, double baseLength = 25)
{
    // The arbor comes before the holder, and the flute length before the shoulder length. The
    // constructors take both pairs the other way round, so don't copy the order from one to the
    // other.
    return Bytes::Of(diameter, fluteLength, 30., arborRecord, holderRecord, 1, shoulderDiameter, baseLength);
}

template <class Tool>
Tool Mill(const typename Tool::Parameters& parameters, double fluteLength = 20)
{
    return Tool({10, holder, 30, fluteLength, arbor, shoulder, metric}, parameters);
}

Bytes TurningHolderRecord(InsertType insert)
{
    const kxTurningSolidDefinitionData<double> d(metric, insert);
    // The values come from the default data, so this record follows the holder that TurningHolder
    // creates, even if the defaults change.
    return Bytes::Of(1, 3, int(insert), 0, 0, int(d.hand), d.height, d.a, d.b, d.c, d.d, d.e, d.f, d.g, d.h, d.i);
}

Holder TurningHolder(InsertType insert)
{
    return CreateDefaultTurningHolderDefinition(insert, metric);
}

const Points square{{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}};
const CuttingPart prism(MakePrism({0, 0}, {4, 4}, 2));
// One contour, then a start value, a direction of 0, 1, 0 and a vector of 0, 0, -2 for the depth
// of 2. Older versions lack the direction.
const Bytes prismRecord = Bytes::Of(1, 1, Count(1), ContourRecord(square), 0., 0., 1., 0., 0., 0., -2.);

// The random tools continue the caller's generator, so each round gets new ones while the default
// tools repeat.
std::vector<ToolPointer> MakeSamples(Random& random)
{
    std::vector<ToolPointer> tools = MakeDefaultTools();
    std::ranges::copy(MakeRandomTools(random), std::back_inserter(tools));
    return tools;
}

} // namespace

TEST(ToolFormat, EveryToolComesBackEqual)
{
    Random random(1);
    for (int round = 0; round < GetCaseCount(10); ++round)
        for (const ToolPointer& tool : MakeSamples(random))
        {
            ExpectLoads(2003, Store(*tool), *tool);
            EXPECT_EQ(Load(Store(*tool)).tool->GetType(), tool->GetType());
        }
}

TEST(ToolFormat, InchesAndFloatsKeepTheSizeOfEveryTool)
{
    Random random(2);
    for (int round = 0; round < GetCaseCount(10); ++round)
        for (const ToolPointer& original : MakeSamples(random))
        {
            SCOPED_TRACE(int(original->GetType()));
            const misc::kxAutoPointer<kxTool> tool = original->Clone();
            // Passing false converts the dimensions to inches, so the tool keeps its real size.
            // The clone leaves the sample as it was.
            tool->SetUnits(Units::INCH, false);
            // Even rounds store floats and odd ones doubles. Floats lose digits, so only the
            // height is compared for most tools, within 1e-5 inches.
            const bool shortLayout = round % 2 == 0;
            const ToolPointer loaded = Load(Store(*tool, shortLayout), 2003, shortLayout).tool;
            EXPECT_EQ(loaded->GetType(), tool->GetType());
            EXPECT_EQ(loaded->GetUnits(), Units::INCH);
            // An extruded tool must also match fully when doubles are stored.
            if (tool->GetType() == ToolType::GenericExtruded && !shortLayout)
            {
                EXPECT_TRUE(loaded->IsEqual(*tool));
            }
            if (tool->GetType() == ToolType::GenericSawing)
                continue;
            EXPECT_NEAR(loaded->GetPartsHeight(ALL_TOOL_PARTS), tool->GetPartsHeight(ALL_TOOL_PARTS), 1e-5);
        }
}

TEST(ToolFormat, WhateverIsAcceptedComesBackAlsoInOtherUnits)
{
    ForEachToolClass(
        [&]<class Tool>(std::type_identity<Tool>)
        {
            Random random(3);
            for (int round = 0; round < GetCaseCount(100); ++round)
            {
                SCOPED_TRACE(testing::Message() << "type " << int(Tool::type) << ", round " << round);
                Tool tool = MakeDrawnTool<Tool>(random);
                // Each tool goes through five changes of units, one after another, so rounding
                // errors from the conversions can add up. It must still be accepted when it is
                // read back.
                for (int change = 0; change < 5; ++change)
                {
                    ASSERT_NO_THROW(ExpectLoads(2003, Store(tool), tool)) << "change " << change;
                    const Units own = tool.GetUnits(), other = own == metric ? Units::INCH : metric;
                    const bool isWrongLabel = random.Integer(0, 3) == 0;
                    const Tool before = tool;
                    // One change in four sets just the label, so the numbers then mean another
                    // size. The others convert and keep the new units for the next change.
                    tool.SetUnits(other, isWrongLabel);
                    if (!isWrongLabel)
                        continue;
                    ASSERT_NO_THROW(ExpectLoads(2003, Store(tool), tool)) << "relabelled after change " << change;
                    // Putting the old label back must restore the tool exactly, since no number
                    // was touched. After a conversion such a comparison could fail by rounding, so
                    // it isn't made there.
                    tool.SetUnits(own, true);
                    EXPECT_TRUE(tool == before);
                }
            }
        });
}

TEST(ToolFormat, RecordsHaveTheirFieldsInTheStoredOrder)
{
    const kxBarrelAdvancedMill advanced;
    const kxBarrelAdvancedMill::Parameters& own = advanced.GetParameters();
    const kx2dContour<double> outline = PolyLineToContour(kx2dPolyLine<double>(square));
    // The arbor and holder solids serve again as the non-cutting and cutting parts, so the record
    // below can be built from the same two pieces.
    kxGenericRevolvedTool named(holder, arbor, NonCuttingPart(*arbor.GetSolidDefinition()),
                                CuttingPart(*holder.GetSolidDefinition()), metric);
    named.SetText(L"T1");
    // A 4 by 4 matrix that moves a part up by z, stored row by row with z in twelfth place.
    const auto lifted = [](double z)
    { return Bytes::Of(1., 0., 0., 0., 0., 1., 0., 0., 0., 0., 1., z, 0., 0., 0., 1.); };
    using enum InsertType;

    // A record starts with the type code. Milling tools follow it with the units, 1 for metric and
    // 2 for inches, while the insert turning tools have units only inside their holder. Most tools
    // put their own values before the common block, but a reamer puts them after it. Stored order
    // and constructor order can differ: kxBarrelLensMill takes 1 and 12 but stores 12 and 1. A
    // kxGenericTool writes its counts first, then each part followed by its matrix.
    const std::pair<ToolPointer, Bytes> cases[] = {
        {ShareTool(Mill<kxCtrDrill>({118, 60, 3, 4})), Bytes::Of(1, 1, 118., 60., 3., 4., Block())},
        {ShareTool(Mill<kxSpotDrill>({90})), Bytes::Of(2, 1, 90., Block())},
        {ShareTool(Mill<kxDrill>({118})), Bytes::Of(3, 1, 118., Block())},
        {ShareTool(Mill<kxTapRH>({2, Given, 90, 7})), Bytes::Of(4, 1, 2., 1, 90., 7, Block())},
        {ShareTool(Mill<kxTapLH>({2, Given, 90, 7})), Bytes::Of(5, 1, 2., 1, 90., 7, Block())},
        {ShareTool(Mill<kxReamer>({0.25})), Bytes::Of(6, 1, Block(), 0.25)},
        {ShareTool(Mill<kxBoreBar>({2, 3, Given})), Bytes::Of(7, 1, 2., 3., 1, Block())},
        {ShareTool(Mill<kxCntrBore>({})), Bytes::Of(8, 1, Block())},
        {ShareTool(Mill<kxCSink>({2, Given, 90})), Bytes::Of(9, 1, 2., 1, 90., Block())},
        {ShareTool(Mill<kxEndMill>({})), Bytes::Of(10, 1, Block())},
        {ShareTool(Mill<kxSpherMill>({})), Bytes::Of(11, 1, Block())},
        {ShareTool(Mill<kxChamferMill>({2, 45, 16, Given})), Bytes::Of(12, 1, 2., 1, 45., 16., Block())},
        {ShareTool(Mill<kxFaceMill>({2, 16, 45, Given})), Bytes::Of(13, 1, 2., 16., 45., 1, Block())},
        {ShareTool(Mill<kxSlotMill>({2, Given})), Bytes::Of(14, 1, 2., 1, Block())},
        {ShareTool(Mill<kxRadMill>({2})), Bytes::Of(15, 1, 2., Block())},
        {ShareTool(Mill<kxDoveMill>({2, 3, Given})), Bytes::Of(16, 1, 2., 3., 1, Block())},
        {ShareTool(Mill<kxTaperMill>({2, 3, Given})), Bytes::Of(17, 1, 2., 3., 1, Block())},
        {ShareTool(Mill<kxLolMill>({6})), Bytes::Of(18, 1, 6., Block())},
        {ShareTool(Mill<kxBullMill>({2})), Bytes::Of(19, 1, 2., Block())},
        {ShareTool(Mill<kxBarrelMill>({8, 1, 50})), Bytes::Of(20, 1, 8., 1., 50., Block())},
        {ShareTool(Mill<kxConvexTipMill>({1, 12, 2})), Bytes::Of(21, 1, 1., 12., 2., Block())},
        {ShareTool(Mill<kxBarrelTangentMill>({20, 1})), Bytes::Of(50, 1, 10., 20., 1., Block())},
        {ShareTool(Mill<kxBarrelLensMill>({1, 12})), Bytes::Of(51, 1, 12., 1., Block())},
        {ShareTool(Mill<kxBarrelTaperMill>({20, 2, 300, 3})), Bytes::Of(52, 1, 20., 2., 300., 3., Block())},
        {ShareTool(Mill<kxBarrelAdvancedMill>(own)),
         Bytes::Of(46, 1, 12., 0.1, own.referenceDiameter, 10., 1, own.centerHeight, -2., 1, 0, 10., 1, 0,
                   own.centerHeight, 1, 0, -2., Block(20, advanced.GetFluteLength()))},
        {ShareTool(kxSquareTurningTool(TurningHolder(Square), 3, 0.5, 9)),
         Bytes::Of(25, 3., TurningHolderRecord(Square), 0.5, 9.)},
        {ShareTool(kxDiamondTurningTool(TurningHolder(Diamond), 3, 0.5, 9, 55)),
         Bytes::Of(23, 3., TurningHolderRecord(Diamond), 0.5, 9., 55.)},
        {ShareTool(kxGrooveTurningTool(TurningHolder(Groove), 3, GrooveType::Square, 0.5, 15, 3, 6, 5, 10)),
         Bytes::Of(31, 3., TurningHolderRecord(Groove), 0, 0.5, 15., 3., 6., 5., 10.)},
        {ShareTool(kxContourTurningTool(
             Holder(kxContourTurningSolidDefinition<double>(outline, 7, TurningHand{1}, {}, metric)), outline, 3)),
         Bytes::Of(49, ContourRecord(square), 3., 1, 5, ContourRecord(square), 7., 1, 0)},
        {ShareTool(named), Bytes::Of(30, 1, Count(2), 0, holderRecord, 1, arborRecord, arborRecord, holderRecord,
                                     std::u16string_view(u"T1"))},
        {ShareTool(kxGenericExtrudedTool(prism, holder, metric)), Bytes::Of(40, 1, prismRecord, holderRecord)},
        {ShareTool(kxWireTool(0.3, 100, Units::INCH, false)), Bytes::Of(41, 2, 0.3, 100., false)},
        {ShareTool(kxGenericSawingTool(holder, 4, metric)), Bytes::Of(42, 1, 4., holderRecord)},
        {ShareTool(kxChainSawTool(holder, 20, 1, 0, 100, 5, 500, 300, 80, metric)),
         Bytes::Of(43, 1, 20., 1, 0, 100., 5., 500., 300., 80., holderRecord)},
        {ShareTool(kxGenericTool(
             kxGenericToolParts{{PlacePart(holder, 9)},
                                {PlacePart(arbor, 8)},
                                {},
                                {PlacePart(CuttingPart(kxWireSolidDefinition<double>(2, 8, metric, false)))}},
             metric)),
         Bytes::Of(45, 1, Count(1), Count(1), Count(1), Count(0), arborRecord, lifted(8), holderRecord, lifted(9), 1, 4,
                   2., 8., false, lifted(0))},
        {ShareTool(kxOpticDiamondTool(holder, arbor, 0.5, 60, 1, 25, -15, 0, 4, 2, 1, metric)),
         Bytes::Of(47, 1, 0.5, 60., 1, 25., -15., 0, 4., 2., 1., holderRecord, arborRecord)},
        {ShareTool(kxSpeedShapeTool(holder, arbor, 1, 2, 3, 4, 5, 6, 7, 8, metric)),
         Bytes::Of(48, 1, 1., 2., 3., 4., 5., 6., 7., 8., holderRecord, arborRecord)}};

    for (const auto& [tool, bytes] : cases)
    {
        // The bytes are checked in both directions. A round trip alone would miss a mistake that
        // writer and reader share, such as two fields swapped in both.
        EXPECT_EQ(Store(*tool), bytes) << int(tool->GetType());
        ExpectLoads(2003, bytes, *tool);
    }
    // The short layout turns ints into 16-bit numbers and doubles into floats but leaves the flag
    // as it is.
    EXPECT_EQ(Store(kxWireTool(0.5, 100, metric, true), true),
              Bytes::Of(std::int16_t(41), std::int16_t(1), 0.5f, 100.f, true));
}

TEST(ToolFormat, PartsWithOneMeshShareIt)
{
    const kxMeshArrays<double> cube = MakeCube<double>({}, 2);
    // Holder and arbor are built from the same solid, so the mesh is written once and the second
    // part refers to it by its id.
    const kxMeshSolidDefinition<double> solid(kxTMesh<double>(cube.points, cube.triangles, metric));
    const kxEndMill mill(10, Holder(solid), 30, 20, Arbor(solid), metric);

    const ToolPointer loaded = Load(Store(mill)).tool;
    EXPECT_TRUE(loaded->IsEqual(mill));
    const auto getMesh = [](const auto& part)
    { return ExtractSolid<kxMeshSolidDefinition<double>>(*part.GetSolidDefinition()).GetMeshPtr(); };
    // Equal content isn't enough here. Both loaded parts must point to the same mesh object.
    EXPECT_EQ(getMesh(loaded->GetHolder()), getMesh(loaded->GetArbor()));
}

TEST(ToolFormat, AMeshFromBeforeItHadUnitsIsInThoseOfItsPart)
{
    // Version 111 has neither the id nor the units in front of a mesh, so this record starts with
    // the number of points.
    const Bytes triangle =
        Bytes::Of(Count(3), 0., 0., 0., 1., 0., 0., 0., 2., 0., Count(1), Count(0), Count(1), Count(2), 0., 0., 2.);
    // Code 2 stands for inches, so the metric arbor record above can't be used.
    const Bytes arborPart = Bytes::Of(2, 0, ContourRecord(Cylinder(6, 10)));
    const ToolPointer loaded = Load(Bytes::Of(8, 2, 10., 20., 30., arborPart, 2, 2, triangle), 111).tool;
    // The corners (1, 0, 0) and (0, 2, 0) give a box up to (1, 2, 0) in inches. If the mesh were
    // taken as metric, the same box would be 25.4 times smaller.
    EXPECT_EQ(loaded->GetHolder().GetBoundingBoxIn(Units::INCH).max, kxTPoint3d<double>(1, 2, 0));
}

TEST(ToolFormat, TheCommonBlockGrewWithTheVersions)
{
    const kxEndMill plain(10, holder, 30, 20, arbor, metric);
    // Nearly all the versions form pairs around a change, such as 24 and 25 for the units or 48
    // and 49 for the outlines. A new change to the layout needs both its neighbours here.
    for (const std::uint32_t version : {3, 21, 22, 23, 24, 25, 48, 49, 60, 61, 129, 130, 131, 697, 698, 921, 922})
    {
        const Bytes units = Bytes::If(version >= 25, 1);
        const auto part = [&](double radius, double height)
        {
            // Up to version 48 a part was a 32-bit count and bare points, without the ends on the
            // axis. The two points of the outer wall must still load as the full cylinder.
            if (version <= 48)
                return Bytes::Of(units, 2, radius, 0., radius, height);
            return Bytes::Of(units, Bytes::If(version >= 61, 0), ContourRecord(Cylinder(radius, height)));
        };
        // The end mill has code 8 before version 698 and again in 921, and code 10 otherwise. A
        // holder was just a diameter and a height up to version 21, and an arbor was two numbers
        // up to 22. The shoulder came with 130, so older records must give a tool without one.
        ExpectLoads(version,
                    Bytes::Of(version < 698 || version == 921 ? 8 : 10, units, 10., 20., 30.,
                              version <= 22 ? Bytes::Of(12., 40.) : part(6, 10),
                              version <= 21 ? Bytes::Of(40., 30.) : part(20, 30), Bytes::If(version >= 131, 1),
                              Bytes::If(version >= 130, 11., 25.)),
                    version >= 130 ? Mill<kxEndMill>({}) : plain);
    }
}

TEST(ToolFormat, OldToolsGetWhatTheirVersionsLacked)
{
    // Version 728 stores two of the four values, and the loader has to supply 20 / 3 and 5.
    // Version 729 adds the third and 832 the fourth. Version 921 again has the short form, under
    // another type code.
    ExpectLoads(728, Bytes::Of(1, 1, 118., 60., Block()), Mill<kxCtrDrill>({118, 60, 20. / 3, 5}));
    ExpectLoads(921, Bytes::Of(5, 1, 118., 60., Block()), Mill<kxCtrDrill>({118, 60, 20. / 3, 5}));
    ExpectLoads(729, Bytes::Of(1, 1, 118., 60., 3., Block()), Mill<kxCtrDrill>({118, 60, 3, 5}));
    ExpectLoads(831, Bytes::Of(1, 1, 118., 60., 3., Block()), Mill<kxCtrDrill>({118, 60, 3, 5}));
    ExpectLoads(832, Bytes::Of(1, 1, 118., 60., 3., 4., Block()), Mill<kxCtrDrill>({118, 60, 3, 4}));
    ExpectLoads(822, Bytes::Of(6, 1, Block()), Mill<kxReamer>({0}));
    ExpectLoads(823, Bytes::Of(6, 1, Block(), 0.5), Mill<kxReamer>({0.5}));
    ExpectLoads(286, Bytes::Of(21, 1, 1., 12., Block()), Mill<kxConvexTipMill>({1, 12, 0}));
    ExpectLoads(287, Bytes::Of(21, 1, 1., 12., 2., Block()), Mill<kxConvexTipMill>({1, 12, 2}));
    ExpectLoads(551, Bytes::Of(13, 1, 2., 1, Block()), kxSlotMill(10, holder, 20, arbor, 2, Given, metric));
    ExpectLoads(552, Bytes::Of(13, 1, 2., 1, Block()), Mill<kxSlotMill>({2, Given}));
    ExpectLoads(153, Bytes::Of(2, 1, 0., 0, 45., 16., Block()),
                kxChamferMill(10, holder, 30, 20, arbor, 0, 45, 16, None, metric));
    ExpectLoads(154, Bytes::Of(2, 1, 0., 0, 45., 16., Block()), Mill<kxChamferMill>({0, 45, 16, None}));
    // This record has no neck value, so the loader must come up with 12. From version 155 on the
    // value stands before the common block.
    ExpectLoads(154, Bytes::Of(10, 1, Block(14, 20, 13)),
                kxLolMill(14, holder, 30, 20, arbor, 12, Shoulder(13, 25, metric), metric));
    ExpectLoads(155, Bytes::Of(10, 1, 6., Block()), Mill<kxLolMill>({6}));
    // Versions 741 and 753 have seven extra fields that must be skipped. Reading them in 740 or
    // 754 would shift the whole block after them.
    for (const std::uint32_t version : {740, 741, 753, 754})
        ExpectLoads(
            version,
            Bytes::Of(20, 1, 8., 1., 50., Bytes::If(version == 741 || version == 753, 0., 0, 0, 0, 0., 0, 0.), Block()),
            Mill<kxBarrelMill>({8, 1, 50}));
    // This record is nothing but a type code, and it stands for the default tool of its class. A
    // few other types below have the same form in an early version.
    ExpectLoads(1118, Bytes::Of(52), kxBarrelTaperMill());

    // The numbers are floats up to version 1025 and doubles from 1026 on, even in the long layout.
    ExpectLoads(1025, Bytes::Of(41, 1, 0.5f, 9.f, false), kxWireTool(0.5, 9, metric, false));
    ExpectLoads(1026, Bytes::Of(41, 1, 0.5, 9., false), kxWireTool(0.5, 9, metric, false));
    // Version 598 has no flag and gives an endless wire. With the flag false, version 599 gives a
    // finite one under the same type code.
    EXPECT_EQ(Load(Bytes::Of(23, 1, 0.5f, 9.f), 598).tool->GetType(), ToolType::Wire);
    EXPECT_EQ(Load(Bytes::Of(23, 1, 0.5f, 9.f, false), 599).tool->GetType(), ToolType::FiniteWire);
    ExpectLoads(423, Bytes::Of(24), kxGenericSawingTool());
    ExpectLoads(424, Bytes::Of(24, 1, 4., holderRecord), kxGenericSawingTool(holder, 4, metric));
    ExpectLoads(422, Bytes::Of(25, 1), kxChainSawTool());
    ExpectLoads(876, Bytes::Of(47), kxOpticDiamondTool());
    // The eighth value is missing in this version and becomes 2.2.
    ExpectLoads(1072, Bytes::Of(48, 1, 1., 2., 3., 4., 5., 6., 7., holderRecord, arborRecord),
                kxSpeedShapeTool(holder, arbor, 1, 2, 3, 4, 5, 6, 7, 2.2, metric));

    const kxGenericRevolvedTool free(holder, arbor, NonCuttingPart(*arbor.GetSolidDefinition()),
                                     CuttingPart(*holder.GetSolidDefinition()), metric);
    // Version 259 stores holder and arbor in fixed places. From 260 on a count comes first, and a
    // code marks each part, 0 for the holder and 1 for the arbor.
    ExpectLoads(259, Bytes::Of(22, 1, holderRecord, arborRecord, arborRecord, holderRecord), free);
    ExpectLoads(260, Bytes::Of(22, 1, Count(2), 0, holderRecord, 1, arborRecord, arborRecord, holderRecord), free);
    ExpectLoads(1030, Bytes::Of(30, 1, Count(2), 0, holderRecord, 1, arborRecord, arborRecord, holderRecord), free);
}

TEST(ToolFormat, OldTurningToolsHadFieldsThatAreGone)
{
    // The tool's own units went with version 747, four fields with 717 and one number with 916.
    // The holder came with 648, and older records must get the default one. Each pair of versions
    // checks both sides of one change.
    for (const std::uint32_t version : {601, 647, 648, 697, 716, 717, 746, 747, 915, 916})
        ExpectLoads(version,
                    Bytes::Of(version < 698 ? 29 : 25, Bytes::If(version < 747, 1), 3.,
                              Bytes::If(version <= 716, 0., true, 0, 0),
                              Bytes::If(version >= 648, TurningHolderRecord(InsertType::Square)),
                              Bytes::If(version < 916, 0.), 0.5, 9.),
                    kxSquareTurningTool(TurningHolder(InsertType::Square), 3, 0.5, 9));
    ExpectLoads(600, Bytes::Of(29), kxSquareTurningTool());
    ExpectLoads(921, Bytes::Of(29), kxSquareTurningTool());
    ExpectLoads(594, Bytes::Of(26), kxTriangleTurningTool());
    ExpectLoads(595, Bytes::Of(26, 1, 3., 0., true, 0, 0, 0., 0.5, 9.),
                kxTriangleTurningTool(TurningHolder(InsertType::Triangle), 3, 0.5, 9));
    ExpectLoads(914, Bytes::Of(49), kxContourTurningTool());
    // An empty outline can't make a tool, so the default one is loaded and the stored radius of 3
    // doesn't count.
    ExpectLoads(918, Bytes::Of(49, ContourRecord(Points()), 3.), kxContourTurningTool());
}

TEST(ToolFormat, TheArborOfAnOldExtrudedToolJoinsItsHolder)
{
    // Here the insert is outlined by polylines instead of contours, and the direction may be
    // missing. The loaded prism must be the same in both cases.
    const auto insert = [](bool hasDirection)
    { return Bytes::Of(1, 1, Count(1), PolyLineRecord(square), 0., Bytes::If(hasDirection, 0., 1., 0.), 0., 0., -2.); };
    // A revolved part without points stands for a missing arbor or holder. Whichever of the two
    // has a shape becomes the holder, so both orders must load as the plain tool.
    const Bytes empty = RevolvedRecord({});
    const kxGenericExtrudedTool plain(prism, holder, metric);

    ExpectLoads(744, Bytes::Of(40, 1, insert(false), holderRecord), plain);
    ExpectLoads(745, Bytes::Of(40, 1, insert(false), empty, holderRecord), plain);
    ExpectLoads(840, Bytes::Of(40, 1, insert(true), holderRecord, empty), plain);
    ExpectLoads(900, Bytes::Of(40, 1, prismRecord, holderRecord), plain);
    // Version 921 keeps arbor and holder apart, and so it loads as a kxGenericTool with one part
    // in each of three groups.
    ExpectLoads(
        921, Bytes::Of(19, 1, insert(false), arborRecord, holderRecord),
        kxGenericTool(kxGenericToolParts{{PlacePart(holder)}, {PlacePart(arbor)}, {}, {PlacePart(prism)}}, metric));

    // The arbor has radius 6 and height 50, the holder radius 20 and height 30. Their union must
    // reach 20 across and 50 up, so neither part can be lost. The result is a mesh whose facets
    // only approximate the cylinders, hence the tolerance of 0.03.
    const ToolPointer joined =
        Load(Bytes::Of(40, 1, prismRecord, RevolvedRecord(Cylinder(6, 50)), holderRecord), 899).tool;
    const kxTool::Box box = joined->GetHolder().GetBoundingBoxIn(metric);
    EXPECT_EQ(joined->GetHolder().GetSolidDefinition()->GetKind(), SolidKind::Mesh);
    EXPECT_NEAR(box.max.x, 20, 0.03);
    EXPECT_NEAR(box.max.z, 50, 0.03);
}

TEST(ToolFormat, CorrectionsOfOldToolsAreReported)
{
    // The first argument is the tool's own value and the second serves as both flute length and
    // shoulder base length. The diameter stays at 10.
    const auto lollipop = [](double neck, double flutes)
    { return Bytes::Of(10, 1, neck, Block(10, flutes, 8, flutes)); };
    EXPECT_THAT(Load(lollipop(10, 4), 301).corrections, ElementsAre(19, 20));
    // Up to version 301 the loader mends such a tool, here by raising the flute length from 4 to
    // 5, the radius. From 302 on the same record is refused.
    ExpectLoads(301, lollipop(10, 4), kxLolMill(10, holder, 30, 5, arbor, 10, metric));
    EXPECT_THAT(Load(lollipop(8, 4), 301).corrections, ElementsAre());
    EXPECT_THAT(Load(lollipop(0, 5), 301).corrections, ElementsAre(21));
    EXPECT_CODE(Load(lollipop(10, 4), 302), 2316);

    // The diameter 5 is too small for the first value 3, so up to version 32 it becomes 6, twice
    // that value. The zeros at the end are counts of points, which leave arbor and holder empty.
    const Bytes taper = Bytes::Of(16, 1, 3., 5., 1, 5., 20., 30., 1, 0, 1, 0);
    EXPECT_THAT(Load(taper, 32).corrections, ElementsAre(4));
    ExpectLoads(32, taper, kxTaperMill(6, Holder(metric), 30, 20, Arbor(metric), 3, 5, Given, metric));
    EXPECT_CODE(Load(taper, 33), 2126);

    // The line from (3, 2) to (12, 8) crosses the one from (9, 5) to (3, 9) at (8.25, 5.5). Up to
    // version 364 both parts are replaced by empty ones, each with its own correction code. From
    // 365 on the tool is refused.
    const Bytes crossing = RevolvedRecord({{0, 0}, {9, 0}, {9, 5}, {3, 9}, {3, 2}, {12, 8}, {12, 20}, {0, 20}});
    const Bytes mill = Bytes::Of(8, 1, 10., 20., 30., crossing, crossing, 1, 10., 20.);
    EXPECT_THAT(Load(mill, 364).corrections, ElementsAre(28, 29));
    ExpectLoads(364, mill, kxEndMill(10, Holder(metric), 30, 20, Arbor(metric), metric));
    EXPECT_CODE(Load(mill, 365), 2106);
}

TEST(ToolFormat, OldProfilesLoseLevelEndsThatRunBackwards)
{
    // The bottom runs inwards from 9 to 6 and the top outwards from 6 to 8. Without these two
    // level lines the wall at radius 6 remains, which is the 12 by 10 arbor. Version 365 no longer
    // drops them.
    const Bytes lipped = RevolvedRecord({{9, 0}, {6, 0}, {6, 10}, {8, 10}});
    const auto read = [&](std::uint32_t version)
    {
        misc::kxMemoryIOStream stream = lipped.ToStream();
        Arbor part(metric);
        kxBITools(stream, version, false, true, true, nullptr) >> part;
        return part;
    };
    EXPECT_TRUE(read(364) == arbor);
    EXPECT_FALSE(read(365) == arbor);
}

TEST(ToolFormat, RefusesWhatIsNoTool)
{
    // Up to version 697 an unknown type gives no tool and no error. From 698 on it raises one, as
    // negative codes and 39 do even in version 500.
    EXPECT_FALSE(Load(Bytes::Of(9999), 697).tool);
    EXPECT_CODE(Load(Bytes::Of(9999), 698), 2339);
    for (const int code : {-1, 39})
        EXPECT_CODE(Load(Bytes::Of(code), 500), 2339);
    for (const int type : {0, 32, 39, 44, 999})
        EXPECT_CODE(Load(Bytes::Of(type)), 2339);
    // Versions 3 to 2003 form the accepted range, and the check comes before any byte is read, as
    // the record here is empty.
    EXPECT_CODE(Load({}, 2), 2335);
    EXPECT_CODE(Load({}, 2004), 2335);
    // Version 24 stores no units, so those of the caller are used and must be valid.
    EXPECT_CODE(Load(Bytes::Of(8), 24, false, Units{}), 2139);
    EXPECT_CODE(Load(Bytes::Of(40, 1, 1, 6)), 2183);
    EXPECT_CODE(Load(Bytes::Of(30, 1, Count(1), 2)), 2184);
    // NAN is a float, and the multiplication makes it a double so that it fills the eight bytes of
    // the field.
    EXPECT_CODE(Load(Bytes::Of(19, 1, NAN * 1.0, Block())), 2116);
    for (const double radius : {std::nan(""), 1e300})
        EXPECT_CODE(Load(Bytes::Of(42, 1, 4., RevolvedRecord({{-1, 0}, {radius, 5}, {0, 9}}))), 2243);
    // Four of the largest counts overflow when added up. They must lead to the error for a stream
    // that ends early, not to a huge allocation.
    EXPECT_CODE(Load(Bytes::Of(45, 1, ~Count(0), ~Count(0), ~Count(0), ~Count(0))), 2018);
    EXPECT_CODE(Load(Bytes::Of(40, 1, 1, 1, ~Count(0))), 2018);
}

TEST(ToolFormat, ARecordThatEndsEarlyGivesNoTool)
{
    for (const ToolPointer& whole : MakeDefaultTools())
    {
        const Bytes bytes = Store(*whole);
        // Tries each length up to 60, where the short fields at the start lie, then steps by 13 to
        // save time. The step is odd, so cuts also fall inside numbers and not just between them.
        for (std::size_t length = 0; length < bytes.size(); length += length < 60 ? 1 : 13)
        {
            misc::kxMemoryIOStream stream = bytes.ToStream(length);
            kxTool* tool = nullptr;
            EXPECT_CODE(kxBITools(stream, 2003, false, true, true, nullptr).ReadTool(tool), 2018);
            // The pointer must stay null after the failure, so the caller has nothing to delete.
            EXPECT_EQ(tool, nullptr);
        }
    }
}
