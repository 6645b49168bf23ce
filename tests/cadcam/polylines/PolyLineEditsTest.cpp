/*
 * Checks operations that drop points from polylines, cut them at loops or turn them, with small
 * shapes whose results can be followed by hand. Cutting is also run on random polylines, whose
 * pieces are joined again and must give the input without its repeated points. Most cases run for
 * float and double, because what counts as one point depends on the precision.
 */
#include "cadcam/polylines/PolyLineEdits.h"
#include "cadcam/geometry/generic/ConvertPolyLineType.h"
#include "cadcam/polylines/SelfIntersectionLoops.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "cadcam/polylines/kxPolyLineUtils.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;

namespace
{

template <class T>
class PolyLineEditsTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolyLineEditsTest, Precisions);

} // namespace

TYPED_TEST(PolyLineEditsTest, RemoveShortSegmentsButNeverTheEnds)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    // Lengths are measured from the last point kept. With limit 1, the point at 1.5 goes because
    // it is 0.5 from 1, while the step of exactly 1 stays. The end at 3.2 must remain, so 3 gives
    // way to it.
    EXPECT_EQ(RemoveShortSegments(PolyLine({{0, 0}, {1, 0}, {T(1.5), 0}, {3, 0}, {T(3.2), 0}}), T(1)),
              PolyLine({{0, 0}, {1, 0}, {T(3.2), 0}}));
    const PolyLine square({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}});
    // The second polyline ends 0.5 from its start, less than the limit, and is closed by moving
    // its end onto the start. The third has nothing but short segments and leaves the set, as does
    // the empty one.
    std::vector<PolyLine> set{square, PolyLine({{0, 0}, {4, 0}, {4, 4}, {0, T(0.5)}}),
                              PolyLine({{1, 1}, {2, 1}, {1, 1}}), PolyLine()};
    RemoveShortSegmentsInPlace(set, T(2));
    EXPECT_EQ(set, (std::vector<PolyLine>{square, PolyLine({{0, 0}, {4, 0}, {4, 4}, {0, 0}})}));
    // The ends are 1 apart, under the limit of 2, so this counts as closed. A single polyline
    // becomes empty where a set would lose it.
    PolyLine onePoint({{0, 0}, {GeometryConstants<T>::relativeTolerance / 2, 0}, {1, 0}});
    RemoveShortSegmentsInPlace(onePoint, T(2));
    EXPECT_EQ(onePoint, PolyLine()) << "closed, and nothing is left between its ends";

    // The start stays and the point next to it goes. Unlike above, a polyline of a single point
    // survives.
    const PolyLine withTinyStep({{0, 0}, {T(1e-11), 0}, {1, 0}, {1, 1}});
    EXPECT_EQ(RemoveNegligibleSegments(std::vector<PolyLine>{withTinyStep, PolyLine({{5, 5}})}),
              (std::vector<PolyLine>{PolyLine({{0, 0}, {1, 0}, {1, 1}}), PolyLine({{5, 5}})}));

    const PolyLine open({{0, 0}, {1, 0}, {1, 1}});
    const PolyLine flat({{0, 0}, {1, 0}, {0, 0}});
    std::vector<PolyLine> areas{square, flat, open, PolyLine()};
    // The flat polyline comes before the open one and is still there afterwards, so the check for
    // open ones runs before any removal.
    EXPECT_CODE(RemoveDegeneratePolyLines(areas, false), 2192);
    EXPECT_EQ(areas.size(), 4u) << "an open polyline stops it before anything is gone";
    // With true, open polylines are allowed and kept. The one that runs out and back encloses no
    // area and goes with the empty one.
    RemoveDegeneratePolyLines(areas, true);
    EXPECT_EQ(areas, (std::vector<PolyLine>{square, open}));
}

