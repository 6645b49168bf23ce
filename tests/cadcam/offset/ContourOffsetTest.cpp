/*
 * Checks the offsetting of contours, poly lines and regions, mostly by asking about single points.
 * Random or awkward outlines are offset, and an OutlineOracle then measures distances to the old
 * boundary and turns about the new one, so no expected contour has to be known. Plain shapes are
 * held against areas, lengths and element counts worked out by hand. A positive distance grows a
 * region and a negative one shrinks it, whichever way its contours run; the functions with Left in
 * their name go by the direction of the contour instead.
 */
#include "cadcam/offset/ContourOffset.h"

#include "cadcam/contours/nesting/MultipleClosedPolyLines.h"
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/RandomOutlines.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using Contour = kx2dContour<double>;
using Contours = std::vector<Contour>;

// Runs counterclockwise when a is the lower left corner, as in the calls below.
Contour MakeRectangle(const Point& a, const Point& b)
{
    return OutlineBuilder(a).LineTo({b.x, a.y}).LineTo(b).LineTo({a.x, b.y}).Close();
}
Contour MakeSquare(double side)
{
    return MakeRectangle({0, 0}, {side, side});
}
// The radius reaches to the corners, so the sides are only radius * cos(pi / corners) away from
// the center.
Contour MakeRegularPolygon(int corners, double radius, double turned = 0)
{
    OutlineBuilder builder({radius * std::cos(turned), radius * std::sin(turned)});
    for (int i = 1; i < corners; ++i)
        builder.LineTo({radius * std::cos(turned + 2 * std::numbers::pi * i / corners),
                        radius * std::sin(turned + 2 * std::numbers::pi * i / corners)});
    return builder.Close();
}

/// A point of a random element, with the direction there. Often an end.
std::pair<Point, Point> PickPoint(const Contours& contours, Random& random, bool mayBeEnd = true)
{
    // Integer includes both bounds, hence the - 1. Neither the contours nor the elements of the
    // one picked may be empty.
    const auto& elements = contours[random.Integer(0, int(contours.size()) - 1)].GetElements();
    const auto& element = **std::next(elements.begin(), random.Integer(0, int(elements.size()) - 1));
    // About one in four is an end where the caller allows it, because the offset changes from line
    // to arc at corners. The others keep 0.01 away from the ends, so that the direction is that of
    // a single element.
    const double parameter = mayBeEnd && random.Integer(0, 3) == 0 ? random.Integer(0, 1) : random.Number(0.01, 0.99);
    return {kxGeometryEvaluator::GetPointFromParameter(element, parameter),
            kx2dGeometryTangentCalc<double>::GetDirection(element, parameter).GetNormalized()};
}

std::vector<kx2dContour<float>> ToFloat(const Contours& contours)
{
    std::vector<kx2dContour<float>> result;
    for (const Contour& contour : contours)
        result.push_back(kx2dContourUtils::ConvertContourType<double, float>(contour));
    return result;
}

Contours ToDouble(const std::vector<kx2dContour<float>>& contours)
{
    Contours result;
    for (const auto& contour : contours)
        result.push_back(kx2dContourUtils::ConvertContourType<float, double>(contour));
    return result;
}
// Lets CheckRegion use one name for both types of number. It hands back its argument, so with a
// temporary the result has to be copied at once, as is done there.
const Contours& ToDouble(const Contours& contours)
{
    return contours;
}

