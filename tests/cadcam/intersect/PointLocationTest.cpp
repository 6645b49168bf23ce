/*
 * Checks whether points are placed inside, outside or on the boundary of polylines, contours,
 * loose pieces, trees and boxes. The random tests get the expected place from LocateByTurns on a
 * plain list of corners, then ask the overloads the same question about the same shape in its
 * different forms. Fixed cases cover rays through corners and along edges, the reach of the
 * tolerance, and refused input.
 */
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/intersect/regions/kx2dPolyLinesWithSegmentsTree.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "support/Exceptions.h"
#include "support/LocateByTurns.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

using namespace cadcam;
using enum PointLocation;

namespace
{

template <class T>
class PointLocationTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PointLocationTest, Precisions);

// Repeats the first point at the end, because GetPointLocation refuses open polylines with more
// than one point.
template <class T>
kx2dPolyLine<T> MakeClosed(kx2dPolyLine<T> polyLine)
{
    polyLine.GetPoints().push_back(polyLine.GetStartPoint());
    return polyLine;
}

} // namespace

TYPED_TEST(PointLocationTest, OfPolyLinesFollowsTheirTurns)
{
    using T = TypeParam;
    // Indexed by the value of the location, so that the check at the end can prove each of the
    // three outcomes came up often.
    int counts[3] = {};
    for (const bool isOnGrid : {false, true})
    {
        // Grid coordinates make points fall on edges and corners, which free random numbers hardly
        // ever do.
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 3000; ++i)
        {
            const std::vector<kx2dPolyLine<T>> boundaries{MakeClosed(random.PolyLine2d(random.random.Integer(3, 9))),
                                                          MakeClosed(random.PolyLine2d(3))};
            const kx2dPolyLinesWithSegmentsTree<T> tree(boundaries);
            const kx2dMultipleClosedPolyLine<T> region(boundaries, {0, 1});
            for (int k = 0; k < 10; ++k)
            {
                const auto point = random.Point2d();
                PointLocation expected[2];
                for (int j = 0; j < 2; ++j)
                {
                    std::vector<kxTPoint2d<double>> outline;
                    for (const auto& corner : boundaries[j].GetPoints())
                        outline.emplace_back(corner.x, corner.y);
                    expected[j] = LocateByTurns(point, outline, 1e-9);
                    ASSERT_EQ(GetPointLocation(point, boundaries[j], 0), expected[j]);
                }
                // Two boundaries together follow the even-odd rule: a point within exactly one is
                // inside, a point within both lies in a hole and is outside. Touching either
                // boundary overrides this.
                const PointLocation common = expected[0] == OnBoundary || expected[1] == OnBoundary ? OnBoundary
                                             : expected[0] == expected[1]                           ? Outside
                                                                                                    : Inside;
                ++counts[static_cast<int>(common)];
                ASSERT_EQ(GetPointLocation(point, boundaries, 0), common);
                ASSERT_EQ(GetPointLocation(point, region, 0), common);
                ASSERT_EQ(GetPointLocation(point, std::vector{region}, 0), common);
                ASSERT_EQ(GetPointLocation(point, tree.GetSegmentsTree(), 0), common);
            }
        }
    }
    for (const int count : counts)
        EXPECT_GT(count, 1000);
}

TYPED_TEST(PointLocationTest, OfContoursFollowsTheTurnsOfAFinePolygon)
{
    using T = TypeParam;
    int inside = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(2, isOnGrid);
        for (int i = 0; i < 1000; ++i)
        {
            kx2dContour<T> boundary = random.Contour2d(random.random.Integer(1, 6));
            // A straight line back to the start closes the contour, whatever pieces were drawn
            // before.
            boundary.AddGeometry(random.Share2d(kx2dLine<T>(boundary.GetEndPoint(), boundary.GetStartPoint())));
            const auto outline = Sample(boundary, 200).points;

            // The overloads for loose pieces need the extreme points of each piece at its ends, so
            // arcs are cut at the quadrant points before pieces, shared copies and trees are made
            // from them.
            const kx2dContour<T> split = SplitContourAtQuadrantPoints(boundary);
            const std::vector pieces(split.GetElements().begin(), split.GetElements().end());
            std::vector<std::shared_ptr<kx2dGeometry<T>>> shared;
            for (const auto& piece : pieces)
                shared.push_back(kxGeometryCopy::Copy2dGeometryShared(*piece));
            const kxBoundingBoxesTree<kx2dGeometry<T>> tree(pieces);
            const kxBoundingBoxesTree<kx2dGeometry<T>, std::shared_ptr> sharedTree(shared);
            for (int k = 0; k < 10; ++k)
            {
                const auto point = random.Point2d();
                // The sampled polygon cuts slightly across the arcs, so points within 0.02 of it
                // are skipped as undecided. That margin also exceeds the largest tolerance used
                // below, 1e-3, which therefore can't turn an expected Inside or Outside into
                // OnBoundary.
                const PointLocation expected = LocateByTurns(point, outline, 0.02);
                if (expected == OnBoundary)
                    continue;
                inside += expected == Inside;
                const T tolerance = T(random.random.Flip() ? 0 : 1e-3);
                ASSERT_EQ(GetPointLocation(point, boundary, tolerance), expected);
                ASSERT_EQ(GetPointLocation(point, std::vector{boundary}, tolerance), expected);
                ASSERT_EQ(GetPointLocation(point, pieces, tolerance), expected);
                ASSERT_EQ(GetPointLocation(point, shared, tolerance), expected);
                ASSERT_EQ(GetPointLocation(point, tree, tolerance), expected);
                ASSERT_EQ(GetPointLocation(point, sharedTree, tolerance), expected);
            }
        }
    }
    // Guards against a run in which nearly all points are outside or skipped and the comparisons
    // prove little.
    EXPECT_GT(inside, 1000);
}

