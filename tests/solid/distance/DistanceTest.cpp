#include "solid/adapters/kxSolidAdaptersException.h"
#include "solid/distance/kxSolidCollisionDeterminator.h"
#include "solid/distance/kxSolidDistCalcMesh.h"
#include "solid/distance/kxSolidDistCalcPolyLine.h"
#include "support/Exceptions.h"
#include "support/SolidOracle.h"

using namespace cadcam;
using namespace solid;
using solids::MakeRandomMesh;
using solids::Mesh;
using solids::Sample;
using solids::ToMesh;

TEST(SolidWrapper, StandsWhereItsGeometryStandsWhicheverHandleComesFirst)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(20); ++i)
    {
        for (const Sample& sample : solids::MakeSamples(random))
        {
            SolidPointer solid;
            CreateSolidObject(*sample.object, solid);
            if (random.Flip())
                solid->GetShapeHandle();
            const kx3dPoint<double> point(random.Point3d<double>(12));
            Point closest[2];
            EXPECT_NEAR(FindClosestPair(*solid, *MakeSolid(point), 1, closest[0], closest[1]), sample.distance(point),
                        1e-4)
                << sample.kind;
        }
    }
    const kxCone<double> cone({0, 0, 0}, 3, {0, 0, 4});
    const kx3dPoint<double> aboveTip(0, 0, 6);
    Point closest[2];
    EXPECT_NEAR(FindClosestPair(*MakeSolid(cone), *MakeSolid(aboveTip), 10, closest[0], closest[1]), 2, 1e-6);
    SolidPointer none;
    EXPECT_MESSAGE(CreateSolidObject(aboveTip, none), L"[SolidObjectCreator]: Geometry objects not implemented yet");
    EXPECT_MESSAGE(kxSolidScene().AddObject(none), L"Accessing KX_NULL pointer");
}

TEST(CollisionDeterminator, MovesObjectsFromWhereTheyStand)
{
    Random random(2);
    const kxSphere<double> ball({1, 2, 3}, 3);
    for (const Sample& sample : solids::MakeSamples(random))
    {
        kxSolidCollisionDeterminator determinator(*sample.object, ball);
        EXPECT_EQ(determinator.IsColliding(), sample.distance(ball.GetCenter()) <= 3) << sample.kind;
        for (int i = 0; i < GetCaseCount(100); ++i)
        {
            const Matrix placement = MakeRandomPlacement<double>(random, 100);
            const Point shift = random.Point3d<double>(8);
            determinator.SetFirstTransformation(placement);
            determinator.SetSecondTransformation(placement * MakeTranslationMatrix(shift));
            ASSERT_EQ(determinator.IsColliding(), sample.distance(ball.GetCenter() + shift) <= 3) << sample.kind;
        }
    }
}

TEST(MeshDistance, ToAPointALineAndAMeshIsThatOfTheNearestTriangle)
{
    Random random(3);
    for (int i = 0; i < GetCaseCount(15); ++i)
    {
        const Mesh mesh = MakeRandomMesh(random, 15);
        Point point = random.Point3d<double>(15);
        const double toPoint = ToMesh(point, mesh);
        kxSolidDistCalcMeshPoint pointCalculator(mesh, point);
        point.x += 5;
        EXPECT_NEAR(pointCalculator.GetDistance(), toPoint, 1e-5);
        EXPECT_EQ(pointCalculator.SetMaxDistance(toPoint / 2), 1e6);
        EXPECT_NEAR(pointCalculator.GetSquaredDistance(), toPoint * toPoint, 1e-3);

        const kx3dLine<double> line(point, random.Point3d<double>(15));
        Point onLine;
        const double toLine = kxSolidDistCalcMeshLineSegment(mesh, line).GetDistance(onLine);
        EXPECT_NEAR(toLine, solids::SegmentToMesh(line.GetStartPoint(), line.GetEndPoint(), mesh), 1e-5);
        EXPECT_NEAR(ToMesh(onLine, mesh), toLine, 1e-5);
        EXPECT_LT(solids::ToSegment(onLine, line.GetStartPoint(), line.GetEndPoint()), 1e-9);

        // One of the closest points of two triangles lies on an edge.
        const Mesh other = MakeRandomMesh(random, 6, random.Point3d<double>(12));
        double between = 1e300;
        for (const auto& [edges, faces] : {std::pair(&mesh, &other), std::pair(&other, &mesh)})
        {
            for (const Corners<double>& corners : GetCorners(*edges))
            {
                for (int k = 0; k < 3; ++k)
                    between = std::min(between, solids::SegmentToMesh(corners[k], corners[(k + 1) % 3], *faces));
            }
        }
        EXPECT_NEAR(kxSolidDistCalcMeshMesh(mesh, other).GetDistance(), between, 1e-4);
    }
}

