/*
 * Checks the point, matrix and bounding box types that the other geometry builds on, mostly in
 * float and double. Random vectors and placements are tested through properties that must hold,
 * such as perpendicularity or a product equal to the identity, with tolerances tied to the
 * precision of the type. Exact cases then fix conventions: the order of matrix elements, the order
 * in which a product acts, the error codes for null vectors and singular matrices, and the
 * behaviour of an empty box.
 */
#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <cmath>

using namespace cadcam;

template <class T>
class GeometryTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GeometryTest, Precisions);

TYPED_TEST(GeometryTest, OrthogonalVectorIsPerpendicular)
{
    using T = TypeParam;
    Random random(1);
    for (int i = 0; i < 2000; ++i)
    {
        // Half of them around (1, 1, 1), where the rounding of the first candidate is all that is left.
        const double spread = std::pow(10, random.Number(-8, 0));
        const auto vector =
            random.Flip() ? random.Direction3d<T>() : kxTPoint3d<T>(1, 1, 1) + random.Point3d<T>(spread);
        const auto normal = vector.GetOrthogonal();
        EXPECT_NEAR(DotProduct(normal, vector.GetNormalized()), 0, 100 * GeometryConstants<T>::relativeTolerance);
        EXPECT_NEAR(normal.Length(), 1, 10 * GeometryConstants<T>::relativeTolerance);
    }
    EXPECT_EQ(kxTPoint3d<T>(1, 0, 0).GetOrthogonal(), kxTPoint3d<T>(0, 1, 0));
}

TYPED_TEST(GeometryTest, NullVectorsHaveNoDirection)
{
    using T = TypeParam;
    EXPECT_CODE((kxTPoint3d<T>(0, T(-0.0), 0).GetNormalized()), 2189);
    // These vectors are not null, but the square of their length is too small for the type and
    // becomes zero: 1e-30 squared is 1e-60 in float, 1e-200 squared is 1e-400 in double.
    EXPECT_CODE((kxTPoint2d<T>(std::is_same_v<T, float> ? T(1e-30) : T(1e-200), 0).GetNormalized()), 2189);
    EXPECT_CODE((kxTPoint3d<T>()[3]), 2250);
    EXPECT_EQ((kxTPoint3d<T>().GetNormalizedOrZero()), kxTPoint3d<T>());
}

TYPED_TEST(GeometryTest, CoincidingPointsCountAsOne)
{
    using T = TypeParam;
    const T near = std::is_same_v<T, float> ? T(5e-7) : T(5e-13);
    EXPECT_TRUE(DoPointsCoincide(kxTPoint2d<T>(1, 0), kxTPoint2d<T>(1, near)));
    // Four times the accepted distance, 2e-6 in float and 2e-12 in double, already separates the
    // points.
    EXPECT_FALSE(DoPointsCoincide(kxTPoint2d<T>(1, 0), kxTPoint2d<T>(1, 4 * near)));
    EXPECT_FALSE(DoPointsCoincide(kxTPoint3d<T>(1, 0, 0), kxTPoint3d<T>(1, 0, T(NAN))));
}

TYPED_TEST(GeometryTest, InverseOfAPlacementIsAPlacement)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 500; ++i)
    {
        kxMatrix<T, 4, 4> placement;
        const auto x = random.Direction3d<T>();
        const auto y = x.GetOrthogonal();
        const auto z = CrossProduct(x, y);
        const auto origin = random.Point3d<T>(1e4);
        // The columns are the three axes of a right-handed frame followed by its origin.
        for (std::size_t row = 0; row < 3; ++row)
        {
            placement(row, 0) = x[row];
            placement(row, 1) = y[row];
            placement(row, 2) = z[row];
            placement(row, 3) = origin[row];
        }
        const auto inverse = placement.GetInverse();
        // The last row must be exactly 0, 0, 0, 1, without a tolerance, for the inverse to be a
        // placement again.
        EXPECT_EQ(inverse(3, 0), 0);
        EXPECT_EQ(inverse(3, 1), 0);
        EXPECT_EQ(inverse(3, 2), 0);
        EXPECT_EQ(inverse(3, 3), 1);

        // The origins have coordinates on the scale of 1e4, and the rounding errors in the last
        // column grow with them, hence the wide tolerance.
        const auto product = placement * inverse;
        for (std::size_t element = 0; element < 16; ++element)
            EXPECT_NEAR(product[element], (kxMatrix<T, 4, 4>()[element]),
                        1e5 * GeometryConstants<T>::relativeTolerance);
    }
}

