/*
 * Steers an interactor with mouse, keyboard, touch and space mouse input and checks where the
 * model ends up on screen. Input takes one of two ways: Send hands a message straight to the
 * window, while Do lets xdotool act through the X server. The results are read back from the
 * camera as projected points, view directions and magnification, or from pictures of the frame.
 * Reported errors gather in a list that the fixture expects to be empty at the end, so a test that
 * provokes some has to take them out itself.
 */
#include "mmedia/input/SteeredArena.h"

#include "support/InputDevices.h"

namespace
{

using namespace mmedia;
using namespace platform::message;
using testing::ElementsAre;
using Interactor = SteeredArena;

// The mask counts left as 1, middle as 4 and right as 8. Left pressed during middle adds nothing
// (4, not 5) and isn't made up for when middle goes up (8, not 9). Right joins middle (12), but
// middle doesn't join right (8). Each row builds on the buttons left down by the rows before, so
// their order matters.
TEST_F(Interactor, TellsHandlersWhichButtonsCount)
{
    struct Handler : kxViewCubeInputHandler
    {
        using kxViewCubeInputHandler::kxViewCubeInputHandler;
        void OnMouseMove(const platform::Point&, std::uint32_t held) override { buttons = held; }
        // No expected mask has this value, so a handler that is never called fails the first row.
        std::uint32_t buttons = 99;
    };
    const kxAutoPointer handler(new Handler(&arena->GetViewCube()));
    interactor->AddScreenInputHandler(handler);
    for (const auto& [message, buttons] : {std::pair{middleButtonDown, 4u},
                                           {leftButtonDown, 4},
                                           {rightButtonDoubleClick, 12},
                                           {middleButtonUp, 8},
                                           {middleButtonDown, 8},
                                           {leftButtonDown, 9},
                                           {rightButtonUp, 1},
                                           {leftButtonUp, 0}})
    {
        Send(message, {5, 5});
        Send(mouseMove, {5, 5});
        EXPECT_EQ(handler->buttons, buttons) << message;
    }
}

// The origin starts at (200, 150). Panning adds 15 to x before the left button goes down and 3 to
// y after it is up. The way from (115, 100) to (200, 200), with both buttons down, must not be
// added as a jump.
TEST_F(Interactor, GoesOnFromWhereTheOtherButtonWasReleased)
{
    Send(rightButtonDown, {100, 100});
    Send(mouseMove, {110, 100});
    Send(mouseMove, {115, 100});
    Send(leftButtonDown, {115, 100});
    Send(mouseMove, {200, 200});
    Send(leftButtonUp, {200, 200});
    Send(mouseMove, {200, 203});
    EXPECT_THAT(Locate({}), IsAt(215, 153));
}

TEST_F(Interactor, ShowsErrorsAndLivesOn)
{
    const auto isMessageShown = [&]
    {
        const platform::Picture frame = Shoot();
        for (int i = 0; i < width * height; ++i)
            if (GetPixel(frame, i % width, i / width) == Pixel{255, 26, 26})
                return true;
        return false;
    };
    EXPECT_FALSE(isMessageShown());
    Send(leftButtonDoubleClick, {5, 5});
    EXPECT_TRUE(isMessageShown());
    Send(leftButtonUp, {5, 5});
    EXPECT_FALSE(isMessageShown()) << "the next action takes it away";
    // Without a call of Initialize the new interactor has no service to act on, which gives the
    // second of the two errors.
    interactor.emplace(*window);
    Send(leftButtonDown, {5, 5});
    // The exchange empties the list, so the check in the fixture's destructor still passes.
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("Unrecognized action string", "Accessing KX_NULL pointer"));

    struct FailingPan : kxOpenGLActionServiceDefault
    {
        using kxOpenGLActionServiceDefault::kxOpenGLActionServiceDefault;
        void MouseMove(const Point2d&) override { throw std::bad_alloc(); }
    };
    interactor.emplace(*window);
    interactor->Initialize(kxAutoPointer(new FailingPan(arena.get())), *window);
    Send(rightButtonDown, {5, 5});
    Send(mouseMove, {9, 9});
    // These two would fail again if they were taken for steps of the drag.
    Send(rightButtonUp, {9, 9});
    Send(rightButtonDown, {9, 9});
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("An internal error has occurred"));
}

