#pragma once

#include "cc/operations/mesh/CollOptMesh.h"

namespace cc
{

/// Lets operations on the same meshes share one grid. Meshes are told apart by their addresses and their order; an
/// entry keeps its meshes alive. When the cache is full the oldest entry gives way. It takes no lock.
class kxCollOptMeshCache
{
public:
    explicit kxCollOptMeshCache(std::uint64_t capacity) : m_capacity(capacity) {}

    /// The entry of these meshes, or a new one. A build that fails leaves the cache as it was.
    misc::kxAutoPointer<const CollOptMesh> GetOptMesh(interact::kxUpdateHandlerExecutant& progress,
                                                      const CollOptMesh::Meshes& meshes,
                                                      std::uint64_t requestedCellCount = CollOptMesh::defaultCellCount,
                                                      bool limitCellCount = true);

    std::size_t GetSize() const { return m_entries.size(); }

private:
    std::uint64_t m_capacity;
    std::vector<misc::kxAutoPointer<const CollOptMesh>> m_entries;
    std::size_t m_oldest = 0;
};

} // namespace cc
