/*
 * Checks the parts of a scene that can be judged by their numbers alone: cameras, materials,
 * lights, containers, arcs, creases and timers. The tests share no state. A camera is judged by
 * where its projection puts a corner of the visible volume, which should be a corner of the cube
 * from -1 to 1.
 */
#include "cadcam/geometry/space/kx3dPoint.h"
#include "mmedia/scene/compiler/MeshDrawing.h"
#include "mmedia/scene/objects/kx3dArcGraphic.h"
#include "mmedia/scene/objects/kxContainerObject.h"
#include "mmedia/scene/support/Timers.h"
#include "mmedia/scene/view/SceneMath.h"

#include "cadcam/mesh/kxTMeshVNorm.h"
#include "support/ArenaTest.h"
#include "support/Exceptions.h"

#include <numbers>

namespace mmedia
{
namespace
{

TEST(Camera, KeepsTheShorterSideOfItsVolumeInAnyViewport)
{
    // The camera starts 20 wide and 10 high around (10, 5). The shorter side stays 10 and the
    // longer one follows the viewport, so 400 by 800 gives 10 by 20. An empty viewport counts as a
    // square.
    for (const auto& [viewport, volume] : {std::pair<Point2d, Point2d>{{400, 400}, {10, 10}},
                                           {{800, 400}, {20, 10}},
                                           {{400, 800}, {10, 20}},
                                           {{0, 0}, {10, 10}}})
    {
        kxOpenGLCamera camera({}, 0, 20, 0, 10, -1, 1);
        camera.AdaptToViewport(viewport.x, viewport.y);
        EXPECT_EQ(Point2d(camera.GetLeft(), camera.GetBottom()), Point2d(10, 5) - volume / 2);
        EXPECT_TRUE(Transformed(Point3d(Point2d(10, 5) + volume / 2, -1), camera.GetProjectionMatrix())
                        .IsTolerantEqual({1, 1, 1}, 1e-6f));
    }
}

TEST(Camera, PerspectiveAndFrustumMapTheirFarCornerToTheCubes)
{
    // At the far distance 10, half of the right angle gives a half height of 10, and the aspect of
    // 2 a half width of 20.
    kxOpenGLCamera camera({}, std::numbers::pi_v<float> / 2, 2, 1, 10);
    EXPECT_TRUE(Transformed({20, 10, -10}, camera.GetProjectionMatrix()).IsTolerantEqual({1, 1, 1}, 1e-5f));
    // The sides are given at the near distance 1 and grow tenfold up to the far one: right 2
    // becomes 20 and bottom 1 becomes 10, hence the -1 for y.
    camera.SetFrustum(0, 2, 1, 3, 1, 10);
    EXPECT_TRUE(Transformed({20, 10, -10}, camera.GetProjectionMatrix()).IsTolerantEqual({1, -1, 1}, 1e-5f));
    // The two points differ by a single step of a float, too little to give a direction of view.
    EXPECT_MESSAGE(camera.SetLookAt({{0, 0, 5}, {0, 0, 5.0000005f}, {0, 1, 0}}),
                   "Unsupported model view matrix values");
}

TEST(Appearance, RefusesValuesOutOfRangeAndComparesWithinTolerance)
{
    kxGraphicObjectProperties a, b;
    // The first value is the next float above 1. NAN is neither below 0 nor above 1, so a check
    // for those two cases would let it pass.
    for (const float wrong : {1.0000001f, -0.1f, NAN})
        EXPECT_THROW(a.GetMaterial().SetTransparency(wrong), misc::kxRangeException<float>);
    a.GetMaterial().DiffuseColor[0] += 5e-7f;
    // The name of a texture has no part in the comparison.
    a.GetMaterial().Texture.SetName(L"ignored");
    EXPECT_TRUE(a == b);
    a.GetMaterial().DiffuseColor[0] += 2e-6f;
    EXPECT_FALSE(a == b);

    kxOpenGLLight light;
    EXPECT_MESSAGE(light.GetSpotCutoff(), "Spot mode is not turned on by SetSpotOn");
    light.SetSpotOn(true);
    EXPECT_THROW(light.SetSpotCutoff(90.5), misc::kxRangeException<float>);
}

TEST(Container, WidensFlatMembersAndRefusesDynamicOnes)
{
    struct Dynamic : kxContainerObject
    {
        bool IsDynamic() const override { return true; }
    };
    kxContainerObject container;
    container.AddObject(kxAutoPointer(NewGeometry(cadcam::kx3dPoint<float>(100, 0, -50))));
    // A point has a flat box, which is widened by a thousandth of each coordinate: 0.1 around 100,
    // 0.05 around -50 and nothing around 0.
    EXPECT_TRUE(container.GetBoundingBox().min.IsTolerantEqual({99.9f, 0, -50.05f}, 1e-4f));
    EXPECT_TRUE(container.GetBoundingBox().max.IsTolerantEqual({100.1f, 0, -49.95f}, 1e-4f));
    EXPECT_MESSAGE(container.AddObject(kxAutoPointer(new Dynamic)), "Can't add dynamic graphic object");
    EXPECT_EQ(container.GetMembers().size(), 1u);
}

TEST(ArcGraphic, RunsFromEndToEndInEqualChords)
{
    const kxAutoPointer arc(
        new cadcam::kx3dArc<float>({}, {10, 0, 0}, {0, 10, 0}, {0, 0, 2}, {10, 0, 0}, {0, 10, 0}, 1e-4f));
    for (int direction = 0; direction < 2; ++direction, arc->Reverse())
    {
        // A chord over the angle a strays from the circle by 10 * (1 - cos(a / 2)). For 0.1 that
        // allows about 0.283, so the quarter of 1.571 needs six chords, which have seven points.
        const auto points = kx3dArcGraphic<float>(arc, 0.1f).GetPolyLine().GetPoints();
        ASSERT_EQ(points.size(), 7u);
        EXPECT_TRUE(points.front().IsTolerantEqual(arc->GetStartPoint(), 1e-4f));
        EXPECT_TRUE(points.back().IsTolerantEqual(arc->GetEndPoint(), 1e-4f));
    }
    // A tolerance above the diameter of 20 leaves no line at all.
    EXPECT_TRUE(kx3dArcGraphic<float>(arc, 21).GetPolyLine().GetPoints().empty());
}

TEST(MeshDrawing, FindsTheCreasesOfAMeshByItsOwnNormals)
{
    const cadcam::kxTMeshVNorm<float> cube(ToMesh(MakeCube<float>({5000, 0, -7000}, 10)), 20);
    const EdgeFlags creases = FindCreaseEdges(cube, 1e-6f, 20);
    for (std::size_t triangle = 0; triangle < 12; ++triangle)
        for (std::size_t edge = 0; edge < 3; ++edge)
        {
            // The edges of the cube are 10 long, while the diagonals that split its faces measure
            // about 14.1 and lie in a flat face, so they are no creases.
            const Point3d side =
                cube.GetTrianglePoint(triangle, edge) - cube.GetTrianglePoint(triangle, (edge + 1) % 3);
            EXPECT_EQ(creases[triangle][edge], side.Length() == 10);
        }
}

TEST(Timers, AccumulateOnlyOnceStarted)
{
    kxAccumulatingTimer timer;
    EXPECT_EQ(timer.AddElapsed(), 0);
    timer.Start();
    EXPECT_GT(GetCpuClockMHz(), 100u);
    const double first = timer.AddElapsed();
    EXPECT_GT(first, 0);
    // AddElapsed measures from Start each time and does not begin anew, so the total of two calls
    // is at least twice the first.
    EXPECT_GE(timer.AddElapsed(), first);
    EXPECT_GE(timer.GetTotal(), 2 * first);
}

} // namespace
} // namespace mmedia
