/*
 * Turns contours into a graph of edges that meet in vertices, and tells each edge which one
 * follows it. The constructor does all the work, in a fixed order: it collects the edges, unites
 * ends within the tolerance, cuts edges where vertices touch them, merges edges that coincide and
 * links the rest around each vertex. Edges lie in pairs throughout, one at an even index and its
 * reverse behind it, and item i of the tree stands for the edges 2i and 2i + 1. Afterwards
 * FindCurveWithin can search the same tree.
 */
#include "cadcam/offset/kx2dContourOffsetGraph.h"

#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <type_traits>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;
constexpr double pi = std::numbers::pi;

// By x, then by y. Vertices sorts and searches with it, and both need the same order.
bool IsBefore(const Point& a, const Point& b)
{
    return a.x == b.x ? a.y < b.y : a.x < b.x;
}

/// An edge where it leaves a vertex.
struct Ray
{
    // In radians, of the direction in which the edge leaves.
    double angle;
    double curvature;
    std::size_t edge;
};

/// Starts behind the widest gap, so that the angles of rays next to each other differ by their turn.
void SortCounterClockwise(std::vector<Ray>& rays, double tolerance)
{
    // Needs at least one ray. Angles of -3, 0.1 and 3 have their widest gap, 3.1, before 0.1. The
    // -3 becomes 3.283, and the order is 0.1, 3, 3.283: the two that are close across the half
    // turn are neighbours now.
    const std::size_t count = rays.size();
    std::sort(rays.begin(), rays.end(), [](const Ray& a, const Ray& b) { return a.angle < b.angle; });
    std::size_t start = 0;
    double widest = rays[0].angle + 2 * pi - rays[count - 1].angle;
    for (std::size_t i = 1; i < count; ++i)
        if (rays[i].angle - rays[i - 1].angle > widest)
        {
            widest = rays[i].angle - rays[i - 1].angle;
            start = i;
        }
    for (std::size_t i = 0; i < start; ++i)
        rays[i].angle += 2 * pi;
    std::rotate(rays.begin(), rays.begin() + start, rays.end());

    // Of edges that leave in one direction, as far as the tolerance tells, the one that bends more to the left is
    // the left one.
    for (std::size_t i = 1; i < count; ++i)
        for (std::size_t j = i; j > 0; --j)
        {
            const double angle = rays[j].angle - rays[j - 1].angle;
            // Curves that part by an angle a and bend towards each other by a difference c are a *
            // a / (2 * c) apart at most before they cross. Here that is less than twice the
            // tolerance. With a tolerance of 0.001 and a difference of 0.5 it holds for angles
            // below about 0.045.
            if (!(angle * angle < 4 * tolerance * (rays[j - 1].curvature - rays[j].curvature)))
                break;
            std::swap(rays[j], rays[j - 1]);
        }
}

} // namespace

/// The ends of edges, of which some are one.
class kx2dContourOffsetGraph::Vertices
{
public:
    explicit Vertices(const std::vector<Edge>& edges)
    {
        // The starts are enough: each edge is there in reverse, too, so every end is the start of
        // another.
        m_points.reserve(edges.size());
        for (const Edge& edge : edges)
            m_points.push_back(edge.curve.start);
        std::sort(m_points.begin(), m_points.end(), IsBefore);
        m_points.erase(std::unique(m_points.begin(), m_points.end()), m_points.end());
        m_links.resize(m_points.size());
        std::iota(m_links.begin(), m_links.end(), 0);
    }

    std::size_t GetCount() const { return m_points.size(); }
    const Point& operator[](std::size_t index) const { return m_points[index]; }
    // The point has to be one of those given to the constructor, digit by digit. The nearest one
    // is not looked for.
    std::size_t GetIndex(const Point& end) const
    {
        return std::lower_bound(m_points.begin(), m_points.end(), end, IsBefore) - m_points.begin();
    }
    /// The one that stands for all that were united with it.
    std::size_t GetFirst(std::size_t index) const { return m_links[index]; }
    /// To be called in the order of the first. What has been united takes in no others: a row of close points would
    /// shrink into one.
    void Unite(std::size_t first, std::size_t other)
    {
        // Both must still stand for themselves, which keeps links one step long: GetFirst needs no
        // loop.
        if (first < other && m_links[first] == first && m_links[other] == other)
            m_links[other] = first;
    }

private:
    std::vector<Point> m_points;
    std::vector<std::size_t> m_links; ///< to a lower index, or to itself
};

