#include "Profiles.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "cadcam/transform/ProfileTransformations.h"

using namespace cadcam;
using namespace cadcam::kxRevolvedProfileNormalization;

using Normalization = ProfileTest;

namespace
{

Contour Scramble(const Contour& profile, double grain, Random& random)
{
    const auto shift = [&](const Point& point)
    { return point + random.Point2d<double>(point.x == 0 ? tolerance / 4 : grain); };
    Contour scrambled(profile);
    for (auto& element : scrambled.ChangeElements())
        if (random.Flip())
            kx2dContourUtils::ReplaceEndPoints(element, shift(element->GetStartPoint()), shift(element->GetEndPoint()));
    return ListInDisorder(scrambled, random);
}

} // namespace

TEST_F(Normalization, ScrambledProfilesKeepTheirRegionAndASecondPassChangesNothing)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(400); ++i)
    {
        SCOPED_TRACE(i);
        Contour body = RandomProfile(random, i % 3 ? 0 : 2, 0, 20);
        if (i % 3 == 1) // a bore from above
        {
            const Point edge = body.GetElements().back()->GetStartPoint();
            body.ChangeElements().pop_back();
            body.AppendContour(Lines({edge, {1, 20}, {1, 16}, {0, 16}}));
        }
        const double grain = random.Flip() ? tolerance / 4 : 1e-3;
        Contour profile = Scramble(body, grain, random);
        ASSERT_TRUE(Normalize(profile, tolerance));
        ExpectUnionOf({body}, profile, random, std::max(10 * grain, 10 * tolerance));
        EXPECT_GE(profile.GetBoundingBox().min.x, -1e-12);
        EXPECT_TRUE(kxRevolvedProfileValidation::HasNormalizedStart(profile, tolerance));
        EXPECT_EQ(Joints(ToNormedProfile(profile, tolerance)), Joints(profile));
        ASSERT_FALSE(HasFailure());
    }
}

TEST_F(Normalization, ArcsJoinTheirNeighboursHoweverTheyAreGivenAndListed)
{
    Random random(3);
    for (int i = 0; i < GetCaseCount(400); ++i)
    {
        SCOPED_TRACE(i);
        const bool isInInches = random.Flip();
        const int decimals = random.Integer(isInInches ? 4 : 3, 7);
        const double grid = isInInches ? 25.4e-4 : std::pow(10, -decimals);
        Contour drawn = DrawHolder(random, i % 3 ? 0 : 5, std::max(10 * grid, 0.001));
        if (isInInches)
            drawn = RoundNumbers(ScaleContour(drawn, 1 / 25.4), 4);
        Contour profile = decimals == 7                 ? drawn
                          : isInInches || random.Flip() ? RoundArcs(drawn, decimals)
                                                        : RoundNumbers(drawn, decimals);
        if (random.Flip())
            profile = ListInDisorder(profile, random);
        ASSERT_TRUE(Normalize(profile, tolerance)) << warnings;
        ExpectUnionOf({drawn}, profile, random,
                      std::max(std::pow(10, 1 - (isInInches ? 4 : decimals)), 10 * tolerance));
        EXPECT_TRUE(HasWideArc(drawn) || !HasWideArc(ToNormedProfile(profile, tolerance))) << "can't be swept";
        ASSERT_FALSE(HasFailure());
    }
}

TEST_F(Normalization, AGrooveOfMoreThanHalfACircleStaysAsDeepAsItIs)
{
    for (double sweep = 180.5; sweep < 188; sweep += 0.5)
    {
        const Contour inInches =
            OutlineBuilder({0, 0}).LineTo({0.8, 0}).LineTo({0.8, 0.2}).ArcTo({0.8, 0.4}, -sweep).LineTo({0.8, 8});
        Contour profile = RoundArcs(inInches, 4);
        ASSERT_TRUE(Normalize(profile, tolerance));
        const auto getBottom = [](const Contour& outline)
        {
            const auto groove = std::next(outline.GetElements().begin(), 2);
            return dynamic_cast<const kx2dArc<double>&>(**groove).GetMiddlePoint().x;
        };
        EXPECT_NEAR(getBottom(profile), getBottom(inInches), 3e-4) << sweep;
    }
}

TEST_F(Normalization, AnArcStaysApartFromTheOtherEndOfASmallProfileInMetres)
{
    Contour profile;
    profile.AddGeometry(Contour::Element(new kx2dArc<double>({0.003, 0.001}, 0.001, 270, 90)));
    profile.AddGeometry(MakeLine(Point(0.004, 0.001), Point(0.004, 0.008)));
    profile.AddGeometry(MakeLine(Point(0.004, 0.008), Point(0.003, 0.008)));
    Normalize(profile, tolerance);
    EXPECT_EQ(profile.GetBoundingBox().min.y, 0);
    EXPECT_NEAR(profile.GetBoundingBox().max.x, 0.004, 1e-9);
    EXPECT_EQ(Joints(profile).front(), Point(0, 0));
}

