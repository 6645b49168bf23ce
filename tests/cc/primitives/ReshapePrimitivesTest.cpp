/*
 * Checks the operations that reshape primitives: stretching them up or down, splitting them in
 * two, and recovering the whole solid from a truncated piece. A stretch works on a
 * kxPrimitiveVector and either replaces the primitive by a longer one or adds another next to it,
 * so the tests look at the number of primitives, their heights and their combined radius. RadiusAt
 * measures that radius through point checks alone, independent of how the part is made up.
 * Splitting and converting return new primitives instead.
 */
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/reshape/ConvertToNonTruncated.h"
#include "cc/primitives/reshape/SplitPrimitive.h"
#include "cc/primitives/reshape/StretchPrimitive.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cc;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 6.0, 1.0);

/// How wide the primitives of a part are together at a height.
double RadiusAt(const kxPrimitiveVector& part, double height)
{
    // Bisection needs the part to be solid from the axis outwards, so this doesn't suit a part
    // with a cavity.
    const auto isInside = [&](double radius)
    {
        return std::any_of(part.begin(), part.end(),
                           [&](const auto& primitive) {
                               return primitive->CheckPoint({radius, 0.0, height}).collides;
                           });
    };
    double low = 0.0;
    double high = 100.0;
    // Each round halves the interval, so 100 comes down to 1e-10 in 40 rounds. Where nothing is
    // inside, the result approaches 0.
    while (high - low > 1e-10)
        (isInside(0.5 * (low + high)) ? low : high) = 0.5 * (low + high);
    return low;
}

} // namespace

TEST(StretchPrimitive, ContinuesTheSideOrAddsACylinder)
{
    // The side is continued where it can be. The cone loses 0.5 per unit: downwards it reaches
    // 2.5, upwards it would end in a point, so a cylinder of radius 0.5 is added. The ball piece
    // has radius √(25 - 9) = 4 at its lower cut and √(25 - 16) = 3 one further down, but above 9.5
    // less than 1 of the ball is left. The barrel piece would have radius 3 - 3.5 = -0.5 one
    // further down.
    const struct
    {
        const char* name;
        std::unique_ptr<kxCollPrimitiveGeo> primitive; // from height 10
        double below[2];                               // radii at the bottom, and 1 below it
        double above[2];                               // and the same at the top
        // One means that the primitive itself was lengthened, two that a cylinder was added.
        std::size_t parts[2];                          // primitives after the stretch, downwards and upwards
    } cases[] = {
        {"cylinder", std::make_unique<kxCollCylinder>(10.0, 3.0, 5.0, 0, tolerance), {3.0, 3.0}, {3.0, 3.0}, {1, 1}},
        {"cone", std::make_unique<kxCollCone>(10.0, 2.0, 0.5, 3.0, 7, tolerance), {2.0, 2.5}, {0.5, 0.5}, {1, 2}},
        {"face that is level but for rounding",
         std::make_unique<kxCollCone>(10.0, 9.0, 1.0, 1e-5, 0, tolerance),
         {9.0, 9.0},
         {1.0, 1.0},
         {2, 2}},
        {"sphere", std::make_unique<kxCollSphere>(10.0, 2.0, tolerance), {2.0, 2.0}, {2.0, 2.0}, {2, 2}},
        {"torus", std::make_unique<kxCollTorus>(10.0, 3.0, 1.0, tolerance), {3.0, 3.0}, {3.0, 3.0}, {2, 2}},
        {"lens", std::make_unique<kxCollLens>(13.0, 10.0, 10.0, 0, tolerance, 0.0, 0.0, 0.0), {5, 5}, {5, 5}, {2, 2}},
        {"barrel",
         std::make_unique<kxCollBarrel>(barrel, 10.0, tolerance),
         {barrel.GetBottomRadius(), barrel.GetRadiusAt(-1.0)},
         {4.0, barrel.GetRadiusAt(7.0)},
         {1, 1}},
        {"barrel whose arc ends at its top",
         std::make_unique<kxCollBarrel>(ArcProfile{8.0, 5.0, 2.0, 3.0}, 10.0, tolerance),
         {6.0, 5.0},
         {2.0, 2.0},
         {1, 2}},
        {"piece of a barrel that meets the axis",
         std::make_unique<kxCollTruncatedBarrel>(ArcProfile{10.0, 5.0, -3.5, 5.0}, 10.0, TruncationCuts{2.0, 8.0, 0},
                                                 tolerance),
         {0.5, 0.5},
         {0.5, 0.5},
         {2, 2}},
        {"piece of a ball",
         std::make_unique<kxCollTruncatedSphere>(5.0, 10.0, TruncationCuts{2.0, 9.5, 3}, tolerance),
         {4.0, 3.0},
         {std::sqrt(4.75), std::sqrt(4.75)},
         {1, 2}},
    };
    for (const auto& [name, primitive, below, above, parts] : cases)
    {
        SCOPED_TRACE(name);
        EXPECT_NEAR(primitive->GetBottomRadius(), below[0], 1e-9);
        EXPECT_NEAR(primitive->GetTopRadius(), above[0], 1e-9);
        // The heights reached are measured from here, since the kinds differ in height.
        const double top = primitive->GetTopHeight();

        kxPrimitiveVector down(tolerance);
        down.Add(primitive->Clone());
        StretchDownward(down, down[0], 1.0);
        EXPECT_EQ(down.GetSize(), parts[0]);
        // A stretch goes 1e-6 further than asked: from 10 by 1 down to 9 - 1e-6.
        EXPECT_NEAR(down.GetLowestPrimitive()->GetBottomHeight(), 9.0 - 1e-6, 1e-12);
        // The bound is looser than for heights, because the extra length shifts a slanted side a
        // little.
        EXPECT_NEAR(RadiusAt(down, 9.0), below[1], 1e-5);
        // Where old and new meet there must be no gap or notch, so the radius may hardly fall
        // below the smaller of the two.
        EXPECT_GT(RadiusAt(down, 10.0), 0.99 * std::min(below[0], below[1]));

        kxPrimitiveVector up(tolerance);
        up.Add(primitive->Clone());
        StretchUpward(up, up[0], 1.0);
        EXPECT_EQ(up.GetSize(), parts[1]);
        EXPECT_NEAR(up.GetHighestPrimitive()->GetTopHeight(), top + 1.0 + 1e-6, 1e-12);
        EXPECT_NEAR(RadiusAt(up, top + 1.0), above[1], 1e-5);
        EXPECT_GT(RadiusAt(up, top), 0.99 * std::min(above[0], above[1]));
    }
}

