/*
 * Measures a million checker steps run plainly, run with a log file, and replayed from such a log.
 * RunSession is the shared workload: it builds a checker, steps it and destroys it, so the checker
 * is gone before the file is replayed or deleted.
 */
#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"
#include "misc/files/kxFileSystem.h"
#include "support/CheckerHost.h"

#include <benchmark/benchmark.h>

using namespace host;
using misc::kxFileSystem;

namespace
{

constexpr int stepCount = 1'000'000;

/// The cheapest of steps, so that the log's share shows: a mill far above a table.
void RunSession(const misc::kxstring& logFile)
{
    Checker checker(0.01, 0, false, logFile);
    const misc::kxstring spindle = L"spindle tool";
    checker.AddObject(spindle, Mill(), 0.01);
    checker.AddObject(L"table", Block({-100, -100, -10}, {100, 100, 0}));
    checker.AddCollisionPair(spindle, L"table");
    for (int step = 0; step < stepCount; ++step)
    {
        // x runs from 0 to 99 and starts over, at height 50 while the table's top is at 0.
        checker.ObjectChanged(spindle, At(float(step % 100), 0, 50));
        checker.CheckCollision();
    }
}

void MillionSteps(benchmark::State& state, bool isRecorded)
{
    const misc::kxstring logFile = kxFileSystem::CreateTempFile();
    for (auto _ : state)
        RunSession(isRecorded ? logFile : misc::kxstring());
    kxFileSystem::DeleteFile(logFile);
}
BENCHMARK_CAPTURE(MillionSteps, Plain, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillionSteps, Recorded, true)->Unit(benchmark::kMillisecond);

void MillionStepsReplayed(benchmark::State& state, bool withReport)
{
    const misc::kxstring logFile = kxFileSystem::CreateTempFile();
    // The log is recorded once, outside the timed loop.
    RunSession(logFile);
    for (auto _ : state)
    {
        kxOrvexCollCheckingSessionDeserializer player(logFile, nullptr);
        // The cast gives both branches the type void, which Play returns.
        withReport ? void(player.LoggedPlay()) : player.Play();
    }
    kxFileSystem::DeleteFile(logFile);
}
BENCHMARK_CAPTURE(MillionStepsReplayed, Plain, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillionStepsReplayed, WithReport, true)->Unit(benchmark::kMillisecond);

} // namespace
