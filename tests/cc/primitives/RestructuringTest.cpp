/*
 * Tests the operations that rebuild a tool's list of primitives: stacking, joining two parts,
 * boring a cavity and completing truncated shapes. Each test builds a part along the z axis,
 * reshapes it, then looks at the result from outside. Touches probes single points with a tiny
 * triangle, while GetTypes tells which kinds of primitive are left. The random tests compare these
 * probes with heights and radii they tracked themselves, or with an untouched copy of the part.
 */
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/kxPrimitiveVector.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace cc;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

// Keeps the order of the part, so comparing the result with a list checks kinds and sequence at
// once.
std::vector<kxCollPrimitiveType> GetTypes(const kxPrimitiveVector& part)
{
    std::vector<kxCollPrimitiveType> types;
    for (const auto& primitive : part)
        types.push_back(GetPrimitiveType(*primitive));
    return types;
}

/// Whether a part touches a speck at a height and a distance from the axis.
bool Touches(const kxPrimitiveVector& part, double height, double distance)
{
    // The speck reaches 1e-5 up and sideways from the asked point, so answers nearer than that to
    // a surface are blurred. Callers therefore keep 1e-4 or more away from faces and walls.
    const kxFrame::Point vertices[] = {
        {distance, 0.0, height}, {distance, 1e-5, height}, {distance, 0.0, height + 1e-5}};
    const collTri speck(&vertices[0], &vertices[1], &vertices[2]);
    return std::ranges::any_of(part, [&](const auto& primitive) { return primitive->CheckTriangle(speck).collides; });
}

} // namespace

/// Random columns with gaps and steps. Behind the first primitive they are sorted, and the gaps are closed without
/// making the tool wider than its neighbours are.
TEST(StackPrimitives, ClosesTheGapsOfAColumn)
{
    Random random(1);
    for (int i = 0; i < 500; ++i)
    {
        kxPrimitiveVector part(tolerance);
        double height = random.Number(-5.0, 5.0);
        const double bottom = height;
        double widest = 0.0;
        for (int k = random.Integer(2, 6); k > 0; --k)
        {
            const double radius = random.Number(0.5, 5.0);
            // Equal radii half the time turn the cone below into a cylinder, so both kinds get
            // into the column.
            const double top = random.Flip() ? radius : random.Number(0.5, 5.0);
            const double length = random.Number(0.5, 5.0);
            switch (random.Integer(0, 2))
            {
            case 0:
                part.AddSphere(radius, height);
                // Heights are those of the bottom, so a sphere of radius 2 added at 1 ends at 5.
                height += 2.0 * radius;
                break;
            case 1:
                part.AddTorus(radius + 1.0, 0.5, height);
                height += 1.0;
                break;
            default:
                part.AddCone(radius, top, length, height, 0);
                height += length;
            }
            // An upper bound on the column's radius: radius + 1 is what a torus reaches, and top
            // covers cones that open upward.
            widest = std::max({widest, radius + 1.0, top});
            height += random.Flip() ? 0.0 : random.Number(0.0, 0.1);
        }
        part.StackPrimitives();
        const double top = part.GetHighestPrimitive()->GetTopHeight();
        ASSERT_NEAR(part.GetLowestPrimitive()->GetBottomHeight(), bottom, 1e-12);
        // Begins at 2 because the first primitive takes no part in the sorting and may end higher
        // than the second.
        for (std::size_t k = 2; k < part.GetSize(); ++k)
            ASSERT_GE(part[k].GetTopHeight(), part[k - 1].GetTopHeight() - 1e-5);
        for (int k = 0; k < 100; ++k)
        {
            const double z = random.Number(bottom + 1e-4, top - 1e-4);
            ASSERT_TRUE(Touches(part, z, 0.0)) << "gap at " << z;
            // A filler wider than the column would show up here, 0.2 beyond the bound.
            ASSERT_FALSE(Touches(part, z, widest + 0.2));
        }
    }
}

// The first cylinder stands highest, at 10, and still keeps index 0. Sorting everything would give
// 0, 5, 10 instead of 10, 0, 5.
TEST(StackPrimitives, KeepsTheFirstPrimitiveFirst)
{
    kxPrimitiveVector part(tolerance);
    part.AddCylinder(1.0, 5.0, 10.0, 0);
    part.AddCylinder(1.0, 5.0, 0.0, 0);
    part.AddCylinder(1.0, 5.0, 5.0, 0);
    part.StackPrimitives();
    ASSERT_EQ(part.GetSize(), 3u);
    EXPECT_NEAR(part[0].GetBottomHeight(), 10.0, 1e-5);
    EXPECT_NEAR(part[1].GetBottomHeight(), 0.0, 1e-5);
    EXPECT_NEAR(part[2].GetBottomHeight(), 5.0, 1e-5);
}

