/*
 * Grows and shrinks collision primitives through the offset factory and compares the outcome with
 * distances measured from the source shape. A source accepts the factory as a visitor, and the
 * factory appends what it makes to the vector it was built with, which may stay empty or receive
 * several pieces. Random points test the general rule on a table of shapes. The later tests pin
 * down the limits with numbers worked out by hand: tips, flat shoulders, unequal offsets, shapes
 * that vanish, cavities and the three-axis variant. Rough mode has to be set before the source is
 * visited, since the visit does the work.
 */
#include "cc/convert/offset/kxToolPrimitiveOffsetFactory.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "cc/prof/obstacles/Punkt.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

using namespace cc;
using Point = kxFrame::Point;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

kxPrimitiveVector Offset(const kxCollPrimitiveGeo& source, double lower, double upper, bool rough = false)
{
    // The factory fills this vector during the visit, so the vector has to exist before the
    // factory and outlive it.
    kxPrimitiveVector output(tolerance);
    // The lower offset is passed as both the first and the third value, so a difference between
    // the ends comes from the second value alone.
    kxToolPrimitiveOffsetFactory factory(output, {lower, upper, lower});
    if (rough)
        factory.SetRoughOffset();
    source.Accept(factory);
    return output;
}

bool Covers(const kxPrimitiveVector& part, const Point& point)
{
    // A copy may consist of several pieces, so one hit is enough. An empty copy covers nothing.
    return std::any_of(part.begin(), part.end(),
                       [&](const auto& primitive) { return primitive->CheckPoint(point).collides; });
}

// The distance is negative inside the solid, which lets the same comparisons serve growing and
// shrinking.
double DistanceFrom(const kxCollPrimitiveGeo& primitive, const Point& point)
{
    // Casting to a reference throws std::bad_cast for a primitive that has no analytic shape, so
    // such a case can't be measured wrongly in silence.
    const auto& solid = dynamic_cast<const kxCollAnalyticGeo&>(primitive);
    double direction[3];
    return prof::Punkt(point.GetCoordinates()).DistanceToTool(solid.GetShapePlacement(), solid.GetShape(), direction);
}

/// What surrounds a primitive that stands somewhere in a tool, well above the tip.
struct Case
{
    const char* name;
    std::unique_ptr<kxCollPrimitiveGeo> primitive;
    /// How far the copy reaches beyond the offset; sharp edges reach further.
    double overshoot;
    /// The heights at which the copy is complete by itself.
    double bottom = -100.0;
    // The defaults of -100 and 100 lie far from the sampled heights around 13, so they exclude
    // nothing.
    double top = 100.0;
};

std::vector<Case> MakeCases()
{
    // The factor for edges that stay pointed: at an offset of 0.5, points up to 2.5 away may still
    // be covered.
    constexpr double sharp = 5.0;
    const ArcProfile barrel = ArcProfile::OfBarrel(4.0, 5.0, 6.0, 1.0);
    const ArcProfile tip = {6.0, 9.0, -4.5, 7.0}; // widest above its top, and narrow at the bottom
    std::vector<Case> cases;
    // A top radius of 3 equals the bottom radius and gives a cylinder, 5 gives a cone that widens
    // upwards and 1 a cone that narrows, so walls slant both ways.
    for (const double topRadius : {3.0, 5.0, 1.0})
    {
        const auto cone = [&](std::uint32_t mode) -> std::unique_ptr<kxCollPrimitiveGeo>
        {
            if (topRadius == 3.0)
                return std::make_unique<kxCollCylinder>(10.0, 3.0, 6.0, mode, tolerance);
            return std::make_unique<kxCollCone>(10.0, 3.0, topRadius, 6.0, mode, tolerance);
        };
        cases.push_back({"free ends", cone(0), sharp});
        // The primitive stands from 10 to 16. Half a unit is left out at either end, as much as
        // the larger tested offset, because such ends count on neighbours to cover them.
        cases.push_back({"covered ends", cone(1), 1.1, 10.5, 15.5});
        cases.push_back({"round ends", cone(2), 1.0});
        cases.push_back({"round bottom", cone(3), sharp});
        cases.push_back({"round top", cone(4), sharp});
    }
    cases.push_back({"sphere", std::make_unique<kxCollSphere>(10.0, 3.0, tolerance), 1.0});
    cases.push_back({"torus", std::make_unique<kxCollTorus>(10.0, 3.0, 1.0, tolerance), 1.0});
    cases.push_back(
        {"lens", std::make_unique<kxCollLens>(13.0, 10.0, 10.0, 4, tolerance, 1.0, 2.0, 9.0), 1.0, 0.0, 10.6});
    cases.push_back({"barrel", std::make_unique<kxCollBarrel>(barrel, 10.0, tolerance), 1.1, 0.0, 15.5});
    cases.push_back({"barrel tip", std::make_unique<kxCollBarrelAdvanced>(tip, 10.0, tolerance), 1.1, 0.0, 15.5});
    for (const std::uint32_t mode : {0u, 1u})
    {
        const TruncationCuts cuts = {1.0, 2.5, mode};
        // Mode 0 gets the wide factor and no upper limit, while mode 1 is held to 1.2 but judged
        // only up to height 11.
        const double overshoot = mode == 0 ? sharp : 1.2;
        const double top = mode == 0 ? 100.0 : 11.0;
        cases.push_back(
            {"ball piece", std::make_unique<kxCollTruncatedSphere>(3.0, 10.0, cuts, tolerance), overshoot, 0.0, top});
        cases.push_back({"torus piece", std::make_unique<kxCollTruncatedTorus>(5.0, 2.0, 10.0, cuts, tolerance),
                         overshoot, 0.0, top});
        cases.push_back({"barrel piece", std::make_unique<kxCollTruncatedBarrel>(barrel, 10.0, cuts, tolerance),
                         overshoot, 0.0, top});
    }
    return cases;
}

} // namespace

