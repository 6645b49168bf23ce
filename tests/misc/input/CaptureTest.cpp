/*
 * Checks how window messages, touches and space mouse events reach the hooks of a listener
 * attached to a window. Listener and window handler write into one log, so its order shows who was
 * called first and whether a message was passed on. Attaching lasts as long as the listener object
 * lives, so blocks and temporaries decide when capture starts and ends. The driver and the touch
 * screen are test doubles, and the path smoother is tested alone.
 */
#include "support/Exceptions.h"
#include "support/InputDevices.h"
#include "support/VirtualDisplay.h"

#include <gmock/gmock.h>

namespace
{

using namespace misc;
using testing::ElementsAre;
using Log = std::vector<std::string>;

// The position is above zero once something was written, so a space goes between words but not
// before the first.
std::string Line(const auto&... words)
{
    std::ostringstream line;
    ((line << (line.tellp() > 0 ? " " : "") << words), ...);
    return line.str();
}

// Turns each hook call into a line of text. The log is only referenced: it belongs to the fixture
// and must outlive the listener.
struct Listener : kxWndUserInputHijacker
{
    Listener(platform::Window& window, Log& heard) : kxWndUserInputHijacker(window), log(heard) {}

#define KX_HEAR(name)                                                                                                  \
    void On##name(std::uint64_t, std::int64_t) override                                                                \
    {                                                                                                                  \
        log.push_back(#name);                                                                                          \
    }
    // clang-format off
    KX_HEAR(LeftButtonDown) KX_HEAR(LeftButtonUp) KX_HEAR(LeftButtonDoubleClick)
    KX_HEAR(RightButtonDown) KX_HEAR(RightButtonUp) KX_HEAR(RightButtonDoubleClick)
    KX_HEAR(MiddleButtonDown) KX_HEAR(MiddleButtonUp) KX_HEAR(MiddleButtonDoubleClick)
    KX_HEAR(MouseMove) KX_HEAR(MouseWheel) KX_HEAR(KeyDown) KX_HEAR(KeyUp)
    void OnKillFocus() override { log.push_back("KillFocus"); }
    // clang-format on

    void OnSpaceMouseMotion(const SpaceAxes& t, const SpaceAxes& r) override
    {
        log.push_back(Line("motion", t[0], t[1], t[2], r[0], r[1], r[2]));
    }
    void OnSpaceMouseZero() override
    {
        log.push_back("zero");
    }
    void OnSpaceMouseButtonDown(std::int32_t button) override
    {
        log.push_back(Line("down", button));
    }
    void OnSpaceMouseButtonUp(std::int32_t button) override
    {
        log.push_back(Line("up", button));
    }
    void OnTouchZoom(std::uint64_t, std::int64_t, const TouchVector& point, float ratio) override
    {
        log.push_back(Line("zoom", point[0], point[1], ratio));
    }
    void OnTouchPan(const TouchVector& offset) override
    {
        // The conversion cuts off fractions, so an offset of -10.5 is logged as -10.
        log.push_back(Line("pan", int(offset[0]), int(offset[1])));
    }

    Log& log;
};

class Capture : public testing::Test
{
protected:
    Capture()
    {
        // The display must exist before the window, which is therefore an optional filled here and
        // not a member built before the constructor's body.
        UseVirtualDisplay();
        window.emplace(nullptr, platform::Rect{1000, 500, 1400, 800},
                       [this](platform::Window*, std::uint32_t, std::uint64_t, std::int64_t)
                       {
                           log.push_back("passed");
                           // An unusual result, so that an answer from the window's own handler
                           // can be told from one of the listener.
                           return 99;
                       });
    }

    // Emptying the log on each call lets a check see only what came after the previous one.
    Log Heard() { return std::exchange(log, {}); }

