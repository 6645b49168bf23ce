/*
 * Checks the planar intersection functions for arcs, lines, segments, boxes, circles and triangles
 * against results worked out separately in the tests. The random tests draw shapes from a seeded
 * generator, derive the expected points from circle and chord formulas or from samples, and skip
 * cases so close to touching that rounding would decide. ExpectSamePoints then compares the two
 * sets without regard to their order. A counter at the end of a random test makes sure that enough
 * of the cases really met. Tables of fixed cases cover overlaps, parallel lines and shapes that
 * lie wholly inside one another.
 */
#include "cadcam/wildmagic/WMIntersections2d.h"
#include "misc/errors/kxException.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace cadcam;
using namespace WMAdapter;

namespace
{

using Point = kxTPoint2d<double>;
using Line = kx2dLine<double>;
using Arc = kx2dArc<double>;
using Points = std::vector<Point>;

// The sweep is signed, so about half of the arcs run clockwise. Its size stays between 10 and 359
// degrees, which leaves out full circles and arcs of hardly any length; those need cases of their
// own.
Arc RandomArc(Random& random, const Point& center)
{
    return {center, random.Number(0.5, 3), random.Number(0, 360), (random.Flip() ? 1 : -1) * random.Number(10, 359)};
}

/// How far a point of the arc's circle lies from the arc, as an angle in degrees; 0 for its own points.
double GetAngleOffArc(const Arc& arc, const Point& point)
{
    const Point offset = point - arc.GetCenter();
    const double angle = std::atan2(offset.y, offset.x) * 180 / std::numbers::pi;
    // Measuring from the middle of the sweep treats both directions alike, and the remainder folds
    // the difference into -180 to 180. With start 350 and sweep 40 the middle is 370: a point at 5
    // degrees is 5 away, within the half sweep of 20, so the result is 0. A point at 40 degrees is
    // 30 away, so the result is 10.
    const double middle = arc.GetStartAngle() + arc.GetSweepAngle() / 2;
    return std::max(0.0, std::abs(std::remainder(angle - middle, 360)) - std::abs(arc.GetSweepAngle()) / 2);
}

/// Points of the arc's circle that are on both curves, unless one of them is so close to an end that
/// rounding decides.
template <class IsOnOther>
bool KeepArcPoints(const Arc& arc, Points& candidates, IsOnOther isOnOther)
{
    // Same start, but a sweep that is a thousandth shorter. A candidate that lies on one of the
    // two arcs and not on the other is in the last sliver of the sweep, 0.3 degrees for a sweep of
    // 300.
    const Arc grown(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), arc.GetSweepAngle() * 0.999);
    const auto isOn = [&](const Arc& other, const Point& p) { return GetAngleOffArc(other, p) == 0; };
    // On false the candidates stay as they were, and the caller has to drop the whole case instead
    // of comparing it.
    if (std::any_of(candidates.begin(), candidates.end(),
                    [&](const Point& p) { return isOn(arc, p) != isOn(grown, p); }))
        return false;
    // The candidates come in as points of the full circle. Since they are filtered in place,
    // calling this once for each of two arcs leaves the points common to both.
    std::erase_if(candidates, [&](const Point& p) { return !isOn(arc, p) || !isOnOther(p); });
    return true;
}

// Takes copies because it sorts them, so the order in which a function reports its points does not
// matter.
void ExpectSamePoints(Points actual, Points expected)
{
    // A different count leaves this helper at once, which keeps the loop below from indexing past
    // the shorter list. The calling test goes on.
    ASSERT_EQ(actual.size(), expected.size());
    for (Points* points : {&actual, &expected})
        std::sort(points->begin(), points->end(), CoordinateLess<double>{true});
    for (std::size_t i = 0; i < actual.size(); ++i)
        EXPECT_LE((actual[i] - expected[i]).Length(), 1e-6);
}

} // namespace

