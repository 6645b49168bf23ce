/*
 * Tests arcs, helices and segments placed in a coordinate system, and the round base shapes that
 * hold only measures. Arcs are built in several ways from points of a known random circle, and
 * their sweep, corners and inner points must lead back to that circle. The rest fixes by example
 * which input is refused, how helices rise and compare, and which visitor overload each shape
 * reaches.
 */
#include "cadcam/geodef/RoundBases.h"
#include "cadcam/geodef/kxTHelix.h"
#include "cadcam/geodef/kxTSegment.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <cmath>
#include <numbers>

using namespace geoDef;

namespace
{

constexpr double pi = std::numbers::pi;

template <class T>
using Space = kxTAbstractCoordSystem3d<T>;
template <class T>
using Plane = kxTAbstractCoordSystem2d<T>;
using V2 = mathdef::kxTVector2<double>;
using V3 = mathdef::kxTVector3<double>;
using Arc = kxTArcCircle<double, Space<double>>;
using Arc2 = kxTArcCircle<double, Plane<double>>;
using Helix = kxTHelix<double>;

/// A circle in a random plane, and its points.
template <class T>
struct Circle
{
    using V = mathdef::kxTVector3<T>;

    explicit Circle(Random& random)
        : center(ToVector(random.Point3d<T>(5))), normal(ToVector(random.Direction3d<T>())),
          radius(T(random.Number(0.5, 5)))
    {
        // A copy goes into the call, so normal stays as drawn whatever happens to the argument.
        V w = normal;
        V::GenerateOrthonormalBasis(u, v, w, true);
    }
    static V ToVector(const cadcam::kxTPoint3d<T>& p) { return {p.x, p.y, p.z}; }
    // Angles grow from u towards v. TurnsAboutItsNormal depends on this being the positive sense
    // about normal.
    V At(double angle) const { return center + radius * (T(std::cos(angle)) * u + T(std::sin(angle)) * v); }

    // Members are initialised in this order, so centre, normal and radius are drawn one after the
    // other. Another order would change the cases that a seed produces.
    V center, normal, u, v;
    T radius;
};

/// Every other time half a turn, or nearly so.
double GetRandomSweep(Random& random)
{
    // A third of the near-half turns are exactly pi, where the chord runs through the centre and
    // doesn't tell the two sides apart. The others miss it by 0.002 to 0.02. General sweeps stay
    // 0.3 clear of nothing and of a full turn.
    return random.Flip() ? pi + random.Integer(-1, 1) * random.Number(2e-3, 0.02) : random.Number(0.3, 2 * pi - 0.3);
}

template <class V, class T>
void ExpectNear(const V& actual, const V& expected, T tolerance)
{
    EXPECT_LE((actual - expected).Length(), tolerance);
}

} // namespace

template <class T>
class ArcCircleTest : public testing::Test
{
protected:
    static constexpr T tolerance = std::is_same_v<T, float> ? T(1e-3) : T(1e-9);
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcCircleTest, Precisions);

TYPED_TEST(ArcCircleTest, RunsThroughThreePoints)
{
    using T = TypeParam;
    Random random(1);
    for (int i = 0; i < 500; ++i)
    {
        const Circle<T> circle(random);
        const double from = random.Number(0, 2 * pi);
        const double sweep = GetRandomSweep(random);
        // Keeps the inner point well away from both ends, where three points would hardly
        // determine the circle.
        const double part = random.Number(0.2, 0.8) * sweep;
        const kxTArcCircle<T, Space<T>> arc(circle.At(from), circle.At(from + part), circle.At(from + sweep));
        EXPECT_NEAR(arc.GetBaseGeometry().GetSweepAngle(), sweep, this->tolerance);
        // Angles on the placed arc count from its start point, so part alone leads to the inner
        // point.
        ExpectNear(arc.GetPointAtAngle(T(part)), circle.At(from + part), this->tolerance);
        ExpectNear(arc.GetCornerPoint(arc.Start), circle.At(from), this->tolerance);
        ExpectNear(arc.GetCornerPoint(arc.End), circle.At(from + sweep), this->tolerance);
    }
}

