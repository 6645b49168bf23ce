#pragma once

#include "cadcam/moves/cnc/kxCNCMove.h"

#include <utility>

namespace cadcam
{

using MovePair = std::pair<MovePointer, MovePointer>;

/// A new move between two of one class, by that class's interpolating constructor.
/// misc::kxException for moves of different classes, and for six-axis moves.
MovePointer InterpolateMoves(const MovePair& moves, double firstWeight, double secondWeight);

/// The move that lies so far along a way of this length between them; also beyond its ends.
MovePointer InterpolateMovesAtRatio(double distance, double length, const MovePair& moves);

} // namespace cadcam
