/*
 * Joins mesh points whose rounded coordinates are equal. A table maps old point numbers to new
 * ones, and a point met for the first time gets the number of its rounded position from the
 * unifier. Rounding only decides what matches: the first point at a position keeps its exact
 * coordinates.
 */
#include "cadcam/mesh/MeshPointMerge.h"

#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "cadcam/mesh/kxPointUnifier.h"

namespace cadcam
{

template <class T>
kxTPoint3d<T> RoundPointToMultiple(const kxTPoint3d<T>& point, T step)
{
    if (step == 0)
        return point;
    // With step 0.1, 0.26 and 0.34 both become 0.3, but 0.34 and 0.36 part although they lie
    // closer.
    return {RoundToNearestMultiple(point.x, step), RoundToNearestMultiple(point.y, step),
            RoundToNearestMultiple(point.z, step)};
}

template <class T>
void MergeMeshPointsByHash(kxTMesh<T>& mesh, T tolerance)
{
    constexpr std::uint32_t unused = 0xFFFFFFFF;
    const std::vector<kxTPoint3d<T>>& points = mesh.GetPoints();
    std::vector<std::uint32_t> numbers(points.size(), unused);
    kxPointUnifier<T> positions(0);
    std::vector<kxTPoint3d<T>> merged;
    // Renumbered as a copy, so a bad corner throws while the mesh is unchanged.
    std::vector<kxMeshTriangle<T>> triangles = mesh.GetTriangles();
    for (kxMeshTriangle<T>& triangle : triangles)
        for (std::uint32_t& corner : triangle.points)
        {
            CheckIndex(corner, points.size());
            std::uint32_t& number = numbers[corner];
            if (number == unused)
            {
                number = positions.Add(RoundPointToMultiple(points[corner], tolerance));
                // A number equal to the size stands for a new position, which keeps merged in step
                // with the unifier.
                if (number == merged.size())
                    merged.push_back(points[corner]);
            }
            corner = number;
        }
    mesh.SetPointsAndTriangles(std::move(merged), std::move(triangles));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxTPoint3d<T> RoundPointToMultiple(const kxTPoint3d<T>&, T);                                              \
    template void MergeMeshPointsByHash(kxTMesh<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
