/*
 * Checks the outlines that GetCuttingPartContour and GetHolderContour derive from a turning tool,
 * and the measures that Helper takes from such outlines. A contour is reduced to an area, a
 * centroid and the question whether it is a closed ring that does not cross itself, so the tests
 * do not depend on how its elements are split. Expected values come from tables for the catalogue
 * tools and from closed formulas for random inserts. Outside the Round holder family an insert has
 * an arc centred on the origin, so its centroid tells how it is turned as well as what shape it
 * has.
 */
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/turning/HolderContours.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/Polyline2dCornerSmoother.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/Random.h"
#include "support/TurningTools.h"

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using Contour = kx2dContour<double>;
using Helper = kxTurningToolHelper;

constexpr double pi = std::numbers::pi;

// The absolute value drops the sense of rotation, so mirrored tools of either hand can be compared
// with positive numbers.
double AreaOf(const Contour& contour)
{
    return std::abs(OutlineOracle(std::vector{contour}).GetArea());
}

// Shoelace sums over the edges of a fine polyline. The last point has to repeat the first, because
// only neighbours in the list are paired. For the triangle (0, 0), (3, 0), (0, 3) the one edge
// that counts has the cross product 9 and adds (27, 27) to the moment, which gives (1, 1).
Point CentroidOf(const Contour& contour)
{
    const auto points = kx2dGeometryPolygonizer<double>::ToPolyLine(contour, 1e-7).GetPoints();
    Point moment;
    // Holds twice the signed area, so the usual divisor of six times the area becomes 3 * area.
    // For a clockwise ring both sums are negative and the signs cancel.
    double area = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        area += CrossProduct(points[i - 1], points[i]);
        moment += (points[i - 1] + points[i]) * CrossProduct(points[i - 1], points[i]);
    }
    return moment / (3 * area);
}

// Both halves are needed: an open chain may be free of crossings, and a closed one may still cross
// itself.
bool IsSimpleRing(const Contour& contour)
{
    return contour.IsClosed() && !kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contour);
}

// Looks for the tip rounding, whose centre is the zero point of the tool. The bound of 1e-11
// allows for rounding errors only.
bool HasArcAboutOrigin(const Contour& contour)
{
    return std::ranges::any_of(contour.GetElements(),
                               [](const auto& element)
                               {
                                   // The element is dereferenced to get a plain pointer for the
                                   // cast, which yields null for a straight line and so skips it.
                                   const auto* arc = dynamic_cast<const kx2dArc<double>*>(&*element);
                                   return arc && arc->GetCenter().Length() < 1e-11;
                               });
}

/// Computed apart from the library, from the corner lists of the catalogue.
template <class Shape>
struct Drawing
{
    // An insert type or a groove type, depending on the table; it is cast to int for the trace
    // because both are scoped enumerations.
    Shape shape;
    std::uint32_t style;
    double holderArea;
    Point holderCentroid;
    // At a fixed distance from the origin for a given insert, whatever the style: the triangles
    // have (6.928203, -4), (0, -8) and (4, -6.928203), all of length 8.
    Point insertCentroid;

    // Area and centroid together catch a holder that has the right size but the wrong place. The
    // tables have six decimals, so the tolerance of 1e-5 is well above their rounding.
    void Expect(const kxTypedExtrudedTool& tool) const
    {
        SCOPED_TRACE(testing::Message() << "shape " << int(shape) << ", style " << style);
        EXPECT_NEAR(AreaOf(GetHolderContour(tool)), holderArea, 1e-5);
        EXPECT_LT((CentroidOf(GetHolderContour(tool)) - holderCentroid).Length(), 1e-5);
        EXPECT_LT((CentroidOf(GetCuttingPartContour(tool)) - insertCentroid).Length(), 1e-5);
    }
};

} // namespace

TEST(TurningContours, AllInsertsAndHoldersOfTheCatalogueAreSimpleRingsThatOverlap)
{
    // Both unit systems are needed, as the inch catalogue has dimensions of its own and is not a
    // scaled copy.
    for (const auto units : {measures::Units::METRIC, measures::Units::INCH})
        for (const auto& tool : MakeTurningCatalogue(TurningHand::Left, units))
        {
            const auto holder = Helper::GetHolderTurningSolidDefinition(*tool);
            SCOPED_TRACE(testing::Message() << int(holder.GetInsertType()) << ", style " << holder.GetDefinitionType());
            const Contour insert = GetCuttingPartContour(*tool);
            EXPECT_TRUE(IsSimpleRing(insert));
            EXPECT_TRUE(IsSimpleRing(GetCuttingPartContour(*tool, InsertExtent::HeadOnly)));
            EXPECT_TRUE(IsSimpleRing(GetHolderContour(*tool)));
            // Boxes that do not overlap would mean that the insert floats beside its holder, which
            // the ring checks cannot notice.
            EXPECT_TRUE(GetHolderContour(*tool).GetBoundingBox().Overlaps(insert.GetBoundingBox()));
            // Inserts whose holder family is Round are excused from having an arc about the
            // origin.
            EXPECT_TRUE(HasArcAboutOrigin(insert) || GetHolderFamily(holder.GetInsertType()) == HolderFamily::Round);
        }
}

