/*
 * Checks arcs, helices, polylines and contours in the plane and in space: their boxes, lengths and
 * end points, the errors they raise, and what copying, reversing and concurrent reading do to
 * them. Arcs are measured against points computed in double straight from their definition, while
 * polylines and contours are changed step by step and compared with the exact result. Many tests
 * continue with the object left by the steps before, so their order matters. Exact comparison of
 * points is intended wherever neighbours must join without a gap.
 */
#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <atomic>
#include <cmath>
#include <numbers>
#include <thread>

using namespace cadcam;

namespace
{

// Measures the distance between matching corners, so one tolerance covers all coordinates, in the
// plane as in space.
template <class Box>
void ExpectNearBox(const Box& actual, const Box& expected, double tolerance)
{
    EXPECT_LE((actual.min - expected.min).Length(), tolerance);
    EXPECT_LE((actual.max - expected.max).Length(), tolerance);
}

// The arguments are deduced, which a braced list does not allow; callers therefore write Point(1,
// 1) in full.
template <class G, class... Arguments>
misc::kxAutoPointer<kx2dGeometry<double>> Make2d(Arguments... arguments)
{
    return misc::kxAutoPointer<kx2dGeometry<double>>(new G(arguments...));
}

using Point = kxTPoint2d<double>;
using Line = kx2dLine<double>;
using Arc = kx2dArc<double>;
using PolyLine = kx2dPolyLine<double>;
using Contour = kx2dContour<double>;

} // namespace

template <class T>
class CurveTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(CurveTest, Precisions);

TYPED_TEST(CurveTest, ArcReachesItsSamples)
{
    using T = TypeParam;
    Random random(3);
    for (int i = 0; i < 500; ++i)
    {
        const auto center = random.Point2d<double>(10);
        const double radius = random.Number(0.1, 10);
        // Multiples of 90 put the ends right on the extremes of the circle, where a box most
        // easily gains or loses a side. The sweep can also come out as zero or a full turn.
        const double start = random.Flip() ? 90 * random.Integer(0, 4) : random.Number(0, 360);
        const double sweep = random.Flip() ? 90 * random.Integer(-4, 4) : random.Number(-360, 360);
        kx2dArc<T> arc({T(center.x), T(center.y)}, T(radius), T(start), T(sweep));
        // The samples always follow the arc as it was before reversing, so for a reversed arc the
        // ends are swapped and the expected direction is turned round below.
        const bool reversed = random.Flip();
        if (reversed)
            arc.Reverse();

        kx2dBoundingBox<T> samples;
        const int count = 3600;
        kxTPoint2d<T> first, last;
        for (int k = 0; k <= count; ++k)
        {
            const double angle = (start + sweep * k / count) * std::numbers::pi / 180;
            last = {T(center.x + radius * std::cos(angle)), T(center.y + radius * std::sin(angle))};
            if (k == 0)
                first = last;
            samples.Extend(last);
        }
        if (reversed)
            std::swap(first, last);

        // A full turn is sampled every 0.1 degrees, so an extreme can miss the nearest sample by
        // radius * (1 - cos 0.05°), about 4e-7 * radius. The radius * 1e-5 added for the box
        // covers that.
        const double tolerance = std::is_same_v<T, float> ? 2e-5 : 1e-12;
        ExpectNearBox(arc.GetBoundingBox(), samples, tolerance + radius * 1e-5);
        EXPECT_LE((arc.GetStartPoint() - first).Length(), tolerance);
        EXPECT_LE((arc.GetEndPoint() - last).Length(), tolerance);
        // An arc with no sweep is not clockwise, reversed or not.
        EXPECT_EQ(arc.IsClockwise(), reversed ? sweep > 0 : sweep < 0);
        EXPECT_NEAR(arc.GetLength(), std::abs(sweep) * radius * std::numbers::pi / 180, tolerance * 10);

        // What the getters say builds the same arc again.
        const kx2dArc<T> again(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), arc.GetSweepAngle());
        EXPECT_LE((again.GetStartPoint() - arc.GetStartPoint()).Length(), tolerance);
        EXPECT_LE((again.GetEndPoint() - arc.GetEndPoint()).Length(), tolerance);
    }
}

