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
#include <numbers>

using namespace cadcam;

namespace
{

using Point = kxTPoint2d<double>;
using PolyLine = kx2dPolyLine<double>;
using Offseter = kx2dPolygonOffseter<double>;
using Generator = kxOffsetGenerator<double>;

const PolyLine square({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}});
const PolyLine clockwiseSquare({{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}});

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
        const auto parts = [&](std::size_t i, std::size_t j)
        {
            const Point along = m_points[i] - m_points[i - 1];
            return CrossProduct(along, m_points[j] - m_points[i]) * CrossProduct(along, m_points[j - 1] - m_points[i]) <
                   0;
        };
        for (std::size_t i = 1; i < m_points.size(); ++i)
            for (std::size_t j = 1; j < i; ++j)
                if (parts(i, j) && parts(j, i))
                    return false;
        return m_isClosed;
    }

    /// The bands and circles that hold the point.
    int CountCovers(const Point& point, double tolerance) const
    {
        int count = 0;
        for (std::size_t i = 0; i + 1 < m_points.size(); ++i)
        {
            const auto [along, aside, distance] = GetPosition(point, i);
            const double length = (m_points[i + 1] - m_points[i]).Length();
            const bool isInBand =
                tolerance < along && along < length - tolerance && std::abs(aside) < distance - tolerance;
            const auto isBeyond = [&](double by, std::size_t end)
            { return by <= std::abs(tolerance) && (point - m_points[end]).Length() < m_distances[end] - tolerance; };
            count += isInBand || (!m_isClosed && ((i == 0 && isBeyond(along, 0)) ||
                                                  (i + 2 == m_points.size() && isBeyond(length - along, i + 1))));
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
        if (HasCircle(i + 1) && random.Flip())
        {
            const double angle = random.Number(0, 2 * std::numbers::pi);
            const Point point = m_points[i + 1] + m_distances[i + 1] * Point(std::cos(angle), std::sin(angle));
            if (IsRightOfCorner(point, i + 1, 0))
                return point;
        }
        const double share = random.Number(0, 1);
        const Point along = (m_points[i + 1] - m_points[i]).GetNormalized();
        return m_points[i] + share * (m_points[i + 1] - m_points[i]) +
               std::lerp(m_distances[i], m_distances[i + 1], share) * Point(along.y, -along.x);
    }

private:
    struct Position
    {
        double along;
        double aside; ///< positive to the right
        double distance;
    };

    Position GetPosition(const Point& point, std::size_t i) const
    {
        const Point way = m_points[i + 1] - m_points[i];
        const double along = DotProduct(point - m_points[i], way) / way.Length();
        return {along, -CrossProduct(way, point - m_points[i]) / way.Length(),
                std::lerp(m_distances[i], m_distances[i + 1], along / way.Length())};
    }
    bool HasCircle(std::size_t corner) const
    {
        if (corner + 1 == m_points.size() && !m_isClosed)
            return false;
        const auto [before, after] = GetWays(corner);
        return CrossProduct(before, after) != 0 || DotProduct(before, after) < 0;
    }
    std::pair<Point, Point> GetWays(std::size_t corner) const
    {
        const Point& next = m_points[corner + 1 < m_points.size() ? corner + 1 : 1];
        return {m_points[corner] - m_points[corner - 1], next - m_points[corner]};
    }
    bool IsRightOfCorner(const Point& point, std::size_t corner, double tolerance) const
    {
        const Point& center = m_points[corner];
        const auto [before, after] = GetWays(corner);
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
    if (std::abs(areas.onlyFirst - GetArea(way)) > tolerance * box.GetDiagonal())
        return;
    for (int i = 0; i < 100; ++i)
    {
        const Point point = i % 2 ? oracle.PickOnSide(random) + random.Point2d<double>(box.GetDiagonal() / 100)
                                  : 0.5 * (box.min + box.max) + random.Point2d<double>(box.GetDiagonal());
        const bool isCovered = oracle.CountCovers(point, tolerance) > 0;
        if (isCovered != (oracle.CountCovers(point, -tolerance) > 0))
            continue;
        const bool isLeft = isCovered || source.GetTurns(point) > (isClockwise ? -0.5 : 0.5);
        ASSERT_NEAR(std::abs(result.GetTurns(point)), isLeft != isClockwise, 1e-6) << point.x << ' ' << point.y;
    }
}

template <class T>
void CheckVariableOffset(const std::vector<Point>& points, double from, double to, bool toRight, double tolerance,
                         Random& random)
{
    const PolyLine polyLine(points);
    kx2dPolyLine<T> converted;
    for (const Point& point : points)
        converted.GetPoints().push_back({T(point.x), T(point.y)});
    const auto offset = kx2dPolygonOffseter<T>(toRight, 1, 1).Offset(converted, {true, T(from), T(to)});

    PolyLine way = polyLine;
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
    for (const auto& element : offset->GetElements())
        for (int i = 0; i < 5; ++i)
        {
            const auto onOffset = kxGeometryEvaluator::GetPointFromParameter(*element, T(random.Number(0, 1)));
            const Point point(onOffset.x, onOffset.y);
            ASSERT_EQ(oracle.CountCovers(point, tolerance), 0) << point.x << ' ' << point.y;
            ASSERT_TRUE(oracle.IsOnSide(point, tolerance)) << point.x << ' ' << point.y;
        }
    const OutlineOracle result(std::vector{*offset});
    for (int i = 0; i < 50; ++i)
    {
        const Point point = oracle.PickOnSide(random);
        const bool isInOther = oracle.CountCovers(point, -tolerance) > 1;
        ASSERT_TRUE(isInOther || result.GetDistance(point) < tolerance) << point.x << ' ' << point.y;
    }
}

} // namespace

