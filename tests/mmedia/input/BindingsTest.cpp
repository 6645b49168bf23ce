/*
 * Tests which keys, wheel steps and drags steer the camera, and by how much. Input is sent as
 * scripts to the arena of the fixture, and the outcome is read as the place of a model point in
 * the window, the magnification or the axes of the camera. The expected numbers follow from a
 * window of 400 x 300 with the origin at (200, 150) and 2 pixels per unit at the start. The last
 * test checks the table of bindings and the commands without sending any input.
 */
#include "mmedia/input/SteeredArena.h"
#include "mmedia/input/bindings/kxGLCommandBuilder.h"
#include "mmedia/input/bindings/kxGLKeyMappingActionStringSheet.h"
#include "mmedia/input/bindings/kxGLKeyMappingService.h"

#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <numbers>

namespace
{

using namespace mmedia;
using namespace std::chrono_literals;
using Bindings = SteeredArena;

float Sine(float degrees)
{
    return std::sin(degrees * std::numbers::pi_v<float> / 180);
}

float Cosine(float degrees)
{
    return Sine(90 - degrees);
}

TEST_F(Bindings, KeysMoveZoomAndTurnTheModel)
{
    // The x keys zoom about the pointer, so its place enters their numbers: with 1.25 the origin
    // goes from 200 to 300 - 100 * 1.25 = 175.
    Do(To({300, 100}));
    const Point3d near(0, 0, 50), right(50, 0, 0);
    // A point 50 units off the centre is 100 pixels away, so a turn by 2 degrees moves it about
    // 3.5 pixels if it faces the eye and leaves 99.9 if it lies at the side.
    const float step = 100 * Sine(2), rest = 100 * Cosine(2);
    for (const auto& [key, point, x, y] :
         std::vector<std::tuple<std::string, Point3d, float, float>>{{"ctrl+Up", near, 200, 146},
                                                                     {"ctrl+Down", near, 200, 154},
                                                                     {"ctrl+Left", near, 196, 150},
                                                                     {"ctrl+Right", near, 204, 150},
                                                                     {"z", right, 325, 150},
                                                                     {"shift+z", right, 280, 150},
                                                                     {"x", near, 175, 162.5},
                                                                     {"shift+x", near, 220, 140},
                                                                     {"Up", near, 200, 150 - step},
                                                                     {"Down", near, 200, 150 + step},
                                                                     {"Left", near, 200 - step, 150},
                                                                     {"Right", near, 200 + step, 150},
                                                                     {"alt+Left", right, 200 + rest, 150 - step},
                                                                     {"alt+Right", right, 200 + rest, 150 + step},
                                                                     {"shift+Left", near, 100, 150},
                                                                     {"shift+Right", near, 300, 150},
                                                                     // These two tell where the eye goes.
                                                                     {"shift+Up", near, 200, 250},
                                                                     {"shift+Down", near, 200, 50},
                                                                     {"KP_Up", near, 200, 150},
                                                                     {"ctrl+shift+z", right, 300, 150}})
    {
        // Each key starts from the same view, so the cases do not add up.
        Restart();
        Do("key --delay 0 " + key);
        EXPECT_THAT(Locate(point), IsAt(x, y)) << key;
    }
}

TEST_F(Bindings, KeysGiveTheStandardViewsTheFitAndTheViewBefore)
{
    using namespace standardView;
    char digit = '1';
    // The order matters, as it pairs the views with ctrl+1 to ctrl+7.
    for (const StandardView& view : {front, back, left, right, top, bottom, isometric})
    {
        Do(std::string("key ctrl+") + digit++);
        EXPECT_THAT(GetBack(), PointsAlong(view.direction));
        EXPECT_THAT(GetUp(), PointsAlong(view.up));
    }

    Restart();
    // The two zooms cancel out, 1.25 * 0.8 = 1, which leaves the magnification of the fit. All
    // three keys follow quickly and form one step, so a single ctrl+z leads back to the start.
    Do("key f z shift+z");
    EXPECT_NEAR(GetMagnification(), 150 / (180 * 1.01), 1e-3);
    Do("key ctrl+z");
    EXPECT_EQ(arena->GetCamera().GetLookAt(), start.GetLookAt());
    EXPECT_EQ(GetMagnification(), 1);
}

TEST_F(Bindings, APauseMakesAnotherViewToGoBackTo)
{
    Do("key z");
    // Moves the test's clock on without waiting. The second zoom then is a step of its own: 1.5625
    // goes back to 1.25 and then to 1.
    calendar.Advance(2s);
    Do("key z ctrl+z");
    EXPECT_FLOAT_EQ(GetMagnification(), 1.25f);
    Do("key ctrl+z");
    EXPECT_EQ(GetMagnification(), 1);
}

TEST_F(Bindings, KeysSaveAndLoadAView)
{
    const TemporaryFolder folder;
    // Keeps the saved view out of the user's own settings.
    setenv("XDG_CONFIG_HOME", folder.Native().c_str(), 1);
    // Front is chosen between saving and loading, so only a view that was really loaded gives the
    // isometric direction.
    Do("key ctrl+7 ctrl+shift+s ctrl+1 ctrl+shift+l");
    EXPECT_THAT(GetBack(), PointsAlong({1, -1, 1}));
}

TEST_F(Bindings, DragsPanAndZoom)
{
    // Moves by (330, -20), with the end 30 pixels beyond the right edge.
    Drag(3, {100, 100}, {430, 80});
    EXPECT_THAT(Locate({}), IsAt(530, 130)) << "also beyond the window";
    Do("key ctrl+z");
    EXPECT_THAT(Locate({}), IsAt(200, 150));

    // The values fit 1 / (1 - up / 200): 100 gives 2 and -50 gives 0.8. At 200 the divisor would
    // be zero, and the view has to stay as it was.
    for (const auto& [pixelsUp, magnification] : {std::pair{100, 2.f}, {-50, 0.8f}, {200, 1.f}})
    {
        Restart();
        Drag(1, {50, 220}, {50, 220 - pixelsUp}, "shift");
        EXPECT_NEAR(GetMagnification(), magnification, 1e-5) << pixelsUp;
    }
}

TEST_F(Bindings, WheelAndClicksZoomAboutThePointer)
{
    for (const auto& [script, magnification] : std::vector<std::pair<std::string, float>>{
             {"click 5", 1.2f},
             {"click 4", 1 / 1.2f},
             {"keydown shift click 4 keyup shift", 1.2f},
             // The press and the release are a step each.
             {"keydown ctrl mousedown 1 mouseup 1 keyup ctrl", 1.25f * 1.25f},
             {"keydown shift+alt mousedown 1 mouseup 1 keyup shift+alt", 0.8f * 0.8f}})
    {
        Restart();
        Do(To({300, 100}) + script);
        EXPECT_NEAR(GetMagnification(), magnification, 1e-5) << script;
        // This point lies under the pointer at the start, 200 + 2 * 50 and 150 - 2 * 25, and has
        // to stay there at any magnification.
        EXPECT_THAT(Locate({50, 25, 0}), IsAt(300, 100)) << script;
    }
}

TEST_F(Bindings, DragsRotate)
{
    // A quarter of the width is a quarter turn, about the point of the cube that was grabbed.
    Drag(1, {240, 170}, {340, 170});
    EXPECT_THAT(GetBack(), PointsAlong({-1, 0, 0}));
    EXPECT_THAT(Locate({20, -10, 30}), IsAt(240, 170, 1.5));

    Restart();
    // With alt, 75 pixels are a quarter of the height and so a quarter turn, about the centre of
    // the view instead of the grabbed point.
    Drag(1, {240, 170}, {240, 245}, "alt");
    EXPECT_THAT(GetBack(), PointsAlong({0, 1, 0}));
    EXPECT_THAT(Locate({}), IsAt(200, 150));

    // From the top of the trackball to half its radius, and twice that angle.
    Restart();
    Drag(3, {200, 150}, {275, 150}, "ctrl");
    // atan2(75, 106.07) is about 35.3 degrees, so the view turns by about 70.5.
    const float angle = 2 * std::atan2(75.f, 150 * Cosine(45));
    EXPECT_THAT(GetBack(), PointsAlong({-std::sin(angle), 0, std::cos(angle)}));

    // With the horizon locked, it is the eye that follows the mouse sideways.
    Look(standardView::front);
    // 50 of 400 pixels sideways are 45 degrees, and 25 of 300 upright are 30.
    Drag(3, {200, 150}, {250, 175}, "alt");
    EXPECT_THAT(GetBack(), PointsAlong({Sine(45) * Cosine(30), -Cosine(45) * Cosine(30), Sine(30)}));
    EXPECT_NEAR(Locate({0, 0, 50}).x, 200, 0.01) << "the horizon is level";
    // The lock holds for this drag only.
    EXPECT_FALSE(arena->IsHorizonLocked());
}

TEST_F(Bindings, ContinuousRotationTurnsUntilTheNextClick)
{
    Look(standardView::front);
    Drag(3, {200, 150}, {220, 150}, "ctrl+alt");
    // Gives up after about 30 s, so a rotation that never starts fails the test instead of hanging
    // it.
    for (int wait = 0; wait < 3000 && ticks < 3; ++wait)
        platform::ProcessEvents(10ms);
    ASSERT_GE(ticks, 3);
    // The drag of 20 pixels sets a turn of 10 degrees per tick, so the direction follows from the
    // number of ticks, however many have passed.
    const float angle = 10 * float(ticks);
    EXPECT_THAT(GetBack(), PointsAlong({-Sine(angle), -Cosine(angle), 0}));

    Do("click 2");
    const Point3d stopped = GetBack();
    ticks = 0;
    platform::ProcessEvents(350ms);
    EXPECT_LE(ticks, 1) << "one may have been on its way";
    EXPECT_EQ(GetBack(), stopped);
}

TEST_F(Bindings, MappingFileChangesThem)
{
    const TemporaryFolder folder;
    folder.Write("keys", "ZOOMIN=Q,C\nMOUSEMOVE=\nMOUSEPOSITIONZOOM=mMouse\n");
    ASSERT_TRUE(interactor->GetKeyMappingService().LoadMapping(folder("keys")));
    // Only ctrl+q may zoom now, to 200 + 100 * 1.25 = 325; if z still did as well, it would be
    // 356.25. The drag that follows has lost its binding and must not shift the point.
    Do("key z ctrl+q");
    Drag(3, {100, 100}, {130, 80});
    EXPECT_THAT(Locate({50, 0, 0}), IsAt(325, 150));

    Restart();
    Drag(2, {300, 150}, {300, 50});
    EXPECT_NEAR(GetMagnification(), 2, 1e-5);
    EXPECT_THAT(Locate({50, 0, 0}), IsAt(300, 150)) << "about where the drag began";
}

TEST_F(Bindings, AreDistinctAndYieldToADefaultFile)
{
    const kxAutoPointer sheet(new kxGLKeyMappingActionStringSheet);
    sheet->FillSheet();
    const TemporaryFolder folder;
    folder.Write("keys", "ROTATENIGHTYUP=Q");
    kxGLKeyMappingService service(sheet);
    // The file is loaded before the defaults, which then fill in only what it has left open. The
    // count of 46 includes the action from the file.
    service.LoadDefaultMapping(folder("keys"));
    service.InitDefaultMapping();
    EXPECT_EQ(service.GetMapping().size(), 46u);
    EXPECT_EQ(service.GetMapping()[L"Action_Rotate_Ninety_Up"].ToString(), L"Q");
    // Looking up each combination has to lead back to its own action, which fails as soon as two
    // actions share one.
    for (const auto& [action, combination] : service.GetMapping())
        EXPECT_EQ(service.GetAction(combination), action);

    kxGLCommandBuilder builder(sheet, nullptr, kxAutoPointer(new kxGLInputState(*window)));
    builder.RegisterCommands();
    // The builder was given no object to act on, so the command exists but fails when executed.
    EXPECT_MESSAGE(builder.GetCommand(L"Action_Fit")->Execute(), "Accessing KX_NULL pointer");
    EXPECT_CODE(builder.GetCommand(L"Action_Pick_Rotational_Center"), 8000);
    // Registering a second time is an error, not a replacement.
    EXPECT_CODE(builder.RegisterCommands(), 8001);
}

} // namespace
