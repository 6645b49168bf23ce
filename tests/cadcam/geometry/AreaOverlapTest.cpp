/*
 * Compares areas, coordinate scale, precision conversion and overlap predicates with results
 * worked out another way. Random contours are measured against dense polylines that follow the
 * same arcs, and box against segment is checked against exact points on a scaled grid, while the
 * remaining tests use small shapes whose answers can be done by hand. The helpers build the
 * shapes: squares come out closed and counter-clockwise, and geometry reaches a contour as a heap
 * copy that the contour's pointer takes over.
 */
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/generic/ConvertPolyLineType.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/intersect/regions/SimpleShapeOverlap.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <numbers>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using PolyLine = kx2dPolyLine<double>;
using Box = kx2dBoundingBox<double>;

// The copy is made as G, the type the caller's expression has, so pass the concrete class: through
// a reference to a base class, new G would not build the derived shape.
template <class T, class G>
void Add(kx2dContour<T>& contour, const G& geometry)
{
    contour.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new G(geometry)));
}

// Runs counter-clockwise and repeats its first point, so it counts as closed and has a positive
// signed area of 4 * halfSize * halfSize; MakeSquare(5) gives 100.
PolyLine MakeSquare(double halfSize)
{
    return PolyLine({{-halfSize, -halfSize},
                     {halfSize, -halfSize},
                     {halfSize, halfSize},
                     {-halfSize, halfSize},
                     {-halfSize, -halfSize}});
}

} // namespace

template <class T>
class AreaTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(AreaTest, Precisions);

// The random corners may make the outline cross itself. That does no harm, because contour and
// samples follow the same path and so add and subtract the same parts.
TYPED_TEST(AreaTest, ContourHasTheAreaOfItsSamples)
{
    using T = TypeParam;
    Random random(21);
    for (int i = 0; i < 100; ++i)
    {
        std::vector<kxTPoint2d<T>> corners;
        for (int k = 0; k < 6; ++k)
            corners.push_back(random.Point2d<T>(10));
        // An outline that does not return to its first corner has no area and is refused with code
        // 2192.
        corners.push_back(corners.front());

        kx2dContour<T> contour;
        // The samples stay in double for both precisions, so only the contour under test carries
        // the rounding of T.
        PolyLine samples({Point(corners[0].x, corners[0].y)});
        for (std::size_t k = 1; k < corners.size(); ++k)
        {
            const kxTPoint2d<T> start = corners[k - 1], end = corners[k];
            if (random.Flip())
            {
                // The chord turned by a right angle. Each centre on the line through the chord's
                // middle along it is equally far from both ends, as the arc constructor demands:
                // from (0, 0) to (2, 0), across is (0, 2) and the centre (1, 2t).
                const kxTPoint2d<T> across(start.y - end.y, end.x - start.x);
                const kx2dArc<T> arc((start + end) / T(2) + across * T(random.Number(-1, 1)), start, end,
                                     random.Flip());
                Add(contour, arc);
                // Only inner points are sampled; the start is already in the list and the end is
                // added below from the corner itself.
                for (int sample = 1; sample < 2000; ++sample)
                {
                    const double angle =
                        (arc.GetStartAngle() + arc.GetSweepAngle() * sample / 2000.0) * std::numbers::pi / 180;
                    samples.GetPoints().emplace_back(arc.GetCenter().x + arc.GetRadius() * std::cos(angle),
                                                     arc.GetCenter().y + arc.GetRadius() * std::sin(angle));
                }
            }
            else
                Add(contour, kx2dLine<T>(start, end));
            samples.GetPoints().emplace_back(end.x, end.y);
        }
        samples.GetPoints().back() = samples.GetPoints().front();
        const double expected = GetSignedArea(samples);
        // The tolerance has to cover the slivers between the arcs and their sampled chords as well
        // as the rounding in float.
        EXPECT_NEAR(GetSignedArea(contour), expected, 5e-2);
        EXPECT_NEAR(GetArea(contour), std::abs(expected), 5e-2);
        contour.Reverse();
        EXPECT_NEAR(GetSignedArea(contour), -expected, 5e-2);
    }
    kx2dContour<T> circle;
    // One full turn closes the contour by itself, and starting at 77 degrees must not matter: the
    // area is pi * 2 * 2.
    Add(circle, kx2dArc<T>({3, 4}, 2, 77, 360));
    EXPECT_NEAR(GetSignedArea(circle), 4 * std::numbers::pi, 1e-5);
}

