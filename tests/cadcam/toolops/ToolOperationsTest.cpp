/*
 * Checks the operations that make one tool from another: conversion to a generic tool and on to a
 * revolved one, optimizing, and the exchange of the holder. It also checks the record that keeps a
 * tool together with meshes. Where an operation changes the class of a tool, ExpectSameShape
 * compares the boxes and volumes that Measure takes from the meshes; where the class stays,
 * kxToolComparator compares the tools themselves. Classes that an operation can't handle must be
 * refused with an exception.
 */
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolops/GenericToolToRevolvedTool.h"
#include "cadcam/toolops/RecreateTool.h"
#include "cadcam/toolops/kxToolPartDefinitionOptimizer.h"
#include "cadcam/toolops/kxToolRecord.h"
#include "cadcam/toolops/kxToolToGenericToolConverter.h"
#include "cadcam/tools/visitors/kxToolComparator.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Tools.h"

using namespace cadcam;
using measures::Units;

namespace
{

constexpr double meshTolerance = 0.01;

struct Shape
{
    kxTool::Box box;
    double volume = 0;
};

/// Part by part, so that it doesn't matter whether a mesh joins them.
Shape Measure(const kxTool& tool, std::initializer_list<std::uint32_t> masks)
{
    Shape shape;
    for (const std::uint32_t mask : masks)
    {
        kxToolMeshCreator<double> creator(meshTolerance, 0, mask);
        tool.AcceptVisitor(creator);
        const auto mesh = creator.GetMesh();
        shape.box.Extend(mesh->GetBoundingBox());
        // Adds the signed tetrahedra between the origin and each triangle. Over several masks the
        // sum is right even if a part is open, as long as the parts close each other.
        for (const auto& [a, b, c] : GetCorners(*mesh))
            shape.volume += DotProduct(a, CrossProduct(b, c)) / 6;
    }
    return shape;
}

void ExpectSameShape(const kxTool& found, const kxTool& expected)
{
    // Cutting and non-cutting part are measured together, arbor and holder each alone, so that an
    // error in one can't hide in another.
    for (const std::initializer_list<std::uint32_t> masks :
         {std::initializer_list<std::uint32_t>{CUTTING_PART, NON_CUTTING_PART}, {ARBOR_PART}, {HOLDER_PART}})
    {
        SCOPED_TRACE(testing::Message() << "type " << int(expected.GetType()) << ", part " << *masks.begin());
        const Shape a = Measure(found, masks);
        // Where the expected tool lacks a part, this volume is 0 and so is the tolerance of 2
        // percent below. The found tool must then have exactly none either.
        const Shape b = Measure(expected, masks);
        EXPECT_TRUE(a.box.min.IsTolerantEqual(b.box.min, 3 * meshTolerance) &&
                    a.box.max.IsTolerantEqual(b.box.max, 3 * meshTolerance));
        // The two parts of a diamond's own mesh are open, but close each other.
        EXPECT_NEAR(a.volume, b.volume, 0.02 * b.volume);
    }
}

bool AreEqual(const kxTool& first, const kxTool& second)
{
    return kxToolComparator(first, second).AreEqual();
}

} // namespace

TEST(GenericConversion, KeepsTheShapeOfEveryPart)
{
    Random random(1);
    for (int round = 0; round < GetCaseCount(1); ++round)
        for (const ToolPointer& tool : MakeRandomTools(random))
        {
            if (IsSpeedShapeTool(*tool) || tool->GetType() == ToolType::GenericSawing)
            {
                EXPECT_THROW(kxToolToGenericToolConverter::Convert(*tool), misc::kxException);
                continue;
            }
            const auto generic = kxToolToGenericToolConverter::Convert(*tool);
            EXPECT_EQ(IsRevolvedLikeTool(generic.Get()), IsRevolvedTool(*tool));
            // A wire is compared by its length alone, without a mesh.
            if (IsWireTool(*tool))
                EXPECT_EQ(GetSingleWireSolidDefinition(generic.Get())->GetLength(), tool->GetToolHeight());
            else
                ExpectSameShape(*generic, *tool);
            // Goes the whole way round, from the tool to a generic one and back to a revolved one.
            if (IsRevolvedTool(*tool))
                ExpectSameShape(*ConvertToGenericRevolvedTool(*generic), *tool);
        }
}

