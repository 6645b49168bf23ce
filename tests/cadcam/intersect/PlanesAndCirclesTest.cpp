/*
 * Checks the common point of three planes and the parameters at which a line crosses a circle,
 * including input that has no answer.
 */
#include "cadcam/intersect/segments/LineCircleIntersection.h"
#include "cadcam/intersect/space/kxPlaneIntersector.h"

#include "support/Exceptions.h"

using namespace cadcam;

namespace
{

TEST(PlaneIntersector, FindsThePointOfThreePlanesUnlessTheyShareADirection)
{
    const kxTPoint3d<double> point(1, -2, 3);
    const auto through = [&](const kxTPoint3d<double>& normal) { return MakePlaneFromNormalAndPoint(normal, point); };
    using Intersector = intersect::kxPlaneIntersector<double>;
    EXPECT_TRUE(Intersector::IntersectThreePlanes(through({1, 2, 0}), through({0, 1, 5}), through({3, 1, -1}))
                    .IsTolerantEqual(point, 1e-12));
    // The third normal is the sum of the first two, so the planes share a whole line along z and
    // no single point exists.
    EXPECT_MESSAGE(Intersector::IntersectThreePlanes(through({1, 0, 0}), through({0, 1, 0}), through({1, 1, 0})),
                   L"intersect::kxPlaneIntersector<double>::IntersectThreePlanes: failed");
}

TEST(LineCircleIntersection, ParametersComeInTheirOrder)
{
    // The line runs 3 above the centre, so it crosses at x = 1 ± 4. From x = 11 - 2t, x = 5 gives
    // 3 and x = -3 gives 7.
    const auto crossing = IntersectLineCircle<double>({11, 4}, {-2, 0}, {1, 1}, 5);
    EXPECT_TRUE(crossing.found);
    EXPECT_EQ(crossing.t1, 3);
    EXPECT_EQ(crossing.t2, 7);
    EXPECT_FALSE(IntersectLineCircle<double>({11, 7}, {-2, 0}, {1, 1}, 5).found);
    EXPECT_FALSE(IntersectLineCircle<double>({1, 1}, {0, 0}, {1, 1}, 5).found);
}

} // namespace
