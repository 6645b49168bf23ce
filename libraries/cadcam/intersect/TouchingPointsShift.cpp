/*
 * Frees polylines and contours of self-intersections, then pulls apart the vertices that still
 * share a place. Contours that need it are first turned into polylines, resolved as such and
 * converted back. The shifting step collects the shared places, walks over the vertices lying
 * there and moves each coinciding pair into its corners. A move counts only if the new edges cross
 * no polyline; otherwise it is undone and another direction tried. Polylines must be closed, with
 * the first point repeated at the end, and both copies are kept equal throughout.
 */
#include "cadcam/intersect/ResolverGraph.h"
#include "cadcam/intersect/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/kx2dSelfintersectionResolver.h"
#include "cadcam/intersect/kxIntersectionTests.h"
#include "cadcam/intersect/kxLineRayIntersection.h"
#include "cadcam/intersect/kxSegmentIntersection.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <set>
#include <utility>

namespace cadcam
{

namespace
{

// Only x and y count, so vertices of a spatial polyline that lie above each other share a place.
// The pair also supplies the ordering that std::set needs.
template <class Point>
auto GetPlace(const Point& point)
{
    return std::pair(point.x, point.y);
}

/// Whether a parameter lies inside a segment, clear of its ends.
template <class T>
bool IsInside(T parameter)
{
    constexpr T margin = GeometryConstants<T>::relativeTolerance;
    return parameter - margin > 0 && parameter < 1 - margin;
}

/// The closing point of a polyline stands for the same vertex as the first one.
template <class Point>
void SetClosedPolyLinePoint(std::vector<Point>& points, std::size_t position, const Point& value)
{
    if (position == 0 || position == points.size() - 1)
        points.front() = points.back() = value;
    else
        points[position] = value;
}

template <class T, class Point>
bool IsSegmentCrossingPolyLine(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const std::vector<Point>& points)
{
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint2d<T> start = GetXY(points[i - 1]);
        const kxTPoint2d<T> end = GetXY(points[i]);
        // A hit at either end of a-b is ignored. The caller passes a vertex of this very polyline
        // as one end, which would otherwise always be reported.
        if (kxIsIntersect::CheckSegments(a, b, start, end) &&
            IsInside(kxIsIntersect::GetSegmentsIntersectionParameter(a, b, start, end)))
            return true;
    }
    return false;
}

template <class T, class Point>
bool IsCrossingFree(const kx2dLine<T>& edge, const std::vector<Point>& points)
{
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint2d<T> start = GetXY(points[i - 1]);
        const kxTPoint2d<T> end = GetXY(points[i]);
        T onEdge, onSegment;
        // The box test comes first to spare the costlier computation. The two parameters are read
        // only after the call has succeeded. Both must be inside, so edges that merely share a
        // vertex, as neighbours do, don't count as crossing.
        if (edge.GetBoundingBox().Overlaps({start, end}) &&
            kxIsIntersect::GetLinesIntersectionParameters<T>(edge, kx2dLine<T>(start, end), onEdge, onSegment) &&
            IsInside(onEdge) && IsInside(onSegment))
            return false;
    }
    return true;
}

/// The direction into the corner of two edges, given by unit vectors along them. Where one edge
/// continues the other, to the right.
template <class T>
kxTPoint2d<T> GetCornerDirection(const kxTPoint2d<T>& toPrevious, const kxTPoint2d<T>& toNext, T a, T b)
{
    if ((toPrevious + toNext).SquaredLength() <= T(1e-12))
        return {toNext.y, -toNext.x};
    // Equal weights on unit vectors give the bisector; a larger a leans towards the previous
    // vertex, a larger b towards the next.
    return toPrevious * a + toNext * b;
}
template <class T>
kxTPoint3d<T> GetCornerDirection(const kxTPoint3d<T>& toPrevious, const kxTPoint3d<T>& toNext, T a, T b)
{
    // The sideways step for a straight run stays level: its height is 0.
    if ((toPrevious + toNext).SquaredLength() <= T(1e-12))
        return {toNext.y, -toNext.x, 0};
    return toPrevious * a + toNext * b;
}

