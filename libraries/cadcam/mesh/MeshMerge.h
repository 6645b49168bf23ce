#pragma once

#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// One mesh of the triangles of all parts, in their order. Points that agree within the tolerance in
/// every coordinate are one, and the points come in the order of x, y and z.
/// misc::kxException 3514 for a point that isn't finite, misc::kxIdxRangeException for a triangle
/// with a point outside.
template <class T>
kxMeshArrays<T> JoinMeshArrays(std::span<const kxMeshArrays<T>* const> parts, T tolerance);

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
