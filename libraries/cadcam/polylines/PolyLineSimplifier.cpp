#include "cadcam/polylines/PolyLineSimplifier.h"

#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/DirectionCone.h"
#include "cadcam/polylines/PolyLineSpikes.h"

#include <algorithm>
#include <array>

namespace cadcam
{

namespace
{

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

template <class T>
bool IsNearSegment(const kxTPoint2d<T>& point, const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, T tolerance)
{
    T t;
    kxTPoint2d<T> closest;
    return std::sqrt(kxMinSquaredDistance::CalculatePointToSegment(point, from, to, t, closest)) <=
           tolerance + epsilon<T>;
}

/// Extends a segment from a point over as many of the following points as stay near it.
template <class T>
class SegmentReach
{
public:
    SegmentReach(const std::vector<kxTPoint2d<T>>& points, std::size_t first, T tolerance)
        : m_points(points), m_first(first), m_tolerance(tolerance)
    {
    }

    /// Whether all points from the first one to before the end are near the segment between them. The
    /// ends are asked for in order, each after the one before it was found to be reached.
    bool Reaches(std::size_t end)
    {
        const kxTPoint2d<T> way = m_points[end] - m_points[m_first];
        const T length = way.Length();
        const bool passesAll = !m_hasCone || (CrossProduct(m_right, way) >= 0 && CrossProduct(way, m_left) >= 0);
        // A segment that comes back ends before some of the points that lie in its direction.
        const auto beyond = std::ranges::upper_bound(m_passed, length, {}, &PassedPoint::distance);
        const auto isNear = [&](const PassedPoint& point) { return IsNear(point.index, end); };
        // The edges of the cone are rounded; where they say no the points themselves decide.
        if (passesAll ? !std::all_of(beyond, m_passed.end(), isNear) : !IsNearAll(end))
            return false;
        if (length > m_tolerance + epsilon<T>)
        {
            m_passed.insert(beyond, {length, end});
            Narrow(way, length);
        }
        return true;
    }

private:
    struct PassedPoint
    {
        T distance; ///< from the first point
        std::size_t index;
    };

    bool IsNear(std::size_t point, std::size_t end) const
    {
        return IsNearSegment(m_points[point], m_points[m_first], m_points[end], m_tolerance);
    }

    bool IsNearAll(std::size_t end) const
    {
        return std::ranges::all_of(m_passed, [&](const PassedPoint& point) { return IsNear(point.index, end); });
    }

    /// Leaves the directions that pass the point near enough.
    void Narrow(const kxTPoint2d<T>& way, T length)
    {
        const kxTPoint2d<T> unit = way / length;
        const kxTPoint2d<T> across(-unit.y, unit.x);
        const T sine = (m_tolerance + epsilon<T>) / length;
        const T cosine = std::sqrt(1 - sine * sine);
        const kxTPoint2d<T> left = cosine * unit + sine * across;
        const kxTPoint2d<T> right = cosine * unit - sine * across;
        if (!m_hasCone || CrossProduct(m_left, left) < 0)
            m_left = left;
        if (!m_hasCone || CrossProduct(m_right, right) > 0)
            m_right = right;
        m_hasCone = true;
    }

    const std::vector<kxTPoint2d<T>>& m_points;
    std::size_t m_first;
    T m_tolerance;
    bool m_hasCone = false;
    kxTPoint2d<T> m_left;
    kxTPoint2d<T> m_right;
    std::vector<PassedPoint> m_passed; ///< the farthest last; none that the first point covers itself
};

/// Walks along the points with segments that reach as far as a cone of directions allows, and chooses
/// each vertex among ten places in the disc about the point where the last segment ended.
template <class T>
class ConeWalk
{
public:
    ConeWalk(const kx2dPolyLine<T>& polyLine, T tolerance)
        : m_points(polyLine.GetPoints()), m_isClosed(polyLine.IsClosed()), m_tolerance(tolerance),
          m_marks(MarkSpikes(polyLine, m_tolerances, tolerance)), m_last(m_points.size() - 1)
    {
    }

