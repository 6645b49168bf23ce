/*
 * Times collision checks between solid objects placed as in machining. ToolStep moves one tool of
 * many shapes over a workpiece, and MachineStep moves some tubes of a nested set. In both, the
 * checkers are built once over shared object pointers; an iteration then moves objects and runs
 * all the checkers, so the time covers the moves as well as the checks.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "solid/adapters/kxCollSolidChecker.h"
#include "solid/adapters/kxCollSolidObject.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"
#include "support/MachineParts.h"

#include <benchmark/benchmark.h>

#include <deque>

using collision::ObjectPointer;
using solid::Point;

namespace
{

ObjectPointer MakeObject(DT_Shape* shape)
{
    return solid::MakeSolidObject({solid::OwnShape(shape), {}, {}});
}

// The placement is set first and then taken over by UpdateTransform; the objects placed by hand in
// this code follow the same order.
void MoveTo(const ObjectPointer& object, const Point& position)
{
    object->SetPlacement(cadcam::MakeTranslationMatrix(position));
    object->UpdateTransform();
}

/// A tool of 20 shapes is moved 0.5 above a workpiece of 100,000 triangles and checked, by the number of pairs that
/// it is in, and without a safety distance (0), with a uniform one (1) or with one per axis (2).
void ToolStep(benchmark::State& state)
{
    cadcam::kx3dShapeList<double> shapes;
    for (double i = 0; i < 20; ++i)
        shapes.Add(
            misc::kxAutoPointer(new cadcam::kxTruncatedCone<double>({0, 0, 5 * i}, 5 + i, {0, 0, 5 * i + 5}, 6 + i)));
    const ObjectPointer tool = solid::kxCollSolidObjectFactory().CreateFromShapeList(shapes, {});
    const Point levels[] = {{0, 0, 0}, {0.2, 0.2, 0.2}, {2, 2, 0.2}};
    // A deque leaves its elements where they are when it grows at the end, so the checkers need
    // not be movable.
    std::deque<solid::kxCollSolidChecker> checkers;
    const ObjectPointer workpiece = MakeObject(MachineParts(0).MakeTube(100, 200, 250, 200));
    workpiece->SetPlacement(cadcam::MakeRotationMatrix(Point(1, 0, 0), 90));
    workpiece->UpdateTransform();
    for (int i = 0; i < state.range(0); ++i)
    {
        // The first pair uses the workpiece itself and the others use clones at x = 300, 600 and
        // so on. The tool's x stays between 5 and about 53, so it keeps to the first one.
        const ObjectPointer other = i == 0 ? workpiece : workpiece->Clone();
        if (i != 0)
            MoveTo(other, {300.0 * i, 0, 0});
        checkers.emplace_back(tool, other, std::vector{levels[state.range(1)]});
    }
    int step = 0;
    for (auto _ : state)
    {
        // The angle grows from 0 to 0.499 in 500 steps and then starts again, which bounds the
        // path however many iterations run.
        const double angle = (step++ % 500) * 0.001;
        MoveTo(tool, {5 + 100 * std::sin(angle), 20 * angle, 100.5 * std::cos(angle) + 2 * angle});
        for (solid::kxCollSolidChecker& checker : checkers)
            benchmark::DoNotOptimize(checker.Check());
    }
}

/// 30 tubes of 33,000 triangles, in groups of five one inside the other, with 200 pairs; five tubes move.
void MachineStep(benchmark::State& state)
{
    std::vector<ObjectPointer> tubes;
    const MachineParts parts(30);
    const auto placeOf = [&](int tube, double way)
    {
        // Integer division puts tubes 0 to 4 at x = 0, tubes 5 to 9 at 250, and so on up to 1250.
        const MachineParts::Point place = parts.Turn({250.0 * (tube / 5), 0, way});
        return Point(place[0], place[1], place[2]);
    };
    for (int i = 0; i < 30; ++i)
    {
        tubes.push_back(MakeObject(parts.MakeTube(20 + 20 * (i % 5), 300, 128, 128)));
        MoveTo(tubes.back(), placeOf(i, 0));
    }
    std::deque<solid::kxCollSolidChecker> checkers;
    // The partner is 1 to 7 places further on, wrapping at 30, so no tube meets itself and no pair
    // occurs twice. For example, i = 35 pairs tube 5 with tube 7.
    for (int i = 0; i < 200; ++i)
        checkers.emplace_back(tubes[i % 30], tubes[(i % 30 + 1 + i / 30) % 30], std::vector{0.0});
    int step = 0;
    for (auto _ : state)
    {
        // Tubes 0, 6, 12, 18 and 24 lie in different groups and differ in size. The step advances
        // per tube, so a tube moves on by 5 from one iteration to the next.
        for (int i = 0; i < 30; i += 6)
            MoveTo(tubes[i], placeOf(i, step++ % 100));
        for (solid::kxCollSolidChecker& checker : checkers)
            benchmark::DoNotOptimize(checker.Check());
    }
}

} // namespace

BENCHMARK(ToolStep)->ArgsProduct({{1, 10}, {0, 1, 2}})->Unit(benchmark::kMicrosecond);
BENCHMARK(MachineStep)->Unit(benchmark::kMicrosecond);
