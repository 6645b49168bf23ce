/*
 * Builds small triangle meshes and reads meshes back as bare corner coordinates, so that tests can
 * compare triangles however their points are numbered or shared. MakeCube passes its faces through
 * AddTriangle, which derives each normal from the order of the corners.
 */
#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <algorithm>
#include <array>
#include <vector>

/// The corners of a triangle, as independent of the mesh's point list.
template <class T>
using Corners = std::array<cadcam::kxTPoint3d<T>, 3>;

template <class T>
std::vector<Corners<T>> GetCorners(const cadcam::kxMeshArrays<T>& arrays)
{
    std::vector<Corners<T>> result;
    for (const auto& triangle : *arrays.triangles)
        result.push_back({arrays.points->at(triangle.points[0]), arrays.points->at(triangle.points[1]),
                          arrays.points->at(triangle.points[2])});
    return result;
}

template <class T>
std::vector<Corners<T>> GetCorners(const cadcam::kxContainerMesh<T>& mesh)
{
    // Both overloads give the triangles in the order of the mesh's triangle list.
    return GetCorners(mesh.GetArrays());
}

/// Adds a triangle with three points of its own.
template <class T>
void AddTriangle(cadcam::kxMeshArrays<T>& arrays, const Corners<T>& corners)
{
    AddMeshTriangleIfValid(arrays, corners[0], corners[1], corners[2],
                           GetFaceNormal(corners[0], corners[1], corners[2]));
}

/// The twelve triangles of a cube, corners counter-clockwise seen from outside.
template <class T>
cadcam::kxMeshArrays<T> MakeCube(const cadcam::kxTPoint3d<T>& low, T size)
{
    cadcam::kxMeshArrays<T> arrays;
    for (int axis = 0; axis < 3; ++axis)
        for (const T side : {T(0), size})
        {
            const auto corner = [&](T u, T v)
            {
                cadcam::kxTPoint3d<T> point = low;
                point[axis] += side;
                // Swapping u and v on the low side reverses the winding, so that both faces look
                // outward. For axis 0 the high face runs along y and then z, with normal +x; the
                // low one along z and then y, with normal -x. This needs a positive size.
                point[(axis + 1) % 3] += side > 0 ? u : v;
                point[(axis + 2) % 3] += side > 0 ? v : u;
                return point;
            };
            AddTriangle<T>(arrays, {corner(0, 0), corner(size, 0), corner(size, size)});
            AddTriangle<T>(arrays, {corner(0, 0), corner(size, size), corner(0, size)});
        }
    return arrays;
}
