/*
 * Compares filling and dropping a list of 10000 records in kxMemoryPoolList and in std::list, and
 * times one allocation and release on a kxMemoryHeap.
 */
#include "misc/memory/kxMemoryPoolList.h"

#include <benchmark/benchmark.h>

#include <list>

namespace
{

using Element = double[11];
struct Record
{
    Element values;
};

template <class List>
void FillAndClear(benchmark::State& state)
{
    for (auto _ : state)
    {
        // Made anew in each round, so that its destructor, which gives up the elements, is timed
        // too.
        List list;
        for (int i = 0; i < 10000; ++i)
            list.push_back(Record());
        benchmark::DoNotOptimize(list.size());
    }
    state.SetItemsProcessed(state.iterations() * 10000);
}
BENCHMARK(FillAndClear<misc::kxMemoryPoolList<Record>>);
BENCHMARK(FillAndClear<std::list<Record>>);

void HeapBlock(benchmark::State& state)
{
    misc::kxMemoryHeap heap;
    for (auto _ : state)
    {
        void* const block = heap.Alloc(48);
        benchmark::DoNotOptimize(block);
        heap.Free(block);
    }
}
BENCHMARK(HeapBlock);

} // namespace
