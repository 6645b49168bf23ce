/*
 * Pins down which parts of lines and arcs remain when everything that lies on another element is
 * taken away. Each element gets a flat list of parameters from 0 to 1, read in pairs as start and
 * end of a part that is kept. The first test compares with lists worked out by hand, the second
 * compares random contours with measured distances.
 */
#include "cadcam/offset/kx2dOverlapSegmentsFinder.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "support/RandomOutlines.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using Elements = std::vector<misc::kxAutoPointer<kx2dGeometry<double>>>;
using Intervals = std::vector<std::vector<double>>;

Elements GetElements(const kx2dContour<double>& contour)
{
    return {contour.GetElements().begin(), contour.GetElements().end()};
}
Intervals Find(const Elements& elements)
{
    return kx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(elements, 1e-6);
}

} // namespace

TEST(OverlapSegmentsFinder, TakesAwayWhatIsTwiceThere)
{
    const auto line = [](const Point& from, const Point& to)
    { return Elements::value_type(new kx2dLine<double>(from, to)); };
    const auto arc = [](double from, double sweep) {
        return Elements::value_type(new kx2dArc<double>({0, 0}, 2, from, sweep));
    };

    // Both lose the shared stretch from x = 1 to x = 2, and neither keeps a copy: the first is
    // left with its first half, the second with its last.
    EXPECT_EQ(Find({line({0, 0}, {2, 0}), line({1, 0}, {3, 0})}), (Intervals{{0, 0.5}, {0.5, 1}}));
    EXPECT_EQ(Find({line({0, 0}, {4, 0}), line({1, 0}, {2, 0})}), (Intervals{{0, 0.25, 0.5, 1}, {}}));
    EXPECT_EQ(Find({line({0, 0}, {4, 0}), line({4, 0}, {0, 0})}), (Intervals{{}, {}}));
    // An arc and its chord, a junction, and a crossing.
    EXPECT_EQ(Find({arc(0, 90), line({2, 0}, {0, 2})}), (Intervals{{0, 1}, {0, 1}}));
    EXPECT_EQ(Find({line({0, 0}, {4, 0}), line({2, 0}, {2, 2})}), (Intervals{{0, 1}, {0, 1}}));
    EXPECT_EQ(Find({line({0, 0}, {4, 4}), line({0, 4}, {4, 0})}), (Intervals{{0, 1}, {0, 1}}));
    // Arcs that overlap at both ends.
    const Intervals around = Find({arc(0, 270), arc(180, 270)});
    // The second arc runs from 180 to 450 degrees and covers 180 to 270 and 0 to 90 of the first.
    // What is left, 90 to 180 out of 270 degrees, is 1/3 to 2/3.
    ASSERT_EQ(around[0].size(), 2u);
    EXPECT_NEAR(around[0][0], 1. / 3, 1e-9);
    EXPECT_NEAR(around[0][1], 2. / 3, 1e-9);
    // A lone element gives no lists at all, rather than one list that holds it whole.
    EXPECT_TRUE(Find({arc(0, 90)}).empty());
}

TEST(OverlapSegmentsFinder, HoldsWhatLiesOnNoOther)
{
    for (int i = 0; i < GetCaseCount(300); ++i)
    {
        SCOPED_TRACE(i);
        Random random(i);
        RandomOutlines outlines{random, true};
        const Elements elements = GetElements(outlines.GetContour(12, true));
        const Intervals intervals = Find(elements);
        for (std::size_t k = 0; k < elements.size(); ++k)
        {
            const double place = random.Number(0, 1);
            const Point point = kxGeometryEvaluator::GetPointFromParameter(*elements[k], place);
            double nearest = 1e300, parameter;
            Point closest;
            for (const auto& other : elements)
                if (&*other != &*elements[k])
                    nearest =
                        std::min(nearest, kxMinSquaredDistance::CalculateToGeometry(point, *other, parameter, closest));
            bool isHeld = false;
            for (std::size_t n = 0; n < intervals[k].size(); n += 2)
                isHeld = isHeld || (intervals[k][n] <= place && place <= intervals[k][n + 1]);
            // The distances are squared, so 1e-24 stands for a distance of 1e-12. Farther from all
            // others the point must be in a kept part, otherwise in none.
            ASSERT_EQ(isHeld, nearest > 1e-24) << k << " at " << place;
        }
    }
}
