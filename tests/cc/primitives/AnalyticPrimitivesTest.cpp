/*
 * Checks cylinders, cones and spheres, at rest and on the move, against outlines of their profile
 * and against triangles whose answer follows from how they are built. A primitive is placed with
 * SetPosition or SetMotion first, and CheckTriangle then answers for the placement set last. The
 * later tests turn to sizes that are refused, to use from several threads, to the planes around a
 * moving cone and to the witness point of a cylinder. Random numbers start from a fixed seed.
 */
#include "cc/primitives/contact/WitnessPoint.h"
#include "cc/primitives/shapes/TrandelPrimitives.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "support/PrimitiveOracle.h"

#include <gtest/gtest.h>

#include <atomic>
#include <limits>
#include <thread>
#include <vector>

using namespace cc;
using support::ConeOutline;
using support::PrimitiveOracle;
using support::ProfileOutline;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

} // namespace

TEST(AnalyticPrimitives, CylindersAgreeWithTheirOutline)
{
    // Bottom, radius and height. The bottom may lie below the origin or far up the axis, and the
    // last case is nearly a flat disc.
    const double sizes[][3] = {{0.0, 2.0, 5.0}, {-3.0, 4.0, 1.0}, {40.0, 0.5, 60.0}, {1.0, 5.0, 1e-3}};
    for (const auto& [bottom, radius, height] : sizes)
    {
        const ProfileOutline outline = ConeOutline(bottom, radius, radius, height);
        PrimitiveOracle(kxCollCylinder(bottom, radius, height, 0, tolerance), outline).CheckAll();
    }
}

TEST(AnalyticPrimitives, ConesAgreeWithTheirOutline)
{
    // Bottom, both radii and height; the second case almost ends in a tip, and the third is almost
    // a cylinder.
    const double sizes[][4] = {{0.0, 1.0, 4.0, 3.0}, {-3.0, 4.0, 1e-3, 8.0}, {40.0, 2.0, 2.5, 30.0}};
    for (const auto& [bottom, bottomRadius, topRadius, height] : sizes)
    {
        const ProfileOutline outline = ConeOutline(bottom, bottomRadius, topRadius, height);
        PrimitiveOracle(kxCollCone(bottom, bottomRadius, topRadius, height, 0, tolerance), outline).CheckAll();
    }
}

TEST(AnalyticPrimitives, SpheresAgreeWithTheirOutline)
{
    for (const double bottom : {0.0, -1.0, 30.0})
    {
        // The size called bottom is the lowest point of the sphere and not its center: with 30 the
        // arc runs from 30 to 34 on the axis, around a center at 32.
        const ProfileOutline outline = ProfileOutline(bottom).ArcTo(bottom + 4.0, 0.0, bottom + 2.0, 0.0);
        PrimitiveOracle(kxCollSphere(bottom, 2.0, tolerance), outline).CheckAll();
    }
}

/// A tool that stands on a face, slides along it or leaves it doesn't collide with it, wherever the face is.
TEST(AnalyticPrimitives, MayStandOnAFace)
{
    const std::unique_ptr<kxCollPrimitiveGeo> primitives[] = {
        kxCollCylinder(3.0, 2.0, 5.0, 0, tolerance).Clone(), kxCollCone(3.0, 2.0, 4.0, 5.0, 0, tolerance).Clone(),
        kxCollConeTrandel(3.0, 2.0, 4.0, 5.0, 0, tolerance).Clone(), kxCollSphere(3.0, 2.0, tolerance).Clone()};
    Random random(1);
    for (int i = 0; i < 2000; ++i)
    {
        const kxFrame::Point x(1.0, 0.0, 0.0);
        const kxFrame frame(random.Point3d<double>(500.0), random.Direction3d<double>(), x);
        const auto placement = frame.ToMatrix();
        // The primitives begin at height 3. In odd rounds the face lies exactly there and only
        // touches them, in even rounds it cuts 1e-5 into them. That is far less than the tolerance
        // of 0.01, and it must count as a collision all the same.
        const double depth = i % 2 ? 0.0 : 1e-5;
        // Whatever the random number, the axis passes through the triangle at least 4 away from
        // its edges, so the ends of radius 2 stand wholly on the face.
        kxFrame::Point vertices[] = {
            {-9.0, -9.0, 3.0 + depth}, {9.0, random.Number(-9.0, 0.0), 3.0 + depth}, {0.0, 9.0, 3.0 + depth}};
        for (kxFrame::Point& vertex : vertices)
            vertex.Transform(placement);
        const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);

        kxFrame::Point along(1.0, 2.0, 0.0);
        along.Transform(placement, true);
        for (const auto& primitive : primitives)
        {
            primitive->SetPosition(frame);
            ASSERT_EQ(primitive->CheckTriangle(triangle).collides, depth > 0.0);
            // The first travel runs within the plane of the face and the second leads away from
            // it, so neither may add a contact, and a contact at the start must not get lost.
            for (const kxFrame::Point& travel : {along, 5.0 * frame.GetAxis()})
            {
                primitive->SetMotion(kxFrameMove(frame.GetOrigin(), frame.GetOrigin() + travel, frame.GetAxis()));
                ASSERT_EQ(primitive->CheckTriangle(triangle).collides, depth > 0.0);
            }
        }
    }
}

