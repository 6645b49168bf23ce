/*
 * Times collision checks of a mill over a wavy mesh, dropping the mill onto it, and building the
 * optimised mesh. PlanMoves first searches for 64 moves at a chosen distance from the surface, and
 * CheckPosition and CheckMotion then go round them in a circle. MakeMillOverWaves keeps one
 * optimised mesh per size, so planning and timed operations share it and its building stays out of
 * their loops.
 */
#include "cc/operations/Scenes.h"
#include "cc/operations/Tools.h"

#include <benchmark/benchmark.h>

#include <map>

using namespace cc;

namespace
{

constexpr double size = 200.0;

/// The arguments are the thousands of triangles, and 0 for the ball mill or 1 for the bull-nose mill.
void ForMeshesAndMills(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgsProduct({{100, 1000}, {0, 1}})->ArgNames({"k", "bull"})->Unit(benchmark::kMicrosecond);
}

Mesh MakeMesh(const benchmark::State& state)
{
    // With two triangles to a cell, n by n cells give 2 * n * n triangles, so n is the root of 500
    // * k. For k = 100 that is 223, or 99458 triangles.
    return MakeWaves(size, unsigned(std::sqrt(500.0 * double(state.range(0)))));
}

CollOperation MakeMillOverWaves(const benchmark::State& state, const kxCollOpPartParams& parts)
{
    static std::map<std::int64_t, misc::kxAutoPointer<const CollOptMesh>> meshes;
    // For a new size this adds an empty entry, and the reference lets the mesh built below go
    // straight into the map.
    auto& mesh = meshes[state.range(0)];
    if (!mesh)
        mesh = Optimise({Share(MakeMesh(state))});
    return MakeOperation(mesh, state.range(1) ? MakeBullMill() : MakeBallMill(), parts);
}

/// Moves at scattered places that come as near as a clearance to the surface, or go that deep into it. A near miss is
/// the most work.
std::vector<kxFrameMove> PlanMoves(const benchmark::State& state, double length, double degrees, double clearance)
{
    CollOperation operation = MakeMillOverWaves(state, kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS));
    Random random(1);
    std::vector<kxFrameMove> moves;
    while (moves.size() < 64)
    {
        // Half the length is taken off the range, so that the ends stay inside as well: 90 for a
        // position, 40 for a move of 100.
        Point middle(random.Point2d<double>(0.45 * size - 0.5 * length), 20.0);
        Point direction = Point(random.Point2d<double>(1.0)).GetNormalized();
        if (length >= 0.5 * size)
        {
            // Over the hills a long move would be out of the grid. This one runs between them, close all the way.
            middle.x = 0.0;
            direction = {0.0, 1.0, 0.0};
        }
        const Point half = 0.5 * length * direction;
        // Half the angle for each end: of 10 degrees, the tool leans 5 back at the start and 5
        // forward at the end.
        const Point lean = std::tan(degrees * std::numbers::pi / 360.0) * direction;
        const auto lowered = [&](double by)
        { return kxFrameMove(middle - half - by * up, middle + half - by * up, up - lean, up + lean, alongX, alongX); };
        double free = 0.0;
        // A halving search that keeps a step only if the move lowered that far is still free. The
        // steps 15, 7.5 and so on end at about 0.0018, so free can reach nearly 30.
        for (double step = 15.0; step > 1e-3; step /= 2.0)
            free += operation.CheckMotion(lowered(free + step), {}) ? 0.0 : step;
        moves.push_back(lowered(free - clearance));
    }
    return moves;
}

void CheckPosition(benchmark::State& state, double clearance)
{
    const std::vector<kxFrameMove> moves = PlanMoves(state, 0.0, 0.0, clearance);
    CollOperation operation = MakeMillOverWaves(state, kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS));
    std::size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(operation.CheckPosition(moves[i++ % moves.size()].GetStart(), {}));
}
BENCHMARK_CAPTURE(CheckPosition, near, 0.05)->Apply(ForMeshesAndMills);
BENCHMARK_CAPTURE(CheckPosition, touching, -0.05)->Apply(ForMeshesAndMills);

void CheckMotion(benchmark::State& state, double length, double degrees, double clearance)
{
    const std::vector<kxFrameMove> moves = PlanMoves(state, length, degrees, clearance);
    CollOperation operation = MakeMillOverWaves(state, kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS));
    std::size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(operation.CheckMotion(moves[i++ % moves.size()], {}));
}
BENCHMARK_CAPTURE(CheckMotion, 1mm, 1.0, 0.0, 0.05)->Apply(ForMeshesAndMills);
BENCHMARK_CAPTURE(CheckMotion, 10mm10degrees, 10.0, 10.0, 0.05)->Apply(ForMeshesAndMills);
BENCHMARK_CAPTURE(CheckMotion, 100mmClear, 100.0, 0.0, 1.0)->Apply(ForMeshesAndMills);

void DropTool(benchmark::State& state, bool bySweep)
{
    CollOperation operation = MakeMillOverWaves(state, GetPartsWithExtender());
    // The same seed gives both ways of dropping the same series of points.
    Random random(1);
    for (auto _ : state)
    {
        const Point point(random.Point2d<double>(0.45 * size));
        benchmark::DoNotOptimize(bySweep ? operation.SweepDropTool3d({point, up}, {}).point.z
                                         : operation.DropTool2d(point.x, point.y, {}).z);
    }
}
BENCHMARK_CAPTURE(DropTool, retract, false)->Apply(ForMeshesAndMills);
BENCHMARK_CAPTURE(DropTool, sweep, true)->Apply(ForMeshesAndMills);

void BuildGrid(benchmark::State& state)
{
    const auto mesh = Share(MakeMesh(state));
    // Optimise is called directly, since the map in MakeMillOverWaves would return a finished
    // mesh.
    for (auto _ : state)
        benchmark::DoNotOptimize(Optimise({mesh}));
}
BENCHMARK(BuildGrid)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace
