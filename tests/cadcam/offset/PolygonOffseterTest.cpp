/*
 * Checks offsets of polylines, by one distance or by distances that change with the height,
 * against oracles that work from the definition. Small cases have known corners, counts and areas.
 * Random ones go through CheckOneDistance or CheckVariableOffset, which build the input with
 * MakeWay, in float or double, and compare the result with OutlineOracle or VariableOffsetOracle.
 * Tolerances grow with the size of the input, because the same shapes are tried at many scales and
 * far from the origin.
 */
#include "cadcam/offset/kx2dPolygonOffseter.h"

#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/Random.h"
#include "support/StripAreas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using PolyLine = kx2dPolyLine<double>;
using Offseter = kx2dPolygonOffseter<double>;
using Generator = kxOffsetGenerator<double>;

// Counterclockwise, so its right side is outside. For the clockwise one the right side is inside,
// which is why tests that use both swap the side as well.
const PolyLine square({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}});
const PolyLine clockwiseSquare({{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}});

// The area is signed: contours that run clockwise give a negative one.
double GetArea(const kx2dContour<double>& contour)
{
    return OutlineOracle(std::vector{contour}).GetArea();
}

/// Where the offset by changing distances runs, from the definition: at the side of a band along a segment or on the
/// circle about a corner, and in no band or circle. The bands are round at the ends of an open way.
class VariableOffsetOracle
{
public:
    /// To the right of the way.
    VariableOffsetOracle(const PolyLine& way, const std::vector<double>& distances)
        : m_points(way.GetPoints()), m_distances(distances), m_isClosed(way.IsClosed())
    {
    }

    /// Whether it is closed, and no two segments cross.
    bool BoundsRegion() const
    {
        // Whether the ends of segment j lie strictly on different sides of the line through
        // segment i. For (0, 0) to (4, 4) and (0, 4) to (4, 0) the products are 16 and -16. An end
        // on the line gives 0, so touching is no crossing, and neighbours with their common corner
        // don't count.
        const auto parts = [&](std::size_t i, std::size_t j)
        {
            const Point along = m_points[i] - m_points[i - 1];
            return CrossProduct(along, m_points[j] - m_points[i]) * CrossProduct(along, m_points[j - 1] - m_points[i]) <
                   0;
        };
        // Parting the line of a segment is not yet crossing the segment itself, so each pair is
        // tested both ways.
        for (std::size_t i = 1; i < m_points.size(); ++i)
            for (std::size_t j = 1; j < i; ++j)
                if (parts(i, j) && parts(j, i))
                    return false;
        return m_isClosed;
    }

    /// The bands and circles that hold the point.
    int CountCovers(const Point& point, double tolerance) const
    {
        // A positive tolerance shrinks the bands and circles, a negative one widens them. Callers
        // compare both counts to find points too close to a border to be judged.
        int count = 0;
        for (std::size_t i = 0; i + 1 < m_points.size(); ++i)
        {
            const auto [along, aside, distance] = GetPosition(point, i);
            const double length = (m_points[i + 1] - m_points[i]).Length();
            const bool isInBand =
                tolerance < along && along < length - tolerance && std::abs(aside) < distance - tolerance;
            // The round end of an open way, limited to what lies beyond the end, since the band
            // takes over from there.
            const auto isBeyond = [&](double by, std::size_t end)
            { return by <= -tolerance && (point - m_points[end]).Length() < m_distances[end] - tolerance; };
            // A band and its round ends add at most one together, so that a count above one means
            // that different parts overlap.
            count += isInBand || (!m_isClosed && ((i == 0 && isBeyond(along, 0)) ||
                                                  (i + 2 == m_points.size() && isBeyond(length - along, i + 1))));
            // Circles are looked up at the end of each segment. The start of a closed way is
            // therefore counted once, as its last point, and the start of an open way not at all.
            count += HasCircle(i + 1) && (point - m_points[i + 1]).Length() < m_distances[i + 1] - tolerance;
        }
        return count;
    }
    /// To the right of a segment or about a corner.
    bool IsOnSide(const Point& point, double tolerance) const
    {
        for (std::size_t i = 0; i + 1 < m_points.size(); ++i)
        {
            const auto [along, aside, distance] = GetPosition(point, i);
            const double length = (m_points[i + 1] - m_points[i]).Length();
            if (-tolerance < along && along < length + tolerance && std::abs(aside - distance) < tolerance)
                return true;
            if (HasCircle(i + 1) && IsRightOfCorner(point, i + 1, tolerance) &&
                std::abs((point - m_points[i + 1]).Length() - m_distances[i + 1]) < tolerance)
                return true;
        }
        return false;
    }
    Point PickOnSide(Random& random) const
    {
        const int i = random.Integer(0, int(m_points.size()) - 2);
        // An angle that falls on the left of the corner is not drawn again. The pick then comes
        // from the segment before that corner.
        if (HasCircle(i + 1) && random.Flip())
        {
            const double angle = random.Number(0, 2 * std::numbers::pi);
            const Point point = m_points[i + 1] + m_distances[i + 1] * Point(std::cos(angle), std::sin(angle));
            if (IsRightOfCorner(point, i + 1, 0))
                return point;
        }
        // The distance is interpolated like the place: halfway between distances 1 and 2 the point
        // is 1.5 to the right. Right of (1, 0) is (0, -1), hence the swapped coordinates.
        const double share = random.Number(0, 1);
        const Point along = (m_points[i + 1] - m_points[i]).GetNormalized();
        return m_points[i] + share * (m_points[i + 1] - m_points[i]) +
               std::lerp(m_distances[i], m_distances[i + 1], share) * Point(along.y, -along.x);
    }

private:
    struct Position
    {
        // Measured from the start of the segment, negative before it and larger than the length
        // behind its end.
        double along;
        double aside; ///< positive to the right
        double distance;
    };

