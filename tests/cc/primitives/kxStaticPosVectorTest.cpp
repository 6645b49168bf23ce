/*
 * Moves a ball along a straight line past a triangle and checks the sampled contact range, the
 * sample count and the refusal of unusable sampling values.
 */
#include "cc/primitives/placement/kxStaticPosVector.h"

#include "cc/primitives/shapes/kxCollSphere.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cc;
using Point = kxFrame::Point;

TEST(kxStaticPosVector, FindsTheFirstRunOfSamplesInContact)
{
    const kxTolerance tolerance(measures::Units::METRIC, 0.01);
    kxCollSphere ball(-1.0, 1.0, tolerance);
    const Point vertices[] = {{5.0, 0.0, 0.0}, {5.0, 1.0, 0.0}, {5.0, 0.0, 1.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    const kxFrameMove move({0.0, 0.0, 0.0}, {10.0, 0.0, 0.0}, {0.0, 0.0, 1.0});
    EXPECT_EQ(GetMotionSampleCount(move, 0.25), 41);
    EXPECT_CODE(GetMotionSampleCount(move, 0.0), 7002);
    EXPECT_CODE(SampleMotionFrames(move, -5), 7002);

    // The triangle lies in the plane x = 5 and the ball of radius 1 travels 10 units, so contact
    // holds from x = 4 to x = 6, which is 0.4 to 0.6 of the move, give or take one sample.
    const kxCheckRes through = CheckTriangleAlongMotionBySampling(ball, triangle, move, 0.25);
    EXPECT_TRUE(through.collides);
    EXPECT_NEAR(through.begin, 0.4, 1.0 / 41);
    EXPECT_NEAR(through.end, 0.6, 1.0 / 41);
    // The shortened move stops at x = 3, where the ball reaches no further than x = 4.
    EXPECT_FALSE(CheckTriangleAlongMotionBySampling(ball, triangle, move.GetSubMove(0.0, 0.3), 0.25).collides);
}
