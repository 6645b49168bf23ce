/*
 * Checks how two arcs that meet in a cusp are parted. Blending moves the common end back along
 * both arcs and bends what stays of them, whereas separating keeps the ends and shifts the
 * centers. Both functions change their arguments in place. Arcs are given by center, start, end
 * and whether they run clockwise.
 */
#include "cadcam/offset/ArcJunctionBlending.h"

#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace cadcam;

namespace
{

using Arc = kx2dArc<double>;
using Point = kxTPoint2d<double>;

void ExpectNear(const Point& a, const Point& b)
{
    EXPECT_NEAR((a - b).Length(), 0, 1e-12);
}

} // namespace

TEST(ArcJunctionBlendingTest, MovesTheJunctionBack)
{
    // Down into a cusp at the origin, and up again.
    const Arc down({-1, 0}, {-1, 1}, {0, 0}, true), up({1, 0}, {0, 0}, {1, 1}, true);
    const double quarter = std::numbers::pi / 2;
    // The radius is 1, so a length of 0.3 is an angle of 0.3 and the junction rises to sin(0.3) =
    // 0.296. At most half of an arc is given up, so the last two lengths both end at sin(pi / 4) =
    // 0.707.
    for (const auto& [length, height] : {std::pair(0.0, 0.0),
                                         {0.3, std::sin(0.3)},
                                         {down.GetLength(), std::sin(quarter / 2)},
                                         {9, std::sin(quarter / 2)}})
    {
        SCOPED_TRACE(length);
        Arc first = down, second = up;
        BlendArcJunction(first, second, length);
        EXPECT_EQ(first.GetStartPoint(), down.GetStartPoint());
        EXPECT_EQ(first.GetEndPoint(), second.GetStartPoint());
        EXPECT_EQ(second.GetEndPoint(), up.GetEndPoint());
        ExpectNear(first.GetEndPoint(), {0, height});
        // Each still passes the middle of what stays of it.
        const double angle = (quarter + std::asin(height)) / 2;
        // For 0.3 the angle is (1.571 + 0.3) / 2 = 0.935, which gives (0.406, 0.805) on the right
        // arc and its mirror image on the left.
        const Point kept(1 - std::cos(angle), std::sin(angle));
        EXPECT_NEAR((kept - second.GetCenter()).Length(), second.GetRadius(), 1e-12);
        EXPECT_NEAR((Point(-kept.x, kept.y) - first.GetCenter()).Length(), first.GetRadius(), 1e-12);
    }
}

TEST(ArcJunctionBlendingTest, PartsArcsThatCrossNextToTheirJunction)
{
    // They cross at (0, 0.01). The blend alone would leave the junction below that.
    const Arc down({-1, 0}, {-1, std::hypot(1, 0.01)}, {0, -0.01}, true);
    const Arc up({1, 0}, {0, -0.01}, {1, std::hypot(1, 0.01)}, true);
    ASSERT_TRUE(GeometriesIntersectInside<double>(down, up));
    // The junction starts at y = -0.01. With 0.001 it gets to about -0.009 and the crossing
    // remains. With 0.007 the blend alone would reach about -0.003, so more has to be done.
    for (const auto& [length, stillCross] : {std::pair(0.001, true), {0.007, false}, {0.05, false}})
    {
        Arc first = down, second = up;
        BlendArcJunction(first, second, length);
        EXPECT_EQ(GeometriesIntersectInside<double>(first, second), stillCross) << length;
        EXPECT_EQ(first.GetEndPoint(), second.GetStartPoint());
    }
}

TEST(ArcJunctionBlendingTest, BendsArcsAwayFromEachOther)
{
    const Arc small({1, 0}, {0, 0}, {1, 1}, true);
    const Arc beside({-1, 0}, {-1, 1}, {0, 0}, true), around({3, 0}, {3, 3}, {0, 0}, false);
    // Centers move by 0.1 at right angles to the chord, here 0.0707 in x and in y. The small arc
    // gets flatter and the one around it rounder, so those two also bend apart.
    const double step = 0.1 * std::sqrt(0.5);
    for (const auto& [other, center] : {std::pair(beside, Point(-1 - step, -step)), {around, Point(3 - step, step)}})
        for (const bool isSmallFirst : {false, true})
        {
            Arc a = small, b = other;
            SeparateArcPair(isSmallFirst ? a : b, isSmallFirst ? b : a, 0.1);
            ExpectNear(a.GetCenter(), {1 + step, -step});
            ExpectNear(b.GetCenter(), center);
            EXPECT_EQ(b.GetStartPoint(), other.GetStartPoint());
            EXPECT_EQ(b.GetEndPoint(), other.GetEndPoint());
            EXPECT_EQ(b.IsClockwise(), other.IsClockwise());
        }

    Arc first = beside, point({0, 0}, 0, 0, 90);
    // An arc of radius 0 has no chord to bend about. The refusal must come before the first arc is
    // changed.
    EXPECT_CODE(SeparateArcPair(first, point, 0.1), 2189);
    EXPECT_EQ(first.GetCenter(), beside.GetCenter());
}