TEST(TurningContours, EachStyleHasItsOutlineAndTurnsItsInsert)
{
    using enum InsertType;
    // Each row has the insert type, the style, the holder's area and centroid, and the insert's
    // centroid. The styles 8 for Round, Pentagonal, Hexagonal and Octagonal share the area
    // 2498.020181 and differ in the holder's centroid, so the area alone would not tell them
    // apart.
    const Drawing<InsertType> drawings[] = {
        {Triangle, 0, 2670, {16.144819, -49.300874}, {6.928203, -4}},
        {Triangle, 1, 2524.766753, {9.27759, -51.866743}, {0, -8}},
        {Triangle, 2, 2210, {0, -57.058824}, {0, -8}},
        {Triangle, 3, 2460.192379, {15.951536, -52.963338}, {4, -6.928203}},
        {Triangle, 8, 2630, {16.370089, -49.695817}, {6.928203, -4}},
        {Parallelogram, 0, 2404.906608, {15.858467, -53.887204}, {0.791034, -6.629889}},
        {Parallelogram, 1, 2520, {15.783069, -51.772487}, {0.791034, -6.629889}},
        {Parallelogram, 2, 2567.759137, {15.200094, -51.462228}, {1.365857, -6.535717}},
        {Parallelogram, 3, 2483.229191, {14.923236, -52.65953}, {1.365857, -6.535717}},
        {Parallelogram, 4, 2754.455587, {0, -53.970802}, {-0.662687, -6.643945}},
        {Parallelogram, 5, 2870.096189, {0, -52.132399}, {-0.662687, -6.643945}},
        {Parallelogram, 6, 2468.354726, {9.186258, -52.77371}, {-0.662687, -6.643945}},
        {Parallelogram, 8, 2359.446974, {8.310989, -54.416527}, {1.365857, -6.535717}},
        {Parallelogram, 9, 2512, {15.829087, -51.846072}, {1.365857, -6.535717}},
        {Parallelogram, 10, 2495.765223, {23.03445, -45.252608}, {6.643945, -0.662687}},
        {Diamond, 2, 2420.82248, {16.196728, -53.499421}, {4.654477, -7.306066}},
        {Diamond, 10, 2517.102898, {24.396915, -47.009002}, {8.662722, 0}},
        {Square, 6, 2455.379501, {10.213856, -52.976344}, {0, -5.656854}},
        {Round, 0, 2219, {0, -61.300736}, {0, 0}},
        {Round, 1, 1898, {10.004215, -61.152792}, {0, 0}},
        {Round, 8, 2498.020181, {13.910211, -49.996294}, {0, 0}},
        {Pentagonal, 8, 2498.020181, {13.207928, -49.052022}, {0, 0}},
        {Hexagonal, 8, 2498.020181, {13.910211, -49.377491}, {0, 0}},
        {Octagonal, 8, 2498.020181, {13.580642, -49.666725}, {0, 0}},
    };
    const auto tools = MakeTurningCatalogue(TurningHand::Left);
    // A row needs a tool in the catalogue with the same insert type and style, since the search
    // result is used directly. The two stars go from the iterator to the owning pointer and on to
    // the tool.
    for (const auto& drawing : drawings)
        drawing.Expect(**std::ranges::find_if(tools,
                                              [&](const auto& tool)
                                              {
                                                  const auto holder = Helper::GetHolderTurningSolidDefinition(*tool);
                                                  return holder.GetInsertType() == drawing.shape &&
                                                         holder.GetDefinitionType() == drawing.style;
                                              }));
}

TEST(TurningContours, EachGrooveTypeHasItsOutlineAndItsPlaceInTheHolder)
{
    using enum GrooveType;
    // The first entry is the groove type and the second the holder's style. Pointed and Dovetail
    // sit in holders of the same style and area, and their centroids differ by exactly 3 in y;
    // Square and SlantedDovetail differ by 1 in x. The groove type therefore decides where the
    // holder lies.
    const Drawing<GrooveType> drawings[] = {
        {Square, 0, 1900, {2.5, -66.429825}, {1.975026, -3.906865}},
        {Tapered, 1, 1800, {8.796296, -67.648148}, {0.5, -4.405191}},
        {Pointed, 2, 2060, {24.063107, -47.131068}, {4.099657, -0.667766}},
        {Dovetail, 2, 2060, {24.063107, -44.131068}, {3.797051, 1.5}},
        {SlantedDovetail, 0, 1900, {1.5, -66.429825}, {1.45138, -4.104924}},
    };
    for (const auto& drawing : drawings)
        drawing.Expect(kxGrooveTurningTool(MakeTurningHolder(InsertType::Groove, drawing.style), 3,
                                           kxGrooveInsert::GetDefaults(measures::Units::METRIC, drawing.shape)));
}