TEST(kxToolPrimitiveOffsetFactory, KeepsTheDistance)
{
    const int samples = GetCaseCount(2000);
    Random random(1);
    for (const Case& next : MakeCases())
        for (const double offset : {0.5, -0.3})
        {
            SCOPED_TRACE(testing::Message() << next.name << " " << offset);
            const kxPrimitiveVector copy = Offset(*next.primitive, offset, offset);
            ASSERT_GT(copy.GetSize(), 0u);
            // Ends that neighbours may cover don't draw back.
            const double bottom = offset < 0.0 && next.top < 100.0 ? 10.5 : next.bottom;
            for (int i = 0; i < samples && !HasFailure(); ++i)
            {
                const Point point = random.Point3d<double>(7.0) + Point(0.0, 0.0, 13.0);
                const double distance = DistanceFrom(*next.primitive, point);
                const bool isCovered = Covers(copy, point);
                if (point.z < bottom || point.z > next.top)
                    continue;
                // Whatever lies nearer than the offset has to be covered. For -0.3 these are the
                // points more than 0.3 deep in the source, for 0.5 also those outside it by less
                // than half a unit.
                if (distance < offset - 1e-6)
                {
                    ASSERT_TRUE(isCovered) << point.x << " " << point.y << " " << point.z << " distance " << distance;
                }
                // Whatever lies clearly farther has to be free. With 0.5 and an overshoot of 1.1
                // that begins at 0.55. With -0.3 it begins at 0.7 * -0.3 = -0.21, so between the
                // depths 0.21 and 0.3 either answer is accepted.
                if (distance > (offset > 0.0 ? next.overshoot : 0.7) * offset + 1e-6)
                {
                    ASSERT_FALSE(isCovered) << point.x << " " << point.y << " " << point.z << " distance " << distance;
                }
            }
        }
}

TEST(kxToolPrimitiveOffsetFactory, SurroundsTipsAndFlatShoulders)
{
    // The bottom radius of 1e-5 is almost a point, yet the copy has to reach nearly 1 below it.
    // The rim grows from 5 to 6, so 5.99 is held and 6.01 is free.
    const kxPrimitiveVector drill = Offset(kxCollCone(0.0, 1e-5, 5.0, 3.0, 1, tolerance), 1.0, 1.0);
    EXPECT_TRUE(Covers(drill, {0.0, 0.0, -0.99}));
    EXPECT_TRUE(Covers(drill, {5.99, 0.0, 2.99}));
    EXPECT_FALSE(Covers(drill, {6.01, 0.0, 2.99}));

    for (const auto& [bottomRadius, topRadius] : {std::pair(3.0, 5.0), std::pair(5.0, 3.0)})
        for (const auto& [lower, upper] : {std::pair(0.5, 0.5), std::pair(0.5, 1.0), std::pair(1.0, 0.5)})
        {
            // The wall is 0.1 high and 2 wide, so the offset acts mainly up or down. At radius 4
            // the wall lies at 10.05, which puts both 9.6 below a widening cone and 10.5 above a
            // narrowing one 0.45 away, within the smallest offset of 0.5. Radius 6.1 is beyond the
            // farthest reach, 5 + 1.
            const kxCollCone shoulder(10.0, bottomRadius, topRadius, 0.1, 1, tolerance);
            const kxPrimitiveVector copy = Offset(shoulder, lower, upper);
            EXPECT_TRUE(Covers(copy, {5.4, 0.0, 10.05}));
            EXPECT_TRUE(Covers(copy, {4.0, 0.0, bottomRadius < topRadius ? 9.6 : 10.5}));
            EXPECT_FALSE(Covers(copy, {6.1, 0.0, 10.05}));
        }
}

