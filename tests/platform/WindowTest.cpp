/*
 * Checks windows and what belongs to them against a virtual X display. The fixture opens a top
 * window, Drive lets xdotool act as the user while this process serves its windows, and a
 * procedure from Listen writes down the messages that arrive. The tests then compare these with
 * what the input should have caused. Tests with the fixture share the display, so they put back
 * the keys, layouts and monitors they change. Tests that lose the display or need another depth
 * run in processes of their own.
 */
#include "platform/view/Window.h"
#include "platform/view/Canvas.h"
#include "platform/view/Clipboard.h"
#include "platform/view/Controls.h"
#include "platform/view/GLSurface.h"
#include "platform/view/OpenGL.h"

#include "support/TemporaryFolder.h"
#include "support/VirtualDisplay.h"

#include <gmock/gmock.h>

// After gmock, which some of X11's macros would break.
#include "platform/view/Connection.h"

#include <X11/extensions/Xrandr.h>

#include <clocale>
#include <thread>

namespace platform
{
namespace
{

using namespace std::chrono_literals;
using testing::ElementsAre;
using Heard = std::tuple<std::uint32_t, std::uint64_t, std::int64_t>;
KX_IMPORT(xLibrary, XAutoRepeatOff)
KX_IMPORT(xLibrary, XAutoRepeatOn)
KX_IMPORT(xLibrary, XGetImage)
KX_IMPORT(xLibrary, XkbSetAutoRepeatRate)
KX_IMPORT("libXrandr.so.2", XRRAllocateMonitor)
KX_IMPORT("libXrandr.so.2", XRRDeleteMonitor)
KX_IMPORT("libXrandr.so.2", XRRFreeMonitors)
KX_IMPORT("libXrandr.so.2", XRRSetMonitor)

class WindowTest : public testing::Test
{
protected:
    WindowTest()
    {
        // The display must be there first, as a window can't be made without one.
        UseVirtualDisplay();
        top = std::make_unique<Window>(nullptr, Rect{100, 50, 500, 350});
        top->Show();
    }

    // Records the messages from first to last, both included. It answers 7 to each message, also
    // to those it passes over.
    Window::Procedure Listen(std::uint32_t first, std::uint32_t last)
    {
        return [=, this](Window*, std::uint32_t message, std::uint64_t w, std::int64_t l)
        {
            if (message >= first && message <= last)
                heard.emplace_back(message, w, l);
            return std::intptr_t(7);
        };
    }

    // The assertion leaves only this function. A test goes on after a failed command, although it
    // counts as failed.
    static void Drive(const std::string& input) { ASSERT_TRUE(RunWhileServingWindows("xdotool " + input)); }