TYPED_TEST(CurveTest, ArcMeetsItsNeighboursInTheSameBits)
{
    using T = TypeParam;
    using Arc = kx2dArc<T>;
    // The cosine of 90 degrees computed from a rounded pi is not exactly 0, yet the end must be
    // exactly (0, 1).
    const Arc quarter({0, 0}, 1, 0, 90);
    EXPECT_EQ(quarter.GetStartPoint(), kxTPoint2d<T>(1, 0));
    EXPECT_EQ(quarter.GetEndPoint(), kxTPoint2d<T>(0, 1));

    Random random(4);
    for (int i = 0; i < 200; ++i)
    {
        // Start and end of a full turn must be equal bit for bit in both directions, or a contour
        // made of one circle would not be closed.
        const Arc circle(random.Point2d<T>(10), T(random.Number(0.1, 10)), T(random.Number(0, 360)),
                         random.Flip() ? 360 : -360);
        EXPECT_EQ(circle.GetStartPoint(), circle.GetEndPoint());

        // Given end points that miss the computed ones by this little are accepted and kept as
        // they are, not replaced. The arc can then share its ends exactly with its neighbours, and
        // its box has to include them.
        const kxTPoint2d<T> nudge(0, GeometryConstants<T>::relativeTolerance / 2);
        const Arc given(circle.GetCenter(), circle.GetRadius(), circle.GetStartAngle(), 45,
                        circle.GetStartPoint() + nudge, circle.GetPointAtAngle(circle.GetStartAngle() + 45) - nudge);
        EXPECT_EQ(given.GetStartPoint(), circle.GetStartPoint() + nudge);
        EXPECT_TRUE(given.GetBoundingBox().Overlaps({given.GetStartPoint(), given.GetStartPoint()}));
    }
    // An end 0.001 beside the computed (0, 1) is too far off and is refused. The extra parentheses
    // keep the commas within one macro argument.
    EXPECT_CODE((Arc({0, 0}, 1, 0, 90, {1, 0}, {T(0.001), 1})), 0);
    EXPECT_MESSAGE((Arc({0, 0}, {1, 0}, {0, 2}, false)),
                   L"Provided start/end points to Arc constructor are in different distance from center.");
    // The same two ends allow two arcs; the flag selects the clockwise one, which here goes the
    // long way round with -270.
    EXPECT_EQ((Arc({0, 0}, {1, 0}, {0, 1}, false).GetSweepAngle()), 90);
    EXPECT_EQ((Arc({0, 0}, {1, 0}, {0, 1}, true).GetSweepAngle()), -270);
}

TEST(Arc2d, RefusesValuesOutsideItsRanges)
{
    // Reversing starts at the old end, 300 + 90 = 390, brought back into one turn as 30, and
    // negates the sweep.
    Arc arc({1, 2}, 3, 300, 90);
    arc.Reverse();
    EXPECT_EQ(arc.GetStartAngle(), 30);
    EXPECT_EQ(arc.GetSweepAngle(), -90);
    // NaN needs its own case, because it compares false with both limits of a range.
    for (const double bad : {-1.0, double(NAN), double(INFINITY)})
    {
        EXPECT_THROW(arc.SetRadius(bad), misc::kxRangeException<double>);
        EXPECT_THROW(arc.SetStartAngle(bad), misc::kxRangeException<double>);
    }
    EXPECT_THROW(arc.SetSweepAngle(361), misc::kxRangeException<double>);
    // The refused values must leave the radius as it was.
    EXPECT_EQ(arc.GetRadius(), 3);

    const Point start = arc.GetStartPoint();
    // Setting the start angle to its present value may neither move the start noticeably nor lose
    // the clockwise direction.
    arc.SetStartAngle(arc.GetStartAngle());
    EXPECT_LE((arc.GetStartPoint() - start).Length(), 1e-14);
    EXPECT_TRUE(arc.IsClockwise());
}

