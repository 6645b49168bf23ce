#include "cadcam/offset/OffsetBoundary.h"

#include "cadcam/offset/OffsetPieces.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <tuple>
#include <utility>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;
using Piece = OffsetPieces::Piece;
constexpr std::size_t none = OffsetPieces::none;

/// Lengths as multiples of the rounding.
namespace roundings
{
constexpr double onOneCurve = 20; ///< a point this near lies on a curve
constexpr double covered = 50;    ///< this much nearer than the distance is certainly covered
constexpr double shortestPart = 100;
constexpr double together = 1000; ///< curves this near can stand in for each other
} // namespace roundings

constexpr double touchesPerJoint = 15;
constexpr int deepestThinning = 6;         ///< how often a piece is divided to drop what is covered
constexpr std::size_t manyStretches = 200; ///< fewer are compared faster than they are thinned out
constexpr int mostThinningRounds = 8;
constexpr double offCenter = 0.27;   ///< a share of a span that no symmetric figure singles out
constexpr double almostHalfTurn = 3; ///< in radians; one arc that turns less encloses nothing
constexpr double almostFullTurn = 5;
constexpr double sameWayCosine = 0.99;

/// A part of a piece that may be uncovered.
struct Stretch
{
    std::size_t piece;
    double from;
    double to;
    bool isFinal = false; ///< no more is cut off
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
        : m_graph(graph), m_rounding(rounding), m_covered(distance - roundings::covered * rounding),
          m_together(roundings::together * rounding), m_touch(4 * std::sqrt(distance * rounding)),
          m_joint(touchesPerJoint * m_touch), m_pieces(graph, distance, rounding), m_nodeCount(m_pieces.GetNodeCount())
    {
    }

    /// False when some spans don't find each other.
    bool Trace()
    {
        const auto& pieces = m_pieces.GetPieces();
        for (std::size_t i = 0; i < pieces.size(); ++i)
            AddStretches(i, pieces[i].from, pieces[i].to, deepestThinning);
        FindCuts();
        FindSpans();
        SettleDoubts();
        return LinkSpans();
    }

    const std::vector<Span>& GetSpans() const { return m_spans; }
    /// The span that follows each.
    const std::vector<std::size_t>& GetNext() const { return m_next; }
    const OffsetCurve& GetCurve(std::size_t piece) const { return m_pieces.GetPieces()[piece].curve; }

private:
    template <class Part>
    std::vector<OrientedBox> GetBoxes(const std::vector<Part>& parts) const
    {
        std::vector<OrientedBox> boxes;
        boxes.reserve(parts.size());
        for (const Part& part : parts)
            boxes.push_back(OrientedBox::Around(GetCurve(part.piece), part.from, part.to, m_together));
        return boxes;
    }

    /// Leaves out what is covered for certain, so that only curves near the boundary are compared. Looks at the
    /// given share of the way first.
    void AddStretches(std::size_t piece, double from, double to, int depth, double share = 0.5)
    {
        if (!(from < to))
            return;
        const OffsetCurve& curve = GetCurve(piece);
        const double middle = from + share * (to - from);
        const Point point = curve.GetPoint(middle);
        const double limit = m_covered - roundings::covered * m_rounding;
        const OffsetCurve* const cover =
            depth > 0 ? m_graph.FindCurveWithin(point, limit, limit - (to - from) / 2) : nullptr;
        if (!cover)
        {
            m_stretches.push_back({piece, from, to});
            return;
        }
        // All that is as close to the nearest point is covered as well.
        const Point nearest = cover->GetNearestPoint(point);
        const OffsetCurve circle(nearest + Point(m_covered, 0), {0, 1}, 1 / m_covered,
                                 2 * std::numbers::pi * m_covered);
        const OffsetCrossing in = FindCrossing(curve, circle, true, nearest);
        const OffsetCrossing out = FindCrossing(curve, circle, false, nearest);
        double first = in.exists && in.place < middle ? in.place : from;
        double last = out.exists && out.place > middle ? out.place : to;
        if (to - from > 4 * m_covered && cover->length > 4 * m_covered)
        {
            const auto [start, end] = GetRunAlong(*cover, curve, from, middle, to);
            first = std::min(first, start);
            last = std::max(last, end);
        }
        AddStretches(piece, from, first, depth - 1);
        AddStretches(piece, last, to, depth - 1);
    }

