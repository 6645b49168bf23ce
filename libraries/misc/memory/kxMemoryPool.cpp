/*
 * Hands out nodes from arenas, each of which keeps its free nodes in a linked list. Alloc and Free
 * try the current arena first and search the others only when it can't serve. Both work under the
 * pool's lock, on which the arenas rely because they have none.
 */
#include "misc/memory/kxMemoryPool.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <functional>
#include <new>

namespace misc
{

class kxMemoryPool::Arena
{
public:
    Arena(std::size_t nodeSize, std::size_t nodeCount) : m_size(nodeSize * nodeCount), m_memory(new std::byte[m_size])
    {
        // Linking from the back puts the lowest address first in the list: three nodes of 24 bytes
        // are linked at 48, 24 and 0, then taken at 0, 24 and 48.
        for (std::size_t end = m_size; end > 0; end -= nodeSize)
            Link(m_memory.get() + end - nodeSize);
    }

    bool IsUnused() const { return m_used == 0; }
    bool IsFull() const { return !m_free; }

    // The arena must not be full, since the first free node is read without a check.
    void* Take()
    {
        ++m_used;
        return std::exchange(m_free, m_free->next);
    }

    bool Owns(const void* node) const
    {
        // std::less orders pointers into different arrays too, which the built-in operator doesn't
        // promise.
        const std::less<const void*> isBefore;
        return !isBefore(node, m_memory.get()) && isBefore(node, m_memory.get() + m_size);
    }

    void PutBack(void* node)
    {
        --m_used;
        Link(node);
    }

private:
    struct FreeNode
    {
        FreeNode* next;
    };

    // The link is stored in the node itself, so a node needs room for a pointer and loses its
    // content when freed.
    void Link(void* node) { m_free = new (node) FreeNode{m_free}; }

    std::size_t m_size;
    std::unique_ptr<std::byte[]> m_memory;
    std::size_t m_used = 0;
    FreeNode* m_free = nullptr;
};

kxMemoryPool::kxMemoryPool(std::size_t nodeSize, std::size_t nodesPerArena)
    : m_nodeSize(nodeSize), m_nodesPerArena(nodesPerArena)
{
}

kxMemoryPool::~kxMemoryPool() = default;

void* kxMemoryPool::Alloc(std::size_t size)
{
    if (size > m_nodeSize)
        throw kxException(0, L"Allocation request size too big");
    const std::lock_guard guard(m_lock);
    if (m_current && !m_current->IsFull())
        return m_current->Take();

    const auto withRoom = std::ranges::find_if(m_arenas, [](const auto& arena) { return !arena->IsFull(); });
    if (withRoom != m_arenas.end())
    {
        m_current = withRoom->get();
        return m_current->Take();
    }
    try
    {
        m_arenas.push_back(std::make_unique<Arena>(m_nodeSize, m_nodesPerArena));
    }
    catch (const std::bad_alloc&)
    {
        throw kxException(0, L"Failed to allocate memory");
    }
    m_current = m_arenas.back().get();
    return m_current->Take();
}

void kxMemoryPool::Free(void* node)
{
    if (!node)
        return;
    const std::lock_guard guard(m_lock);
    if (!m_current || !m_current->Owns(node))
    {
        const auto owner = std::ranges::find_if(m_arenas, [&](const auto& arena) { return arena->Owns(node); });
        if (owner == m_arenas.end())
            throw kxException(0, L"kxMemoryPool::Free: Node not allocated by one of our arenas");
        m_current = owner->get();
    }
    m_current->PutBack(node);
    if (m_current->IsUnused() && m_arenas.size() > 1)
    {
        std::erase_if(m_arenas, [&](const auto& arena) { return arena.get() == m_current; });
        // The arena is gone and the pointer would dangle. With null, the next Alloc searches the
        // others.
        m_current = nullptr;
    }
}

} // namespace misc
