/*
 * Checks whether one closed region lies inside another, for polygons, contours with arcs, sets
 * with holes and boxes, and how polylines are grouped by containment. Random shapes are judged a
 * second time by sampled points, and for polygons also by area, and both judgements must agree.
 * Fixed cases cover shared circles, touching boundaries, refused input and the order within
 * groups.
 */
#include "cadcam/contours/nesting/Containment.h"
#include "cadcam/contours/nesting/ContainmentGroups.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "support/Exceptions.h"
#include "support/LocateByTurns.h"
#include "support/RandomPolygons.h"
#include "support/StripAreas.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ContainmentTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContainmentTest, Precisions);

/// Whether samples of one boundary lie outside the other by more than the margin.
template <class Inner, class Outer>
bool IsSomeOut(const Inner& inner, const Outer& outer, int samples, double margin)
{
    // The outer boundary becomes a polygon of samples too, so the answer comes from point tests
    // alone and doesn't use the containment code being checked. A part of the inner boundary that
    // leaves between two samples goes unseen.
    const auto outline = Sample(outer, samples).points;
    const auto points = Sample(inner, samples).points;
    return std::any_of(points.begin(), points.end(),
                       [&](const auto& point)
                       { return LocateByTurns(point, outline, margin) == PointLocation::Outside; });
}

// The centre serves for both x and y: MakeSquare(3.5, 1) spans 3 to 4 on each axis. The first
// corner is repeated at the end, since an outer polygon has to be closed.
kx2dPolyLine<double> MakeSquare(double center, double size)
{
    const double low = center - size / 2, high = center + size / 2;
    return kx2dPolyLine<double>({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
}

/// Closed by a line where the arc doesn't.
kx2dContour<double> MakeDisc(const kx2dArc<double>& arc)
{
    kx2dContour<double> contour;
    contour.AddGeometry(RandomGeometry<double>::Share2d(arc));
    if (!contour.IsClosed())
        contour.AddGeometry(
            RandomGeometry<double>::Share2d(kx2dLine<double>(contour.GetEndPoint(), contour.GetStartPoint())));
    return contour;
}

} // namespace

TYPED_TEST(ContainmentTest, OfPolygonsLeavesNothingOutside)
{
    using T = TypeParam;
    const double margin = std::is_same_v<T, float> ? 2e-5 : 1e-10;
    // Indexed by the expected answer: 0 for outside, 1 for inside. The check after the loops makes
    // sure that both answers came up often, as a test that saw almost only one of them would prove
    // little.
    int counts[2] = {};
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 700; ++i)
        {
            const auto outer = MakeSimplePolygon(make, 8);
            const auto inner = MakeSimplePolygonNear(outer, make, 6);
            // The two checks complete each other: the area finds a part that sticks out between
            // samples, and the samples find one that is too thin to have a noticeable area.
            const bool isInside =
                MeasureByStrips<T>({outer}, {inner}).onlySecond < 1e-3 && !IsSomeOut(inner, outer, 50, margin);
            ++counts[isInside];
            ASSERT_EQ(IsPolygonInsidePolygon(outer, inner), isInside) << i;
            // The same outline with many more points along its sides. Splitting a side must not
            // change the answer, even where rounding puts the new points slightly off it.
            kx2dPolyLine<T> fine;
            for (const auto& point : Sample(inner, 50).points)
                AddPointIfDistinct(fine, {T(point.x), T(point.y)});
            ASSERT_EQ(IsPolygonInsidePolygon(outer, fine), isInside) << i;
            ASSERT_EQ(IsContourInsideContour(MakeContourFromPolyLine(outer),
                                             MakeContourFromPolyLine(RepeatCorners(inner, make.random))),
                      isInside)
                << i;
        }
    }
    EXPECT_GT(std::min(counts[0], counts[1]), 200);
}

