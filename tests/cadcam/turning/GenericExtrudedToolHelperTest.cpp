/*
 * Checks flat tool outlines and the solid meshes of round shank holders against areas and volumes
 * worked out from plain geometry. The outline test runs for float and double and sends its
 * contours through one lambda. The holder tests build a mesh, make sure that its surface is closed
 * and compare its volume, which means little for an open surface. Input that can't give a shape is
 * expected to throw.
 */
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/polylines/BoxOutline.h"
#include "cadcam/turning/kxGenericExtrudedToolHelper.h"
#include "support/Exceptions.h"
#include "support/SolidMeshes.h"

using namespace cadcam;

namespace
{

constexpr double pi = std::numbers::pi;

template <class T>
class ExtrudedToolContours : public testing::Test
{
};
using Scalars = testing::Types<float, double>;
TYPED_TEST_SUITE(ExtrudedToolContours, Scalars);

kx2dPolyLine<double> Rectangle(double left, double bottom, double right, double top)
{
    return kx2dContourUtils::BoxToPolyLine(kx2dBoundingBox<double>({left, bottom}, {right, top}));
}

} // namespace

TYPED_TEST(ExtrudedToolContours, AreClosedCounterClockwiseAndInPlace)
{
    using Helper = kxGenericExtrudedToolHelper<TypeParam>;
    using Angle = typename Helper::Angle;
    const auto expect = [](const kx2dContour<TypeParam>& contour, double area, kxTPoint2d<TypeParam> lowest)
    {
        ASSERT_TRUE(contour.IsClosed());
        // A positive signed area also proves the counter-clockwise direction.
        EXPECT_NEAR(GetSignedArea(contour), area, 1e-3);
        EXPECT_LT((contour.GetBoundingBox().min - lowest).Length(), 1e-4);
    };
    expect(Helper::CreateCircularToolContour(10), 25 * pi, {0, 0});
    // The 5 is half the width: 10 * 20 less two corner triangles of 5 * 5 / 2 gives 175. The tip
    // alone is 5 high, so a length of 4 is refused further down.
    expect(Helper::CreateDrillToolContour(5, 20, Angle(90)), 175, {0, 0});
    expect(Helper::CreateDiamondToolContour(0, 10, Angle(90), Angle(90), 1, 2), 100, {-9, 2});
    // The side is 10 / sin 30° = 20 and the area 20 * 20 * sin 30° = 200. Rounding with a radius
    // of 1 adds the perimeter times the radius, 80, and a full circle, pi.
    expect(Helper::CreateDiamondToolContour(1, 10, Angle(30), Angle(0), 0, 0), 200 + 80 + pi, {-1, -1});
    expect(Helper::CreateTrapezoid(10, 4, Angle(45), Angle(90), 0, Angle(180), 0, 0), 32, {-10, -4});
    // The radius comes off first, leaving a height of 2 and parallel sides of 8 and 10 with an
    // area of 18. Growing by 1 adds the perimeter, 20 + sqrt(8), and pi.
    expect(Helper::CreateTrapezoid(10, 4, Angle(90), Angle(135), 1, Angle(0), 3, 0), 18 + 20 + std::sqrt(8) + pi,
           {2, -1});

    EXPECT_CODE(Helper::CreateCircularToolContour(0), 2217);
    EXPECT_CODE(Helper::CreateDiamondToolContour(1, 10, Angle(180), Angle(0), 0, 0), 2221);
    EXPECT_CODE(Helper::CreateDrillToolContour(5, 4, Angle(90)), 2225);
    // The slopes take 2 * 10 / tan 60° = 11.5 off a base of 10, so the upper corners would cross.
    EXPECT_MESSAGE(Helper::CreateTrapezoid(10, 10, Angle(60), Angle(60), 0, Angle(0), 0, 0),
                   L"Cannot create trapezoid! Please assure, that point 4 is left of point 3!");
}

TEST(RoundShankHolder, WithoutHeadIsTheShankAsFarAsTheProfileCoversIt)
{
    using Helper = kxGenericExtrudedToolHelper<double>;
    const kxMatrix<double, 3, 3> mirrored({-1, 0, 5, 0, 1, 0, 0, 0, 1});
    // A shank of 100 centred at x = 50 runs from 0 to 100, and the profile covers it up to 40. The
    // matrix maps x to 5 - x, so this piece ends up between -35 and 5; a radius of 10 around
    // height 7 gives the lowest z, -3.
    const auto holder = Helper::CreateRoundShankHolderWithoutHead(Rectangle(-20, -30, 40, 30), 20, 100, {50, 7},
                                                                  mirrored, measures::Units::INCH, 0.01);
    EXPECT_TRUE(IsClosedSurface(*holder));
    EXPECT_NEAR(GetEnclosedVolume(*holder), 100 * pi * 40, 10);
    EXPECT_LT((holder->GetBoundingBox().min - kxTPoint3d<double>(-35, -10, -3)).Length(), 1e-9);
    EXPECT_EQ(holder->GetUnits(), measures::Units::INCH);
    EXPECT_CODE(Helper::CreateRoundShankHolderWithoutHead(Rectangle(-20, 0, -10, 5), 20, 100, {50, 7}, mirrored,
                                                          measures::Units::INCH, 0.01),
                2230);
}

TEST(RoundShankHolder, EndsItsBevelWithAShortShank)
{
    const auto holder = kxGenericExtrudedToolHelper<double>::CreateRoundShankHolderWithHead(
        {}, 1, 20, 4, {2, 0}, {}, measures::Units::METRIC, 0.001);
    double volume = 0;
    // The bevel rises at 45 degrees, so the slice at x is half the circle plus the strip up to x
    // above the axis. A length of 4 cuts it off before it reaches the radius of 10.
    for (double x = 0.005; x < 4; x += 0.01) // of the circle as far as the bevel lets it rise
        volume += 0.01 * (50 * pi + x * std::sqrt(100 - x * x) + 100 * std::asin(x / 10));
    EXPECT_TRUE(IsClosedSurface(*holder));
    EXPECT_NEAR(GetEnclosedVolume(*holder), volume, 1);
}

TEST(RoundShankHolder, WithHeadIsASlabAndABevelledShank)
{
    // The bevel takes a hoof of 2/3 r^3; the head is a circular segment beyond the clearance.
    const double shank = 100 * pi * 80 - 2000.0 / 3;
    const double clearance = 20.0 / 300;
    const double head = 20 * (100 * std::acos(clearance / 10) - clearance * std::sqrt(100 - clearance * clearance));
    for (const int side : {1, 0})
    {
        const auto holder = kxGenericExtrudedToolHelper<float>::CreateRoundShankHolderWithHead(
            Rectangle(0, -5, 20, 15), side, 20, 100, {50, 5}, {}, measures::Units::METRIC, 0.01);
        EXPECT_TRUE(IsClosedSurface(*holder));
        EXPECT_NEAR(GetEnclosedVolume(*holder), shank + head, 20);
        // Points short of x = 20 belong to the head, which lies on the side of y = 0 that the flag
        // picks.
        for (const auto& point : holder->GetPoints())
            ASSERT_TRUE(point.x >= 20 || (point.y > 0) == (side == 1));
    }
}
