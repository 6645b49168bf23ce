/*
 * Creates a move between two others by finding the class of each with a visitor and passing both,
 * with their weights, to that class's constructor.
 */
#include "cadcam/moves/cnc/MoveInterpolation.h"

#include "cadcam/moves/cnc/kxMoveTypeVisitor.h"

namespace cadcam
{

MovePointer InterpolateMoves(const MovePair& moves, double firstWeight, double secondWeight)
{
    kxMoveTypeAndDataVisitor first, second;
    moves.first->AcceptConstVisitor(first);
    moves.second->AcceptConstVisitor(second);
    // Has to come before the switch, which takes the class from the first move and reads the
    // second as the same.
    if (first.GetMoveType() != second.GetMoveType())
        throw misc::kxException(0, L"Mixed move type defined");

    switch (first.GetMoveType())
    {
    case MoveType::Plain:
        return MovePointer(new kxCNCMove(firstWeight, first.GetPlainMove(), secondWeight, second.GetPlainMove()));
    case MoveType::ThreeAxes:
        return MovePointer(new kx3axMove(firstWeight, first.Get3axMove(), secondWeight, second.Get3axMove()));
    case MoveType::FiveAxes:
        return MovePointer(new kx5axMove(firstWeight, first.Get5axMove(), secondWeight, second.Get5axMove()));
    default:
        throw misc::kxException(0, L"Undefined move type");
    }
}

MovePointer InterpolateMovesAtRatio(double distance, double length, const MovePair& moves)
{
    // A distance of 2.5 on a length of 10 gives the weights 0.75 and 0.25, and 12 gives -0.2 and
    // 1.2. The length must not be 0.
    const double ratio = distance / length;
    return InterpolateMoves(moves, 1 - ratio, ratio);
}

} // namespace cadcam
