/*
 * Joins edges into a graph with one node per x and y, and takes closed walks out of it again. Each
 * walk uses up its edges, so a caller can trace until HasEdges is false. A node is in
 * m_nodesFromLeft exactly as long as it has neighbours. AddEdge and TakeEdge keep the two in step,
 * and the choice of a start relies on it.
 */
#include "cadcam/intersect/selfintersection/ResolverGraph.h"

#include <algorithm>
#include <limits>

namespace cadcam
{

namespace
{

/// How far the way from previous over current to next turns to the right: from 2 for the sharpest
/// right turn through 0 for straight on down to -2 for turning back to the left.
template <class T>
T GetAngleCos(const kxTPoint2d<T>& previous, const kxTPoint2d<T>& current, const kxTPoint2d<T>& next)
{
    constexpr T straight = T(1e-8);
    // A walk starts as if it came from the left.
    const kxTPoint2d<T> before = previous == current ? kxTPoint2d<T>(1, 0) : (current - previous).GetNormalized();
    const kxTPoint2d<T> after = (next - current).GetNormalized();
    const T cosine = DotProduct(before, after);
    // A turn straight back may get a cross product of -1e-12 by rounding. Without the margin it
    // would score 2 instead of -2 and beat the real turns. A right angle scores 1 to the right and
    // -1 to the left.
    return CrossProduct(before, after) >= -straight ? cosine - 1 : 1 - cosine;
}

} // namespace

template <class Point>
std::size_t ResolverGraph<Point>::GetNodeIndex(const Point& point)
{
    // For a known place emplace changes nothing and the old index comes back. In 3d the node keeps
    // the z of the first point.
    const auto [place, isNew] = m_indices.emplace(std::pair(point.x, point.y), m_nodes.size());
    if (isNew)
        m_nodes.push_back({point, {}});
    return place->second;
}

template <class Point>
void ResolverGraph<Point>::AddEdge(const Point& a, const Point& b)
{
    const std::size_t first = GetNodeIndex(a);
    const std::size_t second = GetNodeIndex(b);
    if (first == second)
        return;
    ++m_nodes[first].neighbours[second];
    ++m_nodes[second].neighbours[first];
    m_nodesFromLeft.insert({{m_nodes[first].point.x, first}, {m_nodes[second].point.x, second}});
}

template <class Point>
bool ResolverGraph<Point>::IsSetOfRings() const
{
    return std::all_of(m_nodes.begin(), m_nodes.end(),
                       [](const GraphNode& node)
                       {
                           // An edge that can be walked twice has a count of 2 and fails here.
                           return node.neighbours.size() == 2 && node.neighbours.begin()->second == 1 &&
                                  node.neighbours.rbegin()->second == 1;
                       });
}

template <class Point>
void ResolverGraph<Point>::TakeEdge(std::size_t from, std::size_t to)
{
    for (const auto& [node, neighbour] : {std::pair(from, to), std::pair(to, from)})
    {
        auto& neighbours = m_nodes[node].neighbours;
        const auto edge = neighbours.find(neighbour);
        // An entry with a count of 0 must go, as FindNextPt takes each entry for an edge that can
        // still be walked.
        if (--edge->second == 0)
            neighbours.erase(edge);
        if (neighbours.empty())
            m_nodesFromLeft.erase({m_nodes[node].point.x, node});
    }
}

template <class Point>
std::size_t ResolverGraph<Point>::FindNextPt(std::size_t previous, std::size_t current) const
{
    const GraphNode& node = m_nodes[current];
    std::size_t next = node.neighbours.begin()->first;
    if (node.neighbours.size() == 1)
        return next;
    T best = std::numeric_limits<T>::lowest();
    for (const auto& [candidate, count] : node.neighbours)
    {
        // Going back is left to nodes with no other neighbour. At the start previous equals
        // current, which is never its own neighbour, so nothing is skipped.
        if (candidate == previous)
            continue;
        const T score =
            GetAngleCos<T>(GetXY(m_nodes[previous].point), GetXY(node.point), GetXY(m_nodes[candidate].point));
        if (score > best)
        {
            best = score;
            next = candidate;
        }
    }
    return next;
}

template <class Point>
std::vector<Point> ResolverGraph<Point>::TracePolyLine()
{
    // Needs at least one edge, as begin() of an empty set must not be read.
    const std::size_t start = m_nodesFromLeft.begin()->second;
    std::vector<Point> path{m_nodes[start].point};
    std::size_t previous = start;
    std::size_t current = start;
    do
    {
        // Where every node has an even number of edges, a walk can't get stuck away from its
        // start. The edges taken so far stay taken.
        if (m_nodes[current].neighbours.empty())
            return {};
        const std::size_t next = FindNextPt(previous, current);
        TakeEdge(current, next);
        path.push_back(m_nodes[next].point);
        previous = current;
        current = next;
    } while (current != start);
    return path;
}

template class ResolverGraph<kxTPoint2d<float>>;
template class ResolverGraph<kxTPoint2d<double>>;
template class ResolverGraph<kxTPoint3d<double>>;

} // namespace cadcam