    std::optional<kx2dPolyLine<T>> Run()
    {
        for (std::size_t step = 0; step <= 5 * m_points.size(); ++step)
        {
            if (m_current == 0)
                SetFirstCorners();
            m_best = {};
            if (TryCandidates())
                return std::move(m_result);
            if (!(m_best.isFound ? Advance() : StepBack()))
                return std::nullopt;
        }
        return std::nullopt;
    }

private:
    using Point = kxTPoint2d<T>;

    /// A segment from a place near the current point.
    struct Segment
    {
        bool isFound = false;
        Point start;
        std::size_t end = 0;
        DirectionCone<T> cone;
    };

    void SetFirstCorners()
    {
        const Point edge = m_points[1] - m_points[0];
        const Point offset = m_tolerances[0] * Point(-edge.y, edge.x).GetNormalized();
        m_corners = {m_points[0] + offset, m_points[0] - offset, m_points[0] + offset, m_points[0] - offset};
    }

    std::array<Point, 10> GetCandidates() const
    {
        const auto& c = m_corners;
        const auto middle = [](const Point& a, const Point& b) { return (a + b) * T(0.5); };
        return {c[0],
                c[1],
                c[2],
                c[3],
                middle(c[1], c[0]),
                middle(c[3], c[2]),
                middle(c[2], c[0]),
                middle(c[3], c[0]),
                middle(c[1], c[2]),
                middle(c[3], c[1])};
    }

    /// True when the walk is over and the result complete.
    bool TryCandidates()
    {
        auto& result = m_result.GetPoints();
        // Where the polyline closes, and at a marked point, there is only one place for the vertex.
        std::array<Point, 10> candidates = GetCandidates();
        std::size_t count = candidates.size();
        if (m_current == m_last && m_isClosed)
        {
            candidates[0] = result.front();
            count = 1;
        }
        if (m_marks[m_current])
        {
            candidates[0] = m_points[m_current];
            count = 1;
        }
        for (std::size_t i = 0; i < count; ++i)
        {
            const Point& start = candidates[i];
            if (!result.empty() && !IsLastSegmentNear(start))
                continue;
            if (m_current == m_last)
            {
                Finish(start);
                return true;
            }
            if (!TryStart(start))
                return true;
        }
        return false;
    }

    /// Whether the last segment still passes the points that it covers when it ends here.
    bool IsLastSegmentNear(const Point& end) const
    {
        for (std::size_t i = m_starts.back(); i <= m_current; ++i)
            if (!IsNearSegment(m_points[i], m_result.GetPoints().back(), end, m_tolerance))
                return false;
        return true;
    }

    /// False when a whole closed polyline lies near the start and has become one point.
    bool TryStart(const Point& start)
    {
        const auto& result = m_result.GetPoints();
        std::size_t end = m_current + 1;
        while (end != m_last && !m_marks[end] && IsPointWithinDistance(m_points[end], start, m_tolerance))
            ++end;
        Point way = m_points[end] - start;
        if (end == m_last && m_isClosed)
        {
            if (result.empty())
            {
                m_result.GetPoints().push_back(m_points[end]);
                return false;
            }
            way = result.front() - start;
        }
        const T distance = way.Length();
        const bool isAtPoint = distance < T(1e-10);
        Segment segment{true, start, end,
                        MakeTangentCone(start, way, isAtPoint ? 0 : std::min<T>(1, m_tolerances[end] / distance))};
        if (!(end != m_last && m_marks[end] && isAtPoint))
            --segment.end;

        while (!(m_marks[segment.end] && segment.end != m_current) &&
               NarrowCone(segment.cone, m_points[segment.end + 1], m_tolerances[segment.end + 1]))
            if (++segment.end == m_last)
                break;
        if (segment.end == m_last && m_isClosed && !result.empty() && !IsInsideCone(segment.cone, result.front()) &&
            !IsPointWithinDistance(result.front(), start, m_tolerance))
            --segment.end;
        TakeIfBetter(segment);
        return true;
    }

    void TakeIfBetter(const Segment& segment)
    {
        const auto getOffset = [this](const Segment& of) { return (of.start - m_points[m_current]).Length(); };
        if (!m_best.isFound || segment.end > m_best.end ||
            (segment.end == m_best.end && getOffset(segment) < getOffset(m_best) - epsilon<T>))
            m_best = segment;
    }

