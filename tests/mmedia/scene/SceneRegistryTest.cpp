/*
 * Checks how a scene keeps its objects, mostly through the arena of the fixture: an object enters
 * alone or under a group name, then counts in the draw list and the bounding box until it is
 * removed. Drawing gives each object a display list, which the tests follow by its id in the draw
 * list or by the pixels it leaves. The last test sets up a plain scene of its own, which borrows
 * the arena's rendering context.
 */
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "mmedia/scene/view/SceneMath.h"

#include "support/ArenaTest.h"
#include "support/Exceptions.h"

namespace mmedia
{
namespace
{

using SceneRegistry = ArenaTest;
using Box = cadcam::kxBox<float>;

TEST_F(SceneRegistry, GroupsOwnTheirMembersAndLeaveTogether)
{
    kx3dGraphicObject* first = NewShape(Box({}, 2, 2, 2));
    // The option is cut out of the name wherever it stands, so "pa" and "rt" join to "part". The
    // first member settles the options of its group: the one in the second name is cut out too,
    // but has no effect.
    arena->AddGraphicObject(first, L"pa__Can_Show_Labels__rt", L"a");
    arena->AddGraphicObject(NewShape(Box({10, 0, 0}, 2, 2, 2)), L"part__Should_Smooth_Angle__", L"b");
    EXPECT_EQ(arena->GetGroupName(first), L"part");
    EXPECT_TRUE(arena->GetGroupFrame(L"part").CanShowLabels);
    EXPECT_FALSE(arena->GetGroupFrame(L"part").ShouldSmoothAngle);

    const kxAutoPointer kept(NewShape(Box({0, 20, 0}, 2, 2, 2)));
    // The refused object is not taken in, so it can be added again below, this time without a
    // group.
    EXPECT_MESSAGE(arena->AddGraphicObject(kept.Get(), L"part", L"a"), "graphicObjectId already present");
    EXPECT_EQ(arena->GetDrawList().size(), 2u);
    arena->AddGraphicObject(kept.Get(), {});
    EXPECT_EQ(arena->GetBoundingBox(), BoundingBox({-1, -1, -1}, {11, 21, 1}));

    // Taking out one member takes the whole group along: three entries become one.
    arena->RemoveGraphicObject(first, true);
    ASSERT_EQ(arena->GetDrawList().size(), 1u);
    EXPECT_TRUE(arena->GetGroups().empty());
    EXPECT_EQ(arena->GetBoundingBox(), kept->GetBoundingBox());
    arena->RemoveGraphicObject(kept.Get(), true);
    EXPECT_EQ(arena->GetBoundingBox(), BoundingBox({}, {}));
}

TEST_F(SceneRegistry, ReplacedGroupLeavesNoDeadObjectBehind)
{
    Add(NewShape(Box({-50, 0, 0}, 20, 20, 20)), L"part");
    kxGraphicObjectGroup members;
    kxOpenGLScene::AddGroupMember(members, kxAutoPointer(NewShape(Box({50, 0, 0}, 20, 20, 20))), L"new");
    arena->AddContainer(members, L"part");
    // The replaced box stood left of the middle, so if it were still drawn, the ink would begin
    // there.
    EXPECT_GT(GetInkBox(Shoot(), paper).left, width / 2);
}

TEST_F(SceneRegistry, ListIsCompiledOnceAndSharedWhileThePropertiesStay)
{
    struct Counting : kx3dShapeGraphic<float>
    {
        using kx3dShapeGraphic::kx3dShapeGraphic;
        void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override
        {
            ++visits;
            kx3dShapeGraphic::AcceptVisitor(visitor);
        }
        int visits = 0;
    } box(kxAutoPointer(new Box), 0.1f);
    arena->AddGraphicObject(&box, {});
    // The same object may stand in the list twice. Both entries share one display list, so two
    // pictures cost one visit.
    arena->AddGraphicObject(&box, {});
    Shoot();
    Shoot();
    EXPECT_EQ(box.visits, 1);

    const GLuint list = arena->GetDrawList()[1].DisplayList;
    arena->RemoveGraphicObject(&box, false);
    // One entry still uses the list, so it must outlive the removal of the other.
    EXPECT_TRUE(glIsList(list));
    // A changed property makes the compiled list stale, and the next drawing visits the object
    // once more.
    box.GetProperties().SetColor({1, 0, 0});
    EXPECT_FALSE(arena->GetDisplayListCache()->IsCompiled(&box));
    arena->RecompileAndDraw();
    EXPECT_EQ(box.visits, 2);

    const GLuint newList = arena->GetDrawList()[0].DisplayList;
    arena->RemoveAllGraphicObjects(false);
    EXPECT_FALSE(glIsList(newList));
}

TEST_F(SceneRegistry, ObjectThatCannotBeCompiledCostsNothingElse)
{
    const kxAutoPointer torus(NewShape(cadcam::kxClosedTorus<float>()));
    EXPECT_MESSAGE(arena->AddGraphicObject(torus, L"ring"), "Not implemented yet");
    Add(NewShape(Box()));
    EXPECT_NE(At(Shoot(), {}), paper);
    EXPECT_EQ(arena->GetGroups().size(), 1u);
}

TEST_F(SceneRegistry, PlainSceneStacksTransformationsInItsOwnContextOnly)
{
    kxOpenGLScene scene;
    scene.SetRenderingContext(arena->GetRenderingContext());
    scene.ResetTransformation();
    scene.PushTranslation({1, 2, 3});
    scene.PushRotation({0, 0, 1}, 90);
    scene.PushScale(2, 2, 2);
    // The last transformation pushed is the first to act: (1, 0, 0) is scaled to (2, 0, 0), turned
    // to (0, 2, 0) and moved to (1, 4, 3).
    EXPECT_EQ(Transformed({1, 0, 0}, scene.GetModelViewMatrix()), Point3d(1, 4, 3));
    scene.PopTransformation();
    EXPECT_EQ(Transformed({1, 0, 0}, scene.GetModelViewMatrix()), Point3d(1, 3, 3));

    Matrix projective;
    // In OpenGL's column order this element belongs to the bottom row, which is 0, 0, 0, 1 in a
    // matrix without perspective.
    projective[11] = 0.5f;
    scene.LoadTransformation(projective.values);
    EXPECT_MESSAGE(scene.Draw(true), "Unsupported model view matrix values");

    platform::RestoreCurrentGL({});
    EXPECT_MESSAGE(scene.Draw(true), "Critical error - rendering context has changed !");
}

} // namespace
} // namespace mmedia
