#pragma once

#include "mmedia/debug/net/kxGridPoints.h"
#include "mmedia/debug/net/kxNetKernel.h"

namespace confspace
{

/// Runs over the points of a half-edge.
struct kxEdgePointIterator
{
    kxEdgeDescriptor edge;
    std::size_t knotsPerRow = 0;
    int position = 0;
    int step = 1;

    kxPointHandle operator*() const { return edge.GetPoint(position, knotsPerRow); }
    kxEdgePointIterator& operator++()
    {
        position += step;
        return *this;
    }
    bool operator==(const kxEdgePointIterator& other) const { return position == other.position; }
};

/// Runs over the cells of a net, and gives the top half-edge of each.
template <class Net>
struct kxSquareConstIterator
{
    const Net* net = nullptr;
    std::size_t position = 0;

    /// misc::kxException at the end.
    kxHalfEdgeHandle operator*() const;
    kxSquareConstIterator& operator++()
    {
        ++position;
        return *this;
    }
    bool operator==(const kxSquareConstIterator&) const = default;
};

/// The half-edges around a cell: NextHalfEdge leads from the top one to the others.
struct kxSquareBoundary
{
    int count = 4;
    kxHalfEdgeHandle top;
};

/// A net in a configuration space: a value over two parameters, known at the knots of a rectangular grid and at
/// further points on its lines. See kxNetKernel for the numbering. A handle that isn't one of the net's throws
/// "Handle is not valid.".
template <class Kernel>
class kxNetSquare
{
public:
    using T = typename Kernel::Scalar;
    using SquareIterator = kxSquareConstIterator<kxNetSquare>;

    struct InnerPoint
    {
        T coordinate; ///< x on a horizontal edge, y on a vertical one
        T value;
    };

    /// The knots as for kxGridPoints. The inner points are given for every edge, from its start, or for none.
    kxNetSquare(std::vector<T> xs, std::vector<T> ys, std::vector<T> values,
                const std::vector<std::vector<InnerPoint>>& innerPoints = {});

    const Kernel& GetKernel() const { return m_kernel; }
    std::size_t GetSquareCount() const { return m_kernel.GetColumnCount() * m_kernel.GetRowCount(); }
    SquareIterator SquaresBegin() const { return {this, 0}; }
    SquareIterator SquaresEnd() const { return {this, GetSquareCount()}; }
    kxSquareBoundary GetSquareBoundary(kxSquareHandle cell) const;
    std::pair<kxHalfEdgeHandle, kxSquareHandle> NextHalfEdge(kxHalfEdgeHandle halfEdge) const
    {
        return m_kernel.NextHalfEdge(halfEdge);
    }

    kxEdgeDescriptor GetEdgeDescriptor(std::size_t edge) const { return m_kernel.GetEdgeDescriptor(edge); }
    /// Begin and end, in the direction of the half-edge.
    std::pair<kxEdgePointIterator, kxEdgePointIterator> GetEdgePoints(kxHalfEdgeHandle halfEdge, bool skipFirst) const;
    cadcam::kxTPoint3d<T> GetPoint(kxPointHandle point) const;

private:
    kxGridPoints<T> m_points;
    Kernel m_kernel;
};

extern template class kxNetSquare<kxNetKernel<float>>;
extern template class kxNetSquare<kxNetKernel<double>>;

} // namespace confspace
