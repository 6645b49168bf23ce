#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <cstddef>
#include <utility>
#include <vector>

namespace cadcam
{

/// An end of an element, by which its neighbours are found.
template <class T>
struct EndPointRecord
{
    kxTPoint2d<T> point;
    std::size_t edge; ///< the element's index
    bool isEnd;
};

/// Chains loose elements, in any order and direction, into contours: each chain grows at the end where
/// the nearest free end of another element is closest, as long as there is one within the tolerance.
template <class T>
class EndPointGraph
{
public:
    /// Copies the elements.
    void Build(const kx2dContour<T>& elements, T tolerance);
    /// Every element comes once. The ends of neighbours may still miss each other by the tolerance.
    std::vector<kx2dContour<T>> ExtractContours();

private:
    using Element = typename kx2dContour<T>::Element;
    static constexpr std::size_t none = static_cast<std::size_t>(-1);

    kx2dContour<T> BuildContourFrom(std::size_t record);
    /// The element, turned so that it starts or ends at the record's point. It is no longer free.
    Element TakeEdge(std::size_t record, bool endsThere);
    std::size_t FindNearestRecord(const kxTPoint2d<T>& point) const;
    T GetDistance(const kxTPoint2d<T>& point, std::size_t record) const;
    /// Its column and its height there. Points within the tolerance lie in one column or in neighbours.
    std::pair<T, T> GetPlace(const kxTPoint2d<T>& point) const;

    std::vector<Element> m_edges; ///< empty once taken
    T m_tolerance = 0;
    std::vector<EndPointRecord<T>> m_records; ///< by x, then y
    std::vector<std::size_t> m_columns;       ///< the records by column, then y
};

extern template class EndPointGraph<float>;
extern template class EndPointGraph<double>;

template <class T>
std::vector<kx2dContour<T>> BuildContoursFromElements(const kx2dContour<T>& elements, T tolerance)
{
    EndPointGraph<T> graph;
    graph.Build(elements, tolerance);
    return graph.ExtractContours();
}

} // namespace cadcam
