#include "Profiles.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/profiles/kxRevolvedProfileComposition.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"

using namespace cadcam;
using namespace cadcam::kxRevolvedProfileComposition;

using Composition = ProfileTest;

TEST_F(Composition, StackedAndOverlappingBodiesGiveTheirUnion)
{
    Random random(2);
    for (int i = 0; i < GetCaseCount(150); ++i)
    {
        SCOPED_TRACE(i);
        // Whole heights, so that the bodies often touch, or start or end together.
        std::vector<Contour> parts;
        Contour composite;
        for (int part = 0; part < 3; ++part)
        {
            const int bottom = 5 * random.Integer(0, 4);
            parts.push_back(RandomProfile(random, 0, bottom, bottom + 5 * random.Integer(1, 2)));
            if (i % 2)
                parts.back() = RoundNumbers(parts.back(), 7);
            ASSERT_TRUE(Compose(composite, parts.back(), tolerance))
                << warnings << testing::PrintToString(Joints(parts.back()))
                << testing::PrintToString(Joints(composite));
        }
        ExpectUnionOf(parts, composite, random);
        EXPECT_TRUE(kxRevolvedProfileValidation::HasNormalizedStart(composite, tolerance));
        EXPECT_LT(composite.GetElements().size(), 50u) << "arcs have become chords";
        ASSERT_FALSE(HasFailure());
    }
}

TEST_F(Composition, RingsJoinBodiesAndEachOtherInEitherOrder)
{
    const std::pair<Contour, Contour> pairs[] = {
        {Rectangle(0, 0, 4, 5), Rectangle(2, 5, 6, 9)}, {Rectangle(2, 0, 6, 5), Rectangle(0, 5, 4, 9)},
        {Rectangle(0, 0, 4, 5), Rectangle(2, 7, 6, 9)}, {Rectangle(2, 0, 6, 5), Rectangle(0, 7, 4, 9)},
        {Rectangle(1, 0, 4, 5), Rectangle(2, 3, 6, 9)}, {Rectangle(0, 0, 4, 9), Rectangle(2, 3, 6, 5)},
    };
    Random random(3);
    for (const auto& pair : pairs)
        for (const std::vector<Contour>& parts : {std::vector{pair.first, pair.second}, {pair.second, pair.first}})
        {
            SCOPED_TRACE(&pair - pairs);
            Contour composite;
            for (const Contour& part : parts)
                Compose(composite, part, tolerance);
            ExpectUnionOf(parts, composite, random);
        }
}

TEST_F(Composition, StacksOfRingsAndBodiesGiveTheirUnion)
{
    Random random(7);
    for (int i = 0; i < GetCaseCount(150); ++i)
    {
        SCOPED_TRACE(i);
        std::vector<Contour> parts;
        Contour composite;
        bool isOpenAbove = false;
        for (int height = 0; height < 15; height += 5)
        {
            // A hollow that is shut in would be filled.
            const double bore = isOpenAbove || random.Flip() ? 2 : 0;
            isOpenAbove = bore > 0 && height > 0;
            Contour part = RandomProfile(random, bore, height, height + 5);
            // A tip would touch a ring in nothing.
            while (Joints(part)[1].y > height)
                part = RandomProfile(random, bore, height, height + 5);
            parts.push_back(part);
            ASSERT_TRUE(Compose(composite, parts.back(), tolerance)) << warnings;
        }
        ExpectUnionOf(parts, composite, random);
        ASSERT_FALSE(HasFailure());
    }
}

TEST_F(Composition, FillsTheCavitiesThatTwoRingsEncloseButNotTheirBore)
{
    Random random(8);
    for (int i = 0; i < GetCaseCount(50); ++i)
    {
        SCOPED_TRACE(i);
        // The bent wall of one stands before the straight wall of the other, whose collar reaches through it.
        const double bottom = random.Number(1.5, 3), top = random.Number(3.5, 5.5);
        std::vector<Contour> parts{
            OutlineBuilder({6, 1}).LineTo({6, 6}).LineTo({5, 6}).ArcTo({5, 1}, -random.Number(2, 12)).Close(),
            Lines({{2, 1}, {5, 1}, {5, bottom}, {7, bottom}, {7, top}, {5, top}, {5, 6}, {2, 6}, {2, 1}})};
        if (random.Flip())
            std::swap(parts[0], parts[1]);
        Contour composite;
        for (const Contour& part : parts)
            ASSERT_TRUE(Compose(composite, part, tolerance)) << warnings;
        parts.push_back(Rectangle(4, 1, 5.5, 6));
        ExpectUnionOf(parts, composite, random);
        ASSERT_FALSE(HasFailure());
    }
}

TEST_F(Composition, ChainsOpenProfilesAtWhicheverEndsMeet)
{
    const Points middle{{1, 1}, {2, 2}};
    const std::pair<Points, Points> cases[] = {
        {{{2, 2}, {2, 3}}, {{1, 1}, {2, 2}, {2, 3}}},         {{{2, 3}, {2, 2}}, {{1, 1}, {2, 2}, {2, 3}}},
        {{{1, 0}, {1, 1}}, {{1, 0}, {1, 1}, {2, 2}}},         {{{1, 1}, {1, 0}}, {{1, 0}, {1, 1}, {2, 2}}},
        {{{3, 2}, {3, 4}}, {{1, 1}, {2, 2}, {3, 2}, {3, 4}}}, {{{3, -2}, {3, 0}}, {{3, -2}, {3, 0}, {1, 1}, {2, 2}}}};
    for (const auto& [added, expected] : cases)
    {
        Contour composite = Lines(middle);
        Contour profile = Lines(added);
        EXPECT_TRUE(AddToCompositeProfile(composite, profile, tolerance));
        EXPECT_EQ(Joints(composite), expected);
    }
}

TEST_F(Composition, WhatCannotBeJoinedIsKeptWithAWarning)
{
    const Contour wedge = Lines({{1, 0}, {5, 0}, {1, 4}, {1, 0}});
    const std::pair<Contour, std::wstring> cases[] = {
        {Rectangle(6, 1, 7, 3), L"horizontal non-overlapping profiles"},
        {Rectangle(4, 3, 7, 6), L"with disjoint parts"},
        {Rectangle(3, 2, 7, 6), L"with disjoint parts"}, // touches in one point
        {Lines({{3, 2}, {7, 2}}), L"with degenerated part"},
    };
    for (const auto& [profile, warning] : cases)
    {
        warnings.clear();
        Contour composite(wedge);
        EXPECT_FALSE(Compose(composite, profile, tolerance));
        EXPECT_NE(warnings.find(warning), std::wstring::npos) << warnings;
        EXPECT_EQ(composite.GetBoundingBox().max.x, 7);
    }
}

TEST_F(Composition, LeavesTheAddedProfileAloneAndWorksInFloat)
{
    const Points falling{{0, 5}, {3, 5}, {3, 0}, {0, 0}};
    const Contour profile = Lines(falling);
    Contour composite;
    EXPECT_TRUE(Compose(composite, profile, tolerance));
    EXPECT_EQ(Joints(profile), falling);

    using kx2dContourUtils::ConvertContourType;
    kx2dContour<float> narrow = ConvertContourType<double, float>(composite);
    EXPECT_TRUE(Compose(narrow, ConvertContourType<double, float>(Rectangle(0, 4, 2, 8)), 1e-5f));
    EXPECT_EQ(Joints(ConvertContourType<float, double>(narrow)),
              (Points{{0, 0}, {3, 0}, {3, 5}, {2, 5}, {2, 8}, {0, 8}}));
}
