/*
 * Takes apart the points that closed polylines pass several times, by moving each visit a little
 * into its own corner, and builds the complete resolving on top of that. Visits are grouped by
 * place and moved from the narrowest corner outwards, each one tested against the points as they
 * stand by then. A visit moves at most once and no further than the shift, so the tree of edge
 * boxes is built once and stays valid. Contours are turned into polylines only when they do
 * intersect.
 */
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <tuple>
#include <utility>

namespace cadcam
{

namespace
{

using FlatPoint = kxTPoint2d<double>;
using FlatLine = kx2dLine<double>;

/// As seen along z. Whether lines meet is decided in double also for float.
template <class Point>
FlatPoint Flatten(const Point& point)
{
    return {point.x, point.y};
}

/// The direction into the corner of two edges, given by unit vectors along them. Where one edge
/// continues the other, to the right.
template <class T>
kxTPoint2d<T> GetCornerDirection(const kxTPoint2d<T>& toPrevious, const kxTPoint2d<T>& toNext, T a, T b)
{
    // Opposite unit vectors add up to almost nothing, and normalizing that would give a random
    // direction. With toNext at (1, 0) the result is (0, -1), which is to the right.
    if ((toPrevious + toNext).SquaredLength() <= T(1e-12))
        return {toNext.y, -toNext.x};
    // The weights lean the direction towards one edge. For (1, 0) and (0, 1) equal weights give
    // the diagonal, while 2 and 1 give (2, 1), nearer to the previous edge.
    return toPrevious * a + toNext * b;
}
template <class T>
kxTPoint3d<T> GetCornerDirection(const kxTPoint3d<T>& toPrevious, const kxTPoint3d<T>& toNext, T a, T b)
{
    // The point is moved sideways only and keeps its z.
    if ((toPrevious + toNext).SquaredLength() <= T(1e-12))
        return {toNext.y, -toNext.x, 0};
    return toPrevious * a + toNext * b;
}

/// Takes the points apart that closed polylines pass more than once.
template <class PolyLine>
class PointSeparator
{
    using Point = typename PolyLine::Point;
    using T = typename PolyLine::T;

public:
    /// No point moves further than the shift distance.
    PointSeparator(std::vector<PolyLine>& polyLines, T shift)
        : m_polyLines(polyLines), m_shift(shift), m_edges(CollectEdges(polyLines, std::abs(shift)))
    {
    }

    /// False when two can't be separated.
    bool Run()
    {
        // Filled before anything moves, so the groups stay those of the original places. In 3d,
        // points that differ only in z share a place, as they touch when seen along z.
        std::map<std::pair<T, T>, std::vector<Vertex>> places;
        for (const auto& edge : m_edges.GetItems())
        {
            const Point& point = GetPoint(edge->end);
            places[{point.x, point.y}].push_back(edge->end);
        }
        // A place that is passed once needs no work. The first place that can't be separated ends
        // the run, with earlier ones already moved.
        return std::all_of(places.begin(), places.end(),
                           [this](const auto& place)
                           { return place.second.size() == 1 || Separate(SortFromInside(place.second)); });
    }

private:
    /// A point of one of the polylines. The last one also stands for the first.
    struct Vertex
    {
        std::size_t polyLine;
        // At least 1 for the end of an edge, so that there is a point before it.
        std::size_t position;
    };
    /// The edge that ends in a vertex.
    struct Edge
    {
        const kx2dBoundingBox<double>& GetBoundingBox() const { return box; }

        Vertex end;
        kx2dBoundingBox<double> box; ///< wherever its ends move
    };
    using Vertices = std::vector<Vertex>;
    using Tree = kxBoundingBoxesTree<Edge>;

    // The reach is the size of the shift without its sign, since a negative shift moves points the
    // opposite way, out of their corners.
    static typename Tree::Items CollectEdges(const std::vector<PolyLine>& polyLines, double reach)
    {
        typename Tree::Items edges;
        for (std::size_t i = 0; i < polyLines.size(); ++i)
        {
            const auto& points = polyLines[i].GetPoints();
            for (std::size_t position = 1; position < points.size(); ++position)
            {
                // If each end stays within the reach of its old place, the whole edge stays within
                // the enlarged box.
                kx2dBoundingBox<double> box(Flatten(points[position - 1]), Flatten(points[position]));
                edges.emplace_back(new Edge{{i, position}, box.Inflate(reach, reach)});
            }
        }
        return edges;
    }

