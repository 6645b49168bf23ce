/*
 * Draws graphic objects in the arena and checks the colours of the resulting pictures. The tests
 * add objects, take a picture and read the pixel at which a model point appears, or the box around
 * all that was drawn. An object that has had its turn is hidden, so that the next can be judged
 * alone in the same arena; where state must not carry over, a new arena is opened. They cover
 * position, lighting, the order of transparent surfaces, textures, and what hooks and object axes
 * add to the scene.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "mmedia/scene/appearance/kxGLReflectionTexture.h"
#include "mmedia/scene/appearance/kxTextureImage.h"
#include "mmedia/scene/objects/kxContainerObject.h"
#include "mmedia/scene/objects/kxOrderedPntCloudGraphic.h"

#include "support/ArenaTest.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

namespace mmedia
{
namespace
{

using namespace cadcam;
using SceneDrawing = ArenaTest;

/// Of a grey surface that no light reaches.
constexpr int unlit = 41;

// Makes 4 lines of 5 points each, 10 units apart, stored line by line as the cloud's dimensions
// demand; the two lists of directions have one entry per line and one per position. The caller
// gets a bare pointer and has to hand it to an owner.
kxOrderedPntCloudGraphic* NewGrid(bool along, bool across, std::uint16_t step = 1)
{
    std::vector<Point3d> points;
    for (int line = 0; line < 4; ++line)
        for (int position = 0; position < 5; ++position)
            points.emplace_back(10 * position, 10 * line, 0);
    const Point3d z(0, 0, 1);
    const kxAutoPointer grid(new kxTOrderedPntCloud<float>(4, 5, points, std::vector(4, z), std::vector(5, z)));
    return new kxOrderedPntCloudGraphic(grid, step, 20, along, across);
}

TEST_F(SceneDrawing, EveryKindIsDrawnWhereItStands)
{
    auto* container = new kxContainerObject;
    container->AddObject(kxAutoPointer(NewShape(kxSphere<float>({}, 5))));
    container->AddObject(kxAutoPointer(NewGeometry(kx3dLine<float>({0, 0, 0}, {30, 20, 0}))));
    const std::pair<kx3dGraphicObject*, BoundingBox> cases[] = {
        {NewShape(kxBox<float>({10, 0, 0}, 40, 20, 10, {0, 0, 1}, 90)), {{0, -20, 0}, {20, 20, 0}}},
        {NewShape(kxSphere<float>({5, 5, 0}, 20)), {{-15, -15, 0}, {25, 25, 0}}},
        {NewShape(kxCylinder<float>({0, 0, 0}, 10, {-30, 0, 0})), {{-30, -10, 0}, {0, 10, 0}}},
        {NewShape(kxCylinder<float>({0, 0, 5}, 10, {0, 0, -5})), {{-10, -10, 0}, {10, 10, 0}}},
        {NewShape(kxTruncatedCone<float>({0, 0, 0}, 5, {0, 30, 0}, 15)), {{-15, 0, 0}, {15, 30, 0}}},
        {NewShape(kxCone<float>({0, 0, 0}, 15, {0, -20, 0})), {{-15, -20, 0}, {15, 0, 0}}},
        {NewGeometry(kx3dPoint<float>(7, 9, 0)), {{7, 9, 0}, {7, 9, 0}}},
        {NewGeometry(kx3dPolyLine<float>({{0, 0, 0}, {20, 5, 0}, {10, 30, 0}})), {{0, 0, 0}, {20, 30, 0}}},
        {NewGeometry(kx3dArc<float>({}, {20, 0, 0}, {-20, 0, 0}, {0, 0, -1}, {20, 0, 0}, {-20, 0, 0}, 1e-4f)),
         {{-20, -20, 0}, {20, 0, 0}}},
        {new kxMeshGraphic(ToMesh(MakeCube<float>({-5, 0, 0}, 25))), {{-5, 0, 0}, {20, 25, 0}}},
        {NewGrid(false, false, 2), {{0, 0, 0}, {40, 20, 0}}},
        {NewGrid(true, false), {{0, 0, 0}, {40, 30, 0}}},
        {NewGrid(false, true), {{0, 0, 0}, {40, 30, 0}}},
        {container, {{-5, -5, 0}, {30, 20, 0}}}};

    // The scene's matrix and each object's own one must both take effect: together they shift the
    // expected box by (30, -20).
    arena->SetSceneMatrixB(MakeTranslationMatrix(Point3d(0, -20, 0)));
    for (const auto& [object, box] : cases)
    {
        // Hidden objects stay in the list, so its length tells which case failed.
        SCOPED_TRACE(arena->GetDrawList().size());
        object->SetTransformation(MakeTranslationMatrix(Point3d(30, 0, 0)));
        Add(object);
        const platform::Rect ink = GetInkBox(Shoot(), paper);
        const Point2d low = Locate(box.min + Point3d(30, -20, 0)), high = Locate(box.max + Point3d(30, -20, 0));
        // Pixel rows count downwards, so the smaller y of the model belongs to the bottom of the
        // ink.
        EXPECT_NEAR(ink.left, low.x, 2);
        EXPECT_NEAR(ink.bottom, low.y, 2);
        EXPECT_NEAR(ink.right, high.x, 2);
        EXPECT_NEAR(ink.top, high.y, 2);
        object->SetShown(false);
    }
    const kxAutoPointer<kx3dGraphicObject> both(NewGrid(true, true));
    EXPECT_MESSAGE(arena->AddGraphicObject(both, L"both"), "Not supported");
}

TEST_F(SceneDrawing, CubesShowThreeShadesAndRoundBodiesAreLit)
{
    Look(standardView::isometric);
    // Swapping two corners reverses the winding of each triangle. Lighting must not depend on it,
    // so this cube has to pass the same checks as the proper one.
    auto insideOut = MakeCube<float>({-20, -20, -20}, 40);
    for (auto& triangle : insideOut.triangles.Change())
        std::swap(triangle.points[0], triangle.points[1]);
    kx3dGraphicObject* const cubes[] = {new kxMeshGraphic(ToMesh(MakeCube<float>({-20, -20, -20}, 40))),
                                        new kxMeshGraphic(ToMesh(insideOut)), NewShape(kxBox<float>({}, 40, 40, 40))};
    for (kx3dGraphicObject* cube : cubes)
    {
        Add(cube);
        const platform::Picture frame = Shoot();
        const int right = At(frame, {20, 5, 0})[0], front = At(frame, {5, -20, 0})[0], top = At(frame, {5, 0, 20})[0];
        // The steps add up: right is above 61, front above 81 and top above 96, so no face is left
        // with the shade of an unlit one.
        EXPECT_GT(right, unlit + 20);
        EXPECT_GT(front, right + 20);
        EXPECT_GT(top, front + 15);
        cube->SetShown(false);
    }

    Add(NewShape(kxSphere<float>({-35, -35, 0}, 30)));
    Add(NewShape(kxCylinder<float>({35, 35, -20}, 25, {35, 35, 20})));
    const platform::Picture frame = Shoot();
    // The second place lies 28.3 units to the side of the centre as seen from this view, close to
    // the rim at 30, where the surface turns away from the viewer.
    EXPECT_GT(At(frame, {-35, -35, 0})[0], At(frame, {-15, -15, 0})[0] + 60);
    EXPECT_GT(At(frame, {35, 35, 20})[0], 150);
    EXPECT_GT(At(frame, {35, 10, 0})[0], 130);
}

TEST_F(SceneDrawing, MeshShowsItsOutlineAndOnRequestItsSides)
{
    kxMeshArrays<float> arrays;
    // At two pixels per unit, 0.25 is half a pixel, which puts the lower edge on the middle of a
    // pixel row.
    AddTriangle<float>(arrays, {{{0, 0.25f, 0}, {50, 0.25f, 0}, {0, 50, 0}}});
    auto* triangle = new kxMeshGraphic(ToMesh(arrays));
    triangle->GetProperties().SetFaceOrientationVisible(true);
    Add(triangle);
    const platform::Picture front = Shoot();
    EXPECT_THAT(At(front, {10, 10, 0}), IsColor(0, 204, 0));
    EXPECT_THAT(At(front, {10, 0.25f, 0}), IsColor(0, 0, 0));
    // From below, the same triangle shows its other side, in red instead of green.
    Look(standardView::bottom);
    EXPECT_THAT(At(Shoot(), {10, 10, 0}), IsColor(204, 0, 0));
}

TEST_F(SceneDrawing, TransparentBoxBlendsOverAnOpaqueOneAddedLater)
{
    // The boxes overlap from x = -10 to 10, the transparent one on top. It is added first, so
    // drawing in the order of adding would not let the red one show through.
    Add(NewShape(kxBox<float>({20, 0, 20}, 60, 40, 10), {0, 1, 0}, 0.5f));
    Add(NewShape(kxBox<float>({-20, 0, 0}, 60, 40, 10), {1, 0, 0}));
    const platform::Picture frame = Shoot();
    const Pixel red = At(frame, {-30, 0, 0}), green = At(frame, {30, 0, 0});
    EXPECT_GT(red[0], 200);
    EXPECT_GT(green[1], 120);
    // Each of its two faces lets half through.
    const auto through = [&](int channel) { return green[channel] + (red[channel] - paper[channel]) / 4; };
    EXPECT_THAT(At(frame, {}), IsColor(through(0), through(1), through(2)));
}

TEST_F(SceneDrawing, NearestOfTransparentObjectsCoversTheOthers)
{
    Add(NewShape(kxBox<float>({}, 30, 30, 2), {1, 0, 0}, 0.2f));
    // Also where its middle is farther from the eye.
    for (const float aside : {0, 80})
    {
        kx3dGraphicObject* near = Add(NewShape(kxBox<float>({aside, 0, 5}, 170, 40, 2), {0, 1, 0}, 0.2f));
        const Pixel both = At(Shoot(), {});
        EXPECT_GT(both[1], 200);
        // Two green faces let 0.2 * 0.2 = 0.04 of the red through, far below this limit. Red drawn
        // last would exceed it.
        EXPECT_LT(both[0], 60 + highlight);
        near->SetShown(false);
    }
}

TEST_F(SceneDrawing, TransparentBodyIsSeenInALargerOneAboutTheSameCentre)
{
    // Both bodies share this centre, so its distance from the eye can't decide which is drawn
    // first.
    const Point3d center(12.3f, -7.1f, 4.7f);
    const auto add = [&](float size, const RgbColor& color)
    { Add(NewShape(kxBox<float>(center, size, size, size), color, 0.2f)); };
    // Neither the order of adding nor the view may matter.
    for (const bool isInnerFirst : {true, false})
    {
        Open();
        if (isInnerFirst)
            add(30, {1, 0, 0});
        add(33, {0, 1, 0});
        if (!isInnerFirst)
            add(30, {1, 0, 0});
        for (const StandardView& view : {standardView::top, standardView::left, standardView::isometric})
        {
            Look(view);
            const Pixel inside = At(Shoot(), center);
            // Here the inner body has to outweigh the one around it, though the outer faces are
            // nearer to the eye.
            EXPECT_GT(inside[0], inside[1] + 60);
        }
    }
}

TEST_F(SceneDrawing, TransparentBodiesShowTheirLitNearSide)
{
    Look(standardView::isometric);
    auto insideOut = MakeCube<float>({-20, -20, -20}, 40);
    for (auto& triangle : insideOut.triangles.Change())
        std::swap(triangle.points[0], triangle.points[1]);
    kx3dGraphicObject* const bodies[] = {new kxMeshGraphic(ToMesh(MakeCube<float>({-20, -20, -20}, 40))),
                                         new kxMeshGraphic(ToMesh(insideOut)), NewShape(kxBox<float>({}, 40, 40, 40)),
                                         NewShape(kxSphere<float>({}, 20)),
                                         NewShape(kxCylinder<float>({0, 0, -20}, 20, {0, 0, 20}))};
    for (kx3dGraphicObject* body : bodies)
    {
        Add(body);
        const platform::Picture opaque = Shoot();
        constexpr float transparency = 0.2f;
        body->GetProperties().GetMaterial().SetTransparency(transparency);
        const platform::Picture frame = Shoot();
        for (const Point3d& place : {Point3d(20, 5, 0), {5, -20, 0}, {5, 0, 20}})
        {
            // The near side contributes 0.8 of its opaque shade, and whatever lies behind adds
            // between 0 and 0.2 * 255 = 51. An opaque 100 thus allows 77 to 134, with 3 for
            // rounding. A far side drawn over the near one could fall outside these bounds.
            const double near = (1 - transparency) * At(opaque, place)[0];
            EXPECT_GE(At(frame, place)[0], near - 3);
            EXPECT_LE(At(frame, place)[0], near + transparency * 255 + 3);
        }
        body->SetShown(false);
    }
}

TEST_F(SceneDrawing, CubeMapsColourAndMirrorSurfacesAlsoInTheNextContext)
{
    const TemporaryFolder folder;
    platform::Picture red(2, 2, 3);
    // The third byte of a pixel is red, as the file is read back as red below.
    for (int i = 0; i < 4; ++i)
        red.pixels[3 * i + 2] = 255;
    ASSERT_TRUE(SavePicture(red, folder("red.bmp"), L"image/bmp"));
    // Each pass opens the arena anew, and the third repeats the first kind of picture, so nothing
    // kept from an earlier context may be relied on.
    for (const bool isReflection : {true, false, true})
    {
        Open();
        auto* container = new kxContainerObject;
        container->AddObject(kxAutoPointer(NewShape(kxBox<float>({-40, 0, 0}, 40, 40, 40))));
        // The material is set on the container, and the box inside it has to take it over.
        kxMaterial& material = container->GetProperties().GetMaterial();
        kxTextureAppearance& picture = isReflection ? material.Reflection : material.Texture;
        picture = {1, 1, 0.5f, 0, 0, 1, misc::kxFileName(folder("red.bmp")), {}};
        Add(container);
        Add(NewShape(kxBox<float>({40, 0, 0}, 40, 40, 40)));
        for (int frame = 0; frame < 12; ++frame)
            arena->Draw(true);
        const platform::Picture frame = Shoot();
        EXPECT_THAT(At(frame, {-40, 0, 0}), IsColor(255, 0, 0, highlight)) << isReflection;
        // The neighbour has no picture of its own and must not pick up the red one.
        EXPECT_GT(At(frame, {40, 0, 0})[1], 200);
        // OpenGL keeps an error until it is asked for, so this one check covers the repeated
        // frames too.
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    }

    std::string file = folder.Read("red.bmp");
    // Byte 23 is the second of the height in a bitmap header, so the height becomes 2 + 256 = 258
    // while the file still holds two rows. Loading must refuse it.
    file[23] = 1;
    folder.Write("boastful.bmp", file);
    EXPECT_FALSE(kxGLReflectionTexture::LoadBitmapFile(folder("boastful.bmp")));
}

TEST_F(SceneDrawing, TexturedObjectShowsItsPictureUpright)
{
    const TemporaryFolder folder;
    ASSERT_TRUE(SavePicture(MakeTestCard(15), folder("card.png"), L"image/png"));
    kxMeshArrays<float> arrays;
    AddTriangle<float>(arrays, {{{0, 0, 0}, {64, 0, 0}, {64, 64, 0}}});
    AddTriangle<float>(arrays, {{{0, 0, 0}, {64, 64, 0}, {0, 64, 0}}});
    const kxAutoPointer square(new kxMeshGraphic(ToMesh(arrays)));
    kxMeshGraphic::EntryList coordinates;
    // One pair for each mesh point, in the order of the points. The second value runs downwards,
    // so the upper edge at y = 64 gets 0.
    for (const Point3d& point : square->GetMesh()->GetPoints())
        coordinates.emplace_back(point.x / 64, 1 - point.y / 64);
    square->SetEntryList(coordinates);
    arena->SetTexturedObject(L"card", square);
    arena->SetObjectTexture(L"card", folder("card.png"), L"");

    const platform::Picture frame = Shoot();
    // The two places lie on either side of the square's diagonal, one in each triangle, and in
    // opposite quarters of the card. A picture upside down or mirrored would swap or miss these
    // colours.
    EXPECT_THAT(At(frame, {16, 48, 0}), IsColor(255, 0, 0));
    EXPECT_THAT(At(frame, {48, 16, 0}), IsColor(0, 128, 0));
    EXPECT_THROW(GetTextureImage(GetTextureImageCache(), {}, folder("card.png"))->MakeColorTransparent(0, 0, 0),
                 misc::kxException);
}

TEST_F(SceneDrawing, HooksDrawArrowsAndObjectsTheirAxes)
{
    struct Arrows : kxSceneDrawHook
    {
        void Update() override {}
        void Draw(kxOpenGLScene& scene) override
        {
            // The arrows are drawn between this call and its counterpart at the end.
            scene.BeginLitDrawing();
            scene.GetArrowDrawer().DrawArrowBetween({-90, 50, 0}, {-30, 50, 0}, {1, 1, 0}, false, 6);
            scene.GetArrowDrawer().DrawRotationGizmo({-60, -60, 0}, {0, 1, 0.3f}, {0, 1, 1}, true, 2);
            scene.EndLitDrawing();
        }
    };
    arena->AddDrawHook(kxAutoPointer(new Arrows));
    kx3dGraphicObject* box = Add(NewShape(kxBox<float>()));
    box->GetProperties().SetAxesVisible(true);
    box->SetTransformation(MakeTranslationMatrix(Point3d(50, 0, 0)));

    const platform::Picture frame = Shoot();
    // Two units beside the axis the head is still hit near its tip, while four units beside the
    // shaft there is only paper.
    EXPECT_THAT(At(frame, {-41, 52, 0}), IsColor(255, 255, 0, 30));
    EXPECT_EQ(At(frame, {-70, 54, 0}), paper);
    EXPECT_THAT(At(frame, {-60, -30, 0}), IsColor(0, 255, 255, 30));
    // The box has been moved to x = 50, so the axes must have moved with it: the place is 8.7
    // units from the object's own origin.
    EXPECT_THAT(At(frame, {58.7f, 0, 0}), IsColor(220, 0, 0, 60)) << "the head of the x arrow, inside the box";
}

} // namespace
} // namespace mmedia
