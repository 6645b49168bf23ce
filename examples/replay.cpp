// Replays a session log, such as the one that `machine ./machine.log` writes, and prints what happened in it.
// With --view it shows the scene in the debug viewer instead, at each collision or warning.

#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include <cinttypes>
#include <cstdio>
#include <filesystem>
#include <map>
#include <string>

using misc::kxAutoPointer;
using Player = kxOrvexCollCheckingSessionDeserializer;

/// Counts the collisions of each pair.
class Tally : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& /*depthLevel*/) override
    {
        ++m_counts[misc::ToStdString(event.GetFirstObjectCollidingComponentId() + L" hits " +
                                     event.GetSecondObjectCollidingComponentId())];
    }

    void Print() const
    {
        for (const auto& [pair, count] : m_counts)
            std::printf("%8d x %s\n", count, pair.c_str());
    }

private:
    std::map<std::string, int> m_counts;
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
    const kxAutoPointer tally(new Tally);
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
