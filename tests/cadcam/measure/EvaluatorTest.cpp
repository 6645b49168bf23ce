/*
 * Tests the conversion between a parameter, which is the share of the length covered from the
 * start, and a point, in both directions. Random geometries go from parameter to point and back,
 * with samples as an independent witness. The other tests fix the rules at the borders: single
 * lines and arcs may be evaluated beyond their ends, whereas chains accept no more than a tiny
 * excess, and points slightly beside a geometry still get a parameter.
 */
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;

namespace
{

using Evaluator = kxGeometryEvaluator;

/// From a parameter to the point, which the samples confirm, to a parameter and to the point again.
template <class Geometry>
void ExpectRoundTrip(const Geometry& geometry, ScalarOf<Geometry> t)
{
    using T = ScalarOf<Geometry>;
    const double tolerance = std::is_same_v<T, float> ? 5e-5 : 1e-10;
    // On very short geometry the allowed error in position would be a large part of the length, so
    // parameters would mean little.
    if (geometry.GetLength() < T(1e-3))
        return;
    SCOPED_TRACE(testing::Message() << "parameter " << t);

    const typename SpaceOf<Geometry>::Geometry& base = geometry;
    const PointOf<Geometry> point = Evaluator::GetPointFromParameter(base, t);
    EXPECT_LE((Evaluator::GetPointFromParameter(geometry, t) - point).Length(), tolerance);

    const auto samples = Sample(geometry, 50);
    // Parameters are proportional to length: with t = 0.5 and a total length of 5, the point is
    // sought among the samples around length 2.5.
    const double length = t * samples.lengths.back();
    // Stays huge if no sample falls into the window, which makes the check below fail rather than
    // pass unnoticed. The factor 0.51 is half a step with a little room for rounding, so a
    // neighbouring sample is found.
    double gap = 1e308;
    for (std::size_t i = 0; i < samples.points.size(); ++i)
        if (std::abs(samples.lengths[i] - length) <= samples.step * 0.51 + tolerance)
        {
            auto sample = samples.points[i];
            sample.x -= point.x;
            sample.y -= point.y;
            if constexpr (requires { point.z; })
                sample.z -= point.z;
            gap = std::min(gap, sample.Length());
        }
    EXPECT_LE(gap, samples.step * 0.51 + tolerance);

    // A chain may pass the same point more than once, and a closed geometry does so at its ends,
    // so another parameter than t can be right. In general just the point it leads to is compared.
    const T again = Evaluator::GetParameterFromPoint(base, point);
    EXPECT_EQ(Evaluator::GetParameterFromPoint(geometry, point), again);
    EXPECT_LE((Evaluator::GetPointFromParameter(base, again) - point).Length(), tolerance);
    const bool isClosed = geometry.GetStartPoint() == geometry.GetEndPoint();
    if (!IsChain<Geometry> && !isClosed)
    {
        // On an open line or arc the parameter is unique. Multiplying by the length turns its
        // error into a distance that suits the tolerance.
        EXPECT_LE(std::abs(again - t) * geometry.GetLength(), tolerance);
    }
}

} // namespace

template <class T>
class EvaluatorTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(EvaluatorTest, Precisions);

TYPED_TEST(EvaluatorTest, RoundTripsBetweenParameterAndPoint)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(2, onGrid);
        for (int i = 0; i < 1000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(testing::Message() << "case " << i << (onGrid ? " on the grid" : ""));
            // On the grid t is a multiple of 1/8, which float and double hold exactly, so a round
            // trip can begin right at an end.
            const T t = onGrid ? T(make.random.Integer(0, 8)) / 8 : T(make.random.Number(0, 1));
            ExpectRoundTrip(make.Line2d(), t);
            ExpectRoundTrip(make.Line3d(), t);
            ExpectRoundTrip(make.Arc2d(), t);
            auto arc = make.Arc3dFrom(make.Point3d());
            if (make.random.Flip())
                arc.Reverse();
            ExpectRoundTrip(arc, t);
            const int parts = make.random.Integer(1, 6);
            ExpectRoundTrip(make.PolyLine2d(parts + 1), t);
            ExpectRoundTrip(make.PolyLine3d(parts + 1), t);
            ExpectRoundTrip(make.Contour2d(parts), t);
            ExpectRoundTrip(make.Contour3d(parts), t);
        }
    }
}

