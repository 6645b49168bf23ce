/*
 * Times building a kxCollTool from a bull-nose mill; the mill and the settings are made before the
 * loop.
 */
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "cc/convert/tool/kxCollTool.h"

#include <benchmark/benchmark.h>

namespace
{

/// A bull-nose mill under a zigzag holder of so many points, offset by so many micrometres.
void BuildCollTool(benchmark::State& state)
{
    constexpr auto metric = measures::Units::METRIC;
    std::vector<cadcam::kxTPoint2d<double>> points;
    // The radius changes between 20 and 21 at each step of 2 in height, so no two neighbouring
    // segments form one straight line.
    for (int i = 0; i < state.range(0); ++i)
        points.push_back({20.0 + i % 2, 2.0 * i});
    const cadcam::kxBullMill mill(10, cadcam::CreateHolderFromPoints(points.data(), int(points.size()), metric), 50, 20,
                                  cadcam::CreateArborFromCone(12, 16, 20, metric), 1, metric);
    // Micrometres become millimetres: 2000 gives 2 and -50 gives -0.05.
    const double offset = 0.001 * double(state.range(1));
    const cc::kxCollToolPartSettings part({metric, 0.01}, offset, offset, offset, true);
    // The same settings serve for all five parts.
    const cc::kxCollToolSettings settings(part, part, part, part, part, 1000.0, true);
    for (auto _ : state)
        benchmark::DoNotOptimize(cc::kxCollTool(mill, settings).GetBoxDiagonal());
}
BENCHMARK(BuildCollTool)->ArgsProduct({{8, 500}, {0, 2000, -50}})->Unit(benchmark::kMicrosecond);

} // namespace
