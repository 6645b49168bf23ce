/*
 * Checks the convex hulls in the plane and in space, in single and double precision. A hull in
 * space is a plain list of points in which three at a time form a triangle, and a hull in the
 * plane is a closed polyline. Input without volume or area gives an empty result, while NaN and
 * infinity raise an exception.
 */
#include "cadcam/wildmagic/ConvexHulls.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace cadcam;

template <class T>
class WildMagicHullTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(WildMagicHullTest, Precisions);

TYPED_TEST(WildMagicHullTest, EnclosesAllPointsInSpace)
{
    using T = TypeParam;
    Random random(1);
    for (const bool isExact : {false, true})
        for (int i = 0; i < 5; ++i)
        {
            std::vector<kxTPoint3d<T>> points;
            for (int k = 0; k < 30; ++k)
                points.push_back(random.Point3d<T>(10));
            // The list starts with a stray point, which the result has to replace; otherwise the
            // triples below would be out of step.
            std::vector<kxTPoint3d<T>> hull{{}};
            WMAdapter::ConvexHull3d<T>(points, hull, 0, isExact);
            // The smallest hull in space is a tetrahedron with 4 triangles of 3 points.
            ASSERT_GE(hull.size(), 12u);
            for (std::size_t corner = 0; corner < hull.size(); corner += 3)
            {
                // The corners run counterclockwise seen from outside, so the normal points
                // outwards and no input point may lie in front of it beyond the tolerance.
                const auto outwards =
                    CrossProduct(hull[corner + 1] - hull[corner], hull[corner + 2] - hull[corner]).GetNormalized();
                for (const kxTPoint3d<T>& point : points)
                    EXPECT_LE(DotProduct(outwards, point - hull[corner]), isExact ? 1e-5 : 1e-3);
            }
        }
}

TYPED_TEST(WildMagicHullTest, FindsTheCornersOfACube)
{
    using T = TypeParam;
    std::vector<kxTPoint3d<T>> cube;
    // The bits of i are the coordinates, so 5 gives (1, 0, 1). The first four corners have z = 0.
    for (int i = 0; i < 8; ++i)
        cube.emplace_back(T(i & 1), T(i >> 1 & 1), T(i >> 2));
    std::vector<kxTPoint3d<T>> hull;
    for (const bool isExact : {false, true})
    {
        WMAdapter::ConvexHull3d<T>(cube, hull, T(1e-6), isExact);
        // Six faces with two triangles of three points each.
        EXPECT_EQ(hull.size(), 36u);
    }
    // What remains is one flat face. The list still holds the 36 points, so it has to be cleared.
    cube.resize(4);
    WMAdapter::ConvexHull3d<T>(cube, hull, T(1e-6));
    EXPECT_TRUE(hull.empty());
    WMAdapter::ConvexHull3d<T>({}, hull, T(1e-6));
    EXPECT_TRUE(hull.empty());
}

TYPED_TEST(WildMagicHullTest, HasNoneForFlatPointsEvenWithoutEpsilon)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 200; ++i)
    {
        const auto x = random.Direction3d<T>(), y = x.GetOrthogonal();
        std::vector<kxTPoint3d<T>> points, hull;
        // For even i the second factor is always 0 and the points lie on a line; for odd i they
        // spread over a plane. The slanted directions bring in rounding errors, which must not
        // pass for volume although epsilon is 0.
        for (int k = 0; k < 20; ++k)
            points.push_back(T(random.Integer(0, 3)) * x + T(random.Integer(0, 3 * (i % 2))) * y);
        WMAdapter::ConvexHull3d<T>(points, hull, 0);
        ASSERT_TRUE(hull.empty());
    }
    kx2dPolyLine<T> outline;
    WMAdapter::ConvexHull2d<T>({{0, 0}, {1, 1}, {2, 2}}, outline, 0);
    EXPECT_TRUE(outline.GetPoints().empty());

    std::vector<kxTPoint3d<T>> hull;
    // Comparisons with such values cannot be relied on, so one bad coordinate refuses the whole
    // input instead of giving an empty hull.
    for (const T senseless : {std::numeric_limits<T>::quiet_NaN(), std::numeric_limits<T>::infinity()})
    {
        EXPECT_CODE(WMAdapter::ConvexHull2d<T>({{0, 0}, {1, 0}, {senseless, 1}}, outline, 0), 0);
        EXPECT_CODE(WMAdapter::ConvexHull3d<T>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, senseless}}, hull, 0), 0);
    }
}

TYPED_TEST(WildMagicHullTest, OutlinesPointsInThePlane)
{
    using T = TypeParam;
    kx2dPolyLine<T> hull;
    WMAdapter::ConvexHull2d<T>({{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}}, hull, T(1e-6));
    // The point (1, 1) lies inside. The four corners remain, and the first is repeated to close
    // the outline.
    ASSERT_EQ(hull.GetPoints().size(), 5u);
    EXPECT_TRUE(hull.IsClosed());
    // Positive cross products mean left turns, so the outline runs counterclockwise.
    for (std::size_t i = 1; i < 4; ++i)
        EXPECT_GT(
            CrossProduct(hull.GetPoints()[i] - hull.GetPoints()[i - 1], hull.GetPoints()[i + 1] - hull.GetPoints()[i]),
            0);
    for (const std::vector<kxTPoint2d<T>>& flat :
         {std::vector<kxTPoint2d<T>>{{0, 0}, {1, 1}, {2, 2}}, std::vector<kxTPoint2d<T>>{}})
    {
        WMAdapter::ConvexHull2d<T>(flat, hull, T(1e-6));
        EXPECT_TRUE(hull.GetPoints().empty());
    }
}
