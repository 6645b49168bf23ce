/*
 * Offsets lists of primitives by separate amounts across and along the axis. Where both are
 * positive, the amount they share grows the primitive on all sides, and the rest is swept either
 * outwards or downwards, which can take an extra primitive. Known cases are compared piece by
 * piece, and the sweeps are checked by moving random points of the source and looking for them in
 * the result.
 */
#include "cc/convert/offset/kxPrimitiveListOffsetFactory.h"

#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/offset/kxToolPrimitiveDifferentOffsetFactory.h"

using namespace cc;
using enum kxCollPrimitiveType;

namespace
{

kxPrimitiveVector Offset(const kxPrimitiveVector& source, const kxOffsetTriple& offsets)
{
    kxPrimitiveVector output(fineTolerance);
    kxPrimitiveListOffsetFactory().OffsetVector(source, output, offsets, false);
    return output;
}

} // namespace

TEST(kxPrimitiveListOffsetFactory, WhatIsLeftOfTheOffsetsGoesOutwardsOrDownwards)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    ExpectPieces(Offset(Single(kinds[0]), {1, 1, 1}), {{Cylinder, 0, 32, 3, 3}});
    // All three share 1, which gives radius 3 from 0 to 32. The remaining 2 along the axis moves
    // just the bottom, to -2.
    ExpectPieces(Offset(Single(kinds[0]), {1, 1, 3}), {{Cylinder, -2, 32, 3, 3}});
    ExpectPieces(Offset(Single(kinds[0]), {3, 3, 1}), {{Cylinder, 0, 32, 5, 5}});
    // The cone moves down by 1, and the cylinder fills what its widest end sweeps from 5 to 4.
    ExpectPieces(Offset(Single(kinds[1]), {0, 0, 1}), {{Cone, 0, 4, 1, 3}, {Cylinder, 4, 5, 3, 3}});
    // Sweeping the ball of radius 1.5 outwards by 1 gives a torus with outermost radius 2.5. The
    // cylinder of radius 1 closes its middle up to the height of the centre.
    ExpectPieces(Offset(Single(kinds[2]), {1, 1, 0}), {{Torus, 1, 4, 2.5, 2.5}, {Cylinder, 1, 2.5, 1, 1}});
    // A negative rest lifts the ball by 1 instead of shrinking it.
    ExpectPieces(Offset(Single(kinds[2]), {0, 0, -1}), {{Sphere, 2, 5, 1.5, 1.5}});
}

TEST(kxPrimitiveListOffsetFactory, PrimitiveOffsetOneWayHoldsAllThatItSweeps)
{
    kxPrimitiveVector kinds = MakeAllKinds();
    // Appended at the end so that the other indices hold. It narrows upwards, unlike the cone at
    // index 1.
    kinds.AddCone(6.0, 1.0, 4.0, 1.0, OffsetMode::CoveredEnds);
    Random random(1);
    // The kinds at 4, 8 and 10 are missing because such one-way offsets are refused for them, as a
    // later test expects.
    for (const int index : {0, 1, 2, 3, 5, 6, 7, 9, 11, 12})
    {
        const kxPrimitiveVector source = Single(kinds[index]);
        const kxPrimitiveVector widened = Offset(source, {2, 2, 0});
        const kxPrimitiveVector lowered = Offset(source, {0, 0, 5});
        for (int i = 0; i < GetCaseCount(3000); ++i)
            if (const Section::Point point(random.Number(0.0, 6.0), random.Number(1.0, 13.0)); Contains(source, point))
            {
                ASSERT_TRUE(Contains(widened, {point.x + random.Number(0.0, 2.0), point.y})) << index;
                ASSERT_TRUE(Contains(lowered, {point.x, point.y - random.Number(0.0, 5.0)})) << index;
            }
    }
}

TEST(kxPrimitiveListOffsetFactory, ShoulderMovesLikeAnyOtherFace)
{
    kxPrimitiveVector stack(fineTolerance);
    stack.AddCylinder(31.0, 14.0, 6.0, OffsetMode::CoveredEnds);
    stack.AddCylinder(11.0, 80.0, 20.0, OffsetMode::CoveredEnds);
    // The shoulder at 20 rises to 25 with its edge rounded by the torus, while the covered ends at
    // 6 and 100 stay.
    ExpectPieces(Offset(stack, {5, 5, 5}),
                 {{Torus, 15, 25, 36, 36}, {Cylinder, 6, 20, 36, 36}, {Cylinder, 20, 100, 16, 16}});
    ExpectPieces(Offset(stack, {-1, -1, -1}), {{Cylinder, 6, 19, 30, 30}, {Cylinder, 20, 100, 10, 10}});
}

TEST(kxPrimitiveListOffsetFactory, VectorsThatVanishLeaveNoEntryAndImpossibleOffsetsAreRefused)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    kxCollToolPart part(fineTolerance, true);
    // The ball of radius 1.5 is used up by 1.8, while the cylinder of radius 2 keeps 0.2. Its
    // vector is therefore the first entry, which the last check below uses.
    kxPrimitiveListOffsetFactory3ax().OffsetVectors({Single(kinds[2]), Single(kinds[0])}, part, {-1.8, -1.8, -1.8},
                                                    false);
    EXPECT_EQ(part.vectors.size(), 1u);

    EXPECT_MESSAGE(Offset(kinds, {}), L"Not common nor different offsets present");
    for (const int index : {4, 8, 10})
        EXPECT_MESSAGE(Offset(Single(kinds[index]), {1, 1, 0}), L"Not supported now");
    EXPECT_MESSAGE(kxToolPrimitiveDifferentOffsetFactory(part.vectors[0], 1.0, 1.0),
                   L"Don't support simultaneous XY and Z offsets.");
}

TEST(kxPrimitiveListOffsetFactory, LensThatIsABallCanBeBuiltAndOffset)
{
    for (int i = 1; i < 400; ++i)
    {
        // Growing with the square, the radii run from 0.025 to about 3980, which tries the
        // rounding at many magnitudes. The smallest still exceeds the shrinkage of 0.01.
        const double radius = 0.1 * i * i / 4.0;
        kxPrimitiveVector ball(fineTolerance);
        // With a diameter of exactly twice the radius of curvature the lens is a full ball, the
        // limit at which rounding could make it impossible.
        ball.AddLens(2.0 * radius, radius, 0.0, LensMode::TipWithCorner, 0.0, 0.0, 20.0);
        for (const double offset : {0.3, -0.01})
            ASSERT_TRUE(Contains(Offset(ball, {offset, offset, offset}), {radius + offset - 1e-3, radius})) << radius;
    }
}
