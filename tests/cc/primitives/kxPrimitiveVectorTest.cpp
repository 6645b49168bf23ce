/*
 * Tests the vector that holds a tool's primitives. Its Add methods choose the simplest kind that
 * fits the sizes and refuse invalid ones without adding anything. The vector finds its lowest and
 * highest primitive, takes in other vectors of the same tolerance, and copies without sharing
 * primitives. The last test checks that nothing slips between two primitives that touch.
 */
#include "cc/primitives/kxPrimitiveVector.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cc;

namespace
{

const kxTolerance metric(measures::Units::METRIC, 0.01);

} // namespace

TEST(kxPrimitiveVector, BuildsTheSimplestKind)
{
    kxPrimitiveVector part(metric);
    // Radii that differ by 5e-7 count as equal and give a cylinder, but 2e-6 is enough for a cone.
    part.AddCone(2.0, 2.0000005, 5.0, 0.0, 7);
    part.AddCone(2.0, 2.000002, 5.0, 0.0, 7);
    EXPECT_THROW(part.AddCone(0.0, 2.0, 5.0, 0.0, 7), CollCoreException);
    ASSERT_EQ(part.GetSize(), 2u);
    EXPECT_EQ(GetPrimitiveType(part[0]), kxCollPrimitiveType::Cylinder);
    EXPECT_EQ(GetPrimitiveType(part[1]), kxCollPrimitiveType::Cone);

    // A corner as large as the outer radius, give or take 5e-7, makes a torus a sphere. A clearly
    // larger one is an error.
    EXPECT_TRUE(IsDegenerateTorus(3.0, 3.0000005));
    EXPECT_FALSE(IsDegenerateTorus(3.0, 2.9));
    EXPECT_CODE(IsDegenerateTorus(2.0, 3.0), 7003);

    part.AddTorus(3.0, 3.0000005, 0.0);
    part.AddTruncatedTorus(3.0, 3.0, 0.0, {1.0, 2.0, 0});
    part.AddTruncatedTorus(3.0, 1.0, 0.0, {1.0, 2.0, 0});
    EXPECT_EQ(GetPrimitiveType(part[2]), kxCollPrimitiveType::Sphere);
    EXPECT_EQ(GetPrimitiveType(part[3]), kxCollPrimitiveType::TruncatedSphere);
    EXPECT_EQ(GetPrimitiveType(part[4]), kxCollPrimitiveType::TruncatedTorus);
}

/// The corner's arc crosses the axis. What it encloses has its tips at heights 1 and 9.
TEST(kxPrimitiveVector, CutsACornerThatIsTooLargeFromABarrel)
{
    kxPrimitiveVector part(metric);
    // The arc's centre is at height 5 and 3 beyond the axis, so its tips are at 5 ± sqrt(25 - 9).
    // A cut that starts at the lower tip gives a plain barrel, one that starts at 6 a truncated
    // one.
    part.AddTruncatedTorus(2.0, 5.0, 10.0, {1.0, 8.0, 0});
    part.AddTruncatedTorus(2.0, 5.0, 10.0, {6.0, 9.0, 0});
    EXPECT_EQ(GetPrimitiveType(part[0]), kxCollPrimitiveType::Barrel);
    EXPECT_EQ(GetPrimitiveType(part[1]), kxCollPrimitiveType::TruncatedBarrel);
    for (const auto& [index, height] : {std::pair(0, 14.0), std::pair(1, 10.0)})
    {
        // At 14 the first barrel is at the arc's centre, cut height 1 + 4 = 5, where it has its
        // full radius of 2. The second begins 1 above the centre, where the radius is sqrt(25 - 1)
        // - 3, about 1.9.
        const double radius = height == 14.0 ? 2.0 : std::sqrt(24.0) - 3.0;
        EXPECT_TRUE(part[index].CheckPoint({radius - 1e-6, 0.0, height + 1e-9}).collides);
        EXPECT_FALSE(part[index].CheckPoint({radius + 1e-6, 0.0, height + 1e-9}).collides);
    }
    EXPECT_NEAR(part[1].GetTopHeight(), 13.0, 1e-12);
    // A cut at 0 lies below the lower tip at 1, where the shape has no extent.
    EXPECT_CODE(part.AddTruncatedTorus(2.0, 5.0, 0.0, {0.0, 8.0, 0}), 7003);
    EXPECT_EQ(part.GetSize(), 2u);
}