TEST(TurningContours, RoundedInsertsHaveTheAreaOfTheClosedFormUpToTheLargestCornerRadius)
{
    Random random(4);
    for (int i = 0; i < GetCaseCount(200); ++i)
    {
        const double d = random.Number(7, 30);
        // Every fourth round takes the limit d / 2, where a regular insert shrinks to its
        // inscribed circle.
        const double r = i % 4 ? random.Number(0.01, d / 2) : d / 2;
        const double angle = i % 5 ? random.Number(10, 90) : 90;
        const double sine = std::sin(angle * pi / 180);
        // At least the side of the rhombus about a circle of diameter d, so that a radius of d / 2
        // still fits. With d = 10 and 30 degrees this is 20. At i = 0 radius, angle and length are
        // all at their limits at once.
        const double length = (d + (i % 3 ? random.Number(0, 9) : 0)) / sine;
        // A polygon round a circle, less what the rounding takes from the same polygon round the corner's circle.
        const auto expect = [&](const kxTool& tool, double sharpArea, double unitArea)
        {
            const Contour insert = GetCuttingPartContour(tool);
            EXPECT_TRUE(IsSimpleRing(insert)) << i << ", type " << int(tool.GetType());
            EXPECT_NEAR(AreaOf(insert), sharpArea - r * r * (unitArea - pi), 1e-8);
        };
        const auto expectRegular = [&]<class Tool>(int sides)
        {
            // Area of the regular polygon about a circle of radius 1; the circle of diameter d
            // scales it by d * d / 4.
            const double unitArea = sides * std::tan(pi / sides);
            expect(Tool(MakeTurningHolder(Tool::insertType, 8), 3, r, d), unitArea * d * d / 4, unitArea);
        };
        // The tool type cannot be deduced from the argument, so the call operator has to be named
        // to pass it.
        expectRegular.operator()<kxTriangleTurningTool>(3);
        expectRegular.operator()<kxSquareTurningTool>(4);
        expectRegular.operator()<kxPentagonalTurningTool>(5);
        expectRegular.operator()<kxHexagonalTurningTool>(6);
        expectRegular.operator()<kxOctagonalTurningTool>(8);
        // The rhombus has the height d and the side d / sine, hence its area. For the unit circle
        // d is 2, which gives 4 / sine.
        expect(kxDiamondTurningTool(MakeTurningHolder(InsertType::Diamond, 0), 3, r, d, angle), d * d / sine, 4 / sine);
        // This constructor takes the angle before the size. A longer side adds area but leaves the
        // four corners as they are, so the rounding takes the same as from the rhombus.
        expect(kxParallelogramTurningTool(MakeTurningHolder(InsertType::Parallelogram, 3), 3, r, angle, d, length),
               d * length, 4 / sine);
        // Ends the test after the first bad round, so that one set of random numbers is reported
        // and not hundreds.
        ASSERT_FALSE(HasFailure());
    }
}

TEST(TurningContours, GrooveInsertsStaySimpleUpToTheLargestCornerRadius)
{
    for (std::uint32_t type = 0; type < 5; ++type)
    {
        kxGrooveInsert insert = kxGrooveInsert::GetDefaults(measures::Units::METRIC, GrooveType(type));
        // Halving steps approach the largest valid radius from below: a step is kept only if the
        // radius stays valid. If the limit were 2.75 above the default, 4 and 1 would be turned
        // down and 2, 0.5 and 0.25 kept. All steps together stay below 8, which bounds the search.
        for (double step = 4; step > 1e-13; step /= 2)
            if (Helper::IsCornerRadiusValid(insert.cornerRadius + step, insert.grooveType, insert.a, insert.b, insert.c,
                                            insert.d, insert.e))
                insert.cornerRadius += step;
        const kxGrooveTurningTool tool(MakeTurningHolder(InsertType::Groove, 2), 3, insert);
        EXPECT_TRUE(IsSimpleRing(GetCuttingPartContour(tool))) << type;
        EXPECT_TRUE(IsSimpleRing(GetCuttingPartContour(tool, InsertExtent::HeadOnly))) << type;
    }
}

TEST(TurningContours, AHeadThatIsSlimmerThanItsLengthAllowsHasNoSpikes)
{
    EXPECT_TRUE(
        IsSimpleRing(GetHolderContour(kxDiamondTurningTool(MakeTurningHolder(InsertType::Diamond, 4), 3, 1, 10, 35))));
}

