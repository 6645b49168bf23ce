#pragma once

#include "cadcam/moves/cnc/kxCNCMove.h"
#include "cadcam/moves/helix/HelixFrame.h"

#include <vector>

/// Cuts a helix into straight moves. Steps are angles about its axis, in radians and positive; the
/// greatest change of the tool's orientation from move to move is in degrees.
namespace cadcam
{

struct HelixSample
{
    double angle; ///< with the sign of the sweep
    kxTPoint3d<double> point;
};

/// The step whose chord leaves the helix by the tolerance.
double GetHelixAngleStep(double tolerance, const Helix& helix);

/// The step in which an orientation that turns evenly from a to b along the helix changes by so much.
/// misc::kxException when they are the same.
double GetMaxOrientationAngleStep(double greatestChange, const Helix& helix, const kxTPoint3d<double>& a,
                                  const kxTPoint3d<double>& b);

/// Evenly spread, both ends among them. misc::kxRangeException for more than ten million steps.
std::vector<HelixSample> SampleHelix(const Helix& helix, double step);

/// Moves on the helix that blend from the move at its start to that at its end, at the latter's feed.
MoveList ExpandHelixToMoves(const Helix& helix, const MovePointer& start, const MovePointer& end, double tolerance,
                            double greatestChange);

/// The same for a tool that leans towards the helix's centre or away from it at both ends: its axis
/// goes round with the helix, and the moves are copies of the end move otherwise.
MoveList ExpandSpiralToMoves(const Helix& helix, const MovePointer& start, const MovePointer& end, double tolerance,
                             double greatestChange);

} // namespace cadcam
