/*
 * Checks a solid of revolution with a cavity: triangles have to meet its wall and pass freely
 * through the hollow. The tests build a tube or washer, place it with SetPosition or SetMotion and
 * then ask CheckTriangle, directly or through Touches. Expected answers come from triangles worked
 * out by hand, from points sampled over a triangle and measured by DepthInWall, or from an oracle
 * for moves. The last tests cover copies, which have to outlive their source, and cavities that
 * the constructor refuses.
 */
#include "cc/primitives/shapes/CollisionHollowGeometry.h"

#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "support/Exceptions.h"
#include "support/MotionOracle.h"
#include "support/TubeOracle.h"

#include <gtest/gtest.h>

using namespace cc;
using Point = kxFrame::Point;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const Point x(1.0, 0.0, 0.0);

struct Triangle
{
    // Declared before the triangle, because members are initialised in this order and the triangle
    // is made from the addresses of these very points.
    Point vertices[3];
    collTri triangle{&vertices[0], &vertices[1], &vertices[2]};
};

bool Touches(const kxCollPrimitiveGeo& primitive, const Point& a, const Point& b, const Point& c)
{
    // The temporary lives to the end of the full expression, so the addresses given to its
    // triangle stay valid during the check.
    return primitive.CheckTriangle(Triangle{{a, b, c}}.triangle).collides;
}

/// A cone from radius 4 at height 10 to radius 6 at height 18, with a cavity that leaves a wall of 1. All its faces can
/// lie further out.
CollisionHollowGeometry MakeTube(double further = 0.0)
{
    // Both ends move out, hence twice the distance. For 0.5 the tube starts at 9.5 and is 9 high,
    // with radii 4.5 and 6.5 outside and 2.5 and 4.5 inside.
    const double height = 8.0 + 2.0 * further;
    return {kxCollCone(10.0 - further, 4.0 + further, 6.0 + further, height, 0, tolerance),
            {3.0 - further, 5.0 - further, height}};
}

/// How deep a point lies in that wall, negative outside.
double DepthInWall(const Point& point)
{
    // The middle of the wall has radius 3.5 at height 10 and widens by 2 over a height of 8, which
    // is 0.25 per unit.
    const double fromMiddle = std::hypot(point.x, point.y) - 3.5 - 0.25 * (point.z - 10.0);
    // The division turns a horizontal distance into one at right angles to the slanted wall. The
    // nearest surface decides: radius 4 at height 12 lies on the middle, 2 and 6 from the end
    // faces, so its depth is 0.5 / 1.031 = 0.485.
    return std::min({(0.5 - std::abs(fromMiddle)) / std::hypot(1.0, 0.25), point.z - 10.0, 18.0 - point.z});
}

} // namespace

TEST(CollisionHollowGeometry, CollidesWithItsWallOnly)
{
    const CollisionHollowGeometry tube = MakeTube();
    EXPECT_FALSE(Touches(tube, {0.0, 0.0, 11.0}, {1.0, 0.0, 12.0}, {0.0, 1.0, 17.0}));
    EXPECT_FALSE(Touches(tube, {0.0, 0.0, 0.0}, {1.0, 0.0, 0.0}, {0.0, 1.0, 90.0})); // right through the cavity
    EXPECT_TRUE(Touches(tube, {0.0, 0.0, 11.0}, {9.0, 0.0, 12.0}, {0.0, 1.0, 12.0}));
    // Lies wholly inside the material and crosses no surface: at height 10.5 the wall reaches from
    // 3.125 to 4.125.
    EXPECT_TRUE(Touches(tube, {3.5, 0.0, 10.5}, {3.6, 0.0, 10.5}, {3.5, 0.1, 10.5}));
    // Too thin for a normal: an edge that begins in the cavity and leaves it through the opening, or through the wall.
    EXPECT_FALSE(Touches(tube, {0.0, 0.0, 12.0}, {0.0, 0.0, 20.0}, {0.0, 0.0, 30.0}));
    EXPECT_TRUE(Touches(tube, {0.0, 0.0, 12.0}, {20.0, 0.0, 12.0}, {30.0, 0.0, 12.0}));
}

TEST(CollisionHollowGeometry, AgreesWithSampledPoints)
{
    constexpr double unclear = 1e-6;
    CollisionHollowGeometry tube = MakeTube();
    support::MotionOracle moves(1);
    for (int i = 0; i < GetCaseCount(300) && !HasFailure(); ++i)
    {
        const support::MotionOracle::Case next = moves.MakeCase(tube.GetOuter().GetShape());
        SCOPED_TRACE(next.GetText());
        const auto point = [](const double* v) { return Point(v[0], v[1], v[2]); };
        const Triangle wall{{point(next.points[0]), point(next.points[1]), point(next.points[2])}};
        const kxFrameMove move(point(next.start), point(next.end), point(next.startAxis), point(next.endAxis), x, x);

        // The case describes a move, but only its start is used, with the tube at rest.
        tube.SetPosition(move.GetStart());
        const bool collides = tube.CheckTriangle(wall.triangle).collides;
        const auto toFrame = move.GetStart().ToMatrix().GetInverse();
        double deepest = -1e9;
        constexpr int steps = 30;
        for (int k = 0; k <= steps; ++k)
            for (int m = 0; k + m <= steps; ++m)
            {
                Point sample = wall.vertices[0] + (wall.vertices[1] - wall.vertices[0]) * (k / double(steps)) +
                               (wall.vertices[2] - wall.vertices[0]) * (m / double(steps));
                // DepthInWall measures in the tube's own frame, so the sample has to go back
                // through the placement.
                sample.Transform(toFrame);
                deepest = std::max(deepest, DepthInWall(sample));
            }
        const double spacing =
            std::max((wall.vertices[1] - wall.vertices[0]).Length(), (wall.vertices[2] - wall.vertices[0]).Length()) /
            steps;
        // A sample inside the wall proves contact. No point of the triangle is further than the
        // spacing from a sample, so it is free if all samples are further out than that. Between
        // the two the samples prove nothing.
        if (deepest > unclear || deepest < -spacing)
        {
            ASSERT_EQ(collides, deepest > 0.0) << "depth " << deepest;
        }
    }
}

