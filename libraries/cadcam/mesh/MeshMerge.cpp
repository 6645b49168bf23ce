/*
 * Unifies near points within one mesh and merges several meshes into one with shared points. Both
 * follow the tolerant order of PointLess: UnifyMeshPoints sorts the points by it, and
 * MergeMeshArrays walks the parts side by side and relies on their points being in that order
 * already. Each builds a table of places from old point index to new one, which AddTriangles uses
 * to rewrite the triangles.
 */
#include "cadcam/mesh/MeshMerge.h"

#include "cadcam/mesh/kxPointUnifier.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

namespace cadcam
{

namespace
{

// Remembers where a point stood before sorting. The comparison is exact, without tolerance, so it
// is a valid order for std::sort.
template <class T>
struct NumberedPoint
{
    kxTPoint3d<T> point;
    std::uint32_t number;

    bool operator<(const NumberedPoint& other) const
    {
        return std::tie(point.x, point.y, point.z) < std::tie(other.point.x, other.point.y, other.point.z);
    }
};

/// Sorts the points into the result and returns the place of each.
template <class T>
std::vector<std::uint32_t> Sort(const std::vector<kxTPoint3d<T>>& points, T tolerance,
                                std::vector<kxTPoint3d<T>>& result)
{
    std::vector<NumberedPoint<T>> sorted;
    sorted.reserve(points.size());
    for (const kxTPoint3d<T>& point : points)
        sorted.push_back({point, static_cast<std::uint32_t>(sorted.size())});
    std::sort(sorted.begin(), sorted.end());
    // The merges walk by PointLess, for which an x that differs by rounding alone doesn't decide. It is no strict
    // weak order, which a merge sort bears.
    const auto isBefore = [tolerance](const auto& a, const auto& b) { return PointLess(a.point, b.point, tolerance); };
    // The exact order usually needs no second pass. When it does, the stable sort leaves points
    // that the tolerance treats as equal in their exact order.
    if (!std::is_sorted(sorted.begin(), sorted.end(), isBefore))
        std::stable_sort(sorted.begin(), sorted.end(), isBefore);

    result.reserve(points.size());
    // Inverts the sorting: indexed by the old number, it holds the new place. If points 0, 1, 2
    // are sorted as 1, 2, 0, the places are {2, 0, 1}.
    std::vector<std::uint32_t> places(points.size());
    for (const NumberedPoint<T>& next : sorted)
    {
        places[next.number] = static_cast<std::uint32_t>(result.size());
        result.push_back(next.point);
    }
    return places;
}

/// The triangles and normals of a part, behind those that are there.
template <class T>
void AddTriangles(const kxMeshArrays<T>& part, const std::vector<std::uint32_t>& places, kxMeshArrays<T>& result)
{
    auto& triangles = result.triangles.Change();
    auto& normals = result.normals.Change();
    // Each triangle is copied, so the part itself is not changed.
    for (kxMeshTriangle<T> triangle : *part.triangles)
    {
        for (std::uint32_t& point : triangle.points)
        {
            CheckIndex(point, places.size());
            point = places[point];
        }
        // Passes the number of normals that were there before this part. The part's own normals
        // are appended only after the loop, so the number is the same for all its triangles.
        triangle.ShiftNormals(normals.size());
        triangles.push_back(triangle);
    }
    normals.insert(normals.end(), part.normals->begin(), part.normals->end());
}

/// Where the walk stands in each part that still has points. The least point is at the back.
template <class T>
class MergeHeads
{
public:
    // Points into the array of its part, which must neither move nor be freed during the walk.
    struct Head
    {
        const kxTPoint3d<T>* point;
        std::size_t part;
    };

    explicit MergeHeads(T precision) : m_precision(precision) {}

    bool IsEmpty() const { return m_heads.empty(); }

    void Insert(const Head& head)
    {
        // Keeps the heads in falling order with a binary search. A new head goes behind those it
        // equals, nearer to the back.
        const auto isLater = [&](const Head& other) { return !PointLess(*other.point, *head.point, m_precision); };
        m_heads.insert(std::partition_point(m_heads.begin(), m_heads.end(), isLater), head);
    }

