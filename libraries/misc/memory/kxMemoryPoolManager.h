#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/memory/kxMemoryHeap.h"
#include "misc/memory/kxMemoryPool.h"

namespace misc
{

/// Gives each thread a heap and pools of its own, made when first asked for. Whoever holds one of
/// them may use it longer than the thread lives, and on other threads.
class kxMemoryPoolManager
{
public:
    static kxAutoPointer<kxMemoryHeap> GetThreadHeap();
    /// For nodes of exactly this size.
    static kxAutoPointer<kxMemoryPool> GetThreadPool(std::size_t nodeSize);
    /// Lets go of the calling thread's heap and pools before the thread ends.
    static void ReleaseThreadData();
};

} // namespace misc
