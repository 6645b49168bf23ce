#include "misc/memory/kxMemoryHeap.h"

#include "misc/errors/kxException.h"

#include <cstdlib>
#include <utility>

namespace misc
{

/// Stands in front of the memory that the caller gets.
struct alignas(std::max_align_t) kxMemoryHeap::Block
{
    Block* next;
    /// The pointer to this block, in the block before it or in the heap.
    Block** link;
};

kxMemoryHeap::~kxMemoryHeap()
{
    while (m_first)
        std::free(std::exchange(m_first, m_first->next));
}

void* kxMemoryHeap::Alloc(std::size_t size)
{
    const std::size_t wholeSize = size + sizeof(Block);
    auto* const block = static_cast<Block*>(wholeSize < size ? nullptr : std::malloc(wholeSize));
    if (!block)
        throw kxException(0, L"Failed to allocate memory");

    const std::lock_guard guard(m_lock);
    block->next = m_first;
    block->link = &m_first;
    if (m_first)
        m_first->link = &block->next;
    m_first = block;
    return block + 1;
}

void kxMemoryHeap::Free(void* memory)
{
    if (!memory)
        return;
    Block* const block = static_cast<Block*>(memory) - 1;
    {
        const std::lock_guard guard(m_lock);
        *block->link = block->next;
        if (block->next)
            block->next->link = block->link;
    }
    std::free(block);
}

} // namespace misc