TEST(kxPrimitiveVector, RefusesNumbersThatNoCheckWouldRead)
{
    kxPrimitiveVector part(metric);
    part.AddCylinder(3.0, 5.0, 0.0, 0);
    EXPECT_THROW(part.AddInteriorCylinder(1.0, NAN), CollCoreException);
    EXPECT_THROW(part.AddLens(10.0, 13.0, 0.0, 4, 0.0, NAN, 1.0), CollCoreException);
    EXPECT_THROW(part.AddTruncatedBarrel({NAN, 6.0, -1.0, 2.0}, 0.0, {1.0, 2.0, 0}), CollCoreException);
    EXPECT_EQ(part.GetSize(), 1u);
}

TEST(kxPrimitiveVector, FindsItsEnds)
{
    kxPrimitiveVector part(metric);
    EXPECT_EQ(part.GetLowestPrimitive(), nullptr);
    EXPECT_EQ(part.GetHighestPrimitive(), nullptr);
    // Removing from an empty vector does nothing.
    part.RemoveLowestPrimitive();

    part.AddCylinder(1.0, 5.0, 0.0, 0);
    // Its top is higher by 1e-13 only. That counts as equal, and among equals the earlier
    // primitive wins.
    part.AddCylinder(2.0, 5.0 + 1e-13, 0.0, 0);
    part.AddSphere(1.0, -1.0);
    EXPECT_EQ(part.GetLowestPrimitive(), &part[2]);
    EXPECT_EQ(part.GetHighestPrimitive(), &part[0]);
    part.RemoveLowestPrimitive();
    EXPECT_EQ(part.GetLowestPrimitive(), &part[0]);
}

TEST(kxPrimitiveVector, CombinesPartsOfOneTolerance)
{
    kxPrimitiveVector part(metric);
    part.AddSphere(1.0, 0.0);
    kxPrimitiveVector copy = part;
    // Combining a part with itself doubles it, so the vector is read while it grows.
    part.Combine(part);
    EXPECT_EQ(part.GetSize(), 2u);
    // Moves the primitives added by Combine too, but not those of the copy made before.
    part.SetPosition(kxFrame({5.0, 0.0, 0.0}, {0.0, 0.0, 1.0}, {1.0, 0.0, 0.0}));
    EXPECT_TRUE(part[1].CheckPoint({5.0, 0.0, 0.5}).collides);
    EXPECT_FALSE(copy[0].CheckPoint({5.0, 0.0, 0.5}).collides);

    kxPrimitiveVector inch(kxTolerance(measures::Units::INCH, 0.01));
    // Refused before anything is taken over, so the vector stays empty.
    EXPECT_MESSAGE(inch.Combine(part), L"Combining geometries of different tolerances");
    EXPECT_EQ(inch.GetSize(), 0u);
}

TEST(kxPrimitiveVector, LetsNoPlateIntoTheSeamBetweenTwoPrimitives)
{
    const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 20.0, 100.0);
    // Four different shapes end at height 20, where the same cylinder is set on each. The last one
    // is bored through before that, so only its wall meets the cylinder.
    std::vector<kxPrimitiveVector> parts(4, kxPrimitiveVector(metric));
    parts[0].AddBarrel(barrel, 0.0);
    parts[1].AddCone(3.0, 4.0, 20.0, 0.0, 0);
    parts[2].AddTruncatedSphere(5.0, 15.0, {0.0, 5.0, 0});
    parts[3].AddCylinder(4.0, 20.0, 0.0, 0);
    parts[3].AddInteriorCylinder(2.0, 20.0);

    const kxFrame frame({7.0, -3.0, 11.0}, {0.3, -0.5, 0.8}, {1.0, 0.0, 0.0});
    for (kxPrimitiveVector& part : parts)
    {
        part.AddCylinder(4.0, 10.0, 20.0, 0);
        part.SetPosition(frame);
        // A surface may count as free when it is overlapped by no more than 1e-9. If both
        // primitives gave way like that, a plate in the seam would touch neither, so the offsets
        // lie close around that value on both sides.
        for (const double aboveSeam : {-2e-9, -1e-9, -5e-10, 0.0, 5e-10, 9.9e-10, 1.01e-9, 2e-9})
        {
            const double z = 20.0 + aboveSeam;
            kxFrame::Point corners[] = {{-30.0, -30.0, z}, {30.0, -30.0, z}, {0.0, 40.0, z}};
            // The plate goes through the same tilted frame as the part, so it stays parallel to
            // the seam but picks up rounding errors.
            for (kxFrame::Point& corner : corners)
                corner.Transform(frame.ToMatrix());
            const collTri plate(&corners[0], &corners[1], &corners[2]);
            EXPECT_TRUE(part[0].CheckTriangle(plate).collides || part[1].CheckTriangle(plate).collides)
                << &part - parts.data() << " at " << aboveSeam;
        }
    }
}