    // Splits the way to the point into parts along and across the segment. For (0, 0) to (4, 0)
    // with distances 1 and 3, the point (1, -2) has along 1, aside 2 and distance 1.5, so it lies
    // outside the band. Segments must have a length, since it is divided by. Beyond the ends the
    // distance is extrapolated.
    Position GetPosition(const Point& point, std::size_t i) const
    {
        const Point way = m_points[i + 1] - m_points[i];
        const double along = DotProduct(point - m_points[i], way) / way.Length();
        return {along, -CrossProduct(way, point - m_points[i]) / way.Length(),
                std::lerp(m_distances[i], m_distances[i + 1], along / way.Length())};
    }
    // A corner where the way goes straight on needs no circle, as the bands meet there without a
    // gap. Cross product 0 also belongs to a way that turns back, which does need one, and the dot
    // product tells them apart.
    bool HasCircle(std::size_t corner) const
    {
        if (corner + 1 == m_points.size() && !m_isClosed)
            return false;
        const auto [before, after] = GetWays(corner);
        return CrossProduct(before, after) != 0 || DotProduct(before, after) < 0;
    }
    std::pair<Point, Point> GetWays(std::size_t corner) const
    {
        // The last point of a closed way repeats the first, so the way goes on to point 1 and not
        // to point 0.
        const Point& next = m_points[corner + 1 < m_points.size() ? corner + 1 : 1];
        return {m_points[corner] - m_points[corner - 1], next - m_points[corner]};
    }
    bool IsRightOfCorner(const Point& point, std::size_t corner, double tolerance) const
    {
        const Point& center = m_points[corner];
        const auto [before, after] = GetWays(corner);
        // Normalizing makes the cross product a distance from the line, so that it can be compared
        // with the tolerance.
        const bool isRightOfBefore = CrossProduct(before.GetNormalized(), point - center) < tolerance;
        const bool isRightOfAfter = CrossProduct(after.GetNormalized(), point - center) < tolerance;
        // The way back turns left.
        return CrossProduct(before, after) >= 0 ? isRightOfBefore || isRightOfAfter : isRightOfBefore && isRightOfAfter;
    }

    std::vector<Point> m_points;
    std::vector<double> m_distances;
    bool m_isClosed;
};

