/*
 * Checks an offset that puts sharp corners where a round one has arcs, from the replacement of a
 * single arc up to offsets of random regions. Outlines with known geometry go through the offset
 * functions, and the results are compared with areas, lengths, extents and arc counts that can be
 * worked out by hand, or with an oracle's distances and turns. Two tests call the replacing step
 * directly, with contours prepared for it. Random cases are seeded with the loop index, which the
 * trace reports, so a failing case can be repeated alone.
 */
#include "cadcam/offset/SharpCornerOffset.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "cadcam/offset/ContourOffset.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/RandomOutlines.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using Contour = kx2dContour<double>;
using Contours = std::vector<Contour>;

// Needs at least one corner, since the first one starts the builder. The last side is left to
// Close, so the first corner must not be repeated at the end.
Contour MakePolygon(const std::vector<Point>& corners)
{
    OutlineBuilder builder(corners.front());
    for (std::size_t i = 1; i < corners.size(); ++i)
        builder.LineTo(corners[i]);
    return builder.Close();
}
// Counterclockwise, so its inside is on the left and a positive distance to the left shrinks it.
// Tests that need the other direction reverse a copy.
const Contour square = MakePolygon({{0, 0}, {4, 0}, {4, 4}, {0, 4}});

} // namespace

TEST(SharpCorner, TakesThePlaceOfAnArc)
{
    // At 90 degrees the tangents meet sqrt(2) from the centre, 0.414 beyond the arc. An extension
    // of 1 has room for that and two lines suffice, while 0.1 caps the corner at 1.1 and needs a
    // third piece. At 180 degrees the tangents are parallel, so the cap must apply. Sweeps of 5
    // and 181 keep their arc: a corner for 5 would reach 1 / cos(2.5 degrees) = 1.00095, which the
    // tolerance below would notice.
    const struct
    {
        double sweep;
        double extension;
        std::size_t pieces;
        double reach; ///< from the centre of the unit circle
    } cases[] = {{90, 1, 2, std::sqrt(2)},
                 {-90, 1, 2, std::sqrt(2)},
                 {90, 0.1, 3, 1.1},
                 {-150, 0.5, 3, 1.5},
                 {150, 10, 2, 1 / std::cos(75 * std::numbers::pi / 180)},
                 {180, 2, 3, 3},
                 {-180, 2, 3, 3},
                 {5, 1, 1, 1},
                 {181, 1, 1, 1}};
    for (const auto& [sweep, extension, pieces, reach] : cases)
    {
        SCOPED_TRACE(testing::Message() << sweep << " " << extension);
        const kx2dArc<double> arc({0, 0}, 1, 30, sweep);
        const Contour corner = kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(arc, extension);
        EXPECT_EQ(corner.GetElements().size(), pieces);
        EXPECT_TRUE(corner.IsContinuous(0));
        EXPECT_EQ(corner.GetStartPoint(), arc.GetStartPoint());
        EXPECT_EQ(corner.GetEndPoint(), arc.GetEndPoint());
        double farthest = 0;
        for (const Point& point : Sample(corner, 100).points)
            farthest = std::max(farthest, point.Length());
        EXPECT_NEAR(farthest, reach, 1e-12);
        // It leaves and arrives as the arc does, and an arc in it goes on in the tangents.
        using Tangent = kx2dGeometryTangentCalc<double>;
        const auto& elements = corner.GetElements();
        // The cross product vanishes for parallel directions, so zero means no kink between the
        // two ends.
        const auto getTurn = [](const auto& a, double atA, const auto& b, double atB)
        { return std::abs(CrossProduct(Tangent::GetDirection(a, atA), Tangent::GetDirection(b, atB))); };
        EXPECT_NEAR(getTurn(arc, 0, *elements.front(), 0), 0, 1e-12);
        EXPECT_NEAR(getTurn(arc, 1, *elements.back(), 1), 0, 1e-12);
        // Only three pieces join smoothly. With two, the joint is the sharp corner itself, and
        // with one there is no joint.
        for (auto element = elements.begin(); pieces == 3 && *element != elements.back(); ++element)
            EXPECT_NEAR(getTurn(**element, 1, **std::next(element), 0), 0, 1e-12);
    }
}

