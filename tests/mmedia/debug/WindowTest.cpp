/*
 * Tests the debug viewer in a real window, by sending it input and reading the screen. The Viewer
 * fixture adds three coloured points, and Look finds them again in a picture; their places on the
 * screen give the direction, scale and shift of the view without asking the viewer's own state.
 * Tests act through Showing and then wait with Sees or its variants, because the window draws on
 * another thread. Tests that need a process without an earlier window, or that spoil its display,
 * run their body in a child process.
 */
#include "Collected.h"
#include "Showing.h"

#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "mmedia/input/view/StandardViews.h"
#include "platform/Messages.h"

#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"
#include "support/VirtualDisplay.h"

#include <cfenv>

using mmedia::Point2d;
using mmedia::StandardView;
namespace standardView = mmedia::standardView;

namespace
{

// The points differ in every coordinate and do not lie on one line, so they stay apart when seen
// along an axis, and two differences between them are enough to tell the view.
constexpr Rgb cyan = 0x00FFFF, magenta = 0xFF00FF, orange = 0xFF6600;
/// Where they are on the screen tells the whole view.
constexpr std::pair<Rgb, Point3d> beacons[] = {
    {cyan, {100, 20, -50}}, {magenta, {-30, 80, 30}}, {orange, {10, -40, 90}}};

// Both differences are free of panning, so a view can be recognised wherever it has been shifted
// to; only the first point holds the shift.
struct Sight
{
    Point2d first; ///< on the screen
    Point2d toSecond;
    Point2d toThird;

    /// Pixels per unit, if this is a view from that side.
    std::optional<float> GetScale(const StandardView& side) const
    {
        // Up × direction points to the right if direction points from the scene towards the eye.
        const Point3d right = CrossProduct(side.up, side.direction).GetNormalized(), up = side.up.GetNormalized();
        const auto project = [&](int i)
        {
            const Point3d way = beacons[i].second - beacons[0].second;
            // Screen y grows downwards, hence the minus. With right along x and up along y, the
            // second beacon is (-130, -60) from the first.
            return Point2d(DotProduct(way, right), -DotProduct(way, up));
        };
        // The first difference yields the scale, and then both have to match within 3 pixels. A
        // length of 286 pixels against 143.2 units gives about 2.
        const float scale = toSecond.Length() / project(1).Length();
        const bool fits = (project(1) * scale - toSecond).Length() < 3 && (project(2) * scale - toThird).Length() < 3;
        return fits ? std::optional(scale) : std::nullopt;
    }
    bool IsNear(const Sight& other) const
    {
        return (first - other.first).Length() < 3 && (toSecond - other.toSecond).Length() < 3 &&
               (toThird - other.toThird).Length() < 3;
    }
};

// Gives a result only if all three beacons are found, since a missing one would shift the others
// to wrong indices. The panel's width turns places in a grabbed picture into places on the screen;
// it cancels out in the differences.
std::optional<Sight> Look(const platform::Picture& picture, int tolerance = 0)
{
    std::vector<Point2d> places;
    for (const auto& [color, point] : beacons)
        if (const auto place = FindColor(picture, color, tolerance))
            places.emplace_back(float(place->x + Showing::panelWidth), float(place->y));
    if (places.size() < 3)
        return std::nullopt;
    return Sight{places[0], places[1] - places[0], places[2] - places[0]};
}

Sight LookAtRest()
{
    // Throws if a beacon is hidden or out of the picture, which ends the test.
    return Look(Showing::GrabAtRest()).value();
}

// A picture without all three beacons counts as "not yet", so the condition never has to deal with
// a partial sight.
template <class Condition>
bool Sees(const Condition& condition)
{
    return Eventually(
        [&]
        {
            const auto sight = Look(Showing::Grab());
            return sight && condition(*sight);
        });
}

bool SeesFrom(const StandardView& side)
{
    return Sees([&](const Sight& sight) { return sight.GetScale(side); });
}

bool SeesAgain(const Sight& before)
{
    return Sees([&](const Sight& sight) { return sight.IsNear(before); });
}

class Viewer : public Collected
{
public:
    Viewer()
    {
        for (const auto& [color, point] : beacons)
        {
            // The colour's decimal number serves as a name, so each beacon has a group and a row
            // of its own. The last group stays current for what a test adds afterwards.
            view::SetGroup(std::to_wstring(color), true);
            view::SetColor((color >> 16) / 255., (color >> 8 & 0xFF) / 255., (color & 0xFF) / 255.);
            view::Add(point, 9);
        }
    }
};

/// In a process in which no window has been shown yet.
#define EXPECT_ON_A_FRESH_START(function)                                                                              \
    GTEST_FLAG_SET(death_test_style, "threadsafe");                                                                    \
    EXPECT_EXIT((function(), std::exit(HasFailure())), testing::ExitedWithCode(0), "")

} // namespace

