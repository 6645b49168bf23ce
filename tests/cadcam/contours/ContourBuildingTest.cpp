/*
 * Checks the functions that join, close, reverse, box, sort, flatten and convert contours. What
 * they share is the rule that joints stay tight: a small gap is closed by moving ends, a wider one
 * by an added line, and IsContinuous(0) or IsClosed confirms it. Random contours test this along
 * with the deviation from the source, and fixed cases fix the element counts, limits and errors.
 */
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/nesting/ContourSelection.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ContourBuildingTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;

    /// The largest gap that closes by moving ends.
    static T GetSnapDistance() { return std::sqrt(GeometryConstants<T>::relativeTolerance); }

    template <class... Geometries>
    static kx2dContour<T> Make(const Geometries&... geometries)
    {
        kx2dContour<T> contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourBuildingTest, Precisions);

// A curve of a kind the library doesn't know, used to reach the errors for unsupported geometry.
// The start and end points are corners of the stored box because the interface returns references,
// which need an object that lives on.
template <class T>
class TestCurve : public kx2dCurve<T>
{
public:
    const kx2dBoundingBox<T>& GetBoundingBox() const override { return m_box; }
    const kxTPoint2d<T>& GetStartPoint() const override { return m_box.min; }
    const kxTPoint2d<T>& GetEndPoint() const override { return m_box.max; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override { return 0; }

private:
    kx2dBoundingBox<T> m_box;
};

} // namespace

TYPED_TEST(ContourBuildingTest, ClosesContoursAndAppendsOthersWithoutMovingThem)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        int snapped = 0;
        for (int i = 0; i < 3000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const kx2dContour<T> first = make.Contour2d(make.random.Integer(1, 4));
            kx2dContour<T> second;
            // Odd rounds leave a gap below the snap distance, so the ends should be moved
            // together. Even rounds draw from 0 to 1, where nearly every gap needs a connecting
            // line.
            const T gap = i % 2 ? this->GetSnapDistance() * T(make.random.Number(0, 0.9)) : T(make.random.Number(0, 1));
            const double angle = make.random.Number(0, 7);
            second.AddGeometry(make.Share2d(
                make.Arc2dFrom(first.GetEndPoint() + gap * kxTPoint2d<T>(T(std::cos(angle)), T(std::sin(angle))))));
            if (first.GetLength() == 0 || second.GetLength() == 0)
                continue;
            // Kept to show at the end that moving ends inside the joined contour didn't change the
            // contour it was assigned from.
            const kx2dContour<T> untouched(first);
            kx2dContour<T> joined;
            joined = first;
            AppendContour(joined, second);
            // The second contour has one element. This count therefore means that the gap was
            // snapped; one element more means that a line was put in between.
            const std::size_t all = first.GetElements().size() + 1;
            snapped += joined.GetElements().size() == all;
            EXPECT_TRUE(joined.IsContinuous(0));
            EXPECT_LE(joined.GetElements().size(), all + 1);

            CloseContour(joined);
            EXPECT_TRUE(joined.IsClosed());
            // Ends can move twice, once on appending and once on closing, so the bound allows
            // several snap distances besides rounding.
            const double allowed = 4 * this->GetSnapDistance() + GetRounding<T>(20);
            EXPECT_LE(GetDeviation(first, joined), allowed);
            EXPECT_LE(GetDeviation(second, joined), allowed);
            EXPECT_TRUE(kxIsEqual::IsEqual<T>(first, untouched, false));
        }
        // Half of the 3000 rounds have a small gap. Requiring 900 leaves room for skipped rounds
        // and for ends that can't be moved.
        EXPECT_GT(snapped, 900);
    }
}

