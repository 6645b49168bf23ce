#include "cc/primitives/placement/kxDynamicPosVector.h"

#include "cc/primitives/kxcollCoreException.h"

#include <algorithm>
#include <cmath>

namespace cc
{

kxDynamicPosVector::kxDynamicPosVector(const kxFrameMove& move, int pieces)
{
    m_moves.reserve(std::max(pieces, 0));
    Point origin = move.GetStart().GetOrigin();
    Point axis = move.GetStart().GetAxis();
    for (int i = 1; i <= pieces; ++i)
    {
        const double t = static_cast<double>(i) / pieces;
        const Point nextOrigin = move.GetAxisPointAt(0.0, t);
        const Point nextAxis = move.GetAxisAt(t);
        Add(origin, nextOrigin, axis, nextAxis);
        origin = nextOrigin;
        axis = nextAxis;
    }
}

void kxDynamicPosVector::Add(const Point& startOrigin, const Point& endOrigin, const Point& startAxis,
                             const Point& endAxis)
{
    const Point reference(1.0, 0.0, 0.0);
    m_moves.emplace_back(startOrigin, endOrigin, startAxis, endAxis, reference, reference);
}

int CountMovePieces(const kxFrameMove& move, double distance, double tolerance)
{
    constexpr double maxPieces = 50000.0;
    constexpr double slack = 1e-12;

    const kxFrame::Point& first = move.GetStart().GetAxis();
    const kxFrame::Point& last = move.GetEnd().GetAxis();
    const double share = (tolerance + slack) / std::abs(distance);
    if (!(share < 1.0) || first == last)
        return 1;
    // The axis turns fastest halfway. A piece there that lasts 1/n turns by twice the angle whose tangent is that of
    // half the whole turn, divided by n; its arc rises by one minus the cosine of that angle.
    const double halfTurn = (last - first).Length() / (last + first).Length();
    const double steepest = std::sqrt(share * (2.0 - share)) / (1.0 - share);
    const double pieces = std::ceil(halfTurn / steepest);
    if (!(pieces <= maxPieces))
        throw misc::kxException(kxcollCoreException::splitOverflow,
                                L"Angle step too large for the desired collision tolerance");
    return std::max(1, static_cast<int>(pieces));
}

} // namespace cc