TEST(WildMagic2d, ArcsMeetWhereTheirCirclesDo)
{
    Random random(1);
    int meetings = 0;
    for (int i = 0; i < 3000; ++i)
    {
        const Arc a = RandomArc(random, {0, 0});
        const Arc b = RandomArc(random, random.Point2d<double>(3));
        const Point offset = b.GetCenter();
        // The first circle is centred at the origin, so the common chord crosses the line between
        // the centres at the distance "along" from there, and half the chord is the root of
        // squaredHeight. Radii 2 and 2 at distance 2 give along = (4 + 4 - 4) / 4 = 1 and
        // squaredHeight = 4 - 1 = 3.
        const double distance = offset.Length();
        const double along =
            (distance * distance + a.GetRadius() * a.GetRadius() - b.GetRadius() * b.GetRadius()) / (2 * distance);
        const double squaredHeight = a.GetRadius() * a.GetRadius() - along * along;
        // Near 0 the circles just touch, and rounding decides between no, one and two points.
        if (std::abs(squaredHeight) < 0.01)
            continue;
        Points expected;
        if (squaredHeight > 0)
        {
            const Point unit = offset / distance;
            for (const double height : {std::sqrt(squaredHeight), -std::sqrt(squaredHeight)})
                expected.push_back(unit * along + Point(-unit.y, unit.x) * height);
        }
        const auto any = [](const Point&) { return true; };
        if (!KeepArcPoints(a, expected, any) || !KeepArcPoints(b, expected, any))
            continue;

        // Both outputs start out filled: the call has to discard the old point and the old arc
        // even when the arcs do not meet. No point of the first arc is further than 3 from the
        // origin, so (9, 9) cannot pass for a result.
        Points points{{9, 9}};
        misc::kxAutoPointer<Arc> overlap(new Arc);
        EXPECT_EQ(IntersectArcs(a, b, points, overlap), !expected.empty());
        EXPECT_FALSE(overlap);
        ExpectSamePoints(points, expected);
        meetings += !expected.empty();
    }
    // Without this the test would also pass if nearly all random cases were skipped or missed each
    // other.
    EXPECT_GT(meetings, 300);
}

TEST(WildMagic2d, ArcsOfOneCircleOverlap)
{
    Points points;
    misc::kxAutoPointer<Arc> overlap;
    // The overlap is expected counter-clockwise, whichever way the inputs run: from 90 with sweep
    // -90 the first arc covers 0 to 90, the second covers 45 to 135, so they share 45 with sweep
    // 45. Across the zero direction, 300 to 420 and 350 to 470 share 350 to 420, hence start 350
    // and sweep 70.
    const struct
    {
        double start1, sweep1, start2, sweep2, start, sweep;
    } cases[] = {
        {0, 90, 45, 90, 45, 45},  {90, -90, 45, 90, 45, 45}, {0, 180, 200, -180, 20, 160},  {30, 20, 0, 90, 30, 20},
        {0, 360, 10, 50, 10, 50}, {0, 360, 0, 360, 0, 360},  {300, 120, 350, 120, 350, 70},
    };
    for (const auto& expected : cases)
    {
        const Arc a({1, 2}, 3, expected.start1, expected.sweep1);
        const Arc b({1, 2}, 3, expected.start2, expected.sweep2);
        EXPECT_TRUE(IntersectArcs(a, b, points, overlap));
        EXPECT_TRUE(points.empty());
        // Ends the test if there is no arc, as the next lines dereference it.
        ASSERT_TRUE(overlap);
        EXPECT_NEAR(overlap->GetStartAngle(), expected.start, 1e-9);
        EXPECT_NEAR(overlap->GetSweepAngle(), expected.sweep, 1e-9);
    }
    // Two quarters that share just an end give a point instead of an arc. The overlap of the last
    // table case is still set here, so this also checks that it is reset.
    EXPECT_TRUE(IntersectArcs(Arc({0, 0}, 1, 0, 90), Arc({0, 0}, 1, 90, 90), points, overlap));
    EXPECT_FALSE(overlap);
    ExpectSamePoints(points, {{0, 1}});
}