/// The offset consists of loops that part what is covered or lies on the left of the way from all else.
template <class T>
void CheckRegion(const kx2dContour<T>& offset, const PolyLine& way, const VariableOffsetOracle& oracle,
                 double tolerance, Random& random)
{
    const OutlineOracle source(std::vector{PolyLineToContour(way)}), result(std::vector{offset});
    const bool isClockwise = GetSignedArea(way) < 0;
    const kx2dBoundingBox<double>& box = way.GetBoundingBox();
    // A way that crosses itself in a corner has no inside.
    const StripAreas areas = MeasureByStrips<double>({way});
    // Such a way is passed over without a failure, as there is no left side to compare with.
    if (std::abs(areas.onlyFirst - GetArea(way)) > tolerance * box.GetDiagonal())
        return;
    for (int i = 0; i < 100; ++i)
    {
        // Half of the points are scattered closely about the expected offset, where mistakes would
        // show. The others are spread over the surroundings and catch loops that are missing or
        // superfluous.
        const Point point = i % 2 ? oracle.PickOnSide(random) + random.Point2d<double>(box.GetDiagonal() / 100)
                                  : 0.5 * (box.min + box.max) + random.Point2d<double>(box.GetDiagonal());
        const bool isCovered = oracle.CountCovers(point, tolerance) > 0;
        // Within the tolerance of a border either answer is acceptable, so the point is skipped.
        if (isCovered != (oracle.CountCovers(point, -tolerance) > 0))
            continue;
        // Inside a counterclockwise way the turns are 1 and outside 0, so the left begins above
        // 0.5. Clockwise they are -1 and 0, the left is outside, and the limit is -0.5.
        const bool isLeft = isCovered || source.GetTurns(point) > (isClockwise ? -0.5 : 0.5);
        // For a clockwise way the offset encloses what is neither covered nor on the left, so the
        // expected number of turns is reversed.
        ASSERT_NEAR(std::abs(result.GetTurns(point)), isLeft != isClockwise, 1e-6) << point.x << ' ' << point.y;
    }
}

/// A way in precision T, enlarged from its corners. Points on some of its straight stretches say nothing new, also
/// where they are as far from a corner as the distance, so that the offset passes them, and where a closed way starts.
template <class T>
kx2dPolyLine<T> MakeWay(const std::vector<Point>& corners, double size, double distance, Random& random)
{
    kx2dPolyLine<T> way;
    auto& points = way.GetPoints();
    const auto add = [&](const Point& point) { points.push_back({T(size * point.x), T(size * point.y)}); };
    add(corners[0]);
    for (std::size_t i = 1; i < corners.size(); ++i)
    {
        const Point along = corners[i] - corners[i - 1];
        // Half of the time the extra point is exactly the distance away from the corner before:
        // distance 1 on a segment of length 4 gives 0.25. Shares from 0.9 on are dropped, which
        // also keeps a distance longer than the segment from placing a point beyond its end.
        // Distance 0 repeats the corner.
        const double share = random.Flip() ? distance / along.Length() : random.Number(0.1, 0.9);
        if (share < 0.9 && random.Flip())
            add(corners[i - 1] + share * along);
        add(corners[i]);
    }
    // Moves the start on by one point: a, b, c, a becomes b, c, a, b. The repeated point has to go
    // first, or it would end up twice in the middle.
    if (corners.size() > 1 && corners.front() == corners.back() && random.Flip())
    {
        points.pop_back();
        std::ranges::rotate(points, points.begin() + 1);
        points.push_back(points.front());
    }
    return way;
}

// Compares an offset made in precision T with an oracle in double that knows only the corners, not
// the extra points of MakeWay. If the way bounds a region, the result is judged by what it
// encloses, otherwise by where its border runs.
template <class T>
void CheckVariableOffset(const std::vector<Point>& points, double from, double to, bool toRight, double tolerance,
                         Random& random)
{
    const auto offset =
        kx2dPolygonOffseter<T>(toRight, 1, 1).Offset(MakeWay<T>(points, 1, from, random), {true, T(from), T(to)});

    PolyLine way(points);
    // The oracle knows only the right side, and the left of a way is the right of its reverse.
    // This comes before GenerateOffsets, so that the distances are in the order of the reversed
    // points.
    if (!toRight)
        way.Reverse();
    const VariableOffsetOracle oracle(way, Generator{true, from, to}.GenerateOffsets(way));
    if (oracle.BoundsRegion())
    {
        // Segments that lie on top of each other and don't move stay as they are.
        if (from * to > 0 || !kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(way))
            CheckRegion(*offset, way, oracle, tolerance, random);
        return;
    }
    // Nothing in the result may be out of place: sampled points are in no band or circle and at
    // the side of one.
    for (const auto& element : offset->GetElements())
        for (int i = 0; i < 5; ++i)
        {
            const auto onOffset = kxGeometryEvaluator::GetPointFromParameter(*element, T(random.Number(0, 1)));
            const Point point(onOffset.x, onOffset.y);
            ASSERT_EQ(oracle.CountCovers(point, tolerance), 0) << point.x << ' ' << point.y;
            ASSERT_TRUE(oracle.IsOnSide(point, tolerance)) << point.x << ' ' << point.y;
        }
    // Nothing may be missing either, which the samples on the result can't tell. So points are
    // picked where the offset should run and looked for in it.
    const OutlineOracle result(std::vector{*offset});
    for (int i = 0; i < 50; ++i)
    {
        const Point point = oracle.PickOnSide(random);
        // A picked point lies on the border of its own band or circle, and the widened count
        // includes that one. Only a second one means that the offset may be cut away there.
        const bool isInOther = oracle.CountCovers(point, -tolerance) > 1;
        ASSERT_TRUE(isInOther || result.GetDistance(point) < tolerance) << point.x << ' ' << point.y;
    }
}

