/*
 * Checks what a view does to the process that hosts it, each time in a newly started process.
 * EXPECT_IN_NEW_PROCESS starts one through a death test, RunAndExit turns the failures in it into
 * an exit code, and the parent compares that code. The parent's XDG_CONFIG_HOME is inherited, so
 * one process can read what another has saved. View builds the whole scene in its constructor,
 * where a missing library or display shows up as an exception.
 */
#include "mmedia/scene/support/kxServiceInitializationException.h"

#include "support/ArenaTest.h"
#include "support/HostState.h"
#include "support/TemporaryFolder.h"

/// Expects the action to pass in a process that has loaded no library of the view and knows no display.
#define EXPECT_IN_NEW_PROCESS(action) EXPECT_EXIT(RunAndExit(action), testing::ExitedWithCode(EXIT_SUCCESS), "")

namespace mmedia
{
namespace
{

void RunAndExit(const std::function<void()>& action)
{
    action();
    // Nobody else reports the failures of such a process.
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int part = 0; part < result.total_part_count(); ++part)
        std::cerr << result.GetTestPartResult(part);
    // _exit skips static destructors and exit handlers, so the cleanup of the loaded libraries
    // can't change the result.
    _exit(result.Failed() ? EXIT_FAILURE : EXIT_SUCCESS);
}

/// A smoothed view of a ball with all the aids.
struct View
{
    View()
    {
        window.Show();
        // Multisampling belongs to the pixel format of the window, so it must be requested before
        // the context is initialised.
        arena.SetMultisamplingRequested(true);
        arena.InitializeContext(nullptr);
        arena.AddLight({});
        arena.SetCamera({{}, -100, 100, -75, 75, -1000, 1000}, false);
        arena.AddGraphicObject(NewShape(cadcam::kxSphere<float>({10, 20, 30}, 40)), L"ball");
        arena.Fit(false);
        arena.Draw(true);
    }

    // The window must stay declared before the arena: the arena gets its address and has to be
    // destroyed first.
    platform::Window window{nullptr, {0, 0, 400, 300}};
    kxOpenGLInteractiveArena arena{&window};
};

class HostDeathTest : public testing::Test
{
protected:
    HostDeathTest()
    {
        // In this style the new process starts the program again and runs this constructor too.
        // Without the check below it would set up a folder of its own and miss the parent's files.
        GTEST_FLAG_SET(death_test_style, "threadsafe");
        if (!testing::internal::InDeathTestChild())
            setenv("XDG_CONFIG_HOME", m_folder.emplace().Native().c_str(), 1);
    }

