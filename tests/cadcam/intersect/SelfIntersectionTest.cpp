/*
 * Checks the search for self-intersections in polylines and contours. Comparing pairs is the
 * simple reference for the sweep line, and both must agree with the public checker on random
 * polygons. Further tests build figures whose answer is known, from large combs and rounded
 * rectangles to neighbours that nearly overlap, and look at refused or non-finite input. The last
 * test holds GetExactSide, which tells the side of a point, against 128-bit integers.
 */
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/intersect/segments/ExactSide.h"
#include "cadcam/intersect/selfintersection/SegmentSweep.h"
#include "cadcam/intersect/selfintersection/SelfIntersectionSearch.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;

namespace
{

template <class T>
class SelfIntersectionTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SelfIntersectionTest, Precisions);

using Checker = kx2dSelfIntersectionChecker;

/// A polygon around a centre, on whole numbers when asked. Rounding to them, and the exchange of two
/// corners in every other polygon, leave some that touch, overlap or cross themselves.
template <class T>
kx2dPolyLine<T> MakePolygon(Random& random, int corners, double size, bool isOnGrid)
{
    const kxTPoint2d<T> center = random.Point2d<T>(isOnGrid ? 0 : size);
    kx2dPolyLine<T> polygon;
    auto& points = polygon.GetPoints();
    for (int i = 0; i < corners; ++i)
    {
        const double angle = 2 * std::numbers::pi * i / corners;
        // With rising angles and positive radii the polygon winds once around its centre and
        // doesn't cross itself, until rounding or the exchange below disturbs it.
        const double radius = size * random.Number(0.4, 1);
        kxTPoint2d<T> corner(T(center.x + radius * std::cos(angle)), T(center.y + radius * std::sin(angle)));
        if (isOnGrid)
            corner = {std::round(corner.x), std::round(corner.y)};
        AddPointIfDistinct(polygon, corner);
    }
    if (random.Flip())
    {
        // Stopping at size - 3 keeps the partner, one or two places on, within the list. It needs
        // at least three points.
        const int first = random.Integer(0, static_cast<int>(points.size()) - 3);
        std::swap(points[first], points[first + random.Integer(1, 2)]);
    }
    // The exchange can bring equal corners side by side: A B A C becomes A A B C. Dropping the
    // repeat avoids an edge of zero length, and has to come before the polygon is closed.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    polygon.Close();
    return polygon;
}

template <class T>
kx2dContour<T> ToContour(const kx2dPolyLine<T>& polyLine)
{
    kx2dContour<T> contour;
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        contour.AddGeometry(RandomGeometry<T>::Share2d(*segment));
    return contour;
}

/// Corners where neighbours miss each other by a few units in the last place.
template <class T>
kx2dContour<T> LoosenJoints(Random& random, const kx2dPolyLine<T>& polyLine, double size)
{
    const T gap = T(size) * std::numeric_limits<T>::epsilon();
    kx2dContour<T> contour;
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
    {
        const bool isFirst = segment == polyLine.LinesBegin();
        // Just the start of a segment moves, while its end stays exact. The first start is left
        // alone, so the contour still ends precisely where it began.
        const auto start = segment->GetStartPoint() + (isFirst ? kxTPoint2d<T>() : random.Point2d<T>(gap));
        contour.AddGeometry(RandomGeometry<T>::Share2d(kx2dLine<T>(start, segment->GetEndPoint())));
    }
    return contour;
}

} // namespace

TYPED_TEST(SelfIntersectionTest, SweepLineAndPairsAgree)
{
    using T = TypeParam;
    Random random(1);
    // Indexed by the expected answer, to show at the end that both answers were well represented.
    int counts[2] = {};
    for (int i = 0; i < 6000; ++i)
    {
        const bool isOnGrid = i % 3 != 0;
        const int size = isOnGrid ? random.Integer(5, 60) : 10;
        std::vector<kx2dPolyLine<T>> polygons;
        // Half the rounds test one polygon by itself; the others use two or three, which may also
        // intersect each other.
        for (int count = random.Flip() ? 1 : random.Integer(2, 3); count > 0; --count)
            polygons.push_back(MakePolygon<T>(random, random.Integer(5, 80), size, isOnGrid));
        const std::span<const kx2dPolyLine<T>> items(polygons);
        const bool expected = IsSelfIntersectingByPairs(items);
        ++counts[expected];
        ASSERT_EQ(IsSelfIntersectingBySweepLine(items), expected) << i;
        ASSERT_EQ(Checker::IsPolyLineSelfIntersecting(polygons), expected) << i;

        // On the grid the gaps would also pull real touches apart.
        const std::vector<kx2dContour<T>> loose{LoosenJoints(random, polygons.front(), size)};
        // On the grid this is an empty span, so both searches then merely have to agree on no
        // items.
        const auto looseItems = std::span(loose).first(isOnGrid ? 0 : 1);
        ASSERT_EQ(IsSelfIntersectingBySweepLine(looseItems), IsSelfIntersectingByPairs(looseItems)) << i;
    }
    EXPECT_GT(std::min(counts[0], counts[1]), 2000);
}

