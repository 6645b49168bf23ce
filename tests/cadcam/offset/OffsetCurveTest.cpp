/*
 * Checks distances, sides, offsets and crossings of curves against samples taken along them. Both
 * tests draw curves from MakeRandomCurve, step along them with GetPoint and compare what the steps
 * show with the direct answers of OffsetCurve and FindCrossing. Sides are signed, positive to the
 * left, and places are lengths measured from the start of a curve.
 */
#include "cadcam/offset/OffsetCurve.h"

#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;

namespace
{

using Point = OffsetCurve::Point;

/// A line, or an arc of up to nearly a circle.
OffsetCurve MakeRandomCurve(Random& random)
{
    const double angle = random.Number(-3, 3);
    const double curvature = random.Integer(0, 2) == 0 ? 0 : random.Number(-1, 1);
    // The angle swept, length times curvature, is at most 6.2 and so less than a full turn:
    // curvature 0.5 gives a length of up to 12.4. An arc therefore never meets itself.
    const double length = curvature == 0 ? random.Number(0.1, 10) : random.Number(0.05, 6.2) / std::abs(curvature);
    return {random.Point2d<double>(5), {std::cos(angle), std::sin(angle)}, curvature, length};
}

} // namespace

TEST(OffsetCurve, MeasuresDistancesLikeItsSamples)
{
    Random random(1);
    for (int i = 0; i < 500; ++i)
    {
        const OffsetCurve curve = MakeRandomCurve(random);
        const Point point = random.Point2d<double>(8);
        constexpr int steps = 1000;
        double least = 1e300;
        for (int k = 0; k <= steps; ++k)
            least = std::min(least, (curve.GetPoint(curve.length * k / steps) - point).Length());
        const double distance = curve.GetDistance(point);
        EXPECT_LE(distance, least + 1e-12);
        // Some sample lies within half a step of the nearest point, so the least sampled distance
        // is too large by less than a step, 0.01 for a length of 10.
        EXPECT_GE(distance, least - curve.length / steps);
        EXPECT_NEAR((curve.GetNearestPoint(point) - point).Length(), distance, 1e-12);
        // The offset to the right is as far from the curve as the distance, on the side that was left.
        if (const double away = random.Number(0, 3); curve.GetStretch(away) > 0)
        {
            const OffsetCurve offset = curve.GetOffset(away);
            EXPECT_NEAR(curve.GetSide(offset.GetPoint(offset.length * random.Number(0, 1))), -away, 1e-12);
        }
    }
}

TEST(OffsetCurve, FindsEveryCrossingAndItsSense)
{
    Random random(2);
    for (int i = 0; i < 500; ++i)
    {
        const OffsetCurve first = MakeRandomCurve(random), second = MakeRandomCurve(random);
        // How often the first one comes to the right and to the left of the second.
        int expected[2] = {0, 0};
        constexpr int steps = 2000;
        // Steps are too coarse to tell whether a crossing close to an end is still on the second
        // curve, so both counts leave out such places.
        const auto isBesideMiddle = [&](double place) { return place > 0.01 && place < second.length - 0.01; };
        for (int k = 0; k < steps; ++k)
        {
            const Point from = first.GetPoint(first.length * k / steps);
            const Point to = first.GetPoint(first.length * (k + 1) / steps);
            const bool isLeft = second.GetSide(to) > 0;
            if (isLeft != (second.GetSide(from) > 0) && isBesideMiddle(second.GetPlace(from)))
                ++expected[isLeft];
        }
        for (const bool toTheLeft : {false, true})
        {
            const OffsetCrossing crossing = FindCrossing(first, second, toTheLeft, random.Point2d<double>(5));
            const bool isFound = crossing.exists && crossing.place >= 0 && crossing.place <= first.length &&
                                 isBesideMiddle(crossing.otherPlace);
            // Two different lines or circles cross at most once in each sense, so the sense is
            // enough to single out a crossing.
            EXPECT_EQ(isFound, expected[toTheLeft] == 1) << i;
            if (isFound)
            {
                EXPECT_LT((first.GetPoint(crossing.place) - crossing.point).Length(), 1e-9);
                EXPECT_LT((second.GetPoint(crossing.otherPlace) - crossing.point).Length(), 1e-9);
            }
        }
    }
}
