/*
 * Times building an end mill together with its holder and arbor.
 */
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/revolved/MillingTools.h"

#include <benchmark/benchmark.h>

using namespace cadcam;
using measures::Units;

namespace
{

/// From the points of a stepped holder, as a host does it.
void BuildEndMillWithHolder(benchmark::State& state)
{
    std::vector<kxTPoint2d<double>> points;
    // Whole-number division gives (10, 0), (11, 1), (11, 4), (12, 5), (12, 8): a slope one unit up
    // and out, then an upright wall of three. An argument of 20 makes 21 points.
    for (int i = 0; i <= state.range(0); ++i)
        points.emplace_back(10 + (i + 1) / 2, 4 * (i / 2) + i % 2);
    for (auto _ : state)
    {
        const kxTool::Holder holder = CreateHolderFromPoints(points.data(), int(points.size()), Units::METRIC);
        const kxEndMill mill(10, holder, 40, 20, CreateArborFromCylinder(10, 10, Units::METRIC), Units::METRIC);
        benchmark::DoNotOptimize(&mill);
    }
}
BENCHMARK(BuildEndMillWithHolder)->Arg(20)->Unit(benchmark::kMicrosecond);

} // namespace
