/*
 * Checks the strip cutter around an arc against a depth worked out independently from the
 * definition of the strip. Random lines and arcs accept the cutter as a visitor, and the parameter
 * intervals it then holds are compared with the sign of the depth at sampled points. Kept
 * intervals are ascending pairs within 0 to 1, so {0, 1} is an untouched geometry and an empty
 * list one that is cut away whole.
 */
#include "cadcam/cutters/kx2dArcStripCutter.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace cadcam;
using namespace intersect;

namespace
{

template <class T>
class ArcStripCutterTest : public testing::Test
{
protected:
    /// How far inside the strip a point lies, negative outside: the least distance to what bounds it.
    static double GetDepth(const kx2dArc<T>& arc, double halfWidth, const kxTPoint2d<T>& point)
    {
        const double x = double(point.x) - arc.GetCenter().x, y = double(point.y) - arc.GetCenter().y;
        const double distance = std::hypot(x, y);
        const double radial = halfWidth - std::abs(distance - arc.GetRadius());
        const double sweep = std::abs(double(arc.GetSweepAngle())) * std::numbers::pi / 180;
        // A whole turn is 6.2832, so a larger sweep than 6.283 has no ends to measure from.
        if (sweep > 6.283)
            return radial;
        const double middle = (double(arc.GetStartAngle()) + 0.5 * arc.GetSweepAngle()) * std::numbers::pi / 180;
        // The remainder folds the difference into half a turn either way: a point at 350 degrees
        // is 20 from a middle at 10, not 340.
        const double turn = std::abs(std::remainder(std::atan2(y, x) - middle, 2 * std::numbers::pi));
        return std::min(radial, distance * (sweep / 2 - turn));
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcStripCutterTest, Precisions);

} // namespace

TYPED_TEST(ArcStripCutterTest, KeepsWhatLiesOutside)
{
    using T = TypeParam;
    int inside = 0, outside = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 3000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const kx2dArc<T> arc = make.Arc2d();
            const T halfWidth = isOnGrid ? T(make.random.Integer(1, 3)) : T(make.random.Number(0.1, 5));
            kx2dArcStripCutter<T> cutter(arc, halfWidth);
            const auto geometry = make.random.Flip() ? make.Share2d(make.Line2d()) : make.Share2d(make.Arc2d());
            if (geometry->GetLength() == 0)
                continue;
            geometry->AcceptConstVisitor(cutter);
            const std::vector<T>& kept = cutter.GetKeptIntervals();
            EXPECT_TRUE(std::ranges::is_sorted(kept));
            // About 50 samples from 0.01 to 0.99, clear of the geometry's ends.
            for (T t = T(0.01); t < 1; t += T(0.02))
            {
                const kxTPoint2d<T> point = kxGeometryEvaluator::GetPointFromParameter(*geometry, t);
                const double depth = this->GetDepth(arc, halfWidth, point);
                // So near the border rounding may decide either way.
                if (std::abs(depth) < 0.02)
                    continue;
                // An odd number of bounds up to t means that t lies in a kept pair. With {0, 0.3,
                // 0.7, 1}, t = 0.5 has two below it and is cut, t = 0.8 has three and is kept.
                const bool isKept = (std::ranges::upper_bound(kept, t) - kept.begin()) % 2 == 1;
                ASSERT_EQ(isKept, depth < 0) << t << ' ' << depth;
                ASSERT_EQ(cutter.IsPointInside(point), depth > 0);
                (isKept ? outside : inside)++;
                EXPECT_TRUE(isKept || cutter.GetBoundingBox().Overlaps({point, point}, T(1e-4)));
            }
        }
    }
    // Without these counts the test could pass by skipping nearly every sample.
    EXPECT_GT(inside, 10000);
    EXPECT_GT(outside, 10000);
}

TYPED_TEST(ArcStripCutterTest, LeavesItsOwnBorder)
{
    using T = TypeParam;
    const std::vector<T> all{0, 1};
    // Runs from 350 to 370 degrees, across the zero angle.
    const kx2dArc<T> arc({1, 2}, 10, 350, 20);
    for (const T halfWidth : {T(2), T(10)})
    {
        kx2dArcStripCutter<T> cutter(arc, halfWidth);
        const auto cut = [&](const auto& geometry)
        {
            geometry.AcceptConstVisitor(cutter);
            return cutter.GetKeptIntervals();
        };
        kx2dArc<T> outer = arc, inner = arc;
        OffsetArc(outer, -halfWidth);
        OffsetArc(inner, halfWidth);
        EXPECT_EQ(cut(outer), all);
        EXPECT_EQ(cut(inner), all);
        EXPECT_EQ(cut(kx2dLine<T>(outer.GetEndPoint(), inner.GetEndPoint())), all);
        EXPECT_TRUE(cut(arc).empty());
        EXPECT_TRUE(cutter.IsPointInside(outer.GetPointAtAngle(5)));
        EXPECT_FALSE(cutter.IsPointInside(arc.GetPointAtAngle(11)));
        // The centre is 10 away from the arc, so only the wider strip reaches it, and its border
        // counts as inside.
        EXPECT_EQ(cutter.IsPointInside(arc.GetCenter()), halfWidth == 10);
    }
    kx2dArcStripCutter<T> cutter(arc, 1);
    EXPECT_MESSAGE(kx2dPoint<T>().AcceptConstVisitor(cutter), L"Not implemented");

    kx2dArc<T> beyond({0, 0}, 1, 0, 90);
    // 1 - 3 = -2: the arc passes through its centre, and its start moves from (1, 0) to the
    // opposite side.
    OffsetArc(beyond, T(3));
    EXPECT_EQ(beyond.GetRadius(), 2);
    EXPECT_EQ(beyond.GetStartPoint(), kxTPoint2d<T>(-2, 0));
}
