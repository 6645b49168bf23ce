/*
 * Checks the repairs that work in place on a contour, closing small gaps and replacing flat arcs
 * by lines, together with the helpers that refit an arc to new ends and turn a chord into an
 * angle. Random contours show that the result stays within the tolerance of the input. Fixed cases
 * show what is moved, what is left alone and which input is refused. Because the repairs change
 * their argument, the tests work on copies and keep the original for comparison.
 */
#include "cadcam/contours/repair/ContourRepair.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ContourRepairTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;

    /// A closed outline whose elements have been moved by less than half the tolerance.
    static kx2dContour<T> MakeLooseContour(RandomGeometry<T>& make, double tolerance)
    {
        // The outline is first closed exactly; only moving its elements one by one opens the gaps.
        kx2dContour<T> outline = make.Contour2d(make.random.Integer(1, 5));
        outline.AddGeometry(make.Share2d(Line(outline.GetEndPoint(), outline.GetStartPoint())));
        kx2dContour<T> loose;
        for (const auto& element : outline.GetElements())
        {
            // With both coordinates off by 0.35 of the tolerance an element moves by 0.495 of it,
            // so two neighbours moving apart still leave a gap of at most 0.99.
            const kxTPoint2d<T> offset =
                make.random.Flip() ? kxTPoint2d<T>() : make.random.template Point2d<T>(0.35 * tolerance);
            // An arc keeps its radius and angles and only its centre moves. Anything else is
            // rebuilt as a line between its ends, so the outline must consist of lines and arcs.
            if (const auto* const arc = dynamic_cast<const Arc*>(element.Get()))
                loose.AddGeometry(make.Share2d(
                    Arc(arc->GetCenter() + offset, arc->GetRadius(), arc->GetStartAngle(), arc->GetSweepAngle())));
            else
                loose.AddGeometry(
                    make.Share2d(Line(element->GetStartPoint() + offset, element->GetEndPoint() + offset)));
        }
        return loose;
    }

    template <class... Geometries>
    static kx2dContour<T> Make(const Geometries&... geometries)
    {
        kx2dContour<T> contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }
    // Takes the contour by value because CloseSmallGaps changes what it is given; callers can go
    // on using theirs.
    static kx2dContour<T> Repair(kx2dContour<T> contour, T tolerance)
    {
        CloseSmallGaps(contour, tolerance);
        return contour;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourRepairTest, Precisions);

} // namespace

TYPED_TEST(ContourRepairTest, ClosesGapsWithoutLeavingTheTolerance)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 3000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // From 0.001 up to about 3.16, so the tolerance can also be large compared with the
            // elements.
            const T tolerance = T(std::pow(10, make.random.Number(-3, 0.5)));
            const kx2dContour<T> loose = this->MakeLooseContour(make, tolerance);
            const kx2dContour<T> untouched(loose);
            // Filled by assignment, while untouched is made by the copy constructor. The last
            // check below would notice if repairing one contour reached another through shared
            // elements.
            kx2dContour<T> closed;
            closed = loose;
            CloseSmallGaps(closed, tolerance);
            EXPECT_TRUE(closed.IsClosed());
            EXPECT_LE(GetMutualDeviation(loose, closed), tolerance + GetRounding<T>(20));
            EXPECT_TRUE(kxIsEqual::IsEqual<T>(loose, untouched, false));
        }
    }
}

TYPED_TEST(ContourRepairTest, MovesLinesToTheirNeighboursAndLeavesWideGaps)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    // The first line's end moves to the start of the second, and no line is added between them.
    const auto near = this->Repair(this->Make(Line({0, 0}, {1, 0}), Line({1, T(0.05)}, {5, 5})), T(0.1));
    EXPECT_EQ(near.GetElements().front()->GetEndPoint(), kxTPoint2d<T>(1, T(0.05)));
    EXPECT_EQ(near.GetElements().size(), 2u);
    // A gap of 0.2 is twice the tolerance, so the contour has to come back unchanged.
    const auto wide = this->Make(Line({0, 0}, {1, 0}), Line({1, T(0.2)}, {5, 5}));
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(this->Repair(wide, T(0.1)), wide, false));

    const struct
    {
        // At radius 1 a missing 0.01 degrees is a gap of about 0.00017, which is closed to a full
        // turn in the same direction. Missing 10 degrees leave about 0.17, more than the tolerance
        // of 0.01, and the sweep stays.
        T radius, sweep, repaired;
    } circles[] = {{1, T(359.99), 360}, {1, T(-359.99), -360}, {1, 350, 350}, {1, -180, -180}};
    for (const auto& [radius, sweep, repaired] : circles)
    {
        const auto circle = this->Repair(this->Make(Arc({0, 0}, radius, 30, sweep)), T(0.01));
        EXPECT_EQ(dynamic_cast<const Arc&>(*circle.GetElements().front()).GetSweepAngle(), repaired);
    }
    // An arc of radius zero is dropped, which leaves an empty contour; an empty contour passes
    // through without an error.
    EXPECT_TRUE(this->Repair(this->Make(Arc({0, 0}, 0, 30, 350)), T(0.01)).GetElements().empty());
    EXPECT_TRUE(this->Repair({}, T(0.01)).GetElements().empty());
    EXPECT_MESSAGE(this->Repair(wide, 0), L"Can`t use zero or negative tolerance");
    EXPECT_MESSAGE(this->Repair(this->Make(Line(), kx2dPolyLine<T>({{0, 0}, {1, 1}})), 1), L"Not implemented");
}

