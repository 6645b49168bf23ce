/*
 * Gives a mesh its place in space: its box, its movement, its comparison and its conversion
 * between float and double. The box is kept until OnChange invalidates it, so changes have to go
 * through the base class's Change methods, as in Transform. Copies are built completely before
 * they replace the target.
 */
#include "cadcam/mesh/kxTMesh.h"

#include <cmath>

namespace cadcam
{

template <class T>
const kx3dBoundingBox<T>& kxTMesh<T>::GetBoundingBox() const
{
    return m_box.Get([this] { return this->CalculateBoundingBox(); });
}

template <class T>
void kxTMesh<T>::Transform(const kxMatrix<T, 4, 4>& matrix)
{
    // The inverse transpose keeps normals perpendicular under uneven scaling. With x doubled, the
    // edge (1, -1, 0) becomes (2, -1, 0) and its normal (1, 1, 0) becomes (0.5, 1, 0), still at a
    // right angle; the matrix itself would give (2, 1, 0). The inverse comes first, so a singular
    // matrix throws before the mesh is touched.
    kxMatrix<T, 4, 4> ofNormals = matrix.GetInverse();
    ofNormals.Transpose();
    // All memory is there before the first point moves.
    auto& points = this->ChangePoints();
    auto& normals = this->ChangeNormals();
    auto& triangles = this->ChangeTriangles();
    for (kxTPoint3d<T>& point : points)
        point.Transform(matrix);
    for (kxTPoint3d<T>& normal : normals)
        normal.Transform(ofNormals, true);
    for (kxMeshTriangle<T>& triangle : triangles)
        triangle.normal.Transform(ofNormals, true);
}

template <class T>
bool kxTMesh<T>::IsEqual(const kxTMesh& other) const
{
    if (this == &other)
        return true;
    // Equal counts keep the loop below within both meshes.
    if (this->GetTriangleCount() != other.GetTriangleCount() || this->GetPrecision() != other.GetPrecision() ||
        this->GetUnits() != other.GetUnits())
        return false;
    for (std::size_t triangle = 0; triangle < this->GetTriangleCount(); ++triangle)
    {
        if (this->GetTriangleNormal(triangle) != other.GetTriangleNormal(triangle))
            return false;
        // Corners are compared by position, so meshes that number their points differently can
        // still be equal.
        for (std::size_t corner = 0; corner < 3; ++corner)
            if (this->GetTrianglePoint(triangle, corner) != other.GetTrianglePoint(triangle, corner))
                return false;
    }
    return true;
}

namespace
{

/// Components that a float can't hold with full precision become 0.
template <class T, class S>
kxTPoint3d<T> ConvertNormal(const kxTPoint3d<S>& normal)
{
    kxTPoint3d<S> result = normal;
    // Only needed from double to float, and done before the conversion: 1e-40 becomes 0, while
    // 1e-30 stays.
    if constexpr (sizeof(T) < sizeof(S))
        result.SnapToZero(S(1e-38));
    return kxTPoint3d<T>(result);
}

} // namespace

template <class S, class T>
void CopyMeshData(const kxTMesh<S>& source, kxTMesh<T>& target)
{
    // The target's precision is read while the new container is built, before the assignment
    // replaces it.
    if constexpr (std::is_same_v<S, T>)
        target = kxContainerMesh<T>(source.GetArrays().points, source.GetArrays().normals, source.GetArrays().triangles,
                                    source.GetUnits(), target.GetPrecision());
    else
    {
        std::vector<kxTPoint3d<T>> points(source.GetPoints().begin(), source.GetPoints().end());
        std::vector<kxTPoint3d<T>> normals;
        normals.reserve(source.GetNormals().size());
        for (const kxTPoint3d<S>& normal : source.GetNormals())
            normals.push_back(ConvertNormal<T>(normal));
        std::vector<kxMeshTriangle<T>> triangles;
        triangles.reserve(source.GetTriangleCount());
        // The indices are copied unchanged, so the loops above have to keep each point and normal
        // at its position, even where rounding makes two of them equal.
        for (const kxMeshTriangle<S>& triangle : source.GetTriangles())
            triangles.push_back({triangle.points, triangle.normals, ConvertNormal<T>(triangle.normal)});
        target = kxContainerMesh<T>(std::move(points), std::move(normals), std::move(triangles), source.GetUnits(),
                                    target.GetPrecision());
    }
}

template class kxTMesh<float>;
template class kxTMesh<double>;

// The body is only in this file, so another pair of number types needs its own line here to link.
template void CopyMeshData(const kxTMesh<float>&, kxTMesh<float>&);
template void CopyMeshData(const kxTMesh<float>&, kxTMesh<double>&);
template void CopyMeshData(const kxTMesh<double>&, kxTMesh<float>&);
template void CopyMeshData(const kxTMesh<double>&, kxTMesh<double>&);

} // namespace cadcam
