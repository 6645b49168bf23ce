/*
 * Cuts a helix into straight moves, with the tool's axis turning along. The step is the smaller of
 * two limits, one from the chord's deviation and one from the change of orientation. SampleHelix
 * then rounds it down so that whole steps fill the sweep, and each sample becomes a move.
 * ExpandHelixToMoves blends the orientations directly, while ExpandSpiralToMoves carries them
 * round the helix's axis and falls back to the former when the tool leans neither in nor out at
 * one of the ends.
 */
#include "cadcam/moves/helix/HelixSampling.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/moves/cnc/MoveInterpolation.h"
#include "cadcam/moves/cnc/MoveTolerance.h"
#include "cadcam/moves/cnc/kxMoveDeepCopy.h"
#include "misc/errors/kxRangeException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <numbers>

namespace cadcam
{

namespace
{

using Vector = kxTPoint3d<double>;
using std::numbers::pi;

constexpr double mostSteps = 1e7;

double GetSweep(const Helix& helix)
{
    return helix.GetBaseGeometry().GetSweepAngle();
}

double GetStepForTurn(double greatestChange, const Helix& helix, double turn)
{
    // The turn is spread evenly over the sweep. With 5 degrees allowed, a sweep of 180 and a turn
    // of 90 degrees, the step is 5 * 180 / 90 = 10 degrees, returned in radians.
    return greatestChange * measures::radiansPerDegree<double> * std::abs(GetSweep(helix)) / turn;
}

bool PointTheSameWay(const Vector& a, const Vector& b)
{
    return ValuesAgree(DotProduct(a.GetNormalized(), b.GetNormalized()), 1);
}

kxTPoint2d<double> Flatten(const Vector& local)
{
    return {local.x, local.y};
}

/// How far the tool's axis goes round the helix's, without sign. All vectors are seen along that axis.
double GetSpiralTurn(double sweep, const kxTPoint2d<double>& from, const kxTPoint2d<double>& to,
                     const kxTPoint2d<double>& towardsCenter, bool leansOutwards)
{
    if (std::abs(sweep) > 2 * pi + moveTolerance)
    {
        // As many whole turns as bring it nearest to the helix's own.
        const double angle = (sweep < 0 ? -1 : 1) * GetSignedAngleInRad2d(from, to);
        // The angle counts in the direction of the sweep. For a sweep of 5 pi and an angle of pi /
        // 2, round(2.25) = 2 turns are added, which gives 4.5 pi.
        return angle + 2 * pi * std::round((std::abs(sweep) - angle) / (2 * pi));
    }
    // At most pi, whatever the direction, so whether the axis goes this way or the long way round
    // has to be decided below. A full circle with equal leans has a short way of 0 and gets 2 pi.
    const double shortWay = GetAngleByAcos2d(from, to);
    // The sum of the leans lies between them on the short way. If it points to the centre although
    // the tool leans outwards, that way is on the wrong side. For a sweep of 170 degrees from a
    // lean at -10 to one at 180, the short way is 170 degrees, but the axis has to turn by 190.
    const bool crossesCenter = leansOutwards && DotProduct(from + to, towardsCenter) > 0;
    return (std::abs(sweep) > pi) != crossesCenter ? 2 * pi - shortWay : shortWay;
}

} // namespace

double GetHelixAngleStep(double tolerance, const Helix& helix)
{
    return GetArcStepAngle(tolerance, helix.GetBaseGeometry().GetRadius());
}

double GetMaxOrientationAngleStep(double greatestChange, const Helix& helix, const Vector& a, const Vector& b)
{
    const double turn = GetAngleInRad3d(a, b);
    if (ValuesAgree(turn, 0))
        throw misc::kxException(0, L"Max angle allowed can not be computed for same orienteations");
    return GetStepForTurn(greatestChange, helix, turn);
}

std::vector<HelixSample> SampleHelix(const Helix& helix, double step)
{
    const double sweep = GetSweep(helix);
    // A sweep of 0 would make the quotient 0 / 0 for a step of 0, so it is set to one step.
    const double needed = sweep == 0 ? 1 : std::ceil(std::abs(sweep / step));
    // Written as a negation so that NaN is refused as well. The check must precede the conversion
    // to int, which is undefined for values out of range.
    if (!(needed <= mostSteps))
        throw misc::kxRangeException<double>(1, mostSteps, needed, 0);

    // An infinite step needs 0 steps; at least one is made, so there are two samples or more and
    // callers can divide by their number less one.
    const int steps = std::max(static_cast<int>(needed), 1);
    std::vector<HelixSample> samples;
    for (int i = 0; i <= steps; ++i)
    {
        // Computed afresh for each sample, so rounding errors don't add up. A sweep of pi with a
        // step of 1 gives 4 steps of pi / 4 and 5 samples.
        const double angle = i * sweep / steps;
        samples.push_back({angle, GetHelixPoint(helix, angle)});
    }
    return samples;
}

MoveList ExpandHelixToMoves(const Helix& helix, const MovePointer& start, const MovePointer& end, double tolerance,
                            double greatestChange)
{
    double step = GetHelixAngleStep(tolerance, helix);
    // Equal orientations set no limit, and GetMaxOrientationAngleStep would throw for them.
    if (!PointTheSameWay(start->GetOrientation(), end->GetOrientation()))
        step = std::min(
            step, GetMaxOrientationAngleStep(greatestChange, helix, start->GetOrientation(), end->GetOrientation()));

    const std::vector<HelixSample> samples = SampleHelix(helix, step);
    MoveList moves;
    for (const HelixSample& sample : samples)
    {
        moves.push_back(InterpolateMovesAtRatio(double(moves.size()), double(samples.size() - 1), {start, end}));
        // The blend of start and end lies on the straight line between them, so the position has
        // to come from the sample.
        moves.back()->SetPosition(sample.point);
        moves.back()->SetFeedRate(end->GetFeedRate());
    }
    return moves;
}

MoveList ExpandSpiralToMoves(const Helix& helix, const MovePointer& start, const MovePointer& end, double tolerance,
                             double greatestChange)
{
    const HelixFrame frame = HelixFrame::Of(helix);
    const auto getLean = [&](const MovePointer& move)
    { return DotProduct(move->GetPosition() - frame.origin, move->GetOrientation()); };
    if (ValuesAgree(getLean(start) * getLean(end), 0))
        return ExpandHelixToMoves(helix, start, end, tolerance, greatestChange);

    const double sweep = GetSweep(helix);
    const Vector from = frame.ToLocal(start->GetOrientation().GetNormalized());
    const Vector to = frame.ToLocal(end->GetOrientation().GetNormalized());
    const Vector towardsCenter = frame.ToLocal(frame.origin - (start->GetPosition() + end->GetPosition()) / 2);
    const double turn =
        GetSpiralTurn(sweep, Flatten(from), Flatten(to), Flatten(towardsCenter), getLean(start) > moveTolerance);

    double step = GetHelixAngleStep(tolerance, helix);
    // Beyond half a turn the axis goes round even if it ends as it began, as on a full circle, so
    // equal orientations alone don't lift the limit.
    if (std::abs(sweep) > pi || !PointTheSameWay(start->GetOrientation(), end->GetOrientation()))
        step = std::min(step, GetStepForTurn(greatestChange, helix, turn));

    const std::vector<HelixSample> samples = SampleHelix(helix, step);
    const double signedTurn = ((sweep > 0) - (sweep < 0)) * turn;
    MoveList moves;
    for (const HelixSample& sample : samples)
    {
        const double share = double(moves.size()) / double(samples.size() - 1);
        const double azimuth = std::atan2(from.y, from.x) + share * signedTurn;
        // The part across the helix's axis is blended by length and direction separately. Blending
        // the vectors themselves would let the lean shrink halfway and vanish between opposite
        // ones.
        const double lean = std::lerp(Flatten(from).Length(), Flatten(to).Length(), share);
        moves.push_back(CopyMove(end));
        moves.back()->SetPosition(sample.point);
        moves.back()->SetOrientation(
            frame.ToWorld({lean * std::cos(azimuth), lean * std::sin(azimuth), std::lerp(from.z, to.z, share)}));
    }
    return moves;
}

} // namespace cadcam