TYPED_TEST(CurveTest, SpaceArcReachesItsSamples)
{
    using T = TypeParam;
    Random random(5);
    for (int i = 0; i < 500; ++i)
    {
        const auto normal = random.Direction3d<double>();
        const double radius = random.Number(0.1, 10);
        // u and v are the arc's axes: at(0) is u, at(90) is v, and at gives the offset from the
        // centre.
        const auto u = normal.GetOrthogonal() * radius;
        const auto v = CrossProduct(normal, u);
        const auto center = random.Point3d<double>(10);
        // At 180 degrees the two ends lie opposite each other and do not define a plane, so only
        // the normal tells which half is meant. Beyond that it picks the long way round.
        const double sweep = random.Flip() ? 180 : random.Number(0.1, 359.9);
        const auto at = [&](double degrees)
        { return u * std::cos(degrees * std::numbers::pi / 180) + v * std::sin(degrees * std::numbers::pi / 180); };

        // The normal is passed at twice its length, so the arc may not rely on getting a unit
        // vector.
        const kxTPoint3d<T> c(center), a(at(0)), b(at(sweep)), n(normal * 2.0);
        kx3dArc<T> arc(c, a, b, n, c + a, c + b, 0);
        // The samples are not adapted here, since reversing changes neither the box nor the
        // length.
        if (random.Flip())
            arc.Reverse();

        kx3dBoundingBox<T> samples;
        for (int k = 0; k <= 3600; ++k)
            samples.Extend(kxTPoint3d<T>(center + at(sweep * k / 3600)));
        const double tolerance = std::is_same_v<T, float> ? 1e-3 : 1e-9;
        ExpectNearBox(arc.GetBoundingBox(), samples, tolerance + radius * 1e-5);
        EXPECT_NEAR(arc.GetLength(), sweep * radius * std::numbers::pi / 180, tolerance * 10);
    }
    const kxTPoint3d<T> origin, x(1, 0, 0), y(0, 2, 0), z(0, 0, 1);
    // The two offsets from the centre have lengths 1 and 2, which cannot lie on one circle.
    EXPECT_CODE((kx3dArc<T>(origin, x, y, z, x, y, 0)), 2021);
}

TEST(Helix, KeepsItsValues)
{
    // Two turns of radius 1 rise by 10, so each turn unrolls to a slope of width 2 * pi and height
    // 5, and the length is 2 * sqrt(25 + 4 * pi * pi). A left-handed helix has the same length,
    // and without any sweep only the height remains, taken as positive.
    kx3dHelix<double> helix({{}, {1, 0, 0}, {0, 0, 1}, 720, 10, 0}, {1, 0, 0}, {1, 0, 10});
    EXPECT_DOUBLE_EQ(helix.GetLength(), 2 * std::sqrt(25 + 4 * std::numbers::pi * std::numbers::pi));
    const kx3dHelix<double> leftHanded({{}, {1, 0, 0}, {0, 0, 1}, -720, 10, 0}, {1, 0, 0}, {1, 0, 10});
    EXPECT_EQ(leftHanded.GetLength(), helix.GetLength());
    const kx3dHelix<double> straight({{}, {1, 0, 0}, {0, 0, 1}, 0, -10, 0}, {1, 0, 0}, {1, 0, -10});
    EXPECT_EQ(straight.GetLength(), 10);
    EXPECT_EQ(kxGeometryCopy::Copy3dGeometry<double>(helix)->GetEndPoint(), kxTPoint3d<double>(1, 0, 10));
    EXPECT_MESSAGE(helix.GetBoundingBox(), L"Bounding box for 3d Helix not implemented");
    EXPECT_MESSAGE(helix.Reverse(), L"Not implemented");
}

