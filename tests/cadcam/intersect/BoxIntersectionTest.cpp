/*
 * Checks triangle and box overlap and line and box intersection in both float and double, each
 * against a simple reference worked out here. Triangles are clipped at the six faces of the box in
 * the box's own axes, and lines are cut by the three pairs of parallel planes. Random cases too
 * close to a touch are skipped, because rounding could decide them either way. Counters at the end
 * make sure that enough cases of the wanted outcomes were really compared.
 */
#include "cadcam/intersect/space/LineBoxIntersection.h"
#include "cadcam/intersect/space/TriangleBoxOverlap.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cadcam;

namespace
{

// Empty fixture that only carries the type parameter, so that each test runs once for float and
// once for double.
template <class T>
class BoxIntersectionTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(BoxIntersectionTest, Precisions);

using Point = kxTPoint3d<double>;

/// Cuts the triangle at the six faces of the box and looks whether anything is left.
bool IsAnythingInside(std::vector<Point> polygon, const Point& halfExtents)
{
    // Three axes with two sides each give the six faces. Each pass clips what the previous one
    // left; once the polygon is empty the inner loop doesn't run, and it stays empty.
    for (const auto axis : {&Point::x, &Point::y, &Point::z})
        for (const double side : {-1.0, 1.0})
        {
            std::vector<Point> rest;
            for (std::size_t i = 0; i < polygon.size(); ++i)
            {
                const Point& a = polygon[i];
                const Point& b = polygon[(i + 1) % polygon.size()];
                // The depth is positive inside the face, zero on it and negative beyond it. With a
                // half extent of 2 and side 1, x = 1 has depth 1 and x = 5 has depth -3, so the
                // edge is cut at 1 / (1 + 3) = 0.25, which is x = 2.
                const double depthA = halfExtents.*axis - side * a.*axis, depthB = halfExtents.*axis - side * b.*axis;
                // Zero counts as inside, so a triangle that merely touches a face is kept.
                if (depthA >= 0)
                    rest.push_back(a);
                // The strict comparison adds a cut only between corners on opposite sides. A
                // corner on the face isn't added twice, and the divisor can't be zero.
                if (depthA * depthB < 0)
                    rest.push_back(a + (b - a) * (depthA / (depthA - depthB)));
            }
            polygon = rest;
        }
    return !polygon.empty();
}

} // namespace

TYPED_TEST(BoxIntersectionTest, TrianglesOverlapBoxesThatCutAPieceOff)
{
    using T = TypeParam;
    int counts[2] = {};
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 20000; ++i)
        {
            const kxTriangle3d<T> triangle{random.Point3d(), random.Point3d(), random.Point3d()};
            const auto center = random.Point3d();
            const kxTPoint3d<T> halfExtents(T(random.random.Integer(1, 3)), T(random.random.Integer(1, 3)),
                                            T(random.random.Integer(1, 3)));
            const auto w = random.random.template Direction3d<T>();
            // With u orthogonal to w, the cross product below supplies the third axis of the
            // turned box.
            const auto u = w.GetOrthogonal().GetNormalized();
            // Grid cases keep straight boxes, since turned axes would take the corners off their
            // exact coordinates.
            const bool isTurned = !isOnGrid && random.random.Flip();
            const kxBoxAxes3d<T> straight{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
            const kxBoxAxes3d<T> axes = isTurned ? kxBoxAxes3d<T>{u, CrossProduct(w, u), w} : straight;

            std::vector<Point> corners;
            // Projecting on the axes moves the corners into the box's frame, where the reference
            // can clip at planes of constant x, y and z.
            for (const auto& corner : triangle)
                corners.emplace_back(DotProduct(corner - center, axes[0]), DotProduct(corner - center, axes[1]),
                                     DotProduct(corner - center, axes[2]));
            // On the grid what comes this close does touch.
            const double margin = isOnGrid ? 1e-9 : 1e-4;
            const Point extents(halfExtents.x, halfExtents.y, halfExtents.z), border(margin, margin, margin);
            const bool expected = IsAnythingInside(corners, extents + border);
            // Off the grid a case counts only if the slightly larger and the slightly smaller box
            // give the same answer.
            if (!isOnGrid && expected != IsAnythingInside(corners, extents - border))
                continue;
            ++counts[expected];
            ASSERT_EQ(kxTriangleBoxOverlap(triangle, center, axes, halfExtents), expected) << i;
            ASSERT_EQ(kxTriangleOrientedBoxOverlap(triangle, center, axes, halfExtents), expected) << i;
        }
    }
    EXPECT_GT(std::min(counts[0], counts[1]), 5000);
}

TYPED_TEST(BoxIntersectionTest, LinesEnterAndLeaveBoxes)
{
    using T = TypeParam;
    RandomGeometry<T> random(2, false);
    int hits = 0;
    for (int i = 0; i < 10000; ++i)
    {
        const kx3dLine<T> line = random.Line3d();
        const kx3dBoundingBox<T> box(random.Point3d(), random.Point3d());
        const auto along = line.GetEndPoint() - line.GetStartPoint();
        // The range of line parameters inside the box, which each axis narrows. It isn't limited
        // to 0 to 1, so the reference treats the line as endless.
        double enter = -1e9, leave = 1e9;
        for (const auto axis : {&kxTPoint3d<T>::x, &kxTPoint3d<T>::y, &kxTPoint3d<T>::z})
        {
            const double toMin = (box.min.*axis - line.GetStartPoint().*axis) / along.*axis;
            const double toMax = (box.max.*axis - line.GetStartPoint().*axis) / along.*axis;
            // The line reaches the min plane first or the max plane first depending on its
            // direction, hence the ordering of the two. Running from x = 0 to 4 through a box from
            // 1 to 3 gives 0.25 and 0.75.
            enter = std::max(enter, std::min(toMin, toMax));
            leave = std::min(leave, std::max(toMin, toMax));
        }
        // Lines that barely cut or barely miss an edge are left out, as rounding may tip them.
        if (std::abs(leave - enter) < 1e-3)
            continue;
        const auto found = kxLineBoxIntersection3d(line, box);
        ASSERT_EQ(found.kind, enter < leave ? 2 : 0) << i;
        if (found.kind == 0)
            continue;
        ++hits;
        const double precision = std::is_same_v<T, float> ? 1e-2 : 1e-9;
        // The points must come in the direction of the line, the entry before the exit.
        ASSERT_LE((found.points[0] - line.GetStartPoint() - along * T(enter)).Length(), precision);
        ASSERT_LE((found.points[1] - line.GetStartPoint() - along * T(leave)).Length(), precision);
    }
    EXPECT_GT(hits, 500);
    // A default-constructed line is refused with an error code, not answered with an empty result.
    EXPECT_CODE(kxLineBoxIntersection3d(kx3dLine<T>(), kx3dBoundingBox<T>({0, 0, 0}, {1, 1, 1})), 2189);
}
