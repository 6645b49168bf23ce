/*
 * Checks how the arena turns a pixel into a point, a group or a segment of the scene. Shapes of
 * known size are added, fixed pixels are asked for, and the answers are compared with coordinates
 * worked out from the view. Unless Look turns it, the view is from above at two pixels a unit,
 * with the origin at pixel 200, 150 and rows counted downwards, so x = 50 is column 300.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"

#include "support/ArenaTest.h"

namespace mmedia
{
namespace
{

using Picking = ArenaTest;
using Box = cadcam::kxBox<float>;

TEST_F(Picking, FindsTheSurfaceUnderAndBesideThePixel)
{
    for (const bool isMultisampled : {false, true})
    {
        Open(isMultisampled);
        arena->ShowCoordinateCross(true);
        Add(NewShape(Box({0, 0, -20}, 100, 100, 10)));
        kx3dGraphicObject* glass = Add(NewShape(Box({20, 20, 7}, 20, 20, 10), {1, 1, 1}, 0.5f));
        Add(new kxMeshGraphic(ToMesh(MakeCube<float>({-40, -40, 0}, 20))));

        for (const Point3d& point : {Point3d(-10, 30, -15), Point3d(25, 15, 12), Point3d(-30, -25, 20)})
        {
            // The points lie on the tops of the slab, the glass and the cube, and on whole pixels
            // (25, 15 is pixel 250, 120), so rounding loses nothing.
            arena->PickRotationalCenterAt(int(std::lround(Locate(point).x)), int(std::lround(Locate(point).y)));
            EXPECT_LE((arena->GetRotationCenter() - point).Length(), 0.02) << point.z;
        }
        EXPECT_EQ(glass->GetProperties().GetMaterial().Transparency.Value, 0.5f);

        Point3d point;
        // The slab ends at column 300. From 303 a reach of 5 pixels gets to 298, which is x = 49;
        // from 306 it only gets to 301 and finds nothing.
        EXPECT_FALSE(arena->PickDepthPoint(303, 150, point));
        ASSERT_TRUE(arena->FindDepthPointNear(303, 150, point, 5));
        EXPECT_NEAR(point.x, 49, 0.01);
        EXPECT_FALSE(arena->FindDepthPointNear(306, 150, point, 5));
        const Point2d onCube = arena->GetViewCube().ProjectPoint({0.5f, 0.5f, 1});
        EXPECT_FALSE(arena->PickSurfacePoint(int(onCube.x), height - int(onCube.y), point));

        const kxScenePickRay ray = arena->GetPickRay(200, 100);
        EXPECT_FALSE(ray.Label.empty());
        EXPECT_TRUE(ray.Line.GetEndPoint().IsTolerantEqual({0, 25, -15}, 0.02f));
    }
}

TEST_F(Picking, PointsOnSlantedFacesLieOnThemAndUnderThePixel)
{
    for (const bool isMultisampled : {false, true})
    {
        Open(isMultisampled);
        Add(NewShape(Box({}, 60, 60, 60)));
        for (const Point3d& direction : {Point3d(1, -1, 1), Point3d(-1, 2, 3), Point3d(3, 1, -2)})
        {
            Look({direction, {0, 0, 1}});
            arena->RenderForDepthPick();
            int hits = 0;
            for (int y = 50; y < 250; y += 13)
                for (int x = 100; x < 300; x += 13)
                {
                    Point3d point;
                    if (!arena->PickDepthPoint(x, y, point))
                        continue;
                    EXPECT_LE((Locate(point) - Point2d(float(x), float(y))).Length(), 0.02);
                    std::array reach{std::abs(point.x), std::abs(point.y), std::abs(point.z)};
                    // Sorted, the last value is the distance of the face that was hit, 30 for this
                    // box. A second value close to 30 means a pixel near an edge.
                    std::ranges::sort(reach);
                    // A pixel on an edge shows two faces.
                    if (reach[1] > 27.5)
                        continue;
                    ++hits;
                    ASSERT_NEAR(reach[2], 30, 0.02) << x << ", " << y << (isMultisampled ? " smoothed" : "");
                }
            // Of 16 by 16 pixels enough must hit, or the checks above would pass by missing the
            // box.
            EXPECT_GT(hits, 70);
        }
    }
}

TEST_F(Picking, NamesTheNearestGroupAtTheCursor)
{
    Add(NewShape(Box({0, 0, 0}, 20, 20, 20)), L"near")->SetTransformation(MakeTranslationMatrix(Point3d(50, 0, 30)));
    Add(NewShape(Box({30, 0, 0}, 100, 60, 10)), L"far");
    for (const auto& [x, name] : {std::pair{300, L"near"}, {200, L"far"}, {50, L""}, {900, L""}})
    {
        // The pointer moves in screen coordinates, where the view starts at 40, 30: row 150
        // becomes 180.
        ASSERT_TRUE(RunWhileServingWindows("xdotool mousemove " + std::to_string(40 + x) + " 180"));
        EXPECT_EQ(arena->PickGroupAtCursor(), name);
    }
    // The group counts here although "near" hides it.
    EXPECT_TRUE(arena->IsGroupAtPixel(300, 150, L"far"));
    EXPECT_FALSE(arena->IsGroupAtPixel(200, 150, L"near"));
}

TEST_F(Picking, HitTestGivesTheSegmentWithItsNearerEndFirst)
{
    using PolyLine = cadcam::kx3dPolyLine<float>;
    struct Path : kx3dGraphicObjectBase
    {
        explicit Path(const PolyLine& line) : kx3dGraphicObjectBase(kxAutoPointer(new PolyLine(line))) {}
        void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.VisitAbsentKind(*this); }
    };
    Add(new Path(PolyLine({{0, 0, 0}, {40, 0, 0}, {40, 40, 0}})))
        ->SetTransformation(MakeTranslationMatrix(Point3d(10, 0, 0)));
    Point3d start, end;
    // Pixel 306, 80 is the point 53, 35. That is nearer to the end at y = 40, so this end comes
    // first although the path runs towards it.
    ASSERT_TRUE(arena->HitTest(306, 80, start, end));
    EXPECT_EQ(std::pair(start, end), std::pair(Point3d(50, 40, 0), Point3d(50, 0, 0)));
    EXPECT_FALSE(arena->HitTest(330, 80, start, end));

    Add(NewShape(Box({50, 35, 20}, 30, 30, 10)));
    EXPECT_FALSE(arena->HitTest(306, 80, start, end)) << "hidden now";

    // More hits than the selection buffer holds.
    PolyLine zigzag;
    // 3000 points make 2999 segments, all on the stretch from x = 0 to 1 at the picked pixel, but
    // the result stops at 2500.
    for (int i = 0; i < 3000; ++i)
        zigzag.GetPoints().emplace_back(i % 2, 0, 0);
    EXPECT_EQ(arena->PickSegments(200, 150, zigzag, {}, 10, 0xFFFFFFFF).size(), 2500u);
}

} // namespace
} // namespace mmedia
