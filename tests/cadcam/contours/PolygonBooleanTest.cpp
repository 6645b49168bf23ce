/*
 * Tests Boolean operations on plane regions bounded by polylines or by contours with arcs, and the
 * proof that an overlay result is right. Random shapes go through BooleanOperation, and the
 * outcome is compared with figures found in another way: areas measured in strips, single points,
 * or sums that must hold between the four operations. Fixed shapes with known areas and element
 * counts cover special and invalid input. Results are expected to have clockwise outlines, whose
 * signed area is negative, and counterclockwise holes. The values of the operations serve as
 * indices, so tables here keep the order Intersection, Difference, SymmetricDifference, Union.
 */
#include "cadcam/contours/boolean/PolygonBoolean.h"
#include "cadcam/contours/boolean/OverlayProof.h"
#include "cadcam/contours/nesting/ContourOrientation.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"
#include "support/RandomPolygons.h"

#include <gtest/gtest.h>

using namespace cadcam;
using enum PolygonOperation;

namespace
{

// GoesOnWithItsOwnResults picks from this by index and relies on Intersection being first.
constexpr PolygonOperation operations[] = {Intersection, Difference, SymmetricDifference, Union};

// Tells whether a point belongs to the result, given where it lies. A point in B alone gives the
// row false, false, true, true, so it is kept by SymmetricDifference and Union.
bool IsKept(PolygonOperation operation, bool isInA, bool isInB)
{
    const bool kept[] = {isInA && isInB, isInA && !isInB, isInA != isInB, isInA || isInB};
    return kept[static_cast<int>(operation)];
}

// Adds up those of the three disjoint parts that the operation keeps, as a bool counts as 0 or 1.
// For squares from 0 to 2 and from 1 to 3 the parts are 1, 3 and 3, so SymmetricDifference gives 6
// and Union 7.
double GetExpectedArea(PolygonOperation operation, const StripAreas& areas)
{
    return areas.both * IsKept(operation, true, true) + areas.onlyFirst * IsKept(operation, true, false) +
           areas.onlySecond * IsKept(operation, false, true);
}

template <class T>
class PolygonBooleanTest : public testing::Test
{
protected:
    using PolyLines = std::vector<kx2dPolyLine<T>>;

    /// Compares areas and random points, and looks for polylines that meet themselves.
    static void Check(const PolyLines& a, const PolyLines& b, PolygonOperation operation, const PolyLines& result,
                      RandomGeometry<T>& make)
    {
        // The expected area comes from the operands alone, so a mistake in the result can't hide
        // in it.
        const double expected = GetExpectedArea(operation, MeasureByStrips(a, b));
        ASSERT_NEAR(MeasureByStrips(result).onlyFirst, expected, areaTolerance);
        for (const auto& polyLine : result)
            ASSERT_FALSE(kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polyLine));
        // Equal areas don't show that the region is in the right place, so some points are looked
        // up as well.
        for (int i = 0; i < 10; ++i)
        {
            const kxTPoint2d<T> point = make.random.template Point2d<T>(8);
            // Rounding may put a point this close to an operand's boundary on either side, so such
            // points are not judged. The result is asked without a margin, because its boundary
            // runs along those of the operands and a clear point is away from it.
            const T margin = T(1e-3);
            const auto inA = GetPointLocation(point, a, margin), inB = GetPointLocation(point, b, margin);
            const bool isClear = inA != PointLocation::OnBoundary && inB != PointLocation::OnBoundary;
            const bool isIn = IsKept(operation, inA == PointLocation::Inside, inB == PointLocation::Inside);
            ASSERT_TRUE(!isClear || (GetPointLocation(point, result, 0) == PointLocation::Inside) == isIn);
        }
    }

    // Bounds the absolute error of an area, which is far larger when coordinates are floats.
    static constexpr double areaTolerance = std::is_same_v<T, float> ? 2e-3 : 1e-8;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolygonBooleanTest, Precisions);

// The disc is a single arc of a full turn. It starts at 30 degrees, so its seam lies between the
// quadrant points, and results that contain this point show whether the two sides of the seam get
// joined.
kx2dContour<double> MakeDisc(double x, double radius, bool clockwise)
{
    kx2dContour<double> disc;
    disc.AddGeometry(RandomGeometry<double>::Share2d(kx2dArc<double>({x, 0}, radius, 30, clockwise ? -360 : 360)));
    return disc;
}

