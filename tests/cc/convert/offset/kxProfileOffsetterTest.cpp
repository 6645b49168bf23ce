/*
 * Offsets profiles and converts the result to primitives, so that what is checked is the material
 * left and not the outline. OffsetContour keeps lines and arcs and takes one offset, while
 * OffsetChords works on a polyline and takes one offset for the lower end and one for the upper.
 * Most tests hand the primitives to In and let a Section made from the untouched profile judge
 * sampled points.
 */
#include "cc/convert/offset/kxProfileOffsetter.h"

#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/fromtool/kxContour2PrimitiveConversion.h"

using namespace cc;
using enum kxCollPrimitiveType;
using Contour = cadcam::kx2dContour<double>;

namespace
{

kxPrimitiveVector OffsetContour(const Contour& profile, double offset)
{
    Contour result;
    kxProfileOffsetter::OffsetByExtendingLines(profile, offset, result, 1e-6);
    kxPrimitiveVector output(fineTolerance);
    kxContour2PrimitiveConversion::ConvertGeometry(result, 0.0, OffsetMode::FreeEnds, &output, 0.001, true);
    return output;
}

kxPrimitiveVector OffsetChords(const Contour& profile, double lower, double upper)
{
    cadcam::kx2dPolyLine<double> result;
    kxProfileOffsetter::OffsetPolyLineProfile(cadcam::kx2dGeometryPolygonizer<double>::ToPolyLine(profile, 0.002),
                                              result, lower, upper, 0.002);
    kxPrimitiveVector output(fineTolerance);
    // Unlike in OffsetContour, wide arcs are not rejected here.
    kxContour2PrimitiveConversion::ConvertPolyline(result, 0.0, OffsetMode::FreeEnds, &output, 0.001, false);
    return output;
}

Section::Test In(kxPrimitiveVector primitives)
{
    // The primitives are moved into the returned function, which can thus be kept after the vector
    // passed in is gone.
    return [primitives = std::move(primitives)](const Section::Point& point) { return Contains(primitives, point); };
}

} // namespace

TEST(kxProfileOffsetter, CylinderKeepsItsEdgesHoweverItsProfileEnds)
{
    // The same cylinder is given with its end faces, as a bare wall and closed along the axis.
    // None of these may change the result, so the line on the axis must not be moved like a wall.
    for (const Contour& profile :
         {ProfilePen().Line(5, 0).Line(5, 20).Line(0, 20).Get(), ProfilePen({5, 0}).Line(5, 20).Get(),
          ProfilePen().Line(5, 0).Line(5, 20).Line(0, 20).Line(0, 0).Get()})
    {
        for (const double offset : {1.0, 0.0, -1.0})
        {
            const Piece expected = {Cylinder, -offset, 20 + offset, 5 + offset, 5 + offset};
            ExpectPieces(OffsetContour(profile, offset), {expected});
            ExpectPieces(OffsetChords(profile, offset, offset), {expected});
        }
        // The radius of 5 is used up by 6, although a height of 8 would be left. The result is
        // empty and not an error, unlike an empty profile below.
        ExpectPieces(OffsetContour(profile, -6.0), {});
        ExpectPieces(OffsetChords(profile, -6.0, -6.0), {});
    }
    EXPECT_CODE(OffsetContour({}, 1.0), 2229);
    EXPECT_CODE(OffsetChords({}, 1.0, 1.0), 2190);
}

