#pragma once

#include "cadcam/moves/cnc/kxCNCMoveVisitor.h"

namespace cadcam
{

/// Multiplies the lengths of a move, its position and its auxiliary point, by a factor. A six-axis
/// move whose frame isn't valid throws and stays as it was.
class kxCNCMoveScaleVisitor : public kxCNCMoveVisitorSetter
{
public:
    explicit kxCNCMoveScaleVisitor(double factor) : m_factor(factor) {}

    void Visit(kx6axMove& move) override;
    void Visit(kx5axMove& move) override;
    void Visit(kx3axMove& move) override;
    void Visit(kxCNCMove& move) override;

private:
    double m_factor;
};

} // namespace cadcam