TYPED_TEST(ArcCircleTest, TurnsAboutItsNormal)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 500; ++i)
    {
        const Circle<T> circle(random);
        const double from = random.Number(0, 2 * pi);
        // Exactly a half or a full turn every other time, otherwise anything between 0.1 and 1.9
        // times pi.
        const double sweep = pi * (random.Flip() ? random.Integer(1, 2) : random.Number(0.1, 1.9));
        const std::uint32_t turns = random.Integer(1, 3);
        // A centre anywhere on the axis will do.
        const auto center = circle.center + T(random.Flip() ? 0 : random.Number(-5, 5)) * circle.normal;
        // For a full turn the start itself is passed as the end. The point computed at from + 2 *
        // pi could differ by rounding and be taken for a tiny sweep.
        const kxTArcCircle<T, Space<T>> arc(
            circle.At(from), sweep == 2 * pi ? circle.At(from) : circle.At(from + sweep), center, circle.normal, turns);
        // Each turn beyond the first adds a full circle: a quarter turn with 3 turns sweeps pi / 2
        // + 4 * pi.
        EXPECT_NEAR(arc.GetBaseGeometry().GetSweepAngle(), sweep + 2 * pi * (turns - 1), this->tolerance);
        ExpectNear(arc.GetCornerPoint(arc.Start), circle.At(from), this->tolerance);
        ExpectNear(arc.GetPointAtAngle(1), circle.At(from + 1), this->tolerance);
    }
}

TYPED_TEST(ArcCircleTest, BulgesToTheSideOfItsSign)
{
    using T = TypeParam;
    Random random(3);
    for (int i = 0; i < 500; ++i)
    {
        const Circle<T> circle(random);
        const double sweep = GetRandomSweep(random);
        // The bulge is the tangent of a quarter of the sweep: 1 for a half circle, about 0.414 for
        // a quarter. The half circle gets an exact 1, as the computed tangent may be off in the
        // last digit.
        const T bulge = sweep == pi ? T(1) : T(std::tan(sweep / 4));
        const auto start = circle.At(0);
        // Exactly in the plane of the start.
        const auto end = circle.At(sweep) - (circle.At(sweep) - start).Dot(circle.normal) * circle.normal;
        // Rounding can leave the end a little off the plane even after the projection. The
        // constructor demands a common plane, so such cases are skipped.
        if (std::abs((start - end).Dot(circle.normal)) > (std::is_same_v<T, float> ? 1e-6 : 1e-12))
            continue;
        // The two arcs of the circle between the points run there in opposite senses.
        for (const int sign : {1, -1})
        {
            const kxTArcCircle<T, Space<T>> arc(start, end, circle.normal, sign * bulge);
            // A negative bulge gives the rest of the same circle, not a mirrored arc: for a sweep
            // of pi / 2 it runs through -3 * pi / 2 to the same end.
            EXPECT_NEAR(arc.GetBaseGeometry().GetSweepAngle(), sign > 0 ? sweep : sweep - 2 * pi, this->tolerance);
            ExpectNear(arc.GetCornerPoint(arc.End), end, 5 * this->tolerance);
            ExpectNear(arc.GetPointAtAngle(T(0.5 * sign)), circle.At(0.5 * sign), 5 * this->tolerance);
        }
    }
}

TEST(ArcCircle, RunsThroughPointsNearlyInALine)
{
    Random random(4);
    for (int i = 0; i < 500; ++i)
    {
        const Circle<double> line(random);
        const V3 end = line.center + line.radius * line.u;
        // The inner point is off the line by only 1e-7 to 1e-3, so the radius becomes huge. A
        // chord of 5 that rises 1e-7 in its middle needs a radius of about 3e7, yet the length
        // must stay practically that of the chord.
        const V3 inner =
            line.center + random.Number(0.2, 0.8) * (end - line.center) + std::pow(10, random.Number(-7, -3)) * line.v;
        const Arc arc(line.center, inner, end);
        EXPECT_NEAR(arc.GetBaseGeometry().GetLength(), line.radius, 1e-3);
        ExpectNear(arc.GetCornerPoint(Arc::End), end, 1e-3);
    }
}

