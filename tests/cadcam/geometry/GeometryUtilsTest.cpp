/*
 * Exercises the helpers that answer questions about plane and space geometry: closedness, extents,
 * average height, equality and the arithmetic of arcs. The first tests build small contours
 * through one helper and look at the answers on both sides of a tolerance, and at the errors for
 * empty or null input. The equality tests compare through base class references, forwards and in
 * reverse. The typed tests at the end run the arc functions in float and double, first on random
 * input against the defining formulas, then on exact cases.
 */
#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <memory>
#include <numbers>

using namespace cadcam;
using namespace cadcam::kxGeometryUtils;
using kxIsEqual::IsEqual;

namespace
{

using Arc = kx2dArc<double>;
using Line = kx2dLine<double>;
using PolyLine = kx2dPolyLine<double>;
using Contour = kx2dContour<double>;

// Hands the contour a heap copy that the pointer owns, so the argument may be a temporary or
// const. Returning the contour lets calls nest, as in Add(Add(contour, line), arc).
template <class C, class G>
C& Add(C& contour, const G& geometry)
{
    contour.AddGeometry(misc::kxAutoPointer<typename C::Geometry>(new G(geometry)));
    return contour;
}

bool AreEqual(const kx2dGeometry<double>& a, const kx2dGeometry<double>& b, bool reverse = false)
{
    return IsEqual(a, b, reverse);
}
bool AreEqual(const kx3dGeometry<double>& a, const kx3dGeometry<double>& b, bool reverse = false)
{
    return IsEqual(a, b, reverse);
}

} // namespace

TEST(GeometryUtils, TellClosedFromOpen)
{
    Contour gap;
    Add(gap, Line({0, 0}, {1, 0}));
    // The path ends at (0, 0.01), which leaves a gap of 0.01 to its start: closed for a tolerance
    // of 0.02, open for 0.001.
    Add(gap, Line({1, 0}, {0, 0.01}));
    EXPECT_TRUE(IsGeometryClosed(gap, 0.02));
    EXPECT_FALSE(IsGeometryClosed(gap, 0.001));
    EXPECT_TRUE(IsGeometryClosed(kx3dPolyLine<double>({{0, 0, 0}, {1, 0, 0}, {0, 0, 0}}), 0.0));

    const Contour empty;
    EXPECT_MESSAGE(IsClosed(empty, 1.0),
                   L"cadcam::kxGeometryUtils::IsClosed: Can't define if empty contour is closed.");
    // The empty contour would raise the error above, so the plain false shows that it is not
    // reached.
    EXPECT_FALSE(IsClosed(std::vector{gap, empty}, 0.001)) << "ends at the first open contour";
    // Continuity is judged inside each contour: the joints at (1, 0) meet exactly, and the step of
    // 0.01 from the end of one contour to the start of the next does not count.
    EXPECT_TRUE(AreContoursContinuous(std::vector{gap, gap}, 0.0));
    EXPECT_FALSE(AreContoursClosed(std::vector{kx3dPolyLine<double>({{0, 0, 0}, {1, 0, 0}})}, 0.1));
}

TEST(GeometryUtils, FindArcsAndExtents)
{
    const Arc cap({0, 0}, 1, 0, 180), quarter({5, 5}, 1, 0, 90);
    Contour nested, contour;
    Add(contour, Add(nested, cap));
    EXPECT_TRUE(ContainsArc(nested));
    // The search looks at the direct elements and does not descend into a contour within the
    // contour.
    EXPECT_FALSE(ContainsArc(contour));

    // The half circle runs from (1, 0) to (-1, 0) but rises to y = 1, outside the box of its ends.
    // The quarter from (6, 5) to (5, 6) stays within that box.
    EXPECT_FALSE(IsExtentGivenByEndPoints(cap));
    EXPECT_TRUE(IsExtentGivenByEndPoints(quarter));
    EXPECT_TRUE(IsExtentGivenByEndPoints(kx3dPoint<float>(1, 2, 3)));
    EXPECT_FALSE(AreExtentsGivenByEndPoints(std::vector<std::shared_ptr<kx2dGeometry<double>>>{
        std::make_shared<Arc>(quarter), std::make_shared<Arc>(cap)}));
    EXPECT_CODE(AreExtentsGivenByEndPoints(std::vector<misc::kxAutoPointer<Arc>>(1)), 0);
}

