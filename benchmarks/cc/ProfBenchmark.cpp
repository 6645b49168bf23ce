/*
 * Measures distance and contact queries between triangles and the tool shapes, at rest and along
 * moves. MakeCases draws repeatable pairs of motion and triangle. Some benchmarks time all of
 * these; others go through MeasureSearches, which keeps the cases whose contact begins or ends on
 * the way and hands them to Measure. Measure wraps each triangle so that it can also report how
 * many distances a check asks for.
 */
#include "cc/prof/motion/Bewegung.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/shapes/AsyTonne.h"
#include "cc/prof/shapes/HohlWerkzeug.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Torus.h"
#include "cc/prof/shapes/Werkzeugscheibe.h"
#include "cc/prof/shapes/Zylinder.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

using namespace prof;

namespace
{

const Kugel ball(5.0, 0.0);
const Werkzeugscheibe slice(ball, 1.0, 8.0);
const Zylinder_flach cylinder(8.0, 5.0, 0.0);
const Konus_links_hoch cone(8.0, 1.0, 5.0, 0.0);
const Torus torus(3.0, 2.0, 0.0);
const AsyTonne_hoch barrel(3.0, 4.0, 10.0, 20.0, 0.0);
const Linse_flach lens(3.0, 10.0, 1.0, 0.0);

struct Case
{
    Bewegung motion;
    Dreieck triangle;
};

/// Short moves and triangles of a few millimetres, within a distance from the tool.
std::vector<Case> MakeCases(double reach, double turn)
{
    // Neither the seed nor the number of draws depends on the arguments, so straight and turning
    // cases of one reach share their triangles and end points.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    std::vector<Case> cases;
    for (int i = 0; i < 1024; ++i)
    {
        const double start[3] = {0.0, 0.0, 0.0};
        const double end[3] = {3.0 * uniform(random), 3.0 * uniform(random), 3.0 * uniform(random)};
        const double startAxis[3] = {0.0, 0.0, 1.0};
        // With turn 0.1 the axis leans by up to atan(0.1 * sqrt(2)), about 8 degrees, and with 5.0
        // by up to about 82. With 0.0 it stays upright.
        double endAxis[3] = {turn * uniform(random), turn * uniform(random), 1.0};
        Normalize(endAxis);
        double vertices[3][3];
        // The centre can lie anywhere in the cube, its middle included, so a reach of 50 makes
        // near triangles rare but does not rule them out.
        const double centre[3] = {reach * uniform(random), reach * uniform(random), reach * uniform(random)};
        for (auto& vertex : vertices)
            for (int k = 0; k < 3; ++k)
                vertex[k] = centre[k] + 3.0 * uniform(random);
        cases.push_back({Bewegung(start, startAxis, end, endAxis), Dreieck(vertices[0], vertices[1], vertices[2])});
    }
    return cases;
}

void TriangleAtRest(benchmark::State& state, const Werkzeug& tool)
{
    std::vector<Case> cases = MakeCases(10.0, 0.0);
    ToolPlacement placement;
    // One placement serves all cases, since every motion starts at the origin with its axis along
    // z.
    cases[0].motion.FrameAt(0.0, placement);
    std::size_t i = 0;
    for (auto _ : state)
    {
        double direction[3];
        benchmark::DoNotOptimize(cases[++i % cases.size()].triangle.DistanceToTool(placement, tool, direction));
    }
}
BENCHMARK_CAPTURE(TriangleAtRest, Kugel, ball);
BENCHMARK_CAPTURE(TriangleAtRest, Werkzeugscheibe, slice);
BENCHMARK_CAPTURE(TriangleAtRest, Zylinder, cylinder);
BENCHMARK_CAPTURE(TriangleAtRest, Konus, cone);
BENCHMARK_CAPTURE(TriangleAtRest, Torus, torus);
BENCHMARK_CAPTURE(TriangleAtRest, AsyTonne, barrel);
BENCHMARK_CAPTURE(TriangleAtRest, Linse, lens);

void TriangleAlongMove(benchmark::State& state, const Werkzeug& tool, double reach, double turn)
{
    std::vector<Case> cases = MakeCases(reach, turn);
    std::size_t i = 0;
    for (auto _ : state)
    {
        Case& next = cases[++i % cases.size()];
        double interval[2];
        benchmark::DoNotOptimize(next.motion.CheckSimplex(tool, next.triangle, interval, 0.0, 1.0));
    }
}
BENCHMARK_CAPTURE(TriangleAlongMove, Kugel_far, ball, 50.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Kugel_near_straight, ball, 10.0, 0.0);
BENCHMARK_CAPTURE(TriangleAlongMove, Kugel_near_turning, ball, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Werkzeugscheibe_near_turning, slice, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Zylinder_near_turning, cylinder, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Konus_near_turning, cone, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Torus_near_turning, torus, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, AsyTonne_near_turning, barrel, 10.0, 0.1);
BENCHMARK_CAPTURE(TriangleAlongMove, Linse_near_turning, lens, 10.0, 0.1);

/// Counts how often a search asks for its distance.
struct CountingTriangle : Dreieck
{
    explicit CountingTriangle(const Dreieck& triangle) : Dreieck(triangle) {}

