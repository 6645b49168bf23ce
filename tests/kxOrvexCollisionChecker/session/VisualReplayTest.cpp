/*
 * Records a short collision-checking session into a log folder, replays it through
 * Player::VisualPlay and checks what the debug viewer shows at each stop. The fixture's
 * constructor does the recording, and its checker is gone before a test starts to play. Watch then
 * runs the player on a second thread, finds each viewer window through xdotool, calls the test's
 * look function while the window is open, and closes it or presses skip so that the replay goes
 * on. The look functions read the viewer's groups straight from the singleton that the player
 * thread fills, so they belong inside Watch.
 */
#include "SessionTest.h"

#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/tools/special/kxWireTool.h"
#include "mmedia/debug/kxDebugViewer.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"
#include "platform/view/Picture.h"
#include "support/VirtualDisplay.h"

#include <gmock/gmock.h>

using namespace host;
using namespace std::chrono_literals;
using mmedia::Point3d;
using testing::ElementsAre;

namespace
{

// The tests address groups by position: the parts come first, then the tools, then bounding boxes,
// pairs, labels and statistics. With the fixture's session these are 0 to 1, 2, 3, 4, 5 and 6.
const auto& GetGroups()
{
    return debugTools::kxDebugViewer::Instance().GetStore().GetGroups();
}

/// The ends of the group's lines.
std::vector<Point3d> GetLines(const debugTools::kxViewerGroup& group)
{
    // Start and end alternate, so a single line gives two points and the twelve edges of a box
    // give 24.
    std::vector<Point3d> ends;
    for (const auto& container : group.containers)
        for (const auto& member : container.GetMembers())
        {
            // The cast to a reference throws std::bad_cast for a member of another kind, so
            // foreign content fails the test instead of being skipped.
            const auto line = dynamic_cast<mmedia::kx3dGeometryGraphic&>(*member).GetGeometry();
            ends.insert(ends.end(), {line->GetStartPoint(), line->GetEndPoint()});
        }
    return ends;
}

class VisualReplay : public SessionTest
{
protected:
    /// A free check; one, after a refused matrix, that finds the mill in the table; a motion that finds it there in its
    /// second step.
    VisualReplay()
    {
        Checker checker(0.01, 0, false, folder("log"));
        checker.AddObject(L"T1", BareMill(), 0.1);
        checker.AddObject(L"table", Block({-50, -50, -10}, {50, 50, 0}));
        checker.AddObject(L"ball", Ball(5));
        // This all-zero matrix must not throw. The table stays where it was, as its centre is
        // later expected at (0, 0, -5).
        checker.ObjectChanged(L"table", Matrix(decltype(Matrix::values){}));
        checker.AddCollisionPair(L"table", L"T1", 1.0);
        // The mill's centre lies 20 above its origin, so this position puts it at (0, 0, 30), well
        // above the table, whose top is at z = 0.
        checker.ObjectChanged(L"T1", At(0, 0, 10));
        checker.CheckCollision();
        // Start and end of a movement. The end dips 2 below the table top and puts the mill's
        // centre at (20, 0, 18).
        checker.ObjectChanged(L"T1", At(0, 0, 10), At(20, 0, -2));
        // Zeroing the z scale makes the matrix singular. The call is refused and the movement set
        // before it stays in force for the next check, yet the call is in the log, so the replay
        // meets the same refusal.
        Matrix flat = At(9, 9, 9);
        flat(2, 2) = 0;
        EXPECT_THROW(checker.ObjectChanged(L"T1", flat), misc::kxException);
        checker.CheckCollision();
        int lastStep = 0;
        // The first step also lifts the ball to z = 90, the second collides, and the third returns
        // the mill. A replay that runs to the end thus shows the mill at z = 10, and one that
        // stops at the collision shows it at z = -2.
        checker.SimulateMotion(
            {{{L"T1", At(0, 0, 10)}, {L"ball", At(0, 0, 90)}}, {{L"T1", At(-20, 0, -2)}}, {{L"T1", At(0, 0, 10)}}}, {},
            lastStep);
    }

