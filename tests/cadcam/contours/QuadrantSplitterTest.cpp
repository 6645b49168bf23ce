/*
 * Tests the splitting of arcs and contours at quadrant points, after which the end points of a
 * piece alone give its extent. Random contours are checked for this and for an unchanged course,
 * and single arcs for the exact sweeps of their pieces.
 */
#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

template <class T>
class QuadrantSplitterTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(QuadrantSplitterTest, Precisions);

} // namespace

TYPED_TEST(QuadrantSplitterTest, GivesPiecesBoundedByTheirEnds)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 2000; ++i)
        {
            const kx2dContour<T> contour = random.Contour2d(3);
            const kx2dContour<T> split = SplitContourAtQuadrantPoints(contour);
            ASSERT_TRUE(split.IsContinuous(0));
            // Splitting must not move the ends at all, not even by rounding.
            ASSERT_EQ(split.GetStartPoint(), contour.GetStartPoint());
            ASSERT_EQ(split.GetEndPoint(), contour.GetEndPoint());
            ASSERT_NEAR(split.GetLength(), contour.GetLength(), contour.GetLength() * 1e-5);
            for (const auto& piece : split.GetElements())
                ASSERT_TRUE(kxGeometryUtils::IsExtentGivenByEndPoints(*piece));
        }
    }
}

TEST(QuadrantSplitter, CutsAtRightAngles)
{
    // Quadrant points within the tolerance of an end are not cut. With radius 1, the points at 90
    // and 270 degrees are about 0.77 from the ends of the arc from 45 to 315, so a tolerance of
    // 0.8 leaves just the cut at 180. An arc without sweep stays one piece.
    const struct
    {
        double start, sweep, tolerance;
        std::vector<double> sweeps;
    } cases[] = {
        {45, 270, 1e-9, {45, 90, 90, 45}},
        {0, 360, 1e-9, {90, 90, 90, 90}},
        {100, -110, 1e-9, {-10, -90, -10}},
        {45, 270, 0.8, {135, 135}},
        {0, 90.0000001, 0.001, {90.0000001}},
        {30, -360, 10, {-360}},
        {30, 0, 0, {0}},
    };
    for (const auto& [start, sweep, tolerance, sweeps] : cases)
    {
        const auto pieces = SplitArcAtQuadrantPoints(kx2dArc<double>({1, 2}, 1, start, sweep), tolerance);
        ASSERT_EQ(pieces.size(), sweeps.size()) << start << ' ' << sweep;
        for (std::size_t i = 0; i < pieces.size(); ++i)
            EXPECT_NEAR(pieces[i].GetSweepAngle(), sweeps[i], 1e-9);
    }
    kx2dContour<double> contour;
    // Lines and arcs can be split, a polyline as an element can't.
    contour.AddGeometry(misc::kxAutoPointer<kx2dGeometry<double>>(new kx2dPolyLine<double>({{0, 0}, {1, 1}})));
    EXPECT_MESSAGE(SplitContourAtQuadrantPoints(contour), L"Not implemented");
}
