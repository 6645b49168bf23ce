/*
 * Cleans a mesh by rewriting its points and triangles. Welding and the removal of unused points
 * both fill a table from old point index to new one, with noNumber for points to drop, and let
 * KeepNumbered apply it. The other two functions work on the triangles alone, by their cross
 * products. Triangles without area have to be removed before ComputeFaceNormals, which throws at
 * them.
 */
#include "cadcam/mesh/MeshCleanUp.h"

#include <algorithm>
#include <limits>

namespace cadcam
{

namespace
{

// Marks a point that is to be dropped. As the largest value it can't be confused with a new index.
constexpr std::uint32_t noNumber = std::numeric_limits<std::uint32_t>::max();

template <class T>
void Renumber(std::vector<kxMeshTriangle<T>>& triangles, const std::vector<std::uint32_t>& numbers)
{
    for (kxMeshTriangle<T>& triangle : triangles)
        for (std::uint32_t& point : triangle.points)
        {
            CheckIndex(point, numbers.size());
            point = numbers[point];
        }
}

/// Gives the mesh these triangles and those of the points that have a number, each at its number.
template <class T>
void KeepNumbered(kxTMesh<T>& mesh, const std::vector<kxTPoint3d<T>>& points, std::vector<kxMeshTriangle<T>> triangles,
                  const std::vector<std::uint32_t>& numbers)
{
    // The numbers in use must run from 0 without gaps or repeats, as they index this array. With
    // {1, noNumber, 0} two points are kept, the third at 0 and the first at 1.
    std::vector<kxTPoint3d<T>> kept(numbers.size() - std::ranges::count(numbers, noNumber));
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (numbers[i] != noNumber)
            kept[numbers[i]] = points[i];
    // Works on copies and throws at a bad index before the mesh is touched.
    Renumber(triangles, numbers);
    mesh.SetPointsAndTriangles(std::move(kept), std::move(triangles));
}

template <class T>
kxTPoint3d<T> GetCrossProduct(const kxTMesh<T>& mesh, const kxMeshTriangle<T>& triangle)
{
    const auto& [a, b, c] = triangle.points;
    return GetFaceNormal(mesh.GetPoint(a), mesh.GetPoint(b), mesh.GetPoint(c));
}

} // namespace

template <class T>
void WeldMeshPoints(kxTMesh<T>& mesh, std::type_identity_t<T> squaredTolerance)
{
    std::vector<kxTPoint3d<T>> unique;
    std::vector<std::uint32_t> welded;
    for (const kxTPoint3d<T>& point : mesh.GetPoints())
    {
        const auto isNear = [&](const kxTPoint3d<T>& other)
        { return (other - point).SquaredLength() <= squaredTolerance; };
        // Searches from the back, so the latest near point wins. The base of a reverse iterator is
        // one place behind its element: a hit at index 1 gives begin + 2, and no hit gives begin,
        // which marks a new point.
        const auto behindLastNear = std::find_if(unique.rbegin(), unique.rend(), isNear).base();
        const bool isNew = behindLastNear == unique.begin();
        welded.push_back(static_cast<std::uint32_t>(isNew ? unique.size() : behindLastNear - unique.begin() - 1));
        // Later points are compared with kept ones, not with those welded to them, so nearness
        // doesn't spread. At a distance limit of 1, x = 0, 0.8 and 1.6 leave 0 and 1.6.
        if (isNew)
            unique.push_back(point);
    }
    std::vector<kxMeshTriangle<T>> triangles = mesh.GetTriangles();
    Renumber(triangles, welded);
    std::erase_if(triangles, IsDegenerateTriangle<T>);

    // First marks the used points with 0, then counts through the marks in index order, which
    // preserves the order of the points. This has to follow the removal of degenerate triangles,
    // whose points may be unused afterwards.
    std::vector<std::uint32_t> numbers(unique.size(), noNumber);
    for (const kxMeshTriangle<T>& triangle : triangles)
        for (const std::uint32_t point : triangle.points)
            numbers[point] = 0;
    std::uint32_t count = 0;
    for (std::uint32_t& number : numbers)
        if (number != noNumber)
            number = count++;
    KeepNumbered(mesh, unique, std::move(triangles), numbers);
}

template <class T>
void RemoveUnreferencedPoints(kxTMesh<T>& mesh)
{
    std::vector<std::uint32_t> numbers(mesh.GetPoints().size(), noNumber);
    std::uint32_t count = 0;
    for (const kxMeshTriangle<T>& triangle : mesh.GetTriangles())
        for (const std::uint32_t point : triangle.points)
        {
            CheckIndex(point, numbers.size());
            // Numbers are given at first use. A single triangle with points 3, 1, 0 makes them 0,
            // 1, 2, and an unused point 2 is dropped.
            if (numbers[point] == noNumber)
                numbers[point] = count++;
        }
    // When every point is used the mesh stays as it is, including its order.
    if (count < numbers.size())
        KeepNumbered(mesh, mesh.GetPoints(), mesh.GetTriangles(), numbers);
}

template <class T>
void RemoveTrianglesWithoutArea(kxTMesh<T>& mesh)
{
    std::vector<kxMeshTriangle<T>> triangles = mesh.GetTriangles();
    // The length is taken in double for the same reason as in ComputeFaceNormals, or a thin
    // triangle could count as having no area. Points stay in the mesh even if no triangle uses
    // them any more.
    std::erase_if(triangles, [&](const kxMeshTriangle<T>& triangle)
                  { return kxTPoint3d<double>(GetCrossProduct(mesh, triangle)).Length() == 0; });
    mesh.ChangeTriangles() = std::move(triangles);
}

template <class T>
void ComputeFaceNormals(kxTMesh<T>& mesh)
{
    // In float the squared length of a sliver's normal would underflow.
    for (kxMeshTriangle<T>& triangle : mesh.ChangeTriangles())
        triangle.normal = kxTPoint3d<T>(kxTPoint3d<double>(GetCrossProduct(mesh, triangle)).GetNormalized());
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void WeldMeshPoints(kxTMesh<T>&, T);                                                                      \
    template void RemoveUnreferencedPoints(kxTMesh<T>&);                                                               \
    template void RemoveTrianglesWithoutArea(kxTMesh<T>&);                                                             \
    template void ComputeFaceNormals(kxTMesh<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
