/*
 * Compares upright and flat cylinders and cones with outlines drawn from their sizes, and checks
 * which sizes each class takes. CheckAgainstOutline turns the sizes into a profile and hands it
 * with the shape to ShapeOracle, while Accepts turns a constructor's WerkzeugFehler into a plain
 * yes or no. The last test fixes by hand the distances and side codes at points where the nearest
 * surface point is not unique, or where the tolerance decides.
 */
#include "cc/prof/ProfExceptions.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Zylinder.h"
#include "support/MotionOracle.h"
#include "support/ShapeOracle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace prof;
using support::ProfileOutline;
using support::ShapeOracle;

namespace
{

template <class Shape>
void CheckAgainstOutline(const Shape& shape, double height, double bottomRadius, double topRadius)
{
    // The outline starts at the bottom that the shape itself reports, so callers pass only sizes
    // and need not repeat the position.
    const double bottom = shape.GetBottomHeight();
    const double top = bottom + height;
    // Coordinates are height first, then radius. With the bottom at 0, a height of 10 and radii 1
    // and 4 give the corners (0, 1), (10, 4) and (10, 0).
    const ProfileOutline outline =
        ProfileOutline(bottom).LineTo(bottom, bottomRadius).LineTo(top, topRadius).LineTo(top, 0.0);
    SCOPED_TRACE(::testing::Message() << height << " high, " << bottomRadius << " to " << topRadius << " wide");
    ShapeOracle(shape, outline).CheckAll();
}

/// Whether a shape of the class can have these sizes.
template <class Shape, class... Sizes>
bool Accepts(Sizes... sizes)
{
    try
    {
        // The sizes are followed by a position of 0, so only they can cause a refusal. An
        // exception of another type is not caught and fails the test.
        Shape(sizes..., 0.0);
        return true;
    }
    catch (const WerkzeugFehler&)
    {
        return false;
    }
}

} // namespace

TEST(Kegelstumpf, AnswersLikeItsOutline)
{
    CheckAgainstOutline(Zylinder_hoch(10.0, 2.0, 0.0), 10.0, 2.0, 2.0);
    CheckAgainstOutline(Zylinder_flach(4.0, 5.0, -20.0), 4.0, 5.0, 5.0);
    CheckAgainstOutline(Konus_links_hoch(10.0, 1.0, 4.0, 0.0), 10.0, 1.0, 4.0);
    CheckAgainstOutline(Konus_rechts_hoch(10.0, 4.0, 1.0, -3.0), 10.0, 4.0, 1.0);
    CheckAgainstOutline(Konus_links_flach(2.0, 1.0, 4.0, 1.0), 2.0, 1.0, 4.0);
    CheckAgainstOutline(Konus_rechts_flach(2.0, 4.0, 1.0, 0.0), 2.0, 4.0, 1.0);
    // On the border between tall and flat, and a rim like a knife's edge.
    CheckAgainstOutline(Konus_links_flach(4.0, 1.0, 4.0, 0.0), 4.0, 1.0, 4.0);
    CheckAgainstOutline(Konus_rechts_flach(0.05, 20.0, 0.01, 0.0), 0.05, 20.0, 0.01);
}

TEST(Kegelstumpf, MeetsTrianglesAlongMoves)
{
    support::MotionOracle(1).CheckMoves(Zylinder_hoch(10.0, 2.0, 0.0));
    support::MotionOracle(2).CheckMoves(Konus_rechts_flach(2.0, 4.0, 1.0, 5.0));
}

