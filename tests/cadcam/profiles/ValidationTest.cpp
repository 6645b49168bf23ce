/*
 * Feeds small polylines to the profile validators and checks the error codes they raise, or that
 * they raise none. The last test asks the separate question whether a profile is already in normal
 * form. The points are radius and height, and a valid profile runs upwards from the bottom.
 */
#include "Profiles.h"

#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "cadcam/profiles/kxToolPartProfileValidation.h"
#include "support/Exceptions.h"

using namespace cadcam;

TEST(ProfileValidation, ReportsTheFirstFaultOfAToolPartWithItsCause)
{
    struct Case
    {
        Points points;
        std::vector<std::uint32_t> codes;
    };
    // The first code is that of the exception and the rest are those of its causes, in order. No
    // codes means that the profile passes. An outline and its reverse appear as a pair, so that
    // direction alone makes the difference.
    const Case cases[] = {
        {{{0, 0}, {3, 0}, {3, 5}, {0, 5}}, {}},
        {{{0, 2}, {1, 2}, {1, 0}, {3, 0}, {3, 5}, {0, 5}}, {}},
        {{{0, 1}, {-3, 1}, {3, 5}}, {2160}},
        {{{0, -5}, {3, -5}, {3, 0}}, {2160}},
        {{{-2e-6, 0}, {3, 0}, {3, 5}}, {2161}},
        {{{0, 5}, {3, 5}, {3, 0}, {0, 0}}, {2146}},
        {{{10, 0}, {16, 50}, {11, 50}, {11, 20}}, {}}, // its bore is wider than its foot
        {{{11, 20}, {11, 50}, {16, 50}, {10, 0}}, {2146}},
        {{{1, 0}, {4, 5}, {4, 0}, {1, 5}, {1, 0}}, {2243, 2324}},
        {{{0, 2}, {4, 2}, {4, 0}, {2, 0}, {2, 5}, {0, 5}}, {2243, 2321}},
        {{{0, 0}, {2, 0}, {2, 5}, {4, 5}, {4, 3}, {0, 3}}, {2243, 2322}},
    };
    for (const Case& each : cases)
    {
        std::vector<std::uint32_t> codes;
        try
        {
            kxToolPartProfileValidation().Validate(Lines(each.points));
        }
        catch (const kxcadcamException& error)
        {
            codes.push_back(error.GetErrorCode());
            for (const auto& cause : error.GetMessageBits())
                codes.push_back(cause.first);
        }
        // The pointer difference prints the index of the failing case.
        EXPECT_EQ(codes, each.codes) << &each - cases;
    }
}

TEST(ProfileValidation, APlainProfileMustNotFall)
{
    kxProfileValidation().Validate(Lines({{0, 0}, {3, 0}, {3, 5}, {1, 6}, {0, 6}}));
    // The last line drops from height 5 to 4.
    EXPECT_CODE(kxProfileValidation().Validate(Lines({{0, 0}, {3, 5}, {4, 4}})), 2144);
}

TEST(ProfileValidation, OnlyAProfileThatNeedsNoRepairCountsAsNormalized)
{
    using kxRevolvedProfileValidation::IsNormalizedProfile;
    EXPECT_TRUE(IsNormalizedProfile(Lines({{0, 0}, {3, 0}, {3, 5}, {0, 5}}), tolerance));
    EXPECT_TRUE(IsNormalizedProfile(Rectangle(1, 0, 3, 5), tolerance));
    // In turn: runs downwards, has a needless point at (3, 2), starts at radius 1 but ends on the
    // axis, reaches radius -1, closes itself along the axis, and starts at an outer corner.
    for (const Points& points : {Points{{0, 5}, {3, 5}, {3, 0}, {0, 0}},
                                 {{0, 0}, {3, 0}, {3, 2}, {3, 5}, {0, 5}},
                                 {{1, 0}, {3, 0}, {3, 5}, {0, 5}},
                                 {{0, 0}, {3, 0}, {-1, 3}, {0, 5}},
                                 {{0, 0}, {3, 0}, {3, 5}, {0, 5}, {0, 0}},
                                 {{3, 0}, {3, 5}, {1, 5}, {1, 0}, {3, 0}}})
        EXPECT_FALSE(IsNormalizedProfile(Lines(points), tolerance)) << testing::PrintToString(points);
}
