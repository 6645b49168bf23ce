/*
 * Checks the geometry that cutting tools report: the boxes and heights of their parts, the
 * dimensions they derive themselves, the arcs of barrel mills, the planes of a diamond tool and
 * the radii at tips and corners. A tool has four selectable parts, listed from the tip up as
 * cutting part, non-cutting part, arbor and holder, and bits 0 to 3 of a mask choose among them.
 * ExpectStack compares a tool with hand-written discs under all 16 masks, while GetSpans works out
 * the heights of random tools from their dimensions. The other tests compare with worked numbers
 * or with a second way to the same result.
 */
#include "cadcam/tools/special/OpticDiamondGeometry.h"
#include "cadcam/tools/visitors/kxToolRadiusCalculator.h"
#include "support/Exceptions.h"
#include "support/RandomRevolvedTools.h"
#include "support/RevolvedToolOutline.h"
#include "support/Tools.h"

using namespace cadcam;
using measures::Units;

namespace
{

using Box = kxTool::Box;
using Radii = kxToolRadiusCalculator;
using enum CornerRadiusType;
constexpr Units metric = Units::METRIC;

// The arguments are diameter, then height, so the expected stacks below list this holder as {25,
// 30} and the arbor as {4, 10}.
const kxTool::Holder holder = CreateHolderFromCylinder(50, 30, metric);
const kxTool::Arbor arbor = CreateArborFromCylinder(8, 10, metric);

Box GetBox(const kxTool& tool, std::int32_t partMask)
{
    // The box handed in is already huge, so a tool that merely extended it, instead of starting
    // afresh, would show up with limits of 999.
    Box box({-999, -999, -999}, {999, 999, 999});
    return tool.GetBoundingBox(box, partMask);
}

// The expected shape of one part: a cylinder about the z axis, which ExpectStack places at the
// right level.
struct Disc
{
    double radius;
    double height; ///< 0 for a part that isn't there
};

// Entry i of the parts belongs to bit i of the mask. The bottom is where the lowest part starts,
// which is not 0 if a cutting part reaches below the origin.
void ExpectStack(const kxTool& tool, const std::array<Disc, 4>& parts, double bottom = 0)
{
    for (std::int32_t mask = 0; mask < 16; ++mask)
    {
        Box expected;
        double level = bottom;
        // The level rises by the height of a part even if the mask leaves that part out, so a part
        // never drops when those below it are deselected. With heights 20, 15 and 10, mask 8
        // expects the holder alone from 45 to 75.
        for (int i = 0; i < 4; level += parts[i++].height)
            if ((mask >> i & 1) && parts[i].height > 0)
                expected.Extend(Box({-parts[i].radius, -parts[i].radius, level},
                                    {parts[i].radius, parts[i].radius, level + parts[i].height}));
        // With nothing selected the expected box is still as constructed, and the tool has to
        // return the same.
        const Box found = GetBox(tool, mask);
        EXPECT_TRUE(found.min.IsTolerantEqual(expected.min, 1e-12) && found.max.IsTolerantEqual(expected.max, 1e-12))
            << int(tool.GetType()) << ", mask " << mask;
        EXPECT_NEAR(tool.GetPartsHeight(mask), expected.GetSizeZ(), 1e-12);
    }
}

template <class Part>
Part MakeCylinder(double radius, double bottom, double top, Units units = metric)
{
    // The profile is one upright line whose x is the radius and whose y is the height along the
    // tool's axis.
    return Part(kxRevolvedSolidDefinition<double>(kx2dPolyLine<double>({{radius, bottom}, {radius, top}}), units));
}

/// The heights that a part fills; at first none.
struct Span
{
    // The limits start the wrong way round, so that taking the minimum and maximum with a real
    // span yields exactly that span.
    double bottom = 1e9;
    double top = -1e9;
};

// The height of the last profile point, which equals the height of the part only if its profile
// starts at 0 and ends at its top.
double GetTop(const kxToolPartDefinition<double>& part)
{
    return CastToRevolvedSolidDefinition(*part.GetSolidDefinition()).GetProfile().GetEndPoint().y;
}

/// Of the four parts of a random tool, from its dimensions. Those of a generic tool stand anywhere: there each part's
/// own box is believed.
template <class Tool>
std::array<Span, 4> GetSpans(const Tool& tool)
{
    using enum ToolType;
    // Stacks arbor and holder on the two lower parts. An empty non-cutting span has a top of -1e9,
    // so the maximum then falls back to the cutting part.
    const auto mountOn = [&](Span cutting, Span nonCutting)
    {
        const double arborTop =
            std::max(cutting.top, nonCutting.top) + (Tool::type == ChainSaw ? 0 : GetTop(tool.GetArbor()));
        // A chain saw has no arbor: its span stays empty and the holder stands directly on the
        // blade.
        const Span arborSpan = Tool::type == ChainSaw ? Span() : Span{nonCutting.top, arborTop};
        return std::array{cutting, nonCutting, arborSpan, Span{arborTop, arborTop + GetTop(tool.GetHolder())}};
    };
    // The y range of an extruded part's profile is its height range in the tool, so the span may
    // start below 0 and is not moved onto another part.
    const auto spanOf = [](const kxToolPartDefinition<double>& prism)
    {
        const auto box =
            ExtractSolid<kxExtrudedSolidDefinition<double>>(*prism.GetSolidDefinition()).GetProfilesBoundingBox();
        return Span{box.min.y, box.max.y};
    };
    // The flutes start at the tip and the non-cutting part fills the rest up to the shoulder
    // length, so these two meet without a gap.
    if constexpr (std::is_base_of_v<kxTypedRevolvedTool, Tool>)
        return mountOn({0, tool.GetFluteLength()}, {tool.GetFluteLength(), tool.GetShoulderLength()});
    else if constexpr (Tool::type == GenericRevolved)
    {
        // The first shaft part is the cutting one and the last stands on it, so its own top is
        // added to that of the flutes.
        const double flutes = GetTop(*tool.GetShaftParts().front());
        return mountOn({0, flutes}, {flutes, flutes + GetTop(*tool.GetShaftParts().back())});
    }
    else if constexpr (Tool::type == OpticDiamond)
        return mountOn({0, tool.GetLength()}, {0, tool.GetLength()});
    else if constexpr (Tool::type == SpeedShape)
        return mountOn({0, tool.GetParameter4()}, {0, tool.GetParameter4()});
    else if constexpr (Tool::type == ChainSaw)
        return mountOn({0, tool.GetBladeLength()}, {});
    else if constexpr (Tool::type == Wire)
        return {{{0, tool.GetLength()}}};
    else if constexpr (Tool::type == GenericExtruded)
        return {spanOf(tool.GetCuttingPart()), {}, {}, spanOf(tool.GetHolder())};
    else if constexpr (Tool::type == Generic)
    {
        // As the spans come from the tool itself, this branch only proves that combined masks
        // agree with the single parts.
        std::array<Span, 4> spans;
        for (int part = 0; part < 4; ++part)
            spans[part] = {GetBox(tool, 1 << part).min.z, GetBox(tool, 1 << part).max.z};
        return spans;
    }
    else
        return {}; // a typed turning tool has no box
}

} // namespace

