/*
 * Checks the functions that build an arc from points on it, from its ends and height, or from its
 * ends and radius. Random arcs are taken apart into such values and must come back the same; fixed
 * cases then cover very flat arcs, small arcs far from the origin, and input that gives a line, an
 * empty pointer or an exception.
 */
#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cadcam;

namespace
{

template <class T>
class ArcsThroughPointsTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcsThroughPointsTest, Precisions);

} // namespace

TYPED_TEST(ArcsThroughPointsTest, RebuildRandomArcs)
{
    using T = TypeParam;
    const double precision = std::is_same_v<T, float> ? 1e-3 : 1e-9;
    RandomGeometry<T> random(1, false);
    for (int i = 0; i < 5000; ++i)
    {
        const kx2dArc<T> arc = random.Arc2d();
        const T sweep = std::abs(arc.GetSweepAngle());
        // Very short and nearly full arcs have ends close together, so small rounding moves the
        // centre far; they would need much wider tolerances than those below.
        if (sweep < 20 || sweep > 340 || arc.GetRadius() < 1)
            continue;
        const auto expectSame = [&](const kx2dArc<T>& rebuilt)
        {
            ASSERT_EQ(rebuilt.GetStartPoint(), arc.GetStartPoint()) << i;
            ASSERT_EQ(rebuilt.GetEndPoint(), arc.GetEndPoint()) << i;
            ASSERT_LE((rebuilt.GetCenter() - arc.GetCenter()).Length(), precision * 30) << i;
            ASSERT_NEAR(rebuilt.GetSweepAngle(), arc.GetSweepAngle(), precision * 100) << i;
        };
        expectSame(*CreateArcThroughThreePoints(arc.GetStartPoint(), arc.GetMiddlePoint(), arc.GetEndPoint()));

        // The height of an arc over its chord is r * (1 - cos(sweep / 2)). For r = 2 and a sweep
        // of 120 it is 2 * (1 - 0.5) = 1; for 240 it is 3, more than the radius, which is how the
        // height tells the larger arc from the smaller. Its sign carries the direction, negative
        // for clockwise.
        const T half = sweep / 2 * T(std::numbers::pi / 180);
        const T height = arc.GetRadius() * (1 - std::cos(half));
        expectSame(*CreateArcThroughTwoPointsAndSagitta(arc.GetStartPoint(), arc.GetEndPoint(),
                                                        arc.IsClockwise() ? -height : height));
        // Near 180 degrees the radius is almost half the chord, and the centre's distance from the
        // chord is the root of a tiny difference, so rounding would spoil the comparison. A
        // negative radius asks for the arc longer than a half circle.
        if (std::abs(sweep - 180) > 10)
            expectSame(*CreateArcThroughTwoPointsAndRadius(arc.GetStartPoint(), arc.GetEndPoint(),
                                                           sweep > 180 ? -arc.GetRadius() : arc.GetRadius(),
                                                           arc.IsClockwise()));
    }
}

TYPED_TEST(ArcsThroughPointsTest, StayFlatWhenTheRadiusIsLarge)
{
    using T = TypeParam;
    const kxTPoint2d<T> a(0, 0), b(1, 0);
    for (const bool clockwise : {false, true})
        for (const T radius : {T(1e2), T(1e4), T(1e6)})
        {
            // With a chord of 1 and a radius of 1e6 the arc rises only about 1.25e-7 above the
            // chord, close to the resolution of float at 1. The length near 1 also rules out the
            // long way round the circle.
            const auto arc = CreateArcThroughTwoPointsAndRadius(a, b, radius, clockwise);
            EXPECT_EQ(arc->IsClockwise(), clockwise);
            EXPECT_NEAR(arc->GetLength(), 1, 1e-3);
            EXPECT_NEAR(arc->GetRadius(), radius, radius * 1e-3);
        }
}

TEST(ArcsThroughPoints, GiveLinesForStraightArcs)
{
    using Point = kxTPoint2d<double>;
    const auto create = [](const Point& p1, const Point& p2, const Point& p3)
    { return CreateArcOrLineThroughThreePoints(p1, p2, p3); };
    EXPECT_TRUE(kxGeometryUtils::Is2dLine(*create({0, 0}, {1, 0}, {2, 0})));
    // Half the chord is 1 and the height 1e-4, so the radius is about 1 / (2 * 1e-4) = 5000, which
    // counts as straight. The next case has a height of 1e-2 and a radius of about 50, and stays
    // an arc.
    EXPECT_TRUE(kxGeometryUtils::Is2dLine(*create({0, 0}, {1, 1e-4}, {2, 0}))) << "a radius of 5000";
    EXPECT_TRUE(kxGeometryUtils::Is2dArc(*create({0, 0}, {1, 1e-2}, {2, 0})));
    // The points are in line, but the second is not between the other two, so neither a line nor
    // an arc passes them in order and the result is empty.
    EXPECT_FALSE(create({0, 0}, {3, 0}, {2, 0}));
    EXPECT_FALSE(create({0, 0}, {-1, 0}, {2, 0}));
    EXPECT_FALSE(create({1, 1}, {1, 1}, {1, 1}));
    EXPECT_EQ(create({0, 0}, {2, 0}, {0, 0})->GetStartPoint(), Point(2, 0)) << "a circle begins at angle 0";
}

TYPED_TEST(ArcsThroughPointsTest, StayArcsFarAway)
{
    using T = TypeParam;
    // The rounding of a small corner.
    const T far = std::is_same_v<T, float> ? T(100) : T(10000);
    // Around 100, neighbouring floats are about 7.6e-6 apart, while this arc rises about 0.015
    // above its chord. The choice between line and arc must follow the arc's own shape, not the
    // size of its coordinates.
    const kx2dArc<T> corner({far, far}, std::is_same_v<T, float> ? T(0.05) : T(0.01), 10, 90);
    const auto rebuilt =
        CreateArcOrLineThroughThreePoints(corner.GetStartPoint(), corner.GetMiddlePoint(), corner.GetEndPoint());
    ASSERT_TRUE(kxGeometryUtils::Is2dArc(*rebuilt));
    EXPECT_NEAR(rebuilt->GetLength(), corner.GetLength(), corner.GetLength() * 1e-3);
}

TEST(ArcsThroughPoints, RefuseWhatTheyCantBuild)
{
    using Point = kxTPoint2d<double>;
    const Point a(-1, 0), b(1, 0);
    EXPECT_MESSAGE(CreateArcThroughThreePoints(a, Point(0, 0), b), L"GetCircleCenter trough tree points failed.");
    EXPECT_MESSAGE(CreateArcThroughThreePoints(a, a, b),
                   L"Impossible to create arc through three points where some points coincide.");
    EXPECT_MESSAGE(CreateArcThroughTwoPointsAndSagitta(a, a, 1),
                   L"Impossible to create arc through two coinciding points.");
    EXPECT_THROW(CreateArcThroughTwoPointsAndSagitta(a, b, 0), misc::kxRangeException<double>);
    // The chord is 2 long, so no radius below 1 can reach both ends. A radius of exactly 1 is the
    // boundary case and gives a half circle.
    EXPECT_MESSAGE(CreateArcThroughTwoPointsAndRadius(a, b, 0.9, false), L"Invalid Arc diameter.");
    EXPECT_NEAR(CreateArcThroughTwoPointsAndRadius(a, b, 1, true)->GetSweepAngle(), -180, 1e-9);
}
