#include "Objects.h"
#include "support/MachineParts.h"

#include <benchmark/benchmark.h>

namespace
{

enum Kind
{
    coarseShaft, ///< 2,000 long triangles in a bore of as many, 2 apart
    fineShaft,   ///< 100,000 triangles each
    flatSlide,   ///< a sheet 0.1 above another, 100,000 triangles each
    blockSlide   ///< the same with closed blocks
};
constexpr const char* names[] = {"coarse shaft", "fine shaft", "flat slide", "block slide"};

/// By the kind and the angle at which both parts are modelled.
class Guide
{
public:
    explicit Guide(benchmark::State& state)
        : m_kind(Kind(state.range(0))), m_parts(double(state.range(1))), standing(Make(false)), moving(Make(true))
    {
        state.SetLabel(names[m_kind]);
    }

    double GetGap() const { return m_kind <= fineShaft ? 2 : 0.1; }
    /// Along the guide.
    void Move()
    {
        const double way = double(m_step++ % 64) * 0.37;
        moving.MoveTo(m_parts.Turn(m_kind <= fineShaft ? Point{0, 0, way} : Point{way, 0, GetGap()}));
    }

private:
    DT_Shape* Make(bool isMoving) const
    {
        switch (m_kind)
        {
        case coarseShaft:
            return m_parts.MakeTube(isMoving ? 20 : 22, 200, 1000, 1);
        case fineShaft:
            return m_parts.MakeTube(isMoving ? 20 : 22, 200, 250, 200);
        case flatSlide:
            return isMoving ? m_parts.MakeSheet(400, 300, 224) : m_parts.MakeSheet(600, 400, 224);
        default:
            return isMoving ? m_parts.MakeBlock(400, 300, 60, 92) : m_parts.MakeBlock(600, 400, -80, 92);
        }
    }

    Kind m_kind;
    MachineParts m_parts;
    int m_step = 0;

public:
    const Thing standing;
    const Thing moving;
};

/// With a third argument the safety distance is half the gap.
void GuideYesOrNo(benchmark::State& state)
{
    Guide guide(state);
    const Testing scene;
    scene.Add(guide.standing);
    scene.Add(guide.moving);
    scene.SetSafetyDistance(state.range(2) != 0 ? guide.GetGap() / 2 : 0);
    for (auto _ : state)
    {
        guide.Move();
        if (scene.Run() != 0)
            state.SkipWithError("they collide");
    }
}

void GuideDistance(benchmark::State& state)
{
    Guide guide(state);
    double points[2][3];
    double distance = 0;
    for (auto _ : state)
    {
        guide.Move();
        distance =
            DT_GetClosestPair(guide.standing.object.get(), guide.moving.object.get(), 1e30, points[0], points[1]);
    }
    state.counters["distance"] = distance;
}

/// Of a cylinder, a truncated cone, a torus and a box, which are turned each time.
void SetPlacement(benchmark::State& state)
{
    const Handle<DT_Shape> disk(DT_NewDisk(3)), cone(DT_NewCone(2, 5)), ball(DT_NewSphere(1));
    const Thing things[] = {Thing(DT_NewCylinder(2, 5)), Thing(DT_NewMinkowski(disk.get(), cone.get())),
                            Thing(DT_NewMinkowski(disk.get(), ball.get())), Thing(DT_NewBox(1, 2, 3))};
    const double matrices[2][16] = {{0.6, 0.8, 0, 0, -0.48, 0.36, 0.8, 0, 0.64, -0.48, 0.6, 0, 1, 2, 3, 1},
                                    {0.6, -0.48, 0.64, 0, 0.8, 0.36, -0.48, 0, 0, 0.8, 0.6, 0, 4, 5, 6, 1}};
    std::size_t i = 0;
    for (auto _ : state)
    {
        DT_SetMatrixd(things[i % std::size(things)].object.get(), matrices[i / std::size(things) % 2]);
        ++i;
    }
}

} // namespace

BENCHMARK(GuideYesOrNo)
    ->ArgsProduct({{coarseShaft, fineShaft, flatSlide, blockSlide}, {0, 5, 45}, {0, 1}})
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(GuideDistance)
    ->ArgsProduct({{coarseShaft, flatSlide, blockSlide}, {0, 5, 45}})
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(SetPlacement);
