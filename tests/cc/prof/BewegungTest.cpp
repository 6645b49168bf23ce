/*
 * Checks two kinds of tool motion: Bewegung, which can turn the axis while the origin moves
 * straight, and Translation, which keeps the axis fixed. For a time between 0 and 1 a motion
 * yields a ToolPlacement, which converts points between world and tool coordinates, and
 * CheckSimplex reports the interval in which a tool touches a point, edge or triangle. Several
 * tests work backwards: they place the contact at a chosen time and then expect the search to find
 * it. Others compare the reported intervals and heights with placements sampled along the move.
 */
#include "cc/prof/motion/Bewegung.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/Translation.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/shapes/HohlWerkzeug.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kreisscheibe.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Zylinder.h"
#include "support/MotionOracle.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <random>

using namespace prof;
using support::MotionOracle;

namespace
{

constexpr double origin[3] = {0.0, 0.0, 0.0};
constexpr double xAxis[3] = {1.0, 0.0, 0.0};
constexpr double zAxis[3] = {0.0, 0.0, 1.0};

// The height is the third coordinate of the point in the tool's frame, so it changes both when the
// tool travels and when it turns. This direct evaluation is the reference for the height profiles
// below.
double HeightOf(const Motion& motion, const double* point, double t)
{
    ToolPlacement placement;
    motion.FrameAt(t, placement);
    double local[3];
    placement.PointToTool(point, local);
    return local[2];
}

} // namespace

TEST(Bewegung, FindsTheContactsOfSampledMoves)
{
    MotionOracle(1).CheckMoves(Kugel(2.0, 0.0));
    MotionOracle(2).CheckMoves(Kugel(0.5, 40.0));
}

TEST(Bewegung, TurnsTheAxisWhileTheOriginMovesStraight)
{
    const double end[3] = {0.0, 0.0, 1.0};
    const double half = std::sqrt(0.5);
    // Halfway the axis must bisect the angle between its two ends. The third case does not turn at
    // all, and the last turns by 3 radians, close to a half-turn, so its middle is at 1.5.
    const struct
    {
        double startAxis[3];
        double endAxis[3];
        double axisHalfway[3];
    } cases[] = {
        {{0, 0, 1}, {1, 0, 0}, {half, 0, half}},
        {{0, 0, -1}, {0, 1, 0}, {0, half, -half}},
        {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}},
        {{1, 0, 0}, {std::cos(3.0), std::sin(3.0), 0}, {std::cos(1.5), std::sin(1.5), 0}},
    };
    for (const auto& [startAxis, endAxis, axisHalfway] : cases)
    {
        const Bewegung motion(origin, startAxis, end, endAxis);
        const double* axes[3] = {startAxis, axisHalfway, endAxis};
        for (int i = 0; i < 3; ++i)
        {
            ToolPlacement placement;
            motion.FrameAt(0.5 * i, placement);
            // The tool's own axis is z in its frame, so carrying that direction to the world gives
            // the axis to compare.
            const double tip[3] = {0.0, 0.0, 1.0};
            double axis[3];
            placement.DirectionToWorld(tip, axis);
            for (int k = 0; k < 3; ++k)
                EXPECT_NEAR(axis[k], axes[i][k], 1e-14);
            EXPECT_EQ(placement.toWorldOffset[2], 0.5 * i);

            const double point[3] = {1.0, 2.0, 3.0};
            double local[3];
            double back[3];
            placement.PointToTool(point, local);
            placement.PointToWorld(local, back);
            for (int k = 0; k < 3; ++k)
                EXPECT_NEAR(back[k], point[k], 1e-14);
        }
    }
    // A placement that has not been set must throw before it writes a result, as the output
    // pointer is null here.
    EXPECT_THROW(ToolPlacement().PointToTool(origin, nullptr), TippunktFehler);
}