    /// How far, to both sides of a covered place, a curve stays in the band along the edge that covers it.
    std::pair<double, double> GetRunAlong(const OffsetCurve& edge, const OffsetCurve& curve, double from, double place,
                                          double to) const
    {
        const Point point = curve.GetPoint(place);
        const double foot = edge.GetPlace(point);
        if (foot < m_touch || foot > edge.length - m_touch || std::abs(edge.curvature) * m_covered > 0.5)
            return {place, place};
        for (const OffsetCurve& border : {edge.GetOffset(m_covered), edge.GetOffset(-m_covered),
                                          OffsetCurve(edge.start, TurnLeft(edge.direction), 0, 0),
                                          OffsetCurve(edge.end, TurnLeft(edge.endDirection), 0, 0)})
            for (const bool toTheLeft : {false, true})
                if (const OffsetCrossing crossing = FindCrossing(curve, border, toTheLeft, point); crossing.exists)
                {
                    if (crossing.place < place)
                        from = std::max(from, crossing.place);
                    else
                        to = std::min(to, crossing.place);
                }
        return {from, to};
    }

    /// A stretch that is uncovered in its middle may still reach far below others, like the arcs round the teeth of
    /// a fine saw. Shortens those that meet many. False when there is no more to gain.
    bool ThinOutCrowds(const std::vector<OrientedBox>& boxes, const OrientedBoxTree& tree)
    {
        constexpr int crowd = 16;
        const std::vector<Stretch> before = std::exchange(m_stretches, {});
        std::vector<Stretch> parts;
        std::size_t shortened = 0;
        for (std::size_t i = 0; i < before.size(); ++i)
        {
            const Stretch& stretch = before[i];
            int met = 0;
            if (!stretch.isFinal)
                tree.SearchOverlapping(boxes[i], [&](std::size_t) { return ++met < crowd; });
            const std::size_t first = m_stretches.size();
            m_stretches.push_back(stretch);
            if (met == crowd)
                for (const double share : {0.2, 0.8, 0.2, 0.8})
                {
                    parts.assign(m_stretches.begin() + first, m_stretches.end());
                    m_stretches.resize(first);
                    for (const Stretch& part : parts)
                        AddStretches(part.piece, part.from, part.to, 1, share);
                }
            if (m_stretches.size() == first + 1 && m_stretches.back().from == stretch.from &&
                m_stretches.back().to == stretch.to)
                m_stretches.back().isFinal = true;
            else
                ++shortened;
        }
        return shortened > 0;
    }

