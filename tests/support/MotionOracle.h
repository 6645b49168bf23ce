/*
 * Draws random tool moves and triangles, and checks the contact interval that a motion computes
 * against dense sampling. CheckMoves takes cases from MakeCase and hands a point, an edge and the
 * triangle of each to CheckMove, which also serves alone for a chosen move. CheckMove places the
 * tool at evenly spaced parameters and requires the interval to hold every clear overlap it meets.
 * Each draw advances one random generator, so a case comes back only with the same seed and the
 * same calls before it.
 */
#pragma once

#include "cc/prof/ProfMath.h"
#include "cc/prof/motion/Bewegung.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/shapes/Werkzeug.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <random>
#include <sstream>
#include <string>

namespace support
{

/// Checks moving tools against the same tool placed at many parameters of the move. Distances at a placement have their
/// own proof (ShapeOracle).
class MotionOracle
{
public:
    explicit MotionOracle(unsigned seed = 1) : m_random(seed) { m_cases = GetCaseCount(m_cases); }

    /// A tool's move and a triangle.
    struct Case
    {
        // MakeCase gives both axes unit length.
        double start[3];
        double startAxis[3];
        double end[3];
        double endAxis[3];
        double points[3][3];

        std::string GetText() const
        {
            std::ostringstream text;
            // 17 significant digits bring back the same doubles when a failing case is pasted into
            // a test.
            text.precision(17);
            const auto add = [&](const char* name, const double* v)
            { text << name << " {" << v[0] << ", " << v[1] << ", " << v[2] << "} "; };
            add("start", start);
            add("axis", startAxis);
            add("end", end);
            add("axis", endAxis);
            for (const auto& point : points)
                add("vertex", point);
            return text.str();
        }
    };

    /// Random moves of a tool: straight ones, turning ones up to nearly a half-turn, some that hardly move, and some
    /// that slide along the triangle.
    Case MakeCase(const prof::Werkzeug& tool)
    {
        Case result;
        auto& [start, startAxis, end, endAxis, points] = result;
        // The added 1 keeps the scale above zero even for a tool without height.
        const double size = tool.GetTopHeight() - tool.GetBottomHeight() + 1.0;
        // The exponent is drawn evenly, so triangles of a hundredth of the tool's size are as
        // likely as those of ten times its size.
        const double spread = size * std::pow(10.0, Uniform(-2.0, 1.0));
        Direction(startAxis);
        Direction(endAxis);
        // One move in three keeps its axis. Otherwise 0.0001 to 10 times a random direction is
        // added to the start axis: the small end barely tilts it, while 10 times a nearly opposite
        // direction almost reverses it.
        const double turn = Pick(3) == 0 ? 0.0 : std::pow(10.0, Uniform(-4.0, 1.0));
        prof::LinearCombination(1.0, startAxis, turn, endAxis, endAxis);
        prof::Normalize(endAxis);
        // One move in six travels at most 1e-8 along each coordinate.
        const double travel = Pick(6) == 0 ? 1e-8 : size * std::pow(10.0, Uniform(-2.0, 1.0));
        const double centre[3] = {Uniform(-2.0, 2.0) * size, Uniform(-2.0, 2.0) * size, Uniform(-2.0, 2.0) * size};
        for (int k = 0; k < 3; ++k)
        {
            start[k] = Uniform(-1.0, 1.0) * size;
            end[k] = start[k] + Uniform(-1.0, 1.0) * travel;
            for (auto& point : points)
                point[k] = centre[k] + Uniform(-1.0, 1.0) * spread;
        }
        // Has to come last, since it measures from the finished triangle and rewrites start and
        // end.
        if (Pick(4) == 0)
            SlideAlongTriangle(tool, points, start, end, startAxis);
        return result;
    }

    /// Points, edges and triangles against random moves.
    void CheckMoves(const prof::Werkzeug& tool)
    {
        // Stops at the first failure, so that the trace shows just the case that caused it.
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const Case next = MakeCase(tool);
            const auto& [start, startAxis, end, endAxis, points] = next;
            SCOPED_TRACE(next.GetText());

            const prof::Bewegung motion(start, startAxis, end, endAxis,
                                        Pick(2) ? prof::Turning::Even : prof::Turning::AlongChord);
            prof::Punkt point(points[0]);
            prof::Kante edge(points[0], points[1]);
            prof::Dreieck triangle(points[0], points[1], points[2]);
            // One case in three starts part way, which checks that the interval respects a lower
            // bound other than 0.
            const double t0 = Pick(3) ? 0.0 : Uniform(0.0, 0.9);
            CheckMove(motion, tool, point, t0, 1.0);
            CheckMove(motion, tool, edge, t0, 1.0);
            CheckMove(motion, tool, triangle, t0, 1.0);
        }
    }