TEST(Bewegung, ReportsContactAtTheEndsOfAMoveAsTheEnds)
{
    const double end[3] = {0.0, 0.0, 1.0};
    const Bewegung motion(origin, zAxis, end, xAxis);
    // The second argument is the height of the lowest point, so this ball of radius 3 is centred
    // on the tool's origin. The origin moves away from the point by at most 1, which keeps the
    // point inside throughout.
    const Kugel ball(3.0, -3.0);
    Punkt inside(origin);
    double interval[2];
    ASSERT_EQ(motion.CheckSimplex(ball, inside, interval, 0.0, 1.0), 2);
    // The comparison is exact: contact that already exists at an end must give that end itself and
    // not a value that a search has approached.
    EXPECT_EQ(interval[0], 0.0);
    EXPECT_EQ(interval[1], 1.0);

    const double far[3] = {0.0, 0.0, 50.0};
    Punkt apart(far);
    EXPECT_EQ(motion.CheckSimplex(ball, apart, interval, 0.0, 1.0), 0);
}

/// The face of the tool turns about a point next to a corner of the triangle, so that hardly anything parts the two.
TEST(Bewegung, FindsTheEndOfAContactThatAPivotingToolLeaves)
{
    const Zylinder_flach tool(40.0, 50.0, 0.0);
    const double corners[3][3] = {{2e-6, 2e-6, -4e-5}, {-33.0, -48.0, -239.0}, {165.0, -66.0, -170.0}};
    double axes[2][3] = {{0.296, -0.558, -0.776}, {-0.076, 0.65, 0.756}};
    Normalize(axes[0]);
    Normalize(axes[1]);
    // The origin stays where it is, at the centre of the tool's lower face, while the axis swings
    // by about 166 degrees.
    const Bewegung motion(origin, axes[0], origin, axes[1], Turning::AlongChord);
    Dreieck triangle(corners[0], corners[1], corners[2]);
    double interval[2];
    ASSERT_EQ(motion.CheckSimplex(tool, triangle, interval, 0.0, 1.0), 2);
    EXPECT_EQ(interval[0], 0.0);
    // The distance hardly changes around the end of the contact, so a small error in distance
    // means a large one in time. The end is therefore judged by how far apart tool and triangle
    // are there.
    EXPECT_LT(ShapeDistanceAt(motion, interval[1], tool, triangle), 1e-6);
}

/// Rounding hides on which side of the tool such a corner lies when they almost touch.
TEST(Bewegung, FindsTheCornerOfAVeryLargeTriangle)
{
    using Point = cadcam::kxTPoint3d<double>;
    const Konus_rechts_flach cone(2.0, 9.0, 3.0, 0.0);
    Random random(1);
    for (int i = 0; i < GetCaseCount(5000); ++i)
    {
        const double size = std::pow(10.0, random.Number(5.0, 9.0));
        // The cone is 2 high and its radius is at least 3 throughout, so this corner lies well
        // inside it when the tool stands at the origin.
        const Point inside(random.Number(-1.0, 1.0), random.Number(-1.0, 1.0), random.Number(0.5, 1.5));
        const Point corners[] = {size * random.Direction3d<double>(), size * random.Direction3d<double>()};
        const Point travel = std::pow(10.0, random.Number(0.0, 4.0)) * random.Direction3d<double>();
        // With a fraction s of the travel behind it, the tool passes the origin at time s, for any
        // length of travel. Contact is thus certain, whatever the two distant corners do.
        const Point start = -random.Number(0.0, 1.0) * travel;
        const Bewegung motion(start.GetCoordinates(), zAxis, (start + travel).GetCoordinates(), zAxis);
        Dreieck triangle(corners[0].GetCoordinates(), corners[1].GetCoordinates(), inside.GetCoordinates());
        double interval[2];
        try
        {
            ASSERT_EQ(motion.CheckSimplex(cone, triangle, interval, 0.0, 1.0), 2) << i;
        }
        catch (const DecreaseIntervalMayHelpFehler&) // which counts as a contact
        {
        }
    }
}

