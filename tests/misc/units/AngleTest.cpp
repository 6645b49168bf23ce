/*
 * Checks the arithmetic on angles: reducing by a period, normalising, arcs and sweeps, moving into
 * a range by full turns, and the degree and radian types. Fixed cases pin down the borders, where
 * rounding and the choice of the open end matter. Random or gridded cases compare with a formula
 * worked out separately, using seeded generators so that each run sees the same values.
 */
#include "misc/units/AngleValues.h"
#include "misc/units/Angles.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

using namespace measures;
using std::numbers::pi;

TEST(Angles, FloorModuloStaysInsideThePeriod)
{
    EXPECT_EQ(FloorModulo(-30.0, 360.0), 330);
    EXPECT_EQ(FloorModulo(720.0, 360.0), 0);
    // The result takes the sign of the period: 30 - 360 is -330. A period of 0 gives the value
    // back unchanged.
    EXPECT_EQ(FloorModulo(30.0, -360.0), -330);
    EXPECT_EQ(FloorModulo(5.0, 0.0), 5);
    // -1e-20 + 360 rounds to 360 itself, which lies outside the half-open period, so the result
    // must be 0.
    EXPECT_EQ(FloorModulo(-1e-20, 360.0), 0);
    EXPECT_EQ(FloorModulo(1e-20f, -360.0f), 0);

    std::mt19937 random(1);
    std::uniform_real_distribution<float> uniform(-2000, 2000);
    for (int i = 0; i < 10000; ++i)
    {
        const float x = uniform(random), p = uniform(random);
        const float r = FloorModulo(x, p);
        EXPECT_TRUE(p > 0 ? r >= 0 && r < p : r <= 0 && r > p) << x << " " << p;
        // The difference must be a whole number of periods; std::remainder measures from the
        // nearest multiple, so rounding to either side stays near 0.
        EXPECT_NEAR(std::remainder(double(x) - r, p), 0, 1e-3) << x << " " << p;
    }
}

TEST(Angles, NormalizeIntoTheHalfOpenTurn)
{
    const auto normalized = [](auto angle)
    {
        NormalizeAngleDeg180(angle);
        return angle;
    };
    EXPECT_EQ(normalized(180.0), 180);
    // -180 is the open end and turns into 180, as do odd multiples of 180 further out.
    EXPECT_EQ(normalized(-180.0), 180);
    for (const float angle : {-900.0f, -540.0f, 540.0f, 900.0f})
        EXPECT_EQ(normalized(angle), 180);
    EXPECT_EQ(normalized(-190.0f), 170);
    EXPECT_EQ(normalized(360e12 + 8), 8);
    EXPECT_TRUE(std::isinf(normalized(std::numeric_limits<double>::infinity())));

    for (double angle : {-1e20, -7.0, -pi / 2, 0.0, pi / 2, 3.0, 5000.0})
    {
        double result = angle;
        NormalizeAngleRad90(result);
        // The borders lie about 1e-12 above -pi/2 and pi/2, so pi/2 stays while -pi/2 moves up to
        // it.
        EXPECT_GT(result, -pi / 2 + 0.9e-12) << angle;
        EXPECT_LE(result, pi / 2 + 1.1e-12) << angle;
        // The sine vanishes at multiples of pi, so this allows half turns. The tolerance grows
        // with the angle because large values are themselves coarser.
        EXPECT_NEAR(std::sin(result - angle), 0, 1e-11 + 1e-15 * std::abs(angle)) << angle;
    }
}

TEST(Angles, ArcsBetweenDirections)
{
    EXPECT_EQ(GetSweepCcwDeg(350.0, 10.0), 20);
    EXPECT_EQ(GetSweepCcwDeg(10.0, 350.0), 340);
    EXPECT_EQ(GetSmallerArcDeg(350.0, 10.0), 20);
    EXPECT_EQ(GetLargerArcDeg(350.0, 10.0), 340);

    // The third number is the count of full turns that brings b nearest to a: 200 - 360 is -160.
    // At equal distance 180 stays, but 540 goes on to -180.
    const double turns[][3] = {{0, 200, -1}, {0, -200, 1}, {0, 540, -2}, {0, 180, 0}, {10, 10, 0}};
    for (const auto& [a, b, expected] : turns)
        EXPECT_EQ(GetTurnsToNearest(a, b), expected) << a << " " << b;
}