// The lower part ends at 5 and the sphere begins at 6. At 5.5 whichever part is narrower must have
// grown into the gap: the sphere's part for radius 1, the cylinder of radius 2 for radius 3.
TEST(JoinPrimitiveVectors, StretchesTheNarrowerPart)
{
    for (const double radius : {1.0, 3.0})
    {
        kxPrimitiveVector lower(tolerance);
        kxPrimitiveVector upper(tolerance);
        lower.AddCylinder(2.0, 5.0, 0.0, 0);
        // Joining with an empty part must do no harm and leave the lower part fit for the real
        // join below.
        JoinPrimitiveVectors(lower, upper);
        upper.AddSphere(radius, 6.0);
        JoinPrimitiveVectors(lower, upper);
        EXPECT_EQ(Touches(upper, 5.5, 0.9), radius < 2.0);
        EXPECT_EQ(Touches(lower, 5.5, 0.9), radius > 2.0);
    }
}

/// Specks within the cavity are free, those in the wall aren't, however deep the cavity goes.
TEST(MakeHollow, BoresThroughTheStackFromItsTop)
{
    Random random(1);
    // The stack is 13 high with seams at 4 and 8. Depth 2 stays in the top cylinder, 5 ends
    // exactly at a seam, 8 ends inside the cone at height 5, and 13 goes out through the bottom.
    for (const double depth : {2.0, 5.0, 8.0, 13.0})
    {
        kxPrimitiveVector part(tolerance);
        part.AddCylinder(3.0, 4.0, 0.0, 0);
        part.AddCone(3.0, 6.0, 4.0, 4.0, 0);
        part.AddCylinder(6.0, 5.0, 8.0, 0);
        part.AddInteriorCone(1.0, 2.0, depth);
        for (int i = 0; i < 500; ++i)
        {
            const double height = random.Number(0.01, 12.99);
            const double distance = random.Number(0.0, 7.0);
            // The cone widens by 3 over its height of 4, so at height 6 the outside is at 3 + 0.75
            // * 2 = 4.5.
            const double outer = height < 4.0 ? 3.0 : std::min(3.0 + 0.75 * (height - 4.0), 6.0);
            // The cavity widens from 1 at its floor to 2 at the top. With depth 5 the floor is at
            // 8, and at 10.5 the wall begins at 1 + 2.5 / 5 = 1.5. Below the floor 0 means solid
            // up to the axis.
            const double inner = height < 13.0 - depth ? 0.0 : 1.0 + (height - 13.0 + depth) / depth;
            // Points within 1e-3 of a wall or of the cavity's floor are skipped, as the speck
            // could reach across.
            if (std::min({std::abs(distance - outer), std::abs(distance - inner), std::abs(height - 13.0 + depth)}) <
                1e-3)
                continue;
            ASSERT_EQ(Touches(part, height, distance), distance > inner && distance < outer)
                << depth << " deep, at " << height << " and " << distance;
        }
    }

    // A sphere can't be bored: depth 0 is accepted and changes nothing, a real depth throws and
    // leaves the sphere as it was.
    kxPrimitiveVector ball(tolerance);
    ball.AddSphere(3.0, 0.0);
    ball.AddInteriorCylinder(1.0, 0.0);
    EXPECT_THROW(ball.AddInteriorCylinder(1.0, 2.0), misc::kxException);
    EXPECT_EQ(GetTypes(ball), std::vector{kxCollPrimitiveType::Sphere});
}

