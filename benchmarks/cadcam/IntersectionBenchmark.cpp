/*
 * Times self-intersection checks, the resolving of crossings, point location and two single
 * intersections. MakePolygon supplies the larger inputs: its angles rise steadily while the radius
 * is random, so one roughness value turns a near circle into needles. Inputs are built ahead of
 * the timed loops, and where the size varies it is reported for a fitted n log n curve.
 */
#include "cadcam/intersect/kxIsIntersect.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/intersect/regions/kx2dPolyLinesWithSegmentsTree.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>

using namespace cadcam;

namespace
{

/// A polygon about the origin without self-intersections. Its radius varies by the roughness: little
/// gives a wavy circle, much gives needles whose boxes all overlap.
kx2dPolyLine<double> MakePolygon(std::size_t edges, double roughness)
{
    std::mt19937 engine(1);
    // A roughness of 0.5 gives radii from 50 to 100, one of 1e-6 a circle to within 0.0001.
    std::uniform_real_distribution<double> radius(100 * (1 - roughness), 100);
    kx2dPolyLine<double> polygon;
    for (std::size_t i = 0; i < edges; ++i)
    {
        // The angle grows with i, so the corners go round the origin once and the edges can't
        // cross, whatever the radii.
        const double angle = 2 * std::numbers::pi * i / edges;
        polygon.GetPoints().push_back(radius(engine) * kxTPoint2d<double>(std::cos(angle), std::sin(angle)));
    }
    polygon.Close();
    return polygon;
}

void CheckSelfIntersection(benchmark::State& state, double roughness)
{
    const auto polygon = MakePolygon(state.range(0), roughness);
    // There is no crossing to find, so the checker can't stop early at a hit; a hit is reported as
    // an error.
    for (auto _ : state)
        if (kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polygon))
            state.SkipWithError("the polygon doesn't intersect itself");
    state.SetComplexityN(state.range(0));
}
BENCHMARK_CAPTURE(CheckSelfIntersection, Circle, 1e-6)
    ->RangeMultiplier(10)
    ->Range(1000, 1000000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);
BENCHMARK_CAPTURE(CheckSelfIntersection, Needles, 0.5)
    ->RangeMultiplier(10)
    ->Range(1000, 1000000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);

/// Of two waves that cross in every second edge.
void ResolveCrossings(benchmark::State& state)
{
    const auto polygon = MakePolygon(state.range(0), 1e-3);
    kx2dPolyLine<double> moved = polygon;
    // The shift is a hundredth of the 0.1 by which the radii vary, so the outlines stay close
    // together along their whole length.
    for (auto& point : moved.GetPoints())
        point.x += 1e-3;
    for (auto _ : state)
        benchmark::DoNotOptimize(kx2dSelfintersectionResolver::Resolve(std::vector{polygon, moved}, 1e-7));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(ResolveCrossings)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);

/// All points in one go.
void LocatePoints(benchmark::State& state, double roughness)
{
    // The segments tree is built once here, so the loop times the queries alone.
    const kx2dPolyLinesWithSegmentsTree<double> region({MakePolygon(100000, roughness)});
    std::mt19937 engine(2);
    // Reaching beyond the radius of 100 puts some points outside the region.
    std::uniform_real_distribution<double> coordinate(-110, 110);
    std::vector<kxTPoint2d<double>> points;
    for (int i = 0; i < 100000; ++i)
        points.emplace_back(coordinate(engine), coordinate(engine));
    for (auto _ : state)
        for (const auto& point : points)
            benchmark::DoNotOptimize(GetPointLocation(point, region.GetSegmentsTree(), 1e-9));
}
BENCHMARK_CAPTURE(LocatePoints, Circle, 1e-6)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LocatePoints, Waves, 1e-3)->Unit(benchmark::kMillisecond);

void IntersectLineWithArc(benchmark::State& state)
{
    const kx2dArc<double> arc({0, 0}, 1, 10, 200);
    const kx2dLine<double> line({-2, 0.3}, {2, 0.4});
    for (auto _ : state)
        benchmark::DoNotOptimize(kxIsIntersect::GetIntersectionPoints(line, arc));
}
BENCHMARK(IntersectLineWithArc);

void CheckSegments(benchmark::State& state)
{
    kxTPoint2d<double> a(0, 0), b(2, 2), c(0, 2), d(2, 0.1);
    for (auto _ : state)
    {
        // The compiler must assume that a may have changed, so it can't work out the check once
        // and take it out of the loop.
        benchmark::DoNotOptimize(a);
        benchmark::DoNotOptimize(kxIsIntersect::CheckSegments(a, b, c, d));
    }
}
BENCHMARK(CheckSegments);

} // namespace
