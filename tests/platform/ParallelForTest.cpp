/*
 * Checks loops that are shared with helper threads: no index is lost or repeated, an exception
 * reaches the caller, and helpers take over the caller's rounding mode.
 */
#include "platform/ParallelFor.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cfenv>
#include <chrono>
#include <stdexcept>
#include <thread>
#include <vector>

using platform::LoopHelpers;

TEST(ParallelFor, CallsTheBodyOnceForEachIndexWhateverItThrows)
{
    LoopHelpers helpers;
    for (int round = 0; round < 500; ++round)
    {
        const std::size_t count = round % 50;
        std::vector<int> calls(count);
        const auto body = [&](std::size_t index)
        {
            ++calls[index];
            if (index >= 3)
                throw std::out_of_range("");
        };
        const auto run = [&] { helpers.ParallelFor(count, round % 9, round % 4, std::cref(body)); };
        // Indexes from 3 on throw, so a count of 3 still ends quietly. With 4 the loop throws, yet
        // it must have called the body for every index.
        if (count > 3)
            EXPECT_THROW(run(), std::out_of_range);
        else
            EXPECT_NO_THROW(run());
        EXPECT_EQ(calls, std::vector(count, 1));
    }
}

TEST(ParallelFor, HelpersWorkAsTheCallerWould)
{
    LoopHelpers helpers;
    for (const int rounding : {FE_UPWARD, FE_TONEAREST})
    {
        std::fesetround(rounding);
        std::atomic<int> present = 0, places = 0;
        const auto meet = [&](std::size_t)
        {
            // Each call waits for the other two, so the loop ends only if three threads work at
            // the same time.
            for (++present; present < 3;)
                std::this_thread::yield();
            // After a loop that takes no time, the next one is left to the caller.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            // Each place counts in a hexadecimal digit of its own: places 0, 1 and 2 add up to
            // 0x111, while a place used twice would show as a 2.
            places += 1 << 4 * platform::GetPlaceInLoop();
            EXPECT_EQ(std::fegetround(), rounding);
            EXPECT_TRUE(platform::IsInParallelLoop());
            const auto caller = std::this_thread::get_id();
            platform::ParallelFor(9, 9, 1, [&](std::size_t) { EXPECT_EQ(std::this_thread::get_id(), caller); });
        };
        helpers.ParallelFor(3, 3, 1, meet);
        EXPECT_EQ(places, 0x111);
        EXPECT_FALSE(platform::IsInParallelLoop());
    }
}