TEST(PolyLine, WalksItsSegments)
{
    // The segments measure 5 and 12, and the line iterator must add up to the same 17 as
    // GetLength.
    kx3dPolyLine<double> polyLine({{0, 0, 0}, {3, 4, 0}, {3, 4, 12}});
    EXPECT_EQ(polyLine.GetLength(), 17);
    double length = 0;
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        length += line->GetLength();
    EXPECT_EQ(length, 17);
    EXPECT_MESSAGE(*polyLine.LinesEnd(),
                   L"cadcam::kxLineContainerConstIteratorConvertor<struct cadcam::kxTPoint3d<double>,class "
                   L"cadcam::kx3dLine<double> >::operator *: Dereference of bad pointer");
    EXPECT_CODE(*polyLine.LinesBegin().Prev(), 0);

    // The result is dropped on purpose: the box is asked for once before the new point is added,
    // so the next call fails if it still answers with the old one.
    polyLine.GetBoundingBox();
    polyLine.GetPoints().push_back({9, 0, 0});
    EXPECT_EQ(polyLine.GetBoundingBox().max.x, 9) << "points may be changed directly";

    const PolyLine empty;
    // With no points there are no segments, so a loop over the lines does not run at all.
    EXPECT_TRUE(empty.LinesBegin() == empty.LinesEnd());
    EXPECT_FALSE(empty.GetBoundingBox().IsInitialized());
    EXPECT_CODE(empty.GetStartPoint(), 2230);
    EXPECT_CODE(empty.IsClosed(), 2190);
}

TEST(PolyLine, ClosesAndCycles)
{
    const Point a(0, 0), b(1, 0), c(1, 1), nearA(1e-13, 0);
    PolyLine polyLine({a, b, c, nearA});
    // The last point lies only 1e-13 from the first, so closing overwrites it with the exact first
    // point instead of adding a fifth.
    polyLine.Close();
    EXPECT_EQ(polyLine, PolyLine({a, b, c, a}));
    // The new beginning also becomes the closing point, and the old closing point disappears. The
    // last position already holds the same point as the first, so choosing it changes nothing.
    polyLine.SetBegin(polyLine.GetPoints().begin() + 2);
    EXPECT_EQ(polyLine, PolyLine({c, a, b, c}));
    polyLine.SetBegin(polyLine.GetPoints().end() - 1);
    EXPECT_EQ(polyLine, PolyLine({c, a, b, c}));

    // All points lie within the tolerance of one another, so no outline would remain. Close fails
    // and leaves the three points in place, still open for the checks that follow.
    PolyLine heap({a, nearA, nearA});
    EXPECT_CODE(heap.Close(), 2216);
    EXPECT_EQ(heap.GetPoints().size(), 3u);
    EXPECT_MESSAGE(heap.SetBegin(heap.GetPoints().begin()),
                   L"cadcam::kx2dPolyLine<double>::SetBegin: Can't cycle begin point on open polyline.");
    EXPECT_MESSAGE(heap.RemovePoint(heap.GetPoints().end()),
                   L"cadcam::kx2dPolyLine<double>::RemovePoint: End point can't be removed");
    // The returned iterator stands where the next point has moved to, which after removing the
    // first is the beginning again.
    EXPECT_EQ(heap.RemovePoint(heap.GetPoints().begin()), heap.GetPoints().begin());

    AddPointIfDistinct(heap, heap.GetPoints().back());
    EXPECT_EQ(heap.GetPoints().size(), 2u);
    // Removing by index returns the index of the point that follows. Three points are left, so
    // index 3 is just past the end.
    EXPECT_EQ(polyLine.RemovePoint(1), 1u);
    EXPECT_EQ(polyLine, PolyLine({c, b, c}));
    EXPECT_MESSAGE(polyLine.RemovePoint(3),
                   L"cadcam::kx2dPolyLine<double>::RemovePoint: Index of point to remove is out of range");

    kx3dPolyLine<double> inSpace({{0, 0, 0}, {1, 0, 0}});
    EXPECT_MESSAGE(inSpace.SetBegin(inSpace.GetPoints().begin()), L"Can't cycle begin point on open polyline");
    EXPECT_MESSAGE(inSpace.RemovePoint(inSpace.GetPoints().end()), L"PolyLine::RemovePoint(). Bad Argument.");
    // Once closed, the polyline gets past the check for an open one, and the failure is about the
    // iterator itself.
    inSpace.Close();
    EXPECT_MESSAGE(inSpace.SetBegin(inSpace.GetPoints().end()),
                   L"Invalid input iterator for kx3dPolyLine::SetBegin().");
}