TEST(PointLocation, KnowsItsSpecialCases)
{
    using Point = kxTPoint2d<double>;
    const kx2dPolyLine<double> square({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}});
    // From (1, 2) a ray to the right touches the tip at (3, 2) without crossing there, then leaves
    // through the side at x = 6. The tip comes from below in spike and from above in notch, so
    // counting it once in either would flip the result.
    const kx2dPolyLine<double> spike({{0, 0}, {2, 0}, {3, 2}, {4, 0}, {6, 0}, {6, 4}, {0, 4}, {0, 0}});
    const kx2dPolyLine<double> notch({{0, 0}, {6, 0}, {6, 4}, {4, 4}, {3, 2}, {2, 4}, {0, 4}, {0, 0}});
    const struct
    {
        // A reference, so the polylines above must outlive the table.
        const kx2dPolyLine<double>& boundary;
        Point point;
        double tolerance;
        PointLocation location;
    } cases[] = {
        {square, {1, 1}, 0, Inside},         {square, {-1, 0}, 0, Outside},
        {square, {-1, 2}, 0, Outside},       {square, {1, 0}, 0, OnBoundary},
        {square, {2, 2}, 0, OnBoundary},     {spike, {1, 2}, 0, Inside},
        {notch, {1, 2}, 0, Inside},          {square, {1, 0.5}, 0.4, Inside},
        {square, {1, 0.5}, 0.5, OnBoundary}, {square, {-0.4, 0.5}, 0.5, OnBoundary},
    };
    // The points left of the square lie level with its bottom and top edges, so a ray to the right
    // runs along an edge. The tolerance is inclusive and works on both sides: (1, 0.5) is 0.5 from
    // the bottom, inside at 0.4 but on the boundary at 0.5.
    for (const auto& [boundary, point, tolerance, location] : cases)
        EXPECT_EQ(GetPointLocation(point, boundary, tolerance), location) << point.x << ' ' << point.y;

    // A polyline of one point counts as that point: at distance 1 it is met with tolerance 1, but
    // not with 0.9.
    EXPECT_EQ(GetPointLocation<double>({0, 1}, kx2dPolyLine<double>({{0, 0}}), 1), OnBoundary);
    EXPECT_EQ(GetPointLocation<double>({0, 1}, kx2dPolyLine<double>({{0, 0}}), 0.9), Outside);
    EXPECT_CODE(GetPointLocation<double>({0, 1}, kx2dPolyLine<double>(), 1), 2190);
    EXPECT_MESSAGE(GetPointLocation<double>({0, 1}, kx2dPolyLine<double>({{0, 0}, {1, 1}}), 1),
                   L"`anonymous-namespace'::GetPointLocationCalculate: Open polylines not supported");
    // The top of this arc, at 90 degrees, lies between its ends, which breaks the rule for loose
    // pieces. The call must fail even though the point asked for is on the arc.
    const std::vector<std::shared_ptr<kx2dGeometry<double>>> halfCircle{
        std::make_shared<kx2dArc<double>>(Point(0, 0), 1, 0, 180)};
    EXPECT_MESSAGE(GetPointLocation(Point(0, 1), halfCircle, 1),
                   L"`anonymous-namespace'::CountRightRayIntersectionCalculate: Bad input geomteries. Extremum points "
                   L"of every geometry must be in the endpoints.");

    const kx2dBoundingBox<double> box({0, 0}, {10, 10});
    EXPECT_EQ(GetPointLocation(Point(5, 5), box, 1), Inside);
    // The boundary is a band of the tolerance's width to either side: 0.5 and -1 both lie within 1
    // of the side x = 0, while -1.5 doesn't.
    EXPECT_EQ(GetPointLocation(Point(0.5, 5), box, 1), OnBoundary);
    EXPECT_EQ(GetPointLocation(Point(-1, 5), box, 1), OnBoundary);
    EXPECT_EQ(GetPointLocation(Point(-1.5, 5), box, 1), Outside);
    EXPECT_EQ(GetPointLocation<double>({1, 1, 3}, kx3dBoundingBox<double>({0, 0, 0}, {2, 2, 2}), 0.5), Outside);
}