TEST(GeometryUtils, TakeTheHeightOfFlatGeometryOnly)
{
    const kx3dLine<float> line({0, 0, 1}, {5, 0, 2});
    // The ends lie at heights 1 and 2, so the mean is 1.5. A tolerance of 1 accepts that
    // difference, 0.5 refuses it.
    EXPECT_EQ(GetAverageHeight(line, 1.0f), 1.5);
    EXPECT_CODE(GetAverageHeight(line, 0.5f), 0);
    // Without points there is no height to average, however wide the tolerance.
    EXPECT_CODE(GetAverageHeight(kx3dPolyLine<float>(), 1e30f), 0);
}

TEST(Equality, NeedsTheSameKindAndValues)
{
    const Line line({0, 0}, {1, 0}), back({1, 0}, {0, 0});
    const PolyLine polyLine({{0, 0}, {1, 0}}), polyLineBack({{1, 0}, {0, 0}});
    Arc arc({0, 0}, 1, 20, 70);
    // Reverse changes the arc in place, so the original direction has to be copied first.
    const Arc forward = arc;
    arc.Reverse();
    EXPECT_TRUE(AreEqual(line, Line(line)));
    EXPECT_FALSE(AreEqual(line, polyLine));
    // NaN compares unequal to itself, so even lines built from the same values differ.
    EXPECT_FALSE(AreEqual(Line({0, 0}, {double(NAN), 0}), Line({0, 0}, {double(NAN), 0})));

    Contour contour, reversed;
    Add(Add(contour, line), forward);
    // The reverse of a contour has its elements in the opposite order and each of them turned
    // round as well.
    Add(Add(reversed, arc), back);
    // The pairs hold references, which keeps the concrete kind of each geometry for the
    // comparison.
    const std::pair<const kx2dGeometry<double>&, const kx2dGeometry<double>&> turned[] = {
        {line, back}, {forward, arc}, {contour, reversed}, {polyLine, polyLineBack}};
    for (const auto& [a, b] : turned)
    {
        EXPECT_FALSE(AreEqual(a, b));
        EXPECT_TRUE(AreEqual(a, b, true));
    }
    EXPECT_TRUE(AreEqual(Contour(), Contour()));
    EXPECT_MESSAGE(AreEqual(kx2dPoint<double>(1, 0), kx2dPoint<double>(2, 0), true), L"Not implemented");
}

TEST(Equality, RefusesSomeCurvesInSpace)
{
    const kxTPoint3d<double> x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    const kx3dArc<double> arc({}, x, y, z, x, y, 0);
    const kx3dLine<double> line(x, y);
    const kx3dHelix<double> helix;
    EXPECT_TRUE(AreEqual(arc, kx3dArc<double>(arc)));
    EXPECT_FALSE(AreEqual(arc, line));
    EXPECT_MESSAGE(AreEqual(arc, arc, true),
                   L"kx3dGeometryEqualityChecker: Reverse function for kx3dArc isn't implemented.");
    EXPECT_MESSAGE(AreEqual(helix, line), L"Not implemented");
    EXPECT_MESSAGE(AreEqual(line, helix), L"Not implemented");

    kx3dContour<double> contour, reversed;
    Add(Add(contour, line), arc);
    reversed = contour;
    reversed.Reverse();
    // A contour with an arc in it can be compared in reverse, although the arc by itself is
    // refused above.
    EXPECT_TRUE(AreEqual(contour, reversed, true));
}

template <class T>
class ArcNumericsTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcNumericsTest, Precisions);

TYPED_TEST(ArcNumericsTest, ChordsStayWithinTheTolerance)
{
    using T = TypeParam;
    Random random(51);
    for (int i = 0; i < 500; ++i)
    {
        const T radius = T(random.Number(0.1, 100));
        const T tolerance = T(radius * std::pow(10, random.Number(-4, -0.5)));
        const T sweep = T(random.Number(-360, 360));
        const std::size_t count = GetArcSegmentCount(tolerance, radius, sweep);
        // Height of the arc above one of its equal chords, r * (1 - cos(half the angle of a
        // chord)). Radius 1 and a sweep of 180 degrees in 2 chords give 1 - cos(45°), about 0.293.
        const auto sagitta = [&](double chords)
        { return radius * (1 - std::cos(std::abs(sweep) / chords / 2 * std::numbers::pi / 180)); };
        EXPECT_LE(sagitta(count), tolerance * 1.001);
        // One chord fewer must break the tolerance, which makes the count the smallest that will
        // do. A count of 1 is let through first because zero chords would divide by zero.
        EXPECT_TRUE(count == 1 || sagitta(count - 1.0) > tolerance * 0.999) << "more chords than needed";
    }
    // A full circle gets two chords even when the tolerance exceeds its diameter, since a single
    // chord would shrink to a point.
    EXPECT_EQ(GetArcSegmentCount<T>(5, 1, 360), 2u);
    EXPECT_EQ(GetArcSegmentCount<T>(1, 1, 0), 1u);
    // 1745 long, and 0.0038 away from its chord.
    EXPECT_EQ(GetArcSegmentCount<T>(T(0.001), T(1e8), T(0.001)), 2u);
    // No finite number of chords meets a zero tolerance, and the count then lies above the maximum
    // instead of being cut to it.
    EXPECT_GT(GetArcSegmentCount<double>(0, 1, 90), maximumArcSegments);
}