kx2dContourOffsetGraph::kx2dContourOffsetGraph(const std::vector<kx2dContour<double>>& contours, const Point& origin,
                                               double tolerance)
{
    for (const kx2dContour<double>& contour : contours)
    {
        for (const auto& element : contour.GetElements())
            AddElement(*element, origin);
        // Its edges may not outlast the uniting.
        if (!contour.GetElements().empty() && contour.GetBoundingBox().GetDiagonal() <= 20 * tolerance)
            m_isolatedPoints.push_back(contour.GetStartPoint() - origin);
    }
    // FindTouches searches the whole edges, so the tree is needed before anything is cut.
    FillTree();
    Vertices vertices(m_edges);
    std::vector<Touch> touches = FindTouches(vertices, tolerance);
    CutEdges(vertices, std::move(touches), tolerance);
    // Comes after the cutting: edges that partly overlap have parts with the same two vertices
    // only then.
    UniteTwins(tolerance);
    // The tree still holds the uncut curves, and the points are to be compared with what has
    // remained.
    FillTree();
    DropNeedlessPoints(10 * tolerance);
    FindNextEdges(tolerance);
}

void kx2dContourOffsetGraph::AddElement(const kx2dGeometry<double>& element, const Point& origin)
{
    const auto addCurve = [&](OffsetCurve curve)
    {
        // The ends alone are moved, since direction, curvature and length don't depend on the
        // place. Coordinates near the origin lose fewer digits.
        curve.start -= origin;
        curve.end -= origin;
        // The vertices are not known yet and get their numbers in CutEdges. The contour runs along
        // the edge but not along its reverse.
        AddEdge({0, 0, curve, true}, false);
    };
    // Points and lines without length add no edge, while a kind other than arc, line or point
    // throws.
    VisitKind(element,
              [&](const auto& kind)
              {
                  using Kind = std::remove_cvref_t<decltype(kind)>;
                  if constexpr (std::is_same_v<Kind, kx2dArc<double>>)
                  {
                      // What ends where it starts is a whole circle, or a point.
                      if (kind.GetStartPoint() != kind.GetEndPoint() || std::abs(kind.GetSweepAngle()) > 180)
                          addCurve(OffsetCurve(kind));
                  }
                  else if constexpr (std::is_same_v<Kind, kx2dLine<double>>)
                  {
                      if (kind.GetStartPoint() != kind.GetEndPoint())
                          addCurve(OffsetCurve(kind));
                  }
                  else if constexpr (!std::is_same_v<Kind, kx2dPoint<double>>)
                      ThrowNotImplemented();
              });
}

// The flag is for the reverse; the edge itself brings its own. Edges are added in no other way,
// which keeps the pairs.
void kx2dContourOffsetGraph::AddEdge(const Edge& edge, bool isTravelledBack)
{
    m_edges.push_back(edge);
    m_edges.push_back({edge.to, edge.from, edge.curve.GetReversed(), isTravelledBack});
}

void kx2dContourOffsetGraph::FillTree()
{
    // Edges first, one item for each pair, then the isolated points as curves without length,
    // whose direction means nothing. FindTouches and DropNeedlessPoints tell them apart by this
    // order.
    m_items.clear();
    for (std::size_t i = 0; i < m_edges.size(); i += 2)
        m_items.push_back(m_edges[i].curve);
    for (const Point& point : m_isolatedPoints)
        m_items.emplace_back(point, Point(1, 0), 0, 0);
    std::vector<OrientedBox> boxes;
    boxes.reserve(m_items.size());
    for (const OffsetCurve& curve : m_items)
        boxes.push_back(OrientedBox::Around(curve, 0, curve.length, 0));
    m_tree = OrientedBoxTree(boxes);
}

