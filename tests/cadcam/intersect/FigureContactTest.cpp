/*
 * Checks the yes-or-no tests and the parameter searches for polylines, contours, lines, arcs and
 * boxes. Many functions answer the same question for differently packed figures, so the first
 * tests give them the same random shapes and demand the same answer. Inside and outside are also
 * judged by an independent point location along the segment. A further test scales and moves exact
 * grid figures to see that rounding changes no answer, and the last one uses small figures worked
 * out by hand.
 */
#include "cadcam/intersect/kxIsIntersect.h"
#include "support/Exceptions.h"
#include "support/LocateByTurns.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

using namespace cadcam;
using namespace cadcam::kxIsIntersect;

namespace
{

template <class T>
class IntersectionTestsTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(IntersectionTestsTest, Precisions);

// Repeats the first point at the end, so that the last segment leads back to the start. The
// polyline is taken by value, which leaves the caller's one open.
template <class T>
kx2dPolyLine<T> MakeClosed(kx2dPolyLine<T> polyLine)
{
    polyLine.GetPoints().push_back(polyLine.GetStartPoint());
    return polyLine;
}

// Makes each segment an element of its own, in the same order, so that a contour and a polyline
// describe the same shape.
template <class T>
kx2dContour<T> ToContour(const kx2dPolyLine<T>& polyLine)
{
    kx2dContour<T> contour;
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        contour.AddGeometry(RandomGeometry<T>::Share2d(*segment));
    return contour;
}

template <class T>
std::vector<T> Sorted(std::vector<T> values)
{
    std::sort(values.begin(), values.end());
    return values;
}

} // namespace

TYPED_TEST(IntersectionTestsTest, AgreeWithEachOtherHoweverTheFigureIsGiven)
{
    using T = TypeParam;
    int counts[2] = {};
    // Off the grid, figures mostly cross cleanly; on it, shared corners and overlapping edges
    // become likely. The same checks have to hold for both.
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 5000; ++i)
        {
            const auto a = random.PolyLine2d(3), b = random.PolyLine2d(4);
            SegmentParameters<T> onA, onB;
            // This answer is the yardstick for all the other checks of a and b below.
            const bool areMeeting = GetPolyLinesIntersectionParameters(a, b, onA, onB);
            ++counts[areMeeting];
            ASSERT_EQ(areMeeting, !onA.empty());
            ASSERT_EQ(areMeeting, CheckPolyLines(a, b));
            // The figures are exchanged and one is wrapped in a list, as neither may matter.
            ASSERT_EQ(areMeeting, CheckPolyLines(b, std::vector{a}));

            const std::vector polyLines{b, random.PolyLine2d(2)};
            // Two polylines share one tree, so the searches must cover more than the first of
            // them.
            const kx2dPolyLinesWithSegmentsTree<T> tree(polyLines);
            const kx2dLine<T> line = random.Line2d();
            std::vector<T> direct, fromTree;
            ASSERT_EQ(GetLinePolyLineIntersectionParameters(line, polyLines, direct),
                      GetSegmentTreeIntersectionParameters(line, tree, fromTree));
            // Compared without tolerance or sorting: the tree must give the very same values in
            // the same order as the plain search.
            ASSERT_EQ(direct, fromTree);
            ASSERT_EQ(CheckLinePolyLine(line, polyLines), !direct.empty());

            const kx2dArc<T> arc = random.Arc2d();
            std::vector<T> onArc;
            std::vector<kxTPoint2d<T>> points;
            ASSERT_EQ(CheckIntersection<T>(arc, tree.GetSegmentsTree(), onArc),
                      GetArcTreeIntersectionPoints(arc, tree, points));
            // One function gives parameters on the arc and the other gives points, so only their
            // numbers can be compared.
            ASSERT_EQ(onArc.size(), points.size());

            // Contours of the same pieces, without pieces that have no length.
            const kx2dContour<T> contourA = ToContour(a), contourB = ToContour(b);
            const std::vector pieces(contourB.GetElements().begin(), contourB.GetElements().end());
            ASSERT_EQ(areMeeting, CheckContours(contourA, contourB));
            ASSERT_EQ(areMeeting, CheckContours(std::vector{contourB}, std::vector{contourA}));
            // The tree is built straight from the contour's elements, without the contour around
            // them.
            ASSERT_EQ(areMeeting, CheckContourWithTree(contourA, kxBoundingBoxesTree<kx2dGeometry<T>>(pieces)));
            ASSERT_EQ(areMeeting, CheckGeometryContours<T>(contourA, {contourB}));
        }
    }
    // Agreement would mean little if nearly all pairs met or nearly all missed, so both outcomes
    // need a fair share.
    EXPECT_GT(std::min(counts[0], counts[1]), 2000);
}