TYPED_TEST(SelfIntersectionTest, NoticesASingleTouchInALargePolygon)
{
    using T = TypeParam;
    // A comb of 60 edges: the teeth point at its back.
    const auto makeComb = [](T tip)
    {
        std::vector<kxTPoint2d<T>> points{{0, 5}, {0, 0}};
        // Tooth 13 alone reaches for the back, the edge at height 5. Its tip at 4.999 stays short,
        // at 5 it touches and at 5.001 it passes through.
        for (int i = 0; i < 28; ++i)
            points.insert(points.end(), {{T(i + 0.5), i == 13 ? tip : T(4)}, {T(i + 1), 0}});
        points.insert(points.end(), {{28, 5}, {0, 5}});
        return kx2dPolyLine<T>(points);
    };
    EXPECT_FALSE(Checker::IsPolyLineSelfIntersecting(makeComb(T(4.999))));
    EXPECT_TRUE(Checker::IsPolyLineSelfIntersecting(makeComb(5)));
    EXPECT_TRUE(Checker::IsPolyLineSelfIntersecting(makeComb(T(5.001))));

    // An open polyline that starts where the other one ends; a third one there is too much.
    kx2dPolyLine<T> first, second;
    // Thirty is even, so the first zigzag ends at (30, 0), exactly where the second starts. Two
    // open ends there count as a continuation; the third polyline starts at the same point and
    // turns it into an intersection.
    for (int i = 0; i <= 30; ++i)
    {
        first.GetPoints().push_back({T(i), T(i % 2)});
        second.GetPoints().push_back({T(i + 30), T(i % 2)});
    }
    const kx2dPolyLine<T> third({{30, 0}, {30, -1}});
    EXPECT_FALSE(Checker::IsPolyLineSelfIntersecting(std::vector{first, second}));
    EXPECT_TRUE(Checker::IsPolyLineSelfIntersecting(std::vector{first, second, third}));
}

TEST(SelfIntersection, ArcsWhoseDataWereRoundedTouchTheirNeighboursInOnePoint)
{
    Random random(5);
    for (int i = 0; i < GetCaseCount(300); ++i)
    {
        // Data are rounded to between 3 and 12 decimals, so the mismatch between an arc and its
        // stated ends ranges from coarse to tiny.
        const double digits = std::pow(10, random.Integer(3, 12));
        const auto round = [&](double value) { return std::round(value * digits) / digits; };
        const auto roundPoint = [&](const kxTPoint2d<double>& point)
        { return kxTPoint2d(round(point.x), round(point.y)); };
        // A rectangle with round corners, turned.
        const double turn = random.Number(0, 90), radius = random.Number(0.2, 5);
        const kxTPoint2d<double> middle = random.Point2d<double>(50), side(random.Number(1, 30), random.Number(1, 30));
        kx2dContour<double> contour;
        // Five passes for four corners: the last one works out the first corner again, just to
        // draw the closing line to its start.
        for (int corner = 0; corner <= 4; ++corner)
        {
            const double angle = turn + 90 * corner, radians = turn * std::numbers::pi / 180;
            // The signs go (+, +), (-, +), (-, -), (+, -), counterclockwise like the arcs, whose
            // start angle grows by 90 degrees per corner. The fifth pass repeats the first pair.
            const double x = corner % 4 == 0 || corner == 3 ? side.x : -side.x, y = corner % 4 < 2 ? side.y : -side.y;
            const kx2dArc<double> exact(middle + kxTPoint2d(x * std::cos(radians) - y * std::sin(radians),
                                                            x * std::sin(radians) + y * std::cos(radians)),
                                        radius, std::fmod(angle, 360), 90);
            const auto start = roundPoint(exact.GetStartPoint());
            if (corner > 0)
                contour.AddGeometry(RandomGeometry<double>::Share2d(kx2dLine<double>(contour.GetEndPoint(), start)));
            // Centre, radius, angle and ends are rounded separately, so the ends no longer lie
            // exactly on the circle. The neighbouring lines use the same rounded ends, which keeps
            // the joints exact.
            if (corner < 4)
                contour.AddGeometry(RandomGeometry<double>::Share2d(
                    kx2dArc<double>(roundPoint(exact.GetCenter()), round(radius), round(exact.GetStartAngle()), 90,
                                    start, roundPoint(exact.GetEndPoint()), 1)));
        }
        ASSERT_TRUE(contour.IsClosed());
        ASSERT_FALSE(Checker::IsContourSelfIntersecting(contour)) << i << ", " << digits;
        // The same imprecise contour must also serve for locating a point; the middle of the
        // rectangle is within it by construction.
        ASSERT_EQ(GetPointLocation(middle, contour, 1e-9), PointLocation::Inside) << i << ", " << digits;
    }
}