/// A disc has no inside to end up in, however the search comes near it.
TEST(Bewegung, FindsWhatPassesThroughADisc)
{
    const Kreisscheibe disc(5.0, 0.0);
    Random random(1);
    for (int i = 0; i < GetCaseCount(2000); ++i)
    {
        const auto start = random.Point3d<double>(10.0);
        const auto end = random.Point3d<double>(10.0);
        const auto axis = random.Direction3d<double>();
        // Odd cases keep the axis upright and even ones turn it towards a random direction.
        const Bewegung motion(start.GetCoordinates(), zAxis, end.GetCoordinates(),
                              i % 2 ? zAxis : axis.GetCoordinates());
        const double t = random.Number(0.0, 1.0);
        ToolPlacement placement;
        motion.FrameAt(t, placement);
        // Both coordinates stay within 3, so the point is at most 4.25 from the centre and inside
        // the rim of radius 5. Carried to the world with the placement at t, it is a point that
        // the disc must meet at that time.
        const double onDisc[3] = {random.Number(-3.0, 3.0), random.Number(-3.0, 3.0), 0.0};
        double place[3];
        placement.PointToWorld(onDisc, place);
        Punkt point(place);
        double interval[2];
        ASSERT_EQ(motion.CheckSimplexFlat(disc, point, interval, 0.0, 1.0), 2) << i;
        // A passage through a disc without thickness may last a mere instant, so the interval has
        // to hold t up to a small error but may be very short.
        ASSERT_LE(interval[0], t + 1e-4) << i;
        ASSERT_GE(interval[1], t - 1e-4) << i;
    }
}

/// What is far away shows the slightest tilt.
TEST(ToolPlacement, PutsEveryAxisOntoZ)
{
    const double tip[3] = {10.0, 20.0, 30.0};
    for (double tilt = 0.1; tilt > 1e-20; tilt *= 0.1)
        for (const double up : {1.0, -1.0})
        {
            // Besides tilts near upright, this covers axes that point almost straight down, where
            // turning the axis onto z is close to a half-turn.
            double axis[3] = {tilt, -0.5 * tilt, up};
            Normalize(axis);
            double point[3];
            // The long lever makes errors visible: an error of 1e-14 in the direction shifts a
            // point 1e4 away by 1e-10, which is the limit allowed below.
            LinearCombination(1.0, tip, 1e4, axis, point);
            double local[3];
            ToolPlacement(tip, axis).PointToTool(point, local);
            EXPECT_LT(Length2d(local), 1e-10) << tilt;
            EXPECT_NEAR(local[2], 1e4, 1e-10) << tilt;
        }
}

TEST(Bewegung, TurnsEvenlyOrAlongTheChord)
{
    const double end[3] = {0.0, 0.0, 1.0};
    const struct
    {
        Turning turning;
        // For a quarter turn from z to x, an even turn has covered a quarter of 90 degrees at
        // 0.25, or 22.5 degrees. Along the chord the axis points to 0.75 z + 0.25 x, which is at
        // 18.4 degrees.
        double angle;
    } cases[] = {{Turning::Even, M_PI / 8.0}, {Turning::AlongChord, std::atan2(0.25, 0.75)}};
    for (const auto& [turning, angle] : cases)
    {
        ToolPlacement placement;
        Bewegung(origin, zAxis, end, xAxis, turning).FrameAt(0.25, placement);
        EXPECT_NEAR(placement.toTool[6], std::sin(angle), 1e-14);
        EXPECT_NEAR(placement.toTool[8], std::cos(angle), 1e-14);
    }
    const double down[3] = {0.0, 0.0, -1.0};
    // The chord between opposite axes passes through zero, where it has no direction.
    EXPECT_THROW(Bewegung(origin, zAxis, end, down, Turning::AlongChord), BewegungsFehler);
}

