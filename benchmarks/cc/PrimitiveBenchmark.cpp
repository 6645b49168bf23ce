/*
 * Times triangle checks and retraction for the contact primitives, and setting a motion by itself.
 * Each primitive goes through Register at start-up, which leaves behind benchmarks that later call
 * Check or Retract. Those two build a Mesh round the primitive in its own frame, put a clone at
 * the same place and time only the work on the clone.
 */
#include "cc/primitives/contact/RetractFromTriangle.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <random>
#include <string>
#include <vector>

using namespace cc;

namespace
{

using Point = kxFrame::Point;

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const ArcProfile barrelProfile = ArcProfile::OfBarrel(4.0, 5.0, 30.0, 200.0);
const kxCollCylinder cylinder(0.0, 5.0, 30.0, 0, tolerance);

// Tilted against the coordinate axes. Mesh and clone both use it, which keeps the triangles where
// they were drawn relative to the primitive.
const kxFrame place(Point(), {0.1, 0.2, 1.0}, {1.0, 0.0, 0.0});

enum class Range
{
    Far, ///< a bounding test rejects them all
    Near ///< none does: they reach between the primitive's ends and into the cylinder round it
};

/// Triangles of a few millimetres about a primitive at its place.
class Mesh
{
public:
    Mesh(const kxCollPrimitiveGeo& primitive, Range range)
    {
        std::mt19937 random(1);
        const auto uniform = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
        const double radius = std::max(primitive.GetBottomRadius(), primitive.GetTopRadius());
        // The triangles are built from pointers into this vector, so it must not reallocate while
        // it fills. The loop adds exactly 3 * 4096 points, as rejected triangles never get in.
        m_points.reserve(3 * size);
        while (m_triangles.size() < size)
        {
            const double angle = uniform(0.0, 2.0 * std::numbers::pi);
            const double fromAxis = range == Range::Far ? uniform(50.0, 80.0) : radius + uniform(-2.0, 4.0);
            Point vertices[3];
            vertices[0] = {fromAxis * std::cos(angle), fromAxis * std::sin(angle),
                           uniform(primitive.GetBottomHeight(), primitive.GetTopHeight())};
            for (int i = 1; i < 3; ++i)
                vertices[i] = vertices[0] + 4.0 * Point(uniform(-1.0, 1.0), uniform(-1.0, 1.0), uniform(-1.0, 1.0));
            const collTri local(&vertices[0], &vertices[1], &vertices[2]);
            const Point center = local.GetSphereCenter();
            // Tested in the primitive's own frame, where its axis is z. A triangle whose bounding
            // sphere stays outside the cylinder of the larger radius is drawn again: with radius 5
            // and a sphere of radius 2, a centre 7.5 from the axis is rejected and one at 6.9 is
            // kept.
            if (range == Range::Near && std::hypot(center.x, center.y) > radius + local.GetSphereRadius())
                continue;

            for (Point& vertex : vertices)
            {
                vertex.Transform(place.ToMatrix());
                m_points.push_back(vertex);
            }
            const Point* last = &m_points.back();
            m_triangles.emplace_back(last - 2, last - 1, last);
        }
    }

    const collTri& operator[](std::size_t i) const { return m_triangles[i % size]; }

private:
    static constexpr std::size_t size = 4096;