TYPED_TEST(EvaluatorTest, GoesOnBeyondTheEndsOfLinesAndArcs)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    const kx2dLine<T> line({0, 0}, {10, 0});
    // One unit of the parameter is 90 degrees here, so 2 leads to 180 degrees and -1 to -90
    // degrees.
    const kx2dArc<T> quarter({0, 0}, 1, 0, 90);
    kx2dArc<T> back = quarter;
    back.Reverse();
    EXPECT_EQ(Evaluator::GetPointFromParameter(line, 2), Point(20, 0));
    EXPECT_LE((Evaluator::GetPointFromParameter(quarter, 2) - Point(-1, 0)).Length(), 1e-6);
    EXPECT_LE((Evaluator::GetPointFromParameter(quarter, -1) - Point(0, -1)).Length(), 1e-6);

    EXPECT_EQ(Evaluator::GetProjectionPointParameter(line, {5, 7}), T(0.5));
    EXPECT_EQ(Evaluator::GetProjectionPointParameter(line, {-20, 7}), -2);
    EXPECT_EQ(Evaluator::GetProjectionPoint(line, {20, 7}), Point(20, 0));
    EXPECT_NEAR(Evaluator::GetProjectionPointParameter(quarter, {0, 2}), 1, 1e-6);
    // Projection on an arc counts onwards in its own direction and does not go negative: (0, -1)
    // is 270 degrees after the start, giving 3. The reversed arc starts at 90 degrees and reaches
    // the same place after 180, giving 2.
    EXPECT_NEAR(Evaluator::GetProjectionPointParameter(quarter, {0, -1}), 3, 1e-6);
    EXPECT_NEAR(Evaluator::GetProjectionPointParameter(back, {0, -1}), 2, 1e-6);
    // A line without length answers 0 for any projection and its point for a parameter within the
    // range, but it has no direction in which to go beyond its end.
    const kx2dLine<T> none({1, 1}, {1, 1});
    EXPECT_EQ(Evaluator::GetProjectionPointParameter(none, {5, 7}), 0);
    EXPECT_EQ(Evaluator::GetPointFromParameter(none, T(0.5)), Point(1, 1));
    EXPECT_MESSAGE(Evaluator::GetPointFromParameter(none, 2),
                   L"cadcam::kxGeometryEvaluator::GetPointFromParameter: Impossible to evaluate zero-length geometry.");
}

TYPED_TEST(EvaluatorTest, SnapsPointsBesideAnArcToTheNearerEnd)
{
    using T = TypeParam;
    const T beside = GeometryConstants<T>::relativeTolerance / 2;
    // A point just before the start is almost a full turn behind it. For a sweep of 90 degrees
    // that would give a parameter near 4, so it has to snap to 0.
    for (const T sweep : {T(20), T(90), T(270), T(350)})
    {
        kx2dArc<T> arc({0, 0}, 1, 0, sweep);
        const kxTPoint2d<T> end = arc.GetEndPoint();
        EXPECT_EQ(Evaluator::GetParameterFromPoint(arc, {1, -beside}), 0);
        // For a circle around the origin (-y, x) is the tangent in counterclockwise direction, so
        // this point lies just past the end. After Reverse the same place is just before the
        // start, hence 0 instead of 1.
        const kxTPoint2d<T> pastEnd = end + beside * kxTPoint2d<T>(-end.y, end.x);
        EXPECT_NEAR(Evaluator::GetParameterFromPoint(arc, pastEnd), 1, 5e-6);
        arc.Reverse();
        EXPECT_NEAR(Evaluator::GetParameterFromPoint(arc, pastEnd), 0, 5e-6);
    }
    // The point is three times relativeTolerance away from the line, enough to be refused instead
    // of snapped.
    EXPECT_MESSAGE(Evaluator::GetParameterFromPoint(kx2dLine<T>({0, 0}, {10, 0}), {T(2.5), 3 * beside * 2}),
                   L"cadcam::kxGeometryEvaluator::GetParameterFromPointTemplate: Point is not on the given geometry.");
}