TEST(Angles, SweepHoldsTheAnglesThatTurningMeets)
{
    EXPECT_TRUE(IsAngleInSweepDeg(30.0, 30.0, 200.0));
    // A sweep of 400 covers the full circle; reduced to 40 it would miss 123.
    EXPECT_TRUE(IsAngleInSweepDeg(0.0, 400.0, 123.0));
    EXPECT_FALSE(IsAngleInSweepDeg(10.0, 20.0, 20.5));
    // The tolerance widens the sweep at both ends, so 9.5 and 20.5 are in but 22 is not.
    EXPECT_TRUE(IsAngleInSweepDeg(10.0, 20.0, 20.5, 1.0));
    EXPECT_TRUE(IsAngleInSweepDeg(10.0, 20.0, 9.5, 1.0));
    EXPECT_FALSE(IsAngleInSweepDeg(10.0, 20.0, 22.0, 1.0));

    for (int start = -360; start <= 360; start += 30)
        for (int sweep = 30; sweep < 360; sweep += 30)
            for (int offset = 0; offset < 360; offset += 15)
            {
                // The angle is two turns further on, so the answer must not depend on the turn it
                // is given in.
                const double s = start, e = start + sweep, x = start + offset + 720;
                EXPECT_EQ(IsAngleInSweepDeg(s, e, x), offset <= sweep) << s << " " << e << " " << x;
                EXPECT_EQ(IsAngleInSweepDeg(s, e, x, 1e-6), offset <= sweep) << s << " " << e << " " << x;
            }
}

TEST(Angles, BringIntoRangeByFullTurns)
{
    const double inf = std::numeric_limits<double>::infinity();
    // A miss still moves the angle by full turns: from above the range until it is no longer above
    // hi (200 to -160), from below until it reaches lo (-200 to 160). With infinite or reversed
    // bounds it stays as it is.
    const struct
    {
        double angle, lo, hi;
        bool found;
        double result;
    } cases[] = {{370, 0, 90, true, 10},         {200, 0, 90, false, -160}, {-350, 0, 90, true, 10},
                 {-200, 0, 90, false, 160},      {45, 0, 90, true, 45},     {10, 3600000, 3600090, true, 3600010},
                 {-3600000, 10, 20, false, 360}, {0, inf, inf, false, 0},   {100, 110, 0, false, 100}};
    for (const auto& c : cases)
    {
        double angle = c.angle;
        EXPECT_EQ(BringAngleIntoRange(angle, c.lo, c.hi), c.found) << c.angle;
        EXPECT_EQ(angle, c.result) << c.angle;
    }
}

TEST(Angles, CentralAngleIsThatOfTheDirections)
{
    std::mt19937 random(2);
    std::uniform_real_distribution<double> uniform(-180, 180);
    for (int i = 0; i < 1000; ++i)
    {
        const double a1 = uniform(random), a2 = uniform(random);
        // The second angle of each direction is measured from the pole, hence 0 to 180.
        const double b1 = std::abs(uniform(random)), b2 = std::abs(uniform(random));
        const auto radians = [](double degrees) { return degrees * pi / 180; };
        // The spherical law of cosines. Cosines are compared rather than angles, which avoids
        // acos, where small errors grow near 0 and 180.
        const double cosine = std::sin(radians(b1)) * std::sin(radians(b2)) * std::cos(radians(a1 - a2)) +
                              std::cos(radians(b1)) * std::cos(radians(b2));
        EXPECT_NEAR(std::cos(GetCentralAngleDeg(a1, b1, a2, b2)), cosine, 1e-14);
    }
}

TEST(Angles, WrapIndexGoesRound)
{
    // 21 is the smallest multiple of 7 that lifts -20 above zero, so the plain remainder gives the
    // expected index.
    for (int v = -20; v <= 20; ++v)
        EXPECT_EQ(WrapIndex(v, 7), (v + 21) % 7);
    EXPECT_EQ(WrapIndex<std::size_t>(9, 7), 2u);
}

TEST(AngleValues, ConvertAndCompare)
{
    EXPECT_EQ(kxAngleRadian<double>(kxAngleDegree<double>(180)).GetValue(), pi);
    EXPECT_EQ(kxAngleDegree<double>(kxAngleRadian<double>(pi)).GetValue(), 180);
    // The two floats differ by a single step and count as equal; in double the same distance is
    // told apart.
    EXPECT_EQ(kxAngleDegree<float>(10.0f), kxAngleDegree<float>(10.000001f));
    EXPECT_FALSE(kxAngleDegree<double>(10) == kxAngleDegree<double>(10.000001));

    kxAngleRadian<float> radians;
    kxAngleDegree<float>(90.0f).ToRadian(radians);
    EXPECT_FLOAT_EQ(radians.GetValue(), 1.5707964f);
}