/// A point is in the offset region exactly when its signed distance to the boundary says so. Half of the points lie
/// next to where that changes.
template <class T>
void CheckRegion(const std::vector<kx2dContour<T>>& region, double distance, double band, Random& random,
                 int samples = 60)
{
    const Contours offset = ToDouble(Offset2dContour(region, T(distance)));
    // The region is measured as the offset function got it: for floats these are the rounded
    // contours, not the ones they were made from.
    const Contours contours = ToDouble(region);
    const OutlineOracle before(contours), after(offset);
    kx2dBoundingBox<double> box = kx2dContourUtils::GetBoundingBox(contours);
    // Leaves room for points outside the grown region as well.
    box.Inflate(1.1 * std::abs(distance), 1.1 * std::abs(distance));
    for (int i = 0; i < samples; ++i)
    {
        Point point(random.Number(box.min.x, box.max.x), random.Number(box.min.y, box.max.y));
        if (i % 2 == 0)
        {
            const auto [foot, along] = PickPoint(contours, random);
            const double angle = random.Number(0, 7);
            const Point away = random.Flip() ? Point(-along.y, along.x) : Point(std::cos(angle), std::sin(angle));
            // Aims close to the offset curve, either straight across the element or in a random
            // direction, which finds the arcs round corners. With distance 1 and band 1e-9 the
            // point is 1 + 3e-9 or 1 - 3e-9 away from its foot, just beyond what is skipped below.
            point = foot + (random.Flip() ? 1 : -1) * (std::abs(distance) + (random.Flip() ? 3 : -3) * band) * away;
        }
        // Negative inside, so one comparison serves for growing and shrinking: at distance -1 a
        // point 2 deep has -2 and stays in, while one 0.5 deep has -0.5 and is cut off.
        const double signedDistance = before.GetSignedDistance(point);
        // Within a band of the offset curve rounding may decide either way, and within a band of
        // the old boundary so may the sign of the distance.
        if (std::abs(signedDistance - distance) < band || std::abs(signedDistance) < band)
            continue;
        // It runs with the region on its left, so it turns once about what is inside.
        ASSERT_NEAR(after.GetTurns(point), signedDistance < distance ? 1 : 0, 1e-3)
            << point.x << " " << point.y << " at " << signedDistance << ", offset " << distance;
    }
}

// How a set of random regions departs from the usual size, place and accuracy. The scale applies
// to the outlines and to their distance, but the band is a plain length that isn't scaled with
// them and has to be chosen to suit.
struct Family
{
    const char* name;
    double scale = 1;
    double shift = 0;
    double noise = 0;
    double distance = 1; ///< of the offset, as a factor
    double band = 1e-9;
};

class RandomRegions : public testing::TestWithParam<Family>
{
};

} // namespace

TEST_P(RandomRegions, HoldWhatTheDistanceSays)
{
    const Family& family = GetParam();
    const int cases = GetCaseCount(400);
    // A failed ASSERT leaves just CheckRegion, so the loop has to look for the failure itself.
    for (int i = 0; i < cases && !HasFatalFailure(); ++i)
    {
        SCOPED_TRACE(i);
        // The case number is the seed, so the trace is enough to find a failing case again.
        Random random(i);
        const bool onGrid = i % 2 == 0;
        RandomOutlines outlines{random, onGrid, family.scale, {family.shift, -0.7 * family.shift}, family.noise};
        Contours region;
        for (int count = random.Integer(1, 3); count > 0; --count)
            region.push_back(outlines.GetContour(random.Integer(2, 8), true));
        // On the grid what is offset touches and vanishes at exactly such distances.
        const double distance = onGrid ? 0.5 * random.Integer(1, 4) : random.Number(0.01, 3);
        // On the grid the distances are 0.5 to 2 in halves, and the scale of Large turns 1.5 into
        // 1500.
        CheckRegion(region, (random.Flip() ? 1 : -1) * distance * family.scale * family.distance, family.band, random);
    }
}

// Wider bands go with coarser numbers: doubles near 10000 are already 1.8e-12 apart. The smallest
// offset of MovedByNextToNothing is 0.01 * 1e-5 = 1e-7, still well above its band of 1e-9. The
// names become parts of test names, so they must be made of letters and digits.
INSTANTIATE_TEST_SUITE_P(ContourOffset, RandomRegions,
                         testing::Values(Family{.name = "OfUsualSize"},
                                         Family{.name = "FarFromTheOrigin", .shift = 10000, .band = 1e-7},
                                         Family{.name = "Large", .scale = 1000, .band = 1e-6},
                                         Family{.name = "Tiny", .scale = 1e-3, .band = 1e-12},
                                         Family{.name = "NearlyTouchingByRounding", .noise = 1e-14},
                                         Family{.name = "NearlyTouching", .noise = 1e-10, .band = 1e-7},
                                         Family{.name = "MovedByNextToNothing", .distance = 1e-5},
                                         Family{.name = "MovedFar", .distance = 100, .band = 1e-7}),
                         [](const auto& info) { return info.param.name; });

TEST(ContourOffset, HoldsForFloats)
{
    const int cases = GetCaseCount(300);
    for (int i = 0; i < cases && !HasFatalFailure(); ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        RandomOutlines outlines{random, i % 2 == 0};
        std::vector<kx2dContour<float>> region;
        for (int count = random.Integer(1, 3); count > 0; --count)
            region.push_back(
                kx2dContourUtils::ConvertContourType<double, float>(outlines.GetContour(random.Integer(2, 8), true)));
        // Half steps up to 2 are exact as floats, so converting the distance adds no error of its
        // own.
        CheckRegion(region, (random.Flip() ? 0.5 : -0.5) * random.Integer(1, 4), 1e-4, random);
    }
}

