/*
 * Misuses the C interface on purpose and checks that it answers with null, zero or nothing done.
 * CallEverything passes bad handles and numbers through the functions while floating-point
 * exceptions are trapped. Other tests destroy things in use, give meshes impossible corners and
 * change the scene from within its own callback. The last ones make memory allocations fail
 * through failingAllocation, to show that a failure is visible to the caller, that a ray still
 * finds the nearest object and that queries allocate nothing.
 */
#include "Bodies.h"
#include "support/FailingAllocation.h"
#include "support/Traps.h"

#include <gtest/gtest.h>

#include <limits>
#include <stdexcept>
#include <thread>

namespace
{

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double infinite = std::numeric_limits<double>::infinity();

/// Every function once, with these handles and numbers, by a host that traps floating-point exceptions.
void CallEverything(DT_Shape* shape, DT_Object* object, DT_Scene* scene, DT_RespTable* table, DT_VertexBase* base,
                    BP_Scene* boxes, BP_Proxy* proxy, double number, const double* point)
{
    double matrix[16];
    std::fill(matrix, matrix + 16, number);
    float matrixf[16];
    // Narrowing 1e300 to a float overflows, so the matrices are filled before the traps are set.
    std::fill(matrixf, matrixf + 16, float(number));
    const Traps traps;

    for (const double accuracy : {number, 0.0, -1.0, 1.0})
        DT_SetAccuracy(accuracy);
    for (const double tolerance : {number, 0.0, -1.0, 1e-40})
        DT_SetTolerance(tolerance);
    // Callers pass shape as null or already destroyed. A live one could be hulled and placed, and
    // the nullptr expected here and from DT_CreateObject would be wrong.
    for (DT_Shape* made :
         {DT_NewBox(1, number, 1), DT_NewCone(number, 1), DT_NewCylinder(1, number), DT_NewBarrel(number, 1),
          DT_NewDisk(number), DT_NewSphere(number), DT_NewEllipsoid(1, 1, number), DT_NewPoint(point),
          DT_NewLineSegment(point, point), DT_NewHull(shape, shape), DT_NewMinkowski(shape, nullptr)})
        EXPECT_EQ(made, nullptr);
    EXPECT_EQ(DT_CreateObject(nullptr, shape), nullptr);

    DT_SetPosition(object, point);
    DT_SetOrientation(object, matrix);
    const double nowhere[4] = {0, 0, 0, 0};
    DT_SetOrientation(object, nowhere);
    DT_SetScaling(object, point);
    DT_SetMatrixd(object, matrix);
    DT_SetMatrixf(object, matrixf);
    DT_SetMatrixd(object, nullptr);
    DT_GetMatrixd(object, matrix);
    DT_GetMatrixf(object, nullptr);
    DT_SetMargin(object, number);
    DT_SetMarginNonuniform(object, point);
    DT_GetBBox(object, nullptr, nullptr);

    Triple out;
    double parameter = 0;
    const auto onPassage = [](void*, void*, std::uint32_t, double, double) -> std::int32_t { return 0; };
    const auto onRay = [](void*, void*, const double*, const double*, double*) { return true; };
    const auto onBox = [](void*, void*, const double*, const double*) -> std::int32_t { return 1; };
    // A limit that is NaN must not pass for a distance: a result above 1e150 says that no pair was
    // found.
    EXPECT_GT(DT_GetClosestPair(object, object, notANumber, out, nullptr), 1e150);
    EXPECT_FALSE(DT_ObjectRayCast(object, point, point, 1, &parameter, nullptr));
    EXPECT_EQ(DT_ObjectShapeCast(object, shape, matrixf, point, point, onPassage, nullptr), 0u);
    EXPECT_EQ(DT_RayCast(scene, nullptr, point, point, number, nullptr, out), nullptr);
    EXPECT_EQ(DT_ShapeCast(scene, shape, nullptr, point, point, nullptr, nullptr), 0u);

    // No response class was generated in the tables passed in, so 0 and 1000 both name classes
    // that don't exist.
    DT_SetResponseClass(table, object, 1000);
    DT_ClearResponseClass(table, object);
    DT_AddDefaultResponse(table, nullptr, DT_RESPONSE_SIMPLE, nullptr);
    DT_AddClassResponse(table, 1000, Ignore, DT_RESPONSE_SIMPLE, nullptr);
    DT_AddPairResponse(table, 0, 1000, Ignore, DT_RESPONSE_SIMPLE, nullptr);
    DT_AddDefaultResponse(table, Ignore, 77, nullptr);
    DT_RemoveDefaultResponse(table, nullptr);
    DT_RemoveClassResponse(table, 1000, Ignore);
    DT_RemovePairResponse(table, 1000, 0, Ignore);
    DT_CallResponse(table, object, object, nullptr);

    DT_AddObject(scene, nullptr);
    // The object is put in and taken out again, so the scene is empty when DT_Test is asked below,
    // and 0 is the right count for a live scene as well.
    DT_AddObject(scene, object);
    DT_RemoveObject(scene, object);
    DT_SetSafetyDistance(scene, point);
    DT_EnableEarlyOut(scene);
    DT_DisableEarlyOut(scene);
    EXPECT_EQ(DT_Test(scene, table), 0u);
    EXPECT_EQ(DT_Test(scene, nullptr), 0u);

    DT_ChangeVertexBase(base, nullptr);
    DT_VertexUnsafe(point, nullptr);
    DT_VertexIndicesUnsafe(3, nullptr, GetUnsafeThreadBuffer());
    DT_EndUnsafe(nullptr);
    DT_EndPolytope();
    DT_EndComplexShape();

    EXPECT_EQ(BP_CreateProxy(boxes, nullptr, point, point), nullptr);
    BP_SetBBox(proxy, point, point);
    BP_SetBBox(proxy, Triple(1, 1, 1), Triple(0, 0, 0));
    BP_DestroyProxy(nullptr, proxy);
    EXPECT_EQ(BP_RayCast(boxes, onRay, nullptr, point, point, nullptr), nullptr);
    EXPECT_EQ(BP_BoxCast(boxes, onBox, nullptr, point, point, point, point), nullptr);
    BP_SetSceneSafetyMargin(boxes, point);
    BP_GetSceneSafetyMargin(proxy, nullptr);
    BP_SceneHasSafetyMargin(proxy);
}

// One live thing of each sort. Members are initialised in the order of their declaration, so shape
// has to stand before object and boxes before proxy.
struct World
{
    Handle<DT_Shape> shape{DT_NewSphere(1)};
    Handle<DT_Object> object{DT_CreateObject(nullptr, shape.get())};
    Handle<DT_Scene> scene{DT_CreateScene()};
    Handle<DT_RespTable> table{DT_CreateRespTable()};
    Handle<DT_VertexBase> base{DT_NewVertexBase(nullptr, 0)};
    Handle<BP_Scene> boxes{BP_CreateScene(nullptr, nullptr, nullptr)};
    BP_Proxy* proxy = BP_CreateProxy(boxes.get(), nullptr, Triple(), Triple());
};

} // namespace

