/*
 * Tests squared distances from points to lines, arcs, polylines and contours, together with the
 * nearest point, its parameter and the part it lies on. Random geometries are compared with dense
 * samples, which bound the true distance from both sides. Hand-made cases then settle what samples
 * cannot: which of several equally near places is reported, and which input is refused.
 */
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <cmath>

using namespace cadcam;

namespace
{

using Distance = kxMinSquaredDistance;

// Takes the root at the end, so callers compare plain distances while the library returns squared
// ones.
template <class Point>
double GetSampledDistance(const Samples<Point>& samples, const Point& p)
{
    double best = 1e308;
    for (const Point& sample : samples.points)
        best = std::min(best, (sample - p).SquaredLength());
    return std::sqrt(best);
}

/// Compares everything that is said about the nearest point with dense samples of the geometry.
template <class Geometry>
void ExpectNearestPoint(const Geometry& geometry, const PointOf<Geometry>& p)
{
    using T = ScalarOf<Geometry>;
    const double tolerance = std::is_same_v<T, float> ? 2e-5 : 1e-11;
    const auto samples = Sample(geometry, 100);
    using Sampled = typename decltype(samples.points)::value_type;
    // Brings points into the samples' own point type, so that differences can be formed; the
    // presence of z decides between plane and space.
    const auto widen = [](const auto& point)
    {
        if constexpr (requires { point.z; })
            return Sampled(point.x, point.y, point.z);
        else
            return Sampled(point.x, point.y);
    };

    // By its base, as callers have it that know nothing of the kind.
    const typename SpaceOf<Geometry>::Geometry& base = geometry;
    // Starts outside [0, 1], so a parameter that is never written fails the range checks below.
    T t = -1;
    PointOf<Geometry> closest;
    const double distance = std::sqrt(Distance::CalculateToGeometry(p, base, t, closest));
    EXPECT_NEAR(std::sqrt(Distance::CalculateToGeometry(p, base)), distance, tolerance);
    EXPECT_NEAR(std::sqrt(Distance::CalculateToGeometry(p, geometry)), distance, tolerance);

    const double sampled = GetSampledDistance(samples, widen(p));
    // Samples lie on the geometry, so none can be nearer than the true nearest point. That point
    // in turn has a sample within half a step along the geometry. With a step of 0.1 and a sampled
    // distance of 2, the result must lie between 1.95 and 2, apart from rounding.
    EXPECT_LE(distance, sampled + tolerance);
    EXPECT_GE(distance, sampled - samples.step / 2 - tolerance);
    EXPECT_NEAR((widen(closest) - widen(p)).Length(), distance, tolerance);
    // The distance alone would not show that closest lies on the geometry; being within half a
    // step of some sample does.
    EXPECT_LE(GetSampledDistance(samples, widen(closest)), samples.step / 2 + tolerance);

    EXPECT_GE(t, 0);
    EXPECT_LE(t, 1);
    // The parameter must lead back to the same point. Without length it does not tell places
    // apart, so that case is left out.
    if (geometry.GetLength() > 0)
    {
        EXPECT_LE((kxGeometryEvaluator::GetPointFromParameter(base, t) - closest).Length(), tolerance * 3);
    }
}

} // namespace

template <class T>
class DistanceTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(DistanceTest, Precisions);

TYPED_TEST(DistanceTest, IsThatOfTheNearestSample)
{
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<TypeParam> make(1, onGrid);
        // Stops after the first failing case, as the checks inside are not fatal and would
        // otherwise go on reporting.
        for (int i = 0; i < 1000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(testing::Message() << "case " << i << (onGrid ? " on the grid" : ""));
            ExpectNearestPoint(make.Line2d(), make.Point2d());
            ExpectNearestPoint(make.Line3d(), make.Point3d());
            ExpectNearestPoint(make.Arc2d(), make.Point2d());
            auto arc = make.Arc3dFrom(make.Point3d());
            if (make.random.Flip())
                arc.Reverse();
            ExpectNearestPoint(arc, make.Point3d());
            const int parts = make.random.Integer(1, 6);
            ExpectNearestPoint(make.PolyLine2d(parts + 1), make.Point2d());
            ExpectNearestPoint(make.PolyLine3d(parts + 1), make.Point3d());
            ExpectNearestPoint(make.Contour2d(parts), make.Point2d());
            ExpectNearestPoint(make.Contour3d(parts), make.Point3d());
        }
    }
}