TEST_F(Normalization, AHalfCircleWhoseAngleWasAFloatCanBeSwept)
{
    Contour profile = Lines({{0, 0}, {10, 0}, {10, 2}});
    profile.AddGeometry(Contour::Element(new kx2dArc<double>({10, 5}, 3, 270, -180.00002)));
    profile.AppendContour(Lines({{10, 8}, {0, 8}}));
    ASSERT_TRUE(Normalize(profile, tolerance));
    const auto& arc = dynamic_cast<const kx2dArc<double>&>(**std::next(profile.GetElements().begin(), 2));
    EXPECT_EQ(arc.GetSweepAngle(), -180);
}

TEST_F(Normalization, EveryWayToWriteACylinderGivesTheSameThreeLines)
{
    const Points cylinder{{0, 0}, {3, 0}, {3, 10}, {0, 10}};
    std::vector<Contour> ways{
        Lines({{0, 10}, {3, 10}, {3, 0}, {0, 0}}),
        Lines({{3, 0}, {3, 10}}),
        Lines({{3, 10}, {3, 0}}),
        Lines({{1, 0}, {3, 0}, {3, 10}, {1, 10}}),
        Lines({{4e-6, -4e-6}, {3, 0}, {3, 10}, {-4e-6, 10}}),
        Lines({{0, 0}, {3, 0}, {3, 7}, {3, 4}, {3, 10}, {0, 10}}),
        Lines({{3, 5}, {3, 10}, {0, 10}, {0, 0}, {3, 0}, {3, 5}}),
        Rectangle(-2, 0, 3, 10),
        Rectangle(0.05, 0, 3, 10),
    };
    Contour& points = ways.emplace_back();
    for (const Point& point : cylinder)
        points.AddGeometry(Contour::Element(new kx2dPoint<double>(point)));
    Contour& nested = ways.emplace_back();
    nested.AddGeometry(Contour::Element(new kx2dPolyLine<double>({{0, 0}, {3, 0}, {3, 4}})));
    nested.AddGeometry(Contour::Element(new Contour(Lines({{0, 10}, {3, 10}, {3, 4}}))));
    Contour& gapped = ways.emplace_back(Lines({{0, 0}, {3, 0}}));
    gapped.AppendContour(Lines({{3, 10}, {0, 10}}));
    Contour& fromTheMiddle = ways.emplace_back(Lines({{3, 4}, {3, 10}}));
    fromTheMiddle.AppendContour(Lines({{3, 0}, {3, 4}}));
    for (const Points& centreLine : {Points{{0, 12}, {0, 0}}, Points{{0, -2}, {0, 12}}, Points{{0, -2}, {0, 10}}})
        ways.emplace_back(Lines(cylinder)).AppendContour(Lines(centreLine));
    for (const Points& closed : {cylinder, Points{{0, 0}, {3, 0}, {3, 10}, {0, 10}, {0, 0}}})
        ways.emplace_back(Lines(closed)).AppendContour(Lines(closed)); // on two layers

    for (const Contour& way : ways)
    {
        SCOPED_TRACE(&way - ways.data());
        EXPECT_EQ(Joints(ToNormedProfile(way, tolerance)), cylinder);
        const auto narrow = ToNormedProfile(kx2dContourUtils::ConvertContourType<double, float>(way), 1e-5f);
        EXPECT_EQ(Joints(kx2dContourUtils::ConvertContourType<float, double>(narrow)), cylinder);
    }
}

TEST_F(Normalization, ATipWhoseLineIsMissingIsNotCutOff)
{
    EXPECT_EQ(ToNormedProfile(Lines({{3, 2}, {3, 10}, {0, 10}, {0, 0}}), tolerance).GetBoundingBox().min.y, 0);
}

TEST_F(Normalization, ATinyCornerThatIsListedTwiceStaysRound)
{
    Contour profile = Lines({{0, 0}, {3, 0}});
    for (int times = 0; times < 2; ++times)
        profile.AddGeometry(Contour::Element(new kx2dArc<double>({3, 0.004}, 0.004, 270, 90)));
    profile.AppendContour(Lines({{3.004, 0.004}, {3.004, 10}, {0, 10}, {0, 0}}));
    EXPECT_EQ(Joints(ToNormedProfile(profile, tolerance)),
              (Points{{0, 0}, {3, 0}, {3.004, 0.004}, {3.004, 10}, {0, 10}}));
}