    const Point& GetPoint(const Vertex& vertex) const
    {
        return m_polyLines[vertex.polyLine].GetPoints()[vertex.position];
    }
    Vertex GetNext(const Vertex& vertex) const
    {
        // The last point equals the first, so the one after it is at 1. Of five points, 4 is
        // followed by 1.
        const bool isLast = vertex.position == m_polyLines[vertex.polyLine].GetPoints().size() - 1;
        return {vertex.polyLine, isLast ? 1 : vertex.position + 1};
    }
    const Point& GetPrevious(const Vertex& vertex) const { return GetPoint({vertex.polyLine, vertex.position - 1}); }

    /// The narrowest corners lie within the others. Of equal ones the polylines tell, which run left of
    /// those that were walked before them.
    Vertices SortFromInside(const Vertices& vertices) const
    {
        // Sorted by width, then with left turns last, then by the signed index, which settles the
        // order of equal corners.
        std::vector<std::tuple<double, bool, std::ptrdiff_t>> corners;
        for (const Vertex& vertex : vertices)
        {
            const FlatPoint point = Flatten(GetPoint(vertex));
            const FlatPoint toPrevious = (Flatten(GetPrevious(vertex)) - point).GetNormalized();
            const FlatPoint toNext = (Flatten(GetPoint(GetNext(vertex))) - point).GetNormalized();
            // Grows with the angle between the edges: -1000000 when they lie on each other, 0 for
            // a right angle, 1000000 for straight on. Rounding makes corners equal that differ
            // only by noise.
            const double width = -std::round(1e6 * DotProduct(toPrevious, toNext));
            // Coming from the left and going up, the vectors are (-1, 0) and (0, 1) and the
            // product is -1, a left turn. Straight on counts as not turning left.
            const bool turnsLeft = CrossProduct(toPrevious, toNext) < -1e-6;
            const auto index = static_cast<std::ptrdiff_t>(corners.size());
            // In left turns the later ones lie inside, so three equal ones get 0, -1 and -2 and
            // come out as 2, 1, 0. Otherwise the earlier ones come first.
            corners.emplace_back(width, turnsLeft, turnsLeft ? -index : index);
        }
        std::ranges::sort(corners);
        Vertices sorted;
        for (const auto& corner : corners)
            sorted.push_back(vertices[static_cast<std::size_t>(std::abs(std::get<2>(corner)))]);
        return sorted;
    }

    /// Moves all that can move. A corner that holds another one must follow it less far.
    bool Separate(Vertices vertices)
    {
        constexpr int mostHalvings = 10;
        T distance = m_shift;
        // The test itself moves the point, and those that moved leave the list. The others keep
        // their order and try again with half the distance, down to 1/1024 of the shift after
        // eleven rounds.
        for (int i = 0; i <= mostHalvings && vertices.size() > 1; ++i, distance /= 2)
            std::erase_if(vertices, [&](const Vertex& vertex) { return TryShiftPoint(vertex, distance); });
        // A single one left over may stay, as the others have gone from its place.
        return vertices.size() <= 1;
    }

    bool TryShiftPoint(const Vertex& vertex, T distance)
    {
        // Tries the middle of the corner first, then directions nearer to the previous and to the
        // next edge. The first success has moved the point, so the rest must not run.
        return ShiftPoint(vertex, distance, 1, 1) || ShiftPoint(vertex, distance, 2, 1) ||
               ShiftPoint(vertex, distance, 1, 2);
    }

    /// Moves a point into its corner, unless it would then meet an edge, or its own ones would.
    bool ShiftPoint(const Vertex& vertex, T distance, T a, T b)
    {
        const Point point = GetPoint(vertex), previous = GetPrevious(vertex), next = GetPoint(GetNext(vertex));
        const Point direction =
            GetCornerDirection((previous - point).GetNormalized(), (next - point).GetNormalized(), a, b);
        // Normalizing makes the weights affect only the direction, not the length of the move.
        const Point moved = point + direction.GetNormalized() * distance;

        const FlatPoint from = Flatten(point), to = Flatten(moved);
        const FlatLine before(Flatten(previous), to), after(to, Flatten(next));
        // Points are stored as T, so the error follows its precision even though the tests run in
        // double. For float at a coordinate of 1000 this is about 0.001.
        const double rounding = 8 * std::numeric_limits<T>::epsilon() * std::max(std::abs(to.x), std::abs(to.y));
        // A shift of 0.01 demands a clearance of 0.00001 plus the rounding. As it shrinks with the
        // distance, the shorter tries aren't held to the first one's clearance.
        const double nearest = std::abs(distance) / 1000 + rounding;
        const auto isNear = [nearest](const FlatPoint& place, const FlatLine& edge)
        { return kxMinSquaredDistance::CalculateToGeometry(place, edge) <= nearest * nearest; };
        // The new edges must clear the old place, where other visits may remain. Neither the way
        // there nor the new edges may cross anything, and the new place must keep clear of the
        // other edges.
        if (isNear(from, before) || isNear(from, after) || IsMeetingEdge({from, to}, vertex) ||
            IsMeetingEdge(before, vertex) || IsMeetingEdge(after, vertex) ||
            IsAnyEdgeNear({to, to}, vertex, [&](const FlatLine& edge) { return isNear(to, edge); }))
            return false;

        auto& points = m_polyLines[vertex.polyLine].GetPoints();
        points[vertex.position] = moved;
        // The first point is the same one and must move along, or the polyline would no longer be
        // closed.
        if (vertex.position == points.size() - 1)
            points.front() = moved;
        return true;
    }