/// Moves a point into its corner. False, with the point anywhere, when an edge would then cross one of
/// the polylines.
template <class PolyLine, class T>
bool ShiftPoint(std::vector<PolyLine>& polyLines, std::size_t index, std::size_t position, T shift, T a, T b)
{
    using Point = typename PolyLine::Point;
    std::vector<Point>& points = polyLines[index].GetPoints();
    const std::size_t last = points.size() - 1;
    // Copies, not references: the vertex is overwritten below while its old place and its
    // neighbours are still needed.
    const Point point = points[position];
    // The first and last points are one vertex, so the neighbours skip the duplicate. In a square
    // of 5 points, position 0 has point 3 before it and position 4 has point 1 after it.
    const Point previous = points[position == 0 ? last - 1 : position - 1];
    const Point next = points[position == last ? 1 : position + 1];
    const Point direction =
        GetCornerDirection((previous - point).GetNormalized(), (next - point).GetNormalized(), a, b);
    // The direction is brought to unit length, so the vertex travels exactly by the shift whatever
    // the weights; a negative shift moves it out of the corner.
    const Point moved = point + direction.GetNormalized() * shift;
    // Checked while the polyline still has its old shape: the way to the new place must not pass
    // through another part of it.
    if (IsSegmentCrossingPolyLine<T>(GetXY(moved), GetXY(point), points))
        return false;
    SetClosedPolyLinePoint(points, position, moved);
    // A point that slides along its own edge stays in touch.
    if (kxIsIntersect::IsPointOnPolyLine(GetXY(point), kx2dPolyLine<T>({GetXY(previous), GetXY(moved), GetXY(next)})))
        return false;
    // The two edges that changed are tested against all polylines, their own included, which
    // already holds the moved vertex.
    const kx2dLine<T> before(GetXY(previous), GetXY(moved)), after(GetXY(moved), GetXY(next));
    return std::all_of(polyLines.begin(), polyLines.end(),
                       [&](const PolyLine& polyLine) {
                           return IsCrossingFree(before, polyLine.GetPoints()) &&
                                  IsCrossingFree(after, polyLine.GetPoints());
                       });
}

template <class PolyLine, class T>
bool TryShiftPoint(std::vector<PolyLine>& polyLines, std::size_t index, std::size_t position, T shift)
{
    // The bisector is tried first, then directions leaning to one edge. For unit vectors (1,0) and
    // (0,1) these are (1,1), (2,1) and (1,2).
    constexpr T weights[][2] = {{1, 1}, {2, 1}, {1, 2}};
    auto& points = polyLines[index].GetPoints();
    const auto before = points[position];
    for (const auto& [a, b] : weights)
    {
        if (ShiftPoint(polyLines, index, position, shift, a, b))
            return true;
        // A failed attempt may have left the vertex moved, so it is put back before the next one
        // and before giving up.
        SetClosedPolyLinePoint(points, position, before);
    }
    return false;
}

/// The places that more than one vertex takes.
template <class PolyLine>
auto GetTouchingPlaces(const std::vector<PolyLine>& polyLines)
{
    using T = typename PolyLine::T;
    std::set<std::pair<T, T>> places, touching;
    // Counting starts at 1 because the first point returns as the last; from 0, every closed
    // polyline would seem to touch itself.
    for (const PolyLine& polyLine : polyLines)
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            if (const auto place = GetPlace(polyLine.GetPoints()[i]); !places.insert(place).second)
                touching.insert(place);
    return touching;
}

/// A point of one of the polylines.
struct Vertex
{
    std::size_t polyLine;
    std::size_t position;
};

