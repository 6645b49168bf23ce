/*
 * Checks the tangent directions of plane geometries at a parameter. On random contours they are
 * compared with a small step along the contour, where only the direction counts. Fixed shapes then
 * check the exact vector, which isn't normalized, and the failures for input without a tangent.
 */
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;

template <class T>
class TangentTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TangentTest, Precisions);

TYPED_TEST(TangentTest, PointsToTheNextPointOfTheGeometry)
{
    using T = TypeParam;
    RandomGeometry<T> make(6, false);
    // Float needs the longer step, since the difference of two close points keeps too few digits.
    const T step = std::is_same_v<T, float> ? T(1e-2) : T(1e-5);
    for (int i = 0; i < 1000; ++i)
    {
        const kx2dContour<T> contour = make.Contour2d(make.random.Integer(1, 4));
        // Leaves room for the step, so that t + step stays within 1.
        const T t = T(make.random.Number(0, 1 - double(step)));
        const auto next = [&](T parameter) { return kxGeometryEvaluator::GetPointFromParameter(contour, parameter); };
        const kxTPoint2d<T> way = next(t + step) - next(t);
        // Not across a corner, and not round a small arc.
        if (way.Length() < T(0.9999) * step * contour.GetLength())
            continue;
        const kxTPoint2d<T> direction = kx2dGeometryTangentCalc<T>::GetDirection(contour, t).GetNormalized();
        // A dot product of 0.999 allows about 2.6 degrees between the two.
        EXPECT_GT(DotProduct(direction, way.GetNormalized()), 0.999) << i << " at " << t;
    }
}

TYPED_TEST(TangentTest, HasTheLengthOfTheLineOrRadius)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    const auto getDirection = [](const kx2dGeometry<T>& geometry, T t)
    { return kx2dGeometryTangentCalc<T>::GetDirection(geometry, t); };
    kx2dArc<T> arc({0, 0}, 2, 0, 90);
    // At (2, 0) the arc of radius 2 runs up, at (0, 2) it runs left; reversed, it starts at (0, 2)
    // and runs right.
    EXPECT_EQ(getDirection(arc, 0), Point(0, 2));
    EXPECT_EQ(getDirection(arc, 1), Point(-2, 0));
    arc.Reverse();
    EXPECT_EQ(getDirection(arc, 0), Point(2, 0));

    kx2dContour<T> contour;
    EXPECT_MESSAGE(getDirection(contour, 0), L"Can't determine tangent for empty contour");
    contour.AddGeometry(RandomGeometry<T>::Share2d(kx2dLine<T>({0, 0}, {1, 0})));
    contour.AddGeometry(RandomGeometry<T>::Share2d(kx2dLine<T>({1, 0}, {1, 1})));
    EXPECT_EQ(getDirection(contour, T(0.5)), Point(1, 0)) << "a corner belongs to the line before it";

    const kx2dPolyLine<T> polyLine({{0, 0}, {1, 0}, {1, 2}});
    // The vector of the last segment, from (1, 0) to (1, 2), in full length. The polyline answers
    // at its end but throws in between, at 0.5.
    EXPECT_EQ(getDirection(polyLine, 1), Point(0, 2));
    const misc::kxstring scalar = std::is_same_v<T, float> ? L"float" : L"double";
    EXPECT_MESSAGE(getDirection(polyLine, T(0.5)),
                   L"cadcam::kx2dGeometryTangentCalc<" + scalar +
                       L">::kxDirectionCalcVisitor::Visit: Custom parameter direction is not implemented!");
    EXPECT_MESSAGE(getDirection(kx2dPoint<T>(1, 1), 0), L"Not implemented");
    EXPECT_THROW(getDirection(arc, T(1.5)), misc::kxRangeException<T>);
}
