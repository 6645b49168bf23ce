#pragma once

#include "platform/LargeMemory.h"
#include "solid/convex/math/Vector.h"

#include <cstdint>
#include <cstring>
#include <mutex>
#include <vector>

namespace convex
{

class DT_Complex;

/// The vertices of complex shapes: the caller's array, or one of the library's own. The shapes built
/// on it are known, so that they can follow when the caller's array moves.
class VertexArray
{
public:
    VertexArray() = default;
    VertexArray(const void* first, std::uint32_t stride)
        : m_first(static_cast<const char*>(first)), m_stride(stride), m_size(first != nullptr ? unknownSize : 0)
    {
    }
    VertexArray(const VertexArray&) = delete;
    VertexArray& operator=(const VertexArray&) = delete;

    Vector operator[](std::uint32_t index) const
    {
        Vector vertex;
        std::memcpy(&vertex, m_first + std::size_t(index) * m_stride, sizeof vertex);
        return vertex;
    }

    bool IsEmpty() const { return m_size == 0; }
    /// Of the caller's array the size isn't known.
    bool Has(std::uint32_t index) const { return index < m_size; }

    void Own(platform::LargeVector<Vector> vertices);
    /// The shapes on the array follow.
    void MoveTo(const void* first);

    void AddShape(DT_Complex& shape);
    void RemoveShape(DT_Complex& shape);

private:
    static constexpr std::size_t unknownSize = std::size_t(-1);

    const char* m_first = nullptr;
    std::uint32_t m_stride = sizeof(Vector);
    std::size_t m_size = 0;
    platform::LargeVector<Vector> m_owned;

    /// Threads may build shapes on one array at the same time.
    std::mutex m_shapesLock;
    std::vector<DT_Complex*> m_shapes;
};

} // namespace convex