// The arcs round the corners shrink to points, give or take the rounding, and tangents no longer quite agree.
TEST(ContourOffset, TakesBackItsOwnResults)
{
    const int cases = GetCaseCount(200);
    for (int i = 0; i < cases && !HasFatalFailure(); ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        const Contour contour = RandomOutlines{random, i % 2 == 0}.GetContour(random.Integer(2, 8), true);
        const double distance = 0.5 * random.Integer(1, 4);
        // The result of the first offset is itself the region to be judged, not the outline it
        // began with. So the oracle measures from the same slightly inexact arcs that the second
        // offset has to cope with.
        CheckRegion(Offset2dContour(Contours{contour}, distance), -distance, 1e-9, random);
        CheckRegion(Offset2dContour(ToFloat({contour}), distance), -distance, 1e-4, random);
    }
}

TEST(ContourOffset, FollowsSidesThatAreAllButStraight)
{
    const int cases = GetCaseCount(200);
    for (int i = 0; i < cases && !HasFatalFailure(); ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        // Draws the exponent, so that tiny noise is tried as well as noise near 1e-5.
        const double noise = std::pow(10, random.Number(-12, -5));
        OutlineBuilder builder({0, 0});
        // Twelve steps to the right near y = 0, then back near y = 4. The points stray by the
        // noise, so the corners along a side turn by next to nothing, one way or the other.
        for (int x = 1; x <= 12; ++x)
            builder.LineTo(Point(x, 0) + random.Point2d<double>(noise));
        for (int x = 12; x >= 0; --x)
            builder.LineTo(Point(x, 4) + random.Point2d<double>(noise));
        const Contours outline{builder.Close()};
        // By -2 the sides meet all along.
        for (const double distance : {-2, -1, 1})
            CheckRegion(outline, distance, 1e-6, random, 30);
    }
}

TEST(ContourOffset, FollowsSawsAndNeedles)
{
    constexpr int corners = 400;
    Random random(1);
    for (const double roughness : {0, 1})
    {
        OutlineBuilder builder({5, 0});
        for (int i = 1; i < corners; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / corners;
            // Corners lie in turn at radius 4 and 5, while neighbours are about 0.08 apart on the
            // circle, so the teeth are far deeper than wide. With roughness 1 up to 1 is added to
            // each radius and they become uneven.
            builder.LineTo((5 - i % 2 + random.Number(0, roughness)) * Point(std::cos(angle), std::sin(angle)));
        }
        const Contours outline{builder.Close()};
        for (const double distance : {0.05, -0.05, 2.0, -2.0})
            CheckRegion(outline, distance, 1e-9, random, 200);
    }
}

TEST(ContourOffset, TakesFloatArcsThatAreRoundedToNothing)
{
    const Contour outline =
        OutlineBuilder({1, 1}).LineTo({5, 1}).ArcTo({5 + 1e-9, 1 + 1e-9}, 90).LineTo({5, 5}).LineTo({1, 5}).Close();
    // Floats near 5 are 4.8e-7 apart, so an arc 1e-9 across starts and ends at the same float.
    // What remains is a square of side 4, which grows by 1 to 16 + 16 + pi.
    EXPECT_NEAR(OutlineOracle(Offset2dContour(ToFloat({outline}), 1)).GetArea(), 32 + std::numbers::pi, 1e-4);
}

TEST(ContourOffset, GoesRoundArcsThatAreNearlyCircles)
{
    Random random(1);
    for (const double gap : {1e-1, 1e-2, 1e-3, 1e-4, 1e-5})
        for (const double distance : {-1, 1})
        {
            SCOPED_TRACE(gap);
            const Point center(3, 4);
            const double angle = random.Number(0, 6);
            const Point start = center + 5 * Point(std::cos(angle), std::sin(angle));
            const Point end = center + 5 * Point(std::cos(angle + gap), std::sin(angle + gap));
            // The arc goes from end nearly all the way round to start, and a chord of about 5 *
            // gap closes it, down to 5e-5. A tiny arc the other way would have the same ends, so
            // they can't tell the two apart.
            const Contour outline = OutlineBuilder(end).ArcTo(start, 360 - gap * 180 / std::numbers::pi).LineTo(end);
            // The type is named because T can't be deduced from a braced list.
            CheckRegion<double>({outline}, distance, 1e-7, random);
            CheckRegion(ToFloat({outline}), distance, 1e-4, random);
        }
}