// The corners run counterclockwise, opposite to the outlines of results.
kx2dPolyLine<double> MakeSquare(double low, double high)
{
    return kx2dPolyLine<double>({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
}

} // namespace

TYPED_TEST(PolygonBooleanTest, CombinesRegionsThatCrossTouchAndCoincide)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        // A failed ASSERT inside Check leaves Check but not this loop, hence the question for
        // failures.
        for (int i = 0; i < 250 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            auto a = MakeNestedPolygons(make, 4, isOnGrid);
            auto b = MakeNestedPolygons(make, 4, isOnGrid);
            // A polygon derived from one of a's own makes it likelier that the two boundaries have
            // something to do with each other than two independent draws do.
            if (make.random.Flip())
                b = {MakeSimplePolygonNear(a.front(), make, 6)};
            for (const PolygonOperation operation : operations)
                this->Check(a, b, operation, BooleanOperation(a, b, operation), make);
        }
    }
}

/// Results have corners next to edges that they were cut from, and go on from there.
TYPED_TEST(PolygonBooleanTest, GoesOnWithItsOwnResults)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(2, isOnGrid);
        for (int i = 0; i < 20 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            std::vector<kx2dPolyLine<T>> region;
            for (int step = 0; step < 12 && !this->HasFailure(); ++step)
            {
                const std::vector b{MakeSimplePolygon(make, 8)};
                // An empty region is filled by Union first, since Difference would leave it empty.
                // Later steps choose from index 1 on, which leaves out Intersection, as that could
                // only shrink the region.
                const auto operation = region.empty() ? Union : operations[make.random.Integer(1, 3)];
                const auto result = BooleanOperation(region, b, operation);
                this->Check(region, b, operation, result, make);
                // The region is replaced after Check, which still needs the operand that led to
                // this result.
                region = result;
            }
        }
    }
}

TYPED_TEST(PolygonBooleanTest, KeepsArcs)
{
    using T = TypeParam;
    using Contours = std::vector<kx2dContour<T>>;
    const T tolerance = T(0.001);
    int arcs = 0, sourceArcs = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(3, isOnGrid);
        for (int i = 0; i < 100 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const Contours a{MakeSimpleContourNear({}, make, 5)}, b{MakeSimpleContourNear(a.front(), make, 4)};
            // Both outlines in one contour serve as the set of curves that results may run along;
            // this contour is not a region itself.
            kx2dContour<T> boundaries = a.front();
            boundaries.AppendContour(b.front());
            sourceArcs += CountArcs(boundaries);
            double areas[4] = {};
            for (const PolygonOperation operation : operations)
                for (const auto& contour : BooleanOperation(a, b, operation, tolerance))
                {
                    ASSERT_TRUE(contour.IsClosed());
                    ASSERT_LE(GetDeviation(contour, boundaries), 1.1 * tolerance);
                    // Subtracting turns the negative area of clockwise outlines into a positive
                    // one and takes holes off, so the sum is the net area of the region.
                    areas[static_cast<int>(operation)] -= GetSignedArea(contour);
                    arcs += CountArcs(contour);
                }
            const double areaA = GetArea(a.front()), areaB = GetArea(b.front());
            // If the boundary moves by at most the tolerance, the area changes by about the
            // tolerance times its length.
            const double allowed = tolerance * boundaries.GetLength();
            // These sums hold for any two regions and need no measured overlap. For two squares of
            // area 4 that share 1, the operations give 1, 3, 6 and 7: 1 + 7 = 4 + 4, 1 + 3 = 4 and
            // 1 + 6 = 7.
            EXPECT_NEAR(areas[0] + areas[3], areaA + areaB, allowed);
            EXPECT_NEAR(areas[0] + areas[1], areaA, allowed);
            EXPECT_NEAR(areas[0] + areas[2], areas[3], allowed);
        }
    }
    // Where boundaries don't coincide, a part of A's boundary occurs in two results if it is
    // inside B and in three if it is outside; for B's boundary it is the other way round. Arcs
    // turned into lines would bring the count below this.
    EXPECT_GT(arcs, 2 * sourceArcs);
}

