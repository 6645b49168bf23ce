/*
 * Checks helix fits, which describe a run of moves by one helix, and the sampling that turns a
 * helix back into moves. Most tests use one helix of fixed radius and pitch about the z axis with
 * several sweeps, and take their expected points from PointAt, a formula kept apart from the
 * tested code. The fit tests cover its geometry, the moves it refuses and what it does when empty.
 * The sampling tests check positions, orientations and the number of moves.
 */
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/moves/helix/HelixFitMoveChecker.h"
#include "cadcam/moves/helix/HelixSampling.h"
#include "cadcam/moves/helix/kxHelixFitInfoGetter.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/ToolPaths.h"

#include <numbers>

using namespace cadcam;
using std::numbers::pi;

namespace
{

// The pitch is the rise per radian and not per turn, as PointAt shows: a full turn climbs 0.5 * 2
// * pi, about 3.14.
constexpr double radius = 10, pitch = 0.5;

Helix MakeHelix(double sweep)
{
    return HelixFrame{{}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}.MakeHelix({radius, sweep, pitch});
}

Vector PointAt(double angle)
{
    return {radius * std::cos(angle), radius * std::sin(angle), pitch * angle};
}

// Less and more than half a turn, exactly one turn, and more than two turns, since 15 / (2 * pi)
// is about 2.4. Negative sweeps wind the other way and go down.
const double sweeps[] = {1, 4, 2 * pi, 15, -1, -4, -15};

TEST(HelixFit, RunsFromItsStartMoveToItsLastMove)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(500); ++i)
    {
        // Machines are some metres long.
        const Vector place = random.Point3d<double>(random.Flip() ? 0 : 5000);
        const Vector start = place + random.Point3d<double>(20), end = place + random.Point3d<double>(20),
                     axis = random.Direction3d<double>();
        // Values close to 1 on both sides, down to a difference of 1e-16, where 1 + 1e-16 rounds
        // to exactly 1. The sign of the bulge then alternates from round to round.
        const double nearHalfTurn = 1 + (random.Flip() ? 1 : -1) * std::pow(10, random.Number(-16, -1));
        const double bulge = (random.Flip() ? nearHalfTurn : random.Number(0.1, 3)) * (i % 2 ? 1 : -1);
        // The first move lies at the origin and not on the helix; what counts here is its
        // orientation. The sum checked at the end of the loop, (1, 1, 0), is made of the
        // orientations of these two moves.
        const MoveList moves = {MoveTo({}, {1, 0, 0}), MoveTo(end, {0, 1, 0})};
        const auto info = kxHelixFitInfoGetter::GetHelixFitInfo(
            kxTPHelixFit(MoveTo(start), axis, bulge, 0.1, 1, moves.begin(), moves.end()));
        EXPECT_LT((info->startPoint - start).Length() + (info->endPoint - end).Length(), 1e-8) << bulge;
        EXPECT_LT((info->axis - axis).Length(), 1e-8);
        EXPECT_NEAR(info->height, DotProduct(end - start, axis), 1e-8);
        // The centre has to lie in the plane through the start point at right angles to the axis,
        // so it has no part along the axis.
        EXPECT_NEAR(DotProduct(info->center - start, axis), 0, 1e-8);
        EXPECT_EQ(info->sweepAngle > 0, bulge > 0);
        EXPECT_EQ(info->startOrientation + info->endOrientation, Vector(1, 1, 0));
    }
    EXPECT_CODE(kxHelixFitInfoGetter::GetHelixFitInfo(kxTPPolyLineFit()), 2247);

    // In a left-handed system it winds about -k.
    const Helix mirrored = HelixFrame{{}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}}.MakeHelix({1, 1, 1});
    EXPECT_FALSE(IsRightHanded(mirrored));
    const MoveList end = {MoveTo(GetHelixPoint(mirrored, 1))};
    const auto info = kxHelixFitInfoGetter::GetHelixFitInfo(
        kxTPHelixFit(MoveTo({1, 0, 0}), Share(mirrored), 0.1, 1, end.begin(), end.end()));
    EXPECT_EQ(info->axis, Vector(0, 0, 1));
    // The helix rises by 1 along k, which is -z, while the axis found is +z, so the height is
    // negative.
    EXPECT_EQ(info->height, -1);
}

TEST(HelixFit, TakesOnlyMovesThatKeepItOnTheHelix)
{
    const wchar_t* const leaves =
        L"cadcam::kxTPHelixFit::InsertMove: Move insertion does not approximate anymore to the helix parameters";
    for (const double sweep : sweeps)
    {
        SCOPED_TRACE(sweep);
        const double step = std::copysign(0.05, sweep);
        const MoveList moves = {MoveTo(PointAt(step)), MoveTo(PointAt(sweep - 2 * step)), MoveTo(PointAt(sweep))};
        kxTPHelixFit fit(MoveTo(PointAt(0)), Share(MakeHelix(sweep)), 0.01, 2, moves.begin(), moves.end());
        // Refused because 0.02 is more than the tolerance of 0.01. The next is refused for its
        // tilt of about 5.7 degrees, where one of 0.6 degrees passes below, and the third because
        // it lies beyond the first move, at one step, and would make the fit run back.
        EXPECT_MESSAGE(fit.AddMoveAtEnd(MoveTo(PointAt(sweep - step) + Vector(0, 0, 0.02))), leaves);
        EXPECT_MESSAGE(fit.AddMoveAtEnd(MoveTo(PointAt(sweep - step), {0, 0.1, 1})), leaves);
        EXPECT_MESSAGE(fit.AddMoveAtBeginning(MoveTo(PointAt(2 * step))), leaves);
        fit.AddMoveAtEnd(MoveTo(PointAt(sweep - step), {0, 0.01, 1}));
        // Only the accepted move was added to the three. It went in before the last one, which
        // stays the end of the helix although the call adds at the end.
        EXPECT_EQ(fit.size(), 4u);
        EXPECT_EQ(fit.back(), moves.back());
    }
}

