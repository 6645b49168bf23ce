/*
 * Builds the raw curves of an offset and links those that follow each other. The constructor first
 * moves the edges, then bridges the way behind each edge with an arc, a shared node or a cut in
 * the corner, and at last adds the circles. A piece without length is passed over by both ways of
 * joining, so its neighbours get no node on that side.
 */
#include "cadcam/offset/OffsetPieces.h"

#include <cmath>
#include <numbers>

namespace cadcam
{

OffsetPieces::OffsetPieces(const kx2dContourOffsetGraph& graph, double distance, double rounding)
{
    const auto& edges = graph.GetEdges();
    m_pieces.resize(2 * edges.size() + graph.GetIsolatedPoints().size());
    const auto addCurve = [&](std::size_t piece)
    {
        m_pieces[piece].curve = MakeCurve(graph, piece, distance);
        m_pieces[piece].to = m_pieces[piece].curve.length;
    };
    // A smaller turn doesn't move the pieces apart by more than the rounding.
    const double smallestTurn = 60 * std::sqrt(rounding / distance);
    // All moved edges have to be there before the first join: the next edge may stand later in the
    // list, and addCurve would set back an end that a join has already shifted.
    for (std::size_t i = 0; i < edges.size(); ++i)
        if (edges[i].curve.GetStretch(distance) > 0)
            addCurve(i);
    for (std::size_t i = 0; i < edges.size(); ++i)
    {
        // Pieces can go on over such a gap, unless they have shrunk to next to nothing.
        const auto hasShrunk = [&](std::size_t edge) { return edges[edge].curve.GetStretch(distance) < 1e-3; };
        const bool canGoOn = !hasShrunk(i) && !hasShrunk(edges[i].next);
        // An arc is distance * turn long. With a rounding of 1e-9 and a distance of 10 the usual
        // limit is 6e-4, so gaps of up to 0.006 are bridged without an arc. Beside a shrunken edge
        // the limit drops to 1e-10, where the arc is just as long as the rounding.
        if (edges[i].turn > (canGoOn ? smallestTurn : rounding / distance))
        {
            const std::size_t arc = edges.size() + i;
            addCurve(arc);
            Join(i, arc);
            Join(arc, edges[i].next);
        }
        else if (edges[i].turn >= -smallestTurn)
            Join(i, edges[i].next, canGoOn ? distance * edges[i].turn : 0);
        else
            JoinInCorner(i, edges[i].next);
    }
    for (std::size_t circle = 2 * edges.size(); circle < m_pieces.size(); ++circle)
    {
        addCurve(circle);
        Join(circle, circle);
    }
}

// For an edge the stretch at this distance must be positive, because GetOffset divides by it; the
// constructor asks for that before it calls.
OffsetCurve OffsetPieces::MakeCurve(const kx2dContourOffsetGraph& graph, std::size_t piece, double distance)
{
    const auto& edges = graph.GetEdges();
    if (piece < edges.size())
        return edges[piece].curve.GetOffset(distance);
    piece -= edges.size();
    if (piece < edges.size())
    {
        const OffsetCurve& before = edges[piece].curve;
        const OffsetCurve& behind = edges[edges[piece].next].curve;
        OffsetCurve arc;
        // These are the same sums as in GetOffset, so the arc begins and ends exactly where the
        // moved edges do.
        arc.start = before.end + distance * TurnRight(before.endDirection);
        arc.end = behind.start + distance * TurnRight(behind.direction);
        arc.direction = before.endDirection;
        arc.endDirection = behind.direction;
        arc.curvature = 1 / distance;
        arc.length = distance * edges[piece].turn;
        return arc;
    }
    const Point& center = graph.GetIsolatedPoints()[piece - edges.size()];
    OffsetCurve circle(center + Point(distance, 0), {0, 1}, 1 / distance, 2 * std::numbers::pi * distance);
    // The computed end misses the start by some rounding, but MakeElement takes a full turn for
    // granted only if both are equal.
    circle.end = circle.start;
    return circle;
}

void OffsetPieces::Join(std::size_t first, std::size_t second, double gap)
{
    if (m_pieces[first].curve.length == 0 || m_pieces[second].curve.length == 0)
        return;
    // A slight right turn comes with a negative gap and draws both back instead: distance 10 and
    // turn -0.0002 take 0.001 off each.
    m_pieces[first].to += gap / 2;
    m_pieces[second].from -= gap / 2;
    m_pieces[first].endNode = m_pieces[second].startNode = m_nodeCount++;
}

void OffsetPieces::JoinInCorner(std::size_t first, std::size_t second)
{
    Piece& before = m_pieces[first];
    Piece& behind = m_pieces[second];
    if (before.curve.length == 0 || behind.curve.length == 0)
        return;
    const OffsetCrossing corner = FindCrossing(before.curve, behind.curve, true, behind.curve.start);
    // A crossing outside either curve is no corner. Both then keep their whole length and stay
    // without a node here.
    if (!corner.exists || !(0 <= corner.place && corner.place <= before.curve.length) ||
        !(0 <= corner.otherPlace && corner.otherPlace <= behind.curve.length))
        return;
    // Arcs can part again between the corner and their ends.
    const OffsetCrossing other = FindCrossing(before.curve, behind.curve, false, behind.curve.start);
    // The tails behind the corner are only cut off if they don't cross once more on the way to
    // their ends.
    if (other.exists && ((corner.place < other.place && other.place < before.curve.length) ||
                         (0 < other.otherPlace && other.otherPlace < corner.otherPlace)))
        return;
    before.to = corner.place;
    behind.from = corner.otherPlace;
    before.endNode = behind.startNode = m_nodeCount++;
}

} // namespace cadcam