TEST(GenericConversion, KeepsAHolderInInchesAndAShaftBelowZero)
{
    const auto cylinder = [](double bottom, double top) {
        return kxRevolvedSolidDefinition<double>(kx2dPolyLine<double>({{4, bottom}, {4, top}}), Units::METRIC);
    };
    const kxGenericRevolvedTool tool(CreateHolderFromCylinder(2, 1, Units::INCH),
                                     CreateArborFromCylinder(1, 2, Units::INCH),
                                     kxNonCuttingPartDefinition<double>(cylinder(0, 20)),
                                     kxCuttingPartDefinition<double>(cylinder(-5, 5)), Units::METRIC);
    const auto generic = kxToolToGenericToolConverter::Convert(tool);
    // Row 2, column 3 is the shift along z. The two metric profiles together reach from -5 to 20,
    // so the arbor stands 25 above their lower end.
    EXPECT_EQ((*generic->GetArbors().at(0).placement)(2, 3), 25);
    // The heights of the parts are added: 10 and 20, though these two overlap between 0 and 5,
    // then 1 inch of holder and 2 of arbor.
    EXPECT_NEAR(generic->GetPartsHeight(ALL_TOOL_PARTS), 30 + 3 * 25.4, 1e-12);
    ExpectSameShape(*generic, tool);
}

TEST(GenericConversion, AnInsertNeedsNoArc)
{
    const kx2dContour<double> square = MakePrism({-1, -1}, {4, 4}, 1).GetProfileData().profiles[0];
    const kxTool::Holder holder(kxContourTurningSolidDefinition<double>(square, 5, {}, {}, Units::METRIC));
    // The outline reaches from -1 to 4, which makes 5. The thickness of 3 doesn't enter.
    EXPECT_NEAR(kxToolToGenericToolConverter::Convert(kxContourTurningTool(holder, square, 3))->GetCuttingPartHeight(),
                5, 1e-12);
}

TEST(GenericConversion, OnlySinglePartsOnTheAxisMakeARevolvedTool)
{
    kxGenericToolParts parts = kxToolToGenericToolConverter::Convert(kxEndMill())->GetParameters();
    // Holds parts by reference, so each call sees the changes made before it.
    const auto convert = [&] { return ConvertToGenericRevolvedTool(kxGenericTool(parts, Units::METRIC)); };

    (*parts.cuttingParts[0].placement)(2, 3) = -10;
    EXPECT_EQ(convert()->GetShaftMinZ(), -10);
    EXPECT_EQ(convert()->GetToolHeight(), 50);
    (*parts.cuttingParts[0].placement)(0, 3) = 1;
    // The part now stands 1 beside the axis, and a body of revolution can't hold it.
    EXPECT_THROW(convert(), misc::kxException);

    // This also removes the part beside the axis, which would make the next call throw again.
    parts.cuttingParts.clear();
    EXPECT_EQ(convert()->GetShaftMinZ(), 20);
    parts.holders.push_back(parts.holders[0]);
    // A second holder gives a null result, not an exception.
    EXPECT_FALSE(convert());
}

