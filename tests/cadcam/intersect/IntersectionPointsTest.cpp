/*
 * Checks the points at which lines, arcs and contours meet, together with their parameters on both
 * figures. Random pairs are compared with crossings found by a separate search in double
 * precision, which walks along one piece and watches the sign of its distance to the other.
 * Further tests cover small circles against very large figures, touches that rounding could lose,
 * the exact order of the results, and the kinds that are refused. The random tests accept points
 * in any order; the fixed-order test does not.
 */
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;
using namespace cadcam::kxIsIntersect;

namespace
{

using Point = kxTPoint2d<double>;
using Line = kx2dLine<double>;
using Arc = kx2dArc<double>;

// The tests reach the tolerance through this->precision, because the base class depends on the
// type parameter.
template <class T>
class IntersectionPointsTest : public testing::Test
{
protected:
    /// The errors of float coordinates of about 10, of double ones.
    static constexpr double precision = std::is_same_v<T, float> ? 1e-3 : 1e-11;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(IntersectionPointsTest, Precisions);

// Kind 0 gives a line, 1 an arc and any other value a contour, each behind the common base type.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> MakeLineArcOrContour(RandomGeometry<T>& random, int kind)
{
    if (kind == 0)
        return random.Share2d(random.Line2d());
    if (kind == 1)
        return random.Share2d(random.Arc2d());
    return random.Share2d(random.Contour2d(random.random.Integer(1, 4)));
}

/// A line or arc by its equation, apart from the library's own formulas.
class Curve
{
public:
    // Copies the data into doubles, so the reference stays precise for float figures too. Only a
    // line or an arc fits here; a contour has to be split by GetCurves first.
    template <class T>
    explicit Curve(const kx2dGeometry<T>& geometry)
    {
        kx2dArcOrLineConstVisitor<T> kind;
        geometry.AcceptConstVisitor(kind);
        m_start = {geometry.GetStartPoint().x, geometry.GetStartPoint().y};
        // The visitor leaves a pointer to the arc if the figure is one, which serves as the type
        // test.
        m_isArc = kind.visitedArc != nullptr;
        if (m_isArc)
        {
            // Replaces the start point set above, as an arc is described from its centre.
            m_start = {kind.visitedArc->GetCenter().x, kind.visitedArc->GetCenter().y};
            m_radius = kind.visitedArc->GetRadius();
            // The library's angles are in degrees, those of the standard functions in radians.
            m_from = kind.visitedArc->GetStartAngle() * std::numbers::pi / 180;
            m_sweep = kind.visitedArc->GetSweepAngle() * std::numbers::pi / 180;
        }
        else
            m_along = Point(geometry.GetEndPoint().x, geometry.GetEndPoint().y) - m_start;
    }