TEST(SimplifyTruncatedPrimitives, CompletesWhatThePartCovers)
{
    using enum kxCollPrimitiveType;
    // The missing upper half of the ball, from 3 to 6, would lie inside the cylinder of radius 3,
    // so the whole ball may replace the truncated one.
    kxPrimitiveVector ballMill(tolerance);
    ballMill.AddTruncatedSphere(3.0, 0.0, {0.0, 3.0, 0});
    ballMill.AddCylinder(3.0, 20.0, 3.0, 0);
    ballMill.SimplifyTruncatedPrimitives();
    EXPECT_EQ(GetTypes(ballMill), (std::vector{Sphere, Cylinder}));

    // Here the cylinder has radius 2 only, and a completed ball would stick out around it.
    kxPrimitiveVector necked(tolerance);
    necked.AddTruncatedSphere(3.0, 0.0, {0.0, 3.0, 0});
    necked.AddCylinder(2.0, 20.0, 3.0, 0);
    necked.SimplifyTruncatedPrimitives();
    EXPECT_EQ(GetTypes(necked), (std::vector{TruncatedSphere, Cylinder}));

    // The corner doesn't fit into the radius: the tool ends in a point, which no whole barrel has.
    kxPrimitiveVector pointed(tolerance);
    pointed.AddTruncatedTorus(2.0, 3.0, 0.0, {1.0, 3.0, 0});
    // Taken before simplifying because AddTruncatedTorus picks the kind itself when the corner, 3,
    // exceeds the outer radius, 2.
    const auto before = GetTypes(pointed);
    pointed.AddCylinder(2.0, 20.0, 2.0, 0);
    pointed.SimplifyTruncatedPrimitives();
    EXPECT_EQ(GetTypes(pointed).front(), before.front());
}

TEST(SimplifyTruncatedPrimitives, FillsNeitherGroovesNorCavities)
{
    for (const double coarseness : {0.0, 0.01})
    {
        // A groove of radius 15 lies between 23.1 and 23.2. The whole ball would have a radius of
        // about 19.7 there and fill it, which the probe at 16 would notice.
        kxPrimitiveVector grooved(kxTolerance(measures::Units::METRIC, coarseness));
        grooved.AddTruncatedSphere(20.0, 0.0, {0.0, 20.0, 0});
        grooved.AddCylinder(20.0, 3.1, 20.0, 0);
        grooved.AddCylinder(15.0, 0.1, 23.1, 0);
        grooved.AddCylinder(20.0, 30.0, 23.2, 0);
        grooved.SimplifyTruncatedPrimitives();
        EXPECT_FALSE(Touches(grooved, 23.15, 16.0));
    }

    // The bore reaches from the top at 23 down to 3. Completing the ball would put solid into it
    // up to height 6.
    kxPrimitiveVector bored(tolerance);
    bored.AddTruncatedSphere(3.0, 0.0, {0.0, 3.0, 0});
    bored.AddCylinder(3.0, 20.0, 3.0, 0);
    bored.AddInteriorCylinder(1.0, 20.0);
    bored.SimplifyTruncatedPrimitives();
    EXPECT_FALSE(Touches(bored, 4.0, 0.0));
}

TEST(SimplifyTruncatedPrimitives, WidensNothingInWhateverOrder)
{
    Random random(47);
    const kxTolerance exact(measures::Units::METRIC, 0.0);
    for (int i = 0; i < GetCaseCount(500); ++i)
    {
        std::vector<kxPrimitiveVector> pieces;
        double height = 0.0;
        for (int k = random.Integer(2, 4); k > 0; --k)
        {
            // Whole numbers make equal radii frequent, without which hardly any truncated ball
            // could be completed.
            const double radius = random.Integer(1, 5), length = random.Integer(1, 5);
            // Each primitive gets a vector of its own, so the order can be shuffled after the
            // heights are settled.
            kxPrimitiveVector& piece = pieces.emplace_back(exact);
            if (random.Flip())
                piece.AddCylinder(radius, length, height, 0);
            else
                piece.AddTruncatedSphere(radius, height, {0.0, std::min(length, radius), 0});
            height = piece.GetHighestPrimitive()->GetTopHeight();
        }
        // Shuffles the pieces from the back, swapping each with one at or before its place.
        for (std::size_t k = pieces.size(); k > 1; --k)
            std::swap(pieces[k - 1], pieces[std::size_t(random.Integer(0, int(k) - 1))]);
        kxPrimitiveVector part(exact);
        for (const kxPrimitiveVector& piece : pieces)
            part.Combine(piece);
        kxPrimitiveVector simple = part;
        simple.SimplifyTruncatedPrimitives();
        for (int k = 0; k < 30; ++k)
        {
            // Samples go past the ends and past the largest radius, 5, because a wrongly completed
            // ball would stick out there.
            const double z = random.Number(-1.0, height + 4.0), r = random.Number(0.0, 6.0);
            // Whatever the simplified part touches, the original must touch 0.02 nearer to the
            // axis: a hit at radius 3 needs one at 2.98. The reverse isn't asked for.
            ASSERT_TRUE(!Touches(simple, z, r) || Touches(part, z, r - 0.02)) << i << ": " << z << ", " << r;
        }
    }
}
