#include "cadcam/offset/OffsetBoundary.h"

#include "cadcam/offset/OffsetPieces.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;
using Node = OffsetPieces::Node;
using Piece = OffsetPieces::Piece;
constexpr std::size_t none = OffsetPieces::none;

/// A part of a piece that may be uncovered.
struct Stretch
{
    std::size_t piece;
    double from;
    double to;
    kx2dBoundingBox<double> box;
    const kx2dBoundingBox<double>& GetBoundingBox() const { return box; }
};

/// Where a stretch comes below another piece, or from below it.
struct Cut
{
    std::size_t stretch;
    double place;
    std::size_t node;
    bool isCoveredBehind;
};

/// An uncovered part of a piece.
struct Span
{
    std::size_t piece;
    double from;
    double to;
    std::size_t startNode;
    std::size_t endNode;
};

class Tracer
{
public:
    Tracer(const kx2dContourOffsetGraph& graph, double distance, double rounding)
        : m_graph(graph), m_rounding(rounding), m_covered(distance - 50 * rounding),
          m_touch(4 * std::sqrt(distance * rounding)), m_joint(15 * m_touch), m_pieces(graph, distance, rounding),
          m_nodes(m_pieces.GetNodes())
    {
    }

    /// False when some spans don't find each other.
    bool Trace()
    {
        const auto& pieces = m_pieces.GetPieces();
        for (std::size_t i = 0; i < pieces.size(); ++i)
            AddStretches(i, pieces[i].from, pieces[i].to, 6);
        FindCuts();
        FindSpans();
        return LinkSpans();
    }

    const std::vector<Span>& GetSpans() const { return m_spans; }
    /// The span that follows each.
    const std::vector<std::size_t>& GetNext() const { return m_next; }
    const std::vector<Node>& GetNodes() const { return m_nodes; }

private:
    const OffsetCurve& GetCurve(std::size_t piece) const { return m_pieces.GetPieces()[piece].curve; }

    /// Leaves out what is covered for certain, so that only curves near the boundary are compared.
    void AddStretches(std::size_t piece, double from, double to, int depth)
    {
        if (!(from < to))
            return;
        const OffsetCurve& curve = GetCurve(piece);
        const double middle = (from + to) / 2;
        const auto nearest =
            depth > 0 ? m_graph.FindPointWithin(curve.GetPoint(middle), m_covered, m_covered - (to - from) / 2)
                      : std::nullopt;
        if (!nearest)
        {
            m_stretches.push_back({piece, from, to, curve.GetBox(from, to)});
            return;
        }
        // All that is as close to that point is covered as well.
        const OffsetCurve circle(*nearest + Point(m_covered, 0), {0, 1}, 1 / m_covered,
                                 2 * std::numbers::pi * m_covered);
        const OffsetCrossing in = FindCrossing(curve, circle, true, *nearest);
        const OffsetCrossing out = FindCrossing(curve, circle, false, *nearest);
        if (in.exists && in.place < middle)
            AddStretches(piece, from, in.place, depth - 1);
        if (out.exists && out.place > middle)
            AddStretches(piece, out.place, to, depth - 1);
    }

    void FindCuts()
    {
        std::vector<const Stretch*> pointers;
        pointers.reserve(m_stretches.size());
        for (const Stretch& stretch : m_stretches)
            pointers.push_back(&stretch);
        const kxBoundingBoxesTree<const Stretch, std::add_pointer_t> tree(std::move(pointers));
        for (std::size_t i = 0; i < m_stretches.size(); ++i)
            tree.Search([&](const auto& box) { return box.Overlaps(m_stretches[i].box); },
                        [&](const Stretch& other)
                        {
                            const std::size_t j = &other - m_stretches.data();
                            if (i < j && m_stretches[i].piece != other.piece)
                                CutPair(i, j);
                            return true;
                        });
        std::sort(m_cuts.begin(), m_cuts.end(),
                  [](const Cut& a, const Cut& b)
                  { return a.stretch == b.stretch ? a.place < b.place : a.stretch < b.stretch; });
    }

