#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/offset/OffsetCurve.h"
#include "cadcam/offset/OrientedBoxTree.h"

#include <cstddef>
#include <vector>

namespace cadcam
{

/// The lines and arcs of contours as a graph that tells what comes next on either side of each of them,
/// however many contours pass there, touch, or run along each other.
///
/// Edges meet in vertices. A vertex lies wherever an edge ends, also on edges that pass there; where edges
/// only cross there is none. What runs along the same way is one edge.
class kx2dContourOffsetGraph
{
public:
    using Point = OffsetCurve::Point;

    /// A line or arc in one direction.
    struct Edge
    {
        std::size_t from = 0;
        std::size_t to = 0;
        OffsetCurve curve;
        bool isTravelled = false; ///< a contour runs in this direction
        std::size_t next = 0;     ///< the edge that goes on at the end, as seen from the right side
        double turn = 0;          ///< how far the way turns left there, in radians from -pi to pi
    };

    /// Takes lines, arcs and points; other elements throw "Not implemented". Coordinates count from the
    /// origin. What is closer than the tolerance is united.
    kx2dContourOffsetGraph(const std::vector<kx2dContour<double>>& contours, const Point& origin, double tolerance);

    /// Each edge with an even index is followed by the same in the other direction.
    const std::vector<Edge>& GetEdges() const { return m_edges; }
    static std::size_t GetTwin(std::size_t edge) { return edge ^ 1; }
    /// Contours that are mere points.
    const std::vector<Point>& GetIsolatedPoints() const { return m_isolatedPoints; }

    /// Looks for an edge or an isolated point that is closer than the limit, and then for closer ones until one is
    /// close enough. Null when there is none.
    const OffsetCurve* FindCurveWithin(const Point& point, double limit, double enough) const;

private:
    /// A vertex on an edge that doesn't end there.
    struct Touch
    {
        std::size_t edge;
        double place;
        std::size_t vertex;
        auto operator<=>(const Touch&) const = default;
    };
    class Vertices;

    void AddElement(const kx2dGeometry<double>& element, const Point& origin);
    void AddEdge(const Edge& edge, bool isTravelledBack);
    void FillTree();
    /// Unites ends that are close to each other.
    std::vector<Touch> FindTouches(Vertices& vertices, double tolerance) const;
    void CutEdges(const Vertices& vertices, std::vector<Touch> touches, double tolerance);
    void UniteTwins(double tolerance);
    /// Those that lie on an edge or on an earlier point.
    void DropNeedlessPoints(double tolerance);
    void FindNextEdges(double tolerance);

    std::vector<Edge> m_edges;
    std::vector<Point> m_isolatedPoints;
    std::vector<OffsetCurve> m_items; ///< an edge of every pair, then the isolated points
    OrientedBoxTree m_tree;
};

} // namespace cadcam
