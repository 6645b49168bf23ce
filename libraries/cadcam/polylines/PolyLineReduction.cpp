/*
 * Thins out a polyline by splitting it again and again at the point farthest from the chord of a
 * range. FindKeptPoints only marks points and CopyKeptPoints builds the result from the marks, so
 * the points that stay keep their exact coordinates. The two public functions share both steps and
 * differ in precision and in what they do at the closing point.
 */
#include "cadcam/polylines/PolyLineReduction.h"

#include "cadcam/measure/kxMinSquaredDistance.h"

#include <vector>

namespace cadcam
{

namespace
{

// Needs at least one point; both callers see to that. Ranges still to be split wait on a stack of
// their own, so a long polyline causes no deep recursion.
template <class T>
std::vector<bool> FindKeptPoints(const std::vector<kxTPoint2d<T>>& points, T tolerance)
{
    struct Range
    {
        std::size_t first;
        std::size_t last;
    };
    std::vector<bool> kept(points.size());
    kept.front() = kept.back() = true;
    std::vector<Range> ranges{{0, points.size() - 1}};
    while (!ranges.empty())
    {
        const Range range = ranges.back();
        ranges.pop_back();
        T largest = tolerance * tolerance;
        // The last index stands for no point found, since the loop ends before it.
        std::size_t farthest = range.last;
        for (std::size_t i = range.first + 1; i < range.last; ++i)
        {
            T t;
            kxTPoint2d<T> closest;
            const T squaredDistance = kxMinSquaredDistance::CalculatePointToSegment(points[i], points[range.first],
                                                                                    points[range.last], t, closest);
            if (squaredDistance > largest)
            {
                largest = squaredDistance;
                farthest = i;
            }
        }
        if (farthest == range.last)
            continue;
        kept[farthest] = true;
        ranges.push_back({range.first, farthest});
        ranges.push_back({farthest, range.last});
    }
    return kept;
}

template <class T>
kx2dPolyLine<T> CopyKeptPoints(const kx2dPolyLine<T>& polyLine, const std::vector<bool>& kept)
{
    kx2dPolyLine<T> result;
    for (std::size_t i = 0; i < kept.size(); ++i)
        if (kept[i])
            AddPointIfDistinct(result, polyLine.GetPoints()[i]);
    return result;
}

} // namespace

template <class T>
kx2dPolyLine<T> ReducePolyLine(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    std::vector<bool> kept(polyLine.GetPoints().size(), true);
    if (kept.size() >= 3 && !(tolerance < 0))
    {
        // The copy in double only decides which points stay; the result takes them from the
        // polyline itself, without rounding.
        std::vector<kxTPoint2d<double>> points;
        points.reserve(kept.size());
        for (const kxTPoint2d<T>& point : polyLine.GetPoints())
            points.emplace_back(point.x, point.y);
        kept = FindKeptPoints<double>(points, tolerance);
    }
    kx2dPolyLine<T> result = CopyKeptPoints(polyLine, kept);

    auto& points = result.GetPoints();
    if (points.size() < 3 || !result.IsClosed())
        return result;
    const kxTPoint2d<T> lastEdge = points.back() - points[points.size() - 2];
    const kxTPoint2d<T> firstEdge = points[1] - points[0];
    // Compares the edges as vectors, so length counts as well as direction: (1, 0) and (5, 0) are
    // in line but differ by 4, and with tolerance 1 the point stays.
    if ((lastEdge - firstEdge).SquaredLength() <= tolerance * tolerance)
    {
        // The closing point is stored at both ends, so both copies go and the new first point is
        // repeated: a b c d a becomes b c d b.
        points.pop_back();
        points.erase(points.begin());
        AddPointIfDistinct(result, points.front());
    }
    return result;
}

template <class T>
kx2dPolyLine<T> ReducePolyLineIteratively(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    if (polyLine.GetPoints().empty())
        return {};
    return CopyKeptPoints(polyLine, FindKeptPoints(polyLine.GetPoints(), tolerance));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dPolyLine<T> ReducePolyLine(const kx2dPolyLine<T>&, T);                                                \
    template kx2dPolyLine<T> ReducePolyLineIteratively(const kx2dPolyLine<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
