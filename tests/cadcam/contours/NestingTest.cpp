/*
 * Checks how closed outlines are sorted by what lies inside what, and what is built on that:
 * selection by depth, grouping, orientation and regions with holes. An outline's parent is the
 * smallest one around it, and one without a container is its own parent; depths, roots and
 * children follow from these indices. Random nests are compared with a direct search over all
 * pairs, while concentric squares give results that can be read from their signed areas, where
 * positive means counter-clockwise.
 */
#include "cadcam/contours/nesting/ContourOrientation.h"
#include "cadcam/contours/nesting/ContourSelection.h"
#include "cadcam/contours/nesting/MultipleClosedPolyLines.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Exceptions.h"
#include "support/RandomPolygons.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class NestingTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(NestingTest, Precisions);

using PolyLine = kx2dPolyLine<double>;
using PolyLines = std::vector<PolyLine>;

// The centre is (center, center). The first point is repeated to close the outline, which runs
// counter-clockwise, so its signed area is +size * size.
PolyLine MakeSquare(double center, double size)
{
    const double low = center - size / 2, high = center + size / 2;
    return PolyLine({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
}

/// By the area, in which no two differ.
std::vector<double> GetAreas(const PolyLines& polyLines)
{
    std::vector<double> areas;
    for (const PolyLine& polyLine : polyLines)
        areas.push_back(GetSignedArea(polyLine));
    return areas;
}
std::vector<std::vector<double>> GetAreas(const std::vector<PolyLines>& groups)
{
    std::vector<std::vector<double>> areas;
    for (const PolyLines& group : groups)
        areas.push_back(GetAreas(group));
    return areas;
}

} // namespace

TYPED_TEST(NestingTest, FollowsTheSmallestContainer)
{
    using T = TypeParam;
    std::size_t deepest = 0;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 300; ++i)
        {
            const auto polygons = MakeNestedPolygons(make, 20, isOnGrid);
            const Indices parents = GetNestingParents(polygons, false);
            const Indices depths = GetInclusionNumbers(PolyLinesToContours(polygons), false);
            for (std::size_t k = 0; k < polygons.size(); ++k)
            {
                // As long as smallest == k no container has been found, which is also how
                // GetNestingParents marks an outermost polygon. Every container adds one to the
                // depth, and the one with the least area is the direct parent.
                std::size_t depth = 0, smallest = k;
                for (std::size_t other = 0; other < polygons.size(); ++other)
                {
                    if (other == k || GetRelation(polygons[k], polygons[other]) != Relation::Inside)
                        continue;
                    ++depth;
                    if (smallest == k || GetArea(polygons[other]) < GetArea(polygons[smallest]))
                        smallest = other;
                }
                ASSERT_EQ(depths[k], depth) << i;
                ASSERT_EQ(parents[k], smallest) << i;
                deepest = std::max(deepest, depth);
            }

            // Outermost polygons keep their way, and all others run against the one around them.
            auto oriented = polygons;
            OrientNestedContours(oriented);
            for (std::size_t k = 0; k < polygons.size(); ++k)
                ASSERT_EQ(IsCounterClockwise(oriented[k]), parents[k] == k ? IsCounterClockwise(polygons[k])
                                                                           : !IsCounterClockwise(oriented[parents[k]]));

            double area = 0;
            // Groups of two depths hold an outline and the holes directly in it, so no inclusion
            // number exceeds 1. Outer outlines come back clockwise. The areas of the regions must
            // add up to what the separate strip measurement finds.
            for (const auto& region : BuildMultipleClosedPolyLines(polygons, 2, false))
            {
                ASSERT_LE(region.GetMaxInclusionNumber(), 1u);
                ASSERT_LE(GetSignedArea(region.GetOuter()), 0);
                area += GetArea(region);
            }
            ASSERT_NEAR(area, MeasureByStrips(polygons).onlyFirst, 1e-3);
        }
    }
    EXPECT_GE(deepest, 3u);
}