TEST(ToolBox, PartsStandOnEachOtherWhateverIsSelected)
{
    using Cutting = kxCuttingPartDefinition<double>;
    using NonCutting = kxNonCuttingPartDefinition<double>;
    // The shoulder's diameter of 14 is wider than the mill's 10, so it decides the radius of 7
    // expected for the non-cutting part.
    const kxTypedRevolvedTool::Shoulder shoulder(14, 22, metric);

    ExpectStack(kxEndMill(10, holder, 35, 20, arbor, shoulder, metric), {{{5, 20}, {7, 15}, {4, 10}, {25, 30}}});
    // An arbor made from units alone has no height, so the holder starts at 35. Without a shoulder
    // the non-cutting part keeps the mill's radius of 5.
    ExpectStack(kxEndMill(10, holder, 35, 20, kxTool::Arbor(metric), metric), {{{5, 20}, {5, 15}, {}, {25, 30}}});
    // The cutting part runs from -5 to 5, so the neck stands from 5 to 25, the arbor from 25 to 35
    // and the holder from 35 to 65.
    ExpectStack(kxGenericRevolvedTool(holder, arbor, MakeCylinder<NonCutting>(3, 0, 20),
                                      MakeCylinder<Cutting>(6, -5, 5), metric),
                {{{6, 10}, {3, 20}, {4, 10}, {25, 30}}}, -5);
    ExpectStack(kxChainSawTool(holder, 2, 0, 1, 6, 6, 500, 300, 5, metric), {{{3, 500}, {}, {}, {25, 30}}});
    ExpectStack(kxWireTool(0.3, 100, metric, true), {{{0.15, 100}}});
    // This kind has no height to give and has to say so with an error code instead of returning a
    // number.
    EXPECT_CODE(kxGenericSawingTool().GetToolHeight(), 2685);
}

