/*
 * Checks the functions that continue an arc through three points to a fourth, and the one that
 * reads the steps back from four points. Known circles supply the input and the expected result,
 * so the tests need no formula for finding a centre. They cover random circles in space,
 * hand-picked runs in the plane with a case that has no circle, and two runs continued together.
 */
#include "cadcam/arcs/ArcExtrapolation.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace cadcam;

namespace
{

constexpr double degree = std::numbers::pi / 180;

using Point = kxTPoint3d<double>;

/// A circle in space.
struct Circle
{
    explicit Circle(Random& random)
        : center(random.Point3d<double>(10)), radius(random.Number(0.5, 10)), normal(random.Direction3d<double>())
    {
    }

    Point At(double degrees) const
    {
        // The same normal gives the same u, so all angles on one circle count from one zero. The
        // cross product is the second axis, which makes positive angles run counterclockwise as
        // seen against the normal.
        const Point u = normal.GetOrthogonal();
        return center +
               radius * (std::cos(degrees * degree) * u + std::sin(degrees * degree) * CrossProduct(normal, u));
    }

    Point center;
    double radius;
    Point normal;
};

void ExpectNear(const Point& actual, const Point& expected)
{
    EXPECT_LE((actual - expected).Length(), 1e-9);
}

} // namespace

TEST(ArcExtrapolation, GoesOnTheWayThePointsRun)
{
    Random random(41);
    for (int i = 0; i < 500; ++i)
    {
        const Circle circle(random);
        const double start = random.Number(0, 360);
        const int sense = random.Flip() ? 1 : -1;
        // Up to nearly a full turn from the first to the last point, so that chords tell nothing.
        const double first = random.Number(5, 170), second = random.Number(5, 170), step = random.Number(-90, 90);
        const Point a = circle.At(start);
        const Point b = circle.At(start + sense * first);
        const Point c = circle.At(start + sense * (first + second));
        // The step is multiplied by the sense as well, so a negative step goes back along the run,
        // whichever way that turns.
        const Point expected = circle.At(start + sense * (first + second + step));
        // One step in three units: on a radius of 10, 90 degrees are 1.5708 radians or a length of
        // 15.708.
        ExpectNear(ExtrapolateArcPoint(a, b, c, step, ArcStepKind::Degrees), expected);
        ExpectNear(ExtrapolateArcPoint(a, b, c, step * degree, ArcStepKind::Radians), expected);
        ExpectNear(ExtrapolateArcPoint(a, b, c, step * degree * circle.radius, ArcStepKind::Length), expected);

        double step1, step2, step3;
        GetArcSteps(a, b, c, expected, step1, step2, step3);
        EXPECT_NEAR(step1, first * degree, 1e-9);
        EXPECT_NEAR(step2, second * degree, 1e-9);
        // The steps come back without a sign, so going back by 30 degrees reads the same as going
        // on by 30.
        EXPECT_NEAR(step3, std::abs(step) * degree, 1e-7);
    }
}

TEST(ArcExtrapolation, WorksInThePlane)
{
    using Point2d = kxTPoint2d<double>;
    const auto at = [](double degrees) { return Point2d(std::cos(degrees * degree), std::sin(degrees * degree)); };
    // Angles of three points and, ten degrees on, of the fourth.
    const double runs[][4] = {{0, 10, 20, 30}, {20, 10, 0, -10}, {0, 30, 20, 10}, {30, 0, 90, 80}};
    for (const auto& run : runs)
    {
        const Point2d next = ExtrapolateArcPoint(at(run[0]), at(run[1]), at(run[2]), 10.0, ArcStepKind::Degrees);
        EXPECT_LE((next - at(run[3])).Length(), 1e-12) << run[3];
    }
    const Point2d a(0, 0), b(1, 0), c(3, 0);
    // Points on a line have no circle for the 10 degrees to apply to. The result then lies as far
    // beyond c as c is from a: 3 + 3 = 6.
    EXPECT_EQ(ExtrapolateArcPoint(a, b, c, 10.0, ArcStepKind::Degrees), Point2d(6, 0)) << "no circle";
    double step1, step2, step3;
    // Without a circle the steps are distances between neighbouring points: 1, 2 and 4.
    GetArcSteps(a, b, c, {3, 4}, step1, step2, step3);
    EXPECT_EQ(kxTPoint3d<double>(step1, step2, step3), kxTPoint3d<double>(1, 2, 4));
}

TEST(ArcExtrapolation, KeepsTwoRunsInStep)
{
    Random random(42);
    for (int i = 0; i < 100; ++i)
    {
        const Circle p(random), q(random);
        const double pStep = random.Number(5, 50), qStep = random.Number(-50, -5);
        Point p3, q3;
        // The step passed in belongs to p. That of q, which has another size and turns the other
        // way, has to come from the points of q.
        ExtrapolateArcPointPair(p.At(0), q.At(0), p.At(pStep), q.At(qStep), p.At(2 * pStep), q.At(2 * qStep), p3, q3,
                                pStep, ArcStepKind::Degrees);
        ExpectNear(p3, p.At(3 * pStep));
        ExpectNear(q3, q.At(3 * qStep));
    }
}