TYPED_TEST(SelfIntersectionTest, OfSmallFigures)
{
    using T = TypeParam;
    // Going back over the previous segment counts as an intersection, going straight on does not,
    // and neither does a closed triangle's return to its start. In the last figure the corner (2,
    // 0) merely touches the middle of the bottom edge, which is enough.
    const struct
    {
        std::vector<kxTPoint2d<T>> points;
        bool isIntersecting;
    } cases[] = {
        {{}, false},
        {{{0, 0}, {1, 0}}, false},
        {{{0, 0}, {1, 0}, {0, 0}}, true},
        {{{0, 0}, {4, 0}, {2, 0}}, true},
        {{{0, 0}, {2, 0}, {4, 0}, {4, 1}}, false},
        {{{0, 0}, {1, 0}, {1, 1}, {0, 0}}, false},
        {{{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}}, true},
        {{{0, 0}, {4, 0}, {4, 4}, {2, 0}, {0, 4}, {0, 0}}, true},
    };
    for (const auto& [points, isIntersecting] : cases)
        EXPECT_EQ(Checker::IsPolyLineSelfIntersecting(kx2dPolyLine<T>(points)), isIntersecting) << points.size();

    const auto share = [](auto geometry) { return RandomGeometry<T>::Share2d(geometry); };
    kx2dContour<T> circle, slot, cut;
    EXPECT_FALSE(Checker::IsContourSelfIntersecting(circle));
    circle.AddGeometry(share(kx2dArc<T>({1, 2}, 3, 20, 180)));
    // Takes its ends from the first half, so that the two arcs join without a rounding gap at
    // either end.
    circle.AddGeometry(share(kx2dArc<T>({1, 2}, 3, 200, 180, circle.GetEndPoint(), circle.GetStartPoint())));
    EXPECT_FALSE(Checker::IsContourSelfIntersecting(circle));

    slot.AddGeometry(share(kx2dLine<T>({0, 0}, {5, 0})));
    slot.AddGeometry(share(kx2dArc<T>({5, 1}, 1, 270, 180)));
    slot.AddGeometry(share(kx2dLine<T>({5, 2}, {0, 2})));
    slot.AddGeometry(share(kx2dArc<T>({0, 1}, 1, 90, 180)));
    EXPECT_FALSE(Checker::IsContourSelfIntersecting(slot));
    // Neither figure intersects itself, but the circle reaches x = 4 at height 2 and so cuts the
    // slot's upper line.
    EXPECT_TRUE(Checker::IsContourSelfIntersecting(std::vector{slot, circle}));

    cut.AddGeometry(share(kx2dArc<T>({0, 0}, 1, 0, 270)));
    // The line leaves the arc's end at (0, -1) and meets the circle again at (-12/13, 5/13), at
    // about 157 degrees, which the arc from 0 to 270 covers.
    cut.AddGeometry(share(kx2dLine<T>({0, -1}, {-2, 2})));
    EXPECT_TRUE(Checker::IsContourSelfIntersecting(cut));
}

TYPED_TEST(SelfIntersectionTest, OfNeighboursInSpiteOfRounding)
{
    using T = TypeParam;
    Random random(3);
    for (int i = 0; i < 2000; ++i)
    {
        // A line that runs back over the one before it misses it by rounding.
        const auto start = random.Point2d<T>(10), tip = random.Point2d<T>(10);
        // A point between tip and start, which rounding may push slightly off the line. The
        // overlap must be noticed all the same.
        const auto back = tip + T(random.Number(0.1, 0.9)) * (start - tip);
        ASSERT_TRUE(Checker::IsPolyLineSelfIntersecting(kx2dPolyLine<T>({start, tip, back}))) << i;

        // An arc that leaves a line at a sharp angle, and turns further away, meets it only in the corner.
        const double along = random.Number(0, 6), radius = random.Number(1, 10);
        // This points from the tip to the arc's centre. The arc starts opposite, at normal + 180
        // degrees, and sets off at a right angle to it, 0.05 to 0.5 radians from the line, then
        // bends away counterclockwise.
        const double normal = along + random.Number(0.05, 0.5) + std::numbers::pi / 2;
        const auto getPoint = [&](double angle, double distance)
        { return tip + kxTPoint2d<T>(T(distance * std::cos(angle)), T(distance * std::sin(angle))); };
        const kx2dArc<T> arc(getPoint(normal, radius), T(radius),
                             T(std::fmod(normal * 180 / std::numbers::pi + 180, 360)), T(random.Number(10, 180)));
        // Ends at the arc's computed start instead of tip, which can differ by rounding, so the
        // two share their corner exactly.
        const kx2dLine<T> line(getPoint(along, 5), arc.GetStartPoint());
        ASSERT_FALSE(AreNeighboursIntersecting<T>(line, arc)) << i;
        // The chord shares both ends with the arc, and these two joints must not count as an
        // intersection.
        ASSERT_FALSE(AreNeighboursIntersecting<T>(arc, kx2dLine<T>(arc.GetEndPoint(), arc.GetStartPoint()))) << i;
    }
}

