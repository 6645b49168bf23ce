/*
 * Times copying a kxAutoPointer from a shared one and destroying the copy in the same round.
 */
#include "misc/memory/kxAutoPointer.h"

#include <benchmark/benchmark.h>

static void CopyAndReleaseAutoPointer(benchmark::State& state)
{
    const misc::kxAutoPointer<int> shared(new int(1));
    for (auto _ : state)
    {
        misc::kxAutoPointer<int> copy = shared;
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(CopyAndReleaseAutoPointer);
