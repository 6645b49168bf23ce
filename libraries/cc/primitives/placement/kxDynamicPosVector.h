#pragma once

#include "cc/primitives/placement/kxFrameMove.h"

#include <cstddef>
#include <vector>

namespace cc
{

/// The pieces of a move, in its order.
class kxDynamicPosVector
{
public:
    using Point = kxFrameMove::Point;

    kxDynamicPosVector() = default;
    /// So many pieces that last equally long.
    kxDynamicPosVector(const kxFrameMove& move, int pieces);

    /// Throws like the constructors of kxFrameMove. The reference direction of all pieces is x.
    void Add(const Point& startOrigin, const Point& endOrigin, const Point& startAxis, const Point& endAxis);
    void Clear() { m_moves.clear(); }

    std::size_t GetSize() const { return m_moves.size(); }
    /// Null behind the end.
    const kxFrameMove* GetAt(std::size_t index) const { return index < m_moves.size() ? &m_moves[index] : nullptr; }

private:
    std::vector<kxFrameMove> m_moves;
};

/// The number of pieces of equal duration of which each turns so little that a point of the axis, at a distance from
/// the frame's origin, leaves the chord of its arc by no more than the tolerance. Throws misc::kxException 7002 when
/// there are too many.
int CountMovePieces(const kxFrameMove& move, double distance, double tolerance);

} // namespace cc
