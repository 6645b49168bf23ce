/*
 * Times writing and reading doubles through a memory stream, one value at a time.
 */
#include "misc/streams/kxBIBasicTypes.h"
#include "misc/streams/kxBOBasicTypes.h"
#include "misc/streams/kxMemoryIOStream.h"

#include <benchmark/benchmark.h>

namespace
{

constexpr int count = 1 << 16;

void WriteDouble(benchmark::State& state)
{
    misc::kxMemoryIOStream stream;
    misc::kxBOBasicTypes writer(stream, false);
    // A batch counts as 65536 iterations, so the reported time is that of one double.
    while (state.KeepRunningBatch(count))
    {
        // Going back to the start overwrites the same bytes, so the stream does not grow from
        // batch to batch.
        stream.SetPosition(0);
        for (int i = 0; i < count; ++i)
            writer << double(i);
    }
}

void ReadDouble(benchmark::State& state)
{
    misc::kxMemoryIOStream stream;
    misc::kxBOBasicTypes writer(stream, false);
    for (int i = 0; i < count; ++i)
        writer << double(i);
    misc::kxBIBasicTypes reader(stream, false, true, true);
    while (state.KeepRunningBatch(count))
    {
        stream.SetPosition(0);
        double value;
        for (int i = 0; i < count; ++i)
        {
            reader >> value;
            benchmark::DoNotOptimize(value);
        }
    }
}

} // namespace

BENCHMARK(WriteDouble);
BENCHMARK(ReadDouble);