TEST(MeshDistance, DoesNotDependOnEarlierQueries)
{
    Random random(4);
    const Mesh mesh = MakeRandomMesh(random, 80);
    kxSolidDistCalcMesh calculator(mesh, 1e6);
    Point point(5e6, 0, 0);
    for (int i = 0; i < GetCaseCount(300); ++i)
    {
        Point closest;
        const double distance = calculator.GetDistance(point, closest);
        ASSERT_NEAR(distance, ToMesh(point, mesh), 2e-6 * distance + 1e-6);
        ASSERT_NEAR((closest - point).Length(), distance, 1e-6);
        ASSERT_LT(ToMesh(closest, mesh), 1e-6);
        point = i % 30 == 0 ? random.Point3d<double>(12) : point + random.Point3d<double>(0.5);
    }
    EXPECT_MESSAGE(calculator.GetDistance(mesh), L"Not implemented");
    EXPECT_THROW(calculator.GetDistance(Point(NAN, 0, 0)), misc::kxException);
}

TEST(MeshDeviation, IsThatOfTheFarthestCorner)
{
    Random random(5);
    const Mesh empty(measures::Units::METRIC);
    for (int i = 0; i < GetCaseCount(20); ++i)
    {
        const Mesh first = MakeRandomMesh(random, 30);
        const Mesh second = MakeRandomMesh(random, 30);
        double deviation = 0;
        for (const Point& corner : first.GetPoints())
            deviation = std::max(deviation, ToMesh(corner, second));
        for (const Point& corner : second.GetPoints())
            deviation = std::max(deviation, ToMesh(corner, first));
        EXPECT_NEAR(kxSolidMaxDevCalcMeshMesh(first, second).GetDistance(), deviation, 1e-4);
        EXPECT_LT(kxSolidMaxDevCalcMeshMesh(first, first).GetDistance(), 1e-6);
        EXPECT_EQ(kxSolidMaxDevCalcMeshMesh(first, empty).GetDistance(), INFINITY);
    }
    EXPECT_EQ(kxSolidMaxDevCalcMeshMesh(empty, empty).GetDistance(), 0);
}

TEST(PolyLineDistance, NamesTheNearestOfNearlyEqualSegmentsAndSeesChanges)
{
    kx2dPolyLine<double> path({{0, 1.0005}, {10, 1.0005}, {10, -1}, {0, -1}});
    const kx2dSolidDistCalcPolyLine calculator(path);
    kxTPoint2d<double> closest;
    double t = 0;
    std::size_t segment = 0;
    EXPECT_DOUBLE_EQ(calculator.Calculate({2, 0}, closest, t, segment), 1);
    EXPECT_EQ(segment, 2u);
    EXPECT_DOUBLE_EQ(t, 0.8);
    EXPECT_EQ(closest, kxTPoint2d<double>(2, -1));

    path.GetPoints().clear();
    EXPECT_CODE(calculator.Calculate({}, closest, t, segment), 10001);
    const kx3dPolyLine<double> empty;
    Point inSpace;
    EXPECT_CODE(kx3dSolidDistCalcPolyLine(empty).Calculate({}, inSpace, t, segment), 10003);
}

TEST(Distance, OfWhatIsNowhereIsRefused)
{
    Random random(5);
    const Mesh mesh = MakeRandomMesh(random, 15);
    const kx3dPolyLine<double> path({{0, 0, 0}, {1, 2, 3}});
    for (const double number : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e200})
    {
        const Point nowhere(1, number, 0);
        Mesh spoilt = mesh;
        spoilt.ChangePoints()[mesh.GetTriangles()[0].points[0]] = nowhere;
        const kx3dPolyLine<double> spoiltPath({{0, 0, 0}, nowhere});
        const kxSphere<double> ball({0, 0, 0}, 1), spoiltBall(nowhere, 1);
        Point closest;
        double t;
        std::size_t segment;
        constexpr auto code = kxSolidAdaptersException::invalidObject;
        EXPECT_CODE(kxSolidDistCalcMesh(mesh).GetDistance(nowhere), code);
        EXPECT_CODE(kxSolidDistCalcMesh(spoilt).GetDistance(Point()), code);
        EXPECT_CODE(kxSolidMaxDevCalcMeshMesh(mesh, spoilt).GetDistance(), code);
        EXPECT_CODE(kx3dSolidDistCalcPolyLine(path).Calculate(nowhere, closest, t, segment), code);
        EXPECT_CODE(kx3dSolidDistCalcPolyLine(spoiltPath).Calculate(Point(), closest, t, segment), code);
        EXPECT_CODE(kxSolidCollisionDeterminator(ball, spoiltBall).IsColliding(), code);
    }
}
