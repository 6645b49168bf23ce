/*
 * Times kxMeshDecimator on a torus, in both vertex modes and with one or eight threads.
 */
#include "cadcam/mesh/decimation/kxMeshDecimator.h"
#include "misc/settings/kxOpenMPParams.h"
#include "support/Surfaces.h"

#include <benchmark/benchmark.h>

namespace
{

/// A million triangles, with both conversions.
void DecimateTorus(benchmark::State& state)
{
    const auto torus = MakeTorusMesh<float>(40.0, 15.0, 1000, 500);
    kxOpenMPParams::SetThreadCount(std::uint32_t(state.range(1)), false);
    for (auto _ : state)
    {
        // DecimateMesh works in place, so each iteration needs a fresh copy, whose making is timed
        // too.
        auto mesh = torus;
        OpenMeshUtils::kxMeshDecimator::DecimateMesh(mesh, 0.01f, state.range(0) != 0, nullptr);
        state.counters["triangles"] = double(mesh.GetTriangleCount());
    }
    // The count set above outlives this run, so it is reloaded for later benchmarks.
    kxOpenMPParams::ReloadThreadCount();
}
BENCHMARK(DecimateTorus)
    ->ArgsProduct({{1, 0}, {1, 8}})
    ->ArgNames({"vertexMode", "threads"})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

} // namespace