TEST(Misuse, OfHandlesAndNumbersDoesNothing)
{
    CallEverything(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, notANumber, nullptr);

    World world;
    DT_SetPosition(world.object.get(), Triple(1, 2, 3));
    // 1e300 is finite but overflows when squared, so a check for NaN and infinity alone would let
    // it through.
    for (const double number : {notANumber, infinite, -infinite, 1e300})
    {
        const Triple point(0, number, 0);
        // Without the shape: it is one that may be hulled and placed.
        CallEverything(nullptr, world.object.get(), world.scene.get(), world.table.get(), world.base.get(),
                       world.boxes.get(), world.proxy, number, point);
    }
    Triple low;
    Triple high;
    // The unit ball was put at (1, 2, 3) before the bad calls. Its box still has to begin at 1 - 1
    // = 0 in x and end at 3 + 1 = 4 in z, so a call that moved or widened it there would show.
    DT_GetBBox(world.object.get(), low, high);
    EXPECT_EQ(low[0], 0);
    EXPECT_EQ(high[2], 4);

    // Handles that are still known to be destroyed.
    DT_Shape* shape = world.shape.release();
    DT_Object* object = world.object.release();
    DT_Scene* scene = world.scene.release();
    DT_RespTable* table = world.table.release();
    DT_VertexBase* base = world.base.release();
    BP_Scene* boxes = world.boxes.release();
    // The second round deletes what the first has already destroyed. The shape goes first although
    // the object was made from it.
    for (int i = 0; i < 2; ++i)
    {
        DT_DeleteShape(shape);
        DT_DestroyObject(object);
        DT_DestroyScene(scene);
        DT_DestroyRespTable(table);
        DT_DeleteVertexBase(base);
        BP_DestroyScene(boxes);
    }
    CallEverything(shape, object, scene, table, base, boxes, world.proxy, notANumber, Triple(notANumber, 0, 0));
}

