/*
 * Turns the class of a visited move into a value that can be tested. The second visitor also
 * copies the move into the tuple slot for its class, and its getters check the recorded type
 * before they hand out that slot. The references point into the visitor, so they last no longer
 * than it does, and a later visit of the same class overwrites what they show.
 */
#pragma once

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"

#include <tuple>

namespace cadcam
{

enum class MoveType : std::int32_t
{
    // Holds until the first visit, so every getter of the data visitor throws before then.
    None = 0,
    Plain = 1,
    ThreeAxes = 2,
    FiveAxes = 3,
    SixAxes = 4
};

/// Tells the class of the move that it visited last.
class kxMoveTypeVisitor : public kxCNCMoveVisitor
{
public:
    void Visit(const kx6axMove&) override { m_type = MoveType::SixAxes; }
    void Visit(const kx5axMove&) override { m_type = MoveType::FiveAxes; }
    void Visit(const kx3axMove&) override { m_type = MoveType::ThreeAxes; }
    void Visit(const kxCNCMove&) override { m_type = MoveType::Plain; }

    MoveType GetMoveType() const { return m_type; }

private:
    MoveType m_type = MoveType::None;
};

/// Also keeps a copy of that move. Asked for one of another class it throws misc::kxException.
class kxMoveTypeAndDataVisitor : public UniformMoveVisitor<kxMoveTypeAndDataVisitor, kxMoveTypeVisitor>
{
public:
    const kxCNCMove& GetPlainMove() const { return Get<kxCNCMove>(MoveType::Plain); }
    const kx3axMove& Get3axMove() const { return Get<kx3axMove>(MoveType::ThreeAxes); }
    const kx5axMove& Get5axMove() const { return Get<kx5axMove>(MoveType::FiveAxes); }
    const kx6axMove& Get6axMove() const { return Get<kx6axMove>(MoveType::SixAxes); }

private:
    friend UniformMoveVisitor;

    template <class Move>
    void Take(const Move& move)
    {
        // The qualified call is needed: an unqualified one would reach the override, which calls
        // Take again without end.
        kxMoveTypeVisitor::Visit(move);
        std::get<Move>(m_moves) = move;
    }

    template <class Move>
    const Move& Get(MoveType type) const
    {
        if (type != GetMoveType())
            throw misc::kxException(0, L"Invalid Move Type");
        return std::get<Move>(m_moves);
    }

    std::tuple<kxCNCMove, kx3axMove, kx5axMove, kx6axMove> m_moves;
};

} // namespace cadcam
