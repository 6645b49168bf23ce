/*
 * Tests shapes with a curved outline: tori, lenses, barrels and their truncated forms. Most are
 * handed to a PrimitiveOracle together with an outline worked out here from the same sizes, so
 * shape and outline must agree. ArcOutline takes bottom, top, height and radius of the arc's
 * centre, and the arc's radius. Further tests cover where a barrel is widest, triangles that start
 * in a face, and sizes the constructors must refuse.
 */
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "support/Exceptions.h"
#include "support/PrimitiveOracle.h"

#include <gtest/gtest.h>

using namespace cc;
using support::ArcOutline;
using support::LensOutline;
using support::PrimitiveOracle;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

} // namespace

TEST(RoundedPrimitives, ToriAgreeWithTheirOutline)
{
    // In the second the corner equals the outer radius, which puts the arc's centre on the axis
    // and makes a ball.
    const double sizes[][3] = {{0.0, 5.0, 1.0}, {-2.0, 3.0, 3.0}, {30.0, 8.0, 0.2}};
    // The arc's centre sits one corner above the bottom and one corner inside the outer radius.
    // For the first torus that is height 1 and radius 4, with the top at 2.
    for (const auto& [bottom, outer, corner] : sizes)
        PrimitiveOracle(kxCollTorus(bottom, outer, corner, tolerance),
                        ArcOutline(bottom, bottom + 2.0 * corner, bottom + corner, outer - corner, corner))
            .CheckAll();
}

TEST(RoundedPrimitives, LensesAgreeWithTheirOutline)
{
    // A profile radius of 5 is the least that spans a diameter of 10, so the second lens is at its
    // limit.
    struct
    {
        double bottom, profileRadius, diameter, flatness;
    } const sizes[] = {{0.0, 13.0, 10.0, 0.0}, {-2.0, 5.0, 10.0, 0.0}, {30.0, 10.0, 12.0, 2.0}};
    for (const auto& [bottom, profileRadius, diameter, flatness] : sizes)
        PrimitiveOracle(kxCollLens(profileRadius, diameter, bottom, 0, tolerance, flatness, 0.0, 0.0),
                        LensOutline(bottom, profileRadius, diameter, flatness))
            .CheckAll();
}

TEST(RoundedPrimitives, BarrelsAgreeWithTheirOutline)
{
    // The centre's radius plus the arc's radius is the widest the arc gets: -44 + 50 = 6. With the
    // centre at 15 and a height of 10, the third barrel never reaches that and ends at sqrt(50² -
    // 5²) - 44, about 5.75.
    const ArcProfile profiles[] = {
        ArcProfile::OfBarrel(4.0, 5.0, 12.0, 20.0),
        ArcProfile::OfBarrel(1.0, 5.0, 6.0, -1.0),
        {10.0, 50.0, -44.0, 15.0},  // widest above the top
        {10.0, 50.0, -44.0, -2.0},  // and below the bottom
        {3.0, 1e4, -9900.0, 500.0}, // nearly a cone
    };
    for (const ArcProfile& profile : profiles)
    {
        // arcBottom is where height 0 of the profile lies, which for a truncated barrel isn't its
        // bottom. Cut from 2 to 3 and set on 1, the profile starts at 1 - 2 = -1 and the top is at
        // 2.
        const auto outlineOf = [&](double bottom, double top, double arcBottom)
        { return ArcOutline(bottom, top, arcBottom + profile.centerHeight, profile.centerRadius, profile.arcRadius); };
        PrimitiveOracle(kxCollBarrel(profile, -3.0, tolerance), outlineOf(-3.0, profile.height - 3.0, -3.0)).CheckAll();
        PrimitiveOracle(kxCollTruncatedBarrel(profile, 1.0, {2.0, 3.0, 0}, tolerance), outlineOf(1.0, 2.0, -1.0))
            .CheckAll();
    }
}

