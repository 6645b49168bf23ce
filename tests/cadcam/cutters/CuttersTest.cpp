/*
 * Tests all kinds of cutter through their common interface, then the functions that combine and
 * create them. A random cutter comes with a depth function for its region, and what the cutter
 * keeps of a geometry must agree with the sign of that depth. Further tests cover geometry lying
 * on a cutter's own border, the joining and intersecting of interval lists, the trimming of whole
 * contours with a tree of cutters, and the cutters made for contours, arcs and polylines.
 */
#include "cadcam/cutters/RandomCutters.h"

#include "cadcam/cutters/ParameterIntervals.h"
#include "cadcam/cutters/kx2dCutterUtils.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace intersect;

namespace
{

template <class T>
class CuttersTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;

    // Samples whose depth is smaller than this are left undecided, as rounding in T could put them
    // on either side.
    static constexpr double tolerance = std::is_same_v<T, float> ? 1e-3 : 1e-6;
    static inline const std::vector<T> all{0, 1};

    /// Anywhere, or along a piece of the border and beyond it.
    static misc::kxAutoPointer<kx2dGeometry<T>> MakeLineOrArc(RandomGeometry<T>& make, const RandomCutter<T>& near)
    {
        if (make.random.Flip())
            return make.random.Flip() ? make.Share2d(make.Line2d()) : make.Share2d(make.Arc2d());
        const auto& piece = *near.border[make.random.Integer(0, int(near.border.size()) - 1)];
        // Stays on the circle of the border but starts at a random angle, so it may overlap the
        // real border, leave it or miss it.
        if (const kx2dArc<T>* arc = FindArc(piece))
            return make.Share2d(kx2dArc<T>(arc->GetCenter(), arc->GetRadius(), make.Arc2d().GetStartAngle(), 100));
        const Point start = piece.GetStartPoint(), along = piece.GetEndPoint() - start;
        // Whole shares from -1 to 2 meet the corners of the piece exactly, the others fall
        // anywhere from one length before it to one beyond. Two equal shares make a line without
        // length.
        const auto share = [&]
        { return T(make.random.Flip() ? make.random.Integer(-1, 2) : make.random.Number(-1, 2)); };
        return make.Share2d(kx2dLine<T>(start + share() * along, start + share() * along));
    }

    // Hands on the cutter's list without a copy, so the cutter must outlive the result.
    static const std::vector<T>& Cut(kx2dCutter<T>& cutter, const kx2dGeometry<T>& geometry)
    {
        geometry.AcceptConstVisitor(cutter);
        return cutter.GetKeptIntervals();
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(CuttersTest, Precisions);

} // namespace

TYPED_TEST(CuttersTest, KeepWhatLiesOutside)
{
    using T = TypeParam;
    // Indexed by isKept: first the samples cut away, then those kept.
    int counts[2] = {};
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        for (int i = 0; i < GetCaseCount(5000); ++i)
        {
            const RandomCutter<T> cutter(make);
            const auto geometry = this->MakeLineOrArc(make, cutter);
            const std::vector<T>& kept = this->Cut(*cutter.cutter, *geometry);
            const auto samples = Sample(*geometry, 200);
            for (int k = 0; k <= 200; ++k)
            {
                const double depth = cutter.depth(samples.points[k]);
                if (std::abs(depth) < this->tolerance)
                    continue;
                bool isKept = false;
                // Both ends of a pair count as kept, which matters at k = 0 and k = 200, where a
                // sample falls exactly on the bounds 0 and 1.
                for (std::size_t j = 0; j < kept.size(); j += 2)
                    isKept |= kept[j] <= k / 200.0 && k / 200.0 <= kept[j + 1];
                ASSERT_EQ(isKept, depth < 0) << i << " at " << k / 200.0 << ", depth " << depth;
                ++counts[isKept];
            }
        }
    }
    // Both outcomes must be frequent, or the comparison would prove little.
    for (const int count : counts)
        EXPECT_GT(count, 100000);
}

