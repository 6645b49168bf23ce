/*
 * Tests the solvers for polynomials of degree 2 to 4, the polishing of a root and the search for a
 * root in a bracket. Solve picks the solver by the number of coefficients, and Times builds
 * polynomials from factors, so that random equations come with known roots. Solvers take the
 * leading coefficient first, but RefinePolynomialRoot takes the constant term first.
 */
#include "cc/prof/ProfMath.h"

#include "cc/prof/ProfExceptions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

using namespace prof;

namespace
{

using Roots = std::vector<double>;

/// The roots of a polynomial of degree 2 to 4, its leading coefficient first.
Roots Solve(const std::vector<double>& c)
{
    // Four places are enough for the highest degree; only the first count of them are read.
    double roots[4];
    int count = 0;
    if (c.size() == 3)
        count = SolveQuadratic(c[0], c[1], c[2], roots);
    else if (c.size() == 4)
        count = kubsolve(c[0], c[1], c[2], c[3], roots);
    else
        count = quartsolve(c[0], c[1], c[2], c[3], c[4], roots);
    return Roots(roots, roots + count);
}

/// Multiplies by x^2 + p x + q.
std::vector<double> Times(const std::vector<double>& c, double p, double q)
{
    std::vector<double> out(c.size() + 2, 0.0);
    for (std::size_t i = 0; i < c.size(); ++i)
    {
        // With the leading coefficient first, the x^2 term keeps the index, p moves it by one and
        // q by two. {1} times p = -3, q = 2 gives {1, -3, 2}.
        out[i] += c[i];
        out[i + 1] += c[i] * p;
        out[i + 2] += c[i] * q;
    }
    return out;
}

} // namespace

TEST(ProfMath, SolvesEquationsWithTellingRoots)
{
    const struct
    {
        std::vector<double> coefficients;
        Roots roots;
    } cases[] = {
        {{0, 0, 1}, {}},
        {{0, 2, -4}, {2}},
        {{1, -2, 1}, {1}},
        {{1, 0, -1}, {-1, 1}},
        {{1, -1e8, 1}, {1e-8, 1e8}},
        {{1, 0, 0, 0}, {0}},
        {{1, 0, -1, 0}, {-1, 0, 1}},
        {{1, -3, 3, -1}, {1}},
        {{1, 0, -3, 2}, {-2, 1}},
        {{1, -6, 11, -6}, {1, 2, 3}},
        {{1, 0, -5, 0, 4}, {-2, -1, 1, 2}},
        {{1, 0, 1, 0, 1}, {}},
        {{1, 0, -1, 0, 0}, {-1, 0, 1}},
        {{1, 0, 0, 0, 0}, {0}},
        {{1, -4, 6, -4, 1}, {1}},
        {{1, -7, 14, -8, 0}, {0, 1, 2, 4}},
        // The linear term of the depressed quartic is small enough to vanish in its resolvent.
        {{1, 0, 5, 3e-12, -6}, {-1, 1}},
    };
    // Pointwise also compares length and order, so roots must come in ascending order and a
    // repeated root only once: x^2 - 2x + 1 has to give just {1}.
    for (const auto& [coefficients, roots] : cases)
        EXPECT_THAT(Solve(coefficients), ::testing::Pointwise(::testing::DoubleNear(1e-7), roots))
            << ::testing::PrintToString(coefficients);

    double roots[4];
    // With all coefficients zero every x is a solution; 3, more than a quadratic can have, marks
    // this case.
    EXPECT_EQ(SolveQuadratic(0.0, 0.0, 0.0, roots), 3);
    ::testing::internal::CaptureStderr();
    EXPECT_THROW(kubsolve(0.0, 1.0, 1.0, 1.0, roots), MathFehler);
    EXPECT_THROW(quartsolve(0.0, 1.0, 1.0, 1.0, 1.0, roots), MathFehler);
    EXPECT_EQ(::testing::internal::GetCapturedStderr(), "kubsolve: a=0\nquartsolve: a=0\n");
}