template <class T>
void CheckOneDistance(double size, double place, Random& random)
{
    // On the grid they share corners, and run there and back.
    const bool isOnGrid = random.Flip();
    const auto pick = [&] { return place + (isOnGrid ? random.Integer(0, 6) : random.Number(0, 6)); };
    const double distance = random.Integer(1, 4) / 2., side = random.Flip() ? 1 : -1;
    std::vector<kx2dPolyLine<T>> polyLines(random.Integer(1, 2));
    for (auto& polyLine : polyLines)
    {
        PolyLine corners;
        // Counts the points that were taken and not the draws, so a repeated point is replaced by
        // another draw.
        for (const std::size_t count = random.Integer(1, 6); corners.GetPoints().size() < count;)
            AddPointIfDistinct(corners, Point(pick(), pick()));
        polyLine = MakeWay<T>(corners.GetPoints(), size, distance, random);
    }
    // Distances that change by nothing, around an open way, are one distance.
    const bool isByGenerator = polyLines.size() == 1 && polyLines[0].GetLength() > 0 && !polyLines[0].IsClosed();
    const T moved = T(size * distance);
    const auto offset = isByGenerator && random.Flip()
                            ? kx2dPolygonOffseter<T>(side).Offset(polyLines[0], {true, moved, moved})
                            : kx2dPolygonOffseter<T>(side).Offset(polyLines, moved);

    // Coordinates reach about size * (place + 10), and their rounding grows with them. In float
    // with size 1 and place 100 that is 1.3e-5, so near becomes about 1.3e-4.
    const double rounding = size * (place + 10) * std::numeric_limits<T>::epsilon(), near = 1e-6 * size + 10 * rounding;
    const OutlineOracle source(PolyLinesToContours(polyLines)), result(std::vector{*offset});
    for (const auto& element : offset->GetElements())
    {
        const auto point = kxGeometryEvaluator::GetPointFromParameter(*element, T(random.Number(0, 1)));
        EXPECT_NEAR(source.GetDistance({point.x, point.y}), moved, near);
    }
    // What lies beside a segment and nearer to no other belongs to the offset, on one side only.
    for (const auto& polyLine : polyLines)
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
        {
            const auto &from = polyLine.GetPoints()[i - 1], &to = polyLine.GetPoints()[i];
            const Point start(from.x, from.y), way = Point(to.x, to.y) - start;
            const Point aside = side / way.Length() * Point(way.y, -way.x), foot = start + random.Number(0, 1) * way;
            // The foot is on the source, so the moved point can't be farther from the source than
            // it was moved. If it is just as far, no other segment is nearer.
            const auto isBare = [&](double by)
            { return source.GetDistance(foot + by * aside) > std::abs(by) - 1e-9 * size; };
            // Asking a little farther out leaves a margin: the circle about that point holds the
            // one about the offset point, as both touch the segment at the foot.
            const double more = moved + 1e-3 * size;
            EXPECT_TRUE(!isBare(more) || result.GetDistance(foot + moved * aside) < near);
            // On the grid a segment can be run there and back, and then both of its sides rightly
            // belong to the offset.
            EXPECT_TRUE(isOnGrid || !isBare(-more) || result.GetDistance(foot - moved * aside) > 1e-9 * size);
        }
}

} // namespace