TEST(ArcCircle, RefusesWhatMakesNoArc)
{
    const V3 up(0, 0, 1);
    const V3 s(1, 0, 0);
    const V3 e(0, 1, 0);
    EXPECT_MESSAGE(Arc2(V2(0, 0), V2(1, 0), V2(2, 0)), L"Passed points does not define an circle.");
    EXPECT_MESSAGE(Arc2(V2(0, 0), V2(1, 1), V2(1, 1)), L"Passed points does not define an circle.");
    // Comparisons with NAN are false, so a check that only looks for bad values would let it
    // through.
    EXPECT_MESSAGE(Arc2(V2(0, 0), V2(1, NAN), V2(2, 0)), L"Passed points does not define an circle.");
    EXPECT_MESSAGE(CalcArcSweepAngle(s, s, e), L"Inner point is equal with start point or end point.");
    // The same point as start and end means a full circle and not an empty arc.
    EXPECT_EQ(CalcArcSweepAngle(s, e, s), 2 * pi);
    EXPECT_EQ(CalcArcSweepAngle(s, e, -s), pi);

    const wchar_t* const radius =
        L"Invalid radius passed (distance from startPoint to centerPoint must be equal with radius)";
    // The centre is 1 away from the start, so 1.001 is refused, while a difference of 1e-7 further
    // down passes as rounding.
    EXPECT_MESSAGE(Arc(s, e, V3(), up, 1.001, 1), radius);
    EXPECT_MESSAGE(Arc(s, e, V3(), up, NAN, 1), radius);
    EXPECT_NO_THROW(Arc(s, e, V3(), up, 1 + 1e-7, 1));
    EXPECT_THROW(Arc(s, e, V3(), up, 0), misc::kxException) << "no turn";

    EXPECT_MESSAGE(Arc(s, e, up, 0), L"Zero bulge factor not allowed");
    EXPECT_MESSAGE(Arc(s, e, up, NAN), L"Zero bulge factor not allowed");
    // The end is 0.001 above the plane through the start.
    EXPECT_MESSAGE(Arc(s, e + V3(0, 0, 1e-3), up, 1),
                   L"start and end point must be in the same plane defined by normalToPlane");
    EXPECT_MESSAGE(Arc(s, e, up, 1).GetCornerPoint(3), L"Unknown ArcCircle corner type.");
}

TEST(ArcCircle, MovesItsCornerToTheOrigin)
{
    const kxTArcCircleBase<double> quarter(2, 0, pi / 2);
    const kxTijCoordSystem2d<double> system({5, 5}, {0, 1}, {-1, 0});
    // The arc is shifted so that the chosen corner, and not the centre, lies at the system's
    // origin.
    for (const int corner : {Arc2::Start, Arc2::End})
        ExpectNear(Arc2(quarter, corner, system).GetCornerPoint(corner), V2(5, 5), 1e-12);
    // The offset is added in global coordinates: the start (2, 0) maps to (5, 7) and then moves to
    // (6, 7). Added before the mapping it would give (5, 8).
    ExpectNear(Arc2(quarter, system, V2(1, 0)).GetCornerPoint(Arc2::Start), V2(6, 7), 1e-12);
    EXPECT_NEAR(quarter.GetLength(), pi, 1e-15);
    // The area is that of the sector: half of 2 * 2 * pi / 2.
    EXPECT_NEAR(quarter.GetArea(), pi, 1e-15);
}

