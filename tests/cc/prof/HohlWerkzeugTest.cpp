/*
 * Checks hollow tools, whose material is what lies inside an outer shape but outside an inner one,
 * both cut at the same two heights. A Tube joins such a pair with a formula for the depth of a
 * point in the material. CheckMove samples a simplex, evaluates that depth along a motion and
 * compares it with the contact intervals and with the answers for the tool at rest. The remaining
 * tests cover the intervals of a known passage, the merging when room runs short, and the parts
 * that must be refused.
 */
#include "cc/prof/shapes/HohlWerkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/Bewegung.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Torus.h"
#include "cc/prof/shapes/Werkzeugscheibe.h"
#include "cc/prof/shapes/Zylinder.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <random>
#include <vector>

using namespace prof;

namespace
{

constexpr double bottom = 2.0;
constexpr double top = 8.0;

struct Tube
{
    const Werkzeug& outer;
    const Werkzeug& inner;
    /// How deep a point of the tool's frame lies in the material, negative outside.
    double (*depth)(const double* point);
    // Members are initialised in the order of their declaration, so the tool has to stay below the
    // two references it is built from. The shapes and tubes below depend on order too: each is
    // built from constants defined above it in the same file.
    HohlWerkzeug tool{outer, inner};
};

/// Between two balls about the same centre.
const Kugel outerBall(6.0, -1.0);
// The second argument is the lowest point, so the centres are at -1 + 6 = 5 and 0 + 5 = 5. The
// cuts at 2 and 8 take off the caps of both balls and so open the cavity at both ends.
const Kugel innerBall(5.0, 0.0);
const Werkzeugscheibe outerSlice(outerBall, bottom, top);
const Werkzeugscheibe innerSlice(innerBall, bottom, top);

// The smallest of the distances to the four boundaries, each positive on the side of the material.
// The point (5.5, 0, 5) has depth 0.5, while the centre gets -5 because it lies in the cavity.
// Outside the material, the amount can fall short of the true distance.
double DepthBetweenBalls(const double* p)
{
    const double fromCentre = std::hypot(p[0], p[1], p[2] - 5.0);
    return std::min({6.0 - fromCentre, fromCentre - 5.0, p[2] - bottom, top - p[2]});
}

const Tube ballTube = {outerSlice, innerSlice, DepthBetweenBalls};

/// A cylinder with a cavity that widens upwards.
const Zylinder_flach cylinder(top - bottom, 5.0, bottom);
const Konus_links_flach cone(top - bottom, 3.0, 4.5, bottom);

// The gap to the cone is first taken horizontally and then divided by the slant to make it
// perpendicular. At height 5 the cone has radius 3 + 0.25 * 3 = 3.75, so a point at radius 4.5 is
// 0.75 / 1.031 = 0.73 away from it, and its depth is the 0.5 to the cylinder.
double DepthInCylinder(const double* p)
{
    const double r = std::hypot(p[0], p[1]);
    const double widening = 1.5 / (top - bottom);
    const double fromCone = (r - 3.0 - widening * (p[2] - bottom)) / std::hypot(1.0, widening);
    return std::min({5.0 - r, fromCone, p[2] - bottom, top - p[2]});
}

const Tube coneTube = {cylinder, cone, DepthInCylinder};

/// Points all over a simplex.
std::vector<std::array<double, 3>> Sample(const Simplex& simplex)
{
    const double* vertices[3];
    const int count = simplex.GetVertices(vertices);
    std::vector<std::array<double, 3>> points;
    constexpr int steps = 40;
    // The number of vertices decides how many parameters vary: a point gives one sample, an edge
    // 41 and a triangle 861.
    for (int i = 0; i <= (count > 1 ? steps : 0); ++i)
    {
        for (int k = 0; k <= (count > 2 ? steps - i : 0); ++k)
        {
            const double u = double(i) / steps;
            const double v = double(k) / steps;
            std::array<double, 3>& point = points.emplace_back();
            // For fewer than three vertices the missing ones are replaced by the first, whose
            // difference is zero, so pointers that GetVertices has not set are not read.
            for (int c = 0; c < 3; ++c)
                point[c] = vertices[0][c] + u * (vertices[count > 1][c] - vertices[0][c]) +
                           v * (vertices[count > 2 ? 2 : 0][c] - vertices[0][c]);
        }
    }
    return points;
}

double DeepestAt(const Tube& tube, const std::vector<std::array<double, 3>>& points, const Motion& motion, double t)
{
    ToolPlacement placement;
    motion.FrameAt(t, placement);
    double deepest = -100.0;
    for (const auto& point : points)
    {
        double local[3];
        placement.PointToTool(point.data(), local);
        deepest = std::max(deepest, tube.depth(local));
    }
    return deepest;
}

void CheckMove(const Tube& tube, const Motion& motion, Simplex& simplex)
{
    const auto points = Sample(simplex);
    const double* vertices[3];
    const int count = simplex.GetVertices(vertices);
    // No point of the simplex is further than this from a sample. The depth changes by no more
    // than the distance moved, so the sampled depth falls short of the true one by at most this
    // much.
    double spacing = 0.0;
    for (int i = 0; i < count; ++i)
        spacing = std::max(spacing, std::hypot(vertices[i][0] - vertices[0][0], vertices[i][1] - vertices[0][1],
                                               vertices[i][2] - vertices[0][2]) /
                                        40.0);

    double starts[5];
    double ends[5];
    const int found = simplex.HollowToolIntervals(tube.tool.GetOuterPart(), tube.tool.GetInnerPart(), motion, 5, starts,
                                                  ends, 0.0, 1.0);
    // The count is negative when the contacts did not fit and were merged; its size is still the
    // number of intervals written.
    const int written = std::abs(found);
    for (int i = 0; i < written; ++i)
    {
        ASSERT_LE(starts[i], ends[i]);
        ASSERT_TRUE(i == 0 || ends[i - 1] < starts[i]);
        EXPECT_GT(DeepestAt(tube, points, motion, starts[i]), -spacing - 1e-5) << "start " << starts[i];
        EXPECT_GT(DeepestAt(tube, points, motion, ends[i]), -spacing - 1e-5) << "end " << ends[i];
    }
    for (int i = 0; i <= 200; ++i)
    {
        const double t = i / 200.0;
        // The lambda takes the element by reference because its address gives the index of the
        // matching end; a copy would give a meaningless one.
        const bool reported = std::any_of(starts, starts + written,
                                          [&](double& start) { return start <= t && t <= ends[&start - starts]; });
        const double deepest = DeepestAt(tube, points, motion, t);
        // Only missed contact is an error here, as a merged interval may include times at which
        // the tool is free.
        if (deepest > 1e-6)
        {
            ASSERT_TRUE(reported) << "depth " << deepest << " at " << t;
        }

        // At rest.
        const int side = simplex.SideOfPart(tube.tool.GetInnerPart(), motion, t);
        // Overlap with the outer part is not enough, since a simplex in the cavity has it as well.
        // Contact also needs a side below 1 with respect to the inner part.
        const bool touches = side < 1 && tube.tool.GetOuterPart().DistanceAt(t, motion, simplex) <= 0.0;
        if (std::abs(deepest) > spacing)
        {
            ASSERT_EQ(touches, deepest > 0.0) << "at " << t << " side " << side;
        }
    }
}

} // namespace

