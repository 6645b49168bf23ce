/*
 * Checks that closed polylines and contours which cross or touch themselves become borders
 * enclosing the same even-odd area. ResolveToTouching cuts at crossings but may leave a border
 * that passes one point twice; ShiftTouchingPoints then moves such corners apart, and Resolve is
 * given the shift distance to do the work in one call. Random input is judged by its area from
 * MeasureByStrips, since the right order of points is not known there, while small hand-made cases
 * fix the points exactly.
 */
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/transform/To2dGeometry.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"
#include "support/StripAreas.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace cadcam;

namespace
{

using Resolver = kx2dSelfintersectionResolver;
using PolyLine = kx2dPolyLine<double>;

template <class T>
class SelfintersectionResolverTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SelfintersectionResolverTest, Precisions);

template <class T>
kx2dPolyLine<T> MakeClosed(RandomGeometry<T>& random, int corners)
{
    kx2dPolyLine<T> polyLine = random.PolyLine2d(corners);
    // Repeating the start gives corners + 1 points and closes the polyline; the resolver throws
    // for an open one.
    polyLine.GetPoints().push_back(polyLine.GetStartPoint());
    return polyLine;
}

} // namespace

TYPED_TEST(SelfintersectionResolverTest, KeepsTheEvenOddAreaAndLeavesNoCrossing)
{
    using T = TypeParam;
    const double precision = std::is_same_v<T, float> ? 1e-2 : 1e-7;
    // The shift must stay visible at the precision of T. It also sets the area tolerance after
    // shifting, 200 * shift: 0.2 for float and 2e-5 for double.
    const T shift = std::is_same_v<T, float> ? T(1e-3) : T(1e-7);
    int resolved = 0;
    for (const bool isOnGrid : {false, true})
    {
        // On the grid polylines share edges, and many meet in one point.
        RandomGeometry<T> random(1, isOnGrid);
        for (int i = 0; i < 1500; ++i)
        {
            std::vector input{MakeClosed(random, random.random.Integer(3, 20))};
            // A second polyline on the same grid lets edges and corners coincide between two
            // borders, not just within one.
            if (isOnGrid && random.random.Flip())
                input.push_back(MakeClosed(random, random.random.Integer(3, 9)));
            const double area = MeasureByStrips(input).onlyFirst;
            std::vector<kx2dPolyLine<T>> output;
            resolved += Resolver::ResolveToTouching(input, output);
            ASSERT_NEAR(MeasureByStrips(output).onlyFirst, area, precision) << i;

            // Works in place, so the exact area is compared before it and a looser one after it.
            // The intersection check has to come last, because until the shift a border may still
            // run through one point twice.
            ASSERT_TRUE(Resolver::ShiftTouchingPoints(output, shift)) << i;
            ASSERT_NEAR(MeasureByStrips(output).onlyFirst, area, 200 * shift) << i;
            ASSERT_FALSE(kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(output)) << i;
        }
    }
    // The loops make 3000 cases in total. This bound fails if random input rarely needs resolving,
    // when the checks above would prove little.
    EXPECT_GT(resolved, 2500);
}

TEST(SelfintersectionResolver, WorksWhereFloatHasFewDigits)
{
    RandomGeometry<float> random(2, false);
    for (int i = 0; i < 2000; ++i)
    {
        std::vector input{MakeClosed(random, random.random.Integer(10, 20))};
        // Near 2000 neighbouring floats are about 1.2e-4 apart, so crossings get rounded
        // noticeably. The closing point is moved like the start it copies, which keeps the
        // polyline closed.
        for (auto& point : input.front().GetPoints())
            point += {1000, 2000};
        std::vector<kx2dPolyLine<float>> output;
        Resolver::ResolveToTouching(input, output);
        // The expected area is taken from the moved input, as adding the offset has already
        // rounded its corners.
        ASSERT_NEAR(MeasureByStrips(output).onlyFirst, MeasureByStrips(input).onlyFirst, 0.2) << i;
    }
}

TEST(SelfintersectionResolver, WalksAroundWhatIsEnclosed)
{
    const PolyLine square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    const PolyLine neighbour({{1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}});
    const PolyLine away({{5, 5}, {6, 5}, {6, 6}, {5, 5}});
    // The flag is true where borders cross, touch or coincide, and false where they are merely
    // copied or lose parts that run back over themselves. In the spike case the path goes from 0
    // to 3 and back to 2, so the stretch from 2 to 3 cancels out and (3, 0) disappears. Squares
    // that meet at (1, 1) become one border that visits this point twice. Polylines without area
    // vanish.
    const struct
    {
        std::vector<PolyLine> input;
        bool isResolved;
        std::vector<PolyLine> output;
    } cases[] = {
        {{}, false, {}},
        {{square, away}, false, {square, away}},
        {{PolyLine({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}})},
         true,
         {PolyLine({{0, 0}, {1, 1}, {2, 0}, {2, 2}, {1, 1}, {0, 2}, {0, 0}})}},
        {{square, neighbour},
         true,
         {PolyLine({{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}, {0, 1}, {0, 0}})}},
        {{PolyLine({{0, 0}, {3, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}})},
         false,
         {PolyLine({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}})}},
        {{PolyLine({{2, 0}, {0, 0}, {3, 0}, {2, 2}, {2, 0}})}, false, {PolyLine({{2, 0}, {3, 0}, {2, 2}, {2, 0}})}},
        {{PolyLine({{0, 0}, {1, 0}, {0, 0}}), PolyLine({{1, 1}, {1, 1}}), PolyLine({{1, 1}})}, false, {}},
        {{square, square}, true, {square, square}},
    };
    for (const auto& [input, isResolved, expected] : cases)
    {
        // Starting with an unrelated polyline shows that results are appended and earlier content
        // is kept; it is removed again before comparing.
        std::vector<PolyLine> output{away};
        EXPECT_EQ(Resolver::ResolveToTouching(input, output), isResolved);
        output.erase(output.begin());
        EXPECT_EQ(output, expected);
    }
    std::vector<PolyLine> output;
    EXPECT_MESSAGE(Resolver::ResolveToTouching({PolyLine({{0, 0}, {1, 1}})}, output),
                   L"cadcam::kx2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");
    EXPECT_CODE(Resolver::ResolveToTouching({PolyLine()}, output), 2190);
}