TEST(Misuse, DestroyingWhatIsInUseTakesItOut)
{
    Handle<DT_Shape> sphere(DT_NewSphere(1));
    Handle<DT_Object> a(DT_CreateObject(nullptr, sphere.get()));
    Handle<DT_Object> b(DT_CreateObject(nullptr, sphere.get()));
    Handle<DT_Object> c(DT_CreateObject(nullptr, sphere.get()));
    Handle<DT_Scene> scene(DT_CreateScene());
    const Handle<DT_RespTable> table(DT_CreateRespTable());
    // The number isn't kept: the first class of a table is taken to be 0, which the objects get
    // below.
    DT_GenResponseClass(table.get());
    DT_AddDefaultResponse(table.get(), Ignore, DT_RESPONSE_SIMPLE, nullptr);
    for (DT_Object* object : {a.get(), b.get(), c.get()})
    {
        DT_SetResponseClass(table.get(), object, 0);
        DT_AddObject(scene.get(), object);
    }
    sphere.reset();
    // Three balls in one place make 3 pairs, and they still do after the handle of their shape has
    // gone. Without b one pair is left.
    EXPECT_EQ(DT_Test(scene.get(), table.get()), 3u);
    b.reset();
    EXPECT_EQ(DT_Test(scene.get(), table.get()), 1u);
    scene.reset();
    DT_SetPosition(a.get(), Triple(1, 0, 0));
    Triple points[2];
    // a has moved by 1 while both radii are 1, so the balls still overlap. The objects have to
    // work on without the scene they were in.
    EXPECT_EQ(DT_GetClosestPair(a.get(), c.get(), farthest, points[0], points[1]), 0);
}

TEST(Misuse, OfMeshesLeavesOutWhatCannotBe)
{
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    const Handle<DT_Object> ball(DT_CreateObject(nullptr, sphere.get()));
    const auto countContacts = [&](DT_Shape* mesh)
    {
        const Handle<DT_Shape> owner(mesh);
        const Handle<DT_Object> object(DT_CreateObject(nullptr, mesh));
        EXPECT_NE(object, nullptr);
        return Meeting(object.get(), ball.get()).Test();
    };

    DT_Shape* empty = DT_NewComplexShape(nullptr);
    // A shape can't be placed before it is ended. Once ended it can, even without corners, and
    // then it touches nothing.
    EXPECT_EQ(DT_CreateObject(nullptr, empty), nullptr) << "not finished";
    DT_EndComplexShape();
    EXPECT_EQ(countContacts(empty), 0u);
    DT_Shape* pointless = DT_NewPolytope(nullptr);
    DT_EndPolytope();
    EXPECT_EQ(countContacts(pointless), 0u);

    // Four attempts at a polygon go in: one with no corner, one with NaN among its corners, one
    // that names corner 99 and one with a count of 0. Between them they may give just one contact
    // with the ball.
    DT_Shape* mesh = DT_NewComplexShape(nullptr);
    DT_Begin();
    DT_End();
    for (const double x : {0.0, notANumber, 0.5})
        DT_Vertex(Triple(x, 0, 0));
    DT_End();
    const std::uint32_t beyond[3] = {0, 1, 99};
    DT_VertexIndices(3, beyond);
    DT_VertexIndices(0, nullptr);
    DT_EndComplexShape();
    EXPECT_EQ(countContacts(mesh), 1u);

    // A hull that is built while a mesh is open takes nothing from it.
    DT_Shape* outer = DT_NewComplexShape(nullptr);
    DT_Vertex(Triple(0, 0, 0));
    DT_Vertex(Triple(1, 0, 0));
    const Handle<DT_Shape> inner(DT_NewPolytope(nullptr));
    DT_Vertex(Triple(9, 9, 9));
    DT_EndPolytope();
    // With the inner hull ended, corners have to go to the outer mesh again. This one completes
    // the triangle begun above, which touches the ball with its corner at the origin.
    DT_Vertex(Triple(0, 1, 0));
    DT_End();
    DT_EndComplexShape();
    EXPECT_EQ(countContacts(outer), 1u);
}

