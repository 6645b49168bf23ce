/*
 * Checks how lines, arcs, contours and helices become polylines within a given tolerance. The
 * points must lie on the geometry, and only the chords between them may deviate from it. Random
 * contours in the plane and in space test this by sampling, also after mirroring and turning.
 * Exact point counts show that no chords are wasted, and the remaining cases cover appending to an
 * existing target and refused input.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/polylines/kx3dGeometryPolygonizer.h"
#include "cadcam/transform/Transform2dGeometry.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;

namespace
{

template <class T>
class PolygonizerTest : public testing::Test
{
protected:
    const double precision = std::is_same_v<T, float> ? 2e-5 : 1e-11;

    /// No point of either is further away from the other than the tolerance.
    template <class Contour, class PolyLine>
    void ExpectWithinTolerance(const Contour& contour, const PolyLine& polyLine, double tolerance)
    {
        // The polyline's own points get no tolerance, only rounding. The full tolerance is granted
        // below, where samples of the contour are measured against the chords.
        for (const auto& point : polyLine.GetPoints())
            ASSERT_LE(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, contour)), precision);
        for (const auto& sample : Sample(contour, 40).points)
        {
            PointOf<PolyLine> point;
            point.x = T(sample.x);
            point.y = T(sample.y);
            // Only samples in space have a z, so this is compiled for three dimensions alone.
            if constexpr (requires { sample.z; })
                point.z = T(sample.z);
            ASSERT_LE(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, polyLine)), tolerance + precision);
        }
        // The start must be taken over exactly, while the end may differ by rounding.
        ASSERT_EQ(polyLine.GetStartPoint(), contour.GetStartPoint());
        ASSERT_LE((polyLine.GetEndPoint() - contour.GetEndPoint()).Length(), precision);
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolygonizerTest, Precisions);

} // namespace

TYPED_TEST(PolygonizerTest, StaysWithinTheTolerance)
{
    using T = TypeParam;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        for (int i = 0; i < 500 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // Spreads the tolerances evenly over the powers of ten from 0.001 to 1, so that fine
            // ones are as frequent as coarse ones.
            const T tolerance = T(std::pow(10, make.random.Number(-3, 0)));
            kx2dContour<T> contour = make.Contour2d(make.random.Integer(1, 5));
            if (contour.GetLength() == 0)
                continue;
            this->ExpectWithinTolerance(contour, kx2dGeometryPolygonizer<T>::ToPolyLine(contour, tolerance), tolerance);

            const kx3dContour<T> inSpace = make.Contour3d(make.random.Integer(1, 5));
            kx3dPolyLine<T> polyLine;
            kx3dGeometryPolygonizer<T>::Polygonize(inSpace, polyLine, tolerance);
            if (inSpace.GetLength() > 0)
                this->ExpectWithinTolerance(inSpace, polyLine, tolerance);

            // Also with a gap as small as rounding in it.
            const kxTPoint2d<T> start = contour.GetStartPoint(), beside(std::nextafter(start.x, T(0)), start.y);
            // With beside, the closing line ends one representable number away from the start, and
            // the next line, which has no length, begins at the start itself. The outline must
            // count as closed in either case.
            contour.AddGeometry(make.Share2d(kx2dLine<T>(contour.GetEndPoint(), make.random.Flip() ? start : beside)));
            contour.AddGeometry(make.Share2d(kx2dLine<T>(start, start)));
            EXPECT_TRUE(kx2dGeometryPolygonizer<T>::ToPolyLine(contour, tolerance).IsClosed());
        }
    }
}

TYPED_TEST(PolygonizerTest, ClosesProfilesThatWereMoved)
{
    using T = TypeParam;
    RandomGeometry<T> make(2, false);
    for (int i = 0; i < 500 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        kx2dContour<T> profile = make.Contour2d(make.random.Integer(1, 5));
        profile.AddGeometry(make.Share2d(kx2dLine<T>(profile.GetEndPoint(), profile.GetStartPoint())));
        // The axis (0.6, 0.8) has length 1. Mirroring and turning by a random angle force rounding
        // on the coordinates, yet the moved profile must still be closed.
        const kxMatrix<T, 3, 3> matrix = Make2dReflectionMatrix<T>({T(0.6), T(0.8)}, make.Point2d()) *
                                         Make2dRotationAboutPoint<T>(make.Point2d(), T(make.random.Number(0, 360)));
        const kx2dContour<T> moved = kx2dContourTransformationVisitor<T>::TransformContour(profile, matrix);
        ASSERT_TRUE(moved.IsClosed());

        const kx2dPolyLine<T> outline = kx2dGeometryPolygonizer<T>::ToPolyLine(moved, T(0.01));
        ASSERT_TRUE(outline.IsClosed());
        const kx2dPolyLine<T> before = kx2dGeometryPolygonizer<T>::ToPolyLine(profile, T(0.01));
        for (const kxTPoint2d<T>& point : before.GetPoints())
        {
            const kxTPoint2d<T> expected = Transform2dPoint(point, matrix);
            // Points of the first outline lie on the profile, so once moved they may be a chord's
            // deviation of 0.01 from the new outline, plus a little for rounding.
            ASSERT_LE(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(expected, outline)), 0.01 + 1e-4);
        }
        // Back to a contour of lines, which is closed as well.
        EXPECT_TRUE(PolyLineToContour(outline).IsClosed());
    }
}

TYPED_TEST(PolygonizerTest, UsesNoMoreChordsThanNeeded)
{
    using T = TypeParam;
    using Polygonizer = kx2dGeometryPolygonizer<T>;
    const auto count = [](const kx2dGeometry<T>& geometry, T tolerance)
    { return Polygonizer::ToPolyLine(geometry, tolerance).GetPoints().size(); };
    // A chord over the angle a deviates by r * (1 - cos(a / 2)). For radius 10 and tolerance 0.01
    // that allows about 5.13 degrees, so 90 degrees need 18 chords, or 19 points.
    EXPECT_EQ(count(kx2dArc<T>({0, 0}, 10, 0, 90), T(0.01)), 19u);
    EXPECT_EQ(count(kx2dArc<T>({0, 0}, 10, 90, -90), T(0.01)), 19u);
    // A tolerance as large as the radius allows 180 degrees for each chord, so two chords out and
    // back, with three points, are enough.
    EXPECT_EQ(count(kx2dArc<T>({0, 0}, 10, 0, 360), 10), 3u);
    // An arc of radius 0 shrinks to its centre, given once.
    EXPECT_EQ(count(kx2dArc<T>({3, 4}, 0, 0, 360), T(0.01)), 1u);
    EXPECT_EQ(count(kx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 0}}), 1), 3u) << "repeated points of a polyline stay";

    const misc::kxstring scalar = std::is_same_v<T, float> ? L"float" : L"double";
    const misc::kxstring text =
        L">::CompileArc: Polygonized arc size exceeded 1Gb memory.Polygonization tolerance is too small";
    if (std::is_same_v<T, double>)
    {
        // Tolerance 0 would need endless chords, so the size is checked and the call refused.
        EXPECT_MESSAGE(count(kx2dArc<T>({0, 0}, 10, 0, 90), 0), L"cadcam::kx2dGeometryPolygonizer<" + scalar + text);
        kx3dPolyLine<T> target({{1, 2, 3}});
        const kx3dArc<T> arc({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, 0);
        EXPECT_MESSAGE(kx3dGeometryPolygonizer<T>::Polygonize(arc, target, 0),
                       L"cadcam::kx3dGeometryPolygonizer<" + scalar + text);
        // The refusal comes before anything is appended, and the target keeps just the point it
        // had.
        EXPECT_EQ(target.GetPoints().size(), 1u);
    }
}

TYPED_TEST(PolygonizerTest, AppendsToWhatIsThere)
{
    using T = TypeParam;
    const auto share = [](auto geometry) { return RandomGeometry<T>::Share2d(geometry); };
    kx2dPolyLine<T> target;
    // The polygonizer writes through this pointer, so each Visit adds to the same target, which
    // has to outlive it.
    kx2dGeometryPolygonizer<T> polygonizer(&target, T(0.1));
    polygonizer.Visit(kx2dLine<T>({-5, 0}, {0, 0}));

    // A closed contour closes its own points only, and one without length takes nothing away.
    const kx2dContour<T> square = PolyLineToContour(kx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}));
    kx2dContour<T> nested;
    nested.AddGeometry(share(square));
    nested.AddGeometry(share(PolyLineToContour(kx2dPolyLine<T>({{0, 0}, {0, 0}}))));
    polygonizer.Visit(nested);
    polygonizer.Visit(kx2dPoint<T>(7, 7));
    // The point shared by the line and the square appears once. The square closes at its own start
    // (0, 0), not at (-5, 0) where the target begins.
    EXPECT_EQ(target, kx2dPolyLine<T>({{-5, 0}, {0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}, {7, 7}}));

    const auto polyLines = PolygonizeContours<T>({square, {}, nested}, T(0.1));
    // The contour without elements leaves no polyline, so positions in the result may differ from
    // those in the input.
    ASSERT_EQ(polyLines.size(), 2u);
    EXPECT_TRUE(polyLines[0].IsClosed());
    EXPECT_EQ(polyLines[0], polyLines[1]);
}

TYPED_TEST(PolygonizerTest, FollowsAHelix)
{
    using T = TypeParam;
    using Point = kxTPoint3d<T>;
    const T turns = T(2.25);
    // After 2.25 turns of radius 5 around (1, 2), the helix ends a quarter turn from its start, at
    // (1, 7), and has climbed from 3 to 12.
    const kx3dHelix<T> helix({{1, 2, 3}, {5, 0, 0}, {0, 0, 2}, 360 * turns, 9}, {6, 2, 3}, {1, 7, 12});
    kx3dPolyLine<T> polyLine;
    kx3dGeometryPolygonizer<T>::Polygonize(helix, polyLine, T(0.01));
    EXPECT_EQ(polyLine.GetEndPoint(), Point(1, 7, 12));
    for (const Point& point : polyLine.GetPoints())
    {
        // Height grows evenly with the angle, so z alone gives the angle: z = 12 yields 4.5 pi,
        // where the cosine is 0 and the sine 1. Points anywhere off the helix would miss the x and
        // y below.
        const double angle = (point.z - 3) / 9 * turns * 2 * std::numbers::pi;
        EXPECT_NEAR(point.x, 1 + 5 * std::cos(angle), 2e-5);
        EXPECT_NEAR(point.y, 2 + 5 * std::sin(angle), 2e-5);
    }
    // A single point is refused in space, although the polygonizer for the plane appends it.
    EXPECT_MESSAGE((kx3dGeometryPolygonizer<T>::Polygonize(kx3dPoint<T>(1, 1, 1), polyLine, T(0.01))),
                   L"Not implemented");
}
