/*
 * Checks which turning holders and inserts are accepted, which error codes the others give, and
 * how tools behave when cloned and converted to other units. Construction does the validation, so
 * the tests build an object with one bad value and look at the exception. For inserts, CodesOfTool
 * supplies a matching holder and CodesOf turns the exception into a list that can be compared with
 * a table. An empty list means that the object was accepted.
 */
#include "support/TurningTools.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/tools/special/kxSpeedShapeTool.h"
#include "cadcam/turning/HolderContours.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "support/Exceptions.h"

#include <functional>

using namespace cadcam;
using measures::Units;

namespace
{

using Data = kxTurningSolidDefinitionData<double>;
using Solid = kxTurningSolidDefinition<double>;
using Codes = std::vector<std::uint32_t>;

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// Puts the code of the exception first and the codes of its message bits after it, in their order.
// Exceptions of other types pass through and fail the test.
Codes CodesOf(const std::function<void()>& action)
{
    try
    {
        action();
        return {};
    }
    catch (const kxcadcamException& error)
    {
        Codes codes{error.GetErrorCode()};
        for (const auto& cause : error.GetMessageBits())
            codes.push_back(cause.first);
        return codes;
    }
}

// The holder is made for the tool's own insert type, so a mismatch between the two cannot hide the
// fault under test. The remaining dimensions go to the constructor unchanged.
template <class Tool, class... Dimensions>
Codes CodesOfTool(std::uint32_t style, double thickness, Dimensions... dimensions)
{
    return CodesOf([&] { Tool(MakeTurningHolder(Tool::insertType, style), thickness, dimensions...); });
}

} // namespace

TEST(TurningHolder, ReportsTheFirstDimensionThatDoesNotSuitItsStyle)
{
    using enum InsertType;
    struct Case
    {
        InsertType insert;
        std::uint32_t style;
        // A pointer to member lets one table address any dimension of the data.
        double Data::*dimension;
        double value;
        std::uint32_t code;
    };
    // The same dimension can fail in several ways: for Triangle 0 an a of 0 gives 2268 and an a of
    // 30 gives 2271. It can also depend on the style, as an e of 30 gives 2274 for style 0 and
    // 2047 for style 8. The value 26 + 1e-13 shows that a limit is kept almost to the last digit.
    const Case cases[] = {{Triangle, 0, &Data::height, 0, 2036},  {Triangle, 0, &Data::a, 0, 2268},
                          {Triangle, 0, &Data::a, 30, 2271},      {Triangle, 0, &Data::d, 26 + 1e-13, 2046},
                          {Triangle, 0, &Data::f, 26, 2044},      {Triangle, 0, &Data::e, 30, 2274},
                          {Triangle, 1, &Data::e, 90.0001, 2269}, {Triangle, 2, &Data::d, 2e-12, 2040},
                          {Triangle, 3, &Data::f, -1e-6, 2270},   {Triangle, 8, &Data::e, 30, 2047},
                          {Triangle, 8, &Data::g, 30, 2048},      {Diamond, 1, &Data::g, 400, 2056},
                          {Square, 5, &Data::d, 0, 2275},         {Parallelogram, 8, &Data::d, 400, 2055},
                          {Round, 0, &Data::d, 30, 2272},         {Octagonal, 1, &Data::f, 8, 2049},
                          {Hexagonal, 8, &Data::i, 91, 2054},     {Groove, 1, &Data::d, 26, 2272},
                          {Groove, 2, &Data::a, 6, 2273}};
    for (const Case& each : cases)
    {
        // Each case starts from the defaults of its insert and style, so only the changed
        // dimension can be at fault.
        Data data(Units::METRIC, each.insert, each.style);
        data.*each.dimension = each.value;
        EXPECT_CODE(Solid{data}, each.code);
    }

    // The style is checked against the insert type, and an insert type outside the enumeration has
    // a code of its own.
    EXPECT_CODE(Solid(Units::METRIC, Parallelogram, 7), 2267);
    EXPECT_CODE(Solid(Units::METRIC, InsertType(9)), 2264);
    // The data keeps its earlier settings from here on. The cylindrical shank is still set when
    // the hand becomes invalid, so 2266 instead of 2259 shows that the hand is checked before that
    // fault.
    Data data;
    data.SetShank(ShankKind(2));
    EXPECT_CODE(Solid{data}, 2265);
    data.SetShank(ShankKind::SK_CYLINDRICAL);
    EXPECT_CODE(Solid{data}, 2259);
    data.SetHand(TurningHand(2));
    EXPECT_CODE(Solid{data}, 2266);
}