TEST(Misuse, OfTheSceneWithinItsCallbacksEndsWell)
{
    struct Game
    {
        Handle<DT_Shape> shape{DT_NewSphere(1)};
        Handle<DT_Scene> scene{DT_CreateScene()};
        Handle<DT_RespTable> table{DT_CreateRespTable()};
        std::vector<Handle<DT_Object>> objects;
        int calls = 0;
        std::function<void(Game&)> play;
    };
    // Runs one test in which each contact calls play, then a second in which play does nothing,
    // and returns both counts. The second shows what the first has left of the scene and whether
    // it still works.
    const auto run = [](const std::function<void(Game&)>& play)
    {
        Game game;
        game.play = play;
        DT_GenResponseClass(game.table.get());
        const auto callback = [](void* data, void*, void*, const DT_CollisionRecord*) -> std::int32_t
        {
            auto& played = *static_cast<Game*>(data);
            ++played.calls;
            played.play(played);
            return 0;
        };
        DT_AddDefaultResponse(game.table.get(), callback, DT_RESPONSE_SIMPLE, &game);
        for (int i = 0; i < 4; ++i)
        {
            game.objects.emplace_back(DT_CreateObject(nullptr, game.shape.get()));
            DT_SetResponseClass(game.table.get(), game.objects.back().get(), 0);
            DT_AddObject(game.scene.get(), game.objects.back().get());
        }
        const std::uint32_t count = DT_Test(game.scene.get(), game.table.get());
        EXPECT_EQ(count, std::uint32_t(game.calls));
        game.play = [](Game&) {};
        game.calls = 0;
        return std::pair(count, DT_Test(game.scene.get(), game.table.get()));
    };

    using Counts = std::pair<std::uint32_t, std::uint32_t>;
    // Four balls in one place make 6 pairs. An exception thrown in the callback must not cut the
    // test short, so both tests count 6.
    EXPECT_EQ(run([](Game&) { throw std::runtime_error("not for the library"); }), Counts(6, 6));
    EXPECT_EQ(run([](Game& game) { game.objects.clear(); }), Counts(1, 0));
    EXPECT_EQ(run([](Game& game) { game.scene.reset(); }), Counts(1, 0));
    EXPECT_EQ(run([](Game& game) { game.table.reset(); }), Counts(1, 0));
    // Object 0 is part of 3 of the 6 pairs. One of them is reported before it is removed, then
    // come the 3 pairs of the others, which gives 4. The second test finds those 3.
    EXPECT_EQ(run([](Game& game) { DT_RemoveObject(game.scene.get(), game.objects[0].get()); }), Counts(4, 3));
    // The count of 3 also requires that the first pair reported is not one with object 3. Once
    // that is moved away, the 3 pairs of objects 0, 1 and 2 remain in both tests.
    EXPECT_EQ(run([](Game& game) { DT_SetPosition(game.objects[3].get(), Triple(9, 9, 9)); }), Counts(3, 3));
    EXPECT_EQ(run([](Game& game) { EXPECT_EQ(DT_Test(game.scene.get(), game.table.get()), 0u); }), Counts(6, 6));
    EXPECT_EQ(run([](Game& game) { DT_RemoveDefaultResponse(game.table.get(), nullptr); }), Counts(6, 6));
}

TEST(Misuse, WithoutMemoryNothingIsMissedSilently)
{
    const int failures = ForEachFailingAllocation(
        []
        {
            const Handle<DT_Scene> scene(DT_CreateScene());
            const Handle<DT_RespTable> table(DT_CreateRespTable());
            const std::uint32_t all = DT_GenResponseClass(table.get());
            DT_AddDefaultResponse(table.get(), Ignore, DT_RESPONSE_SIMPLE, nullptr);

            const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
            for (int i = 0; i < 20; ++i)
            {
                for (const double x : {0.0, 1.0, 2.0})
                    DT_Vertex(Triple(x * i, x * x, i));
                DT_End();
            }
            DT_EndComplexShape();
            const Handle<DT_Shape> hull(DT_NewPolytope(nullptr));
            // The hull winds around the third axis, where each triangle of the mesh has its first
            // corner, so the two shapes overlap.
            for (int i = 0; i < 50; ++i)
                DT_Vertex(Triple(std::sin(i), std::cos(i), i));
            DT_EndPolytope();
            const Handle<DT_Object> a(DT_CreateObject(nullptr, mesh.get()));
            const Handle<DT_Object> b(DT_CreateObject(nullptr, hull.get()));
            for (DT_Object* object : {a.get(), b.get()})
            {
                DT_SetResponseClass(table.get(), object, all);
                DT_AddObject(scene.get(), object);
            }
            const std::uint32_t count = DT_Test(scene.get(), table.get());

            // Either all was made, and then the collisions are found, or the caller can see that it wasn't.
            const bool complete = failingAllocation >= 0;
            // failingAllocation falls below 0 once the planned failure has happened. While it
            // hasn't, the scene is whole, and a count of 0 would be a lost collision.
            EXPECT_TRUE(!complete || count > 0);
            // Objects that could be made have to be usable even if something else failed: their
            // distance is still exactly 0.
            if (a != nullptr && b != nullptr)
            {
                Triple points[2];
                EXPECT_EQ(DT_GetClosestPair(a.get(), b.get(), farthest, points[0], points[1]), 0);
            }
        });
    EXPECT_GT(failures, 50);
}