TYPED_TEST(ContourBuildingTest, MovesBothEndsOntoTheMiddleOfASmallGap)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    const T gap = this->GetSnapDistance() / 2;
    auto triangle = this->Make(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 1}), Line({1, 1}, {gap, 0}));
    CloseContour(triangle);
    EXPECT_EQ(triangle.GetElements().size(), 3u);
    // The ends were at 0 and gap, and each moves half the way.
    EXPECT_EQ(triangle.GetStartPoint(), kxTPoint2d<T>(gap / 2, 0));
    EXPECT_TRUE(triangle.IsClosed());

    // The gap is now ten halves, or five times the snap distance. It is bridged by a fourth
    // element and the original ends stay in place.
    auto wide = this->Make(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 1}), Line({1, 1}, {10 * gap, 0}));
    CloseContour(wide);
    EXPECT_EQ(wide.GetElements().size(), 4u);
    EXPECT_NEAR(wide.GetElements().back()->GetLength(), 10 * gap, GetRounding<T>(1));

    // All but closed already: a clockwise circle whose ends miss each other by a little.
    const T missing = T(gap * 180 / std::numbers::pi / 5);
    auto circle = this->Make(Arc({0, 0}, 5, 30, missing - 360));
    CloseContour(circle);
    ASSERT_EQ(circle.GetElements().size(), 1u);
    const auto& arc = dynamic_cast<const Arc&>(*circle.GetElements().front());
    // Closing has to complete the turn. Ends that coincide could just as well mean a sweep of 0,
    // so the direction and the full angle are checked.
    EXPECT_EQ(arc.GetSweepAngle(), -360);
    EXPECT_NEAR(arc.GetRadius(), 5, 2 * gap);

    // Its end can't be moved away from the centre without tearing the circle open.
    auto ring = this->Make(Arc({0, 0}, 5, 0, 360));
    AppendContour(ring, this->Make(Line({5 + gap, 0}, {9, 0})));
    // The circle, a short connecting line and the appended line. The gap is below the snap
    // distance, yet it is bridged rather than snapped.
    EXPECT_EQ(ring.GetElements().size(), 3u);
    EXPECT_NEAR(ring.GetElements().front()->GetLength(), 10 * std::numbers::pi, 1e-4);
    EXPECT_TRUE(ring.IsContinuous(0));
}

TYPED_TEST(ContourBuildingTest, AppendsElementsThatStartWhereTheContourEnds)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    // Below the tolerance, so points this far apart count as the same place, although their
    // coordinates differ.
    const T nothing = GeometryConstants<T>::relativeTolerance / 2;
    const auto share = [](const auto& geometry) { return RandomGeometry<T>::Share2d(geometry); };
    for (const bool clockwise : {false, true})
    {
        const T turn = clockwise ? -1 : 1;
        kx2dContour<T> contour;
        const auto first = share(Line({0, -1}, {1, nothing}));
        AppendJoined(first, contour);
        // Into an empty contour the element goes as it is: the same object, not an adjusted copy.
        EXPECT_EQ(contour.GetElements().front(), first);
        AppendJoined(share(Arc({0, 0}, 1, 0, 360 * turn)), contour);
        // The circle was given with its start at (1, 0). It must take over the exact end of the
        // line before it, and the tiny shift must not shrink its full turn to almost nothing.
        EXPECT_EQ(contour.GetElements().back()->GetStartPoint(), kxTPoint2d<T>(1, nothing));
        EXPECT_NEAR(contour.GetElements().back()->GetLength(), 2 * std::numbers::pi, 1e-4);
        // So short that rounding puts its ends in the wrong order.
        AppendJoined(share(Arc({0, 0}, 1, 0, nothing * turn)), contour);
        // The opposite danger to the circle above: a tiny arc whose ends change places could come
        // out as a full turn.
        EXPECT_NEAR(contour.GetElements().back()->GetLength(), 0, 1e-5);
        AppendJoined(share(Arc({0, 0}, 1, 0, 270 * turn)), contour);
        // The arc of 270 degrees ends at (0, -1) counterclockwise and at (0, 1) clockwise, which
        // is (0, -turn). The line then returns to the start at (0, -1), missing it by less than
        // the tolerance.
        AppendJoined(share(Line({0, -turn}, {nothing, -1})), contour);
        EXPECT_TRUE(contour.IsClosed());
        EXPECT_EQ(contour.GetElements().size(), 5u);
    }
    auto contour = this->Make(Line({0, 0}, {5, 5}));
    // The contour ends about 7.07 from the arc's centre, but the radius is 1. Moving the start
    // that far leaves no valid arc.
    EXPECT_MESSAGE(AppendJoined(share(Arc({0, 0}, 1, 0, 90)), contour),
                   L"Provided start/end points to Arc constructor are in different distance from center.");
    EXPECT_MESSAGE(AppendJoined(share(kx2dPolyLine<T>({{5, 5}, {0, 0}})), contour), L"Not implemented");
    // Neither failed call may leave part of an element behind.
    EXPECT_EQ(contour.GetElements().size(), 1u);
}

