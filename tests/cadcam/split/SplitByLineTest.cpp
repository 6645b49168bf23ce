/*
 * Splits random and hand-made shapes at a directed line segment and checks what ends up on its
 * left and on its right. The fixture sends a splitter as a visitor through the shape; it fills two
 * contours, which the tests then measure. The first test checks that the pieces keep to their side
 * and together cover the shape, the second that they still chain up in the direction of travel,
 * and the third counts the pieces in borderline cases.
 */
#include "cadcam/split/SplitByLine.h"
#include "cadcam/split/kx2dContourSplit.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace intersect;

namespace
{

template <class T>
class SplitByLineTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;

    struct Sides
    {
        kx2dContour<T> left, right;
    };
    // The default matters to the random tests: a shape that lies on the segment goes to the right
    // once, so the lengths still add up. SKIP would lose it and TO_BOTH would count it twice.
    static Sides Split(const kx2dGeometry<T>& geometry, const Line& segment,
                       ImpossibleSplitOption option = ImpossibleSplitOption::TO_RIGHT)
    {
        Sides sides;
        kx2dContourSplit<T> splitter(&sides.left, &sides.right, segment, option);
        geometry.AcceptConstVisitor(splitter);
        return sides;
    }

    /// How far the samples of the pieces reach over to the wrong side, signed positive to the right.
    static double GetReach(const kx2dContour<T>& pieces, const Line& segment, double sign)
    {
        // Measured in double for float shapes too, so that the check adds no float rounding of its
        // own.
        const kxTPoint2d<double> start(segment.GetStartPoint().x, segment.GetStartPoint().y);
        const kxTPoint2d<double> end(segment.GetEndPoint().x, segment.GetEndPoint().y);
        double reach = 0;
        // The cross product divided by the segment's length is the distance from its line. For the
        // segment (0, -1) to (0, 1) and the sample (0.5, 0) that is (0.5 * 2 - 1 * 0) / 2 = 0.5,
        // so half a unit to the right. The reach starts at 0, so a side without pieces passes.
        for (const auto& sample : Sample(pieces, 20).points)
            reach = std::max(reach, sign * CrossProduct(sample - start, end - start) / (end - start).Length());
        return reach;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SplitByLineTest, Precisions);

} // namespace

TYPED_TEST(SplitByLineTest, SortsTheWholeShapeByTheSideOfALongSegment)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const kxTPoint2d<T> point = make.Point2d(), way = make.Point2d();
            // A zero direction has no length to divide by below.
            if (way == kxTPoint2d<T>())
                continue;
            // It passes everything by far.
            const kx2dLine<T> segment(point - way * (100 / way.Length()), point + way * (100 / way.Length()));
            kx2dContour<T> contour = make.Contour2d(3);
            contour.AddGeometry(make.Share2d(make.PolyLine2d(3)));
            const auto [left, right] = this->Split(contour, segment);

            const double rounding = GetRounding<T>(200);
            EXPECT_NEAR(left.GetLength() + right.GetLength(), contour.GetLength(), rounding);
            // A touch that isn't deeper than this counts as none.
            const double touch = 1e-6 + rounding;
            EXPECT_LE(this->GetReach(left, segment, 1), touch);
            EXPECT_LE(this->GetReach(right, segment, -1), touch);
            // Equal lengths wouldn't show a piece that has moved, so the joined pieces are
            // compared with the shape itself as well.
            kx2dContour<T> all;
            all = left;
            all.AppendContour(right);
            EXPECT_LE(GetDeviation(contour, all, 5), rounding);
        }
    }
}

TYPED_TEST(SplitByLineTest, CutsInTheDirectionOfTravelIntoPiecesThatMeet)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    int cut = 0;
    for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const kx2dLine<T> segment = make.Line2d();
        const auto whole = i % 2 ? make.Share2d(make.Line2d()) : make.Share2d(make.Arc2d());
        const auto sides = this->Split(*whole, segment);
        std::vector<kxTPoint2d<T>> starts, ends;
        T length = 0;
        for (const kx2dContour<T>* contour : {&sides.left, &sides.right})
            for (const auto& piece : contour->GetElements())
            {
                // The pieces come sorted by side and not in the order of travel, so the chain has
                // to be found again from their ends.
                starts.push_back(piece->GetStartPoint());
                ends.push_back(piece->GetEndPoint());
                length += piece->GetLength();
            }
        cut += starts.size() > 1;
        EXPECT_NEAR(length, whole->GetLength(), GetRounding<T>(100));
        // Every end but the last starts another piece.
        std::erase_if(starts, [&](const auto& start) { return std::ranges::count(ends, start) == 1; });
        // Pieces A to B and B to C have the starts A, B and the ends B, C: B drops out and A is
        // left. A gap between two pieces would leave a second start. This has to hold before
        // front() is called.
        ASSERT_EQ(starts.size(), 1u);
        EXPECT_EQ(starts.front(), whole->GetStartPoint());
        EXPECT_EQ(std::ranges::count(ends, whole->GetEndPoint()), 1);
    }
    // Keeps the test from passing on shapes that the segment misses: more than 700 of the 5000
    // have to be cut.
    EXPECT_GT(cut, 700);
}