TEST(CollisionHollowGeometry, FindsContactsOnMovesThatComeClose)
{
    for (const bool hollow : {true, false})
    {
        support::TubeOracle oracle(1);
        for (int i = 0; i < GetCaseCount(1000); ++i)
            ASSERT_EQ(support::TubeOracle::Check(oracle.MakeCase(hollow), 200), "");
    }
}

/// An edge pivots next to the rim of the opening all through a half-turn, which no number of steps can prove free.
TEST(CollisionHollowGeometry, AssumesContactThatItCannotRuleOutAndSaysSo)
{
    CollisionHollowGeometry tube(kxCollCylinder(0.0, 60.0, 0.5, 0, tolerance), {50.0, 50.0, 0.5});
    // The first edge crosses height 0 at radius 50 - 1e-7, just within the opening of radius 50.
    const Triangle pivoting{{{45.0 - 1e-7, 0.0, 2.0}, {55.0 - 1e-7, 0.0, -2.0}, {40.0, 0.0, 1.0}}};
    // The axis swings about the x axis, on which that crossing point lies, so the gap never
    // widens. The 1e-5 keeps the two axes from being exactly opposite, which a move refuses.
    tube.SetMotion(kxFrameMove(Point(), Point(), {0.0, 1.0, 1e-5}, {0.0, -1.0, 1e-5}, x, x));
    const kxCheckRes result = tube.CheckTriangle(pivoting.triangle);
    EXPECT_TRUE(result.collides);
    EXPECT_TRUE(result.HasError());
}

TEST(CollisionHollowGeometry, MeetsWhatPassesAWasherOfNoThickness)
{
    CollisionHollowGeometry washer(kxCollCylinder(0.0, 6.0, 1e-9, 0, tolerance), {5.0, 5.0, 1e-9});
    // The washer passes the triangle's plane for an instant, three quarters into the move, so
    // looking at separate positions could miss it.
    washer.SetMotion(kxFrameMove({0.0, 0.0, 3.0}, {0.0, 0.0, -1.0}, {0.0, 0.0, 1.0}));
    EXPECT_FALSE(Touches(washer, {0.0, 0.0, 0.0}, {4.9, 0.0, 0.0}, {0.0, 1.0, 0.0}));
    EXPECT_TRUE(Touches(washer, {0.0, 0.0, 0.0}, {5.1, 0.0, 0.0}, {0.0, 1.0, 0.0}));
}

TEST(CollisionHollowGeometry, IsAPieceOfItsOwn)
{
    auto original = std::make_unique<CollisionHollowGeometry>(MakeTube());
    original->SetPosition(kxFrame({100.0, 0.0, 0.0}, {0.0, 0.0, 1.0}, x));
    const std::unique_ptr<kxCollPrimitiveGeo> clone = original->Clone();
    CollisionHollowGeometry assigned = MakeTube(0.5);
    assigned = *original;
    original.reset();
    EXPECT_TRUE(Touches(*clone, {103.5, 0.0, 10.5}, {103.6, 0.0, 10.5}, {103.5, 0.1, 10.5}));
    // The cavity has radius 3.5 at height 12, so a point 2.9 from the axis is free only if the
    // cavity was assigned too.
    EXPECT_FALSE(Touches(assigned, {100.0, 0.0, 11.0}, {102.9, 0.0, 12.0}, {100.0, 1.0, 17.0}));
}

TEST(CollisionHollowGeometry, NeedsACavityThatFits)
{
    const kxCollCylinder cylinder(0.0, 5.0, 30.0, 0, tolerance);
    // The cavity may reach the side at one end, and its height may be off by rounding.
    EXPECT_NO_THROW(CollisionHollowGeometry(cylinder, {5.0, 4.0, 30.000000000001}));
    EXPECT_NO_THROW(CollisionHollowGeometry(cylinder, {0.0, 0.0, 30.0}));
    // A radius of 0 is accepted at both ends together, but not at one end alone.
    EXPECT_CODE(CollisionHollowGeometry(cylinder, {0.0, 4.0, 30.0}), 7000);
    EXPECT_CODE(CollisionHollowGeometry(cylinder, {5.1, 4.0, 30.0}), 7000);
    EXPECT_CODE(CollisionHollowGeometry(cylinder, {4.0, 4.0, 29.0}), 7000);
    // The height of 10 matches the sphere, so it is the kind of shape that gets refused.
    EXPECT_MESSAGE(CollisionHollowGeometry(kxCollSphere(0.0, 5.0, tolerance), {1.0, 1.0, 10.0}),
                   L"Incorrect geometry used as hollow geometry");
}