TEST_F(Interactor, ZoomsToADraggedRectangle)
{
    interactor->StartZoomWindowGesture();
    // This drag is 12 by 16 pixels, a diagonal of 20, so the gesture stays open and keeps its
    // first corner at (200, 150).
    Drag(1, {200, 150}, {212, 166});
    Drag(3, {212, 166}, {280, 90});
    EXPECT_THAT(Locate({50, 0, 0}), IsAt(300, 150)) << "20 pixels are too few, and the right button is ignored";

    // The corner stops at the edge of the window.
    Drag(1, {280, 90}, {450, -20});
    // The rectangle reaches from that first corner to (400, 0), not from (280, 90). It is 200
    // pixels wide in a window of 400, hence the factor 2, and its middle (300, 75) showed the
    // model point (50, 37.5).
    EXPECT_NEAR(GetMagnification(), 2, 1e-4);
    EXPECT_THAT(Locate({50, 37.5, 0}), IsAt(200, 150));
    EXPECT_EQ(window->SetCursor(platform::cursor::arrow), platform::cursor::arrow);

    Restart();
    const platform::Picture plain = Shoot();
    interactor->StartZoomWindowGesture();
    Do(To({20, 20}) + "mousedown 1" + To({100, 100}));
    EXPECT_NE(Shoot().pixels, plain.pixels);
    Do("key Escape mouseup 1");
    EXPECT_EQ(Shoot().pixels, plain.pixels);
}

TEST_F(Interactor, TurnsAboutAPickedPointBetweenTwoClicks)
{
    for (const std::string ending : {"mousedown 1 mouseup 1", "key Escape"})
    {
        Restart();
        // At two pixels per unit, (240, 170) shows the point (20, -10, 30) on the top face of the
        // cube. Moving 100 pixels to the right turns the view by 90 degrees about it. The last
        // move, to (100, 100), comes after the ending and must not turn anything; Escape keeps the
        // turn reached.
        interactor->StartRotatePosGesture();
        Do(To({240, 170}) + "mousedown 1 mouseup 1");
        Do(To({340, 170}));
        Do(ending + To({100, 100}));
        EXPECT_THAT(GetBack(), PointsAlong({-1, 0, 0})) << ending;
        EXPECT_THAT(Locate({20, -10, 30}), IsAt(240, 170, 1.5));
    }
}

TEST_F(Interactor, RunsACommandForEachClickUntilItIsCalledOff)
{
    const auto click = [&](const platform::Point& point)
    {
        Send(leftButtonDown, point);
        Send(leftButtonUp, point);
    };
    // Three ways to call it off: a click left of the window, Escape and the loss of the focus. The
    // click after that must add nothing to the 8 pixels.
    for (const std::function<void()>& callOff :
         std::vector<std::function<void()>>{[&] {
                                                click({-5, 10});
                                            },
                                            [&] { window->Send(keyDown, platform::key::escape); },
                                            [&] { window->Send(killFocus); }})
    {
        Restart();
        interactor->StartCommandGesture(L"Action_Move_Right");
        click({10, 10});
        click({width, height});
        callOff();
        click({10, 10});
        EXPECT_THAT(Locate({}), IsAt(208, 150));
    }
}

TEST_F(Interactor, ViewCubeLightsUpAndAnswersClicks)
{
    arena->ShowCoordinateCross(true);
    arena->ShowScaleBar(true);
    const auto pointAt = [&](const Point3d& onCube)
    {
        const Point2d pixel = arena->GetViewCube().ProjectPoint(onCube);
        // The projected y counts from the bottom, client coordinates from the top.
        return To({int(pixel.x), height - int(pixel.y)});
    };
    Do(To({390, 10}) + "key ctrl+7");
    const platform::Picture plain = Shoot();
    Do(pointAt({1, 0.5, 0.5}));
    EXPECT_NE(Shoot().pixels, plain.pixels);

    // With an empty history, Ctrl+Z can only return to a view that one of the following clicks has
    // stored.
    arena->GetViewHistory().Clear();
    Do("mousedown 1 mouseup 1");
    EXPECT_THAT(GetBack(), PointsAlong({1, 0, 0}));
    Shoot();
    Do(pointAt({1, 1, 1}) + "mousedown 1 mouseup 1");
    EXPECT_THAT(GetBack(), PointsAlong({1, 1, 1}));
    Shoot();
    Do("key ctrl+z");
    EXPECT_THAT(GetBack(), PointsAlong({1, -1, 1})) << "a face stores the view before, a corner doesn't";

    // A face that nearly looks at the viewer is straightened, however it is turned.
    for (const auto& [tilt, up] : {std::pair<float, Point3d>{0.2f, {1, 0, 0}}, {0.3f, {0, 1, 0}}})
    {
        // A tilt of 0.2 is about 11 degrees and lets the up vector snap to the nearest axis, x. At
        // 0.3, about 17 degrees, the click gives the usual top view with y up.
        Look({{0, tilt, 1}, {1, 0.1f, 0}});
        Shoot();
        Do(pointAt({0.5, 0.5, 1}) + "mousedown 1 mouseup 1");
        EXPECT_THAT(GetBack(), PointsAlong({0, 0, 1}));
        EXPECT_THAT(GetUp(), PointsAlong(up)) << tilt;
    }
}

