/*
 * Tests SolveSquareEquation for a x^2 + b x + c = 0 on exact small cases, on random roots of very
 * different size, and on a nearly double root. The function returns a code for the kind of
 * solution, writes the roots through references and stores the discriminant in the equation, so
 * these three results are checked together.
 */
#include "cadcam/intersect/segments/SquareEquation.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;

namespace
{

template <class T>
class SquareEquationTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SquareEquationTest, Precisions);

} // namespace

TYPED_TEST(SquareEquationTest, NamesItsRoots)
{
    using T = TypeParam;
    const T untouched = 77;
    // Code 0 means two roots, 1 no real root, 2 one root written to both outputs, 3 that any x
    // fits and 4 that none does. Where b is not 0, the root of larger magnitude comes first: 1,
    // -3, 2 gives 2, then 1.
    const struct
    {
        T a, b, c;
        int result;
        T x1, x2;
    } cases[] = {
        {0, 0, 0, 3, untouched, untouched},
        {0, 0, 5, 4, untouched, untouched},
        {0, 2, 4, 2, -2, -2},
        {1, 0, -4, 0, 2, -2},
        {1, 0, 4, 1, untouched, untouched},
        {3, 0, 0, 2, 0, 0},
        {1, 3, 0, 0, -3, 0},
        {1, -2, 1, 2, 1, 1},
        {1, -3, 2, 0, 2, 1},
        {1, 3, 2, 0, -2, -1},
        {1, 1, 1, 1, untouched, untouched},
    };
    for (const auto& [a, b, c, result, root1, root2] : cases)
    {
        SquareEquation<T> equation{a, b, c};
        T x1 = untouched, x2 = untouched;
        EXPECT_EQ(SolveSquareEquation(equation, x1, x2), result) << a << ' ' << b << ' ' << c;
        EXPECT_EQ(x1, root1);
        EXPECT_EQ(x2, root2);
        // With a zero coefficient the discriminant stays at -1, even if real roots exist.
        EXPECT_EQ(equation.discriminant, a != 0 && b != 0 && c != 0 ? b * b - 4 * a * c : T(-1));
    }
}

TYPED_TEST(SquareEquationTest, FindsRootsOfAnySizeWithoutCancellation)
{
    using T = TypeParam;
    Random random(1);
    for (int i = 0; i < 20000; ++i)
    {
        const auto number = [&] { return std::pow(10, random.Number(-4, 4)) * (random.Flip() ? 1 : -1); };
        const double a = number(), low = number(), high = number();
        // Nearly equal roots react strongly to rounding of the coefficients, so a relative
        // precision could not be demanded of them.
        if (std::abs(high - low) < 0.1 * std::max(std::abs(low), std::abs(high)))
            continue;
        // Expands a (x - low)(x - high). With a = 1 and roots 1e-4 and 1e4, float rounds b * b - 4
        // * a * c = 1e8 - 4 to 1e8, and subtracting its square root from -b would give 0 instead
        // of the small root.
        SquareEquation<T> equation{T(a), T(-a * (low + high)), T(a * low * high)};
        T x1, x2;
        ASSERT_EQ(SolveSquareEquation(equation, x1, x2), twoRoots);
        const double precision = 1000 * std::numeric_limits<T>::epsilon();
        EXPECT_NEAR(std::min(x1, x2), std::min(low, high), std::abs(std::min(low, high)) * precision);
        EXPECT_NEAR(std::max(x1, x2), std::max(low, high), std::abs(std::max(low, high)) * precision);
    }
}

TEST(SquareEquation, TakesADiscriminantWithinItsErrorForZero)
{
    for (const double gap : {1e-7, -1e-7})
    {
        // The discriminant is about 4e-14 or -4e-14, depending on the sign of gap. Taken literally
        // this means two roots or none; within relativeError it counts as zero.
        SquareEquation<double> equation{1, -2, 1 - gap * std::abs(gap)};
        equation.relativeError = 1e-12;
        double x1, x2;
        EXPECT_EQ(SolveSquareEquation(equation, x1, x2), oneRoot);
        EXPECT_EQ(x1, 1);
        EXPECT_EQ(x2, 1);
    }
}
