/*
 * Compares the lengths of plane and space geometries with a bound and pins down what happens at
 * the bound, behind it and for a length that is no number. Known lengths are bracketed from both
 * sides. An optional total shows whether the sum ran to its end: where it stopped early, the total
 * keeps the caller's value.
 */
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cadcam;

TEST(LengthBounds, AreStrict)
{
    const kx2dPolyLine<double> polyLine({{0, 0}, {3, 4}});
    // The length is 5 and exceeds 4.5 by exactly 0.5: more than a tolerance of 0.25, but not more
    // than one of 0.5.
    EXPECT_TRUE(IsGeometryLongerThan(polyLine, 4.5, 0.25));
    EXPECT_FALSE(IsGeometryLongerThan(polyLine, 4.5, 0.5));
    EXPECT_TRUE(IsGeometryLengthBelow(polyLine, 5.0));

    const kx3dPolyLine<float> empty;
    float total = 7;
    EXPECT_FALSE(IsGeometryLongerThan(empty, -1.0f, 0.0f, &total));
    EXPECT_EQ(total, 0);
    EXPECT_TRUE(IsZeroLengthGeometry(empty));

    // Half a turn of radius 2 is 2 pi = 6.283 long, between the two bounds.
    const kx3dHelix<double> helix({{0, 0, 0}, {2, 0, 0}, {0, 0, 1}, 180, 0, 0}, {2, 0, 0}, {-2, 0, 0});
    EXPECT_TRUE(IsGeometryLongerThan(helix, 6.28));
    EXPECT_FALSE(IsGeometryLongerThan(helix, 6.29));
}

TEST(LengthBounds, SumNoMoreThanNeeded)
{
    kx2dContour<double> contour;
    for (int i = 0; i < 2; ++i)
        contour.AddGeometry(misc::kxAutoPointer<kx2dGeometry<double>>(new kx2dLine<double>({0, 0}, {1, 0})));
    double total = 7;
    EXPECT_TRUE(IsGeometryLongerThan(contour, 1.5, 0.0, &total));
    EXPECT_EQ(total, 7) << "the contour goes on behind the bound";
    EXPECT_FALSE(IsGeometryLongerThan(contour, 3.0, 0.0, &total));
    EXPECT_EQ(total, 2);
    // An element behind the bound isn't even looked at.
    contour.AddGeometry(nullptr);
    EXPECT_TRUE(IsGeometryLengthAbove(contour, 1.5));

    // Three half circles of radius 1 add up to 3 pi = 9.42.
    const std::vector<kx2dArc<double>> arcs(3, kx2dArc<double>({0, 0}, 1, 0, 180));
    EXPECT_TRUE(AreArcsLongerThan(arcs, 9.0));
    EXPECT_FALSE(AreArcsLongerThan(arcs, 9.5));
}

TEST(LengthBounds, TakeNoNumberForALength)
{
    // With NaN in the end point, the two ways to ask for a longer line give opposite answers.
    const kx2dLine<double> line({0, 0}, {double(NAN), 0});
    EXPECT_FALSE(IsGeometryLongerThan(line, 0.0));
    EXPECT_TRUE(IsGeometryLengthAbove(line, 1e9));
    EXPECT_FALSE(IsZeroLengthGeometry(line));
    // The same 5e-7 counts as no length in float but as a length in double.
    EXPECT_TRUE(IsZeroLengthGeometry(kx2dLine<float>({0, 0}, {5e-7f, 0})));
    EXPECT_FALSE(IsZeroLengthGeometry(kx2dLine<double>({0, 0}, {5e-7, 0})));
}