/// Where a vertex lies in the plane of an end, rounding cuts off a corner of next to no size.
TEST(AnalyticPrimitives, AreFoundInsideLargeTriangles)
{
    Random random(1);
    kxCollCone cone(40.0, 0.4, 0.5, 60.0, 0, tolerance);
    for (int i = 0; i < 20000; ++i)
    {
        const kxFrame frame(random.Point3d<double>(100.0), random.Direction3d<double>(), {1.0, 0.0, 0.0});
        kxFrame::Point vertices[3];
        for (int k = 0; k < 3; ++k)
        {
            const double distance = random.Number(10.0, 500.0);
            // The vertices stand 120 degrees apart, give or take 24, so the gap between two of
            // them is at most 168 degrees. Being less than 180, it keeps the axis of the cone
            // inside the triangle.
            const double angle = 2.0 * M_PI / 3.0 * (k + random.Number(-0.2, 0.2));
            // The cone reaches from 40 to 100. One vertex lies in the plane of each end and the
            // third between 70 and 95, so the triangle crosses the axis strictly between the ends
            // and must hit.
            const double heights[] = {40.0, 100.0, 70.0 + random.Number(0.0, 0.05) * distance};
            vertices[k] = {distance * std::cos(angle), distance * std::sin(angle), heights[k]};
            vertices[k].Transform(frame.ToMatrix());
        }
        cone.SetPosition(frame);
        ASSERT_TRUE(cone.CheckTriangle(collTri(&vertices[0], &vertices[1], &vertices[2])).collides);
    }
}

/// The vertices lie on one line but for rounding, which is all that their normal tells.
TEST(AnalyticPrimitives, AreFoundByNeedles)
{
    const std::unique_ptr<kxCollPrimitiveGeo> primitives[] = {
        kxCollCylinder(3.0, 2.0, 4.0, 0, tolerance).Clone(), kxCollCone(3.0, 2.0, 4.0, 4.0, 0, tolerance).Clone(),
        kxCollConeTrandel(3.0, 2.0, 4.0, 4.0, 0, tolerance).Clone(), kxCollSphere(3.0, 2.0, tolerance).Clone()};
    Random random(1);
    // On the axis and inside all four primitives: those with flat ends reach from 3 to 7, and the
    // sphere has its center here.
    const kxFrame::Point center(0.0, 0.0, 5.0);
    for (int i = 0; i < 2000; ++i)
    {
        const kxFrame::Point way = random.Direction3d<double>();
        // One vertex lies on one side of the center and two on the other, so the needle runs
        // through the center whatever its direction.
        const kxFrame::Point vertices[] = {center - random.Number(9.0, 50.0) * way,
                                           center + random.Number(9.0, 50.0) * way,
                                           center + random.Number(50.0, 90.0) * way};
        for (const auto& primitive : primitives)
            ASSERT_TRUE(primitive->CheckTriangle(collTri(&vertices[0], &vertices[1], &vertices[2])).collides);
    }
}