TYPED_TEST(ContourBuildingTest, RunsBackTheWayItCame)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, true);
    for (int i = 0; i < 500; ++i)
    {
        const kx2dContour<T> contour = make.Contour2d(3);
        kx2dContour<T> closed;
        closed = contour;
        CloseWithReversedCopy(closed);
        EXPECT_TRUE(closed.IsClosed());
        // A closed contour is left as it is, with 3 elements. An open one gets its 3 elements
        // again in reverse, which makes 6 and brings it back to its start.
        EXPECT_EQ(closed.GetElements().size(), contour.IsClosed() ? 3u : 6u);
        EXPECT_EQ(closed.GetStartPoint(), contour.GetStartPoint());
    }
    const T nothing = GeometryConstants<T>::relativeTolerance / 2;
    const struct
    {
        kx2dPolyLine<T> open, closed;
    } cases[] = {
        {kx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}}), kx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}, {1, 0}, {0, 0}})},
        {kx2dPolyLine<T>({{0, 0}, {1, 0}, {0, 0}}), kx2dPolyLine<T>({{0, 0}, {1, 0}, {0, 0}})},
        {kx2dPolyLine<T>({{0, 0}, {nothing, 0}}), kx2dPolyLine<T>({{0, 0}, {nothing, 0}, {0, 0}})},
    };
    for (const auto& [open, closed] : cases)
    {
        kx2dPolyLine<T> polyLine = open;
        CloseWithReversedCopy(polyLine);
        EXPECT_EQ(polyLine, closed);
    }
    // NaN is not equal to itself, so a single such point doesn't even match itself as first and
    // last point. It must not be taken for an open line and grow.
    kx2dPolyLine<T> nowhere({{std::numeric_limits<T>::quiet_NaN(), 0}});
    CloseWithReversedCopy(nowhere);
    EXPECT_EQ(nowhere.GetPoints().size(), 1u);
    std::vector contours{make.Contour2d(2)};
    const kxTPoint2d<T> start = contours[0].GetStartPoint();
    ReverseContours(contours);
    EXPECT_EQ(contours[0].GetEndPoint(), start);
}

TYPED_TEST(ContourBuildingTest, DrawsABoxAroundASet)
{
    using T = TypeParam;
    std::vector polyLines{kx2dPolyLine<T>({{0, 0}, {1, 0}}), kx2dPolyLine<T>({{0, 1}, {1, 1}})};
    std::vector contours{MakeContourFromPolyLine(polyLines[0]), MakeContourFromPolyLine(polyLines[1])};
    AddBox(polyLines, T(1));
    AddBox(contours, T(1));
    // The two lines together span 0 to 1 on both axes, and the margin of 1 widens this to -1 to 2.
    // The outline starts at the lower left corner and runs clockwise.
    const kx2dPolyLine<T> border({{-1, -1}, {-1, 2}, {2, 2}, {2, -1}, {-1, -1}});
    EXPECT_EQ(polyLines.back(), border);
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(contours.back(), MakeContourFromPolyLine(border), false));
    // The set now spans -1 to 2. Shrinking it by 5 would put the lower side at 4 and the upper at
    // -3, so nothing is left and an empty contour is added.
    AddBox(contours, T(-5));
    EXPECT_TRUE(contours.back().GetElements().empty());
    std::vector<kx2dContour<T>> none;
    EXPECT_MESSAGE(AddBox(none, T(1)), L"cadcam::kx2dContourUtils::AddBox: Can't add box to empty contour vector.");
}