TEST(SharpCornerOffset, MovesTheSidesOfConvexPolygonsOnly)
{
    for (int i = 0; i < 50; ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        const int count = random.Integer(3, 8);
        std::vector<Point> corners;
        double sweeps = 0; // of the tangents of half the turns
        for (int k = 0; k < count; ++k)
        {
            // The shift is at most half a step, so the angles keep rising and neighbours stay at
            // least half a step apart. The corners therefore run counterclockwise round an
            // ellipse, which makes the polygon convex.
            const double angle = 2 * std::numbers::pi * (k + random.Number(0, 0.5)) / count;
            corners.emplace_back(10 * std::cos(angle), 6 * std::sin(angle));
        }
        for (int k = 0; k < count; ++k)
        {
            const Point in = corners[(k + 1) % count] - corners[k],
                        out = corners[(k + 2) % count] - corners[(k + 1) % count];
            // A sharp corner adds two right triangles with legs distance and distance * tan(turn /
            // 2), together distance squared times that tangent.
            sweeps += std::tan(std::atan2(CrossProduct(in, out), DotProduct(in, out)) / 2);
        }
        const Contour polygon = MakePolygon(corners);
        const double distance = random.Number(0.1, 3);
        const Contours offset = SharpCornersOffset2dContourOutside(Contours{polygon}, distance, 5, 179, 1);
        // Each side adds a strip of its length times the distance, and the corners add their
        // triangles. For a square of side 4 at distance 1 that is 16 + 16 + 4 * tan(45 degrees) =
        // 36, or 6 * 6.
        EXPECT_NEAR(OutlineOracle(offset).GetArea(),
                    OutlineOracle(Contours{polygon}).GetArea() + polygon.GetLength() * distance +
                        distance * distance * sweeps,
                    1e-9);
        ASSERT_EQ(offset.size(), 1u);
        EXPECT_TRUE(offset[0].IsClosed());
        EXPECT_EQ(CountArcs(offset[0]), 0);

        const std::vector inFloat{kx2dContourUtils::ConvertContourType<double, float>(polygon)};
        EXPECT_NEAR(OutlineOracle(SharpCornersOffset2dContourOutside(inFloat, distance, 5, 179, 1)).GetArea(),
                    OutlineOracle(offset).GetArea(), 1e-3);
    }
}

TEST(SharpCornerOffset, WorksOnEitherSide)
{
    const Contours ring{MakePolygon({{-9, -9}, {13, -9}, {13, 13}, {-9, 13}}), square};
    const auto getArea = [](const Contours& contours) { return std::abs(OutlineOracle(contours).GetArea()); };
    // Inwards the corners of the hole are the round ones.
    EXPECT_NEAR(getArea(SharpCornersOffset2dContourOutside(ring, -1, 5, 179, 1)), 20 * 20 - 6 * 6, 1e-12);
    Contour clockwise = square;
    clockwise.Reverse();
    EXPECT_NEAR(getArea(SharpCornersOffset2dContourLeft(Contours{clockwise}, 1, 5, 179, 1, 0.1)), 36, 1e-12);
    const Contours right = SharpCornersOffset2dContourLeft(Contours{square}, -1, 5, 179, 1, 0.1);
    ASSERT_EQ(right.size(), 1u);
    EXPECT_NEAR(getArea(right), 36, 1e-12);
    // It starts in a corner, and the sides are left in pieces.
    EXPECT_EQ(right[0].GetElements().size(), 12u);
    const Point& start = right[0].GetStartPoint();
    EXPECT_NEAR(std::abs(start.x - 2), 3, 1e-12);
    EXPECT_NEAR(std::abs(start.y - 2), 3, 1e-12);
    // An open way, too.
    const Contours open{OutlineBuilder({0, 0}).LineTo({4, 0}).LineTo({4, 4})};
    // The right side runs (0, -1), (5, -1), (5, 4), which is 5 + 5. With an arc it would be 8 + pi
    // / 2.
    EXPECT_EQ(SharpCornersOffset2dContourLeft(open, -1, 5, 179, 1, 0.1)[0].GetLength(), 10);
}

TEST(SharpCornerOffset, LimitsCornersOutsideTheRangeOfAngles)
{
    // Angles of 90, 14 and 76 degrees.
    const Contours triangle{MakePolygon({{0, 0}, {8, 0}, {0, 2}})};
    // The farthest point of the offset from the triangle. A full corner of angle a reaches 1 /
    // sin(a / 2) at distance 1, one outside the range only 1 + 0.25. From 60 degrees on the 14
    // degree corner is capped and the 76 degree one reaches farthest; from 120 on all three are
    // capped.
    const auto getReach = [&](double startAngle, double endAngle)
    {
        const Contours offset = SharpCornersOffset2dContourOutside(triangle, 1, startAngle, endAngle, 0.25);
        const OutlineOracle oracle(triangle);
        double reach = 0;
        for (const Point& point : Sample(offset[0], 200).points)
            reach = std::max(reach, oracle.GetDistance(point));
        return reach;
    };
    EXPECT_NEAR(getReach(5, 179), 1 / std::sin(std::atan(0.25) / 2), 1e-9);
    EXPECT_NEAR(getReach(60, 179), 1 / std::sin(std::atan(4) / 2), 1e-9);
    EXPECT_NEAR(getReach(120, 179), 1.25, 1e-9);
}