TEST(ToolBox, EveryClassHasTheHeightsOfItsPartsUnderEveryMask)
{
    Random random(4);
    ForEachToolClass(
        [&]<class Tool>(std::type_identity<Tool>)
        {
            if constexpr (Tool::type != ToolType::GenericSawing)
            {
                const Tool tool = MakeRandomTool<Tool>(random);
                const std::array<Span, 4> spans = GetSpans(tool);
                for (std::int32_t mask = 0; mask < 16; ++mask)
                {
                    // The height runs from the lowest to the highest selected part, gaps included:
                    // cutting part plus holder also count what lies between them. For mask 0 the
                    // span stays inverted, top minus bottom is -2e9, and the comparison below
                    // clamps it to 0. Tools without a box have four empty spans and so must give 0
                    // under each mask.
                    Span whole;
                    for (int part = 0; part < 4; ++part)
                        if (mask >> part & 1)
                            whole = {std::min(whole.bottom, spans[part].bottom), std::max(whole.top, spans[part].top)};
                    EXPECT_NEAR(tool.GetPartsHeight(mask), std::max(whole.top - whole.bottom, 0.0), 1e-9)
                        << int(Tool::type) << ", mask " << mask;
                }
            }
        });
}

TEST(ToolBox, AShoulderInOtherUnitsIsConvertedUnlessOnlyItsLabelIsWrong)
{
    // The shoulder is labelled in inches although the tool is metric.
    const auto mill = [](double diameter, double base) {
        return kxEndMill(10, holder, 35, 20, arbor, {diameter, base, Units::INCH}, metric);
    };
    // Both mills must end up with this shoulder. 0.5 and 1 inch convert to 12.7 and 25.4. The pair
    // 12.7 and 25.4 would convert to 322.58 and 645.16, far beyond the shoulder length of 35, so
    // there the numbers are kept and only the label is dropped.
    const kxEndMill expected(10, holder, 35, 20, arbor, {12.7, 25.4, metric}, metric);
    for (kxEndMill tool : {mill(0.5, 1), mill(12.7, 25.4)})
    {
        EXPECT_TRUE(tool == expected);
        // Switching the whole tool to inches has to take the shoulder along: 12.7 / 25.4 = 0.5.
        tool.SetUnits(Units::INCH, false);
        EXPECT_DOUBLE_EQ(tool.GetShoulderDefinitionExtender().GetShoulderDiameter(), 0.5);
    }
    // Neither reading helps here: 2 inches are 50.8, above the shoulder length of 35, and 2 mm lie
    // below the end of the flutes at 20.
    EXPECT_CODE(mill(0.5, 2), kxcadcamException::shoulderBaseLengthOutOfRange);

    // The same in the other direction: 0.37 and 1.5 are labelled metric but only fit this tool as
    // inches, so they must come back unconverted.
    const kxBarrelTangentMill barrel(0.4, 3.3, 0.04, holder, 2.5, 0, arbor, {0.37, 1.5, metric}, Units::INCH);
    EXPECT_EQ(barrel.GetShoulderDefinitionExtender().GetShoulderDiameter(), 0.37);
}

TEST(ToolBox, BarrelDefinitionsInOtherUnitsDescribeTheSameBarrel)
{
    using Barrel = kxBarrelAdvancedMill;
    // The three definitions are made in inches and the tool is metric. If one of them were not
    // converted, the parameters would differ from those of the default barrel.
    const Barrel barrel(Barrel::FluteHeightDefinition(Units::INCH), Barrel::AxialPositionDefinition(Units::INCH),
                        Barrel::RadialPositionDefinition(Units::INCH), Given, 0.1, 30, 12, holder, arbor, metric);
    EXPECT_TRUE(field::AreEqual(barrel.GetParameters(), Barrel().GetParameters()));
    EXPECT_NEAR(barrel.GetDiameter(), 20, 1e-12);
    EXPECT_NEAR(barrel.GetFluteLength(), 18, 1e-12);
}