TEST(PolygonOffseterTest, RefusesWhatItCannotDo)
{
    EXPECT_CODE(Offseter(1, 1, 0).Offset(square, 1), 2180);
    EXPECT_CODE(Offseter(1, 1, 0).Offset(square, Generator{true, 1, 1}), 2180);
    EXPECT_CODE(Offseter(1, 1, 1).Offset(square, -1), 2181);
    // 1e200 is finite, but its square of 1e400 is beyond the range of double.
    for (const double senseless : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e200})
    {
        constexpr auto text = L"Points and distances must be finite numbers, and so must their squares.";
        const PolyLine spoilt({{0, 0}, {4, 0}, {4, senseless}, {0, 0}});
        EXPECT_MESSAGE(Offseter(1).Offset(square, senseless), text);
        EXPECT_MESSAGE(Offseter(1).Offset(spoilt, 1), text);
        // The flag follows the sign because a distance of the other sign would be replaced by 0,
        // as the test of the heights shows, and infinity would not be seen.
        EXPECT_MESSAGE(Offseter(1).Offset(square, Generator{senseless > 0, senseless, 1}), text);
        EXPECT_MESSAGE(Offseter(1).Offset(square, Generator{senseless > 0, 1, senseless}), text);
        EXPECT_MESSAGE(Offseter(1).Offset(spoilt, Generator{true, 1, 1}), text);
    }
    EXPECT_MESSAGE(Offseter(1).Offset(PolyLine({{1, 2}}), Generator{true, 1, 1}),
                   L"Offset undefined when input is single-point polygon");
    EXPECT_MESSAGE(Offseter(1).Offset(PolyLine({{1, 2}, {1, 2}}), Generator{true, 1, 1}),
                   L"Offset undefined when input is single-point polygon");
    // The corners differ, but a triangle this small is treated like a single point.
    const double speck = 1e-13;
    EXPECT_MESSAGE(Offseter(1).Offset(PolyLine({{0, 0}, {speck, 0}, {speck, speck}, {0, 0}}), Generator{true, 1, 1}),
                   L"Offset undefined when input is single-point polygon");
}

TEST(PolygonOffseterTest, OfNothingLeavesNothing)
{
    EXPECT_TRUE(Offseter(1).Offset(std::vector<PolyLine>{}, 1)->GetElements().empty());
    EXPECT_TRUE(Offseter(1).Offset(std::vector{PolyLine(), PolyLine({{1, 2}})}, 1)->GetElements().empty());
    // Without any points a changing distance gives an empty result too. It is the single point
    // that is refused, whereas one distance for all accepts it.
    EXPECT_TRUE(Offseter(1).Offset(PolyLine(), Generator{true, 1, 1})->GetElements().empty());
}

TEST(PolygonOffseterTest, ByNothingCopiesTheSegments)
{
    for (const double side : {1, -1})
    {
        const auto offset = Offseter(side).Offset(std::vector{square, PolyLine({{7, 7}, {8, 9}})}, 0);
        // Four sides and one segment, in the order and direction of the input on either side.
        ASSERT_EQ(offset->GetElements().size(), 5u);
        EXPECT_EQ(offset->GetElements().front()->GetEndPoint(), Point(4, 0));
        EXPECT_EQ(offset->GetElements().back()->GetEndPoint(), Point(8, 9));
    }
}

TEST(PolygonOffseterTest, GoesRoundCorners)
{
    for (const auto& [polyLine, side, sign] : {std::tuple(square, 1, 1), std::tuple(clockwiseSquare, -1, -1)})
        for (const auto& offset : {Offseter(side).Offset(polyLine, 1), Offseter(side).Offset(polyLine, {true, 1, 1})})
        {
            // Four sides and four quarter circles. The area is 16 for the square, 4 * 4 beside its
            // sides, and pi for the quarters together.
            EXPECT_EQ(offset->GetElements().size(), 8u);
            EXPECT_NEAR(GetArea(*offset), sign * (32 + std::numbers::pi), 1e-9);
        }
}

TEST(PolygonOffseterTest, ShrinksUntilNothingIsLeft)
{
    for (const auto& [polyLine, side, sign] : {std::tuple(square, -1, 1), std::tuple(clockwiseSquare, 1, -1)})
    {
        const Offseter offseter(side);
        for (const auto& offset : {offseter.Offset(polyLine, 1), offseter.Offset(polyLine, {true, 1, 1})})
        {
            EXPECT_EQ(offset->GetElements().size(), 4u);
            EXPECT_NEAR(GetArea(*offset), sign * 4, 1e-9);
        }
        // The square is 4 wide, so opposite sides meet at distance 2, and at 2.1 nothing is left.
        EXPECT_TRUE(offseter.Offset(polyLine, 2.1)->GetElements().empty());
        EXPECT_TRUE(offseter.Offset(polyLine, {true, 2.1, 2.1})->GetElements().empty());
    }
}