    bool Advance()
    {
        const bool isMoving = !(m_points[m_current] == m_points[m_best.end]);
        if (!isMoving)
            m_corners.fill(m_points[m_current]);
        else if (!SetCorners(m_best.cone, m_best.end))
            return false;
        m_previousCone = m_best.cone;
        m_starts.push_back(m_current);
        m_current = m_best.end;
        AddPointIfDistinct(m_result, m_best.start);
        return true;
    }

    /// The last segment reached too far for a vertex at its end.
    bool StepBack() { return m_current > 0 && SetCorners(m_previousCone, --m_current); }

    bool SetCorners(const DirectionCone<T>& cone, std::size_t end)
    {
        // A segment that starts in the very point that it should reach has no direction.
        if (cone.edge1 == Point() || cone.edge2 == Point() || cone.apex == m_points[end])
            return false;
        const auto crossings = CrossConeWithDisc(cone, m_points[end], m_tolerances[end]);
        m_corners = {crossings[0].entry, crossings[0].exit, crossings[1].entry, crossings[1].exit};
        return crossings[0].Exists() && crossings[1].Exists();
    }

    void Finish(const Point& end)
    {
        if (!m_isClosed)
            AddPointIfDistinct(m_result, end);
        else if (m_result.GetPoints().size() >= 2)
            m_result.Close();
    }

    const std::vector<Point>& m_points;
    bool m_isClosed;
    T m_tolerance;
    std::vector<T> m_tolerances;
    std::vector<bool> m_marks;
    std::size_t m_last;

    std::size_t m_current = 0;
    std::array<Point, 4> m_corners;
    DirectionCone<T> m_previousCone;
    std::vector<std::size_t> m_starts; ///< of the accepted segments
    Segment m_best;
    kx2dPolyLine<T> m_result;
};

/// With the middle of every segment.
template <class T>
kx2dPolyLine<T> Densify(const kx2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    kx2dPolyLine<T> dense;
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        AddPointIfDistinct(dense, points[i]);
        if (i + 1 < points.size())
            AddPointIfDistinct(dense, points[i] + (points[i + 1] - points[i]) * T(0.5));
    }
    return dense;
}

} // namespace

template <class T>
void SimplifyPolyLine(kx2dPolyLine<T>& polyLine, T tolerance)
{
    if (polyLine.GetPoints().size() < 4)
        return;
    std::optional<kx2dPolyLine<T>> result;
    if (tolerance > T(1e-9))
        // Of up to three points none is marked, so the cones would move the ends.
        if (const kx2dPolyLine<T> dense = Densify(polyLine); dense.GetPoints().size() > 3)
            result = SimplifyPolyLineByCones(dense, tolerance);
    if (!result)
        result = SimplifyPolyLineByVertices(polyLine, tolerance);
    polyLine = std::move(*result);
}

template <class T>
std::optional<kx2dPolyLine<T>> SimplifyPolyLineByCones(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    if (polyLine.GetPoints().size() <= 2)
        return polyLine;
    return ConeWalk<T>(polyLine, tolerance).Run();
}

template <class T>
kx2dPolyLine<T> SimplifyPolyLineByVertices(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() < 3)
        return polyLine;
    if (!(tolerance > 0))
        tolerance = 0;
    std::vector<T> pointTolerances;
    const std::vector<bool> marks = MarkSpikes(polyLine, pointTolerances, tolerance);

    kx2dPolyLine<T> result;
    const std::size_t last = points.size() - 1;
    for (std::size_t start = 0; start != last;)
    {
        AddPointIfDistinct(result, points[start]);
        SegmentReach<T> reach(points, start, tolerance);
        std::size_t end = start + 1;
        reach.Reaches(end);
        while (end != last && !marks[end] && reach.Reaches(end + 1))
            ++end;
        start = end;
    }
    if (!polyLine.IsClosed())
        AddPointIfDistinct(result, points[last]);
    else if (result.GetPoints().size() >= 2)
        result.Close();
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void SimplifyPolyLine(kx2dPolyLine<T>&, T);                                                               \
    template std::optional<kx2dPolyLine<T>> SimplifyPolyLineByCones(const kx2dPolyLine<T>&, T);                        \
    template kx2dPolyLine<T> SimplifyPolyLineByVertices(const kx2dPolyLine<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
