/*
 * Checks that solid objects made from shapes, meshes, points and lines stand where an
 * independently computed distance puts them, through placing, cloning, grouping and combining.
 * Where positions matter, a distance is worked out in the object's own frame, the point is carried
 * into the world by the placement, and a checker measures it there. Other tests pin down the rules
 * around this: which input is refused, what a group holds and how leaves are named.
 */
#include "Objects.h"

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "solid/adapters/kxCollSolidComplexChecker.h"

#include <gmock/gmock.h>

using collision::CollectLeaves;
using testing::ElementsAre;
using Error = kxSolidAdaptersException;

namespace
{

/// As it is made, then as a clone that has outlived it, moved inside a group inside a group.
void ExpectStandsLike(Random& random, ObjectPointer object, const std::function<double(const Point&)>& distance)
{
    const auto compare = [&](const ObjectPointer& placed, const Matrix& placement)
    {
        for (int i = 0; i < 10; ++i)
        {
            const Point point = random.Point3d<double>(12);
            EXPECT_NEAR(GetDistance(placed, Moved(placement, point)), distance(point), 1e-4);
        }
    };
    compare(object, {});
    const Matrix first = MakeRandomPlacement<double>(random, 1000);
    object = Place(object, first)->Clone();
    // Nothing places the clone before this, so it must have taken over the placement by itself.
    compare(object, first);
    const Matrix second = MakeRandomPlacement<double>(random, 1000, random.Flip());
    // Placing a group hands the placement down through both levels and replaces the one the clone
    // had. Were the two multiplied, the points would have to be moved by second * first.
    compare(Place(MakeGroup({MakeGroup({object})}), second), second);
}

} // namespace

TEST(SolidObject, StandsWhereItsShapeOrMeshStands)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        for (const Sample& sample : MakeSamples(random))
        {
            SCOPED_TRACE(sample.kind);
            ExpectStandsLike(random, Make(*sample.object), sample.distance);
        }
    }
}

TEST(SolidObject, StandsWhereItsPointsAndLinesStand)
{
    Random random(2);
    const Point a(1, 2, 3), b(-4, 5, 1), c(7, -3, 2);
    const kxTPoint2d<double> u(1, 2), v(-4, 5), w(7, -3);
    const auto toPath = [](const Point& first, const Point& second, const Point& third)
    { return [=](const Point& x) { return std::min(ToSegment(x, first, second), ToSegment(x, second, third)); }; };
    const auto ofSpace = [](const auto& geometry) { return factory.CreateFrom3dGeometry(geometry, {}); };
    const auto ofPlane = [](const auto& geometry) { return factory.CreateFrom2dGeometry(geometry, {}); };
    // Geometry with fewer than three points repeats one of them, so a segment with equal ends
    // stands for a point.
    ExpectStandsLike(random, ofSpace(kx3dPoint<double>(a)), toPath(a, a, a));
    ExpectStandsLike(random, ofSpace(kx3dLine<double>(a, b)), toPath(a, b, b));
    ExpectStandsLike(random, ofSpace(kx3dPolyLine<double>({a, b, c})), toPath(a, b, c));
    ExpectStandsLike(random, ofPlane(kx2dPoint<double>(u)), toPath(Point(u), Point(u), Point(u)));
    ExpectStandsLike(random, ofPlane(kx2dLine<double>(u, v)), toPath(Point(u), Point(v), Point(v)));
    ExpectStandsLike(random, ofPlane(kx2dPolyLine<double>({u, v, w})), toPath(Point(u), Point(v), Point(w)));
    // One point makes no segment: such a line is accepted, unlike an empty one, but leaves nothing
    // to measure, hence 3e38f.
    EXPECT_EQ(GetDistance(ofSpace(kx3dPolyLine<double>(std::vector{a})), a), double(3e38f));
}

TEST(SolidObject, PlacesAMeshInsideItAndSharesItWithClones)
{
    Random random(3);
    const Mesh mesh = MakeRandomMesh(random, 20);
    const Matrix local = MakeRandomPlacement<double>(random, 3);
    const ObjectPointer object = factory.CreateFromObject(mesh, local, L"clamp");
    object->SetPartFlags(4);
    const ObjectPointer clone = object->Clone();
    EXPECT_EQ(solid::AsSolidObject(clone).GetShape(), solid::AsSolidObject(object).GetShape());
    EXPECT_EQ(solid::AsSolidObject(clone).GetTransform(), local);
    EXPECT_EQ(clone->GetName(), L"clamp");
    EXPECT_EQ(clone->GetPartFlags(), 4u);
    ExpectStandsLike(random, object, [&](const Point& x) { return ToMesh(Moved(local.GetInverse(), x), mesh); });

    // The expected 3 - 1 = 2 is that of a sphere still centred on the origin, so local, which
    // moves a mesh inside its object, has no effect on a sphere.
    EXPECT_NEAR(GetDistance(factory.CreateFromObject(kxSphere<double>({}, 1), local, {}), {3, 0, 0}), 2, 1e-9);
}