TEST(ContourOffset, FollowsFinePolygonsUntilTheyVanish)
{
    constexpr int corners = 3000;
    // This is 9.9999945. Shrinking by 9.99999 thus leaves a polygon with just 4.5e-6 from center
    // to side, and shrinking by the apothem leaves nothing.
    const double apothem = 10 * std::cos(std::numbers::pi / corners);
    Random random(1);
    for (const double distance : {3.0, -3.0, -9.0, -9.99, -9.99999})
        CheckRegion<double>({MakeRegularPolygon(corners, 10)}, distance, 1e-9, random, 300);
    EXPECT_TRUE(Offset2dContour(Contours{MakeRegularPolygon(corners, 10)}, -apothem).empty());

    // With a wobble that makes half of the corners turn the other way.
    OutlineBuilder builder({10, 0});
    for (int i = 1; i < corners; ++i)
    {
        // A regular corner stands out just 2.2e-5 from the line between its neighbours, far less
        // than the 0.01 by which the radius varies here.
        const double angle = 2 * std::numbers::pi * i / corners, radius = random.Number(9.99, 10);
        builder.LineTo({radius * std::cos(angle), radius * std::sin(angle)});
    }
    for (const double distance : {3.0, -3.0, -9.0, -9.9})
        CheckRegion<double>({builder.Close()}, distance, 1e-9, random, 300);
}

// In the last case the outer square shrinks to 9 * 9 = 81. The hole grows from 6 to 7 across, but
// with round corners: 49 less four corner squares of 0.25, plus the disc of pi * 0.25 that takes
// their place.
TEST(ContourOffset, HasTheAreasOfPlainShapes)
{
    constexpr double pi = std::numbers::pi;
    const auto getArea = [](const Contours& region, double distance)
    { return OutlineOracle(Offset2dContour(region, distance)).GetArea(); };

    // Convex ones grow by their perimeter, and by a disc for their corners.
    const Contours hexagon{MakeRegularPolygon(6, 2, 0.1)};
    const double area = OutlineOracle(hexagon).GetArea();
    // The sides of a hexagon are as long as its radius 2, hence the perimeter of 12. The tolerance
    // grows with the area, so that the large offset is held to a relative accuracy.
    for (const double distance : {0.001, 0.5, 30.0})
        EXPECT_NEAR(getArea(hexagon, distance), area + 12 * distance + pi * distance * distance,
                    1e-13 * (area + distance * distance));
    EXPECT_DOUBLE_EQ(getArea({MakeSquare(5)}, -1.25), 2.5 * 2.5);
    // A capsule's arcs go on in its sides without a corner.
    const Contour capsule = OutlineBuilder({0, 0}).LineTo({4, 0}).ArcTo({4, 2}, 180).LineTo({0, 2}).ArcTo({0, 0}, 180);
    // With r = 1 + distance this is a rectangle of 4 by 2r and two half discs, so 8r + pi * r * r.
    // At -0.999 a sliver with r = 0.001 must still be there.
    for (const double distance : {-0.999, -0.5, 2.0})
        EXPECT_NEAR(getArea({capsule}, distance), 8 * (1 + distance) + pi * (1 + distance) * (1 + distance), 1e-13);
    // Holes shrink.
    EXPECT_DOUBLE_EQ(getArea({MakeSquare(10), MakeRectangle({2, 2}, {8, 8})}, -0.5), 81 - (49 - 4 * 0.25 + pi * 0.25));
}

TEST(ContourOffset, KeepsRoundMeasures)
{
    // Whole numbers must come out exactly, so the boxes are compared without a tolerance.
    // Shrinking leaves the four lines, while growing puts an arc at each corner and makes eight
    // elements.
    const auto offset = Offset2dContour(Contours{MakeSquare(4)}, -1);
    ASSERT_EQ(offset.size(), 1u);
    EXPECT_EQ(offset[0].GetElements().size(), 4u);
    EXPECT_EQ(offset[0].GetBoundingBox(), kx2dBoundingBox<double>({1, 1}, {3, 3}));

    const auto grown = Offset2dContour(ToFloat({MakeSquare(4)}), 1);
    ASSERT_EQ(grown.size(), 1u);
    EXPECT_EQ(grown[0].GetElements().size(), 8u);
    EXPECT_EQ(grown[0].GetBoundingBox(), kx2dBoundingBox<float>({-1, -1}, {5, 5}));
}

