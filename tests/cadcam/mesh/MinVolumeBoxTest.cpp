/*
 * Checks flat convex hulls, the smallest rectangle around them, and the search for a rotation that
 * shrinks the box of a mesh, in float and double alike. Hulls and rectangles are compared with
 * answers found another way: a second hull routine, and a trial of all lines through two points.
 * The random sets come from fixed seeds and lie partly on a small grid, where equal points and
 * straight rows are common. The rotation is judged by the box volume before and after it, since
 * the least volume is not promised.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/kxMinVolumeBoxFinder.h"
#include "cadcam/wildmagic/ConvexHulls.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Random.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace cadcam;

namespace
{

/// Random points; on a grid there are many equal ones and many on one line.
template <class T>
std::vector<kxTPoint2d<T>> RandomPoints(Random& random, int count, bool onGrid)
{
    std::vector<kxTPoint2d<T>> points;
    // Whole numbers from 0 to 5 give at most 36 places, so a set of 37 or more must repeat some.
    for (int i = 0; i < count; ++i)
        points.push_back(onGrid ? kxTPoint2d<T>(T(random.Integer(0, 5)), T(random.Integer(0, 5)))
                                : random.Point2d<T>(10));
    return points;
}

template <class T>
kxMinAreaRectangle<T> Enclose(const std::vector<kxTPoint2d<T>>& points)
{
    // MinAreaRectangle takes the hull as two chains, which ConvexHullChains fills, rather than as
    // one closed line.
    std::vector<kxTPoint2d<T>> lower, upper;
    ConvexHullChains(points, lower, upper);
    return MinAreaRectangle(lower, upper);
}

/// The least area among the rectangles along all lines through two of the points.
template <class T>
T GetLeastArea(const std::vector<kxTPoint2d<T>>& points)
{
    // A smallest rectangle has a side along an edge of the hull, and each such edge joins two of
    // the points, so trying all pairs must meet it. The other pairs can only give larger areas.
    // The cost grows with the cube of the count, hence the small sets.
    T least = std::numeric_limits<T>::max();
    for (const auto& a : points)
        for (const auto& b : points)
        {
            if (a == b)
                continue;
            const kxTPoint2d<T> axis = (b - a).GetNormalized();
            kx2dBoundingBox<T> box;
            // The dot product is the position along the axis and the cross product the distance
            // from it, so the box of these pairs has the sides of the turned rectangle.
            for (const auto& point : points)
                box.Extend(kxTPoint2d<T>(DotProduct(axis, point), CrossProduct(axis, point)));
            least = std::min(least, box.GetSizeX() * box.GetSizeY());
        }
    return least;
}

} // namespace

template <class T>
class MinVolumeBoxTest : public testing::Test
{
protected:
    static constexpr T tolerance = std::is_same_v<T, float> ? T(1e-3) : T(1e-9);
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MinVolumeBoxTest, Precisions);

TYPED_TEST(MinVolumeBoxTest, HullAgreesWithAnExactOne)
{
    using T = TypeParam;
    Random random(1);
    for (int i = 0; i < 200; ++i)
    {
        const auto points = RandomPoints<T>(random, random.Integer(4, 40), random.Flip());
        kx2dPolyLine<T> hull, exact;
        ConvexHullPolyLine(points, hull);
        WMAdapter::ConvexHull2d(points, exact, T(0));
        ASSERT_TRUE(hull.IsClosed());
        // The other hull also has the points within its sides, and starts anywhere.
        std::vector<kxTPoint2d<T>> corners;
        const auto& all = exact.GetPoints();
        // The first point is repeated at the end, so the walk starts at 1, and the successor of
        // the last entry is entry 1. For a square with five entries, k = 4 is followed by 1. A
        // cross product of 0 means no bend, and the point is dropped.
        for (std::size_t k = 1; k < all.size(); ++k)
            if (CrossProduct(all[k] - all[k - 1], all[k == all.size() - 1 ? 1 : k + 1] - all[k]) != 0)
                corners.push_back(all[k]);
        // No bend anywhere means that all points lie on one line, which leaves no corners to
        // compare.
        if (corners.empty())
            continue;
        // Brings the start of the hull to the front. If it is not among the corners, nothing is
        // rotated and the comparison fails.
        std::rotate(corners.begin(), std::find(corners.begin(), corners.end(), hull.GetStartPoint()), corners.end());
        corners.push_back(corners.front());
        EXPECT_EQ(hull.GetPoints(), corners);
    }
    kx2dPolyLine<T> hull;
    EXPECT_CODE(ConvexHullPolyLine<T>({{1, 1}, {1, 1}}, hull), 2216);
    EXPECT_CODE(ConvexHullPolyLine<T>({{1, 1}, {T(NAN), 1}}, hull), 3514);
}

TYPED_TEST(MinVolumeBoxTest, RectangleIsTheSmallestAroundAllPoints)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 1000; ++i)
    {
        const auto points = RandomPoints<T>(random, random.Integer(2, 25), random.Flip());
        // Equal points give no line to try, so GetLeastArea would return the greatest number of
        // the type.
        if (std::all_of(points.begin(), points.end(), [&](const auto& p) { return p == points[0]; }))
            continue;
        const kxMinAreaRectangle<T> rectangle = Enclose(points);
        EXPECT_NEAR(rectangle.GetArea(), GetLeastArea(points), 10 * this->tolerance);
        // For unit axes a cross product of 1 means a right angle, with the second axis to the left
        // of the first.
        EXPECT_NEAR(CrossProduct(rectangle.firstAxis, rectangle.secondAxis), 1, this->tolerance);
        for (const auto& point : points)
        {
            const T along = DotProduct(point - rectangle.corner, rectangle.firstAxis);
            const T across = DotProduct(point - rectangle.corner, rectangle.secondAxis);
            EXPECT_TRUE(along >= -this->tolerance && along <= rectangle.firstLength + this->tolerance);
            EXPECT_TRUE(across >= -this->tolerance && across <= rectangle.secondLength + this->tolerance);
        }
    }
    // The sides are 3 and 2, and the inner point (2, 2) must not matter.
    const auto upright = Enclose<T>({{1, 1}, {4, 1}, {4, 3}, {1, 3}, {2, 2}});
    EXPECT_EQ(upright.firstAxis, kxTPoint2d<T>(1, 0));
    EXPECT_EQ(upright.corner, kxTPoint2d<T>(1, 1));
    EXPECT_EQ(upright.firstLength, 3);
    // A single point is a valid rectangle without area, but chains made of two equal points have
    // an edge without direction and are refused.
    EXPECT_EQ(Enclose<T>({{1, 1}}).GetArea(), 0);
    EXPECT_CODE(MinAreaRectangle<T>({{1, 1}, {1, 1}}, {{1, 1}, {1, 1}}), 2189);
}

TYPED_TEST(MinVolumeBoxTest, TurnedBoxesComeUpright)
{
    using T = TypeParam;
    using Matrix = kxMatrix<T, 4, 4>;
    kxMinVolumeBoxFinder<T> finder;
    Random random(3);
    Matrix stretch;
    stretch(0, 0) = 10;
    stretch(1, 1) = 4;
    kxTMesh<T> box(kxContainerMesh<T>(MakeCube<T>({0, 0, 0}, 1), measures::Units::METRIC));
    box.Transform(stretch);
    EXPECT_EQ(finder.FindMinVolumeRotation(box), Matrix());

    // The upright box measures 10 * 4 * 1 = 40, so the mean over the 100 turned ones may reach 46.
    double sum = 0;
    for (int i = 0; i < 100; ++i)
    {
        kxTMesh<T> turned = box;
        turned.Transform(MakeRotationMatrix(random.Direction3d<T>(), random.Number(0, 360)));
        const Matrix rotation = finder.FindMinVolumeRotation(turned);
        // A determinant of 1 rules out mirroring, which would turn the mesh inside out.
        EXPECT_NEAR(rotation.GetDeterminant(), 1, 1e-5);
        const T before = turned.GetBoundingBox().GetVolume();
        turned.Transform(rotation);
        const T after = turned.GetBoundingBox().GetVolume();
        // Either the mesh is left alone or the turn has to pay off by 2.9 percent: a box of 100
        // must shrink to 97.1 or less.
        EXPECT_TRUE(rotation == Matrix() || after <= T(0.971) * before);
        sum += after;
    }
    // It isn't always the smallest box, but mostly.
    EXPECT_LE(sum / 100, 1.15 * 40);
}

TYPED_TEST(MinVolumeBoxTest, LeavesMeshesThatItCannotTurn)
{
    using T = TypeParam;
    kxMinVolumeBoxFinder<T> finder;
    kxTMesh<T> mesh(measures::Units::METRIC);
    // The extra parentheses keep the comma between the template arguments from splitting the
    // macro's arguments.
    EXPECT_EQ((finder.FindMinVolumeRotation(mesh)), (kxMatrix<T, 4, 4>()));
    mesh = kxContainerMesh<T>(MakeCube<T>({0, 0, 0}, 1), measures::Units::METRIC);
    mesh.SetPoint(0, {T(NAN), 0, 0}, false);
    EXPECT_EQ((finder.FindMinVolumeRotation(mesh)), (kxMatrix<T, 4, 4>()));
    // Products with the greatest number overflow to infinity. As with NaN, the answer has to be
    // the identity and not an error.
    mesh.SetPoint(0, {std::numeric_limits<T>::denorm_min(), std::numeric_limits<T>::max(), 0}, false);
    EXPECT_EQ((finder.FindMinVolumeRotation(mesh)), (kxMatrix<T, 4, 4>()));
}
