/*
 * Checks the two points that a response of the depth kind is told against a slow, independent
 * model of the same solids. A test builds two bodies, brings them together and runs a Meeting,
 * whose response Keep copies the collision record into a local one. First and Second read the
 * points of a and b back out of it, and their difference is the way out that gets measured. The
 * record holds nothing before Keep has run, so the result of Meeting::Test has to be looked at
 * first. The last test does the same for the witnessed kind, where the two points have to
 * coincide.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

using model::Real;
using model::Vector;

namespace
{

/// Keeps what the last response was told. Both objects have the same class, so the second comes first.
std::int32_t Keep(void* record, void*, void*, const DT_CollisionRecord* collision)
{
    *static_cast<DT_CollisionRecord*>(record) = *collision;
    return 0;
}

// The point on b. Mixing this up with First would turn the way out round and hold each point
// against the wrong solid.
Triple Second(const DT_CollisionRecord& record)
{
    return {record.point1[0], record.point1[1], record.point1[2]};
}
Triple First(const DT_CollisionRecord& record)
{
    return {record.point2[0], record.point2[1], record.point2[2]};
}

/// Places b so that a point inside it lies on one inside a, both somewhere between centre and surface.
void PlaceOverlapping(Random& random, Body& a, Body& b)
{
    // Gives an offset from the centre of the body, not a position, so where b stood before doesn't
    // matter to the final move.
    const auto inside = [&](const Body& body)
    {
        Triple onBody;
        Triple elsewhere;
        const auto direction = random.Direction3d<double>();
        const Handle<DT_Shape> point(DT_NewPoint(Triple()));
        const Handle<DT_Object> far(DT_CreateObject(nullptr, point.get()));
        // Ten sizes away is well outside, so the closest point on the body is one of its surface,
        // roughly in the random direction.
        DT_SetPosition(far.get(),
                       Triple(body.solid.origin + Vector{direction.x, direction.y, direction.z} * (10 * body.size)));
        DT_GetClosestPair(body.object.get(), far.get(), farthest, onBody, elsewhere);
        const Vector surface = Vector(onBody) - body.solid.origin;
        // The body is convex and holds its centre, so shrinking the offset stays inside. The power
        // favours points near the surface: 0.5 becomes about 0.81.
        return surface * std::pow(random.Number(0, 1), 0.3);
    };
    // Afterwards the centre of b plus its offset equals the centre of a plus its own, which is the
    // shared point.
    b.MoveTo(a.solid.origin + inside(a) - inside(b));
}

// Takes the depth from both sides: it may not be longer than the shortest way the model finds, and
// moving by it must really part the solids. Neither check is enough alone, since a depth of zero
// would pass the first and a needlessly long way the second.
void ExpectShortestWayApart(const Body& a, const Body& b, const DT_CollisionRecord& record)
{
    const Vector out = Vector(First(record)) - Vector(Second(record));
    const Real depth = Length(out);
    const double both = a.size + b.size;
    const Real expected = FindDepth(a.solid, b.solid);
    EXPECT_LE(depth, expected * (1 + 1e-4L) + 1e-6L * both) << "there is a shorter way out";
    // Below this depth the two points are too close to give a direction, and at zero the division
    // would fail. Then the model only has to agree that the overlap is small.
    if (depth > 1e-6 * both)
    {
        // The direction leads from the point of b to that of a, which is the way b has to go to
        // get free.
        EXPECT_NEAR(double(Overlap(a.solid, b.solid, out * (1 / depth))), double(depth), 1e-5 * both);
    }
    else
    {
        EXPECT_LE(expected, 1e-2 * both);
    }
    EXPECT_LE(DistanceOutside(a.solid, First(record)), 1e-6 * both);
    EXPECT_LE(DistanceOutside(b.solid, Second(record)), 1e-6 * both);
}

} // namespace

TEST(Penetration, IsTheShortestWayApart)
{
    Random random(3);
    const int count = GetCaseCount(300);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        // Without the kinds that may not hold their own centre.
        const int kindA = random.Integer(0, 6);
        const int kindB = random.Integer(0, 6);
        const auto size = [&] { return random.Number(0.5, 3); };
        Body a = BodyMaker::Make(random, kindA, size);
        Body b = BodyMaker::Make(random, kindB, size);
        a.Place(RandomRotation(random), {5, 5, 5});
        b.Place(RandomRotation(random), {});
        if (random.Flip())
            a.SetMargin(Triple(0.2, 0.2, 0.2));
        if (random.Integer(0, 3) == 0)
            b.SetMargin(Triple(0.1, 0.3, 0.2));
        // Comes after turning and padding, because it asks for the surface of both bodies as they
        // are now. Turning b later could take the shared point out of it.
        PlaceOverlapping(random, a, b);
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kindA] + " and " +
                     BodyMaker::kinds[kindB]);

        DT_CollisionRecord record;
        Meeting meeting(a.object.get(), b.object.get(), DT_RESPONSE_DEPTH, Keep, &record);
        // Ends the test on a miss, as the record would be read without ever having been written.
        ASSERT_EQ(meeting.Test(), 1u);
        ExpectShortestWayApart(a, b, record);
    }
}

// Nothing forces these pairs to overlap, so a body needn't hold its centre and every kind can be
// drawn.
TEST(Penetration, IsRightOnWholeCoordinates)
{
    Random random(4);
    const int count = GetCaseCount(300);
    const auto measureOne = [&](int)
    {
        const Body a = MakeWhole(random, random.Integer(0, BodyMaker::kindCount - 1));
        const Body b = MakeWhole(random, random.Integer(0, BodyMaker::kindCount - 1));
        DT_CollisionRecord record;
        Meeting meeting(a.object.get(), b.object.get(), DT_RESPONSE_DEPTH, Keep, &record);
        if (meeting.Test() == 0)
            return false;
        ExpectShortestWayApart(a, b, record);
        return true;
    };
    // Pairs that miss check nothing. The bound keeps the test from passing on hardly any overlaps:
    // of 300 cases, more than 60 have to meet.
    EXPECT_GT(RunAtTwoAccuracies(count, measureOne), count / 5);
}

TEST(Penetration, OfShapesThatJustTouchIsNoMoreThanThat)
{
    Random random(6);
    const int count = GetCaseCount(2000);
    const auto measureOne = [&](int)
    {
        const auto size = [&] { return random.Number(0.5, 6); };
        Body a = BodyMaker::Make(random, random.Integer(0, BodyMaker::kindCount - 1), size);
        Body b = BodyMaker::Make(random, random.Integer(0, BodyMaker::kindCount - 1), size);
        a.Place(RandomRotation(random), {});
        // Starts far apart, so that the first distance is positive and gives a direction.
        b.Place(RandomRotation(random), {50, random.Number(-9, 9), random.Number(-9, 9)});

        // Closer and closer; the last step goes a little too far.
        Vector way;
        // Each step leaves the given gap along the line between the closest points. The last gap
        // is negative, between 1e-8 and 0.1 deep: from a distance of 0.001, a gap of -0.01 moves b
        // by 0.011.
        for (const double gap : {1e-2, 1e-3, 1e-3, 1e-3, -std::pow(10, random.Number(-8, -1))})
        {
            Triple onA;
            Triple onB;
            const double distance = DT_GetClosestPair(a.object.get(), b.object.get(), farthest, onA, onB);
            // Unit vector from b to a. It needs a distance above zero, which is why only the last
            // step may overlap.
            way = (Vector(onA) - Vector(onB)) * (1 / distance);
            b.MoveTo(b.solid.origin + way * (distance - gap));
        }
        DT_CollisionRecord record;
        Meeting meeting(a.object.get(), b.object.get(), DT_RESPONSE_DEPTH, Keep, &record);
        if (meeting.Test() == 0)
            return false;
        const double both = a.size + b.size;
        // The overlap along any one direction is never less than the shortest way out, so the last
        // direction gives an upper bound without a search by the model.
        EXPECT_LE(Length(Vector(First(record)) - Vector(Second(record))),
                  Overlap(a.solid, b.solid, -way) * (1 + 1e-4L) + 1e-6L * both);
        EXPECT_LE(DistanceOutside(a.solid, First(record)), 1e-6 * both);
        EXPECT_LE(DistanceOutside(b.solid, Second(record)), 1e-6 * both);
        return true;
    };
    EXPECT_GT(RunAtTwoAccuracies(count, measureOne), count);
}

TEST(Penetration, HasClosedForms)
{
    // Takes over both shapes, so each call needs new ones. Gives -1 for objects that don't meet,
    // which no length can be.
    const auto depthOf = [](DT_Shape* first, DT_Shape* second, const Triple& position, double margin)
    {
        // Declared before the objects, and so destroyed after them.
        const Handle<DT_Shape> shapes[] = {Handle<DT_Shape>(first), Handle<DT_Shape>(second)};
        const Handle<DT_Object> a(DT_CreateObject(nullptr, first));
        const Handle<DT_Object> b(DT_CreateObject(nullptr, second));
        DT_SetMargin(a.get(), margin);
        DT_SetMargin(b.get(), margin);
        DT_SetPosition(b.get(), position);
        DT_CollisionRecord record;
        Meeting meeting(a.get(), b.get(), DT_RESPONSE_DEPTH, Keep, &record);
        return meeting.Test() == 0 ? -1 : double(Length(Vector(First(record)) - Vector(Second(record))));
    };
    const Triple origin;
    const auto point = [&] { return DT_NewPoint(origin); };
    EXPECT_NEAR(depthOf(DT_NewSphere(1), DT_NewSphere(1), {1.5, 0, 0}, 0), 0.5, 1e-6);
    // Any direction is as good as another here; the radii add up to 1 + 1 = 2.
    EXPECT_NEAR(depthOf(DT_NewSphere(1), DT_NewSphere(1), {0, 0, 0}, 0), 2, 1e-6) << "concentric";
    EXPECT_NEAR(depthOf(point(), point(), {0, 1.5, 0}, 1), 0.5, 1e-6) << "by the margins alone";
    EXPECT_NEAR(depthOf(DT_NewBox(2, 2, 2), DT_NewBox(2, 2, 2), {1.5, 0.5, 0.2}, 0), 0.5, 1e-6);
    // Both boxes get the margin: 2 - 1.5 + 2 * 0.25 = 1.
    EXPECT_NEAR(depthOf(DT_NewBox(2, 2, 2), DT_NewBox(2, 2, 2), {1.5, 0.5, 0.2}, 0.25), 1, 1e-6);
    // The disk lies across the y axis. Leaving along y takes only both margins, 0.25 + 0.25, while
    // leaving over the rim would take 1.
    EXPECT_NEAR(depthOf(DT_NewDisk(1), point(), {0.5, 0, 0}, 0.25), 0.5, 1e-6) << "in a flat shape";
    // They overlap by 1 within the plane, but need no distance at all to part along y.
    EXPECT_NEAR(depthOf(DT_NewDisk(1), DT_NewDisk(1), {1, 0, 0}, 0), 0, 1e-6) << "in one plane";
    EXPECT_NEAR(depthOf(DT_NewBox(2, 2, 2), DT_NewBox(2, 2, 2), {2, 0, 0}, 0), 0, 1e-6) << "touching";
    EXPECT_EQ(depthOf(DT_NewBox(2, 2, 2), DT_NewBox(2, 2, 2), {2.001, 0, 0}, 0), -1);
}

TEST(CommonPoint, LiesInBothObjects)
{
    Random random(4);
    for (int i = 0; i < 2000 && !testing::Test::HasFailure(); ++i)
    {
        const int kindA = random.Integer(0, 6);
        const int kindB = random.Integer(0, 6);
        // Sizes run from about 0.14 to 55, so small bodies also meet large ones.
        const auto size = [&] { return std::exp(random.Number(-2, 4)); };
        Body a = BodyMaker::Make(random, kindA, size);
        Body b = BodyMaker::Make(random, kindB, size);
        a.Place(RandomRotation(random), {1e4, 5, 5});
        b.Place(RandomRotation(random), {});
        PlaceOverlapping(random, a, b);
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kindA] + " and " +
                     BodyMaker::kinds[kindB]);

        DT_CollisionRecord record;
        Meeting meeting(a.object.get(), b.object.get(), DT_RESPONSE_WITNESSED, Keep, &record);
        ASSERT_EQ(meeting.Test(), 1u);
        // Grows with the bodies. The fixed part leaves room for rounding near 1e4, where
        // neighbouring doubles are about 2e-12 apart.
        const double touching = 1e-7 * (a.size + b.size) + 1e-10;
        EXPECT_LE(DistanceOutside(a.solid, First(record)), touching);
        EXPECT_LE(DistanceOutside(b.solid, Second(record)), touching);
        EXPECT_LE(Length(Vector(First(record)) - Vector(Second(record))), touching);
    }
}
