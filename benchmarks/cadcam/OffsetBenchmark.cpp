/*
 * Times contour and polygon offsets on outlines from smooth to badly crowded. MakeOutline gives
 * closed rings of lines to OffsetOutline and OffsetWithSharpCorners, while the saw, the tool
 * profile and the bulging profile are built in their own benchmarks. The outline is finished
 * before the timed loop starts. For the contours a positive distance goes outwards and a negative
 * one inwards.
 */
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/offset/ContourOffset.h"
#include "cadcam/offset/SharpCornerOffset.h"
#include "cadcam/offset/kx2dPolygonOffseter.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>

using namespace cadcam;

namespace
{

using Contour = kx2dContour<double>;

/// A polygon about the origin whose radius varies by the roughness: a circle, waves, or needles.
std::vector<Contour> MakeOutline(std::size_t elements, double roughness)
{
    std::mt19937 engine(1);
    std::uniform_real_distribution<double> radius(100 * (1 - roughness), 100);
    std::vector<kxTPoint2d<double>> points;
    for (std::size_t i = 0; i < elements; ++i)
    {
        const double angle = 2 * std::numbers::pi * i / elements;
        points.push_back(radius(engine) * kxTPoint2d<double>(std::cos(angle), std::sin(angle)));
    }
    // The first point is repeated so that points[i + 1] exists for the last line, which then
    // closes the ring exactly.
    points.push_back(points.front());
    std::vector<Contour> outline(1);
    for (std::size_t i = 0; i < elements; ++i)
        outline[0].AddGeometry(Contour::Element(new kx2dLine<double>(points[i], points[i + 1])));
    return outline;
}

void OffsetOutline(benchmark::State& state, double roughness, double distance)
{
    const auto outline = MakeOutline(state.range(0), roughness);
    for (auto _ : state)
        benchmark::DoNotOptimize(Offset2dContour(outline, distance));
    state.SetComplexityN(state.range(0));
}
#define OUTLINE_BENCHMARK(name, roughness, distance, largest)                                                          \
    BENCHMARK_CAPTURE(OffsetOutline, name, roughness, distance)                                                        \
        ->RangeMultiplier(10)                                                                                          \
        ->Range(100, largest)                                                                                          \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->Complexity(benchmark::oNLogN)
OUTLINE_BENCHMARK(CircleOutwards, 1e-9, 5, 100000);
OUTLINE_BENCHMARK(CircleInwards, 1e-9, -5, 100000);
OUTLINE_BENCHMARK(WavesOutwards, 1e-3, 5, 100000);
OUTLINE_BENCHMARK(WavesInwards, 1e-3, -5, 100000);
// Their boxes all overlap.
OUTLINE_BENCHMARK(NeedlesOutwards, 0.3, 5, 10000);
// A roughness of 0.3 lets neighbouring radii differ by up to 30, while 10000 corners are only
// about 0.06 apart round the circle.
OUTLINE_BENCHMARK(NeedlesInwards, 0.3, -5, 10000);
// Each is covered by many others.
OUTLINE_BENCHMARK(NeedlesByLittle, 0.3, 0.1, 10000);
// Next to the middle everything is as far away.
BENCHMARK_CAPTURE(OffsetOutline, WavesNearlyVanishing, 1e-3, -95)->Arg(10000)->Unit(benchmark::kMillisecond);

/// The arcs round the teeth of a fine saw all cross each other.
void OffsetSaw(benchmark::State& state)
{
    const auto getCorner = [&](int i)
    {
        // The remainder brings the last corner back to the first, so the saw closes. The sizes are
        // even, so tips at 100 and roots at 95 alternate across the seam as well.
        const double angle = 2 * std::numbers::pi * (i % state.range(0)) / state.range(0);
        return (i % 2 == 0 ? 100.0 : 95.0) * kxTPoint2d<double>(std::cos(angle), std::sin(angle));
    };
    std::vector<Contour> saw(1);
    for (int i = 0; i < state.range(0); ++i)
        saw[0].AddGeometry(Contour::Element(new kx2dLine<double>(getCorner(i), getCorner(i + 1))));
    for (auto _ : state)
        benchmark::DoNotOptimize(Offset2dContour(saw, -60));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(OffsetSaw)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);

void OffsetWithSharpCorners(benchmark::State& state)
{
    const auto outline = MakeOutline(state.range(0), 0.03);
    for (auto _ : state)
        benchmark::DoNotOptimize(SharpCornersOffset2dContourOutside(outline, 0.01, 5, 179, 0.01));
}
BENCHMARK(OffsetWithSharpCorners)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

/// Half of a tool's section: a shank, a neck, grooves and rounded steps.
void OffsetToolProfile(benchmark::State& state)
{
    kxTPoint2d<double> end(0, 0);
    std::vector<Contour> profile(1);
    // Draws from the current end and moves it on, so successive calls give a connected outline.
    const auto lineTo = [&](double x, double y)
    {
        profile[0].AddGeometry(Contour::Element(new kx2dLine<double>(end, {x, y})));
        end = {x, y};
    };
    for (int i = 0; i < 12; ++i)
    {
        // i / 3 is a whole-number division, so the radius is 5 for the first three steps and 8 for
        // the last three. Step 0 goes from (0, 0) to (5, 0) and (5, 2), round an arc to (4, 3) and
        // up to (4, 4).
        const double radius = 5 + i / 3, height = 4 * i;
        lineTo(radius, height);
        lineTo(radius, height + 2);
        const kxTPoint2d<double> top(radius - 1, height + 3);
        profile[0].AddGeometry(Contour::Element(new kx2dArc<double>({radius - 1, height + 2}, end, top, false)));
        // The arc doesn't pass through lineTo, so the end must be moved by hand, or the next line
        // would start where the arc begins.
        end = top;
        lineTo(radius - 1, height + 4);
    }
    // Back to the axis at height 48 and down it to the start, which makes 50 elements in one
    // closed outline.
    lineTo(0, end.y);
    lineTo(0, 0);
    for (auto _ : state)
        benchmark::DoNotOptimize(Offset2dContour(profile, 0.5));
    state.counters["elements"] = profile[0].GetElements().size();
}
BENCHMARK(OffsetToolProfile)->Unit(benchmark::kMicrosecond);

/// A profile that bulges all the way up.
void OffsetByHeight(benchmark::State& state)
{
    const double height = 100;
    kx2dPolyLine<double> profile;
    for (int i = 0; i <= state.range(0); ++i)
    {
        const double share = double(i) / state.range(0);
        // The radius swings between 15 and 25 in nearly five waves, and the heights rise from 0 to
        // 100 with both ends included.
        profile.GetPoints().emplace_back(20 + 5 * std::sin(30 * share), height * share);
    }
    const kx2dPolygonOffseter<double> offseter(1);
    for (auto _ : state)
        benchmark::DoNotOptimize(offseter.Offset(profile, {true, 0.2, 1}));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(OffsetByHeight)->Arg(50)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
