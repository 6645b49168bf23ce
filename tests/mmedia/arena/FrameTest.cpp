/*
 * Draws small scenes and compares single pixels of the result with expected colours. The fixture
 * supplies the arena and its window; a test changes the arena, takes a picture with Shoot and
 * reads it through GetPixel or through At, which takes a point of the scene. With 400 by 300
 * pixels for 200 by 150 units, one unit is two pixels. Later tests cover failing frames, a host
 * with its own GL context, a window that vanishes and pictures rendered off screen.
 */
#include "misc/math/kxFloatExceptionGuard.h"
#include "mmedia/scene/support/kxServiceInitializationException.h"
#include "platform/FloatingPoint.h"

#include "support/ArenaTest.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <set>

namespace mmedia
{
namespace
{

using Frame = ArenaTest;
using Box = cadcam::kxBox<float>;
using Mode = kxBackgroundGradient::Mode;
using ImageRect = kxSceneBackdrop::ImageRect;

platform::Picture Load(const kxstring& path)
{
    return platform::DecodePicture(platform::ReadPictureFile(path)).value();
}

TEST_F(Frame, GradientRunsFromItsFirstColourToItsSecond)
{
    arena->SetBackgroundMode(BackgroundMode::Gradient);
    // The red of the top left and top right corners, of the centre and of the bottom left corner.
    for (const auto& [mode, expected] : {std::pair<Mode, std::array<int, 4>>{Mode::Downwards, {255, 255, 128, 0}},
                                         {Mode::Rightwards, {255, 0, 128, 255}},
                                         {Mode::FromBottomLeft, {128, 0, 128, 255}},
                                         {Mode::FromTopLeft, {255, 128, 128, 128}},
                                         {Mode::InLowestThird, {255, 255, 255, 0}}})
    {
        arena->SetBackgroundGradient({mode, {1, 0, 0}, {0, 0, 1}});
        const platform::Picture frame = Shoot();
        const platform::Point places[] = {{0, 0}, {width - 1, 0}, {width / 2, height / 2}, {0, height - 1}};
        // Red fades out as blue fades in, so the expected blue is what the red leaves of 255: a
        // red of 128 goes with a blue of 127.
        for (int i = 0; i < 4; ++i)
            EXPECT_THAT(GetPixel(frame, places[i].x, places[i].y), IsColor(expected[i], 0, 255 - expected[i]))
                << int(mode);
    }
    // A colour component of 1.5 is refused by the constructor, before any arena sees the gradient.
    EXPECT_THROW(kxBackgroundGradient(Mode::FromTopLeft, {1.5f, 0, 0}, {1.5f, 0, 0}), misc::kxRangeException<float>);
}

TEST_F(Frame, BackgroundPictureAndWatermarkStandUpright)
{
    const TemporaryFolder folder;
    ASSERT_TRUE(SavePicture(MakeTestCard(), folder("card.gif"), L"image/gif"));
    arena->SetBackgroundMode(BackgroundMode::Image);
    arena->SetBackgroundImage(folder("card.gif"));
    arena->SetOverlayImageFromFile(folder("card.gif"));
    arena->SetOverlayImageLayout(ImageLayout::BottomLeft);
    arena->ShowOverlayImage(true);
    const platform::Picture frame = Shoot();
    EXPECT_THAT(GetPixel(frame, 100, 50), IsColor(255, 0, 0));
    EXPECT_THAT(GetPixel(frame, 300, 250), IsColor(0, 128, 0));
    EXPECT_THAT(GetPixel(frame, 40, 50), IsColor(0, 0, 0));
    EXPECT_THAT(GetPixel(frame, 12, height - 12), IsColor(128, 0, 0));

    // Nine bytes are too few for a picture. The arena then drops the path, and the place that was
    // red before turns black.
    folder.Write("damaged.gif", folder.Read("card.gif").substr(0, 9));
    arena->SetBackgroundImage(folder("damaged.gif"));
    EXPECT_EQ(arena->GetBackgroundImage(), L"");
    EXPECT_THAT(GetPixel(Shoot(), 100, 50), IsColor(0, 0, 0));

    using testing::ElementsAre;
    // Fit takes the smaller of the scales 800 / 200 = 4 and 800 / 100 = 8. The picture becomes 800
    // by 400 and is centred, from y = 200 to 600.
    EXPECT_THAT(kxSceneBackdrop::ComputeImageRects(ImageLayout::Fit, {200, 100}, {800, 800}),
                ElementsAre(ImageRect{0, 200, 800, 600}));
    // Fill takes the larger scale, 8. The picture becomes 1600 by 800, so 400 stick out on the
    // left and on the right.
    EXPECT_THAT(kxSceneBackdrop::ComputeImageRects(ImageLayout::Fill, {200, 100}, {800, 800}),
                ElementsAre(ImageRect{-400, 0, 1200, 800}));
    // Three columns of 300 cover 700 and three rows of 200 cover 500, which makes nine tiles. The
    // first one ends at the full height of 500 instead of starting at y = 0.
    const auto tiles = kxSceneBackdrop::ComputeImageRects(ImageLayout::Tile, {300, 200}, {700, 500});
    ASSERT_EQ(tiles.size(), 9u);
    EXPECT_EQ(tiles[0], (ImageRect{0, 300, 300, 500}));
}

TEST_F(Frame, LightCanBeRemovedAfterItHasFollowedTheCamera)
{
    Add(NewShape(Box()));
    // This shot has to come before the removal, so that the light has already served for a frame.
    EXPECT_GT(At(Shoot(), {})[0], 200);
    arena->RemoveLight({});
    // An unlit body keeps a dim grey instead of turning black.
    EXPECT_THAT(At(Shoot(), {}), IsColor(41, 41, 41));
}

TEST_F(Frame, DepthsAreAsFineAsWhatIsInViewAllows)
{
    arena->SetCamera(kxOpenGLCamera({}, -100, 100, -75, 75, -1, 1), false);
    Add(NewShape(Box({0, 0, -5}, 100, 100, 10), {1, 0, 0}));
    // Both boxes are 10 deep, so the green one ends at z = 0.0002 and the red one at 0. If the box
    // at 1e7 stretched the depth range, that gap would be 2e-11 of it, far below the 6e-8 that 24
    // bits can tell apart.
    Add(NewShape(Box({0, 0, -4.9998f}, 50, 50, 10), {0, 1, 0}));
    Add(NewShape(Box({1e7f, 0, 1e7f}, 20, 20, 20)));
    EXPECT_THAT(At(Shoot(), {}), IsColor(0, 255, 0, highlight)) << "whatever stands beside the view";
    // However far it is, nothing in view is cut off.
    Add(NewShape(Box({80, 0, -1e6f}, 20, 20, 20), {0, 0, 1}));
    // The blue box lies a million units behind the camera's own depth range of -1 to 1 and must be
    // drawn all the same.
    EXPECT_THAT(At(Shoot(), {80, 0, 0}), IsColor(0, 0, 255, highlight));
}

TEST_F(Frame, FrozenFrameStaysWhileTheSceneChanges)
{
    kx3dGraphicObject* box = Add(NewShape(Box({30, 20, 0}, 50, 50, 50)));
    const platform::Picture before = Shoot();
    arena->SetFrozen(true, true);
    box->SetShown(false);
    // The hidden box has to stay in the frozen picture; its place turns to paper once the arena is
    // thawed.
    EXPECT_TRUE(Shoot().pixels == before.pixels);
    arena->SetFrozen(false, true);
    EXPECT_EQ(At(Shoot(), {30, 20, 0}), paper);
}

TEST_F(Frame, FailureIsReportedOnceAndLeavesNothingBehind)
{
    arena->ShowCoordinateCross(true);
    const platform::Picture before = Shoot();
    // The positions run from 0 to 5, so 6 makes the drawing of the cross fail in the middle of a
    // frame.
    arena->SetCoordinateCrossPosition(CrossPosition(6));
    EXPECT_MESSAGE(arena->Draw(true), "Unknown cross position setting!");
    // These frames fail as well but must not throw again. Twenty of them would pile up anything a
    // failed frame left behind, such as pushed GL state, and spoil the comparison below.
    for (int frame = 0; frame < 20; ++frame)
        arena->Draw(true);
    arena->SetCoordinateCrossPosition(CrossPosition::BottomLeft);
    EXPECT_TRUE(Shoot().pixels == before.pixels);
}

TEST_F(Frame, HostKeepsItsContextAndItsFloatingPointTraps)
{
    arena.reset();
    platform::Window hostWindow(nullptr, {0, 0, 20, 20});
    const auto surface = platform::GLSurface::Create(hostWindow, ChoosePixelFormat(hostWindow, {}));
    const platform::GLContext host = surface->CreateContext();
    {
        namespace fp = platform::floatingPoint;
        const misc::kxFloatingPointStateGuard traps(0, fp::invalid | fp::divideByZero | fp::overflow);
        Open(true);
        // With the host's context current, the arena has to switch to its own one for each of its
        // GL calls.
        ASSERT_TRUE(surface->MakeCurrent(host));
        Add(NewShape(cadcam::kxSphere<float>({}, 30)));
        arena->ShowCoordinateCross(true);
        arena->Fit(true);
        EXPECT_NE(At(Shoot(), {}), paper);
        // The arena is destroyed inside the guard's scope, so its cleanup too runs under the
        // host's floating point settings.
        arena.reset();
        EXPECT_EQ(platform::GetFloatingPointControl() & fp::invalid, 0u);
    }
    EXPECT_EQ(platform::GetCurrentGLContext(), host);
    surface->DeleteContext(host);
}

TEST_F(Frame, WindowDestroyedFromOutsideEndsInAnException)
{
    Add(NewShape(Box()));
    // The title is what xdotool finds the window by.
    window->SetTitle(L"Doomed");
    ASSERT_TRUE(RunWhileServingWindows("xdotool search --name Doomed windowclose"));
    EXPECT_THROW(arena->Draw(true), kxServiceInitializationException);
    // Nothing is left current from the failed Draw, so RecompileAll has to ask for the lost
    // window's context itself.
    platform::RestoreCurrentGL({});
    EXPECT_THROW(arena->RecompileAll(), kxServiceInitializationException);
    arena.reset();
}

TEST_F(Frame, FillsAWindowThatHasGrown)
{
    Shoot();
    window->Move({0, 0, 600, 500});
    arena->Resize(600, 500);
    Add(NewShape(Box({}, 20, 20, 20)));
    // The 150 units of height now fill 500 pixels, so the box of 20 is 66 pixels high. A sum of
    // left and right near 600 means that it is centred.
    const platform::Rect ink = GetInkBox(Shoot(), paper);
    EXPECT_NEAR(ink.left + ink.right, 600, 2);
    EXPECT_NEAR(ink.GetHeight(), 20 * 500 / 150, 2);
}

TEST_F(Frame, PicturesOffScreenAreUprightAndHideFarFaces)
{
    const TemporaryFolder folder;
    Add(NewShape(Box({0, 40, 20}, 40, 40, 10, {0, 0, 1}, 30), {1, 0, 0}));
    Add(NewShape(Box({0, 20, 0}, 30, 100, 10), {0, 1, 0}));
    const platform::Picture before = Shoot();

    // 600 pixels for 150 units are 4 per unit. Row 140 is y = 40, where the red box lies before
    // the green one; row 400 is y = -25, where there is just the green one. In a bitmap with three
    // bytes a pixel, the width of 601 also needs padded rows.
    ASSERT_TRUE(arena->RenderOffscreen(folder("smooth"), 601, 600, L"image/png"));
    ASSERT_TRUE(arena->SaveScreenshotBmp(folder("plain"), 601, 600));
    arena->SaveScreenImage(601, 600, false, {});
    // Under X11 the owner of the clipboard delivers the data on request, so the window must be
    // served while xclip reads.
    ASSERT_TRUE(
        RunWhileServingWindows("xclip -selection clipboard -o -t image/bmp >" + folder.Native("copied").string()));
    for (const std::string name : {"smooth", "plain", "copied"})
    {
        const platform::Picture picture = Load(folder(name));
        ASSERT_EQ(std::pair(picture.width, picture.height), std::pair(601, 600));
        EXPECT_THAT(GetPixel(picture, 300, 140), IsColor(255, 0, 0, highlight)) << name;
        EXPECT_THAT(GetPixel(picture, 300, 400), IsColor(0, 255, 0, highlight)) << name;
        std::set<Pixel> alongEdge;
        for (int y = 60; y < 220; ++y)
            alongEdge.insert(GetPixel(picture, 390, y));
        // Column 390 crosses the slanted edges of the turned box. A plain picture has two colours
        // there, body and paper; smoothing adds mixed ones.
        EXPECT_EQ(alongEdge.size() > 2, name != "plain");
    }

    EXPECT_FALSE(arena->RenderOffscreen(folder("other"), 10, 10, L"image/unknown"));
    EXPECT_FALSE(arena->SaveScreenshotBmp(folder("no/folder"), 10, 10));
    // An unknown format or a missing folder gives false, but a width of zero throws.
    EXPECT_THROW(arena->RenderOffscreen(folder("other"), 0, 10, L"image/png"), misc::kxException);
    EXPECT_TRUE(Shoot().pixels == before.pixels);
}

} // namespace
} // namespace mmedia