TYPED_TEST(ContainmentTest, OfContoursLeavesNothingOutside)
{
    using T = TypeParam;
    const T rounding = std::is_same_v<T, float> ? T(8e-6) : T(8e-12);
    int counts[2] = {};
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(2, isOnGrid);
        for (int i = 0; i < 250; ++i)
        {
            const auto outer = MakeSimpleContourNear({}, make, 5);
            const auto inner = MakeSimpleContourNear(outer, make, 4);
            const auto points = Sample(inner, 500).points;
            const auto isSomeOut = [&](T margin)
            {
                return std::any_of(points.begin(), points.end(),
                                   [&](const auto& point) {
                                       return GetPointLocation(kxTPoint2d<T>(T(point.x), T(point.y)), outer, margin) ==
                                              PointLocation::Outside;
                                   });
            };
            const bool isInside = !isSomeOut(rounding);
            // Points that are out by more than the rounding but not by five times as much could be
            // judged either way. For double this is the band from 8e-12 to 4e-11, and such pairs
            // are skipped.
            if (!isInside && !isSomeOut(5 * rounding))
                continue;
            ++counts[isInside];
            ASSERT_EQ(IsContourInsideContour(outer, inner), isInside) << i;
            // A region counts as inside itself, so a shared boundary is allowed.
            ASSERT_TRUE(IsContourInsideContour(outer, outer)) << i;
        }
    }
    EXPECT_GT(std::min(counts[0], counts[1]), 50);
}

TEST(Containment, KnowsArcsOfOneCircle)
{
    using Arc = kx2dArc<double>;
    // The same circle with another start angle and the opposite direction. Neither may matter to
    // the answer.
    const auto disc = MakeDisc(Arc({0, 0}, 5, 30, 360)), turned = MakeDisc(Arc({0, 0}, 5, 120, -360));
    const auto upperHalf = MakeDisc(Arc({0, 0}, 5, 0, 180)), rightHalf = MakeDisc(Arc({0, 0}, 5, 270, 180));
    // Both small circles meet the large one only at (5, 0): 3 + 2 = 5 from within and 7 - 2 = 5
    // from outside. The first spans x from 1 to 5 and y from -2 to 2, so it fits the right half
    // but not the upper one.
    const auto touching = MakeDisc(Arc({3, 0}, 2, 0, 360)), outside = MakeDisc(Arc({7, 0}, 2, 180, 360));
    const struct
    {
        // These are references, so the contours named in the table must outlive it.
        const kx2dContour<double>&outer, &inner;
        bool isInside;
    } cases[] = {{disc, turned, true},          {disc, upperHalf, true},       {upperHalf, disc, false},
                 {upperHalf, rightHalf, false}, {rightHalf, upperHalf, false}, {disc, touching, true},
                 {touching, disc, false},       {disc, outside, false},        {rightHalf, touching, true},
                 {upperHalf, touching, false}};
    for (const auto& [outer, inner, isInside] : cases)
        EXPECT_EQ(IsContourInsideContour(outer, inner), isInside) << &outer - &disc << ' ' << &inner - &disc;
}

TEST(Containment, RefusesWhatBoundsNoRegion)
{
    using PolyLine = kx2dPolyLine<double>;
    using Contour = kx2dContour<double>;
    const PolyLine square = MakeSquare(0, 4), open({{0, 0}, {1, 0}, {1, 1}}), point({{1, 1}});
    const Contour closedContour = PolyLineToContour(square), openContour = PolyLineToContour(open);

    // An empty outer contour gives false before the inner one is looked at; otherwise the empty
    // inner contour would raise the error expected next.
    EXPECT_FALSE(IsContourInsideContour(Contour(), Contour()));
    EXPECT_MESSAGE(IsContourInsideContour(closedContour, Contour()),
                   L"IsContourInsideContour: empty inner contour isn't supported.");
    EXPECT_MESSAGE(IsContourInsideContour(openContour, openContour),
                   L"IsContourInsideContour: provided outer contour must be closed.");
    EXPECT_MESSAGE(IsContourInsideContour(closedContour, openContour),
                   L"IsContourInsideContour: provided inner contour must be closed.");

    // The expected text includes the qualified name of the throwing function, with the unnamed
    // namespace spelled as MSVC does. Renaming or moving that function changes the message.
    const misc::kxstring where = L"`anonymous-namespace'::IsPolygonInsidePolygonCalculate: IsPolygonInsidePolygon: ";
    EXPECT_FALSE(IsPolygonInsidePolygon(PolyLine(), PolyLine()));
    EXPECT_MESSAGE(IsPolygonInsidePolygon(square, PolyLine()), where + L"empty inner polygon isn't supported.");
    EXPECT_MESSAGE(IsPolygonInsidePolygon(open, square), where + L"provided outer polygon is open.");
    // Unlike a contour, an inner polygon may be open or a single point. An outer polygon of one
    // point is accepted as well, as its first and last points coincide, but it holds nothing
    // except that point.
    EXPECT_TRUE(IsPolygonInsidePolygon(square, open));
    EXPECT_TRUE(IsPolygonInsidePolygon(square, point));
    EXPECT_TRUE(IsPolygonInsidePolygon(point, point));
    EXPECT_FALSE(IsPolygonInsidePolygon(point, square));
}