TEST(PolygonOffseterTest, StaysOnOneSideOfOpenWays)
{
    const PolyLine way({{0, 0}, {4, 0}, {4, 3}});
    for (const auto& offset : {Offseter(1).Offset(way, 1), Offseter(1).Offset(way, {true, 1, 1})})
    {
        EXPECT_NEAR((offset->GetStartPoint() - Point(0, -1)).Length(), 0, 1e-12);
        EXPECT_NEAR((offset->GetEndPoint() - Point(5, 3)).Length(), 0, 1e-12);
        EXPECT_NEAR(OutlineOracle(std::vector{*offset}).GetDistance({4, 0}), 1, 1e-12);
    }
    for (const auto& offset : {Offseter(-1).Offset(way, 1), Offseter(-1).Offset(way, {true, 1, 1})})
    {
        // On the inside of the corner the two sides are cut where they meet, at (3, 1), and no arc
        // is needed.
        ASSERT_EQ(offset->GetElements().size(), 2u);
        EXPECT_NEAR((offset->GetStartPoint() - Point(0, 1)).Length(), 0, 1e-12);
        EXPECT_NEAR((offset->GetElements().front()->GetEndPoint() - Point(3, 1)).Length(), 0, 1e-12);
        EXPECT_NEAR((offset->GetEndPoint() - Point(3, 3)).Length(), 0, 1e-12);
    }
}

TEST(PolygonOffseterTest, KeepsOneArcForACornerAndTheOrderOfTheWay)
{
    // Its tangents meet in the sharp corner only as long as the arc is whole.
    EXPECT_EQ(Offseter(1).Offset(PolyLine({{0, 0}, {3, 4}, {0, 8}}), 1)->GetElements().size(), 3u);

    // The way comes back so close that it cuts its own offset in two.
    const PolyLine hook({{0, 0}, {20, 0}, {20, 10}, {10, 10}, {10, 1.5}});
    // The end at (10, 1.5) is only 0.5 above the offset at y = 1, which therefore has to break off
    // between about x = 9.13 and x = 10.87. The runs must come in the order of the way, the one
    // from its start first.
    const auto runs = Offseter(-1).OffsetToContours({hook}, 1);
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_NEAR((runs[0].GetStartPoint() - Point(0, 1)).Length(), 0, 1e-12);
    EXPECT_NEAR((runs[1].GetEndPoint() - Point(11, 1.5)).Length(), 0, 1e-12);
}

TEST(PolygonOffseterTest, PassesAPointOnAStraightStretch)
{
    // It is as far from the corner as the distance, and beside a polyline without size.
    const PolyLine way({{1, 0}, {1, 0.1}, {1, 2.1}, {9, 2.1}});
    // The sides at x = 3 and y = 0.1 meet exactly beside the extra point (1, 0.1), which is 2
    // below the corner. It must not add an element there.
    const auto offset = Offseter(1).Offset({way, PolyLine({{50, 50}})}, 2);
    ASSERT_EQ(offset->GetElements().size(), 2u);
    EXPECT_NEAR((offset->GetElements().back()->GetStartPoint() - Point(3, 0.1)).Length(), 0, 1e-12);
}

TEST(PolygonOffseterTest, TurnsRoundTheNearEndOfALongWay)
{
    // Its arc lies next to the origin, but is only as exact as the whole.
    const auto offset = Offseter(1).Offset(PolyLine({{1e6, 1e6}, {0, 0}, {1e6, 1e6}}), 1.5);
    EXPECT_EQ(offset->GetElements().size(), 4u);
    // Two sides and two half circles: the strip is sqrt(2) * 1e6 long and 3 wide, and the halves
    // make a circle of radius 1.5.
    EXPECT_NEAR(GetArea(*offset), std::sqrt(2) * 3e6 + 2.25 * std::numbers::pi, 1e-2);
}

TEST(PolygonOffseterTest, KeepsItsDistanceFromAllPolyLines)
{
    Random random(3);
    for (int i = 0; i < GetCaseCount(6000) && !HasFailure(); ++i)
    {
        const double size = std::ldexp(1, random.Integer(-23, 20)), isFar = random.Flip();
        SCOPED_TRACE(testing::Message() << i << ", size " << size << (isFar ? ", far from the origin" : ""));
        CheckOneDistance<double>(size, isFar * 1e4, random);
        // Float has far fewer digits, so its far place is 100 instead of 10000. There a rounding
        // is still small compared with the segments.
        CheckOneDistance<float>(size, isFar * 100, random);
    }
}

