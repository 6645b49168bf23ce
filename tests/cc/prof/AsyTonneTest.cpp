/*
 * Checks barrel shapes, whose side is a circular arc between two rims, against outlines built
 * separately from plain geometry. An outline is drawn in the half-plane of height and radius: from
 * the axis out to the bottom rim, along the arc, and back to the axis at the top. ShapeOracle then
 * compares the shape with it. Barrels are built either from two rim radii and an arc radius, as a
 * flat or a tall type, or directly from the centre of the arc. Sizes that cannot form a barrel
 * must throw.
 */
#include "cc/prof/shapes/AsyTonne.h"

#include "cc/prof/ProfExceptions.h"
#include "support/MotionOracle.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace prof;
using support::MotionOracle;
using support::ProfileOutline;
using support::ShapeOracle;

namespace
{

template <class Shape>
void CheckBarrel(double bottomRadius, double topRadius, double height, double arcRadius, double position)
{
    SCOPED_TRACE(arcRadius);
    const double widening = topRadius - bottomRadius;
    const double chord = std::hypot(height, widening);
    // The centre of the arc lies on the perpendicular through the middle of the chord between the
    // rims, on the side towards the axis. With both radii 5, height 10 and arc radius 10, the
    // chord is 10 and toChord is sqrt(100 - 25) = 8.66, which puts the centre at height 5 and
    // radius 5 - 8.66 = -3.66. The arc radius must be at least half the chord, or the root is NaN.
    const double toChord = std::sqrt(arcRadius * arcRadius - 0.25 * chord * chord);
    const ProfileOutline outline =
        ProfileOutline(position)
            .LineTo(position, bottomRadius)
            .ArcTo(position + height, topRadius, position + 0.5 * height + toChord * widening / chord,
                   0.5 * (bottomRadius + topRadius) - toChord * height / chord)
            .LineTo(position + height, 0.0);
    ShapeOracle(Shape(bottomRadius, topRadius, height, arcRadius, position), outline).CheckAll();
}

} // namespace

TEST(AsyTonne, AnswersLikeItsOutline)
{
    // With the arc's centre beyond the axis, on this side of it, and a nearly straight side.
    CheckBarrel<AsyTonne_flach>(5.0, 5.0, 10.0, 10.0, 0.0);
    CheckBarrel<AsyTonne_flach>(12.2, 9.19, 17.06, 10.0, 2.34);
    CheckBarrel<AsyTonne_hoch>(1.0, 1.0, 4.0, 3.0, 0.0);
    CheckBarrel<AsyTonne_hoch>(1.0, 3.0, 20.0, 60.0, -30.0);
    // Here the side bulges by about 20 * 20 / (8 * 1e5) = 0.0005.
    CheckBarrel<AsyTonne_hoch>(1.0, 1.0001, 20.0, 1e5, -3.0);
}

TEST(AsyTonne, IsEitherFlatOrTall)
{
    // In these cases the barrel is flat when its widest radius is at least half its height. The
    // first lies on the limit: its arc centre is at radius 1 - 1.5 = -0.5, so the side reaches 2.5
    // - 0.5 = 2.0, just half of 4. The last reaches 3 - 1.24 = 1.76, which is less than 2, and is
    // tall.
    const struct
    {
        double bottomRadius;
        double topRadius;
        double height;
        double arcRadius;
        bool flat;
    } cases[] = {{1.0, 1.0, 4.0, 2.5, true}, {1.0, 1.0, 3.0, 2.0, true}, {1.0, 1.0, 4.0, 3.0, false}};
    for (const auto& [bottomRadius, topRadius, height, arcRadius, flat] : cases)
    {
        SCOPED_TRACE(arcRadius);
        EXPECT_EQ(AsyTonne::MedialRadius(bottomRadius, topRadius, height, arcRadius) >= 0.0, flat);
        if (flat)
        {
            EXPECT_NO_THROW(AsyTonne_flach(bottomRadius, topRadius, height, arcRadius, 7.0));
            EXPECT_THROW(AsyTonne_hoch(bottomRadius, topRadius, height, arcRadius, 7.0), WerkzeugFehler);
        }
        else
        {
            EXPECT_THROW(AsyTonne_flach(bottomRadius, topRadius, height, arcRadius, 7.0), WerkzeugFehler);
            EXPECT_NO_THROW(AsyTonne_hoch(bottomRadius, topRadius, height, arcRadius, 7.0));
        }
    }
}

