/*
 * Checks a region made of closed polylines, where each has an inclusion number that says how many
 * others surround it: 0 is outer, 1 a hole, 2 an island within the hole. The numbers are either
 * handed to the constructor or calculated after contours were added, and changing the contours
 * makes them invalid. Queries that depend on them fail until they are calculated again.
 * Orientation and two kinds of equality are tested on the same concentric squares.
 */
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using PolyLine = kx2dPolyLine<double>;
using PolyLines = std::vector<PolyLine>;
using Region = kx2dMultipleClosedPolyLine<double>;

// Runs counterclockwise from the lower left corner and repeats it at the end, so the square is
// closed and its signed area positive.
PolyLine MakeSquare(double center, double size)
{
    const double low = center - size / 2, high = center + size / 2;
    return PolyLine({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
}

const PolyLine large = MakeSquare(0, 9), middle = MakeSquare(0, 5), small = MakeSquare(0, 1);

// The expected text includes the class and the method that reports the error, so a check moved to
// another method changes it.
misc::kxstring In(const wchar_t* method, const wchar_t* text)
{
    return misc::kxstring(L"cadcam::kx2dMultipleClosedPolyLine<double>::") + method + L": " + text;
}

} // namespace

TEST(MultipleClosedPolyLine, NeedsOneOuterPolyLine)
{
    const auto refuse = [](const PolyLines& contours, const std::vector<std::size_t>& numbers, const wchar_t* text)
    { EXPECT_MESSAGE(Region(contours, numbers), In(L"kx2dMultipleClosedPolyLine", text)); };
    refuse({large, middle}, {0, 0, 1}, L"Contour vector and inclusion number vector must have the same size.");
    refuse({large, middle, small}, {0, 1, 0}, L"Only one outer contour is allowed.");
    refuse({large, middle}, {1, 1}, L"There must be one outer contour.");

    // Numbers belong to contours by position, and the outer one needn't come first. Inners are
    // those above 0, in the order given, while holes leave out the 2.
    const Region region({middle, large, small}, {1, 0, 2});
    EXPECT_EQ(region.GetOuter(), large);
    EXPECT_EQ(region.GetBoundingBox(), large.GetBoundingBox());
    EXPECT_EQ(region.GetInners(), (PolyLines{middle, small}));
    EXPECT_EQ(region.GetHoles(), PolyLines{middle});
    EXPECT_FALSE(region.IsHole(2));
    EXPECT_EQ(region.GetMaxInclusionNumber(), 2u);
    EXPECT_EQ(Region(large).GetInclusionNumber(0), 0u);
}

TEST(MultipleClosedPolyLine, KnowsItsNestingUntilItChanges)
{
    Region region;
    // Calculating without contours is no error, yet the queries for numbers still fail, with a
    // text of their own.
    region.CalculateInclusionNumbers();
    const wchar_t* const notCalculated = L"Inclusion numbers must be calculated.";
    const wchar_t* const noContours = L"No contours to calculate inclusion number.";
    EXPECT_MESSAGE(region.GetInclusionNumber(0), In(L"GetInclusionNumber", noContours));
    EXPECT_MESSAGE(region.GetMaxInclusionNumber(), In(L"GetMaxInclusionNumber", noContours));
    EXPECT_MESSAGE(region.GetOuter(), In(L"GetOuter", notCalculated));

    for (const PolyLine& polyLine : {small, large, middle})
        region.AddContour(polyLine);
    EXPECT_MESSAGE(region.GetInners(), In(L"GetInners", notCalculated));
    EXPECT_MESSAGE(region.GetHoles(), In(L"GetHoles", notCalculated));
    // For a valid index the complaint comes from GetInclusionNumber, which IsHole relies on. An
    // index out of range is reported by IsHole itself.
    EXPECT_MESSAGE(region.IsHole(0), In(L"GetInclusionNumber", notCalculated));
    region.CalculateInclusionNumbers();
    EXPECT_EQ(region.GetOuter(), large);
    EXPECT_EQ(region.GetInclusionNumber(0), 2u);
    EXPECT_TRUE(region.IsHole(2));

    const wchar_t* const outOfRange = L"Contour index is out of range.";
    EXPECT_MESSAGE(region.GetContour(3), In(L"GetContour", outOfRange));
    EXPECT_MESSAGE(region.IsHole(3), In(L"IsHole", outOfRange));
    EXPECT_MESSAGE(region.RemoveContour(3), In(L"RemoveContour", outOfRange));
    // The refused calls above changed nothing, so the numbers still hold.
    EXPECT_TRUE(region.AreInclusionNumbersCalculated());
    region.RemoveContour(0);
    EXPECT_FALSE(region.AreInclusionNumbersCalculated());
    // Removal puts the last contour into the gap: small, large, middle becomes middle, large. An
    // index kept from before may therefore mean another contour.
    EXPECT_EQ(region.GetContours(), (PolyLines{middle, large}));
    region.RemoveContour(1);
    EXPECT_EQ(region.GetContours(), PolyLines{middle});

    // What can't be calculated leaves the old numbers.
    region.Orient(true);
    // An open polyline is accepted here and refused only by the calculation, which leaves both
    // contours in place.
    region.AddContour(PolyLine({{0, 0}, {1, 0}}));
    EXPECT_CODE(region.CalculateInclusionNumbers(), 2192);
    EXPECT_FALSE(region.AreInclusionNumbersCalculated());
    EXPECT_EQ(region.GetContourCount(), 2u);
}

TEST(MultipleClosedPolyLine, TurnsHolesAgainstTheOuterPolyLine)
{
    Region region;
    // The square around (20, 20) lies outside the large one, so this region has two outer
    // contours, which the constructor with numbers would refuse.
    for (const PolyLine& polyLine : {small, large, middle, MakeSquare(20, 2)})
        region.AddContour(polyLine);
    // Orienting the same way twice must change nothing the second time. No numbers are calculated
    // beforehand, so Orient doesn't depend on the caller for that.
    for (const bool isClockwise : {true, true, false})
    {
        region.Orient(isClockwise);
        EXPECT_TRUE(region.IsOriented());
        const double sign = isClockwise ? -1 : 1;
        // Counterclockwise areas in the order of adding. The hole of size 5 has the opposite sign,
        // the island in it the sign of the outer one again. Corners at halves are exact in double,
        // so the areas can be compared exactly.
        const double areas[] = {1, 81, -25, 4};
        for (std::size_t i = 0; i < 4; ++i)
            EXPECT_EQ(GetSignedArea(region.GetContour(i)), sign * areas[i]);
    }
    // A fresh calculation drops the oriented state, even though no contour has changed.
    region.CalculateInclusionNumbers();
    EXPECT_FALSE(region.IsOriented());
    EXPECT_EQ(region.GetInners().size(), 2u);
}

TEST(MultipleClosedPolyLine, EqualsOneWithTheSamePolyLines)
{
    PolyLine turned = middle, reversed = middle;
    turned.SetBegin(turned.GetPoints().begin() + 2);
    reversed.Reverse();
    const auto make = [](std::initializer_list<PolyLine> polyLines)
    {
        Region region;
        for (const PolyLine& polyLine : polyLines)
            region.AddContour(polyLine);
        return region;
    };
    // Plain equality ignores the order of the contours but not where each starts or which way it
    // runs; geometric equality ignores these too. The pairs with large twice show that each
    // contour needs a partner of its own: finding every contour of one region somewhere in the
    // other isn't enough.
    const struct
    {
        Region a, b;
        bool areEqual, areGeometricallyEqual;
    } cases[] = {
        {make({}), make({}), true, true},
        {make({large, middle}), make({middle, large}), true, true},
        {make({large, middle}), make({large, turned}), false, true},
        {make({large, middle}), make({reversed, large}), false, true},
        {make({large, middle}), make({large, small}), false, false},
        {make({large, middle}), make({large}), false, false},
        {make({large, large}), make({large, middle}), false, false},
        {make({large, middle}), make({large, large}), false, false},
    };
    for (const auto& [a, b, areEqual, areGeometricallyEqual] : cases)
    {
        EXPECT_EQ(a == b, areEqual);
        EXPECT_EQ(a != b, !areEqual);
        EXPECT_EQ(a.IsGeometricallyEqual(b), areGeometricallyEqual);
    }
    // Geometric comparison tries other starting points, which an open polyline refuses, so the
    // error comes from the polyline class.
    EXPECT_MESSAGE(make({PolyLine({{0, 0}, {1, 0}})}).IsGeometricallyEqual(make({PolyLine({{0, 0}, {2, 0}})})),
                   L"cadcam::kx2dPolyLine<double>::SetBegin: Can't cycle begin point on open polyline.");
}