TEST(HohlWerkzeug, CollidesWithItsMaterialOnly)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    const int cases = GetCaseCount(100);
    for (int i = 0; i < cases && !HasFailure(); ++i)
    {
        // Small triangles in and around the cavity, large ones through it, and moves along the axis and across it.
        double points[3][3];
        const double spread = std::pow(10.0, uniform(random));
        const double centre[3] = {3.0 * uniform(random), 3.0 * uniform(random), 5.0 + 6.0 * uniform(random)};
        for (auto& point : points)
            for (int k = 0; k < 3; ++k)
                point[k] = centre[k] + spread * uniform(random);
        double start[3];
        double end[3];
        const double travel = std::pow(10.0, uniform(random));
        for (int k = 0; k < 3; ++k)
        {
            start[k] = travel * uniform(random);
            // Every third move ends close to the axis, with its sideways coordinates at a
            // hundredth, and the others may end well to the side.
            end[k] = travel * uniform(random) * (k < 2 && i % 3 == 0 ? 0.01 : 1.0);
        }
        const double turn = i % 2 ? 0.5 : 0.0;
        const double startAxis[3] = {0.0, 0.0, 1.0};
        // The z component of 1 keeps the tilt moderate; in even cases turn is zero and the axis
        // stays upright.
        double endAxis[3] = {turn * uniform(random), turn * uniform(random), 1.0};
        Normalize(endAxis);
        SCOPED_TRACE(i);
        const Bewegung motion(start, startAxis, end, endAxis);
        Punkt point(points[0]);
        Kante edge(points[0], points[1]);
        Dreieck triangle(points[0], points[1], points[2]);
        for (const Tube* tube : {&ballTube, &coneTube})
        {
            CheckMove(*tube, motion, point);
            CheckMove(*tube, motion, edge);
            CheckMove(*tube, motion, triangle);
        }
    }
}