TEST(RoundedPrimitives, TruncatedBallsAndToriAgreeWithTheirOutline)
{
    const double cuts[][2] = {{0.0, 4.0}, {0.0, 2.0}, {1.0, 1.5}, {2.0, 4.0}, {3.0, 3.9}};
    for (const auto& [lower, upper] : cuts)
    {
        // Cut heights count from the bottom of the whole shape. With a cut from 1 to 1.5 the
        // centre, 2 above that bottom, comes to 7 - 1 + 2 = 8, above the top at 7.5.
        const double bottom = 7.0;
        const double top = bottom + upper - lower;
        const double center = bottom - lower + 2.0;
        PrimitiveOracle(kxCollTruncatedSphere(2.0, bottom, {lower, upper, 0}, tolerance),
                        ArcOutline(bottom, top, center, 0.0, 2.0))
            .CheckAll();
        PrimitiveOracle(kxCollTruncatedTorus(5.0, 2.0, bottom, {lower, upper, 0}, tolerance),
                        ArcOutline(bottom, top, center, 3.0, 2.0))
            .CheckAll();
    }
}

TEST(RoundedPrimitives, BarrelsTellWhereTheyAreWidest)
{
    // An arc of radius 25 is 1 farther in at 7 above its centre.
    kxCollBarrel barrel(ArcProfile::OfBarrel(4.0, 5.0, 12.0, 20.0), 2.0, tolerance);
    // The axis now points along y. The arc's centre is 5 above the barrel's bottom, so it lies at
    // 2 + 5 = 7 along y, and also 12 - 5 = 7 below the top.
    barrel.SetPosition(kxFrame({1.0, 0.0, 0.0}, {0.0, 1.0, 0.0}, {1.0, 0.0, 0.0}));
    EXPECT_EQ(barrel.GetProfile().GetMaxRadiusDistanceToTop(), 7.0);
    EXPECT_EQ(barrel.GetMaxRadiusCentre(), kxFrame::Point(1.0, 7.0, 0.0));

    // The arc's centre is above the top, so the widest place is the top itself: distance 0, and
    // height 2 + 10 = 12.
    const ArcProfile widestAboveTop{10.0, 50.0, -44.0, 15.0};
    EXPECT_EQ(widestAboveTop.GetMaxRadiusDistanceToTop(), 0.0);
    EXPECT_EQ(kxCollBarrelAdvanced(widestAboveTop, 2.0, tolerance).GetMaxRadiusCentre().z, 12.0);
    // Cutting off the lowest 1 moves the profile's start to 2 - 1 = 1, and the widest place to 1 +
    // 5 = 6.
    EXPECT_EQ(kxCollTruncatedBarrelAdvanced(barrel.GetProfile(), 2.0, {1.0, 9.0, 0}, tolerance).GetMaxRadiusCentre().z,
              6.0);
}

/// A triangle that begins exactly in a face may go on into the solid.
TEST(RoundedPrimitives, AreFoundBehindTheirFaces)
{
    Random random(1);
    for (int i = 0; i < 20000; ++i)
    {
        const double corner = random.Number(0.5, 5.0);
        const double flat = random.Number(1.0, 9.0);
        const double cut = random.Number(0.0, 1.5) * corner;
        // Odd rounds cut the upper end and even ones the lower, so the face under test stays whole
        // and flat out to the radius flat. At least a quarter of the height remains.
        const TruncationCuts cuts =
            i % 2 ? TruncationCuts{0.0, 2.0 * corner - cut, 0} : TruncationCuts{cut, 2.0 * corner, 0};
        const kxCollTruncatedTorus torus(flat + corner, corner, random.Number(-50.0, 50.0), cuts, tolerance);
        const double face = i % 2 ? torus.GetBottomHeight() : torus.GetTopHeight();
        const double middle = 0.5 * (torus.GetBottomHeight() + torus.GetTopHeight());
        const double side = random.Flip() ? 20.0 : -20.0;
        // One vertex lies exactly in the face, within 0.9 of its radius. The other two are 20
        // away, outside even the largest torus of radius 14. The hit can thus only be found in
        // what lies between them.
        const kxFrame::Point vertices[] = {
            {0.0, random.Number(0.0, 0.9) * flat, face}, {1.0, side, middle}, {-1.0, side, middle}};
        ASSERT_TRUE(torus.CheckTriangle(collTri(&vertices[0], &vertices[1], &vertices[2])).collides);
    }
}