TEST(kxProfileOffsetter, ProfilesMoveByTheOffsetEverywhere)
{
    Random random(1);
    std::vector<Contour> profiles = {
        ProfilePen().Line(5, 0).Line(5, 10).Arc(8, 13, -90).Line(20, 13).Line(20, 30).Line(0, 30).Get(),
        ProfilePen({1, 0}).Line(8, 0).Line(8, 9).Line(1, 9).Line(1, 0).Get(), // a ring that can grow across the axis
        // Falls apart.
        ProfilePen().Line(9, 0).Line(9, 9).Line(1, 9).Line(1, 12).Line(9, 12).Line(9, 20).Line(0, 20).Get(),
        // Hangs together at one point of the axis.
        ProfilePen().Line(9, 0).Line(0, 9).Line(9, 18).Line(0, 18).Line(0, 0).Get()};
    for (int i = 0; i < GetCaseCount(25); ++i)
        profiles.push_back(MakeRandomHolderProfile(random));
    // The large offsets start at 1.1 because the bore of the ring and the neck of the next profile
    // have radius 1: growing closes the bore, and shrinking cuts through the neck.
    for (const Contour& profile : profiles)
        for (const double offset :
             {random.Number(0.001, 0.3), random.Number(1.1, 3.0), -random.Number(0.001, 0.3), -random.Number(1.1, 3.0)})
        {
            const Section section(profile);
            // Extended lines meet beyond the offset at an outer corner, at a right angle 1.41
            // times as far away. The bound leaves room for sharper ones, while shrinking needs no
            // such room.
            const double excess = offset > 0.0 ? std::sqrt(5.0) * offset : offset;
            ASSERT_TRUE(section.IsOffset(In(OffsetContour(profile, offset)), offset, excess, 0.003, random, 100))
                << section.Describe();
            // The chords add an error of their own, hence 0.008 instead of 0.003.
            ASSERT_TRUE(section.IsOffset(In(OffsetChords(profile, offset, offset)), offset, excess, 0.008, random, 100))
                << section.Describe();
        }
}

TEST(kxProfileOffsetter, OffsetThatChangesWithTheHeightLeavesASolidSolid)
{
    Random random(2);
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        const Contour profile = MakeRandomHolderProfile(random);
        const double lower = random.Number(-0.5, 1.0);
        const double upper = random.Number(-0.5, 1.0);
        const Section section(profile);
        // With -0.4 below and 0.5 above, everything deeper than 0.4 must remain and nothing may
        // lie more than 1.5 outside. If both are negative, the upper bound is 0 and the profile
        // may not grow anywhere.
        ASSERT_TRUE(section.IsOffset(In(OffsetChords(profile, lower, upper)), std::min(lower, upper),
                                     3.0 * std::max({lower, upper, 0.0}), 0.008, random, 200))
            << section.Describe() << lower << " to " << upper;
    }
    // Half way up the offset is the mean of 0.5 and 1.0, so the wall stands at 5.75.
    const auto contains = In(OffsetChords(ProfilePen().Line(5, 0).Line(5, 20).Line(0, 20).Get(), 0.5, 1.0));
    EXPECT_TRUE(contains({5.74, 10.0}));
    EXPECT_FALSE(contains({5.76, 10.0}));
}

TEST(kxProfileOffsetter, PiecesOfAProfileThatFallsApartGrowAsTheWholeWould)
{
    const Contour profile = ProfilePen()
                                .Line(9, 0)
                                .Line(9, 6)
                                .Line(8, 6)
                                .Line(8, 12)
                                .Line(0.1, 12)
                                .Line(0.1, 13)
                                .Line(9, 13)
                                .Line(9, 20)
                                .Line(0, 20)
                                .Get();
    // The offset falls from 1 at height 0 to -1 at height 20. At 12 it is -0.2, which cuts the
    // neck of radius 0.1, and at 3 it is 0.7, so the wall stands at 9.7. Spread over the lower
    // piece alone, from 0 to 12, it would be 0.5.
    const auto growsBelow = In(OffsetChords(profile, 1.0, -1.0));
    EXPECT_TRUE(growsBelow({9.69, 3.0}));
    EXPECT_FALSE(growsBelow({9.71, 3.0}));
    // Here the offset at height 16 is -2 + 3 * 16 / 20 = 0.4, which puts the wall at 9.4. Counting
    // from the foot of the upper piece at 13 would shrink it instead.
    const auto growsAbove = In(OffsetChords(profile, -2.0, 1.0));
    EXPECT_TRUE(growsAbove({9.39, 16.0}));
    EXPECT_FALSE(growsAbove({9.41, 16.0}));
}
