#include "cadcam/contours/boolean/PolygonOverlay.h"

#include "cadcam/intersect/selfintersection/SweepOrder.h"
#include "cadcam/split/kxSplitGeometries.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <set>

namespace cadcam
{

namespace
{

/// Something for the first region and for the second.
template <class Value>
using ForBoth = std::array<Value, 2>;

/// A piece of the boundaries that meets others only in its ends.
template <class T>
struct OverlayEdge : SweepSegment<T>
{
    ForBoth<int> turns{};          ///< how many boundaries run from start to end here, less those that run back
    ForBoth<int> turnsAbove{};     ///< how often the boundaries turn around what lies left of the way to the end
    ForBoth<std::size_t> source{}; ///< the segment that it is a piece of, counted from 1
};

/// An edge of the result, with the region on its right.
template <class T>
struct BorderEdge
{
    kxTPoint2d<T> from;
    kxTPoint2d<T> to;
    ForBoth<std::size_t> source;
};

template <class T>
using OverlayEdges = std::vector<OverlayEdge<T>>;

/// Puts the ends in order.
template <class T>
OverlayEdge<T> MakeEdge(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, ForBoth<int> turns,
                        const ForBoth<std::size_t>& source)
{
    if (IsPassedBefore(from, to))
        return {{from, to}, turns, {}, source};
    return {{to, from}, {-turns[0], -turns[1]}, {}, source};
}

template <class T>
OverlayEdges<T> CollectSegments(const std::vector<kx2dPolyLine<T>>& first, const std::vector<kx2dPolyLine<T>>& second)
{
    OverlayEdges<T> segments;
    for (const int region : {0, 1})
        for (const kx2dPolyLine<T>& polyLine : region == 0 ? first : second)
            for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            {
                ForBoth<int> turns{};
                ForBoth<std::size_t> source{};
                turns[region] = 1;
                source[region] = segments.size() + 1;
                segments.push_back(MakeEdge(polyLine.GetPoints()[i - 1], polyLine.GetPoints()[i], turns, source));
            }
    return segments;
}

/// Leaves one edge of all that join the same points, and none where they cancel each other out.
template <class T>
OverlayEdges<T> Merge(OverlayEdges<T> pieces)
{
    std::sort(pieces.begin(), pieces.end(),
              [](const OverlayEdge<T>& a, const OverlayEdge<T>& b)
              { return a.start == b.start ? IsPassedBefore(a.end, b.end) : IsPassedBefore(a.start, b.start); });
    OverlayEdges<T> edges;
    for (const OverlayEdge<T>& piece : pieces)
    {
        if (edges.empty() || !(edges.back().start == piece.start && edges.back().end == piece.end))
        {
            edges.push_back(piece);
            continue;
        }
        for (const int region : {0, 1})
        {
            edges.back().turns[region] += piece.turns[region];
            edges.back().source[region] = std::max(edges.back().source[region], piece.source[region]);
        }
    }
    std::erase_if(edges, [](const OverlayEdge<T>& edge) { return edge.turns == ForBoth<int>{}; });
    return edges;
}

/// Cuts the segments where they meet. Points closer than the tolerance become one.
template <class T>
OverlayEdges<T> Cut(const OverlayEdges<T>& segments, T tolerance)
{
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> lines;
    lines.reserve(segments.size());
    for (const OverlayEdge<T>& segment : segments)
        lines.emplace_back(new kx2dLine<T>(segment.start, segment.end));
    const kxUniquePointsSet<T> nodes = kxSplitGeometries::CalculateSplitPoints(lines, tolerance);
    OverlayEdges<T> pieces;
    for (const OverlayEdge<T>& segment : segments)
    {
        const std::vector<kxTPoint2d<T>> way =
            kxSplitGeometries::GetPointsOnSegment(segment.start, segment.end, nodes, tolerance);
        for (std::size_t i = 1; i < way.size(); ++i)
            pieces.push_back(MakeEdge(way[i - 1], way[i], segment.turns, segment.source));
    }
    return Merge(std::move(pieces));
}

/// Passes over the edges and finds out what lies beside them: below an edge the same as above the one next
/// to it. What it counts is the winding number of a place: how often the boundaries turn around it, clockwise turns
/// against the others. A place belongs to a region where that isn't 0.
template <class T>
class TurnCounter
{
public:
    /// False when edges cross or touch after all.
    bool Count(OverlayEdges<T>& edges)
    {
        std::vector<Event> events;
        events.reserve(2 * edges.size());
        for (OverlayEdge<T>& edge : edges)
            events.insert(events.end(), {{edge.start, &edge, true}, {edge.end, &edge, false}});
        std::sort(events.begin(), events.end(), IsBefore);
        return std::all_of(events.begin(), events.end(),
                           [this](const Event& event)
                           { return event.isStart ? Enter(*event.edge) : Leave(*event.edge); });
    }

private:
    struct Event
    {
        kxTPoint2d<T> point;
        OverlayEdge<T>* edge;
        bool isStart;
    };
    using Status = std::set<const SweepSegment<T>*, SweepSegmentLess<T>>;