TEST(PolygonOffseterTest, RefusesWhatItCannotDo)
{
    EXPECT_CODE(Offseter(1, 1, 0).Offset(square, 1), 2180);
    EXPECT_CODE(Offseter(1, 1, 0).Offset(square, Generator{true, 1, 1}), 2180);
    EXPECT_CODE(Offseter(1, 1, 1).Offset(square, -1), 2181);
    for (const double senseless : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e200})
    {
        constexpr auto text = L"Points and distances must be finite numbers, and so must their squares.";
        const PolyLine spoilt({{0, 0}, {4, 0}, {4, senseless}, {0, 0}});
        EXPECT_MESSAGE(Offseter(1).Offset(square, senseless), text);
        EXPECT_MESSAGE(Offseter(1).Offset(spoilt, 1), text);
        EXPECT_MESSAGE(Offseter(1).Offset(square, Generator{senseless > 0, senseless, 1}), text);
        EXPECT_MESSAGE(Offseter(1).Offset(square, Generator{senseless > 0, 1, senseless}), text);
        EXPECT_MESSAGE(Offseter(1).Offset(spoilt, Generator{true, 1, 1}), text);
    }
    EXPECT_MESSAGE(Offseter(1).Offset(PolyLine({{1, 2}}), Generator{true, 1, 1}),
                   L"Offset undefined when input is single-point polygon");
    EXPECT_MESSAGE(Offseter(1).Offset(PolyLine({{1, 2}, {1, 2}}), Generator{true, 1, 1}),
                   L"Offset undefined when input is single-point polygon");
}

TEST(PolygonOffseterTest, OfNothingLeavesNothing)
{
    EXPECT_TRUE(Offseter(1).Offset(std::vector<PolyLine>{}, 1)->GetElements().empty());
    EXPECT_TRUE(Offseter(1).Offset(std::vector{PolyLine(), PolyLine({{1, 2}})}, 1)->GetElements().empty());
    EXPECT_TRUE(Offseter(1).Offset(PolyLine(), Generator{true, 1, 1})->GetElements().empty());
}

