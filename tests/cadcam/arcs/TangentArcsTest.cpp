/*
 * Checks arcs that join two lines smoothly, arcs that reach a point in a given direction, and arcs
 * about a known centre. The random tests start from an arc, derive its tangent lines and expect
 * the creators to return the same arc. The fixed tests pin down which way an arc turns and when
 * the result is an empty pointer or an error.
 */
#include "cadcam/arcs/ArcsFromCenter.h"
#include "cadcam/arcs/TangentArcCreator.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;

namespace
{

template <class T>
class TangentArcsTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using Line = kx2dLine<T>;

    static T GetCosine(const Point& a, const Point& b) { return DotProduct(a.GetNormalized(), b.GetNormalized()); }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TangentArcsTest, Precisions);

} // namespace

TYPED_TEST(TangentArcsTest, RunOnFromLineToLine)
{
    using T = TypeParam;
    using Tangent = kx2dGeometryTangentCalc<T>;
    RandomGeometry<T> make(1, false);
    for (int i = 0; i < 2000; ++i)
    {
        // The lines that an arc joins give back the arc.
        const kx2dArc<T> arc = make.Arc2d();
        const T sweep = std::abs(arc.GetSweepAngle());
        // Keeps sweeps of 10 to 170 and 190 to 350 degrees. A sweep of 200 leaves 20, which is 70
        // from 90 and passes; 185 leaves 5, which is 85 away and is skipped. Near 0, 180 and 360
        // the two lines are almost parallel and fix the centre badly.
        if (arc.GetRadius() < 1 || std::abs(std::fmod(double(sweep), 180.0) - 90) > 80)
            continue;
        const kx2dLine<T> before(arc.GetStartPoint() - Tangent::GetDirection(arc, 0), arc.GetStartPoint());
        const kx2dLine<T> after = GetTangentLine<T>(arc, true);
        // The tangent line ends at the arc's end. Carrying it on by its own length gives a line
        // that leaves from there in the direction of travel, as the second line of a joint must.
        const kx2dLine<T> beyond(after.GetEndPoint(), T(2) * after.GetEndPoint() - after.GetStartPoint());
        const auto joined = CreateTangentArcWithRadius<T>(before, beyond, arc.GetRadius(), T(1e-3), {}, true);
        ASSERT_EQ(joined->GetStartPoint(), arc.GetStartPoint());
        ASSERT_EQ(joined->GetEndPoint(), arc.GetEndPoint());
        ASSERT_NEAR(joined->GetSweepAngle(), arc.GetSweepAngle(), 1e-2);
        // With false as the last argument the sweep comes out positive even where the source arc
        // is clockwise; only the length is comparable then.
        const auto counterClockwise =
            CreateTangentArcWithRadius<T>(before, beyond, arc.GetRadius(), T(1e-3), {}, false);
        ASSERT_GT(counterClockwise->GetSweepAngle(), 0);
        ASSERT_NEAR(counterClockwise->GetLength(), arc.GetLength(), 1e-2);

        const auto arriving = CreateArcThroughTwoPointsAndEndTangent(arc.GetStartPoint(), arc.GetEndPoint(),
                                                                     Tangent::GetDirection(arc, 1));
        ASSERT_TRUE(arriving);
        ASSERT_LE((arriving->GetStartPoint() - arc.GetStartPoint()).Length(), 1e-3);
        ASSERT_LE((arriving->GetEndPoint() - arc.GetEndPoint()).Length(), 1e-3);
        ASSERT_NEAR(arriving->GetSweepAngle(), arc.GetSweepAngle(), 1e-1);
    }
}

