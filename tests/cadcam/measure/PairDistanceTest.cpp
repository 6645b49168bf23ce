/*
 * Checks the distances between segments, polylines and arcs against slow reference values worked
 * out here in double. Points are first widened to space, so one set of reference functions serves
 * plane and space geometries of either precision. The references build on each other: point to
 * segment, segment to segment, then the smallest over all pairs of segments. Random geometries go
 * through both sides, and small fixed cases cover ties, single points and empty polylines.
 */
#include "cadcam/measure/kxDistCalcPolyLine.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <cmath>

using namespace cadcam;

namespace
{

using Distance = kxMinSquaredDistance;
using Space = kxTPoint3d<double>;

template <class T>
Space Widen(const kxTPoint2d<T>& point)
{
    return {double(point.x), double(point.y), 0};
}
template <class T>
Space Widen(const kxTPoint3d<T>& point)
{
    return Space(point);
}

// Projects p onto the line through a and b and holds the foot within the segment. For p = (5, -4),
// a = (0, 0) and b = (2, 0) the quotient 10 / 4 = 2.5 becomes 1, and the distance is that to b,
// sqrt(9 + 16) = 5.
double GetDistanceToSegment(const Space& p, const Space& a, const Space& b)
{
    const Space d = b - a;
    // A segment of two equal points would give 0 / 0 here; t = 0 measures to that point instead.
    const double t = d.SquaredLength() == 0 ? 0 : std::clamp(DotProduct(p - a, d) / d.SquaredLength(), 0.0, 1.0);
    return (a + t * d - p).Length();
}

/// The distance to one segment is convex along the other, so halving finds the smallest.
template <class Line>
double FindDistance(const Line& line1, const Line& line2)
{
    const Space a = Widen(line1.GetStartPoint()), b = Widen(line1.GetEndPoint());
    const Space c = Widen(line2.GetStartPoint()), d = Widen(line2.GetEndPoint());
    const auto measure = [&](double s) { return GetDistanceToSegment(a + s * (b - a), c, d); };
    double low = 0, high = 1;
    // Each round keeps 55 percent of the range, so after 200 of them it is far narrower than a
    // double can resolve.
    for (int i = 0; i < 200; ++i)
    {
        const double left = low + (high - low) * 0.45, right = high - (high - low) * 0.45;
        (measure(left) <= measure(right) ? high : low) = measure(left) <= measure(right) ? right : left;
    }
    // The halving only closes in on an end of the segment, so both ends are measured as well.
    return std::min({measure(low), measure(0), measure(1)});
}

template <class PolyLine>
double FindPolyLineDistance(const PolyLine& polyLine1, const PolyLine& polyLine2)
{
    // Stays at this value if either polyline has no segment, so callers must pass at least two
    // points each.
    double best = 1e308;
    for (auto line1 = polyLine1.LinesBegin(); line1 != polyLine1.LinesEnd(); ++line1)
        for (auto line2 = polyLine2.LinesBegin(); line2 != polyLine2.LinesEnd(); ++line2)
            best = std::min(best, FindDistance(*line1, *line2));
    return best;
}

template <class T>
class PairDistanceTest : public testing::Test
{
protected:
    const double precision = std::is_same_v<T, float> ? 1e-5 : 1e-10;

    // Tests the distance against the reference and then the two closest points, which must be that
    // far apart and lie on their own segments. A failed ASSERT leaves just this helper, so the
    // loops of the tests ask HasFailure to stop.
    template <class Line>
    void ExpectClosestPair(const Line& line1, const Line& line2)
    {
        PointOf<Line> on1, on2;
        const double distance = std::sqrt(Distance::CalculateToGeometry(line1, line2, on1, on2));
        ASSERT_NEAR(distance, FindDistance(line1, line2), precision);
        ASSERT_NEAR((on1 - on2).Length(), distance, precision);
        ASSERT_LE(GetDistanceToSegment(Widen(on1), Widen(line1.GetStartPoint()), Widen(line1.GetEndPoint())),
                  precision);
        ASSERT_LE(GetDistanceToSegment(Widen(on2), Widen(line2.GetStartPoint()), Widen(line2.GetEndPoint())),
                  precision);
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PairDistanceTest, Precisions);

} // namespace

TYPED_TEST(PairDistanceTest, IsTheSmallestOfAllPointsOfTwoSegments)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(3, onGrid);
        for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            this->ExpectClosestPair(make.Line2d(), make.Line2d());
            const kx3dLine<T> line = make.Line3d();
            this->ExpectClosestPair(line, make.Line3d());
            // Nearly or exactly parallel, crossing or beside each other, of any length.
            const T tilt = make.random.Flip() ? T(0) : T(std::pow(10, make.random.Number(-8, 0)));
            const T length = T(std::pow(10, make.random.Number(-4, 0)));
            const kxTPoint3d<T> direction = line.GetEndPoint() - line.GetStartPoint();
            // Starts up to one length before or behind the start of the line. With a tilt of 0
            // both offsets vanish and the two segments lie on one line, where they overlap or
            // leave a gap; a small tilt makes them nearly parallel.
            const kxTPoint3d<T> from = line.GetStartPoint() + T(make.random.Number(-1, 1)) * direction -
                                       T(make.random.Number(0, 1)) * tilt * make.Point3d();
            this->ExpectClosestPair(line, {from, from + length * (direction + tilt * make.Point3d())});
        }
    }
}