TEST(PolygonOffseterTest, StaysOnTheWayByNextToNothing)
{
    Random random(5);
    for (int i = 0; i < GetCaseCount(3000); ++i)
    {
        SCOPED_TRACE(i);
        // On the grid they pass some points twice.
        PolyLine way({{0, 0}, {3, 3}});
        for (int count = random.Integer(1, 6); count > 0; --count)
            AddPointIfDistinct(way, Point(random.Integer(0, 6), random.Integer(0, 6)));
        // Even doubled, the distance is at most 2e-8, well below the 1e-7 allowed, so a failure
        // means that a point has strayed from the way.
        const double distance = std::pow(10, random.Number(-11.9, -8));
        const OutlineOracle source(std::vector{PolyLineToContour(way)});
        for (const auto& offset :
             {Offseter(1).Offset(way, distance), Offseter(1).Offset(way, {true, distance, 2 * distance})})
            for (const auto& element : offset->GetElements())
                ASSERT_LT(source.GetDistance(kxGeometryEvaluator::GetPointFromParameter(*element, 0.5)), 1e-7);
    }
}

TEST(PolygonOffseterTest, ChangesTheDistanceWithTheHeight)
{
    const PolyLine way({{0, 0}, {3, 5}, {0, 10}});
    EXPECT_EQ((Generator{true, 0, 2}.GenerateOffsets(way)), (std::vector<double>{0, 1, 2}));
    // The distances run evenly with y from 1 to -1, giving 1, 0, -1. With true negative ones
    // become 0, with false the sign is turned first, so that 0, 0, 1 remains.
    EXPECT_EQ((Generator{true, 1, -1}.GenerateOffsets(way)), (std::vector<double>{1, 0, 0}));
    EXPECT_EQ((Generator{false, 1, -1}.GenerateOffsets(way)), (std::vector<double>{0, 0, 1}));
    EXPECT_EQ((Generator{true, 1, 2}.GenerateOffsets(PolyLine({{0, 3}, {5, 3}}))), (std::vector<double>{1, 1}));
    const PolyLine raised({{0, 5}, {3, 10}});
    // The values fit a start at y = 0 with the change spread over the height of the way, which is
    // 5: 1 + 5 / 5 and 1 + 10 / 5.
    EXPECT_EQ((Generator{true, 1, 2}.GenerateOffsets(raised)), (std::vector<double>{2, 3}));
    // Here the change is spread from 0 up to the top at 10, giving 1 - 2 * 5 / 10 and 1 - 2 * 10 /
    // 10, and negative distances stay.
    EXPECT_EQ(Generator::GenerateOffsetsFromZero(raised, 1, -1), (std::vector<double>{0, -1}));
}

TEST(PolygonOffseterTest, ChangesItAlikeForAllSizes)
{
    const double area = GetArea(*Offseter(1).Offset(square, {true, 4, 0}));
    for (const float size : {1e-7f, 1e-3f, 1.f, 1e6f})
    {
        kx2dPolyLine<float> scaled;
        for (const Point& point : square.GetPoints())
            scaled.GetPoints().push_back({size / 4 * float(point.x), size / 4 * float(point.y)});
        const auto offset = kx2dPolygonOffseter<float>(1).Offset(scaled, {true, size, 0});
        EXPECT_TRUE(offset->IsClosed()) << size;
        // The square has side size instead of 4 and the distances shrink with it, so the area
        // divided by the square of the size must stay area / 16.
        EXPECT_NEAR(OutlineOracle(std::vector{*offset}).GetArea() / size / size, area / 16, 1e-5) << size;
    }
}

