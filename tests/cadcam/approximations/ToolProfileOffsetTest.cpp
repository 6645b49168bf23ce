/*
 * Checks offsets of tool profiles, where a positive distance shrinks the solid and a negative one
 * grows it. Fixed profiles are compared with expected points and boxes, random ones with an oracle
 * that gives the signed distance to the full cross-section. The last tests cover the mirroring of
 * a profile to a section and the offset of an open polyline.
 */
#include "cadcam/approximations/ToolProfileOffset.h"

#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "misc/errors/kxcadcamException.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/Random.h"

using namespace cadcam;

namespace
{

using PolyLine = kx2dPolyLine<double>;
using Points = PolyLine::Points;

Points Offset(const Points& profile, double distance, bool replaceArcs = true)
{
    const auto result = OffsetToolProfilePolyLine(PolyLine(profile), 0.001, distance, replaceArcs);
    Points points = kx2dGeometryPolygonizer<double>::ToPolyLine(result, 1).GetPoints();
    // Rounded to six decimals, so that the tests can compare points for equality.
    for (auto& point : points)
        point = {std::round(point.x * 1e6) / 1e6, std::round(point.y * 1e6) / 1e6};
    return points;
}

/// The whole cross-section of a profile from axis to axis.
template <class T>
OutlineOracle GetSection(const kx2dContour<T>& profile)
{
    kx2dContour<T> mirrored = MirrorContour(profile, false);
    // The profile runs from axis to axis, so its mirror image has to run back for the two to close
    // one outline.
    mirrored.Reverse();
    return OutlineOracle(std::vector{profile, mirrored});
}

TEST(ToolProfileOffset, ASolidStaysSolidHoweverItsProfileIsGiven)
{
    // The cylinder of radius 5 and height 10 loses 1 at its side and at both ends: radius 4, from
    // 1 to 9.
    const Points shrunk{{0, 1}, {4, 1}, {4, 9}, {0, 9}};
    for (const Points& profile :
         {Points{{0, 0}, {5, 0}, {5, 10}, {0, 10}}, Points{{0, 10}, {5, 10}, {5, 0}, {0, 0}},
          Points{{5, 0}, {5, 10}, {0, 10}, {0, 4}, {0, 0}, {5, 0}}, Points{{0, 0}, {0, 10}, {5, 10}, {5, 0}, {0, 0}},
          Points{{-5, 0}, {5, 0}, {5, 10}, {-5, 10}, {-5, 0}}})
    {
        EXPECT_EQ(Offset(profile, 1), shrunk);
        EXPECT_EQ(Offset(profile, -1), (Points{{0, -1}, {6, -1}, {6, 11}, {0, 11}}));
        EXPECT_EQ(Offset(profile, 5.5), Points());
        EXPECT_EQ(Offset(profile, 0), profile);
    }
}

TEST(ToolProfileOffset, ARingKeepsItsBoreUntilItGrowsShut)
{
    const Points ring{{2, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}};
    const PolyLine grown(Offset(ring, -0.5));
    EXPECT_TRUE(grown.IsClosed());
    EXPECT_EQ(grown.GetBoundingBox(), kx2dBoundingBox<double>({1.5, -0.5}, {5.5, 10.5}));
    // Growing by 2.5 shuts the bore of radius 2. The outline starts where the axis is 2.5 from the
    // corner (2, 0): at -sqrt(2.5 * 2.5 - 2 * 2) = -1.5.
    EXPECT_EQ(Offset(ring, -2.5).front(), kxTPoint2d<double>(0, -1.5));
    // The wall is 3 thick and would lose 2 from each side.
    EXPECT_EQ(Offset(ring, 2), Points());
}

TEST(ToolProfileOffset, PiecesAreJoinedAlongTheAxisAndShutHollowsAreFilled)
{
    const Points dumbbell{{0, 0}, {5, 0}, {5, 4}, {0, 4}, {0, 6}, {5, 6}, {5, 10}, {0, 10}};
    EXPECT_EQ(Offset(dumbbell, 1), (Points{{0, 1}, {4, 1}, {4, 3}, {0, 3}, {0, 7}, {4, 7}, {4, 9}, {0, 9}}));
    // The neck of radius 0.5 closes when the wall grows by 1, and the hollow behind it is filled.
    // Over the corner (0.5, 20) the axis is met sqrt(1 - 0.25) higher.
    const Points bottle{{0, 0}, {9, 0}, {9, 20}, {0.5, 20}, {0.5, 18}, {7, 18}, {7, 2}, {0, 2}};
    const Points filled = Offset(bottle, -1);
    EXPECT_EQ(filled.size(), 5u);
    EXPECT_NEAR(filled.back().y, 20 + std::sqrt(0.75), 1e-6);
}

TEST(ToolProfileOffset, AWheelShrinksOnlyAsFarAsItsWebHoldsItsRim)
{
    // The web is 1 thick and would vanish at an offset of 0.5, so the rim at 20 stops at 19.5
    // although 1 was asked for.
    const Points wheel{{0, 0}, {20, 0}, {20, 5}, {15, 5}, {15, 1}, {5, 1}, {5, 5}, {0, 5}};
    const kx2dBoundingBox<double> box = PolyLine(Offset(wheel, 1)).GetBoundingBox();
    EXPECT_NEAR(box.max.x, 19.5, 0.002);
    EXPECT_NEAR(box.max.y, 4.5, 0.002);
}

template <class T>
void CheckRandomProfiles()
{
    Random random(7);
    for (int n = 0; n < GetCaseCount(60); ++n)
    {
        kx2dPolyLine<T> profile({{0, 0}});
        T height = 0;
        for (int i = 0; i < 6; ++i)
        {
            height += random.Flip() && i != 1 ? 0 : T(random.Number(2, 6));
            // A level step goes outward by at least 1, so that no edge runs back over the one
            // before.
            const T least = i > 0 && height == profile.GetEndPoint().y ? profile.GetEndPoint().x + 1 : 1;
            profile.GetPoints().push_back({least + T(random.Number(0, 5)), height});
        }
        profile.GetPoints().push_back({0, height + 3});
        const T distance = T(random.Number(-2, 0.4));
        const kx2dContour<T> contour = PolyLineToContour(profile);
        // Arcs are kept, since a squared corner reaches farther than the distance.
        const kx2dContour<T> offset = OffsetToolProfile(contour, T(0.001), distance, false);
        const OutlineOracle before = GetSection(contour), after = GetSection(offset);
        for (int i = 0; i < 100; ++i)
        {
            const kxTPoint2d<double> point(random.Number(0.01, 12), random.Number(-3, height + 6));
            // Negative means inside. Grown by 2, a point 1.5 outside gives 1.5 - 2 = -0.5 and must
            // now be inside; one within 0.002 of the new edge is too close to call.
            const double beyond = before.GetSignedDistance(point) + distance;
            if (std::abs(beyond) > 0.002)
            {
                ASSERT_EQ(after.IsInside(point), beyond < 0) << "case " << n;
            }
        }
    }
}

TEST(ToolProfileOffset, HoldsExactlyThePointsWithinTheDistance)
{
    CheckRandomProfiles<double>();
    CheckRandomProfiles<float>();
}

TEST(ToolProfileOffset, TheSectionStartsAtTheLowestPointOnTheAxis)
{
    misc::kxAutoPointer<PolyLine> section;
    MirrorProfileToSection(PolyLine({{2, 3}, {0, 3}, {0, 0}, {2, 0}, {2, 3}}), section);
    EXPECT_EQ(section->GetPoints(), (Points{{0, 0}, {2, 0}, {2, 3}, {0, 3}, {-2, 3}, {-2, 0}, {0, 0}}));
    EXPECT_CODE(MirrorProfileToSection(PolyLine({{0, 1}}), section), 2216);
}

TEST(ToolProfileOffset, AnOpenPolyLineMovesToItsRight)
{
    // It runs upward, so its right is towards larger x.
    const PolyLine side({{3, 0}, {3, 5}});
    EXPECT_EQ(OffsetOpenPolyLine(side, 1)->GetStartPoint().x, 4);
    EXPECT_EQ(OffsetOpenPolyLine(side, -1)->GetStartPoint().x, 2);
}

} // namespace