TYPED_TEST(DistanceTest, NamesThePartThatIsNearestFirst)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    // The centre (1, 1) is equally far from the four sides, and the first is reported with its
    // middle, t = 0.5. The iterator names the point where the side starts, and t runs along this
    // side, not along the whole polyline.
    const kx2dPolyLine<T> square({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}});
    auto segment = square.GetPoints().end();
    T t = -1;
    EXPECT_EQ(Distance::CalculateToGeometry(Point(1, 1), square, segment, t), 1);
    EXPECT_EQ(segment, square.GetPoints().begin());
    EXPECT_EQ(t, T(0.5));
    // The common corner belongs to the earlier side.
    EXPECT_EQ(Distance::CalculateToGeometry(Point(3, 3), square, segment, t), 2);
    EXPECT_EQ(segment, square.GetPoints().begin() + 1);
    EXPECT_EQ(t, 1);

    std::size_t member = 9;
    Point closest;
    // Equal members also resolve to the earlier one: both squares are at squared distance 1, so
    // index 1 wins over 2. The single point at (5, 5) is valid but farther away.
    const std::vector<kx2dPolyLine<T>> several{kx2dPolyLine<T>({{5, 5}}), square, square};
    EXPECT_EQ(Distance::CalculateToGeometry(Point(-1, 0), several, member, closest), 1);
    EXPECT_EQ(member, 1u);
    EXPECT_EQ(closest, Point(0, 0));

    // Asked for the element, an empty contour yields noDistance and t = 1 instead of an exception;
    // the overload without these outputs throws.
    kx2dContour<T> contour;
    auto element = contour.GetElements().end();
    EXPECT_EQ(Distance::CalculateToGeometry(Point(1, 1), contour, element, t), GeometryConstants<T>::noDistance);
    EXPECT_EQ(t, 1);
    const auto share = [](auto geometry) { return RandomGeometry<T>::Share2d(geometry); };
    contour.AddGeometry(share(kx2dLine<T>({0, 0}, {0, 0})));
    contour.AddGeometry(share(square));
    contour.AddGeometry(share(kx2dArc<T>({0, 1}, 1, 90, -180)));
    EXPECT_EQ(Distance::CalculateToGeometry(Point(2, T(1.5)), contour, element, t), 0);
    EXPECT_EQ(element, std::next(contour.GetElements().begin()));
    // The parameter belongs to the element found: 2 along the lower side and 1.5 up the right one
    // make 3.5 of the square's perimeter 8.
    EXPECT_EQ(t, T(3.5) / 8);
}