TEST(ToolBox, PartsInOtherUnitsKeepTheirSize)
{
    // Two inches across and one inch high make a radius and a height of 25.4 in the metric tool.
    const kxTool::Holder inchHolder = CreateHolderFromCylinder(2, 1, Units::INCH);
    const kxEndMill mill(10, inchHolder, 35, 20, arbor, metric);
    ExpectStack(mill, {{{5, 20}, {5, 15}, {4, 10}, {25.4, 25.4}}});
    // Converting for the box must not change what the holder compares equal to.
    EXPECT_TRUE(mill.GetHolder() == inchHolder);
    EXPECT_EQ(Radii::CalcMaxHolderArborRadius(mill), 25.4);

    // The neck is in inches and the flutes are metric: 0.5 and 2 become a radius of 12.7 and a
    // height of 50.8.
    const auto neck = MakeCylinder<kxNonCuttingPartDefinition<double>>(0.5, 0, 2, Units::INCH);
    const auto flutes = MakeCylinder<kxCuttingPartDefinition<double>>(6, 0, 5);
    const kxToolShaft::PartList parts = kxToolShaft(flutes, neck).GetParts();
    // One constructor takes the neck before the flutes, the other a list made by the shaft from
    // the flutes and the neck. Both must give the same stack.
    for (const kxGenericRevolvedTool& tool : {kxGenericRevolvedTool(holder, arbor, neck, flutes, metric),
                                              kxGenericRevolvedTool(holder, arbor, parts, metric)})
        ExpectStack(tool, {{{6, 5}, {12.7, 50.8}, {4, 10}, {25, 30}}});

    // This mill takes its outside diameter from the arbor, so the arbor's units matter there too:
    // 0.2 * 25.4 = 5.08.
    const kxTool::Arbor inchArbor = CreateArborFromCylinder(0.2, 1, Units::INCH);
    EXPECT_DOUBLE_EQ(kxLolMill(10, holder, 40, 10, inchArbor, metric).GetOutsideDiameter(), 5.08);
}

TEST(ToolBox, TheBodyOfADiamondIsBothOfItsLowerParts)
{
    const kxOpticDiamondTool tool(holder, arbor, {}, metric);
    // The body is not centred in x: its front lies at 0.5 * tan(15°), about 0.134, and its back 1
    // behind that.
    const double front = 0.5 * std::tan(15 * std::numbers::pi / 180);
    for (const std::int32_t mask : {1, 2, 3})
        EXPECT_TRUE(GetBox(tool, mask).min.IsTolerantEqual({front - 1, -1, 0}, 1e-12) &&
                    GetBox(tool, mask).max.IsTolerantEqual({front, 1, 4}, 1e-12));
    // The body counts once although it answers to two bits: its height of 4 plus the arbor's 10
    // puts the holder at 14.
    EXPECT_EQ(GetBox(tool, HOLDER_PART).min.z, 14);
}

TEST(GenericTool, PartsAreWhereTheirPlacementsPutThem)
{
    kxGenericToolParts parts;
    parts.holders = {PlacePart(holder, 5), PlacePart(holder, -3)};
    parts.arbors = {PlacePart(arbor)};
    *parts.arbors[0].placement = kxMatrix<double, 4, 4>({1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 50, 0, 0, 0, 1});
    const kxGenericTool tool(parts, metric);

    // Two holders 30 high, starting at 5 and at -3, together reach from -3 to 35, hence the height
    // of 38 below.
    EXPECT_EQ(GetBox(tool, HOLDER_PART), Box({-25, -25, -3}, {25, 25, 35}));
    // The matrix maps (x, y, z) to (x, -z, y + 50), which lays the arbor down: its length of 10
    // becomes y from -10 to 0, and its radius of 4 becomes z from 46 to 54.
    EXPECT_EQ(GetBox(tool, ARBOR_PART), Box({-4, -10, 46}, {4, 0, 54}));
    EXPECT_EQ(tool.GetHoldersHeight(), 38);
    // The lying arbor still reports its own length of 10, though its box is only 8 high.
    EXPECT_EQ(tool.GetArborsHeight(), 10);
    // Holders and arbors do not count towards the tool height, and there are no other parts.
    EXPECT_EQ(tool.GetToolHeight(), 0);

    (*parts.arbors[0].placement)(0, 0) = 1.0001;
    // One axis stretched by a ten-thousandth is already enough for the placement to be refused.
    EXPECT_MESSAGE(kxGenericTool(parts, metric), L"Non isometric matrix passed to kxGenericTool");
}