// Comparisons with NaN are false, so a test such as value <= 0 would let it through. All nine
// dimensions are tried for each style in the catalogue.
TEST(TurningHolder, NoDimensionOfAnyStyleMayBeNaN)
{
    for (const auto& tool : MakeTurningCatalogue(TurningHand::Right))
        for (double Data::*dimension :
             {&Data::a, &Data::b, &Data::c, &Data::d, &Data::e, &Data::f, &Data::g, &Data::h, &Data::i})
        {
            const Solid holder = kxTurningToolHelper::GetHolderTurningSolidDefinition(*tool);
            // The unchanged defaults have to pass, here in single precision and inches; an
            // exception would end the test.
            kxTurningSolidDefinitionData<float>(Units::INCH, holder.GetInsertType(), holder.GetDefinitionType())
                .Validate();
            Data data(Units::METRIC, holder.GetInsertType(), holder.GetDefinitionType());
            data.*dimension = notANumber;
            EXPECT_THROW(data.Validate(), kxcadcamException);
        }
}

TEST(TurningHolder, TheCatalogueInInchesHasItsOwnRoundNumbers)
{
    // These defaults are not converted: 3.94 inches are 100.076 mm. The comparison is exact, so
    // rounding a converted value would have to hit the same literals.
    EXPECT_EQ(Solid(Units::INCH, InsertType::Round, 8).GetDimensions(),
              (kxHolderDimensions<double>{3.94, 2.76, 1.02, 1.18, 0.79, 0.79, 0.12, 0.12, 20}));
    EXPECT_EQ(Solid(Units::INCH, InsertType::Groove, 2).GetDimensions(),
              (kxHolderDimensions<double>{3.94, 0.39, 0.79, 0.24}));
    // A solid made from the units alone has the height 0.393, while the data starts with 0.39. The
    // two defaults have to stay apart.
    EXPECT_EQ(Solid(Units::INCH).GetHeight(), 0.393);
    EXPECT_EQ(Data(Units::INCH).height, 0.39);
}

TEST(TurningHolder, AFreeOutlineIsEmptyOrASimpleRing)
{
    const auto make = [](std::vector<kxTPoint2d<double>> points)
    {
        return kxContourTurningSolidDefinition<double>(
            kx2dContourUtils::MakeContourFromPolyLine(kx2dPolyLine<double>(points)), 5, TurningHand::Right,
            ShankKind::SK_RECTANGULAR, Units::METRIC);
    };
    kxTool::Box box;
    // Without an outline there is nothing to enclose, and the box stays uninitialized instead of
    // shrinking to a point.
    EXPECT_FALSE(make({}).GetBoundingBox(box).IsInitialized());
    // The y of the outline becomes z in space and the thickness of 5 runs along y, hence (20, 5,
    // 10).
    EXPECT_EQ(make({{0, 0}, {20, 0}, {20, 10}, {0, 0}}).GetBoundingBox(box), kxTool::Box({0, 0, 0}, {20, 5, 10}));
    // The outline has to return to its first point. An open one and the bow tie below share the
    // code 3415.
    EXPECT_CODE(make({{0, 0}, {20, 0}, {20, 10}}), 3415);
    EXPECT_CODE(make({{0, 0}, {20, 10}, {20, 0}, {0, 10}, {0, 0}}), 3415);
}