TEST(ContourOffset, DoesNotDependOnHowTheContourRuns)
{
    for (int i = 0; i < 50; ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        const Contour contour = RandomOutlines{random, i % 2 == 0}.GetContour(6, true);
        Contour other = contour;
        auto& elements = other.ChangeElements();
        // Moves the first two elements to the end, so the same loop starts elsewhere. Reversing
        // then makes it run clockwise, which must not turn the region inside out.
        elements.splice(elements.end(), elements, elements.begin(), std::next(elements.begin(), 2));
        other.Reverse();
        const double distance = random.Flip() ? 0.5 : -0.5;
        const auto a = Offset2dContour(Contours{contour}, distance), b = Offset2dContour(Contours{other}, distance);
        ASSERT_EQ(a.size(), b.size());
        // Off the grid the order of the contours and their start points must agree too. On the
        // grid just their number and area are asked for.
        for (std::size_t k = 0; k < a.size() && i % 2 == 1; ++k)
            EXPECT_LT((a[k].GetStartPoint() - b[k].GetStartPoint()).Length(), 1e-9);
        EXPECT_NEAR(OutlineOracle(a).GetArea(), OutlineOracle(b).GetArea(), 1e-9);
    }
}

TEST(ContourOffset, SplitsJoinsAndClosesRegions)
{
    // Two squares, a unit apart in the first case, joined by a neck half as wide in the second.
    const Contours apart{MakeSquare(4), MakeRectangle({5, 0}, {9, 4})};
    const Contour dumbbell = OutlineBuilder({0, 0})
                                 .LineTo({4, 0})
                                 .LineTo({4, 1})
                                 .LineTo({6, 1})
                                 .LineTo({6, 0})
                                 .LineTo({10, 0})
                                 .LineTo({10, 4})
                                 .LineTo({6, 4})
                                 .LineTo({6, 1.5})
                                 .LineTo({4, 1.5})
                                 .LineTo({4, 4})
                                 .LineTo({0, 4})
                                 .Close();
    const auto count = [](const Contours& region, double distance) { return Offset2dContour(region, distance).size(); };
    // A gap of 0.02 is left at 0.49. At 0.5 the squares touch, and touching is enough to join
    // them.
    EXPECT_EQ(count(apart, 0.49), 2u);
    EXPECT_EQ(count(apart, 0.5), 1u);
    // The neck is 0.5 wide, so 0.02 of it is left at -0.24 and nothing at -0.25, where it breaks.
    // In the same way the square is gone at exactly half its side.
    EXPECT_EQ(count({dumbbell}, -0.24), 1u);
    EXPECT_EQ(count({dumbbell}, -0.25), 2u);
    EXPECT_EQ(count({MakeSquare(4)}, -2), 0u);
    // A notch that just closes leaves no slit behind, only a dent between its corners.
    const Contour notched = OutlineBuilder({0, 0})
                                .LineTo({10, 0})
                                .LineTo({10, 5})
                                .LineTo({6, 5})
                                .LineTo({6, 1})
                                .LineTo({4, 1})
                                .LineTo({4, 5})
                                .LineTo({0, 5})
                                .Close();
    const auto filled = Offset2dContour(Contours{notched}, 1);
    ASSERT_EQ(filled.size(), 1u);
    // The straight parts are 10 + 5 + 4 + 4 + 5 = 28 long and the four outer corners make a circle
    // of 2 * pi. The dent is two quarter circles that meet at (5, 5), which adds another pi.
    EXPECT_NEAR(filled[0].GetLength(), 2 * (10 + 5) - 2 + 3 * std::numbers::pi, 1e-9);
}