TEST_F(Viewer, ButtonsAndKeysGiveTheStandardViews)
{
    // Top comes last because the window opens with that view. Thus every press, and then every
    // key, has to change something to pass.
    const std::tuple<const char*, const char*, StandardView> sides[] = {
        {"Front", "ctrl+1", standardView::front},   {"Back", "ctrl+2", standardView::back},
        {"Left", "ctrl+3", standardView::left},     {"Right", "ctrl+4", standardView::right},
        {"Bottom", "ctrl+6", standardView::bottom}, {"Iso", "ctrl+7", standardView::isometric},
        {"Top", "ctrl+5", standardView::top}};
    const Showing window;
    ASSERT_TRUE(SeesFrom(standardView::top));
    for (const auto& [button, key, side] : sides)
    {
        window.Press(button);
        ASSERT_TRUE(SeesFrom(side)) << button;
    }
    for (const auto& [button, key, side] : sides)
    {
        window.Do(std::string("key ") + key);
        ASSERT_TRUE(SeesFrom(side)) << key;
    }
}

TEST_F(Collected, ScenesLookTheSameInEveryUnit)
{
    // A plate that lies on another, and a ball that just pierces both.
    const auto shoot = [](float unit)
    {
        view::Reset();
        const auto add = [&](const RgbColor& color, const Point3d& low, const Point3d& high)
        {
            view::SetColor(color[0], color[1], color[2]);
            view::Add(*cadcam::kxMeshFactory<float>::CreateBoxMesh(low * unit, high * unit, measures::Units::METRIC),
                      false, false);
        };
        // The heights are close on purpose: the second plate starts 0.0625 above the first, and
        // the third box ends 0.0625 above the second, in a scene 450 wide. Depths that lose
        // precision in some unit would change which colour wins.
        add({1, 0, 0}, {-200, -100, -10}, {200, 100, 0});
        add({0, 1, 0}, {-150, -50, 0.0625f}, {150, 50, 5});
        add({0, 0, 1}, {-250, -30, -20}, {-100, 30, 5.0625f});
        const Showing window;
        window.Press("Iso");
        platform::Picture picture = Showing::GrabAtRest();
        // Without scale bar and cross.
        picture.pixels.resize(picture.pixels.size() * 2 / 5);
        // Only the upper 200 of the 500 rows are left here, as pixels are stored from the top.
        return picture.pixels;
    };
    const auto inMillimetres = shoot(1);
    // Both factors are powers of two, so scaling the coordinates does not round them and the
    // pictures can be compared bit by bit.
    for (const float unit : {1 / 32768.f, 1024.f})
        EXPECT_TRUE(shoot(unit) == inMillimetres) << unit;
}