TYPED_TEST(EvaluatorTest, MeasuresChainsAlongTheirLength)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    // The repeated first point adds a part of length 0, which must not disturb the sums. The total
    // is 4, so 0.25 lies at (1, 0) and 0.75 at the corner (3, 0).
    const kx2dPolyLine<T> polyLine({{0, 0}, {0, 0}, {3, 0}, {3, 1}});
    kx2dContour<T> contour;
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        contour.AddGeometry(RandomGeometry<T>::Share2d(*line));

    const auto expectAlong = [](const auto& chain)
    {
        const T tiny = GeometryConstants<T>::relativeTolerance / 8;
        EXPECT_EQ(Evaluator::GetPointFromParameter(chain, T(0.25)), Point(1, 0));
        EXPECT_EQ(Evaluator::GetPointFromParameter(chain, T(0.75)), Point(3, 0));
        EXPECT_LE((Evaluator::GetPointFromParameter(chain, tiny) - Point(0, 0)).Length(), 1e-6);
        // A parameter that misses the range by less than the tolerance is moved to the nearer end,
        // while 1.5 is refused.
        EXPECT_EQ(Evaluator::GetPointFromParameter(chain, -tiny), Point(0, 0));
        EXPECT_EQ(Evaluator::GetPointFromParameter(chain, 1 + tiny * 4), Point(3, 1));
        EXPECT_EQ(Evaluator::GetParameterFromPoint(chain, Point(3, 0)), T(0.75));
        // The nearest point is (3, 0.5), reached after 3.5 of 4. Projections on a chain stay
        // within it, so (-5, 1) gives 0 rather than a negative value.
        EXPECT_EQ(Evaluator::GetProjectionPointParameter(chain, Point(9, T(0.5))), T(0.875));
        EXPECT_EQ(Evaluator::GetProjectionPointParameter(chain, Point(-5, 1)), 0);
        EXPECT_EQ(Evaluator::GetLengthFromStartToPoint(chain, Point(1, 0)), 1);
        EXPECT_CODE(Evaluator::GetPointFromParameter(chain, T(1.5)), 0);
        // NaN is neither below 0 nor above 1, so a check that merely looks for those two cases
        // would let it through.
        EXPECT_CODE(Evaluator::GetPointFromParameter(chain, T(NAN)), 0);
        EXPECT_CODE(Evaluator::GetParameterFromPoint(chain, Point(1, 1)), 0);
    };
    expectAlong(polyLine);
    expectAlong(contour);
    EXPECT_MESSAGE(Evaluator::GetPointFromParameter(contour, T(-0.5)),
                   L"cadcam::kxGeometryEvaluator::GetContPointFromParameterFromStartTemplate: Param should be within "
                   L"[0, 1] range");

    // Far away, points are on a chain that lie a little before its start or behind its end.
    const T far = 10000, beside = far * GeometryConstants<T>::relativeTolerance / 2;
    // The offset is scaled with far because rounding errors grow with the coordinates. The chain
    // is just 0.5 long, yet points beyond its ends must give exactly 0 and 1.
    const kx2dPolyLine<T> distant({{far, 0}, {far + T(0.25), 0}, {far + T(0.5), 0}});
    EXPECT_EQ(Evaluator::GetParameterFromPoint(distant, {far - beside, 0}), 0);
    EXPECT_EQ(Evaluator::GetParameterFromPoint(distant, {far + T(0.5) + beside, 0}), 1);

    // Over a long chain, too, a hair outside the range is its end.
    const kx2dPolyLine<T> longLine({{0, 0}, {100, 0}});
    // The allowance applies to the parameter, not to the length: on this line the excess is 50
    // times relativeTolerance in distance and still counts as the end.
    EXPECT_EQ(Evaluator::GetPointFromParameter(longLine, 1 + GeometryConstants<T>::relativeTolerance / 2),
              Point(100, 0));
}

TYPED_TEST(EvaluatorTest, FindsJointsBesideShortPolyLines)
{
    using T = TypeParam;
    RandomGeometry<T> make(3, false);
    for (int i = 0; i < 2000; ++i)
    {
        SCOPED_TRACE(i);
        kx2dContour<T> contour;
        std::vector<kxTPoint2d<T>> joints{make.Point2d()};
        for (int k = 0; k < 4; ++k)
        {
            // Scales the pieces from 1e-5 to 1, so a joint can lie next to a piece hardly longer
            // than the tolerances. Neighbouring pieces use the same stored joint and therefore
            // meet exactly.
            const T size = T(std::pow(10, make.random.Number(-5, 0)));
            joints.push_back(joints.back() + size * make.Point2d());
            contour.AddGeometry(make.Share2d(kx2dPolyLine<T>({joints[k], joints[k + 1]})));
        }
        for (const kxTPoint2d<T>& joint : joints)
        {
            const T t = Evaluator::GetParameterFromPoint(contour, joint);
            // Near tiny pieces several parameters may fit a joint, so it is enough that the one
            // found leads back to within 1e-4 of it.
            ASSERT_LE((Evaluator::GetPointFromParameter(contour, t) - joint).Length(), 1e-4);
        }
    }
}