TEST(SolidObject, RefusesWhatWouldTouchNothing)
{
    EXPECT_CODE(Make(Mesh(measures::Units::METRIC)), 10000);
    EXPECT_CODE(factory.CreateFrom2dGeometry(kx2dPolyLine<double>(), {}), 10001);
    EXPECT_CODE(Make(kx3dPolyLine<double>()), 10003);
    EXPECT_MESSAGE(Make(kx3dContour<double>()), L"[SolidObjectCreator]: Geometry objects not implemented yet");
    EXPECT_MESSAGE(solid::kxCollSolidObject().Clone(), L"Accessing KX_NULL pointer");
    EXPECT_CODE(MakeBall({}, -1), Error::invalidObject);
    EXPECT_CODE(MakeBall({NAN, 0, 0}, 1), Error::invalidObject);

    Random random(4);
    Mesh mesh = MakeRandomMesh(random, 3);
    mesh.ChangePoints()[1].y = INFINITY;
    EXPECT_CODE(Make(mesh), Error::invalidObject);
    mesh.ChangeTriangles()[0].points = {99, 0, 0};
    EXPECT_THROW(Make(mesh), misc::kxException);

    const ObjectPointer ball = MakeBall({}, 1);
    EXPECT_CODE(MoveTo(ball, {NAN, 0, 0}), Error::invalidObject);
    // The refused move has left the ball where it was: 3 - 1 = 2.
    EXPECT_NEAR(GetDistance(ball, {3, 0, 0}), 2, 1e-9);
}

TEST(Group, HoldsEveryLeafOnce)
{
    // a and d are equal balls but different objects, and a group tells its leaves apart by object,
    // not by shape.
    const ObjectPointer a = MakeBall({}, 1), b = MakeBall({5, 0, 0}, 1), c = MakeBall({}, 2), d = MakeBall({}, 1);
    const misc::kxAutoPointer group(new collision::kxCollGroup<double>);
    EXPECT_FALSE(group->GetBoundingBox().IsInitialized());
    for (const ObjectPointer& member : {a, MakeGroup({b, c}), d})
        group->AddObject(member);
    // A group is refused as a whole when one of its leaves is already held. The new ball in the
    // last one does not slip in, as the list of leaves below shows.
    for (const ObjectPointer& again : {a, c, MakeGroup({MakeBall({}, 1), b})})
        EXPECT_MESSAGE(group->AddObject(again), L"collision::One can't add objects that are already in the group");
    EXPECT_MESSAGE(group->AddObject({}), L"Accessing KX_NULL pointer");
    EXPECT_THAT(CollectLeaves(group), ElementsAre(a, b, c, d));
    EXPECT_THAT(CollectLeaves(group->Clone()), ElementsAre(a, b, c, d));
    // x runs from -2, the reach of c, to 5 + 1 = 6, that of b, while y lies 2 to either side of
    // the shift of 10.
    EXPECT_EQ(MoveTo(group, {0, 10, 0})->GetBoundingBox(), kx3dBoundingBox<double>({-2, 8, -2}, {6, 12, 2}));

    // b belongs to the nested group and is no direct member, so this removes nothing and raises no
    // error.
    group->RemoveObject(b);
    group->RemoveObject(a);
    EXPECT_THAT(CollectLeaves(group), ElementsAre(b, c, d));
}

TEST(Factory, NumbersTheShapesOfAList)
{
    kx3dShapeList<double> shapes;
    const auto names = [&]
    {
        std::vector<std::string> all;
        for (const ObjectPointer& leaf : CollectLeaves(factory.CreateFromShapeList(shapes, L"Vise")))
            all.push_back(misc::ToStdString(leaf->GetName()));
        return all;
    };
    EXPECT_THAT(names(), ElementsAre());
    shapes.Add(misc::kxAutoPointer(new kxBox<double>));
    EXPECT_THAT(names(), ElementsAre("Vise [shape]"));
    shapes.Add(misc::kxAutoPointer(new kxCone<double>));
    EXPECT_THAT(names(), ElementsAre("Vise [shape 1]", "Vise [shape 2]"));
}

