/*
 * Times building, walking, copying, writing, reading and comparing a tool path of a million moves.
 * ToolPath makes a plain raster and one with lifted moves, and runs a given action on this pair.
 * The pair is made once before the loop, so what an action changes in it is still there in the
 * next pass. Reading has a loop of its own, as it needs a written stream.
 */
#include "cadcam/moves/cnc/kx5axMove.h"
#include "cadcam/moves/compare/ToolPathDifferenceReport.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "misc/streams/kxMemoryIOStream.h"

#include <benchmark/benchmark.h>

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;

/// A million moves in a thousand rows, there and back. So many in a million lie beside their row.
kxToolPath MakeRaster(int changes = 0)
{
    constexpr int size = 1000;
    kxToolPath toolPath(metric);
    const auto addMove = [&](int row, int column)
    {
        // Odd rows run backwards: row 0 ends at x = 99.9 and row 1 starts there, so a link only
        // has to step 0.5 sideways.
        const double x = 0.1 * (row % 2 ? size - 1 - column : column);
        const int number = row * size + column;
        // With 100 changes the period is 10000, so moves 500, 10500, 20500 and so on are lifted, a
        // hundred in all. Testing changes first avoids a division by zero for the plain raster.
        const double lift = changes > 0 && number % (size * size / changes) == size / 2 ? 0.5 : 0;
        toolPath.AddMoveAtEnd(MovePointer(
            new kx5axMove(kxCNCMove({x, 0.5 * row, std::sin(x / 9) + lift}, {0, 0, 1}, 100, false, 0, number))));
    };
    toolPath.EnsureContainerForInsert();
    toolPath.GetContainers().front()->EnsureContainerForInsert();
    auto& sections = toolPath.GetContainers().front()->GetContainers().front()->GetContainers();
    for (int row = 0; row < size; ++row)
    {
        // Moves go to the end of the path, so the new section must be there first: a link for the
        // first move of a row, a contour for the other 999.
        sections.emplace_back(new kxTPLink);
        addMove(row, 0);
        sections.emplace_back(new kxTPContour);
        for (int column = 1; column < size; ++column)
            addMove(row, column);
    }
    return toolPath;
}

/// Times what is done with the raster and a copy in which a hundred moves differ.
template <class Action>
void ToolPath(benchmark::State& state, Action action)
{
    kxToolPath original = MakeRaster(), changed = MakeRaster(100);
    for (auto _ : state)
        benchmark::DoNotOptimize(action(original, changed));
}

// Takes the pair only to fit ToolPath, and builds another raster.
std::size_t Build(kxToolPath&, kxToolPath&)
{
    return MakeRaster().GetNumberOfMoves();
}

double Walk(kxToolPath& toolPath, kxToolPath&)
{
    double sum = 0;
    for (const MovePointer& move : toolPath)
        sum += move->GetPosition().x;
    return sum;
}

bool DeepCopy(kxToolPath& source, kxToolPath& target)
{
    target.DeepCopy(source);
    return true;
}

std::uint64_t Write(kxToolPath& toolPath, kxToolPath&)
{
    misc::kxMemoryIOStream stream;
    kxBOCadcamTypes(stream, false) << toolPath;
    return stream.GetSize();
}

bool CompareByStructure(kxToolPath& a, kxToolPath& b)
{
    // The lifts of 0.5 are far above the tolerance of 0.01.
    return a.CompareAndMarkDifferences(b, 0.01, 0.999);
}

bool CompareAlongTheWay(kxToolPath& a, kxToolPath& b)
{
    a.MarkDifferences(b, 0.01, 0.01, 10);
    return true;
}

bool CompareContours(kxToolPath& a, kxToolPath& b)
{
    a.MarkContourDifferences(b, 0.01);
    return true;
}

int ReportDifferences(kxToolPath& a, kxToolPath& b)
{
    DifferenceReport report;
    return CompareToolpaths(a, b, 0.01, 0.01, 0.999, 10, report);
}

// The action is given twice, as the name of the case and as the function to run.
#define KX_TIME(action) BENCHMARK_CAPTURE(ToolPath, action, action)->Unit(benchmark::kMillisecond)
KX_TIME(Build);
KX_TIME(Walk);
KX_TIME(DeepCopy);
KX_TIME(Write);
KX_TIME(CompareByStructure);
KX_TIME(CompareAlongTheWay);
KX_TIME(CompareContours);
KX_TIME(ReportDifferences);

void ReadToolPath(benchmark::State& state)
{
    misc::kxMemoryIOStream stream;
    kxBOCadcamTypes(stream, false) << MakeRaster();
    for (auto _ : state)
    {
        stream.SetPosition(0);
        kxToolPath toolPath(metric);
        kxBICadcamTypes2(stream, newestBinaryVersion, false, nullptr, true, true).ReadToolPath(toolPath);
    }
}
BENCHMARK(ReadToolPath)->Unit(benchmark::kMillisecond);

} // namespace