    void FindCuts()
    {
        std::vector<OrientedBox> boxes;
        OrientedBoxTree tree;
        int rounds = 0;
        do
        {
            boxes = GetBoxes(m_stretches);
            tree = OrientedBoxTree(boxes);
        } while (m_stretches.size() > manyStretches && ++rounds < mostThinningRounds && ThinOutCrowds(boxes, tree));

        for (std::size_t i = 0; i < m_stretches.size(); ++i)
            tree.SearchOverlapping(boxes[i],
                                   [&](std::size_t j)
                                   {
                                       if (i < j && m_stretches[i].piece != m_stretches[j].piece)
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
        { return std::abs(other.GetSide(curve.GetPoint((from + to) / 2))) <= roundings::onOneCurve * m_rounding; };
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
            m_cuts.push_back({a, crossing.place, m_nodeCount, toTheLeft});
            m_cuts.push_back({b, crossing.otherPlace, m_nodeCount, !toTheLeft});
            ++m_nodeCount;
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
                const bool isSure = startNode != none && endNode != none;
                if (to - from > (isSure ? 0 : m_touch) && !IsCovered(piece.curve, from, to))
                    (isSure ? m_spans : m_doubtful).push_back({stretch.piece, from, to, startNode, endNode});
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
        return m_graph.FindCurveWithin(curve.GetPoint((from + to) / 2), m_covered, m_covered) ||
               m_graph.FindCurveWithin(curve.GetPoint((1 - offCenter) * from + offCenter * to), m_covered, m_covered);
    }

    /// Where curves hardly part, a crossing can claim a cover that is too thin to measure, or that ends right behind
    /// it. Such a span counts unless another one runs in its place.
    void SettleDoubts()
    {
        if (m_doubtful.empty())
            return;
        std::ranges::stable_sort(m_doubtful, {}, [](const Span& span) { return span.from - span.to; });
        std::vector<Span> all = m_spans;
        all.insert(all.end(), m_doubtful.begin(), m_doubtful.end());
        const OrientedBoxTree tree(GetBoxes(all));
        const std::size_t sureCount = m_spans.size();
        std::vector<bool> counts(sureCount, true);
        counts.resize(all.size());
        const auto isTaken = [&](const Point& point)
        {
            bool isFound = false;
            tree.SearchNear(point, m_together,
                            [&](std::size_t index)
                            {
                                if (!counts[index])
                                    return true;
                                const Span& other = all[index];
                                const OffsetCurve& curve = GetCurve(other.piece);
                                const double place = curve.GetPlace(point);
                                isFound = other.from <= place && place <= other.to &&
                                          std::abs(curve.GetSide(point)) <= m_together;
                                return !isFound;
                            });
            return isFound;
        };
        for (std::size_t i = 0; i < m_doubtful.size(); ++i)
        {
            const Span& span = m_doubtful[i];
            if (isTaken(GetCurve(span.piece).GetPoint((span.from + span.to) / 2)))
                continue;
            counts[sureCount + i] = true;
            m_spans.push_back(span);
        }
    }

    bool LinkSpans()
    {
        std::vector<std::size_t> starting(m_nodeCount, none);
        for (std::size_t i = 0; i < m_spans.size(); ++i)
            (m_spans[i].startNode == none ? m_looseStarts.emplace_back() : starting[m_spans[i].startNode]) = i;
        m_next.assign(m_spans.size(), none);
        for (std::size_t i = 0; i < m_spans.size(); ++i)
        {
            if (m_spans[i].endNode != none)
                m_next[i] = std::exchange(starting[m_spans[i].endNode], none);
            if (m_next[i] == none)
                m_looseEnds.push_back(i);
        }
        for (const std::size_t start : starting)
            if (start != none)
                m_looseStarts.push_back(start);
        // The nearest first, so that few are compared. The last round reaches over all coordinates.
        const double farthest = 16 * m_rounding / std::numeric_limits<double>::epsilon();
        for (double reach = m_touch; !m_looseEnds.empty() && reach < farthest; reach *= 4)
            LinkLooseEnds(reach);
        return m_looseEnds.empty();
    }

    /// A crossing next to a joint may have been found on both sides of it, and three curves that hardly part may
    /// not agree on the order of their crossings. Then the spans there know different nodes.
    void LinkLooseEnds(double reach)
    {
        std::vector<OrientedBox> starts;
        for (const std::size_t span : m_looseStarts)
            starts.push_back({GetStart(span)});
        const OrientedBoxTree tree(starts);

        std::vector<std::tuple<double, std::size_t, std::size_t>> links;
        for (const std::size_t end : m_looseEnds)
        {
            const Point point = GetEnd(end);
            tree.SearchNear(point, reach,
                            [&](std::size_t index)
                            {
                                const double gap = (starts[index].middle - point).Length();
                                if (gap <= 4 * m_joint || LeadsOnTo(end, m_looseStarts[index]))
                                    links.emplace_back(gap, end, m_looseStarts[index]);
                                return true;
                            });
        }
        std::ranges::sort(links);
        std::vector<bool> isLinked(m_spans.size());
        for (const auto& [gap, end, start] : links)
            if (m_next[end] == none && !isLinked[start])
            {
                m_next[end] = start;
                isLinked[start] = true;
            }
        std::erase_if(m_looseEnds, [&](std::size_t end) { return m_next[end] != none; });
        std::erase_if(m_looseStarts, [&](std::size_t start) { return isLinked[start]; });
    }

    /// Whether two spans are one curve between the end of the first and the start of the second, and uncovered.
    bool LeadsOnTo(std::size_t first, std::size_t second) const
    {
        const OffsetCurve& curve = GetCurve(m_spans[first].piece);
        const OffsetCurve& other = GetCurve(m_spans[second].piece);
        const double from = m_spans[first].to, to = curve.GetPlace(GetStart(second));
        const auto isTogether = [&](double place)
        { return std::abs(other.GetSide(curve.GetPoint(place))) <= m_together; };
        return std::abs(curve.GetSide(GetStart(second))) <= m_together && isTogether(from) &&
               isTogether((from + to) / 2) &&
               DotProduct(curve.GetDirection(to), other.GetDirection(m_spans[second].from)) > 0 &&
               !IsCovered(curve, from, to);
    }

    Point GetStart(std::size_t span) const { return GetCurve(m_spans[span].piece).GetPoint(m_spans[span].from); }
    Point GetEnd(std::size_t span) const { return GetCurve(m_spans[span].piece).GetPoint(m_spans[span].to); }

    const kx2dContourOffsetGraph& m_graph;
    double m_rounding;
    double m_covered;  ///< what is closer to the contours is certainly covered
    double m_together; ///< curves that are closer can stand in for each other
    double m_touch;    ///< how far from a touch two curves of this radius are still one
    double m_joint;    ///< how far apart pieces that go on into each other may end
    OffsetPieces m_pieces;
    std::size_t m_nodeCount; ///< of the pieces, then the crossings
    std::vector<Stretch> m_stretches;
    std::vector<Cut> m_cuts;
    std::vector<Span> m_spans;
    std::vector<Span> m_doubtful; ///< covered by what their cuts say, but not measurably
    std::vector<std::size_t> m_next;
    std::vector<std::size_t> m_looseEnds; ///< spans without one that follows
    std::vector<std::size_t> m_looseStarts;
};

/// Takes what was traced back to the distance itself. No point of it is further from there than a few shifts.
class LoopBuilder
{
public:
    LoopBuilder(const kx2dContourOffsetGraph& graph, double distance, double shift, double rounding)
        : m_graph(graph), m_distance(distance), m_shift(shift), m_smallest(roundings::shortestPart * rounding)
    {
    }

    void Add(const Span& span, const OffsetCurve& traced)
    {
        const OffsetCurve curve = OffsetPieces::MakeCurve(m_graph, span.piece, m_distance);
        const double from = span.from / traced.length * curve.length, to = span.to / traced.length * curve.length;
        m_parts.push_back({span.piece, curve, from == 0 ? curve.start : curve.GetPoint(from),
                           to == curve.length ? curve.end : curve.GetPoint(to), from, to});
    }

    /// Empty when nothing is left that encloses anything.
    OffsetLoop Build()
    {
        // What was short may not be there any more, or run back. Its neighbours meet without it.
        do
            for (std::size_t i = 0; i < m_parts.size(); ++i)
                Join(m_parts[i], m_parts[(i + 1) % m_parts.size()]);
        while (std::erase_if(m_parts, [this](const Part& part) { return !(part.to - part.from > m_smallest); }) > 0);

        OffsetLoop loop;
        if (m_parts.size() == 1 && GetTurn(m_parts[0]) < almostHalfTurn)
            return loop;
        const std::size_t edgeCount = m_graph.GetEdges().size();
        for (const Part& part : m_parts)
        {
            const bool isJunction = part.piece >= edgeCount;
            const auto add = [&](double from, double to, const Point& start, const Point& end)
            {
                loop.push_back({part.curve.GetPart(from, to, start, end),
                                isJunction ? part.piece - edgeCount : part.piece, isJunction});
            };
            // What is nearly a circle can't be bent to its ends, but its halves can.
            if (GetTurn(part) > almostFullTurn)
            {
                const double half = part.curve.length / 2;
                add(part.from, half, part.start, part.curve.GetPoint(half));
                add(half, part.to, part.curve.GetPoint(half), part.end);
            }
            else
                add(part.from, part.to, part.start, part.end);
        }
        return loop;
    }

private:
    struct Part
    {
        std::size_t piece;
        OffsetCurve curve;
        Point start;
        Point end;
        double from;
        double to;
    };

    static double GetTurn(const Part& part) { return std::abs(part.curve.curvature) * (part.to - part.from); }

    void Join(Part& first, Part& second) const
    {
        if (first.end == second.start)
            return;
        first.end = second.start = FindMeeting(first, second);
        first.to = GetPlaceNear(first.curve, first.end, first.to);
        second.from = GetPlaceNear(second.curve, second.start, second.from);
    }

    /// On a circle, the place of the round that is nearest to a given one.
    static double GetPlaceNear(const OffsetCurve& curve, const Point& point, double near)
    {
        const double place = curve.GetPlace(point), round = 2 * std::numbers::pi / std::abs(curve.curvature);
        return std::abs(place - near) > round / 2 ? near + std::remainder(place - near, round) : place;
    }

    Point FindMeeting(const Part& first, const Part& second) const
    {
        const Point between = 0.5 * (first.end + second.start);
        const auto getMiss = [&](const Point& point)
        { return std::abs(first.curve.GetSide(point)) + std::abs(second.curve.GetSide(point)); };
        const bool isSameWay =
            DotProduct(first.curve.GetDirection(first.to), second.curve.GetDirection(second.from)) > sameWayCosine;
        if (isSameWay && getMiss(between) <= m_smallest / 10)
            return between;

        // The tip of a wedge moves much further than the shift, and may get to where the boundary isn't.
        Point tip = FindCrossing(first.curve, second.curve, true, between).point;
        // Curves that touch may seem to cross twice.
        const Point touch = 0.5 * (tip + FindCrossing(first.curve, second.curve, false, between).point);
        if (getMiss(touch) <= m_smallest / 10 && (touch - tip).SquaredLength() <= m_distance * m_smallest)
            tip = touch;
        const double way = (tip - between).Length(), gap = (second.start - first.end).Length();
        if (getMiss(tip) <= std::max(m_smallest, getMiss(between)) &&
            (way <= 3 * m_shift || way <= gap ||
             (!isSameWay && way <= 4 * std::sqrt(m_distance * m_shift) && IsOnBoundary(tip))))
            return tip;
        const auto getFoot = [&](const OffsetCurve& curve) { return curve.GetPoint(curve.GetPlace(between)); };
        return 0.5 * (getFoot(first.curve) + getFoot(second.curve));
    }

    bool IsOnBoundary(const Point& point) const
    {
        const double least = m_distance - m_shift;
        const OffsetCurve* const nearest = m_graph.FindCurveWithin(point, m_distance + m_shift, least);
        return nearest && nearest->GetDistance(point) > least;
    }

    const kx2dContourOffsetGraph& m_graph;
    double m_distance;
    double m_shift;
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
        LoopBuilder builder(graph, distance, shift, rounding);
        for (std::size_t i = first; !isDone[i]; i = tracer.GetNext()[i])
        {
            isDone[i] = true;
            builder.Add(spans[i], tracer.GetCurve(spans[i].piece));
        }
        if (OffsetLoop loop = builder.Build(); !loop.empty())
            loops.push_back(std::move(loop));
    }
    return loops;
}

} // namespace cadcam