TEST(kxToolPrimitiveOffsetFactory, TakesDifferentOffsetsAtBothEnds)
{
    const kxCollCylinder cylinder(0.0, 2.0, 10.0, 0, tolerance);
    const kxPrimitiveVector wide = Offset(cylinder, 1.0, 3.0);
    ASSERT_EQ(wide.GetSize(), 1u);
    EXPECT_NEAR(wide[0].GetBottomHeight(), -1.0, 1e-12);
    EXPECT_NEAR(wide[0].GetTopHeight(), 13.0, 1e-12);
    // The offsets apply at the old ends: radius 2 + 1 = 3 at height 0 and 2 + 3 = 5 at height 10,
    // a slope of 0.2. Extended to the new ends, this gives 3 - 0.2 * 1 = 2.8 at -1 and 5 + 0.2 * 3
    // = 5.6 at 13.
    EXPECT_NEAR(wide[0].GetBottomRadius(), 2.8, 1e-12);
    EXPECT_NEAR(wide[0].GetTopRadius(), 5.6, 1e-12);

    // Mode 2 takes unequal offsets in rough mode alone, and a sphere refuses them even there.
    EXPECT_MESSAGE(Offset(kxCollCylinder(0.0, 2.0, 10.0, 2, tolerance), 1.0, 3.0),
                   L"Lower and Upper offset are supported only for rough offset!");
    EXPECT_EQ(Offset(kxCollCylinder(0.0, 2.0, 10.0, 2, tolerance), 1.0, 3.0, true).GetSize(), 1u);
    EXPECT_MESSAGE(Offset(kxCollSphere(0.0, 2.0, tolerance), 1.0, 3.0, true),
                   L"Lower and Upper offset are not supported for current primitive!");
    EXPECT_MESSAGE(Offset(cylinder, 1.0, NAN), L"Invalid offset");
}

TEST(kxToolPrimitiveOffsetFactory, LeavesOutWhatVanishes)
{
    // More is taken away than there is: here the radius would be 2 - 3, and in the next line the
    // height 4 - 2 * 3.
    EXPECT_EQ(Offset(kxCollCylinder(10.0, 2.0, 10.0, 0, tolerance), -3.0, -3.0).GetSize(), 0u);
    EXPECT_EQ(Offset(kxCollCylinder(10.0, 5.0, 4.0, 0, tolerance), -3.0, -3.0).GetSize(), 0u);
    EXPECT_EQ(Offset(kxCollSphere(10.0, 2.0, tolerance), -3.0, -3.0).GetSize(), 0u);
    EXPECT_EQ(Offset(kxCollTorus(10.0, 5.0, 2.0, tolerance), -3.0, -3.0).GetSize(), 0u);
    // Mode 5 yields no primitive even when the offset is positive.
    EXPECT_EQ(Offset(kxCollCylinder(10.0, 2.0, 10.0, 5, tolerance), 1.0, 1.0).GetSize(), 0u);
    EXPECT_EQ(Offset(kxCollBarrel({6.0, 50.0, -48.0, 3.0}, 10.0, tolerance), -3.0, -3.0).GetSize(), 0u);
    // Of a lens all but the flat vanishes.
    const kxCollLens lens(100.0, 10.0, 0.0, 4, tolerance, 4.0, 0.0, 9.0);
    EXPECT_EQ(GetPrimitiveType(Offset(lens, -0.9999, -0.9999)[0]), kxCollPrimitiveType::Cylinder);
    // A smaller tool ends above its tip, wherever that is.
    EXPECT_EQ(Offset(kxCollCylinder(0.0, 5.0, 10.0, 1, tolerance), -1.0, -1.0)[0].GetBottomHeight(), 1.0);
    EXPECT_EQ(Offset(kxCollCylinder(-3.0, 5.0, 10.0, 1, tolerance), -1.0, -1.0)[0].GetBottomHeight(), -2.0);
    // In mode 1 the end is drawn up by 1 when it stands at height 0 or below, as from -3 to -2,
    // but an end at 3 stays where it is because a neighbour may cover it.
    EXPECT_EQ(Offset(kxCollCylinder(3.0, 5.0, 10.0, 1, tolerance), -1.0, -1.0)[0].GetBottomHeight(), 3.0);
    // A drill keeps its tip, but a blunter one.
    const kxPrimitiveVector tip = Offset(kxCollCone(0.0, 1e-5, 5.0, 5.0, 1, tolerance), -1.0, -1.0);
    ASSERT_EQ(tip.GetSize(), 1u);
    // The wall rises at 45 degrees, from radius 0 to 5 over a height of 5. Moving it inwards by 1
    // lifts the point where it meets the axis by 1 / sin(45°) = sqrt(2).
    EXPECT_NEAR(tip[0].GetBottomHeight(), std::sqrt(2.0), 1e-4);
}