TEST(ProfMath, FindsTheRootsThatPolynomialsAreMadeOf)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-3.0, 3.0);
    for (int i = 0; i < 100000 && !HasFailure(); ++i)
    {
        // Real roots well apart, and complex pairs away from the real axis.
        const int degree = 2 + i % 3;
        // Complex roots come in pairs, so real ones drop out by twos. For i = 5 the degree is 4
        // and 5 / 3 % 3 = 1 pair is complex, which leaves 2 real roots.
        const int realRoots = degree - 2 * (i / 3 % (degree / 2 + 1));
        Roots roots;
        while (static_cast<int>(roots.size()) < realRoots)
        {
            const double root = uniform(random);
            if (std::none_of(roots.begin(), roots.end(), [&](double r) { return std::abs(r - root) < 0.02; }))
                roots.push_back(root);
        }
        // The leading coefficient stays between 0.5 and 6.5, away from the zero that the cubic and
        // quartic solvers refuse.
        std::vector<double> c = {uniform(random) + 3.5};
        // Each two real roots r and s make one factor with p = -(r + s) and q = r * s.
        for (std::size_t k = 0; k + 1 < roots.size(); k += 2)
            c = Times(c, -roots[k] - roots[k + 1], roots[k] * roots[k + 1]);
        for (int pair = 0; pair < (degree - realRoots) / 2; ++pair)
        {
            const double real = uniform(random);
            const double imaginary = 0.1 + std::abs(uniform(random));
            // This is (x - real)^2 + imaginary^2, which has no real root.
            c = Times(c, -2.0 * real, real * real + imaginary * imaginary);
        }
        if (roots.size() % 2 == 1)
        {
            // A left-over root is multiplied in as x * (x - root); removing the trailing zero then
            // divides the x out again.
            c = Times(c, -roots.back(), 0.0);
            c.pop_back();
        }
        std::sort(roots.begin(), roots.end());
        ASSERT_THAT(Solve(c), ::testing::Pointwise(::testing::DoubleNear(1e-7), roots)) << ::testing::PrintToString(c);

        const std::vector<double> ascending(c.rbegin(), c.rend());
        // The start is off by 1e-3, far less than the gap of 0.02 between roots, so polishing must
        // return to the same root.
        for (const double root : roots)
            ASSERT_NEAR(RefinePolynomialRoot(degree, ascending.data(), root + 1e-3, 10), root, 1e-9);
    }
}

TEST(ProfMath, RefusesToPolishWhereThePolynomialIsStationary)
{
    const double coefficients[3] = {1.0, 0.0, 1.0};
    // With no steps allowed the start comes back as it is, though x^2 + 1 has no real root. One
    // step from 0 would divide by the derivative 2x = 0.
    EXPECT_EQ(RefinePolynomialRoot(2, coefficients, 0.5, 0), 0.5);
    EXPECT_THROW(RefinePolynomialRoot(2, coefficients, 0.0, 1), MathFehler);
}

TEST(ProfMath, FindsRootsOfFunctionsThatFalsePositionAloneCrawlsOn)
{
    int calls = 0;
    const auto steep = [&](double x)
    {
        ++calls;
        return std::pow(x, 25.0) - 1e-5;
    };
    // The function's values at both ends are passed along with the bracket. A first chord from (0,
    // -1e-5) to (10, 1e25) cuts zero at about 1e-29, so chords alone would hardly move towards the
    // root near 0.63.
    const double root = FindRoot(steep, 0.0, -1e-5, 10.0, 1e25, 0.0, 1e-12);
    EXPECT_NEAR(root, std::pow(1e-5, 1.0 / 25.0), 1e-11);
    EXPECT_LE(calls, 200);

    // The value jumps from -1 to 5 without coming near zero, so only the narrowing bracket can end
    // the search.
    const auto jump = [](double x) { return x < 0.3 ? -1.0 : 5.0; };
    EXPECT_NEAR(FindRoot(jump, 0.0, -1.0, 1.0, 5.0, 1e-9, 1e-12), 0.3, 1e-11);
}
