/*
 * Times the collision checker from outside: stepping a tool over a mesh, moving many meshes,
 * checking on several threads, and registering tools and meshes anew. Objects and their pairs are
 * set up before the timed loop. Inside it, ObjectChanged sets positions and CheckCollision
 * follows, or AddObject is called again with a known id. Two of the benchmarks expect no collision
 * and report an error if one turns up.
 */
#include "support/CheckerHost.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <numeric>

using namespace host;

namespace
{

const std::set<double> depths{0.02, 0.03, 0.1};

/// A ball mill goes to and fro over hills in steps of 1 mm, clear of them by a few tenths.
void ToolOverMesh(benchmark::State& state, double safetyDistance, bool swept)
{
    Checker checker(0.01, depths, swept, swept, safetyDistance, false);
    const misc::kxstring tool = L"tool";
    checker.AddObject(tool, Mill<cadcam::kxSpherMill>(), 0.01);
    checker.AddObject(L"waves", Waves(200, int(state.range(0))));
    checker.AddCollisionPair(tool, L"waves");
    std::vector<Matrix> path;
    // |step| - 80 runs from 80 down to -80 and up again to 79. The path has 320 places and closes
    // with a step of 1, so wrapping round brings no jump that a swept check would have to cover.
    for (int step = -160; step < 160; ++step)
    {
        const float x = float(std::abs(step) - 80);
        // The safety distance comes on top of the gap of 0.2, so the height above the wave always
        // exceeds the distance demanded.
        path.push_back(At(x, 7, GetWaveHeight(x, 7) + 0.2f + float(safetyDistance)));
    }
    std::size_t step = 0, events = 0;
    for (auto _ : state)
    {
        checker.ObjectChanged(tool, path[step++ % path.size()]);
        events += checker.CheckCollision();
    }
    // The step counter equals the iterations, so this is the average of what CheckCollision
    // returned.
    state.counters["events"] = double(events) / double(step);
}
BENCHMARK_CAPTURE(ToolOverMesh, AtRest, 0, false)->Arg(100'000)->Arg(1'000'000);
BENCHMARK_CAPTURE(ToolOverMesh, WithSafetyDistance, 1, false)->Arg(100'000)->Arg(1'000'000);
BENCHMARK_CAPTURE(ToolOverMesh, Swept, 0, true)->Arg(100'000)->Arg(1'000'000);

/// 30 sheets of hills, a million triangles in all, stacked 4 mm apart so that their boxes overlap; 5 of them move.
void MachineOfMeshes(benchmark::State& state)
{
    constexpr int meshCount = 30, pairCount = 200;
    Checker checker(0.01, 0, false);
    const Mesh sheet = Waves(200, 1'000'000 / meshCount);
    std::vector<misc::kxstring> ids;
    for (int i = 0; i < meshCount; ++i)
    {
        checker.AddObject(ids.emplace_back("mesh " + std::to_string(i)), sheet);
        checker.ObjectChanged(ids.back(), At(0, 0, 4 * float(i)));
    }
    // Pairs neighbours first, then sheets two apart, and so on. Distances 1 to 7 give 29 + 28 +
    // ... + 23 = 182 pairs, and the last 18 come from distance 8.
    for (int distance = 1, pairs = 0; pairs < pairCount; ++distance)
        for (int i = 0; i + distance < meshCount && pairs < pairCount; ++i, ++pairs)
            checker.AddCollisionPair(ids[i], ids[i + distance]);
    float time = 0;
    for (auto _ : state)
    {
        time += 0.01f;
        // Sheets 2, 8, 14, 20 and 26 circle with radius 2 at their own height.
        for (int i = 2; i < meshCount; i += 6)
            checker.ObjectChanged(ids[i], At(2 * std::sin(time), 2 * std::cos(time), 4 * float(i)));
        if (checker.CheckCollision())
            state.SkipWithError("the sheets collide");
    }
}
BENCHMARK(MachineOfMeshes);

/// The same steps on one thread and on several, by turns. The ratios of their times should stay below 1.1 while other
/// programs use all cores, too.
void ParallelChecks(benchmark::State& state)
{
    constexpr int meshCount = 90, pairsPerMesh = 5, stepsPerTurn = 50;
    struct Machine
    {
        Checker checker{0.01, 0, false};
        std::vector<double> times;
    } machines[2];
    // Only the second machine gets the thread count; the first keeps its default and serves as the
    // yardstick.
    machines[1].checker.SetMaxNumberOfParallelChecks(int(state.range(0)));
    const Mesh sheet = Waves(200, 10'000);
    for (Machine& machine : machines)
    {
        for (int i = 0; i < meshCount; ++i)
            machine.checker.AddObject(std::to_string(i), sheet);
        // The index wraps, so mesh 89 is paired with 0 to 4 and each mesh has 10 partners, which
        // makes 450 pairs in all.
        for (int i = 0; i < meshCount; ++i)
            for (int k = 1; k <= pairsPerMesh; ++k)
                machine.checker.AddCollisionPair(std::to_string(i), std::to_string((i + k) % meshCount));
        for (int i = 0; i < meshCount; ++i)
            machine.checker.ObjectChanged(std::to_string(i), At(0, 0, 4 * float(i)));
    }
    // The machines take turns of 50 steps within one iteration, so that a load from other programs
    // strikes both alike.
    for (auto _ : state)
        for (Machine& machine : machines)
            for (int step = 0; step < stepsPerTurn; ++step)
            {
                const auto start = std::chrono::steady_clock::now();
                for (int i = 0; i < state.range(1); ++i)
                    machine.checker.ObjectChanged(std::to_string(i), At(0.1f * float(step % 7), 0, 4 * float(i)));
                if (machine.checker.CheckCollision())
                    state.SkipWithError("the sheets collide");
                const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
                machine.times.push_back(time.count());
            }
    double medians[2], means[2];
    for (int i = 0; i < 2; ++i)
    {
        std::vector<double>& times = machines[i].times;
        means[i] = std::accumulate(times.begin(), times.end(), 0.0) / double(times.size());
        // Only the middle element has to be in its place. The median shrugs off single slow steps,
        // which show in the mean.
        std::ranges::nth_element(times, times.begin() + std::ssize(times) / 2);
        medians[i] = times[times.size() / 2];
    }
    state.counters["us"] = medians[1];
    state.counters["alone us"] = medians[0];
    state.counters["ratio"] = medians[1] / medians[0];
    state.counters["ratio of means"] = means[1] / means[0];
}
// Real time, because work on other threads does not count in the CPU time of the main one.
BENCHMARK(ParallelChecks)->ArgsProduct({{1, 4, 8}, {1, 20, 90}})->ArgNames({"threads", "moving"})->UseRealTime();

/// A workpiece that comes anew after a cut. When it is swept it also has the pair with its tool, and so a grid.
void RegisterMesh(benchmark::State& state, bool swept)
{
    Checker checker(0.01, {}, swept, swept, 0, false);
    checker.SetMaxNumberOfParallelChecks(int(state.range(1)));
    const Mesh waves = Waves(200, int(state.range(0)));
    checker.AddObject(L"waves", waves);
    if (swept)
    {
        checker.AddObject(L"tool", Mill<cadcam::kxSpherMill>(), 0.01);
        checker.AddCollisionPair(L"tool", L"waves");
    }
    // The id is already known, so no round times a first registration.
    for (auto _ : state)
        checker.AddObject(L"waves", waves);
}
void MeshSizes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgsProduct({{100'000, 2'000'000}, {1, 4, 8}})->ArgNames({"triangles", "threads"});
    benchmark->Unit(benchmark::kMillisecond)->UseRealTime();
}
BENCHMARK_CAPTURE(RegisterMesh, AtRest, false)->Apply(MeshSizes);
BENCHMARK_CAPTURE(RegisterMesh, Swept, true)->Apply(MeshSizes);

/// A mill whose holder has this many profile points, as a whole or part by part. When it is swept there is a mesh,
/// which can come anew instead of the tool.
void RegisterTool(benchmark::State& state, bool swept, bool isMeshNew = false)
{
    std::vector<cadcam::kxTPoint2d<double>> profile{{0, 0}};
    const auto count = double(state.range(0));
    // These count + 1 points wave between 20 and 30 in the first coordinate and climb from 0 to 80
    // in the second. The points before and after them, with 0 in the first, close the profile, so
    // a count of 10 gives 13 points.
    for (double i = 0; i <= count; ++i)
        profile.emplace_back(25 + 5 * std::sin(i * 20 / count), i * 80 / count);
    profile.emplace_back(0, 80);
    const auto holder =
        cadcam::CreateHolderFromPoints(profile.data(), static_cast<std::int32_t>(profile.size()), metric);
    const Tool tool(new cadcam::kxEndMill(10, holder, 40, 20, cadcam::kxTool::Arbor(metric), metric));
    const Mesh waves = Waves(200, 1000);
    Checker checker(0.01, {}, swept, swept, 0, state.range(1) != 0);
    checker.AddObject(L"tool", tool, 0.01);
    if (swept)
    {
        checker.AddObject(L"waves", waves);
        checker.AddCollisionPair(L"tool", L"waves");
    }
    // A new mesh needs a swept run, as only then has it been registered beforehand and paired with
    // the tool.
    for (auto _ : state)
        isMeshNew ? checker.AddObject(L"waves", waves) : checker.AddObject(L"tool", tool, 0.01);
}
void HolderSizes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgsProduct({{10, 1000, 4000, 16000}, {0, 1}})->ArgNames({"points", "parts"});
    benchmark->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(RegisterTool, AtRest, false)->Apply(HolderSizes);
BENCHMARK_CAPTURE(RegisterTool, Swept, true)->Apply(HolderSizes);
BENCHMARK_CAPTURE(RegisterTool, SweptMeshIsNew, true, true)->Apply(HolderSizes);

/// Part by part, with three depth thresholds, against ten meshes.
void ChangeTool(benchmark::State& state, bool swept)
{
    Checker checker(0.01, depths, swept, swept, 1, true);
    const Tool tools[] = {Mill(), Mill<cadcam::kxSpherMill>()};
    checker.AddObject(L"tool", tools[0], 0.01);
    for (int i = 0; i < 10; ++i)
    {
        checker.AddObject(std::to_string(i), Waves(200, 10'000));
        checker.AddCollisionPair(L"tool", std::to_string(i));
    }
    std::size_t change = 0;
    // Starts with tools[1], as tools[0] is already registered, so each round brings a different
    // tool from the one before.
    for (auto _ : state)
        checker.AddObject(L"tool", tools[++change % 2], 0.01);
}
BENCHMARK_CAPTURE(ChangeTool, AtRest, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeTool, Swept, true)->Unit(benchmark::kMillisecond);

} // namespace
