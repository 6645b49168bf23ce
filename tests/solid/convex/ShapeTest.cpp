/*
 * Checks the extent of shapes and the effect of placement and global settings. The bounding box of
 * an object is the main probe: ExpectBox compares it with corners worked out by hand or, for
 * polytopes, from the original points. Place wraps a shape in an object without taking it over, so
 * the handle of the shape has to live longer. The last two tests use the distance between two
 * objects instead, and change settings that belong to the library, not to an object.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>

using model::Vector;

namespace
{

void ExpectBox(DT_Object* object, const Triple& low, const Triple& high, double tolerance = 1e-12)
{
    Triple minimum;
    Triple maximum;
    DT_GetBBox(object, minimum, maximum);
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_NEAR(minimum[i], low[i], tolerance);
        EXPECT_NEAR(maximum[i], high[i], tolerance);
    }
}

// The object starts without client data, margin or turn.
Handle<DT_Object> Place(const Handle<DT_Shape>& shape)
{
    return Handle<DT_Object>(DT_CreateObject(nullptr, shape.get()));
}

} // namespace

TEST(Shape, FillsItsBox)
{
    // Round shapes stand along y: a cone of radius 3 and height 4 reaches 3 in x and z and 2 in y.
    // A barrel is cut from a ball, so a height above the diameter adds nothing.
    const struct
    {
        const char* name;
        DT_Shape* shape;
        Triple low;
        Triple high;
    } cases[] = {
        {"box", DT_NewBox(2, 4, 6), {-1, -2, -3}, {1, 2, 3}},
        {"cone", DT_NewCone(3, 4), {-3, -2, -3}, {3, 2, 3}},
        {"cylinder", DT_NewCylinder(3, 4), {-3, -2, -3}, {3, 2, 3}},
        {"disk", DT_NewDisk(3), {-3, 0, -3}, {3, 0, 3}},
        {"sphere", DT_NewSphere(3), {-3, -3, -3}, {3, 3, 3}},
        {"ellipsoid", DT_NewEllipsoid(1, 2, 3), {-1, -2, -3}, {1, 2, 3}},
        {"barrel", DT_NewBarrel(5, 6), {-5, -3, -5}, {5, 3, 5}},
        {"barrel as high as its ball", DT_NewBarrel(5, 10), {-5, -5, -5}, {5, 5, 5}},
        {"barrel higher than its ball", DT_NewBarrel(5, 30), {-5, -5, -5}, {5, 5, 5}},
        {"point", DT_NewPoint(Triple(1, 2, 3)), {1, 2, 3}, {1, 2, 3}},
        {"segment", DT_NewLineSegment(Triple(1, 2, 3), Triple(0, 5, 3)), {0, 2, 3}, {1, 5, 3}},
    };
    for (const auto& [name, shape, low, high] : cases)
    {
        SCOPED_TRACE(name);
        // The table holds bare pointers; from here on the shape is released at the end of its
        // round.
        const Handle<DT_Shape> owner(shape);
        const Handle<DT_Object> object = Place(owner);
        ExpectBox(object.get(), low, high);
        DT_SetMargin(object.get(), 0.5);
        DT_SetPosition(object.get(), Triple(100, 0, 0));
        // The margin widens every side and the position shifts x only: 100 - 0.5 on the low side,
        // 100 + 0.5 on the high one.
        ExpectBox(object.get(), {low[0] + 99.5, low[1] - 0.5, low[2] - 0.5},
                  {high[0] + 100.5, high[1] + 0.5, high[2] + 0.5});
    }
}

TEST(Object, PutsItsPlacementTogether)
{
    const Handle<DT_Shape> box(DT_NewBox(2, 4, 6));
    const Handle<DT_Object> object = Place(box);
    // A quarter turn about z, not of unit length. It swaps the half sizes 1 and 2 of x and y.
    const double quarterTurn[4] = {0, 0, 1, 1};
    DT_SetOrientation(object.get(), quarterTurn);
    ExpectBox(object.get(), {-2, -1, -3}, {2, 1, 3});
    DT_SetScaling(object.get(), Triple(2, 1, 1));
    // Scalings multiply: twice 2 makes 4. They act along the axes of the object, and its x axis
    // now points along y, so 1 becomes 4 there.
    DT_SetScaling(object.get(), Triple(2, 1, 1));
    ExpectBox(object.get(), {-2, -4, -3}, {2, 4, 3});
    // The margin is scaled too: (1 + 1) * 4 = 8.
    DT_SetMarginNonuniform(object.get(), Triple(1, 0, 0));
    ExpectBox(object.get(), {-2, -8, -3}, {2, 8, 3});
    // Replaces turn and scaling together but leaves the margin, so y falls from 8 to 1 + 1 = 2.
    DT_SetOrientation(object.get(), quarterTurn);
    ExpectBox(object.get(), {-2, -2, -3}, {2, 2, 3});

    double given[16];
    double back[16];
    float backf[16];
    // Halves like these are exact in float as well, so both ways back can be compared without a
    // tolerance.
    for (int i = 0; i < 16; ++i)
        given[i] = i + 0.5;
    DT_SetMatrixd(object.get(), given);
    DT_GetMatrixd(object.get(), back);
    DT_GetMatrixf(object.get(), backf);
    for (int i = 0; i < 16; ++i)
    {
        // The matrix is stored by columns, and its last row comes back as 0, 0, 0, 1 whatever was
        // given. Index 15 has to be asked for first, since it also leaves 3 when divided by 4.
        const double expected = i == 15 ? 1 : i % 4 == 3 ? 0 : given[i];
        EXPECT_EQ(back[i], expected);
        EXPECT_EQ(backf[i], float(expected));
    }
}

TEST(Mesh, FillsItsTurnedBox)
{
    const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
    DT_Begin();
    // A single segment from (-1, -3, -5) to (1, 3, 5).
    for (const double corner : {-1.0, 1.0})
        DT_Vertex(Triple(corner, 3 * corner, 5 * corner));
    DT_End();
    DT_EndComplexShape();
    const Handle<DT_Object> object = Place(mesh);
    // A quaternion holds half the angle, so this turns by a quarter of pi.
    const double eighth = std::numbers::pi / 8;
    const double eighthTurn[4] = {0, 0, std::sin(eighth), std::cos(eighth)};
    DT_SetOrientation(object.get(), eighthTurn);
    // This is the box around the turned box of the mesh, not around its turned points: (1 + 3) /
    // sqrt(2) in both x and y, although the points themselves reach only 2 / sqrt(2) in x.
    ExpectBox(object.get(), {-4 / std::sqrt(2), -4 / std::sqrt(2), -5}, {4 / std::sqrt(2), 4 / std::sqrt(2), 5});
}

// Builds polytopes from awkward clouds of points and compares their boxes in many orientations
// with the extremes of the points. A corner lost while building shows up as a box that is too
// small.
TEST(Polytope, ReachesAsFarAsItsFarthestPoint)
{
    Random random(9);
    const auto sphere = [&]
    {
        const auto v = random.Direction3d<double>();
        return Vector{v.x, v.y, v.z};
    };
    // A point on the unit circle around the y axis, lifted to the given height.
    const auto ring = [](int i, int count, double height)
    {
        const double angle = 2 * std::numbers::pi * i / count;
        return Vector{std::cos(angle), height, std::sin(angle)};
    };
    // Functions rather than finished clouds, so that each round draws new random points.
    const std::pair<const char*, std::function<std::vector<Vector>()>> clouds[] = {
        {"one point", [&] { return std::vector{sphere()}; }},
        {"the same point", [&] { return std::vector<Vector>(10, sphere()); }},
        {"three points",
         [&] {
             return std::vector{sphere(), sphere(), sphere()};
         }},
        {"a tetrahedron",
         [&] {
             return std::vector{sphere(), sphere(), sphere(), sphere()};
         }},
        {"a line",
         [&]
         {
             const Vector along = sphere();
             std::vector<Vector> points;
             for (int i = 0; i < 50; ++i)
                 points.push_back(along * random.Number(-1, 1));
             return points;
         }},
        {"a plane",
         [&]
         {
             std::vector<Vector> points;
             for (int i = 0; i < 50; ++i)
                 points.push_back({random.Number(-1, 1), 0, random.Number(-1, 1)});
             return points;
         }},
        {"five corners in a plane but for rounding",
         []
         {
             return std::vector<Vector>{{309.1L, 300.3L, 303.6L},
                                        {310.1L, 305.3L, 300.4L},
                                        {307.1L, 305.3L, 299.5L},
                                        {309.1L, 305.3L, 300.1L},
                                        {301.1L, 300.3L, 301.2L}};
         }},
        {"many corners in a plane but for rounding",
         [&]
         {
             // Two axes of the rotation span a tilted plane. So far from the origin, rounding to
             // double moves the corners slightly off it.
             const std::array<Vector, 3> axes = RandomRotation(random);
             std::vector<Vector> points;
             for (int i = 0; i < 200; ++i)
                 points.push_back(Vector{300, 300, 300} + axes[0] * random.Number(-1, 1) +
                                  axes[1] * random.Number(-1, 1));
             return points;
         }},
        {"corners that were computed four times each",
         [&]
         {
             std::vector<Vector> points;
             // Each group of four starts from its first point: index 6 goes back to 4. The shift
             // of 1e-14 makes the copies differ by little more than rounding.
             for (int i = 0; i < 200; ++i)
                 points.push_back((i % 4 == 0 ? sphere() : points[i / 4 * 4]) + sphere() * 1e-14L);
             return points;
         }},
        {"a cube with its inside",
         [&]
         {
             std::vector<Vector> points;
             // Counts through a grid of 3 by 3 by 3 like digits: index 13 gives (0, 0, 0), the
             // centre. Only 8 of the 27 points are corners.
             for (int i = 0; i < 27; ++i)
                 points.push_back({Vector{i % 3 - 1.0L, i / 3 % 3 - 1.0L, i / 9 - 1.0L}});
             return points;
         }},
        {"a bipyramid",
         [&]
         {
             // Either tip is joined to all 400 points of the ring.
             std::vector<Vector> points = {{0, 2, 0}, {0, -2, 0}};
             for (int i = 0; i < 400; ++i)
                 points.push_back(ring(i, 400, 0));
             return points;
         }},
        {"a fan",
         [&]
         {
             std::vector<Vector> points = {{0, 2, 0}};
             for (int i = 0; i < 400; ++i)
                 points.push_back(ring(i, 400, 0));
             return points;
         }},
        {"a prism of many sides",
         [&]
         {
             std::vector<Vector> points;
             // The second thousand runs through the same angles again at the other height, so each
             // side is a flat rectangle.
             for (int i = 0; i < 2000; ++i)
                 points.push_back(ring(i, 1000, i < 1000 ? -1 : 1));
             return points;
         }},
        {"a ball",
         [&]
         {
             std::vector<Vector> points;
             for (int i = 0; i < 3000; ++i)
                 points.push_back(sphere() * 50);
             return points;
         }},
    };
    // Goes through the list of clouds five times and stops at the first round that fails.
    for (std::size_t round = 0; round < 5 * std::size(clouds) && !HasFailure(); ++round)
    {
        const auto& [name, cloud] = clouds[round % std::size(clouds)];
        SCOPED_TRACE(name);
        const std::vector<Vector> points = cloud();
        // Building must not print anything, even for flat or repeated points. The capture has to
        // end in the same round, before the next one starts.
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const Handle<DT_Shape> polytope(DT_NewPolytope(nullptr));
        for (const Vector& point : points)
            DT_Vertex(Triple(point));
        DT_EndPolytope();
        EXPECT_EQ(testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr(), "");
        const Handle<DT_Object> object = Place(polytope);
        ASSERT_NE(object, nullptr);

        for (int i = 0; i < 60; ++i)
        {
            const std::array<Vector, 3> axes = RandomRotation(random);
            double matrix[16] = {};
            // Starts beyond any point of the clouds, so the first one replaces both corners.
            Triple low(1e9, 1e9, 1e9);
            Triple high(-1e9, -1e9, -1e9);
            for (int k = 0; k < 3; ++k)
            {
                const Triple axis(axes[k]);
                // Axis k becomes column k, which starts at index 4 * k. The position stays zero.
                std::copy(axis.values, axis.values + 3, matrix + 4 * k);
            }
            for (const Vector& point : points)
            {
                // Applies the same rotation to the original point, without the library.
                const Triple placed(axes[0] * point.x + axes[1] * point.y + axes[2] * point.z);
                for (int k = 0; k < 3; ++k)
                {
                    low[k] = std::min(low[k], placed[k]);
                    high[k] = std::max(high[k], placed[k]);
                }
            }
            DT_SetMatrixd(object.get(), matrix);
            ExpectBox(object.get(), low, high, 1e-10);
        }
    }
}

TEST(Settings, DecideWhatTouches)
{
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    const Handle<DT_Object> a = Place(sphere);
    const Handle<DT_Object> b = Place(sphere);
    Triple points[2];
    const auto distance = [&] { return DT_GetClosestPair(a.get(), b.get(), farthest, points[0], points[1]); };
    DT_SetPosition(b.get(), Triple(2.001, 0, 0));
    EXPECT_NEAR(distance(), 0.001, 1e-7);
    DT_SetTolerance(1e-6);
    // The gap of 0.001 is far above 1e-6 and still counts as touching, so the tolerance isn't a
    // plain distance; the square of the gap is about 1e-6.
    EXPECT_EQ(distance(), 0);
    DT_SetTolerance(-1);
    // A negative value is ignored and the earlier one stays in force, so the result is still 0.
    EXPECT_EQ(distance(), 0);
    // Ends on a tiny value, because the setting would otherwise last beyond this test and make
    // small gaps vanish elsewhere.
    DT_SetTolerance(0x1p-52);
    EXPECT_GT(distance(), 0);
}

TEST(Settings, StayWhenTheyCannotBeChanged)
{
    const Handle<DT_Shape> box(DT_NewBox(2, 2, 2));
    const Handle<DT_Object> a = Place(box);
    const Handle<DT_Object> b = Place(box);
    const Handle<DT_Object> c = Place(box);
    // Overlaps a on every axis, so the distance is 0. The box c below is 3 - 2 = 1 away along x.
    DT_SetPosition(b.get(), Triple(1, 1.5, 0.5));
    DT_SetPosition(c.get(), Triple(3, 0.5, 0));
    constexpr double infinite = std::numeric_limits<double>::infinity();
    // Asks for one overlapping and one separate pair, so a setting that spoils either answer is
    // noticed; the message names the value.
    const auto expectDistances = [&](double setting)
    {
        Triple points[2];
        EXPECT_EQ(DT_GetClosestPair(a.get(), b.get(), farthest, points[0], points[1]), 0) << setting;
        EXPECT_NEAR(DT_GetClosestPair(a.get(), c.get(), farthest, points[0], points[1]), 1, 1e-6) << setting;
    };
    // NaN compares false with everything, so it has to be kept out by a test that it fails, not by
    // one that looks for values out of range.
    for (const double accuracy : {-1.0, 0.0, 1.0, 30.0, infinite, std::nan("")})
    {
        DT_SetAccuracy(accuracy);
        expectDistances(accuracy);
    }
    for (const double tolerance : {-1.0, 0.0, 1e-40, infinite, std::nan("")})
    {
        DT_SetTolerance(tolerance);
        expectDistances(tolerance);
    }
}
