#pragma once

#include "cadcam/mesh/kxTMesh.h"

/// Repairs meshes that were put together from separate faces. A triangle with a point outside the mesh throws
/// misc::kxIdxRangeException.
namespace cadcam
{

/// Whether two of its corners are the same point.
template <class T>
bool IsDegenerateTriangle(const kxMeshTriangle<T>& triangle)
{
    const auto& [a, b, c] = triangle.points;
    return a == b || b == c || c == a;
}

/// Makes points one that are no further apart than this, squared; then drops degenerate triangles and the points
/// that no triangle uses. What stays keeps its order. Compares every point with every other.
template <class T>
void WeldMeshPoints(kxTMesh<T>& mesh, std::type_identity_t<T> squaredTolerance);

/// If there are any, the others come in the order of their first use afterwards.
template <class T>
void RemoveUnreferencedPoints(kxTMesh<T>& mesh);

/// Those that ComputeFaceNormals would refuse.
template <class T>
void RemoveTrianglesWithoutArea(kxTMesh<T>& mesh);

/// Of unit length. Stops with kxcadcamException 2189 at a triangle without area.
template <class T>
void ComputeFaceNormals(kxTMesh<T>& mesh);

} // namespace cadcam
