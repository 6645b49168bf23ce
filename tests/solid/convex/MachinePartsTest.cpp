/*
 * Measures meshes of machine parts that nearly touch, where the right clearance is known from the
 * dimensions. For each position of a shaft or slide, a test compares the measured distance, the
 * answers of Meeting just below and just above the clearance, and what the box trees prove by
 * themselves. Further tests bound the error among equally near triangles, count the contacts of
 * coinciding sheets and limit the memory of a tree.
 */
#include "Bodies.h"

#include "solid/convex/scene/DT_Object.h"
#include "solid/convex/tree/BoxTreePair.h"
#include "support/MachineParts.h"

#include <gtest/gtest.h>

namespace
{

// Takes over the shape: owner lets go of it on return, and the object has to go on working without
// that handle.
Handle<DT_Object> MakeObject(DT_Shape* shape)
{
    const Handle<DT_Shape> owner(shape);
    return Handle<DT_Object>(DT_CreateObject(nullptr, shape));
}

double GetDistance(const Handle<DT_Object>& a, const Handle<DT_Object>& b)
{
    return DT_GetClosestPair(a.get(), b.get(), farthest, Triple(), Triple());
}

/// Whether the trees alone show that two meshes are farther apart. It is what makes a query take microseconds.
bool DoBoxesProve(const Handle<DT_Object>& a, const Handle<DT_Object>& b, float distance)
{
    // The callback stops the search at the first pair of triangles that the trees can't rule out.
    // A result of Continue therefore means that it was never called.
    const auto stop = [](std::uint32_t, std::uint32_t) { return convex::SearchControl::Stop; };
    return convex::BoxTreePair(a->GetPlaced(), b->GetPlaced()).Search(distance, stop) ==
           convex::SearchControl::Continue;
}

struct Mounting
{
    double angle;
    int fineness; ///< of the meshes. Large ones get their trees in another way.
};
constexpr Mounting mountings[] = {{0, 1}, {5, 1}, {45, 1}, {133, 1}, {5, 5}, {133, 5}};

} // namespace

TEST(MachineParts, AShaftIsFreeInItsBoreAtAnyAngle)
{
    for (const auto& [angle, fineness] : mountings)
    {
        SCOPED_TRACE(std::to_string(angle) + " degrees, fineness " + std::to_string(fineness));
        const MachineParts parts(angle);
        const auto bore = MakeObject(parts.MakeTube(22, 200, 500, 6 * fineness));
        const auto shaft = MakeObject(parts.MakeTube(20, 200, 400, 6 * fineness));
        Meeting meeting(bore.get(), shaft.get());
        // The radii 22 and 20 leave 2 all round, and moving the shaft sideways by offset leaves 2
        // - offset on one side. At 1.99 that is 0.01, and Meeting has to tell 0.009 from 0.0101.
        // The shift of 30 along the bore doesn't change it.
        for (const double offset : {0.0, 1.5, 1.99})
        {
            DT_SetPosition(shaft.get(), parts.Turn({offset, 0, 30}).data());
            EXPECT_NEAR(GetDistance(bore, shaft), 2 - offset, 1e-3);
            EXPECT_FALSE(meeting.Within(1.999 - offset));
            EXPECT_TRUE(meeting.Within(2.0001 - offset));
            EXPECT_TRUE(DoBoxesProve(bore, shaft, float(1.995 - offset)));
        }
    }
}

TEST(MachineParts, ASlideIsFreeAboveItsTableAtAnyAngle)
{
    for (const auto& [angle, fineness] : mountings)
    {
        SCOPED_TRACE(std::to_string(angle) + " degrees, fineness " + std::to_string(fineness));
        const MachineParts parts(angle);
        const auto table = MakeObject(parts.MakeBlock(600, 400, -80, 15 * fineness));
        const auto slide = MakeObject(parts.MakeBlock(400, 300, 60, 12 * fineness));
        Meeting meeting(table.get(), slide.get());
        for (const double gap : {5.0, 0.1, 0.003})
        {
            DT_SetPosition(slide.get(), parts.Turn({17, 3, gap}).data());
            EXPECT_NEAR(GetDistance(table, slide), gap, 1e-4);
            EXPECT_FALSE(meeting.Within(gap - 1e-4));
            EXPECT_TRUE(meeting.Within(gap + 1e-4));
            EXPECT_TRUE(DoBoxesProve(table, slide, float(gap - 0.002)));
        }
    }
}

