/*
 * Scales a move by passing it down from the visit of its class to that of its base, each adding
 * its own lengths.
 */
#include "cadcam/moves/cnc/kxCNCMoveScaleVisitor.h"

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"

namespace cadcam
{

void kxCNCMoveScaleVisitor::Visit(kxCNCMove& move)
{
    move.SetPosition(move.GetPosition() * m_factor);
}

void kxCNCMoveScaleVisitor::Visit(kx3axMove& move)
{
    Visit(static_cast<kxCNCMove&>(move));
}

void kxCNCMoveScaleVisitor::Visit(kx5axMove& move)
{
    Visit(static_cast<kxCNCMove&>(move));
    if (move.HasAuxData())
        move.SetAuxPoint(move.GetAuxPoint() * m_factor);
}

void kxCNCMoveScaleVisitor::Visit(kx6axMove& move)
{
    // Changes no length but throws for an invalid frame before anything is scaled.
    move.SetRotationAngle(AngleFromSideVector(move.GetOrientation(), move.GetSideVector()));
    Visit(static_cast<kx5axMove&>(move));
}

} // namespace cadcam
