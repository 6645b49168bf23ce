#include "cc/prof/shapes/Werkzeugscheibe.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Torus.h"
#include "support/MotionOracle.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

using namespace prof;
using support::ProfileOutline;
using support::ShapeOracle;

/// A slice has no closed forms for lines and sections: this proves the searches too.
TEST(Werkzeugscheibe, AnswersLikeTheOutlineBetweenTheCuts)
{
    const Kugel ball(5.0, -1.0);
    const double cuts[][2] = {{2.0, 7.0}, {-1.0, 3.0}, {5.0, 8.5}, {3.9, 4.1}};
    for (const auto& [lower, upper] : cuts)
    {
        const auto radiusAt = [](double z) { return std::sqrt(25.0 - (z - 4.0) * (z - 4.0)); };
        const Werkzeugscheibe slice(ball, lower, upper);
        const Werkzeugscheibe lowerPart(ball, -1.0, upper);
        const Werkzeugscheibe sliceOfSlice(lowerPart, lower, 9.0);
        const ProfileOutline outline = ProfileOutline(lower)
                                           .LineTo(lower, radiusAt(lower))
                                           .ArcTo(upper, radiusAt(upper), 4.0, 0.0)
                                           .LineTo(upper, 0.0);
        ShapeOracle(slice, outline).CheckAll();
        ShapeOracle(sliceOfSlice, outline).CheckAll();
    }
}

TEST(Werkzeugscheibe, KeepsTheFacesOfTheShapeItself)
{
    const Konus_links_hoch cone(5.0, 1.0, 2.0, 0.0);
    for (const auto& [lower, upper] : {std::pair(0.0, 5.0), std::pair(0.0, 3.0), std::pair(1.0, 4.0)})
    {
        const Werkzeugscheibe slice(cone, lower, upper);
        const ProfileOutline outline =
            ProfileOutline(lower).LineTo(lower, 1.0 + lower / 5.0).LineTo(upper, 1.0 + upper / 5.0).LineTo(upper, 0.0);
        ShapeOracle(slice, outline).CheckAll();
    }
}

TEST(Werkzeugscheibe, KeepsWhatAFaceIsLevelWith)
{
    const Torus torus(3.0, 2.0, 0.0);
    for (const auto& [lower, upper] : {std::pair(0.0, 4.0), std::pair(0.0, 2.0), std::pair(1.0, 3.0)})
    {
        const auto radiusAt = [](double z) { return 3.0 + std::sqrt(4.0 - (z - 2.0) * (z - 2.0)); };
        const Werkzeugscheibe slice(torus, lower, upper);
        ShapeOracle oracle(slice, ProfileOutline(lower)
                                      .LineTo(lower, radiusAt(lower))
                                      .ArcTo(upper, radiusAt(upper), 2.0, 3.0)
                                      .LineTo(upper, 0.0));
        oracle.CheckPoints();
        oracle.CheckTriangles();
    }
}

TEST(Werkzeugscheibe, HasNoRimWhereTheShapeItselfEnds)
{
    const Torus torus(3.0, 2.0, 0.0);
    const double besideFace[3] = {3.00005, 0.0, -1e-15};
    double direction[3];
    double distance;
    Werkzeugscheibe(torus, 0.0, 2.0)
        .DistanceToPoint(besideFace, nullptr, nullptr, nullptr, nullptr, direction, distance);
    EXPECT_NEAR(distance, 0.0, 1e-9);
}

TEST(Werkzeugscheibe, MovesLikeAnyShape)
{
    const Kugel ball(5.0, -1.0);
    support::MotionOracle().CheckMoves(Werkzeugscheibe(ball, 2.0, 7.0));
}

TEST(Werkzeugscheibe, NeedsAscendingHeights)
{
    const Kugel ball(1.0, 0.0);
    EXPECT_THROW(Werkzeugscheibe(ball, 0.5, 0.5), WerkzeugFehler);
    EXPECT_THROW(Werkzeugscheibe(ball, 1.5, 0.5), WerkzeugFehler);
    EXPECT_EQ(Werkzeugscheibe(ball, 0.0, 1.0).GetLowerRadius(), 0.0);
    EXPECT_EQ(Werkzeugscheibe(ball, 0.0, 1.0).GetUpperRadius(), 1.0);
}
