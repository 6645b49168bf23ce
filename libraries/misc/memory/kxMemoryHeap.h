#pragma once

#include <cstddef>
#include <mutex>

namespace misc
{

/// Blocks of any size that go together with their heap at the latest. Any thread may use it.
class kxMemoryHeap
{
public:
    kxMemoryHeap() = default;
    ~kxMemoryHeap();
    kxMemoryHeap(const kxMemoryHeap&) = delete;
    kxMemoryHeap& operator=(const kxMemoryHeap&) = delete;

    /// Throws kxException when there is no memory left.
    void* Alloc(std::size_t size);
    /// Takes a block of this heap, or null.
    void Free(void* memory);

private:
    struct Block;

    std::mutex m_lock;
    Block* m_first = nullptr;
};

} // namespace misc