    /// It is the same for the test and its new processes.
    static std::filesystem::path GetFolder() { return std::getenv("XDG_CONFIG_HOME"); }

private:
    std::optional<TemporaryFolder> m_folder;
};

TEST_F(HostDeathTest, KeepsItsLocaleAndItsSignals)
{
    const auto showAndSave = []
    {
        // A library that calls setlocale with the locale of the environment would now switch to
        // this one, and the comparison of the states would show it.
        setenv("LC_ALL", "C.UTF-8", 1);
        UseVirtualDisplay();
        const HostState before;
        {
            View view;
            platform::ProcessEvents();
            EXPECT_TRUE(view.arena.RenderOffscreen((GetFolder() / "a.gif").wstring(), 64, 48, L"image/gif"));
            view.arena.SetBackgroundImage((GetFolder() / "a.gif").wstring());
            view.arena.CopyViewToClipboard(64, 48);
            // The state is compared while the view is alive and again after its end, so a change
            // that is merely undone at the end is found too.
            EXPECT_EQ(HostState(), before);
        }
        EXPECT_EQ(HostState(), before);
    };
    EXPECT_IN_NEW_PROCESS(showAndSave);
}

TEST_F(HostDeathTest, HearsOfAMissingLibrary)
{
    for (const std::string library :
         {"libX11.so.6", "libGL.so.1", "libGLU.so.1", "libfreetype.so.6", "libfontconfig.so.1"})
    {
        // The loader gives up at an empty file, also where another library needs this one.
        const std::filesystem::path folder = GetFolder() / library;
        std::filesystem::create_directory(folder);
        std::ofstream(folder / library).flush();
        // The loader reads this variable when a process starts, so it has to be set before the new
        // process is made. Removing it in there later doesn't help that process to find the
        // library.
        setenv("LD_LIBRARY_PATH", folder.c_str(), 1);
        const auto show = [&]
        {
            // Xvfb has to find them all.
            unsetenv("LD_LIBRARY_PATH");
            UseVirtualDisplay();
            // View makes its window before its arena, so a missing X11 is met by the window and
            // reported with another type of exception.
            if (library == "libX11.so.6")
                EXPECT_THROW(View(), platform::ServiceError);
            else
                EXPECT_THROW(View(), kxServiceInitializationException);
        };
        EXPECT_IN_NEW_PROCESS(show) << library;
    }
    unsetenv("LD_LIBRARY_PATH");
}

TEST_F(HostDeathTest, OutlivesALostDisplay)
{
    const auto loseDisplay = []
    {
        const HostState before;
        {
            VirtualDisplay display;
            View view;
            display.Stop();
            Point3d point;
            EXPECT_THROW(view.arena.Draw(true), kxServiceInitializationException);
            EXPECT_NO_THROW(view.arena.Draw(true)) << "it is reported once";
            EXPECT_THROW(view.arena.PickSurfacePoint(200, 150, point), kxServiceInitializationException);
            // RecompileAll and Resize must not throw without a display: an exception here would
            // end the action.
            view.arena.RecompileAll();
            view.arena.Resize(500, 400);
            EXPECT_THROW(view.arena.PickRotationalCenterAt(200, 150), kxServiceInitializationException);
            EXPECT_THROW(view.arena.PickDepthPoint(200, 150, point), kxServiceInitializationException);
            EXPECT_THROW(view.arena.IsGroupAtPixel(200, 150, L"ball"), kxServiceInitializationException);
            EXPECT_THROW(view.arena.CopyViewToClipboard(64, 48), kxServiceInitializationException);
            EXPECT_FALSE(view.arena.SaveScreenshotBmp((GetFolder() / "a.bmp").wstring(), 64, 48));
        }
        // The same process must be able to show a view on a new display after it has lost the
        // first.
        const VirtualDisplay next;
        EXPECT_TRUE(View().arena.IsGroupAtPixel(200, 150, L"ball"));
        EXPECT_EQ(HostState(), before);
    };
    EXPECT_IN_NEW_PROCESS(loseDisplay);
}

TEST_F(HostDeathTest, FindsTheSavedViewAfterARestart)
{
    const kxOpenGLCamera camera({{1.1f, -2, 3}, {0.3f, 0, 0}, {0, 0, 1}}, -40, 40, -30, 30, -500, 700);
    const auto save = [&]
    {
        UseVirtualDisplay();
        View view;
        kxOpenGLCamera fixed = camera;
        // With a fixed depth range, the range of -500 to 700 isn't adapted to the ball, so the
        // projection can be compared exactly.
        fixed.SetFixedDepthRange(true);
        view.arena.SetCamera(fixed, false);
        view.arena.SaveViewer();
    };
    const auto load = [&]
    {
        UseVirtualDisplay();
        View view;
        view.arena.LoadViewer();
        EXPECT_EQ(view.arena.GetCamera().GetLookAt(), camera.GetLookAt());
        EXPECT_EQ(view.arena.GetCamera().GetProjectionMatrix(), camera.GetProjectionMatrix());
    };
    // The order matters: the second process reads what the first has stored.
    EXPECT_IN_NEW_PROCESS(save);
    EXPECT_IN_NEW_PROCESS(load);
}

} // namespace
} // namespace mmedia