TYPED_TEST(ContourBuildingTest, SortsContoursByWhetherTheyAreClosed)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    std::vector<kx2dContour<T>> contours;
    for (int i = 0; i < 6; ++i)
    {
        contours.push_back(make.Contour2d(2));
        if (i % 3 == 0)
            CloseContour(contours.back());
    }
    const std::vector all = contours;
    std::vector<kx2dContour<T>> closed;
    // The source is also the target for the open contours, so it must be read fully before it is
    // overwritten. Contours 0 and 3 were closed, which leaves 1, 2, 4 and 5 in their old order.
    SeparateOpenAndClosed(contours, contours, closed);
    ASSERT_EQ(contours.size(), 4u);
    ASSERT_EQ(closed.size(), 2u);
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(closed[1], all[3], false));
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(contours[3], all[5], false));
    contours.emplace_back();
    EXPECT_CODE(SeparateOpenAndClosed(contours, contours, closed), 2190);
    // The empty contour is refused without adding anything to the closed ones.
    EXPECT_EQ(closed.size(), 2u);
}

TYPED_TEST(ContourBuildingTest, FlattensAndConvertsWithoutOpeningJoints)
{
    using T = TypeParam;
    using Other = std::conditional_t<std::is_same_v<T, float>, double, float>;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 1000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            kx2dContour<T> contour = make.Contour2d(2);
            contour.AddGeometry(make.Share2d(kx2dPolyLine<T>({contour.GetEndPoint(), {1, 2}, {3, 4}})));
            kx2dContour<T> nested = make.Contour2d(1);
            nested.AddGeometry(make.Share2d(kx2dLine<T>(nested.GetEndPoint(), contour.GetStartPoint())));
            // Nested two levels deep: an arc or line, a connecting line, then a contour of two
            // elements and a polyline with two sides. Flattened, this gives 1 + 1 + 2 + 2 = 6
            // elements.
            nested.AddGeometry(make.Share2d(contour));

            const kx2dContour<T> flat = FlattenContour<T>(nested);
            EXPECT_EQ(flat.GetElements().size(), 6u);
            EXPECT_TRUE(flat.IsContinuous(0));
            EXPECT_LE(GetMutualDeviation(flat, nested, 5), GetRounding<T>(20));

            const kx2dContour<Other> converted = ConvertContourType<T, Other>(nested);
            EXPECT_TRUE(converted.IsContinuous(0));
            // One of the two types is float whichever way the conversion goes, so float rounding
            // sets the bound, even after the return to double.
            EXPECT_LE(GetMutualDeviation(converted, nested, 5), GetRounding<float>(20));
            const kx2dContour<T> back = ConvertContourType<Other, T>(converted);
            EXPECT_LE(GetMutualDeviation(back, nested, 5), GetRounding<float>(20));
            EXPECT_NEAR(back.GetLength(), flat.GetLength(), GetRounding<float>(100));
        }
    }
    const kx2dPoint<T> point(1, 2);
    EXPECT_EQ(FlattenContour(point).GetStartPoint(), kxTPoint2d<T>(1, 2));
    EXPECT_MESSAGE(FlattenContour(TestCurve<T>()),
                   L"Contour flattening is not implemented for abstract kx2dCurve segments.");
    EXPECT_MESSAGE((ConvertContourType<T, Other>(TestCurve<T>())),
                   L"Type conversion of abstract kx2dCurve is not implemented.");
}
