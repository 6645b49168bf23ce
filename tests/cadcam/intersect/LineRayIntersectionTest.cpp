/*
 * Checks where lines, rays, polylines and triangles meet, in float and in double. The random tests
 * draw a figure, work out the expected answer from cross and dot products or from the way the
 * figure was built, and compare it with the function under test. Fixed cases then pin down what
 * chance rarely hits: common lines, shared corners, rays in a plane and directions of zero length.
 * Seeds are fixed, so a failing round number can be reproduced.
 */
#include "cadcam/intersect/segments/LineRayIntersection.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cadcam;
using namespace cadcam::kxIsIntersect;

namespace
{

template <class T>
class LineRayIntersectionTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using Line = kx2dLine<T>;
    // The base tolerance of the random tests; they widen it where a poor angle, a short line or a
    // large parameter magnifies rounding.
    static constexpr double precision = std::is_same_v<T, float> ? 1e-3 : 1e-11;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(LineRayIntersectionTest, Precisions);

} // namespace

TYPED_TEST(LineRayIntersectionTest, LinesMeetAtTheirParameters)
{
    using T = TypeParam;
    RandomGeometry<T> random(1, false);
    for (int i = 0; i < 20000; ++i)
    {
        // Short lines take the way of nearly parallel ones, whatever their angle.
        const T size = std::pow(T(10), T(random.random.Integer(-4, 0)));
        const auto a = random.Point2d(), b = a + random.Point2d() * size;
        const auto c = random.Point2d(), d = c + random.Point2d() * size;
        // The cross product divided by both lengths is the sine of the angle between the lines.
        // Written as !(sine > 0.01), the test below also skips NaN, which a line of zero length
        // would give.
        const double sine = std::abs(CrossProduct(b - a, d - c)) / ((b - a).Length() * (d - c).Length());
        if (!(sine > 0.01))
            continue;
        T t1, t2;
        ASSERT_TRUE(GetLinesIntersectionParameters<T>(kx2dLine<T>(a, b), kx2dLine<T>(c, d), t1, t2));
        const auto onFirst = a + t1 * (b - a), onSecond = c + t2 * (d - c);
        // Rounding errors grow as the lines get shorter and flatter to each other. For double, a
        // size of 1e-4 and a sine of 0.01 allow 1e-11 / 1e-4 / 0.01 = 1e-5.
        ASSERT_LE((onFirst - onSecond).Length(), this->precision / size / sine) << i;
    }
}

TYPED_TEST(LineRayIntersectionTest, ParallelAndCommonLines)
{
    using T = TypeParam;
    using Line = typename TestFixture::Line;
    // A value that no case yields, so the check after the first call shows that a failure leaves
    // t1 as it was.
    T t1 = 7, t2 = 7;
    EXPECT_FALSE(GetLinesIntersectionParameters<T>(Line({0, 0}, {1, 1}), Line({0, 1}, {2, 3}), t1, t2));
    EXPECT_EQ(t1, 7);
    // Both lines are the same one, run in opposite directions. The answer is true with both
    // parameters zero, although these stand for different points, (0, 0) and (3, 3); a caller
    // can't take them for one meeting place.
    EXPECT_TRUE(GetLinesIntersectionParameters<T>(Line({0, 0}, {1, 1}), Line({3, 3}, {2, 2}), t1, t2));
    EXPECT_EQ(t1, 0);
    EXPECT_EQ(t2, 0);
    // One unit up on a million along.
    const T rise = std::is_same_v<T, float> ? T(0x1p-17) : T(0x1p-40);
    // The second line climbs from -rise to rise and so passes zero halfway. Powers of two keep
    // this exact, which is why the parameters are compared without a tolerance.
    EXPECT_TRUE(GetLinesIntersectionParameters<T>(Line({0, 0}, {1, 0}), Line({0, -rise}, {1, rise}), t1, t2));
    EXPECT_EQ(t1, T(0.5));
    EXPECT_EQ(t2, T(0.5));
}

TYPED_TEST(LineRayIntersectionTest, RaysLookAhead)
{
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    // For rays on a common line the place is the first origin that both contain: (5, 0) when they
    // run the same way, the first ray's own origin when they face each other. Back to back they
    // miss. Where they miss, the point must still equal an empty Point.
    const struct
    {
        Point origin1, direction1, origin2, direction2;
        bool areMeeting;
        Point place;
    } cases[] = {
        {{0, 0}, {1, 0}, {2, -1}, {0, 3}, true, {2, 0}}, {{0, 0}, {-1, 0}, {2, -1}, {0, 3}, false, {}},
        {{0, 0}, {1, 0}, {2, -1}, {0, -3}, false, {}},   {{0, 0}, {1, 0}, {0, 0}, {0, 1}, true, {0, 0}},
        {{0, 0}, {1, 0}, {5, 0}, {1, 0}, true, {5, 0}},  {{5, 0}, {1, 0}, {0, 0}, {1, 0}, true, {5, 0}},
        {{0, 0}, {1, 0}, {5, 0}, {-1, 0}, true, {0, 0}}, {{0, 0}, {-1, 0}, {5, 0}, {1, 0}, false, {}},
        {{0, 0}, {1, 0}, {0, 1}, {1, 0}, false, {}},
    };
    for (const auto& [origin1, direction1, origin2, direction2, areMeeting, place] : cases)
    {
        Point point;
        EXPECT_EQ(CheckRays(origin1, direction1, origin2, direction2, point), areMeeting) << origin2.x;
        EXPECT_EQ(point, place);
    }
    Point point;
    // The line reaches beyond the two points that define it: (3, 0) lies five units before its
    // first point.
    EXPECT_TRUE(CheckRayLine<T>({0, 0}, {1, 0}, {3, 5}, {3, 6}, point));
    EXPECT_EQ(point, Point(3, 0));
    EXPECT_FALSE(CheckRayLine<T>({0, 0}, {1, 0}, {-3, 5}, {-3, 6}, point));
    // A direction this short counts as zero and raises an error instead of being reported as a
    // miss.
    EXPECT_MESSAGE(CheckRayLine<T>({0, 0}, {0, T(1e-13)}, {-3, 5}, {-3, 6}, point),
                   L"cadcam::kxIsIntersect::CheckRayLine: kxIsIntersect: Ray direction vector have zero length.");
    EXPECT_CODE(CheckRays<T>({0, 0}, {1, 0}, {0, 0}, {0, 0}, point), 0);
}

