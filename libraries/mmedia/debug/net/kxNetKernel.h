#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace confspace
{

/// The index of an element of a net; -1 for none.
template <class Element>
struct kxHandle
{
    std::int32_t index = -1;

    bool operator==(const kxHandle&) const = default;
};

using kxPointHandle = kxHandle<struct PointTag>;
using kxSquareHandle = kxHandle<struct SquareTag>;
/// Twice the index of its edge, plus its side.
using kxHalfEdgeHandle = kxHandle<struct HalfEdgeTag>;

/// Which points lie on an edge.
struct kxEdgeDescriptor
{
    /// Where the other knot lies.
    enum class Direction : std::uint8_t
    {
        RowBack = 1,
        ColumnBack = 2,
        RowOn = 3,
        ColumnOn = 4
    };

    std::uint32_t startKnot = 0;
    kxPointHandle firstInnerPoint;
    std::uint8_t pointCount = 2; ///< with both knots
    Direction direction{};

    /// Position 0 is the start knot.
    kxPointHandle GetPoint(int position, std::size_t knotsPerRow) const;
};

/// How the cells, edges and points of a rectangular net hang together. Everything is numbered row by row: the
/// horizontal edges before the vertical ones, the knots before the inner points of the edges.
///
/// A horizontal edge starts at its right knot, a vertical one at its lower. Side 0 runs the same way and belongs to
/// the cell above or to the right, so the half-edges of a cell run clockwise.
template <class T>
class kxNetKernel
{
public:
    using Scalar = T;

    /// With the number of inner points of every edge, or of none.
    kxNetKernel(std::size_t columns, std::size_t rows, const std::vector<std::size_t>& innerCounts);

    /// Of cells.
    std::size_t GetColumnCount() const { return m_columns; }
    std::size_t GetRowCount() const { return m_rows; }
    std::size_t GetKnotCount() const { return (m_rows + 1) * (m_columns + 1); }
    std::size_t GetHorizontalEdgeCount() const { return (m_rows + 1) * m_columns; }
    std::size_t GetEdgeCount() const { return GetHorizontalEdgeCount() + m_rows * (m_columns + 1); }

    /// misc::kxException for an edge of 256 points or more.
    kxEdgeDescriptor GetEdgeDescriptor(std::size_t edge) const;
    kxHalfEdgeHandle GetTopHalfEdge(std::size_t cell) const;
    /// The next around the same cell, and that cell. Neither for the outer side of the border.
    std::pair<kxHalfEdgeHandle, kxSquareHandle> NextHalfEdge(kxHalfEdgeHandle halfEdge) const;

private:
    std::size_t m_columns;
    std::size_t m_rows;
    /// For each edge, and behind the last: the inner points of all edges before it.
    std::vector<std::size_t> m_innerPointsBefore;
};

extern template class kxNetKernel<float>;
extern template class kxNetKernel<double>;

/// Throws "Handle is not valid." unless the index is below the count.
std::size_t CheckHandle(std::int32_t index, std::size_t count);

} // namespace confspace