    // Runs from the start at t = 0 to the end at t = 1. A negative sweep makes the arc run
    // clockwise.
    Point GetPoint(double t) const
    {
        if (!m_isArc)
            return m_start + t * m_along;
        return m_start + m_radius * Point(std::cos(m_from + t * m_sweep), std::sin(m_from + t * m_sweep));
    }
    /// With a sign that changes where the point crosses the line or circle.
    double GetDistance(const Point& point) const
    {
        // For a circle the sign is positive outside. For a line the cross product divided by the
        // length is the perpendicular distance, positive on the left, so the line must have a
        // length. Both measure to the whole circle or endless line, not to the piece.
        return m_isArc ? (point - m_start).Length() - m_radius
                       : CrossProduct(m_along, point - m_start) / m_along.Length();
    }
    /// Whether a point of the line or circle lies on the piece, clear of its ends.
    bool IsInside(const Point& point) const
    {
        // The projection on the line as a fraction of its length; an arc replaces it below.
        double t = DotProduct(point - m_start, m_along) / m_along.SquaredLength();
        if (m_isArc)
        {
            // The angle from the start of the arc, measured in sweeps, so that 0 to 1 is the arc
            // for either direction of turning.
            const double turn = (std::atan2(point.y - m_start.y, point.x - m_start.x) - m_from) / m_sweep;
            const double period = 2 * std::numbers::pi / std::abs(m_sweep);
            // Folds the value into the range from 0 to one full turn. For an arc from 0 by 90
            // degrees, a point at 270 has atan2 -90 and so a turn of -1; with a period of 4 it
            // becomes 3, clearly off the piece.
            t = turn - std::floor(turn / period) * period;
        }
        return t > 0.001 && t < 0.999;
    }

private:
    bool m_isArc;
    Point m_start; ///< the centre of an arc
    // From the start to the end of a line; the constructor doesn't set it for an arc.
    Point m_along;
    double m_radius = 0;
    double m_from = 0;
    double m_sweep = 0;
};

/// The clear crossings of two pieces, found by walking along the first one.
std::vector<Point> FindCrossings(const Curve& a, const Curve& b)
{
    // Two crossings within one step leave the sign unchanged and are missed. That does no harm, as
    // the results are only required to contain what is found here.
    constexpr int steps = 150;
    std::vector<Point> crossings;
    for (int i = 0; i < steps; ++i)
    {
        double low = double(i) / steps, high = double(i + 1) / steps;
        const double before = b.GetDistance(a.GetPoint(low)), after = b.GetDistance(a.GetPoint(high));
        // Needs a change of sign with both ends of the step well off the other curve. Touches and
        // very flat crossings are left out, since rounding might decide them.
        if (!(before * after < 0 && std::min(std::abs(before), std::abs(after)) > 0.01))
            continue;
        // Sixty halvings shrink the step to the resolution of a double. The half whose ends still
        // differ in sign is kept.
        for (int k = 0; k < 60; ++k)
        {
            const double middle = (low + high) / 2;
            (b.GetDistance(a.GetPoint(middle)) * before > 0 ? low : high) = middle;
        }
        // The distance was taken to the endless line or full circle, so the place must still lie
        // on the piece b. Places close to an end of either piece are dropped as undecided.
        if (b.IsInside(a.GetPoint(low)) && low > 0.001 && low < 0.999)
            crossings.push_back(a.GetPoint(low));
    }
    return crossings;
}

// Splits a contour into its elements, and passes a single line or arc on as it is.
template <class T>
std::vector<Curve> GetCurves(const kx2dGeometry<T>& geometry)
{
    std::vector<Curve> curves;
    if (const auto* contour = dynamic_cast<const kx2dContour<T>*>(&geometry))
        for (const auto& element : contour->GetElements())
            curves.emplace_back(*element);
    else
        curves.emplace_back(geometry);
    return curves;
}

template <class T>
bool HasPointNear(const IntersectionPoints<T>& points, const Point& place, double distance)
{
    return std::any_of(points.begin(), points.end(),
                       [&](const IntersectionPoint<T>& point)
                       { return (Point(point.point.x, point.point.y) - place).Length() <= distance; });
}

} // namespace

TYPED_TEST(IntersectionPointsTest, HoldTheParametersOfEveryCrossingOfEveryPairOfKinds)
{
    using T = TypeParam;
    RandomGeometry<T> anywhere(1, false), onGrid(2, true);
    int crossings = 0;
    for (int i = 0; i < 18000; ++i)
    {
        // The three indices run through all 18 combinations of generator and kinds, 1000 times
        // each. For example, i = 7 takes the grid, a line and an arc.
        RandomGeometry<T>& random = i % 2 == 0 ? anywhere : onGrid;
        const auto a = MakeLineArcOrContour(random, i / 2 % 3);
        const auto b = MakeLineArcOrContour(random, i / 6 % 3);
        // A figure without length would make the reference divide by zero.
        if (a->GetLength() == 0 || b->GetLength() == 0)
            continue;
        const auto points = GetIntersectionPoints(*a, *b);
        for (const auto& [onA, onB, point] : points)
        {
            // Both parameters must lead back to the reported point, each on its own figure.
            ASSERT_LE((kxGeometryEvaluator::GetPointFromParameter(*a, onA) - point).Length(), this->precision) << i;
            ASSERT_LE((kxGeometryEvaluator::GetPointFromParameter(*b, onB) - point).Length(), this->precision) << i;
        }
        const auto exchanged = GetIntersectionPoints(*b, *a);
        // With the arguments exchanged the parameters change places too, so the names are swapped
        // here.
        for (const auto& [onB, onA, point] : exchanged)
            ASSERT_TRUE(HasPointNear(points, {point.x, point.y}, this->precision)) << i;
        for (const Curve& pieceA : GetCurves(*a))
            for (const Curve& pieceB : GetCurves(*b))
                for (const Point& crossing : FindCrossings(pieceA, pieceB))
                {
                    ++crossings;
                    // The wider tolerance leaves room for crossings at a flat angle, where small
                    // errors shift the point further.
                    ASSERT_TRUE(HasPointNear(points, crossing, 10 * this->precision)) << i;
                    ASSERT_TRUE(HasPointNear(exchanged, crossing, 10 * this->precision)) << i;
                }
    }
    EXPECT_GT(crossings, 3000);
}

TYPED_TEST(IntersectionPointsTest, OfASmallCircleWithFarReachingFigures)
{
    using T = TypeParam;
    const double size = std::is_same_v<T, float> ? 1e3 : 1e6;
    // Allows an error of a few units in the last place at the far coordinates: about 2e-3 for
    // float and 4e-9 for double.
    const double precision = 16 * std::numeric_limits<T>::epsilon() * size;
    Random random(3);
    for (int i = 0; i < 2000; ++i)
    {
        const double radius = random.Number(0.1, 1);
        const kx2dArc<T> circle(random.Point2d<T>(1), T(radius), T(random.Number(0, 360)), 360);
        const double angle = random.Number(0, 2 * std::numbers::pi);
        const Point along(std::cos(angle), std::sin(angle)), across(-along.y, along.x);
        // At most 0.8 of the radius off the centre, so a line along the other direction cuts the
        // circle clearly in two points.
        const Point inside =
            Point(circle.GetCenter().x, circle.GetCenter().y) + random.Number(-0.8, 0.8) * radius * across;
        const auto round = [](const Point& point) { return kxTPoint2d<T>(T(point.x), T(point.y)); };
        // Reaching twice as far back as forward keeps the small circle away from the line's
        // midpoint.
        const kx2dLine<T> line(round(inside - size * along), round(inside + 0.5 * size * along));
        // Its centre lies one radius away from the chosen place, so this circle passes through it,
        // nearly straight at the scale of the small one.
        const kx2dArc<T> large(round(inside + size * across), T(size), 0, 360);
        for (const kx2dGeometry<T>* other :
             {static_cast<const kx2dGeometry<T>*>(&line), static_cast<const kx2dGeometry<T>*>(&large)})
        {
            const auto points = GetIntersectionPoints<T>(circle, *other);
            ASSERT_EQ(points.size(), 2u) << i;
            for (const auto& meeting : points)
                for (const Curve& curve : {Curve(circle), Curve(*other)})
                    ASSERT_NEAR(curve.GetDistance({meeting.point.x, meeting.point.y}), 0, precision) << i;
        }
    }
}

TYPED_TEST(IntersectionPointsTest, IncludeTouchesThatRoundingPullsApart)
{
    using T = TypeParam;
    RandomGeometry<T> random(3, false);
    for (int i = 0; i < 5000; ++i)
    {
        const kx2dArc<T> arc = random.Arc2d();
        const auto other = random.Point2d();
        // Stays away from the ends of the arc, which have checks of their own.
        const auto middle = kxGeometryEvaluator::GetPointFromParameter(arc, T(random.random.Number(0.05, 0.95)));
        const auto radius = middle - arc.GetCenter();
        // The radius turned by a quarter, so a line along it only touches the arc at the middle.
        const kxTPoint2d<T> tangent(-radius.y, radius.x);
        const auto expectTouch = [&](const kxTPoint2d<T>& place, const auto& points) {
            EXPECT_TRUE(HasPointNear(points, {place.x, place.y}, 10 * this->precision)) << i;
        };

        expectTouch(arc.GetEndPoint(), GetIntersectionPoints<T>({other, arc.GetEndPoint()}, arc));
        expectTouch(arc.GetStartPoint(), GetIntersectionPoints<T>({arc.GetStartPoint(), other}, arc));
        expectTouch(arc.GetEndPoint(), GetIntersectionPoints(arc, random.Arc2dFrom(arc.GetEndPoint())));
        expectTouch(middle, GetIntersectionPoints<T>({other, middle}, arc));
        expectTouch(middle, GetIntersectionPoints<T>({middle - tangent, middle + tangent}, arc));
        // Starts at the mirror image of the other point, so the end of the arc falls in the middle
        // of the line.
        expectTouch(arc.GetEndPoint(), GetIntersectionPoints<T>({arc.GetEndPoint() * T(2) - other, other}, arc));
    }
}

TEST(IntersectionPoints, ComeInAFixedOrder)
{
    // Each row holds the parameter on the first figure, the one on the second, x and y. A failed
    // size check leaves only this lambda, so the later cases still run.
    const auto expect = [](const IntersectionPoints<double>& points, const std::vector<std::array<double, 4>>& expected)
    {
        ASSERT_EQ(points.size(), expected.size());
        for (std::size_t i = 0; i < points.size(); ++i)
        {
            EXPECT_NEAR(points[i].firstParam, expected[i][0], 1e-14);
            EXPECT_NEAR(points[i].secondParam, expected[i][1], 1e-14);
            EXPECT_NEAR(points[i].point.x, expected[i][2], 1e-14);
            EXPECT_NEAR(points[i].point.y, expected[i][3], 1e-14);
        }
    };
    const Arc circle({0, 0}, 1, 0, 360);
    const Line across({-2, 0}, {2, 0});
    // Lines that overlap give the two ends of the common stretch. (4, 0) ends the first line and
    // is halfway along the second, which runs from 2 to 6.
    expect(GetIntersectionPoints(Line({0, 0}, {4, 0}), Line({2, 0}, {6, 0})), {{1, 0.5, 4, 0}, {0.5, 0, 2, 0}});
    // With only an end in common, both ends of the stretch are the same point, which is listed
    // twice.
    expect(GetIntersectionPoints(Line({0, 0}, {1, 0}), Line({1, 0}, {2, 0})), {{1, 0, 1, 0}, {1, 0, 1, 0}});
    expect(GetIntersectionPoints(Line({0, 0}, {2, 2}), Line({1, 1}, {1, 1})), {{0.5, 0, 1, 1}});
    // x = 1 is 3 of 4 units along the line, hence 0.75, and the start of the circle. Exchanging
    // the arguments below swaps the parameters but keeps the order of the points.
    expect(GetIntersectionPoints(across, circle), {{0.75, 0, 1, 0}, {0.25, 0.5, -1, 0}});
    expect(GetIntersectionPoints<double>(circle, across), {{0, 0.75, 1, 0}, {0.5, 0.25, -1, 0}});
    expect(GetIntersectionPoints(Line({0, 1}, {0, 1}), circle), {{0, 0.25, 0, 1}});
    expect(GetIntersectionPoints(Line({0, 2}, {0, 2}), circle), {});
    // No sweep at 90 degrees and no radius at (0, 1) both shrink the arc to the point (0, 1),
    // which gets parameter 0.
    for (const Arc& point : {Arc({0, 0}, 1, 90, 0), Arc({0, 1}, 0, 0, 90)})
    {
        expect(GetIntersectionPoints(point, circle), {{0, 0.25, 0, 1}});
        expect(GetIntersectionPoints(Line({0, 0}, {0, 4}), point), {{0.25, 0, 0, 1}});
        expect(GetIntersectionPoints(point, Arc({0, 0.5}, 1, 0, 360)), {});
        // This line passes x = 0 at y = 1.25, above the point.
        expect(GetIntersectionPoints(Line({-1, 0}, {1, 2.5}), point), {});
        expect(GetIntersectionPoints(point, point), {{0, 0, 0, 1}});
    }
    // The arcs share the stretch from 90 to 180 degrees, yet unlike overlapping lines they give no
    // points.
    expect(GetIntersectionPoints(Arc({0, 0}, 1, 0, 180), Arc({0, 0}, 1, 90, 180)), {});

    // The start of a closed contour is its end, too; a joint inside counts once.
    kx2dContour<double> square;
    const Point corners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
    for (int i = 0; i < 4; ++i)
        square.AddGeometry(misc::kxAutoPointer<kx2dGeometry<double>>(new Line(corners[i], corners[i + 1])));
    // The corner (0, 0) is reported with contour parameters 0 and 1, as the contour starts and
    // ends there.
    expect(GetIntersectionPoints<double>(Line({-1, 1}, {1, -1}), square), {{0.5, 0, 0, 0}, {0.5, 1, 0, 0}});
    // (1, 1) lies two sides of four along the contour, hence 0.5, and comes once although two
    // elements meet there.
    expect(GetIntersectionPoints<double>(Line({0, 2}, {2, 0}), square), {{0.5, 0.5, 1, 1}});
}

TEST(IntersectionPoints, AreRefusedForOtherKinds)
{
    const Line line({0, 0}, {1, 1});
    // A polyline is refused on either side, even when its single segment looks like a line.
    const kx2dPolyLine<double> polyLine({{0, 0}, {1, 0}});
    EXPECT_MESSAGE(GetIntersectionPoints<double>(line, polyLine), L"Not implemented");
    EXPECT_MESSAGE(GetIntersectionPoints<double>(polyLine, line), L"Not implemented");
    // An empty contour has an error code of its own instead of an empty result.
    EXPECT_CODE(GetIntersectionPoints<double>(line, kx2dContour<double>()), 2190);

    // One point is already in the list. The return value tells whether this call added any, and
    // the crossing at (0.5, 0.5) makes it two.
    IntersectionPoints<double> points(1);
    EXPECT_FALSE(AppendIntersectionPoints(line, Line({5, 0}, {6, 0}), points));
    EXPECT_TRUE(AppendIntersectionPoints(line, Line({0, 1}, {1, 0}), points));
    EXPECT_EQ(points.size(), 2u);
}