    /// Plays on a thread of its own, and lets the test look into each window before it closes that. Returns how many
    /// there were.
    int Watch(const Player::VisualizationParameters& parameters, const std::function<void(int)>& look,
              bool isSkipped = false)
    {
        // The display has to be there before the player's thread opens a window on it.
        UseVirtualDisplay();
        const auto play = [&]
        {
            Player player(folder("log"), ear);
            try
            {
                // Each play gets a heap copy of its own, so the caller's parameters can serve for
                // several replays.
                player.VisualPlay(misc::kxAutoPointer(new auto(parameters)));
            }
            catch (const misc::kxException& refusal)
            {
                // The recorded singular matrix ends VisualPlay after the first check. Next then
                // works through the rest of the log, and still opens windows: the second check and
                // the motion are shown from this loop.
                EXPECT_EQ(refusal.GetMessage(), L"The matrix is singular or not finite for the object T1");
                while (player.Next())
                {
                }
            }
        };
        auto replay = std::async(std::launch::async, play);
        int count = 0;
        // Looks for a window every 10 ms until the playing thread has finished.
        for (std::string last; replay.wait_for(10ms) != std::future_status::ready;)
        {
            const std::string window = Xdotool("search --onlyvisible --name 'Debug Viewer$'");
            // A window that was just told to close can still be found for a while. Comparing it
            // with the last one keeps it from being counted twice.
            if (window.empty() || window == last)
                continue;
            look(count++);
            // Later windows keep the size, and small ones are drawn sooner.
            Xdotool("windowsize " + (last = window) + " 480 400");
            // Either way the player is released from its window: a click on skip ends the showing,
            // a closed window leads on to the next.
            if (isSkipped)
                Xdotool("mousemove --window " + window + " " + skipButton + " click --delay 0 1");
            else
                Xdotool("windowclose " + window);
        }
        // Rethrows here whatever escaped on the playing thread, which waiting alone would not
        // reveal.
        replay.get();
        return count;
    }

    /// Of the screen, the pixels that aren't black.
    int CountInk() const
    {
        const std::string file = folder.Native("screen.bmp").string();
        const std::string grab = "ffmpeg -loglevel quiet -f x11grab -video_size 1920x1080 -i $DISPLAY -frames:v 1 -y ";
        // A failed grab gives no picture and so a count of 0, which lets the caller simply try
        // again.
        const auto picture = std::system((grab + file).c_str()) == 0
                                 ? platform::DecodePicture(platform::ReadPictureFile(folder("screen.bmp")))
                                 : std::nullopt;
        int count = 0;
        for (int y = 0; picture && y < picture->height; ++y)
            for (int x = panelEnd; x < picture->width; ++x)
                count += *picture->GetPixel(x, y) != 0;
        return count;
    }

private:
    static constexpr char skipButton[] = "25 10";
    // Columns left of this one are not counted as ink.
    static constexpr int panelEnd = 320;

    // Returns the first line of the answer, or an empty string if the command fails. For a search,
    // empty therefore means that no window is there yet.
    std::string Xdotool(const std::string& arguments) const
    {
        const std::string command = "xdotool " + arguments + " 2>/dev/null >" + folder.Native("answer").string();
        const std::string answer = std::system(command.c_str()) == 0 ? folder.Read("answer") : "";
        return answer.substr(0, answer.find('\n'));
    }
};

} // namespace

