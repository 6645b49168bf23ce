// Replays a made-up session log, through to the checker's work on what it holds. The fuzzer won't think of a tool by
// itself: KX_SEEDS=folder makes the program write a session for each class there first, to be given as its corpus.

#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "misc/files/kxFileSystem.h"
#include "platform/Paths.h"
#include "support/CheckerHost.h"
#include "support/Tools.h"

#include <cstring>
#include <fstream>
#include <limits>

using namespace host;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace
{

/// The code of the library's exception, if one came. No other may.
template <class Action>
std::optional<std::uint32_t> Try(Action action)
try
{
    action();
    return std::nullopt;
}
catch (const misc::kxException& error)
{
    return error.GetErrorCode();
}

void RecordSeed(const Tool& tool, std::size_t number, const misc::kxstring& logFile)
{
    using Shape = misc::kxAutoPointer<cadcam::kx3dShape<double>>;
    const Shape shapes[] = {Ball(7),
                            Shape(new cadcam::kxBox<double>({1, 2, 3}, 10, 20, 30, {1, 2, 2}, 30)),
                            Shape(new cadcam::kxCylinder<double>({1, 2, 3}, 5, {4, 5, 16})),
                            Shape(new cadcam::kxCone<double>({1, 2, 3}, 5, {4, 5, 16})),
                            Shape(new cadcam::kxTruncatedCone<double>({1, 2, 3}, 5, {4, 5, 16}, 2)),
                            Shape(new cadcam::kxClosedTorus<double>({1, 2, 3}, {4, 5, 16}, 6))};
    Checker checker(0.05, {0.5}, true, true, 1, number % 2 == 0, logFile);
    checker.SetToolPartSafetyDistances(misc::kxAutoPointer(new Checker::ToolPartSafetyDistances{3, 2, 1}));
    checker.AddObject(L"t", tool, 0.25, {0.5});
    checker.AddObject(L"m", Waves(60, 2));
    checker.AddObject(L"s", shapes[number % std::size(shapes)]);
    checker.AddCollisionPair(L"s", L"m", std::vector{Checker::Point(1, 2, 3)});
    checker.AddCollisionPair(L"t", L"s", std::vector{2.0, 4.0});
    if (Try([&] { checker.AddCollisionPair(L"t", L"m"); }))
    {
        checker.SetDynamicCollisionEnabled(false);
        checker.AddCollisionPair(L"t", L"m");
    }
    checker.CheckCollision();
    Matrix tilted = At(9, 8, 7);
    tilted(1, 1) = tilted(2, 2) = 0.8f;
    tilted(1, 2) = -(tilted(2, 1) = 0.6f);
    checker.ObjectChanged(L"t", At(-30, 1, 20), tilted);
    checker.CheckCollision();
    int lastStep = 0;
    checker.SimulateMotion({{{L"m", At(1, 2, -3)}, {L"s", At(40, 2, 3)}}}, {}, lastStep);
    checker.GetSpatialInformation(L"t", L"s");
    checker.GetSpatialInformation(L"s", L"m");
}

/// Finds what looks like a stored length or angle, and makes it awkward.
template <class T>
void SpoilNumber(std::uint8_t* data, std::size_t size, Random& random)
{
    using Limits = std::numeric_limits<T>;
    for (int attempt = 0; attempt < 100 && size >= sizeof(T); ++attempt)
    {
        std::uint8_t* const place = data + random.Integer(0, int(size - sizeof(T)));
        T value;
        std::memcpy(&value, place, sizeof value);
        if (!(std::abs(value) > 1e-3 && std::abs(value) < 1e4))
            continue;
        const T spoilt[] = {0,
                            -value,
                            value * T(random.Number(0, 3)),
                            value * T(std::pow(10, random.Integer(-12, 12))),
                            value * T(std::pow(10, random.Integer(-1, 1) * random.Integer(0, Limits::max_exponent10))),
                            T(45 * random.Integer(1, 4) + std::pow(10, -random.Integer(0, 16)) * random.Integer(-1, 1)),
                            Limits::max(),
                            Limits::denorm_min(),
                            Limits::infinity(),
                            Limits::quiet_NaN()};
        std::memcpy(place, &spoilt[random.Integer(0, std::size(spoilt) - 1)], sizeof value);
        return;
    }
}

struct ScratchFile
{
    ~ScratchFile() { misc::kxFileSystem::DeleteFile(path); }
    const misc::kxstring path = misc::kxFileSystem::CreateTempFile();
};

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    Random random(1);
    std::size_t number = 0;
    if (const char* const folder = std::getenv("KX_SEEDS"))
        for (const Tool& tool : MakeRandomTools(random))
        {
            ++number;
            Try([&] { RecordSeed(tool, number, folder + ("/seed" + std::to_string(number))); });
        }
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize, unsigned seed)
{
    Random random(seed);
    const int kind = random.Integer(0, 5);
    if (kind == 0)
        return LLVMFuzzerMutate(data, size, maxSize);
    (kind == 1 ? SpoilNumber<float> : SpoilNumber<double>)(data, size, random);
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    static const ScratchFile log;
    std::ofstream(platform::ToNativePath(log.path), std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    Try(
        [&]
        {
            constexpr std::uint32_t endOfLog = 2018;
            kxOrvexCollCheckingSessionDeserializer player(log.path, nullptr);
            for (auto error = Try([&] { player.LoggedPlay(); }); error && error != endOfLog;)
                error = Try(
                    [&]
                    {
                        while (player.Next())
                        {
                        }
                    });
        });
    return 0;
}