TEST(SelfintersectionResolver, ShiftsTouchingPointsIntoTheirCorners)
{
    const auto expect = [](const std::vector<PolyLine>& input, const PolyLine& expected)
    {
        const PolyLine actual = Resolver::Resolve(input, 0.1).front();
        // A fatal failure leaves the lambda here, so the loop cannot index past a shorter result.
        ASSERT_EQ(actual.GetPoints().size(), expected.GetPoints().size());
        for (std::size_t i = 0; i < expected.GetPoints().size(); ++i)
            EXPECT_LE((actual.GetPoints()[i] - expected.GetPoints()[i]).Length(), 1e-12) << i;
    };
    // The diagonals cross at (1, 1). The first visit comes from (0, 0) and goes on to (2, 0), so
    // its corner opens downwards and moves by 0.1 to (1, 0.9); the second opens upwards and moves
    // to (1, 1.1).
    const PolyLine eight({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}});
    expect({eight}, PolyLine({{0, 0}, {1, 0.9}, {2, 0}, {2, 2}, {1, 1.1}, {0, 2}, {0, 0}}));
    // Here the corner's bisector is diagonal, so a shift of 0.1 splits into about 0.0707 along x
    // and along y.
    const double e = 0.1 / std::sqrt(2.0);
    expect({PolyLine({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}), PolyLine({{1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}})},
           PolyLine({{0, 0}, {1, 0}, {1 + e, 1 - e}, {2, 1}, {2, 2}, {1, 2}, {1 - e, 1 + e}, {0, 1}, {0, 0}}));
    EXPECT_EQ(Resolver::ResolveToPolyLine(eight, 0).GetPoints()[1], (kxTPoint2d<double>(1, 1)));
    EXPECT_TRUE(Resolver::ResolveToPolyLine(PolyLine({{0, 0}, {1, 0}, {0, 0}}), 0.1).GetPoints().empty());
}

TEST(SelfintersectionResolver, ResolvesContoursOfArcsAsLines)
{
    const auto makeCircle = [](double x)
    {
        kx2dContour<double> contour;
        contour.AddGeometry(RandomGeometry<double>::Share2d(kx2dArc<double>({x, 0}, 1, 0, 360)));
        return contour;
    };
    // Centres 5 apart keep unit circles clear of each other, and such contours must come back with
    // their single arc not broken into lines.
    const std::vector apart{makeCircle(0), makeCircle(5)};
    const auto same = Resolver::Resolve(apart, 1e-6);
    ASSERT_EQ(same.size(), 2u);
    EXPECT_EQ(same.front().GetElements().size(), 1u);

    const auto resolved = Resolver::Resolve(std::vector{makeCircle(0), makeCircle(1)}, 1e-6);
    EXPECT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(resolved));
    double length = 0;
    for (const auto& contour : resolved)
        length += contour.GetLength();
    // Under the even-odd rule the overlap is outside, so both full circles remain as border: 2 * 2
    // pi. The tolerance covers replacing arcs by lines and the small shift.
    EXPECT_NEAR(length, 4 * std::numbers::pi, 0.05);
}

TEST(SelfintersectionResolver, KeepsTheHeightsOfEdgesInSpace)
{
    RandomGeometry<double> random(5, false);
    for (int i = 0; i < 300; ++i)
    {
        kx3dPolyLine<double> polyLine = random.PolyLine3d(7);
        polyLine.GetPoints().push_back(polyLine.GetStartPoint());
        std::vector<kx3dPolyLine<double>> output;
        std::vector<PolyLine> flat;
        // Seen from above, the result in space must match that of the flattened polyline, in the
        // returned flag as well as in the points.
        EXPECT_EQ(Resolver::ResolveToTouching(std::vector{polyLine}, output),
                  Resolver::ResolveToTouching({To2dPolyLine(polyLine)}, flat));
        ASSERT_EQ(output.size(), flat.size());
        for (std::size_t k = 0; k < output.size(); ++k)
        {
            // Points added at crossings need a height too. The distance to the input in space, at
            // most 1e-6 before squaring, shows that it was taken from an edge.
            EXPECT_EQ(To2dPolyLine(output[k]), flat[k]);
            for (const auto& point : output[k].GetPoints())
                EXPECT_LE(kxMinSquaredDistance::CalculateToGeometry(point, polyLine), 1e-12);
        }
    }
}