std::vector<kx2dContourOffsetGraph::Touch> kx2dContourOffsetGraph::FindTouches(Vertices& vertices,
                                                                               double tolerance) const
{
    std::vector<Touch> touches;
    // In rising order, as Unite asks for.
    for (std::size_t i = 0; i < vertices.GetCount(); ++i)
    {
        const Point& vertex = vertices[i];
        m_tree.SearchNear(vertex, tolerance,
                          [&](std::size_t item)
                          {
                              // Items past the edges are isolated points and are passed over. A
                              // vertex near an end is united with that end, one near the rest of
                              // the curve becomes a place to cut.
                              const std::size_t edge = 2 * item;
                              const OffsetCurve& curve = m_items[item];
                              if (edge >= m_edges.size() || curve.GetDistance(vertex) > tolerance)
                                  return true;
                              bool isEnd = false;
                              for (const Point& end : {curve.start, curve.end})
                                  if ((end - vertex).Length() <= tolerance)
                                  {
                                      vertices.Unite(i, vertices.GetIndex(end));
                                      isEnd = true;
                                  }
                              if (!isEnd)
                                  touches.push_back({edge, curve.GetPlace(vertex), i});
                              return true;
                          });
    }
    return touches;
}

void kx2dContourOffsetGraph::CutEdges(const Vertices& vertices, std::vector<Touch> touches, double tolerance)
{
    // The walk below goes through the touches once, so they have to be in the order of the edges
    // and, on one edge, of their places.
    std::sort(touches.begin(), touches.end());
    const std::vector<Edge> wholes = std::move(m_edges);
    m_edges.clear();
    auto touch = touches.begin();
    for (std::size_t i = 0; i < wholes.size(); i += 2)
    {
        const OffsetCurve& whole = wholes[i].curve;
        Edge part;
        part.from = vertices.GetFirst(vertices.GetIndex(whole.start));
        part.isTravelled = wholes[i].isTravelled;
        double from = 0;
        const auto addUpTo = [&](double to, std::size_t vertex)
        {
            part.to = vertices.GetFirst(vertex);
            // What ends where it starts is a whole circle, or nothing.
            if (part.from == part.to && to - from <= 10 * tolerance)
                return;
            // A part too short to keep was skipped without moving its start, so its length goes to
            // the next one. The ends are set to the vertices themselves: parts that meet share the
            // same point exactly.
            part.curve = whole.GetPart(from, to, vertices[part.from], vertices[part.to]);
            AddEdge(part, wholes[i + 1].isTravelled);
            part.from = part.to;
            from = to;
        };
        // Touches name the even edge of a pair, as i does.
        for (; touch != touches.end() && touch->edge == i; ++touch)
            addUpTo(touch->place, touch->vertex);
        addUpTo(whole.length, vertices.GetIndex(whole.end));
    }
}

void kx2dContourOffsetGraph::UniteTwins(double tolerance)
{
    // Those with the same ends follow each other.
    const auto getEnds = [this](std::size_t i) { return std::minmax(m_edges[i].from, m_edges[i].to); };
    std::vector<std::size_t> order(m_edges.size() / 2);
    for (std::size_t i = 0; i < order.size(); ++i)
        order[i] = 2 * i;
    // Ends count without regard to direction, so that an edge also finds a twin that runs the
    // other way.
    std::stable_sort(order.begin(), order.end(), [&](std::size_t a, std::size_t b) { return getEnds(a) < getEnds(b); });

    std::vector<bool> isTwin(m_edges.size());
    for (std::size_t i = 0; i < order.size(); ++i)
    {
        const OffsetCurve& curve = m_edges[order[i]].curve;
        // The same ends are not enough: two half circles can share them. The middles tell such
        // edges apart.
        const Point middle = curve.GetPoint(curve.length / 2);
        for (std::size_t j = i + 1; j < order.size() && !isTwin[order[i]] && getEnds(order[i]) == getEnds(order[j]);
             ++j)
        {
            const OffsetCurve& other = m_edges[order[j]].curve;
            if ((other.GetPoint(other.length / 2) - middle).Length() > 10 * tolerance)
                continue;
            const bool isSameWay =
                DotProduct(curve.GetDirection(curve.length / 2), other.GetDirection(other.length / 2)) > 0;
            // The kept edge takes over the ways the twin is travelled. If the twin runs against
            // it, forward there is back here, so the sides are swapped.
            for (const std::size_t side : {0, 1})
                if (m_edges[order[j] + side].isTravelled)
                    m_edges[order[i] + (isSameWay ? side : 1 - side)].isTravelled = true;
            isTwin[order[j]] = isTwin[order[j] + 1] = true;
        }
    }
    // Both edges of a pair are marked together, so closing the gaps leaves the pairs at even
    // indices.
    std::size_t kept = 0;
    for (std::size_t i = 0; i < m_edges.size(); ++i)
        if (!isTwin[i])
            m_edges[kept++] = m_edges[i];
    m_edges.resize(kept);
}

