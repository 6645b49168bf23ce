/*
 * Compares a ball with a half circle turned about the axis, and checks the sizes it refuses and
 * its answer at the centre.
 */
#include "cc/prof/shapes/Kugel.h"

#include "cc/prof/ProfExceptions.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace prof;
using support::ProfileOutline;
using support::ShapeOracle;

TEST(Kugel, AnswersLikeItsOutline)
{
    for (const double position : {0.0, 3.0, -11.0})
    {
        const Kugel ball(2.5, position);
        // The position is the ball's lowest point, so the arc's centre lies one radius above it:
        // for position 3 it runs from 3 to 8 around 5.5.
        ShapeOracle(ball, ProfileOutline(position).ArcTo(position + 5.0, 0.0, position + 2.5, 0.0)).CheckAll();
    }
}

TEST(Kugel, RefusesSizesItCannotHave)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_NO_THROW(Kugel(1e-9, 0.0));
    EXPECT_THROW(Kugel(1e-10, 0.0), WerkzeugFehler);
    EXPECT_THROW(Kugel(nan, 0.0), WerkzeugFehler);
    EXPECT_THROW(Kugel(1.0, nan), WerkzeugFehler);
}

TEST(Kugel, HasNoDirectionAtItsCentre)
{
    const Kugel ball(1.0, 0.0);
    const double centre[3] = {0.0, 0.0, 1.0};
    const double edge[3] = {0.0, 0.0, 1.0};
    double direction[3];
    double distance;
    // All directions are equally near at the centre, so the side keeps this value and the result
    // is true.
    int side = 7;
    EXPECT_TRUE(ball.DistanceToPoint(centre, edge, &side, nullptr, nullptr, direction, distance));
    EXPECT_EQ(distance, -1.0);
    EXPECT_EQ(side, 7);
}
