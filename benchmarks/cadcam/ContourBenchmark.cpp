/*
 * Times ReconstructContours on loose lines in random order. The lines are cut from a square and
 * shuffled before the timed loop, so only the reconstruction counts.
 */
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/repair/ReconstructContours.h"
#include "cadcam/polylines/PolyLineConversion.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

using namespace cadcam;

namespace
{

/// The sides of a square in many short lines, so that most of their ends lie above each other.
kx2dContour<double> MakeShuffledSquare(std::int64_t lines)
{
    const auto side = static_cast<double>(lines / 4);
    kx2dPolyLine<double> outline({{0, 0}});
    // A count of 1000 gives sides of 250 unit steps, and the last step lands exactly on the
    // origin, which closes the square.
    for (const kxTPoint2d<double>& way : {kxTPoint2d<double>(1, 0), {0, 1}, {-1, 0}, {0, -1}})
        for (double i = 0; i < side; ++i)
            outline.GetPoints().push_back(outline.GetEndPoint() + way);
    auto elements = kx2dContourUtils::GetGeometries(PolyLineToContour(outline));
    // The fixed seed gives each run the same order, so that times stay comparable.
    std::ranges::shuffle(elements, std::mt19937(1));
    kx2dContour<double> shuffled;
    for (const auto& element : elements)
        shuffled.AddGeometry(element);
    return shuffled;
}

void FindOutlineOfLooseLines(benchmark::State& state)
{
    const kx2dContour<double> elements = MakeShuffledSquare(state.range(0));
    for (auto _ : state)
        benchmark::DoNotOptimize(ReconstructContours(elements, 1e-6));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FindOutlineOfLooseLines)
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