    // The search gets here by a virtual call, and counting leaves the result unchanged.
    double DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction) override
    {
        ++distances;
        return Dreieck::DistanceToTool(placement, tool, direction);
    }

    int distances = 0;
};

/// Runs a check over cases and tells the distances that one takes.
template <class Check>
void Measure(benchmark::State& state, const std::vector<Case>& cases, const Check& check)
{
    // The cases must not be empty, as the index is taken modulo their number.
    std::size_t i = 0;
    double distances = 0.0;
    for (auto _ : state)
    {
        const Case& next = cases[++i % cases.size()];
        // A fresh copy per round starts its count at 0 and lets a const case go to a check that
        // wants a changeable simplex.
        CountingTriangle triangle(next.triangle);
        double interval[2];
        benchmark::DoNotOptimize(check(next.motion, triangle, interval));
        distances += triangle.distances;
    }
    state.counters["distances"] = benchmark::Counter(distances, benchmark::Counter::kAvgIterations);
}

/// Only the cases that need a search: contact begins or ends on the way.
template <class Check>
void MeasureSearches(benchmark::State& state, double reach, double turn, const Check& check)
{
    std::vector<Case> cases;
    for (Case& next : MakeCases(reach, turn))
    {
        double interval[2];
        // The interval is read only after a contact was found. {0.3, 1.0} is kept since contact
        // begins on the way; {0.0, 1.0} is dropped since it lasts for the whole move.
        if (check(next.motion, next.triangle, interval) && (interval[0] > 0.0 || interval[1] < 1.0))
            cases.push_back(next);
    }
    Measure(state, cases, check);
}

// The lambda refers to the tool itself, which must outlive it; the callers here are given tools
// that live at namespace scope.
auto AgainstSolid(const Werkzeug& tool)
{
    return [&tool](const Motion& motion, Simplex& simplex, double* interval)
    { return motion.CheckSimplex(tool, simplex, interval, 0.0, 1.0) != 0; };
}

void TriangleHit(benchmark::State& state, const Werkzeug& tool, double turn)
{
    MeasureSearches(state, 8.0, turn, AgainstSolid(tool));
}
BENCHMARK_CAPTURE(TriangleHit, Kugel_straight, ball, 0.0);
BENCHMARK_CAPTURE(TriangleHit, Kugel_turning, ball, 0.1);
BENCHMARK_CAPTURE(TriangleHit, Zylinder_straight, cylinder, 0.0);
BENCHMARK_CAPTURE(TriangleHit, Zylinder_turning, cylinder, 0.1);
BENCHMARK_CAPTURE(TriangleHit, Zylinder_wide_turn, cylinder, 5.0);
BENCHMARK_CAPTURE(TriangleHit, Torus_turning, torus, 0.1);
BENCHMARK_CAPTURE(TriangleHit, AsyTonne_turning, barrel, 0.1);

/// Triangles in a wide tube that its wall hits from within, or a rim.
void TriangleHitInTube(benchmark::State& state, double turn)
{
    // The triangle looks for contact with both parts of the tube, whereas in AgainstSolid the
    // motion checks it against one solid tool.
    const Zylinder_flach outer(8.0, 8.0, -4.0);
    const Konus_links_flach inner(8.0, 6.0, 7.0, -4.0);
    const HohlWerkzeug tube(outer, inner);
    MeasureSearches(
        state, 4.0, turn,
        [&](const Motion& motion, Simplex& simplex, double* interval)
        { return simplex.FindHollowContact(tube.GetOuterPart(), tube.GetInnerPart(), motion, interval, 0.0, 1.0); });
}
BENCHMARK_CAPTURE(TriangleHitInTube, straight, 0.0);
BENCHMARK_CAPTURE(TriangleHitInTube, turning, 0.1);

/// A tool runs along a wall at a hair's breadth while it leans forwards.
void SlideAlongWall(benchmark::State& state, const Werkzeug& tool)
{
    // The tool moves along y and leans about x, by about 37 degrees in the end, so neither brings
    // it nearer to the wall, which stands at constant x.
    const double wall = tool.Support(0.0, 1.0) + 1e-7;
    const double vertices[3][3] = {{wall, -50.0, -20.0}, {wall, 50.0, -20.0}, {wall, 0.0, 80.0}};
    const double places[2][3] = {{0.0, -10.0, 0.0}, {0.0, 10.0, 0.0}};
    // 0.6 and 0.8 already make a unit vector, so no Normalize is needed.
    const double axes[2][3] = {{0.0, 0.0, 1.0}, {0.0, 0.6, 0.8}};
    // Goes straight to Measure, with a single case, because MeasureSearches would drop a move
    // without contact.
    Measure(state, {{Bewegung(places[0], axes[0], places[1], axes[1]), Dreieck(vertices[0], vertices[1], vertices[2])}},
            AgainstSolid(tool));
}
BENCHMARK_CAPTURE(SlideAlongWall, Zylinder, cylinder);
BENCHMARK_CAPTURE(SlideAlongWall, AsyTonne, barrel);

} // namespace
