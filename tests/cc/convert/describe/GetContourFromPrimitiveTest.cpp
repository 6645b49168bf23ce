/*
 * Holds the outline that GetContourFromPrimitive returns against CheckPoint of the same primitive,
 * which spares the test a list of expected coordinates. The primitives all start at height 2, and
 * each must give a contour of a single element that begins there. A hollow geometry has to be
 * refused.
 */
#include "cc/convert/describe/GetContourFromPrimitive.h"

#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

using namespace cc;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

} // namespace

/// Next to the outline a point lies inside on one side and outside on the other.
TEST(GetContourFromPrimitive, FollowsTheSurface)
{
    const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 6.0, 1.0);
    const kxCollCylinder cylinder(2.0, 5.0, 20.0, 0, tolerance);
    const kxCollCone cone(2.0, 1.0, 4.0, 6.0, 0, tolerance);
    const kxCollSphere sphere(2.0, 3.0, tolerance);
    const kxCollTorus torus(2.0, 5.0, 1.0, tolerance);
    const kxCollLens lens(13.0, 12.0, 2.0, 0, tolerance, 1.0, 0.0, 0.0);
    const kxCollBarrel plainBarrel(barrel, 2.0, tolerance);
    const kxCollBarrelAdvanced advancedBarrel(barrel, 2.0, tolerance);
    // The cuts are given in heights of the whole ball and the 2 is the height of the lower cut, so
    // this piece runs from 2 to 6.
    const kxCollTruncatedSphere ballPiece(3.0, 2.0, {1.0, 5.0, 0}, tolerance);
    const kxCollTruncatedTorus torusPiece(5.0, 1.0, 2.0, {0.0, 1.0, 0}, tolerance);
    const kxCollTruncatedBarrel barrelPiece(barrel, 2.0, {1.0, 2.0, 0}, tolerance);
    const kxCollPrimitiveGeo* const primitives[] = {
        &cylinder, &cone, &sphere, &torus, &lens, &plainBarrel, &advancedBarrel, &ballPiece, &torusPiece, &barrelPiece};
    for (const kxCollPrimitiveGeo* primitive : primitives)
    {
        const auto contour = GetContourFromPrimitive(*primitive);
        ASSERT_EQ(contour.GetElements().size(), 1u);
        const auto samples = Sample(contour, 50);
        EXPECT_NEAR(samples.points.front().y, 2.0, 1e-12);
        // The outline of the lens ends where it is widest, half way up, while the others run to
        // the top.
        EXPECT_NEAR(samples.points.back().y,
                    primitive == &lens ? 2.0 + 0.5 * lens.GetHeight() : primitive->GetTopHeight(), 1e-12);
        // The end samples are left out, as they lie on an end face or a pole, where a step
        // sideways doesn't tell inside from outside.
        for (std::size_t i = 1; i + 1 < samples.points.size(); ++i)
        {
            const auto& [x, y] = samples.points[i];
            // The third coordinate is the height. A step of 1e-6 is far below the tolerance of
            // 0.01, so this also fails if CheckPoint widens the primitive by its tolerance.
            EXPECT_TRUE(primitive->CheckPoint({x - 1e-6, 0.0, y}).collides) << x << " " << y;
            EXPECT_FALSE(primitive->CheckPoint({x + 1e-6, 0.0, y}).collides) << x << " " << y;
        }
    }
    EXPECT_MESSAGE(GetContourFromPrimitive(CollisionHollowGeometry(cylinder, {1.0, 1.0, 20.0})),
                   L"ContourFromPrimitiveGetter -> not implemented for CollisionHollowGeometry");
}
