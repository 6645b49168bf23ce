/*
 * Times simplifying, reducing, merging, trimming and measuring on long open polylines. Each
 * benchmark makes a straight or a jittering run and has it passed with a lambda to OverRuns, which
 * holds the timed loop and reports the size. KX_OVER_RUNS registers them with the same sizes, from
 * 1000 to 100000 points.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/PolyLineReduction.h"
#include "cadcam/polylines/PolyLineSimplifier.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "cadcam/polylines/kx2dPolyReductor.h"
#include "cadcam/polylines/kxPolyLineUtils.h"

#include <benchmark/benchmark.h>

#include <cmath>

using namespace cadcam;

namespace
{

using PolyLine = kx2dPolyLine<double>;

/// Points a hundredth apart along a slanted line.
PolyLine MakeStraightRun(std::int64_t count)
{
    PolyLine run;
    // 0.008 and 0.006 are the legs of a right triangle whose hypotenuse is 0.01.
    for (std::int64_t i = 0; i < count; ++i)
        run.GetPoints().emplace_back(0.008 * double(i), 0.006 * double(i));
    return run;
}

/// Goes to and fro by a little more than its step, as measured points do.
PolyLine MakeJitteringRun(std::int64_t count)
{
    PolyLine run = MakeStraightRun(count);
    // The jitter comes from the index and not from a random engine, so it is the same in each run.
    for (std::size_t i = 0; i < run.GetPoints().size(); ++i)
        run.GetPoints()[i].x += 0.02 * std::sin(double(i * i % 1000));
    return run;
}

// The function gets the same run in each iteration. One that works in place must take it by value,
// so that it changes a copy; the time for that copy is counted.
template <class Function>
void OverRuns(benchmark::State& state, PolyLine run, Function function)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(function(run));
    state.SetComplexityN(state.range(0));
}
#define KX_OVER_RUNS(function)                                                                                         \
    BENCHMARK(function)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)->Complexity()

void SimplifyByVertices(benchmark::State& state)
{
    OverRuns(state, MakeStraightRun(state.range(0)),
             [](const PolyLine& run) { return SimplifyPolyLineByVertices(run, 1e-12); });
}
KX_OVER_RUNS(SimplifyByVertices);

void SimplifyJitterByVertices(benchmark::State& state)
{
    // Across the run the jitter is at most 0.6 * 0.02 = 0.012, far below the tolerance of 0.1.
    OverRuns(state, MakeJitteringRun(state.range(0)),
             [](const PolyLine& run) { return SimplifyPolyLineByVertices(run, 0.1); });
}
KX_OVER_RUNS(SimplifyJitterByVertices);

void SimplifyByCones(benchmark::State& state)
{
    OverRuns(state, MakeJitteringRun(state.range(0)),
             [](PolyLine run)
             {
                 SimplifyPolyLine(run, 0.1);
                 return run;
             });
}
KX_OVER_RUNS(SimplifyByCones);

void ReduceByHalving(benchmark::State& state)
{
    // Here the tolerance of 0.01 lies just below the 0.012 that the jitter can reach across the
    // run.
    OverRuns(state, MakeJitteringRun(state.range(0)), [](const PolyLine& run) { return ReducePolyLine(run, 0.01); });
}
KX_OVER_RUNS(ReduceByHalving);

void ReduceByCones(benchmark::State& state)
{
    OverRuns(state, MakeStraightRun(state.range(0)),
             [](PolyLine run)
             {
                 kx2dPolyReductor<double>(run, 0.1).Reduce();
                 return run;
             });
}
KX_OVER_RUNS(ReduceByCones);

void MergeParallel(benchmark::State& state, const PolyLine& run, double tolerance)
{
    OverRuns(state, run,
             [&](PolyLine merged)
             {
                 kxParallelSegmentsEliminator::EliminateOnPolyLine(merged, tolerance, false);
                 return merged;
             });
}
void MergeParallelSegments(benchmark::State& state)
{
    MergeParallel(state, MakeStraightRun(state.range(0)), 1e-9);
}
KX_OVER_RUNS(MergeParallelSegments);

void MergeJitteringSegments(benchmark::State& state)
{
    // The jitters of two points can differ by up to 0.04, just less than this tolerance.
    MergeParallel(state, MakeJitteringRun(state.range(0)), 0.041);
}
KX_OVER_RUNS(MergeJitteringSegments);

void RemoveShort(benchmark::State& state)
{
    // A segment is only 0.01 long, so about a hundred fit into the limit of 1.
    OverRuns(state, MakeStraightRun(state.range(0)), [](const PolyLine& run) { return RemoveShortSegments(run, 1.0); });
}
KX_OVER_RUNS(RemoveShort);

void TrimHalf(benchmark::State& state)
{
    OverRuns(state, MakeStraightRun(state.range(0)),
             [](PolyLine run)
             {
                 kxPolyLineUtils::TrimPolylineStart(run, run.GetLength() / 2);
                 return run;
             });
}
KX_OVER_RUNS(TrimHalf);

void DistanceToPolyLine(benchmark::State& state)
{
    OverRuns(state, MakeJitteringRun(state.range(0)),
             [](const PolyLine& run) {
                 // Without the jitter the nearest place is (2.4, 1.8), a distance of 1 away and
                 // 300 points along, whatever the length of the run.
                 return kxMinSquaredDistance::CalculateToGeometry({3, 1}, run);
             });
}
KX_OVER_RUNS(DistanceToPolyLine);

} // namespace
