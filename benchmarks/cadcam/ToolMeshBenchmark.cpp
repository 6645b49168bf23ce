/*
 * Times MeshTool on default-built tools of many classes, without an offset and with one of 0.05,
 * and reports the triangles as a counter.
 */
#include "support/ToolMeshes.h"
#include "support/Tools.h"

#include <benchmark/benchmark.h>

using namespace cadcam;

namespace
{

/// All parts at a tolerance of 0.01. The argument is the offset in hundredths.
template <class Tool>
void DefaultToolMesh(benchmark::State& state)
{
    const Tool tool;
    const double offset = 0.01 * static_cast<double>(state.range(0));
    std::size_t triangles = 0;
    // The count is declared outside the loop so that the value of the last pass can be reported.
    for (auto _ : state)
        triangles = MeshTool(tool, ALL_TOOL_PARTS, 0.01, offset)->GetTriangleCount();
    state.counters["triangles"] = static_cast<double>(triangles);
}

// The macro brings its own semicolon, as the lines below put its uses one after another without
// any.
#define KX_MEASURE(Tool) BENCHMARK(DefaultToolMesh<Tool>)->Arg(0)->Arg(5)->Unit(benchmark::kMillisecond);
KX_TYPED_REVOLVED_TOOL_CLASSES(KX_MEASURE)
KX_MEASURE(kxChainSawTool)
KX_MEASURE(kxOpticDiamondTool)
KX_MEASURE(kxTriangleTurningTool)
KX_MEASURE(kxDiamondTurningTool)
KX_MEASURE(kxParallelogramTurningTool)
KX_MEASURE(kxSquareTurningTool)
KX_MEASURE(kxPentagonalTurningTool)
KX_MEASURE(kxHexagonalTurningTool)
KX_MEASURE(kxOctagonalTurningTool)
KX_MEASURE(kxRoundTurningTool)
KX_MEASURE(kxGrooveTurningTool)
#undef KX_MEASURE

} // namespace
