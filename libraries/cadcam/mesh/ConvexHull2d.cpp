/*
 * Builds convex hulls by sorting the points by x, then y, and walking them once forwards for the
 * lower half and once backwards for the upper. Both walks use BuildChain, and the halves share
 * their two extreme points. ConvexHullPolyLine joins them to a closed outline. MinAreaRectangle
 * expects such halves and searches the directions of their edges for the smallest enclosing
 * rectangle.
 */
#include "cadcam/mesh/ConvexHull2d.h"

#include "cadcam/mesh/kxMeshArrays.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace cadcam
{

namespace
{

template <class T>
bool IsLexicographicallyLess(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return std::tie(a.x, a.y) < std::tie(b.x, b.y);
}

/// Positive for a turn to the left.
template <class T>
T OrientationCross(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c)
{
    return CrossProduct(b - a, c - a);
}

// Drops the last point as long as it doesn't make a strict left turn towards the next one, so
// points on a straight line and repeated points go too. For (0, 0), (1, 0), (2, 0), (2, 1) the
// third point removes the second, and the chain ends as (0, 0), (2, 0), (2, 1). Input must be
// sorted, forwards or backwards.
template <class T, class Iterator>
void BuildChain(Iterator first, Iterator last, std::vector<kxTPoint2d<T>>& chain)
{
    chain.clear();
    for (; first != last; ++first)
    {
        while (chain.size() > 1 && OrientationCross(chain[chain.size() - 2], chain.back(), *first) <= 0)
            chain.pop_back();
        chain.push_back(*first);
    }
}

template <class T>
kxTPoint2d<T> TurnLeft(const kxTPoint2d<T>& vector)
{
    return {-vector.y, vector.x};
}

template <class T>
kxMinAreaRectangle<T> GetRectangle(const std::vector<kxTPoint2d<T>>& hull, kxTPoint2d<T> axis)
{
    // Quarter turns describe the same rectangle with its sides renamed, so the axis can be brought
    // into the first quadrant. Three turns suffice: (0, 1) becomes (-1, 0), (0, -1) and then (1,
    // 0).
    for (int turn = 0; turn < 3 && !(axis.x > 0 && axis.y >= 0); ++turn)
        axis = TurnLeft(axis);
    const kxTPoint2d<T> other = TurnLeft(axis);
    kx2dBoundingBox<T> box;
    for (const kxTPoint2d<T>& point : hull)
        box.Extend(kxTPoint2d<T>(DotProduct(point, axis), DotProduct(point, other)));
    // The box is measured in coordinates along the two axes. Multiplying its least values by the
    // axes brings the corner back into the plane.
    return {axis, other, axis * box.min.x + other * box.min.y, box.GetSizeX(), box.GetSizeY()};
}

} // namespace

template <class T>
void ConvexHullChains(const std::vector<kxTPoint2d<T>>& points, std::vector<kxTPoint2d<T>>& lower,
                      std::vector<kxTPoint2d<T>>& upper)
{
    // Must come before sorting: NaN would break the strict order that std::sort requires.
    for (const kxTPoint2d<T>& point : points)
        CheckFinite(kxTPoint3d<T>(point.x, point.y, 0));
    std::vector<kxTPoint2d<T>> sorted = points;
    std::sort(sorted.begin(), sorted.end(), IsLexicographicallyLess<T>);
    BuildChain(sorted.begin(), sorted.end(), lower);
    BuildChain(sorted.rbegin(), sorted.rend(), upper);
}

template <class T>
void ConvexHullPolyLine(const std::vector<kxTPoint2d<T>>& points, kx2dPolyLine<T>& hull)
{
    std::vector<kxTPoint2d<T>> chains[2];
    ConvexHullChains(points, chains[0], chains[1]);
    kx2dPolyLine<T> result;
    auto& outline = result.GetPoints();
    // The halves meet at shared points, which would otherwise appear twice in a row.
    for (const auto& chain : chains)
        for (const kxTPoint2d<T>& point : chain)
            if (outline.empty() || !DoPointsCoincide(outline.back(), point))
                outline.push_back(point);
    // The caller's hull is assigned only after closing has succeeded, so it stays as it was when
    // that throws.
    result.Close();
    hull = result;
}

template <class T>
void RemoveNearDuplicateHullPoints(std::vector<kxTPoint2d<T>>& chain)
{
    const auto isNear = [](const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
    { return std::abs(a.x - b.x) + std::abs(a.y - b.y) < T(1e-6); };
    if (chain.size() < 2)
        return;
    // The last point is held back while the others are thinned, then takes the place of a near
    // survivor. From x = 0, 1 and 1.0000005 in double, 0 and 1.0000005 remain.
    const kxTPoint2d<T> last = chain.back();
    chain.erase(std::unique(chain.begin(), chain.end() - 1, isNear), chain.end());
    if (isNear(chain.back(), last))
        chain.back() = last;
    else
        chain.push_back(last);
}

template <class T>
kxMinAreaRectangle<T> MinAreaRectangle(const std::vector<kxTPoint2d<T>>& lower, const std::vector<kxTPoint2d<T>>& upper)
{
    if (lower.size() < 2 || upper.size() < 2)
        return {};
    // Each half ends where the other begins, so leaving out both last points lists every corner
    // once.
    std::vector<kxTPoint2d<T>> hull(lower.begin(), lower.end() - 1);
    hull.insert(hull.end(), upper.begin(), upper.end() - 1);

    // A side of the best rectangle lies on an edge of the hull, unless it is parallel to the axes.
    // While the edges turn, the points that the other three sides touch only move on.
    const std::size_t count = hull.size();
    const auto edge = [&](std::size_t i) { return hull[(i + 1) % count] - hull[i % count]; };
    const kxMinAreaRectangle<T> upright = GetRectangle(hull, kxTPoint2d<T>(1, 0));
    T least = upright.GetArea();
    kxTPoint2d<T> best;
    // These indices run on past count instead of wrapping, which lets std::max keep them in order
    // right, top, left ahead of the current edge. They only grow, so the whole search takes linear
    // time.
    std::size_t right = 0;
    std::size_t top = 0;
    std::size_t left = 0;
    for (std::size_t i = 0; i < count; ++i)
    {
        const kxTPoint2d<T> along = edge(i).GetNormalized();
        const kxTPoint2d<T> inwards = TurnLeft(along);
        const auto moveOn = [&](std::size_t from, const kxTPoint2d<T>& direction)
        {
            // Advances while the next edge still gains in the direction. The limit of one full
            // turn ends the loop even if rounding makes the gains inconsistent.
            while (from < i + count && DotProduct(edge(from), direction) > 0)
                ++from;
            return from;
        };
        right = moveOn(std::max(right, i + 1), along);
        top = moveOn(std::max(top, right), inwards);
        left = moveOn(std::max(left, top), -along);
        // Width times height. For the corners (0, 0), (2, 0), (2, 1), (0, 1) and the first edge,
        // the indices stop at 1, 2 and 3, which gives 2 * 1.
        const T area = DotProduct(hull[right % count] - hull[left % count], along) *
                       DotProduct(hull[top % count] - hull[i], inwards);
        if (area < least)
        {
            least = area;
            best = along;
        }
    }
    // A zero vector means that no edge beat the upright rectangle, which therefore wins ties.
    return best == kxTPoint2d<T>() ? upright : GetRectangle(hull, best);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void ConvexHullChains(const std::vector<kxTPoint2d<T>>&, std::vector<kxTPoint2d<T>>&,                     \
                                   std::vector<kxTPoint2d<T>>&);                                                       \
    template void ConvexHullPolyLine(const std::vector<kxTPoint2d<T>>&, kx2dPolyLine<T>&);                             \
    template void RemoveNearDuplicateHullPoints(std::vector<kxTPoint2d<T>>&);                                          \
    template kxMinAreaRectangle<T> MinAreaRectangle(const std::vector<kxTPoint2d<T>>&,                                 \
                                                    const std::vector<kxTPoint2d<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
