#include "misc/memory/kxMemoryPoolManager.h"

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

ThreadData& GetThreadData()
{
    thread_local ThreadData data;
    return data;
}

} // namespace

kxAutoPointer<kxMemoryHeap> kxMemoryPoolManager::GetThreadHeap()
{
    kxAutoPointer<kxMemoryHeap>& heap = GetThreadData().heap;
    if (!heap)
        heap = kxAutoPointer(new kxMemoryHeap);
    return heap;
}

kxAutoPointer<kxMemoryPool> kxMemoryPoolManager::GetThreadPool(std::size_t nodeSize)
{
    auto& pools = GetThreadData().pools;
    for (const auto& pool : pools)
        if (pool->GetNodeSize() == nodeSize)
            return pool;
    pools.emplace_back(new kxMemoryPool(nodeSize, std::max<std::size_t>(1, arenaSize / nodeSize)));
    return pools.back();
}

void kxMemoryPoolManager::ReleaseThreadData()
{
    GetThreadData() = {};
}

} // namespace misc