TEST(Containment, OfSetsAllowsNoOuterBoundaryInTheInnerRegion)
{
    // A square from -5 to 5 with a hole from -2 to 2. The region is the band between the two
    // outlines.
    const std::vector frame{MakeSquare(0, 10), MakeSquare(0, 4)};
    const auto inFrame = std::vector{MakeSquare(3.5, 1)}, inHole = std::vector{MakeSquare(0, 1)};
    EXPECT_TRUE(IsPolygonSetInsidePolygonSet(frame, inFrame));
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(frame, inHole));
    // Its outline, from -3 to 3, runs wholly within the band, but it surrounds the hole. Testing
    // only the inner boundary would wrongly accept it.
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(frame, {MakeSquare(0, 6)}));
    // Equal sets are refused here, whereas IsContourInsideContour accepts a contour inside itself.
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(frame, frame));
    EXPECT_TRUE(AreStartPointsLocatedAs(inHole, frame, PointLocation::Outside));
    EXPECT_TRUE(AreStartPointsLocatedAs(frame, frame, PointLocation::OnBoundary));

    EXPECT_TRUE(IsPointInsidePolyLines(frame, {3, 0}, 0));
    // The point is on the edge of the hole. Boundary points count as inside even with a tolerance
    // of 0.
    EXPECT_TRUE(IsPointInsidePolyLines(frame, {2, 0}, 0));
    EXPECT_FALSE(IsPointInsidePolyLines(frame, {1, 0}, 0));
    EXPECT_FALSE(IsPointInsidePolyLines({}, kxTPoint2d<double>(1, 0), 0));

    const kx2dBoundingBox<double> box({0, 0}, {2, 2});
    EXPECT_TRUE(IsBoxInsideBox(box, box));
    // The first box is the one to be contained, the reverse of the polygon and contour functions,
    // which take the outer shape first. Here 2 by 2 doesn't fit into 2 by 1.
    EXPECT_FALSE(IsBoxInsideBox(box, kx2dBoundingBox<double>({0, 0}, {2, 1})));
    EXPECT_FALSE(IsBoxInsideBox(kx3dBoundingBox<double>({0, 0, 0}, {1, 1, 3}), {{0, 0, 0}, {2, 2, 2}}));
}

TEST(Containment, GroupsPolyLinesUnderTheOutermost)
{
    using Groups = std::vector<std::vector<kx2dPolyLine<double>>>;
    // The large square holds all the others. The middle one spans 0 to 4 and holds the small one,
    // 1.5 to 2.5, but not the one apart, -3.5 to -2.5.
    const auto large = MakeSquare(0, 10), middle = MakeSquare(2, 4), small = MakeSquare(2, 1),
               apart = MakeSquare(-3, 1);
    const struct
    {
        std::vector<kx2dPolyLine<double>> polyLines;
        Groups groups;
    } cases[] = {
        {{small, apart}, {{small}, {apart}}},
        {{small, large}, {{large, small}}},
        {{large, small, apart}, {{large, small, apart}}},
        {{small, apart, large}, {{large, small, apart}}},
        {{apart, small, middle}, {{apart}, {middle, small}}},
    };
    for (const auto& [polyLines, expected] : cases)
    {
        // A group that is there beforehand must be left alone, although its large square would
        // hold every polyline in the table. New groups are put after it.
        Groups groups{{large}};
        GroupByContainment(polyLines, groups);
        EXPECT_EQ(groups.front(), std::vector{large});
        groups.erase(groups.begin());
        EXPECT_EQ(groups, expected);
    }
}