    /// The heads at the least point, the latest part first.
    void TakeLeast(std::vector<Head>& least)
    {
        least.clear();
        // Refers to the point in the part's array, not to the head, and so stays valid when that
        // head is removed. There must be at least one head.
        const kxTPoint3d<T>& point = *m_heads.back().point;
        for (; !IsEmpty() && !PointLess(point, *m_heads.back().point, m_precision); m_heads.pop_back())
        {
            // The order isn't transitive: a point that only its neighbours brought here is another one.
            if (PointLess(*m_heads.back().point, point, m_precision))
                break;
            least.push_back(m_heads.back());
        }
        // Puts the earliest part at the back, where MergeMeshArrays picks the coordinates of the
        // merged point.
        std::ranges::sort(least, std::greater(), &Head::part);
    }

private:
    T m_precision;
    std::vector<Head> m_heads;
};

} // namespace

// Points are numbered twice: first by the unifier, which gives near points one number, then by the
// sorting. Normals are carried over unchanged in number and order.
template <class T>
kxMeshArrays<T> UnifyMeshPoints(const kxMeshArrays<T>& arrays, T tolerance)
{
    kxPointUnifier<T> unifier(tolerance);
    std::vector<std::uint32_t> numbers;
    numbers.reserve(arrays.points->size());
    for (const kxTPoint3d<T>& point : *arrays.points)
    {
        CheckFinite(point);
        numbers.push_back(unifier.Add(point));
    }

    kxMeshArrays<T> result;
    const std::vector<std::uint32_t> places = Sort(unifier.GetPoints(), tolerance, result.points.Change());
    // Chains the two tables, so a point with unifier number 2 that was sorted to the front ends at
    // 0.
    for (std::uint32_t& number : numbers)
        number = places[number];
    result.triangles.Change().reserve(arrays.triangles->size());
    AddTriangles(arrays, numbers, result);
    return result;
}

template <class T>
void CheckPointIndices(const kxMeshArrays<T>& arrays)
{
    for (const kxMeshTriangle<T>& triangle : *arrays.triangles)
        for (const std::uint32_t point : triangle.points)
            CheckIndex(point, arrays.points->size());
}

template <class T>
bool PointLess(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T precision)
{
    if (std::abs(a.x - b.x) > precision)
        return a.x < b.x;
    if (std::abs(a.y - b.y) > precision)
        return a.y < b.y;
    return std::abs(a.z - b.z) > precision && a.z < b.z;
}

template <class T>
kxMeshArrays<T> MergeMeshArrays(std::span<const kxMeshArrays<T>* const> parts, T precision, TriangleOrder order)
{
    MergeHeads<T> heads(precision);
    std::vector<std::vector<std::uint32_t>> places(parts.size());
    std::size_t pointCount = 0;
    std::size_t triangleCount = 0;
    for (std::size_t part = 0; part < parts.size(); ++part)
    {
        std::ranges::for_each(*parts[part]->points, CheckFinite<T>);
        heads.Insert({parts[part]->points->data(), part});
        places[part].reserve(parts[part]->points->size());
        pointCount += parts[part]->points->size();
        triangleCount += parts[part]->triangles->size();
    }

    kxMeshArrays<T> result;
    auto& points = result.points.Change();
    points.reserve(pointCount);
    std::vector<std::size_t> finished;
    // Each round makes one point of the result. Parts with x = 0, 2 and x = 2, 3 give the points
    // 0, 2, 3 and the places {0, 1} and {1, 2}.
    for (std::vector<typename MergeHeads<T>::Head> least; !heads.IsEmpty();)
    {
        heads.TakeLeast(least);
        for (const auto& [point, part] : least)
        {
            // The point is appended after this loop, so the current size is its index for all
            // heads of the round. The next head of a part goes in after TakeLeast, so a part adds
            // at most one point per round.
            places[part].push_back(static_cast<std::uint32_t>(points.size()));
            if (places[part].size() == parts[part]->points->size())
                finished.push_back(part);
            else
                heads.Insert({point + 1, part});
        }
        points.push_back(*least.back().point);
    }

    // Without this sorting the triangles come in the order in which the parts ran out of points,
    // with the later part first when several end in the same round.
    if (order == TriangleOrder::OfParts)
        std::ranges::sort(finished);
    result.triangles.Change().reserve(triangleCount);
    for (const std::size_t part : finished)
        AddTriangles(*parts[part], places[part], result);
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxMeshArrays<T> UnifyMeshPoints(const kxMeshArrays<T>&, T);                                               \
    template void CheckPointIndices(const kxMeshArrays<T>&);                                                           \
    template bool PointLess(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                                            \
    template kxMeshArrays<T> MergeMeshArrays(std::span<const kxMeshArrays<T>* const>, T, TriangleOrder);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