    void CutPair(std::size_t a, std::size_t b)
    {
        const Stretch& first = m_stretches[a];
        const Stretch& second = m_stretches[b];
        const OffsetCurve& curve = GetCurve(first.piece);
        const OffsetCurve& other = GetCurve(second.piece);
        const auto isWithin = [this](const Stretch& stretch, double place)
        { return stretch.from - m_touch <= place && place <= stretch.to + m_touch; };
        OffsetCrossing crossings[2];
        for (const bool toTheLeft : {false, true})
        {
            OffsetCrossing& crossing = crossings[toTheLeft];
            crossing = FindCrossing(curve, other, toTheLeft, other.start);
            crossing.exists =
                crossing.exists && isWithin(first, crossing.place) && isWithin(second, crossing.otherPlace);
        }
        if (!crossings[0].exists && !crossings[1].exists)
            return;

        // Parts of one line or circle don't cross. Where curves merely touch, neither covers the other. And pieces
        // that follow each other meet there anyway.
        const auto isTogether = [&](double from, double to)
        { return std::abs(other.GetSide(curve.GetPoint((from + to) / 2))) <= 20 * m_rounding; };
        if ((isTogether(first.from, first.to) && isTogether(first.from, first.from) &&
             isTogether(first.to, first.to)) ||
            (crossings[0].exists && crossings[1].exists && isTogether(crossings[0].place, crossings[1].place)))
            return;
        const Piece& firstPiece = m_pieces.GetPieces()[first.piece];
        const Piece& secondPiece = m_pieces.GetPieces()[second.piece];
        const auto isLink = [&](std::size_t end, std::size_t start, double from, double to)
        { return end != none && end == start && (std::abs(to - from) <= m_joint || isTogether(from, to)); };
        for (const bool toTheLeft : {false, true})
        {
            const OffsetCrossing& crossing = crossings[toTheLeft];
            if (!crossing.exists || isLink(firstPiece.endNode, secondPiece.startNode, crossing.place, firstPiece.to) ||
                isLink(secondPiece.endNode, firstPiece.startNode, firstPiece.from, crossing.place))
                continue;
            m_cuts.push_back({a, crossing.place, m_nodes.size(), toTheLeft});
            m_cuts.push_back({b, crossing.otherPlace, m_nodes.size(), !toTheLeft});
            m_nodes.push_back(
                {toTheLeft ? first.piece : second.piece, toTheLeft ? second.piece : first.piece, true, crossing.point});
        }
    }

    /// Between two cuts a stretch is covered everywhere or nowhere.
    void FindSpans()
    {
        auto cut = m_cuts.begin();
        for (std::size_t i = 0; i < m_stretches.size(); ++i)
        {
            const Stretch& stretch = m_stretches[i];
            const Piece& piece = m_pieces.GetPieces()[stretch.piece];
            double from = stretch.from;
            std::size_t startNode = from == piece.from ? piece.startNode : none;
            const auto addUpTo = [&](double to, std::size_t endNode)
            {
                if (startNode != none && endNode != none && from < to && !IsCovered(piece.curve, from, to))
                    m_spans.push_back({stretch.piece, from, to, startNode, endNode});
            };
            for (; cut != m_cuts.end() && cut->stretch == i; ++cut)
            {
                addUpTo(cut->place, cut->isCoveredBehind ? cut->node : none);
                from = cut->place;
                startNode = cut->isCoveredBehind ? none : cut->node;
            }
            addUpTo(stretch.to, stretch.to == piece.to ? piece.endNode : none);
        }
    }

    /// Looks at two places: one could just touch what covers the rest.
    bool IsCovered(const OffsetCurve& curve, double from, double to) const
    {
        return m_graph.FindPointWithin(curve.GetPoint((from + to) / 2), m_covered, m_covered) ||
               m_graph.FindPointWithin(curve.GetPoint(0.73 * from + 0.27 * to), m_covered, m_covered);
    }

    bool LinkSpans()
    {
        if (FindNextSpans())
            return true;
        // Where curves hardly part, a crossing can claim a cover that is too thin to measure.
        for (const std::size_t i : m_looseEnds)
        {
            Span& span = m_spans[i];
            const Piece& piece = m_pieces.GetPieces()[span.piece];
            if (piece.endNode != none && !IsCovered(piece.curve, span.to, piece.to))
            {
                span.to = piece.to;
                span.endNode = piece.endNode;
            }
        }
        for (const std::size_t i : m_looseStarts)
        {
            Span& span = m_spans[i];
            const Piece& piece = m_pieces.GetPieces()[span.piece];
            if (piece.startNode != none && !IsCovered(piece.curve, piece.from, span.from))
            {
                span.from = piece.from;
                span.startNode = piece.startNode;
            }
        }
        return FindNextSpans();
    }

    bool FindNextSpans()
    {
        std::vector<std::size_t> starting(m_nodes.size(), none);
        for (std::size_t i = 0; i < m_spans.size(); ++i)
            starting[m_spans[i].startNode] = i;
        m_next.assign(m_spans.size(), none);
        m_looseEnds.clear();
        m_looseStarts.clear();
        for (std::size_t i = 0; i < m_spans.size(); ++i)
        {
            m_next[i] = std::exchange(starting[m_spans[i].endNode], none);
            if (m_next[i] == none)
                m_looseEnds.push_back(i);
        }
        for (const std::size_t start : starting)
            if (start != none)
                m_looseStarts.push_back(start);
        // A crossing next to a joint may have been found on both sides of it, so that the spans there know
        // different nodes.
        std::erase_if(m_looseEnds, [this](std::size_t end) { return LinkToNearest(end); });
        return m_looseEnds.empty() && m_looseStarts.empty();
    }

