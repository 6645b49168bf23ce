#include "Objects.h"

#include <benchmark/benchmark.h>

namespace
{

/// Boxes all over a cube, or side by side on a table.
std::vector<Point> Scatter(Random& random, int count, bool onTable)
{
    std::vector<Point> positions(count);
    for (Point& position : positions)
    {
        position = random.InBox(500);
        if (onTable)
            position[2] = 0;
    }
    return positions;
}

std::vector<Thing> MakeBoxes(const Testing& scene, const std::vector<Point>& positions, double size)
{
    std::vector<Thing> boxes;
    for (const Point& position : positions)
    {
        boxes.emplace_back(DT_NewBox(size, size, size));
        boxes.back().MoveTo(position);
        scene.Add(boxes.back());
    }
    return boxes;
}

/// 500 of the boxes move a little, then the pairs of overlapping boxes are brought up to date. That is what a
/// test begins with; the table without responses keeps it from looking at the pairs.
void MoveSome(benchmark::State& state)
{
    Random random;
    const bool onTable = state.range(1) != 0;
    std::vector<Point> positions = Scatter(random, int(state.range(0)), onTable);
    const Testing scene;
    const std::vector<Thing> boxes = MakeBoxes(scene, positions, onTable ? 8 : 30);
    std::vector<Point> steps;
    for (int i = 0; i < 4096; ++i)
        steps.push_back(random.Away(0, 1));
    std::size_t next = 0;
    const Handle<DT_RespTable> noResponses(DT_CreateRespTable());
    for (auto _ : state)
    {
        for (int i = 0; i < 500; ++i, ++next)
        {
            const std::size_t box = next * 20 % boxes.size() + next / boxes.size() % 20;
            for (int k = 0; k < 3; ++k)
                positions[box][k] += steps[next % steps.size()][k];
            boxes[box].MoveTo(positions[box]);
        }
        scene.Run(noResponses.get());
    }
    state.counters["collisions"] = scene.Run();
}

void AddObjects(benchmark::State& state)
{
    Random random;
    const std::vector<Point> positions = Scatter(random, int(state.range(0)), false);
    for (auto _ : state)
    {
        const Testing scene;
        MakeBoxes(scene, positions, 30);
    }
}

void TestAllPairs(benchmark::State& state)
{
    Random random;
    const Testing scene;
    const std::vector<Thing> boxes = MakeBoxes(scene, Scatter(random, int(state.range(0)), false), 30);
    for (auto _ : state)
        benchmark::DoNotOptimize(scene.Run());
}

} // namespace

BENCHMARK(MoveSome)->ArgsProduct({{10000}, {0, 1}})->Unit(benchmark::kMicrosecond);
BENCHMARK(AddObjects)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(TestAllPairs)->Arg(10000)->Unit(benchmark::kMicrosecond);
