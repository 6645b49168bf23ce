/*
 * Times the building of a mesh of about a million triangles, and tests, distance queries and casts
 * against it. GiveTriangles feeds the wavy surface to the complex shape that has been begun, and
 * Surface keeps one finished copy that the queries share. CylindersAbove places cylinders at a set
 * gap from that surface by repeated distance queries, before any timing starts.
 */
#include "Objects.h"

#include <benchmark/benchmark.h>

namespace
{

/// A wavy surface of 1000 by 1000, a million triangles.
constexpr int cells = 707;
// 707 cells each way with two triangles each make 999,698 triangles, with cells about 1.41 wide.
constexpr double step = 1000.0 / cells;

// Long waves of height 8 carry ripples of height 0.2, so the result stays within 8.2 of zero.
double HeightAt(double x, double y)
{
    return 8 * std::sin(x * 0.02) * std::cos(y * 0.03) + 0.2 * std::sin(x * 0.5) * std::sin(y * 0.4);
}

// Must be called between DT_NewComplexShape and DT_EndComplexShape, since it names no shape
// itself.
void GiveTriangles()
{
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    // Two triangles with the same sense of rotation share the diagonal of a cell.
    constexpr int corners[2][3][2] = {{{0, 0}, {1, 0}, {0, 1}}, {{1, 0}, {1, 1}, {0, 1}}};
    for (int i = 0; i < cells * cells * 2; ++i)
    {
        for (const auto& corner : corners[i % 2])
        {
            // Half of i is the cell, counted row by row, and its parity picks the triangle: i =
            // 1415 is the second triangle of column 0 in row 1.
            const double x = (i / 2 % cells + corner[0]) * step;
            const double y = (i / 2 / cells + corner[1]) * step;
            DT_VertexUnsafe(Point{x, y, HeightAt(x, y)}.data(), buffer);
        }
        DT_EndUnsafe(buffer);
    }
}

// Built at the first call and then shared. The benchmarks reach it before their loops, so the
// building is not timed with the queries.
const Thing& Surface()
{
    static const Thing surface = []
    {
        DT_Shape* mesh = DT_NewComplexShape(nullptr);
        GiveTriangles();
        DT_EndComplexShape();
        return Thing(mesh);
    }();
    return surface;
}

// As a mesh it is the side wall alone, 60 by 20 cells of two triangles, without end caps. Both
// forms are centred on the origin with their axis along y.
DT_Shape* MakeCylinder(bool asMesh)
{
    constexpr double radius = 5;
    constexpr double half = 25;
    if (!asMesh)
        return DT_NewCylinder(radius, 2 * half);
    DT_Shape* mesh = DT_NewComplexShape(nullptr);
    constexpr int sides = 60;
    constexpr int rings = 20;
    const auto give = [](int side, int ring)
    {
        const double angle = side * 2 * 3.14159265358979 / sides;
        DT_Vertex(Point{radius * std::cos(angle), half * (2.0 * ring / rings - 1), radius * std::sin(angle)}.data());
    };
    for (int side = 0; side < sides; ++side)
    {
        for (int ring = 0; ring < rings; ++ring)
        {
            give(side, ring);
            give(side + 1, ring);
            give(side, ring + 1);
            DT_End();
            give(side + 1, ring);
            give(side + 1, ring + 1);
            give(side, ring + 1);
            DT_End();
        }
    }
    DT_EndComplexShape();
    return mesh;
}

/// Cylinders 10 thick and 50 long, each with the given gap above the surface or as deep in it.
std::vector<Thing> CylindersAbove(double gap, bool asMesh)
{
    Random random;
    std::vector<Thing> cylinders;
    for (int i = 0; i < 200; ++i)
    {
        Thing cylinder(MakeCylinder(asMesh));
        random.Turn(cylinder.object.get());
        Point position{random.Number(100, 900), random.Number(100, 900), 100};
        double points[2][3];
        // From z = 100 the cylinder is clear of the waves. Lowering it by the distance less the
        // gap cannot bring it closer than the gap, so it approaches from above. If the gap is
        // larger than the distance, it rises instead: 60 measured with a gap of 100 moves it up by
        // 40.
        for (int k = 0; k < 40; ++k)
        {
            cylinder.MoveTo(position);
            const double distance =
                DT_GetClosestPair(Surface().object.get(), cylinder.object.get(), 1e30, points[0], points[1]);
            position[2] -= distance - std::abs(gap);
        }
        // The search needs a positive distance, so it settles at the gap's absolute value first.
        // With -1 the cylinder then stands 1 above and goes down by 2.
        if (gap < 0)
            position[2] += 2 * gap;
        // The loop changes the position after its last move, so the object has to be moved once
        // more.
        cylinder.MoveTo(position);
        cylinders.push_back(std::move(cylinder));
    }
    return cylinders;
}

double GapOf(const benchmark::State& state)
{
    return double(state.range(0)) / 100;
}

// Feeding the triangles is left out of the time; what counts is DT_EndComplexShape and the
// deletion of the mesh when the handle goes out of scope.
void BuildTree(benchmark::State& state)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
        GiveTriangles();
        state.ResumeTiming();
        DT_EndComplexShape();
    }
}

