#pragma once

#include "cadcam/offset/kx2dContourOffsetGraph.h"

#include <cstddef>
#include <vector>

namespace cadcam
{

/// All curves that can bound what is closer to the contours of a graph than a distance: the edges moved to
/// their right, arcs round the vertices where the way turns left, and circles round isolated points. They run
/// with the contours on their left.
class OffsetPieces
{
public:
    using Point = OffsetCurve::Point;
    static constexpr std::size_t none = -1;

    struct Piece
    {
        OffsetCurve curve;
        double from = 0; ///< what comes before and behind is covered by the neighbours
        double to = 0;
        std::size_t startNode = none; ///< none: it is covered there
        std::size_t endNode = none;
    };

    /// Curves that are closer than the rounding can't be told apart.
    OffsetPieces(const kx2dContourOffsetGraph& graph, double distance, double rounding);

    /// First as many as there are edges, then the arcs behind each of them, then the circles. A piece that
    /// doesn't exist has no length.
    const std::vector<Piece>& GetPieces() const { return m_pieces; }
    /// A node is where one piece goes on into another.
    std::size_t GetNodeCount() const { return m_nodeCount; }

    /// One of the pieces at any distance at which it exists.
    static OffsetCurve MakeCurve(const kx2dContourOffsetGraph& graph, std::size_t piece, double distance);

private:
    /// Both go on to the middle of the gap between them, so that nothing crosses there unnoticed.
    void Join(std::size_t first, std::size_t second, double gap = 0);
    void JoinInCorner(std::size_t first, std::size_t second);

    std::vector<Piece> m_pieces;
    std::size_t m_nodeCount = 0;
};

} // namespace cadcam