TEST(HelixFit, KeepsItsEnds)
{
    const MoveList moves = {MoveTo(PointAt(1))};
    const auto helix = Share(MakeHelix(1));
    EXPECT_MESSAGE(
        kxTPHelixFit(MoveTo({}), helix, 1, 1, moves.end(), moves.end()),
        L"cadcam::kxTPHelixFit::kxTPHelixFit: Invalid helix fit parameters, empty list of points is not allowed");
    kxTPHelixFit fit(MoveTo({}), helix, 1, 1, moves.begin(), moves.end());
    EXPECT_MESSAGE(fit.AddMoveAtEnd(MoveTo({})),
                   L"cadcam::kxTPHelixFit::InsertMove: Moves can not be inserted before the first move of the helix");
    EXPECT_THROW(fit.AddMoveAtBeginning(MoveTo({})), misc::kxException);
    // An emptied fit has no helix to return and no end to insert before, so both calls below have
    // to throw.
    fit.clear();
    EXPECT_THROW(fit.AddMoveAtBeginning(MoveTo({})), misc::kxException);
    EXPECT_THROW(fit.GetHelix(), misc::kxException);
}

TEST(HelixSampling, StaysWithinTheToleranceAndTheGreatestChange)
{
    for (const double sweep : sweeps)
    {
        SCOPED_TRACE(sweep);
        const Helix helix = MakeHelix(sweep);
        const MovePointer start = MoveTo(PointAt(0), {0, 0.6, 0.8}), end = MoveTo(PointAt(sweep), {0, -0.6, 0.8});
        end->SetFeedRate(7);
        const MoveList moves = ExpandHelixToMoves(helix, start, end, 0.01, 1);
        // The orientations are 2 * atan(0.6 / 0.8), about 73.7 degrees apart, and may change by 1
        // degree a move, which needs at least 74 moves whatever the sweep.
        EXPECT_GE(moves.size(), 74u);
        EXPECT_LT((moves.back()->GetPosition() - PointAt(sweep)).Length(), 1e-9);
        // New moves take the feed rate of the end move.
        EXPECT_EQ(moves.front()->GetFeedRate(), 7);
        EXPECT_TRUE(HelixFitMoveChecker(helix, start, end, 0.01, 0.5).CheckRange(moves.begin(), moves.end()));
        // Shows that the checker notices the chords and that the sampling is not needlessly fine.
        // For a sweep of 1 in 74 moves, a chord is off the arc by about 10 * 0.0135^2 / 8 =
        // 2.3e-4, which is more than 1e-4.
        EXPECT_FALSE(HelixFitMoveChecker(helix, start, end, 1e-4, 0.5).CheckRange(moves.begin(), moves.end()));
    }
    // A step longer than the whole sweep still gives two points. A tolerance of 0 gives no usable
    // step and ends in a range error.
    EXPECT_EQ(SampleHelix(MakeHelix(1), 5).size(), 2u);
    EXPECT_THROW(SampleHelix(MakeHelix(1), GetHelixAngleStep(0, MakeHelix(1))), misc::kxRangeException<double>);
    // The two vectors differ in length but not in direction, so there is no turn to divide into
    // steps.
    EXPECT_MESSAGE(GetMaxOrientationAngleStep(1, MakeHelix(1), {0, 0, 1}, {0, 0, 2}),
                   L"Max angle allowed can not be computed for same orienteations");
}

TEST(HelixSampling, ALeaningToolGoesRoundWithTheHelix)
{
    for (const double sweep : sweeps)
        for (const double lean : {0.8, -0.8})
        {
            // The tool leans outwards or inwards by the same amount all round; 0.8 and 0.6 make
            // the vector one unit long. After a full turn the first and last orientations are
            // equal, so blending between them would leave the tool still instead of turning it
            // with the helix.
            const auto getUp = [&](const Vector& at)
            { return Vector(lean * at.x / radius, lean * at.y / radius, 0.6); };
            const MoveList moves = ExpandSpiralToMoves(MakeHelix(sweep), MoveTo(PointAt(0), getUp(PointAt(0))),
                                                       MoveTo(PointAt(sweep), getUp(PointAt(sweep))), 1, 5);
            // One move for each started 5 degrees and one more: a sweep of 1 is 57.3 degrees, so
            // 12 steps and 13 moves, against 11.46 + 1.5 = 12.96. The margin of 0.6 leaves room
            // for rounding at a full turn, where 72 steps come out even. The tolerance of 1 plays
            // no part, as a chord over 5 degrees is off by only about 0.01.
            EXPECT_NEAR(double(moves.size()), std::abs(sweep) / (5 * pi / 180) + 1.5, 0.6) << sweep;
            for (const MovePointer& move : moves)
                ASSERT_LT((move->GetOrientation() - getUp(move->GetPosition())).Length(), 1e-9) << sweep;
        }
}

} // namespace
