#pragma once

#include "cadcam/moves/cnc/kxCNCMove.h"

namespace cadcam
{

/// A move of a machine with three axes.
class kx3axMove : public kxCNCMove
{
public:
    using kxCNCMove::kxCNCMove;
    explicit kx3axMove(const kxCNCMove& move) : kxCNCMove(move) {}

    void AcceptVisitor(kxCNCMoveVisitorSetter& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kxCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
