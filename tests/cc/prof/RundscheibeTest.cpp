/*
 * Compares discs with a rounded edge, Torus and Linse_flach, with one common outline, and checks
 * the limits of their sizes and their moves. RoundedDisc builds that outline from height, diameter
 * and the radius of the flat faces. A torus is the case where the two arcs of the edge share a
 * centre and form a half circle.
 */
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Torus.h"
#include "support/MotionOracle.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace prof;
using support::MotionOracle;
using support::ProfileOutline;
using support::ShapeOracle;

namespace
{

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

/// The outline of a disc with a rounded edge.
ProfileOutline RoundedDisc(double height, double diameter, double flatRadius, double bottom)
{
    const double width = 0.5 * diameter - flatRadius;
    // The lower arc's centre lies this far above the middle, the upper one's as far below, so that
    // each arc runs through both the flat's rim and the widest point. Height 2, diameter 10 and no
    // flat give (100 - 4) / 8 = 12 and an arc radius of 13, which fits 12^2 + 5^2 = 13^2.
    const double toCentre = (4.0 * width * width - height * height) / (4.0 * height);
    const double middle = bottom + 0.5 * height;
    return ProfileOutline(bottom)
        .LineTo(bottom, flatRadius)
        .ArcTo(middle, 0.5 * diameter, middle + toCentre, flatRadius)
        .ArcTo(bottom + height, flatRadius, middle - toCentre, flatRadius)
        .LineTo(bottom + height, 0.0);
}

} // namespace

TEST(Torus, AnswersLikeItsOutline)
{
    const struct
    {
        double major;
        double minor;
        double position;
    } cases[] = {{3.0, 1.0, 0.0}, {0.5, 4.0, 5.0}, {0.0, 2.0, -7.0}, {20.0, 0.01, 1.0}};
    for (const auto& [major, minor, position] : cases)
    {
        SCOPED_TRACE(major);
        const Torus torus(major, minor, position);
        // Major 3 and minor 1 become height 2, diameter 8 and flat radius 3. Then width is 1 and
        // toCentre 0. Major 0 leaves a ball.
        ShapeOracle(torus, RoundedDisc(2.0 * minor, 2.0 * (major + minor), major, position)).CheckAll();
    }
}

TEST(Torus, RefusesSizesItCannotHave)
{
    EXPECT_NO_THROW(Torus(0.0, 1e-9, 0.0));
    // A major radius just below zero counts as rounding and is taken, while -0.1 is refused.
    EXPECT_NO_THROW(Torus(-1e-10, 1.0, 0.0));
    const double refused[][3] = {
        {1.0, 0.0, 0.0}, {-0.1, 1.0, 0.0}, {notANumber, 1.0, 0.0}, {1.0, notANumber, 0.0}, {1.0, 1.0, notANumber}};
    for (const auto& [major, minor, position] : refused)
        EXPECT_THROW(Torus(major, minor, position), WerkzeugFehler) << major << " " << minor << " " << position;
}

TEST(Linse, AnswersLikeItsOutline)
{
    const struct
    {
        double thickness;
        double diameter;
        double flatRadius;
        double position;
    } cases[] = {{2.0, 10.0, 0.0, 0.0}, {9.0, 10.0, 0.2, 3.0}, {5.0, 5.0, 0.0, -1.0}, {0.02, 10.0, 3.0, -4.0}};
    for (const auto& [thickness, diameter, flatRadius, position] : cases)
    {
        SCOPED_TRACE(thickness);
        const Linse_flach lens(thickness, diameter, flatRadius, position);
        ShapeOracle(lens, RoundedDisc(thickness, diameter, flatRadius, position)).CheckAll();
    }
}

TEST(Linse, RefusesSizesItCannotHave)
{
    EXPECT_NO_THROW(Linse(5.0, 5.0, 0.0));
    // Here an excess of 1e-10 is already too much, unlike for Linse_flach below.
    EXPECT_THROW(Linse(5.0 + 1e-10, 5.0, 0.0), WerkzeugFehler);
    // The thickness may be at most twice the rounded width: 2 * (4 / 2 - 1) = 2. An excess of
    // 5e-10 is tolerated, 2.1 is not.
    EXPECT_NO_THROW(Linse_flach(2.0 + 5e-10, 4.0, 1.0, 0.0));
    // The flat radius has a similar margin: -5e-10 passes, -2e-9 is refused.
    EXPECT_NO_THROW(Linse_flach(2.0, 4.0, -5e-10, 0.0));
    const double refused[][4] = {{5.1, 5.0, 0.0, 0.0},        {1e-10, 5.0, 0.0, 0.0},      {2.1, 4.0, 1.0, 0.0},
                                 {2.0, 4.0, -2e-9, 0.0},      {notANumber, 4.0, 1.0, 0.0}, {2.0, notANumber, 1.0, 0.0},
                                 {2.0, 4.0, notANumber, 0.0}, {2.0, 4.0, 1.0, notANumber}};
    for (const auto& [thickness, diameter, flatRadius, position] : refused)
    {
        EXPECT_THROW(Linse_flach(thickness, diameter, flatRadius, position), WerkzeugFehler)
            << thickness << " " << diameter << " " << flatRadius << " " << position;
    }
}

TEST(Rundscheibe, MovesLikeAnyShape)
{
    MotionOracle(1).CheckMoves(Torus(3.0, 1.0, 0.0));
    MotionOracle(2).CheckMoves(Linse_flach(2.0, 10.0, 1.0, -1.0));
}