TEST(WildMagic2d, ArcsMeetSegments)
{
    Random random(2);
    int meetings = 0;
    for (int i = 0; i < 3000; ++i)
    {
        const Arc arc = RandomArc(random, random.Point2d<double>(1));
        const Line segment(random.Point2d<double>(4), random.Point2d<double>(4));
        const Point toCenter = arc.GetCenter() - segment.GetStartPoint();
        const Point unit = (segment.GetEndPoint() - segment.GetStartPoint()).GetNormalized();
        // The foot of the perpendicular from the centre, as a distance along the line. By
        // Pythagoras squaredHalf is the square of half the chord: with the start at the origin,
        // direction (1, 0), centre (3, 1) and radius 2 the foot is at 3 and squaredHalf is 4 - 10
        // + 9 = 3, so the circle is met at 3 ± √3.
        const double middle = DotProduct(toCenter, unit);
        const double squaredHalf = arc.GetRadius() * arc.GetRadius() - toCenter.SquaredLength() + middle * middle;
        if (std::abs(squaredHalf) < 0.01)
            continue;
        Points expected;
        if (squaredHalf > 0)
            for (const double half : {std::sqrt(squaredHalf), -std::sqrt(squaredHalf)})
                expected.push_back(segment.GetStartPoint() + unit * (middle + half));
        const double length = segment.GetLength();
        if (!KeepArcPoints(arc, expected,
                           [&](const Point& p)
                           {
                               // The formula above is for the endless line; this keeps what lies
                               // between the segment's ends.
                               const double parameter = DotProduct(p - segment.GetStartPoint(), unit);
                               return parameter > 0 && parameter < length;
                           }))
            continue;
        Points points;
        EXPECT_EQ(IntersectArcWithSegment(arc, segment, points), !expected.empty());
        ExpectSamePoints(points, expected);
        meetings += !expected.empty();
    }
    EXPECT_GT(meetings, 300);

    // Unlike IntersectArcs, this function has to leave earlier points alone when nothing is met.
    Points before{{9, 9}};
    EXPECT_FALSE(IntersectArcWithSegment(Arc({0, 0}, 1, 0, 360), Line({2, 0}, {3, 0}), before));
    EXPECT_EQ(before, Points({{9, 9}}));
}

TEST(WildMagic2d, RefusesLinesThatItCannotMeasure)
{
    Points points;
    // The value 1e300 is finite, but its square overflows a double, so a length computed from it
    // is infinite. It has to be refused like NaN and infinity.
    for (const double far : {std::nan(""), HUGE_VAL, 1e300})
        EXPECT_THROW(IntersectSegments(Line({0, 0}, {4, 0}), Line({1, -1}, {far, far}), points), misc::kxException);
}

TEST(WildMagic2d, LinesAndSegments)
{
    const Line across({0, 0}, {4, 0});
    // Lines on one carrier count as meeting, and the expected point is halfway between the end of
    // the first and the start of the second: (4 + 2) / 2 = 3 and (4 + 6) / 2 = 5. For segments the
    // same pairs return false and yet yield the ends of the first segment, so a caller has to go
    // by the return value, not by the list being empty.
    const struct
    {
        Line other;
        bool linesMeet;
        Points lines;
        bool segmentsMeet;
        Points segments;
    } cases[] = {
        {Line({1, -1}, {1, 1}), true, {{1, 0}}, true, {{1, 0}}},
        {Line({9, -1}, {9, 1}), true, {{9, 0}}, false, {}},
        {Line({0, 1}, {4, 1}), false, {}, false, {}},
        {Line({2, 0}, {8, 0}), true, {{3, 0}}, false, {{0, 0}, {4, 0}}},
        {Line({6, 0}, {8, 0}), true, {{5, 0}}, false, {{0, 0}, {4, 0}}},
    };
    for (const auto& expected : cases)
    {
        Points points;
        EXPECT_EQ(IntersectLines(across, expected.other, points), expected.linesMeet);
        ExpectSamePoints(points, expected.lines);
        points.clear();
        EXPECT_EQ(IntersectSegments(across, expected.other, points), expected.segmentsMeet);
        ExpectSamePoints(points, expected.segments);
    }
    Points points;
    EXPECT_TRUE(IntersectLines(Line({1, 0}, {1, 4}), Line({1, 2}, {1, 8}), points));
    ExpectSamePoints(points, {{1, 3}});
}

