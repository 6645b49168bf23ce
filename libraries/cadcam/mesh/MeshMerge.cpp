#include "cadcam/mesh/MeshMerge.h"

#include "cadcam/mesh/kxPointUnifier.h"

#include <algorithm>
#include <tuple>

namespace cadcam
{

namespace
{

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
std::vector<std::uint32_t> Sort(const std::vector<kxTPoint3d<T>>& points, std::vector<kxTPoint3d<T>>& result)
{
    std::vector<NumberedPoint<T>> sorted;
    sorted.reserve(points.size());
    for (const kxTPoint3d<T>& point : points)
        sorted.push_back({point, static_cast<std::uint32_t>(sorted.size())});
    std::sort(sorted.begin(), sorted.end());

    result.reserve(points.size());
    std::vector<std::uint32_t> places(points.size());
    for (const NumberedPoint<T>& next : sorted)
    {
        places[next.number] = static_cast<std::uint32_t>(result.size());
        result.push_back(next.point);
    }
    return places;
}

} // namespace

template <class T>
kxMeshArrays<T> JoinMeshArrays(std::span<const kxMeshArrays<T>* const> parts, T tolerance)
{
    std::size_t pointCount = 0;
    std::size_t triangleCount = 0;
    for (const kxMeshArrays<T>* part : parts)
    {
        pointCount += part->points->size();
        triangleCount += part->triangles->size();
    }

    kxPointUnifier<T> unifier(tolerance);
    std::vector<std::uint32_t> numbers; // of the points of all parts
    numbers.reserve(pointCount);
    for (const kxMeshArrays<T>* part : parts)
        for (const kxTPoint3d<T>& point : *part->points)
        {
            CheckFinite(point);
            numbers.push_back(unifier.Add(point));
        }

    kxMeshArrays<T> result;
    const std::vector<std::uint32_t> places = Sort(unifier.GetPoints(), result.points.Change());

    auto& triangles = result.triangles.Change();
    auto& normals = result.normals.Change();
    triangles.reserve(triangleCount);
    const std::uint32_t* partNumbers = numbers.data();
    for (const kxMeshArrays<T>* part : parts)
    {
        for (kxMeshTriangle<T> triangle : *part->triangles)
        {
            for (std::uint32_t& point : triangle.points)
            {
                CheckIndex(point, part->points->size());
                point = places[partNumbers[point]];
            }
            triangle.ShiftNormals(normals.size());
            triangles.push_back(triangle);
        }
        normals.insert(normals.end(), part->normals->begin(), part->normals->end());
        partNumbers += part->points->size();
    }
    return result;
}

template kxMeshArrays<float> JoinMeshArrays(std::span<const kxMeshArrays<float>* const>, float);
template kxMeshArrays<double> JoinMeshArrays(std::span<const kxMeshArrays<double>* const>, double);

} // namespace cadcam
