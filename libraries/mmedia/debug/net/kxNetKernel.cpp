/*
 * Works out how the cells, edges and points of a rectangular net adjoin from their numbers; the
 * one table it stores is a running count of inner points. NextHalfEdge splits a half-edge into
 * edge and side, and the edge into row and column, which give the cell and its next half-edge.
 * GetEdgeDescriptor turns an edge into point numbers, which the descriptor's GetPoint then picks
 * by position. Both check their argument with CheckHandle, but a negative half-edge counts as none
 * and doesn't throw.
 */
#include "mmedia/debug/net/kxNetKernel.h"

#include "misc/errors/kxException.h"

#include <numeric>
#include <string>

namespace confspace
{

namespace
{

kxHalfEdgeHandle GetHalfEdge(std::size_t edge, std::size_t side)
{
    return {static_cast<std::int32_t>(2 * edge + side)};
}

} // namespace

std::size_t CheckHandle(std::int32_t index, std::size_t count)
{
    if (index < 0 || static_cast<std::size_t>(index) >= count)
        throw misc::kxException(0, L"Handle is not valid.");
    return static_cast<std::size_t>(index);
}

kxPointHandle kxEdgeDescriptor::GetPoint(int position, std::size_t knotsPerRow) const
{
    const auto start = static_cast<std::int32_t>(startKnot);
    if (position == 0)
        return {start};
    // With 4 points, positions 1 and 2 are firstInnerPoint and the one after it, and position 3
    // goes on to the knot at the other end.
    if (position < pointCount - 1)
        return {firstInnerPoint.index + position - 1};
    switch (direction)
    {
    case Direction::RowBack:
        return {start - static_cast<std::int32_t>(knotsPerRow)};
    case Direction::ColumnBack:
        return {start - 1};
    case Direction::RowOn:
        return {start + static_cast<std::int32_t>(knotsPerRow)};
    case Direction::ColumnOn:
        return {start + 1};
    }
    return {};
}

template <class T>
kxNetKernel<T>::kxNetKernel(std::size_t columns, std::size_t rows, const std::vector<std::size_t>& innerCounts)
    : m_columns(columns), m_rows(rows), m_innerPointsBefore(GetEdgeCount() + 1)
{
    if (!innerCounts.empty() && innerCounts.size() != GetEdgeCount())
        throw misc::kxException(0, L"The inner points don't match the edges of the net.");
    // Counts of 2, 0, 3 give 0, 2, 2, 5, so two neighbouring entries differ by the edge's own
    // count. Without counts the entries stay 0.
    std::partial_sum(innerCounts.begin(), innerCounts.end(), m_innerPointsBefore.begin() + 1);
}

template <class T>
kxEdgeDescriptor kxNetKernel<T>::GetEdgeDescriptor(std::size_t edge) const
{
    // The descriptor keeps the count in eight bits, so an edge has at most 255 points, 253 of them
    // inner.
    constexpr std::size_t pointLimit = 256;
    CheckHandle(static_cast<std::int32_t>(edge), GetEdgeCount());
    const std::size_t pointCount = m_innerPointsBefore[edge + 1] - m_innerPointsBefore[edge] + 2;
    if (pointCount >= pointLimit)
        throw misc::kxException(0, L"Number of points on edge (" + std::to_wstring(pointCount) +
                                       L") must be lower than " + std::to_wstring(pointLimit));

    const bool isHorizontal = edge < GetHorizontalEdgeCount();
    kxEdgeDescriptor descriptor;
    // A row has one knot more than it has horizontal edges, hence the added row number, and the +
    // 1 picks the right end. With 2 columns, edge 3 starts at knot 3 + 1 + 1 = 5. Vertical edges
    // are numbered like their lower knots.
    descriptor.startKnot = std::uint32_t(isHorizontal ? edge + edge / m_columns + 1 : edge - GetHorizontalEdgeCount());
    descriptor.direction = isHorizontal ? kxEdgeDescriptor::Direction::ColumnBack : kxEdgeDescriptor::Direction::RowOn;
    descriptor.pointCount = static_cast<std::uint8_t>(pointCount);
    if (pointCount > 2)
        descriptor.firstInnerPoint = {static_cast<std::int32_t>(GetKnotCount() + m_innerPointsBefore[edge])};
    return descriptor;
}

template <class T>
kxHalfEdgeHandle kxNetKernel<T>::GetTopHalfEdge(std::size_t cell) const
{
    return GetHalfEdge(cell + m_columns, 1);
}

// In a net of 2 columns and 1 row, cell 0 has the half-edges 5 (top), 11 (right), 0 (bottom) and 8
// (left), and then 5 again. The top and right ones have side 1, the others side 0.
template <class T>
std::pair<kxHalfEdgeHandle, kxSquareHandle> kxNetKernel<T>::NextHalfEdge(kxHalfEdgeHandle halfEdge) const
{
    if (halfEdge.index < 0)
        return {};
    const std::size_t edge = CheckHandle(halfEdge.index / 2, GetEdgeCount());
    const auto side = static_cast<std::size_t>(halfEdge.index % 2);
    const std::size_t firstVertical = GetHorizontalEdgeCount();
    const bool isHorizontal = edge < firstVertical;

    // Below and to the left of the net these wrap around, and so lie beyond it as well.
    const std::size_t row = isHorizontal ? edge / m_columns - side : (edge - firstVertical) / (m_columns + 1);
    const std::size_t column = isHorizontal ? edge % m_columns : (edge - firstVertical) % (m_columns + 1) - side;
    if (row >= m_rows || column >= m_columns)
        return {};

    const std::size_t cell = row * m_columns + column;
    const kxSquareHandle square{static_cast<std::int32_t>(cell)};
    if (isHorizontal)
        return {GetHalfEdge(firstVertical + row * (m_columns + 1) + column + side, side), square};
    return {side == 0 ? GetTopHalfEdge(cell) : GetHalfEdge(cell, 0), square};
}

template class kxNetKernel<float>;
template class kxNetKernel<double>;

} // namespace confspace