TEST(StretchPrimitive, KeepsKindModeAndPlace)
{
    kxPrimitiveVector part(tolerance);
    part.AddTruncatedSphere(5.0, 10.0, {2.0, 8.0, 3});
    // Placed before the stretch, so that the new primitive has to take over the position.
    part.SetPosition(kxFrame({100.0, 0.0, 0.0}, {0.0, 0.0, 1.0}, {1.0, 0.0, 0.0}));
    StretchDownward(part, part[0], 1.0);
    EXPECT_EQ(GetPrimitiveType(part[0]), kxCollPrimitiveType::TruncatedSphere);
    EXPECT_EQ(dynamic_cast<kxCollTruncatedSphere&>(part[0]).GetCuts().mode, 3u);
    // Height 9.5 was below the piece before the stretch, and x = 100 is inside only if the place
    // was kept.
    EXPECT_TRUE(part[0].CheckPoint({100.0, 0.0, 9.5}).collides);
}

TEST(StretchPrimitive, StretchesTheCavityToo)
{
    // The bore widens from 2 to 4 over a height of 10, which is 0.2 per unit. Five units down its
    // radius is 1.
    kxPrimitiveVector part(tolerance);
    part.Add(std::make_unique<CollisionHollowGeometry>(kxCollCylinder(0.0, 5.0, 10.0, 0, tolerance),
                                                       CollisionInteriorGeometry{2.0, 4.0, 10.0}));
    StretchDownward(part, part[0], 5.0);
    const auto& hollow = dynamic_cast<const CollisionHollowGeometry&>(part[0]);
    EXPECT_NEAR(hollow.GetBottomHeight(), -5.0, 1e-5);
    EXPECT_NEAR(hollow.GetInterior().bottomRadius, 1.0, 1e-5);
    EXPECT_EQ(hollow.GetInterior().topRadius, 4.0);

    // Any further it would break through the wall, or meet the axis.
    StretchUpward(part, part[0], 6.0);
    // Six units up the bore would reach 4 + 1.2 = 5.2 in a cylinder of radius 5, and six down 1 -
    // 1.2 = -0.2. Both times a piece with a straight bore is added at the end of the vector, so
    // the upper one is at index 1 and the lower one at index 2.
    StretchDownward(part, part[0], 6.0);
    ASSERT_EQ(part.GetSize(), 3u);
    EXPECT_NEAR(part[1].GetTopHeight(), 16.0, 1e-5);
    EXPECT_EQ(dynamic_cast<const CollisionHollowGeometry&>(part[1]).GetInterior().topRadius, 4.0);
    EXPECT_NEAR(part[2].GetBottomHeight(), -11.0, 1e-5);
    EXPECT_NEAR(dynamic_cast<const CollisionHollowGeometry&>(part[2]).GetInterior().bottomRadius, 1.0, 1e-5);

    // Next to a face that is level but for rounding the bore stays as it is, too.
    kxPrimitiveVector face(tolerance);
    // This bore grows by 1 within 1e-5, so continuing its slope for a whole unit would make no
    // sensible cavity.
    face.Add(std::make_unique<CollisionHollowGeometry>(kxCollCone(0.0, 5.0, 2.0, 1e-5, 0, tolerance),
                                                       CollisionInteriorGeometry{1.0, 2.0, 1e-5}));
    StretchDownward(face, face[0], 1.0);
    ASSERT_EQ(face.GetSize(), 2u);
    EXPECT_NEAR(face[1].GetBottomRadius(), 5.0, 1e-5);
    EXPECT_EQ(dynamic_cast<const CollisionHollowGeometry&>(face[1]).GetInterior().bottomRadius, 1.0);
}

