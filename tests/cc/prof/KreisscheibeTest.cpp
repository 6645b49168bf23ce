/*
 * Checks a disc without thickness against its outline, against sampled edges, and against travels
 * worked out by hand. The oracle covers the resting disc. The two travel tests divide the motions
 * between them: in one the motion crosses the disc's plane, so each edge point meets that plane at
 * one travel, and in the other it runs within the plane or almost so, where that division would
 * break down. The last test covers what the disc refuses.
 */
#include "cc/prof/shapes/Kreisscheibe.h"

#include "cc/prof/ProfExceptions.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace prof;
using support::ProfileOutline;
using support::ShapeOracle;

TEST(Kreisscheibe, AnswersLikeItsOutline)
{
    // Radius 0 shrinks the disc to a single point on the axis, which is still a valid shape.
    for (const double radius : {3.0, 0.0})
    {
        const Kreisscheibe disc(radius, 4.0);
        // The outline runs out and back at the same height and so encloses nothing.
        ShapeOracle oracle(disc, ProfileOutline(4.0).LineTo(4.0, radius).LineTo(4.0, 0.0));
        oracle.CheckPoints();
        oracle.CheckLines();
        oracle.CheckPlanes();
        oracle.CheckTriangles();
        oracle.CheckExtremePoints();
    }
}

/// Travels through a disc without inside, against many points of the edge that pass its plane one by one.
TEST(Kreisscheibe, MeetsTravellingEdgesInItsPlane)
{
    // The fixed seed makes every run draw the same edges, so the traced index is enough to find a
    // failing one again.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-3.0, 3.0);
    const Kreisscheibe disc(2.0, 1.0);
    int hits = 0;
    for (int i = 0; i < 3000 && !HasFailure(); ++i)
    {
        double start[3] = {uniform(random), uniform(random), uniform(random)};
        double end[3] = {uniform(random), uniform(random), uniform(random)};
        double motion[3] = {uniform(random), uniform(random), uniform(random)};
        // Makes the edge parallel to the disc, so all its points meet the plane at the same travel
        // and the step is 0.
        if (i % 4 == 1)
            end[2] = start[2];
        // Puts the start in the disc's plane, which it meets at travel 0.
        if (i % 4 == 2)
            start[2] = 1.0;
        SCOPED_TRACE(i);

        constexpr int samples = 4000;
        // The bounds start crossed, so first > last still holds afterwards if no sample met the
        // disc.
        double first = std::numeric_limits<double>::infinity();
        double last = -first;
        double step = 0.0; // of the travel from one sampled point to the next
        for (int s = 0; s <= samples; ++s)
        {
            double point[3];
            LinearCombination(1.0 - double(s) / samples, start, double(s) / samples, end, point);
            // The disc is what moves: its plane reaches the point when 1 + travel * motion[2]
            // equals point[2]. A point at height 3 and a motion of 2 upwards give travel 1. The
            // disc's centre has then moved sideways by travel * motion, and the point is hit if it
            // lies within the radius of 2 from there.
            const double travel = (point[2] - 1.0) / motion[2];
            if (std::hypot(point[0] - travel * motion[0], point[1] - travel * motion[1]) > 2.0)
                continue;
            first = std::min(first, travel);
            last = std::max(last, travel);
            step = std::abs((end[2] - start[2]) / motion[2]) / samples;
        }
        double travels[2];
        const int count = Kante(start, end).TranslationInterval(disc, motion, travels);
        if (first > last)
        {
            // At most a piece between two samples.
            EXPECT_TRUE(count == 0 || travels[1] - travels[0] <= std::abs((end[2] - start[2]) / motion[2]) / samples);
            continue;
        }
        ++hits;
        // Two travels are expected even for a parallel edge, whose interval shrinks to one value.
        ASSERT_EQ(count, 2);
        // The true end lies between the outermost sample that hit and its neighbour, so it may be
        // off by up to one step.
        EXPECT_NEAR(travels[0], first, step + 1e-9);
        EXPECT_NEAR(travels[1], last, step + 1e-9);
    }
    // Keeps the test from passing with hardly any edge having met the disc.
    EXPECT_GT(hits, 500);
}

TEST(Kreisscheibe, SlidesInItsOwnPlane)
{
    const Kreisscheibe disc(2.0, 1.0);
    // The disc moves along x, its rim ahead by 2 and behind by 2. It reaches an edge point at x =
    // 5 after 3 and leaves it after 7; an edge reaching on to x = 9 is left only after 11.
    const struct
    {
        double start[3];
        double end[3];
        double travels[2];
    } cases[] = {
        {{5, 0, 1}, {6, 0, 4}, {3, 7}},                                   // the edge leaves the plane at its start
        {{6, 0, 4}, {5, 0, 1}, {3, 7}},                                   // at its end
        {{5, 0, 0}, {5, 0, 2}, {3, 7}},                                   // crosses it
        {{5, 0, 1}, {5, 3, 1}, {3, 7}},                                   // lies in it
        {{5, -1, 1}, {5, 1, 1}, {3, 7}}, {{5, 0, 1}, {9, 0, 1}, {3, 11}}, // and runs along the motion
    };
    // Rounding leaves a plane a little tilted, and the disc a little beside it.
    for (const double tilt : {0.0, 1e-16, -1e-16, 1e-11})
        for (const double lift : {0.0, 1e-15, -1e-10})
        {
            SCOPED_TRACE(testing::Message() << "tilted by " << tilt << ", lifted by " << lift);
            const double motion[3] = {1.0, 0.0, tilt};
            double travels[2];
            for (const auto& [start, end, expected] : cases)
            {
                SCOPED_TRACE(::testing::PrintToString(start) + ::testing::PrintToString(end));
                // Moving the edge by the lift has the same effect as moving the disc the other
                // way.
                const double liftedStart[3] = {start[0], start[1], start[2] + lift};
                const double liftedEnd[3] = {end[0], end[1], end[2] + lift};
                ASSERT_EQ(Kante(liftedStart, liftedEnd).TranslationInterval(disc, motion, travels), 2);
                EXPECT_NEAR(travels[0], expected[0], 1e-9);
                EXPECT_NEAR(travels[1], expected[1], 1e-9);
            }
            // A point 0.1 above the plane is a true miss, not rounding. Even a tilt of 1e-11 would
            // need a travel of 1e10 to make up that height, and by then the disc is far past it.
            const double above[3] = {5.0, 0.0, 1.1};
            EXPECT_EQ(disc.IntersectLine(Punkt(above), motion, travels), 0);
        }
}

TEST(Kreisscheibe, RefusesWhatItHasNotGot)
{
    const Kreisscheibe disc(2.0, 1.0);
    // Throws even at the disc's own height, where every radius from 0 to 2 belongs to it.
    EXPECT_THROW(disc.RadiusAtHeight(1.0), WerkzeugFehler);
    EXPECT_THROW(Kreisscheibe(std::numeric_limits<double>::quiet_NaN(), 0.0), WerkzeugFehler);
}
