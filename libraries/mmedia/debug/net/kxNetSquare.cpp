/*
 * Joins the points of a grid and the numbering of a kernel into one net. The constructor fills
 * both so that their point numbers agree. After that a cell leads to its top half-edge, a
 * half-edge to a pair of iterators, and an iterator to a point handle, which GetPoint turns into
 * coordinates. An invalid handle throws before it is used as an index.
 */
#include "mmedia/debug/net/kxNetSquare.h"

#include "misc/errors/kxException.h"

namespace confspace
{

namespace
{

template <class List>
std::vector<std::size_t> GetSizes(const std::vector<List>& lists)
{
    std::vector<std::size_t> sizes;
    for (const List& list : lists)
        sizes.push_back(list.size());
    return sizes;
}

} // namespace

template <class Net>
kxHalfEdgeHandle kxSquareConstIterator<Net>::operator*() const
{
    constexpr const wchar_t* type = std::is_same_v<typename Net::T, float> ? L"float" : L"double";
    if (position >= net->GetSquareCount())
        throw misc::kxException(
            0, L"confspace::kxSquareConstIterator<class confspace::kxNetSquare<class confspace::kxNetKernel<" +
                   misc::kxstring(type) + L"> > >::operator *: Iterator is out of range");
    return net->GetKernel().GetTopHalfEdge(position);
}

// m_points has to be initialised before m_kernel, which takes its size from it. Without values it
// has already thrown by then, so the - 1 can't wrap around.
template <class Kernel>
kxNetSquare<Kernel>::kxNetSquare(std::vector<T> xs, std::vector<T> ys, std::vector<T> values,
                                 const std::vector<std::vector<InnerPoint>>& innerPoints)
    : m_points(std::move(xs), std::move(ys), std::move(values)),
      m_kernel(m_points.GetKnotsPerRow() - 1, m_points.GetKnotsPerColumn() - 1, GetSizes(innerPoints))
{
    // The edges must be taken in the order of the kernel's running count, because the number of an
    // inner point is simply its place in m_points. An edge with too many points throws here, in
    // GetEdgeDescriptor.
    for (std::size_t edge = 0; edge < innerPoints.size(); ++edge)
    {
        cadcam::kxTPoint3d<T> point = m_points.GetKnotPoint(GetEdgeDescriptor(edge).startKnot);
        for (const InnerPoint& inner : innerPoints[edge])
        {
            (edge < m_kernel.GetHorizontalEdgeCount() ? point.x : point.y) = inner.coordinate;
            point.z = inner.value;
            m_points.AddInnerPoint(point);
        }
    }
}

template <class Kernel>
kxSquareBoundary kxNetSquare<Kernel>::GetSquareBoundary(kxSquareHandle cell) const
{
    return {.top = m_kernel.GetTopHalfEdge(CheckHandle(cell.index, GetSquareCount()))};
}

template <class Kernel>
std::pair<kxEdgePointIterator, kxEdgePointIterator> kxNetSquare<Kernel>::GetEdgePoints(kxHalfEdgeHandle halfEdge,
                                                                                       bool skipFirst) const
{
    const kxEdgeDescriptor edge = GetEdgeDescriptor(CheckHandle(halfEdge.index, 2 * m_kernel.GetEdgeCount()) / 2);
    const bool isReversed = halfEdge.index % 2 == 1;
    kxEdgePointIterator begin{edge, m_points.GetKnotsPerRow(), isReversed ? edge.pointCount - 1 : 0,
                              isReversed ? -1 : 1};
    // With 4 points, side 0 takes positions 0 to 3 and ends at 4, while side 1 takes 3 down to 0
    // and ends at -1.
    kxEdgePointIterator end = begin;
    end.position += end.step * edge.pointCount;
    return {skipFirst ? ++begin : begin, end};
}

template <class Kernel>
auto kxNetSquare<Kernel>::GetPoint(kxPointHandle point) const -> cadcam::kxTPoint3d<T>
{
    return m_points.GetPoint(CheckHandle(point.index, m_points.GetPointCount()));
}

template class kxNetSquare<kxNetKernel<float>>;
template class kxNetSquare<kxNetKernel<double>>;
template struct kxSquareConstIterator<kxNetSquare<kxNetKernel<float>>>;
template struct kxSquareConstIterator<kxNetSquare<kxNetKernel<double>>>;

} // namespace confspace