TEST(WildMagic2d, SegmentsEnterBoxesAndCircles)
{
    const kx2dBoundingBox<double> box({-1, -1}, {1, 1});
    // A segment that starts inside the box yields its own start and the point where it leaves. One
    // that lies wholly inside yields nothing and returns false, just like one outside.
    const struct
    {
        Line segment;
        Points inBox;
    } cases[] = {
        {Line({-3, 0}, {3, 0}), {{-1, 0}, {1, 0}}},
        {Line({0.5, 0}, {3, 0}), {{0.5, 0}, {1, 0}}},
        {Line({-0.5, 0}, {0.5, 0}), {}},
        {Line({2, 0}, {3, 0}), {}},
    };
    for (const auto& expected : cases)
    {
        Points points;
        EXPECT_EQ(IntersectSegmentWithBox(expected.segment, box, points), !expected.inBox.empty());
        ExpectSamePoints(points, expected.inBox);
        // A default-constructed box has to be met by nothing, even by segments that pass through
        // the origin.
        EXPECT_FALSE(IntersectSegmentWithBox(expected.segment, kx2dBoundingBox<double>(), points));
    }

    using System = geoDef::kxTAbstractCoordSystem2d<double>;
    const geoDef::kxTCircle<double, System> circle(geoDef::kxTCircleBase<double>(1),
                                                   geoDef::kxTCoordSystem2d<double>({5, 0}));
    const auto count = [&](double length, double center)
    {
        const geoDef::kxTSegment<double, System> segment(geoDef::kxTSegmentBase<double>(length),
                                                         geoDef::kxTiCoordSystem2d<double>({center, 0}, {1, 0}));
        // Starts with seven entries, so the counts below hold only if the function replaces the
        // contents.
        std::vector<mathdef::kxTVector2<double>> points(7);
        const bool meet = IntersectSegmentWithCircle(segment, circle, points);
        EXPECT_EQ(meet, !points.empty());
        for (const auto& point : points)
            EXPECT_NEAR(std::abs(point.GetX() - 5), 1, 1e-12);
        return points.size();
    };
    // The segments lie on the x axis and the circle crosses it at 4 and 6. They span 0 to 10 (both
    // crossings), 5 to 7 (one), 4.5 to 5.5 (inside, none) and 7.5 to 8.5 (outside, none).
    EXPECT_EQ(count(10, 5), 2u);
    EXPECT_EQ(count(2, 6), 1u);
    EXPECT_EQ(count(1, 5), 0u);
    EXPECT_EQ(count(1, 8), 0u);
}

template <class T>
class TriangleSegmentTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TriangleSegmentTest, Precisions);

