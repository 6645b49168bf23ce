#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/shapes/AsyTonne.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Kugel.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Torus.h"
#include "cc/prof/shapes/Zylinder.h"

#include <gtest/gtest.h>

using namespace prof;

namespace
{

/// Each has the radius 2 at height 2.
class EveryShape : public ::testing::Test
{
protected:
    const Kugel ball{2.0, 0.0};
    const Zylinder_hoch cylinder{10.0, 2.0, 0.0};
    const Torus torus{1.0, 1.0, 1.0};
    const Linse lens{2.0, 4.0, 1.0};
    const AsyTonne barrel{2.0, -3.0, 5.0, 0.0, 4.0};
    const Werkzeug* const shapes[5] = {&ball, &cylinder, &torus, &lens, &barrel};
};

} // namespace

TEST_F(EveryShape, NeverLeavesAPointInsideWithoutMoving)
{
    const double still[3] = {0.0, 0.0, 0.0};
    const double inside[3] = {1.0, 0.0, 2.0};
    const double outside[3] = {3.0, 0.0, 2.0};
    for (const Werkzeug* shape : shapes)
    {
        double travels[2];
        EXPECT_THROW(shape->IntersectLine(Punkt(inside), still, travels), WerkzeugFehler);
        EXPECT_EQ(shape->IntersectLine(Punkt(outside), still, travels), 0);
    }
}

TEST_F(EveryShape, MeetsAPointThatStartsFarAway)
{
    const double motion[3] = {1.0, 0.0, 0.0};
    const double point[3] = {1e6 + 0.1, 1.2, 2.0};
    for (const Werkzeug* shape : shapes)
    {
        double travels[2];
        ASSERT_EQ(shape->IntersectLine(Punkt(point), motion, travels), 2);
        EXPECT_NEAR(travels[0], point[0] - 1.6, 1e-8);
        EXPECT_NEAR(travels[1], point[0] + 1.6, 1e-8);
    }
}

TEST_F(EveryShape, MeetsAnEdgeThatComesAlongItsAxis)
{
    const double start[3] = {0.0, 0.0, 20.0};
    const double end[3] = {0.0, 0.0, 20.3};
    for (const Werkzeug* shape : shapes)
    {
        for (double speed = 1.0; speed < 50.0; ++speed) // some don't give an exact unit vector
        {
            const double motion[3] = {0.0, 0.0, speed};
            double travels[2];
            ASSERT_EQ(Kante(start, end).TranslationInterval(*shape, motion, travels), 2) << speed;
            EXPECT_NEAR(travels[0] * speed, start[2] - shape->GetTopHeight(), 1e-9);
            EXPECT_NEAR(travels[1] * speed, end[2] - shape->GetBottomHeight(), 1e-9);
        }
    }
}

TEST_F(EveryShape, FindsOnlyOpenContactsAndOnlyWithinTheEdge)
{
    // The shapes travel along x against edges along y at x = 5, which they touch at y = 0.
    const auto sweepOf = [](const Kante& edge) {
        return EdgeSweep{edge, {1.0, 0.0, 0.0}, {0.0, 0.0, 1.0}, -2.0, {1.0, 0.0, 0.0}, -5.0, {0.0, 0.0, 2.0}};
    };
    const double points[3][3] = {{5.0, -1.0, 2.0}, {5.0, 1.0, 2.0}, {5.0, 3.0, 2.0}};
    const Kante across(points[0], points[2]);
    const Kante beside(points[1], points[2]);
    for (const Werkzeug* shape : shapes)
    {
        EdgeTouch entry = {true, -9.0, 1.0};
        EdgeTouch exit;
        shape->EdgeEntryExit(sweepOf(across), entry, exit);
        EXPECT_EQ(entry.travel, -9.0);
        EXPECT_NEAR(exit.travel, 7.0, 1e-12);
        EXPECT_NEAR(exit.parameter, 0.25, 1e-12);

        entry = exit = {};
        ::testing::internal::CaptureStderr();
        EXPECT_THROW(shape->EdgeEntryExit(sweepOf(beside), entry, exit), WerkzeugFehler);
        EXPECT_EQ(::testing::internal::GetCapturedStderr(), "lambda_ein passt nicht: -0.5000000000\n");
    }
}

TEST(Werkzeug, HasNoRadiusAtItsPoles)
{
    const Kugel ball(20.1, -19.87);
    const Linse lens(1.27, 163.9, -19.87);
    for (const Werkzeug* shape : std::initializer_list<const Werkzeug*>{&ball, &lens})
    {
        EXPECT_EQ(shape->RadiusAtHeight(shape->GetBottomHeight()), 0.0);
        EXPECT_EQ(shape->RadiusAtHeight(shape->GetTopHeight()), 0.0);
    }
}

TEST(Werkzeug, FollowsALineThatAllButRunsAlongTheAxis)
{
    const Zylinder_hoch needle(1000.0, 0.5, 0.0);
    for (const double tilt : {1e-11, 9e-10, 2e-9})
    {
        const double point[3] = {0.0, 0.0, 499.0};
        const double line[3] = {tilt, 0.0, 1.0};
        double direction[3];
        double distance;
        needle.DistanceToLine(point, line, nullptr, nullptr, direction, distance);
        EXPECT_NEAR(distance, -0.5, 1e-12) << tilt;
    }
}

TEST(Werkzeug, PassesAnEdgeWithItsTip)
{
    const Konus_rechts_hoch cone(2.4451954290278981, 5.4326450009213394, 1e-9, 18.386449772663291);
    const double start[3] = {0.0, 0.0, 13.354468849241737};
    const double end[3] = {-0.48073248160289406, 0.034270087395794332, start[2]};
    const double motion[3] = {-1.0732250327278129e-08, 3.2802732746490054e-09, -2.0585439026874761};
    double travels[2];
    ASSERT_EQ(Kante(start, end).TranslationInterval(cone, motion, travels), 2);
    EXPECT_NEAR(travels[0], (start[2] - cone.GetBottomHeight()) / motion[2], 1e-7);
    EXPECT_NEAR(travels[1], (start[2] - cone.GetTopHeight()) / motion[2], 1e-7);
}

/// The edges only touch the tip or run from it along the side: nothing but the face lies inside.
TEST(Werkzeug, FindsTheDepthOfAFaceNextToItsTip)
{
    const auto depth = [](const Werkzeug& cone, const double(&corners)[3][3])
    {
        const double origin[3] = {0.0, 0.0, 0.0};
        const double axis[3] = {0.0, 0.0, 1.0};
        double direction[3];
        return -Dreieck(corners[0], corners[1], corners[2]).DistanceToTool({origin, axis}, cone, direction);
    };
    EXPECT_NEAR(depth(Konus_links_hoch(0.18288958124112556, 1e-9, 1.0991141010754206, 0.0),
                      {{2.9069823076549288e-12, -1.0499817457505584e-10, -1.9622039936488374e-10},
                       {-0.79264780002501756, -0.76142056204036679, 0.18288958124112556},
                       {0.0, -1.0991141010754053, 0.18288958124101926}}),
                0.013378823, 1e-8);
    EXPECT_NEAR(depth(Konus_rechts_hoch(6.0, 2.0993713792716351, 1e-9, 155.61059312946705),
                      {{103.93176420254503, -29.148971964789968, 339.01867957276818},
                       {-230.11486783292901, 64.538612261074192, -231.18788073107194},
                       {103.93176420256448, -28.059978715804107, 335.90633863033588}}),
                0.040306655, 1e-8);
}