TEST(AnalyticPrimitives, RefuseSizesThatAreNoNumbers)
{
    for (const double invalid : {std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::infinity()})
    {
        EXPECT_THROW(kxCollCylinder(invalid, 1.0, 1.0, 0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollCylinder(0.0, invalid, 1.0, 0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollCylinder(0.0, 1.0, invalid, 0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollCone(0.0, 1.0, invalid, 1.0, 0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollCone(0.0, 1.0, 2.0, invalid, 0, tolerance), CollCoreException);
        EXPECT_THROW(kxCollSphere(0.0, invalid, tolerance), CollCoreException);
        EXPECT_THROW(kxCollSphere(invalid, 1.0, tolerance), CollCoreException);
        EXPECT_THROW(kxTolerance(measures::Units::METRIC, invalid), kxcollCoreException);
        // A point to check is held to the same rule as the sizes.
        EXPECT_THROW(kxCollSphere(0.0, 1.0, tolerance).CheckPoint({0.0, invalid, 0.0}), CollCoreException);
    }
    // Zero is a number, but no valid radius at the bottom. A height of zero is accepted and raised
    // to 1e-9.
    EXPECT_THROW(kxCollCone(0.0, 0.0, 2.0, 1.0, 0, tolerance), CollCoreException);
    EXPECT_EQ(kxCollCone(0.0, 1.0, 2.0, 0.0, 0, tolerance).GetHeight(), 1e-9);
}

/// Checks only read, so threads may share a primitive.
TEST(AnalyticPrimitives, ServeManyThreads)
{
    kxCollCone cone(0.0, 1.0, 3.0, 5.0, 0, tolerance);
    // The motion has to be set before the threads start, since they share the cone without a lock.
    cone.SetMotion(kxFrameMove({}, {10.0, 0.0, 0.0}, {0.0, 0.0, 1.0}));
    const kxFrame::Point vertices[] = {{4.0, -1.0, 1.0}, {4.0, 1.0, 1.0}, {5.0, 0.0, 2.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    const kxCheckRes expected = cone.CheckTriangle(triangle);
    std::atomic<int> same = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            [&]
            {
                for (int k = 0; k < 500; ++k)
                    same += cone.CheckTriangle(triangle) == expected;
            });
    // Destroying a jthread joins it, so the count is final here: 4 threads with 500 checks each
    // make 2000. Until then the threads use the locals above by reference.
    threads.clear();
    EXPECT_EQ(same, 2000);
}

/// Every point of the moving cone lies between the planes of its hull, and the planes are no wider than need be.
TEST(ConeHull, HoldsTheMovingCone)
{
    Random random(1);
    const kxFrame::Point x(1.0, 0.0, 0.0);
    int degenerate = 0;
    for (int i = 0; i < 2000; ++i)
    {
        const double bottom = random.Number(-5.0, 20.0);
        const double radii[] = {random.Number(0.1, 5.0), random.Number(0.1, 5.0)};
        const double height = random.Number(0.1, 20.0);
        kxCollCone cone(bottom, radii[0], radii[1], height, 0, tolerance);
        const kxFrame::Point axis = random.Direction3d<double>();
        const double turn = random.Flip() ? 0.0 : 0.3;
        const kxFrameMove move(random.Point3d<double>(10.0), random.Point3d<double>(10.0), axis,
                               axis + turn * random.Direction3d<double>(), x, x);
        const kxFrame::Point middle = move.GetAxisAt(0.5);
        // The hull is read only after this call, which prepares it for the chord of the move.
        cone.PrepareLinearMove(move.GetAxisChord(), move, middle);
        const kxConeHull& hull = cone.GetHull();
        degenerate += hull.isDegenerate;
        // A degenerate hull is left out of the checks; the limit at the end makes sure that more
        // than 1500 of the 2000 moves are really tested.
        if (hull.isDegenerate)
            continue;

        double nearest[2] = {100.0, 100.0};
        for (int k = 0; k < 200; ++k)
        {
            const kxFrame frame = move.GetFrameAt(random.Number(0.0, 1.0));
            const int end = random.Integer(0, 1);
            const double angle = 0.01 * M_PI * k;
            // A point on the rim of one end, at a random moment of the move. A cone is the convex
            // hull of its two rims, so planes that hold the rims hold all of it. The angle goes
            // once round in 200 steps of 1.8 degrees.
            kxFrame::Point rim(radii[end] * std::cos(angle), radii[end] * std::sin(angle), bottom + end * height);
            rim.Transform(frame.ToMatrix());
            for (int side = 0; side < 2; ++side)
            {
                // Positive on the inner side of the plane; the smallest value over all samples
                // tells how closely the plane fits.
                const double inside = DotProduct(rim - hull.rimPoints[side], hull.normals[side]);
                ASSERT_GE(inside, -1e-9);
                nearest[side] = std::min(nearest[side], inside);
            }
        }
        // Only a move without a turn has to have planes that fit closely; with a turn it is enough
        // that they hold the cone.
        if (turn == 0.0)
        {
            EXPECT_LT(std::max(nearest[0], nearest[1]), 0.1);
        }
    }
    EXPECT_LT(degenerate, 500);
}

TEST(WitnessPoint, LiesOnThePrimitiveTowardsTheTriangle)
{
    const kxCollCylinder cylinder(1.0, 2.0, 5.0, 0, tolerance);
    // Pointing down from 10, the cylinder fills the heights from 9 to 4. The triangle at height 5
    // begins at x = 3, one beyond the radius of 2, so the nearest point of the cylinder is (2, 0,
    // 5).
    const kxFrame upsideDown({0.0, 0.0, 10.0}, {0.0, 0.0, -1.0}, {1.0, 0.0, 0.0});
    const kxFrame::Point vertices[] = {{3.0, -1.0, 5.0}, {3.0, 1.0, 5.0}, {9.0, 0.0, 5.0}};
    const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
    const kxFrame::Point witness = CalculateWitnessPoint(cylinder, upsideDown, triangle);
    EXPECT_LT((witness - kxFrame::Point(2.0, 0.0, 5.0)).Length(), 1e-9);
}