TYPED_TEST(TriangleSegmentTest, AgreesWithSamples)
{
    using T = TypeParam;
    Random random(3);
    int touching = 0;
    for (int i = 0; i < 2000; ++i)
    {
        const std::array<kxTPoint2d<T>, 5> p{random.Point2d<T>(5), random.Point2d<T>(5), random.Point2d<T>(5),
                                             random.Point2d<T>(5), random.Point2d<T>(5)};
        // The smallest distance inside all three sides that a point of the segment reaches.
        const double turn = CrossProduct(p[1] - p[0], p[2] - p[0]) > 0 ? 1 : -1;
        double deepest = -1e9;
        for (int k = 0; k <= 1000; ++k)
        {
            const kxTPoint2d<T> point = p[3] + (p[4] - p[3]) * T(k / 1000.0);
            double depth = 1e9;
            for (int side = 0; side < 3; ++side)
            {
                const kxTPoint2d<T> edge = p[(side + 1) % 3] - p[side];
                // The cross product divided by the side's length is the signed distance from that
                // side, and the factor makes it positive inside for either winding. The least of
                // the three is the depth in the triangle.
                depth = std::min(depth, turn * CrossProduct(edge, point - p[side]) / edge.Length());
            }
            deepest = std::max(deepest, depth);
        }
        // Here the samples may just miss a corner, or the tolerance of 1e-3 may tip the answer.
        if (std::abs(deepest) < 0.02)
            continue;
        touching += deepest > 0;
        EXPECT_EQ(TestTriangleSegment(p[0], p[1], p[2], p[3], p[4], T(1e-3)), deepest > 0);
        // Without length, only the first end counts.
        const bool isInside = TestTriangleSegment(p[0], p[1], p[2], p[3], p[3], T(1e-3));
        // An implication in one direction: if the first end is inside, the whole segment must
        // touch. The reverse need not hold, since another part of the segment may do the touching.
        EXPECT_TRUE(!isInside || deepest > 0);
    }
    EXPECT_GT(touching, 300);

    // However narrow the triangle, a segment across it meets it.
    for (int i = 0; i < 20000; ++i)
    {
        const kxTPoint2d<T> a = random.Point2d<T>(5), b = random.Point2d<T>(5);
        const kxTPoint2d<T> c = a + T(random.Number(1.1, 1.5)) * (b - a) + T(std::pow(10, random.Number(-16, -3))) * a;
        // The vector "across" is b - a turned by 90 degrees, so both have the same length, and
        // "middle" lies on the side from a to b. Going from one side of it to the other has to hit
        // even with tolerance 0, while stopping at a tenth of the way must miss.
        const kxTPoint2d<T> across(a.y - b.y, b.x - a.x), middle = a + T(random.Number(0.1, 0.9)) * (b - a);
        if (across.Length() > 1)
        {
            EXPECT_TRUE(TestTriangleSegment(a, b, c, middle - across, middle + across, T(0)));
            EXPECT_FALSE(TestTriangleSegment(a, b, c, middle + across, middle + T(0.1) * across, T(0)));
        }
        // From a corner on, either answer is right.
        TestTriangleSegment(a, b, c, middle, b, T(0));
    }

    // Also one that runs along a triangle of hardly more than the tolerance.
    for (int i = 0; i < 20000; ++i)
    {
        const kxTPoint2d<T> a = random.Point2d<T>(5), along = random.Point2d<T>(5), b = a + along;
        const T tolerance = T(std::pow(10, random.Number(-4, -2))), width = T(random.Number(0, 4)) * tolerance;
        const kxTPoint2d<T> c =
            a + T(random.Number(0, 1)) * along + width * kxTPoint2d<T>(-along.y, along.x).GetNormalized();
        // Runs parallel to the long side through the centroid, in multiples of its length. The
        // centroid lies between 1/3 and 2/3 along, so -2 to 2 passes through the whole triangle,
        // while anything from 1 upwards starts at 4/3 or more and is past the end.
        const auto meets = [&](double from, double to)
        {
            return TestTriangleSegment(a, b, c, (a + b + c) / T(3) + T(from) * along,
                                       (a + b + c) / T(3) + T(to) * along, tolerance);
        };
        if (along.Length() > 1)
        {
            EXPECT_TRUE(meets(-2, 2));
            EXPECT_FALSE(meets(2, random.Number(1, 3)));
        }
    }

    // A triangle without area is its sides.
    const auto flat = [](T x, T y) { return TestTriangleSegment<T>({0, 0}, {1, 0}, {3, 0}, {x, -1}, {x, y}, T(1e-3)); };
    EXPECT_TRUE(flat(2, 1));
    EXPECT_FALSE(flat(4, 1));
    EXPECT_FALSE(flat(2, T(-0.5)));
    EXPECT_FALSE(TestTriangleSegment<T>({0, 0}, {1, 0}, {3, 0}, {4, 0}, {5, 0}, T(1e-3)));
    // At x = 2 this triangle reaches from y = 0.5 to y = 2/3, so a segment up to 1 crosses it and
    // one that ends at 0 stays below.
    EXPECT_TRUE(TestTriangleSegment<T>({0, 0}, {1, 0}, {3, 1}, {2, -1}, {2, 1}, 0));
    EXPECT_FALSE(TestTriangleSegment<T>({0, 0}, {1, 0}, {3, 1}, {2, -1}, {2, 0}, 0));
    EXPECT_TRUE(TestTriangleSegment<T>({0, 0}, {1, 0}, {3, 0}, {2, -1}, {2, 1}, 0));
}