TEST(GenericTool, AMatrixThatPartsShareIsRescaledOnce)
{
    kxGenericToolParts parts;
    parts.holders = {PlacePart(holder, 25.4)};
    // Arbor and holder point to the same matrix, so a conversion done part by part would reach it
    // twice and leave 1 / 25.4 instead of 1.
    parts.arbors = {{PlacePart(arbor).part, parts.holders[0].placement}};
    kxGenericTool tool(parts, metric);
    tool.SetUnits(Units::INCH, false);

    EXPECT_DOUBLE_EQ(GetBox(tool, ARBOR_PART).min.z, 1);
    EXPECT_DOUBLE_EQ(GetBox(tool, HOLDER_PART).min.z, 1);
    // The caller's matrix keeps its value, so the tool must have converted one of its own.
    EXPECT_EQ((*parts.holders[0].placement)(2, 3), 25.4);
}

TEST(GenericExtrudedTool, NothingIsStacked)
{
    const kxCuttingPartDefinition<double> insert(MakePrism({0, -3}, {4, 2}, 1));
    const kxGenericExtrudedTool tool(insert, kxTool::Holder(MakePrism({2, 1}, {9, 41}, 6)), metric);
    // The profile's y becomes the tool's z, and the depth of the extrusion runs towards negative
    // y: the deeper part, with 6, sets the limit of -6.
    EXPECT_EQ(GetBox(tool, CUTTING_PART | HOLDER_PART), Box({0, -6, -3}, {9, 0, 41}));
    EXPECT_FALSE(GetBox(tool, NON_CUTTING_PART | ARBOR_PART).IsInitialized());
    // This is not the height of the box, which spans only 44 from -3 to 41. With an empty holder,
    // the 5 that remain are the insert's own height from -3 to 2.
    EXPECT_EQ(tool.GetHeightBelowHolder(), 46);
    EXPECT_EQ(kxGenericExtrudedTool(insert, kxTool::Holder(metric), metric).GetHeightBelowHolder(), 5);
}

TEST(TypedTools, DeriveTheirShouldersAndCorners)
{
    // Makes sure that no shoulder was set explicitly, so that the values compared below are
    // derived ones.
    const auto getShoulder = [](const kxTypedRevolvedTool& tool)
    {
        EXPECT_FALSE(tool.HasShoulderExtension());
        return tool.GetShoulderDefinitionExtender();
    };
    // At 45 degrees the diameter grows from 2 to 20 over a height of (20 - 2) / 2 = 9.
    EXPECT_NEAR(getShoulder(kxChamferMill(2, holder, 25, 5, arbor, 0, 45, 20, None, metric)).GetShoulderBaseLength(), 9,
                1e-12);
    // The dovetail narrows by 6 on both sides over its 6 high flutes at 45 degrees: 20 - 2 * 6 =
    // 8. The corner radius of 2 must not affect this.
    for (const CornerRadiusType sharp : {None, Full}) // which read no radius
        EXPECT_NEAR(getShoulder(kxDoveMill(20, holder, 40, 6, arbor, 2, 45, sharp, metric)).GetShoulderDiameter(), 8,
                    1e-12);
    EXPECT_NEAR(getShoulder(kxTaperMill()).GetShoulderDiameter(), 14.432450082143488, 1e-12);
    // The shoulder takes the diameter of the arbor, which is 8.
    EXPECT_EQ(getShoulder(kxLolMill(10, holder, 40, 10, arbor, metric)).GetShoulderDiameter(), 8);
    EXPECT_EQ(getShoulder(kxBarrelMill()).GetShoulderDiameter(), 10);

    // A full corner uses up the whole flat radius of 5 before it meets the 45 degree flank, which
    // gives 5 / tan(22.5°) = 12.0711.
    EXPECT_NEAR(kxChamferMill(10, holder, 25, 20, arbor, 0, 45, 20, Full, metric).GetCornerRadius(), 12.0711, 1e-4);
    // On a slot mill a full corner is half the height of the flutes, 4 / 2.
    EXPECT_EQ(kxSlotMill(10, holder, 4, arbor, 0, Full, metric).GetCornerRadius(), 2);
    // A given radius this close to zero counts as no corner at all.
    EXPECT_EQ(kxSlotMill(10, holder, 4, arbor, 5e-7, Given, metric).GetCornerRadiusType(), None);
    EXPECT_EQ(kxCtrDrill(6, holder, 30, 20, arbor, 118, 60, metric).GetPilotDiameter(), 4);
    // A negative pilot length is raised to 0 instead of being refused.
    EXPECT_EQ(kxCtrDrill(6, holder, 30, 20, arbor, 118, 60, 4, -3, metric).GetPilotLength(), 0);
}

