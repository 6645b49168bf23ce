#include "cc/primitives/kxCollCone.h"
#include "cc/primitives/kxCollCylinder.h"
#include "cc/primitives/kxCollSphere.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

using namespace cc;

namespace
{

using Point = kxFrame::Point;

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const kxCollCylinder cylinder(0.0, 5.0, 30.0, 0, tolerance);
const kxCollCone cone(0.0, 2.0, 6.0, 30.0, 0, tolerance);
const kxCollSphere sphere(0.0, 5.0, tolerance);

/// Triangles of a few millimetres in a layer about the tip of a tool that stands on the origin.
class Mesh
{
public:
    Mesh(double nearest, double farthest)
    {
        std::mt19937 random(1);
        std::uniform_real_distribution<double> uniform(-1.0, 1.0);
        m_points.reserve(3 * 1024);
        while (m_triangles.size() < 1024)
        {
            const Point center = farthest * Point(uniform(random), uniform(random), uniform(random));
            if (center.Length() < nearest || center.Length() > farthest)
                continue;
            for (int i = 0; i < 3; ++i)
                m_points.push_back(center + 3.0 * Point(uniform(random), uniform(random), uniform(random)));
            const Point* last = &m_points.back();
            m_triangles.emplace_back(last - 2, last - 1, last);
        }
    }

    const collTri& operator[](std::size_t i) const { return m_triangles[i % m_triangles.size()]; }

private:
    std::vector<Point> m_points;
    std::vector<collTri> m_triangles;
};

const Mesh& GetNearMesh()
{
    static const Mesh mesh(0.0, 10.0);
    return mesh;
}
const Mesh& GetFarMesh()
{
    static const Mesh mesh(50.0, 80.0);
    return mesh;
}

void Check(benchmark::State& state, const kxCollPrimitiveGeo& primitive, const Mesh& mesh)
{
    std::size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(primitive.CheckTriangle(mesh[++i]).collides);
}

void AtRest(benchmark::State& state, const kxCollPrimitiveGeo& primitive, const Mesh& (*mesh)())
{
    const auto placed = primitive.Clone();
    placed->SetPosition(kxFrame(Point(), {0.1, 0.2, 1.0}, {1.0, 0.0, 0.0}));
    Check(state, *placed, mesh());
}
BENCHMARK_CAPTURE(AtRest, cylinder_far, cylinder, GetFarMesh);
BENCHMARK_CAPTURE(AtRest, cylinder_near, cylinder, GetNearMesh);
BENCHMARK_CAPTURE(AtRest, cone_far, cone, GetFarMesh);
BENCHMARK_CAPTURE(AtRest, cone_near, cone, GetNearMesh);
BENCHMARK_CAPTURE(AtRest, sphere_far, sphere, GetFarMesh);
BENCHMARK_CAPTURE(AtRest, sphere_near, sphere, GetNearMesh);

void AlongMove(benchmark::State& state, const kxCollPrimitiveGeo& primitive, const Mesh& (*mesh)(), double turn)
{
    const auto placed = primitive.Clone();
    const Point x(1.0, 0.0, 0.0);
    placed->SetMotion(kxFrameMove(Point(), {2.0, 1.0, -0.5}, {0.1, 0.2, 1.0}, {0.1 + turn, 0.2, 1.0}, x, x));
    Check(state, *placed, mesh());
}
BENCHMARK_CAPTURE(AlongMove, cylinder_far, cylinder, GetFarMesh, 0.05);
BENCHMARK_CAPTURE(AlongMove, cylinder_near_straight, cylinder, GetNearMesh, 0.0);
BENCHMARK_CAPTURE(AlongMove, cylinder_near_turning, cylinder, GetNearMesh, 0.05);
BENCHMARK_CAPTURE(AlongMove, cone_far, cone, GetFarMesh, 0.05);
BENCHMARK_CAPTURE(AlongMove, cone_near_straight, cone, GetNearMesh, 0.0);
BENCHMARK_CAPTURE(AlongMove, cone_near_turning, cone, GetNearMesh, 0.05);
BENCHMARK_CAPTURE(AlongMove, sphere_far, sphere, GetFarMesh, 0.05);
BENCHMARK_CAPTURE(AlongMove, sphere_near_straight, sphere, GetNearMesh, 0.0);
BENCHMARK_CAPTURE(AlongMove, sphere_near_turning, sphere, GetNearMesh, 0.05);

void SetMotion(benchmark::State& state)
{
    kxCollCylinder moving = cylinder;
    const Point x(1.0, 0.0, 0.0);
    const kxFrameMove move(Point(), {2.0, 1.0, -0.5}, {0.1, 0.2, 1.0}, {0.15, 0.2, 1.0}, x, x);
    for (auto _ : state)
    {
        moving.SetMotion(move);
        benchmark::DoNotOptimize(moving.GetShapeMotion());
    }
}
BENCHMARK(SetMotion);

} // namespace
