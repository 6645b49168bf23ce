/*
 * Compares the fast sine, cosine and tangent with the standard functions over many angles, and
 * checks the degree and clamping variants at the points where they must be exact. Angles supplies
 * the input for doubles and floats alike. For floats, the packed function is measured first and
 * the single ones must then equal its lanes.
 */
#include "misc/math/FastTrigonometry.h"
#include "misc/math/SafeTrigonometry.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>
#include <random>

using namespace mathdef;
using std::numbers::pi;

namespace
{

/// Angles all over a range, and those at and just beside its multiples of 45 degrees.
std::vector<double> Angles(double limit)
{
    std::vector<double> angles;
    // The fixed seed brings a failing angle back in the next run.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-limit, limit);
    for (int i = 0; i < 100000; ++i)
        angles.push_back(uniform(random));
    // The steps grow with the distance: 1 up to 100, then 2 up to 200 and so on, which keeps the
    // list short for large limits. Near multiples of 90 degrees a sine or cosine is almost 0,
    // where relative accuracy is hardest to keep.
    for (double eighth = 0; eighth * pi / 4 < limit; eighth += 1 + std::floor(eighth / 100))
        for (double beside : {-1e-3, -1e-9, 0.0, 1e-9, 1e-3})
            for (double sign : {-1.0, 1.0})
                angles.push_back(sign * eighth * pi / 4 + beside);
    return angles;
}

} // namespace

TEST(FastTrigonometry, DoublesAgreeWithTheStandardFunctions)
{
    const double unit = std::numeric_limits<double>::epsilon();
    for (double angle : Angles(10000))
    {
        // The tolerance shrinks with the value: for a sine of 0.5 it is about 4.4e-16. The small
        // constant is what remains where the value itself is 0.
        EXPECT_NEAR(FastSin(angle), std::sin(angle), 4 * unit * std::abs(std::sin(angle)) + 1e-27) << angle;
        EXPECT_NEAR(FastCos(angle), std::cos(angle), 4 * unit * std::abs(std::cos(angle)) + 1e-27) << angle;
        EXPECT_NEAR(FastTan(angle), std::tan(angle), 4 * unit * std::abs(std::tan(angle)) + 1e-27) << angle;
    }
    EXPECT_TRUE(std::isnan(FastSin(std::nan(""))));
    EXPECT_TRUE(std::isnan(FastCos(std::numeric_limits<double>::infinity())));
}

TEST(FastTrigonometry, FloatsAgreeInEveryLane)
{
    for (double angle : Angles(100))
    {
        const float a = static_cast<float>(angle);
        // _mm_store_ps needs addresses aligned to 16 bytes.
        alignas(16) float sines[4], cosines[4];
        __m128 packedSines, packedCosines;
        // _mm_setr_ps fills the lanes in the order written, so index 0 belongs to a, 1 to -a, 2 to
        // a / 2 and 3 to 0.
        FastSinCos4(_mm_setr_ps(a, -a, a / 2, 0), packedSines, packedCosines);
        _mm_store_ps(sines, packedSines);
        _mm_store_ps(cosines, packedCosines);

        // The reference uses the float, not the original angle. Near 100 the conversion alone can
        // shift the angle by almost 4e-6, far more than the tolerance.
        EXPECT_NEAR(sines[0], std::sin(double(a)), 2e-7) << a;
        EXPECT_NEAR(cosines[0], std::cos(double(a)), 2e-7) << a;
        EXPECT_NEAR(sines[2], std::sin(double(a / 2)), 2e-7) << a;
        EXPECT_EQ(sines[1], -sines[0]);
        EXPECT_EQ(cosines[1], cosines[0]);
        EXPECT_EQ(sines[3], 0);
        EXPECT_EQ(FastSin(a), sines[0]);
        EXPECT_EQ(FastCos(a), cosines[0]);
        EXPECT_EQ(FastTan(a), sines[0] / cosines[0]);
    }
}

TEST(FastTrigonometry, RightAnglesInDegreesAreExact)
{
    // Going through radians would leave about 1.2e-16 for 180 degrees, as pi is rounded. These
    // angles must give a true 0, while 540 below does not.
    for (double angle : {-360.0, -180.0, 0.0, 180.0, 360.0})
    {
        EXPECT_EQ(SinDeg(angle), 0);
        EXPECT_EQ(SinDeg(static_cast<float>(angle)), 0);
    }
    for (double angle : {-270.0, -90.0, 90.0, 270.0})
    {
        EXPECT_EQ(CosDeg(angle), 0);
        EXPECT_EQ(CosDeg(static_cast<float>(angle)), 0);
    }
    EXPECT_NE(SinDeg(540.0), 0);
    EXPECT_NEAR(CosDeg(180.0), -1, 1e-16);
    EXPECT_NEAR(SinDeg(30.0f), 0.5f, 1e-7);
}

TEST(SafeTrigonometry, ClampsToTheDomain)
{
    // A value slightly beyond 1, as rounding may produce, is taken as 1 instead of giving NaN.
    EXPECT_EQ(SafeAcos(1.0000001), 0);
    EXPECT_EQ(SafeAcos(-2.0), pi);
    EXPECT_EQ(SafeAcos(-2.0f), 3.1415927f);
    // The value is 5e-11 away from 1, within the tolerance of 1e-10, and so counts as 1. The plain
    // arc cosine would be about 1e-5.
    EXPECT_EQ(SafeAcos(0.99999999995, 1e-10), 0);
    EXPECT_EQ(SafeAcos(-0.99999999995, 1e-10), pi);
    EXPECT_EQ(SafeAcos(0.5, 1e-10), std::acos(0.5));
    EXPECT_EQ(SafeAsin(1.1, 0.0), pi / 2);
    EXPECT_EQ(SafeAsin(-0.99999999995, 1e-10), -pi / 2);
    // NaN is not clamped into the domain but passed on.
    EXPECT_TRUE(std::isnan(SafeAcos(std::nan(""))));
    EXPECT_EQ(GuardedAtan2(0.0, -1.0), pi);
}
