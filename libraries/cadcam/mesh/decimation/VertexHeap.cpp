/*
 * Keeps the heap order by moving a hole: Set and Remove open one, and Settle finds where the entry
 * belongs. Put writes an entry and its index together, so the positions match the entries after
 * each change.
 */
#include "cadcam/mesh/decimation/VertexHeap.h"

namespace OpenMeshUtils
{

void VertexHeap::Set(Vertex vertex, float key)
{
    if (Contains(vertex))
        return Settle(m_positions[vertex.idx()], {key, vertex});
    m_entries.emplace_back();
    Settle(m_entries.size() - 1, {key, vertex});
}

void VertexHeap::Remove(Vertex vertex)
{
    if (!Contains(vertex))
        return;
    const std::size_t hole = std::exchange(m_positions[vertex.idx()], notStored);
    const Entry last = m_entries.back();
    m_entries.pop_back();
    // If the removed entry was the last, the hole lies past the end and needs no filling.
    if (hole < m_entries.size())
        Settle(hole, last);
}

Vertex VertexHeap::Pop()
{
    const Vertex front = m_entries.front().vertex;
    Remove(front);
    return front;
}

void VertexHeap::Clear()
{
    // Resets only its own entries, because other heaps may share the positions.
    for (const Entry& entry : m_entries)
        m_positions[entry.vertex.idx()] = notStored;
    m_entries.clear();
}

/// An entry sinks below its equals and doesn't rise above them.
void VertexHeap::Settle(std::size_t hole, const Entry& entry)
{
    for (std::size_t child; (child = 2 * hole + 1) < m_entries.size(); hole = child)
    {
        if (child + 1 < m_entries.size() && m_entries[child + 1].key < m_entries[child].key)
            ++child;
        if (entry.key < m_entries[child].key)
            break;
        Put(hole, m_entries[child]);
    }
    // After sinking, the parent is no greater than the entry, so this loop moves only one that
    // didn't sink.
    for (; hole > 0 && entry.key < m_entries[(hole - 1) / 2].key; hole = (hole - 1) / 2)
        Put(hole, m_entries[(hole - 1) / 2]);
    Put(hole, entry);
}

void VertexHeap::Put(std::size_t position, const Entry& entry)
{
    m_entries[position] = entry;
    m_positions[entry.vertex.idx()] = std::int32_t(position);
}

} // namespace OpenMeshUtils