TEST_F(VisualReplay, ThrowsWithoutADisplayAndLeavesTheViewerEmpty)
{
    // In this style the child process starts the test binary afresh, so unsetting DISPLAY does not
    // touch the other tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [&]
    {
        unsetenv("DISPLAY");
        EXPECT_THROW(Player(folder("log"), ear).VisualPlay(misc::kxAutoPointer(new Player::VisualizationParameters)),
                     misc::kxException);
        // _exit runs no destructors, so the child has to remove its own folder.
        std::filesystem::remove_all(folder.Native());
        // The parent sees only the exit code, so failed expectations and leftover groups are both
        // turned into a nonzero one.
        _exit(HasFailure() || !GetGroups().empty());
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

TEST_F(VisualReplay, ShowsTheSceneAfterEveryCheckAndMotion)
{
    const auto look = [](int showing)
    {
        std::vector<std::pair<std::string, bool>> groups;
        for (const auto& group : GetGroups())
            groups.emplace_back(misc::ToStdString(group->name), group->visible);
        using testing::Pair;
        ASSERT_THAT(groups, ElementsAre(Pair("part-geo 'ball' [kxsphere]", true), Pair("part-geo 'table'", true),
                                        Pair("tool-geo 't1'", true), Pair("--[ bounding boxes ]--", false),
                                        Pair("--[ coll.check pairs ]--", true), Pair("--[ labels ]--", true),
                                        Pair("--[ statistics ]--", true)));

        // Only the second showing has the mill at the end of its movement. The motion, shown last,
        // has brought it back to z = 10.
        const Point3d mill = showing == 1 ? Point3d(20, 0, 18) : Point3d(0, 0, 30);
        const std::vector<Point3d> pair = GetLines(*GetGroups()[4]);
        ASSERT_EQ(pair.size(), 2u);
        // The pair's line starts at the table's centre: the block reaches from z = -10 to 0.
        EXPECT_EQ(pair[0], Point3d(0, 0, -5));
        EXPECT_LT((pair[1] - mill).Length(), 0.1);
        // Three objects with twelve box edges of two ends each make 72 points, even though the
        // group is hidden.
        EXPECT_EQ(GetLines(*GetGroups()[3]).size(), 3 * 12 * 2u);

        const auto& labels = GetGroups()[5]->labels;
        ASSERT_EQ(labels.size(), 3u);
        EXPECT_EQ(labels[0].Text, std::wstring(59, L'_') + L"part-geo 'ball' [kxSphere]");
        EXPECT_EQ(labels[2].Position, pair[1]);
    };
    EXPECT_EQ(Watch(Player::VisualizationParameters(), look), 3);
}

TEST_F(VisualReplay, ShowsOnlyCollisionsAndStopsMotionsAtThem)
{
    const auto look = [](int showing)
    {
        ASSERT_EQ(GetGroups().size(), 7u);
        for (std::size_t i = 3; i < 7; ++i)
            EXPECT_EQ(GetGroups()[i]->visible, i == 3);
        // The free check isn't shown with these parameters, so showing 0 is the colliding check
        // and showing 1 the motion.
        if (showing == 0)
            return;
        // The lower end at -2 belongs to the second step. Had the motion gone on to the third, it
        // would be 10.
        EXPECT_NEAR(GetGroups()[2]->objects.at(0)->GetBoundingBox().min.z, -2, 1e-3);
        EXPECT_NEAR(GetGroups()[5]->labels.at(0).Position.z, 90, 0.5);
        std::vector<std::string> lines;
        for (const auto& line : GetGroups()[6]->screenLabels)
            lines.push_back(misc::ToStdString(line.Text));
        // The counts cover the whole replay: the free check is among the two method calls, and the
        // two collisions come from the second check and the motion.
        EXPECT_THAT(lines,
                    ElementsAre("Active collision pairs: 1", "Safety distance coll pairs: 1", "Active objects: 3",
                                "Active tools: 1", testing::StartsWith("Active triangles: "),
                                "SimulateMotion() calls: 1", "Collision check method calls: 2", "Collision count: 2"));
    };
    EXPECT_EQ(Watch(Player::VisualizationParameters(true, false, true, false, false), look), 2);
}

TEST_F(VisualReplay, EndlessWiresLeaveTheSceneInSight)
{
    Matrix oblique = cadcam::MakeRotationMatrix<float>({1, 1, 0}, 50);
    SetTranslation(oblique, Point3d(10, 700, 300));
    {
        // Records into the same folder as the constructor did. The single window expected below
        // shows that the earlier session isn't replayed. The scope ends the checker before the
        // player opens the log.
        Checker checker(0.01, 0, false, folder("log"));
        checker.AddObject(L"wire", Tool(new cadcam::kxWireTool(0.3, 0, metric, true)), 0.01);
        checker.AddObject(L"block", Block({-50, 680, 250}, {50, 740, 290}));
        checker.AddCollisionPair(L"wire", L"block");
        checker.ObjectChanged(L"wire", oblique);
        checker.CheckCollision();
    }
    const auto look = [&](int)
    {
        const auto& wire = GetGroups()[1]->objects.at(0)->GetBoundingBox();
        EXPECT_TRUE(wire.min.z < 250 && wire.max.z > 290) << "it passes the whole block";
        int ink = 0;
        // The window may not be drawn yet, so the screen is grabbed up to 20 times until enough of
        // it is filled.
        for (int tries = 0; tries < 20 && ink < 60000; ++tries)
            ink = CountInk();
        EXPECT_GE(ink, 60000);
    };
    EXPECT_EQ(Watch(Player::VisualizationParameters(), look), 1);
}

TEST_F(VisualReplay, SkipEndsTheShowingAndNotTheReplay)
{
    const Player::VisualizationParameters parameters;
    const auto look = [](int) {};
    // Skipping in the first window suppresses the later ones, but only for that replay: the second
    // run with the same parameters shows a window again.
    for (int replay = 0; replay < 2; ++replay)
        EXPECT_EQ(Watch(parameters, look, true), 1);
    // Two events per replay still arrive, although the showing ended at the first, free check.
    EXPECT_EQ(ear->events.size(), 4u);
}