TEST(SelfIntersection, IsRefusedForUnevenOrOtherPieces)
{
    // Three sides of a rectangle, two of length 1 and one of the given size, so size alone sets
    // how uneven the lengths are.
    const auto makeContour = [](double size) {
        return ToContour(kx2dPolyLine<double>({{0, 0}, {1, 0}, {1, size}, {0, size}}));
    };
    const wchar_t* uneven = L"cadcam::ValidateGeometriesLengths: kx2dSelfIntersectionChecker: Unsupported contour or "
                            L"polyline. There are too big and too small geometries together.";
    // Too short, zero and NaN lengths are refused with the same message, while 1e-11 beside 1 is
    // still accepted and its two long sides, that close together, are kept apart.
    EXPECT_MESSAGE(Checker::IsContourSelfIntersecting(makeContour(1e-13)), uneven);
    EXPECT_MESSAGE(Checker::IsContourSelfIntersecting(makeContour(0)), uneven);
    EXPECT_MESSAGE(Checker::IsContourSelfIntersecting(makeContour(NAN)), uneven);
    EXPECT_FALSE(Checker::IsContourSelfIntersecting(makeContour(1e-11)));

    kx2dContour<double> nested = makeContour(1);
    // A contour as a piece of another is neither an arc nor a line, and is refused instead of
    // being skipped.
    nested.AddGeometry(RandomGeometry<double>::Share2d(makeContour(2)));
    EXPECT_MESSAGE(Checker::IsContourSelfIntersecting(nested),
                   L"kx2dSelfIntersectionChecker: Unsupported contour. Only Arc and Line geometries are supported.");
}

TEST(SelfIntersection, IsNotFoundForPointsThatAreNotFinite)
{
    Random random(4);
    std::vector<kx2dLine<double>> apart;
    // The finite segments are parallel and one unit apart, so none of them meet. Mixed among them
    // are ends with NaN or infinity, which defeat ordinary comparisons; the search still has to
    // finish and report no meeting.
    for (int i = 0; i < 500; ++i)
        apart.push_back({{random.Flip() ? NAN : 0, i + 0.5}, {1, random.Flip() ? INFINITY : i}});
    EXPECT_FALSE(DoSegmentsMeet(apart));
}

TEST(ExactSide, IsThatOfWholeNumbers)
{
    Random random(2);
    for (int i = 0; i < 100000; ++i)
    {
        // Points beside a long line, so close that their products agree in all digits of a double.
        const auto number = [&] { return static_cast<std::int64_t>(random.Number(-1e15, 1e15)); };
        // Coordinates stay near 1e15, below 2^53, so the conversion to double loses nothing and
        // both sides judge the same points.
        const std::int64_t ax = number(), ay = number(), dx = random.Integer(1, 1000), dy = random.Integer(1, 1000);
        const std::int64_t far = random.Integer(1, 1000000000);
        const std::int64_t bx = ax + dx * far, by = ay + dy * far;
        // The point lies about halfway along the line, shifted by -1, 0 or 1 in x. The cross
        // product then comes to -dy * far * shift, so a shift of 1 gives side -1 and no shift
        // gives 0.
        const std::int64_t px = ax + dx * (far / 2) + random.Integer(-1, 1), py = ay + dy * (far / 2);
        // The single products can reach about 5e23, beyond 64 bits, while their difference may be
        // zero or tiny beside them.
        const __int128 exact = __int128(bx - ax) * (py - ay) - __int128(by - ay) * (px - ax);
        EXPECT_EQ(GetExactSide(kxTPoint2d<double>(ax, ay), kxTPoint2d<double>(bx, by), kxTPoint2d<double>(px, py)),
                  (exact > 0) - (exact < 0));
    }
}
