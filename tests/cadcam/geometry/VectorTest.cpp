/*
 * Checks the free functions for angles, rotations, reflections, projections and rounding, mostly
 * in float and double. Several functions do the same job with different conventions, so the tests
 * turn one random vector in different ways and demand the same result, which fixes the sign and
 * the unit of each angle. Other checks rely on properties, such as a projection and its remainder
 * adding up to the vector. Degenerate input is covered by exact expectations: some functions raise
 * an error code, others return a defined value.
 */
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <numbers>

using namespace cadcam;

namespace
{

constexpr double pi = std::numbers::pi;

template <class T>
class VectorTest : public testing::Test
{
protected:
    static constexpr double tolerance = std::is_same_v<T, float> ? 2e-5 : 1e-12;
    Random m_random{11};

    // The scale widens the tolerance for results whose size or chain of operations lets more
    // rounding error build up.
    static void ExpectNear(const kxTPoint3d<T>& actual, const kxTPoint3d<T>& expected, double scale = 1)
    {
        EXPECT_LE((actual - expected).Length(), tolerance * scale)
            << misc::ToStdString(actual.ToString()) << " instead of " << misc::ToStdString(expected.ToString());
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(VectorTest, Precisions);

// Applies a rotation or a full placement through the same call. The point is taken by value, so
// the caller's vector stays available for comparison.
template <class T, std::size_t N>
kxTPoint3d<T> Apply(const kxMatrix<T, N, N>& matrix, kxTPoint3d<T> point)
{
    if constexpr (N == 3)
        point.Multiply3x3(matrix);
    else
        point.Transform(matrix);
    return point;
}

} // namespace

TYPED_TEST(VectorTest, EveryRotationTurnsTheSameWay)
{
    using T = TypeParam;
    for (int i = 0; i < 300; ++i)
    {
        const auto axis = this->m_random.template Direction3d<T>();
        // Perpendicular to the axis by construction, which RotateAboutPerpendicularAxis demands
        // and which makes the angle between the vector and its image the full angle of the turn.
        const auto vector = axis.GetOrthogonal() * T(this->m_random.Number(0.1, 5));
        // Stays clear of a half turn, where rounding could flip the signed angle between pi and
        // -pi.
        const T degrees = T(this->m_random.Number(-179, 179));
        const T radians = degrees * T(pi / 180);
        const auto turned = Apply(MakeRotationMatrix<T, 3>(axis, degrees), vector);

        EXPECT_NEAR(GetAngInRad(vector, turned, axis), radians, this->tolerance);
        EXPECT_NEAR(GetAngleInRad3d(vector, turned), std::abs(radians), this->tolerance);
        // This function turns the opposite way to the matrices, hence the minus sign.
        this->ExpectNear(RotateAboutPerpendicularAxis(vector, axis, -radians), turned, 10);

        const auto point = this->m_random.template Point3d<T>(10);
        const auto aboutLine = MakeRotationAboutLine(axis, point, degrees);
        // Points on the line stay where they are, and a point beside it turns like the bare
        // vector.
        this->ExpectNear(Apply(aboutLine, point + axis * T(3)), point + axis * T(3), 10);
        this->ExpectNear(Apply(aboutLine, point + vector), point + turned, 10);

        // Away from the reference direction, in the plane of both.
        const auto reference = vector + axis * T(this->m_random.Number(-3, 3));
        // If the two are nearly parallel they span no plane, and the direction of the turn would
        // be down to rounding.
        if (CrossProduct(vector, reference).Length() > 0.01)
        {
            const auto inPlane = RotateInPlane(vector, reference, radians);
            // A positive turn about reference x vector leads from the reference towards the
            // vector, so going on with it leads away from the reference.
            const auto normal = CrossProduct(reference, vector).GetNormalized();
            this->ExpectNear(inPlane, Apply(MakeRotationMatrix<T, 3>(normal, degrees), vector), 100);
        }
    }

    const auto v = this->m_random.template Point3d<T>(10);
    const T angle = 40;
    // RotateAboutX, RotateAboutY and RotateAboutZ take radians and turn against the matrices, so
    // 40 degrees becomes -40 * pi / 180.
    const T radians = -angle * T(pi / 180);
    this->ExpectNear(Apply(MakeRotationX(angle), v), RotateAboutX(v, radians), 10);
    this->ExpectNear(Apply(MakeRotationY(angle), v), RotateAboutY(v, radians), 10);
    this->ExpectNear(Apply(MakeRotationZ(angle), v), RotateAboutZ(v, radians), 10);
    this->ExpectNear(Apply(MakeRotationX(angle), v), Apply(MakeRotationMatrix<T>({1, 0, 0}, angle), v), 10);
    this->ExpectNear(Apply(MakeRotationY(angle), v), Apply(MakeRotationMatrix<T>({0, 1, 0}, angle), v), 10);
    this->ExpectNear(Apply(MakeRotationZ(angle), v), Apply(MakeRotationMatrix<T>({0, 0, 1}, angle), v), 10);
    const auto quarter = MakeRotationMatrix<T, 3>({0, 0, 1}, 90);
    // The cosine of a rounded pi / 2 is tiny but not zero, so the exact 0 needs right angles to be
    // treated on their own.
    EXPECT_EQ(quarter[0], 0) << "right angles are exact";
}

TYPED_TEST(VectorTest, ReflectionsKeepTheMirrorAndSwapItsSides)
{
    using T = TypeParam;
    for (int i = 0; i < 100; ++i)
    {
        const auto normal = this->m_random.template Direction3d<T>();
        const auto point = this->m_random.template Point3d<T>(10);
        const auto inPlane = normal.GetOrthogonal();
        const auto mirror = MakeReflectionMatrix(normal, point);
        // The step within the plane survives the reflection, and the step along the normal changes
        // its sign.
        this->ExpectNear(Apply(mirror, point + inPlane + normal), point + inPlane - normal, 10);

        const kxTPoint2d<T> normal2d = this->m_random.template Point2d<T>(3), point2d(point.x, point.y);
        // The normal turned by a quarter, which is the direction of the mirror line.
        const kxTPoint2d<T> along(-normal2d.y, normal2d.x);
        const auto mirror2d = Make2dReflectionMatrix(normal2d, point2d);
        const kxTPoint2d<T> from = point2d + along + normal2d, to = point2d + along - normal2d;
        // In the plane a 3x3 matrix also carries the translation, which takes effect because the
        // third coordinate is 1.
        this->ExpectNear(Apply(mirror2d, {from.x, from.y, 1}), {to.x, to.y, 1}, 100);

        const auto turn2d = Make2dRotationAboutPoint(point2d, T(90));
        const kxTPoint2d<T> quarter = point2d + along;
        this->ExpectNear(Apply(turn2d, {point2d.x + normal2d.x, point2d.y + normal2d.y, 1}), {quarter.x, quarter.y, 1},
                         10);
    }
}

TYPED_TEST(VectorTest, PerpendicularsAndProjections)
{
    using T = TypeParam;
    for (int i = 0; i < 500; ++i)
    {
        const auto a = this->m_random.template Point3d<T>(10);
        // The second vector may be as close as about 1e-8 in double or 1e-3 in float. A plain
        // cross product of such nearly parallel vectors loses most of its digits, yet the normal
        // must stay perpendicular to both.
        const double spread = std::pow(10, this->m_random.Number(std::is_same_v<T, float> ? -3 : -8, 1));
        const auto b = a + this->m_random.template Point3d<T>(spread);
        const auto normal = GetPrecisionNormal(a, b);
        EXPECT_NEAR(DotProduct(normal, a.GetNormalized()), 0, 2 * GeometryConstants<T>::relativeTolerance);
        EXPECT_NEAR(DotProduct(normal, b.GetNormalized()), 0, 2 * GeometryConstants<T>::relativeTolerance);
        EXPECT_NEAR(DotProduct(GetNormal(a), a), 0, this->tolerance);
        this->ExpectNear(ProjectOnDirection(a, b) + RejectFromDirection(a, b), a, 10);
        EXPECT_NEAR(DotProduct(RejectFromDirection(a, b), b), 0, this->tolerance * 100);

        T azimuth, polarAngle;
        // The call brings its argument to unit length, so it gets a copy.
        auto direction = a;
        GetAnglesFromVectorDeg(direction, azimuth, polarAngle);
        // Close to the poles the rounded cosine tells little of the angle.
        if (std::abs(direction.z) < 0.99)
            this->ExpectNear(GetDirectionFromAnglesDeg(azimuth, polarAngle), direction, 10);
    }
    using Point = kxTPoint3d<T>;
    const Point x(1, 0, 0), y(0, 1, 0), zero;
    EXPECT_EQ(GetNormal(Point(0, 0, 5)), y);
    // Parallel vectors, here in opposite directions, have no common normal, and the answer is the
    // null vector, not an error.
    EXPECT_EQ(GetPrecisionNormal(x, x * T(-3)), zero);
    EXPECT_CODE(GetNormal(zero), 0);
    // A missing reference, a reference parallel to the vector and an axis that is not
    // perpendicular each have their own error code.
    EXPECT_CODE(RotateInPlane(x, zero, T(1)), 2254);
    EXPECT_CODE(RotateInPlane(x, x, T(1)), 2257);
    EXPECT_CODE(RotateAboutPerpendicularAxis(x, x + y, T(1)), 2258);
    EXPECT_MESSAGE(GetAngInRad(x, y, x),
                   L"Internal Error: normal vector paralel with first vector. (function GetAngInRad)");
    // A half turn comes out as plus pi.
    EXPECT_EQ(GetAngInRad(x, -x, y), std::numbers::pi_v<T>);
}

TYPED_TEST(VectorTest, AnglesInThePlane)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    const auto at = [](double degrees)
    { return Point(T(2 * std::cos(degrees * pi / 180)), T(2 * std::sin(degrees * pi / 180))); };
    for (int i = 0; i < 300; ++i)
    {
        const double start = this->m_random.Number(0, 360);
        const double turn = this->m_random.Number(1, 359);
        const double inner = this->m_random.Number(0.1, 0.9);
        EXPECT_NEAR(GetPolarAngleDeg2d(at(start)), start, this->tolerance * 100);
        // Measured clockwise from the first vector to the second: from start + turn back to start
        // that is the turn itself.
        EXPECT_NEAR(GetClockwiseAngleDeg2d(at(start + turn), at(start)), turn, this->tolerance * 100);
        EXPECT_NEAR(GetArcAngleThroughInnerPoint(at(start), at(start + inner * turn), at(start + turn)),
                    turn * pi / 180, this->tolerance * 1000);
        // The same arc run clockwise. The inner point decides which of the two arcs between the
        // ends is meant, so a turn of 270 is not mistaken for 90, and the result is positive
        // either way.
        EXPECT_NEAR(GetArcAngleThroughInnerPoint(at(start), at(start - inner * turn), at(start - turn)),
                    turn * pi / 180, this->tolerance * 1000);
    }
    // Equal ends with a different inner point mean the full circle. An inner point on the start
    // settles nothing and is refused.
    EXPECT_EQ(GetArcAngleThroughInnerPoint(at(10), at(50), at(10)), 2 * std::numbers::pi_v<T>);
    EXPECT_CODE(GetArcAngleThroughInnerPoint(at(10), at(10), at(50)), 0);
}

TYPED_TEST(VectorTest, RelationsOfTwoVectors)
{
    using T = TypeParam;
    using Point = kxTPoint3d<T>;
    for (int i = 0; i < 100; ++i)
    {
        const Point u = this->m_random.template Direction3d<T>(), v = u.GetOrthogonal();
        const T angle = T(this->m_random.Number(0.1, 3));
        // The point is 2 * (cos(angle) * u + sin(angle) * v), so it makes exactly this angle with
        // u.
        const Point turned = GetPointOnCircle(u, v, angle, T(2));
        EXPECT_NEAR(GetAngleByAcos3d(u, turned), angle, this->tolerance * 20);
        // The cosine falls as the angle grows, so the limit for a slightly larger angle lies below
        // the cosine of the pair and the one for a smaller angle above it.
        EXPECT_TRUE(IsCosAngleAbove(u, turned, std::cos(angle + T(0.01))));
        EXPECT_FALSE(IsCosAngleAbove(u, turned, std::cos(angle - T(0.01))));
        EXPECT_FALSE(AreOpposite(u, turned));
        EXPECT_TRUE(AreOpposite(turned, -turned));

        // The plane lies 5 along its normal u. Projection replaces the part along u by 5, whatever
        // it was before, and keeps the part along v.
        const Point projected = ProjectPointOnPlane(turned + u * T(7), u, T(5));
        this->ExpectNear(projected, u * T(5) + v * DotProduct(turned, v), 10);

        const kxTPoint2d<T> a = this->m_random.template Point2d<T>(10), b = this->m_random.template Point2d<T>(10);
        EXPECT_EQ(IsClockwiseOrParallel2d(a, b), GetSignedAngleInRad2d(a, b) <= 0);
    }
    const kxTPoint2d<T> a(0, 5);
    EXPECT_TRUE(IsClockwiseOrParallel2d(a, a * T(2)));
    // A cosine rounded just beyond 1 or -1 would make the arc cosine NaN, so parallel vectors must
    // give exactly 0 or pi.
    EXPECT_EQ(GetAngleByAcos2d(a, a * T(7)), 0);
    EXPECT_EQ(GetAngleByAcos2d(a, a * T(-7)), std::numbers::pi_v<T>);
}

TEST(Rounding, GoesToTheNearestMultiple)
{
    // Halves go away from zero: 0.25 / 0.5 is 0.5 and rounds to 1 step, -0.25 rounds to -1 step,
    // and -0.24 gives -0.48 and rounds to 0.
    EXPECT_EQ(RoundToNearestMultiple(0.25, 0.5), 0.5);
    EXPECT_EQ(RoundToNearestMultiple(-0.25, 0.5), -0.5);
    EXPECT_EQ(RoundToNearestMultiple(-0.24, 0.5), 0);
    // Below the limit of 1e-5 the value goes to a multiple of 1e-9, so 1.4e-9 becomes 1e-9. The
    // value above the limit stays as it is.
    EXPECT_NEAR(SnapSmallValue(1.4e-9f, 1e-5f), 1e-9f, 1e-15);
    EXPECT_EQ(SnapSmallValue(2e-5f, 1e-5f), 2e-5f);
    // Double precision could normalize a length of 1e-20, but snapping takes it to zero first and
    // leaves a null vector.
    EXPECT_CODE(GetSnappedNormal(kxTPoint3d<double>(1e-20, 0, 0)), 2189);
}