TEST(BarrelMills, TheDefaultsAreKnownBarrels)
{
    const kxBarrelAdvancedMill advanced;
    EXPECT_NEAR(kxBarrelMill().GetProfileCenterAxialPosition(), advanced.GetProfileCenterAxialPosition(), 1e-12);
    EXPECT_NEAR(advanced.GetFluteLength(), 18, 1e-12);
    EXPECT_NEAR(advanced.GetReferenceDiameter(), 13.42235, 1e-5);
    EXPECT_NEAR(kxBarrelTangentMill().GetFluteLength(), std::sqrt(137.61) + 0.1, 1e-12);
    EXPECT_NEAR(kxBarrelTaperMill().GetFluteLength(), 15.650466, 1e-6);
}

TEST(BarrelMills, MayReachTheirLargestDiameterAtTheEndOfTheFlutes)
{
    using Barrel = kxBarrelAdvancedMill;
    // With equal upper and largest diameters the flutes end level with the centre of the arc,
    // where a tiny rounding error can put the end on the wrong side. The fine sweep over small and
    // very large arcs tries many such errors.
    for (const double radius : {12.0, 125.0, 2500.0})
        for (double diameter = 8; diameter < 30; diameter += 0.1)
        {
            EXPECT_NO_THROW(kxBarrelMill(diameter, diameter, holder, 40, 5, arbor, 0.01, radius, metric))
                << diameter << ", " << radius;
            EXPECT_NO_THROW(Barrel({BarrelFluteHeightType::UpperDiameter, diameter, metric},
                                   Barrel::AxialPositionDefinition(),
                                   {BarrelRadialPositionType::MaximumDiameter, diameter, metric}, None, 0, 40, radius,
                                   holder, arbor, metric))
                << diameter << ", " << radius;
        }
}

TEST(BarrelMills, AShoulderMayBeginWhereTheFlutesEndedBeforeTheyWereRounded)
{
    using Barrel = kxBarrelAdvancedMill;
    Random random(2);
    for (int i = 0; i < GetCaseCount(100); ++i)
    {
        const Barrel barrel = MakeRandomTool<Barrel>(random);
        Barrel::Dimensions dimensions = barrel.GetDimensions();
        dimensions.shoulder.emplace(barrel.GetDiameter(), barrel.GetFluteLength(), metric);
        // Rounding to nine decimals can lift the flute length slightly above the shoulder's exact
        // base. That difference of at most about 5e-10 must not make the shoulder count as
        // starting inside the flutes.
        dimensions.fluteLength = std::round(barrel.GetFluteLength() * 1e9) / 1e9;
        ASSERT_NO_THROW(Barrel(dimensions, barrel.GetParameters())) << dimensions.fluteLength;
    }
}

TEST(BarrelMills, TheNeckRisesWithFlutesThatWereRoundedDown)
{
    Random random(3);
    const auto expectToRise = [&]<class Mill>(const Mill& drawn)
    {
        typename Mill::Dimensions dimensions = drawn.GetDimensions();
        dimensions.shoulder.reset();
        // A length that is far too short makes the mill work out where its profile really ends,
        // and that end is read back. The drawn shoulder is removed first so that it plays no part
        // in this.
        dimensions.fluteLength = 0.001;
        const double end = Mill(dimensions, drawn.GetParameters()).GetFluteLength();
        // Rounding down to two decimals puts flutes and neck slightly below the real end, for
        // instance 15.65 for 15.650466. Both have to be lifted to that end, as otherwise the neck
        // would start inside the flutes.
        dimensions.fluteLength = std::floor(end * 100) / 100;
        dimensions.shoulder.emplace(0.9 * drawn.GetDiameter(), dimensions.fluteLength, metric);
        const Mill mill(dimensions, drawn.GetParameters());
        EXPECT_EQ(mill.GetFluteLength(), end);
        EXPECT_EQ(mill.GetShoulderDefinitionExtender().GetShoulderBaseLength(), end);
    };
    for (int i = 0; i < GetCaseCount(100); ++i)
    {
        expectToRise(MakeRandomTool<kxBarrelTangentMill>(random));
        expectToRise(MakeRandomTool<kxBarrelTaperMill>(random));
    }
}