TEST(Nesting, GivesDepthsRootsAndChildren)
{
    // 0 lies in 1 and 1 in 2, which is its own parent and so the root of all.
    Indices parents{1, 2, 2}, depths = GetNestingDepths(parents);
    EXPECT_EQ(depths, (Indices{2, 1, 0}));
    EXPECT_EQ(GetNestingRoots(parents), (Indices{2, 2, 2}));
    EXPECT_EQ(GetNestingChildren(parents), (std::vector<Indices>{{}, {0}, {1}}));
    // A limit of 0 changes nothing. The limit of 2 below takes depths modulo 2: the depth of 2
    // becomes 0 and that outline its own parent, while the one at depth 1 stays with its parent.
    ReduceNestingDepths(0, parents, depths);
    EXPECT_EQ(depths, (Indices{2, 1, 0}));
    ReduceNestingDepths(2, parents, depths);
    EXPECT_EQ(depths, (Indices{0, 1, 0}));
    EXPECT_EQ(parents, (Indices{0, 2, 2}));

    const PolyLine square = MakeSquare(0, 1);
    // Equal outlines are nested in the order of their indices, the first one innermost, so they
    // can't contain each other in a circle.
    EXPECT_EQ(GetNestingParents(PolyLines{square, square, square}, false), (Indices{1, 2, 2}));
    EXPECT_TRUE(GetNestingParents(PolyLines(), true).empty());
}

TEST(Nesting, RefusesWhatIsNotProperlyNested)
{
    // The squares span -2 to 2, 1 to 3 and 0 to 2, so the second crosses the first and the third
    // touches it from inside at two sides.
    const PolyLine square = MakeSquare(0, 4), crossing = MakeSquare(2, 2), touching = MakeSquare(1, 2);
    const PolyLine open({{0, 0}, {1, 0}, {1, 1}}), eight({{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}});
    const auto check = [](const PolyLine& outer, const PolyLine& inner)
    {
        CheckOuterAndInnerContour(outer, inner);
        CheckOuterAndInnerContour(PolyLineToContour(outer), PolyLineToContour(inner));
    };
    EXPECT_MESSAGE(check(open, open), L"Outer contour must be closed.");
    EXPECT_MESSAGE(check(square, open), L"Inner contour must be closed.");
    EXPECT_MESSAGE(check(square, crossing), L"Contours must not have intersection.");
    // In check the polyline overload throws first, so the contour overload needs a call of its own
    // here.
    EXPECT_MESSAGE(CheckOuterAndInnerContour(PolyLineToContour(square), PolyLineToContour(crossing)),
                   L"Contours must not have intersection.");
    check(square, touching);
    check(square, MakeSquare(9, 1));
    // An empty inner outline is accepted even though the outer one is open.
    check(open, PolyLine());

    EXPECT_MESSAGE(GetNestingParents(PolyLines{square, eight}, true),
                   L"Input polygon must not have selfintersections.");
    EXPECT_MESSAGE(GetNestingParents(PolyLines{square, crossing}, true), L"Contours must not have intersection.");
    EXPECT_CODE(GetNestingParents(PolyLines{square, open}, false), 2192);

    const PolyLines holes{MakeSquare(0, 9), touching, crossing};
    // With a common parent, the second and third overlap between 1 and 2 and are refused. As their
    // own parents they are outermost, and those aren't compared.
    EXPECT_MESSAGE(CheckNoCommonArea(holes, {0, 0, 0}), L"Contours must not have common area.");
    EXPECT_NO_THROW(CheckNoCommonArea(holes, {0, 1, 2}));
}

