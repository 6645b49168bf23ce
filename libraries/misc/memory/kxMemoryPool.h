#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

namespace misc
{

/// Nodes of one size, cut out of large arenas. An arena whose nodes are all free goes back to the
/// system, except the last one. Any thread may use the pool, whose end frees all nodes.
class kxMemoryPool
{
public:
    /// The node size is a multiple of a pointer's.
    kxMemoryPool(std::size_t nodeSize, std::size_t nodesPerArena);
    ~kxMemoryPool();

    /// A node of at least this size. Throws kxException for more than the node size, and when there
    /// is no memory left.
    void* Alloc(std::size_t size);
    /// Throws kxException when the node isn't one of this pool. Null is allowed.
    void Free(void* node);

    std::size_t GetNodeSize() const { return m_nodeSize; }

private:
    class Arena;

    const std::size_t m_nodeSize;
    const std::size_t m_nodesPerArena;
    std::mutex m_lock;
    std::vector<std::unique_ptr<Arena>> m_arenas;
    /// The one used last, or null.
    Arena* m_current = nullptr;
};

} // namespace misc
