/*
 * Carries triangles between the indexed meshes of cadcam and the half-edge mesh used for
 * decimation. On the way in, points are rounded to float and joined, and each triangle is tested
 * against the faces already there; one that doesn't fit is added with copies of its vertices. On
 * the way out, the faces not marked as deleted become triangles again. Since the test looks at
 * earlier faces, the order of the triangles decides which ones are separated.
 */
#include "cadcam/mesh/decimation/DecimationMesh.h"

#include "cadcam/mesh/MeshPointMerge.h"

namespace OpenMeshUtils
{

namespace
{

using Corners = std::array<Vertex, 3>;

/// Whether a face between two border halfedges that meet would close a fan round their vertex while other faces hang on
/// it, for which no gap would be left.
bool ShutsOtherFacesOut(const OpenMesh::ArrayKernel& mesh, Halfedge incoming, Halfedge outgoing)
{
    if (mesh.next_halfedge_handle(incoming) == outgoing)
        return false;
    // Turns round the vertex one face at a time, on halfedges that enter it, up to the first
    // border. If that is the incoming one, the faces passed fill the whole way between the two
    // edges and there is no second gap to move them to. The loop ends, because the border that
    // leaves by outgoing also enters the vertex.
    Halfedge gap = mesh.opposite_halfedge_handle(outgoing);
    do
        gap = mesh.opposite_halfedge_handle(mesh.next_halfedge_handle(gap));
    while (!mesh.is_boundary(gap));
    return gap == incoming;
}

/// OpenMesh would find out by itself, but it complains on standard error.
bool KeepsManifold(const DecimationMesh& mesh, const Corners& corners)
{
    Halfedge edges[3];
    for (int i = 0; i < 3; ++i)
    {
        // A vertex without faces counts as border too; its fan is empty, so its edge stays invalid
        // and passes the tests below.
        if (!mesh.is_boundary(corners[i]))
            return false;
        for (const Halfedge edge : Fan(mesh, corners[i]))
            if (mesh.to_vertex_handle(edge) == corners[(i + 1) % 3])
                edges[i] = edge;
        // An edge that has a face on this side can't take another, be it a third face or one that
        // runs the wrong way round.
        if (edges[i].is_valid() && !mesh.is_boundary(edges[i]))
            return false;
    }
    for (int i = 0; i < 3; ++i)
        if (const Halfedge next = edges[(i + 1) % 3];
            edges[i].is_valid() && next.is_valid() && ShutsOtherFacesOut(mesh, edges[i], next))
            return false;
    return true;
}

void AddSeparateFace(DecimationMesh& mesh, Corners corners)
{
    for (Vertex& corner : corners)
    {
        // The point is copied first, since add_vertex can move the storage that a reference would
        // point into.
        corner = mesh.add_vertex(Point(mesh.point(corner)));
        mesh.status(corner).set_fixed_nonmanifold(true);
    }
    const Face face = mesh.add_face(corners.data(), corners.size());
    mesh.status(face).set_fixed_nonmanifold(true);
    for (const OpenMesh::EdgeHandle edge : mesh.fe_range(face))
        mesh.status(edge).set_fixed_nonmanifold(true);
}

} // namespace

template <class T>
void ConvertToDecimationMesh(DecimationMesh& target, const cadcam::kxTMesh<T>& source)
{
    cadcam::kxTMesh<float> joined(source.GetUnits());
    cadcam::CopyMeshData(source, joined);
    // Joining comes after the rounding, as different doubles can become one float: 1.0 and
    // 1.00000001 both give 1.0f.
    cadcam::MergeMeshPointsByHash(joined, 0.0f);
    // Checked before the target is touched, so a throw leaves it as it was.
    for (const auto& point : joined.GetPoints())
        cadcam::CheckFinite(point);

    // With 10 vertices already in the target, point 3 becomes vertex 13. Vertices added for
    // separate faces go behind all of these and don't shift them.
    const std::size_t base = target.n_vertices();
    const std::size_t faces = target.n_faces() + joined.GetTriangleCount();
    // In a closed mesh each edge serves two faces, so 12 faces have 18 edges.
    target.reserve(base + joined.GetPoints().size(), 3 * faces / 2, faces);
    for (const auto& [x, y, z] : joined.GetPoints())
        target.add_vertex(Point(x, y, z));
    for (const auto& triangle : joined.GetTriangles())
    {
        const auto [a, b, c] = triangle.points;
        if (a == b || b == c || c == a)
            continue;
        const Corners corners{Vertex(int(base + a)), Vertex(int(base + b)), Vertex(int(base + c))};
        if (KeepsManifold(target, corners))
            target.add_face(corners.data(), corners.size());
        else
            AddSeparateFace(target, corners);
    }
}

template <class T>
void ConvertFromDecimationMesh(const DecimationMesh& source, cadcam::kxTMesh<T>& target)
{
    const auto pointOf = [&](Vertex vertex)
    {
        const Point& point = source.point(vertex);
        return cadcam::kxTPoint3d<T>(point[0], point[1], point[2]);
    };
    cadcam::kxMeshArrays<T> arrays;
    for (const Face face : source.all_faces())
    {
        // all_faces() also visits deleted faces, which stay stored until a garbage collection.
        if (source.status(face).deleted())
            continue;
        const auto [a, b, c] = GetCorners(source, face);
        // The normal is computed anew from the corners in T, not taken from the mesh's stored
        // float normals.
        cadcam::AddMeshTriangleIfValid(arrays, pointOf(a), pointOf(b), pointOf(c),
                                       cadcam::GetFaceNormal(pointOf(a), pointOf(b), pointOf(c)));
    }
    target.AssignUnified(arrays);
}

template void ConvertToDecimationMesh(DecimationMesh&, const cadcam::kxTMesh<float>&);
template void ConvertToDecimationMesh(DecimationMesh&, const cadcam::kxTMesh<double>&);
template void ConvertFromDecimationMesh(const DecimationMesh&, cadcam::kxTMesh<float>&);
template void ConvertFromDecimationMesh(const DecimationMesh&, cadcam::kxTMesh<double>&);

} // namespace OpenMeshUtils
