/*
 * Checks offsets that are given back as polylines, with arcs replaced by chords within a
 * tolerance. The third argument chooses the side: for the counterclockwise square 1 leads outwards
 * and 0 inwards. Results are compared by area, number of points, or exact corners.
 */
#include "cadcam/offset/PolyLineOffset.h"

#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace cadcam;

namespace
{

using PolyLine = kx2dPolyLine<double>;
using PolyLines = std::vector<PolyLine>;

double GetArea(const PolyLines& polyLines)
{
    return OutlineOracle(PolyLinesToContours(polyLines)).GetArea();
}

const PolyLine square({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}});

} // namespace

TEST(PolyLineOffset, StaysWithinTheTolerance)
{
    const PolyLines outer = OffsetPolyLine(square, 1, 1, 0.001), inner = OffsetPolyLine(square, 1, 0, 0.001);
    ASSERT_EQ(outer.size(), 1u);
    EXPECT_TRUE(outer[0].IsClosed());
    // The sides add 4 * 4 to the area of 16, and the four corner arcs make up a circle of radius
    // 1. Chords that stray by at most 0.001 change the area by at most that times the
    // circumference.
    EXPECT_NEAR(GetArea(outer), 32 + std::numbers::pi, 0.001 * 2 * std::numbers::pi);
    EXPECT_LT(outer[0].GetPoints().size(), 100u);
    ASSERT_EQ(inner.size(), 1u);
    EXPECT_EQ(inner[0].GetPoints().size(), 5u);
    EXPECT_NEAR(GetArea(inner), 4, 1e-12);
    EXPECT_TRUE(OffsetPolyLine(square, 3, 0, 0.001).empty());
}

TEST(PolyLineOffset, GivesARunForEachPart)
{
    const PolyLine dumbbell({{0, 0},
                             {4, 0},
                             {4, 1.5},
                             {8, 1.5},
                             {8, 0},
                             {12, 0},
                             {12, 4},
                             {8, 4},
                             {8, 2.5},
                             {4, 2.5},
                             {4, 4},
                             {0, 4},
                             {0, 0}});
    const PolyLines parts = OffsetPolyLine(dumbbell, 1, 0, 0.001);
    // The neck between y = 1.5 and y = 2.5 is only 1 wide, so moving both its sides inwards by 1
    // closes it and leaves the two squares apart.
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_TRUE(parts[0].IsClosed() && parts[1].IsClosed());

    const PolyLines ways =
        OffsetPolyLines(PolyLines{PolyLine({{0, 0}, {4, 0}}), PolyLine({{0, 9}, {4, 9}})}, 1, 1, 0.1);
    EXPECT_EQ(ways, (PolyLines{PolyLine({{0, -1}, {4, -1}}), PolyLine({{0, 8}, {4, 8}})}));
}

TEST(PolyLineOffset, CopiesWhatHardlyMoves)
{
    // A distance no larger than the tolerance gives a copy, even if it is negative. Only beyond
    // that is a negative distance refused.
    EXPECT_EQ(OffsetPolyLine(square, -0.1, 1, 0.1), PolyLines{square});
    EXPECT_EQ(OffsetPolyLine(PolyLine(), 5, 1, 0.1), PolyLines{PolyLine()});
    EXPECT_CODE(OffsetPolyLine(square, -1, 1, 0.1), 2181);
}