TYPED_TEST(PolygonBooleanTest, TakesElementsAsShortAsRounding)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(4, isOnGrid);
        for (int i = 0; i < 200; ++i)
        {
            SCOPED_TRACE(i);
            const auto a = MakeSimplePolygon(make, 6), b = MakeSimplePolygonNear(a, make, 6);
            const StripAreas areas = MeasureByStrips<T>({a}, {b});
            // Draws new repetitions with each call, so the operations get different contours of
            // the same polygon. The expected area is measured on the plain polygons.
            const auto makeContours = [&](const kx2dPolyLine<T>& polygon)
            { return std::vector{PolyLineToContour(RepeatCorners(polygon, make.random))}; };
            for (const PolygonOperation operation : operations)
            {
                double area = 0;
                for (const auto& contour : BooleanOperation(makeContours(a), makeContours(b), operation, T(0.001)))
                    area -= GetSignedArea(contour);
                // The edges are straight, so there is nothing to approximate and the area must be
                // as exact as for polylines, in spite of the tolerance of 0.001.
                ASSERT_NEAR(area, GetExpectedArea(operation, areas), this->areaTolerance);
            }
        }
    }
}

// Both operands cover the same region and their boundaries coincide completely, but run in
// opposite directions. The union must be that region again, not nothing and not two copies.
TEST(PolygonBoolean, UnitesContoursWithThemselvesReversed)
{
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<double> make(5, isOnGrid);
        for (int i = 0; i < 200; ++i)
        {
            SCOPED_TRACE(i);
            const auto contour = make.random.Flip() ? MakeDisc(make.Coordinate(), make.Radius(), make.random.Flip())
                                                    : MakeSimpleContourNear<double>({}, make, 5);
            kx2dContour<double> reversed = contour;
            reversed.Reverse();
            const auto result = BooleanOperation(std::vector{contour}, std::vector{reversed}, Union, 0.001);
            ASSERT_EQ(result.size(), 1u);
            // Fewer elements are fine, because neighbours that continue each other may be joined.
            EXPECT_LE(result[0].GetElements().size(), contour.GetElements().size());
            EXPECT_NEAR(GetArea(result[0]), GetArea(contour), 1e-9);
        }
    }
}

TEST(PolygonBoolean, LeavesNoFacetsWhereArcsCross)
{
    const std::vector square{PolyLineToContour(MakeSquare(0, 10))};
    // The circles cross at (4, 3) and (4, -3), so two arcs remain whatever the operation. The
    // square has a corner in the disc's centre: Intersection leaves a quarter arc and two lines,
    // Difference three quarters and two lines, and Union three quarters and four lines.
    const struct
    {
        PolygonOperation operation;
        std::size_t arcsWithDisc, elementsWithSquare;
    } cases[] = {{Intersection, 2, 3}, {Difference, 2, 3}, {Union, 2, 5}};
    // The direction of an operand's outline must make no difference.
    for (const bool isClockwise : {false, true})
        for (const auto& [operation, arcsWithDisc, elementsWithSquare] : cases)
        {
            const std::vector disc{MakeDisc(0, 5, isClockwise)}, other{MakeDisc(4, 3, false)};
            const auto lens = BooleanOperation(disc, other, operation, 0.001);
            ASSERT_EQ(lens.size(), 1u);
            EXPECT_EQ(lens[0].GetElements().size(), arcsWithDisc);
            EXPECT_EQ(CountArcs(lens[0]), 2);
            const auto corner = BooleanOperation(disc, square, operation, 0.001);
            ASSERT_EQ(corner.size(), 1u);
            EXPECT_EQ(corner[0].GetElements().size(), elementsWithSquare);
        }
    // The disc lies wholly inside the square, so its circle becomes a hole. It has to come back as
    // one arc after the outline, with positive area.
    const auto rest = BooleanOperation(std::vector{PolyLineToContour(MakeSquare(-9, 9))},
                                       std::vector{MakeDisc(0, 5, false)}, Difference, 0.001);
    ASSERT_EQ(rest.size(), 2u);
    EXPECT_EQ(rest[0].GetElements().size(), 4u);
    EXPECT_EQ(rest[1].GetElements().size(), 1u);
    EXPECT_NEAR(GetSignedArea(rest[1]), 25 * std::numbers::pi, 1e-9);
}