TEST(Factory, CombinesObjectsAsTheyStand)
{
    Random random(5);
    const Matrix turn = MakeRotationMatrix(random.Direction3d<double>(), 50);
    // The shift acts before the turn, so operands placed this way share one rotation and differ
    // only by shifts along the turned axes.
    const auto placed = [&](const ObjectPointer& object, const Point& shift)
    { return Place(object, turn * MakeTranslationMatrix(shift)); };
    const Point centre(1, 2, 3), firstShift(1, 0, 0), secondShift(0, 2, 0);
    for (const Sample& sample : MakeSamples(random))
    {
        SCOPED_TRACE(sample.kind);
        const ObjectPointer ball = placed(MakeBall(centre, 0.5, 3), secondShift);
        if (sample.kind == std::string("mesh"))
        {
            EXPECT_CODE(factory.CreateHull(placed(Make(*sample.object), {}), ball), Error::notConvex);
            continue;
        }
        // Here the ball is turned by 50 degrees and the sample is not, and operands with different
        // rotations are refused.
        EXPECT_CODE(factory.CreateMinkowskiSum(Make(*sample.object), ball), Error::rotated);
        const ObjectPointer sum = factory.CreateMinkowskiSum(placed(Make(*sample.object, 1), firstShift), ball);
        EXPECT_EQ(sum->GetPartFlags(), 3u);
        EXPECT_EQ(sum->GetName(), L"object + object");
        const Point point = random.Direction3d<double>() * 25.0;
        // In the turned frame the sum is the sample grown by 0.5 and moved by the ball's centre
        // and both shifts. Subtracting the radius gives the distance only outside the sum, so the
        // point has to lie far out, here at 25.
        EXPECT_NEAR(GetDistance(sum->Clone(), Moved(turn, point + centre + firstShift + secondShift)),
                    sample.distance(point) - 0.5, 1e-4);
    }

    const ObjectPointer capsule =
        factory.CreateHull(placed(MakeBall(centre, 1), firstShift), placed(MakeBall({}, 1), secondShift));
    for (int i = 0; i < 10; ++i)
    {
        const Point point = random.Direction3d<double>() * 8.0;
        EXPECT_NEAR(GetDistance(capsule, Moved(turn, point)), ToSegment(point, centre + firstShift, secondShift) - 1,
                    1e-4);
    }

    // A disk across x widens a cylinder along z only in y, and lengthens it.
    const ObjectPointer crossed = factory.CreateMinkowskiSum(Make(kxCylinder<double>({0, 0, -1}, 1, {0, 0, 1})),
                                                             Make(kxClosedTorus<double>({-1, 0, 0}, {1, 0, 0}, 5)));
    EXPECT_NEAR(GetDistance(crossed, {10, 0, 0}), 8, 1e-4);
    EXPECT_NEAR(GetDistance(crossed, {0, 0, 10}), 3, 1e-4);
    EXPECT_CODE(factory.CreateHull(MakeGroup({}), crossed), Error::invalidObject);
}

TEST(ComplexChecker, GrowsLeavesWhereTheyStand)
{
    const solid::kxCollSolidComplexChecker checker;
    const ObjectPointer balls = MakeGroup({MakeBall({}, 1), MakeBall({10, 0, 0}, 1)});
    // The sum's second leaf has its centre at (10, 5, 0) and the radius 2, so the third ball
    // touches it up to y = 5 + 2 + 1 = 8.
    EXPECT_TRUE(checker.CheckMinkowskiSum(balls, MakeBall({0, 5, 0}, 1), MakeBall({10, 7.9, 0}, 1)));
    EXPECT_FALSE(checker.CheckMinkowskiSum(balls, MakeBall({0, 5, 0}, 1), MakeBall({10, 8.1, 0}, 1)));

    // The quarter turn brings the second ball to (20, 10, 0), and the box adds 1 along x and 3 along y.
    const auto turned = [](double angle)
    { return MakeTranslationMatrix(Point(20, 0, 0)) * MakeRotationMatrix(Point(0, 0, 1), angle); };
    Place(balls, turned(90));
    const auto touches = [&](const Point& point) {
        // The box spans 5 to 7 in x and 0 to 6 in y, but only its half sizes count, and along the
        // world's axes, not the turned ones. The second ball thus ends at x = 20 + 1 + 1 = 22 and
        // y = 10 + 1 + 3 = 14.
        return checker.CheckBoxMinkowskiSum({7, 6, 0}, {5, 0, 0}, balls, Make(kx3dPoint<double>(point)));
    };
    EXPECT_TRUE(touches({21.9, 10, 0}));
    EXPECT_FALSE(touches({22.1, 10, 0}));
    EXPECT_TRUE(touches({20, 13.9, 0}));
    EXPECT_FALSE(touches({20, 14.1, 0}));

    Place(CollectLeaves(balls).front(), turned(30));
    EXPECT_TRUE(touches({20, 13.9, 0}));
    // The leaf turned by 30 degrees cannot be combined with the box, but this is reported only
    // when no other leaf gives a hit; just above, the second ball does.
    EXPECT_CODE(touches({20, 14.1, 0}), Error::rotated);
}
