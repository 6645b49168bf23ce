/*
 * Keeps one heap and a list of pools per thread and hands out counted pointers to them, so
 * dropping the thread's own pointers ends only what no one else holds.
 */
#include "misc/memory/kxMemoryPoolManager.h"

#include "misc/memory/ThreadData.h"

#include <algorithm>
#include <vector>

namespace misc
{

namespace
{

constexpr std::size_t arenaSize = 262144;

struct ThreadData
{
    kxAutoPointer<kxMemoryHeap> heap;
    std::vector<kxAutoPointer<kxMemoryPool>> pools;
};

} // namespace

kxAutoPointer<kxMemoryHeap> kxMemoryPoolManager::GetThreadHeap()
{
    kxAutoPointer<kxMemoryHeap>& heap = GetThreadData<ThreadData>().heap;
    if (!heap)
        heap = kxAutoPointer(new kxMemoryHeap);
    return heap;
}

kxAutoPointer<kxMemoryPool> kxMemoryPoolManager::GetThreadPool(std::size_t nodeSize)
{
    auto& pools = GetThreadData<ThreadData>().pools;
    for (const auto& pool : pools)
        if (pool->GetNodeSize() == nodeSize)
            return pool;
    // Nodes of 24 bytes come 10922 to an arena; a node larger than arenaSize gets an arena to
    // itself.
    pools.emplace_back(new kxMemoryPool(nodeSize, std::max<std::size_t>(1, arenaSize / nodeSize)));
    return pools.back();
}

void kxMemoryPoolManager::ReleaseThreadData()
{
    GetThreadData<ThreadData>() = {};
}

} // namespace misc
