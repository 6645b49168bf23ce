/*
 * Checks the analytic contact between cones and triangles, from the root finder beneath it up to
 * its role as a stand-by. Polynomials built from known roots test FindRootsOnUnitInterval, and
 * ConeByFeatures sends every triangle check to CheckTriangleAnalytic so that an oracle can judge
 * that path alone. BrokenCylinder has a profile that throws, which makes CheckTriangle fall back
 * on the analytic result. A contact found that way is reported as it is, whereas a free move comes
 * back as a contact with an error.
 */
#include "cc/primitives/contact/ConeTriangleContact.h"

#include "cc/primitives/contact/UnitIntervalRoots.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/shapes/Zylinder.h"
#include "support/PrimitiveOracle.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cc;
using support::PrimitiveOracle;
using support::ProfileOutline;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

/// A cone that never asks the kernel.
class ConeByFeatures : public kxCollKind<ConeByFeatures, kxCollCone>
{
public:
    using kxCollKind::kxCollKind;

    kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const override
    {
        return CheckTriangleAnalytic(triangle, t0, t1);
    }
};

class BrokenShape : public prof::Zylinder_hoch
{
public:
    using Zylinder_hoch::Zylinder_hoch;

protected:
    // Throwing here makes the kernel fail as soon as it asks for the nearest point of the profile.
    prof::ProfileFoot NearestInProfile(double, double) const override { throw prof::WerkzeugFehler(); }
};

class BrokenCylinder : public kxCollKind<BrokenCylinder, kxCollConicGeo>
{
public:
    static constexpr const wchar_t* className = L"BrokenCylinder";

    // The cone and the kernel's shape have to describe the same body: a cylinder from height 0 to
    // 5 with radius 2.
    BrokenCylinder()
        : kxCollKind(StandingCone{0.0, 5.0, 2.0, 2.0}, 0, tolerance, std::make_shared<BrokenShape>(5.0, 2.0, 0.0))
    {
    }
};

} // namespace

TEST(UnitIntervalRoots, AreThoseThatThePolynomialWasMadeOf)
{
    Random random(1);
    for (int i = 0; i < 20000; ++i)
    {
        // Coefficients are in ascending order. The constant factor scales the polynomial without
        // moving its roots.
        Polynomial polynomial{{random.Number(0.1, 10.0)}};
        std::vector<double> expected;
        for (int degree = random.Integer(1, 6); degree > 0; --degree)
        {
            const double root = random.Number(-1.0, 2.0);
            if (degree > 1 && random.Integer(0, 3) == 0) // two roots that aren't real
            {
                // This is (t - root)² plus a positive number, so it never reaches zero. It uses up
                // two degrees, one here and one in the loop header, which is why it needs at least
                // two left.
                polynomial = polynomial * Polynomial{{root * root + random.Number(0.01, 1.0), -2.0 * root, 1.0}};
                --degree;
                continue;
            }
            polynomial = polynomial * Polynomial{{-root, 1.0}};
            expected.push_back(root);
        }
        std::ranges::sort(expected);
        // Neighbouring roots and those at the ends can't be told exactly.
        const auto isUnclear = [&](double root)
        {
            // A root within 1e-3 of 0 or 1 might be counted or not. The count below includes the
            // root itself, so more than 1 means a neighbour within 1e-2.
            return std::min(std::abs(root), std::abs(root - 1.0)) < 1e-3 ||
                   std::ranges::count_if(expected, [&](double other) { return std::abs(other - root) < 1e-2; }) > 1;
        };
        if (std::ranges::any_of(expected, isUnclear))
            continue;
        // Dropped only after the check for unclear cases, because a root just outside, such as
        // -0.0005, makes a case unclear too.
        std::erase_if(expected, [](double root) { return root < 0.0 || root > 1.0; });
        double roots[Polynomial::maxDegree];
        ASSERT_EQ(FindRootsOnUnitInterval(polynomial, roots), static_cast<int>(expected.size()));
        for (std::size_t k = 0; k < expected.size(); ++k)
            ASSERT_NEAR(roots[k], expected[k], 1e-8);
    }
}

