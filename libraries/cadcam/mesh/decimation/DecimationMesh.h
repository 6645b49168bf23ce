#pragma once

// This header brings all of OpenMesh with it: only the decimation and those who work on its mesh include it.

#include "cadcam/mesh/decimation/kxDecimationSettings.h"
#include "cadcam/mesh/kxTMesh.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <OpenMesh/Core/Mesh/TriMesh_ArrayKernelT.hh>
// It needs the one above.
#include <OpenMesh/Core/Geometry/QuadricT.hh>
#pragma GCC diagnostic pop

#include <array>

namespace OpenMeshUtils
{

struct MeshTraits : OpenMesh::DefaultTraits
{
    VertexAttributes(OpenMesh::Attributes::Normal | OpenMesh::Attributes::Status);
    HalfedgeAttributes(OpenMesh::Attributes::PrevHalfedge | OpenMesh::Attributes::Status);
    EdgeAttributes(OpenMesh::Attributes::Status);
    FaceAttributes(OpenMesh::Attributes::Normal | OpenMesh::Attributes::Status);
};

/// The half-edge mesh that is decimated, in single precision.
class DecimationMesh : public OpenMesh::TriMesh_ArrayKernelT<MeshTraits>
{
};

using Point = OpenMesh::Vec3f;
using Vertex = OpenMesh::VertexHandle;
using Halfedge = OpenMesh::HalfedgeHandle;
using Face = OpenMesh::FaceHandle;
using Vertices = std::vector<Vertex>;

/// The halfedges that leave a vertex, clockwise from its own. Unlike OpenMesh's circulators it inlines to a bare loop.
class Fan
{
public:
    Fan(const DecimationMesh& mesh, Vertex vertex)
        : m_mesh(mesh), m_first(mesh.halfedge_handle(vertex)), m_current(m_first)
    {
    }

    Fan begin() const { return *this; }
    std::default_sentinel_t end() const { return {}; }
    bool operator==(std::default_sentinel_t) const { return !m_current.is_valid(); }
    Halfedge operator*() const { return m_current; }
    void operator++()
    {
        m_current = m_mesh.cw_rotated_halfedge_handle(m_current);
        if (m_current == m_first)
            m_current.invalidate();
    }

private:
    const OpenMesh::ArrayKernel& m_mesh;
    Halfedge m_first;
    Halfedge m_current;
};

/// Anticlockwise, from the end of the face's own halfedge.
inline std::array<Vertex, 3> GetCorners(const OpenMesh::ArrayKernel& mesh, Face face)
{
    const Halfedge first = mesh.halfedge_handle(face);
    return {mesh.to_vertex_handle(first), mesh.to_vertex_handle(mesh.next_halfedge_handle(first)),
            mesh.from_vertex_handle(first)};
}

/// Appends the triangles of a mesh, with its points rounded to float and equal ones joined. A triangle that repeats a
/// point is left out. One that would make the mesh non-manifold gets vertices of its own, which then lie on a border.
/// Throws misc::kxException 3514 for a point that isn't finite.
template <class T>
void ConvertToDecimationMesh(DecimationMesh& target, const cadcam::kxTMesh<T>& source);

/// Replaces the points and triangles of a mesh by the faces that have an area. Its units stay.
template <class T>
void ConvertFromDecimationMesh(const DecimationMesh& source, cadcam::kxTMesh<T>& target);

} // namespace OpenMeshUtils
