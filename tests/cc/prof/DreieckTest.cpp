#include "cc/prof/Dreieck.h"

#include "cc/prof/Kante.h"
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfMath.h"
#include "cc/prof/Werkzeug.h"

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
                LinearCombination(1.0, x, -double(v) / steps, triangle.GetEdge(2), x);
                const double difference[3] = {x[0] - above[0], x[1] - above[1], x[2] - above[2]};
                nearest = std::min(nearest, Length(difference));
                nearestToCircle = std::min(nearestToCircle, Length2d(difference) - feature.radius);
                nearestToSegment = std::min(nearestToSegment, segment.DistanceToPoint(x));
            }
        }
        constexpr double unclear = 0.02;
        EXPECT_NEAR(triangle.DistanceToPoint(above), nearest, unclear);
        if (std::abs(nearestToCircle) > unclear)
        {
            EXPECT_EQ(triangle.FeatureOverTriangle(feature), nearestToCircle < 0.0);
        }
        feature.kind = ExtremePoint::Segment;
        if (nearestToSegment < 1e-3 || nearestToSegment > unclear)
        {
            EXPECT_EQ(triangle.FeatureOverTriangle(feature), nearestToSegment < 1e-3);
        }
    }
}
