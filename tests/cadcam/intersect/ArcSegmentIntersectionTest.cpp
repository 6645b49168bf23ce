/*
 * Checks the arc and segment intersection, first against the general GetIntersectionPoints on
 * random figures, then against a table of hand-worked boundary cases on the unit circle. A last
 * test covers the visitor that decides whether two figures share the same circle or the same line.
 * The random test leans on the general function being right, while the table stands on its own.
 */
#include "cadcam/intersect/segments/ArcSegmentIntersection.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/intersect/points/kx2dGeometryEqualityChecker.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

using namespace cadcam;

TEST(ArcSegmentIntersection, FindsThePointsOfTheGeneralIntersection)
{
    RandomGeometry<double> random(1, false);
    int found[3] = {};
    for (int i = 0; i < 20000; ++i)
    {
        const kx2dArc<double> arc = random.Arc2d();
        // Also from far away.
        const double reach = random.random.Flip() ? 1 : 1e4;
        // Scaling only the start by 1e4 gives long segments that still end near the arc.
        const kx2dLine<double> line(reach * random.Point2d(), random.Point2d());
        const auto expected = kxIsIntersect::GetIntersectionPoints(line, arc);
        const auto result = kxArcSegmentIntersection<double>(arc, line);
        ASSERT_EQ(result.points.size(), expected.size());
        // The kind tells only hit from miss: it is 1 for one point and for two.
        ASSERT_EQ(result.kind, expected.empty() ? 0 : 1);
        // Points are compared index by index, so both functions must also agree on their order.
        for (std::size_t k = 0; k < expected.size(); ++k)
            ASSERT_LE((result.points[k] - expected[k].point).Length(), 1e-9);
        // A segment meets a circle at most twice, so the size is a valid index from 0 to 2.
        ++found[expected.size()];
    }
    EXPECT_GT(found[2], 100);
}

TEST(ArcSegmentIntersection, KnowsItsSpecialCases)
{
    // The arcs have centre (0, 0) and radius 1, with angles in degrees. A start of 30 with a sweep
    // of -60 covers 30 down to -30, so it holds the point at angle 0, but not the direction of (1,
    // -2) at about -63. The sweep from 300 by 120 passes 360. Equal segment ends stand for a
    // single point, and the last segment stops 1e-13 short of the circle but still has to count.
    const struct
    {
        double startAngle, sweep;
        kx2dLine<double> segment;
        std::vector<kxTPoint2d<double>> points;
    } cases[] = {
        {0, 180, {{-2, 1}, {2, 1}}, {{0, 1}}},
        {0, 180, {{-2, 1.001}, {2, 1.001}}, {}},
        {0, 90, {{1, 0}, {1, -5}}, {{1, 0}}},
        {30, -60, {{0, 0}, {2, 0}}, {{1, 0}}},
        {30, -60, {{0, 0}, {1, -2}}, {}},
        {300, 120, {{0, 0}, {2, 0}}, {{1, 0}}},
        {270, 90, {{0, 0}, {2, 0}}, {{1, 0}}},
        {0, 90, {{0, 1}, {0, 1}}, {{0, 1}}},
        {0, 90, {{0, -1}, {0, -1}}, {}},
        {0, 90, {{0, 2}, {0, 2}}, {}},
        {0, 360, {{0, 0}, {1 - 1e-13, 0}}, {{1, 0}}},
    };
    for (const auto& [startAngle, sweep, segment, points] : cases)
    {
        const auto result = kxArcSegmentIntersection<double>({{0, 0}, 1, startAngle, sweep}, segment);
        ASSERT_EQ(result.points.size(), points.size()) << startAngle << ' ' << sweep;
        for (std::size_t i = 0; i < points.size(); ++i)
            EXPECT_LE((result.points[i] - points[i]).Length(), 1e-12);
    }
}

TEST(GeometryEqualityChecker, TakesArcsForTheirCirclesAndLinesForEitherDirection)
{
    const kx2dArc<double> arc({1, 2}, 3, 0, 90);
    const kx2dLine<double> line({1, 2}, {3, 4});
    const auto isEqual = [](const auto& reference, const kx2dGeometry<double>& geometry)
    {
        intersect::kx2dGeometryEqualityChecker<std::remove_reference_t<decltype(reference)>> checker(reference);
        // Starting from true means that a false answer can only have been set by the visit.
        checker.equal = true;
        geometry.AcceptConstVisitor(checker);
        return checker.equal;
    };
    // Only centre and radius count, so other angles still make an equal arc.
    EXPECT_TRUE(isEqual(arc, kx2dArc<double>({1, 2}, 3, 50, -10)));
    EXPECT_FALSE(isEqual(arc, kx2dArc<double>({1, 2}, 4, 0, 90)));
    EXPECT_FALSE(isEqual(arc, line));
    EXPECT_TRUE(isEqual(line, kx2dLine<double>({3, 4}, {1, 2})));
    EXPECT_FALSE(isEqual(line, kx2dLine<double>({3, 4}, {1, 3})));
    EXPECT_FALSE(isEqual(line, arc));
    // A kind the checker doesn't handle raises an error instead of counting as unequal.
    EXPECT_MESSAGE(isEqual(line, kx2dPoint<double>(1, 2)), L"Not implemented");
}