TEST(Contour, NeverChangesWhatOthersHold)
{
    Contour inner;
    inner.AddGeometry(Make2d<Line>(Point(1, 1), Point(2, 1)));
    Contour source;
    source.AddGeometry(Make2d<Line>(Point(0, 0), Point(1, 0)));
    source.AddGeometry(Make2d<Arc>(Point(1, 1), 1.0, 270.0, 90.0));
    source.AddGeometry(Make2d<Contour>(inner));
    // Made by copy construction as the record to compare with; the contours below get their
    // content by assignment and by appending, so each way of copying is tried.
    const Contour before(source);

    Contour assigned;
    assigned = source;
    assigned.Reverse();
    Contour appended;
    appended.AppendContour(source);
    // Appending a contour to itself reads the elements while the list grows; the three must become
    // six, not more.
    appended.AppendContour(appended);
    appended.Reverse();
    Contour edited;
    edited = source;
    // Edits an element in place. If assignment shared elements with the source, this line would
    // move the source's start too.
    dynamic_cast<Line&>(edited.ChangeElement(edited.ChangeElements().begin())).SetStartPoint({-5, 0});

    EXPECT_EQ(edited.GetBoundingBox().min.x, -5);
    EXPECT_EQ(appended.GetElements().size(), 6u);
    // The last element is a copy of the inner contour, which ends at (2, 1); after reversing, that
    // is the start.
    EXPECT_EQ(appended.GetStartPoint(), Point(2, 1));
    EXPECT_EQ(appended.GetLength(), 2 * source.GetLength());
    auto expected = before.GetElements().begin();
    for (const auto& element : source.GetElements())
    {
        EXPECT_EQ(element->GetStartPoint(), (*expected)->GetStartPoint());
        EXPECT_EQ(element->GetEndPoint(), (*expected)->GetEndPoint());
        // Equal ends are not enough: the addresses must differ, which shows that the copy owns its
        // elements.
        EXPECT_NE(element, *expected++);
    }
    EXPECT_EQ(source.GetBoundingBox(), before.GetBoundingBox());
}

// The line could be turned but the point cannot. When Reverse fails, the contour must not be left
// with only some elements turned.
TEST(Contour, StaysAsItWasWhenAnElementCantTurn)
{
    Contour contour;
    contour.AddGeometry(Make2d<Line>(Point(0, 0), Point(1, 0)));
    contour.AddGeometry(Make2d<kx2dPoint<double>>(1.0, 0.0));
    EXPECT_MESSAGE(contour.Reverse(), L"Not implemented");
    EXPECT_EQ(contour.GetStartPoint(), Point(0, 0));
    EXPECT_EQ(contour.GetEndPoint(), Point(1, 0));
}

TEST(Contour, IsClosedWithoutAnyGap)
{
    // Without elements IsClosed and GetEndPoint fail, whereas IsContinuous simply answers false.
    Contour contour;
    EXPECT_CODE(contour.IsClosed(), 2190);
    EXPECT_CODE(contour.GetEndPoint(), 2229);
    EXPECT_FALSE(contour.IsContinuous(1));

    contour.AddGeometry(Make2d<Line>(Point(0, 0), Point(1, 0)));
    // The lines miss each other by 0.001, which a tolerance of 0.01 bridges and 0.0001 does not.
    // The contour begins and ends at (0, 0), yet that inner gap keeps it from being closed.
    contour.AddGeometry(Make2d<Line>(Point(1, 0.001), Point(0, 0)));
    EXPECT_TRUE(contour.IsContinuous(0.01));
    EXPECT_FALSE(contour.IsContinuous(0.0001));
    EXPECT_FALSE(contour.IsClosed());

    Contour circle;
    circle.AddGeometry(Make2d<Arc>(Point(3, 7), 1.1, 33.0, -360.0));
    EXPECT_TRUE(circle.IsClosed());
}

