#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "cadcam/mesh/kxSharedArray.h"

#include <array>
#include <cstdint>

namespace cadcam
{

template <class T>
struct kxMeshTriangle
{
    std::array<std::uint32_t, 3> points{};
    std::array<std::int32_t, 3> normals{-1, -1, -1}; ///< of the corners, into the mesh's normals; -1 for none
    kxTPoint3d<T> normal{};                          ///< of the face; not of unit length

    /// For a triangle whose mesh's normals move behind others.
    void ShiftNormals(std::size_t count)
    {
        for (std::int32_t& corner : normals)
            if (corner >= 0)
                corner += static_cast<std::int32_t>(count);
    }
};

/// The data of a mesh, also of one under construction: then usually three points of its own for
/// every triangle, which kxContainerMesh::AssignUnified joins.
template <class T>
struct kxMeshArrays
{
    using Points = kxSharedArray<kxTPoint3d<T>>;
    using Triangles = kxSharedArray<kxMeshTriangle<T>>;

    static constexpr T defaultPrecision = GeometryConstants<T>::relativeTolerance;

    explicit kxMeshArrays(T precision = defaultPrecision) : precision(precision) {}

    Triangles triangles;
    Points points;
    Points normals;
    T precision; ///< coordinates that differ by no more count as equal
};

/// Perpendicular to the triangle, twice its area long, towards whoever sees its corners run
/// counter-clockwise.
template <class T>
kxTPoint3d<T> GetFaceNormal(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& c)
{
    return CrossProduct(c - b, a - b);
}

/// Whether the triangle has an area: no two corners are equal within the precision and the corners
/// don't lie on one line. misc::kxException 3514 for a coordinate that isn't finite.
template <class T>
bool IsValidTriangle(const kxMeshArrays<T>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                     const kxTPoint3d<T>& c);

/// Adds a valid triangle with three points of its own and leaves any other out.
template <class T>
void AddMeshTriangleIfValid(kxMeshArrays<T>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                            const kxTPoint3d<T>& c, const kxTPoint3d<T>& normal);

/// misc::kxException 3514 for a coordinate that is infinite or not a number.
template <class T>
void CheckFinite(const kxTPoint3d<T>& point);

} // namespace cadcam