TEST(PolygonBoolean, TakesWhatIsNoProperRegion)
{
    using PolyLines = std::vector<kx2dPolyLine<double>>;
    // The overlapping squares count as one region of 4 + 4 - 1 = 7, not as a region with a hole
    // where they overlap.
    const PolyLines none, one{MakeSquare(0, 2)}, overlapping{MakeSquare(0, 2), MakeSquare(1, 3)};
    // This outline crosses itself at (1, 1). Its two triangles of area 1 turn in opposite
    // directions, so the signed area is 0, yet both belong to the region.
    const PolyLines eight{kx2dPolyLine<double>({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}})};
    const struct
    {
        // A square written in place within the table lives as long as the table, since braces
        // extend the life of a temporary bound to a reference member.
        const PolyLines &a, &b;
        PolygonOperation operation;
        double area;
        std::size_t polyLines;
    } cases[] = {
        {none, none, Union, 0, 0},        {none, one, Intersection, 0, 0},
        {one, none, Difference, 4, 1},    {none, one, Union, 4, 1},
        {one, one, Union, 4, 1},          {one, one, Difference, 0, 0},
        {overlapping, none, Union, 7, 1}, {overlapping, one, Difference, 3, 1},
        {eight, one, Intersection, 2, 2}, {one, {MakeSquare(1, 3)}, SymmetricDifference, 6, 2},
    };
    for (const auto& [a, b, operation, area, polyLines] : cases)
    {
        const PolyLines result = BooleanOperation(a, b, operation);
        EXPECT_EQ(result.size(), polyLines);
        EXPECT_NEAR(MeasureByStrips(result).onlyFirst, area, 1e-12);
        for (const auto& polyLine : result)
            EXPECT_LT(GetSignedArea(polyLine), 0);
    }
    // Contours without elements count as no region.
    EXPECT_TRUE(BooleanOperation(std::vector<kx2dContour<double>>(2), {}, Union, 0.001).empty());
    // The operation is checked even if there is nothing to combine.
    EXPECT_MESSAGE(BooleanOperation(none, none, PolygonOperation(4)), L"Operation is not defined.");
    // The last point is not the first one again, so this polyline is open and has no inside.
    EXPECT_CODE(BooleanOperation(one, PolyLines{kx2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}})}, Union), 2192);

    // The last number is finite, but its square of 1e400 is beyond the range of double.
    for (const double senseless : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e200})
    {
        constexpr auto text = L"Points and distances must be finite numbers, and so must their squares.";
        const PolyLines spoilt{kx2dPolyLine<double>({{0, 0}, {1, 0}, {1, senseless}, {0, 0}})};
        EXPECT_MESSAGE(BooleanOperation(spoilt, one, Union), text);
        EXPECT_MESSAGE(BooleanOperation(one, spoilt, Difference), text);
        EXPECT_MESSAGE(BooleanOperation(std::vector{kx2dMultipleClosedPolyLine<double>(spoilt[0])}, {}, Union), text);
        EXPECT_MESSAGE(BooleanOperation(PolyLinesToContours(one), PolyLinesToContours(spoilt), Union, 0.001), text);
        // Here the shapes are fine and the tolerance is the senseless number.
        EXPECT_MESSAGE(BooleanOperation(PolyLinesToContours(one), PolyLinesToContours(one), Union, senseless), text);
    }

    // An island in a hole is a region of its own.
    const std::vector nest{
        kx2dMultipleClosedPolyLine<double>({MakeSquare(0, 9), MakeSquare(1, 8), MakeSquare(2, 7)}, {0, 1, 2})};
    // The outer ring has 81 - 49 = 32. The island has 25 and loses 1 to the new hole, which leaves
    // 24.
    const auto regions = BooleanOperation(nest, {kx2dMultipleClosedPolyLine<double>(MakeSquare(3, 4))}, Difference);
    ASSERT_EQ(regions.size(), 2u);
    EXPECT_EQ(GetArea(regions), 81 - 49 + 25 - 1);
}