void kx2dContourOffsetGraph::DropNeedlessPoints(double tolerance)
{
    std::vector<Point> needed;
    for (std::size_t i = 0; i < m_isolatedPoints.size(); ++i)
    {
        const Point& point = m_isolatedPoints[i];
        // The item of this point. Later items don't count, or two points close to each other would
        // both go: the earlier one stays if nothing else is near, the later one is dropped.
        const std::size_t own = m_edges.size() / 2 + i;
        bool isAlone = true;
        m_tree.SearchNear(point, tolerance,
                          [&](std::size_t item)
                          { return isAlone = item >= own || m_items[item].GetDistance(point) > tolerance; });
        if (isAlone)
            needed.push_back(point);
    }
    // When no point was dropped, the tree still fits.
    if (needed.size() == m_isolatedPoints.size())
        return;
    m_isolatedPoints = std::move(needed);
    FillTree();
}

void kx2dContourOffsetGraph::FindNextEdges(double tolerance)
{
    // Edges that leave the same vertex come one after another, and each such group is linked by
    // itself.
    std::vector<std::size_t> order(m_edges.size());
    std::iota(order.begin(), order.end(), 0);
    std::sort(order.begin(), order.end(),
              [this](std::size_t a, std::size_t b) { return m_edges[a].from < m_edges[b].from; });
    std::vector<Ray> rays; // of one vertex
    for (auto edge = order.begin(); edge != order.end();)
    {
        rays.clear();
        for (const std::size_t vertex = m_edges[*edge].from; edge != order.end() && m_edges[*edge].from == vertex;
             ++edge)
        {
            const OffsetCurve& curve = m_edges[*edge].curve;
            rays.push_back({std::atan2(curve.direction.y, curve.direction.x), curve.curvature, *edge});
        }
        SortCounterClockwise(rays, tolerance);
        for (std::size_t i = 0; i < rays.size(); ++i)
        {
            const bool isLast = i + 1 == rays.size();
            const Ray& onward = rays[isLast ? 0 : i + 1];
            Edge& arriving = m_edges[GetTwin(rays[i].edge)];
            // Who arrives along a ray goes on along the next one counterclockwise, which is the
            // way furthest to the right. At the end of a single edge that is the same edge back.
            arriving.next = onward.edge;
            // Positive to the left. Arriving along the ray at 0 means heading for pi; going on at
            // pi / 2 gives pi / 2 - pi, a right turn by a quarter. The last ray goes on to the
            // first, whose angle lacks a whole turn, hence plus pi. A way back gives pi.
            arriving.turn = onward.angle - rays[i].angle + (isLast ? pi : -pi);
        }
    }
}

// Null when nothing is closer than the limit. The curve is relative to the origin given to the
// constructor, and the pointer leads into m_items.
const OffsetCurve* kx2dContourOffsetGraph::FindCurveWithin(const Point& point, double limit, double enough) const
{
    const OffsetCurve* nearest = nullptr;
    double least = limit;
    m_tree.SearchNear(point, least,
                      [&](std::size_t item)
                      {
                          const double distance = m_items[item].GetDistance(point);
                          if (distance < least)
                          {
                              least = distance;
                              nearest = &m_items[item];
                          }
                          // A curve that is close enough ends the search, so the result need not
                          // be the nearest then.
                          return !nearest || least > enough;
                      });
    return nearest;
}

} // namespace cadcam
