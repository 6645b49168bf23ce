/*
 * Checks the profile routines against slow but simple reference answers. Distances to a swept
 * line's hyperbola are compared with a numerical minimum, and its crossings with a straight
 * profile line with values worked out by hand. The classifiers of normals are compared with a
 * dense grid of directions, which each DirectionSet produces through its own function. Cases that
 * the reference cannot decide reliably are skipped.
 */
#include "cc/prof/profile/ProfileRoutines.h"

#include "cc/prof/ProfExceptions.h"
#include "support/ProfileOutline.h"

#include <gtest/gtest.h>

#include <random>

using namespace prof;

TEST(ProfileRoutines, FindTheNearestPointOfASweptLine)
{
    std::mt19937 random(3);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    for (int i = 0; i < 20000 && !HasFailure(); ++i)
    {
        // The powers of ten spread the first value over 1e-6 to 1e6 and the last over 0.01 to 100,
        // so flat and steep curves both occur.
        const SweptHyperbola hyperbola = {std::pow(10.0, 6.0 * uniform(random)), 10.0 * uniform(random),
                                          std::pow(10.0, 2.0 * uniform(random))};
        // Outside the curve everything counts as near as the curve, which makes the distance convex.
        const auto distanceFrom = [&](const double* point)
        {
            return support::MinimizeConvex(
                [&](double z)
                { return std::hypot(z - point[0], std::max(0.0, HyperbolaRadius(hyperbola, z) - point[1])); },
                point[0] - 50.0, point[0] + 50.0);
        };
        // Between the axis and the curve the nearest point is the only foot.
        const double z = 10.0 * uniform(random);
        // The factor lies between 0 and 1, which keeps the point between the axis and the curve.
        const double point[2] = {z, HyperbolaRadius(hyperbola, z) * std::abs(uniform(random))};
        const double axisPoint[2] = {z, 0.0};
        // The curve point at the same height is at most this radius away, so up to 40 the nearest
        // one surely lies within the 50 searched on either side.
        if (HyperbolaRadius(hyperbola, z) > 40.0)
            continue;
        SCOPED_TRACE(::testing::PrintToString(hyperbola.k) + " " + ::testing::PrintToString(point));
        double height;
        ASSERT_NEAR(HyperbolaPointDistance(point, hyperbola, height), distanceFrom(point), 1e-9);
        // The distance alone could be right with a wrong height, so it is measured again from the
        // curve point at the returned height.
        ASSERT_NEAR(std::hypot(height - point[0], HyperbolaRadius(hyperbola, height) - point[1]), distanceFrom(point),
                    1e-9);
        ASSERT_NEAR(HyperbolaAxisPointDistance(hyperbola, z, height), distanceFrom(axisPoint), 1e-9);
    }
}

TEST(ProfileRoutines, IntersectASweptLineWithTheProfile)
{
    const SweptHyperbola hyperbola = {1.0, 0.0, 1.0};
    double heights[2];
    // The line is given by slope and radius at height 0. Here the curve is r^2 = 1 + z^2, so r = 2
    // meets it at z = -sqrt(3) and sqrt(3).
    ASSERT_EQ(IntersectHyperbolaLine(hyperbola, 0.0, 2.0, heights), 2);
    EXPECT_DOUBLE_EQ(heights[0], -std::sqrt(3.0));
    EXPECT_DOUBLE_EQ(heights[1], std::sqrt(3.0));
    // Squaring would give the same two heights for r = -2, but a negative radius meets nothing.
    EXPECT_EQ(IntersectHyperbolaLine(hyperbola, 0.0, -2.0, heights), 0);
    // For r = z + 1 the squares cancel and leave 2z = 0, a single crossing.
    ASSERT_EQ(IntersectHyperbolaLine(hyperbola, 1.0, 1.0, heights), 1);
    EXPECT_DOUBLE_EQ(heights[0], 0.0);
    // The line r = z is the curve's asymptote: no z is left in the equation, and this is refused.
    EXPECT_THROW(IntersectHyperbolaLine(hyperbola, 1.0, 0.0, heights), WerkzeugFehler);
}