    // Declared before the window and so destroyed after it: the window's handler still has a log
    // while the window goes away.
    Log log;
    std::optional<platform::Window> window;
};

TEST_F(Capture, KeepsButtonsAndPassesTheRestOn)
{
    {
        const Listener listener(*window, log);
        // The columns are message, result and log. Some messages end at the listener, some are
        // heard and then passed on, and others reach only the handler. Where both are involved the
        // result is 0, not the handler's 99.
        for (const auto& [message, result, heard] :
             std::vector<std::tuple<int, int, Log>>{{0x008, 0, {"KillFocus"}},
                                                    {0x053, 0, {}},
                                                    {0x087, 4, {}},
                                                    {0x100, 0, {"KeyDown", "passed"}},
                                                    {0x105, 0, {"KeyUp", "passed"}},
                                                    {0x200, 0, {"MouseMove", "passed"}},
                                                    {0x201, 0, {"LeftButtonDown"}},
                                                    {0x206, 0, {"RightButtonDoubleClick"}},
                                                    {0x208, 0, {"MiddleButtonUp"}},
                                                    {0x20A, 0, {"MouseWheel"}},
                                                    {0x246, 99, {"passed"}},
                                                    {20024, 99, {"passed"}}})
        {
            EXPECT_EQ(window->Send(message), result) << message;
            EXPECT_EQ(Heard(), heard) << message;
        }
    }
    // The listener is gone, so the window answers by itself again. Calling the listener's
    // procedure directly for such a window gives 1.
    EXPECT_EQ(window->Send(0x201), 99);
    EXPECT_EQ(Listener::WindowProc(&*window, 0x201, 0, 0), 1);
}

TEST_F(Capture, MakesAGestureOfExactlyTwoFingers)
{
    Listener listener(*window, log);
    TouchScreen screen(*window, listener);
    screen.Put(7, {100, 100});
    screen.Put(3, {200, 100});
    screen.Put(3, {200, 100});
    // The gesture starts at the touch after the one that brought the second finger. The middle
    // (150, 100) plus the window's corner (1000, 500) gives the zoom point.
    EXPECT_THAT(Heard(), ElementsAre("passed", "passed", "zoom 1150 600 1", "pan 0 0"));

    // The averages move to (200, 110) and (121, 110).
    screen.Put(7, {121, 110});
    screen.Put(3, {200, 120});
    // Ratio and pan use the averages: the distance shrinks from 100 to 79, and the middle moves
    // from (150, 100) to (160.5, 110). The zoom point uses the latest touches instead: their
    // middle (160.5, 115) plus the corner gives 1161 after rounding, and 615.
    EXPECT_THAT(Heard(), ElementsAre("passed", Line("zoom 1161 615", 100.f / 79), "pan -10 10"));

    // A third finger ends the gesture. Once it is lifted, the remaining two start anew, now both
    // at (200, 120), so their distance is zero and no ratio can be formed.
    screen.Put(9, {0, 0});
    screen.Put(7, {200, 120});
    screen.Lift(9);
    screen.Put(7, {200, 120});
    EXPECT_THAT(Heard(), ElementsAre("passed", "passed", "passed", "pan 0 0"))
        << "anew, and no zoom without a distance";
}

TEST(PathSmoother, RemembersAHundredAverages)
{
    SimplePathSmoother smoother;
    EXPECT_MESSAGE(smoother.GetPastPosition(0),
                   "SimplePathSmoother: Cannot get position before positions were put in.");
    EXPECT_FALSE(smoother.AddPosition({1, -1}));
    EXPECT_EQ(smoother.GetPosition(), (platform::Point{1, -1}));
    EXPECT_TRUE(smoother.AddPosition({2, -2}));
    // Asking for more steps back than are known gives the oldest position.
    EXPECT_EQ(smoother.GetPastPosition(5), (platform::Point{1, -1}));
    // Each x comes twice and ends at 199. The hundred remembered positions reach from 199 down to
    // 100, so an unchanged average takes no place of its own, and 150 steps back stops at the
    // oldest.
    for (int step = 0; step < 400; ++step)
        smoother.AddPosition({step / 2, 0});
    EXPECT_EQ(smoother.GetPastPosition(1).x, 198);
    EXPECT_EQ(smoother.GetPastPosition(150).x, 100);
}

TEST_F(Capture, OpensHearsAndReleasesTheSpaceMouse)
{
    using enum spaceMouse::Event::Type;
    // The driver must be installed before a listener is built, because that is when it gets
    // opened.
    const InstalledDriver driver;
    {
        const Listener listener(*window, log);
        EXPECT_THAT(driver.AwaitDecoding(*window), ElementsAre("SiInitialize", "SiOpenWinInit", "SiOpen", "SiSetUiMode",
                                                               "SiGrabDevice", "SiBeep", "SiGetEvent"));
        // Drops what was logged while the driver was being opened.
        Heard();
        driver.Report(*window, {Motion, {1, 2, 3}, {-4, 5, 6}});
        driver.Report(*window, {Zero});
        // One event can carry both changes; the pressed button is reported before the released
        // one.
        driver.Report(*window, {.type = Button, .pressed = 3, .released = 8});
        driver.Report(*window, {.type = Button, .released = 3});
        EXPECT_THAT(Heard(), ElementsAre("motion 1 2 3 -4 5 6", "passed", "zero", "passed", "down 3", "up 8", "passed",
                                         "up 3", "passed"));
        // Empties the list of calls, so that the check below sees only those made by the
        // listener's destructor.
        driver.TakeCalls();
    }
    EXPECT_THAT(driver.TakeCalls(), ElementsAre("SiGrabDevice", "SiReleaseDevice"));
}

TEST_F(Capture, LetsGoOfADriverWithoutADevice)
{
    const InstalledDriver driver;
    driver.Get().isPluggedIn = false;
    // This temporary is built and destroyed within the statement, so the calls below cover its
    // whole life. With no device to open, nothing is grabbed and the driver is terminated.
    Listener(*window, log);
    EXPECT_THAT(driver.TakeCalls(), ElementsAre("SiInitialize", "SiOpenWinInit", "SiOpen", "SiTerminate"));
}

} // namespace
