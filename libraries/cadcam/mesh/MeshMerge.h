#pragma once

#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// The same triangles over points of which no two agree within the tolerance in every coordinate,
/// in the order of PointLess. misc::kxException 3514 for a point that isn't finite,
/// misc::kxIdxRangeException for a triangle with a point outside.
template <class T>
kxMeshArrays<T> UnifyMeshPoints(const kxMeshArrays<T>& arrays, T tolerance);

/// misc::kxIdxRangeException for a triangle with a point outside.
template <class T>
void CheckPointIndices(const kxMeshArrays<T>& arrays);

/// By x, then y, then z; a coordinate decides only when it differs by more than the precision. That
/// is no strict weak order, so don't sort with it.
template <class T>
bool PointLess(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T precision);

enum class TriangleOrder
{
    OfParts,
    OfLastPoints ///< a part's triangles come when the walk has passed its last point
};

/// Walks the points of all parts side by side (a k-way merge) and joins those of different parts that
/// meet. The points of one part are never joined. Every part has points.
template <class T>
kxMeshArrays<T> MergeMeshArrays(std::span<const kxMeshArrays<T>* const> parts, T precision, TriangleOrder order);

/// Merges a range of kxAutoPointer<kxTMesh<T>> into a mesh, which may be in the range itself.
template <class T, class Iterator>
void MergeMeshes(kxTMesh<T>& target, Iterator first, Iterator last)
{
    std::vector<const kxContainerMesh<T>*> meshes;
    for (; first != last; ++first)
        if (&**first != &target)
            meshes.push_back(&**first);
    target.Merge(meshes);
}

} // namespace cadcam