TYPED_TEST(SplitByLineTest, CountsTouchesCrossingsAndLinesOnTheSegment)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    // The segment points up the y axis, so left is x < 0 and right is x > 0.
    const Line up({0, -1}, {0, 1});
    const auto share = [](const auto& geometry) { return RandomGeometry<T>::Share2d(geometry); };
    // The arcs take a centre, a radius, a start angle and a sweep in degrees. The one from 95 with
    // a sweep of 358 ends at 453: left up to 270, right up to 450, then left again for 3 degrees,
    // which makes two pieces and one. A full circle that starts at 0 gives one piece on the right,
    // although its start lies in the middle of that half.
    const struct
    {
        const char* name;
        misc::kxAutoPointer<kx2dGeometry<T>> geometry;
        std::size_t left, right;
    } cases[] = {
        {"across", share(Line({-1, 0}, {1, 0})), 1, 1},
        {"beyond the segment's end", share(Line({-1, 5}, {1, 5})), 1, 0},
        {"from next to the segment", share(Line({T(-5e-7), 0}, {1, 0})), 0, 1},
        {"parallel", share(Line({1, 0}, {1, 1})), 0, 1},
        {"tangent circle", share(Arc({1, 0}, 1, 0, 360)), 0, 1},
        {"tangent arc", share(Arc({-1, 0}, 1, -90 + 360, 180)), 1, 0},
        {"circle on the axis", share(Arc({0, 0}, T(0.5), 0, 360)), 1, 1},
        {"circle that starts on the axis", share(Arc({0, 0}, T(0.5), 90, 360)), 1, 1},
        {"half circle beside the axis", share(Arc({0, 0}, T(0.5), 270, 180)), 0, 1},
        {"from the axis round to the other side", share(Arc({0, 0}, T(0.5), 90, -270)), 1, 1},
        {"crossed once", share(Arc({0, 0}, T(0.5), 170, 200)), 1, 1},
        {"crossed twice", share(Arc({0, 0}, T(0.5), 95, 358)), 2, 1},
    };
    for (const auto& [name, geometry, left, right] : cases)
    {
        // With THROW a case also fails if the splitter takes it for a shape on the segment, which
        // a mere touch must not be.
        const auto sides = this->Split(*geometry, up, ImpossibleSplitOption::THROW);
        EXPECT_EQ(sides.left.GetElements().size(), left) << name;
        EXPECT_EQ(sides.right.GetElements().size(), right) << name;
    }

    using enum ImpossibleSplitOption;
    const std::tuple<ImpossibleSplitOption, std::size_t, std::size_t> options[] = {
        {TO_LEFT, 1, 0}, {TO_RIGHT, 0, 1}, {TO_BOTH, 1, 1}, {SKIP, 0, 0}};
    // The second line lies beyond the segment's end at y = 1 but on the same axis, and is treated
    // like the first, which lies on the segment.
    for (const Line& line : {Line({0, 0}, {0, T(0.5)}), Line({0, 5}, {0, 6})})
    {
        for (const auto& [option, left, right] : options)
        {
            const auto sides = this->Split(line, up, option);
            EXPECT_EQ(sides.left.GetElements().size(), left);
            EXPECT_EQ(sides.right.GetElements().size(), right);
        }
        EXPECT_MESSAGE(this->Split(line, up, THROW), L"Split geoemtry impossible");
        // The value 7 is no enumerator and must be refused, not taken for one of the options.
        EXPECT_MESSAGE(this->Split(line, up, ImpossibleSplitOption(7)), L"Unknown type of impossible split option");
    }
    EXPECT_MESSAGE(this->Split(kx2dPoint<T>(), up), L"Unable to split a point");
    EXPECT_TRUE(this->Split(kx2dPolyLine<T>({{0, 0}}), up).left.GetElements().empty());
}