TEST(ContourOffset, TakesPointsAndRefusesOpenContours)
{
    Contour point;
    point.AddGeometry(Contour::Element(new kx2dPoint<double>(9, 9)));
    const Contours both{MakeSquare(4), point};
    const auto grown = Offset2dContour(both, 1);
    ASSERT_EQ(grown.size(), 2u);
    // The square grows to 16 + 16 + pi and the point to a disc of pi. Shrinking makes the point
    // vanish, so one contour is left below.
    EXPECT_NEAR(OutlineOracle(grown).GetArea(), 32 + 2 * std::numbers::pi, 1e-12);
    EXPECT_EQ(Offset2dContour(both, -1).size(), 1u);
    // Points that are there twice or lie on the boundary add nothing, nor do contours without elements.
    Contour corner;
    corner.AddGeometry(Contour::Element(new kx2dPoint<double>(4, 4)));
    // The disc about (4, 4) lies within the grown square, and the second point gives the same disc
    // as the first, so the area stays as it was.
    EXPECT_NEAR(OutlineOracle(Offset2dContour(Contours{point, {}, MakeSquare(4), corner, point}, 1)).GetArea(),
                32 + 2 * std::numbers::pi, 1e-12);
    EXPECT_TRUE(Offset2dContour(Contours(2), 1).empty());
    // One within the region becomes a hole when that shrinks.
    EXPECT_NEAR(OutlineOracle(Offset2dContour(Contours{MakeSquare(12), point}, -1)).GetArea(), 100 - std::numbers::pi,
                1e-12);

    const Contours open{OutlineBuilder({0, 0}).LineTo({1, 0}).LineTo({1, 1})};
    EXPECT_MESSAGE(Offset2dContour(open, 0.5),
                   L"cadcam::kx2dContourOffsetterImpl::ValidateInput: Doesn't support open contours.");
    // By next to nothing anything comes back, as a copy of its own.
    const auto copy = Offset2dContour(open, 1e-12);
    ASSERT_EQ(copy.size(), 1u);
    EXPECT_EQ(copy[0].GetEndPoint(), Point(1, 1));
    // Elements are held by pointer, so different addresses show that the copy doesn't share them
    // with the input.
    EXPECT_NE(&*copy[0].GetElements().front(), &*open[0].GetElements().front());
    EXPECT_TRUE(Offset2dContour(Contours{}, 1).empty());
}

TEST(ContourOffset, SaysWhenSomethingIsNotFinite)
{
    using PolyLines = std::vector<kx2dPolyLine<double>>;
    constexpr auto text = L"Points and distances must be finite numbers, and so must their squares.";
    // Takes the same shapes through the functions for contours, poly lines and regions, so that a
    // bad number is refused whichever way it comes in.
    const auto expectRefusal = [&](const PolyLines& polyLines, double distance)
    {
        const Contours contours = PolyLinesToContours(polyLines);
        EXPECT_MESSAGE(Offset2dContourToPolyLines(contours, distance, 0.01), text);
        EXPECT_MESSAGE(Offset2dPolyLinesToPolyLines(polyLines, distance, 0.01), text);
        EXPECT_MESSAGE(Offset2dPolyLinesLeft(polyLines, distance, 0.01), text);
        const std::vector regions{kx2dMultipleClosedPolyLine<double>(polyLines.front())};
        EXPECT_MESSAGE(Offset2dMultipleClosedPolyLines(regions, distance, 0.01), text);
        EXPECT_MESSAGE(Offset2dContour(contours, distance), text);
        EXPECT_MESSAGE(Offset2dContourLeft(contours, distance), text);
        EXPECT_MESSAGE(Reoffset2dContours(contours, distance), text);
        EXPECT_MESSAGE(Offset2dPolyLines(polyLines, distance), text);
    };
    // 1e200 is finite, but its square would be 1e400, beyond the largest double of about 1.8e308.
    for (const double number : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e200})
    {
        SCOPED_TRACE(number);
        const PolyLines triangle{kx2dPolyLine<double>({{0, 0}, {4, 0}, {4, 4}, {0, 0}})};
        // The number serves in turn as the distance, as a coordinate and then as the tolerance for
        // poly lines.
        expectRefusal(triangle, number);
        expectRefusal({kx2dPolyLine<double>({{0, 0}, {4, 0}, {4, number}, {0, 0}})}, 1);
        EXPECT_MESSAGE(Offset2dContourToPolyLines(PolyLinesToContours(triangle), 1, number), text);
        EXPECT_MESSAGE(Offset2dPolyLinesToPolyLines(triangle, 1, number), text);
        // Also of a mere point.
        Contour nowhere;
        nowhere.AddGeometry(Contour::Element(new kx2dPoint<double>(number, 1)));
        EXPECT_MESSAGE(Offset2dContour(Contours{MakeSquare(4), nowhere}, 1), text);
    }
}