// Open outlines fail with 2192 and an empty contour with 2190, but a single point passes as closed
// with area 0. The three-point form gives half of 2 * 1, positive because the points run
// counter-clockwise.
TEST(Area, NeedsAClosedBoundary)
{
    EXPECT_EQ(GetSignedArea(MakeSquare(1)), 4);
    EXPECT_EQ(GetSignedArea(PolyLine({{0, 0}})), 0);
    EXPECT_CODE(GetSignedArea(PolyLine({{0, 0}, {1, 0}, {1, 1}})), 2192);
    kx2dContour<double> contour;
    EXPECT_CODE(GetArea(contour), 2190);
    Add(contour, kx2dLine<double>({0, 0}, {1, 0}));
    EXPECT_CODE(GetArea(contour), 2192);
    EXPECT_EQ(GetSignedArea(Point(0, 0), Point(2, 0), Point(0, 1)), 1);
}

TEST(Area, LeavesOutTheHolesOfARegion)
{
    PolyLine hole = MakeSquare(1);
    for (const bool clockwise : {false, true})
    {
        // 10 x 10 outside, less the 2 x 2 hole, plus the 1 x 1 island in it, makes 97. The hole is
        // reversed after the first pass, so the result may not depend on its direction.
        const kx2dMultipleClosedPolyLine<double> region({hole, MakeSquare(5), MakeSquare(0.5)}, {1, 0, 2});
        EXPECT_EQ(GetArea(region), 100 - 4 + 1) << clockwise;
        EXPECT_EQ(GetArea(std::vector{region, region}), 194);
        hole.Reverse();
    }
}

TEST(Scale, IsTheLargestCoordinateReached)
{
    const auto scale = [](const kx2dGeometry<double>& geometry)
    { return kxScaleCalculator<double>::GetScale(geometry); };
    kx2dContour<double> contour;
    EXPECT_EQ(scale(contour), 0);
    // The arc itself stays near (-1, 1), yet the scale is |-3| + 2 = 5, the reach of its full
    // circle.
    Add(contour, kx2dArc<double>({-3, 1}, 2, 0, 10));
    EXPECT_EQ(scale(contour), 5);
    Add(contour, kx2dLine<double>({1, -7}, {2, 2}));
    EXPECT_EQ(scale(contour), 7);
    Add(contour, PolyLine({{0, 8}, {-9, 0}}));
    EXPECT_EQ(scale(contour), 9);
}

TEST(PolyLine, LosesItsRepeatsInTheOtherPrecision)
{
    // Near 1, neighbouring floats are about 1e-7 apart, so 1 + 1e-9 becomes 1 and the second point
    // repeats the first. The closing point stays, since its direct predecessor differs.
    const PolyLine source({{1, 1}, {1, 1 + 1e-9}, {2, 1}, {1, 1}});
    EXPECT_EQ(*(ConvertPolyLineType<double, float>(source)), kx2dPolyLine<float>({{1, 1}, {2, 1}, {1, 1}}));
    EXPECT_EQ(*(ConvertPolyLineType<double, double>(source)), source);
}

TEST(Overlap, AgreesWithEveryPointOfAGrid)
{
    // Shapes on whole numbers share a point only when they share one with coordinates in sixtieths.
    Random random(22);
    const auto corner = [&] { return Point(random.Integer(0, 3), random.Integer(0, 3)); };
    for (int i = 0; i < 3000; ++i)
    {
        const Box box(corner(), corner());
        // Starts lie between -1 and 5 and ends between 0 and 3, so a coordinate changes by at most
        // 5. A whole-number border is thus crossed at a fraction with denominator 1 to 5, each of
        // which divides 60.
        const kx2dLine<double> segment(corner() * 2.0 - Point(1, 1), corner());
        const Point direction = segment.GetEndPoint() - segment.GetStartPoint();
        bool meets = false;
        for (int k = 0; k <= 60; ++k)
        {
            // Everything is multiplied by 60 to stay in whole numbers, which double compares
            // exactly. From (-1, -1) to (2, 0), k = 20 gives (0, -40), the crossing of x = 0.
            const Point point = segment.GetStartPoint() * 60.0 + direction * double(k);
            meets |= point.x >= 60 * box.min.x && point.x <= 60 * box.max.x && point.y >= 60 * box.min.y &&
                     point.y <= 60 * box.max.y;
        }
        EXPECT_EQ(box.IntersectsSegment(segment), meets)
            << box.min.x << ' ' << box.min.y << ' ' << box.max.x << ' ' << box.max.y << " and "
            << segment.GetStartPoint().x << ' ' << segment.GetStartPoint().y << ' ' << segment.GetEndPoint().x << ' '
            << segment.GetEndPoint().y;
    }
}

