/*
 * Tests the questions whether geometry lies within a distance of other geometry. IsWithinDistance
 * goes from the first argument to the second and takes in all points along the first, while the
 * vertex functions look only at its corners. The random test brackets the true answer by sampling;
 * the others fix small cases by hand, such as empty input, repeated points and distances exactly
 * at the limit.
 */
#include "cadcam/cutters/PolyLineProximity.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace intersect;

namespace
{

template <class T>
class ProximityTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ProximityTest, Precisions);

} // namespace

TYPED_TEST(ProximityTest, ComparesTheLargestDistanceOfAllPoints)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        const auto check = [](const auto& a, const auto& b)
        {
            const double largest = GetDeviation(a, b, 100);
            const double rounding = std::is_same_v<T, float> ? 2e-3 : 1e-6;
            // A point between two samples is at most half a step from one of them, and its
            // distance to b can't grow by more than that.
            const double unseen = Sample(a, 100).step / 2;
            ASSERT_TRUE(IsWithinDistance(a, b, T(largest + unseen + rounding)));
            // A sample is known to lie farther away than this, so the answer must be no. For
            // shapes that nearly coincide the value isn't positive and the check is left out.
            const T less = T(largest - rounding);
            ASSERT_FALSE(less > 0 && IsWithinDistance(a, b, less));
        };
        for (int i = 0; i < GetCaseCount(500); ++i)
        {
            check(make.Contour2d(3), make.Contour2d(5));
            check(make.PolyLine2d(4), make.PolyLine2d(6));
            check(make.Arc2d(), make.PolyLine2d(6));
        }
    }
}

TYPED_TEST(ProximityTest, TakesPointsAndRepeatedPoints)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    // The repeated corner makes a segment without length, which has no direction.
    const PolyLine corner({{0, 0}, {4, 0}, {4, 0}, {4, 4}});
    EXPECT_TRUE(IsWithinDistance(PolyLine({{2, T(0.5)}}), corner, T(1)));
    EXPECT_FALSE(IsWithinDistance(PolyLine({{2, 2}}), corner, T(1)));
    EXPECT_TRUE(IsWithinDistance(corner, corner, T(0.1)));
    // No points means that none is too far, whereas an empty second argument has nothing to be
    // near to.
    EXPECT_TRUE(IsWithinDistance(PolyLine(), corner, T(1)));
    EXPECT_FALSE(IsWithinDistance(corner, PolyLine(), T(1)));
    // (4, 4) is 4 away from the only line given.
    EXPECT_FALSE(IsWithinDistance(std::vector{corner}, std::vector{PolyLine({{0, 0}, {4, 0}})}, T(1)));
    EXPECT_TRUE(IsWithinDistance(std::vector{corner}, std::vector{PolyLine({{4, 0}, {4, 4}}), corner}, T(1)));
    EXPECT_MESSAGE(IsWithinDistance(kx2dContour<T>(), kx2dContour<T>(), T(1)),
                   L"`anonymous-namespace'::AddCutters: Contour should not be empty!");

    // There are no discs around the ends of an arc.
    const kx2dArc<T> arc({0, 0}, 5, 0, 90);
    EXPECT_TRUE(IsWithinDistance(PolyLine({{5, 1}, {4, 3}}), arc, T(0.5)));
    // (5, -0.1) is just 0.1 from the arc's start but lies beyond its end angle, where nothing
    // covers it.
    EXPECT_FALSE(IsWithinDistance(PolyLine({{5, 1}, {5, T(-0.1)}}), arc, T(0.5)));
}

TYPED_TEST(ProximityTest, ComparesPointsWithSegments)
{
    using T = TypeParam;
    const kx2dPolyLine<T> flat({{0, 0}, {10, 0}}), bulge({{0, 1}, {5, 9}, {10, 1}}), bridge({{0, 1}, {10, 1}});
    EXPECT_TRUE(AreVerticesWithinDistance(bridge, flat, T(1)));
    EXPECT_FALSE(AreVerticesWithinDistance(bulge, flat, T(1)));
    // Each vertex needs only one of the polylines near it, not the same one for all.
    EXPECT_TRUE(AreVerticesWithinDistance(std::vector{bridge, flat}, std::vector{bulge, flat}, T(1)));
    EXPECT_FALSE(AreVerticesWithinDistance(bridge, std::vector<kx2dPolyLine<T>>(), T(1)));
    // Only the points count.
    EXPECT_TRUE(AreVerticesWithinDistance(bridge, bulge, T(0)));
    // The other way round (5, 9) counts as well, and it is 8 above the bridge.
    EXPECT_FALSE(AreVerticesMutuallyWithinDistance(bridge, bulge, T(1)));
    EXPECT_FALSE(AreVerticesWithinDistance(bridge, bridge, T(-1)));

    const kx3dPolyLine<T> low({{0, 0, 0}, {10, 0, 0}}), high({{5, -5, 2}, {5, 5, 2}});
    // The lines cross 2 apart in height, but their vertices are about 5.4 from the other line.
    EXPECT_FALSE(AreVerticesMutuallyWithinDistance(low, high, T(2)));
    EXPECT_TRUE(ArePolyLinesWithinDistance(low, high, T(2)));
    EXPECT_FALSE(ArePolyLinesWithinDistance(low, high, T(1.9)));

    const kx2dPolyLine<T> crossing({{5, -5}, {5, 5}});
    // The vertices are 5 away although the lines intersect, which only the comparison of whole
    // polylines sees.
    EXPECT_FALSE(HasVertexWithinDistance(crossing, flat, T(1)));
    EXPECT_TRUE(ArePolyLinesWithinDistance(crossing, flat, T(1)));
    // Both vertices are exactly 1 away and don't count, while (13, 4) below, exactly 5 from the
    // end (10, 0), does.
    EXPECT_FALSE(HasVertexWithinDistance(bridge, flat, T(1)));
    EXPECT_TRUE(HasVertexWithinDistance(bridge, flat, T(1.001)));
    EXPECT_TRUE(HasVertexWithinDistance(kx2dPolyLine<T>({{13, 4}}), flat, T(5)));
    // (0, 3) is about 1.06 from the slanting side of the bulge, just too far.
    EXPECT_FALSE(ArePolyLinesWithinDistance(bulge, kx2dPolyLine<T>({{0, 3}, {0, 9}}), T(1)));
}