TYPED_TEST(ArcNumericsTest, CircleGoesThroughItsPoints)
{
    using T = TypeParam;
    using Point = kxTPoint3d<T>;
    Random random(52);
    for (int i = 0; i < 200; ++i)
    {
        const Point a = random.Point3d<T>(10), b = random.Point3d<T>(10), c = random.Point3d<T>(10);
        Point center;
        T radius;
        ASSERT_TRUE(GetCircleThroughPoints(a, b, c, center, radius));
        // Three points nearly in line give a huge circle whose centre moves far for a small
        // rounding error, hence the square of the radius.
        const double tolerance = std::max<double>(radius * radius, 1) * (std::is_same_v<T, float> ? 1e-4 : 1e-12);
        for (const Point& point : {a, b, c})
            EXPECT_NEAR((point - center).Length(), radius, tolerance);
        // In space the centre must also lie in the plane of the three points.
        EXPECT_NEAR(DotProduct(center - a, CrossProduct(b - a, c - a).GetNormalized()), 0, tolerance);
    }
    kxTPoint2d<T> center(7, 7);
    T radius = 7;
    EXPECT_FALSE(GetCircleThroughPoints<kxTPoint2d<T>>({0, 0}, {1, 1}, {3, 3}, center, radius));
    // Points in line have no circle, and the failed call leaves the centre as it was.
    EXPECT_EQ(center, kxTPoint2d<T>(7, 7));
    EXPECT_TRUE(GetCircleThroughPoints<kxTPoint2d<T>>({6, 2}, {1, 7}, {-4, 2}, center, radius));
    EXPECT_EQ(center, kxTPoint2d<T>(1, 2));
    EXPECT_EQ(radius, 5);

    kx2dPoint<T> point;
    EXPECT_TRUE(GetCircleThroughPoints<kx2dPoint<T>>({6, 2}, {1, 7}, {-4, 2}, point, radius));
    EXPECT_EQ(point.GetPoint(), center);
    // The radius is passed as input and as the place for the result, so it must be read before it
    // is overwritten. The ray starts 10 from the centre and meets the circle after 10 - 5 = 5.
    EXPECT_TRUE(GetRayDistanceToCircle<kx2dPoint<T>>(point, radius, {-9, 2}, {1, 0}, radius));
    EXPECT_EQ(radius, 5);
}

TYPED_TEST(ArcNumericsTest, RayMeetsTheNearestCircleAhead)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    struct Case
    {
        Point origin;
        Point direction;
        bool meets;
        T distance;
    };
    const T none = GeometryConstants<T>::largestRadius;
    // The circle has radius 2 about the origin. The length of the direction does not matter: from
    // (-10, 0) along (3, 0) the distance is 8. A start inside counts to the way out, a tangent ray
    // meets, and a circle behind the start yields true with 0. A miss or a null direction yields
    // false and overwrites the distance with the largest radius.
    const Case cases[] = {{{-10, 0}, {3, 0}, true, 8},  {{0, 0}, {0, 5}, true, 2},       {{10, 0}, {3, 0}, true, 0},
                          {{-10, 2}, {1, 0}, true, 10}, {{-10, 3}, {1, 0}, false, none}, {{0, 0}, {0, 0}, false, none}};
    for (const Case& ray : cases)
    {
        T distance = -1;
        EXPECT_EQ(GetRayDistanceToCircle(Point(0, 0), T(2), ray.origin, ray.direction, distance), ray.meets);
        EXPECT_EQ(distance, ray.distance);
    }
}