// A diameter equal to the height counts as flat: at height 10 the radius 4.9 fits only the tall
// cylinder and 5.0 only the flat one.
TEST(Kegelstumpf, RefusesSizesOfAnotherClass)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_TRUE(Accepts<Zylinder_hoch>(10.0, 4.9));
    EXPECT_FALSE(Accepts<Zylinder_hoch>(10.0, 5.0));
    EXPECT_FALSE(Accepts<Zylinder_hoch>(10.0, 1e-10));
    EXPECT_TRUE(Accepts<Zylinder_flach>(10.0, 5.0));
    EXPECT_FALSE(Accepts<Zylinder_flach>(10.0, 4.9));
    EXPECT_FALSE(Accepts<Zylinder_flach>(nan, 5.0));

    // Every row is tried on all four classes, and no row expects more than one to accept it. Empty
    // braces set all four flags to false, as for equal radii, which make no cone. NaN needs rows
    // of its own because every ordered comparison with it is false, so a test for "too small"
    // alone would let it pass.
    const struct
    {
        double height;
        double bottomRadius;
        double topRadius;
        bool accepted[4]; ///< links_hoch, rechts_hoch, links_flach, rechts_flach
    } cases[] = {
        {10.0, 1.0, 4.0, {true, false, false, false}},
        {10.0, 4.0, 1.0, {false, true, false, false}},
        {4.0, 1.0, 4.0, {false, false, true, false}},
        {4.0, 4.0, 1.0, {false, false, false, true}},
        {4.0, 2.0, 2.0, {}},
        {1e-10, 1.0, 4.0, {}},
        {10.0, 1e-10, 4.0, {}},
        {10.0, nan, 4.0, {}},
        {10.0, 1.0, nan, {}},
        {nan, 4.0, 1.0, {}},
    };
    for (const auto& [height, bottomRadius, topRadius, accepted] : cases)
    {
        SCOPED_TRACE(::testing::Message() << height << " " << bottomRadius << " " << topRadius);
        EXPECT_EQ(Accepts<Konus_links_hoch>(height, bottomRadius, topRadius), accepted[0]);
        EXPECT_EQ(Accepts<Konus_rechts_hoch>(height, bottomRadius, topRadius), accepted[1]);
        EXPECT_EQ(Accepts<Konus_links_flach>(height, bottomRadius, topRadius), accepted[2]);
        EXPECT_EQ(Accepts<Konus_rechts_flach>(height, bottomRadius, topRadius), accepted[3]);
    }
}

/// What the side codes say of points inside that no single face is nearest to.
TEST(Kegelstumpf, FacesAllWaysOnItsBisectors)
{
    const Zylinder_hoch cylinder(10.0, 2.0, 0.0);
    const Zylinder_flach drum(4.0, 5.0, 0.0);
    const Konus_links_hoch cone(10.0, 1.0, 4.0, 0.0);
    // Differs from the codes -1, 0 and 1, so it shows whether the call left the side alone.
    constexpr int unwritten = 7;
    const struct
    {
        // A reference keeps the derived shape intact; the shapes must outlive the table.
        const Werkzeug& shape;
        double point[3];
        double edge[3];
        // Negative inside. The cone widens by 0.3 per unit of height and has radius 2.5 at height
        // 5, so its slanted side is 2.5 / hypot(1, 0.3) away from the axis.
        double distance;
        // 1 if the edge has a positive product with all nearest normals, -1 if with none, 0 if
        // they differ. At (1, 0, 1) the cylinder's normals are (0, 0, -1) and (1, 0, 0): edge (1,
        // 0, -1) gives 1 and 1, hence 1, while (1, 0, 1) gives -1 and 1, hence 0.
        int side;
    } cases[] = {
        {cylinder, {0, 0, 5}, {1, 0, 0}, -2.0, unwritten}, // the deepest points
        {drum, {2, 0, 2}, {1, 0, 0}, -2.0, unwritten},
        {cylinder, {1, 0, 1}, {1, 0, -1}, -1.0, 1}, // between the bottom and the side
        {cylinder, {1, 0, 1}, {-1, 0, 1}, -1.0, -1},
        {cylinder, {1, 0, 1}, {1, 0, 1}, -1.0, 0},
        {cylinder, {1, 0, 9}, {1, 0, 1}, -1.0, 1},                     // between the top and the side
        {cone, {0, 0, 5}, {0, 0, 1}, -2.5 / std::hypot(1.0, 0.3), -1}, // on the axis, with the wide end ahead
        {cone, {0, 0, 5}, {1, 0, 0}, -2.5 / std::hypot(1.0, 0.3), 0},
        {cylinder, {2 + 5e-10, 0, 5}, {1, 0, 0}, 0.0, 1}, // within the tolerance of the surface
    };
    for (const auto& [shape, point, edge, expected, expectedSide] : cases)
    {
        SCOPED_TRACE(::testing::PrintToString(point) + ::testing::PrintToString(edge));
        double direction[3];
        double distance;
        int side = unwritten;
        // Only the second edge is given, so the result depends on it alone: false for side -1,
        // true otherwise, also when the side stays unwritten.
        const bool result = shape.DistanceToPoint(point, nullptr, nullptr, edge, &side, direction, distance);
        // Much tighter than the offset of 5e-10 in the last row, so a point that close to the
        // surface has to be reported at distance zero.
        EXPECT_NEAR(distance, expected, 1e-15);
        EXPECT_EQ(side, expectedSide);
        EXPECT_EQ(result, side != -1);
    }
}