    /// Edges end before others start, and of those that start together the lowest comes first.
    static bool IsBefore(const Event& a, const Event& b)
    {
        if (!(a.point == b.point))
            return IsPassedBefore(a.point, b.point);
        return a.isStart && b.isStart ? a.edge->GetSide(b.edge->end) > 0 : a.isStart < b.isStart;
    }

    bool Enter(OverlayEdge<T>& edge)
    {
        const auto [place, isNew] = m_status.insert(&edge);
        if (!isNew)
            return false;
        if (place != m_status.begin())
            edge.turnsAbove = static_cast<const OverlayEdge<T>*>(*std::prev(place))->turnsAbove;
        for (const int region : {0, 1})
            edge.turnsAbove[region] += edge.turns[region];
        return IsClearOfNext(place) && (place == m_status.begin() || IsClearOfNext(std::prev(place)));
    }

    bool Leave(const OverlayEdge<T>& edge)
    {
        const auto place = m_status.find(&edge);
        if (place == m_status.end())
            return false;
        const auto above = m_status.erase(place);
        return above == m_status.begin() || IsClearOfNext(std::prev(above));
    }

    /// Whether an edge meets the one above it only in common ends.
    bool IsClearOfNext(typename Status::const_iterator place) const
    {
        const auto next = std::next(place);
        if (next == m_status.end())
            return true;
        const SweepSegment<T>& a = **place;
        const SweepSegment<T>& b = **next;
        const bool isCommonStart = a.start == b.start, isCommonEnd = a.end == b.end;
        if (isCommonStart || isCommonEnd)
            return isCommonStart != isCommonEnd && a.GetSide(isCommonStart ? b.end : b.start) != 0;
        return a.GetSide(b.start) * a.GetSide(b.end) > 0 || b.GetSide(a.start) * b.GetSide(a.end) > 0;
    }

    Status m_status; ///< the edges that the sweep line cuts
};

/// The edges of both regions, which meet only in their ends. Cutting moves them a little, so some may meet
/// again; then they are cut once more, with points further apart.
template <class T>
OverlayEdges<T> GetEdges(const std::vector<kx2dPolyLine<T>>& first, const std::vector<kx2dPolyLine<T>>& second)
{
    OverlayEdges<T> edges = CollectSegments(first, second);
    T scale = 0;
    for (const OverlayEdge<T>& edge : edges)
        for (const kxTPoint2d<T>& point : {edge.start, edge.end})
            scale = std::max({scale, std::abs(point.x), std::abs(point.y)});
    if (scale == 0)
        return {};
    for (T tolerance = 4 * GeometryConstants<T>::relativeTolerance * scale; tolerance < T(1e-3) * scale; tolerance *= 2)
    {
        edges = Cut(edges, tolerance);
        if (TurnCounter<T>().Count(edges))
            return edges;
    }
    throw misc::kxException(0, L"cadcam::OverlayPolygons: Can't separate the edges of the polygons.");
}

/// The edges between what the result holds and what it doesn't.
template <class T>
std::vector<BorderEdge<T>> SelectBorder(const OverlayEdges<T>& edges, const OverlayRule& rule)
{
    std::vector<BorderEdge<T>> border;
    for (const OverlayEdge<T>& edge : edges)
    {
        const auto& above = edge.turnsAbove;
        const bool isAbove = rule(above[0] != 0, above[1] != 0);
        const bool isBelow = rule(above[0] != edge.turns[0], above[1] != edge.turns[1]);
        if (isAbove != isBelow)
            border.push_back({isBelow ? edge.start : edge.end, isBelow ? edge.end : edge.start, edge.source});
    }
    return border;
}

/// Walks around the result.
template <class T>
class RingTracer
{
    using Edges = std::vector<BorderEdge<T>>;

public:
    explicit RingTracer(Edges edges) : m_edges(std::move(edges))
    {
        std::sort(m_edges.begin(), m_edges.end(), IsBefore);
    }