TEST_F(Viewer, DragsPanAndRotateAndTheWheelZoomsAboutThePointer)
{
    const Showing window;
    const Sight start = LookAtRest();
    // Two moves, (-10, 10) and (-30, 20), add up to the shift of (-40, 30) expected below. Taking
    // the last move alone would fail.
    window.Do("mousemove 700 100 mousedown 3 mousemove 690 110 sleep 0.05 mousemove 660 130 mouseup 3");
    ASSERT_TRUE(SeesAgain({start.first + Point2d(-40, 30), start.toSecond, start.toThird}));
    window.Do("key ctrl+z");
    ASSERT_TRUE(SeesAgain(start));

    // The pointer is put on the first beacon, which therefore has to stay in place while the
    // others move away from it or towards it.
    window.Do("mousemove " + std::to_string(int(start.first.x)) + ' ' + std::to_string(int(start.first.y)) +
              " click --repeat 3 --delay 10 4");
    // Waits for any clear change of scale, in either direction, before the view is measured at
    // rest.
    ASSERT_TRUE(Sees([&](const Sight& sight)
                     { return std::abs(sight.toSecond.Length() / start.toSecond.Length() - 1) > 0.05; }));
    EXPECT_LT((LookAtRest().first - start.first).Length(), 4);
    // The opening view is the fitted one, so Fit has to undo the zoom completely.
    window.Press("Fit");
    ASSERT_TRUE(SeesAgain(start));

    // Sideways it turns about the vertical, so that heights stay.
    window.Do("mousemove 700 100 mousedown 1 mousemove 690 100 sleep 0.05 mousemove 640 100 mouseup 1");
    ASSERT_TRUE(Sees([](const Sight& sight) { return !sight.GetScale(standardView::top); }));
    EXPECT_NEAR(LookAtRest().toSecond.y, start.toSecond.y, 2);
}

TEST_F(Viewer, KeysZoomAndFit)
{
    const Showing window;
    const float start = LookAtRest().GetScale(standardView::top).value();
    window.Do("key --delay 0 shift+z shift+z shift+z");
    ASSERT_TRUE(Sees([&](const Sight& sight) { return sight.GetScale(standardView::top) < 0.95 * start; }));
    // Return and Escape must not close the window: without it the beacons could not be seen again.
    window.Do("key Return Escape f");
    EXPECT_TRUE(Sees([&](const Sight& sight) { return sight.GetScale(standardView::top) > 0.99 * start; }));
}

TEST_F(Viewer, TheCubeAnswersClicks)
{
    const Showing window;
    window.Press("Iso");
    // The click below hits the front face of the cube only where this view puts it, so the view
    // has to be there first.
    ASSERT_TRUE(SeesFrom(standardView::isometric));
    window.Click({408, 374});
    EXPECT_TRUE(SeesFrom(standardView::front));
}

TEST_F(Viewer, ContinuousRotationTurnsUntilTheNextClick)
{
    const Showing window;
    const auto start = [&]
    {
        window.Do("mousemove 700 100 keydown ctrl+alt mousedown 3 mousemove 695 100 sleep 0.05 mousemove 680 100 sleep "
                  "0.05 mouseup 3 keyup ctrl+alt");
    };
    const auto keepsTurning = [&]
    {
        int changes = 0;
        // Counts five sights that each differ from the one counted before. Sees calls the
        // condition as const, so the last sight is kept behind a pointer, where it can still be
        // changed.
        return Sees([&, last = std::make_shared<Sight>()](const Sight& sight)
                    { return !sight.IsNear(*last) && (*last = sight, ++changes == 5); });
    };
    start();
    ASSERT_TRUE(keepsTurning());
    window.Click({700, 100});
    // Fails if the picture has not come to rest within the time of Eventually, that is, if the
    // click did not stop the rotation.
    Showing::GrabAtRest();
    // The window also closes while it turns.
    start();
    EXPECT_TRUE(keepsTurning());
}

TEST_F(Viewer, TheListHidesAndShowsGroups)
{
    view::SetColor(1, 1, 0);
    view::Add(cadcam::kxSphere<float>({60, 60, 0}, 10));
    view::AddText(L"label", Point3d(50, 0, 0));
    view::AddScreenText(L"text", Point2d(300, 400));
    {
        const Showing window;
        const platform::Picture whole = Showing::GrabAtRest();
        const auto isWhole = [&] { return Showing::Grab().pixels == whole.pixels; };
        // The yellow sphere was added while orange's group was current, so the third row hides
        // both.
        window.ClickRow(2);
        ASSERT_TRUE(Eventually([] { return Showing::Find(cyan) && !Showing::Find(orange); }));
        EXPECT_FALSE(Showing::Find(0xFFFF00));
        window.ClickRow(2);
        ASSERT_TRUE(Eventually(isWhole));

        window.Press("Show all");
        window.Press("Hide all");
        ASSERT_TRUE(Eventually([] { return !Showing::Find(cyan) && !Showing::Find(0xFFFF00); }));
        window.Press("Show all");
        ASSERT_TRUE(Eventually(isWhole));
        // Hides the cyan group just before the window closes; the next window has to open with it
        // still hidden.
        window.ClickRow(0);
    }
    const Showing again;
    EXPECT_TRUE(Eventually([] { return Showing::Find(magenta) && !Showing::Find(cyan); }));
}

