/*
 * Checks functions that address a place on a polyline by parameter, point, index or length. Random
 * polylines in the plane and in space are cut, trimmed and restarted at one parameter, and the
 * lengths and points obtained in these ways must agree. Small fixed paths then settle the borders:
 * index ranges, strict limits, repeated points and refused input. Conversions to contours, lines
 * and box outlines close the set.
 */
#include "cadcam/polylines/BoxOutline.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kxPolyLineUtils.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;
using namespace cadcam::kxPolyLineUtils;

namespace
{

template <class T>
class PolyLineUtilsTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using PolyLine = kx2dPolyLine<T>;

    // Absolute bound for distances between points. Lengths get ten times as much, since they add
    // up rounding over several segments.
    const double precision = std::is_same_v<T, float> ? 2e-5 : 1e-12;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolyLineUtilsTest, Precisions);

using PolyLine2 = kx2dPolyLine<double>;
using Point2 = kxTPoint2d<double>;

} // namespace

TYPED_TEST(PolyLineUtilsTest, CutsAndMeasuresAtTheSamePlaces)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        // Stops at the first failing case, which the trace identifies by its number.
        for (int i = 0; i < 2000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // Takes the polyline by value, as it is closed further down, and by auto, so that the
            // same checks serve two and three dimensions.
            const auto expectConsistent = [&](auto polyLine)
            {
                const std::size_t count = polyLine.GetPoints().size();
                // The whole part of a parameter selects the segment and the fraction a place on
                // it: 1.5 is the middle of the second segment. With 4 points the last one is at 3,
                // so values up to 4 also try places beyond the end. On the grid, half steps hit
                // corners and middles exactly.
                const T t =
                    onGrid ? T(make.random.Integer(0, 2 * int(count))) / 2 : T(make.random.Number(0, double(count)));
                const auto point = GetPointOnPolylineFromParameter(polyLine, t);
                const T toPoint = GetLengthOnPolylineFromStartToParameter(polyLine, t);
                const T whole = polyLine.GetLength();

                // The place found for the point may be an earlier passage.
                const T again = GetParameterOnPolylineFromPoint(polyLine, point);
                EXPECT_LE((GetPointOnPolylineFromParameter(polyLine, again) - point).Length(), this->precision);

                // Both targets start out filled, so points left over from before would show in the
                // lengths.
                auto before = polyLine, after = polyLine;
                SplitPolylineAtParameter(polyLine, t, before, after);
                EXPECT_NEAR(before.GetLength(), toPoint, this->precision * 10);
                EXPECT_NEAR(before.GetLength() + after.GetLength(), whole, this->precision * 10);

                auto trimmed = polyLine;
                TrimPolylineStart(trimmed, toPoint);
                EXPECT_NEAR(trimmed.GetLength(), whole - toPoint, this->precision * 10);
                EXPECT_LE((trimmed.GetStartPoint() - point).Length(), this->precision * 10);
                trimmed = polyLine;
                // Cuts the same length from the other end, so the remaining length agrees with the
                // trim above, but the start must not move.
                TrimPolylineEnd(trimmed, toPoint);
                EXPECT_NEAR(trimmed.GetLength(), whole - toPoint, this->precision * 10);
                EXPECT_EQ(trimmed.GetStartPoint(), polyLine.GetStartPoint());

                // Closing adds one more segment, so the length is measured anew before the start
                // is moved.
                polyLine.GetPoints().push_back(polyLine.GetPoints().front());
                const T closedLength = polyLine.GetLength();
                SetBeginAtParameter(t, polyLine);
                EXPECT_TRUE(polyLine.IsClosed());
                EXPECT_NEAR(polyLine.GetLength(), closedLength, this->precision * 10);
                // Parameters above count - 1 now lie on the added closing segment, which the open
                // polyline didn't have, so there the two places can't be compared.
                if (t <= T(count - 1))
                {
                    EXPECT_LE((polyLine.GetStartPoint() - point).Length(), this->precision);
                }
            };
            expectConsistent(make.PolyLine2d(make.random.Integer(2, 6)));
            expectConsistent(make.PolyLine3d(make.random.Integer(2, 6)));
        }
    }
}