    std::vector<kx2dPolyLine<T>> Trace() const
    {
        constexpr std::size_t none = std::numeric_limits<std::size_t>::max();
        std::vector<kx2dPolyLine<T>> rings;
        std::vector<bool> isWalked(m_edges.size());
        // Where on the path a point is, at the index of the first edge that leaves it.
        std::vector<std::size_t> places(m_edges.size(), none);
        for (std::size_t start = 0; start < m_edges.size(); ++start)
        {
            Edges path;
            std::size_t point = FindEdgesFrom(m_edges[start].from);
            for (std::size_t i = start; !isWalked[i]; i = FindNext(m_edges[i], point))
            {
                isWalked[i] = true;
                places[point] = path.size();
                path.push_back(m_edges[i]);
                point = FindEdgesFrom(m_edges[i].to);
                if (places[point] == none)
                    continue;
                // Back at a point of the path: that much is a ring of its own.
                const auto first = path.begin() + static_cast<std::ptrdiff_t>(places[point]);
                for (auto edge = first; edge != path.end(); ++edge)
                    places[FindEdgesFrom(edge->from)] = none;
                if (kx2dPolyLine<T> ring = MakePolyLine({first, path.end()}); ring.GetPoints().size() > 3)
                    rings.push_back(std::move(ring));
                path.erase(first, path.end());
            }
        }
        return rings;
    }

private:
    static bool IsBefore(const BorderEdge<T>& a, const BorderEdge<T>& b) { return IsPassedBefore(a.from, b.from); }

    std::size_t FindEdgesFrom(const kxTPoint2d<T>& point) const
    {
        const auto first = std::lower_bound(m_edges.begin(), m_edges.end(), BorderEdge<T>{point, {}, {}}, IsBefore);
        return static_cast<std::size_t>(first - m_edges.begin());
    }

    bool IsPassedTwice(const kxTPoint2d<T>& point) const
    {
        const std::size_t second = FindEdgesFrom(point) + 1;
        return second < m_edges.size() && m_edges[second].from == point;
    }

    /// Of the edges from the end of this one, of which the first is given, the one that goes on around the
    /// same part of the region: the next one counter-clockwise from the way back.
    std::size_t FindNext(const BorderEdge<T>& edge, std::size_t first) const
    {
        const kxTPoint2d<T>& corner = edge.to;
        std::size_t next = first;
        for (std::size_t i = first + 1; i < m_edges.size() && m_edges[i].from == corner; ++i)
        {
            // Right turns come before the way straight on, left turns after it.
            const int side = GetExactSide(edge.from, corner, m_edges[i].to);
            const int nextSide = GetExactSide(edge.from, corner, m_edges[next].to);
            if (side != nextSide ? side < nextSide : GetExactSide(corner, m_edges[i].to, m_edges[next].to) > 0)
                next = i;
        }
        return next;
    }

    /// Leaves out where a segment was cut and the ring goes straight on, unless another one passes there.
    kx2dPolyLine<T> MakePolyLine(Edges ring) const
    {
        // The leftmost point is a corner.
        std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), IsBefore), ring.end());
        kx2dPolyLine<T> polyLine;
        ForBoth<std::size_t> source{}; // the segments that all edges since the last corner are pieces of
        for (const BorderEdge<T>& edge : ring)
        {
            for (const int region : {0, 1})
                if (source[region] != edge.source[region])
                    source[region] = 0;
            if ((source[0] != 0 || source[1] != 0) && !IsPassedTwice(edge.from))
                continue;
            polyLine.GetPoints().push_back(edge.from);
            source = edge.source;
        }
        polyLine.GetPoints().push_back(polyLine.GetStartPoint());
        return polyLine;
    }

    Edges m_edges; ///< by the point that they come from
};

} // namespace

template <class T>
std::vector<kx2dPolyLine<T>> OverlayPolygons(const std::vector<kx2dPolyLine<T>>& first,
                                             const std::vector<kx2dPolyLine<T>>& second, const OverlayRule& rule)
{
    return RingTracer<T>(SelectBorder(GetEdges(first, second), rule)).Trace();
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dPolyLine<T>> OverlayPolygons(const std::vector<kx2dPolyLine<T>>&,                         \
                                                          const std::vector<kx2dPolyLine<T>>&, const OverlayRule&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