    std::vector<Point> m_points;
    std::vector<collTri> m_triangles;
};

/// At rest, or along a move whose axis turns by about so many radians.
void Check(benchmark::State& state, const kxCollPrimitiveGeo& primitive, Range range, std::optional<double> turn)
{
    const Mesh mesh(primitive, range);
    const auto placed = primitive.Clone();
    placed->SetPosition(place);
    // An empty turn means rest, whereas 0.0 is still a move: only the position shifts. With 0.05
    // the axis goes from {0.1, 0.2, 1.0} to {0.15, 0.2, 1.0}.
    if (turn)
        placed->SetMotion({place, kxFrame({2.0, 1.0, -0.5}, {0.1 + *turn, 0.2, 1.0}, {1.0, 0.0, 0.0})});
    std::size_t i = 0;
    double contacts = 0.0;
    for (auto _ : state)
        contacts += placed->CheckTriangle(mesh[++i]).collides;
    // Averaged over the iterations, this is the share of checks that found contact.
    state.counters["colliding"] = benchmark::Counter(contacts, benchmark::Counter::kAvgIterations);
}

/// Out of triangles that collide, mostly along the axis.
void Retract(benchmark::State& state, const kxCollPrimitiveGeo& primitive)
{
    const Mesh mesh(primitive, Range::Near);
    const auto placed = primitive.Clone();
    placed->SetPosition(place);
    std::vector<collTri> triangles;
    // The mesh wraps its index, so a triangle can be taken more than once when fewer than 1024 of
    // the 4096 collide. At least one must collide for the loop to end.
    for (std::size_t i = 0; triangles.size() < 1024; ++i)
        if (placed->CheckTriangle(mesh[i]).collides)
            triangles.push_back(mesh[i]);
    const Point direction = Point(0.3, 0.1, 1.0).GetNormalized();
    std::size_t i = 0;
    for (auto _ : state)
    {
        // Puts the clone back, so that every round retracts from the same start.
        placed->SetPosition(place);
        benchmark::DoNotOptimize(RetractFromTriangle(*placed, direction, triangles[++i % triangles.size()]));
    }
}

// The benchmarks run after this returns, and most arguments below are temporaries, so the lambdas
// hold copies. The concrete type as a template parameter keeps those copies whole instead of
// cutting them down to the base.
template <class Primitive>
bool Register(const std::string& name, const Primitive& primitive)
{
    const auto add = [&](const char* check, Range range, std::optional<double> turn)
    {
        benchmark::RegisterBenchmark((name + check).c_str(),
                                     [=](benchmark::State& state) { Check(state, primitive, range, turn); });
    };
    add("/rest/far", Range::Far, std::nullopt);
    add("/rest/near", Range::Near, std::nullopt);
    add("/move/far", Range::Far, 0.05);
    add("/move/near/straight", Range::Near, 0.0);
    add("/move/near/turning", Range::Near, 0.05);
    benchmark::RegisterBenchmark((name + "/retract").c_str(),
                                 [=](benchmark::State& state) { Retract(state, primitive); });
    return true;
}

// The array exists for its initialisers, which do the registering. It has to stand below the
// constants it uses, as they are initialised in order.
const bool registered[] = {
    Register("cylinder", cylinder),
    Register("cone", kxCollCone(0.0, 2.0, 6.0, 30.0, 0, tolerance)),
    Register("sphere", kxCollSphere(0.0, 5.0, tolerance)),
    Register("torus", kxCollTorus(0.0, 5.0, 1.0, tolerance)),
    Register("barrel", kxCollBarrel(barrelProfile, 0.0, tolerance)),
    Register("lens", kxCollLens(20.0, 10.0, 0.0, 0, tolerance, 0.0, 0.0, 0.0)),
    Register("truncated sphere", kxCollTruncatedSphere(5.0, 0.0, {0.0, 4.0, 0}, tolerance)),
    Register("truncated torus", kxCollTruncatedTorus(5.0, 1.0, 0.0, {0.0, 1.0, 0}, tolerance)),
    Register("hollow cylinder", CollisionHollowGeometry(cylinder, {3.0, 4.0, 30.0})),
    Register("truncated barrel", kxCollTruncatedBarrel(barrelProfile, 0.0, {1.0, 10.0, 0}, tolerance)),
};

void SetMotion(benchmark::State& state)
{
    kxCollCylinder moving = cylinder;
    const Point x(1.0, 0.0, 0.0);
    // The same turn as 0.05 in Check: 0.1 + 0.05 = 0.15.
    const kxFrameMove move(Point(), {2.0, 1.0, -0.5}, {0.1, 0.2, 1.0}, {0.15, 0.2, 1.0}, x, x);
    for (auto _ : state)
    {
        moving.SetMotion(move);
        benchmark::DoNotOptimize(moving.GetShapeMotion());
    }
}
BENCHMARK(SetMotion);

} // namespace