TEST(MachineParts, TiesHideNeitherAContactNorMoreThanAThousandth)
{
    // The sheet sinks towards one edge so gently that neighbouring triangles all tie.
    const MachineParts straight(0);
    const auto table = MakeObject(straight.MakeSheet(600, 400, 40));
    const auto sheet = MakeObject(straight.MakeSheet(400, 300, 40));
    Random random(1);
    for (int i = 0; i < GetCaseCount(60); ++i)
    {
        const double drop = random.Number(0, 0.003) * (random.Flip() ? 1 : -1);
        const double least = i % 3 == 0 ? 0 : random.Number(0, 0.01);
        // Columns come one after another, so the third number of the first column tilts the sheet
        // by drop / 200 per unit of x. At x of 200 or -200 the tilt takes away the whole abs(drop)
        // that the last column adds. With drop 0.002 and least 0.005 the middle lies at 0.007 and
        // the lower edge at 0.005.
        const double matrix[16] = {1, 0, drop / 200, 0, 0, 1, 0, 0, -drop / 200, 0, 1, 0, 7, 3, least + std::abs(drop),
                                   1};
        DT_SetMatrixd(sheet.get(), matrix);
        const double distance = GetDistance(table, sheet);
        EXPECT_GE(distance, least - 1e-6);
        EXPECT_LE(distance, least == 0 ? 0 : least + 1e-3);
    }
}

TEST(MachineParts, RoundingOfTheBoxesLosesNoTriangleThatJustTouches)
{
    Random random(2);
    for (int i = 0; i < GetCaseCount(100); ++i)
    {
        // Copies of a sheet in the same place, under a placement with a float's precision.
        const MachineParts parts(random.Number(0, 360));
        constexpr int cells = 6;
        const double size = std::pow(10, random.Number(-2, 5));
        const Handle<DT_Shape> shape(parts.MakeSheet(size, size * random.Number(0.01, 1), cells));
        const Handle<DT_Object> a(DT_CreateObject(nullptr, shape.get()));
        const Handle<DT_Object> b(DT_CreateObject(nullptr, shape.get()));
        float matrix[16];
        const double quaternion[4] = {random.Number(-1, 1), random.Number(-1, 1), random.Number(-1, 1), 0.5};
        DT_SetOrientation(a.get(), quaternion);
        DT_SetPosition(a.get(), Triple(size * 3, -size, size * 7));
        // Reading the matrix back as floats and setting it on both objects gives the two
        // placements the very same numbers.
        DT_GetMatrixf(a.get(), matrix);
        DT_SetMatrixf(a.get(), matrix);
        DT_SetMatrixf(b.get(), matrix);

        // Every triangle meets all that share a corner with it, itself included.
        constexpr int expected = 26 * cells * cells - 32 * cells + 10;
        // An inner triangle meets 13: itself and 12 neighbours. For 6 cells that would be 72 * 13
        // = 936 pairs, and the triangles at the border lack 182 of them, which leaves 754.
        ASSERT_EQ(Meeting(a.get(), b.get()).Test(), unsigned(expected)) << i;
    }
}

TEST(MachineParts, TheTreeTakesLessThanAHundredBytesATriangle)
{
    const Handle<DT_Shape> block(MachineParts(45).MakeBlock(600, 400, 80, 30));
    EXPECT_LT(block->complex->GetByteCount(), 100 * block->complex->GetElementCount());
}
