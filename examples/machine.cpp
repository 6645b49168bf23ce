// A mill with its holder works along a workpiece and past a clamp, in a machine with a spindle head and a table.
// Prints what the checker finds. Lengths are millimetres. With a path as its argument it records the session there.

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <set>
#include <string>

using misc::kxAutoPointer;
using Point = cadcam::kxTPoint3d<float>;

constexpr auto millimetres = measures::Units::METRIC;

/// Collects what one check finds, as sentences.
class Findings : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& /*depthLevel*/) override
    {
        Add(event, isRapid ? "passes through" : "hits");
    }
    void OnProximityEvent(const kxOrvexProximityEvent& event) override
    {
        Add(event, "comes within " + std::to_string(std::lround(event.GetThreshold())) + " mm of");
    }

    // A set, so that a pair reported several times within one check gives one sentence. moveTo
    // empties it after each check.
    std::set<std::string> sentences;
    // Read as an event comes in, so it must be set before the check whose hits it is to word.
    bool isRapid = false;

private:
    void Add(const kxOrvexObjectInterferenceEvent& event, const std::string& verb)
    {
        sentences.insert(misc::ToStdString(event.GetFirstObjectCollidingComponentId()) + " " + verb + " the " +
                         misc::ToStdString(event.GetSecondObjectId()));
    }
};

void DescribeMachine(kxOrvexCollisionChecker& checker)
{
    // 10 wide, with 20 of flute on 35 of length, in a holder that is 40 wide and 50 high.
    const auto holder = cadcam::CreateHolderFromCylinder(40, 50, millimetres);
    const cadcam::kxArborDefinition<double> noArbor(millimetres);
    checker.AddObject(L"mill", kxAutoPointer(new cadcam::kxEndMill(10, holder, 35, 20, noArbor, millimetres)), 0.01);
    checker.AddObject(L"spindle head", kxAutoPointer(new cadcam::kxCylinder<double>({0, 0, 85}, 60, {0, 0, 300})));

    using Meshes = cadcam::kxMeshFactory<float>;
    checker.AddObject(L"table", Meshes::CreateBoxMesh({-300, -200, -40}, {300, 200, 0}, millimetres));
    checker.AddObject(L"workpiece", Meshes::CreateBoxMesh({0, -40, 0}, {120, 40, 30}, millimetres));
    checker.AddObject(L"clamp", Meshes::CreateBoxMesh({130, -15, 0}, {150, 15, 70}, millimetres));

    // Six pairs: the two moving objects against the three fixed ones. Mill and spindle head get no
    // pair with each other, since they move together.
    for (const wchar_t* const fixed : {L"table", L"workpiece", L"clamp"})
    {
        checker.AddCollisionPair(L"mill", fixed, 2.0);
        checker.AddCollisionPair(L"spindle head", fixed, 5.0);
    }
    // The slot puts the flute 5 deep into the workpiece, and without this line that cut would
    // count as a hit.
    checker.SetIgnoreToolCuttingParts(L"mill", L"workpiece", true);
}

int main(int argc, char** argv)
try
{
    const double tolerance = 0.01, noSafetyDistance = 0;
    const bool sweepMoves = true, partByPart = true;
    kxOrvexCollisionChecker checker(tolerance, {}, sweepMoves, sweepMoves, noSafetyDistance, partByPart,
                                    argc > 1 ? argv[1] : "");
    const kxAutoPointer findings(new Findings);
    checker.RegisterNotificationHandler(findings);
    DescribeMachine(checker);

    int checks = 0;
    std::set<std::string> known;
    // Both objects get the same matrix before the check, as nothing else here ties the head to the
    // mill. A sentence is printed if the check before did not give it, so a lasting contact shows
    // once, and again after a gap.
    const auto moveTo = [&](const Point& tip)
    {
        checker.ObjectChanged(L"mill", cadcam::MakeTranslationMatrix(tip));
        checker.ObjectChanged(L"spindle head", cadcam::MakeTranslationMatrix(tip));
        checker.CheckCollision();
        ++checks;
        for (const std::string& sentence : findings->sentences)
            if (!known.contains(sentence))
                std::printf("at (%6.2f, %6.2f, %5.2f): %s\n", tip.x, tip.y, tip.z, sentence.c_str());
        known = std::exchange(findings->sentences, {});
    };

    std::puts("A slot, 5 deep, towards the clamp and back:");
    const auto start = std::chrono::steady_clock::now();
    // Goes from x = -8 to 112 and back in 12001 checks, 0.02 apart. At 112 the holder, 20 in
    // radius with its underside at 25 + 35 = 60, reaches x = 132 and so enters the clamp, which
    // starts at 130 and is 70 high. Multiplying a whole step keeps rounding errors from adding up.
    for (int step = -6000; step <= 6000; ++step)
        moveTo({112 - 0.02f * static_cast<float>(std::abs(step)), 0, 25});
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;

    std::puts("A rapid move between two free positions:");
    for (const Point& free : {Point(-8, -80, 60), Point(140, -80, 60)})
        moveTo(free);
    findings->isRapid = true;
    // The tip crosses from y = -80 to 80 at height 60, through the clamp, which is 70 high and
    // lies between -15 and 15. Both ends are clear of it, so checking the end positions alone
    // would find nothing.
    moveTo({140, 80, 60});

    std::printf("%d checks, %.0f a second\n", checks, checks / time.count());
}
catch (const misc::kxException& error)
{
    std::fprintf(stderr, "%s\n", misc::ToStdString(error.GetFullMessage()).c_str());
    return 1;
}
