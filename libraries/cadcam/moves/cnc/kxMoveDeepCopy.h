#pragma once

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"

namespace cadcam
{

/// Puts a new copy of the move that it visits, of the same class, into a pointer.
class kxMoveDeepCopy : public UniformMoveVisitor<kxMoveDeepCopy>
{
public:
    /// Empties the pointer, which must outlive the visitor.
    explicit kxMoveDeepCopy(MovePointer& result) : m_result(result) { m_result = nullptr; }

private:
    friend UniformMoveVisitor;

    template <class Move>
    void Take(const Move& move)
    {
        m_result = MovePointer(new Move(move));
    }

    MovePointer& m_result;
};

inline MovePointer CopyMove(const MovePointer& move)
{
    MovePointer copy;
    kxMoveDeepCopy visitor(copy);
    move->AcceptConstVisitor(visitor);
    return copy;
}

} // namespace cadcam
