/*
 * Times polygon offsets, arc fitting, triangulation and boolean operations on closed polygons.
 * MakeEllipse supplies the shapes, centred 60 above the origin, except for the plate in
 * DrillPlate. They are made before the timed loop, whereas the offsetters and the arc fitter are
 * created anew in each pass.
 */
#include "cadcam/arcs/kxPolyLineArcFitter.h"
#include "cadcam/contours/boolean/PolygonBoolean.h"
#include "cadcam/mesh/ContourTriangulation.h"
#include "cadcam/offset/kx2dPolygonOffseter.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

using namespace cadcam;

namespace
{

kx2dPolyLine<double> MakeEllipse(int corners, double width, double height)
{
    kx2dPolyLine<double> ellipse;
    for (int i = 0; i < corners; ++i)
    {
        const double angle = 2 * std::numbers::pi * i / corners;
        // With a height of 60 the ellipse spans y from 0 to 120, so it just touches the x axis.
        ellipse.GetPoints().emplace_back(width * std::cos(angle), 60 + height * std::sin(angle));
    }
    ellipse.Close();
    return ellipse;
}

void OffsetPolygon(benchmark::State& state, double side)
{
    const auto ellipse = MakeEllipse(state.range(0), 20, 60);
    for (auto _ : state)
        benchmark::DoNotOptimize(kx2dPolygonOffseter<double>(side).Offset(ellipse, 1));
}
BENCHMARK_CAPTURE(OffsetPolygon, Outwards, 1)->Arg(50)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OffsetPolygon, Inwards, -1)->Arg(50)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void OffsetSectionByHeight(benchmark::State& state)
{
    const auto ellipse = MakeEllipse(state.range(0), 20, 60);
    for (auto _ : state)
        benchmark::DoNotOptimize(kx2dPolygonOffseter<double>(1).Offset(ellipse, {true, 0.2, 1}));
}
BENCHMARK(OffsetSectionByHeight)->Arg(50)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void FitArcsToEllipse(benchmark::State& state)
{
    const auto ellipse = MakeEllipse(state.range(0), 20, 60);
    for (auto _ : state)
        benchmark::DoNotOptimize(kxPolyLineArcFitter(1000, true).Fit2dPolyline(ellipse, 0.01));
}
BENCHMARK(FitArcsToEllipse)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void TriangulateRing(benchmark::State& state)
{
    // The inner ellipse has half the size and the same centre, so it lies wholly within the outer
    // one.
    const std::vector ring{MakeEllipse(state.range(0), 20, 60), MakeEllipse(state.range(0), 10, 30)};
    for (auto _ : state)
        benchmark::DoNotOptimize(TriangulateOutlines(ring, 0, measures::Units::METRIC, false, CoordinatePlane::XY));
}
BENCHMARK(TriangulateRing)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

/// The time must grow with the holes, not with their square.
void DrillPlate(benchmark::State& state)
{
    // The argument counts the holes along one edge: 10, 38 and 150 give 100, 1444 and 22500 holes.
    const int side = int(state.range(0));
    const std::vector plate{kx2dPolyLine<double>({{0, 0}, {0, 1}, {1, 1}, {1, 0}, {0, 0}})};
    std::vector<kx2dPolyLine<double>> holes;
    for (int i = 0; i < side * side; ++i)
    {
        kx2dPolyLine<double>& hole = holes.emplace_back(MakeEllipse(32, 0.3, 0.3));
        // Takes the 60 of MakeEllipse off again, moves the circle to the middle of its cell and
        // shrinks the grid to the unit plate. With a side of 10, hole 37 lies in column 7 and row
        // 3, with its centre at (0.75, 0.35) and a radius of 0.03, so it keeps clear of its
        // neighbours.
        for (kxTPoint2d<double>& point : hole.GetPoints())
            point = 1. / side * (point + kxTPoint2d<double>(0.5 + i % side, 0.5 + i / side - 60));
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(BooleanOperation(plate, holes, PolygonOperation::Difference));
}
BENCHMARK(DrillPlate)->Arg(10)->Arg(38)->Arg(150)->Unit(benchmark::kMillisecond);

} // namespace
