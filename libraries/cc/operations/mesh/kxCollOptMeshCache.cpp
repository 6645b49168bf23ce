/*
 * Looks for an entry with equal meshes and otherwise builds one, filling the slots up to the
 * capacity and then overwriting them in turn.
 */
#include "cc/operations/mesh/kxCollOptMeshCache.h"

namespace cc
{

misc::kxAutoPointer<const CollOptMesh> kxCollOptMeshCache::GetOptMesh(interact::kxUpdateHandlerExecutant& progress,
                                                                      const CollOptMesh::Meshes& meshes,
                                                                      std::uint64_t requestedCellCount,
                                                                      bool limitCellCount)
{
    // The cell settings aren't compared: a hit keeps the grid of the request that built it.
    for (const auto& entry : m_entries)
        if (entry->GetMeshes() == meshes)
            return entry;

    const misc::kxAutoPointer<const CollOptMesh> built(
        new CollOptMesh(progress, meshes, requestedCellCount, limitCellCount));
    if (m_entries.size() < m_capacity)
        m_entries.push_back(built);
    else if (m_capacity > 0)
    {
        // With a capacity of 3, the fourth build replaces slot 0 and the seventh does so again.
        m_entries[m_oldest] = built;
        m_oldest = (m_oldest + 1) % m_capacity;
    }
    return built;
}

} // namespace cc