    /// Runs a test on the edges near a line, except those of a vertex.
    template <class Test>
    bool IsAnyEdgeNear(const FlatLine& line, const Vertex& vertex, const Test& test) const
    {
        // The edges that end in the vertex and in its successor are the two that move with it.
        // They would otherwise stand in the way of their own replacements.
        const Vertex next = GetNext(vertex);
        return ForItemsNear(m_edges, line.GetBoundingBox(),
                            [&](const Edge& edge)
                            {
                                const auto& [polyLine, position] = edge.end;
                                const bool isOwn = polyLine == vertex.polyLine &&
                                                   (position == vertex.position || position == next.position);
                                // The box only selects the edge. Its ends are read afresh, so that
                                // moves made before are taken into account.
                                return !isOwn && test({Flatten(GetPrevious(edge.end)), Flatten(GetPoint(edge.end))});
                            });
    }

    /// Common ends don't count.
    bool IsMeetingEdge(const FlatLine& line, const Vertex& vertex) const
    {
        const FlatPoint& a = line.GetStartPoint();
        const FlatPoint& b = line.GetEndPoint();
        return IsAnyEdgeNear(line, vertex,
                             [&](const FlatLine& edge)
                             {
                                 const FlatPoint& start = edge.GetStartPoint();
                                 const FlatPoint& end = edge.GetEndPoint();
                                 // Other visits still start or end at the old place, and edges may
                                 // share the points before and after. Such contacts existed
                                 // already and must not block the move.
                                 return a != start && a != end && b != start && b != end &&
                                        kxIsIntersect::CheckSegments(a, b, start, end);
                             });
    }

    std::vector<PolyLine>& m_polyLines;
    T m_shift;
    // Its boxes date from the construction; the current points are in m_polyLines.
    Tree m_edges;
};

} // namespace

template <class PolyLine>
bool kx2dSelfintersectionResolver::ShiftTouchingPoints(std::vector<PolyLine>& polyLines, typename PolyLine::T shift)
{
    // Works on a copy, so that a failure halfway leaves the caller's polylines as they were.
    std::vector<PolyLine> shifted = polyLines;
    // A shift of 0 leaves touching points in place and counts as success.
    if (shift != 0 && !PointSeparator<PolyLine>(shifted, shift).Run())
        return false;
    polyLines.swap(shifted);
    return true;
}

template <class PolyLine>
std::vector<PolyLine> kx2dSelfintersectionResolver::Resolve(const std::vector<PolyLine>& input,
                                                            typename PolyLine::T shift)
{
    std::vector<PolyLine> polyLines;
    // Crossings must be gone before the shift, which only takes apart points that are passed
    // several times.
    ResolveToTouching(input, polyLines);
    if (!ShiftTouchingPoints(polyLines, shift))
        throw misc::kxException(0, L"cadcam::kx2dSelfintersectionResolver::Resolve: Cannot shift touching points");
    return polyLines;
}

template <class T>
std::vector<kx2dContour<T>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<T>>& contours, T shift)
{
    // Contours without intersections come back as they are, with their original elements.
    if (!kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contours))
        return contours;
    // All contours take this way as soon as the check reports an intersection, and come back built
    // from polylines.
    return PolyLinesToContours(Resolve(PolygonizeContours(contours, T(0.01)), shift));
}

template std::vector<kx2dContour<float>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<float>>&,
                                                                               float);
template std::vector<kx2dContour<double>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<double>>&,
                                                                                double);

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template bool kx2dSelfintersectionResolver::ShiftTouchingPoints(std::vector<PolyLine>&, PolyLine::T);              \
    template std::vector<PolyLine> kx2dSelfintersectionResolver::Resolve(const std::vector<PolyLine>&, PolyLine::T);
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
