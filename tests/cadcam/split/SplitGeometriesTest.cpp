/*
 * Cuts sets of lines and arcs at the places where they meet and checks the pieces. A random test
 * compares each pair of pieces and lets them meet only near their ends, while the total length is
 * kept. The fixed cases pin down the order and direction of the pieces, the cuts made by single
 * points, the input that vanishes, and lines in space, which are cut where they cross in the xy
 * plane.
 */
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/split/kxSplitGeometries.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace cadcam;

namespace
{

template <class T>
class SplitGeometriesTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SplitGeometriesTest, Precisions);

} // namespace

TYPED_TEST(SplitGeometriesTest, PiecesMeetOnlyInTheirEnds)
{
    using T = TypeParam;
    // The limits below scale with this: a meeting may lie 300 times as far from an end, which is
    // 0.03 in float and 3e-6 in double.
    const T tolerance = std::is_same_v<T, float> ? T(1e-4) : T(1e-8);
    std::size_t cut = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 1000; ++i)
        {
            std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> geometries;
            T length = 0;
            for (int count = random.random.Integer(1, 6); count > 0; --count)
            {
                if (random.random.Flip())
                    geometries.push_back(random.Share2d(random.Line2d()));
                else
                    geometries.push_back(random.Share2d(random.Arc2d()));
                length += geometries.back()->GetLength();
            }
            std::vector<kxTPoint2d<T>> points;
            const auto pieces = kxSplitGeometries::Split(geometries, tolerance, points);
            // Should a run return fewer pieces than it was given, the unsigned difference wraps
            // round, and adding it still lowers the sum correctly.
            cut += pieces.size() - geometries.size();
            T pieceLength = 0;
            for (const auto& piece : pieces)
            {
                pieceLength += piece->GetLength();
                // An arc that bulges past the box of its two ends would fail here, so arcs have to
                // be cut at their extreme points too.
                EXPECT_TRUE(kxGeometryUtils::IsExtentGivenByEndPoints(*piece)) << i;
                // The ends are looked up with ==, so the pieces must use the very points that the
                // split returns.
                for (const auto& end : {piece->GetStartPoint(), piece->GetEndPoint()})
                    EXPECT_NE(std::find(points.begin(), points.end(), end), points.end()) << i;
            }
            // Parts shorter than the tolerance may vanish and ends may move a little, hence an
            // absolute and a relative allowance.
            EXPECT_NEAR(pieceLength, length, 100 * tolerance + length * 1e-6) << i;
            for (const auto& a : pieces)
                for (const auto& b : pieces)
                {
                    // Shapes that overlap leave pieces with the same two ends, in either
                    // direction. Those can meet along their whole length, so the pair is left out.
                    const bool isRepeated =
                        (a->GetStartPoint() == b->GetStartPoint() && a->GetEndPoint() == b->GetEndPoint()) ||
                        (a->GetStartPoint() == b->GetEndPoint() && a->GetEndPoint() == b->GetStartPoint());
                    if (a == b || isRepeated)
                        continue;
                    for (const auto& meeting : kxIsIntersect::GetIntersectionPoints(*a, *b))
                    {
                        // Takes the nearer end of the piece. The larger of the two distances is
                        // checked, so the meeting must be near an end of both pieces; an end that
                        // touches the middle of another piece fails.
                        const auto distance = [&](const kx2dGeometry<T>& piece) {
                            return std::min((meeting.point - piece.GetStartPoint()).Length(),
                                            (meeting.point - piece.GetEndPoint()).Length());
                        };
                        // A touch spreads in float.
                        EXPECT_LE(std::max(distance(*a), distance(*b)), 300 * tolerance) << i;
                    }
                }
        }
    }
    // There are 2000 runs, so this asks for more than 2.5 additional pieces per run on average.
    EXPECT_GT(cut, 5000u);
}