TEST(BarrelMills, CornersTouchTheArcFromInside)
{
    // A circle touches a larger one from inside if their centres are as far apart as the
    // difference of their radii. The touching point then lies on both circles, which the other two
    // checks test.
    const auto expectTangent = [](auto arcCenter, double arcRadius, auto center, double radius, auto point)
    {
        EXPECT_NEAR((center - arcCenter).Length(), arcRadius - radius, 1e-7);
        EXPECT_NEAR((point - arcCenter).Length(), arcRadius, 1e-7);
        EXPECT_NEAR((point - center).Length(), radius, 1e-7);
    };
    Random random(1);
    for (int round = 0; round < GetCaseCount(50); ++round)
    {
        const auto barrel = MakeRandomTool<kxBarrelMill>(random);
        const double radius = barrel.GetProfileRadius();
        const double corner = barrel.GetCornerRadius();
        const double height = barrel.GetProfileCenterAxialPosition();
        // The two functions must agree on the same barrel. The first takes the largest radius, the
        // second the radial position of the arc's centre, which is negative when the arc is larger
        // than that radius: 10 - 125 = -115.
        for (const kxBarrelFillet& fillet :
             {GetBarrelMillFilletParameters(barrel.GetDiameter() / 2, radius, corner, height),
              GetBarrelAdvancedMillFilletParameters(radius, corner, height, barrel.GetDiameter() / 2 - radius)})
        {
            expectTangent(fillet.arcCenter, radius, fillet.filletCenter, corner, fillet.arcTangentPoint);
            // The arc must also pass through the upper end of the flutes, or it would be tangent
            // to the corner and still be the wrong arc.
            EXPECT_NEAR(
                (kxTPoint2d(barrel.GetUpperDiameter() / 2, barrel.GetFluteLength()) - fillet.arcCenter).Length(),
                radius, 1e-9);
        }

        const auto taper = MakeRandomTool<kxBarrelTaperMill>(random);
        const auto [angle, tip, arc, upper] = taper.GetParameters();
        const kxBarrelTaperProfile profile =
            GetBarrelTaperMillProfileParameters(taper.GetDiameter(), angle, tip, arc, upper);
        expectTangent(profile.arcCenter, arc, profile.tipCenter, tip, profile.tipTangentPoint);
        expectTangent(profile.arcCenter, arc, profile.upperCenter, upper, profile.upperTangentPoint);
    }
}

TEST(OpticDiamondGeometry, TheFlanksTouchTheClearanceSurface)
{
    for (const bool conical : {true, false})
        for (const double offset : {0.0, 0.05})
        {
            const auto surface = BuildOpticDiamondClearanceSurface(0.5, conical, 0.4, -0.25);
            const auto quadric = BuildClearanceSurfaceQuadric(surface, offset);
            const auto planes = BuildOpticDiamondPlanes(1.0, 4.0, 2.0, 1.0, -0.25, 0.4, false, surface, offset);
            // Yields a point on the surface, the straight line in the surface through it and the
            // outward normal there. The offset has to be the same as for the quadric and the
            // planes.
            const auto [point, generator, normal] = EvaluateClearanceSurface(surface, -1.0, offset);

            // From outside, the quadric is met where the flank is, all along the generator.
            for (const double along : {-0.3, 0.0, 0.4})
            {
                const kxTPoint3d<double> touching = point + along * generator;
                EXPECT_NEAR(planes[OpticDiamondPlane::NegativeFlank].GetSignedDistance(touching), 0, 1e-12);
                EXPECT_TRUE(IntersectLineWithQuadric(quadric, -normal, touching + normal)
                                .value()
                                .IsTolerantEqual(touching, 1e-12));
            }
            // A line across the generator, lifted by 0.01 along the normal, must miss the quadric.
            // This shows that the surface curves away from the flank and does not cut through it.
            EXPECT_FALSE(IntersectLineWithQuadric(quadric, CrossProduct(normal, generator), point + 0.01 * normal));

            // Without an offset the surface passes through the origin, which a line coming
            // straight up from (0, 0, -1) must hit first.
            const auto tip =
                IntersectLineWithQuadric<double>(BuildClearanceSurfaceQuadric(surface, 0.0), {0, 0, 1}, {0, 0, -1});
            EXPECT_NEAR(tip.value().Length(), 0, 1e-12);
        }
}