TYPED_TEST(CuttersTest, KeepTheirOwnBorder)
{
    using T = TypeParam;
    // An oblique axis with decimals that binary numbers can't hold exactly, so the sides computed
    // from it are rounded and the cutters must still recognise them.
    const kx2dLine<T> axis({T(0.1), T(0.2)}, {T(3.7), T(1.9)});
    kx2dTrapezeCutter<T> trapeze(axis, T(0.3), T(0.7));
    kx2dRectangleCutter<T> rectangle(T(0.3));
    rectangle.SetLine(axis);
    kx2dLine<T> left = axis, right = axis;
    OffsetLine(left, T(0.3), T(0.7));
    OffsetLine(right, T(-0.3), T(-0.3));
    // The side must be kept in whichever direction it runs.
    right.Reverse();
    EXPECT_EQ(this->Cut(trapeze, left), this->all);
    EXPECT_EQ(this->Cut(rectangle, right), this->all);
    // A neighbour's side on the same line is not its own.
    right.SetStartPoint(right.GetStartPoint() + (right.GetStartPoint() - right.GetEndPoint()));
    // The start went back by the line's own length, so the second half is the old side and the
    // first lies beyond the rectangle. Only a line that is the side itself is spared.
    EXPECT_NE(this->Cut(rectangle, right), this->all);

    kx2dCircleCutter<T> circle({1, 2}, 5);
    // A negative sweep: the border counts as the circle's own clockwise too.
    EXPECT_EQ(this->Cut(circle, kx2dArc<T>({1, 2}, 5, 30, -120)), this->all);

    EXPECT_MESSAGE(this->Cut(circle, kx2dPoint<T>(1, 2)), L"Not implemented");
    // The new rectangle cutter never got its line, so cutting with it has to fail.
    EXPECT_CODE(this->Cut(rectangle = kx2dRectangleCutter<T>(T(0.3)), axis), 2189);
}

TYPED_TEST(CuttersTest, JoinAndIntersectIntervals)
{
    using T = TypeParam;
    // Sets of the cells between whole numbers.
    const auto toCells = [](const std::vector<T>& intervals)
    {
        // Each unit cell is a bit: {2, 5} sets bits 2, 3 and 4. Bounds go up to 20, so the highest
        // bit is 19 and fits.
        unsigned cells = 0;
        for (std::size_t i = 0; i < intervals.size(); i += 2)
            for (int cell = int(intervals[i]); cell < intervals[i + 1]; ++cell)
                cells |= 1u << cell;
        return cells;
    };
    Random random(1);
    std::vector<T> previous;
    for (int i = 0; i < 2000; ++i)
    {
        std::vector<T> intervals;
        unsigned cells = 0;
        for (int k = random.Integer(0, 6); k > 0; --k)
        {
            // The end may equal the start or come before it. toCells gives no cells for such a
            // pair, so AddInterval must add nothing for it.
            const T start = T(random.Integer(0, 20)), end = T(random.Integer(0, 20));
            AddInterval(intervals, start, end, 0);
            cells |= toCells({start, end});
            ASSERT_EQ(toCells(intervals), cells);
            // Finds two neighbours that don't ascend. Strict order means that touching intervals
            // are merged, {1, 3} and {3, 5} becoming {1, 5}, and that no empty interval stays in
            // the list.
            ASSERT_EQ(std::ranges::adjacent_find(intervals, std::greater_equal()), intervals.end());
        }
        std::vector<T> common = intervals;
        IntersectIntervals(common, previous, 0);
        // The bitwise and is the expected intersection. In the first round previous is still
        // empty, so nothing may remain.
        ASSERT_EQ(toCells(common), cells & toCells(previous));
        ASSERT_EQ(std::ranges::adjacent_find(common, std::greater_equal()), common.end());
        previous = intervals;
    }
}

TYPED_TEST(CuttersTest, TrimContours)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(2, onGrid);
        for (int i = 0; i < GetCaseCount(300); ++i)
        {
            std::vector<RandomCutter<T>> cutters;
            // The list shares the cutters with the vector above, which keeps their depth functions
            // for the checks below.
            CutterList<T> list;
            for (int k = make.random.Integer(0, 6); k > 0; --k)
                list.push_back(cutters.emplace_back(make).cutter);
            const kx2dContour<T> contour = make.Contour2d(4);
            kx2dContour<T> trimmed = contour;
            kx2dCutterUtils<T>::TrimContourWithCutters(trimmed, CutterTree<T>(list));

            const auto getDepth = [&](const auto& point)
            {
                // Starting from -1 makes every point lie outside when there are no cutters. The
                // largest depth is that of the union, as one cutter is enough to remove a point.
                double depth = -1;
                for (const RandomCutter<T>& cutter : cutters)
                    depth = std::max(depth, cutter.depth(point));
                return depth;
            };
            // Nothing that is left may lie inside a cutter.
            for (const auto& point : Sample(trimmed, 50).points)
                ASSERT_LT(getDepth(point), this->tolerance);
            // The converse: whatever lies clearly outside all cutters must still be found on the
            // trimmed contour. Without this loop, a trim that removed everything would pass.
            for (const auto& point : Sample(contour, 50).points)
            {
                if (getDepth(point) >= -this->tolerance)
                    continue;
                const kxTPoint2d<T> narrowed(T(point.x), T(point.y));
                ASSERT_LT(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(narrowed, trimmed)), this->tolerance);
            }
        }
    }
}