TEST(Helix, RisesAlongItsThirdAxis)
{
    const kxTijkCoordSystem3d<double> world({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    // Radius 2, two turns, and a rise of 0.5 for each radian, so a quarter turn climbs pi / 4.
    const Helix helix({2, 4 * pi, 0.5}, world);
    ExpectNear(helix.GetPointAtAngle(pi / 2), V3(0, 2, pi / 4), 1e-12);
    ExpectNear(helix.GetPointAtAngle(4 * pi), V3(2, 0, 2 * pi), 1e-12);

    const Arc arc(V3(0, 0, 0), V3(2, 0, 0), V3(0, 0, 1), 1);
    // A helix made from an arc takes over its start and sense, and with no rise it runs along the
    // arc itself.
    const Helix flat(arc, 0);
    ExpectNear(flat.GetPointAtAngle(0), V3(0, 0, 0), 1e-12);
    ExpectNear(flat.GetPointAtAngle(pi), V3(2, 0, 0), 1e-12);
    ExpectNear(Helix(arc, 1).GetPointAtAngle(pi), V3(2, 0, pi), 1e-12);
    // One axis isn't enough to tell in which direction a helix should rise.
    const Arc line({1, 0, 1}, *CreateCoordSystem(V3(), V3(1, 0, 0)));
    EXPECT_THROW(Helix(line, 1), misc::kxException);
}

TEST(Helix, ComparesWithinTolerances)
{
    const auto make = [](double radius, const V3& origin, double tilt)
    {
        return Helix({radius, 5, 1}, kxTijkCoordSystem3d<double>(origin, {std::cos(tilt), std::sin(tilt), 0},
                                                                 {-std::sin(tilt), std::cos(tilt), 0}, {0, 0, 1}));
    };
    const Helix helix = make(1, {}, 0);
    // Equality forgives a shifted origin of 1e-7 but not of 2e-6, and no difference in radius even
    // of 1e-7.
    EXPECT_TRUE(helix == make(1, {1e-7, 0, 0}, 0));
    EXPECT_FALSE(helix == make(1, {2e-6, 0, 0}, 0));
    EXPECT_FALSE(helix == make(1 + 1e-7, {}, 0));
    EXPECT_FALSE(helix == make(1, {}, 1e-3));
    // The first tolerance is the distance allowed between the origins, the second a cosine that
    // the axes have to exceed. A tilt of 0.001 has a cosine of 0.9999995 and passes, one of 0.1
    // has 0.995 and fails.
    EXPECT_TRUE(helix.IsEqual(make(1, {0.1, 0, 0}, 1e-3), 0.11, 0.999));
    EXPECT_FALSE(helix.IsEqual(make(1, {0.1, 0, 0}, 1e-3), 0.09, 0.999));
    EXPECT_FALSE(helix.IsEqual(make(1, {}, 0.1), 0.1, 0.999));
    EXPECT_FALSE(helix.IsEqual(make(1, {}, 0), 0, 1)) << "no cosine is larger than 1";
}

TEST(Segment, LiesAboutItsOrigin)
{
    const kxTSegment<double, Space<double>> segment(kxTSegmentBase<double>(4),
                                                    kxTijCoordSystem3d<double>({1, 1, 1}, {0, 1, 0}, {0, 0, 1}));
    // The origin is the middle, so a length of 4 reaches 2 to either side along the first axis: y
    // runs from 1 - 2 to 1 + 2. Corners are numbered from 1.
    EXPECT_EQ(segment.GetCornerPoint(1), V3(1, -1, 1));
    EXPECT_EQ(segment.GetCornerPoint(2), V3(1, 3, 1));
    EXPECT_MESSAGE(segment.GetCornerPoint(0), L"Unknown Segment corner type.");
}

TEST(PlacedGeometry, IsVisitedByDimensionAndByKind)
{
    // Notes each call as a letter, so the final string shows both which overloads were reached and
    // in what order.
    struct Visitor : kxTGeometryVisitor<double, Space<double>>
    {
        void Visit(const kxTGeometry3d<double, Space<double>>&) override { seen += "3"; }
        void Visit(const kxTGeometry2d<double, Space<double>>&) override { seen += "2"; }
        void Visit(const kxTHelix<double, Space<double>>&) override { seen += "h"; }
        void Visit(const kxTArcCircle<double, Space<double>>&) override { seen += "a"; }
        std::string seen;
    } visitor;
    const kxTCoordSystem3d<double> system({1, 2, 3});
    const Helix helix({1, 1, 1}, system);
    const Arc arc({1, 0, 1}, system);
    const kxTSegment<double, Space<double>> segment(kxTSegmentBase<double>(1), system);
    // Calls through the base class, so the shape itself has to select the overload.
    for (const kxTGeometry<double, Space<double>>* geometry :
         std::initializer_list<const kxTGeometry<double, Space<double>>*>{&helix, &arc, &segment})
    {
        geometry->AcceptVisitor(visitor);
        geometry->AcceptKindVisitor(visitor);
    }
    // The helix gives 3h and the arc 2a. The segment has no overload of its own here, so its visit
    // by kind also ends at the one for two dimensions.
    EXPECT_EQ(visitor.seen, "3h2a22");
}

TEST(RoundBases, KeepTheirLastGoodRadius)
{
    kxTSphereBase<float> sphere(2);
    // A negative radius and NAN are both ignored, so area and volume still come from the 2. Zero
    // is a valid radius, as the circle below shows.
    sphere.SetRadius(-1);
    sphere.SetRadius(NAN);
    EXPECT_FLOAT_EQ(sphere.GetArea(), float(16 * pi));
    EXPECT_FLOAT_EQ(sphere.GetVolume(), float(32 * pi / 3));
    EXPECT_EQ(kxTCircleBase<double>(0).GetRadius(), 0);
    EXPECT_DOUBLE_EQ(kxTCircleBase<double>(3).GetArea(), 9 * pi);
    EXPECT_DOUBLE_EQ(kxTCircleBase<double>(3).GetCircumference(), 6 * pi);
    // The tube cut open and bent straight is a cylinder.
    const kxTTorusBase<double> torus(1, 5);
    // The tube has radius 1 and its middle runs on a circle of radius 5, so the cylinder is 10 *
    // pi long with a cross-section of pi and a girth of 2 * pi.
    EXPECT_DOUBLE_EQ(torus.GetVolume(), pi * 10 * pi);
    EXPECT_DOUBLE_EQ(torus.GetArea(), 2 * pi * 10 * pi);
}
