#pragma once

#include "cadcam/mesh/decimation/DecimationMesh.h"

namespace OpenMeshUtils
{

/// A binary heap of vertices with the smallest key in front, in which a vertex can be found and moved.
class VertexHeap
{
public:
    static constexpr std::int32_t notStored = -1;

    /// Where each vertex of the mesh stands; all notStored at first. Heaps that hold different vertices may share it.
    explicit VertexHeap(std::vector<std::int32_t>& positions) : m_positions(positions) {}

    bool IsEmpty() const { return m_entries.empty(); }
    bool Contains(Vertex vertex) const { return m_positions[vertex.idx()] != notStored; }

    /// Inserts the vertex or gives it another key.
    void Set(Vertex vertex, float key);
    /// If it is there.
    void Remove(Vertex vertex);
    Vertex Pop();
    void Clear();

private:
    struct Entry
    {
        float key;
        Vertex vertex;
    };

    /// Puts an entry into a hole, or below or above it.
    void Settle(std::size_t hole, const Entry& entry);
    void Put(std::size_t position, const Entry& entry);

    std::vector<Entry> m_entries;
    std::vector<std::int32_t>& m_positions;
};

} // namespace OpenMeshUtils