TYPED_TEST(PolyLineEditsTest, CutLoopsOff)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    const auto split = [](const PolyLine& polyLine)
    {
        std::vector<PolyLine> pieces;
        SplitAtSelfIntersectionLoops<T>(polyLine, pieces, 0);
        return pieces;
    };
    // The segment from (2, 2) to (2, -2) crosses the first one at (2, 0). The cut is made at the
    // end of that segment, not at the crossing, so no new point appears.
    const PolyLine loop({{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, -2}, {0, -2}});
    EXPECT_EQ(split(loop), (std::vector<PolyLine>{PolyLine({{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, -2}}),
                                                  PolyLine({{2, -2}, {0, -2}})}));
    const PolyLine nested(
        {{0, 0}, {10, 0}, {10, 4}, {6, 4}, {6, 1}, {8, 1}, {8, 3}, {7, 3}, {7, T(0.5)}, {7, -2}, {-1, -2}});
    const auto pieces = split(nested);
    // The inner loop closes first, where (7, 3) to (7, 0.5) crosses (6, 1) to (8, 1). It becomes a
    // piece of its own from (6, 1) to (7, 0.5). The rest stays whole, although it crosses the
    // first segment at (7, 0).
    ASSERT_EQ(pieces.size(), 3u);
    EXPECT_EQ(pieces[0].GetEndPoint(), (kxTPoint2d<T>(6, 1)));
    EXPECT_EQ(pieces[1].GetEndPoint(), (kxTPoint2d<T>(7, T(0.5))));

    const PolyLine stairs({{0, 0}, {1, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}, {3, 2}, {3, 1}, {4, 1}});
    ASSERT_EQ(split(stairs).size(), 1u) << "segments on one line don't meet unless they overlap";
    // The repeated point (1, 0) is dropped on the way, so the result is compared with a polyline
    // built without it.
    EXPECT_EQ(split(stairs)[0], kxPolyLineUtils::PointsToPolyLine(stairs.GetPoints()));

    Random random(2);
    for (int i = 0; i < 1000; ++i)
    {
        // Nor when rounding turns them a little.
        PolyLine straight;
        const kxTPoint2d<T> start = random.Point2d<T>(100), end = random.Point2d<T>(100);
        for (int k = 0; k <= 10; ++k)
            straight.GetPoints().push_back(start + T(k) / 10 * (end - start));
        ASSERT_EQ(split(straight).size(), 1u) << i;
    }

    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        for (int i = 0; i < 1000; ++i)
        {
            const PolyLine polyLine = make.PolyLine2d(make.random.Integer(4, 20));
            // Gluing the pieces together shows that cutting neither loses nor moves a point. Each
            // piece must start exactly where the previous one ended, and that shared point is
            // added once.
            PolyLine joined;
            for (const PolyLine& piece : split(polyLine))
            {
                if (!joined.GetPoints().empty())
                {
                    ASSERT_EQ(piece.GetStartPoint(), joined.GetEndPoint());
                }
                for (const auto& point : piece.GetPoints())
                    AddPointIfDistinct(joined, point);
            }
            ASSERT_EQ(joined, kxPolyLineUtils::PointsToPolyLine(polyLine.GetPoints())) << i;
        }
    }
}

TYPED_TEST(PolyLineEditsTest, RemovePointsThatRunBack)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    PolyLine path({{0, 0}, {3, 0}, {5, 0}, {2, 0}, {4, 0}, {4, 1}, {-4, 1}, {4, 2}});
    EXPECT_TRUE(RemoveHorizontalBacktrackPoints(path));
    // Only (5, 0) goes. The turn at (-4, 1) stays, as the way on from it climbs to another height.
    // The return value tells whether anything was removed, so a second run gives false.
    EXPECT_EQ(path, PolyLine({{0, 0}, {3, 0}, {2, 0}, {4, 0}, {4, 1}, {-4, 1}, {4, 2}}));
    EXPECT_FALSE(RemoveHorizontalBacktrackPoints(path));

    // Removing the last of seven points returns 6, which is then one past the end and no longer a
    // valid index.
    EXPECT_EQ(path.RemovePoint(6), 6u);
    EXPECT_EQ(path.GetPoints().size(), 6u);
    const misc::kxstring scalar = std::is_same_v<T, float> ? L"float" : L"double";
    EXPECT_MESSAGE(path.RemovePoint(6),
                   L"cadcam::kx2dPolyLine<" + scalar + L">::RemovePoint: Index of point to remove is out of range");
}

TYPED_TEST(PolyLineEditsTest, TurnAndTellConvexShapes)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    PolyLine square({{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}});
    PolyLine dented({{1, 1}, {2, 0}, {2, 2}, {0, 2}, {1, 1}});
    // Each round ends by reversing both shapes, so convexity is tested clockwise and
    // counterclockwise.
    for (int direction = 0; direction < 2; ++direction)
    {
        EXPECT_TRUE(IsConvex(square));
        EXPECT_FALSE(IsConvex(PolyLine({{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}})));
        EXPECT_TRUE(IsConvex(dented)) << "straight where it closes";
        // First and last point are changed together to keep the shape closed. At (1, 1) it lies on
        // the line from (0, 2) to (2, 0); (1.5, 1.5) is inside the triangle and makes a dent.
        dented.GetPoints().front() = dented.GetPoints().back() = {T(1.5), T(1.5)};
        EXPECT_FALSE(IsConvex(dented)) << "dented where it closes";
        dented.GetPoints().front() = dented.GetPoints().back() = {1, 1};
        square.Reverse();
        dented.Reverse();
    }
    EXPECT_TRUE(IsConvex(PolyLine()));

    RotatePolyLine(square, T(90));
    // A positive angle turns counterclockwise about the origin, taking (2, 0) to (0, 2).
    EXPECT_LE((square.GetPoints()[2] - kxTPoint2d<T>(0, 2)).Length(), 1e-6);
    EXPECT_GT(Orientation<T>({0, 0}, {1, 0}, {1, 1}), 0);
    EXPECT_TRUE(IsInRange(1, 1, 2, true, false, 0));
    EXPECT_FALSE(IsInRange(1, 1, 2, false, false, 0));

    // The step of 1e-8 survives in double, but converting to float merges its two points.
    const kx2dPolyLine<double> fine({{0, 0}, {1e-8, 0}, {1, 0}});
    EXPECT_EQ((ConvertPolyLineType<double, T>(fine)->GetPoints().size()), (std::is_same_v<T, float> ? 2u : 3u));
}
