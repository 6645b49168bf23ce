#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <utility>

namespace cadcam
{

/// kxTMesh::Transform for the surface of a body: where the placement mirrors, the corners of each triangle are
/// exchanged, so that they still run counter-clockwise from outside.
template <class T>
void PlaceMesh(kxTMesh<T>& mesh, const kxMatrix<T, 4, 4>& placement)
{
    mesh.Transform(placement);
    const auto row = [&](int i) { return kxTPoint3d<T>(placement[4 * i], placement[4 * i + 1], placement[4 * i + 2]); };
    if (DotProduct(CrossProduct(row(0), row(1)), row(2)) > 0)
        return;
    for (kxMeshTriangle<T>& triangle : mesh.ChangeTriangles())
    {
        std::swap(triangle.points[1], triangle.points[2]);
        std::swap(triangle.normals[1], triangle.normals[2]);
    }
}

} // namespace cadcam