TEST(OverlayProof, AcceptsTheRightResultOnly)
{
    using PolyLines = std::vector<kx2dPolyLine<double>>;
    // MakeSquare runs counterclockwise, so operands and results are turned before they go into the
    // proof. The parameter is a copy, which leaves the caller's polylines as they are.
    const auto clockwise = [](PolyLines polyLines)
    {
        kx2dContourUtils::SetNestedOrientation(polyLines, true);
        return polyLines;
    };
    const PolyLines a = clockwise({MakeSquare(0, 4)}), b = clockwise({MakeSquare(2, 6)});
    const auto intersection = [](bool isInA, bool isInB) { return isInA && isInB; };
    const auto isProven = [&](const PolyLines& result)
    { return IsOverlayProven<double>(a, b, intersection, clockwise(result)); };

    EXPECT_TRUE(isProven({MakeSquare(2, 4)}));
    EXPECT_FALSE(isProven({}));
    // This square has the right area of 4 in the wrong place, so comparing totals would not do.
    EXPECT_FALSE(isProven({MakeSquare(0, 2)}));
    EXPECT_FALSE(isProven({MakeSquare(2, 4), MakeSquare(7, 8)}));
    // Only about 4e-6 too much area.
    EXPECT_FALSE(isProven({MakeSquare(2, 4.000001)}));
    // A way out and back has no area.
    EXPECT_FALSE(isProven({kx2dPolyLine<double>({{2, 2}, {4, 2}, {5, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}})}));
    // Here the path overshoots the corner at (4, 2) and comes back to it.
    EXPECT_FALSE(isProven({kx2dPolyLine<double>({{2, 2}, {5, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}})}));
    // Twice as much here and nothing there adds up, too.
    const PolyLines apart = clockwise({MakeSquare(0, 1), MakeSquare(2, 3)});
    // The intersection of the two squares with themselves is both of them, so one is missing here.
    EXPECT_FALSE(IsOverlayProven<double>(apart, apart, intersection, clockwise({MakeSquare(0, 1)})));
    const PolyLines twice{apart.front(), apart.front()};
    // The total of 2 is right, but the first square is covered twice and the second not at all.
    EXPECT_FALSE(IsOverlayProven<double>(apart, apart, intersection, twice));
    EXPECT_TRUE(IsOverlayProven<double>(apart, apart, intersection, apart));
}

TEST(OverlayProof, HoldsForThousandsOfHoles)
{
    // So many areas must neither blur the proof nor hide a small mistake.
    constexpr int side = 40, corners = 100;
    // The plate runs clockwise, as outlines do.
    const std::vector plate{
        kx2dPolyLine<double>({{0, 0}, {0, 10 * side}, {10 * side, 10 * side}, {10 * side, 0}, {0, 0}})};
    std::vector<kx2dPolyLine<double>> holes, result = plate;
    // Each hole sits in the middle of a cell of 10 by 10 with radius 3, so neighbouring holes stay
    // 4 apart and none reaches the edge of the plate.
    for (int i = 0; i < side * side; ++i)
    {
        kx2dPolyLine<double>& hole = holes.emplace_back();
        for (int k = 0; k < corners; ++k)
        {
            // Falling angles make the hole clockwise as an operand; its copy in the result is
            // reversed to bound the plate from inside.
            const double angle = -2 * std::numbers::pi * k / corners;
            hole.GetPoints().emplace_back(10 * (i % side) + 5 + 3 * std::cos(angle),
                                          10 * (i / side) + 5 + 3 * std::sin(angle));
        }
        hole.Close();
        result.push_back(hole);
        result.back().Reverse();
    }
    const auto difference = [](bool isInA, bool isInB) { return isInA && !isInB; };
    EXPECT_TRUE(IsOverlayProven<double>(plate, holes, difference, result));
    // Index 0 is the plate, so this is one of the holes. Moving its leftmost corner changes the
    // area by about 0.00002 of nearly 115000.
    result[700].GetPoints()[50].x += 1e-4;
    EXPECT_FALSE(IsOverlayProven<double>(plate, holes, difference, result));
    // Now a whole hole of about 28 is missing.
    result.erase(result.begin() + 700);
    EXPECT_FALSE(IsOverlayProven<double>(plate, holes, difference, result));
}
