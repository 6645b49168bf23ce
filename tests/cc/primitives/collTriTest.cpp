/*
 * Tests the triangle that primitives are checked against: its enclosing ball, its normal, and the
 * test for points above or below it. A collTri refers to the vertices it was given by address, so
 * they have to outlive it. Wrong indices and coordinates that aren't numbers must be refused.
 */
#include "cc/primitives/contact/collTri.h"

#include "cc/primitives/kxcollCoreException.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <limits>

using namespace cc;
using Point = collTri::Point;

TEST(collTri, ChoosesTheBestOfItsBalls)
{
    // The first triangle is equilateral and needs the ball through all its corners. The second is
    // obtuse: its third corner is only 0.71 from the middle of the longest edge, so the smaller
    // ball of radius 1 over that edge holds it.
    const struct
    {
        Point third;
        Point center;
        double radius;
    } cases[] = {
        {{1.0, std::sqrt(3.0), 0.0}, {1.0, std::sqrt(3.0) / 3.0, 0.0}, 2.0 / std::sqrt(3.0)},
        {{1.5, 0.5, 0.0}, {1.0, 0.0, 0.0}, 1.0},
    };
    const Point a;
    const Point b(2.0, 0.0, 0.0);
    for (const auto& [third, center, radius] : cases)
    {
        const collTri triangle(&a, &b, &third);
        EXPECT_LT((triangle.GetSphereCenter() - center).Length(), 1e-6);
        EXPECT_NEAR(triangle.GetSphereRadius(), radius, 1e-6);
        EXPECT_EQ(triangle.GetNormal(), Point(0.0, 0.0, 1.0));
    }
    // Three points on a line have no normal. The ball then has radius 0 and doesn't hold the
    // vertices, though they are 2 apart.
    const Point middle(1.0, 0.0, 0.0);
    const collTri flat(&a, &b, &middle);
    EXPECT_EQ(flat.GetNormal(), Point());
    EXPECT_EQ(flat.GetSphereRadius(), 0.0);
}

/// The ball is stored in single precision. It must not lose a vertex by that.
TEST(collTri, HoldsItsVerticesInItsBall)
{
    Random random(1);
    for (int i = 0; i < 20000; ++i)
    {
        // Near 1000 neighbouring floats are about 6e-5 apart, close to the size of the smallest
        // triangles, 1e-4. The rounding of the centre has to be made up for in the radius.
        const double size = std::pow(10.0, random.Number(-4.0, 3.0));
        const Point center = random.Point3d<double>(1000.0);
        const Point vertices[] = {center + random.Point3d<double>(size), center + random.Point3d<double>(size),
                                  center + random.Point3d<double>(size)};
        const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
        for (const Point& vertex : vertices)
            ASSERT_LE((vertex - triangle.GetSphereCenter()).Length(), triangle.GetSphereRadius());
    }
}

TEST(collTri, KnowsThePointsOverIt)
{
    // Height is ignored, so a point 25 below counts. The edge x + y = 4 belongs to the triangle,
    // but 1e-9 beyond it doesn't.
    const Point vertices[] = {{0.0, 0.0, 5.0}, {4.0, 0.0, 5.0}, {0.0, 4.0, 5.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    EXPECT_TRUE(PointInCollTriangle(triangle, {1.0, 1.0, -20.0}));
    EXPECT_TRUE(PointInCollTriangle(triangle, {2.0, 2.0, 5.0}));
    EXPECT_FALSE(PointInCollTriangle(triangle, {2.0, 2.0 + 1e-9, 5.0}));
    EXPECT_FALSE(PointInCollTriangle(triangle, {1.0, -1e-9, 5.0}));
}

TEST(collTri, RefusesWrongIndicesAndNumbers)
{
    const Point vertices[] = {{0.0, 0.0, 5.0}, {4.0, 0.0, 5.0}, {0.0, 4.0, 5.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    EXPECT_EQ(&triangle.GetVertex(2), &vertices[2]);
    EXPECT_MESSAGE(triangle.GetVertex(3), L"collTri - index out of range");
    // A single bad coordinate, in the last vertex, must be enough.
    const Point invalid(0.0, std::numeric_limits<double>::quiet_NaN(), 0.0);
    EXPECT_THROW(collTri(&vertices[0], &vertices[1], &invalid), CollCoreException);
}