TEST(SplitPrimitive, LeavesNoGap)
{
    const kxCollCone cone(5.0, 1.0, 3.0, 4.0, 7, tolerance);
    // The height counts from the bottom of the cone, so the cut is at 6, where the radius is 1 + 1
    // * 2 / 4 = 1.5.
    const auto [lower, upper] = SplitPrimitive(cone, 1.0, tolerance);
    EXPECT_NEAR(lower->GetTopRadius(), 1.5, 1e-7);
    EXPECT_NEAR(upper->GetBottomRadius(), 1.5, 1e-7);
    EXPECT_EQ(upper->GetTopHeight(), 9.0);
    EXPECT_EQ(dynamic_cast<const kxCollCone&>(*upper).GetMode(), 7u);

    // What touches only the face of a piece doesn't collide with it.
    for (const double z : {6.0 - 1e-8, 6.0 - 1e-9, 6.0, 6.0 + 1e-9, 6.0 + 5e-9, 6.0 + 1e-8})
    {
        const kxFrame::Point vertices[] = {{0.0, 0.0, z}, {0.1, 0.0, z}, {0.0, 0.1, z}};
        const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
        EXPECT_TRUE(lower->CheckTriangle(triangle).collides || upper->CheckTriangle(triangle).collides) << z;
    }
    EXPECT_MESSAGE(SplitPrimitive(kxCollSphere(0.0, 1.0, tolerance), 1.0, tolerance),
                   L"Splitter not implemented for this geometry");
}

TEST(ConvertToNonTruncated, FindsTheWholeSolid)
{
    // The pieces start at 12 with a lower cut of 2, so the whole solids start at 10. Their tops
    // follow from their own heights: twice the radius of 5 for the sphere, twice the corner of 2
    // for the torus, and 6 for the barrels.
    const TruncationCuts cuts = {2.0, 3.0, 0};
    const struct
    {
        std::unique_ptr<kxCollPrimitiveGeo> piece;
        kxCollPrimitiveType type;
        double top;
    } cases[] = {
        {std::make_unique<kxCollTruncatedSphere>(5.0, 12.0, cuts, tolerance), kxCollPrimitiveType::Sphere, 20.0},
        {std::make_unique<kxCollTruncatedTorus>(5.0, 2.0, 12.0, cuts, tolerance), kxCollPrimitiveType::Torus, 14.0},
        {std::make_unique<kxCollTruncatedBarrel>(barrel, 12.0, cuts, tolerance), kxCollPrimitiveType::Barrel, 16.0},
        {std::make_unique<kxCollTruncatedBarrelAdvanced>(barrel, 12.0, cuts, tolerance),
         kxCollPrimitiveType::BarrelAdvanced, 16.0},
    };
    for (const auto& [piece, type, top] : cases)
    {
        const auto whole = ConvertToNonTruncated(*piece);
        EXPECT_EQ(GetPrimitiveType(*whole), type);
        EXPECT_NEAR(whole->GetBottomHeight(), 10.0, 1e-12);
        EXPECT_NEAR(whole->GetTopHeight(), top, 1e-12);
    }
    // A primitive that is already whole is refused, not returned unchanged.
    EXPECT_MESSAGE(ConvertToNonTruncated(kxCollTorus(0.0, 5.0, 2.0, tolerance)),
                   L"kxTruncated2NonTruncatedPrimitiveConvertor-> Error - kxCollTorus is not a truncated primitive!");
}