TYPED_TEST(PolyLineUtilsTest, MeasuresSegments)
{
    using PolyLine = kx2dPolyLine<TypeParam>;
    const PolyLine path({{0, 0}, {2, 0}, {2, 5}, {2, 5}});
    EXPECT_EQ(GetMaxSegmentLength(path), 5);
    // No polylines at all give 0, whereas a polyline of one point among others is an error, as
    // checked below.
    EXPECT_EQ(GetMaxSegmentLength(std::vector<PolyLine>{}), 0);
    EXPECT_EQ(GetMinSegmentLength(path), 0);
    // The second index is one past the last point, so 0 to 4 covers the whole path, 2 + 5 + 0. A
    // first index above the second gives 0, but it must itself be a valid point.
    EXPECT_EQ(GetSubPolylineLength(path, 0, 4), 7);
    EXPECT_EQ(GetSubPolylineLength(path, 3, 1), 0);
    // The limit is strict: a segment of exactly 2 isn't shorter than 2.
    EXPECT_FALSE(HasSegmentsLessLength(PolyLine({{0, 0}, {2, 0}}), 2));
    EXPECT_TRUE(HasSegmentsLessLength(PolyLine({{0, 0}, {2, 0}}), 3));

    // Straight from the corner before it to a point beside the path.
    EXPECT_NEAR(GetLengthOnPolylineFromStartToPoint(path, {1, TypeParam(0.5)}, 1), std::hypot(1, 0.5), 1e-6);
    // The nearest segment, the one at x = 2, is 1 away from (1, 2), more than the tolerance of
    // 0.5.
    EXPECT_MESSAGE(GetLengthOnPolylineFromStartToPoint(path, {1, 2}, TypeParam(0.5)),
                   L"cadcam::kxPolyLineUtils::GetLengthOnPolylineFromStartToPoint: Point does not belong to polyline");
    const auto contour = PolyLineToContour(path);
    // The contour version measures to the nearest place on the path, (1, 0), and gives 1 where the
    // polyline version gives about 1.118.
    EXPECT_NEAR(GetLengthOnContourFromStartToPoint(contour, {1, TypeParam(0.5)}, 1), 1, 1e-6);
    EXPECT_MESSAGE(GetLengthOnContourFromStartToPoint(contour, {1, 2}, TypeParam(0.5)),
                   L"cadcam::kxPolyLineUtils::GetLengthOnContourFromStartToPoint: point does not belong to contour");
    EXPECT_MESSAGE(GetMaxSegmentLength(std::vector<PolyLine>{path, PolyLine({{0, 0}})}),
                   L"cadcam::kxPolyLineUtils::GetMaxSegmentLength: Unable to find max segment length in zero length "
                   L"polygon");
    EXPECT_MESSAGE(GetSubPolylineLength(path, 4, 4),
                   L"cadcam::kxPolyLineUtils::GetSubPolylineLength: Index out of range");
}

TEST(PolyLineUtils, SplitAndStartAtAPoint)
{
    PolyLine2 path({{0, 0}, {1, 0}, {2, 0}, {3, 0}});
    // The path keeps the part up to the point and the rest is returned. The point itself belongs
    // to both.
    EXPECT_EQ(SplitPolylineAtPoint(path, path.GetPoints().begin() + 2), PolyLine2({{2, 0}, {3, 0}}));
    EXPECT_EQ(path, PolyLine2({{0, 0}, {1, 0}, {2, 0}}));
    EXPECT_EQ(GetSubPolyline(path, 1, 3), PolyLine2({{1, 0}, {2, 0}}));
    EXPECT_EQ(GetSubPolyline(path, 2, 2), PolyLine2());
    // An empty range is fine inside the path, but with three points left a first index of 3 is
    // refused.
    EXPECT_CODE(GetSubPolyline(path, 3, 3), 0);

    // An open polyline can't start elsewhere, and gets no point from the attempt.
    EXPECT_CODE(SetBeginAtParameter(0.5, path), 0);
    EXPECT_EQ(path.GetPoints().size(), 3u);

    PolyLine2 square({{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}});
    // A closed polyline isn't cut in two: it starts at the chosen point instead and nothing is
    // returned.
    EXPECT_EQ(SplitPolylineAtPoint(square, square.GetPoints().begin() + 1), PolyLine2());
    EXPECT_EQ(square.GetStartPoint(), Point2(0, 1));
    SetBeginAtBoundingBoxMinimum(square);
    EXPECT_EQ(square, PolyLine2({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}));
    // Halfway from (1, 0) to (1, 1) there is no corner, so a new point is inserted and becomes
    // both start and end.
    SetBeginAtParameter(1.5, square);
    EXPECT_EQ(square, PolyLine2({{1, 0.5}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 0.5}}));

    PolyLine2 nearlyClosed({{0, 0}, {2, 0}, {2, 2}, {0.25, 0}});
    // The gap is exactly 0.25 and must be smaller than the limit to be closed.
    SnapEndToStart(nearlyClosed, 0.25);
    EXPECT_FALSE(nearlyClosed.IsClosed());
    SnapEndToStart(nearlyClosed, 0.5);
    EXPECT_TRUE(nearlyClosed.IsClosed());
}

