#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <array>
#include <vector>

/// The steps by which the compiler draws a mesh.
namespace mmedia
{

/// For each triangle; edge k runs from corner k to the next.
using EdgeFlags = std::vector<std::array<bool, 3>>;

/// With the normals of the corners, times the sign.
void DrawMeshTriangles(const cadcam::kxTMesh<float>& mesh, float sign);
/// With the normals of the faces, turned to the front of their triangles if they are to be aligned.
void DrawMeshFlat(const cadcam::kxTMesh<float>& mesh, bool alignNormals);
/// In black, leaving colour, lighting and line width as they were.
void DrawMeshEdges(const cadcam::kxTMesh<float>& mesh, const EdgeFlags& edges, float lineWidth);

/// Of a mesh with normals of its own: the borders, and the edges at an end of which the normals of
/// the two triangles are further than the angle, in degrees, from being parallel. Corners within the
/// tolerance count as one.
EdgeFlags FindCreaseEdges(const cadcam::kxTMesh<float>& mesh, float tolerance, float angle);

} // namespace mmedia