TEST(ContourOffsetLeft, HoldsAllThatLiesAtTheDistanceOnThatSide)
{
    const int cases = GetCaseCount(400);
    for (int i = 0; i < cases && !HasFatalFailure(); ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        RandomOutlines outlines{random, false};
        Contours contours;
        for (int count = random.Integer(1, 3); count > 0; --count)
            contours.push_back(outlines.GetContour(random.Integer(3, 6), random.Flip()));
        const double distance = (random.Flip() ? 1 : -1) * random.Number(0.1, 3);
        const Contours offset = Offset2dContourLeft(contours, distance);
        const OutlineOracle before(contours), after(offset);

        for (int k = 0; k < 30; ++k)
        {
            const auto [foot, along] = PickPoint(contours, random);
            // (-y, x) points to the left, so a negative distance leads to the right side. This
            // point must lie on the result unless another part of the contours is nearer to it
            // than the distance.
            const Point point = foot + distance * Point(-along.y, along.x);
            const bool isTooClose = before.GetDistance(point) < std::abs(distance) - 1e-10;
            ASSERT_TRUE(isTooClose || after.GetDistance(point) < 1e-9)
                << point.x << " " << point.y << ", offset " << distance;
        }
        // The converse: what comes back lies at the distance and runs the same way as the contour
        // beside it. The whole offset may have dropped out, and then there is no element to pick
        // from.
        for (int k = 0; k < 30 && !offset.empty(); ++k)
        {
            const auto [point, along] = PickPoint(offset, random, false);
            ASSERT_NEAR(before.GetDistance(point), std::abs(distance), 1e-9);
            const Point beside = before.GetDirectionBeside(point);
            ASSERT_GE(DotProduct(beside, along), 0) << point.x << " " << point.y << ", offset " << distance;
        }
    }
}

TEST(ContourOffsetLeft, FollowsTheWayTheContourRuns)
{
    const Contour square = MakeSquare(4);
    Contour clockwise = square;
    clockwise.Reverse();
    // Left of the counterclockwise square is its inside, where 2 by 2 remains. Left of the
    // clockwise one is the outside, and since that result runs clockwise too, its area is
    // negative: -(16 + 16 + pi).
    const auto inner = Offset2dContourLeft(Contours{square}, 1), outer = Offset2dContourLeft(Contours{clockwise}, 1);
    ASSERT_EQ(inner.size(), 1u);
    ASSERT_EQ(outer.size(), 1u);
    EXPECT_DOUBLE_EQ(OutlineOracle(inner).GetArea(), 4);
    EXPECT_DOUBLE_EQ(OutlineOracle(outer).GetArea(), -32 - std::numbers::pi);

    // An open way has no caps.
    const Contour way = OutlineBuilder({0, 0}).LineTo({4, 0}).LineTo({4, 4});
    // On the left the two lines cut each other short at (3, 1). On the right a gap opens at the
    // corner, which an arc from (4, -1) to (5, 0) fills as a third element.
    const auto left = Offset2dContourLeft(Contours{way}, 1), right = Offset2dContourLeft(Contours{way}, -1);
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].GetStartPoint(), Point(0, 1));
    EXPECT_EQ(left[0].GetEndPoint(), Point(3, 4));
    EXPECT_EQ(left[0].GetElements().size(), 2u);
    ASSERT_EQ(right.size(), 1u);
    EXPECT_EQ(right[0].GetStartPoint(), Point(0, -1));
    EXPECT_EQ(right[0].GetEndPoint(), Point(5, 4));
    EXPECT_EQ(right[0].GetElements().size(), 3u);

    // A mere point has no side, but keeps others away.
    Contour point;
    point.AddGeometry(Contour::Element(new kx2dPoint<double>(2, 2)));
    EXPECT_TRUE(Offset2dContourLeft(Contours{point}, 1).empty());
    // The circle of radius 1.5 about (2, 2) cuts the line y = 1.5 at x = 2 - sqrt(2) = 0.586 and
    // the line x = 2.5 at y = 2 + sqrt(2) = 3.414. The part between drops out, which leaves two
    // pieces.
    const auto aroundPoint = Offset2dContourLeft(Contours{way, point}, 1.5);
    ASSERT_EQ(aroundPoint.size(), 2u);
    EXPECT_NEAR(OutlineOracle(aroundPoint).GetDistance({2, 2}), 1.5, 1e-12);

    // A spike counts on the side where it stands.
    const auto makeSpiked = [](const Point& tip)
    {
        return Contours{
            OutlineBuilder({0, 0}).LineTo({4, 0}).LineTo(tip).LineTo({4, 0}).LineTo({4, 4}).LineTo({0, 4}).Close()};
    };
    // The tip lies outside, on the right of the contour, so the inside keeps its plain square of 2
    // by 2.
    EXPECT_DOUBLE_EQ(OutlineOracle(Offset2dContourLeft(makeSpiked({6, -2}), 1)).GetArea(), 4);
    const auto around = Offset2dContourLeft(makeSpiked({2, 2}), 0.5);
    ASSERT_EQ(around.size(), 1u);
    EXPECT_TRUE(around[0].IsClosed());
    // Without the spike 3 * 3 = 9 would remain. It reaches from the corner to the middle, and the
    // strip half a unit to either side of it takes away more than 2.
    EXPECT_LT(OutlineOracle(around).GetArea(), 9 - 2);

    // A way that two contours share isn't a spike, wherever they come from.
    const Contours shared{OutlineBuilder({0, 4}).LineTo({0, 0}).LineTo({8, 0}).LineTo({8, 4}),
                          OutlineBuilder({8, -4}).LineTo({8, 0}).LineTo({0, 0}).LineTo({0, -4})};
    // The two run along y = 0 in opposite directions, so the right side is y = -1 for the first
    // and y = 1 for the second. If the common part were dropped like a spike, both lines would be
    // missing.
    const OutlineOracle beside(Offset2dContourLeft(shared, -1));
    EXPECT_NEAR(beside.GetDistance({4, 1}), 0, 1e-12);
    EXPECT_NEAR(beside.GetDistance({4, -1}), 0, 1e-12);
}

