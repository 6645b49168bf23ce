/*
 * Checks ray and shape casts in two ways: against results worked out by hand, and on random bodies
 * against the library's own distance query. For the latter, MovingDistance carries an object along
 * the path of the cast and measures how far it is from the one that stands still. A hit must have
 * distance 0 where the cast says and a gap just before it; a miss must leave a gap at the nearest
 * point of the path. The random tests also demand a least number of hits, so that they can't pass
 * on misses alone.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

#include <limits>

using model::Vector;

namespace
{

/// The distance of two objects of which the second moves. Along a straight line it has no maximum but
/// at the ends, so the least distance is found by thirds.
class MovingDistance
{
public:
    MovingDistance(DT_Object* still, DT_Object* moving, const Vector& source, const Vector& target)
        : m_still(still), m_moving(moving), m_source(source), m_target(target)
    {
    }

    // Moves the object and leaves it there, so its position after a call is the one asked for
    // last.
    double At(double parameter) const
    {
        Triple points[2];
        DT_SetPosition(m_moving, Triple(m_source + (m_target - m_source) * parameter));
        return DT_GetClosestPair(m_still, m_moving, farthest, points[0], points[1]);
    }
    double FindLeast() const
    {
        double from = 0;
        double to = 1;
        // Each round keeps two thirds of the range, so 60 rounds leave about 3e-11 of it. If both
        // thirds are equally far, the least distance lies between them or is the same at both, and
        // either part may go.
        for (int i = 0; i < 60; ++i)
        {
            const double third = (to - from) / 3;
            if (At(from + third) < At(to - third))
                to -= third;
            else
                from += third;
        }
        return At((from + to) / 2);
    }

private:
    DT_Object* m_still;
    DT_Object* m_moving;
    Vector m_source;
    Vector m_target;
};

/// Casts a ray at the body and tells whether it hits.
bool ExpectFirstHit(const Body& body, const Triple& source, const Triple& target)
{
    // A single point at its own origin, so the distance of the probe is that of the ray's point.
    const Handle<DT_Shape> point(DT_NewPoint(Triple()));
    const Handle<DT_Object> probe(DT_CreateObject(nullptr, point.get()));
    const MovingDistance distance(body.object.get(), probe.get(), source, target);
    double parameter = 0;
    Triple normal;
    if (!DT_ObjectRayCast(body.object.get(), source, target, 1, &parameter, normal))
    {
        EXPECT_GT(distance.FindLeast(), 0);
        return false;
    }
    EXPECT_LT(distance.At(parameter), 1e-6);
    // A little earlier the ray must still be outside. At a parameter of 0.001 this steps back by
    // only 1e-6 of the way, so for such early hits the bound is -1 instead of 0.
    EXPECT_GT(distance.At(parameter * 0.999), parameter > 1e-3 ? 0 : -1);
    // A ray that starts inside hits at 0 and has no normal to check.
    if (parameter > 0)
    {
        // Nothing of the solid lies beyond the plane across the normal.
        const Vector hit = Vector(source) + (Vector(target) - Vector(source)) * parameter;
        EXPECT_NEAR(double(Length(Vector(normal))), 1, 1e-9);
        // For a ball of radius 2 at the origin, hit at (-2, 0, 0) with the normal (-1, 0, 0), both
        // sides are 2.
        EXPECT_LT(body.solid(normal), Dot(normal, hit) + 1e-5);
    }
    return true;
}

struct Passage
{
    // The part of the mesh that is passed. Entry and exit are fractions of the way from source to
    // target.
    std::uint32_t element;
    double entry;
    double exit;
};

std::int32_t Keep(void* passages, void*, std::uint32_t element, double entry, double exit)
{
    static_cast<std::vector<Passage>*>(passages)->push_back({element, entry, exit});
    // With 0 the cast goes on: the scene cast below gets all four of its passages through this
    // function.
    return 0;
}

} // namespace

TEST(RayCast, HasClosedForms)
{
    const Handle<DT_Shape> sphere(DT_NewSphere(2));
    const Handle<DT_Shape> box(DT_NewBox(2, 2, 2));
    const Handle<DT_Object> ball(DT_CreateObject(nullptr, sphere.get()));
    const Handle<DT_Object> cube(DT_CreateObject(nullptr, box.get()));
    // The margin must not count for rays. From y = 5 to 0 the cube's face at y = 1 is hit at (5 -
    // 1) / 5 = 0.8; with the margin it would be 0.7.
    DT_SetMargin(cube.get(), 0.5);
    // The ball of radius 2 is met at x = -2, after 8 of 20, so at 0.4. A maximum of 0.3 ends the
    // ray before that. Starting inside gives parameter 0 and a zero normal, even for a ray without
    // length.
    const struct
    {
        DT_Object* object;
        Triple source;
        Triple target;
        double maximum;
        double expected; ///< negative for none
        Triple normal;
    } cases[] = {
        {ball.get(), {-10, 0, 0}, {10, 0, 0}, 1, 0.4, {-1, 0, 0}},
        {ball.get(), {-10, 0, 0}, {10, 0, 0}, 0.3, -1, {}},
        {ball.get(), {-10, 3, 0}, {10, 3, 0}, 1, -1, {}},
        {ball.get(), {-10, 0, 0}, {-20, 0, 0}, 1, -1, {}},
        {ball.get(), {1, 0, 0}, {20, 0, 0}, 1, 0, {0, 0, 0}},
        {ball.get(), {1, 0, 0}, {1, 0, 0}, 1, 0, {0, 0, 0}},
        {cube.get(), {0, 5, 0}, {0, 0, 0}, 1, 0.8, {0, 1, 0}},
        {cube.get(), {0.2, 0.3, 3}, {0.4, 0.1, -1}, 1, 0.5, {0, 0, 1}},
    };
    for (const auto& [object, source, target, maximum, expected, normal] : cases)
    {
        // The 7 is no possible result. After a miss it must still be there.
        double parameter = 7;
        Triple hitNormal(7, 7, 7);
        EXPECT_EQ(DT_ObjectRayCast(object, source, target, maximum, &parameter, hitNormal), expected >= 0);
        EXPECT_NEAR(parameter, expected >= 0 ? expected : 7, 1e-6);
        EXPECT_LT(expected >= 0 ? double(Length(Vector(hitNormal) - Vector(normal))) : 0, 1e-3);
    }
}

TEST(RayCast, ReachesTheSurfaceOfEveryKind)
{
    Random random(10);
    int hits = 0;
    for (int i = 0; i < 3000 && !testing::Test::HasFailure(); ++i)
    {
        // The kinds take turns, so each of the 15 gets 200 of the 3000 rays.
        const int kind = i % BodyMaker::kindCount;
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kind]);
        Body body = BodyMaker::Make(random, kind, [&] { return random.Number(0.5, 3); });
        body.Place(RandomRotation(random), {});
        const auto from = random.Point3d<double>(10);
        // The body stands at the origin and the target is drawn from a smaller range than the
        // source, so many rays hit.
        const auto to = random.Point3d<double>(3);
        hits += ExpectFirstHit(body, Triple(from.x, from.y, from.z), Triple(to.x, to.y, to.z));
    }
    EXPECT_GT(hits, 500);
}

TEST(RayCast, IsRightOnWholeCoordinates)
{
    Random random(12);
    const int count = GetCaseCount(6000);
    const auto castOne = [&](int i)
    {
        const Body body = MakeWhole(random, i % BodyMaker::kindCount);
        const auto point = [&]
        { return Triple(random.Integer(-12, 12), random.Integer(-12, 12), random.Integer(-12, 12)); };
        // Drawn in a statement of its own, so that the source surely comes before the target.
        const Triple source = point();
        return ExpectFirstHit(body, source, point());
    };
    // The hits of both accuracies count, so this asks for a tenth of all casts.
    EXPECT_GT(RunAtTwoAccuracies(count, castOne), count / 5);
}

TEST(ShapeCast, TellsWhereAnObjectIsPassed)
{
    const Handle<DT_Shape> box(DT_NewBox(2, 2, 2));
    const Handle<DT_Shape> point(DT_NewPoint(Triple()));
    const Handle<DT_Object> cube(DT_CreateObject(nullptr, box.get()));
    std::vector<Passage> passages;
    // The cube reaches from -1 to 1. On the way from -3 to 3 the point enters after 2 of 6 and
    // leaves after 4 of 6.
    EXPECT_EQ(DT_ObjectShapeCast(cube.get(), point.get(), nullptr, Triple(-3, 0, 0), Triple(3, 0, 0), Keep, &passages),
              1u);
    ASSERT_EQ(passages.size(), 1u);
    EXPECT_NEAR(passages[0].entry, 1.0 / 3, 1e-6);
    EXPECT_NEAR(passages[0].exit, 2.0 / 3, 1e-6);

    Random random(11);
    const auto castOne = [&](int)
    {
        const int kind = random.Integer(0, BodyMaker::kindCount - 1);
        const int movingKind = random.Integer(0, BodyMaker::kindCount - 1);
        SCOPED_TRACE(std::string(BodyMaker::kinds[movingKind]) + " past " + BodyMaker::kinds[kind]);
        const auto size = [&] { return random.Number(0.5, 3); };
        Body still = BodyMaker::Make(random, kind, size);
        Body moving = BodyMaker::Make(random, movingKind, size);
        still.Place(RandomRotation(random), {});
        moving.Place(RandomRotation(random), {});
        float matrix[16];
        // Read while the moving body stands at the origin; distance.At moves it later. The cast
        // thus gets only the turn from the matrix and the place from source and target.
        DT_GetMatrixf(moving.object.get(), matrix);
        const auto from = random.Point3d<double>(12);
        const auto to = random.Point3d<double>(12);
        const Triple source(from.x, from.y, from.z);
        const Triple target(to.x, to.y, to.z);
        const MovingDistance distance(still.object.get(), moving.object.get(), source, target);

        // The matrix is in single precision.
        constexpr double tolerance = 1e-5;
        // The list is shared by all cases, and the first passage below must be that of this one.
        passages.clear();
        if (DT_ObjectShapeCast(still.object.get(), moving.shape.get(), matrix, source, target, Keep, &passages) == 0)
        {
            EXPECT_GT(distance.FindLeast(), -tolerance);
            return false;
        }
        const auto [element, entry, exit] = passages[0];
        EXPECT_LT(distance.At(entry), tolerance);
        EXPECT_LT(distance.At(exit), tolerance);
        // Both solids are convex, so if they touch at entry and exit they also touch in between.
        EXPECT_LT(distance.At((entry + exit) / 2), tolerance);
        // Just outside the passage there must be a gap. Near the ends of the path the step would
        // leave it, so the check is skipped there.
        EXPECT_TRUE(entry < 0.01 || distance.At(entry - 0.01) > 0);
        EXPECT_TRUE(exit > 0.99 || distance.At(exit + 0.01) > 0);
        return true;
    };
    const int count = GetCaseCount(2000);
    EXPECT_GT(RunAtTwoAccuracies(count, castOne), count / 4);
}

TEST(SceneCast, FindsTheNearestObjectAndEveryElementOnTheWay)
{
    const Handle<DT_Scene> scene(DT_CreateScene());
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    std::vector<Handle<DT_Object>> objects;
    int clients[5] = {0, 1, 2, 3, 4};
    // By reference, because the cast returns these addresses and the tests compare them.
    for (int& client : clients)
    {
        objects.emplace_back(DT_CreateObject(&client, sphere.get()));
        DT_SetPosition(objects.back().get(), Triple(10.0 * client, 0, 0));
        DT_AddObject(scene.get(), objects.back().get());
    }

    // Three upright sheets between the spheres 1 and 2.
    const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
    for (const double x : {13.0, 14.0, 15.0})
    {
        DT_Begin();
        // The corners lie at z = -1, -1 and 2, so the x axis goes through the inside of each
        // sheet.
        for (const double y : {-1.0, 1.0, 0.0})
            DT_Vertex(Triple(x, y, y == 0 ? 2 : -1));
        DT_End();
    }
    DT_EndComplexShape();
    int sheets = 5;
    const Handle<DT_Object> sheetObject(DT_CreateObject(&sheets, mesh.get()));
    DT_AddObject(scene.get(), sheetObject.get());

    double parameter = 0;
    Triple normal;
    const auto cast = [&](void* ignored, double from, double to)
    { return DT_RayCast(scene.get(), ignored, Triple(from, 0, 0), Triple(to, 0, 0), 1, &parameter, normal); };
    // Sphere 1 begins at x = 9, after 4 of 40. Without it the sheet at 13 is nearest, after 8 of
    // 40.
    EXPECT_EQ(cast(nullptr, 5, 45), &clients[1]);
    EXPECT_NEAR(parameter, 0.1, 1e-6);
    EXPECT_EQ(cast(&clients[1], 5, 45), &sheets);
    EXPECT_NEAR(parameter, 0.2, 1e-6);
    EXPECT_NEAR(normal[0], -1, 1e-6);
    // From the other side the sheet at 15 comes first, after 3 of 13.
    EXPECT_EQ(cast(nullptr, 18, 5), &sheets);
    EXPECT_NEAR(parameter, 3.0 / 13, 1e-6);
    // The way from 2 to 8 lies in the gap between the spheres 0 and 1, which end at 1 and begin at
    // 9.
    EXPECT_EQ(cast(nullptr, 2, 8), nullptr);

    const Handle<DT_Shape> small(DT_NewSphere(0.25));
    std::vector<Passage> passages;
    EXPECT_EQ(DT_ShapeCast(scene.get(), small.get(), nullptr, Triple(12, 0, 0), Triple(22, 0, 0), Keep, &passages), 4u);
    // Sorted by entry, so that the checks don't depend on the order of the callbacks. The sphere
    // 2, entered at 0.675, comes last.
    std::sort(passages.begin(), passages.end(), [](const Passage& a, const Passage& b) { return a.entry < b.entry; });
    ASSERT_EQ(passages.size(), 4u);
    for (std::uint32_t i = 0; i < 3; ++i)
    {
        EXPECT_EQ(passages[i].element, i);
        // The small sphere touches the sheet at 13 from 12.75 to 13.25, which is 0.075 to 0.125 of
        // the way from 12 to 22. The next sheets follow at steps of 0.1.
        EXPECT_NEAR(passages[i].entry, 0.075 + 0.1 * i, 1e-6);
        EXPECT_NEAR(passages[i].exit, 0.125 + 0.1 * i, 1e-6);
    }
    EXPECT_EQ(DT_ShapeCast(scene.get(), mesh.get(), nullptr, Triple(), Triple(9, 9, 9), Keep, &passages), 0u)
        << "a mesh can't be moved";
}

TEST(Cast, APointThatPassesOrEndsInATriangleMeetsIt)
{
    const Handle<DT_Shape> shape(DT_NewComplexShape(nullptr));
    for (const Triple& corner : {Triple(0, 0, 0), Triple(10, 0, 0), Triple(0, 10, 0)})
        DT_Vertex(corner);
    DT_End();
    DT_EndComplexShape();
    const Handle<DT_Object> triangle(DT_CreateObject(nullptr, shape.get()));
    const Handle<DT_Shape> point(DT_NewPoint(Triple()));
    const auto expectPassage = [&](const Triple& source, const Triple& target)
    {
        // The triangle lies in the plane z = 0, so this is where the path crosses it. From z = 0.1
        // to -4.3 that is 0.1 / 4.4, about 0.023.
        double at = source.values[2] / (source.values[2] - target.values[2]);
        const auto check = [](void* expected, void*, std::uint32_t, double entry, double exit)
        {
            // Neither the point nor the triangle has any thickness, so entry and exit fall
            // together.
            EXPECT_LE(entry, exit);
            EXPECT_NEAR(entry, *static_cast<double*>(expected), 1e-5);
            EXPECT_NEAR(exit, *static_cast<double*>(expected), 1e-5);
            return 0;
        };
        EXPECT_EQ(DT_ObjectShapeCast(triangle.get(), point.get(), nullptr, source, target, check, &at), 1u);
        EXPECT_TRUE(DT_ObjectRayCast(triangle.get(), source, target, 1, nullptr, nullptr));
    };
    expectPassage({1, 1, 0.1}, {1, 1, -4.3});
    Random random(9);
    for (int i = 0; i < GetCaseCount(3000) && !HasFailure(); ++i)
    {
        // Both coordinates are at most 5, so their sum is at most 10 and the place is in the
        // triangle, at the outermost on its long edge.
        const model::Vector through{random.Number(0, 5), random.Number(0, 5), 0};
        const model::Vector way{random.Number(-3, 3), random.Number(-3, 3), random.Number(0.1, 5)};
        // The source lies at least 0.1 above the plane and the target never above it, so the
        // division for the crossing is never by 0. Every third path ends in the triangle itself,
        // at parameter 1.
        expectPassage(Triple(through + way), Triple(through - way * (i % 3 == 0 ? 0 : random.Number(0, 9))));
    }
}
