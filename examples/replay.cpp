// Replays a session log, such as the one that `machine ./machine.log` writes, and prints what happened in it.
// With --view it shows the scene in the debug viewer instead, at each collision or warning, and first prints which.

#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include <cinttypes>
#include <cstdio>
#include <filesystem>
#include <map>
#include <string>

using misc::kxAutoPointer;
using Player = kxOrvexCollCheckingSessionDeserializer;

/// Counts the events of each pair, and on request prints each as it comes.
class Tally : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    explicit Tally(bool printsEach) : m_printsEach(printsEach) {}

    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& /*depthLevel*/) override
    {
        Add(event, L" hits ");
    }
    void OnProximityEvent(const kxOrvexProximityEvent& event) override { Add(event, L" comes near "); }

    void Print() const
    {
        for (const auto& [pair, count] : m_counts)
            std::printf("%8d x %s\n", count, pair.c_str());
    }

private:
    void Add(const kxOrvexObjectInterferenceEvent& event, const wchar_t* verb)
    {
        const std::string sentence = misc::ToStdString(event.GetFirstObjectCollidingComponentId() + verb +
                                                       event.GetSecondObjectCollidingComponentId());
        ++m_counts[sentence];
        if (!m_printsEach)
            return;
        std::puts(sentence.c_str());
        // The window that follows holds up everything else.
        std::fflush(stdout);
    }

    std::map<std::string, int> m_counts;
    bool m_printsEach;
};

void Print(const Player::SessionReport& report)
{
    std::printf("%" PRIu64 " checks and %" PRIu64 " motions gave %" PRIu64 " collisions.\n",
                report.GetTotalNumberOfCollCheckCalls(), report.GetTotalNumberOfSimulateMotionCalls(),
                report.GetCollisionCount());
    std::printf("On average: %" PRIu64 " objects of %" PRIu64 " triangles, in %" PRIu64 " pairs.\n",
                report.GetAverageNumberOfActiveObjects(), report.GetAverageNumberOfActiveTriangles(),
                report.GetAverageNumberOfActivePairs());
}

int main(int argc, char** argv)
{
    const bool isShown = argc == 3 && argv[2] == std::string("--view");
    // To the player, a file that isn't there is a session in which nothing happened.
    if ((argc != 2 && !isShown) || !std::filesystem::is_regular_file(argv[1]))
    {
        std::fputs("Usage: replay LOG [--view]\n", stderr);
        return 2;
    }
    const kxAutoPointer tally(new Tally(isShown));
    try
    {
        Player player(argv[1], tally);
        const bool onlyCollisions = true;
        if (isShown)
            player.VisualPlay(kxAutoPointer(new Player::VisualizationParameters(onlyCollisions)));
        else
            Print(player.LoggedPlay());
        tally->Print();
    }
    catch (const misc::kxException& error)
    {
        tally->Print();
        std::fprintf(stderr, "%s\n", misc::ToStdString(error.GetFullMessage()).c_str());
        return 1;
    }
}