namespace
{

struct DirectionSet
{
    const char* name;
    // Takes the slope, then two normals, each with a place for its side code; either pair may be
    // null.
    bool (*classify)(double, const double*, int*, const double*, int*);
    double slope;
    /// A direction of the set for two parameters in [0, 1].
    void (*direction)(double slope, double u, double v, double* out);
};

// Blends from the unit normal of a side with this slope, at share 0, to (0, y, z) at share 1. The
// result is not scaled to length 1, which leaves the signs of its products unchanged.
void MixWithSide(double slope, double share, double y, double z, double* out)
{
    const double length = std::hypot(1.0, slope);
    out[0] = 0.0;
    out[1] = (1.0 - share) / length + share * y;
    out[2] = -(1.0 - share) * slope / length + share * z;
}

// The parameter u turns the direction about the axis and v scales its sideways part from 0 to 1,
// so the set is a full disc at height -slope and not just its rim.
void ConeDirection(double slope, double u, double v, double* out)
{
    out[0] = v * std::cos(2.0 * M_PI * u);
    out[1] = v * std::sin(2.0 * M_PI * u);
    out[2] = -slope;
}

} // namespace

/// The side codes and results against all directions that a set stands for.
TEST(ProfileRoutines, ClassifyNormalsAgainstAllDirectionsOfASet)
{
    const auto lower = [](double s, double u, double, double* out) { MixWithSide(s, u, 0.0, -1.0, out); };
    const auto upper = [](double s, double u, double, double* out) { MixWithSide(s, u, 0.0, 1.0, out); };
    // Runs from the normal of slope s to that of slope -s, its mirror image in height.
    const auto mid = [](double s, double u, double, double* out)
    { MixWithSide(s, u, 1.0 / std::hypot(1.0, s), s / std::hypot(1.0, s), out); };
    const DirectionSet sets[] = {
        {"lower fan", ClassifyNormalsLowerFan, 0.0, lower},
        {"lower fan", ClassifyNormalsLowerFan, 0.7, lower},
        {"upper fan", ClassifyNormalsUpperFan, 0.0, upper},
        {"upper fan", ClassifyNormalsUpperFan, -0.4, upper},
        {"mid fan", ClassifyNormalsMidFan, 0.5, mid},
        {"lower cone", ClassifyNormalsLowerCone, 0.6, ConeDirection},
        {"upper cone", ClassifyNormalsUpperCone, -1.5, ConeDirection},
    };
    std::mt19937 random(5);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    for (const DirectionSet& set : sets)
    {
        SCOPED_TRACE(set.name);
        for (int i = 0; i < 1000 && !HasFailure(); ++i)
        {
            const double first[3] = {uniform(random), uniform(random), uniform(random)};
            const double second[3] = {uniform(random), uniform(random), uniform(random)};
            // The range starts crossed and beyond any possible product: directions here are
            // shorter than 2 and the normals at most sqrt(3) long.
            double firstRange[2] = {9.0, -9.0};
            double secondRange[2] = {9.0, -9.0};
            double between = -9.0; // how well the best direction keeps between the two normals
            constexpr int steps = 60;
            for (int k = 0; k < (steps + 1) * (steps + 1); ++k)
            {
                double direction[3];
                // One counter walks a grid of 61 by 61: the remainder gives u, the quotient v, and
                // both reach 0 and 1 exactly.
                set.direction(set.slope, k % (steps + 1) / double(steps), k / (steps + 1) / double(steps), direction);
                const double a = Dot(direction, first);
                const double b = Dot(direction, second);
                firstRange[0] = std::min(firstRange[0], a);
                firstRange[1] = std::max(firstRange[1], a);
                secondRange[0] = std::min(secondRange[0], b);
                secondRange[1] = std::max(secondRange[1], b);
                // Positive only if a single direction points against the first normal and along
                // the second at once; two separate directions are not enough.
                between = std::max(between, std::min(-a, b));
            }
            const auto side = [](const double* range) { return range[0] > 0.0 ? 1 : range[1] < 0.0 ? -1 : 0; };
            const auto unclear = [](const double* range)
            { return std::min(std::abs(range[0]), std::abs(range[1])) < 0.02; };
            // The grid only approximates the extremes, so a value close to zero could have the
            // wrong sign; such normals are left out.
            if (unclear(firstRange) || unclear(secondRange) || std::abs(between) < 0.1)
                continue;

            int firstSide = 7;
            int secondSide = 7;
            ASSERT_EQ(set.classify(set.slope, first, &firstSide, second, &secondSide), between > 0.0);
            EXPECT_EQ(firstSide, side(firstRange));
            EXPECT_EQ(secondSide, side(secondRange));
            // A null normal sets no condition. The first alone fails only if all directions point
            // along it, the second alone only if all point against it, and with neither the answer
            // is true.
            EXPECT_EQ(set.classify(set.slope, first, &firstSide, nullptr, nullptr), firstSide <= 0);
            EXPECT_EQ(set.classify(set.slope, nullptr, nullptr, second, &secondSide), secondSide >= 0);
            EXPECT_TRUE(set.classify(set.slope, nullptr, nullptr, nullptr, nullptr));
        }
    }
}