TYPED_TEST(LineRayIntersectionTest, RaysCrossPolyLinesOnWhicheverSideTheirCornersLie)
{
    using T = TypeParam;
    RandomGeometry<T> random(2, false);
    for (int i = 0; i < 5000; ++i)
    {
        const T size = random.random.Flip() ? 1 : T(1e-3);
        kx2dPolyLine<T> polyLine = random.PolyLine2d(8);
        for (auto& point : polyLine.GetPoints())
            point *= size;
        const auto origin = size * random.Point2d(), direction = size * random.Point2d();
        // Results are appended, so this first entry has to survive, and a crossing shows as a size
        // above one.
        std::vector<T> parameters{-5};
        const bool isCrossing = GetRayPolyLineIntersectionParameters(origin, direction, polyLine, parameters);
        ASSERT_EQ(isCrossing, parameters.size() > 1);

        std::size_t next = 1;
        for (std::size_t k = 1; k < polyLine.GetPoints().size(); ++k)
        {
            const auto a = polyLine.GetPoints()[k - 1] - origin, b = polyLine.GetPoints()[k] - origin;
            const T sideA = CrossProduct(direction, a), sideB = CrossProduct(direction, b);
            if (sideA * sideB > 0)
                continue;
            // The sides are proportional to the distances from the ray's line, so their ratio
            // divides the segment: sides 2 and -6 put the meeting at 2 / 8, a quarter of the way
            // from a to b.
            const auto meeting = a + (b - a) * (sideA / (sideA - sideB));
            const T expected = DotProduct(meeting, direction) / direction.SquaredLength();
            if (expected < 0)
                continue;
            // Parameters are expected in the order of the segments, not sorted along the ray.
            ASSERT_LT(next, parameters.size());
            ASSERT_NEAR(parameters[next++], expected, this->precision * (1 + expected) * 10) << i;
        }
        ASSERT_EQ(next, parameters.size());
    }
    std::vector<T> parameters;
    const kx2dPolyLine<T> corner({{0, 1}, {2, 1}, {2, 5}});
    // At parameter 2 the ray is at (2, 1), the corner. Two segments in each of two polylines
    // report it, hence four entries.
    EXPECT_TRUE(GetRayPolyLineIntersectionParameters<T>({0, -1}, {1, 1}, std::vector{corner, corner}, parameters));
    EXPECT_EQ(parameters, std::vector<T>({2, 2, 2, 2})) << "a corner belongs to both of its segments";
    // An empty polyline returns false even with a zero direction, which is refused as soon as
    // there is a segment to test.
    EXPECT_FALSE(GetRayPolyLineIntersectionParameters<T>({0, 0}, {0, 0}, kx2dPolyLine<T>(), parameters));
    EXPECT_CODE(GetRayPolyLineIntersectionParameters<T>({0, 0}, {0, 0}, corner, parameters), 0);
}

TYPED_TEST(LineRayIntersectionTest, RaysHitTrianglesThatTheyAreAimedAt)
{
    using T = TypeParam;
    RandomGeometry<T> random(3, false);
    for (int i = 0; i < 20000; ++i)
    {
        const auto a = random.Point3d(), b = random.Point3d(), c = random.Point3d(), origin = random.Point3d();
        const T u = T(random.random.Number(-0.5, 1.5)), v = T(random.random.Number(-0.5, 1.5));
        const T way = T(random.random.Number(-2, 2));
        // Leaves out aims so near an edge or the origin, and triangles so thin, that rounding
        // could decide the answer.
        if (std::min({std::abs(u), std::abs(v), std::abs(1 - u - v), std::abs(way)}) < 0.01 ||
            CrossProduct(b - a, c - a).Length() < 1)
            continue;
        const auto aim = a + u * (b - a) + v * (c - a);
        // Makes origin + way * direction equal to aim, so a negative way puts the triangle's plane
        // behind the ray.
        const auto direction = (aim - origin) / way;
        const bool isAtTriangle = u > 0 && v > 0 && u + v < 1 && way > 0;
        // The distance of the origin from the triangle's plane. Below 0.1 the ray may run almost
        // within the plane, and the round passes without a check.
        const T height = std::abs(DotProduct(aim - origin, CrossProduct(b - a, c - a).GetNormalized()));
        const T size = random.random.Flip() ? 1 : T(1e-3);
        ASSERT_TRUE(height < 0.1 ||
                    CheckRayTriangle(size * origin, size * direction, size * a, size * b, size * c) == isAtTriangle)
            << i;
    }
    EXPECT_TRUE(CheckRayTriangle<T>({0, 0, 1}, {0, 0, -1}, {0, 0, 0}, {1, 0, 0}, {0, 1, 0})) << "at a corner";
    EXPECT_FALSE(CheckRayTriangle<T>({-1, 0, 0}, {1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {0, 1, 0})) << "in its plane";
}