TEST(kxToolPrimitiveOffsetFactory, ClosesCavities)
{
    const auto offset = [](double bottomRadius, double topRadius, double distance)
    {
        const kxCollCylinder outer(10.0, 5.0, 6.0, 0, tolerance);
        return Offset(CollisionHollowGeometry(outer, {bottomRadius, topRadius, 6.0}), distance, distance);
    };
    const kxPrimitiveVector smaller = offset(3.0, 3.0, 1.0);
    ASSERT_EQ(smaller.GetSize(), 1u);
    // Growing the solid narrows its cavity: the outer radius goes from 5 to 6, the inner one from
    // 3 to 2.
    EXPECT_NEAR(smaller[0].GetTopRadius(), 6.0, 1e-12);
    EXPECT_NEAR(dynamic_cast<const CollisionHollowGeometry&>(smaller[0]).GetInterior().topRadius, 2.0, 1e-12);

    // An offset of 3.5 exceeds the cavity's radius of 3, so a plain solid cylinder is left.
    const kxPrimitiveVector closed = offset(3.0, 3.0, 3.5);
    ASSERT_EQ(closed.GetSize(), 1u);
    EXPECT_EQ(GetPrimitiveType(closed[0]), kxCollPrimitiveType::Cylinder);

    // The cavity closes at its bottom, where its radius is 0.5, but stays open at its top, where
    // it is 3.5, so one piece can't describe the result.
    const kxPrimitiveVector closedBelow = offset(0.5, 3.5, 1.0);
    EXPECT_EQ(closedBelow.GetSize(), 2u);

    EXPECT_EQ(offset(4.5, 4.5, -0.5).GetSize(), 0u); // no wall remains

    const kxPrimitiveVector wedge = offset(1.0, 5.0, -0.5); // the wall runs out below the top
    ASSERT_EQ(wedge.GetSize(), 1u);
    // The outer wall shrinks to 4.5. The cavity widens by 4/6 per unit of height and its slanted
    // wall moves sideways by 0.5 * hypot(1, 4/6), about 0.6. Both walls meet where the drop below
    // 16 times 4/6 equals 0.5 + 0.6, at a height of about 14.35.
    EXPECT_NEAR(wedge[0].GetTopHeight(), 16.0 - 0.75 * (1.0 + std::hypot(1.0, 4.0 / 6.0)), 1e-4);
}

TEST(kxToolPrimitiveOffsetFactory3ax, RoundsOnlyTheBottomsEdge)
{
    const auto offset = [](const kxCollPrimitiveGeo& source, double distance)
    {
        kxPrimitiveVector output(tolerance);
        kxToolPrimitiveOffsetFactory3ax factory(output, {distance, distance, distance});
        source.Accept(factory);
        return output;
    };
    const kxCollCylinder cylinder(0.0, 2.0, 10.0, 2, tolerance);
    const kxPrimitiveVector larger = offset(cylinder, 1.0);
    ASSERT_EQ(larger.GetSize(), 2u);
    // The rounding at the bottom comes first, as a torus. The top edge stays sharp, so a point
    // just inside the corner at radius 3 and height 11 is covered.
    EXPECT_EQ(GetPrimitiveType(larger[0]), kxCollPrimitiveType::Torus);
    EXPECT_NEAR(larger[0].GetBottomHeight(), -1.0, 1e-12);
    EXPECT_TRUE(Covers(larger, {2.99, 0.0, 10.99}));
    const kxPrimitiveVector smaller = offset(cylinder, -1.0);
    ASSERT_EQ(smaller.GetSize(), 1u);
    EXPECT_NEAR(smaller[0].GetBottomHeight(), 1.0, 1e-12);
    // Both ends move up by 1, so the shrunk copy keeps the length of 10 instead of losing height
    // at the top.
    EXPECT_NEAR(smaller[0].GetTopHeight(), 11.0, 1e-12);
    // The bottom's rounding takes a piece of its own whether the cone widens or narrows.
    EXPECT_EQ(offset(kxCollCone(0.0, 2.0, 4.0, 10.0, 3, tolerance), 1.0).GetSize(), 2u);
    EXPECT_EQ(offset(kxCollCone(0.0, 4.0, 2.0, 10.0, 3, tolerance), 1.0).GetSize(), 2u);
}