TEST(ContourOffset, TakesAndGivesPolyLinesAndRegions)
{
    const kx2dPolyLine<double> square({{0, 0}, {4, 0}, {8, 0}, {8, 8}, {0, 8}, {0, 0}});
    const kx2dPolyLine<double> hole({{2, 2}, {6, 2}, {6, 6}, {2, 6}, {2, 2}});
    const std::vector polyLines{square, hole};
    // Points on a straight way don't come back.
    const auto contours = Offset2dPolyLines(polyLines, -0.5);
    ASSERT_EQ(contours.size(), 2u);
    EXPECT_EQ(contours[0].GetElements().size(), 4u);
    // The outer square shrinks to 7 * 7 = 49. The hole of 4 by 4 gains four strips of 2 and a disc
    // of radius 0.5, which makes 24 + pi / 4.
    EXPECT_NEAR(OutlineOracle(contours).GetArea(), 49 - 24 - std::numbers::pi / 4, 1e-12);

    const auto result = Offset2dPolyLinesToPolyLines(polyLines, -0.5, 0.001);
    ASSERT_EQ(result.size(), 2u);
    // The arcs come back as short lines here, so the area can't be as exact as before.
    EXPECT_NEAR(OutlineOracle(PolyLinesToContours(result)).GetArea(), 49 - 24 - std::numbers::pi / 4, 0.01);
    // An offset that doesn't exceed the tolerance gives the input back, with the point at (4, 0)
    // still in it.
    EXPECT_EQ(Offset2dPolyLinesToPolyLines(polyLines, 0.001, 0.001), polyLines);

    const auto regions = Offset2dMultipleClosedPolyLines(BuildMultipleClosedPolyLines(polyLines, 2, false), 1, 0.001);
    ASSERT_EQ(regions.size(), 1u);
    // The hole is 4 across and still 2 after the region has grown by 1, so it has to stay with its
    // outline.
    EXPECT_EQ(regions[0].GetContourCount(), 2u);

    const auto left = Offset2dPolyLineLeft(kx2dPolyLine<double>({{0, 0}, {4, 0}, {4, 4}}), 1, 0.001);
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0], kx2dPolyLine<double>({{0, 1}, {3, 1}, {3, 4}}));
}

TEST(ContourOffset, ThereAndBackRemovesWhatIsTooNarrow)
{
    const Contour tabbed = OutlineBuilder({0, 0})
                               .LineTo({10, 0})
                               .LineTo({10, 4})
                               .LineTo({13, 4})
                               .LineTo({13, 5})
                               .LineTo({10, 5})
                               .LineTo({10, 10})
                               .LineTo({0, 10})
                               .Close();
    // In by 1 and out again. The tab is 1 wide, so the first step removes it and the second can't
    // bring it back.
    const auto plain = Reoffset2dContours(Contours{tabbed}, 1);
    ASSERT_EQ(plain.size(), 1u);
    // A little bulges into the mouth of the tab.
    EXPECT_NEAR(plain[0].GetBoundingBox().max.x, 11 - std::sqrt(0.75), 1e-12);
    EXPECT_NEAR(plain[0].GetBoundingBox().min.x, 0, 1e-12);
}