    bool LinkToNearest(std::size_t end)
    {
        const Point point = GetCurve(m_spans[end].piece).GetPoint(m_spans[end].to);
        double least = m_joint;
        auto nearest = m_looseStarts.end();
        for (auto start = m_looseStarts.begin(); start != m_looseStarts.end(); ++start)
        {
            const Span& span = m_spans[*start];
            const double distance = (GetCurve(span.piece).GetPoint(span.from) - point).Length();
            if (distance < least)
            {
                least = distance;
                nearest = start;
            }
        }
        if (nearest == m_looseStarts.end())
            return false;
        m_next[end] = *nearest;
        m_looseStarts.erase(nearest);
        return true;
    }

    const kx2dContourOffsetGraph& m_graph;
    double m_rounding;
    double m_covered; ///< what is closer to the contours is certainly covered
    double m_touch;   ///< how far from a touch two curves of this radius are still one
    double m_joint;   ///< how far apart pieces that go on into each other may end
    OffsetPieces m_pieces;
    std::vector<Node> m_nodes; ///< of the pieces, then the crossings
    std::vector<Stretch> m_stretches;
    std::vector<Cut> m_cuts;
    std::vector<Span> m_spans;
    std::vector<std::size_t> m_next;
    std::vector<std::size_t> m_looseEnds; ///< spans without one that follows
    std::vector<std::size_t> m_looseStarts;
};

/// Takes what was traced to the distance itself.
class LoopBuilder
{
public:
    LoopBuilder(const kx2dContourOffsetGraph& graph, const std::vector<Node>& nodes, double distance, double rounding)
        : m_graph(graph), m_nodes(nodes), m_distance(distance), m_smallest(100 * rounding)
    {
    }

    void Add(const Span& span)
    {
        const OffsetCurve curve = MakeCurve(span.piece);
        Part part{span, curve, GetPoint(span.startNode), GetPoint(span.endNode), 0, curve.length};
        if (span.startNode != span.endNode)
        {
            part.from = curve.GetPlace(part.start);
            part.to = curve.GetPlace(part.end);
        }
        // What was short may not be there any more, or run back.
        if (part.to - part.from > m_smallest)
            m_parts.push_back(part);
    }

    /// Empty when nothing is left that encloses anything.
    OffsetLoop Build()
    {
        OffsetLoop loop;
        const std::size_t count = m_parts.size();
        const std::size_t edgeCount = m_graph.GetEdges().size();
        if (count == 0 || (count == 1 && std::abs(m_parts[0].curve.curvature) * (m_parts[0].to - m_parts[0].from) < 3))
            return loop;
        for (std::size_t i = 0; i < count; ++i)
            JoinParts(m_parts[i], m_parts[(i + 1) % count]);
        for (const Part& part : m_parts)
        {
            const bool isJunction = part.span.piece >= edgeCount;
            loop.push_back({part.curve.GetPart(part.from, part.to, part.start, part.end),
                            isJunction ? part.span.piece - edgeCount : part.span.piece, isJunction});
        }
        return loop;
    }

private:
    struct Part
    {
        Span span;
        OffsetCurve curve;
        Point start;
        Point end;
        double from;
        double to;
    };

    OffsetCurve MakeCurve(std::size_t piece) const { return OffsetPieces::MakeCurve(m_graph, piece, m_distance); }

    Point GetPoint(std::size_t index) const
    {
        const Node& node = m_nodes[index];
        const OffsetCurve first = MakeCurve(node.first), second = MakeCurve(node.second);
        return node.isCrossing ? FindCrossing(first, second, true, node.point).point : 0.5 * (first.end + second.start);
    }

    /// Where a part between them is left out, they have to meet without it.
    void JoinParts(Part& first, Part& second) const
    {
        if (first.end == second.start)
            return;
        const double gap = (second.start - first.end).Length();
        const OffsetCrossing crossing = FindCrossing(first.curve, second.curve, true, first.end);
        first.end = second.start = crossing.exists && (crossing.point - first.end).Length() <= 2 * gap
                                       ? crossing.point
                                       : 0.5 * (first.end + second.start);
        first.to = first.curve.GetPlace(first.end);
        second.from = second.curve.GetPlace(second.start);
    }

    const kx2dContourOffsetGraph& m_graph;
    const std::vector<Node>& m_nodes;
    double m_distance;
    double m_smallest;
    std::vector<Part> m_parts;
};

} // namespace

std::optional<std::vector<OffsetLoop>> TraceOffsetBoundary(const kx2dContourOffsetGraph& graph, double distance,
                                                           double shift, double rounding)
{
    Tracer tracer(graph, distance + shift, rounding);
    if (!tracer.Trace())
        return std::nullopt;
    const std::vector<Span>& spans = tracer.GetSpans();
    std::vector<bool> isDone(spans.size());
    std::vector<OffsetLoop> loops;
    for (std::size_t first = 0; first < spans.size(); ++first)
    {
        LoopBuilder builder(graph, tracer.GetNodes(), distance, rounding);
        for (std::size_t i = first; !isDone[i]; i = tracer.GetNext()[i])
        {
            isDone[i] = true;
            builder.Add(spans[i]);
        }
        if (OffsetLoop loop = builder.Build(); !loop.empty())
            loops.push_back(std::move(loop));
    }
    return loops;
}

} // namespace cadcam
