/*
 * Tests the list that collects which stretches of a move collide, with 0 as the move's start and 1
 * as its end. Insert keeps the stretches sorted and merged, and Tidy removes what is too short to
 * matter. Insert is also tested with ends in the wrong order.
 */
#include "cc/primitives/results/kxParamIntervalList.h"

#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

using namespace cc;

namespace
{

kxParamIntervalList MakeList(const std::vector<kxParamInterval>& intervals)
{
    kxParamIntervalList list;
    for (const kxParamInterval& interval : intervals)
        list.Insert(interval);
    return list;
}

} // namespace

TEST(kxParamIntervalList, CoversWhatWasInserted)
{
    Random random(1);
    for (int i = 0; i < 500; ++i)
    {
        std::vector<kxParamInterval> intervals;
        for (int k = random.Integer(1, 12); k > 0; --k)
        {
            const double start = random.Number(0.0, 1.0);
            intervals.emplace_back(start, start + random.Number(0.0, 0.2));
        }
        kxParamIntervalList list = MakeList(intervals);
        // Merging a list into itself must change nothing, although it reads what it is inserting
        // into.
        list.MergeList(list);
        const auto& merged = list.GetIntervals();
        for (std::size_t k = 1; k < merged.size(); ++k)
            ASSERT_GT(merged[k].GetStart(), merged[k - 1].GetEnd() + 1e-12);
        for (double t = 0.0; t < 1.2; t += 0.01)
        {
            const auto holds = [&](const kxParamInterval& interval)
            { return interval.GetStart() <= t && t <= interval.GetEnd(); };
            // Compares both ways: nothing inserted may get lost, and no gap may be covered.
            ASSERT_EQ(std::ranges::any_of(merged, holds), std::ranges::any_of(intervals, holds));
        }
    }
}

TEST(kxParamIntervalList, SwapsEndsThatAreHardlyReversed)
{
    // Ends reversed by 1e-10 count as rounding and are swapped. A reversal by 0.1 or a NaN is
    // refused, and the list stays as it was.
    kxParamIntervalList list = MakeList({{0.3, 0.3 - 1e-10}});
    EXPECT_EQ(list.GetIntervals().front().GetEnd(), 0.3);
    EXPECT_MESSAGE(list.Insert({0.5, 0.4}), L"Interval compare failed");
    EXPECT_MESSAGE(list.Insert({0.5, std::numeric_limits<double>::quiet_NaN()}), L"Interval compare failed");
    EXPECT_EQ(list.GetIntervals().size(), 1u);
}

TEST(kxParamIntervalList, TidiesShortStretchesAndGaps)
{
    // Insert leaves these tiny gaps open. Tidying to 1e-6 moves the start to 0 and closes the gap
    // of 5e-7. The stretch of 1e-7 and the single point at 0.95 vanish, so the end remains 0.9
    // instead of 0.9 + 2e-7.
    kxParamIntervalList list = MakeList({{1e-7, 0.5}, {0.5 + 5e-7, 0.9}, {0.9 + 1e-7, 0.9 + 2e-7}, {0.95, 0.95}});
    EXPECT_EQ(list.GetIntervals().size(), 4u);
    list.Tidy(1e-6);
    ASSERT_EQ(list.GetIntervals().size(), 1u);
    EXPECT_EQ(list.GetIntervals().front(), kxParamInterval(0.0, 0.9));
    EXPECT_FALSE(list.CoversWholeMove());
    // Touches the first stretch at 0.9, and together they make one from 0 to 1.
    list.Insert({0.9, 1.0});
    EXPECT_TRUE(list.CoversWholeMove());
}