TEST(Matrix, ActsOnPointsAndVectors)
{
    kxMatrix<double, 4, 4> translation;
    // Elements are stored row by row, so 3, 7 and 11 are the last column of the first three rows.
    translation[3] = 10;
    translation[7] = 20;
    translation[11] = 30;
    const kxMatrix<double, 4, 4> quarterTurn({0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});

    kxTPoint3d<double> point(1, 0, 0);
    // The right-hand factor acts first: (1, 0, 0) turns to (0, 1, 0) and then moves to (10, 21,
    // 30).
    point.Transform(translation * quarterTurn);
    EXPECT_EQ(point, kxTPoint3d<double>(10, 21, 30));
    // With true the argument is treated as a vector, which a translation leaves alone.
    point.Transform(translation, true);
    EXPECT_EQ(point, kxTPoint3d<double>(10, 21, 30));

    const kxMatrix<double, 3, 3> scaling({2, 0, 0, 0, 4, 0, 0, 0, 8});
    EXPECT_EQ(scaling.GetInverse(), (kxMatrix<double, 3, 3>({0.5, 0, 0, 0, 0.25, 0, 0, 0, 0.125})));
    // Two equal rows make the matrix singular. A NaN element gets the same error code.
    EXPECT_CODE((kxMatrix<double, 3, 3>({1, 2, 3, 1, 2, 3, 0, 0, 1}).GetInverse()), 7113);
    EXPECT_CODE((kxMatrix<double, 4, 4>({NAN}).GetInverse()), 7113);
}

TYPED_TEST(GeometryTest, BoxesGrowShrinkAndOverlap)
{
    using Box = kx2dBoundingBox<TypeParam>;
    const Box unit({1, 0}, {0, 1});
    // The corners may come in mixed order: this box spans 1.5 to 2 in x, which leaves a gap of 0.5
    // to the unit box.
    const Box right({2, 1}, {TypeParam(1.5), 0});
    const Box empty;

    EXPECT_TRUE(unit.Overlaps(right, TypeParam(0.5)));
    EXPECT_FALSE(unit.Overlaps(right, TypeParam(0.4)));
    EXPECT_TRUE(unit.Overlaps(Box({1, 1}, {2, 2}))) << "touching boxes overlap";
    EXPECT_FALSE(empty.Overlaps(empty));
    EXPECT_FALSE(empty.Overlaps(unit, 10));

    // Taking 0.6 from both sides of a width of 1 would leave -0.2, so the box becomes
    // uninitialized instead of turning inside out.
    EXPECT_FALSE(Box(unit).Inflate(TypeParam(-0.6), 0).IsInitialized());
    EXPECT_EQ(Box(unit).Inflate(1, 2), Box({-1, -2}, {2, 3}));
    EXPECT_MESSAGE(Box(empty).Inflate(1, 1), L"Uninitialized bounding box used");
    EXPECT_EQ(empty.GetDiagonal(), 0);
    EXPECT_EQ(empty.GetSizeX(), 0);

    Box sum = empty;
    // An empty box adds nothing, not even a point at the origin.
    sum.Extend(empty);
    EXPECT_EQ(sum, empty);
    sum.Extend(right);
    sum.Extend(kxTPoint2d<TypeParam>(0, 0));
    EXPECT_EQ(sum, Box({0, 0}, {2, 1}));
}