TEST_F(Interactor, ScaleBarMeasuresTheModelAndStopsTheWheel)
{
    // Button 4 is a turn of the wheel. Twenty of them would go past the limit, so the length shows
    // where zooming out stops.
    Do(To({200, 150}) + "click --repeat 20 --delay 0 4");
    const float length = arena->GetScaleBar().GetBarLength();
    EXPECT_NEAR(length, 3 * 180 * std::sqrt(3.f), 0.01) << "three diagonals";
    EXPECT_NEAR(Locate({length, 0, 0}).x - 200, 170.67, 0.01);
}

TEST_F(Interactor, ModelSticksToTwoFingers)
{
    TouchScreen screen(*window, *interactor);
    const auto hold = [&](const platform::Point& first, const platform::Point& second)
    {
        // Until the smoothing has caught up.
        for (int again = 0; again < 3; ++again)
        {
            screen.Put(1, first);
            screen.Put(2, second);
        }
    };
    // The fingers are 80 pixels apart about (260, 100), where the model point (30, 25, 0) is seen.
    // Spreading them to 120 gives 1.5, and moving both down by 40 takes the point along.
    hold({220, 100}, {300, 100});
    for (int step = 2; step <= 20; step += 2)
        hold({220 - step, 100}, {300 + step, 100});
    EXPECT_NEAR(GetMagnification(), 1.5, 1e-4);
    EXPECT_THAT(Locate({30, 25, 0}), IsAt(260, 100, 1));

    for (int step = 4; step <= 40; step += 4)
        hold({200, 100 + step}, {320, 100 + step});
    EXPECT_THAT(Locate({30, 25, 0}), IsAt(260, 140, 2));
}

TEST_F(Interactor, SpaceMouseMovesTurnsAndGivesViews)
{
    using enum misc::spaceMouse::Event::Type;
    // The interactor has to be attached anew once the driver is installed.
    interactor.reset();
    const InstalledDriver driver;
    Attach();
    driver.AwaitDecoding(*window);

    // A sixth of each value counts: 100 of 2500 parts of the diagonal, and 150 fifths of a degree.
    driver.Report(*window, {Motion, {605, 0, 0}});
    EXPECT_THAT(Locate({}), IsAt(220, 150));
    driver.Report(*window, {Motion, {}, {0, 900, 0}});
    EXPECT_THAT(GetBack(), PointsAlong({-1, 0, std::sqrt(3.f)}));
    driver.Report(*window, {Zero});
    EXPECT_EQ(arena->GetRotationCenter(), arena->GetCamera().GetCenter());

    using namespace standardView;
    // The rows for 9 and 10 are stated relative to the front view that 6 gives, so keep them
    // behind it.
    for (const auto& [button, view] : {std::pair{3, top},
                                       {4, left},
                                       {5, right},
                                       {7, bottom},
                                       {8, back},
                                       {12, isometric},
                                       {13, isometric},
                                       {6, front},
                                       {9, {front.direction, {-1, 0, 0}}},
                                       {10, front}})
    {
        driver.Report(*window, {.type = Button, .pressed = button, .released = button});
        EXPECT_THAT(GetBack(), PointsAlong(view.direction)) << button;
        EXPECT_THAT(GetUp(), PointsAlong(view.up)) << button;
    }
    // The driver is local and goes before the fixture's members, so the interactor must let go of
    // it here.
    interactor.reset();
}

} // namespace