    std::unique_ptr<Window> top;
    std::vector<Heard> heard;
};

TEST_F(WindowTest, MouseReportsThroughTheDrawingSurfaceAndBeyondTheEdge)
{
    // The child begins at (100 + 20, 50 + 10) = (120, 60) on the screen, so the pointer at (130,
    // 80) is at (10, 20) in it.
    Window child(top.get(), {20, 10, 220, 210}, Listen(message::leftButtonDown, message::mouseWheel));
    // The surface covers the child, and the mouse must still be reported to the child's procedure.
    const auto surface = GLSurface::Create(child, ChoosePixelFormat(child, {}));
    ASSERT_TRUE(surface);
    child.Show();
    child.ReportDoubleClicks();
    Drive("mousemove 130 80 mousedown 1 mousemove 110 80 mouseup 1 mousemove 150 90 keydown ctrl click 5 keyup ctrl "
          "mousedown 3 mouseup 3 mousedown 3 mouseup 3");
    const std::int64_t there = PackPoint({30, 30});
    // While the button is held, the child hears of the mouse beyond its left edge too, hence the
    // -10. The wheel differs from the buttons in giving the place on the screen. Its upper half
    // 0xFF88 is -120, one notch back. The second right press comes as a double click in place of a
    // plain press.
    EXPECT_THAT(heard, ElementsAre(Heard{message::leftButtonDown, mouseFlag::left, PackPoint({10, 20})},
                                   Heard{message::leftButtonUp, 0, PackPoint({-10, 20})},
                                   Heard{message::mouseWheel, 0xFF880000 | mouseFlag::control, PackPoint({150, 90})},
                                   Heard{message::rightButtonDown, mouseFlag::right, there},
                                   Heard{message::rightButtonUp, 0, there},
                                   Heard{message::rightButtonDoubleClick, mouseFlag::right, there},
                                   Heard{message::rightButtonUp, 0, there}));
    EXPECT_EQ(GetCursorPosition(), (Point{150, 90}));
    EXPECT_EQ(child.GetOuterRect(), (Rect{120, 60, 320, 260}));
    EXPECT_EQ(child.GetDpi(), 96);
}

TEST_F(WindowTest, KeysGoToTheFocusedChildByTheirVirtualCodes)
{
    Window child(top.get(), {0, 0, 10, 10}, Listen(message::keyDown, message::keyDown));
    child.Focus();
    // The focus has to arrive before the keys do, or they would go elsewhere.
    ProcessEvents();
    Drive("key z End Down KP_Add F12 period backslash keydown ctrl");
    std::vector<std::pair<int, bool>> keys;
    for (const auto& [message, w, l] : heard)
        keys.emplace_back(w, l & keyFlag::extended);
    // A code stands for the key and not for the character, so a small z gives 'Z'. End and Down
    // carry the extended flag, which tells them from their twins on the number pad.
    const decltype(keys) expected = {{'Z', false}, {35, true},   {40, true},   {107, false},
                                     {123, false}, {190, false}, {220, false}, {key::control, false}};
    EXPECT_EQ(keys, expected);
    EXPECT_TRUE(IsKeyDown(key::control));
    // The key would otherwise stay down on the shared display.
    Drive("keyup ctrl");
    EXPECT_FALSE(IsKeyDown(key::control));
}

TEST_F(WindowTest, PrimaryMonitorIsOneOfSeveral)
{
    EXPECT_EQ(GetPrimaryMonitor(), (Rect{0, 0, 1920, 1080}));
    Connection& connection = GetConnection();
    const Atom names[] = {connection.GetAtom("left"), connection.GetAtom("right")};
    // The screen is split at 1000 into two monitors, and the right one, 920 wide, is made the
    // primary.
    for (const bool isRight : {false, true})
    {
        XRRMonitorInfo* half = XRRAllocateMonitor(connection.display, 0);
        half->name = names[isRight];
        half->primary = isRight;
        half->automatic = False;
        half->x = isRight ? 1000 : 0;
        half->y = 0;
        half->width = half->mwidth = isRight ? 920 : 1000;
        half->height = half->mheight = 1080;
        XRRSetMonitor(connection.display, connection.GetRoot(), half);
        XRRFreeMonitors(half);
    }
    EXPECT_EQ(GetPrimaryMonitor(), (Rect{1000, 0, 1920, 1080}));
    // Without this, later tests would find two monitors on the display.
    for (const Atom name : names)
        XRRDeleteMonitor(connection.display, connection.GetRoot(), name);
    EXPECT_EQ(GetPrimaryMonitor(), (Rect{0, 0, 1920, 1080}));
}

TEST_F(WindowTest, KeysCountByTheirPlacesOnForeignKeyboards)
{
    top->SetProcedure(Listen(message::keyDown, message::keyDown));
    // The keys of 1, 4, 6, a, q and m on an American keyboard.
    for (const auto& [layout, expected] : {std::pair("us", L"146AQM"), {"fr", L"146QA\x00BC"}, {"ru", L"146AQM"}})
    {
        heard.clear();
        ASSERT_TRUE(RunWhileServingWindows("setxkbmap " + std::string(layout)));
        // These are numbers of keys, not characters. On the French layout the last three keys bear
        // q, a and the comma, whose code is 0xBC. The digits keep their codes although they need
        // shift there. The Russian layout has no Latin letters, so its keys count as those of an
        // American keyboard.
        Drive("key 10 13 15 38 24 58");
        std::wstring keys;
        for (const auto& [message, key, l] : heard)
            keys += static_cast<wchar_t>(key);
        EXPECT_EQ(keys, expected) << layout;
    }
    ASSERT_TRUE(RunWhileServingWindows("setxkbmap us"));
}

TEST_F(WindowTest, RepeatsOfAHeldKeyThatWaitCountOnce)
{
    top->SetProcedure(Listen(message::keyDown, message::keyDown));
    ProcessEvents();
    Display* display = GetConnection().display;
    XAutoRepeatOn(display);
    // Repeats begin after 20 milliseconds and follow every 5, so holding the key for 200 makes up
    // to 36 of them.
    XkbSetAutoRepeatRate(display, XkbUseCoreKbd, 20, 5);
    // The server must know the new rate before another program presses the key. That program then
    // runs without any window being served, unlike in Drive, so the repeats pile up and are met
    // all at once by ProcessEvents.
    GetConnection().Synchronize();
    // About thirty.
    EXPECT_EQ(std::system("xdotool keydown z sleep 0.2 keyup z"), 0);
    XAutoRepeatOff(display);
    ProcessEvents();
    EXPECT_EQ(heard.size(), 1u);
}

TEST_F(WindowTest, ResizingFromOutsideIsReportedAndDestructionEndsTheLoop)
{
    top->SetProcedure(Listen(message::size, message::size));
    // The commands below find the window by this title.
    top->SetTitle(L"Probe");
    Drive("search --name Probe windowsize 320 200");
    EXPECT_THAT(heard, ElementsAre(Heard{message::size, 0, PackPoint({320, 200})}));
    Drive("search --name Probe windowclose");
    // The window is already gone, so the loop must return at once instead of waiting for messages.
    // Moving the dead window must do no harm either.
    EXPECT_EQ(top->RunModal(), 0);
    top->Move({0, 0, 10, 10});
}

TEST_F(WindowTest, OtherThreadsReachTheLoopAndAreNeverLeftWaiting)
{
    top->SetTimer(3, 1ms);
    top->SetProcedure(
        [](Window* window, std::uint32_t message, std::uint64_t w, std::int64_t)
        {
            if (message == message::close)
                window->EndModal(5);
            // A timer is stopped from within its own message, while the loop is running.
            if (message == message::timer)
                window->KillTimer(int(w));
            return std::intptr_t(2 * w);
        });
    {
        const std::jthread sender(
            [&]
            {
                // Send waits until the loop has answered with 2 * 21. Only then is the closing
                // message posted, so the loop can't end before the answer.
                EXPECT_EQ(top->Send(20000, 21), 42);
                top->Post(message::close);
            });
        EXPECT_EQ(top->RunModal(), 5);
    }
    // No loop runs any more, so no answer will come. The thread asks for a stop when it is
    // destroyed and then waits, and Send has to give up with 0 or the test would hang.
    const std::jthread unanswered([&](std::stop_token stop) { EXPECT_EQ(top->Send(20000, 21, 0, stop), 0); });
}

TEST_F(WindowTest, ControlsTurnClicksIntoCommands)
{
    top->SetProcedure(Listen(message::command, message::command));
    ButtonPanel panel(*top, {0, 0, 275, 300}, 50);
    panel.AddButton(11, L"Skip");
    panel.AddButton(10, L">>", ButtonPanel::Kind::Check);
    ListBox list(panel.GetWindow(), {55, 20, 270, 84}, 101);
    for (int row = 0; row < 10; ++row)
        list.Add(row == 4 ? L"a group whose name is so long that it goes on in a second line" : L"group");
    // All rows start selected, so the click on the long row shows up as the one that is no longer
    // selected.
    list.Select(ListBox::allRows, true);

    // The second press slips off its button. The wheel scrolls by three rows, to the second line of the long name.
    Drive("mousemove 120 60 click 1 mousedown 1 mousemove 120 300 mouseup 1 mousemove 120 85 click 1 "
          "mousemove 200 106 click 5 click 1");
    // A button sends its number alone, and the list adds 0x10000 to its own. The press that
    // slipped off sends nothing. The last click is at 106 - 50 - 20 = 36 in the list, below row 3
    // and the first line of row 4.
    EXPECT_THAT(heard, ElementsAre(Heard{message::command, 11, 0}, Heard{message::command, 10, 0},
                                   Heard{message::command, 0x10000 | 101, 0}));
    // Only a button of the kind Check keeps its state after a click.
    EXPECT_TRUE(panel.IsChecked(10));
    EXPECT_FALSE(panel.IsChecked(11));
    for (int row = 0; row < 10; ++row)
        EXPECT_EQ(list.IsSelected(row), row != 4) << row;
}

TEST_F(WindowTest, ClipboardHandsOutSmallAndLargePictures)
{
    const TemporaryFolder folder;
    // The large picture has 700 * 700 * 3 = 1,470,000 bytes, more than the 262,140 that a plain X
    // request can carry.
    for (const int size : {5, 700})
    {
        Picture picture(size, size, 3);
        // Rows of 15 or 2100 bytes are no multiple of 251, so neighbouring rows differ and a
        // shifted row would be noticed.
        for (std::size_t i = 0; i < picture.pixels.size(); ++i)
            picture.pixels[i] = std::uint8_t(i % 251);
        ASSERT_TRUE(CopyToClipboard(*top, picture));
        // The other program asks this process for the picture, so the windows must be served until
        // it has finished.
        ASSERT_TRUE(
            RunWhileServingWindows("xclip -selection clipboard -o -t image/bmp >" + folder.Native("a").string()));
        EXPECT_EQ(DecodePicture(ReadPictureFile(folder.Native("a").wstring())).value().pixels, picture.pixels);
    }
}

TEST_F(WindowTest, ContextIsRestoredWithItsOwnSurface)
{
    const auto onScreen = GLSurface::Create(*top, ChoosePixelFormat(*top, {.samples = 2}));
    const auto offScreen = GLSurface::CreateOffscreen(*top, 16, 16);
    ASSERT_TRUE(onScreen && offScreen);
    const GLContext first = onScreen->CreateContext();
    // The second context shares the lists of the first, which is why the list made above is known
    // in it.
    const GLContext second = offScreen->CreateContext(first);
    ASSERT_TRUE(onScreen->MakeCurrent(first));
    const GLuint list = glGenLists(1);
    const CurrentGL before = GetCurrentGL();

    ASSERT_TRUE(offScreen->MakeCurrent(second));
    EXPECT_TRUE(glIsList(list));
    RestoreCurrentGL(before);
    GLint samples = 0;
    glGetIntegerv(GL_SAMPLES, &samples);
    // The number of samples belongs to the surface, so this tells whether the window came back
    // along with its context.
    EXPECT_GE(samples, 2);

    // No depth buffer has 64 bits here, and 0 stands for no format found.
    EXPECT_EQ(ChoosePixelFormat(*top, {.depthBits = 64}), 0);
    offScreen->DeleteContext(second);
    onScreen->DeleteContext(first);
    // The context deleted last was the current one, so none may be left current.
    EXPECT_EQ(GetCurrentGLContext(), nullptr);
}

TEST(Import, MissingLibraryOrFunctionIsAnException)
{
    // Making an import loads nothing yet. The library and the function are looked up by the call,
    // which is where the exception comes from.
    Import<int()> noLibrary{"libnowhere.so.1", "rand"};
    Import<int()> noFunction{"libc.so.6", "nothing"};
    EXPECT_THROW(noLibrary(), ServiceError);
    EXPECT_THAT([&] { noFunction(); },
                testing::ThrowsMessage<ServiceError>("Couldn't find required procedure nothing"));
}

/// Ends with 0 when the host has come through it all.
void LoseTheDisplay()
{
    // Turns an expected exception into a bool, because this function reports its result by the
    // exit code alone.
    const auto throws = [](auto action) { return testing::Value(action, testing::Throws<ServiceError>()); };
    unsetenv("DISPLAY");
    bool isSound = !HasDisplay() && throws([] { Window(nullptr, {}); });

    VirtualDisplay display;
    {
        Window window(nullptr, {0, 0, 50, 50});
        window.Show();
        const auto surface = GLSurface::Create(window, ChoosePixelFormat(window, {}));
        const GLContext context = surface->CreateContext();
        isSound &= surface->MakeCurrent(context);
        // The server goes away while the window, its surface and a current context are still in
        // use.
        display.Stop();
        // Drawing calls can't report the loss, so they have to pass without ending the process.
        // The loop and the exchange of buffers throw instead.
        glViewport(0, 0, 40, 40);
        glClear(GL_COLOR_BUFFER_BIT);
        isSound &= throws([&] { window.RunModal(); }) && throws([&] { surface->SwapBuffers(); });
        // The context, and the surface and window at the end of the block, are given up without a
        // server to tell.
        surface->DeleteContext(context);
    }
    // A lost display must not spoil the next one: a new window has to open on it.
    const VirtualDisplay next;
    Window(nullptr, {0, 0, 50, 50}).Show();
    // The process ends at once, without running destructors. The host's locale must still be the
    // one that each C program starts with.
    _exit(isSound && std::string(std::setlocale(LC_ALL, nullptr)) == "C" ? 0 : 1);
}

/// Ends with 0 when a control and the window beside it have their colours on the screen.
void ShowColors(int depth)
{
    const VirtualDisplay display(depth);
    Window window(nullptr, {0, 0, 50, 50});
    // The control covers columns 0 to 9 and the window shows beside it, so columns 5 and 15 have
    // one colour each.
    Window control(&window, {0, 0, 10, 50});
    window.Show();
    control.Show();
    Canvas(control, 0xFF8020).Show();
    const Connection& connection = GetConnection();
    XImage* image = XGetImage(connection.display, connection.GetRoot(), 0, 0, 20, 1, AllPlanes, ZPixmap);
    const auto isShown = [&](int x, std::array<int, 3> color)
    {
        const unsigned long pixel = image->f.get_pixel(image, x, 0);
        // Dividing the masked pixel by its mask gives the share of full strength, whatever place
        // and width the channel has at this depth.
        const std::array masks{image->red_mask, image->green_mask, image->blue_mask};
        bool isNear = true;
        // At a depth of 16 a channel may have only five bits, so one step is 255 / 31, about 8.2.
        // There 0xF0 becomes 30 of 31, which reads as 246.8 instead of 240 and is still within 9.
        for (int i = 0; i < 3; ++i)
            isNear &= std::abs(double(pixel & masks[i]) / double(masks[i]) * 255 - color[i]) < 9;
        return isNear;
    };
    _exit(isShown(5, {0xFF, 0x80, 0x20}) && isShown(15, {0xF0, 0xF0, 0xF0}) ? 0 : 1);
}

TEST(DisplayDeathTest, ControlsHaveTheirColorsOnScreensOfAnyDepth)
{
    // In this style the child starts the test program anew instead of going on from a fork, so it
    // has no connection to the shared display yet.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    for (const int depth : {16, 24, 30})
        EXPECT_EXIT(ShowColors(depth), testing::ExitedWithCode(0), "") << depth;
}

TEST(DisplayDeathTest, HostSurvivesAMissingAndALostDisplay)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(LoseTheDisplay(), testing::ExitedWithCode(0), "");
}

} // namespace
} // namespace platform