TEST(UnitIntervalRoots, CountDoubleRootsTwice)
{
    // In order: (t - 0.5)² with its root twice, t(t - 1) with roots at both ends, a line with a
    // negligible sixth power, t² + 1 without real roots, a constant, and the zero polynomial,
    // which counts as having no roots.
    const struct
    {
        Polynomial polynomial;
        std::vector<double> roots;
    } cases[] = {
        {{{0.25, -1.0, 1.0}}, {0.5, 0.5}},
        {{{0.0, -1.0, 1.0}}, {0.0, 1.0}},
        {{{-1.0, 2.0, 0.0, 0.0, 0.0, 0.0, 1e-20}}, {0.5}},
        {{{1.0, 0.0, 1.0}}, {}},
        {{{3.0}}, {}},
        {{{}}, {}},
    };
    for (const auto& [polynomial, expected] : cases)
    {
        double roots[Polynomial::maxDegree];
        const int count = FindRootsOnUnitInterval(polynomial, roots);
        ASSERT_EQ(count, static_cast<int>(expected.size()));
        // The bound is wider than for simple roots, because a rounding error of 1e-16 in a
        // coefficient can move a double root by about 1e-8.
        for (int i = 0; i < count; ++i)
            EXPECT_NEAR(roots[i], expected[i], 1e-7);
    }
}

TEST(ConeTriangleContact, AgreesWithSampledPlacements)
{
    // Bottom, bottom radius, top radius and height: one that widens at 45 degrees, one that
    // narrows almost to a point, and a slender one far above the origin.
    const double sizes[][4] = {{0.0, 1.0, 4.0, 3.0}, {-3.0, 4.0, 1e-3, 8.0}, {40.0, 2.0, 2.5, 30.0}};
    for (const auto& [bottom, bottomRadius, topRadius, height] : sizes)
        PrimitiveOracle(ConeByFeatures(bottom, bottomRadius, topRadius, height, 0, tolerance), ProfileOutline(bottom))
            .CheckAlongMoves();
}

TEST(ConeTriangleContact, TakesOverWhenTheKernelFails)
{
    BrokenCylinder cylinder;
    const kxFrame::Point vertices[] = {{4.0, -1.0, 1.0}, {4.0, 1.0, 1.0}, {5.0, 0.0, 2.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    cylinder.SetMotion(kxFrameMove({}, {10.0, 0.0, 0.0}, {0.0, 0.0, 1.0}));
    const kxCheckRes result = cylinder.CheckTriangle(triangle);
    EXPECT_TRUE(result.collides);
    EXPECT_FALSE(result.HasError());
    // The front of the cylinder, 2 ahead of its axis, reaches the edge at x = 4 when the axis is
    // at 2 of 10. Its back leaves the vertex at x = 5 when the axis is at 7.
    EXPECT_NEAR(result.begin, 0.2, 1e-9);
    EXPECT_NEAR(result.end, 0.7, 1e-9);
    // There is no analytic replacement for the contact point, so here the failure reaches the
    // caller.
    EXPECT_THROW(cylinder.FindContactPoint({}, triangle), CollCoreException);
}

TEST(ConeTriangleContact, DoesNotVouchForAFreeMoveWhenTheKernelFails)
{
    // The triangle passes 0.05 beside the cylinder, so aslant that only the kernel could tell.
    BrokenCylinder cylinder;
    const kxFrame::Point vertices[] = {{4.0, 2.05, 1.0}, {9.0, 2.05, 1.0}, {9.0, 3.0, 2.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    cylinder.SetMotion(kxFrameMove({}, {10.0, 0.0, 0.0}, {0.0, 0.0, 1.0}));
    // Makes sure of the premise: the analytic check alone finds nothing, so the contact below
    // comes from the failed kernel.
    ASSERT_FALSE(cylinder.CheckTriangleAnalytic(triangle).collides);
    const kxCheckRes result = cylinder.CheckTriangle(triangle);
    EXPECT_TRUE(result.collides);
    EXPECT_TRUE(result.HasError());
}
