/*
 * Points at vertices of its own or at the caller's, and keeps the list of shapes to refit when the
 * latter move.
 */
#include "solid/convex/shapes/VertexArray.h"

#include "solid/convex/shapes/DT_Complex.h"

#include <algorithm>

namespace convex
{

void VertexArray::Own(platform::LargeVector<Vector> vertices)
{
    m_owned = std::move(vertices);
    m_first = reinterpret_cast<const char*>(m_owned.data());
    m_stride = sizeof(Vector);
    m_size = m_owned.size();
}

void VertexArray::MoveTo(const void* first)
{
    m_first = static_cast<const char*>(first);
    // Has() now accepts every index, and the stride stays as it was.
    m_size = unknownSize;
    m_owned.clear();
    for (DT_Complex* shape : m_shapes)
        shape->Refit();
}

void VertexArray::AddShape(DT_Complex& shape)
{
    const std::lock_guard lock(m_shapesLock);
    m_shapes.push_back(&shape);
}

void VertexArray::RemoveShape(DT_Complex& shape)
{
    const std::lock_guard lock(m_shapesLock);
    // The shape must be on the list, since erasing end() is undefined.
    m_shapes.erase(std::find(m_shapes.begin(), m_shapes.end(), &shape));
}

} // namespace convex
