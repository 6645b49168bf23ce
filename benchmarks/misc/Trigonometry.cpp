/*
 * Compares FastSin in double and float with std::sin, and times Orthonormalize on three vectors.
 */
#include "misc/math/FastTrigonometry.h"
#include "misc/math/kxTVector3.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace
{

template <class Function>
void OverAngles(benchmark::State& state, Function function)
{
    double angle = -10;
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(function(angle));
        // Steps of 0.37 lead from -10 to 10.35, the first angle above 10, and then back to the
        // start: 56 angles over several periods.
        angle = angle > 10 ? -10 : angle + 0.37;
    }
}

void FastSine(benchmark::State& state)
{
    OverAngles(state, [](double angle) { return mathdef::FastSin(angle); });
}
BENCHMARK(FastSine);

void FastSineFloat(benchmark::State& state)
{
    OverAngles(state, [](double angle) { return mathdef::FastSin(static_cast<float>(angle)); });
}
BENCHMARK(FastSineFloat);

void StandardSine(benchmark::State& state)
{
    OverAngles(state, [](double angle) { return std::sin(angle); });
}
BENCHMARK(StandardSine);

void OrthonormalizeFrame(benchmark::State& state)
{
    using Vector = mathdef::kxTVector3<double>;
    for (auto _ : state)
    {
        Vector u(2, 0.5, 0), v(1, 1, 0.25), w(1, 1, 1);
        // Hides the value of u, so that the compiler cannot work out the result beforehand from
        // constants.
        benchmark::DoNotOptimize(u);
        Vector::Orthonormalize(u, v, w);
        benchmark::DoNotOptimize(w);
    }
}
BENCHMARK(OrthonormalizeFrame);

} // namespace