TEST(ToolRadii, OfCornersAndFlatBottoms)
{
    EXPECT_EQ(Radii::CalcCornerRadius(kxEndMill()), 0);
    EXPECT_EQ(Radii::CalcCornerRadius(kxSpherMill()), 5);
    EXPECT_EQ(Radii::CalcCornerRadius(kxBarrelTaperMill()), 4);
    EXPECT_CODE(Radii::CalcCornerRadius(kxDrill()), 2020);
    EXPECT_EQ(Radii::CalcFlatRadius(kxDrill()), 0);
    EXPECT_EQ(Radii::CalcFlatRadius(kxBullMill()), 3);
    EXPECT_MESSAGE(
        Radii::CalcFlatRadius(kxReamer()),
        L"cadcam::kxToolRadiusCalculator::kxFlatRadiusCalcVisitor::Default: kxFlatRadiusCalcVisitor: improper tool!");

    const kxBarrelAdvancedMill barrel;
    kxBarrelAdvancedMill::Parameters sharp = barrel.GetParameters();
    sharp.cornerRadiusType = None;
    // Without a corner the flat bottom reaches half the reference diameter, 13.42235 / 2. The
    // rounded corner below may move that by no more than 0.05.
    EXPECT_NEAR(Radii::CalcFlatRadius(kxBarrelAdvancedMill(barrel.GetDimensions(), sharp)), 6.7112, 1e-4);
    EXPECT_NEAR(Radii::CalcFlatRadius(barrel), 6.7112, 0.05);

    // Builds a rectangular insert from two opposite corners. Those of the first two calls are
    // centred on the origin; the last one does not contain it and is refused.
    const auto ofInsert = [](kxTPoint2d<double> low, kxTPoint2d<double> high)
    {
        return Radii::CalcCornerRadius(
            kxContourTurningTool(holder, MakePrism(low, high, 1).GetProfileData().profiles[0], 3));
    };
    EXPECT_EQ(ofInsert({-2, -2}, {2, 2}), 0);
    EXPECT_EQ(ofInsert({-2, -3}, {2, 3}), 2);
    EXPECT_THROW(ofInsert({1, 1}, {2, 3}), misc::kxException);
}

TEST(ToolRadii, OfFlatBottomsAreWhereTheOutlineLeavesTheTipPlane)
{
    Random random(1);
    int count = 0;
    for (int round = 0; round < GetCaseCount(50); ++round)
        for (const auto& tool : MakeRandomRevolvedTools(random))
            try
            {
                const double radius = Radii::CalcFlatRadius(*tool);
                // The reference is the outline's radius just above the tip plane, found without
                // the calculator's formulas.
                ASSERT_NEAR(radius, RevolvedToolOutline(*tool).GetRadius(1e-14), 1e-5) << int(tool->GetType());
                ++count;
            }
            catch (const misc::kxException&) // Not every kind has an answer.
            {
            }
    // Exceptions are swallowed above, so without this count the test would pass even if no tool
    // gave an answer.
    EXPECT_GT(count, 15 * GetCaseCount(50));
}

TEST(ToolRadii, GrowWithTheHeightWithoutAStep)
{
    const kxChamferMill chamfer(10, holder, 25, 20, arbor, 5, 45, 20, Given, metric);
    const kxTaperMill taper(10, holder, 25, 20, arbor, 2, 8, Given, metric);
    // The sweep starts at 0.1 because a corner is almost flat at the tip. With a corner radius of
    // 5 the first 0.01 of height widens the tool by about 0.32, while at 0.1 it is about 0.049,
    // just under the limit.
    for (const kxTool* const tool : std::initializer_list<const kxTool*>{&chamfer, &taper})
        for (double height = 0.1; height < 25; height += 0.01)
        {
            const double step =
                Radii::CalcRadiusOnHeight(*tool, height + 0.01) - Radii::CalcRadiusOnHeight(*tool, height);
            ASSERT_TRUE(step >= 0 && step < 0.05) << height;
        }
    // The cone reaches its outer radius of 10 at height 5, and above that the radius stays the
    // same.
    EXPECT_EQ(Radii::CalcRadiusOnHeight(chamfer, 7), 10);
    EXPECT_NEAR(2 * Radii::CalcRadiusOnHeight(taper, 25), taper.GetShoulderDefinitionExtender().GetShoulderDiameter(),
                1e-12);
    // At the tip only the flat bottom is left, 10 / 2 - 2 = 3. Below the tip there is no radius,
    // so a negative height raises an error.
    EXPECT_EQ(Radii::CalcRadiusOnHeight(taper, 0), 3);
    EXPECT_THROW(Radii::CalcRadiusOnHeight(taper, -0.001), misc::kxException);
}
