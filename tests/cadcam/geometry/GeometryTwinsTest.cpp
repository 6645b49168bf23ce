/*
 * Pins down when two plane curves count as twins: they must be of the same kind, agree within a
 * small tolerance and run in the same direction. The double-precision checks go through a local
 * wrapper that asks the question both ways round, so symmetry is tested along with the answer.
 * Contours must also hold their elements in the same order, while equal points are not twins and a
 * polyline raises an error.
 */
#include "cadcam/geometry/generic/GeometryTwins.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Line = kx2dLine<double>;
using Arc = kx2dArc<double>;
using Contour = kx2dContour<double>;

bool AreTwins(const kx2dGeometry<double>& a, const kx2dGeometry<double>& b)
{
    const bool result = cadcam::AreTwins(a, b);
    EXPECT_EQ(result, cadcam::AreTwins(b, a));
    return result;
}

} // namespace

TEST(GeometryTwins, RunTheSameWay)
{
    // An end that moves by 5e-10 is still the same line, one that moves by 3e-9 is not.
    EXPECT_TRUE(AreTwins(Line({1000, 0}, {2000, 0}), Line({1000, 5e-10}, {2000, 0})));
    EXPECT_FALSE(AreTwins(Line({1000, 0}, {2000, 0}), Line({1000, 3e-9}, {2000, 0})));
    EXPECT_TRUE(cadcam::AreTwins(kx2dLine<float>({100, 0}, {200, 0}), kx2dLine<float>({100, 1e-4f}, {200, 0})));
    EXPECT_FALSE(AreTwins(Line({0, 0}, {1, 0}), Line({1, 0}, {0, 0})));

    const Arc half({0, 0}, 1, 0, 180);
    EXPECT_TRUE(AreTwins(half, half));
    EXPECT_FALSE(AreTwins(half, Arc({0, 0}, 1, 0, -180)));
    EXPECT_FALSE(AreTwins(half, Arc({0, 0}, 1, 180, 180)));
    EXPECT_FALSE(AreTwins(half, Line({1, 0}, {-1, 0})));
    // Both circles start and end at (1, 0) and cover the same points, so the sign of the sweep
    // alone tells them apart.
    EXPECT_FALSE(AreTwins(Arc({0, 0}, 1, 0, 360), Arc({0, 0}, 1, 0, -360)));
}

TEST(GeometryTwins, OfContoursHaveTheSameOrder)
{
    const Contour::Element line(new Line({0, 0}, {1, 0})), arc(new Arc({0, 0}, 1, 0, 180));
    Contour contour, turned;
    EXPECT_TRUE(AreTwins(contour, turned));
    contour.AddGeometry(line);
    EXPECT_FALSE(AreTwins(contour, turned));
    contour.AddGeometry(arc);
    turned.AddGeometry(arc);
    turned.AddGeometry(line);
    EXPECT_FALSE(AreTwins(contour, turned));
    EXPECT_TRUE(AreTwins(contour, Contour(contour)));
}

TEST(GeometryTwins, AreNeitherPointsNorPolyLines)
{
    EXPECT_FALSE(AreTwins(kx2dPoint<double>(1, 2), kx2dPoint<double>(1, 2)));
    EXPECT_MESSAGE(AreTwins(Line({0, 0}, {1, 0}), kx2dPolyLine<double>({{0, 0}, {1, 0}})), L"Not implemented");
    EXPECT_MESSAGE(AreTwins(kx2dPolyLine<double>({{0, 0}, {1, 0}}), Line({0, 0}, {1, 0})), L"Not implemented");
}