TYPED_TEST(IntersectionTestsTest, FindWhatLiesInsideAndOutside)
{
    using T = TypeParam;
    // The tolerance for probing right behind a reported start, wide enough for the errors of the
    // coordinate type.
    const double rounding = std::is_same_v<T, float> ? 1e-4 : 1e-10;
    int in = 0, out = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(2, isOnGrid);
        for (int i = 0; i < 1500; ++i)
        {
            const kx2dPolyLine<T> region = MakeClosed(random.PolyLine2d(random.random.Integer(3, 6)));
            const kx2dPolyLinesWithSegmentsTree<T> tree({region});
            const kx2dLine<T> segment = random.Line2d();
            // Without a length there is no stretch of the segment that could lie inside or
            // outside.
            if (segment.GetLength() == 0)
                continue;
            const kx2dPolyLine<T> polyLine({segment.GetStartPoint(), segment.GetEndPoint()});
            const kx2dContour<T> contour = ToContour(polyLine);
            const auto outline = Sample(region, 1).points;
            // Locates the point at parameter t of the segment, from 0 at its start to 1 at its
            // end.
            const auto locate = [&](double t, double tolerance)
            {
                return LocateByTurns(segment.GetStartPoint() + T(t) * (segment.GetEndPoint() - segment.GetStartPoint()),
                                     outline, tolerance);
            };
            bool isIn = false, isOut = false;
            // Samples about 200 places along the segment. A stretch shorter than a step of 0.005
            // can slip through, which the probe below makes up for.
            for (double t = 0; t <= 1; t += 0.005)
            {
                isIn = isIn || locate(t, 0.01) == PointLocation::Inside;
                isOut = isOut || locate(t, 0.01) == PointLocation::Outside;
            }

            // What is found but slipped between the samples begins where it is said to.
            T parameter = 0;
            // Probes at distances 1, 0.5, 0.25 and so on down to about 2e-9 behind the reported
            // start. One of them inside confirms even a sliver. A wrongly reported stretch stays
            // unconfirmed, and the comparison below then fails.
            if (IsSomeOfSegmentIn(segment, tree, parameter))
                for (double step = 1; step > 1e-9; step /= 2)
                    isIn = isIn || locate(parameter + step, rounding) == PointLocation::Inside;
            in += isIn;
            // The same question goes to each form of segment and region, with and without the
            // start parameter.
            ASSERT_EQ(IsSomeOfSegmentIn(segment, tree), isIn) << i;
            ASSERT_EQ(IsSomeOfSegmentIn(segment, region), isIn) << i;
            ASSERT_EQ(IsSomeOfPolyLineIn(polyLine, region), isIn) << i;
            ASSERT_EQ(IsSomeOfPolyLineIn(polyLine, std::vector{region}), isIn) << i;
            ASSERT_EQ(IsSomeOfPolyLineIn(polyLine, tree), isIn) << i;
            ASSERT_EQ(IsSomeOfGeometryIn<T>(segment, region), isIn) << i;
            ASSERT_EQ(IsSomeOfContourIn(contour, tree), isIn) << i;

            const bool isOutFound = IsSomeOfPolyLineOut(polyLine, region);
            out += isOutFound;
            ASSERT_EQ(IsSomeOfContourOut(contour, ToContour(region)), isOutFound) << i;
            // A sampled outside place must have been found in any case. The reverse, found but not
            // sampled, is accepted only off the grid, where a very short stretch may lie between
            // two samples.
            ASSERT_TRUE(isOutFound == isOut || (isOutFound && !isOnGrid)) << i;
        }
    }
    EXPECT_GT(std::min(in, out), 1000);
}

TYPED_TEST(IntersectionTestsTest, FindTheSamePartsWhereverAFigureLies)
{
    using T = TypeParam;
    RandomGeometry<T> random(3, true);
    int found = 0;
    for (int i = 0; i < 3000; ++i)
    {
        kx2dPolyLine<T> region = MakeClosed(random.PolyLine2d(random.random.Integer(3, 6)));
        // Half of the lines run along an edge, and beyond it.
        const kxTPoint2d<T> start = region.GetPoints()[0], end = region.GetPoints()[1];
        // 2 * start - end is the mirror image of end about start. For an edge from (1, 0) to (3,
        // 0) the line runs from (-1, 0) to (3, 0), so its first half lies on the extension and its
        // second half on the edge.
        kx2dPolyLine<T> line = random.random.Flip() ? kx2dPolyLine<T>({T(2) * start - end, end}) : random.PolyLine2d(2);
        // This also drops the mirrored line when the edge itself has no length, since both its
        // points then coincide.
        if (line.GetPoints()[0] == line.GetPoints()[1])
            continue;
        // The figures are captured by reference and the tree is built anew in each call, so the
        // second call sees the moved points and not a tree of the old ones.
        const auto getAnswers = [&]
        {
            const kx2dPolyLinesWithSegmentsTree<T> tree({region});
            const kx2dLine<T> segment = *line.LinesBegin();
            return std::array{
                IsSomeOfPolyLineIn(line, region),       IsSomeOfSegmentIn(segment, tree),
                IsSomeOfGeometryIn<T>(segment, region), IsSomeOfContourIn(ToContour(line), tree),
                IsSomeOfPolyLineOut(line, region),      IsSomeOfContourOut(ToContour(line), ToContour(region))};
        };
        // On the grid there is no rounding.
        const auto expected = getAnswers();
        found += expected[0];
        // Neither 0.1 nor 100 / 3 is exact in binary, so scaling brings in the rounding that the
        // grid figures lacked.
        const T size = random.random.Flip() ? T(0.1) : T(100) / 3;
        const kxTPoint2d<T> place = random.random.Flip() ? kxTPoint2d<T>() : kxTPoint2d<T>(T(100) / 3, T(-200) / 7);
        // Both figures need the same scale and shift, or their position to each other would
        // change.
        for (auto* points : {&region.GetPoints(), &line.GetPoints()})
            for (kxTPoint2d<T>& point : *points)
                point = size * point + place;
        // Array equality compares the six answers one by one, each with its own earlier value.
        ASSERT_EQ(getAnswers(), expected) << i;
    }
    EXPECT_GT(found, 800);
}

