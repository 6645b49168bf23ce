/*
 * Traces a profile's end point through mirroring, turning, scaling and shifting, and checks how
 * horizontal segments are cut from the ends of a profile.
 */
#include "cadcam/transform/ProfileTransformations.h"

#include "cadcam/polylines/PolyLineConversion.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;

TEST(ProfileTransformations, MoveEveryPoint)
{
    const kx2dPolyLine<double> polyLine({{1, 0}, {2, 3}});
    const kx2dContour<double> profile = PolyLineToContour(polyLine);
    EXPECT_EQ(MirrorContour(profile, true).GetEndPoint(), Point(2, -3));
    // The quarter turn takes (2, 3) to (-3, 2); the mirror with false then negates x.
    EXPECT_EQ(MirrorContour(RotateContour(profile, 90), false).GetEndPoint(), Point(3, 2));
    EXPECT_EQ(ScaleContour(profile, 2).GetEndPoint(), Point(4, 6));
    EXPECT_EQ(TranslateContourX(TranslateContour(profile, 5), 1).GetEndPoint(), Point(3, 8));
    EXPECT_EQ(TranslatePolyLine(polyLine, 5).GetEndPoint(), Point(2, 8));
}

TEST(ProfileTransformations, OnlyTheOutermostHorizontalSegmentsGo)
{
    kx2dContour<double> profile = PolyLineToContour(kx2dPolyLine<double>({{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}}));
    RemoveHorizontalEndSegments(profile);
    // One segment goes at either end, (0, 0)-(1, 0) and (2, 2)-(0, 2), while (1, 0)-(2, 0) stays.
    EXPECT_EQ(profile.GetBoundingBox(), kx2dBoundingBox<double>({1, 0}, {2, 2}));
    profile.ChangeElements().pop_back();
    // The segment left over is first and last at once.
    RemoveHorizontalEndSegments(profile);
    EXPECT_TRUE(profile.GetElements().empty());
}

} // namespace