/// Pieces of the height profile against samples, for turns up to nearly a half-turn.
TEST(Bewegung, SplitsTheHeightOfAPointWhereItTurnsRound)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    int mostPieces = 0;
    for (int i = 0; i < 20000 && !HasFailure(); ++i)
    {
        const double point[3] = {uniform(random), uniform(random), uniform(random)};
        // Every fifth case has no travel, which leaves the turn alone to change the height.
        const double stretch = i % 5 == 0 ? 0.0 : std::pow(10.0, uniform(random));
        const double end[3] = {stretch * uniform(random), stretch * uniform(random), stretch * uniform(random)};
        // The factor stays below pi, so the end axis is not opposite the start and both kinds of
        // turning are possible.
        const double angle = 3.1415 * std::abs(uniform(random));
        const double endAxis[3] = {std::sin(angle), 0.0, std::cos(angle)};
        const Bewegung motion(origin, zAxis, end, endAxis, i % 2 ? Turning::Even : Turning::AlongChord);

        // Neighbouring pieces share a boundary, so n pieces need n + 1 times and heights.
        double t[Motion::maxHeightPieces + 1];
        double z[Motion::maxHeightPieces + 1];
        const int pieces = motion.HeightProfile(point, 0.0, 1.0, t, z);
        ASSERT_LE(pieces, Motion::maxHeightPieces);
        mostPieces = std::max(mostPieces, pieces);
        ASSERT_EQ(t[0], 0.0);
        ASSERT_EQ(t[pieces], 1.0);
        for (int k = 0; k < pieces; ++k)
        {
            ASSERT_NEAR(z[k], HeightOf(motion, point, t[k]), 1e-12);
            double last = z[k];
            for (int s = 1; s <= 20; ++s)
            {
                const double height = HeightOf(motion, point, t[k] + (t[k + 1] - t[k]) * s / 20.0);
                // Within a piece the height must run one way, from z[k] towards z[k + 1]. The sign
                // turns falling pieces into rising ones, and the small allowance absorbs rounding.
                ASSERT_GE((height - last) * (z[k + 1] > z[k] ? 1.0 : -1.0), -1e-12);
                last = height;
            }
        }

        const double low = 0.5 * uniform(random);
        const double high = low + std::abs(uniform(random));
        // In a piece that runs one way the height can be within the range over one stretch at
        // most, so there is room for one interval per piece.
        HeightInterval intervals[Motion::maxHeightPieces];
        const int count = motion.HeightRangeIntervals(point, 0.0, 1.0, low, high, intervals);
        for (int s = 0; s <= 200; ++s)
        {
            const double at = s / 200.0;
            const double height = HeightOf(motion, point, at);
            // So close to a limit, rounding decides on which side the height falls, so such
            // samples prove nothing.
            if (std::min(std::abs(height - low), std::abs(height - high)) < 1e-6)
                continue;
            const bool reported = std::any_of(intervals, intervals + count,
                                              [&](const HeightInterval& interval)
                                              { return interval.entry <= at && at <= interval.exit; });
            ASSERT_EQ(reported, height > low && height < high) << "at " << at;
        }
        for (int k = 0; k < count; ++k)
        {
            // An interval may begin or end at a limit of the range or at an end of the move, so
            // its heights are compared with the real height at that time and not with low or high.
            ASSERT_NEAR(intervals[k].entryHeight, HeightOf(motion, point, intervals[k].entry), 1e-8);
            ASSERT_NEAR(intervals[k].exitHeight, HeightOf(motion, point, intervals[k].exit), 1e-8);
        }
    }
    // Makes sure that the random cases included profiles that turn round several times; simple
    // ones alone would leave the splitting untried.
    EXPECT_GE(mostPieces, 4);
}