TEST(Misuse, WithoutMemoryARayStillFindsTheNearestObject)
{
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    const Handle<DT_Scene> scene(DT_CreateScene());
    std::vector<Handle<DT_Object>> objects;
    int clients[20];
    for (int i = 0; i < 20; ++i)
    {
        objects.emplace_back(DT_CreateObject(&clients[i], sphere.get()));
        // The shift by 7 makes the order along the ray differ from the order of adding. Client 13
        // gets (13 + 7) % 20 = 0 and stands at x = 0, the nearest to a ray that starts at -9.
        DT_SetPosition(objects.back().get(), Triple(3.0 * ((i + 7) % 20), 0, 0));
        DT_AddObject(scene.get(), objects.back().get());
    }
    // A thread of its own has no memory left over from other casts.
    std::thread(
        [&]
        {
            const int failures = ForEachFailingAllocation(
                [&]
                {
                    double parameter = 0;
                    EXPECT_EQ(
                        DT_RayCast(scene.get(), nullptr, Triple(-9, 0, 0), Triple(90, 0, 0), 1, &parameter, nullptr),
                        &clients[13]);
                });
            EXPECT_GT(failures, 0);
        })
        .join();
}

TEST(Queries, NeedNoMemory)
{
    Random random(13);
    const Handle<DT_Shape> surface(DT_NewComplexShape(nullptr));
    for (int i = 0; i < 300; ++i)
    {
        const auto vertex = random.Point3d<double>(3);
        DT_Vertex(Triple(vertex.x, vertex.y, vertex.z));
        if (i % 3 == 2)
            DT_End();
    }
    DT_EndComplexShape();
    const Handle<DT_Object> mesh(DT_CreateObject(nullptr, surface.get()));
    const auto askAll = [&](const Body& body, std::vector<Meeting>& meetings)
    {
        double parameter = 0;
        Triple points[2];
        std::uint32_t answers = 0;
        for (Meeting& meeting : meetings)
            answers += meeting.Test();
        answers += DT_GetClosestPair(mesh.get(), body.object.get(), farthest, points[0], points[1]) == 0;
        answers += DT_ObjectRayCast(mesh.get(), Triple(-9, 0, 0), Triple(9, 1, 1), 1, &parameter, points[0]);
        return answers;
    };
    for (int kind = 0; kind < BodyMaker::kindCount; ++kind)
    {
        SCOPED_TRACE(BodyMaker::kinds[kind]);
        const Body body = BodyMaker::Make(random, kind, [&] { return random.Number(1, 3); });
        // The meetings are made beforehand, since setting one up may allocate while asking it may
        // not.
        std::vector<Meeting> meetings;
        for (const std::int32_t type : {DT_RESPONSE_SIMPLE, DT_RESPONSE_WITNESSED, DT_RESPONSE_DEPTH})
            meetings.emplace_back(mesh.get(), body.object.get(), type);
        const std::uint32_t expected = askAll(body, meetings);
        // At 0 the next allocation would fail and change the number, so still finding 0 after the
        // questions proves that none was made. The value -1 turns this off again before the next
        // body is built.
        failingAllocation = 0;
        const std::uint32_t answers = askAll(body, meetings);
        EXPECT_EQ(failingAllocation, 0);
        failingAllocation = -1;
        EXPECT_EQ(answers, expected);
    }
}