TEST_F(Viewer, OpensWhereAndAsItHasClosed)
{
    const auto check = []
    {
        {
            // Not placed by the test, so that the viewer's own choice of place and size can be
            // seen.
            const Showing window(false, false);
            EXPECT_EQ(window.GetPlace(), "38,118 1805x918");
            window.Press("Min");
            EXPECT_TRUE(Eventually([&] { return window.GetPlace() == "38,118 500x460"; }));
            window.Press(">>");
            window.Do("windowmove %1 200 0");
        }
        const Showing window(false, false);
        // The window now starts at 200 and its view 50 further right, so the middle below is 250 +
        // 450 / 2 = 475. Cyan and magenta have the largest and smallest x, 100 and -30, so the
        // point halfway between them is the middle of the box.
        EXPECT_EQ(window.GetPlace(), "200,0 500x460");
        // The middle of the view, which the closed list leaves 450 wide, is that of the beacons' box.
        EXPECT_TRUE(Sees([](const Sight& sight) { return std::abs(sight.first.x + sight.toSecond.x / 2 - 475) < 3; }));
    };
    // The child starts the test program anew and runs up to this statement. Its failed
    // expectations do not reach the parent by themselves, so they are turned into an exit code
    // other than 0.
    EXPECT_ON_A_FRESH_START(check);
}

TEST_F(Viewer, OpensAsEverAfterAnImpossibleView)
{
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const Point3d down(0, 0, -1);
    // Each case leaves no usable eye: no direction, a NaN, a distance too large, or one too small.
    // At 100 neighbouring floats are about 7.6e-6 apart, so in single precision a distance of 1e-6
    // would put the eye onto the target.
    for (const auto& [target, distance, direction, rotation] :
         std::vector<std::tuple<Point3d, double, Point3d, Point3d>>{{{}, 100, {}, {}},
                                                                    {{NAN, 0, 0}, 100, down, {}},
                                                                    {{}, NAN, down, {}},
                                                                    {{}, infinity, down, {}},
                                                                    {{}, 1e30, down, {}},
                                                                    {{100, 100, 100}, 1e-6, down, {}},
                                                                    {{}, 100, down, {0, NAN, 0}}})
    {
        view::SetSnapshotView(target, distance, false, L"", direction, rotation);
        const Showing window;
        EXPECT_TRUE(SeesFrom(standardView::top)) << distance;
    }
}

TEST_F(Viewer, SkipEndsThisShowingAndAllLaterOnes)
{
    Showing window;
    // Adding from another thread blocks while the window is open; the 50 ms below show that it has
    // not gone through.
    auto other = std::async(std::launch::async, [] { view::Add(Point3d(), 0); });
    EXPECT_EQ(other.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout) << "waits for the window";
    window.Press("Skip");
    ASSERT_TRUE(Eventually([&] { return window.HasEnded(); }));
    // Returns only once the end of the showing has let the other thread go on.
    other.get();
    // Has to return at once without a window, as nobody would close it here.
    view::Show(true, false, L"");
    EXPECT_EQ(GetCurves(2).size(), 1u);
}

TEST_F(Viewer, ShowsFromAnyThreadAgainAndAgainWithoutLeavingAnything)
{
    const auto count = [](const char* folder)
    { return std::distance(std::filesystem::directory_iterator(folder), {}); };
    const auto show = [] { EXPECT_TRUE((Showing(), true)); };
    // The thread of the window inherits this.
    feenableexcept(FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW);
    show();
    fedisableexcept(FE_ALL_EXCEPT);
    // Counted after a first showing, so that what libraries keep for good is part of the baseline.
    // The folder's own open descriptor is in both counts.
    const auto threads = count("/proc/self/task"), files = count("/proc/self/fd");
    for (int i = 0; i < 3; ++i)
        show();
    // A thread that has finished may still be listed for a moment, hence the wait; files are
    // compared at once.
    EXPECT_TRUE(Eventually([&] { return count("/proc/self/task") <= threads; }));
    EXPECT_EQ(count("/proc/self/fd"), files);
}