TEST(ToolOptimizer, ANormalToolComesBackNewAndEqual)
{
    Random random(2);
    std::vector<ToolPointer> tools = MakeRandomTools(random);
    auto named = MakeRandomTool<kxGenericRevolvedTool>(random);
    named.SetText(L"T1");
    tools.push_back(ShareTool(named));
    // Inches and back leave lengths that differ in their last digits from what follows from them.
    for (const ToolPointer& tool : MakeRandomTools(random))
    {
        const auto converted = tool->Clone();
        converted->SetUnits(Units::INCH, false);
        converted->SetUnits(Units::METRIC, false);
        // A clone was converted, so the tool it came from keeps its exact lengths.
        tools.push_back(converted);
    }

    for (const ToolPointer& tool : tools)
    {
        // Optimize exchanges the pointer that it is given, while tool keeps the original for the
        // comparison.
        ToolPointer optimized = tool;
        kxToolPartDefinitionOptimizer::Optimize(optimized);
        EXPECT_NE(optimized, tool);
        if (IsTypedTurningTool(*tool))
        {
            // The class changes here, so the tools can't be equal and just their shapes are
            // compared.
            EXPECT_EQ(optimized->GetType(), ToolType::GenericExtruded);
            ExpectSameShape(*optimized, *tool);
        }
        else
            EXPECT_TRUE(AreEqual(*optimized, *tool)) << int(tool->GetType());
    }
}

TEST(RecreateTool, ExchangesTheHolderAndNothingElse)
{
    Random random(3);
    const kxTool::Holder other = CreateHolderFromCylinder(2, 1, Units::INCH);
    for (const ToolPointer& tool : MakeRandomTools(random))
    {
        if (!IsRevolvedTool(*tool) && !IsSawingTool(*tool) && tool->GetType() != ToolType::GenericExtruded)
        {
            EXPECT_CODE(RecreateTool(tool, other, kxTool::Arbor(Units::METRIC)), 2020);
            continue;
        }
        // The tool's own arbor goes in again, so the holder is the one thing that differs.
        const ToolPointer changed = RecreateTool(tool, other, tool->GetArbor());
        EXPECT_TRUE(changed->GetHolder() == other);
        // Putting the first holder back must give an equal tool. Had the exchange changed
        // something else that the comparator looks at, it would show here.
        EXPECT_TRUE(AreEqual(*RecreateTool(changed, tool->GetHolder(), tool->GetArbor()), *tool));
    }
}

TEST(ToolRecord, SharesAToolButConvertsAnInsert)
{
    const misc::kxAutoPointer<kxTool> mill = kxEndMill().Clone();
    // A mill is kept as the same object and isn't converted, so a last argument of 0 will do. For
    // the insert below it has to be greater than zero.
    EXPECT_EQ(kxToolRecord(mill, L"a", L"b", 1, 0).GetTool(), mill);
    EXPECT_EQ(kxToolRecord(kxRoundTurningTool().Clone(), L"a", L"b", 1, 0.01).GetTool()->GetType(),
              ToolType::GenericExtruded);
    EXPECT_THROW(kxToolRecord(kxRoundTurningTool().Clone(), L"a", L"b", 1, 0), misc::kxException);
    EXPECT_THROW(kxToolRecord(nullptr, L"a", L"b", 1, 0), misc::kxException);
}

TEST(ToolRecord, ComparesWhatItPointsTo)
{
    const auto make = [](const kxTool& tool, int key)
    {
        // Each record gets a clone and a mesh of its own, so equality can't come from shared
        // pointers.
        return kxToolRecord(tool.Clone(), L"a", L"b", 1, 0.1,
                            {{key, misc::kxAutoPointer(new kxTMesh<float>(Units::METRIC))}});
    };
    kxToolRecord record = make(kxEndMill(), 1);
    EXPECT_TRUE(record == make(kxEndMill(), 1));
    EXPECT_FALSE(record == make(kxEndMill(), 2));
    EXPECT_FALSE(record == make(kxDrill(), 1));
    EXPECT_FALSE(record == kxToolRecord());
    // The flag is part of the comparison, though the tools and meshes still match.
    record.SetFlag(true);
    EXPECT_FALSE(record == make(kxEndMill(), 1));
}