TEST(IntersectionTests, TellWhereAFigureIsMet)
{
    using Line = kx2dLine<double>;
    const kx2dBoundingBox<double> box({0, 0}, {4, 4});
    // The line starts inside and leaves through the side at x = 4.
    EXPECT_TRUE(IsIntersect(box, Line({2, 2}, {9, 2})));
    EXPECT_FALSE(IsIntersect(box, Line({1, 1}, {3, 3}))) << "it doesn't reach the border";
    EXPECT_TRUE(IsIntersect<double>({2, 2}, Line({0, 0}, {4, 4})));
    EXPECT_FALSE(IsIntersect<double>({2, 2.001}, Line({0, 0}, {4, 4})));

    // Across a slot, where its second element is met once and its last one twice.
    kx2dContour<double> slot;
    slot.AddGeometry(RandomGeometry<double>::Share2d(Line({0, 0}, {5, 0})));
    slot.AddGeometry(RandomGeometry<double>::Share2d(Line({5, 0}, {5, 2})));
    slot.AddGeometry(RandomGeometry<double>::Share2d(kx2dArc<double>({2.5, 2}, 2.5, 0, 180)));
    std::vector<std::size_t> indices;
    // The value already in the list shows that results are appended and that nothing is cleared.
    std::vector<double> parameters{7};
    EXPECT_FALSE(GetContourIntersectionParameters<double>(Line({0, 9}, {9, 9}), slot, indices, parameters));
    // At y = 3 the arc around (2.5, 2) is met at x = 2.5 ± √5.25, about 0.21 and 4.79, which adds
    // index 2 twice.
    EXPECT_TRUE(GetContourIntersectionParameters<double>(Line({-1, 3}, {6, 3}), slot, indices, parameters));
    // Meets the right side at (5, 1), halfway along this line, hence the 0.5 at the end. One old
    // value and three new ones make four parameters.
    EXPECT_TRUE(GetContourIntersectionParameters<double>(Line({4, 1}, {6, 1}), slot, indices, parameters));
    EXPECT_EQ(indices, (std::vector<std::size_t>{2, 2, 1}));
    EXPECT_EQ(parameters.size(), 4u);
    EXPECT_DOUBLE_EQ(parameters.back(), 0.5);

    // The corner on the arc ends one segment and starts the next.
    const kx2dArc<double> arc({0, 0}, 5, 0, 180);
    // (3, 4) lies on the circle of radius 5. The first segment arrives there from outside and the
    // second leaves outwards, so neither meets the arc elsewhere.
    const kx2dPolyLine<double> corner({{9, 4}, {3, 4}, {0, 9}});
    std::vector<PolyLineContact<double>> contacts;
    parameters.clear();
    EXPECT_TRUE(GetArcPolyLineIntersectionParameters(arc, corner, parameters, contacts));
    ASSERT_EQ(contacts.size(), 2u);
    // A contact names its segment by the address of the segment's first point within the polyline,
    // so the polyline has to outlive the contacts with its points unmoved.
    EXPECT_EQ(contacts[0].segment, &corner.GetPoints()[0]);
    EXPECT_NEAR(contacts[0].parameter, 1, 1e-12);
    EXPECT_EQ(contacts[1].segment, &corner.GetPoints()[1]);
    EXPECT_NEAR(contacts[1].parameter, 0, 1e-12);
    // The arc sweeps 180 degrees, so the parameter is the angle of (3, 4) divided by π, about
    // 0.295.
    for (const double parameter : parameters)
        EXPECT_NEAR(parameter, std::atan2(4, 3) / std::numbers::pi, 1e-12);
}