TEST(TurningContours, OnlyTheNamedCornersAreRounded)
{
    // The point (5, 10) lies on a straight side and is no real corner.
    const kx2dPolyLine<double> square({{0, 0}, {0, 10}, {5, 10}, {10, 10}, {10, 0}, {0, 0}});
    // The corners are named by index and in no particular order: 4 is (10, 0) and 1 is (0, 10).
    // Each loses a square of side 2 less a quarter circle, 4 - pi.
    EXPECT_NEAR(AreaOf(BuildRoundedContour(square, 2, {4, 1})), 100 - 2 * (4 - pi), 1e-12);
    // A zero radius adds no arcs and keeps the straight point, so six points give five lines.
    EXPECT_EQ(BuildRoundedContour(square, 0).GetElements().size(), 5u);
    // Without a list of corners the same outline and radius are refused.
    EXPECT_MESSAGE(BuildRoundedContour(square, 2), L"Polyline2dCornerSmoother::Build: Unexpected arc found.");
}

TEST(TurningMeasures, TheReferencePointIsTheCornerOfTheBoxAtTheTip)
{
    const auto triangle = [](TurningHand hand)
    { return kxTriangleTurningTool(MakeTurningHolder(InsertType::Triangle, 0, hand), 3, 0.8, 10); };
    for (const bool isRight : {false, true})
    {
        // The flag is compared with the hand: if they agree the point lies at negative x,
        // otherwise at positive x. Both hands must give the same numbers. The distance is the
        // corner radius 0.8 on each axis, as the box touches the tip arc about the origin.
        const kxTriangleTurningTool tool = triangle(isRight ? TurningHand::Right : TurningHand::Left);
        EXPECT_LT((Helper::GetRefPointType1(tool, 0, isRight) - Point(-0.8, 0.8)).Length(), 1e-12);
        EXPECT_LT((Helper::GetRefPointType1(tool, 0, !isRight) - Point(0.8, 0.8)).Length(), 1e-12);
        EXPECT_LT((Helper::GetOppositeRefPointType1(tool, 0, isRight) - Point(0.8, -0.8)).Length(), 1e-12);
        EXPECT_NEAR(Helper::GetToolLength(tool), 100.8, 1e-12);
        EXPECT_NEAR(Helper::GetMinCornerRadius(tool), 0.8, 1e-12);
    }
    // A tool without any arc has no smallest radius, and the helper throws instead of returning
    // zero.
    EXPECT_MESSAGE(Helper::GetMinCornerRadius(kxContourTurningTool()),
                   L"cadcam::kxTurningToolHelper::GetMinCornerRadius: No arc found!");
}

TEST(TurningMeasures, AnOutlineIsMirroredForItsHandAndThenTurned)
{
    const kxRoundTurningTool right;
    const auto orient = [&](double angle, bool mirror, bool quarterTurn, bool halfTurn, bool mirrorAgain)
    {
        // The end (2, 1) has eight different images under mirroring and quarter turns, so each
        // expected point stands for exactly one combined motion.
        const auto line = PolyLineToContour(kx2dPolyLine<double>({{0, 0}, {2, 1}}));
        return OrientInsertContour(line, right, angle, mirror, quarterTurn, halfTurn, mirrorAgain).GetEndPoint();
    };
    EXPECT_TRUE(DoPointsCoincide(orient(0, true, false, false, false), {-1, 2}));
    EXPECT_TRUE(DoPointsCoincide(orient(90, false, false, false, false), {-2, 1}));
    EXPECT_TRUE(DoPointsCoincide(orient(0, false, true, false, true), {-2, -1}));
    EXPECT_TRUE(DoPointsCoincide(orient(0, true, true, true, true), {-2, 1}));
}

TEST(TurningMeasures, TheSmallestPolarAngleIsThatOfTheTangentInEveryQuadrant)
{
    // The line from the origin to the centre is at 45 degrees and sqrt(18) long, and the tangent
    // to the unit circle deviates from it by about 13.63 degrees. That leaves about 31.37.
    const double tangent = 45 - std::asin(1 / std::sqrt(18)) * 180 / pi;
    // In each quadrant the tangent nearer to the x axis is expected, as for (-3, 3), where the
    // tangents are at about 121.37 and 148.63 and the result is 148.63. Below the axis the angles
    // are negative.
    const std::pair<Point, double> cases[] = {
        {{3, 3}, tangent}, {{-3, 3}, 180 - tangent}, {{3, -3}, -tangent}, {{-3, -3}, tangent - 180}};
    for (const auto& [center, angle] : cases)
    {
        Contour circle;
        circle.AddGeometry(Contour::Element(new kx2dArc<double>(center, 1, 0, 360)));
        EXPECT_NEAR(Helper::GetMinPolarAngle(circle), angle, 1e-9);
    }
}
