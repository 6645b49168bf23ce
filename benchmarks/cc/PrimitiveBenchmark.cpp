#include "cc/primitives/CollisionHollowGeometry.h"
#include "cc/primitives/kxCollBarrel.h"
#include "cc/primitives/kxCollCone.h"
#include "cc/primitives/kxCollCylinder.h"
#include "cc/primitives/kxCollLens.h"
#include "cc/primitives/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/kxCollSphere.h"
#include "cc/primitives/kxCollTorus.h"

#include <benchmark/benchmark.h>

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

void AtRest(benchmark::State& state, const kxCollPrimitiveGeo& primitive, const Mesh& mesh)
{
    const auto placed = primitive.Clone();
    placed->SetPosition(kxFrame(Point(), {0.1, 0.2, 1.0}, {1.0, 0.0, 0.0}));
    Check(state, *placed, mesh);
}

void AlongMove(benchmark::State& state, const kxCollPrimitiveGeo& primitive, const Mesh& mesh, double turn)
{
    const auto placed = primitive.Clone();
    const Point x(1.0, 0.0, 0.0);
    placed->SetMotion(kxFrameMove(Point(), {2.0, 1.0, -0.5}, {0.1, 0.2, 1.0}, {0.1 + turn, 0.2, 1.0}, x, x));
    Check(state, *placed, mesh);
}

template <class Primitive>
bool Register(const std::string& name, const Primitive& primitive)
{
    const auto add = [&](const char* check, auto&& run)
    { benchmark::RegisterBenchmark((name + check).c_str(), [=](benchmark::State& state) { run(state, primitive); }); };
    add("/rest/far", [](auto& state, auto& kind) { AtRest(state, kind, GetFarMesh()); });
    add("/rest/near", [](auto& state, auto& kind) { AtRest(state, kind, GetNearMesh()); });
    add("/move/far", [](auto& state, auto& kind) { AlongMove(state, kind, GetFarMesh(), 0.05); });
    add("/move/near/straight", [](auto& state, auto& kind) { AlongMove(state, kind, GetNearMesh(), 0.0); });
    add("/move/near/turning", [](auto& state, auto& kind) { AlongMove(state, kind, GetNearMesh(), 0.05); });
    return true;
}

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
    const kxFrameMove move(Point(), {2.0, 1.0, -0.5}, {0.1, 0.2, 1.0}, {0.15, 0.2, 1.0}, x, x);
    for (auto _ : state)
    {
        moving.SetMotion(move);
        benchmark::DoNotOptimize(moving.GetShapeMotion());
    }
}
BENCHMARK(SetMotion);

} // namespace