TEST(Geometry, TellsItsKind)
{
    using namespace kxGeometryUtils;
    const kx3dArc<double> arc;
    Contour contour;
    // A contour that holds nothing but an arc is still not an arc itself.
    contour.AddGeometry(Make2d<Arc>());
    EXPECT_TRUE(Is3dArc<double>(arc));
    EXPECT_FALSE(Is2dArc<double>(contour));
    EXPECT_TRUE((IsGeometry<Contour, double>(contour)));
    EXPECT_FALSE((IsGeometry<Line, double>(arc)));
    EXPECT_FALSE(Is3dArc<double>(kx3dHelix<double>()));

    // A curve type that the copy function does not know, with just enough overrides to create one.
    // Copying it must fail rather than return some other kind of curve.
    struct Spline : kx2dCurve<double>
    {
        const kx2dBoundingBox<double>& GetBoundingBox() const override { return m_box; }
        const Point& GetStartPoint() const override { return m_box.min; }
        const Point& GetEndPoint() const override { return m_box.min; }
        bool IsContinuous(double) const override { return true; }
        double GetLength() const override { return 0; }
        kx2dBoundingBox<double> m_box;
    };
    EXPECT_MESSAGE(kxGeometryCopy::Copy2dGeometry<double>(Spline()), L"Not implemented");
}

TEST(Geometry, IsReadByManyThreadsAtOnce)
{
    Random random(6);
    for (int round = 0; round < 20; ++round)
    {
        PolyLine polyLine;
        for (int i = 0; i < 200; ++i)
            polyLine.GetPoints().push_back(random.Point2d<double>(10));
        Contour contour;
        contour.AddGeometry(Make2d<PolyLine>(polyLine));
        contour.AddGeometry(Make2d<Arc>(Point(1, 2), 3.0, 4.0, 5.0));

        // The size is fixed before the threads start, so each one writes to its own element and
        // the references stay valid.
        std::vector<kx2dBoundingBox<double>> boxes(8);
        std::vector<std::thread> threads;
        for (auto& box : boxes)
            threads.emplace_back([&] { box = contour.GetBoundingBox(); });
        for (auto& thread : threads)
            thread.join();
        // The comparison box comes from a fresh copy and is computed after all threads have ended.
        for (const auto& box : boxes)
            EXPECT_EQ(box, Contour(contour).GetBoundingBox());
    }
}

/// Whoever asks first finds the box of the old points.
TEST(Geometry, IsReadByManyThreadsAfterAChange)
{
    PolyLine polyLine({{0, 0}, {1, 1}});
    for (int round = 1; round < 300; ++round)
    {
        // Replaces the points through the reference, so the box asked for in the round before is
        // outdated. The round number is part of both points, which makes an old box differ from
        // the expected one.
        polyLine.GetPoints() = {{double(-round), 0}, {1, double(round)}};
        const kx2dBoundingBox<double> expected({double(-round), 0}, {1, double(round)});
        std::atomic<int> started = 0, wrong = 0;
        std::vector<std::thread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back(
                [&]
                {
                    // Each thread reports in and then waits for the other three, so that their
                    // first calls for the box come as close together as possible.
                    for (++started; started < 4;)
                        std::this_thread::yield();
                    wrong += polyLine.GetBoundingBox() != expected;
                });
        for (auto& thread : threads)
            thread.join();
        ASSERT_EQ(wrong, 0) << round;
    }
}

/// Else a growing vector copies all their points.
TEST(Geometry, IsMovedByGrowingVectors)
{
    std::vector<PolyLine> polyLines(1, PolyLine({{0, 0}, {1, 1}}));
    const Point* const points = polyLines[0].GetPoints().data();
    // Asking for more than the capacity forces a new allocation. A vector then moves copyable
    // elements only if their move constructor cannot throw, and a moved polyline keeps its point
    // buffer, so the address stays the same.
    polyLines.reserve(polyLines.capacity() + 1);
    EXPECT_EQ(polyLines[0].GetPoints().data(), points);
    static_assert(std::is_nothrow_move_constructible_v<kx3dPolyLine<float>>);
    static_assert(std::is_nothrow_move_constructible_v<Contour>);
}