TYPED_TEST(ContourRepairTest, TrimsArcsForNewEnds)
{
    using T = TypeParam;
    const kx2dArc<T> arc({0, 0}, 10, 0, 90);
    const T nothing = GeometryConstants<T>::relativeTolerance;
    const struct
    {
        kxTPoint2d<T> start, end;
        // The arc itself plus one more piece for each end that is clearly off. An end off by no
        // more than the relative tolerance is simply taken over, yet the result must start and end
        // exactly at the given points.
        std::size_t pieces;
    } cases[] = {
        {{10 + nothing, 0}, {0, 10}, 1},
        {{T(10.05), 0}, {0, 10}, 2},
        {{T(10.05), 0}, {0, T(9.95)}, 3},
    };
    for (const auto& [start, end, pieces] : cases)
    {
        const auto result = ReconnectArc(arc, start, end, T(0.1));
        EXPECT_EQ(result.size(), pieces);
        EXPECT_EQ(result.front()->GetStartPoint(), start);
        EXPECT_EQ(result.back()->GetEndPoint(), end);
    }
    // A full circle can't be given two ends.
    const kx2dArc<T> circle({0, 0}, 10, 0, 360);
    // Start moves along x and end along y, so the two points coincide only when both are zero. How
    // many pieces come back is left open; they have to join exactly.
    for (const T start : {T(0), nothing, T(0.05)})
        for (const T end : {T(0), nothing, T(0.05)})
        {
            kx2dContour<T> joined;
            for (const auto& piece : ReconnectArc(circle, {10 + start, 0}, {10, end}, T(0.1)))
                joined.AddGeometry(piece);
            EXPECT_TRUE(joined.IsContinuous(0));
            EXPECT_EQ(joined.GetStartPoint(), kxTPoint2d<T>(10 + start, 0));
            EXPECT_EQ(joined.GetEndPoint(), kxTPoint2d<T>(10, end));
        }
    // With its own ends an arc stays in one piece, even one only about 0.17 long.
    const kx2dArc<T> shortArc({0, 0}, 10, 0, 1);
    EXPECT_EQ(ReconnectArc(shortArc, shortArc.GetStartPoint(), shortArc.GetEndPoint(), T(0.1)).size(), 1u);

    // The angle is 2 * asin(chord / (2 * radius)): chord 2 at radius 1 gives 180 degrees and chord
    // 1 gives 60. A chord of 3 exceeds the diameter, so the call returns false and sets the angle
    // to 0.
    T angle;
    EXPECT_TRUE(ChordLengthToAngle(T(2), 1, angle));
    EXPECT_EQ(angle, 180);
    EXPECT_TRUE(ChordLengthToAngle(T(1), 1, angle));
    EXPECT_NEAR(angle, 60, 1e-4);
    EXPECT_FALSE(ChordLengthToAngle(T(3), 1, angle));
    EXPECT_EQ(angle, 0);
    EXPECT_MESSAGE(ChordLengthToAngle(T(1), 0, angle), L"Incorrect input parameters for chorde length calculation");
}

TYPED_TEST(ContourRepairTest, ReplacesOnlyFlatArcsByLines)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    int replaced = 0;
    for (int i = 0; i < 3000; ++i)
    {
        const T tolerance = T(0.1);
        kx2dContour<T> contour = make.Contour2d(3);
        // At radius 100 even the widest sweep of 3 degrees rises only 100 * (1 - cos 1.5°) = 0.034
        // above its chord, less than half the tolerance, so this arc is flat enough for a line.
        contour.AddGeometry(make.Share2d(kx2dArc<T>(make.Point2d(), 100, 20, T(make.random.Number(0, 3)))));
        kx2dContour<T> result;
        result = contour;
        ReplaceFlatArcsByLines(result, tolerance);
        // The bound is half the tolerance, stricter than for closing gaps.
        EXPECT_LE(GetMutualDeviation(contour, result), tolerance / 2);
        replaced += CountArcs(contour) - CountArcs(result);
    }
    // Without this count the test would also pass if no arc were ever replaced.
    EXPECT_GT(replaced, 500);
}