TEST(SplitGeometries, KeepOrderAndDirection)
{
    using Line = kx2dLine<double>;
    using Point = kxTPoint2d<double>;
    // Takes the shapes by value, so decltype(geometry) is the plain type and each shape keeps its
    // own class behind the shared base pointer.
    const auto split = [](auto... geometry)
    {
        std::vector<std::shared_ptr<kx2dGeometry<double>>> geometries{
            std::make_shared<decltype(geometry)>(geometry)...};
        std::vector<std::array<Point, 2>> pieces;
        for (const auto& piece : kxSplitGeometries::Split(geometries, 1e-8))
            pieces.push_back({piece->GetStartPoint(), piece->GetEndPoint()});
        return pieces;
    };
    using Pieces = std::vector<std::array<Point, 2>>;
    // The diagonals cross at (1, 1). Both pieces of the first line come before those of the
    // second, and each points the way its line did.
    EXPECT_EQ(split(Line({0, 0}, {2, 2}), Line({0, 2}, {2, 0})),
              (Pieces{{{{0, 0}, {1, 1}}}, {{{1, 1}, {2, 2}}}, {{{0, 2}, {1, 1}}}, {{{1, 1}, {2, 0}}}}));
    // From right to left: the pieces begin at the left, each pointing back.
    EXPECT_EQ(split(Line({4, 0}, {0, 0}), kx2dPoint<double>(1, 0), kx2dPoint<double>(3, 0)),
              (Pieces{{{{1, 0}, {0, 0}}}, {{{3, 0}, {1, 0}}}, {{{4, 0}, {3, 0}}}}));
    // A circle is cut at 90, 180 and 270 degrees, which gives four arcs if it starts at 0.
    // Starting at 45 it is cut at 0 as well and keeps its own start, which gives five.
    EXPECT_EQ(split(kx2dArc<double>({0, 0}, 1, 0, 360)).size(), 4u);
    EXPECT_EQ(split(kx2dArc<double>({0, 0}, 1, 45, 360)).size(), 5u);
    // The first line has no length and the second is 1e-9 long, below the tolerance of 1e-8, so
    // neither leaves a piece.
    EXPECT_TRUE(split(Line({1, 1}, {1, 1}), Line({5, 5}, {5, 5 + 1e-9})).empty());
    EXPECT_MESSAGE(split(kx2dPolyLine<double>({{0, 0}, {1, 1}})), L"Not implemented");
}

TEST(SplitGeometries, CutLinesInSpaceAsSeenFromAbove)
{
    using Point = kxTPoint3d<double>;
    const auto makeLine = [](const Point& start, const Point& end)
    { return misc::kxAutoPointer<kx3dGeometry<double>>(new kx3dLine<double>(start, end)); };
    // The first two lines cross at (4, 0) only when seen from above: there the first is at height
    // 4 and the second at 0. Both are cut, each at its own height. The third is a mere point from
    // above and has to survive whole.
    const auto pieces = kxSplitGeometries::Split(
        {makeLine({0, 0, 0}, {10, 0, 10}), makeLine({4, -1, 0}, {4, 1, 0}), makeLine({7, 7, 0}, {7, 7, 5})}, 1e-8);
    const Point expected[][2] = {{{0, 0, 0}, {4, 0, 4}},
                                 {{4, 0, 4}, {10, 0, 10}},
                                 {{4, -1, 0}, {4, 0, 0}},
                                 {{4, 0, 0}, {4, 1, 0}},
                                 {{7, 7, 0}, {7, 7, 5}}};
    // The loop indexes expected by the number of pieces, so the sizes must agree first.
    ASSERT_EQ(pieces.size(), std::size(expected));
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        EXPECT_LE((pieces[i]->GetStartPoint() - expected[i][0]).Length(), 1e-12) << i;
        EXPECT_LE((pieces[i]->GetEndPoint() - expected[i][1]).Length(), 1e-12) << i;
    }
    EXPECT_MESSAGE(kxSplitGeometries::Split({misc::kxAutoPointer<kx3dGeometry<double>>(new kx3dArc<double>())}, 1e-8),
                   L"cadcam::kxSplitGeometries::Get2dGeometry: kxSplitGeometries: Unexpected 3d type");
}