TEST(Nesting, SelectsAndGroupsByDepth)
{
    // From the inside out the depths are 3, 2, 1 and 0. Even depths count as outer (areas 4 and
    // 16), odd ones as inner (1 and 9).
    const PolyLines nest{MakeSquare(0, 1), MakeSquare(0, 2), MakeSquare(0, 3), MakeSquare(0, 4)};
    const auto areas = [](const PolyLines& selected) { return GetAreas(selected); };
    using Areas = std::vector<double>;
    EXPECT_EQ(areas(GetOuterContours(nest)), (Areas{4, 16}));
    EXPECT_EQ(areas(GetInnerContours(nest)), (Areas{1, 9}));
    EXPECT_EQ(areas(GetNestedContours(nest)), (Areas{1, 4, 9}));
    EXPECT_EQ(areas(GetTopLevelContours(nest)), (Areas{16}));
    EXPECT_EQ(areas(GetInnerContours(nest, {0, 1, 0, 0})), (Areas{4}));

    std::vector<Indices> indices;
    // Depths 0 and 1 form one group, 2 and 3 the next. A size of 0 stands for no limit and keeps
    // the nest whole.
    EXPECT_EQ(GetAreas(GroupByNesting(nest, 2, indices, true)), (std::vector<Areas>{{1, 4}, {9, 16}}));
    EXPECT_EQ(indices, (std::vector<Indices>{{0, 1}, {2, 3}}));
    EXPECT_EQ(GetAreas(GroupByNesting(nest, 0, false)), (std::vector<Areas>{{1, 4, 9, 16}}));
    EXPECT_EQ(GroupByNesting(nest, 1, false).size(), 4u);
    EXPECT_TRUE(GroupByNesting(PolyLines(), 2, true).empty());
    // The outermost outline is left out and depths are counted again from the one below it, which
    // pairs 9 with 4 and leaves 1 alone.
    EXPECT_EQ(GetAreas(GroupNestedContours(nest)), (std::vector<Areas>{{1}, {4, 9}}));

    const PolyLine open({{0, 0}, {1, 0}});
    const auto contours = PolyLinesToContours(PolyLines{nest[0], open, nest[1]});
    EXPECT_EQ(GetClosedContours(contours).size(), 2u);
    EXPECT_EQ(GetOpenContours(contours).size(), 1u);
}

TEST(Orientation, TurnsHolesAgainstWhatIsAroundThem)
{
    const PolyLines nest{MakeSquare(0, 1), MakeSquare(0, 2), MakeSquare(0, 3)};
    const PolyLine open({{0, 0}, {1, 0}});
    PolyLines polyLines = nest;
    // With true the outermost outline turns clockwise and the direction alternates with depth,
    // giving -9, 4 and -1. Depths of 0 for all, as below, turn them all the same way.
    SetNestedOrientation(polyLines, true);
    EXPECT_EQ(GetAreas(polyLines), (std::vector<double>{-1, 4, -9}));
    SetNestedOrientation(polyLines, false, {0, 0, 0});
    EXPECT_EQ(GetAreas(polyLines), (std::vector<double>{1, 4, 9}));

    auto contours = PolyLinesToContours(PolyLines{nest[0], open, nest[1]});
    SetClosedOrientation(contours, true);
    EXPECT_TRUE(IsCounterClockwise(contours[0]));
    EXPECT_FALSE(IsCounterClockwise(contours[2]));
    EXPECT_EQ(contours[1].GetEndPoint(), open.GetEndPoint());

    auto unoriented = PolyLinesToContours(PolyLines{nest[0], open});
    EXPECT_MESSAGE(SetNestedOrientation(unoriented, true, {0, 0}), L"Can't orient open contour.");
    // The flag would have turned this square clockwise; the open contour is noticed before the
    // square is changed.
    EXPECT_TRUE(IsCounterClockwise(unoriented[0]));
    unoriented.emplace_back();
    EXPECT_CODE(OrientNestedContours(unoriented), 2190);
}