TEST(SharpCornerOffset, LeavesArcsWhereACornerWouldBeInTheWay)
{
    // The corner of the upper square reaches over the side of the lower one, its arc doesn't.
    const Contours apart{square, MakePolygon({{7, 4.5}, {9, 6.5}, {7, 8.5}, {5, 6.5}})};
    const Contours offset = SharpCornersOffset2dContourOutside(apart, 0.9, 5, 179, 1);
    ASSERT_EQ(offset.size(), 2u);
    EXPECT_EQ(CountArcs(offset[0]) + CountArcs(offset[1]), 0);
    // The left corner at x = 5.9 has an arc that ends at 5.9 - 0.9 = 5.0, clear of the other
    // offset's side at 4.9. The sharp tip would reach about 4.87 and cross it.
    const Contours nearer{square, MakePolygon({{7, 1.2}, {9, 3.2}, {7, 5.2}, {5.9, 3.2}})};
    const Contours kept = SharpCornersOffset2dContourOutside(nearer, 0.9, 5, 179, 1);
    ASSERT_EQ(kept.size(), 2u);
    EXPECT_GT(CountArcs(kept[0]) + CountArcs(kept[1]), 0);

    // On the left it also has to keep its distance from what it is the offset of.
    Contours wall{OutlineBuilder({0, 0}).LineTo({2, 0}).LineTo({2, -4}), OutlineBuilder({9, 1.5}).LineTo({-9, 1.5})};
    const auto countArcs = [&](double tolerance)
    { return CountArcs(SharpCornersOffset2dContourLeft(wall, 0.5, 5, 179, 1, tolerance)[0]); };
    // The tip would be at (2.5, 0.5), exactly 1 from the line at y = 1.5, so the tolerance decides
    // between corner and arc.
    EXPECT_EQ(countArcs(0.9), 0);
    EXPECT_GT(countArcs(1.1), 0);
    // Also from what is nearer than that.
    wall[1] = OutlineBuilder({2.2, 1.5}).LineTo({2.1, 1.5});
    for (const double tolerance : {1.1, 2., 5.})
        EXPECT_GT(countArcs(tolerance), 0);
}

TEST(SharpCornerOffset, LetsCornersThatWouldMeetGiveWayAlike)
{
    // Tip to tip, each corner reaches into the other one but not as far as its arc.
    const Contour left = MakePolygon({{-2.5, 0}, {-8.5, 2}, {-8.5, -2}}),
                  right = MakePolygon({{2.5, 0}, {8.5, -2}, {8.5, 2}});
    const Contours offset = SharpCornersOffset2dContourOutside(Contours{left, right}, 1, 5, 179, 0.25);
    ASSERT_EQ(offset.size(), 2u);
    // The full corners would reach 3.16 from tips that are 5 apart, so they overlap. Both fall
    // back to 1 + 0.25, whichever contour comes first: -2.5 + 1.25 = -1.25.
    EXPECT_NEAR(offset[0].GetBoundingBox().max.x, -1.25, 1e-12);
    EXPECT_NEAR(offset[1].GetBoundingBox().min.x, 1.25, 1e-12);
}

TEST(SharpCornerOffset, TakesCornersThatJustTouchForMeetingWhereverTheyLie)
{
    for (int i = 0; i < 50; ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        const double angle = random.Number(0, 7);
        const Point x(std::cos(angle), std::sin(angle)), y(-x.y, x.x);
        const Point origin = random.Point2d<double>(i % 2 == 0 ? 1 : 10000);
        const auto makeSquare = [&](const Point& corner) {
            return MakePolygon({corner, corner + 4.0 * x, corner + 4.0 * (x + y), corner + 4.0 * y});
        };
        // Two corners would run along each other for half a unit.
        const Contours squares{makeSquare(origin), makeSquare(origin + 5.5 * x + 6.0 * y)};
        const Contours offset = SharpCornersOffset2dContourOutside(squares, 1, 5, 179, 1);
        ASSERT_EQ(offset.size(), 2u);
        // Only the corner that touches the other contour stays round; the other three are sharp.
        EXPECT_EQ(CountArcs(offset[0]), 1);
        EXPECT_EQ(CountArcs(offset[1]), 1);
        // Near 10000 neighbouring floats are about 0.001 apart, too coarse for this, so float is
        // tried with the small origins only.
        if (i % 2 == 0)
        {
            const std::vector inFloat{kx2dContourUtils::ConvertContourType<double, float>(squares[0]),
                                      kx2dContourUtils::ConvertContourType<double, float>(squares[1])};
            const auto floatOffset = SharpCornersOffset2dContourOutside(inFloat, 1, 5, 179, 1);
            ASSERT_EQ(floatOffset.size(), 2u);
            EXPECT_EQ(CountArcs(floatOffset[0]) + CountArcs(floatOffset[1]), 2);
            // All corners are right angles, and the extension is too short for others.
            const auto sharp = SharpCornersOffset2dContourOutside(std::vector{inFloat[0]}, 1, 90, 90, 0.1f);
            EXPECT_EQ(CountArcs(sharp[0]), 0);
        }
    }
}