TEST(RoundedPrimitives, RefuseSizesTheyCannotHave)
{
    // A barrel that is valid as it stands, so a throw below is due to the one size that was
    // replaced.
    const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 12.0, 20.0);
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // NaN makes every ordered comparison false and infinity passes a test for being positive, so
    // simple range checks could let them through.
    for (const double invalid : {nan, std::numeric_limits<double>::infinity()})
    {
        EXPECT_THROW(kxCollTorus(invalid, 5.0, 1.0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollTorus(0.0, invalid, 1.0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollTorus(0.0, 5.0, invalid, tolerance), CollCoreException);
        EXPECT_THROW(kxCollLens(13.0, 10.0, invalid, 0, tolerance, 0.0, 0.0, 0.0), misc::kxException);
        EXPECT_THROW(kxCollLens(invalid, 10.0, 0.0, 0, tolerance, 0.0, 0.0, 0.0), misc::kxException);
        EXPECT_THROW(kxCollLens(13.0, invalid, 0.0, 0, tolerance, 0.0, 0.0, 0.0), misc::kxException);
        EXPECT_THROW(kxCollBarrel(barrel, invalid, tolerance), CollCoreException);
        EXPECT_THROW(kxCollTruncatedSphere(5.0, 0.0, {invalid, 4.0, 0}, tolerance), CollCoreException);
        EXPECT_THROW(kxCollTruncatedSphere(5.0, 0.0, {1.0, invalid, 0}, tolerance), CollCoreException);
        EXPECT_THROW(kxCollTruncatedSphere(invalid, 0.0, {1.0, 4.0, 0}, tolerance), CollCoreException);
        // Spoils one field at a time, in a fresh copy, so no field is covered by the failure of
        // another.
        for (double ArcProfile::*const size :
             {&ArcProfile::height, &ArcProfile::arcRadius, &ArcProfile::centerRadius, &ArcProfile::centerHeight})
        {
            ArcProfile profile = barrel;
            profile.*size = invalid;
            EXPECT_THROW(kxCollBarrel(profile, 0.0, tolerance), CollCoreException);
        }
    }
    // A corner of 5 doesn't fit into an outer radius of 1.
    EXPECT_THROW(kxCollTorus(0.0, 1.0, 5.0, tolerance), CollCoreException);
    // The radius at the top, 6, would exceed the widest radius, 5.
    EXPECT_THROW(kxCollBarrel(ArcProfile::OfBarrel(6.0, 5.0, 12.0, 20.0), 0.0, tolerance), CollCoreException);
    // Cuts must leave some height, and must not go beyond the ball's height of 10.
    EXPECT_THROW(kxCollTruncatedSphere(5.0, 0.0, {4.0, 4.0, 0}, tolerance), CollCoreException);
    EXPECT_THROW(kxCollTruncatedSphere(5.0, 0.0, {4.0, 11.0, 0}, tolerance), CollCoreException);
    // The flat of 5.1 is wider than the lens, whose radius is 10 / 2 = 5. Below, a profile radius
    // of 4 can't span that diameter.
    EXPECT_MESSAGE(kxCollLens(13.0, 10.0, 0.0, 0, tolerance, 5.1, 0.0, 0.0),
                   L"Lens flatnessRadius exceed Lens actual radius");
    EXPECT_MESSAGE(kxCollLens(4.0, 10.0, 0.0, 0, tolerance, 0.0, 0.0, 0.0),
                   L"Lens radius(0.5 * H) exceed max possible value.");
}