TEST(HohlWerkzeug, ReportsTheWallsThatAPointPasses)
{
    const double start[3] = {-10.0, 0.0, 0.0};
    const double end[3] = {10.0, 0.0, 0.0};
    const double axis[3] = {0.0, 0.0, 1.0};
    const double middle[3] = {0.0, 0.0, 5.0};
    const Bewegung motion(start, axis, end, axis);
    Punkt point(middle);
    const HohlWerkzeugTeil& outer = ballTube.tool.GetOuterPart();
    const HohlWerkzeugTeil& inner = ballTube.tool.GetInnerPart();
    double starts[2];
    double ends[2];
    ASSERT_EQ(point.HollowToolIntervals(outer, inner, motion, 2, starts, ends, 0.0, 1.0), 2);
    // The tool's axis is at x = -10 + 20 t, and the point is in the wall while it is between 5 and
    // 6 from the axis. The limits -6, -5, 5 and 6 are reached at 0.2, 0.25, 0.75 and 0.8.
    const double expected[4] = {0.2, 0.25, 0.75, 0.8};
    EXPECT_NEAR(starts[0], expected[0], 1e-6);
    EXPECT_NEAR(ends[0], expected[1], 1e-6);
    EXPECT_NEAR(starts[1], expected[2], 1e-6);
    EXPECT_NEAR(ends[1], expected[3], 1e-6);
    // With room for one only, it holds all contact.
    ASSERT_EQ(point.HollowToolIntervals(outer, inner, motion, 1, starts, ends, 0.0, 1.0), -1);
    EXPECT_NEAR(starts[0], expected[0], 1e-6);
    EXPECT_NEAR(ends[0], expected[3], 1e-6);
}

TEST(HohlWerkzeug, NeedsPartsThatFit)
{
    // With the parts exchanged, the inner one would stick out of the outer one.
    EXPECT_THROW(HohlWerkzeug(innerSlice, outerSlice), HohlWerkzeugFehler);
    const Werkzeugscheibe longer(innerBall, bottom, top + 1e-6);
    EXPECT_THROW(HohlWerkzeug(outerSlice, longer), HohlWerkzeugFehler);
    // The ends of both parts must agree, but a difference of 1e-12, as rounding causes it, is
    // accepted where 1e-6 is not.
    const Werkzeugscheibe rounded(innerBall, bottom, top + 1e-12);
    EXPECT_NO_THROW(HohlWerkzeug(outerSlice, rounded));
}

TEST(HohlWerkzeugTeil, NeedsOpeningsWhereverTheShapeStands)
{
    // The repeated addition gives positions with varied rounding errors, so that the ends of the
    // shapes are not always computed exactly.
    for (double position = -3.0; position < 3.0; position += 0.1)
    {
        const Kugel ball(0.7, position);
        // A ball closes to a point at both poles and has no opening. The braces are needed: with
        // parentheses the statement would declare a new variable called ball.
        EXPECT_THROW(HohlWerkzeugTeil{ball}, NichtAlsHohlWerkzeugTeilMoeglichFehler) << position;
        const Torus torus(4.0, 0.7, position);
        // The torus ends at the lowest and highest points of its tube, which lie at the radius of
        // the tube's centre line. The comparison is exact, so rounding in the position must not
        // reach the radius.
        EXPECT_EQ(HohlWerkzeugTeil(torus).GetBottomRadius(), 4.0);
        EXPECT_EQ(HohlWerkzeugTeil(torus).GetTopRadius(), 4.0);
    }
}
