#pragma once

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"

#include <type_traits>

namespace cadcam
{

/// Whether two moves are the same. Moves of different classes never are.
class kxMovesCompMethods
{
    /// The two rules that decide about moves of one class.
    struct SameData
    {
        template <class Move>
        bool operator()(const Move& first, const Move& second) const
        {
            return first == second;
        }
    };

    struct SamePlace
    {
        bool operator()(const kxCNCMove& first, const kxCNCMove& second) const;
        bool operator()(const kx6axMove& first, const kx6axMove& second) const;

        double positionTolerance;
        double orientationTolerance;
    };

    /// Holds the first move, whose class is known, and visits the second.
    template <class Move, class Rule>
    class InnerComparer : public UniformMoveVisitor<InnerComparer<Move, Rule>>
    {
    public:
        template <class... Tolerances>
        explicit InnerComparer(const Move& first, Tolerances... tolerances) : m_first(first), m_rule{tolerances...}
        {
        }

        template <class Other>
        void Take(const Other& second)
        {
            if constexpr (std::is_same_v<Other, Move>)
                m_result = m_rule(m_first, second);
            else
                m_result = false;
        }
        bool GetResult() const { return m_result; }

    private:
        const Move& m_first;
        Rule m_rule;
        bool m_result = false;
    };

    /// Holds the second move and visits the first.
    template <class Rule>
    class OuterComparer : public UniformMoveVisitor<OuterComparer<Rule>>
    {
    public:
        template <class... Tolerances>
        explicit OuterComparer(const kxCNCMove& second, Tolerances... tolerances)
            : m_second(second), m_rule{tolerances...}
        {
        }

        template <class Move>
        void Take(const Move& first)
        {
            InnerComparer<Move, Rule> inner(first, m_rule);
            m_second.AcceptConstVisitor(inner);
            m_result = inner.GetResult();
        }
        bool GetResult() const { return m_result; }

    private:
        const kxCNCMove& m_second;
        Rule m_rule;
        bool m_result = false;
    };

public:
    /// By the equality of their class.
    static bool Compare(const kxCNCMove& first, const kxCNCMove& second);

    /// Whether the positions are closer than their tolerance, and the cosines between the orientations
    /// and between the sides of six-axis moves above theirs. A move with a side differs from one
    /// without. kxcadcamException 2189 for a zero orientation.
    static bool ExactCompare(const kxCNCMove& first, const kxCNCMove& second, double positionTolerance,
                             double orientationTolerance);

    /// The visitors behind both. They take a move, the exact ones also the two tolerances.
    using kxMoveCompare = OuterComparer<SameData>;
    using kxCNCMoveCompare = InnerComparer<kxCNCMove, SameData>;
    using kx3axMoveCompare = InnerComparer<kx3axMove, SameData>;
    using kx5axMoveCompare = InnerComparer<kx5axMove, SameData>;
    using kx6axMoveCompare = InnerComparer<kx6axMove, SameData>;

    using kxMoveExactCompare = OuterComparer<SamePlace>;
    using kxCNCMoveExactCompare = InnerComparer<kxCNCMove, SamePlace>;
    using kx3axMoveExactCompare = InnerComparer<kx3axMove, SamePlace>;
    using kx5axMoveExactCompare = InnerComparer<kx5axMove, SamePlace>;
    using kx6axMoveExactCompare = InnerComparer<kx6axMove, SamePlace>;
};

} // namespace cadcam
