/*
 * Checks moves with three, five and six axes, beginning with the tool frame. Free functions turn
 * an angle into a side vector and back, kx6axMove keeps such a frame, and interpolation, visitors,
 * comparison and scaling are tried on moves built from them. Expected values are worked out by
 * hand or follow from random frames, whose fixed seeds let a failure repeat.
 */
#include "cadcam/moves/cnc/MoveInterpolation.h"
#include "cadcam/moves/cnc/kxCNCMoveScaleVisitor.h"
#include "cadcam/moves/cnc/kxMoveDeepCopy.h"
#include "cadcam/moves/cnc/kxMoveTypeVisitor.h"
#include "cadcam/moves/cnc/kxMovesCompMethods.h"
#include "support/Exceptions.h"
#include "support/ToolPaths.h"

#include <numbers>

using namespace cadcam;
using std::numbers::pi;

namespace
{

#define EXPECT_VECTOR(actual, ...) EXPECT_LT(((actual)-Vector(__VA_ARGS__)).Length(), 1e-9)

// The move stands at the origin, so nothing but its frame matters. An empty side gives a move
// without a rotation angle.
kx6axMove Turned(const Vector& up, const Vector& side)
{
    return kx6axMove(kxCNCMove({}, up, 0, false, 0, 0), side);
}

TEST(ToolFrame, TheSideGoesWithTheShortestTiltOfTheAxis)
{
    EXPECT_VECTOR(SideVectorFromAngle({1, 0, 0}, 0), 0, 0, -1);
    // Straight down is opposite to +z, so many tilts are equally short. The one expected leaves
    // the y direction where it was.
    EXPECT_VECTOR(SideVectorFromAngle({0, 0, -1}, pi / 2), 0, 1, 0);
    Random random(1);
    for (int i = 0; i < GetCaseCount(2000); ++i)
    {
        const Vector up = random.Direction3d<double>();
        const double angle = random.Number(-3.14, 3.14);
        const Vector side = SideVectorFromAngle(up, angle);
        // That tilt is a reflection in the xy plane followed by one between -z and up.
        const Vector level(std::cos(angle), std::sin(angle), 0), normal = (up + Vector(0, 0, 1)).GetNormalized();
        // The first reflection leaves level as it is, since its z is 0, so the formula needs the
        // second alone. With up (1, 0, 0) and angle 0 it takes (1, 0, 1) from (1, 0, 0), which
        // gives the (0, 0, -1) above.
        EXPECT_VECTOR(side, level - 2 * DotProduct(level, normal) * normal);
        EXPECT_NEAR(AngleFromSideVector(up, side), angle, 1e-9);
    }
}

TEST(ToolFrame, RefusesWhatIsNoFrame)
{
    // Without a side there is no angle to find, and even an up vector of length 2 isn't refused.
    EXPECT_EQ(AngleFromSideVector({0, 0, 2}, {}), NoRotationAngle);
    EXPECT_MESSAGE(AngleFromSideVector({0, 0, 2}, {1, 0, 0}), L"up not normalized");
    EXPECT_MESSAGE(AngleFromSideVector({0, 0, 1}, {2, 0, 0}), L"side not normalized");
    EXPECT_MESSAGE(AngleFromSideVector({0, 0, 1}, {0, 0.6, 0.8}), L"up and side don't have right angle");
    // About 5e-13 beyond pi passes as rounding, while 3.1416 is 7e-6 beyond it and is refused.
    EXPECT_NO_THROW(SideVectorFromAngle({0, 0, 1}, 3.1415926535903));
    EXPECT_MESSAGE(SideVectorFromAngle({0, 0, 1}, 3.1416), L"angle bigger than pi");
    EXPECT_MESSAGE(SideVectorFromAngle({0, 0, 1}, -3.1416), L"angle smaller than -pi");
}

TEST(SixAxisMove, KeepsItsSideWhenItIsTilted)
{
    kx6axMove move = Turned({0, 0, 1}, {1, 0, 0});
    // An axis along the present side leaves nothing of that side at a right angle to it, and a
    // zero axis has no direction. Either refusal must leave the move as it was.
    EXPECT_CODE(move.SetOrientation({3, 0, 0}), 2189);
    EXPECT_CODE(move.SetOrientation({}), 2189);
    EXPECT_EQ(move, Turned({0, 0, 1}, {1, 0, 0}));
    move.SetOrientation({3, 0, 4});
    EXPECT_VECTOR(move.GetOrientation(), 0.6, 0, 0.8);
    // This is (1, 0, 0) less its part along the new axis, (0.64, 0, -0.48), brought back to length
    // 1.
    EXPECT_VECTOR(move.GetSideVector(), 0.8, 0, -0.6);
}

TEST(SixAxisMove, InterpolationStartsAndEndsAtTheMoves)
{
    Random random(2);
    for (int i = 0; i < GetCaseCount(2000); ++i)
    {
        const Vector up = random.Direction3d<double>(), side = SideVectorFromAngle(up, random.Number(-pi, pi));
        const Vector other = random.Direction3d<double>(), third = CrossProduct(up, side);
        // Any frame; one turned half round its axis; one turned half round its third axis, so upside down.
        const kx6axMove ends[] = {Turned(other, other.GetOrthogonal()), Turned(up, -side), Turned(-up, -side)};
        const kx6axMove a = Turned(up, side), &b = ends[i % 3];
        // Weights 1 and 0 must give back the end itself, even for half turns. The last argument is
        // the smallest cosine allowed between directions.
        EXPECT_TRUE(kxMovesCompMethods::ExactCompare(kx6axMove(1, a, 0, b), a, 1, 1 - 1e-12)) << i;
        EXPECT_TRUE(kxMovesCompMethods::ExactCompare(kx6axMove(0, a, 1, b), b, 1, 1 - 1e-12)) << i;

        const kx6axMove middle(0.5, a, 0.5, b);
        if (i % 3 == 1)
        {
            // Both senses of a half turn are equally short. The right-handed one about up is
            // expected, which halfway takes the side to up x side.
            EXPECT_VECTOR(middle.GetSideVector(), third);
        }
        else if (i % 3 == 2)
        {
            // The axis could swing over by way of side or of -side. The one expected doesn't point
            // upwards in the middle.
            EXPECT_VECTOR(middle.GetOrientation(), side.z < 0 ? side : -side);
        }
    }
    // One side is lacking, so just the axes can be blended, and halves of opposite ones add up to
    // zero.
    EXPECT_CODE(kx6axMove(0.5, Turned({0, 0, 1}, {}), 0.5, Turned({0, 0, -1}, {1, 0, 0})), 2189);
    EXPECT_FALSE(kx6axMove(0.5, Turned({0, 0, 1}, {}), 0.5, Turned({0, 0, 1}, {1, 0, 0})).HasRotationAngle());
}

TEST(MoveInterpolation, BlendsPlacesAndTakesTheRestFromTheTarget)
{
    const kx5axMove a({0, 0, 0}, {0, 0, 1}, {4, 0, 0}, {0, 4, 0}, 7, true, 1000, true, 1, 10);
    const kx5axMove b({8, 0, 0}, {0, 4, 0}, {8, 0, 0}, {0, 8, 0}, 8, true, 200, false, 2, 14);
    // A quarter of the way from a to b. The axis of b counts with its length 4: 0.75 * (0, 0, 1) +
    // 0.25 * (0, 4, 0) = (0, 1, 0.75), normalized (0, 0.8, 0.6). The last number is 10 + 0.25 * 4
    // = 11, while 200, false and 2 are those of b.
    const kx5axMove between({2, 0, 0}, {0, 0.8, 0.6}, {5, 0, 0}, {0, 5, 0}, 0, true, 200, false, 2, 11);
    EXPECT_TRUE(kxMovesCompMethods::Compare(*InterpolateMovesAtRatio(1, 4, {Share(a), Share(b)}), between));
    EXPECT_TRUE(kxMovesCompMethods::Compare(*InterpolateMoves({Share(kx3axMove(a)), Share(kx3axMove(b))}, 0.75, 0.25),
                                            kx3axMove(between)));
    EXPECT_FALSE(kx5axMove(0.5, a, 0.5, kx5axMove()).HasAuxData());

    kx6axMove rapid(a, {}), cutting;
    cutting.SetFeedRate(200);
    // The target is the rapid here, yet the cutting move decides. Once both are rapid the feeds
    // blend: 0.5 * 200 + 0.5 * 1000 = 600.
    EXPECT_EQ(kx6axMove(0.5, cutting, 0.5, rapid).GetFeedRate(), 200);
    EXPECT_FALSE(kx6axMove(0.5, cutting, 0.5, rapid).IsRapid());
    cutting.SetRapid(true);
    EXPECT_EQ(kx6axMove(0.5, cutting, 0.5, rapid).GetFeedRate(), 600);

    EXPECT_MESSAGE(InterpolateMoves({Share(a), MoveTo({})}, 1, 0), L"Mixed move type defined");
    // Same class, but six-axis moves are refused here; they blend through their constructor.
    EXPECT_MESSAGE(InterpolateMoves({Share(rapid), Share(rapid)}, 1, 0), L"Undefined move type");
    EXPECT_CODE(InterpolateMoves({MoveTo({}), MoveTo({}, {0, 0, -1})}, 0.5, 0.5), 2189);
}

TEST(MoveVisitors, TellTheClassesApart)
{
    // The order matters, for index i is expected to have move type i + 1.
    const MovePointer moves[] = {Share(kxCNCMove()), Share(kx3axMove()), Share(kx5axMove()), Share(kx6axMove())};
    for (int i = 0; i < 4; ++i)
    {
        kxMoveTypeAndDataVisitor type;
        CopyMove(moves[i])->AcceptConstVisitor(type);
        EXPECT_EQ(type.GetMoveType(), MoveType(i + 1));
        if (i != 2)
        {
            EXPECT_MESSAGE(type.Get5axMove(), L"Invalid Move Type");
        }
        for (int j = 0; j < 4; ++j)
        {
            EXPECT_EQ(kxMovesCompMethods::Compare(*moves[i], *moves[j]), i == j);
            // The limits are generous, so that between default moves the class decides.
            EXPECT_EQ(kxMovesCompMethods::ExactCompare(*moves[i], *moves[j], 1, 0), i == j);
        }
        // The base visitor refuses all four classes, so a visitor has to override the call for
        // each class it is to meet.
        kxCNCMoveVisitor unprepared;
        EXPECT_CODE(moves[i]->AcceptConstVisitor(unprepared), 2022);
    }
}

TEST(MoveComparison, AsksForTheSameDataOrTheSamePlace)
{
    // Compare must give sameData and ExactCompare samePlace. Compensation type and aux id count
    // for neither, but setting an aux point changes the data even if the point is zero.
    const struct
    {
        void (*change)(kx6axMove&);
        bool sameData;
        bool samePlace;
    } cases[] = {{[](kx6axMove& m) { m.SetCompensationType(kxCNCMove::MOVE_OFFSET); }, true, true},
                 {[](kx6axMove& m) {
                      m.SetPosition({1e-12, 0, 0});
                  },
                  true, true},
                 {[](kx6axMove& m) {
                      m.SetPosition({2e-12, 0, 0});
                  },
                  false, true},
                 {[](kx6axMove& m) {
                      // Exactly the limit given to ExactCompare below, which is therefore
                      // exclusive.
                      m.SetPosition({0.5, 0, 0});
                  },
                  false, false},
                 {[](kx6axMove& m) {
                      // The limit 0.99 is a cosine: this tilt has 1 / sqrt(1.01) = 0.995 and
                      // passes, the next has 1 / sqrt(1.04) = 0.981 and fails. Turns of 0.1 and
                      // 0.2 about the axis come out alike.
                      m.SetOrientation({0, 0.1, 1});
                  },
                  false, true},
                 {[](kx6axMove& m) {
                      m.SetOrientation({0, 0.2, 1});
                  },
                  false, false},
                 {[](kx6axMove& m) { m.SetRotationAngle(0.1); }, false, true},
                 {[](kx6axMove& m) { m.SetRotationAngle(0.2); }, false, false},
                 {[](kx6axMove& m) { m.SetRotationAngle(NoRotationAngle); }, false, false},
                 {[](kx6axMove& m) { m.SetFeedRate(std::nan("")); }, false, true},
                 {[](kx6axMove& m) { m.SetRapid(true); }, false, true},
                 {[](kx6axMove& m) { m.SetCollisionState(1); }, false, true},
                 {[](kx6axMove& m) { m.SetOriginalPathParameter(1); }, false, true},
                 {[](kx6axMove& m) { m.SetAuxId(1); }, true, true},
                 {[](kx6axMove& m) { m.SetAuxPoint({}); }, false, true}};
    const kx6axMove original = Turned({0, 0, 1}, {1, 0, 0});
    for (const auto& expected : cases)
    {
        kx6axMove move = original;
        expected.change(move);
        EXPECT_EQ(kxMovesCompMethods::Compare(original, move), expected.sameData) << &expected - cases;
        EXPECT_EQ(kxMovesCompMethods::ExactCompare(original, move, 0.5, 0.99), expected.samePlace) << &expected - cases;
    }
    // The second move has a zero axis, with which no cosine can be formed.
    EXPECT_CODE(kxMovesCompMethods::ExactCompare(*MoveTo({}), *MoveTo({}, {}), 1, 0), 2189);
}

TEST(MoveScaling, ScalesOnlyLengths)
{
    kx6axMove move({1, 2, 3}, {0, 1, 0}, {4, 5, 6}, {1, 0, 0}, 7, true, 100, false, 0, 9, 0.5);
    kxCNCMoveScaleVisitor twice(2);
    move.AcceptVisitor(twice);
    // The conversion drops the angle, so that is checked on its own. Doubling is exact in binary,
    // hence no tolerance here.
    EXPECT_EQ(kx5axMove({2, 4, 6}, {0, 1, 0}, {8, 10, 12}, {1, 0, 0}, 7, true, 100, false, 0, 9), kx5axMove(move));
    EXPECT_NEAR(move.GetRotationAngle(), 0.5, 1e-12);
}

} // namespace