/// Moves two vertices in one place apart, each into its corner if it can. False when neither can.
template <class PolyLine, class T>
bool Separate(std::vector<PolyLine>& polyLines, const Vertex& a, const Vertex& b, T shift)
{
    const auto& points = polyLines[a.polyLine].GetPoints();
    auto& others = polyLines[b.polyLine].GetPoints();
    // Copied before anything moves. If both vertices land on the same spot, the second returns
    // here and the first alone stays moved.
    const auto place = points[a.position];
    const bool isFirstMoved = TryShiftPoint(polyLines, a.polyLine, a.position, shift);
    // Tried even when the first has moved, and tested against the polylines with that move already
    // in them.
    const bool isSecondMoved = TryShiftPoint(polyLines, b.polyLine, b.position, shift);
    // Both may have gone the same way.
    if (points[a.position] == others[b.position])
        SetClosedPolyLinePoint(others, b.position, place);
    return isFirstMoved || isSecondMoved;
}

} // namespace

// Returns false as soon as one pair can't be separated; the polylines then keep the shifts made so
// far.
template <class PolyLine>
bool kx2dSelfintersectionResolver::ShiftTouchingPoints(std::vector<PolyLine>& polyLines, typename PolyLine::T shift)
{
    // A zero shift leaves touching points as they are and counts as success.
    if (shift == 0)
        return true;
    auto touching = GetTouchingPlaces(polyLines);
    for (std::size_t i = 0; i < polyLines.size(); ++i)
        for (std::size_t p = 0; p < polyLines[i].GetPoints().size(); ++p)
        {
            // A reference on purpose: once a shift moves the vertex, the comparisons below use its
            // new place. It stays valid because shifts assign points and don't resize the lists.
            const auto& point = polyLines[i].GetPoints()[p];
            if (!touching.contains(GetPlace(point)))
                continue;
            for (std::size_t j = i; j < polyLines.size(); ++j)
            {
                const auto& others = polyLines[j].GetPoints();
                // The ends of a polyline are one point.
                const std::size_t first = j > i ? 0 : p == 0 ? others.size() : p + 1;
                for (std::size_t q = first; q < others.size(); ++q)
                    if (point == others[q] && !Separate(polyLines, {i, p}, {j, q}, shift))
                        return false;
            }
            // The vertex may have moved, so its present place is added for later vertices that lie
            // there to be looked at as well.
            touching.insert(GetPlace(point));
        }
    return true;
}

template <class PolyLine>
std::vector<PolyLine> kx2dSelfintersectionResolver::Resolve(const std::vector<PolyLine>& input,
                                                            typename PolyLine::T shift)
{
    // The work is done on a separate list, so the input survives a failure.
    std::vector<PolyLine> polyLines;
    ResolveToTouching(input, polyLines);
    if (!ShiftTouchingPoints(polyLines, shift))
        throw misc::kxException(0, L"cadcam::kx2dSelfintersectionResolver::Resolve: Cannot shift touching points");
    return polyLines;
}

template <class T>
std::vector<kx2dContour<T>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<T>>& contours, T shift)
{
    // Contours free of self-intersections come back unchanged, without the detour through
    // polylines.
    if (!kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contours))
        return contours;
    return PolyLinesToContours(Resolve(PolygonizeContours(contours, T(0.01)), shift));
}

template std::vector<kx2dContour<float>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<float>>&,
                                                                               float);
template std::vector<kx2dContour<double>> kx2dSelfintersectionResolver::Resolve(const std::vector<kx2dContour<double>>&,
                                                                                double);

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template bool kx2dSelfintersectionResolver::ShiftTouchingPoints(std::vector<PolyLine>&, PolyLine::T);              \
    template std::vector<PolyLine> kx2dSelfintersectionResolver::Resolve(const std::vector<PolyLine>&, PolyLine::T);
// The template bodies are visible only in this source, so a further polyline type needs its own
// line here or it won't link.
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
