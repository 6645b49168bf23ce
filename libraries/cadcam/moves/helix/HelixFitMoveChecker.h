#pragma once

#include "cadcam/moves/cnc/MoveInterpolation.h"
#include "cadcam/moves/helix/HelixFrame.h"

namespace cadcam
{

/// Decides whether moves lie on a helix along which the tool's axis turns evenly from that of the
/// first reference move to that of the second. It throws what InterpolateMoves throws, so also for
/// six-axis moves.
class HelixFitMoveChecker
{
public:
    /// The helix must outlive the checker. The angle is in degrees.
    HelixFitMoveChecker(const Helix& helix, const MovePointer& first, const MovePointer& second, double tolerance,
                        double maximumAngle);

    bool CheckMove(const MovePointer& move) const;
    /// The move, and the middle of the straight way to its neighbour.
    bool CheckSegment(const MovePointer& move, const MovePointer& neighbour) const;
    bool CheckInsertion(const MovePointer& move, const MovePointer& predecessor, const MovePointer& successor) const;
    /// Every move and every middle.
    bool CheckRange(MoveList::const_iterator first, MoveList::const_iterator last) const;

private:
    /// How far along the helix the point lies, with the sign of the sweep.
    double GetAngle(const kxCNCMove::Vector& point) const;

    const Helix& m_helix;
    HelixFrame m_frame;
    MovePair m_references;
    double m_tolerance;
    double m_leastCosine;
};

} // namespace cadcam
