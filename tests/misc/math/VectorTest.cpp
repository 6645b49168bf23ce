/*
 * Checks the two- and three-dimensional vectors for float and double: degenerate input,
 * comparison, products in the plane and the building of orthonormal frames. Since equality
 * compares bits, an expected value must have the right sign even on its zeros. Where rounding is
 * involved, lengths and dot products are compared within a tolerance instead.
 */
#include "misc/math/kxTVector2.h"
#include "misc/math/kxTVector3.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

using mathdef::kxTVector2;
using mathdef::kxTVector3;

template <class T>
class Vector : public testing::Test
{
};
using Numbers = testing::Types<float, double>;
TYPED_TEST_SUITE(Vector, Numbers);

TYPED_TEST(Vector, DegenerateCasesNeverFail)
{
    using V2 = kxTVector2<TypeParam>;
    using V3 = kxTVector3<TypeParam>;
    // A length of 1e-13 is too short to give a direction, so normalizing returns the zero vector.
    // Dividing by 0 gives huge in each component, whatever it was before.
    const TypeParam tiny(1e-13), huge = std::is_same_v<TypeParam, float> ? TypeParam(3e38f) : TypeParam(1e308);

    EXPECT_EQ(V3(tiny, 0, 0).Normalize(), V3());
    EXPECT_EQ(V2(tiny, 0).GetNormalized(), V2());
    // Parallel vectors have no common normal, so the result is zero rather than NaN.
    EXPECT_EQ(V3(1, 0, 0).UnitCross(V3(2, 0, 0)), V3());
    EXPECT_EQ(V3(1, 2, 3) / 0, V3(huge, huge, huge));
    EXPECT_EQ(V2(2, 6) / 0, V2(huge, huge));
    EXPECT_EQ(V3(1, 2, 3) / 2, V3(0.5, 1, 1.5));
}

TYPED_TEST(Vector, EqualityComparesBits)
{
    using V2 = kxTVector2<TypeParam>;
    const TypeParam nan = std::numeric_limits<TypeParam>::quiet_NaN();
    // This differs from comparing numbers, where 0 equals -0 and NaN does not equal itself.
    EXPECT_FALSE(V2(0, 1) == V2(-TypeParam(0), 1));
    EXPECT_TRUE(V2(nan, 1) == V2(nan, 1));
    EXPECT_TRUE(V2(2, 1) != V2(2, 2));
}

TYPED_TEST(Vector, OrderGoesWithEquality)
{
    using V3 = kxTVector3<TypeParam>;
    const TypeParam nan = std::numeric_limits<TypeParam>::quiet_NaN();
    // Listed in ascending order, so that comparing addresses in the array gives the expected
    // answer for each pair. The first differing component decides: -0 comes before 0 despite its
    // larger y, and NaN comes after the numbers.
    const V3 ascending[] = {{-2, 9, 9},  {-1, 0, 0}, {-TypeParam(0), 1, 0}, {0, -1, 0}, {0, 0, 1},
                            {0, 0, nan}, {nan, 0, 0}};
    for (const V3& left : ascending)
        for (const V3& right : ascending)
        {
            EXPECT_EQ(left < right, &left < &right);
            EXPECT_EQ(left <= right, &left <= &right);
        }
}

TYPED_TEST(Vector, PlaneProductsTurnClockwise)
{
    using V2 = kxTVector2<TypeParam>;
    // The result is the vector turned by a quarter, (x, y) to (y, -x), and the 7s leave no trace
    // in it.
    EXPECT_EQ(V2(1, 2).Cross(V2(7, 7)), V2(2, -1));
    EXPECT_EQ(V2(1, 0).CrossValue(V2(0, 1)), 1);
    EXPECT_EQ(V2(-5, 0).NormalizedPerpendicular(), V2(0, 1));

    V2 a(0, 2), b(3, 3);
    // This also normalizes a in place, from (0, 2) to (0, 1). Turning that gives (1, -0), and the
    // sign of the zero matters to the comparison.
    EXPECT_EQ(V2::GetOrthonormal(a, false), V2(1, -TypeParam(0)));
    EXPECT_EQ(a, V2(0, 1));
    // Taking the part along a from (3, 3) leaves (3, 0), which is then scaled to (1, 0).
    V2::Orthonormalize(a, b);
    EXPECT_EQ(b, V2(1, 0));
}

TYPED_TEST(Vector, BasisCompletesAnAxis)
{
    using V3 = kxTVector3<TypeParam>;
    V3 u, v, w(0, 0, 1);
    // True goes with an axis that already has length 1. With false, as below, w itself is
    // normalized too.
    V3::GenerateOrthonormalBasis(u, v, w, true);
    EXPECT_EQ(u, V3(-1, 0, 0));
    EXPECT_EQ(v, V3(0, -1, 0));

    w = V3(0, 2, 0);
    V3::GenerateOrthonormalBasis(u, v, w, false);
    EXPECT_EQ(w, V3(0, 1, 0));
    EXPECT_EQ(u[2], -1);
    EXPECT_EQ(v[0], -1);
}

TYPED_TEST(Vector, FramesAreOrthonormalAndRightHanded)
{
    using V3 = kxTVector3<TypeParam>;
    std::mt19937 random(3);
    std::uniform_real_distribution<TypeParam> uniform(-10, 10);
    const auto any = [&] { return V3(uniform(random), uniform(random), uniform(random)); };
    const TypeParam tolerance = 200 * std::numeric_limits<TypeParam>::epsilon();
    // Lengths are held to the strict tolerance, while the caller sets how far the angles may be
    // off.
    const auto expectFrame = [&](const V3& u, const V3& v, const V3& w, TypeParam allowed)
    {
        EXPECT_NEAR(u.Length(), 1, tolerance);
        EXPECT_NEAR(v.Length(), 1, tolerance);
        EXPECT_NEAR(w.Length(), 1, tolerance);
        EXPECT_NEAR(u.Dot(v), 0, allowed);
        EXPECT_NEAR(v.Dot(w), 0, allowed);
        EXPECT_NEAR(w.Dot(u), 0, allowed);
    };
    for (int i = 0; i < 1000; ++i)
    {
        V3 u, v, w = any();
        V3::GenerateOrthonormalBasis(u, v, w, false);
        expectFrame(u, v, w, tolerance);
        // The product is 1 for a right-handed frame and would be -1 for a mirrored one.
        EXPECT_NEAR(u.Cross(v).Dot(w), 1, tolerance);

        V3 a = any(), b = any(), c = any();
        // Taken before the call below changes a, which may only be normalized, bit for bit as
        // here.
        const V3 direction = a.GetNormalized();
        // Lies between 0 and 1 and nears 0 when the three directions almost share a plane.
        // Subtracting projections then cancels most digits, so the frame is checked only above
        // 0.1.
        const TypeParam volume = std::abs(direction.Cross(b.GetNormalized()).Dot(c.GetNormalized()));
        V3::Orthonormalize(a, b, c);
        EXPECT_EQ(a, direction);
        if (volume > 0.1)
            expectFrame(a, b, c, 10 * tolerance);
    }
}
