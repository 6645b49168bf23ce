#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <cstddef>
#include <map>
#include <set>
#include <vector>

namespace cadcam
{

template <class T>
const kxTPoint2d<T>& GetXY(const kxTPoint2d<T>& point)
{
    return point;
}
template <class T>
kxTPoint2d<T> GetXY(const kxTPoint3d<T>& point)
{
    return {point.x, point.y};
}

/// The edges of closed polylines that meet only in their ends, as seen along z. Edges that lie on one
/// another are one edge that can be walked as often.
template <class Point>
class ResolverGraph
{
public:
    /// An edge between equal points is left out.
    void AddEdge(const Point& a, const Point& b);

    /// Whether the edges form rings that share no point, so that there is nothing to resolve.
    bool IsSetOfRings() const;
    bool HasEdges() const { return !m_nodesFromLeft.empty(); }

    /// Walks around the edges from the leftmost node on, counter-clockwise along their outer side, until
    /// it comes back to it, and takes the edges away. Empty when the walk ends elsewhere.
    std::vector<Point> TracePolyLine();

private:
    struct GraphNode
    {
        Point point;
        std::map<std::size_t, int> neighbours; ///< how often the edge to each can still be walked
    };
    using T = decltype(Point::x);

    std::size_t GetNodeIndex(const Point& point);
    void TakeEdge(std::size_t from, std::size_t to);
    std::size_t FindNextPt(std::size_t previous, std::size_t current) const;

    std::vector<GraphNode> m_nodes;
    std::map<std::pair<T, T>, std::size_t> m_indices;    ///< by x and y
    std::set<std::pair<T, std::size_t>> m_nodesFromLeft; ///< those with edges, by x and index
};

extern template class ResolverGraph<kxTPoint2d<float>>;
extern template class ResolverGraph<kxTPoint2d<double>>;
extern template class ResolverGraph<kxTPoint3d<double>>;

} // namespace cadcam
