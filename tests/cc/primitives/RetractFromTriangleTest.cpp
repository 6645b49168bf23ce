/*
 * Tests moving a primitive along a direction until it is free of a triangle. RetractFromTriangle
 * changes the primitive's position and returns the travel as a multiple of the direction vector,
 * not as a length. Simple cases with known answers come first, then nearly parallel and very long
 * slides. Last, random triangles are tried against each kind of shape, where CheckTriangle decides
 * whether the travel was enough and not too much.
 */
#include "cc/primitives/contact/RetractFromTriangle.h"

#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "support/Random.h"

#include <gtest/gtest.h>

using namespace cc;
using Point = kxFrame::Point;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const Point x(1.0, 0.0, 0.0);

} // namespace

TEST(RetractFromTriangle, KnowsSimpleTravels)
{
    // The triangle reaches far around the axis, so only its face at 0.5 matters and not its edges.
    const Point vertices[] = {{-9.0, -9.0, 0.5}, {9.0, -9.0, 0.5}, {0.0, 9.0, 0.5}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    // The sphere's bottom has to rise from -1 to 0.5, hence 1.5. It is free afterwards, and a
    // second call must return exactly 0.
    kxCollSphere sphere(-1.0, 1.0, tolerance);
    EXPECT_NEAR(RetractFromTriangle(sphere, {0.0, 0.0, 1.0}, triangle), 1.5, 1e-6);
    EXPECT_NEAR(sphere.GetPosition().GetOrigin().z, 1.5, 1e-6);
    EXPECT_EQ(RetractFromTriangle(sphere, {0.0, 0.0, 1.0}, triangle), 0.0);

    // The same rise of 1.5 takes a travel of 3 because the direction is only 0.5 long. A direction
    // of length zero leads nowhere and is refused.
    kxCollCylinder cylinder(-1.0, 1.0, 10.0, 0, tolerance);
    EXPECT_NEAR(RetractFromTriangle(cylinder, {0.0, 0.0, 0.5}, triangle), 3.0, 1e-6);
    EXPECT_THROW(RetractFromTriangle(cylinder, Point(), triangle), CollCoreException);
}

TEST(RetractFromTriangle, SlidesAlongAFace)
{
    // The triangle lies depth below the cylinder's top, which escapes by sinking or by leaving
    // past the tip at x = size. Sinking 1e-6 + 1e-9 at 1e-7 per unit takes 10.01. Without any fall
    // the cylinder must pass the tip by its radius, 1e10 + 1, where neighbouring doubles are about
    // 2e-6 apart.
    const auto slide = [](double size, double depth, double fall)
    {
        const double z = 10.0 - depth;
        const Point vertices[] = {{-size, -size, z}, {-size, size, z}, {size, 0.0, z}};
        const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
        kxCollCylinder cylinder(0.0, 1.0, 10.0, 0, tolerance);
        const double travel = RetractFromTriangle(cylinder, {1.0, 0.0, -fall}, triangle);
        EXPECT_FALSE(cylinder.CheckTriangle(triangle).collides);
        return travel;
    };
    // The top is free once it has sunk 1e-9 below the triangle.
    EXPECT_NEAR(slide(100.0, 1e-6, 1e-7), 10.01, 1e-4);
    // So far out numbers are coarser than the search would like.
    EXPECT_NEAR(slide(1e10, 1.0, 0.0), 1e10 + 1.0, 1e-3);
}

TEST(RetractFromTriangle, LeavesPrimitivesJustFree)
{
    const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 6.0, 1.0);
    // Used twice, as a solid and as the body of the hollow shape at the end of the list.
    const kxCollCylinder cylinder(1.0, 2.0, 7.0, 0, tolerance);
    const std::unique_ptr<kxCollPrimitiveGeo> primitives[] = {
        cylinder.Clone(),
        std::make_unique<kxCollCone>(-3.0, 1.0, 4.0, 3.0, 0, tolerance),
        std::make_unique<kxCollSphere>(5.0, 2.0, tolerance),
        std::make_unique<kxCollTorus>(0.0, 5.0, 1.0, tolerance),
        std::make_unique<kxCollLens>(13.0, 10.0, 0.0, 0, tolerance, 1.0, 0.0, 0.0),
        std::make_unique<kxCollBarrel>(barrel, -8.0, tolerance),
        std::make_unique<kxCollTruncatedSphere>(5.0, 0.0, TruncationCuts{1.0, 4.0, 0}, tolerance),
        std::make_unique<kxCollTruncatedTorus>(5.0, 2.0, 0.0, TruncationCuts{0.5, 3.0, 0}, tolerance),
        std::make_unique<kxCollTruncatedBarrel>(barrel, 0.0, TruncationCuts{4.0, 5.0, 0}, tolerance),
        std::make_unique<CollisionHollowGeometry>(cylinder, CollisionInteriorGeometry{1.0, 1.9, 7.0}),
    };
    const int cases = GetCaseCount(500);
    Random random(1);
    for (const auto& primitive : primitives)
        for (int i = 0; i < cases && !HasFailure(); ++i)
        {
            const kxFrame start(random.Point3d<double>(5.0), random.Direction3d<double>(), x);
            primitive->SetPosition(start);
            // Lengths other than 1 would expose a travel returned as a distance.
            const Point direction = random.Direction3d<double>() * random.Number(0.5, 2.0);
            // The exponent is what is drawn, so triangles of size 0.01 are as frequent as those of
            // size 100.
            const double size = std::pow(10.0, random.Number(-2.0, 2.0));
            const Point corner = random.Point3d<double>(5.0);
            const Point vertices[] = {corner, corner + random.Point3d<double>(size),
                                      corner + random.Point3d<double>(size)};
            const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
            // Must be asked before the retraction, which moves the primitive.
            const bool collides = primitive->CheckTriangle(triangle).collides;
            const double travel = RetractFromTriangle(*primitive, direction, triangle);
            ASSERT_EQ(travel > 0.0, collides);
            ASSERT_FALSE(primitive->CheckTriangle(triangle).collides);
            // The primitive may only have been shifted along the direction, by exactly the travel
            // returned.
            ASSERT_LT((start.GetOrigin() + travel * direction - primitive->GetPosition().GetOrigin()).Length(), 1e-12);
            if (!collides)
                continue;
            // Slightly less travel must still collide, or the primitive went farther than needed.
            // A travel below 0.001 falls back to the start, which is known to collide.
            kxFrame before = start;
            before.SetOrigin(start.GetOrigin() + std::max(0.0, travel - 0.001) * direction);
            primitive->SetPosition(before);
            ASSERT_TRUE(primitive->CheckTriangle(triangle).collides) << "travel " << travel;
        }
}
