/*
 * Checks the distance between triangles and points or tools where rounding is most harmful: very
 * narrow triangles and vertices that lie on a rim. Expected values come from constructed
 * positions, from a dense grid of points on the triangle, or from the demand that the order of the
 * vertices does not matter. Tools are placed by a ToolPlacement with a fixed axis, so no motion is
 * involved. Degenerate triangles and edges must be refused on construction.
 */
#include "cc/prof/obstacles/Dreieck.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfMath.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Torus.h"
#include "cc/prof/shapes/Werkzeugscheibe.h"

#include <gtest/gtest.h>

#include <random>

using namespace prof;

TEST(Dreieck, RefusesVerticesOnALine)
{
    const double a[3] = {0.0, 0.0, 0.0};
    const double b[3] = {1.0, 1.0, 1.0};
    const double c[3] = {3.0, 3.0, 3.0};
    EXPECT_THROW(Dreieck(a, b, c), DreiecksFehler);
    EXPECT_THROW(Kante(a, a), KantenFehler);
}

/// The sides of a needle are so nearly parallel that rounding tilts their cross product along it.
TEST(Dreieck, HoldsTheFarEndOfANeedle)
{
    const double axis[3] = {0.0, 0.0, 1.0};
    // The ball is centred on the tool's origin, so the distance to it is the distance to the
    // placement's origin less 0.01.
    const Kugel ball(0.01, -0.01);
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    for (int i = 0; i < 1000; ++i)
    {
        const double along[3] = {500.0 * uniform(random), 500.0 * uniform(random), 500.0 * uniform(random)};
        const double width = i % 2 ? 1e-6 : 1e-7;
        const double tip[3] = {uniform(random), uniform(random), uniform(random)};
        double ends[2][3];
        double center[3];
        for (int k = 0; k < 3; ++k)
        {
            for (double* end : ends)
                end[k] = tip[k] + along[k] + width * uniform(random);
            // The weights 0.1, 0.45 and 0.45 add up to 1, so the centre lies in the needle,
            // towards its wide end, and the distance is minus the radius.
            center[k] = 0.1 * tip[k] + 0.45 * (ends[0][k] + ends[1][k]);
        }
        Dreieck needle(tip, ends[0], ends[1]);
        double direction[3];
        ASSERT_NEAR(needle.DistanceToTool(ToolPlacement(center, axis), ball, direction), -0.01, 1e-9);

        // One unit beyond the tip, in line with the needle, the tip is the nearest point. The
        // distance is then 1 from the centre and 0.99 from the ball.
        for (int k = 0; k < 3; ++k)
            center[k] = tip[k] - along[k] / Length(along);
        ASSERT_NEAR(needle.DistanceToTool(ToolPlacement(center, axis), ball, direction), 0.99, 1e-9);
        ASSERT_NEAR(needle.DistanceToPoint(center), 1.0, 1e-9);
    }
}