// The reverse of BuildTree: the clock runs while the triangles are fed and stops for
// DT_EndComplexShape.
void GiveMillionTriangles(benchmark::State& state)
{
    for (auto _ : state)
    {
        const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
        GiveTriangles();
        state.PauseTiming();
        DT_EndComplexShape();
        state.ResumeTiming();
    }
}

void MeshYesOrNo(benchmark::State& state)
{
    const std::vector<Thing> cylinders = CylindersAbove(GapOf(state), state.range(1) != 0);
    std::vector<Testing> scenes(cylinders.size());
    for (std::size_t i = 0; i < cylinders.size(); ++i)
    {
        // The one surface is put into all the scenes, each with a cylinder of its own.
        scenes[i].Add(Surface());
        scenes[i].Add(cylinders[i]);
    }
    std::size_t i = 0;
    std::uint32_t collisions = 0;
    for (auto _ : state)
        collisions += scenes[i++ % scenes.size()].Run();
    state.counters["collide"] = double(collisions) / double(state.iterations());
}

void MeshClosestPoints(benchmark::State& state)
{
    const std::vector<Thing> cylinders = CylindersAbove(GapOf(state), state.range(1) != 0);
    std::size_t i = 0;
    double points[2][3];
    for (auto _ : state)
    {
        const Thing& cylinder = cylinders[i++ % cylinders.size()];
        benchmark::DoNotOptimize(
            DT_GetClosestPair(Surface().object.get(), cylinder.object.get(), 1e30, points[0], points[1]));
    }
}

/// A ball, or with 0 a ray, that comes down on the surface at a slant.
void MeshCast(benchmark::State& state)
{
    const Handle<DT_Shape> ball(DT_NewSphere(double(state.range(0))));
    DT_Object* const surface = Surface().object.get();
    Random random;
    const auto stop = [](void*, void*, std::uint32_t, double, double) { return 1; };
    for (auto _ : state)
    {
        // The path starts above the highest wave and ends below the lowest. Even with its sideways
        // shift it stays within the 1000 by 1000 area, so it has to cross the surface.
        const Point source{random.Number(100, 900), random.Number(100, 900), 30};
        const Point target{source[0] + 40, source[1] - 20, -30};
        if (state.range(0) == 0)
            DT_ObjectRayCast(surface, source.data(), target.data(), 1, nullptr, nullptr);
        else
            DT_ObjectShapeCast(surface, ball.get(), nullptr, source.data(), target.data(), stop, nullptr);
    }
}

} // namespace

BENCHMARK(GiveMillionTriangles)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildTree)->Unit(benchmark::kMillisecond);
/// By the gap in hundredths, negative where the cylinders reach into the surface, and with 1 for cylinders
/// that are meshes of 2400 triangles.
BENCHMARK(MeshYesOrNo)->ArgsProduct({{-100, 1, 10, 100, 1000}, {0, 1}})->Unit(benchmark::kMicrosecond);
BENCHMARK(MeshClosestPoints)->ArgsProduct({{1, 10, 100, 1000, 10000}, {0, 1}})->Unit(benchmark::kMicrosecond);
BENCHMARK(MeshCast)->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond);
