#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"

#include "cadcam/intersect/selfintersection/ResolverGraph.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/split/kxSplitGeometries.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cadcam
{

namespace
{

template <class PolyLine>
using ScalarIn = typename PolyLine::T;

/// Points closer than this are one: 1e-8, or the last digits of the largest coordinate.
template <class PolyLine>
ScalarIn<PolyLine> GetTolerance(const std::vector<PolyLine>& polyLines)
{
    using T = ScalarIn<PolyLine>;
    T scale = 0;
    for (const PolyLine& polyLine : polyLines)
        for (const auto& point : polyLine.GetPoints())
            scale = std::max({scale, std::abs(point.x), std::abs(point.y)});
    return std::max(T(1e-8), 8 * std::numeric_limits<T>::epsilon() * scale);
}

/// Whether the way to a vertex has no length, or leads back over itself there.
template <class T>
bool IsSpike(const kxTPoint2d<T>& previous, const kxTPoint2d<T>& vertex, const kxTPoint2d<T>& next, T tolerance)
{
    const T before = (previous - vertex).Length();
    const T after = (next - vertex).Length();
    T parameter;
    kxTPoint2d<T> closest;
    const T squaredDistance =
        after > before ? kxMinSquaredDistance::CalculatePointToSegment(previous, vertex, next, parameter, closest)
                       : kxMinSquaredDistance::CalculatePointToSegment(next, previous, vertex, parameter, closest);
    return !(squaredDistance > tolerance * tolerance && before > tolerance && after > tolerance);
}

/// Removes the spikes of a ring of vertices, which doesn't repeat the first one. What is left has no
/// spike, since every removal looks at the neighbours again.
template <class Point, class T>
void RemoveSpikes(std::vector<Point>& ring, T tolerance)
{
    std::vector<std::size_t> next(ring.size()), previous(ring.size());
    for (std::size_t i = 0; i < ring.size(); ++i)
    {
        next[i] = (i + 1) % ring.size();
        previous[next[i]] = i;
    }
    std::size_t first = 0, current = 0, left = ring.size();
    // Vertices in a row before the current one that are no spikes.
    std::size_t passed = 0;
    while (left >= 3 && passed <= left)
    {
        if (!IsSpike<T>(GetXY(ring[previous[current]]), GetXY(ring[current]), GetXY(ring[next[current]]), tolerance))
        {
            ++passed;
            current = next[current];
            continue;
        }
        next[previous[current]] = next[current];
        previous[next[current]] = previous[current];
        if (current == first)
            first = next[current];
        // The row loses its last vertex, which has a new neighbour, and its first one when that is gone.
        passed -= std::min<std::size_t>(passed, passed >= left ? 2 : 1);
        --left;
        current = previous[current];
    }
    std::vector<Point> rest;
    for (std::size_t i = first; left >= 3 && rest.size() < left; i = next[i])
        rest.push_back(ring[i]);
    ring = std::move(rest);
}

/// The polylines without spikes and edges of no length. Those that vanish are left out.
template <class PolyLine>
std::vector<PolyLine> PrepareInput(const std::vector<PolyLine>& input, ScalarIn<PolyLine> tolerance)
{
    std::vector<PolyLine> prepared;
    for (const PolyLine& polyLine : input)
    {
        if (!polyLine.IsClosed())
            throw misc::kxException(
                0, L"cadcam::kx2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");
        auto ring = polyLine.GetPoints();
        ring.pop_back();
        RemoveSpikes(ring, tolerance);
        if (ring.empty())
            continue;
        ring.push_back(ring.front());
        prepared.emplace_back(std::move(ring));
    }
    return prepared;
}

/// The point of an edge that lies here, as seen along z.
template <class T>
kxTPoint2d<T> FindOnEdge(const kxTPoint2d<T>& place, const kxTPoint2d<T>&, const kxTPoint2d<T>&)
{
    return place;
}
template <class T>
kxTPoint3d<T> FindOnEdge(const kxTPoint2d<T>& place, const kxTPoint3d<T>& start, const kxTPoint3d<T>& end)
{
    const T share = (place - GetXY(start)).Length() / (GetXY(end) - GetXY(start)).Length();
    return {place.x, place.y, start.z + std::min(T(1), share) * (end.z - start.z)};
}

template <class PolyLine>
ResolverGraph<typename PolyLine::Point> BuildGraph(const std::vector<PolyLine>& polyLines, ScalarIn<PolyLine> tolerance)
{
    using T = ScalarIn<PolyLine>;
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> edges;
    for (const PolyLine& polyLine : polyLines)
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            edges.emplace_back(new kx2dLine<T>(GetXY(polyLine.GetPoints()[i - 1]), GetXY(polyLine.GetPoints()[i])));
    const kxUniquePointsSet<T> nodes = kxSplitGeometries::CalculateSplitPoints(edges, tolerance);

    // Every polyline stays closed, so every node keeps an even number of edges.
    ResolverGraph<typename PolyLine::Point> graph;
    for (const PolyLine& polyLine : polyLines)
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
        {
            const auto& start = polyLine.GetPoints()[i - 1];
            const auto& end = polyLine.GetPoints()[i];
            const auto way = kxSplitGeometries::GetPointsOnSegment<T>(GetXY(start), GetXY(end), nodes, tolerance);
            for (std::size_t k = 1; k < way.size(); ++k)
                graph.AddEdge(FindOnEdge(way[k - 1], start, end), FindOnEdge(way[k], start, end));
        }
    return graph;
}

} // namespace

template <class PolyLine>
bool kx2dSelfintersectionResolver::ResolveToTouching(const std::vector<PolyLine>& input, std::vector<PolyLine>& output)
{
    const ScalarIn<PolyLine> tolerance = GetTolerance(input);
    std::vector<PolyLine> prepared = PrepareInput(input, tolerance);
    ResolverGraph<typename PolyLine::Point> graph = BuildGraph(prepared, tolerance);
    const bool isResolved = graph.IsSetOfRings();
    if (!isResolved)
    {
        prepared.clear();
        while (graph.HasEdges())
        {
            prepared.emplace_back(graph.TracePolyLine());
            if (prepared.back().GetPoints().empty())
                throw misc::kxException(0, L"cadcam::kx2dSelfintersectionResolver::ResolveToTouching: Can't resolve "
                                           L"to touching polylines.");
        }
        // Edges that lay on one another may have come back as spikes.
        prepared = PrepareInput(prepared, tolerance);
    }
    output.insert(output.end(), prepared.begin(), prepared.end());
    return !isResolved;
}

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template bool kx2dSelfintersectionResolver::ResolveToTouching(const std::vector<PolyLine>&, std::vector<PolyLine>&);
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