TEST_F(Viewer, OutlivesAWindowThatAnotherProgramDestroys)
{
    {
        Showing window;
        window.Do("windowclose %1");
        // Show has to return normally here, since HasEnded would throw what it had thrown. It also
        // takes the result, so the destructor sends nothing to the destroyed window.
        EXPECT_TRUE(Eventually([&] { return window.HasEnded(); }));
    }
    const Showing next;
    EXPECT_TRUE(SeesFrom(standardView::top));
}

TEST_F(Viewer, WritesNumberedSnapshotsInPlaceOfAWindow)
{
    const auto check = []
    {
        // No Showing is made in this process, so the display has to be set up here.
        UseVirtualDisplay();
        const TemporaryFolder folder;
        const auto snap = [&](const char* name, double distance, float turn)
        {
            view::SetSnapshotView(Point3d(), distance, true, folder(name), Point3d(0, 0, -1), Point3d(0, 0, turn));
            view::Show(true, false, L"");
        };
        // The tolerance of 8 allows for the limited palette of a GIF.
        const auto look = [&](const char* name)
        { return Look(platform::DecodePicture(platform::ReadPictureFile(folder(name))).value(), 8).value(); };
        snap("a-", 306, 0);
        // The failed snapshot still uses up number 2, so the next file is number 3. Its request
        // must not stay pending, or it would spoil the next Show.
        EXPECT_THROW(snap("b-", 0, 0), misc::kxException);
        EXPECT_FALSE(GetViewer().GetPendingView().isSnapshotPending);
        snap("c-", 306, 180);
        const Sight upright = look("a-DebugView-1.gif"), turned = look("c-DebugView-3.gif");
        // 918 / 306 is 3 pixels per unit, and from the top the second beacon is (-130, 60) from
        // the first, so about 430 pixels. The half turn reverses that difference, so the two add
        // up to nearly zero.
        EXPECT_NEAR(upright.toSecond.Length(), 918 / 306 * std::hypot(130, 60), 3);
        EXPECT_LT((upright.toSecond + turned.toSecond).Length(), 3);

        std::wstring warning;
        platform::SetDebugOutput([&](const std::wstring& line) { warning = line; });
        // The folder does not exist. This has to end in a warning that names the fourth file, not
        // in an exception.
        snap("missing/", 306, 0);
        EXPECT_NE(warning.find(L"DebugView-4.gif"), std::wstring::npos);
    };
    EXPECT_ON_A_FRESH_START(check);
}

TEST_F(Viewer, ThrowsWithoutADisplay)
{
    const auto check = []
    {
        unsetenv("DISPLAY");
        EXPECT_CODE(view::Show(true, true, L""), 0);
        // The second call has to fail in the same way, not hang or pass because of the first.
        EXPECT_CODE(view::Show(true, false, L""), 0);
        EXPECT_EQ(GetCurves().size(), 1u);
    };
    EXPECT_ON_A_FRESH_START(check);
}

TEST_F(Viewer, ThrowsWhenTheDisplayIsLost)
{
    const auto check = []
    {
        // A display of its own, since this test stops it.
        VirtualDisplay display;
        auto show = std::async(std::launch::async, [] { view::Show(true, false, L""); });
        // Waits until the window is visible and half a second more, so that the display is lost
        // while Show is running.
        EXPECT_EQ(std::system("xdotool search --sync --onlyvisible --name Viewer sleep 0.5 >/dev/null"), 0);
        display.Stop();
        // Xlib by default ends the process when the connection breaks; here the loss has to arrive
        // as an exception through the future.
        EXPECT_THROW(show.get(), misc::kxException);
    };
    EXPECT_ON_A_FRESH_START(check);
}
