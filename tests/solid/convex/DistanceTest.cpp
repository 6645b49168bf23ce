/*
 * Checks the distance between two convex bodies against geometry instead of stored answers. Random
 * bodies are placed and measured with DT_GetClosestPair, and ExpectClosestPoints then proves the
 * answer from both sides: the two points bound the distance from above, a separating plane bounds
 * it from below. A Body carries a library object beside a model solid, so changes of place or
 * margin go through Body to keep the two alike. The random numbers have fixed seeds, and the loops
 * written here stop at the first failure.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

using model::Real;
using model::Vector;

namespace
{

/// Proves the answer about the closest points by what the solids are: the points lie in them, and a
/// plane across the line between the points keeps the solids that far apart.
void ExpectClosestPoints(const Body& a, const Body& b, double distance, const Triple& onA, const Triple& onB)
{
    // The bounds grow with the sizes and with the distance from the origin, because coordinates
    // lose absolute precision out there. For sizes of 2 each at the origin, touching is 3e-8 * 4 +
    // 4e-12, about 1.2e-7.
    const Real rounding = 1e-12L * (a.size + b.size + Length(a.solid.origin) + Length(b.solid.origin));
    const Real touching = 3e-8L * (a.size + b.size) + rounding;
    EXPECT_LE(DistanceOutside(a.solid, onA), touching);
    EXPECT_LE(DistanceOutside(b.solid, onB), touching);
    const Vector between = Vector(onB) - Vector(onA);
    EXPECT_NEAR(double(Length(between)), distance, double(touching));
    // At distance 0 the vector between the points has no usable direction, and dividing by its
    // length could give NaN, so the plane is checked for separate solids alone.
    if (distance > 0)
    {
        // Far from the origin the points are rounded, and the line between them turns a little.
        const Real turn = 4e-16L * Length(a.solid.origin) / distance;
        // A negative overlap along a direction is the width of the free slab across it. In
        // whatever direction it is taken, that width can't exceed the true distance, so a gap this
        // near to distance proves that no closer points exist.
        const Real gap = -Overlap(a.solid, b.solid, between * (1 / Length(between)));
        EXPECT_GE(gap, distance * (1 - 2e-6L) - touching - turn * (a.size + b.size));
    }
}

} // namespace

TEST(Distance, OfEveryPairOfKindsIsProvenByItsPoints)
{
    Random random(1);
    const int count = GetCaseCount(6000);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        // The two indices run through the pairs like the digits of a number, so kindCount *
        // kindCount successive cases meet each ordered pair of kinds once.
        const int kindA = i % BodyMaker::kindCount;
        const int kindB = i / BodyMaker::kindCount % BodyMaker::kindCount;
        const bool extreme = random.Flip();
        const auto size = [&]
        {
            // Some are flat or have shrunk to a line or a point.
            if (extreme && random.Integer(0, 9) == 0)
                return 0.0;
            return extreme ? std::exp(random.Number(-4.6, 6.9)) : random.Number(1, 3);
        };
        Body a = BodyMaker::Make(random, kindA, size);
        Body b = BodyMaker::Make(random, kindB, size);
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kindA] + " and " +
                     BodyMaker::kinds[kindB]);

        const double away = random.Integer(0, 2) == 0 ? 1e4 : 1;
        for (Body* body : {&a, &b})
        {
            std::array<Vector, 3> axes = RandomRotation(random);
            // Scaled unevenly, which mirrors some, or grown by a margin.
            const int change = random.Integer(0, 4);
            for (Vector& axis : axes)
                axis = axis * (change == 0 ? random.Number(-2, 2) : 1);
            // The tolerances are made from size, so it has to keep up with the body: doubled for
            // axis factors up to 2 and, below, 2 more for margins up to 1 on either side.
            body->size *= 2;
            const auto origin = random.Point3d<double>(1);
            body->Place(axes, Vector{away, -away, away} + Vector{origin.x, origin.y, origin.z} * (a.size + b.size));
            if (change == 1)
                body->SetMargin(Triple(1, 1, 1));
            if (change == 2)
                body->SetMargin(Triple(random.Number(0, 1), random.Number(0, 1), 0));
            body->size += 2;
        }

        Triple onA;
        Triple onB;
        const double distance = DT_GetClosestPair(a.object.get(), b.object.get(), farthest, onA, onB);
        ExpectClosestPoints(a, b, distance, onA, onB);

        // The same in the other order.
        Triple otherOnB;
        Triple otherOnA;
        const double other = DT_GetClosestPair(b.object.get(), a.object.get(), farthest, otherOnB, otherOnA);
        EXPECT_NEAR(distance, other, 2e-6 * distance + 1e-7 * (a.size + b.size));
    }
}

TEST(Distance, DecidesWhetherTwoObjectsMeet)
{
    Random random(2);
    const int count = GetCaseCount(4000);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        const int kindA = random.Integer(0, BodyMaker::kindCount - 1);
        const int kindB = random.Integer(0, BodyMaker::kindCount - 1);
        const auto size = [&] { return std::exp(random.Number(-4.6, 6.9)); };
        Body a = BodyMaker::Make(random, kindA, size);
        Body b = BodyMaker::Make(random, kindB, size);
        const double both = a.size + b.size;
        const double away = random.Flip() ? 1e4 : 0;
        a.Place(RandomRotation(random), {away, away, -away});
        b.Place(RandomRotation(random),
                a.solid.origin + Vector{random.Number(-1, 1), random.Number(-1, 1), 1} * (10 * both));

        // Together until only a gap is left: down to a ten-millionth of their size, or none at all.
        const double gap = random.Integer(0, 5) == 0 ? 0 : both * std::pow(10, random.Number(-7, 1));
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kindA] + " and " +
                     BodyMaker::kinds[kindB] + ", gap " + std::to_string(gap) + " of " + std::to_string(both));
        Triple onA;
        Triple onB;
        double distance = DT_GetClosestPair(a.object.get(), b.object.get(), farthest, onA, onB);
        for (int step = 0; step < 20 && distance > 0; ++step)
        {
            // Moves b along the line between the closest points by distance - gap: with distance
            // 10 and gap 1, nine tenths of the way. Another feature may then be the nearest, so
            // the move is repeated, and the checks below use the distance last measured and not
            // gap.
            b.MoveTo(b.solid.origin + (Vector(onA) - Vector(onB)) * ((distance - gap) / distance));
            distance = DT_GetClosestPair(a.object.get(), b.object.get(), farthest, onA, onB);
        }
        ExpectClosestPoints(a, b, distance, onA, onB);

        const double touching = 5e-8 * both + 1e-11 * away;
        Meeting meeting(a.object.get(), b.object.get());
        EXPECT_TRUE(meeting.Within(distance * 1.0001 + touching));
        EXPECT_TRUE(meeting.Within(distance * 1.0001 + touching)) << "the second time";
        // Keeps the distance asked for below above touching. With both at 2 and away at 0,
        // touching is 1e-7, so pairs nearer than about 2e-7 are not required to be told apart.
        if (distance * 0.9999 > 2 * touching)
        {
            EXPECT_FALSE(meeting.Within(distance * 0.9999 - touching));
            EXPECT_FALSE(meeting.Within(0)) << "after another answer";
        }
    }
}

TEST(Distance, IsRightOnWholeCoordinates)
{
    Random random(3);
    const int count = GetCaseCount(6000);
    const auto measureOne = [&](int i)
    {
        const Body a = MakeWhole(random, i % BodyMaker::kindCount);
        const Body b = MakeWhole(random, i / BodyMaker::kindCount % BodyMaker::kindCount);
        Triple onA;
        Triple onB;
        const double distance = DT_GetClosestPair(a.object.get(), b.object.get(), farthest, onA, onB);
        ExpectClosestPoints(a, b, distance, onA, onB);
        return distance > 0;
    };
    EXPECT_GT(RunAtTwoAccuracies(count, measureOne), count / 5);
}

TEST(Distance, IsNoneWhereCornersLieExactlyOnAnEdge)
{
    Random random(7);
    const Handle<DT_Shape> box(DT_NewBox(100, 100, 100));
    const Handle<DT_Object> cube(DT_CreateObject(nullptr, box.get()));
    for (int i = 0; i < GetCaseCount(1000) && !testing::Test::HasFailure(); ++i)
    {
        const auto beside = [&](int x) { return Triple(x, random.Integer(-100, 100), random.Integer(-100, 100)); };
        const Handle<DT_Shape> shape(DT_NewPolytope(nullptr));
        // This corner lies on an edge of the cube, whose faces are at 50, and the one to three
        // others have an x of 50 or more. The shape touches the cube without entering it, so the
        // distance has to be exactly 0.
        DT_Vertex(Triple(50, random.Integer(-50, 50), random.Flip() ? 50 : -50));
        for (int corner = i % 3; corner >= 0; --corner)
            DT_Vertex(beside(random.Integer(50, 150)));
        DT_EndPolytope();
        const Handle<DT_Object> object(DT_CreateObject(nullptr, shape.get()));
        Triple points[2];
        EXPECT_EQ(DT_GetClosestPair(cube.get(), object.get(), farthest, points[0], points[1]), 0) << "case " << i;
        EXPECT_LT(Length(Vector(points[0]) - Vector(points[1])), 1e-5) << "case " << i;
    }
}