TEST(SharpCornerOffset, SwallowsNoIsland)
{
    // In front of a tip of 11 degrees, whose corner would reach ten distances far.
    const Contours contours{MakePolygon({{0, 0}, {-30, 3}, {-30, -3}}), MakePolygon({{3, 0}, {3.01, 0}, {3, 0.01}})};
    // The island is added after the round offset, so it stays as small as it is. It would lie
    // wholly inside the full corner without touching its lines, so looking for crossings alone
    // would miss it.
    const Contours offset = kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(
        Contours{Offset2dContour(Contours{contours[0]}, 1)[0], contours[1]}, 1, false, 5, 179, 0.5);
    ASSERT_EQ(offset.size(), 2u);
    EXPECT_NEAR(offset[0].GetBoundingBox().max.x, 1.5, 1e-12);
}

TEST(SharpCornerOffset, TurnsNoSliverInsideOut)
{
    // The corner of the inner arc would cross the outer one right next to its ends.
    const Contours sliver{
        OutlineBuilder({0, 1}).ArcTo({1, 0}, -90).LineTo({1 + 1e-9, 0}).ArcTo({0, 1 + 1e-9}, 90).Close()};
    // The inner corner at (1, 1) would leave the outer arc only about 4.5e-5 from its end. With it
    // the area would turn from about 1.6e-9 to about -0.21.
    EXPECT_NEAR(
        OutlineOracle(kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(sliver, 1, true, 5, 179, 1)).GetArea(),
        OutlineOracle(sliver).GetArea(), 1e-12);
}

TEST(SharpCornerOffset, HoldsTheRoundOffsetAndNeverCrossesItself)
{
    const int cases = GetCaseCount(200);
    for (int i = 0; i < cases; ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        RandomOutlines outlines{random, false};
        const Contours region{outlines.GetContour(6, true), outlines.GetContour(3, true)};
        const double distance = (random.Flip() ? 1 : -1) * random.Number(0.05, 1);
        const OutlineOracle before(region), after(SharpCornersOffset2dContourOutside(region, distance, 5, 179, 1));
        for (int k = 0; k < 100; ++k)
        {
            const Point point = random.Point2d<double>(7);
            const long turns = std::lround(after.GetTurns(point));
            // Corners only add to what grows, and only take from what shrinks.
            if ((before.GetSignedDistance(point) < distance) == (distance > 0))
                ASSERT_EQ(turns, distance > 0 ? 1 : 0);
            else
                ASSERT_TRUE(turns == 0 || turns == 1);
        }
    }
}

TEST(SharpCornerOffset, RefusesWhatMakesNoSense)
{
    const Contours contours{square};
    const auto offset = [&](double distance, double startAngle, double endAngle, double extension)
    { return SharpCornersOffset2dContourOutside(contours, distance, startAngle, endAngle, extension); };
    const std::wstring name = L"cadcam::kx2dContourOffsetterImpl::";
    EXPECT_MESSAGE(offset(1, 5, 179, -1),
                   (name + L"SharpCornersOffsetContourOutside: Extension length must be greather "
                           L"or equal to zero")
                       .c_str());
    const std::wstring replacing = name + L"ReplaceArcsWithSharpCorners: ";
    EXPECT_MESSAGE(offset(0, 5, 179, 1), (replacing + L"Arc radius must be greater than zero.").c_str());
    EXPECT_MESSAGE(offset(1, 4.99, 179, 1),
                   (replacing + L"Start angle must be greater or equal to 5 degrees.").c_str());
    EXPECT_MESSAGE(offset(1, 5, 179.5, 1), (replacing + L"End angle must be lower or equal to 179 degrees.").c_str());
    EXPECT_MESSAGE(offset(1, 5, 179, 0), (replacing + L"Extension length must be greater than zero.").c_str());
    // At -2 the square of side 4 shrinks to nothing, and then the extension of zero that was
    // refused above is accepted.
    EXPECT_TRUE(offset(-2, 5, 179, 0).empty());
}