TEST(Translation, FindsTheContactsOfSampledMoves)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-3.0, 3.0);
    const Kugel ball(1.0, 0.0);
    for (int i = 0; i < 300 && !HasFailure(); ++i)
    {
        // The first two points are the ends of the move and the other three the obstacle. Point,
        // edge and triangle share their first vertex, so one move tests all three.
        double points[5][3];
        for (auto& point : points)
            for (double& coordinate : point)
                coordinate = uniform(random);
        double axis[3] = {uniform(random), uniform(random), uniform(random)};
        Normalize(axis);
        const Translation motion(points[0], axis, points[1]);
        Punkt point(points[2]);
        Kante edge(points[2], points[3]);
        Dreieck triangle(points[2], points[3], points[4]);
        MotionOracle::CheckMove(motion, ball, point);
        MotionOracle::CheckMove(motion, ball, edge);
        MotionOracle::CheckMove(motion, ball, triangle);
    }
    const double near[3] = {0.0, 0.0, 5e-8};
    // A move of 5e-8 is too short to be accepted.
    EXPECT_THROW(Translation(origin, zAxis, near), TranslationsFehler);
}

/// A corner that just touches, edges along the move, and moves from tiny to very long.
TEST(Translation, FindsContactsThatBeginWithAGraze)
{
    const Konus_rechts_flach cone(2.0, 9.0, 3.0, 0.0);
    const Linse lens(2.0, 8.0, 0.0);
    const Kugel ball(5.0, 0.0);
    const Werkzeug* const tools[] = {&cone, &lens, &ball};
    Random random(1);
    for (int i = 0; i < GetCaseCount(3000) && !HasFailure(); ++i)
    {
        const Werkzeug& tool = *tools[i % 3];
        using Point = cadcam::kxTPoint3d<double>;
        const Point centre = 15.0 * random.Direction3d<double>();
        const Point corners[] = {centre + random.Point3d<double>(2.0), centre + random.Point3d<double>(2.0), centre};
        Dreieck triangle(corners[0].GetCoordinates(), corners[1].GetCoordinates(), corners[2].GetCoordinates());
        Point towards;
        // The distance and its direction, taken with the tool at the origin, tell how to shift the
        // tool so that it just touches the triangle.
        const double distance = triangle.DistanceToTool(ToolPlacement(origin, zAxis), tool, towards.GetCoordinates());
        const Point directions[] = {{0.0, 0.0, 1.0}, corners[1] - corners[0], random.Direction3d<double>()};
        // The directions are the tool's axis, a side of the triangle and a random one; the lengths
        // run from 1e-6 to 1e5.
        const Point travel =
            std::pow(10.0, random.Number(-6.0, 5.0)) * directions[random.Integer(0, 2)].GetNormalized();
        // At the random fraction of the move the tool stands exactly where it touches, so the
        // graze may fall anywhere between start and end.
        const Point start = distance * towards - random.Number(0.0, 1.0) * travel;
        SCOPED_TRACE(i);
        MotionOracle::CheckMove(Translation(start.GetCoordinates(), zAxis, (start + travel).GetCoordinates()), tool,
                                triangle, 0.0, 1.0, 50);
    }
}

TEST(Translation, FollowsHeightsLinearly)
{
    const double end[3] = {0.0, 0.0, 10.0};
    const Translation motion(origin, zAxis, end);
    // Seen from the rising tool, the point sinks from 5 to -5, so its height is 5 - 10 t. It
    // enters the range from 0 to 2 from above, at 2 when t = 0.3, and leaves it at 0 when t = 0.5.
    const double point[3] = {1.0, 0.0, 5.0};
    HeightInterval intervals[Motion::maxHeightPieces];
    ASSERT_EQ(motion.HeightRangeIntervals(point, 0.0, 1.0, 0.0, 2.0, intervals), 1);
    EXPECT_NEAR(intervals[0].entry, 0.3, 1e-12);
    EXPECT_EQ(intervals[0].entryHeight, 2.0);
    EXPECT_NEAR(intervals[0].exit, 0.5, 1e-12);
    EXPECT_EQ(intervals[0].exitHeight, 0.0);
    // From 0.5 on, the height starts at the lower limit and falls, and touching the limit alone
    // does not make an interval.
    EXPECT_EQ(motion.HeightRangeIntervals(point, 0.5, 1.0, 0.0, 2.0, intervals), 0);
}
