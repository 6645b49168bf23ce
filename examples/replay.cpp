// Replays a session log, such as the one that `machine ./machine.log` writes, and prints what happened at which checks.
// With --view it also shows the scene in the debug viewer, at each collision or warning, and first prints which.

#include "PassingCallback.h"
#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include <cinttypes>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <map>
#include <string>

using misc::kxAutoPointer;
using Player = kxOrvexCollCheckingSessionDeserializer;

/// Keeps what happens at which checks, and on request prints it as it comes. Motions are numbered with the checks, and
/// a refusal between two checks counts for the first.
class Tally : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    Tally(const PassingCallback& calls, bool printsEach) : m_calls(calls), m_printsEach(printsEach) {}

    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& /*depthLevel*/) override
    {
        ++m_collisions;
        Add(event, L" hits ");
    }
    void OnProximityEvent(const kxOrvexProximityEvent& event) override { Add(event, L" comes near "); }
    void AddRefusal(const misc::kxException& error)
    {
        std::string message = misc::ToStdString(error.GetFullMessage());
        std::erase(message, '\n');
        Add("refused: " + message);
    }

    void Print() const
    {
        std::printf("%d checks and %d motions gave %d collisions.\n", m_calls.GetCheckCount(), m_calls.GetMotionCount(),
                    m_collisions);
        for (const auto& [sentence, happening] : m_happenings)
        {
            std::printf("%8d x %s", happening.count, sentence.c_str());
            const char* separator = ", at check ";
            for (const auto& [first, last] : happening.checks)
            {
                std::printf("%s%d", std::exchange(separator, ", "), first);
                if (last > first)
                    std::printf("-%d", last);
            }
            std::puts("");
        }
    }

private:
    struct Happening
    {
        int count = 0;
        std::map<int, int> checks; ///< the first and the last of each row without a gap
    };

    void Add(const kxOrvexObjectInterferenceEvent& event, const wchar_t* verb)
    {
        Add(misc::ToStdString(event.GetFirstObjectCollidingComponentId() + verb +
                              event.GetSecondObjectCollidingComponentId()));
    }
    void Add(const std::string& sentence)
    {
        const int check = m_calls.GetCheckCount() + m_calls.GetMotionCount();
        auto& [count, checks] = m_happenings[sentence];
        ++count;
        if (!checks.empty() && checks.rbegin()->second >= check - 1)
            checks.rbegin()->second = check;
        else
            checks[check] = check;
        if (!m_printsEach)
            return;
        std::printf("check %d: %s\n", check, sentence.c_str());
        // The window that follows holds up everything else.
        std::fflush(stdout);
    }

    const PassingCallback& m_calls;
    std::map<std::string, Happening> m_happenings;
    int m_collisions = 0;
    bool m_printsEach;
};

/// Plays to the end of the log, also behind calls that are refused.
void PlayAll(Player& player, PassingCallback& calls, Tally& tally, std::function<void()> play)
{
    for (bool isOver = false; !isOver;)
        try
        {
            play();
            isOver = true;
        }
        catch (const misc::kxException& error)
        {
            if (!calls.TakeRefusal())
                throw;
            tally.AddRefusal(error);
            play = [&]
            {
                while (player.Next())
                {
                }
            };
        }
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
    const kxAutoPointer calls(new PassingCallback);
    const kxAutoPointer tally(new Tally(*calls, isShown));
    try
    {
        Player player(argv[1], tally);
        player.SetCallBack(calls);
        Player::SessionReport report; // stays empty when a call is refused
        const bool onlyCollisions = true;
        const auto show = [&]
        { player.VisualPlay(kxAutoPointer(new Player::VisualizationParameters(onlyCollisions))); };
        const auto count = [&] { report = player.LoggedPlay(); };
        PlayAll(player, *calls, *tally, isShown ? std::function<void()>(show) : count);
        tally->Print();
        if (report.GetAverageNumberOfActiveObjects() > 0)
            std::printf("On average: %" PRIu64 " objects of %" PRIu64 " triangles, in %" PRIu64 " pairs.\n",
                        report.GetAverageNumberOfActiveObjects(), report.GetAverageNumberOfActiveTriangles(),
                        report.GetAverageNumberOfActivePairs());
    }
    catch (const misc::kxException& error)
    {
        tally->Print();
        std::fprintf(stderr, "%s\n", misc::ToStdString(error.GetFullMessage()).c_str());
        return 1;
    }
}
