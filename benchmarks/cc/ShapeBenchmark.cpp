/*
 * Times the distance from each tool shape to points, lines and planes, without any motion.
 * Register wraps the three queries in lambdas that own a copy of the shape, and Run feeds them
 * from 1024 prepared queries. The shapes have the sizes used in ProfBenchmark.cpp, so the cost of
 * a query and that of a whole check can be set side by side.
 */
#include "cc/prof/ProfMath.h"
#include "cc/prof/shapes/AsyTonne.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Torus.h"
#include "cc/prof/shapes/Werkzeugscheibe.h"
#include "cc/prof/shapes/Zylinder.h"

#include <benchmark/benchmark.h>

#include <random>
#include <string>
#include <vector>

using namespace prof;

namespace
{

/// A point in or near the shapes and a unit direction.
struct Query
{
    double point[3];
    double direction[3];
};

// The rise scales the z part of a direction before it is normalised: 1.0 gives directions all
// round, 1e-6 nearly level ones. The points have x and y from -8 to 8 and z from -5 to 11, and are
// the same for each shape.
template <class Operation>
void Run(benchmark::State& state, double rise, Operation operation)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    std::vector<Query> queries(1024);
    for (Query& query : queries)
    {
        query = {{8.0 * uniform(random), 8.0 * uniform(random), 3.0 + 8.0 * uniform(random)},
                 {uniform(random), uniform(random), rise * uniform(random)}};
        Normalize(query.direction);
    }
    std::size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(operation(queries[++i % 1024]));
}

template <class Shape>
bool Register(const std::string& name, const Shape& shape)
{
    const auto add = [&](const char* query, double rise, auto operation)
    {
        benchmark::RegisterBenchmark(("shape/" + name + query).c_str(),
                                     [=](benchmark::State& state) { Run(state, rise, operation); });
    };
    // Returning the distance lets Run keep the compiler from dropping the query. The copy of the
    // shape is needed because the benchmarks run after the temporaries passed to Register are
    // gone.
    const auto point = [=](const Query& query)
    {
        double direction[3];
        double distance;
        shape.DistanceToPoint(query.point, nullptr, nullptr, nullptr, nullptr, direction, distance);
        return distance;
    };
    const auto line = [=](const Query& query)
    {
        double direction[3];
        double distance;
        shape.DistanceToLine(query.point, query.direction, nullptr, nullptr, direction, distance);
        return distance;
    };
    const auto plane = [=](const Query& query)
    {
        double direction[3];
        return shape.DistanceToPlane(query.point, query.direction, direction);
    };
    add("/point", 1.0, point);
    add("/line", 1.0, line);
    // The edges of a flat face, as they come out of a mesh in single precision.
    add("/line/level", 1e-6, line);
    add("/plane", 1.0, plane);
    return true;
}

const Kugel ball(5.0, 0.0);

const bool registered[] = {
    Register("Kugel", ball),
    Register("Zylinder", Zylinder_flach(8.0, 5.0, 0.0)),
    Register("Konus", Konus_links_hoch(8.0, 1.0, 5.0, 0.0)),
    Register("Torus", Torus(3.0, 2.0, 0.0)),
    Register("AsyTonne", AsyTonne_hoch(3.0, 4.0, 10.0, 20.0, 0.0)),
    Register("Linse", Linse_flach(3.0, 10.0, 1.0, 0.0)),
    Register("Werkzeugscheibe", Werkzeugscheibe(ball, 1.0, 8.0)),
};

} // namespace
