/*
 * Checks the removal of points from straight stretches of polylines and contours within a
 * tolerance. For polylines, EliminateSlowly spells out the greedy rule point by point, and the
 * result of the eliminator must have exactly the same points. Random contours have no such model;
 * they are judged by continuity, kept ends and deviation from the source. The random generators
 * take a fixed seed, and hand-made cases cover corners, closed starts, progress and refused input.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;
using Eliminator = kxParallelSegmentsEliminator;

namespace
{

// In 3D, z follows x / 2, so without noise the points stay in one plane and a run that is straight
// in x and y is straight in space too.
template <class Point>
Point MakePoint(Random& random, double x, double y, double noise)
{
    using T = decltype(Point::x);
    x += random.Number(-noise, noise);
    y += random.Number(-noise, noise);
    if constexpr (std::is_same_v<Point, kxTPoint2d<T>>)
        return {T(x), T(y)};
    else
        return {T(x), T(y), T(0.5 * x + random.Number(-noise, noise))};
}

/// Straight or slightly bent runs with corners, turns back and noise, or points on a small grid.
template <class PolyLine>
PolyLine MakePolyLine(Random& random, double noise)
{
    using Point = PointOf<PolyLine>;
    PolyLine polyLine;
    const bool onGrid = random.Integer(0, 3) == 0;
    const int count = random.Integer(0, random.Integer(0, 3) == 0 ? 300 : 20);
    const double bend = random.Flip() ? 0 : random.Number(-0.02, 0.02);
    const double cornerEvery = random.Number(3, 100);
    double angle = random.Number(0, 6), x = 0, y = 0;
    for (int i = 0; i < count; ++i)
    {
        if (onGrid)
            polyLine.GetPoints().push_back(MakePoint<Point>(random, random.Integer(-2, 2), random.Integer(-1, 1), 0));
        else
            polyLine.GetPoints().push_back(MakePoint<Point>(random, x, y, noise));
        // The chance of a corner is 1 / cornerEvery per point. A corner is a multiple of a quarter
        // turn, so the path can also run back over itself.
        angle += random.Number(0, cornerEvery) < 1 ? random.Integer(1, 4) * std::numbers::pi / 2 : bend;
        const double step = random.Number(0.01, 1);
        x += step * std::cos(angle);
        y += step * std::sin(angle);
    }
    if (count > 0 && random.Flip())
        polyLine.GetPoints().push_back(Point(polyLine.GetStartPoint()));
    return polyLine;
}

/// The definition: each segment goes on until one of the points that it skips is too far away.
template <class PolyLine>
PolyLine EliminateSlowly(const PolyLine& polyLine, ScalarOf<PolyLine> tolerance)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() < 3)
        return polyLine;
    PolyLine result({points.front()});
    for (std::size_t start = 0; start + 1 < points.size();)
    {
        const auto reaches = [&](std::size_t end)
        {
            const typename SpaceOf<PolyLine>::Line segment(points[start], points[end]);
            return std::all_of(
                points.begin() + std::ptrdiff_t(start), points.begin() + std::ptrdiff_t(end),
                [&](const auto& point)
                { return kxMinSquaredDistance::CalculateToGeometry(point, segment) <= tolerance * tolerance; });
        };
        // The next point can always be reached, so each round moves start forward and the loop
        // ends. The search stops at the first end that fails, even if a later one would fit again.
        std::size_t end = start + 1;
        while (end + 1 < points.size() && reaches(end + 1))
            ++end;
        AddPointIfDistinct(result, points[end]);
        start = end;
    }
    // A closed polyline that stays within the tolerance of its start reaches its last point at
    // once, which AddPointIfDistinct drops as a duplicate. Rather than a single point, the input
    // is returned.
    return result.GetPoints().size() == 1 && polyLine.IsClosed() ? polyLine : result;
}

template <class PolyLine>
class PolyLineEliminationTest : public testing::Test
{
protected:
    static PolyLine Eliminate(PolyLine polyLine, ScalarOf<PolyLine> tolerance, bool keepStartPoint = false)
    {
        Eliminator::EliminateOnPolyLine(polyLine, tolerance, keepStartPoint);
        return polyLine;
    }
};
using PolyLines = testing::Types<kx2dPolyLine<float>, kx2dPolyLine<double>, kx3dPolyLine<float>, kx3dPolyLine<double>>;
TYPED_TEST_SUITE(PolyLineEliminationTest, PolyLines);

template <class T>
class ContourEliminationTest : public testing::Test
{
protected:
    using Contour = kx2dContour<T>;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;

    template <class... Geometries>
    static Contour Make(const Geometries&... geometries)
    {
        Contour contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }
    static Contour Eliminate(const Contour& contour, T tolerance, bool keepStartPoint = false)
    {
        Contour result;
        // The assignment shares the elements with the source, so elimination has to put new
        // elements in place of those it alters.
        result = contour;
        Eliminator::Eliminate(result, tolerance, keepStartPoint);
        return result;
    }

    /// Lines cut in pieces, arcs from next to nothing to full circles, and chains among the elements.
    static Contour MakeContour(RandomGeometry<T>& make, double tolerance)
    {
        Random& random = make.random;
        Contour contour;
        kxTPoint2d<T> start = make.Point2d();
        // The new start is read back from the contour, so the next element begins exactly where
        // the last one ended and no rounding opens a gap.
        const auto add = [&](const auto& geometry)
        {
            contour.AddGeometry(make.Share2d(geometry));
            start = contour.GetEndPoint();
        };
        for (int i = random.Integer(1, 8); i > 0; --i)
        {
            const kxTPoint2d<T> way = make.Point2d();
            const int pieces = random.Integer(1, 4);
            const kxTPoint2d<T> from = start;
            switch (random.Integer(0, 5))
            {
            case 0:
            case 1:
                // The joints are scattered around the straight way on the scale of tolerance / 3,
                // which lets the pieces merge again. The way is measured from a copy of the start,
                // because add moves start on with every piece.
                for (int piece = 1; piece <= pieces; ++piece)
                    add(Line(start, from + way * (T(piece) / T(pieces)) + random.Point2d<T>(tolerance / 3)));
                break;
            case 2:
                add(make.Arc2dFrom(start));
                break;
            case 3:
            {
                const T radius = T(random.Number(0.01, 100)), sweep = T(random.Number(-5, 5));
                // The arc is laid out around the origin to learn its start point, then moved so
                // that this falls on start. Passing start itself keeps the rounding of the centre
                // out of the joint.
                const Arc model({0, 0}, radius, T(random.Number(0, 360)), sweep);
                const kxTPoint2d<T> center = start - model.GetStartPoint();
                add(Arc(center, radius, model.GetStartAngle(), sweep, start, center + model.GetEndPoint()));
                break;
            }
            case 4:
                add(kx2dPolyLine<T>({start, start + way, start + way + make.Point2d()}));
                break;
            default:
                add(Line(start, start + random.Point2d<T>(GeometryConstants<T>::relativeTolerance)));
            }
        }
        if (random.Flip())
            add(Line(start, contour.GetStartPoint()));
        return contour;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourEliminationTest, Precisions);

} // namespace

TYPED_TEST(PolyLineEliminationTest, ReachesAsFarAsTheDefinitionAllows)
{
    using T = ScalarOf<TypeParam>;
    Random random(1);
    std::size_t before = 0, after = 0;
    for (int i = 0; i < 3000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const T tolerance = T(std::pow(10, random.Number(-3, 0)));
        const auto polyLine = MakePolyLine<TypeParam>(random, random.Flip() ? 0 : random.Number(0, tolerance));
        // The definition begins at the first point, so the eliminator has to keep it here to be
        // comparable.
        const TypeParam result = this->Eliminate(polyLine, tolerance, true);
        EXPECT_EQ(result.GetPoints(), EliminateSlowly(polyLine, tolerance).GetPoints());
        before += polyLine.GetPoints().size();
        after += result.GetPoints().size();
        if (polyLine.GetPoints().size() < 3 || !polyLine.IsClosed())
            continue;

        // Without a fixed start a closed polyline may get shorter still, never longer, and each
        // source point stays within the tolerance apart from rounding.
        const TypeParam free = this->Eliminate(polyLine, tolerance);
        EXPECT_TRUE(free.IsClosed());
        EXPECT_LE(free.GetPoints().size(), result.GetPoints().size());
        for (const auto& point : polyLine.GetPoints())
            EXPECT_LE(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, free)), tolerance * T(1.0001));
    }
    // Overall more than half of the points must go, which shows that the input has stretches to
    // shorten.
    EXPECT_LT(after * 2, before);
}

TYPED_TEST(PolyLineEliminationTest, DropsTheStartOfAClosedPolyLineOnlyFromAStraightStretch)
{
    using Point = PointOf<TypeParam>;
    Random exact(1);
    const auto make = [&](std::initializer_list<std::pair<double, double>> points)
    {
        TypeParam polyLine;
        for (const auto& [x, y] : points)
            polyLine.GetPoints().push_back(MakePoint<Point>(exact, x, y, 0));
        return polyLine;
    };
    // Starts in the middle of the bottom side, so (1, 0) goes and the polyline begins and ends at
    // (2, 0) instead.
    const TypeParam square = make({{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {1, 0}});
    EXPECT_EQ(this->Eliminate(square, 0.001f), make({{2, 0}, {2, 2}, {0, 2}, {0, 0}, {2, 0}}));
    EXPECT_EQ(this->Eliminate(square, 0.001f, true), square);
    // An obtuse corner, which a generous tolerance takes for straight although it stands out.
    const TypeParam corner = make({{10, 2}, {20, 0}, {20, 20}, {0, 20}, {0, 0}, {10, 2}});
    // The start (10, 2) lies 2 above the line from (0, 0) to (20, 0), ten times the tolerance.
    EXPECT_EQ(this->Eliminate(corner, 0.2f), corner);
    // There and back.
    const TypeParam spike = make({{0, 0}, {5, 0}, {3, 0}});
    // All three points are on one line, but (5, 0) lies 2 beyond the end of the segment from (0,
    // 0) to (3, 0), and distances are taken to the segment.
    EXPECT_EQ(this->Eliminate(spike, 0.1f), spike);
    const auto last = spike.GetPoints().end() - 1;
    EXPECT_EQ(Eliminator::FindRunEnd(spike, last, 0.1f, {}, {0, 1}), last);
}

TEST(PolyLineElimination, TellsItsProgress)
{
    struct Observer : kxProgressObserver
    {
        explicit Observer(std::vector<double>& values) : values(values) {}
        void SetProgress(double progress) override { values.push_back(progress); }
        // A reference, because the observer itself is handed over to the eliminator while the
        // values are read afterwards.
        std::vector<double>& values;
    };
    kx2dPolyLine<double> polyLine;
    for (int i = 0; i < 10; ++i)
        polyLine.GetPoints().emplace_back(i, i % 4 == 0);
    std::vector polyLines{polyLine, polyLine};
    std::vector<double> values;
    Eliminator::EliminateOnPolyLines(polyLines, 0.1, false, Eliminator::Observer(new Observer(values)));
    // Each of the two polylines covers half of the range. The reports follow 0.5 * k / 10 for k
    // from 2 to 9, which is 0.1 to 0.45, and then the same plus 0.5.
    ASSERT_EQ(values.size(), 16u);
    for (int i = 0; i < 16; ++i)
        EXPECT_DOUBLE_EQ(values[std::size_t(i)], i < 8 ? 0.1 + 0.05 * i : 0.6 + 0.05 * (i - 8));
}

TYPED_TEST(ContourEliminationTest, KeepsTheShapeTheEndsAndWhoeverSharesTheElements)
{
    using T = TypeParam;
    std::size_t before = 0, after = 0;
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<T> make(1, onGrid);
        for (int i = 0; i < 2000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const T tolerance = T(std::pow(10, make.random.Number(-3, -1)));
            const kx2dContour<T> contour = this->MakeContour(make, tolerance);
            const kx2dContour<T> untouched(contour);
            const kx2dContour<T> result = this->Eliminate(contour, tolerance, make.random.Flip());
            EXPECT_TRUE(kxIsEqual::IsEqual<T>(contour, untouched, false));

            // With a tolerance of 0 the neighbours must share their joints exactly.
            EXPECT_TRUE(result.IsContinuous(0));
            EXPECT_EQ(result.IsClosed(), contour.IsClosed());
            if (!contour.IsClosed())
            {
                EXPECT_EQ(result.GetStartPoint(), contour.GetStartPoint());
                EXPECT_EQ(result.GetEndPoint(), contour.GetEndPoint());
            }
            // Between its ends and its middle a flat arc may stand out a little more.
            const double allowed = 1.3 * tolerance + GetRounding<T>(10);
            EXPECT_LE(GetMutualDeviation(contour, result), allowed);
            before += Sample(contour, 1).points.size();
            after += Sample(result, 1).points.size();
        }
    }
    EXPECT_LT(after * 5, before * 4);
}

TYPED_TEST(ContourEliminationTest, JoinsLinesAndFlatArcsAndKeepsOthers)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    const Arc quarter({1, 1}, 1, 270, 90, {1, 0}, {2, 1});
    const auto cornered = this->Make(Line({0, 0}, {T(0.5), 0}), Line({T(0.5), 0}, {1, 0}), quarter,
                                     Line({2, 1}, {2, 2}), Line({2, 2}, {2, 5}));
    const auto simple = this->Eliminate(cornered, T(0.001));
    ASSERT_EQ(simple.GetElements().size(), 3u);
    // Compares the elements themselves, not their shape: the arc is third in the source, second in
    // the result and must be the same object.
    EXPECT_EQ(*std::next(simple.GetElements().begin()), *std::next(cornered.GetElements().begin(), 2));

    const Arc flat({1, 1000}, 1000, 270, T(0.1));
    const auto bowed = this->Make(Line({0, 0}, flat.GetStartPoint()), flat, Line(flat.GetEndPoint(), {5, 0}));
    // The arc rises 1000 * (1 - cos 0.05 degrees) = 0.0004 over its chord and ends 0.0015 above
    // the x axis, so everything fits in one line.
    EXPECT_EQ(this->Eliminate(bowed, T(0.01)).GetElements().size(), 1u);

    const auto dot = this->Make(Arc({0, 0}, T(0.001), 0, 360));
    // The circle is smaller than the tolerance, but a line from its start to its end would have no
    // length, so it stays an arc.
    EXPECT_TRUE(kxGeometryUtils::Is2dArc(*this->Eliminate(dot, T(0.1)).GetElements().front()));
    EXPECT_TRUE(this->Eliminate({}, T(0.1)).GetElements().empty());

    auto square = this->Make(Line({1, 0}, {2, 0}), Line({2, 0}, {2, 2}), Line({2, 2}, {0, 2}), Line({0, 2}, {0, 0}),
                             Line({0, 0}, {1, 0}));
    // The start lies within a side: 5 lines become 4, unless it has to be kept.
    EXPECT_EQ(this->Eliminate(square, T(0.1)).GetElements().size(), 4u);
    EXPECT_EQ(this->Eliminate(square, T(0.1), true).GetElements().size(), 5u);

    // A gap of 0.001 is refused although the tolerance is 0.1: the tolerance is for deviation, not
    // for joining.
    auto broken = this->Make(Line({0, 0}, {1, 0}), Line({1, T(0.001)}, {2, 0}));
    EXPECT_MESSAGE(Eliminator::Eliminate(broken, T(0.1), false),
                   L"cadcam::kxParallelSegmentsEliminator::Eliminate: Can't eliminate non continuous contour.");
    kx2dPolyLine<T> polyLine({{0, 0}, {1, 0}});
    EXPECT_MESSAGE(Eliminator::CorrectPolylineLastPoint(polyLine, {1, T(0.001)}),
                   L"cadcam::kxParallelSegmentsEliminator::CorrectPolylineLastPoint: "
                   L"Can't move polyline end point that far.");
}
