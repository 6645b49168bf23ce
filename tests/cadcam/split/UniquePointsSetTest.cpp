/*
 * Checks a set that merges points by unifying nearby x and y values within a tolerance. Points are
 * first inserted, then the set is finalized, and only after that can it be searched; the second
 * test checks that both wrong orders are refused. Random points show how far a point may move and
 * how the result is sorted, and a few chosen values show where a group begins and ends.
 */
#include "cadcam/split/kxUniquePointsSet.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace cadcam;

using Point = kxTPoint2d<double>;

TEST(UniquePointsSet, MovesNoPointFurtherThanTheTolerance)
{
    Random random(1);
    for (int i = 0; i < 300; ++i)
    {
        const double tolerance = random.Number(0.001, 1);
        kxUniquePointsSet<double> set(tolerance);
        std::vector<Point> points;
        for (int k = 0; k < 100; ++k)
        {
            points.push_back(random.Point2d<double>(10));
            set.Insert(points.back());
        }
        set.Finalize();
        const auto& all = set.GetAllPoints();
        for (const Point& point : points)
        {
            const Point unified = set.Find(point);
            // A coordinate is replaced by the smallest value of its group, so it can only go down,
            // and by no more than the tolerance.
            ASSERT_TRUE(point.x - unified.x >= 0 && point.x - unified.x <= tolerance);
            ASSERT_TRUE(point.y - unified.y >= 0 && point.y - unified.y <= tolerance);
            ASSERT_NE(std::find(all.begin(), all.end(), unified), all.end());
        }
        for (std::size_t k = 1; k < all.size(); ++k)
        {
            // The points are sorted by y and then by x, without duplicates.
            ASSERT_TRUE(all[k].y > all[k - 1].y || (all[k].y == all[k - 1].y && all[k].x > all[k - 1].x));
            // Different y values must be further apart than the tolerance, or they would belong to
            // one group.
            ASSERT_TRUE(all[k].y == all[k - 1].y || all[k].y - all[k - 1].y > tolerance);
        }
        const kx2dBoundingBox<double> box(random.Point2d<double>(10), random.Point2d<double>(10));
        const auto isInside = [&](const Point& point)
        { return box.min.x < point.x && point.x < box.max.x && box.min.y < point.y && point.y < box.max.y; };
        // The border doesn't count as inside, so the plain count over all points uses strict
        // comparisons too.
        ASSERT_EQ(set.GetPointsInsideBox(box).size(),
                  static_cast<std::size_t>(std::count_if(all.begin(), all.end(), isInside)));
    }
}

TEST(UniquePointsSet, GroupsFromTheSmallestValueOn)
{
    kxUniquePointsSet<float> set(1);
    // Inserted from the largest down on purpose. Grouping starts at 0, which takes in 0.6, while
    // 1.2 is more than 1 away and starts a group. Grouping in the order of insertion would have
    // put 0.6 with 1.2.
    for (const float x : {1.2f, 0.6f, 0.f})
        set.Insert({x, 0});
    EXPECT_MESSAGE(set.GetAllPoints(), L"cadcam::kxUniquePointsSet<float>::ValidateFinalization: The set isn't "
                                       L"finalized. You can't use find before finalizing");
    set.Finalize();
    EXPECT_EQ(set.GetAllPoints(), (std::vector<kxTPoint2d<float>>{{0, 0}, {1.2f, 0}}));
    // The value 0.9 was never inserted, but it is within 1 above 0 and so falls into that group.
    // The value 1.1 is too far above 0 and still below 1.2, so it has no group.
    EXPECT_EQ(set.Find({0.9f, 0}), kxTPoint2d<float>(0, 0));
    EXPECT_MESSAGE(set.Find({1.1f, 0}), L"cadcam::kxUniquePointsSet<float>::UnifyValue: not existing value in unique "
                                        L"array");
    EXPECT_CODE(set.Find({-0.1f, 0}), 0);
    EXPECT_MESSAGE(set.Insert({5, 5}), L"cadcam::kxUniquePointsSet<float>::Insert: The set is already finalized and "
                                       L"you can't add any more points.");
    EXPECT_TRUE(set.GetPointsInsideBox({{0, -1}, {1.2f, 1}}).empty()) << "both lie on the border";
}
