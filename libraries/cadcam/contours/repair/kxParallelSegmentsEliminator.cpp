/*
 * Thins out polylines by going greedily from the start and putting one segment in place of each
 * stretch that stays near it. BuildEliminatedPolyLine asks FindRunEnd for the next point to keep,
 * gathers iterators into the unchanged input and copies the kept points last. FindRunEnd leaves
 * the distance tests to a PointRun, made anew for each run, whose cached capsules around blocks of
 * points spare it measuring a long run point by point for each candidate end. A closed polyline
 * may then lose its start, if CanDropStart finds it inside a straight stretch.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"

#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class Point, class T>
T GetSquaredDistance(const Point& point, const Point& from, const Point& to)
{
    T t;
    Point closest;
    return kxMinSquaredDistance::CalculatePointToSegment(point, from, to, t, closest);
}

template <class Iterator, class Point, class T>
bool AreNearSegment(Iterator first, Iterator last, const Point& from, const Point& to, T tolerance)
{
    return std::all_of(first, last,
                       [&](const Point& point)
                       { return GetSquaredDistance<Point, T>(point, from, to) <= tolerance * tolerance; });
}

/// Tells whether segments from the first point of a run pass all its points near enough, without
/// measuring each of them every time: blocks that double in size are wrapped in capsules, and only
/// where a capsule comes too close to the limit its points are looked at.
template <class Point>
class PointRun
{
    using T = decltype(Point::x);

public:
    // The points aren't copied, so they must stay in place while the run is in use. AreNearSegment
    // squares the tolerance, but IsBlockNear compares plain distances; without the absolute value
    // a negative tolerance would mean two different limits.
    PointRun(const Point* points, T tolerance) : m_points(points), m_tolerance(std::abs(tolerance)) {}

    /// Whether the points before the end lie near the segment to that point. The ends are asked for in
    /// ascending order.
    bool IsNearSegmentTo(std::size_t end)
    {
        // Each full block before the end is wrapped once and kept for later ends. Smaller levels
        // go first, because Wrap takes the means of a block's halves from the level below.
        for (std::size_t level = 0; GetSize(level) <= end; ++level)
        {
            if (level == m_levels.size())
                m_levels.emplace_back();
            while ((m_levels[level].size() + 1) * GetSize(level) <= end)
                m_levels[level].push_back(Wrap(level, m_levels[level].size()));
        }
        std::size_t passed = 0;
        // One block of each level is enough, because the end is less than twice the largest size
        // in use. For an end of 100 the blocks cover points 0 to 63 and 64 to 95, the 16-point
        // level is skipped with 4 points left, and points 96 to 99 are measured singly.
        for (std::size_t level = m_levels.size(); level-- > 0;)
        {
            if (end - passed < GetSize(level))
                continue;
            if (!IsBlockNear(level, passed / GetSize(level), m_points[end]))
                return false;
            passed += GetSize(level);
        }
        return ArePointsNear(passed, end, m_points[end]);
    }

private:
    /// All points of the block lie within the radius of the axis.
    struct Block
    {
        Point mean;
        Point axisStart;
        Point axisEnd;
        T radius = 0;
    };

    static std::size_t GetSize(std::size_t level) { return std::size_t(16) << level; }

    bool ArePointsNear(std::size_t first, std::size_t last, const Point& end) const
    {
        return AreNearSegment(m_points + first, m_points + last, m_points[0], end, m_tolerance);
    }

    // The distance to a segment is convex, so along the axis it is greatest at one of the two
    // ends, and no point of the block is farther away than that plus the radius. A capsule can
    // thus only accept. Where it doesn't, the halves are tried, and at the lowest level the points
    // themselves, so a refusal rests on a measured point.
    bool IsBlockNear(std::size_t level, std::size_t index, const Point& end) const
    {
        const Block& block = m_levels[level][index];
        const T axisDistance = std::sqrt(std::max(GetSquaredDistance<Point, T>(block.axisStart, m_points[0], end),
                                                  GetSquaredDistance<Point, T>(block.axisEnd, m_points[0], end)));
        if (axisDistance + block.radius <= m_tolerance)
            return true;
        if (level == 0)
            return ArePointsNear(index * GetSize(0), (index + 1) * GetSize(0), end);
        return IsBlockNear(level - 1, 2 * index, end) && IsBlockNear(level - 1, 2 * index + 1, end);
    }

    // Sums differences from the first point instead of coordinates, which loses less precision
    // when the points lie far from the origin.
    Point GetMean(std::size_t first, std::size_t count) const
    {
        Point sum;
        for (std::size_t i = 0; i < count; ++i)
            sum += m_points[first + i] - m_points[first];
        return m_points[first] + sum / static_cast<T>(count);
    }

    // Lays an axis through the means of the two halves, shifts it to the middle of the points'
    // sideways offsets and stretches it to the outermost points along it.
    Block Wrap(std::size_t level, std::size_t index) const
    {
        const std::size_t size = GetSize(level), first = index * size;
        // Noise moves the means of both halves less than any single point.
        const Point from = level == 0 ? GetMean(first, size / 2) : m_levels[level - 1][2 * index].mean;
        const Point to = level == 0 ? GetMean(first + size / 2, size / 2) : m_levels[level - 1][2 * index + 1].mean;
        const T length = (to - from).Length();
        const Point direction = length > 0 ? (to - from) / length : Point();

        T low = 0, high = 0;
        kxBoundingBox<Point> offsets;
        for (std::size_t i = first; i < first + size; ++i)
        {
            const Point way = m_points[i] - from;
            const T along = DotProduct(way, direction);
            low = std::min(low, along);
            high = std::max(high, along);
            offsets.Extend(way - along * direction);
        }
        const Point middle = from + (offsets.min + offsets.max) * T(0.5);
        Block block{(from + to) * T(0.5), middle + low * direction, middle + high * direction};
        // The radius is measured against the finished axis, so the capsule encloses the points
        // however badly the axis fits them. It holds a square until the root is taken below.
        for (std::size_t i = first; i < first + size; ++i)
            block.radius =
                std::max(block.radius, GetSquaredDistance<Point, T>(m_points[i], block.axisStart, block.axisEnd));
        block.radius = std::sqrt(block.radius);
        return block;
    }

    const Point* m_points;
    T m_tolerance;
    std::vector<std::vector<Block>> m_levels; ///< from the smallest blocks to the largest
};

/// The tolerance bounds the squared tangent of the angle between the directions.
template <class Point, class T>
bool RunsStraightOn(const Point& before, const Point& after, T tolerance)
{
    // The difference between dot * dot and product, divided by dot * dot, is the squared tangent.
    // Directions (2, 0) and (3, 0.3) give 36 and 36.36: 0.36 / 36 is 0.01, which a tolerance of
    // 0.02 accepts and 0.005 refuses.
    const T dot = DotProduct(before, after);
    const T product = before.SquaredLength() * after.SquaredLength();
    T bound = dot * dot;
    if constexpr (std::is_same_v<T, float>)
    {
        // For float the bound becomes the next power of two above the larger value, 64 for 36.36,
        // which leaves more room for rounding.
        int exponent;
        std::frexp(std::max(bound, product), &exponent);
        bound = std::ldexp(T(1), exponent);
    }
    // A path that turns back on itself has just as small a tangent; the sign of the dot product
    // rules it out.
    return dot > 0 && std::abs(dot * dot - product) <= bound * tolerance;
}

/// Of a closed polyline that keeps these of its points. What one segment in place of the first and the
/// last would leave out must be near it.
template <class Points, class T>
bool CanDropStart(const Points& points, const std::vector<typename Points::const_iterator>& kept, T tolerance)
{
    // Closed means here that the first and last points are exactly equal. With three kept points
    // both neighbours are the same one, the directions are opposed, and RunsStraightOn refuses.
    if (kept.size() < 3 || !(*kept.front() == *kept.back()))
        return false;
    const auto before = kept[kept.size() - 2], after = kept[1];
    return RunsStraightOn(*kept.back() - *before, *after - *kept.front(), tolerance) &&
           AreNearSegment(before, points.end(), *before, *after, tolerance) &&
           AreNearSegment(points.begin(), after, *before, *after, tolerance);
}

} // namespace

// The last iterator is read as the end of the segment, so it can't be the end of the container.
template <class Iterator, class T>
bool kxParallelSegmentsEliminator::AreAllPointsNearSegment(Iterator first, Iterator last, T tolerance)
{
    return AreNearSegment(first, last, *first, *last, tolerance);
}

// Stops at the first end that fails, even if a later one would do. The point right after the start
// needs no test, so a start before the last point always yields a later one, and the caller's loop
// ends.
template <class PolyLine>
auto kxParallelSegmentsEliminator::FindRunEnd(const PolyLine& polyLine, PointIterator<PolyLine> start,
                                              ScalarOf<PolyLine> tolerance, const Observer& observer,
                                              const ProgressRange& progressRange) -> PointIterator<PolyLine>
{
    const auto& points = polyLine.GetPoints();
    const auto last = points.end() - 1;
    PointRun run(&*start, tolerance);
    for (auto end = start + 1; end < last; ++end)
    {
        if (observer)
        {
            // The point with index 49 of 100, in the range from 0.5 to 1, reports 0.5 + 50 * 0.5 /
            // 100 = 0.75.
            const auto position = static_cast<double>(end + 1 - points.begin());
            observer->SetProgress(progressRange.first + position * (progressRange.second - progressRange.first) /
                                                            static_cast<double>(points.size()));
        }
        if (!run.IsNearSegmentTo(static_cast<std::size_t>(end + 1 - start)))
            return end;
    }
    return last;
}

template <class PolyLine>
PolyLine kxParallelSegmentsEliminator::BuildEliminatedPolyLine(const PolyLine& polyLine, ScalarOf<PolyLine> tolerance,
                                                               bool keepStartPoint, const Observer& observer,
                                                               const ProgressRange& progressRange)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() < 3)
        return polyLine;

    std::vector kept{points.begin()};
    for (auto point = points.begin(); point + 1 != points.end();)
    {
        point = FindRunEnd(polyLine, point, tolerance, observer, progressRange);
        // A run that ends where the last kept point already lies adds nothing, though the next run
        // starts from there. The final point replaces the last kept one, so that the result ends
        // exactly where the input does; the start itself isn't replaced.
        if (!DoPointsCoincide(*kept.back(), *point))
            kept.push_back(point);
        else if (kept.size() > 1 && point + 1 == points.end())
            kept.back() = point;
    }
    if (kept.size() == 1)
    {
        // Each run ended in a point that coincides with the start. A closed polyline this small is
        // left whole.
        if (polyLine.IsClosed())
            return polyLine;
        if (!DoPointsCoincide(points.front(), points.back()))
            kept.push_back(points.end() - 1);
    }
    if (!keepStartPoint && CanDropStart(points, kept, tolerance))
    {
        // Kept points A B C D A become B C D B, closed in exactly one point again.
        kept.erase(kept.begin());
        kept.back() = kept.front();
    }

    PolyLine result;
    result.Reserve(kept.size());
    for (const auto& point : kept)
        result.GetPoints().push_back(*point);
    return result;
}

template <class PolyLine>
void kxParallelSegmentsEliminator::EliminateOnPolyLine(PolyLine& polyLine, ScalarOf<PolyLine> tolerance,
                                                       bool keepStartPoint, Observer observer)
{
    polyLine = BuildEliminatedPolyLine(polyLine, tolerance, keepStartPoint, observer, {0, 1});
}

template <class PolyLine>
void kxParallelSegmentsEliminator::EliminateOnPolyLines(std::vector<PolyLine>& polyLines, ScalarOf<PolyLine> tolerance,
                                                        bool keepStartPoint, Observer observer)
{
    // Each polyline gets an equal share whatever its size: the second of four reports between 0.25
    // and 0.5.
    const auto count = static_cast<double>(polyLines.size());
    for (std::size_t i = 0; i < polyLines.size(); ++i)
    {
        const auto before = static_cast<double>(i);
        polyLines[i] = BuildEliminatedPolyLine(polyLines[i], tolerance, keepStartPoint, observer,
                                               {before / count, (before + 1) / count});
    }
}

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template void kxParallelSegmentsEliminator::EliminateOnPolyLine(PolyLine&, ScalarOf<PolyLine>, bool, Observer);    \
    template void kxParallelSegmentsEliminator::EliminateOnPolyLines(std::vector<PolyLine>&, ScalarOf<PolyLine>, bool, \
                                                                     Observer);                                        \
    template PolyLine kxParallelSegmentsEliminator::BuildEliminatedPolyLine(const PolyLine&, ScalarOf<PolyLine>, bool, \
                                                                            const Observer&, const ProgressRange&);    \
    template auto kxParallelSegmentsEliminator::FindRunEnd(const PolyLine&, PointIterator<PolyLine>,                   \
                                                           ScalarOf<PolyLine>, const Observer&, const ProgressRange&)  \
        ->PointIterator<PolyLine>;                                                                                     \
    template bool kxParallelSegmentsEliminator::AreAllPointsNearSegment(PointIterator<PolyLine>,                       \
                                                                        PointIterator<PolyLine>, ScalarOf<PolyLine>);
// The templates are defined in this source file, so another type of polyline needs a line here
// before other files can use it.
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<float>)
KX_INSTANTIATE(kx3dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
