/*
 * Times distance queries and yes-or-no tests on pairs of simple convex shapes. MakePairs builds a
 * fixed pool of randomly sized and turned pairs from the two kind arguments, and the benchmarks go
 * through that pool so that no single pair decides the result. Random starts from a fixed seed, so
 * the same arguments give the same pairs in each run.
 */
#include "Objects.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace
{

constexpr int pairCount = 256;
constexpr const char* kinds[] = {"box", "cylinder", "cone", "sphere"};

// Sizes are drawn from 1 to 3 and halved where a radius is wanted, which keeps the kinds
// comparable. The cases must stay in the order of the names in kinds; a number above 2 gives a
// sphere.
Thing MakeThing(Random& random, int kind)
{
    const auto size = [&] { return random.Number(1, 3); };
    switch (kind)
    {
    case 0:
        return Thing(DT_NewBox(size(), size(), size()));
    case 1:
        return Thing(DT_NewCylinder(size() / 2, size()));
    case 2:
        return Thing(DT_NewCone(size() / 2, size()));
    default:
        return Thing(DT_NewSphere(size() / 2));
    }
}

struct Pair
{
    Thing a;
    Thing b;
    // Kept so that YesOrNo can move b away and put it back in the same place.
    Point position;
};

/// The centres are as far apart as between the two numbers; the shapes are about 2 across.
std::vector<Pair> MakePairs(const benchmark::State& state, double from, double to)
{
    Random random;
    std::vector<Pair> pairs;
    for (int i = 0; i < pairCount; ++i)
    {
        pairs.push_back(
            {MakeThing(random, int(state.range(0))), MakeThing(random, int(state.range(1))), random.Away(from, to)});
        random.Turn(pairs.back().a.object.get());
        random.Turn(pairs.back().b.object.get());
        // Object a is not moved here, so this position is also the offset between the two.
        pairs.back().b.MoveTo(pairs.back().position);
    }
    return pairs;
}

void Name(benchmark::State& state)
{
    state.SetLabel(std::string(kinds[state.range(0)]) + " and " + kinds[state.range(1)]);
}

void ClosestPoints(benchmark::State& state)
{
    const std::vector<Pair> pairs = MakePairs(state, 3, 6);
    std::size_t i = 0;
    double points[2][3];
    for (auto _ : state)
    {
        const Pair& pair = pairs[i++ % pairCount];
        benchmark::DoNotOptimize(
            DT_GetClosestPair(pair.a.object.get(), pair.b.object.get(), 1e30, points[0], points[1]));
    }
    Name(state);
}

/// One test of a scene of a pair, about half of which collide. With the second argument the objects have
/// been tested in this place before, as when they move little.
void YesOrNo(benchmark::State& state)
{
    const std::vector<Pair> pairs = MakePairs(state, 0.5, 2.5);
    const bool again = state.range(2) != 0;
    std::vector<Testing> scenes(pairCount);
    for (int i = 0; i < pairCount; ++i)
    {
        scenes[i].Add(pairs[i].a);
        scenes[i].Add(pairs[i].b);
    }
    std::uint32_t collisions = 0;
    for (auto _ : state)
    {
        for (const Pair& pair : pairs)
        {
            // What was known of the pair is forgotten.
            pair.b.MoveTo({100, 100, 100});
            pair.b.MoveTo(pair.position);
        }
        // Reset in each iteration, so the counter at the end describes one pass over the pool, not
        // the sum of them all.
        collisions = 0;
        // This untimed run lets the scenes see the objects in their new place before the clock
        // starts.
        for (int i = 0; i < pairCount && again; ++i)
            scenes[i].Run();
        const auto start = std::chrono::steady_clock::now();
        for (const Testing& scene : scenes)
            collisions += scene.Run();
        const std::chrono::duration<double> duration = std::chrono::steady_clock::now() - start;
        // The clock covers 256 tests, so the division makes the reported time that of one.
        state.SetIterationTime(duration.count() / pairCount);
    }
    Name(state);
    state.counters["collide"] = double(collisions) / pairCount;
}

/// Closest points on several threads; compare the items per second.
void SharedObjects(benchmark::State& state)
{
    // Static, so that all threads query the same objects. The first thread to arrive builds them
    // while the others wait, and later calls reuse them whatever their arguments.
    static const std::vector<Pair> pairs = MakePairs(state, 3, 6);
    std::size_t i = 0;
    double points[2][3];
    for (auto _ : state)
    {
        const Pair& pair = pairs[i++ % pairCount];
        benchmark::DoNotOptimize(
            DT_GetClosestPair(pair.a.object.get(), pair.b.object.get(), 1e30, points[0], points[1]));
    }
    state.SetItemsProcessed(state.iterations());
}

} // namespace

BENCHMARK(ClosestPoints)->ArgsProduct({{0, 1, 2, 3}, {0, 1, 2, 3}});
// Manual time takes the value given to SetIterationTime. The iteration count is fixed, so the
// untimed moves do not lengthen the run.
BENCHMARK(YesOrNo)->ArgsProduct({{0, 1, 2, 3}, {0, 1, 2, 3}, {0, 1}})->UseManualTime()->Iterations(200);
BENCHMARK(SharedObjects)->Args({1, 0})->ThreadRange(1, 8)->UseRealTime();