TYPED_TEST(PairDistanceTest, OfPolyLinesCountsEverySegment)
{
    using T = TypeParam;
    RandomGeometry<T> make(4, false);
    for (int i = 0; i < 500 && !this->HasFailure(); ++i)
    {
        // Takes three routes to a distance: polyline to polyline, the first segment to the whole
        // second polyline, and the same through kxDistCalcPolyLine. The last gives the distance
        // itself, the others its square.
        const auto expectDistance = [&](const auto& polyLine1, const auto& polyLine2)
        {
            using PolyLine = std::remove_cvref_t<decltype(polyLine1)>;
            const double distance = FindPolyLineDistance(polyLine1, polyLine2);
            EXPECT_NEAR(std::sqrt(Distance::CalculateToGeometry(polyLine1, polyLine2)), distance, this->precision);
            const auto line = *polyLine1.LinesBegin();
            const double lineDistance =
                FindPolyLineDistance(PolyLine({line.GetStartPoint(), line.GetEndPoint()}), polyLine2);
            EXPECT_NEAR(std::sqrt(Distance::CalculateToGeometry(line, polyLine2)), lineDistance, this->precision);
            EXPECT_NEAR(
                kxDistCalcPolyLine<PolyLine>(polyLine2).CalculateToSegment(line.GetStartPoint(), line.GetEndPoint()),
                lineDistance, this->precision);
        };
        expectDistance(make.PolyLine2d(3), make.PolyLine2d(4));
        expectDistance(make.PolyLine3d(3), make.PolyLine3d(4));
    }
    // A single point has no segment but still has a distance, here 1 to the line at x = 0. An
    // empty second polyline gives noDistance, while an empty first one throws.
    const kx3dPolyLine<T> point({{1, 2, 3}});
    EXPECT_EQ(Distance::CalculateToGeometry(point, kx3dPolyLine<T>({{0, 2, 3}, {0, 9, 3}})), 1);
    EXPECT_EQ(Distance::CalculateToGeometry(point, kx3dPolyLine<T>()), GeometryConstants<T>::noDistance);
    EXPECT_MESSAGE(Distance::CalculateToGeometry(kx2dPolyLine<T>(), kx2dPolyLine<T>({{0, 0}})),
                   L"cadcam::kxMinSquaredDistance::CalculateToGeometry: Distance from empty object is undefined and "
                   L"impossible to calculate.");
}

TYPED_TEST(PairDistanceTest, ToAnArcIsThatOfItsNearestSample)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(5, onGrid);
        for (int i = 0; i < 3000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const kx2dArc<T> arc = make.Arc2d();
            const kx2dPolyLine<T> polyLine = make.PolyLine2d(3);
            const auto samples = Sample(arc, 500);
            double sampled = 1e308;
            for (const auto& sample : samples.points)
                for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
                    sampled = std::min(sampled, GetDistanceToSegment(Widen(sample), Widen(line->GetStartPoint()),
                                                                     Widen(line->GetEndPoint())));
            const double distance = std::sqrt(Distance::CalculateToGeometry(arc, polyLine));
            // Samples lie on the arc, so the true distance can't exceed the sampled one. It can be
            // smaller by no more than half a step, since no point of the arc is farther than that
            // from a sample.
            EXPECT_LE(distance, sampled + this->precision);
            EXPECT_GE(distance, sampled - samples.step / 2 - this->precision);
        }
    }
}

TYPED_TEST(PairDistanceTest, CalculatorNamesTheNearestSegment)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    const PolyLine corner({{0, 0}, {2, 0}, {2, 2}});
    const kxDistCalcPolyLine<PolyLine> calculator(corner);
    kxTPoint2d<T> closest;
    T t = -1;
    std::size_t segment = 9;
    // The corner (2, 0) ends the first segment and starts the second, so both are 5 away; the
    // earlier segment wins the tie, with t = 1 at its end.
    EXPECT_EQ(calculator.Calculate({5, -4}, closest, t, segment), 5);
    EXPECT_EQ(segment, 0u);
    EXPECT_EQ(t, 1);
    EXPECT_EQ(closest, (kxTPoint2d<T>(2, 0)));
    EXPECT_EQ(calculator.Calculate({2, 7}, closest, t, segment), 5);
    EXPECT_EQ(segment, 1u);
    EXPECT_EQ(calculator.CalculateToPoint({-3, -4}), 5);

    // Unlike CalculateToGeometry, this calculator works on segments alone, so a single point gives
    // noDistance. Calculate has no segment to name and throws.
    const PolyLine point({{1, 1}});
    const kxDistCalcPolyLine<PolyLine> none(point);
    EXPECT_EQ(none.CalculateToPoint({1, 1}), GeometryConstants<T>::noDistance);
    EXPECT_EQ(none.CalculateToSegment({1, 1}, {2, 2}), GeometryConstants<T>::noDistance);
    EXPECT_CODE(none.Calculate({1, 1}, closest, t, segment), 0);
}