TEST(PolygonOffseterTest, LiesAtItsDistanceAndOnItsSide)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(3000); ++i)
    {
        // On the grid, bands and circles touch and cover each other's borders.
        const bool isOnGrid = random.Flip();
        const auto pick = [&](int size) { return isOnGrid ? random.Integer(0, size) : random.Number(0, size); };
        // The first point is at y = 0 and no other is lower, so the distances begin with from at
        // the bottom and stay between from and to.
        std::vector<Point> points{{pick(6), 0}};
        for (int count = random.Integer(1, 8); count > 0; --count)
            if (const Point point(pick(6), pick(6)); point != points.back())
                points.push_back(point);
        if (points.size() > 2 && points.front() != points.back() && random.Flip())
            points.push_back(points.front());
        // Happens if all further points drawn were equal to the first. A single point has no
        // segments for the oracle.
        if (points.size() == 1)
            continue;
        const double from = pick(2), to = pick(2);
        SCOPED_TRACE(testing::Message() << i << (isOnGrid ? " on the grid" : ""));
        CheckVariableOffset<double>(points, from, to, random.Flip(), 1e-7, random);
        CheckVariableOffset<float>(points, from, to, random.Flip(), 1e-3, random);
        // Only x is moved, since the distances depend on y. The tolerance is wider there, as
        // larger coordinates are rounded more coarsely.
        for (Point& point : points)
            point.x += 1e4;
        CheckVariableOffset<double>(points, from, to, random.Flip(), 1e-6, random);
        const double size = std::ldexp(1, random.Integer(-10, 20));
        for (Point& point : points)
            point = size * (point - Point(1e4, 0));
        CheckVariableOffset<double>(points, size * from, size * to, random.Flip(), size * 1e-7, random);
        CheckVariableOffset<float>(points, size * from, size * to, random.Flip(), size * 1e-3, random);
        // A failed ASSERT leaves only the helper it is in, so the loop has to stop by itself.
        if (HasFatalFailure())
            return;
    }
}

TEST(PolygonOffseterTest, LeavesNoGapAroundTheSectionOfATool)
{
    struct Case
    {
        const char* name;
        std::vector<Point> half;
        double from, to;
    };
    const Case cases[] = {{"level faces touch the arcs at their ends", {{3.025, 4.995}, {3.025, 9.021}}, 1.87, 0.84},
                          {"the bottom reaches through the flank of a cone", {{9, 0}, {7.5, 1.5}}, 1.5, 0.5},
                          {"the top reaches through the bottom of a disc", {{20, 0}, {20, 0.5}}, 0.1, 2},
                          {"and exactly up to a top that doesn't move", {{6, 0}, {6, 6}}, 6, 0},
                          {"a rim without thickness goes", {{7.5, 0}, {7, 0}, {7, 3}}, -0.3, -0.45},
                          {"also where it doesn't move", {{5.5, 0}, {4.5, 0}, {4.5, 9}}, 0, -0.6}};
    Random random(2);
    for (const auto& [name, half, from, to] : cases)
    {
        SCOPED_TRACE(name);
        // The half is given from bottom to top and mirrored at x = 0 on the way back: (9, 0),
        // (7.5, 1.5) go on with (-7.5, 1.5), (-9, 0). This makes the section counterclockwise,
        // with its outside on the right.
        std::vector<Point> section{{0, 0}};
        section.insert(section.end(), half.begin(), half.end());
        for (auto point = half.rbegin(); point != half.rend(); ++point)
            section.emplace_back(-point->x, point->y);
        section.emplace_back(0, 0);
        EXPECT_TRUE(Offseter(to).Offset(PolyLine(section), {to >= 0, from, to})->IsClosed());
        // The check takes a side and distances without sign, so -0.3 and -0.45 become 0.3 and 0.45
        // to the left, into the section.
        CheckVariableOffset<double>(section, std::abs(from), std::abs(to), to >= 0, 1e-7, random);
    }
}

TEST(PolygonOffseterTest, LeavesNoCrumbsOnARoundSection)
{
    // Where the sides of short segments graze the discs between them.
    Random random(4);
    for (int i = 0; i < GetCaseCount(300) && !HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        // A multiple of 4 puts a corner at 270 degrees, the lowest point of the circle, so that
        // the section begins at a height of 0 up to rounding.
        const int corners = 4 * random.Integer(5, 60);
        PolyLine ball;
        for (int k = 0; k < corners; ++k)
            ball.GetPoints().push_back(kx2dArc<double>({0, 8}, 8, 0, 0).GetPointAtAngle(360.0 * k / corners));
        ball.Close();
        const double from = random.Number(0.01, 0.1);
        const auto offset = Offseter(1).Offset(ball, {true, from, from + std::pow(10, random.Number(-4, -1))});
        EXPECT_TRUE(offset->IsClosed());
        // A tiny remainder between two cuts would leave the contour closed, so closedness alone
        // doesn't reveal it.
        for (const auto& element : offset->GetElements())
            ASSERT_GT(element->GetLength(), 1e-11);
    }
}