/// Distances of points, and features over the triangle, against the triangle's own points.
TEST(Dreieck, KnowsWhatLiesOverIt)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-2.0, 2.0);
    for (int i = 0; i < 300 && !HasFailure(); ++i)
    {
        double vertices[3][3];
        for (auto& vertex : vertices)
        {
            vertex[0] = uniform(random);
            vertex[1] = uniform(random);
            vertex[2] = 1.0;
        }
        const Dreieck triangle(vertices[0], vertices[1], vertices[2]);
        const double above[3] = {uniform(random), uniform(random), 1.0 + uniform(random)};
        // Triangle and feature lie in the same plane z = 1. As a circle the feature uses p as its
        // centre, and as a segment it runs from p to q.
        ExtremePoint feature = {ExtremePoint::Circle,
                                {above[0], above[1], 1.0},
                                {uniform(random), uniform(random), 1.0},
                                std::abs(uniform(random))};

        constexpr int steps = 300;
        double nearest = 9.0;
        double nearestToCircle = 9.0;
        double nearestToSegment = 9.0;
        const Kante segment(feature.p, feature.q);
        for (int u = 0; u <= steps; ++u)
        {
            for (int v = 0; u + v <= steps; ++v)
            {
                double x[3];
                LinearCombination(1.0, vertices[0], double(u) / steps, triangle.GetEdge(0), x);
                // The last edge runs from the third vertex back to the first, hence the minus
                // sign. Keeping u + v within steps keeps the points inside the triangle.
                LinearCombination(1.0, x, -double(v) / steps, triangle.GetEdge(2), x);
                const double difference[3] = {x[0] - above[0], x[1] - above[1], x[2] - above[2]};
                nearest = std::min(nearest, Length(difference));
                // Less the radius, this is negative as soon as a point of the triangle lies within
                // the circle, so the circle counts as a filled disc.
                nearestToCircle = std::min(nearestToCircle, Length2d(difference) - feature.radius);
                nearestToSegment = std::min(nearestToSegment, segment.DistanceToPoint(x));
            }
        }
        // A side can be up to sqrt(32) = 5.66 long, which puts grid points up to 0.019 apart.
        // Closer decisions than this are beyond the grid.
        constexpr double unclear = 0.02;
        EXPECT_NEAR(triangle.DistanceToPoint(above), nearest, unclear);
        if (std::abs(nearestToCircle) > unclear)
        {
            EXPECT_EQ(triangle.FeatureOverTriangle(feature), nearestToCircle < 0.0);
        }
        feature.kind = ExtremePoint::Segment;
        // Results between the two limits are skipped: the segment may pass between grid points or
        // just miss the triangle.
        if (nearestToSegment < 1e-3 || nearestToSegment > unclear)
        {
            EXPECT_EQ(triangle.FeatureOverTriangle(feature), nearestToSegment < 1e-3);
        }
    }
}

/// Where a vertex lies on a rim, rounding spoils its direction from the shape. Whichever vertex is looked at first, the
/// distance must be the same.
TEST(Dreieck, TouchesARimWithAVertex)
{
    const Konus_links_flach cone(3.0, 1.0, 4.0, 0.0);
    const Torus torus(3.0, 1.0, 0.0);
    const Linse lens(2.0, 6.0, 0.0);
    const Werkzeugscheibe cutCone(cone, 0.0, 2.0);
    const Werkzeugscheibe lowerTorus(torus, 0.0, 1.0);
    const Werkzeugscheibe upperLens(lens, 1.0, 2.0);
    // Radius and height describe a circle on which the shape has an edge. The cut cone, for
    // example, widens from 1 to 4 over a height of 3, so its cut at 2 has radius 3.
    const struct
    {
        const Werkzeug& shape;
        double radius;
        double height;
    } rims[] = {
        {cone, 1.0, 0.0}, {cutCone, 1.0, 0.0}, {cutCone, 3.0, 2.0}, {lowerTorus, 4.0, 1.0}, {upperLens, 3.0, 1.0}};

    const double axis[3] = {0.0, 0.0, 1.0};
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    for (int i = 0; i < 60000 && !HasFailure(); ++i)
    {
        const auto& [shape, radius, height] = rims[i % 5];
        // The tiny shift puts the vertex at random just inside, just outside or on the rim.
        const double origin[3] = {1e-13 * uniform(random), 1e-13 * uniform(random), 1e-13 * uniform(random)};
        const ToolPlacement placement(origin, axis);
        const double angle = M_PI * uniform(random);
        const double size = i % 3 ? 1.0 : 500.0;
        double vertices[3][3] = {{radius * std::cos(angle), radius * std::sin(angle), height}};
        for (int k = 1; k < 3; ++k)
            for (int j = 0; j < 3; ++j)
                vertices[k][j] = vertices[0][j] + size * uniform(random);
        double distances[3];
        for (int k = 0; k < 3; ++k)
        {
            double contact[3];
            // Rotating the vertices changes which one is looked at first but neither the triangle
            // nor its orientation.
            distances[k] = Dreieck(vertices[k], vertices[(k + 1) % 3], vertices[(k + 2) % 3])
                               .ContactToTool(placement, shape, contact);
        }
        ASSERT_NEAR(distances[0], distances[1], 1e-7) << "rim " << i % 5;
        ASSERT_NEAR(distances[0], distances[2], 1e-7) << "rim " << i % 5;
    }
}
