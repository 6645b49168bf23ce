/*
 * Measures moves against the ideal move at the same place on a helix. GetAngle turns a position
 * into an angle along the helix, and CheckMove builds the reference for that angle and compares.
 * The segment, insertion and range checks reduce to CheckMove, applied to moves and to the middles
 * between them. The object keeps no state between checks, so they can be made in any order.
 */
#include "cadcam/moves/helix/HelixFitMoveChecker.h"

#include "cadcam/moves/cnc/MoveTolerance.h"
#include "cadcam/moves/cnc/kxMovesCompMethods.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <numbers>

namespace cadcam
{

// The greatest angle is kept as its cosine, which falls as the angle grows: 60 degrees become 0.5,
// and smaller angles give more.
HelixFitMoveChecker::HelixFitMoveChecker(const Helix& helix, const MovePointer& first, const MovePointer& second,
                                         double tolerance, double maximumAngle)
    : m_helix(helix), m_frame(HelixFrame::Of(helix)), m_references(first, second), m_tolerance(tolerance),
      m_leastCosine(std::cos(maximumAngle * measures::radiansPerDegree<double>))
{
}

// Works with angles that grow from 0 in the direction of the sweep and restores the sign at the
// end. A point just before the start keeps its slightly negative angle, as a full turn added there
// would move it far along the helix.
double HelixFitMoveChecker::GetAngle(const kxCNCMove::Vector& point) const
{
    constexpr double fullTurn = 2 * std::numbers::pi;
    const double sweep = m_helix.GetBaseGeometry().GetSweepAngle();
    const double sense = sweep < 0 ? -1 : 1;
    const kxCNCMove::Vector local = m_frame.ToLocal(point - m_frame.origin);
    double angle = sense * std::atan2(local.y, local.x);
    if (angle < -moveTolerance)
        angle += fullTurn;

    // Where the helix passes over the point more than once, the height tells the turn.
    const double lastTurn = std::floor((std::abs(sweep) + moveTolerance - angle) / fullTurn);
    // With a sweep of 5 pi and a point at pi / 2, lastTurn is floor(2.25) = 2. If the height
    // corresponds to 4.4 pi, round(1.95) = 2 turns are added, which gives 4.5 pi. A flat helix has
    // no height to divide by, and a lastTurn below 0 would be an invalid upper bound for the
    // clamp.
    const double rise = sense * m_helix.GetBaseGeometry().GetHeightPerRadian();
    if (lastTurn > 0 && rise != 0)
        angle += fullTurn * std::clamp(std::round((local.z / rise - angle) / fullTurn), 0.0, lastTurn);
    return sense * angle;
}

bool HelixFitMoveChecker::CheckMove(const MovePointer& move) const
{
    const double angle = GetAngle(move->GetPosition());
    const MovePointer reference =
        InterpolateMovesAtRatio(angle, m_helix.GetBaseGeometry().GetSweepAngle(), m_references);
    // The interpolated move supplies the orientation; its position is replaced because a blend of
    // the two references doesn't follow the curve.
    reference->SetPosition(GetHelixPoint(m_helix, angle));
    return kxMovesCompMethods::ExactCompare(*move, *reference, m_tolerance, m_leastCosine);
}

bool HelixFitMoveChecker::CheckSegment(const MovePointer& move, const MovePointer& neighbour) const
{
    // The middle of a chord is where it strays farthest from the arc: at radius 10 and 0.2 radians
    // between the moves, by 10 * (1 - cos 0.1), about 0.05. The neighbour itself isn't checked
    // here.
    return CheckMove(move) && CheckMove(InterpolateMoves({neighbour, move}, 0.5, 0.5));
}

bool HelixFitMoveChecker::CheckInsertion(const MovePointer& move, const MovePointer& predecessor,
                                         const MovePointer& successor) const
{
    return CheckSegment(move, predecessor) && CheckSegment(move, successor);
}

bool HelixFitMoveChecker::CheckRange(MoveList::const_iterator first, MoveList::const_iterator last) const
{
    const auto leavesHelix = [&](const MovePointer& predecessor, const MovePointer& move)
    { return !CheckSegment(move, predecessor); };
    // The first move needs a check of its own, since the pairs test it only as a predecessor. The
    // search finds the first pair that fails, so reaching the end means success. An empty range
    // passes.
    return first == last || (CheckMove(*first) && std::adjacent_find(first, last, leavesHelix) == last);
}

} // namespace cadcam
