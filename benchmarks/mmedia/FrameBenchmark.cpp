/*
 * Measures how fast an interactive OpenGL arena turns a generated torus. The mesh, window, camera,
 * light and background are set up and drawn once before the timed loop, so the loop holds nothing
 * but the calls of Rotate. The benchmark argument is the number of triangles wanted, from 10,000
 * to 1,000,000 in factors of ten.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"

#include "../../tests/support/VirtualDisplay.h"

#include <benchmark/benchmark.h>

#include <numbers>

namespace mmedia
{
namespace
{

/// A ring of about so many triangles.
kxAutoPointer<cadcam::kxTMesh<float>> MakeRing(std::int64_t triangles)
{
    // A grid of steps by steps cells has two triangles per cell, and the root is rounded down:
    // 10,000 gives 70 steps and so 9,800 triangles.
    const auto steps = static_cast<std::uint32_t>(std::sqrt(triangles / 2));
    kxAutoPointer mesh(new cadcam::kxTMesh<float>(measures::Units::METRIC));
    // Both indices wrap, so the last row and column join the first and the ring closes without
    // duplicate vertices.
    const auto index = [&](std::uint32_t i, std::uint32_t j) { return i % steps * steps + j % steps; };
    for (std::uint32_t i = 0; i < steps; ++i)
        for (std::uint32_t j = 0; j < steps; ++j)
        {
            const float step = 2 * std::numbers::pi_v<float> / float(steps);
            const float around = step * float(i), across = step * float(j), radius = 100 + 40 * std::cos(across);
            mesh->ChangePoints().emplace_back(radius * std::cos(around), radius * std::sin(around),
                                              40 * std::sin(across));
            mesh->ChangeTriangles().push_back({{index(i, j), index(i + 1, j), index(i + 1, j + 1)}});
            mesh->ChangeTriangles().push_back({{index(i, j), index(i + 1, j + 1), index(i, j + 1)}});
        }
    // Triangles of row i already name vertices of row i + 1, so the normals have to wait until the
    // loops have added them all.
    mesh->UpdateAllTriangleNormals();
    return mesh;
}

/// Turns a mesh that fills the window, smoothed and with all the aids of the debug viewer.
void TurnMesh(benchmark::State& state)
{
    UseVirtualDisplay();
    platform::Window window(nullptr, {0, 0, 1520, 888});
    window.Show();
    // Declared before the arena, which gets its address, and therefore destroyed after it.
    kxMeshGraphic ring(MakeRing(state.range(0)));
    kxOpenGLInteractiveArena arena(&window);
    arena.SetMultisamplingRequested(true);
    arena.SetSmoothAngle(1);
    arena.InitializeContext(nullptr);
    arena.AddLight({});
    arena.SetBackgroundMode(BackgroundMode::Gradient);
    arena.SetBackgroundGradient({kxBackgroundGradient::Mode::Downwards, {0.2f, 0.3f, 0.5f}, {0.8f, 0.8f, 0.9f}});
    arena.SetCamera({{}, -1, 1, -1, 1, -100000, 100000}, false);
    arena.AddGraphicObject(&ring, {});
    arena.LookFromDirection(standardView::isometric.direction, standardView::isometric.up, false);
    arena.Fit(false);
    arena.Draw(true);
    for (auto _ : state)
        arena.Rotate(0, 1, 0);
    state.counters["frames"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(TurnMesh)
    ->RangeMultiplier(10)
    ->Range(10'000, 1'000'000)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace mmedia
