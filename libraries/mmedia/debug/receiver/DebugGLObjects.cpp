/*
 * Collects vertices into a polyline or a mesh, and passes the result to the parent on Show.
 */
#include "mmedia/debug/receiver/DebugGLObjects.h"

#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace debugTools
{

using namespace cadcam;

void kxDebugGLObject3dPolyline::AddVertex(float x, float y, float z)
{
    AddPointIfDistinct(m_polyLine, {x, y, z});
}

void kxDebugGLObjectMesh::AddVertex(float x, float y, float z)
{
    m_triangle[m_vertexCount++] = {x, y, z};
    if (m_vertexCount < m_triangle.size())
        return;
    // The next triangle reuses the three slots. One or two vertices still waiting in them at Show
    // haven't reached m_builder.
    m_vertexCount = 0;
    const auto& [a, b, c] = m_triangle;
    AddMeshTriangleIfValid(m_builder, a, b, c, GetFaceNormal(a, b, c));
}

void kxDebugGLObjectMesh::Show()
{
    m_parent->ShowMesh(
        misc::kxAutoPointer(new kxTMesh<float>(kxContainerMesh<float>(m_builder, measures::Units::METRIC))));
}

} // namespace debugTools