TYPED_TEST(DistanceTest, TakesTheEndForPointsBesideAnArc)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    T t = -1;
    Point closest;
    // Runs from (-1, 0) over the top to (1, 0). Below it the nearest place is an end, and (0, -1),
    // equally far from both, is given to the later one with t = 1.
    const kx2dArc<T> upperHalf({0, 0}, 1, 180, -180);
    EXPECT_EQ(Distance::CalculateToGeometry(Point(0, -1), upperHalf, t, closest), 2);
    EXPECT_EQ(t, 1);
    EXPECT_EQ(closest, Point(1, 0));
    EXPECT_EQ(Distance::CalculateToGeometry(Point(-1, T(-0.5)), upperHalf, t, closest), T(0.25));
    EXPECT_EQ(t, 0);
    EXPECT_EQ(Distance::CalculateToGeometry(Point(0, 0), upperHalf), 1);

    // However small the arc, its own start is at no distance.
    const T radius = std::is_same_v<T, float> ? T(1e-4) : T(1e-7);
    const kx2dArc<T> tiny({0, 0}, radius, 0, 180);
    // The point lies a hundredth of the radius beside the start. Were it counted as within the
    // sweep, the distance to the circle, about 5e-5 of the radius, would come out instead.
    EXPECT_EQ(Distance::CalculateToGeometry(Point(radius, -radius / 100), tiny, t, closest),
              (radius / 100) * (radius / 100));
    EXPECT_EQ(t, 0);

    using Space = kxTPoint3d<T>;
    Space nearest;
    // A quarter circle from (1, 0, 0) to (0, 1, 0). From (0, 0, 3) each of its points is at
    // squared distance 1 + 9 = 10, and the start is reported. (-1, -1, 0) is at 4 + 1 = 5 from
    // either end, and the end is reported.
    const kx3dArc<T> arc({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 2}, {1, 0, 0}, {0, 1, 0}, 0);
    EXPECT_EQ(Distance::CalculateToGeometry(Space(0, 0, 3), arc, t, nearest), 10);
    EXPECT_EQ(t, 0);
    EXPECT_EQ(nearest, Space(1, 0, 0));
    EXPECT_EQ(Distance::CalculateToGeometry(Space(-1, -1, 0), arc, t, nearest), 5);
    EXPECT_EQ(t, 1);
    // Tests the direction from the centre, not the distance: (2, 2, 0) is off the circle but
    // points to the middle of the sweep, so t is 0.5. The centre itself has no direction, and a
    // point off the plane is refused as well.
    EXPECT_FALSE(Distance::IsWithinSweepAngle(Space(-2, 0, 0), arc, nearest, t));
    EXPECT_TRUE(Distance::IsWithinSweepAngle(Space(2, 2, 0), arc, nearest, t));
    EXPECT_NEAR(t, 0.5, 1e-6);
    EXPECT_MESSAGE(Distance::IsWithinSweepAngle(Space(0, 0, 0), arc, nearest, t),
                   L"cadcam::kxMinSquaredDistance::IsWithinSweepAngle: Point direction must be non-zero length.");
    EXPECT_MESSAGE(Distance::IsWithinSweepAngle(Space(1, 0, 1), arc, nearest, t),
                   L"cadcam::kxMinSquaredDistance::IsWithinSweepAngle: Point must be on the arc plane.");
}

TYPED_TEST(DistanceTest, RefusesWhatHasNoPoints)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    using Space = kxTPoint3d<T>;
    const misc::kxstring name = L"cadcam::kxMinSquaredDistance::CalculateToGeometry: ";
    const misc::kxstring noPoints = name + L"Impossible to calculate distance to epmty polyline";
    const misc::kxstring noElements = name + L"Impossible to calculate distance to empty contour";
    using PolyLines = std::vector<kx2dPolyLine<T>>;
    EXPECT_MESSAGE(Distance::CalculateToGeometry(Point(), kx2dPolyLine<T>()), noPoints);
    // One empty member is enough to refuse the whole vector, even though the first member has a
    // point.
    EXPECT_MESSAGE(Distance::CalculateToGeometry(Point(), PolyLines{kx2dPolyLine<T>({{0, 0}}), {}}), noPoints);
    EXPECT_MESSAGE(Distance::CalculateToGeometry(Point(), kx2dContour<T>()), noElements);
    EXPECT_MESSAGE(Distance::CalculateToGeometry(Space(), kx3dContour<T>()), noElements);
    EXPECT_MESSAGE(Distance::CalculateToGeometry(Point(), PolyLines()),
                   name + L"Impossible to calculate distance to empty polylines vector");

    T t;
    Space foot;
    EXPECT_MESSAGE(
        Distance::CalculateToLine(Space(), Space(1, 1, 1), Space(1, 1, 1), t, foot),
        L"cadcam::kxMinSquaredDistance::CalculateToLine: Impossible to calculate distance to degenerate line");
    // The line goes on beyond its two points: the foot is (3, 0, 0), so t is 3 / 2 and is not cut
    // to 1.
    EXPECT_EQ(Distance::CalculateToLine(Space(3, 1, 0), Space(0, 0, 0), Space(2, 0, 0), t, foot), 1);
    EXPECT_EQ(t, T(1.5));
    // Three points in one line do not define a plane. The last check uses the plane z = 1, from
    // which a point at height 3 has squared distance 4.
    EXPECT_MESSAGE(
        Distance::CalculateToPlane(Space(), Space(0, 0, 0), Space(1, 1, 1), Space(2, 2, 2)),
        L"cadcam::kxMinSquaredDistance::CalculateToPlane: Impossible to calculate distance to degenerate plane.");
    EXPECT_EQ(Distance::CalculateToPlane(Space(7, 8, 3), Space(0, 0, 1), Space(2, 0, 1), Space(0, 2, 1)), 4);
}