TYPED_TEST(TangentArcsTest, TurnBackAtAnySize)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 1000; ++i)
    {
        // The exponent is uniform, so sizes from 0.001 to 1000 are equally likely in each decade.
        // The radius is compared relative to the size, since a fixed tolerance would mean nothing
        // at one end of this range.
        const T size = T(std::pow(10, random.Number(-3, 3)));
        const kxTPoint2d<T> center = random.Point2d<T>(double(size));
        const T sweep = random.Flip() ? T(180) : T(90);
        const kx2dArc<T> arc(center, size, T(random.Number(0, 360)), sweep);
        const kx2dLine<T> after = GetTangentLine<T>(arc, true);
        const kx2dLine<T> before = GetTangentLine<T>(arc, false);
        // Mirroring the far ends of the tangent lines in the arc's ends gives one line that
        // arrives at the start and one that leaves the end. For a sweep of 180 these lines run in
        // opposite directions and have no crossing to work from.
        const auto joined =
            CreateTangentArc<T>(kx2dLine<T>(T(2) * before.GetStartPoint() - before.GetEndPoint(), arc.GetStartPoint()),
                                kx2dLine<T>(arc.GetEndPoint(), T(2) * arc.GetEndPoint() - after.GetStartPoint()));
        ASSERT_NEAR(joined->GetRadius(), size, size * 1e-3) << size;
        ASSERT_NEAR(joined->GetSweepAngle(), sweep, 0.1) << size;
    }
}

TYPED_TEST(TangentArcsTest, NeedACentreThatSuitsBothLines)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    const Line first({0, 0}, {1, 0});
    const Line back({1, 2}, {0, 2});
    const auto turn = CreateTangentArc<T>(first, back);
    EXPECT_EQ(turn->GetCenter(), (kxTPoint2d<T>(1, 1)));
    EXPECT_EQ(turn->GetSweepAngle(), 180);
    // The second line starts where the first one ends, so there is no gap for an arc.
    EXPECT_FALSE(CreateTangentArc<T>(first, Line({1, 0}, {5, 5})));

    // The centre must lie on the perpendiculars at the facing ends. These are x = 1 and x = 3,
    // which never meet.
    EXPECT_MESSAGE(CreateTangentArc<T>(first, Line({3, 2}, {0, 2})), L"Arc creator - the center cannot be computed");
    EXPECT_MESSAGE(CreateTangentArcWithRadius<T>(first, back, 2, T(0.1), {}, true),
                   L"Arc creator - calculated and given radii are different");
    const misc::kxAutoPointer<kx2dPoint<T>> aside(new kx2dPoint<T>(1, T(0.5)));
    // The point is 0.5 from the end of the first line and 1.5 from the start of the second, so it
    // can't be the centre of an arc through both.
    EXPECT_MESSAGE(CreateTangentArcWithRadius<T>(first, back, 1, T(0.1), aside, true),
                   L"Arc creator - computed radii are different");
}

TYPED_TEST(TangentArcsTest, AboutACentreTakeTheGivenWay)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    const Point center(0, 0), right(1, 0), up(0, 1);
    EXPECT_EQ(CreateMinorArcFromCenter<T>(right, -up, 1, center)->GetSweepAngle(), -90);
    // Both ways round are equally long here, and the counterclockwise one is taken.
    EXPECT_EQ(CreateMinorArcFromCenter<T>(right, -right, 1, center)->GetSweepAngle(), 180);
    EXPECT_FALSE(CreateMinorArcFromCenter<T>(right, T(2) * right, 1, center));
    EXPECT_EQ(CreateDirectedArcFromCenter<T>(right, up, 1, center, false)->GetSweepAngle(), 90);
    EXPECT_EQ(CreateDirectedArcFromCenter<T>(right, up, 1, center, true)->GetSweepAngle(), -270);

    EXPECT_EQ(CreateArcThroughTwoPointsAndEndTangent<T>(-right, right, -up)->GetSweepAngle(), -180);
    // At the top of the circle, heading right means moving clockwise, so the arc from angle 0 has
    // to go the long way to 90.
    EXPECT_EQ(CreateArcThroughTwoPointsAndEndTangent<T>(right, up, right)->GetSweepAngle(), -270);
    EXPECT_FALSE(CreateArcThroughTwoPointsAndEndTangent<T>(-right, right, right)) << "straight on";
}