TEST(TurningTools, BadInsertsGiveTheCodeOfTheirClassAndThatOfTheirFault)
{
    using enum GrooveType;
    using Groove = kxGrooveTurningTool;
    // Each pair holds the codes found and those expected: first the tool class, then the fault. A
    // radius may not exceed half the width: 5.1 is too much for a triangle of size 10, and 3.1 for
    // the parallelogram of length 12 at 30 degrees, which is 12 * sin(30) = 6 wide. In the 3, 4, 5
    // triangle the limit is (3 + 4 - 5) / 2 = 1. A groove tool made from type and units alone
    // gives just the fault, without a class code.
    const std::pair<Codes, Codes> cases[] = {
        {CodesOfTool<kxTriangleTurningTool>(0, 1e-12, 1, 10), {2325, 2338}},
        {CodesOfTool<kxTriangleTurningTool>(0, notANumber, 1, 10), {2325, 2338}},
        {CodesOfTool<kxTriangleTurningTool>(0, 3, 5.1, 10), {2326, 2344}},
        {CodesOfTool<kxSquareTurningTool>(0, 3, notANumber, 10), {2329, 2342}},
        {CodesOfTool<kxPentagonalTurningTool>(0, 3, 1, 0), {2330, 2343}},
        {CodesOfTool<kxHexagonalTurningTool>(8, 3, 1, 6), {2333, 2050}},
        {CodesOfTool<kxOctagonalTurningTool>(0, 3, 1, notANumber), {2332, 2343}},
        {CodesOfTool<kxRoundTurningTool>(0, 3, notANumber), {2331, 2349}},
        {CodesOfTool<kxRoundTurningTool>(8, 3, 6.1), {}},
        {CodesOfTool<kxDiamondTurningTool>(0, 3, 1, 10, 0), {2327, 2346}},
        {CodesOfTool<kxParallelogramTurningTool>(0, 3, 1, 85, 0, 12), {2328, 2347}},
        {CodesOfTool<kxParallelogramTurningTool>(0, 3, 1, 85, 10, notANumber), {2328, 2348}},
        {CodesOfTool<kxParallelogramTurningTool>(0, 3, 3.1, 30, 10, 12), {2328, 2278}},
        {CodesOfTool<Groove>(0, 3, GrooveType(5), 0.5, 8, 4, 5, 6, 0), {2334, 2276}},
        {CodesOfTool<Groove>(0, 3, Square, 0.5, 8, notANumber, 5, 6, 0), {2334, 2260}},
        {CodesOfTool<Groove>(0, 3, Square, 0.5, 8, 4, 5, 6, 90), {2334, 2061}},
        {CodesOfTool<Groove>(0, 3, Square, 0.5, 5, 4, 5, 6, 0), {2334, 2063}},
        {CodesOfTool<Groove>(0, 3, Square, 0.5, 8, 4, 5, 4, 0), {}},
        {CodesOfTool<Groove>(0, 3, Tapered, 0.5, 8, 4, 5, 4, 0), {2334, 2261}},
        {CodesOfTool<Groove>(0, 3, Pointed, 0.5, 8, 4, 5, 3, 0), {2334, 2262}},
        {CodesOfTool<Groove>(0, 3, Dovetail, 0.5, 8, 4, 5, 4, 0), {2334, 2277}},
        // The head holds the right triangle of 3, 4 and 5, and that a circle of radius 1.
        {CodesOfTool<Groove>(0, 3, Pointed, 1, 8, 3, 4, 6, 0), {}},
        {CodesOfTool<Groove>(0, 3, Pointed, 1.001, 8, 3, 4, 6, 0), {2334, 2278}},
        {CodesOf([] { kxSquareTurningTool(MakeTurningHolder(InsertType::Diamond, 0), 3, 1, 10); }), {2329, 2337}},
        {CodesOf([] { kxSquareTurningTool(kxTool::Holder(Units::METRIC), 3, 1, 10); }), {2329, 2170}},
        {CodesOf([] { Groove(GrooveType(5), Units::METRIC); }), {2276}},
    };
    // The loop variable must be a reference, since its address gives the index of the case.
    for (const auto& each : cases)
        EXPECT_EQ(each.first, each.second) << "case " << &each - cases;
}

TEST(TurningTools, InInchesTheyAreTheSameShapeAndTheSourceStays)
{
    const auto tools = MakeTurningCatalogue(TurningHand::Right);
    for (const auto& tool : tools)
    {
        const auto clone = tool->Clone();
        // A clone equals its source and no other tool of the catalogue, which also shows that no
        // two of them are equal. This has to come before the clone's units are changed.
        for (const auto& other : tools)
            EXPECT_EQ(clone->IsEqual(*other), &other == &tool);
        clone->SetUnits(Units::INCH, false);
        const auto& inInches = dynamic_cast<const kxTypedExtrudedTool&>(*clone);
        // Conversion changes the clone only, so the source still supplies the metric values to
        // compare with.
        EXPECT_NEAR(inInches.GetThickness() * 25.4, tool->GetThickness(), 1e-12);
        EXPECT_NEAR(kxTurningToolHelper::GetHolderTurningSolidDefinition(inInches).GetHeight() * 25.4, 10, 1e-12);
        // The outlines are derived again from the converted dimensions, so any length that was not
        // converted would change the perimeter or the box.
        EXPECT_NEAR(GetHolderContour(inInches).GetLength() * 25.4, GetHolderContour(*tool).GetLength(), 1e-9);
        EXPECT_LT((GetCuttingPartContour(inInches).GetBoundingBox().max * 25.4 -
                   GetCuttingPartContour(*tool).GetBoundingBox().max)
                      .Length(),
                  1e-9);
    }

    // Eight different numbers reveal swapped members. The fifth and sixth stay 5 and 6, while the
    // others are multiplied by 25.4, as 7 becomes 177.8.
    kxSpeedShapeTool shape(kxTool::Holder(Units::INCH), kxTool::Arbor(Units::INCH), 1, 2, 3, 4, 5, 6, 7, 8,
                           Units::INCH);
    shape.SetUnits(Units::METRIC, false);
    EXPECT_EQ(shape, kxSpeedShapeTool(kxTool::Holder(Units::METRIC), kxTool::Arbor(Units::METRIC), 25.4, 50.8, 76.2,
                                      101.6, 5, 6, 177.8, 203.2, Units::METRIC));
}