TEST(PolygonOffseterTest, ByNothingCopiesTheSegments)
{
    for (const double side : {1, -1})
    {
        const auto offset = Offseter(side).Offset(std::vector{square, PolyLine({{7, 7}, {8, 9}})}, 0);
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
    const auto runs = Offseter(-1).OffsetToContours({hook}, 1);
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_NEAR((runs[0].GetStartPoint() - Point(0, 1)).Length(), 0, 1e-12);
    EXPECT_NEAR((runs[1].GetEndPoint() - Point(11, 1.5)).Length(), 0, 1e-12);
}

TEST(PolygonOffseterTest, KeepsItsDistanceFromAllPolyLines)
{
    Random random(3);
    for (int i = 0; i < GetCaseCount(300) && !HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        // On the grid they share corners, and run there and back.
        const bool isOnGrid = random.Flip();
        const auto pick = [&] { return 1e4 + (isOnGrid ? random.Integer(0, 6) : random.Number(0, 6)); };
        std::vector<PolyLine> polyLines(random.Integer(1, 2));
        for (PolyLine& polyLine : polyLines)
            for (const std::size_t count = random.Integer(2, 6); polyLine.GetPoints().size() < count;)
                AddPointIfDistinct(polyLine, Point(pick(), pick()));
        const double distance = random.Integer(1, 4) / 2., side = random.Flip() ? 1 : -1;
        // Distances that change by nothing, around an open way, are one distance.
        const bool isByGenerator = polyLines.size() == 1 && polyLines[0].GetLength() > 0 && !polyLines[0].IsClosed();
        const auto offset = isByGenerator && random.Flip()
                                ? Offseter(side).Offset(polyLines[0], {true, distance, distance})
                                : Offseter(side).Offset(polyLines, distance);

        const OutlineOracle source(PolyLinesToContours(polyLines)), result(std::vector{*offset});
        for (const auto& element : offset->GetElements())
            EXPECT_NEAR(source.GetDistance(kxGeometryEvaluator::GetPointFromParameter(*element, random.Number(0, 1))),
                        distance, 1e-6);
        // What lies beside a segment and nearer to no other belongs to the offset, on one side only.
        for (const PolyLine& polyLine : polyLines)
            for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
            {
                const Point along = (segment->GetEndPoint() - segment->GetStartPoint()).GetNormalized();
                const Point aside = side * Point(along.y, -along.x);
                const Point foot = kxGeometryEvaluator::GetPointFromParameter(*segment, random.Number(0, 1));
                const auto isBare = [&](double by)
                { return source.GetDistance(foot + by * aside) > std::abs(by) - 1e-9; };
                EXPECT_TRUE(!isBare(distance + 1e-3) || result.GetDistance(foot + distance * aside) < 1e-6);
                EXPECT_TRUE(isOnGrid || !isBare(-distance - 1e-3) ||
                            result.GetDistance(foot - distance * aside) > 1e-9);
            }
    }
}

TEST(PolygonOffseterTest, ChangesTheDistanceWithTheHeight)
{
    const PolyLine way({{0, 0}, {3, 5}, {0, 10}});
    EXPECT_EQ((Generator{true, 0, 2}.GenerateOffsets(way)), (std::vector<double>{0, 1, 2}));
    EXPECT_EQ((Generator{true, 1, -1}.GenerateOffsets(way)), (std::vector<double>{1, 0, 0}));
    EXPECT_EQ((Generator{false, 1, -1}.GenerateOffsets(way)), (std::vector<double>{0, 0, 1}));
    EXPECT_EQ((Generator{true, 1, 2}.GenerateOffsets(PolyLine({{0, 3}, {5, 3}}))), (std::vector<double>{1, 1}));
    const PolyLine raised({{0, 5}, {3, 10}});
    EXPECT_EQ((Generator{true, 1, 2}.GenerateOffsets(raised)), (std::vector<double>{2, 3}));
    EXPECT_EQ(Generator::GenerateOffsetsFromZero(raised, 1, -1), (std::vector<double>{0, -1}));
}

TEST(PolygonOffseterTest, LiesAtItsDistanceAndOnItsSide)
{
    Random random(1);
    for (int i = 0; i < GetCaseCount(600); ++i)
    {
        // On the grid, bands and circles touch and cover each other's borders.
        const bool isOnGrid = random.Flip();
        const auto pick = [&](int size) { return isOnGrid ? random.Integer(0, size) : random.Number(0, size); };
        std::vector<Point> points{{pick(6), 0}};
        for (int count = random.Integer(1, 8); count > 0; --count)
            if (const Point point(pick(6), pick(6)); point != points.back())
                points.push_back(point);
        if (points.size() > 2 && points.front() != points.back() && random.Flip())
            points.push_back(points.front());
        if (points.size() == 1)
            continue;
        const double from = pick(2), to = pick(2);
        SCOPED_TRACE(testing::Message() << i << (isOnGrid ? " on the grid" : ""));
        CheckVariableOffset<double>(points, from, to, random.Flip(), 1e-7, random);
        CheckVariableOffset<float>(points, from, to, random.Flip(), 1e-3, random);
        for (Point& point : points)
            point.x += 1e4;
        CheckVariableOffset<double>(points, from, to, random.Flip(), 1e-6, random);
        const double scale = 1. / 1024;
        for (Point& point : points)
            point = scale * (point - Point(1e4, 0));
        CheckVariableOffset<double>(points, scale * from, scale * to, random.Flip(), scale * 1e-7, random);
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
        std::vector<Point> section{{0, 0}};
        section.insert(section.end(), half.begin(), half.end());
        for (auto point = half.rbegin(); point != half.rend(); ++point)
            section.emplace_back(-point->x, point->y);
        section.emplace_back(0, 0);
        EXPECT_TRUE(Offseter(to).Offset(PolyLine(section), {to >= 0, from, to})->IsClosed());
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
        const int corners = 4 * random.Integer(5, 60);
        PolyLine ball;
        for (int k = 0; k < corners; ++k)
            ball.GetPoints().push_back(kx2dArc<double>({0, 8}, 8, 0, 0).GetPointAtAngle(360.0 * k / corners));
        ball.Close();
        const double from = random.Number(0.01, 0.1);
        const auto offset = Offseter(1).Offset(ball, {true, from, from + std::pow(10, random.Number(-4, -1))});
        EXPECT_TRUE(offset->IsClosed());
        for (const auto& element : offset->GetElements())
            ASSERT_GT(element->GetLength(), 1e-11);
    }
}