TYPED_TEST(CuttersTest, AreMadeForEveryElementAndVertex)
{
    using T = TypeParam;
    using Utils = kx2dCutterUtils<T>;
    using Make = RandomGeometry<T>;
    // A line from (0, 0) to (4, 0), then a half circle about (4, 2) that bulges to (6, 2) and ends
    // at (4, 4).
    kx2dContour<T> contour;
    contour.AddGeometry(Make::Share2d(kx2dLine<T>({0, 0}, {4, 0})));
    contour.AddGeometry(Make::Share2d(kx2dArc<T>({4, 2}, 2, 270, 180)));
    // Probes a place with a line only 0.01 long: it is covered when any cutter takes something
    // away from it.
    const auto isCovered = [](const CutterList<T>& cutters, T x, T y)
    {
        const kx2dLine<T> line({x, y}, {x + T(0.01), y});
        return std::ranges::any_of(cutters, [&](const auto& cutter)
                                   { return CuttersTest<T>::Cut(*cutter, line) != CuttersTest<T>::all; });
    };
    // One band per element, ending squarely at the element's ends. So (-0.5, 0) stays free
    // although it is only 0.5 from the start.
    const CutterList<T> bands = Utils::CreateCutters(std::vector{contour}, 1);
    EXPECT_EQ(bands.size(), 2u);
    EXPECT_TRUE(isCovered(bands, 2, T(0.9)));
    EXPECT_TRUE(isCovered(bands, 6, T(2.5)));
    EXPECT_FALSE(isCovered(bands, T(-0.5), 0));
    // One circle for each of the three vertices. They reach (-0.5, 0) but leave the middle of the
    // line free, as (2, 0.9) is about 2.2 from the nearest vertex.
    const CutterList<T> circles = Utils::CreateVertexCircleCutters({contour}, 1);
    EXPECT_EQ(circles.size(), 3u);
    EXPECT_TRUE(isCovered(circles, T(-0.5), 0));
    EXPECT_FALSE(isCovered(circles, 2, T(0.9)));
    // The arc sweeps only 10 degrees at the bottom, yet the whole disc is cut: (4, 3.9) is on the
    // far side, 1.9 from the centre.
    const CutterList<T> discs =
        Utils::CreateArcCircleCutters({misc::kxAutoPointer<kx2dArc<T>>(new kx2dArc<T>({4, 2}, 2, 270, 10))});
    EXPECT_TRUE(isCovered(discs, 4, T(3.9)));

    const kx2dPolyLine<T> polyLine({{0, 0}, {4, 0}, {4, 4}});
    // One width per vertex, changing evenly between them. At x = 0.1 the first is 1 + 0.1 / 4 =
    // 1.025 wide, between the probes at 0.9 and 1.2, and at y = 3.9 the second is 2.975 wide,
    // enough for the 2.7 to x = 6.7.
    const CutterList<T> trapezes = Utils::CreateTrapezeCutters(polyLine, {1, 2, 3});
    EXPECT_EQ(trapezes.size(), 2u);
    EXPECT_TRUE(isCovered(trapezes, T(0.1), T(0.9)));
    EXPECT_FALSE(isCovered(trapezes, T(0.1), T(1.2)));
    EXPECT_TRUE(isCovered(trapezes, T(6.7), T(3.9)));
    EXPECT_THROW(Utils::CreateTrapezeCutters(polyLine, {1, 2}), misc::kxException);

    // A polyline as an element is neither a line nor an arc, so creating and trimming both refuse
    // it, the latter even with no cutters in the tree.
    contour.AddGeometry(Make::Share2d(polyLine));
    EXPECT_MESSAGE(Utils::CreateCutters(contour, 1), L"Not implemented");
    EXPECT_MESSAGE(Utils::TrimContourWithCutters(contour, CutterTree<T>({})), L"Not implemented");
    // The refused trim must not have lost any elements.
    EXPECT_EQ(contour.GetElements().size(), 3u);
}