TEST(Overlap, TellsTouchingFromOverlapping)
{
    const Box unit({0, 0}, {1, 1});
    EXPECT_EQ(unit.GetRelation(Box({1, 0}, {2, 1})), BoxRelation::TouchingAlongEdge);
    EXPECT_EQ(unit.GetRelation(Box({1, 1}, {2, 2})), BoxRelation::TouchingInPoint);
    EXPECT_EQ(unit.GetRelation(Box({0.5, 0.5}, {2, 2})), BoxRelation::Overlapping);
    EXPECT_EQ(unit.GetRelation(Box({1.5, 0}, {2, 1})), BoxRelation::Apart);
    EXPECT_EQ(unit.GetRelation(Box()), BoxRelation::Apart);
    EXPECT_EQ(unit.GetOutCode({2, -1}), unsigned(Box::Right | Box::Below));

    using Line = kx2dLine<double>;
    // Sharing just the end (1, 1) is no overlap; the next pair shares a stretch, and the last lies
    // on parallel lines.
    EXPECT_FALSE(AreSegmentsCollinearOverlapping(Line({0, 0}, {1, 1}), Line({2, 2}, {1, 1})));
    EXPECT_TRUE(AreSegmentsCollinearOverlapping(Line({0, 0}, {2, 2}), Line({3, 3}, {1, 1})));
    EXPECT_FALSE(AreSegmentsCollinearOverlapping(Line({0, 0}, {2, 2}), Line({3, 2}, {1, 0})));

    const Point a(0, 0), b(2, 0), c(0, 2);
    EXPECT_TRUE(IsPointInTriangle({1, 1}, a, b, c)) << "the border belongs to the triangle";
    EXPECT_TRUE(IsPointInTriangle({0.5, 0.5}, c, b, a));
    EXPECT_FALSE(IsPointInTriangle({1.1, 1}, a, b, c));
    // (3, 0) is exactly 1 from corner b, so the limit itself counts as near. (2, 2) is about 1.414
    // from the long side, just beyond 1.4.
    EXPECT_TRUE(IsPointNearTriangle({3, 0}, 1.0, a, b, c));
    EXPECT_FALSE(IsPointNearTriangle({2, 2}, 1.4, a, b, c));
}

TEST(Overlap, SeesRegionsInsideEachOther)
{
    const PolyLine large = MakeSquare(10), middle = MakeSquare(5), small = MakeSquare(1),
                   triangle({{20, 0}, {30, 0}, {20, 10}, {20, 0}});
    // Here no borders cross, with the box first inside and then around the square, so containment
    // must be noticed both ways.
    EXPECT_TRUE(Box({-1, -1}, {1, 1}).OverlapsPolyLine(large));
    EXPECT_TRUE(Box({-20, -20}, {20, 20}).OverlapsPolyLine(large));
    EXPECT_TRUE(Box({10, 0}, {11, 1}).OverlapsPolyLine(large)) << "touching";
    EXPECT_TRUE(Box({21, 1}, {21, 1}).OverlapsPolyLine(triangle));
    // Inside the triangle (x - 20) + y is at most 10. This point gives 18, though it lies within
    // the triangle's bounding box.
    EXPECT_FALSE(Box({29, 9}, {29, 9}).OverlapsPolyLine(triangle));
    EXPECT_FALSE(Box({28, 8}, {30, 10}).OverlapsPolyLine(triangle)) << "beside its longest side";

    using Set = std::vector<PolyLine>;
    EXPECT_TRUE(PolyLineSetsOverlap(Set{large}, Set{small}));
    EXPECT_TRUE(PolyLineSetsOverlap(Set{triangle, small}, Set{middle}));
    // The small square lies inside both outlines of the set, and the inner outline cuts a hole
    // into the outer one.
    EXPECT_FALSE(PolyLineSetsOverlap(Set{large, middle}, Set{small})) << "in the hole";
    EXPECT_FALSE(PolyLineSetsOverlap(Set{}, Set{small}));
}
