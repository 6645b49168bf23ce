/*
 * Moves the camera in the ways a user can and checks where it ends. Commands go through the arena,
 * its action service or the view cube's mouse handler; the result is read from the camera, from
 * the pixel at which Locate finds a point, or from the inked part of a picture. Look sets a known
 * view first, because most commands depend on the current camera. Tests that need another scene
 * call Open, which starts again with an empty arena.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/settings/kxWinRegParamStorage.h"
#include "mmedia/arena/navigation/kx3dSceneFrustumCalc.h"
#include "mmedia/input/view/kxViewCubeInputHandler.h"
#include "mmedia/scene/objects/kxContainerObject.h"
#include "mmedia/scene/support/Timers.h"

#include "support/ArenaTest.h"
#include "support/Exceptions.h"
#include "support/StoppedCalendar.h"
#include "support/TemporaryFolder.h"

namespace mmedia
{
namespace
{

using namespace standardView;

// Works for points of two and of three coordinates. A NaN in the difference fails the match, since
// no comparison with it is true.
MATCHER_P2(IsNear, expected, tolerance, "")
{
    *result_listener << "misses by " << (arg - expected).Length();
    return (arg - expected).Length() <= tolerance;
}

class Navigation : public ArenaTest
{
protected:
    Navigation()
    {
        Add(NewShape(cadcam::kxBox<float>({20, 10, -5}, 120, 40, 30)));
        Add(new kxMeshGraphic(ToMesh(MakeCube<float>({30, 20, 0}, 45))));
    }

    kxOpenGLActionServiceIntf& Service() { return *arena->GetActionService(); }
    kxLookAt GetLookAt() { return arena->GetCamera().GetLookAt(); }
    // The unit vector from the centre to the eye, which is how a StandardView gives its direction.
    Point3d GetBack() { return (GetLookAt().eye - GetLookAt().center).GetNormalized(); }

    /// As a click on a corner of the view cube leaves it: the up vector leans towards the eye.
    static constexpr StandardView leaning{{1, -1, 1}, {0, 0, 1}};
};

TEST_F(Navigation, FitShowsAllThatIsShownFromEverySideInBothProjections)
{
    // The objects are moved away from where their shapes were built, so a fit that ignores
    // transformations would miss them.
    for (const kxSceneDrawEntry& entry : arena->GetDrawList())
        entry.Object->SetTransformation(MakeTranslationMatrix(Point3d(500, -300, 200)));
    // If this hidden box counted, the front view would span 1505 units and the visible 120 would
    // fill just 0.08 of the width.
    Add(NewShape(cadcam::kxBox<float>({-900, 0, 0}, 50, 50, 50)))->SetShown(false);
    for (const kxOpenGLCamera& camera : {arena->GetCamera(), kxOpenGLCamera({}, 0.5f, 4 / 3.f, 1, 10)})
        for (const StandardView& view : {front, back, top, bottom, left, right, isometric, leaning})
        {
            // Each fit starts from the same camera, so it can't profit from the one before.
            arena->SetCamera(camera, false);
            Look(view);
            arena->Fit(false);
            const platform::Rect ink = GetInkBox(Shoot(), paper);
            // Ink that touches no border of the picture means that nothing is cut off.
            EXPECT_TRUE(ink.left > 0 && ink.top > 0 && ink.right < width - 1 && ink.bottom < height - 1);
            const double filled = std::max(double(ink.GetWidth()) / width, double(ink.GetHeight()) / height);
            EXPECT_GT(filled, camera.IsOrthographic() ? 0.97 : 0.4);
            EXPECT_THAT(GetBack(), IsNear(view.direction.GetNormalized(), 1e-5));
        }
    Service().SetRotationCenterToSceneCenter();
    EXPECT_THAT(arena->GetRotationCenter(), IsNear(Point3d(517.5f, -285, 205), 30));
}

TEST_F(Navigation, FitShowsFlatDrawingsAlsoFromTheirEdge)
{
    Open();
    Add(NewGeometry(cadcam::kx3dPolyLine<float>({{500, 100, 7}, {800, 100, 7}, {800, 300, 7}, {500, 100, 7}})));
    // Points at NaN or infinity can't be shown and must not spoil the bounds of the drawing around
    // them.
    for (const float nowhere : {NAN, INFINITY, -INFINITY})
    {
        auto* container = new kxContainerObject;
        container->AddObject(kxAutoPointer(NewGeometry(cadcam::kx3dPoint<float>(Point3d(600, nowhere, 0)))));
        Add(container);
    }
    const kxOpenGLCamera elsewhere = arena->GetCamera();
    for (const bool isTight : {true, false})
        for (const StandardView& view : {front, right, top, isometric})
        {
            arena->SetCamera(elsewhere, false);
            Look(view);
            isTight ? arena->Fit(false) : arena->FitAll(false);
            const platform::Rect ink = GetInkBox(Shoot(), paper);
            EXPECT_TRUE(ink.left > 0 && ink.top > 0 && ink.right < width - 1 && ink.bottom < height - 1);
            // Seen from its edge the flat drawing is a line with hardly any height, so the larger
            // of the two ratios counts.
            const double filled = std::max(double(ink.GetWidth()) / width, double(ink.GetHeight()) / height);
            EXPECT_GT(filled, isTight ? 0.97 : 0.4);
        }
}

TEST_F(Navigation, FitKeepsItsDirectionFarOutAndDoesNothingForALineSeenEndOn)
{
    const kxOpenGLCamera elsewhere = arena->GetCamera();
    const auto fit = [&](const std::vector<Point3d>& points, const StandardView& view)
    {
        Open();
        Add(NewGeometry(cadcam::kx3dPolyLine<float>(points)));
        Look(view);
        arena->FitAll(false);
        EXPECT_THAT(GetBack(), IsNear(view.direction.GetNormalized(), 1e-5));
        arena->SetCamera(elsewhere, false);
        Look(view);
        arena->Fit(false);
        return arena->GetCamera().GetRight();
    };
    // At 1e6 neighbouring floats are 0.06 apart. An eye and a centre rounded to that would tilt a
    // close view, which the direction check in fit would notice.
    for (const StandardView& view : {top, isometric})
        EXPECT_LT(fit({{0, 0, 1e6}, {9, 0, 1e6}, {9, 9, 1e6}}, view), 10);
    // The line runs along (1, -1, 1), straight towards the eye, and has no extent in the picture.
    // Fit then keeps the old width instead of dividing by nothing.
    for (const float x : {0.f, 1000.f})
        EXPECT_EQ(fit({{x, 0, 0}, {x + 100, -100, 100}}, isometric), elsewhere.GetRight());
}

TEST_F(Navigation, FrustumIsTheBoxOfWhatIsShown)
{
    const std::array<Point3d, 6> directions{{{-1, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}};
    const kxAutoPointer box(NewShape(cadcam::kxBox<float>({1, 2, 3}, 2, 4, 6)));
    const std::array drawList{kxSceneDrawEntry{box.Get()}};
    kx3dSceneFrustumCalc frustum(directions, {});
    ASSERT_TRUE(frustum.Compute(drawList));
    // The box reaches from (0, 0, 0) to (2, 4, 6). Its farthest points along the six directions
    // are -x 0, +y 4, +x 2, -y 0, +z 6 and -z 0.
    EXPECT_THAT(frustum.MaxProjections, testing::ElementsAre(0, 4, 2, 0, 6, 0));
    EXPECT_EQ(frustum.Corners[7], Point3d(2, 0, 6));
    // The centre of the face at z = 0, the one in the last direction.
    EXPECT_EQ(frustum.FaceCenter, Point3d(1, 2, 0));
    box->SetShown(false);
    // With nothing shown there is no box, and Compute says so by false.
    EXPECT_FALSE(kx3dSceneFrustumCalc(directions, {}).Compute(drawList));
}

TEST_F(Navigation, ZoomAndPanKeepWhatTheyPromise)
{
    Look(leaning);
    const Point3d point(40, -10, 30);
    const Point2d pixel = Locate(point);
    Service().MousePositionZoom(pixel + Point2d(40, 30), 0.4);
    // The half width was 100, and 100 * 0.4 = 40.
    EXPECT_FLOAT_EQ(arena->GetCamera().GetRight(), 40);
    EXPECT_THAT(Locate(point), IsNear(pixel, 0.1));

    Service().MoveUp();
    Service().MoveLeft();
    // Each of the two steps shifts the picture by 4 pixels along one axis.
    EXPECT_THAT(Locate(point), IsNear(pixel - Point2d(4, 4), 0.1));

    // After the steps the point lies at pixel - (4, 4), which is the middle of this window. The
    // window is 40 by 60 pixels at 0.2 units each, so its height of 12 units decides and the top
    // becomes 6.
    arena->ZoomWindow(pixel - Point2d(24, 34), pixel + Point2d(16, 26));
    EXPECT_NEAR(arena->GetCamera().GetTop(), 6, 1e-4);
    EXPECT_THAT(Locate(point), IsNear(Point2d(width / 2, height / 2), 0.5));
    EXPECT_MESSAGE(arena->ZoomWindow({-90, 0}, {-80, 50}), "Minimum x is more than maximum x!");

    arena->Zoom(1e6f, false);
    // Zooming out stops at a bar three times as long as the diagonal of the scene.
    EXPECT_NEAR(arena->GetScaleBar().GetBarLength(), 3 * arena->GetBoundingBox().GetDiagonal(), 0.01);
    // Senseless factors must neither throw nor leave a broken camera, or the steps below wouldn't
    // reach their limit.
    for (const float senseless : {0.f, -1.f, NAN})
        arena->Zoom(senseless, false);
    for (int step = 0; step < 100; ++step)
        arena->Zoom(0.5, false);
    // A hundred halvings would shrink the view by 2^100, so this length is the lower limit of the
    // zoom.
    EXPECT_NEAR(arena->GetScaleBar().GetBarLength(), 7.5e-5, 2.5e-5);
}

TEST_F(Navigation, SceneOfAnySizeIsSeenWholeAgainAfterACloseLook)
{
    for (const float size : {0.1f, 100.f, 8e5f, 3e6f, 1e9f})
    {
        Open();
        Add(NewShape(cadcam::kxBox<float>({}, size, size, size)));
        arena->FitAll(false);
        const float whole = arena->GetCamera().GetRight();
        // Thirty steps of 0.8 go down to about 0.0012 of the width, and since 0.8 * 1.25 = 1,
        // thirty steps of 1.25 lead back. A limit that cut in on the way would break the balance.
        for (const float factor : {0.8f, 1.25f})
            for (int step = 0; step < 30; ++step)
                arena->Zoom(factor, false);
        EXPECT_NEAR(arena->GetCamera().GetRight(), whole, 0.01 * whole) << size;
        const Point3d center = GetLookAt().center;
        arena->MoveView(100, 0, 0, 0, 0, 0);
        EXPECT_NE(GetLookAt().center, center) << "The 3D mouse can't pan at " << size;
    }
}

TEST_F(Navigation, RotationKeepsItsCentreInPlaceAndTurnsTheRightWay)
{
    Look(front);
    Service().RotateNinetyUp();
    EXPECT_THAT(GetBack(), IsNear(Point3d(0, 0, 1), 1e-5));
    Look(front);
    Service().RotateNinetyLeft();
    EXPECT_THAT(GetBack(), IsNear(Point3d(1, 0, 0), 1e-5));

    Service().SetRotationCenterToSceneCenter();
    Service().ShowRotationCenter();
    const Point3d center = arena->GetRotationCenter();
    const Point2d pixel = Locate(center);
    Service().MouseRotate(20, -35, 50);
    Service().MouseRotateSphere({1, 2, 0.5f}, 40);
    Service().SpaceBallRotate(50, 100, -70);
    // Whatever the way of turning, the rotation centre stays on its pixel and the eye keeps its
    // distance of 10.
    EXPECT_THAT(Locate(center), IsNear(pixel, 0.01));
    EXPECT_NEAR((GetLookAt().eye - GetLookAt().center).Length(), 10, 1e-3);
}

TEST_F(Navigation, HorizonStaysLevelWhenLockedAndInContinuousRotation)
{
    Look(front);
    // The view is tilted first, so the lock has to level the horizon and not just keep it.
    arena->Rotate(10, 0, 20);
    Service().SetHorizonLock(true);
    Service().MouseRotate(15, 40, 30);
    // This product points to the right of the picture; a z of 0 means that it is level.
    EXPECT_NEAR(CrossProduct(GetLookAt().up, GetBack()).z, 0, 1e-5);

    const Point3d before = GetBack();
    Service().SetContinuousRotation(true);
    Service().SetRotationStep(90);
    Service().RotateStep();
    // A step of 90 degrees about the vertical axis takes (x, y) to (y, -x) and leaves the height
    // of the eye alone.
    EXPECT_THAT(GetBack(), IsNear(Point3d(before.y, -before.x, before.z), 1e-5));
}

TEST_F(Navigation, AnimationsTakeTheirTimeAndEndOnTarget)
{
    arena->SetAnimationDuration(30);
    const kxPerformanceTimer timer;
    Service().BackView();
    Service().FrontView();
    Service().Fit();
    // Three animations of 30 ms make 0.09 s, as each call returns after its animation has ended.
    EXPECT_GE(timer.GetElapsedSeconds(), 0.09);
    EXPECT_THAT(GetBack(), IsNear(front.direction, 1e-5));
    EXPECT_EQ(GetLookAt().up, front.up);
}

TEST_F(Navigation, HistoryBringsEarlierViewsBack)
{
    // Time stands still, so the three views are stored at one moment and count as a single entry.
    // One step back therefore undoes all three zooms.
    const StoppedCalendar calendar;
    kxViewHistory& history = arena->GetViewHistory();
    const kxOpenGLCamera first = arena->GetCamera();
    for (int step = 0; step < 3; ++step)
    {
        Service().StoreViewInHistory();
        Service().ZoomIn();
    }
    EXPECT_EQ(history.GetCount(), 1u) << "one burst";
    Service().GoToPreviousView();
    EXPECT_EQ(arena->GetCamera().GetProjectionMatrix(), first.GetProjectionMatrix());

    // A square in a picture stays one, also when the window has changed since.
    const auto expectNoDistortion = [&]
    {
        const Matrix projection = arena->GetCamera().GetProjectionMatrix();
        // For 400 by 300 pixels and 200 by 150 units this is (0.01 * 400) / (0.01333 * 300) = 1,
        // the same scale in both directions.
        EXPECT_NEAR(projection(0, 0) * arena->GetViewportWidth() / (projection(1, 1) * arena->GetViewportHeight()), 1,
                    1e-5);
    };
    history.StoreViewIfChanged();
    arena->Resize(300, 400);
    Service().GoToPreviousView();
    expectNoDistortion();

    history.Clear();
    for (int step = 1; step <= 25; ++step)
    {
        arena->PanByLength({1, 0}, false);
        history.StoreViewIfChanged();
        // The second call finds the view unchanged and must not use up an entry.
        history.StoreViewIfChanged();
    }
    for (int step = 0; step < 25; ++step)
        Service().GoToPreviousView();
    // The history keeps 20 views, so of the centres 1 to 25 the oldest left is 6. With every view
    // stored twice it would be 16.
    EXPECT_EQ(GetLookAt().center, Point3d(6, 0, 0));
}

TEST_F(Navigation, SavedViewOutlivesItsArenaUnlessItIsSpoilt)
{
    const TemporaryFolder folder;
    setenv("XDG_CONFIG_HOME", folder.Native().c_str(), 1);
    Look(isometric);
    arena->Fit(false);
    const kxOpenGLCamera saved = arena->GetCamera();
    arena->SaveViewer();

    Open();
    // A digit key held down chooses the place to load from. Nothing is there for 3, so the new
    // arena keeps its initial view.
    ASSERT_TRUE(RunWhileServingWindows("xdotool mousemove 100 100 keydown 3"));
    arena->LoadViewer();
    EXPECT_EQ(GetLookAt(), kxLookAt()) << "nothing was saved under 3";
    ASSERT_TRUE(RunWhileServingWindows("xdotool keyup 3"));
    arena->LoadViewer();
    EXPECT_EQ(GetLookAt(), saved.GetLookAt());
    EXPECT_EQ(arena->GetCamera().GetProjectionMatrix(), saved.GetProjectionMatrix());

    arena->Resize(300, 400);
    arena->LoadViewer();
    const Matrix projection = arena->GetCamera().GetProjectionMatrix();
    // The window is now higher than wide, so the loaded projection must be adapted to keep the
    // scale equal in both directions.
    EXPECT_NEAR(projection(0, 0) * 300, projection(1, 1) * 400, 1e-3);

    // One senseless number makes the whole saved view unusable; LoadViewer then leaves the top
    // view in place.
    misc::kxWinRegParamStorage(L"KX", L"Velmora", L"ViewerSettings").SetFloat(L"Top", NAN);
    Look(top);
    arena->LoadViewer();
    EXPECT_EQ(GetLookAt().up, top.up);
}

TEST_F(Navigation, ViewCubeTurnsTheViewByClicksAndFasterByDrags)
{
    arena->ShowCoordinateCross(true);
    kxViewCube& cube = arena->GetViewCube();
    kxViewCubeInputHandler mouse(&cube);
    const auto press = [&](const Point3d& onCube)
    {
        Look(isometric);
        // The frame is drawn first, so that the cube is shown in the view in which its point is
        // projected.
        Shoot();
        const Point2d pixel = cube.ProjectPoint(onCube);
        // ProjectPoint counts y from the bottom, the mouse from the top.
        const platform::Point point{int(pixel.x), height - int(pixel.y)};
        mouse.OnMouseMove(point, 0);
        mouse.OnLeftButtonDown(point, 1);
        return point;
    };
    // The cube reaches from 0 to 1 on each axis, so (0.5, 0, 0.5) is the middle of its front face.
    // The corner (1, 1, 0) lies towards (1, 1, -1) as seen from the middle of the cube.
    for (const auto& [onCube, direction] : {std::pair<Point3d, Point3d>{{0.5f, 0, 0.5f}, front.direction},
                                            {{1, 0.5f, 0.5f}, right.direction},
                                            {{0.5f, 0.5f, 1}, top.direction},
                                            {{1, 1, 0}, {1, 1, -1}}})
    {
        mouse.OnLeftButtonUp(press(onCube), 0);
        EXPECT_THAT(GetBack(), IsNear(direction.GetNormalized(), 1e-5));
    }

    press({0.5f, 0.5f, 1});
    mouse.OnMouseMove({}, 1);
    Look(front);
    arena->Rotate(22.5, 0, 0);
    mouse.OnLeftButtonUp({}, 0);
    // After the front view has been turned by 22.5, the release of the drag must leave the view
    // from the top and the cube unpressed.
    EXPECT_THAT(GetBack(), IsNear(top.direction, 1e-5));
    EXPECT_FALSE(cube.IsPressed());
    EXPECT_MESSAGE(kxViewCube::GetFaceView(6), "Invalid cube side.");
}

} // namespace
} // namespace mmedia
