/*
 * Checks that a coordinate frame carries points, vectors and axes between local and world
 * coordinates, and when it counts as right-handed.
 */
#include "cadcam/transform/kxCoordinateFrame3d.h"
#include "support/Exceptions.h"

using Frame = cadcam::kxCoordinateFrame3d;
using Vector = Frame::Vector;

TEST(CoordinateFrame, CarriesPointsVectorsAndAxesBothWays)
{
    // Local x, y and z point along world y, z and x, so local (1, 2, 3) lands at (10 + 3, 1, 2).
    const Frame frame({10, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
    EXPECT_EQ(frame.TransformPointToWorld({1, 2, 3}), Vector(13, 1, 2));
    EXPECT_EQ(frame.TransformPointToLocal({13, 1, 2}), Vector(1, 2, 3));
    EXPECT_EQ(frame.TransformVectorToLocal({3, 1, 2}), Vector(1, 2, 3));

    EXPECT_EQ(frame.TransformAxisToWorld(Frame::xAxis, {}, {}, true).index, Frame::yAxis);
    EXPECT_EQ(frame.TransformAxisToLocal(Frame::explicitAxis, {7, 7, 7}, {5, 0, 0}, true).index, Frame::zAxis);
    // With false the second triple is a point on the axis, not a direction: (10, 1, 0) - (10, 0,
    // 0) is local x.
    EXPECT_EQ(frame.TransformAxisToLocal(Frame::explicitAxis, {10, 0, 0}, {10, 1, 0}, false).index, Frame::xAxis);
    const Frame::Axis axis = frame.TransformAxisToWorld(Frame::xAxis, {}, {}, false);
    EXPECT_EQ(axis.index, Frame::explicitAxis);
    EXPECT_EQ(axis.direction, Vector(10, 1, 0));
    EXPECT_CODE(frame.TransformAxisToLocal(Frame::explicitAxis, {}, {}, true), 2189);
}

TEST(CoordinateFrame, OnlyTheDirectionsMakeItRightHanded)
{
    // Lengths do not matter, but a skew of 1e-5 does.
    EXPECT_TRUE(Frame({}, {2, 0, 0}, {0, 3, 0}, {0, 0, 4}).IsRightHandedOrthonormal());
    EXPECT_FALSE(Frame({}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}).IsRightHandedOrthonormal());
    EXPECT_FALSE(Frame({}, {1, 0, 0}, {1e-5, 1, 0}, {0, 0, 1}).IsRightHandedOrthonormal());
}
