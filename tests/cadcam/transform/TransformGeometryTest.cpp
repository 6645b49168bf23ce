/*
 * Checks that moving points, arcs, polylines and contours with a matrix, or taking them from the
 * plane into space and back, agrees with moving their points one by one. The typed tests build
 * random geometry, transform it and compare samples at equal parameters, through GetPointAt or
 * Sample; end points are often compared exactly, because joints between neighbours depend on them.
 * The plain tests after them use small hand-made shapes and pin down which matrices and kinds of
 * geometry are refused. Add puts copies of local shapes into contours for both groups.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/transform/To2dGeometry.h"
#include "cadcam/transform/To3dGeometry.h"
#include "cadcam/transform/Transform2dGeometry.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"
#include "cadcam/transform/kx2dFlipper.h"
#include "cadcam/transform/kx2dTranslator.h"
#include "cadcam/transform/kx3dTransformationFactory.h"
#include "support/Exceptions.h"
#include "support/Placements.h"
#include "support/RandomGeometry.h"

#include <numbers>

using namespace cadcam;

namespace
{

// The contour gets a heap copy of its own, so the caller may pass a temporary. Returning the
// contour lets calls be nested, with the innermost geometry added first.
template <class C, class G>
C& Add(C& contour, const G& geometry)
{
    contour.AddGeometry(misc::kxAutoPointer<typename C::Geometry>(new G(geometry)));
    return contour;
}

/// By the arc's defining values, not by its end points.
template <class T>
kxTPoint2d<T> GetPointAt(const kx2dArc<T>& arc, double parameter)
{
    // Angles are in degrees and the sweep carries the direction: start 90 and sweep -90 give 45 at
    // parameter 0.5.
    return arc.GetPointAtAngle(T(arc.GetStartAngle() + parameter * arc.GetSweepAngle()));
}

template <class T>
kxTPoint3d<T> GetPointAt(const kx3dArc<T>& arc, double parameter)
{
    // Turns the start vector about the normal, which is normalized because its length need not be
    // 1. The sense of the turn follows the normal, so a normal pointing the wrong way after a
    // mirroring shows up as misplaced points.
    auto point = arc.GetStartVector();
    point.Multiply3x3(MakeRotationMatrix<T, 3>(arc.GetNormal().GetNormalized(), parameter * arc.GetSweepAngle()));
    return arc.GetCenter() + point;
}

template <class T>
kx2dArc<T> MakeRandomArc(Random& random, double distance)
{
    const double sweep = random.Integer(0, 3) == 0 ? 360 : random.Number(1, 360);
    kx2dArc<T> arc(random.Point2d<T>(distance), T(random.Number(0.1, 10)), T(random.Number(0, 360)),
                   T(random.Flip() ? sweep : -sweep));
    if (random.Flip())
        arc.Reverse();
    return arc;
}

} // namespace

template <class T>
class TransformTest : public testing::Test
{
protected:
    static constexpr double tolerance = std::is_same_v<T, float> ? 1e-4 : 1e-11;
    Random m_random{61};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TransformTest, Precisions);

TYPED_TEST(TransformTest, FlatArcMovesPointByPoint)
{
    using T = TypeParam;
    for (int i = 0; i < 1000; ++i)
    {
        const auto arc = MakeRandomArc<T>(this->m_random, 10);
        const double scale = this->m_random.Number(0.2, 3);
        // Factors multiplied on from the right act first: a point is scaled, then perhaps
        // mirrored, then turned. The scale is the same in x and y, without which a circle would
        // become an ellipse.
        kxMatrix<T, 3, 3> matrix =
            Make2dRotationAboutPoint(this->m_random.template Point2d<T>(10), T(this->m_random.Number(-360, 360)));
        if (this->m_random.Flip())
            matrix *= Make2dReflectionMatrix(this->m_random.template Point2d<T>(3), {1, 2});
        matrix *= kxMatrix<T, 3, 3>({T(scale), 0, 0, 0, T(scale), 0, 0, 0, 1});

        const auto moved = Transform2dArc(arc, matrix);
        kx2dBoundingBox<T> samples;
        for (int k = 0; k <= 360; ++k)
        {
            const auto expected = Transform2dPoint(GetPointAt(arc, k / 360.0), matrix);
            EXPECT_LE((GetPointAt(moved, k / 360.0) - expected).Length(), this->tolerance);
            samples.Extend(expected);
        }
        // Samples lie at most 1 degree apart, so an extreme is at most half a degree away from
        // one. With a radius of up to 10 * 3 = 30 that costs 30 * (1 - cos 0.5°) = 0.0011, well
        // within 0.01.
        EXPECT_LE((moved.GetBoundingBox().min - samples.min).Length(), 1e-2);
        EXPECT_LE((moved.GetBoundingBox().max - samples.max).Length(), 1e-2);
        // Joints with neighbours stay closed to the last bit.
        EXPECT_EQ(moved.GetStartPoint(), Transform2dPoint(arc.GetStartPoint(), matrix));
        EXPECT_EQ(moved.GetEndPoint(), Transform2dPoint(arc.GetEndPoint(), matrix));
    }
}

TYPED_TEST(TransformTest, ArcsSurviveTheWayFromFarAway)
{
    using T = TypeParam;
    for (int i = 0; i < 500; ++i)
    {
        const auto arc = MakeRandomArc<T>(this->m_random, 1000);
        const auto nearArc = Transform2dArc(arc, Make2dTranslationMatrix(-arc.GetCenter()));
        const auto turned = Transform2dArc(nearArc, Make2dRotationMatrix(T(33)));
        // The sweep must be carried over and not derived from the end points: near 1000 a float
        // has steps of about 6e-5, which on a radius of 0.1 already make 0.035 degrees.
        EXPECT_EQ(turned.GetSweepAngle(), arc.GetSweepAngle());

        // A full circle can't pass through To3dArc, which throws for it.
        if (std::abs(arc.GetSweepAngle()) == 360)
            continue;
        const auto inSpace = To3dArc(arc, T(1000));
        const auto moved = kx3dTransformationFactory::Transform(inSpace, MakeTranslationMatrix(-inSpace.GetCenter()));
        const auto placement = MakeRandomPlacement<T>(this->m_random, 1);
        EXPECT_NEAR(kx3dTransformationFactory::Transform(moved, placement).GetSweepAngle(), inSpace.GetSweepAngle(),
                    0.1);
    }
}

TYPED_TEST(TransformTest, ArcInSpaceMovesPointByPoint)
{
    using T = TypeParam;
    for (int i = 0; i < 1000; ++i)
    {
        auto flat = MakeRandomArc<T>(this->m_random, 10);
        if (std::abs(flat.GetSweepAngle()) == 360)
            flat.SetSweepAngle(180);
        const auto arc =
            kx3dTransformationFactory::Transform(To3dArc(flat), MakeRandomPlacement<T>(this->m_random, 10));
        auto matrix = MakeRandomPlacement<T>(this->m_random, 10, this->m_random.Flip());
        // Scales from 1e-6 to 10 take a radius of 0.1 down to 1e-7, so a fixed length limit in the
        // transformation would show here.
        const T scale = T(std::pow(10, this->m_random.Number(-6, 1)));
        matrix *= kxMatrix<T, 4, 4>({scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, 1});
        const auto moved = kx3dTransformationFactory::Transform(arc, matrix);
        EXPECT_NEAR(moved.GetNormal().Length(), arc.GetNormal().Length(), this->tolerance);
        for (int k = 0; k <= 36; ++k)
        {
            const auto expected = kx3dTransformationFactory::TransformPoint(GetPointAt(arc, k / 36.0), matrix);
            EXPECT_LE((GetPointAt(moved, k / 36.0) - expected).Length(), this->tolerance * 10) << k;
        }
    }
}

TYPED_TEST(TransformTest, ArcsWithRoundedEndsMoveInEitherDirection)
{
    using T = TypeParam;
    RandomGeometry<T> geometry(63, false);
    for (int i = 0; i < 500; ++i)
    {
        const auto exact = geometry.Arc3dFrom(geometry.Point3d());
        // Start and end then lie on slightly different radii, such as 5 and 5.005. The reversal
        // below can put the altered one at the start, so both orders occur.
        const auto endVector = exact.GetEndVector() * T(1 + geometry.random.Number(-1e-3, 1e-3));
        kx3dArc<T> arc(exact.GetCenter(), exact.GetStartVector(), endVector, exact.GetNormal(), exact.GetStartPoint(),
                       exact.GetCenter() + endVector, T(0.1));
        if (geometry.random.Flip())
            arc.Reverse();
        for (const auto& matrix : {MakeTranslationMatrix(kxTPoint3d<T>()), MakeRandomPlacement<T>(geometry.random, 10)})
        {
            const auto moved = kx3dTransformationFactory::Transform(arc, matrix);
            EXPECT_EQ(moved.GetStartPoint(), kx3dTransformationFactory::TransformPoint(arc.GetStartPoint(), matrix));
            EXPECT_EQ(moved.GetEndPoint(), kx3dTransformationFactory::TransformPoint(arc.GetEndPoint(), matrix));
            EXPECT_NEAR(moved.GetLength(), arc.GetLength(), this->tolerance * 10);
        }
    }
}

TYPED_TEST(TransformTest, ContoursMovePointByPointAndStayJoined)
{
    using T = TypeParam;
    RandomGeometry<T> geometry(62, false);
    // A failed ASSERT leaves just this lambda, so the cases after it still run. The sample counts
    // are compared first because the points are matched by index.
    const auto expectMoved = [&](const auto& source, const auto& moved, const auto& transform)
    {
        EXPECT_TRUE(moved.IsContinuous(0));
        const auto from = Sample(source, 8), to = Sample(moved, 8);
        ASSERT_EQ(from.points.size(), to.points.size());
        for (std::size_t i = 0; i < from.points.size(); ++i)
            ASSERT_LE((transform(from.points[i]) - to.points[i]).Length(), this->tolerance * 10) << i;
    };
    for (int i = 0; i < 200; ++i)
    {
        const T degrees = T(geometry.random.Number(-360, 360));
        const auto center = geometry.Point2d();
        const auto turn = Make2dRotationAboutPoint(center, degrees);
        // The expected points are computed in double, but from the angle already rounded to T, so
        // both sides make the same turn and the reference adds no float rounding of its own.
        const auto turnWide = Make2dRotationAboutPoint(kxTPoint2d<double>(center.x, center.y), double(degrees));
        const auto flat = geometry.Contour2d(5);
        expectMoved(flat, kx2dContourTransformationVisitor<T>::TransformContour(flat, turn),
                    [&](const kxTPoint2d<double>& point) { return Transform2dPoint(point, turnWide); });

        const auto placement = MakeRandomPlacement<T>(geometry.random, 10, geometry.random.Flip());
        kxMatrix<double, 4, 4> placementWide;
        for (std::size_t element = 0; element < 16; ++element)
            placementWide[element] = placement[element];
        const auto inSpace = geometry.Contour3d(5);
        expectMoved(inSpace, kx3dTransformationFactory::TransformContour(inSpace, placement),
                    [&](const kxTPoint3d<double>& point)
                    { return kx3dTransformationFactory::TransformPoint(point, placementWide); });
    }
}

TYPED_TEST(TransformTest, FlatGeometryComesBackFromSpace)
{
    using T = TypeParam;
    for (int i = 0; i < 200; ++i)
    {
        kx2dContour<T> contour;
        auto arc = MakeRandomArc<T>(this->m_random, 10);
        // Some of the full circles shrink by one step of the type, in float to about 359.99997, so
        // that sweeps just short of closing are tried as well.
        if (std::abs(arc.GetSweepAngle()) == 360 && this->m_random.Flip())
            arc.SetSweepAngle(std::nextafter(arc.GetSweepAngle(), T(0)));
        Add(Add(contour, arc), kx2dLine<T>(arc.GetEndPoint(), this->m_random.template Point2d<T>(10)));
        const auto inSpace = To3dContour(contour, T(5));
        EXPECT_TRUE(inSpace.IsContinuous(0));
        EXPECT_NEAR(inSpace.GetLength(), contour.GetLength(), this->tolerance * 10);
        EXPECT_EQ(inSpace.GetBoundingBox().min.z, 5);

        const auto back = To2dContour(inSpace);
        // A full circle comes back as at least two arcs besides the line, because To3dContour has
        // to split what To3dArc refuses.
        EXPECT_GE(back.GetElements().size(), std::abs(arc.GetSweepAngle()) == 360 ? 3u : 2u);
        EXPECT_EQ(back.GetStartPoint(), contour.GetStartPoint());
        EXPECT_EQ(back.GetEndPoint(), contour.GetEndPoint());
        EXPECT_LE((back.GetBoundingBox().min - contour.GetBoundingBox().min).Length(), this->tolerance);
        EXPECT_LE((back.GetBoundingBox().max - contour.GetBoundingBox().max).Length(), this->tolerance);
        EXPECT_NEAR(back.GetLength(), contour.GetLength(), this->tolerance * 10);
        const auto& first = dynamic_cast<const kx2dArc<T>&>(*back.GetElements().front());
        EXPECT_EQ(first.IsClockwise(), arc.IsClockwise());
    }
    // A half circle may come out a hair longer or shorter.
    for (int i = 0; i < 5000; ++i)
    {
        const auto center = this->m_random.template Point2d<T>(10), radius = this->m_random.template Point2d<T>(10);
        const kx2dArc<T> half(center, center + radius, center - radius, this->m_random.Flip());
        ASSERT_NEAR(To3dArc(half).GetSweepAngle(), 180, 0.01) << i;
        kx2dContour<T> outline;
        // Landing a little beyond 180 must not make To3dContour split the arc.
        ASSERT_EQ(To3dContour(Add(outline, half)).GetElements().size(), 1u) << i;
    }
    EXPECT_CODE(To3dArc(kx2dArc<T>({0, 0}, 1, 0, 360)), 0);
    EXPECT_EQ(To2dBoundingBox(kx3dBoundingBox<T>({1, 2, 3}, {4, 5, 6})), kx2dBoundingBox<T>({1, 2}, {4, 5}));
    EXPECT_FALSE(To2dBoundingBox(kx3dBoundingBox<T>()).IsInitialized());
    // The plane of this arc stands upright.
    const kxTPoint3d<T> x(1, 0, 0), z(0, 0, 1);
    // The normal (0, -1, 0) is x cross z and lies in the xy plane, so seen from above the arc
    // would collapse to a line.
    EXPECT_CODE(To2dArc(kx3dArc<T>({}, x, z, {0, -1, 0}, x, z, 0)), 0);
}

using Point = kxTPoint2d<double>;
using Arc = kx2dArc<double>;
using PolyLine = kx2dPolyLine<double>;
using Contour = kx2dContour<double>;

TEST(Transform2d, RefusesEllipses)
{
    const kxMatrix<double, 3, 3> stretch({2, 0, 0, 0, 1, 0, 0, 0, 1});
    // Stretching x by 2 takes the ends (1, 0) and (0, 1) to (2, 0) and (0, 1), at distances 2 and
    // 1 from the centre, and no circle about it fits both. The half circle below ends at (2, 0)
    // and (-2, 0), so it is accepted with radius 2.
    EXPECT_MESSAGE(Transform2dArc(Arc({0, 0}, 1, 0, 90), stretch),
                   L"cadcam::kx2dArc<double>::kx2dArc: Arc end points are in conflict with other data.");
    EXPECT_EQ(Transform2dArc(Arc({0, 0}, 1, 0, 180), stretch).GetRadius(), 2) << "its ends still fit a circle";

    const kxTPoint3d<double> x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    const kx3dArc<double> arc({}, x, y, z, x, y, 0);
    EXPECT_MESSAGE(
        kx3dTransformationFactory::Transform(arc,
                                             kxMatrix<double, 4, 4>({2, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1})),
        L"cadcam::kx3dTransformationFactory::Transform: Arc can't be transformed to an arc with this matrix.");
    EXPECT_MESSAGE(kx3dTransformationFactory::Transform(
                       arc, kxMatrix<double, 4, 4>({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 2})),
                   L"cadcam::kx3dTransformationFactory::Transform: Only affine transformations supported");
}

TEST(Transform2d, KeepsTheShapeOfContoursAndPolyLines)
{
    const auto turn = Make2dRotationMatrix(90.0);
    Contour nested, contour;
    Add(nested, PolyLine({{0, 0}, {1, 0}, {1, 1}}));
    Add(Add(contour, kx2dLine<double>({0, 0}, {2, 0})), nested);
    const Contour moved = kx2dContourTransformationVisitor<double>::TransformContour(contour, turn);
    ASSERT_EQ(moved.GetElements().size(), 2u);
    // The nested contour stays an element of its own and isn't dissolved into its parent.
    EXPECT_TRUE(dynamic_cast<const Contour*>(moved.GetElements().back().Get()));
    EXPECT_LE((moved.GetEndPoint() - Point(-1, 1)).Length(), 1e-12);
    EXPECT_EQ(contour.GetEndPoint(), Point(1, 1));

    Add(contour, kx2dPoint<double>(1, 1));
    EXPECT_MESSAGE(kx2dContourTransformationVisitor<double>::TransformContour(contour, turn), L"Not implemented");
    EXPECT_MESSAGE(Transform2dPolyLine(PolyLine({{0, 0}}), turn), L"Not implemented");

    // The points become (5, 0), (6, 0), (5, 1e-13) and (5, 0). The last two nearly coincide, and
    // whatever is done about that, the polyline has to end where it began.
    const auto flatten = Make2dTranslationMatrix(Point(5, 0)) * kxMatrix<double, 3, 3>({1, 0, 0, 0, 1e-13, 0, 0, 0, 1});
    EXPECT_TRUE(Transform2dPolyLine(PolyLine({{0, 0}, {1, 0}, {0, 1}, {0, 0}}), flatten).IsClosed());
}

TEST(Transform3d, HandlesLinesAndArcsOfContours)
{
    using namespace kx3dTransformationFactory;
    const kxMatrix<double, 4, 4> flatten({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1});
    // Without z the first two points coincide, and one of them goes.
    EXPECT_EQ(TransformPolyLine(kx3dPolyLine<double>({{0, 0, 0}, {0, 0, 1}, {1, 0, 1}}), flatten),
              kx3dPolyLine<double>({{0, 0, 0}, {1, 0, 0}}));
    kx3dContour<double> contour;
    Add(contour, kx3dHelix<double>());
    EXPECT_MESSAGE(TransformContour(contour, flatten), L"Not implemented");
}

TEST(To3d, StandsPolyLinesOnAnAxis)
{
    const PolyLine polyLine({{1, 2}, {1, 2}, {0, 0}});
    EXPECT_EQ(To3dPolyLine(polyLine, 3.0), kx3dPolyLine<double>({{1, 2, 3}, {0, 0, 3}}));
    // The line's direction becomes the normal of the polyline's plane and its start the origin.
    // With a line along +x, the flat x runs to -z and the flat y stays y, so (1, 2) lands at (5, 5
    // + 2, 5 - 1).
    const auto standing = To3dPolyLine(polyLine, kx3dLine<double>({5, 5, 5}, {8, 5, 5}));
    EXPECT_LE((standing.GetStartPoint() - kxTPoint3d<double>(5, 7, 4)).Length(), 1e-12);
    EXPECT_EQ(standing.GetEndPoint(), kxTPoint3d<double>(5, 5, 5));
    // A line without length has no direction; the code is the one that a zero vector gives in
    // PlacementTest.
    EXPECT_CODE(To3dPolyLine(polyLine, kx3dLine<double>()), 2189);
    EXPECT_EQ(To3dPoint(kx2dPoint<double>(1, 2)).GetPoint(), kxTPoint3d<double>(1, 2, 0));
}

TEST(Flipper, MirrorsAnglesWithThePoints)
{
    // Starts at (1, 1) and ends in the origin, which the three flips leave in place.
    const Arc arc({1, 0}, 1, 90, 90);
    // A mirror at one axis reverses the sweep: about x the start angle 90 becomes -90, given as
    // 270, and about y it becomes 180 - 90 = 90. Flipping about the origin is half a turn, so the
    // start angle is 90 + 180 = 270 and the sweep keeps its sign.
    const struct
    {
        Arc arc;
        Point center, start;
        double startAngle, sweepAngle;
    } cases[] = {{kx2dFlipper::FlipAboutXAxis(arc), {1, 0}, {1, -1}, 270, -90},
                 {kx2dFlipper::FlipAboutYAxis(arc), {-1, 0}, {-1, 1}, 90, -90},
                 {kx2dFlipper::FlipAboutOrigin(arc), {-1, 0}, {-1, -1}, 270, 90}};
    for (const auto& flipped : cases)
    {
        EXPECT_EQ(flipped.arc.GetCenter(), flipped.center);
        EXPECT_EQ(flipped.arc.GetStartPoint(), flipped.start);
        EXPECT_EQ(flipped.arc.GetEndPoint(), Point(0, 0));
        EXPECT_DOUBLE_EQ(flipped.arc.GetStartAngle(), flipped.startAngle);
        EXPECT_EQ(flipped.arc.GetSweepAngle(), flipped.sweepAngle);
    }

    // The radius that a corner was given comes out again, whatever the end points say of it.
    Random random(5);
    for (int i = 0; i < 200; ++i)
    {
        const Arc corner = MakeRandomArc<double>(random, 100);
        for (const Arc& moved : {kx2dFlipper::FlipAboutXAxis(corner), kx2dFlipper::FlipAboutYAxis(corner),
                                 kx2dFlipper::FlipAboutOrigin(corner), kx2dTranslator::Translate(corner, {1e3, 7})})
            EXPECT_EQ(moved.GetRadius(), corner.GetRadius());
    }
}

TEST(Flipper, RefusesOtherKindsThanTheTranslator)
{
    // The flipper takes single points but no polylines, the translator the reverse, so a contour
    // that one of them moves may make the other throw.
    Contour withPoint, withPolyLine;
    Add(Add(withPoint, Arc({1, 0}, 1, 90, 90)), kx2dPoint<double>(3, 4));
    Add(withPolyLine, PolyLine({{0, 0}, {0, 0}, {1, 2}}));
    EXPECT_EQ(kx2dFlipper::FlipAboutYAxis(withPoint).GetEndPoint(), Point(-3, 4));
    EXPECT_MESSAGE(kx2dFlipper::FlipAboutOrigin(withPolyLine), L"Not implemented");
    EXPECT_EQ(kx2dTranslator::Translate(withPolyLine, {1, 1}).GetEndPoint(), Point(2, 3));
    EXPECT_MESSAGE(kx2dTranslator::Translate(withPoint, {1, 1}), L"Not implemented");

    // Through the base class the flipper finds the kind at run time and returns a pointer instead
    // of a contour.
    const kx2dGeometry<double>& anyKind = withPoint;
    EXPECT_EQ(kx2dFlipper::FlipAboutXAxis(anyKind)->GetEndPoint(), Point(3, -4));
}