TEST(Orientation, KnowsWhichWaySmallAndFlatContoursTurn)
{
    using Arc = kx2dArc<double>;
    using Line = kx2dLine<double>;
    const auto make = [](auto... elements)
    {
        kx2dContour<double> contour;
        (contour.AddGeometry(RandomGeometry<double>::Share2d(elements)), ...);
        return contour;
    };
    // Stands out from its chord by just 100 * (1 - cos 0.5 degrees) = 0.0038.
    const Arc flat({0, 100}, 100, 269.5, 1);
    const kx2dContour<double> contours[] = {make(Arc({0, 0}, 0.001, 0, 360)),
                                            make(flat, Line(flat.GetEndPoint(), flat.GetStartPoint())),
                                            make(Line({0, 0}, {1, 0}), kx2dPolyLine<double>({{1, 0}, {1, 1}, {0, 0}})),
                                            make(Line({0, 0}, {1, 0}), Line({1, 0}, {0, 0}))};
    for (const auto& contour : contours)
    {
        kx2dContour<double> turned(contour);
        SetOrientation(turned, false);
        // An unturned contour still ends its first element where it did; a turned one begins its
        // last element there. Even the way there and back, with no area at all, counts as
        // counter-clockwise.
        EXPECT_EQ(turned.GetElements().front()->GetEndPoint(), contour.GetElements().front()->GetEndPoint());
        SetOrientation(turned, true);
        EXPECT_EQ(turned.GetElements().back()->GetStartPoint(), contour.GetElements().front()->GetEndPoint());
    }
    // Far from the origin float has few digits left for a small area.
    kx2dPolyLine<float> distant({{1000, 1000}, {1000.01f, 1000}, {1000.01f, 1000.01f}, {1000, 1000}});
    // The area is 0.01 * 0.01 / 2 = 0.00005, whereas products of the coordinates are near 1000000,
    // where neighbouring floats are 0.0625 apart.
    EXPECT_TRUE(IsCounterClockwise(distant));
    distant.Reverse();
    EXPECT_FALSE(IsCounterClockwise(distant));
}

TEST(Regions, AreBuiltRegroupedAndFlattened)
{
    const PolyLines nest{MakeSquare(0, 2), MakeSquare(0, 3), MakeSquare(0, 1)};
    // The 0 puts all depths in one region. The contours keep their input order, so the outermost
    // one is second with -9.
    auto regions = BuildMultipleClosedPolyLines(nest, 0, true);
    ASSERT_EQ(regions.size(), 1u);
    EXPECT_EQ(GetAreas(regions[0].GetContours()), (std::vector<double>{4, -9, -1}));
    EXPECT_EQ(regions[0].GetMaxInclusionNumber(), 2u);

    RegroupMultipleClosedPolyLines(regions, 0);
    EXPECT_EQ(regions.size(), 1u);
    RegroupMultipleClosedPolyLines(regions, 2);
    ASSERT_EQ(regions.size(), 2u);
    EXPECT_EQ(GetAreas(FlattenMultipleClosedPolyLines(regions)), (std::vector<double>{4, -9, -1}));

    // The limit is an area and includes contours that just reach it: the 1 goes, and its emptied
    // region with it. Inclusion numbers are dropped as well, so they are calculated again before
    // GetHoles is asked.
    RemoveSmallContours(regions, 1);
    ASSERT_EQ(regions.size(), 1u);
    EXPECT_FALSE(regions[0].AreInclusionNumbersCalculated());
    CalculateInclusionNumbers(regions);
    EXPECT_EQ(GetAreas(regions[0].GetHoles()), (std::vector<double>{4}));
    RemoveSmallContours(regions, 4);
    OrientMultipleClosedPolyLines(regions);
    EXPECT_EQ(GetAreas(FlattenMultipleClosedPolyLines(regions)), (std::vector<double>{-9}));

    PolyLine square = MakeSquare(0, 1), eight({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}});
    ResolvePolyLineSelfIntersection(0.1, square);
    EXPECT_EQ(square, MakeSquare(0, 1));
    // The lobes are triangles of area 1 that turn opposite ways, so their signed areas cancel. An
    // area near 2 shows that both survive.
    ResolvePolyLineSelfIntersection(0.1, eight);
    EXPECT_TRUE(IsSimplePolygon(eight));
    EXPECT_NEAR(GetArea(eight), 2, 0.3);
}