TEST(PolyLineUtils, RefineEvenly)
{
    PolyLine2 path({{0, 0}, {3, 0}, {3, 0}, {4, 0}});
    // The length of 4 in 4 lines gives steps of 1: the first segment is divided into three, the
    // last stays, and the repeated point at 3 is dropped.
    IncreaseLinesNumberInPolyline(path, 4);
    EXPECT_EQ(path, PolyLine2({{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}));
    EXPECT_CODE(IncreaseLinesNumberInPolyline(path, 0), 0);
    // An infinite length can't be divided into steps, so it is refused like a count of zero.
    PolyLine2 endless({{0, 0}, {HUGE_VAL, 0}});
    EXPECT_CODE(IncreaseLinesNumberInPolyline(endless, 4), 0);

    RandomGeometry<double> make(2, false);
    for (int i = 0; i < 200; ++i)
    {
        const PolyLine2 before = make.PolyLine2d(5);
        PolyLine2 after = before;
        const int lines = make.random.Integer(1, 50);
        IncreaseLinesNumberInPolyline(after, lines);
        // The count asked for is a minimum, since old corners are kept, and n lines need n + 1
        // points.
        EXPECT_GT(after.GetPoints().size(), std::size_t(lines));
        EXPECT_NEAR(after.GetLength(), before.GetLength(), 1e-10);
    }
}

TYPED_TEST(PolyLineUtilsTest, ConvertsToContoursLinesAndPoints)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    const PolyLine path({{0, 0}, {0, 0}, {1, 0}, {0, 0}});
    // Every polyline gives a contour, even an empty one, so positions still match. The repeated
    // point becomes a line of no length, hence three elements.
    const auto contours = PolyLinesToContours(std::vector<PolyLine>{path, PolyLine({{1, 1}}), PolyLine()});
    ASSERT_EQ(contours.size(), 3u);
    EXPECT_EQ(contours[0].GetElements().size(), 3u);
    EXPECT_TRUE(contours[0].IsClosed());
    EXPECT_EQ(contours[1].GetStartPoint(), (kxTPoint2d<T>(1, 1)));
    EXPECT_TRUE(contours[2].GetElements().empty());

    const auto lines = PolyLinesToLines(std::vector<PolyLine>{path, PolyLine({{1, 1}}), path});
    // Three lines come from each path and none from the single point, so index 4 is the second
    // line of the second path.
    ASSERT_EQ(lines.size(), 6u);
    EXPECT_EQ(lines[4].GetEndPoint(), (kxTPoint2d<T>(1, 0)));
    EXPECT_EQ(PointsToPolyLine(path.GetPoints()), PolyLine({{0, 0}, {1, 0}, {0, 0}}));

    PolyLine moved = path;
    moved.GetPoints()[2].y += GeometryConstants<T>::relativeTolerance / 2;
    EXPECT_FALSE(moved == path);
    EXPECT_TRUE(AreEqualWithinTolerance(moved, path));
    // The same course with another number of points isn't equal, as points are compared one by
    // one.
    EXPECT_FALSE(AreEqualWithinTolerance(PolyLine({{0, 0}, {1, 0}, {0, 0}}), path));
}

TEST(BoxOutline, RunsClockwiseAlongTheBorder)
{
    using Box = kx2dBoundingBox<double>;
    EXPECT_EQ(kx2dContourUtils::BoxToPolyLine(Box({0, 0}, {2, 1})),
              PolyLine2({{0, 0}, {0, 1}, {2, 1}, {2, 0}, {0, 0}}));
    // A box without width becomes a line there and back, an empty box an empty polyline, and a box
    // that is one point an error.
    EXPECT_EQ(kx2dContourUtils::BoxToPolyLine(Box({1, 0}, {1, 3})), PolyLine2({{1, 0}, {1, 3}, {1, 0}}));
    EXPECT_EQ(kx2dContourUtils::BoxToPolyLine(Box()), PolyLine2());
    EXPECT_CODE(kx2dContourUtils::BoxToPolyLine(Box({1, 1}, {1, 1})), 2216);
}