    /// The contact of one move against sampled placements.
    static void CheckMove(const prof::Motion& motion, const prof::Werkzeug& tool, prof::Simplex& simplex,
                          double t0 = 0.0, double t1 = 1.0, int samples = 2000)
    {
        // Distances within this of zero count as undecided: there the motion may report contact or
        // none.
        constexpr double unclear = 1e-6;
        const auto distanceAt = [&](double t)
        {
            prof::ToolPlacement placement;
            double direction[3];
            motion.FrameAt(t, placement);
            return simplex.DistanceToTool(placement, tool, direction);
        };
        // 7 lies beyond the end of the usual range, so a result of 2 that leaves the interval
        // unset fails the check against t1.
        double interval[2] = {7.0, 7.0};
        const int result = motion.CheckSimplex(tool, simplex, interval, t0, t1);

        double smallest = std::numeric_limits<double>::infinity();
        // Both starting values lie outside 0 to 1 on the harmless side: if no sample overlaps
        // clearly, the comparisons with the interval hold by themselves.
        double first = 2.0; // parameters of clear contact
        double last = -1.0;
        for (int i = 0; i <= samples; ++i)
        {
            // Rounding could carry the last sample past t1, hence the min.
            const double t = std::min(t0 + (t1 - t0) * i / samples, t1);
            const double distance = distanceAt(t);
            smallest = std::min(smallest, distance);
            if (distance < -unclear)
            {
                first = std::min(first, t);
                last = std::max(last, t);
            }
        }
        if (smallest < -unclear)
        {
            ASSERT_EQ(result, 2) << "overlap of " << -smallest << " at " << first;
        }
        // Reached with result 0 only if no sample overlapped by more than the undecided margin, so
        // there is no interval to check.
        if (result == 0)
            return;
        ASSERT_EQ(result, 2);
        ASSERT_LE(t0, interval[0]);
        ASSERT_LE(interval[0], interval[1]);
        ASSERT_LE(interval[1], t1);
        // It holds all contact, and both ends are in contact.
        EXPECT_LE(interval[0], first);
        EXPECT_GE(interval[1], last);
        EXPECT_LE(distanceAt(interval[0]), unclear);
        EXPECT_LE(distanceAt(interval[1]), unclear);
    }

private:
    double Uniform(double low, double high) { return std::uniform_real_distribution<double>(low, high)(m_random); }
    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_random); }

    void Direction(double* out)
    {
        // Dropping points outside the unit ball keeps the cube's corners from being favoured, and
        // dropping those near zero keeps Normalize away from tiny lengths.
        do
        {
            for (int k = 0; k < 3; ++k)
                out[k] = Uniform(-1.0, 1.0);
        } while (prof::Length(out) < 0.1 || prof::Length(out) > 1.0);
        prof::Normalize(out);
    }

    /// Moves the whole move so that the tool starts next to the triangle, and lets its origin run within the triangle's
    /// plane.
    void SlideAlongTriangle(const prof::Werkzeug& tool, const double (*points)[3], double* start, double* end,
                            const double* axis)
    {
        // One gap in three is exactly zero, so the tool starts out touching; the others run from
        // 1e-9 to 0.01.
        const double gap = Pick(3) == 0 ? 0.0 : std::pow(10.0, Uniform(-9.0, -2.0));
        prof::Dreieck triangle(points[0], points[1], points[2]);
        double direction[3];
        const double distance = triangle.DistanceToTool(prof::ToolPlacement(start, axis), tool, direction);
        // A tool that already touches or overlaps has no gap to close, so its move stays as drawn.
        if (distance <= 0.0)
            return;
        double travel[3];
        // Taken before start is shifted, so that the travel is still that of the drawn move.
        prof::LinearCombination(1.0, end, -1.0, start, travel);
        // Relies on a unit direction from the tool towards the triangle: at distance 5 with a gap
        // of 0.01 the start moves by 4.99.
        prof::LinearCombination(1.0, start, distance - gap, direction, start);
        // Takes out the part of the travel along the direction, so that the tool neither
        // approaches nor leaves on that line.
        prof::LinearCombination(1.0, travel, -prof::Dot(travel, direction), direction, travel);
        prof::LinearCombination(1.0, start, 1.0, travel, end);
    }

    std::mt19937 m_random;
    int m_cases = 300;
};

} // namespace support
