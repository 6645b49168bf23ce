/*
 * Times merging, measuring, turning and writing meshes of about a million triangles.
 * MillionTriangles builds loose triangles once per number type and hands the same constant arrays
 * to the benchmarks, which turn them into a kxTMesh. That conversion is itself what
 * MergePointsOfMillionTriangles times; elsewhere it happens before the loop.
 */
#include "cadcam/mesh/MeshMerge.h"
#include "cadcam/mesh/StlWriter.h"
#include "cadcam/mesh/kxMinVolumeBoxFinder.h"
#include "misc/files/kxTempFile.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

using namespace cadcam;

namespace
{

/// A wavy ball of a million triangles, each with three points of its own.
template <class T>
const kxMeshArrays<T>& MillionTriangles()
{
    // Built on the first call for a T and then kept until the program ends, so callers may hold
    // the reference.
    static const kxMeshArrays<T> soup = []
    {
        constexpr int columns = 1000;
        constexpr int rows = 500;
        const auto point = [](int column, int row)
        {
            // The remainder sends column 1000 back to column 0, so the points at the seam are
            // equal to the last bit and can be merged.
            const double longitude = 2 * std::numbers::pi * (column % columns) / columns;
            // Rows 0 to 500 run from 0.5/501 to 500.5/501 of pi, just short of the poles, where
            // the points of a row would fall together.
            const double latitude = std::numbers::pi * (row + 0.5) / (rows + 1);
            const double radius = 100 + 5 * std::sin(9 * longitude) * std::sin(7 * latitude);
            return kxTPoint3d<T>(T(radius * std::sin(latitude) * std::cos(longitude)),
                                 T(radius * std::sin(latitude) * std::sin(longitude)), T(radius * std::cos(latitude)));
        };
        kxMeshArrays<T> arrays;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
            {
                const auto a = point(column, row), b = point(column + 1, row);
                const auto c = point(column + 1, row + 1), d = point(column, row + 1);
                // Both triangles share the diagonal from a to c, and both run counter-clockwise as
                // seen from outside.
                AddMeshTriangleIfValid(arrays, a, c, b, GetFaceNormal(a, c, b));
                AddMeshTriangleIfValid(arrays, a, d, c, GetFaceNormal(a, d, c));
            }
        return arrays;
    }();
    return soup;
}

template <class T>
void MergePointsOfMillionTriangles(benchmark::State& state)
{
    const kxMeshArrays<T>& soup = MillionTriangles<T>();
    for (auto _ : state)
        benchmark::DoNotOptimize(kxTMesh<T>(kxContainerMesh<T>(soup, measures::Units::METRIC)));
}
BENCHMARK(MergePointsOfMillionTriangles<float>)->Unit(benchmark::kMillisecond);
BENCHMARK(MergePointsOfMillionTriangles<double>)->Unit(benchmark::kMillisecond);

template <class T>
void MergeTwoMeshesOfMillionTriangles(benchmark::State& state)
{
    const kxTMesh<T> mesh(kxContainerMesh<T>(MillionTriangles<T>(), measures::Units::METRIC));
    for (auto _ : state)
    {
        // Merge changes its target, so a copy is made, within the timed part.
        kxTMesh<T> merged = mesh;
        merged.Merge(mesh);
        benchmark::DoNotOptimize(merged);
    }
}
BENCHMARK(MergeTwoMeshesOfMillionTriangles<float>)->Unit(benchmark::kMillisecond);

void BoxOfMillionTriangles(benchmark::State& state)
{
    const kxTMesh<float> mesh(kxContainerMesh<float>(MillionTriangles<float>(), measures::Units::METRIC));
    for (auto _ : state)
        benchmark::DoNotOptimize(mesh.CalculateBoundingBox());
}
BENCHMARK(BoxOfMillionTriangles)->Unit(benchmark::kMillisecond);

void TurnMillionTrianglesUpright(benchmark::State& state)
{
    const kxTMesh<float> mesh(kxContainerMesh<float>(MillionTriangles<float>(), measures::Units::METRIC));
    kxMinVolumeBoxFinder<float> finder;
    for (auto _ : state)
        benchmark::DoNotOptimize(finder.FindMinVolumeRotation(mesh));
}
BENCHMARK(TurnMillionTrianglesUpright)->Unit(benchmark::kMillisecond);

void WriteMillionTriangles(benchmark::State& state)
{
    const kxTMesh<float> mesh(kxContainerMesh<float>(MillionTriangles<float>(), measures::Units::METRIC));
    const misc::kxTempFile file;
    // Each pass writes to the same path; the temporary file object lives until the loop is over.
    for (auto _ : state)
        WriteStl(misc::kxFileName(file.GetFile()->GetPath()), mesh, state.range(0) != 0, false, true);
}
BENCHMARK(WriteMillionTriangles)->ArgName("binary")->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond);

} // namespace