TEST(AsyTonne, RefusesSizesItCannotHave)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // The NaN rows matter because NaN compares false with everything, so a plain test for "too
    // small" would let it through.
    const double refused[][4] = {
        {1e-10, 1.0, 4.0, 3.0}, {1.0, 1e-10, 4.0, 3.0},
        {1.0, 1.0, 1e-10, 3.0}, {1.0, 1.0, 4.0, 1.9}, // too small to span the rims
        {1.0, 3.0, 2.0, 9.0},                         // centre above the top
        {1.0, 2.0, 3.0, 1.6},                         // centre outside the bottom rim
        {nan, 1.0, 4.0, 3.0},   {1.0, nan, 4.0, 3.0},
        {1.0, 1.0, nan, 3.0},   {1.0, 1.0, 4.0, nan},
    };
    for (const auto& [bottomRadius, topRadius, height, arcRadius] : refused)
    {
        EXPECT_THROW(AsyTonne::MedialRadius(bottomRadius, topRadius, height, arcRadius), WerkzeugFehler)
            << bottomRadius << " " << topRadius << " " << height << " " << arcRadius;
        EXPECT_THROW(AsyTonne_flach(bottomRadius, topRadius, height, arcRadius, 0.0), WerkzeugFehler);
        EXPECT_THROW(AsyTonne_hoch(bottomRadius, topRadius, height, arcRadius, 0.0), WerkzeugFehler);
    }
    // MedialRadius takes no position, so a bad position is tried on a constructor alone.
    EXPECT_THROW(AsyTonne_hoch(1.0, 1.0, 4.0, 3.0, nan), WerkzeugFehler);
}

TEST(AsyTonne, MovesLikeAnyShape)
{
    MotionOracle(1).CheckMoves(AsyTonne_flach(5.0, 4.0, 6.0, 8.0, 0.0));
    MotionOracle(2).CheckMoves(AsyTonne_hoch(1.0, 2.0, 10.0, 20.0, 0.0));
}

TEST(AsyTonne, CoversEveryPieceOfABallOrTorus)
{
    const struct
    {
        double centreZ;
        double centreR;
        double radius;
        double bottom;
        double top;
    } pieces[] = {
        {5.0, 0.0, 5.0, 0.0, 10.0},                                                             // a whole ball
        {5.0, 0.0, 5.0, 0.0, 3.0},  {5.0, 0.0, 5.0, 6.0, 9.0},  {2.0, 4.0, 2.0, 0.0, 4.0},      // a whole torus
        {2.0, 4.0, 2.0, 0.0, 2.0},  {2.0, 4.0, 2.0, 3.0, 4.0},  {5.0, -3.0, 5.0, 1.0, 9.0},     // a lemon
        {5.0, -3.0, 5.0, 1.0, 2.0}, {5.0, -3.0, 5.0, 7.0, 8.0}, {60.0, -75.0, 100.0, 1.0, 9.0}, // a slightly bent cone
    };
    for (const auto& [centreZ, centreR, radius, bottom, top] : pieces)
    {
        SCOPED_TRACE(testing::Message() << centreZ << " " << centreR << " " << bottom << " " << top);
        // At a pole the difference under the root is zero and may round to just below it, hence
        // the clamp. For the lemon, z = 1 gives -3 + sqrt(25 - 16) = 0, so its side ends on the
        // axis.
        const auto radiusAt = [&](double z)
        { return centreR + std::sqrt(std::max(0.0, radius * radius - (z - centreZ) * (z - centreZ))); };
        const ProfileOutline outline = ProfileOutline(bottom)
                                           .LineTo(bottom, radiusAt(bottom))
                                           .ArcTo(top, radiusAt(top), centreZ, centreR)
                                           .LineTo(top, 0.0);
        ShapeOracle(AsyTonne(centreZ, centreR, radius, bottom, top), outline).CheckAll();
    }
}

/// Rounding leaves the ends of such arcs a little short of the poles or beyond them.
TEST(AsyTonne, CoversWholeBallsAndToriWhereverTheyStand)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(0.1, 20.0);
    for (int i = 0; i < 200 && !HasFailure(); ++i)
    {
        const double radius = uniform(random);
        const double centreZ = 5.0 * uniform(random);
        // Odd cases are tori and even ones balls, whose arc centre lies on the axis.
        const double centreR = i % 2 ? uniform(random) : 0.0;
        const double bottom = centreZ - radius;
        const double top = centreZ + radius;
        const AsyTonne barrel(centreZ, centreR, radius, bottom, top);
        // The ends of a half circle lie opposite each other, so an arc on either side would join
        // them. Going through the widest point makes clear which side is meant.
        const ProfileOutline outline = ProfileOutline(bottom)
                                           .LineTo(bottom, centreR)
                                           .ArcTo(centreZ, centreR + radius, centreZ, centreR)
                                           .ArcTo(top, centreR, centreZ, centreR)
                                           .LineTo(top, 0.0);
        SCOPED_TRACE(i);
        ShapeOracle(barrel, outline, i, 30).CheckLines();
    }
}
