/*
 * Cuts a plane with a segment and with discs, and checks that a CachedMotion answers for whichever
 * setter was called last.
 */
#include "cc/prof/obstacles/PlaneRecord.h"

#include "cc/prof/motion/CachedMotion.h"
#include "misc/errors/kxcadcamException.h"

#include <gtest/gtest.h>

using namespace prof;

namespace
{

constexpr double origin[3] = {0.0, 0.0, 0.0};
constexpr double xAxis[3] = {1.0, 0.0, 0.0};
constexpr double zAxis[3] = {0.0, 0.0, 1.0};

} // namespace

TEST(PlaneRecord, MeetsLinesAndDiscs)
{
    // With the normal along x only the 0.5 matters: the plane is x = 0.5.
    const double inDisc[3] = {0.5, 7.0, 3.0};
    const PlaneRecord plane(inDisc, xAxis);
    double point[3];
    bool parallel;
    bool within;
    plane.IntersectSegment(origin, xAxis, parallel, point, within);
    EXPECT_FALSE(parallel);
    EXPECT_TRUE(within);
    EXPECT_EQ(point[0], 0.5);
    plane.IntersectSegment(origin, zAxis, parallel, point, within);
    EXPECT_TRUE(parallel);

    // The disc lies across the plane and reaches it only if its radius is at least 0.5, so 1.0
    // meets it and 0.4 does not.
    ASSERT_TRUE(DiscRecord(1.0, origin, zAxis).IntersectPlane(plane, point));
    EXPECT_EQ(point[0], 0.5);
    EXPECT_EQ(point[1], 0.0);
    EXPECT_FALSE(DiscRecord(0.4, origin, zAxis).IntersectPlane(plane, point));

    const DiscRecord flat(1.0, origin, xAxis);
    EXPECT_TRUE(flat.ParallelToPlane(plane));
    // The error code is checked too, so the exception has to be caught here.
    try
    {
        flat.IntersectPlane(plane, point);
        FAIL();
    }
    catch (const kxcadcamException& error)
    {
        EXPECT_EQ(error.GetErrorCode(), 2189u);
    }
}

TEST(CachedMotion, FollowsItsLastSetter)
{
    CachedMotion motion(2.0);
    motion.SetMove(origin, zAxis, xAxis, xAxis);
    EXPECT_TRUE(motion.IsMoving());
    ToolPlacement placement;
    motion.GetMotion().FrameAt(1.0, placement);
    // The expected offsets are a position plus 2.0 times an axis: 1 + 2 * 1 = 3 at the end of the
    // move, and (1, 0, 0) + 2 * (0, 0, 1) = (1, 0, 2) after SetPosition.
    EXPECT_EQ(placement.toWorldOffset[0], 3.0);
    motion.SetPosition(xAxis, zAxis);
    EXPECT_FALSE(motion.IsMoving());
    motion.GetMotion().FrameAt(1.0, placement);
    EXPECT_EQ(placement.toWorldOffset[0], 1.0);
    EXPECT_EQ(placement.toWorldOffset[2], 2.0);
}