TEST_F(Normalization, AProfileThatFallsThroughoutIsTurnedRound)
{
    std::vector<Contour> rising{Lines({{10, 0}, {20, 50}}), Lines({{20, 0}, {10, 50}}),
                                Lines({{5, 0}, {8, 3}, {6, 9}})};
    rising.emplace_back().AddGeometry(
        CreateArcOrLineThroughThreePoints<double>({10, 0}, {15.004, 25}, {20, 50})); // next to its chord
    for (const Contour& profile : rising)
    {
        Contour falling(profile);
        falling.Reverse();
        EXPECT_EQ(Joints(ToNormedProfile(falling, tolerance)), Joints(ToNormedProfile(profile, tolerance)));
    }
}

TEST_F(Normalization, ARingThatLacksASideGetsIt)
{
    Contour ring = Lines({{2, 0}, {4, 0}});
    ring.AppendContour(Lines({{4, 5}, {2, 5}, {2, 0}}));
    EXPECT_EQ(Joints(ToNormedProfile(ring, tolerance)), Joints(Rectangle(2, 0, 4, 5)));
    EXPECT_EQ(Joints(ToNormedProfile(Lines({{4, 0}, {4, 5}, {2, 5}, {2, 0}}), tolerance)),
              Joints(Rectangle(2, 0, 4, 5)));
}

TEST_F(Normalization, ALineThatEndsOneRingMayBeginTheNext)
{
    Contour stack = Lines({{2, 9}, {2, 0}, {9, 0}, {9, 9}, {2, 9}});
    stack.AppendContour(Lines({{9, 9}, {2, 9}, {2, 17}, {9, 17}, {9, 9}}));
    EXPECT_EQ(Joints(ToNormedProfile(stack, tolerance)), Joints(Rectangle(2, 0, 9, 17)));
}

TEST_F(Normalization, DiscsAndSpikesThatGiveTheSizeStay)
{
    for (const Points& spiked : {Points{{0, 0}, {2, 0}, {2, 4}, {3, 4}, {2, 4}, {5, 9}, {0, 9}},
                                 Points{{0, 0}, {2, 0}, {2, 9}, {2, 5}, {0, 5}}})
    {
        Contour profile = Lines(spiked);
        MergeSegments(profile, tolerance, SpikeRemoval::KeepExtent);
        EXPECT_EQ(Joints(profile), spiked);
        MergeSegments(profile, tolerance, SpikeRemoval::All);
        EXPECT_LT(Joints(profile).size(), spiked.size());
        EXPECT_TRUE(profile.IsContinuous(0));
    }
}

TEST_F(Normalization, ACurveOfTinyStepsKeepsItsShape)
{
    Points points;
    for (int i = 0; i <= 4000; ++i)
        points.emplace_back(2 * std::sin(i * std::numbers::pi / 8000), 2 - 2 * std::cos(i * std::numbers::pi / 8000));
    Contour profile = Lines(points);
    ASSERT_TRUE(Normalize(profile, tolerance));
    EXPECT_LT(profile.GetElements().size(), 400u);
    profile.ChangeElements().pop_back(); // to the axis
    for (const auto& chord : profile.GetElements())
        ASSERT_NEAR(((chord->GetStartPoint() + chord->GetEndPoint()) / 2.0 - Point(0, 2)).Length(), 2, 1.5 * tolerance);
}

TEST_F(Normalization, AnArcThatIsPulledToTheAxisIsRebuilt)
{
    Contour profile = Lines({{0.05, 4}, {0.05, 0}});
    profile.AddGeometry(CreateArcOrLineThroughThreePoints<double>({0.05, 0}, {2, 2}, {0.05, 4}));
    ASSERT_TRUE(Normalize(profile, tolerance));
    const auto& arc = dynamic_cast<const kx2dArc<double>&>(*profile.GetElements().front());
    EXPECT_NEAR(arc.GetPointAtAngle(arc.GetStartAngle()).x, 0, 1e-12);
}

TEST_F(Normalization, WarnsOfWhatItCannotMend)
{
    ToNormedProfile(Lines({{0, 0}, {4, 0}, {1, 6}, {1, 2}, {5, 8}, {0, 8}}), tolerance);
    EXPECT_EQ(
        warnings,
        L"cadcam::kxRevolvedProfileNormalization::Normalize:\tWarning: input profile is self intersecting !!\n"
        L"cadcam::kxRevolvedProfileNormalization::Normalize:\tWarning: returning self intersecting profile !!\n"
        L"cadcam::kxRevolvedProfileNormalization::ToNormedProfile:\tWarning: the profile could not be normalized !!\n");

    warnings.clear();
    Contour empty;
    EXPECT_TRUE(Normalize(empty, tolerance));
    EXPECT_EQ(warnings, L"");
    ToNormedProfile(Lines({{0, 0}, {0, 5}}), tolerance);
    EXPECT_NE(warnings.find(L"size below tolerance"), std::wstring::npos);

    Contour sliver = Rectangle(0, 0, tolerance / 2, 5);
    OpenAtAxis(sliver, tolerance);
    EXPECT_TRUE(sliver.GetElements().empty());
}
