#pragma once

#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// A mesh for smooth shading: a cleaned copy of another, whose triangles share one orientation,
/// whose points are split where the faces around them bend by more than an angle, and which has a
/// unit normal for each point. Of equal triangles only the first stays, and none with a collapsed edge.
template <class T>
class kxTMeshVNorm : public kxTMesh<T>
{
public:
    using typename kxTMesh<T>::Arrays;
    /// Across edge k, which runs from corner k to the next.
    using Neighbours = std::array<std::uint32_t, 3>;
    static constexpr std::uint32_t noNeighbour = 0xFFFFFFFF;

    /// The angle is in degrees. Without unifyOrientation every triangle keeps its winding.
    kxTMeshVNorm(const misc::kxAutoPointer<kxTMesh<T>>& source, double smoothingAngle, bool unifyOrientation = true);

    void Build(const kxTMesh<T>& source, double smoothingAngle);
    /// Neither cleans the triangles nor joins equal points, unless they follow each other.
    void AssignUnified(const Arrays& arrays) override;

    const Neighbours& GetNeighbours(std::size_t triangle) const;
    /// A border, or an edge whose faces bend by between about 19.5 and 160.5 degrees.
    /// misc::kxException 22639 for an edge above 2.
    bool IsCreaseEdge(std::size_t triangle, std::size_t edge) const;

private:
    bool HasDirection(std::size_t triangle) const;
    void Smooth(const std::vector<kxTPoint3d<T>>& points, std::vector<kxMeshTriangle<T>> triangles);

    std::vector<Neighbours> m_neighbours;
    double m_smoothingAngle;
    bool m_unifiesOrientation;
};

/// The normal of the face where the corner has none of its own. The indices are checked.
template <class T>
const kxTPoint3d<T>& GetCornerNormal(const kxContainerMesh<T>& mesh, std::size_t triangle, std::size_t corner)
{
    CheckIndex(triangle, mesh.GetTriangleCount());
    CheckIndex(corner, 3);
    const kxMeshTriangle<T>& record = mesh.GetTriangles()[triangle];
    if (record.normals[corner] < 0)
        return record.normal;
    CheckIndex(static_cast<std::size_t>(record.normals[corner]), mesh.GetNormals().size());
    return mesh.GetNormals()[record.normals[corner]];
}

/// Whether the cosine between two normals is smaller in magnitude than the limit. Zero ones make no crease.
template <class T>
bool IsCrease(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T limit)
{
    const kxTPoint3d<double> first(a), second(b);
    const double lengths = first.Length() * second.Length();
    return lengths > 0 && std::abs(DotProduct(first, second) / lengths) < limit;
}

extern template class kxTMeshVNorm<float>;

} // namespace cadcam
