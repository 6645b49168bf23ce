/*
 * Compares the direct gap between a ball and another convex shape with the result of the general
 * GJK search. Random boxes, cylinders and balls are turned, scaled and placed, and both ways must
 * agree on the distance and, where the shapes are clearly apart, on the closest points. For
 * sheared shapes the direct way has to decline.
 */
#include "solid/convex/queries/BallDistance.h"
#include "solid/convex/queries/GjkSimplex.h"
#include "support/Placements.h"

#include <gtest/gtest.h>

using namespace convex;

namespace
{

Vector ToVector(const cadcam::kxTPoint3d<double>& point)
{
    return {point.x, point.y, point.z};
}

DT_Convex MakeBall(double radius)
{
    DT_Convex ball;
    ball.radius = ball.size = radius;
    return ball;
}

/// A box, a cylinder or a ball; the first two can be flat.
DT_Convex MakeOther(Random& random)
{
    const auto pickSize = [&] { return random.Integer(0, 5) == 0 ? 0.0 : random.Number(0.1, 5); };
    const double radius = random.Number(0.1, 5);
    const double height = pickSize();
    DT_Convex other = MakeBall(radius);
    other.kind = std::array{DT_Convex::Kind::Box, DT_Convex::Kind::Rings, DT_Convex::Kind::Point}[random.Integer(0, 2)];
    if (other.kind == DT_Convex::Kind::Point)
        return other;
    const bool isBox = other.kind == DT_Convex::Kind::Box;
    other.radius = random.Flip() ? 0 : radius;
    other.axis[0] = {isBox ? radius : 1, 0, 0};
    other.axis[1] = {0, isBox ? height : 1, 0};
    other.axis[2] = {0, 0, isBox ? pickSize() : 1};
    other.ringRadius[0] = other.ringRadius[1] = radius;
    other.ringHeight[0] = -height;
    other.ringHeight[1] = height;
    // The farthest corner of a box lies sqrt(75), about 8.7, from its centre and the rim of a
    // cylinder less, so 10 plus the radius encloses both.
    other.size = 10 + other.radius;
    return other;
}

/// Turned, and scaled by up to 2, as exactly as single precision allows.
DT_Placement MakePlacement(Random& random)
{
    const double scale = random.Number(0.5, 2);
    const auto matrix = MakeRandomPlacement<float>(random, 100);
    DT_Placement placement;
    // One scale for all three axes keeps the basis free of shear, which FindBallGap would decline.
    for (int i = 0; i < 3; ++i)
        placement.basis.column[i] = Vector{matrix(0, i), matrix(1, i), matrix(2, i)} * scale;
    placement.origin = {matrix(0, 3), matrix(1, 3), matrix(2, 3)};
    return placement;
}

} // namespace

TEST(BallDistance, IsThatOfTheGeneralSearch)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(3000); ++i)
    {
        const DT_Placement placement = MakePlacement(random);
        const DT_Convex other = Placed(MakeOther(random), placement, UniformScale(placement.basis));
        DT_Convex ball = MakeBall(random.Number(0, 5));
        ball.centre = other.centre + ToVector(random.Point3d<double>(12));
        const bool ballFirst = random.Flip();
        const DT_Convex& a = ballFirst ? ball : other;
        const DT_Convex& b = ballFirst ? other : ball;

        CoreGap gap;
        ASSERT_TRUE(FindBallGap(a, b, gap));
        GjkSimplex simplex;
        Vector direction;
        const bool isApart = simplex.Search(a, b, {1e300, 0, 1e-12, 0}, direction) != GjkSimplex::Outcome::Together;
        ASSERT_NEAR(Length(gap.between), isApart ? simplex.Distance() : 0, 1e-6) << i;
        // Close to contact a tiny error in position can turn the direction between the shapes, so
        // the points are compared only beyond 1e-3.
        if (isApart && simplex.Distance() > 1e-3)
        {
            ASSERT_LT(Length(gap.between - simplex.Closest()), 1e-5) << i;
            ASSERT_LT(Length(gap.pointOfA - simplex.PointOfA()), 1e-5) << i;
        }
    }
}

TEST(BallDistance, LeavesShearedShapesToTheGeneralSearch)
{
    DT_Convex box = MakeBall(1);
    box.kind = DT_Convex::Kind::Box;
    // The second column leans by 0.1 towards the first, so the axes are no longer perpendicular.
    // Even a ball placed like this is declined, as it is no ball any more.
    const DT_Placement sheared{{{{1, 0, 0}, {0.1, 1, 0}, {0, 0, 1}}}, {}};
    CoreGap gap;
    EXPECT_FALSE(FindBallGap(MakeBall(1), Placed(box, sheared, UniformScale(sheared.basis)), gap));
    EXPECT_FALSE(FindBallGap(Placed(MakeBall(1), sheared, 0), MakeBall(1), gap));
}
