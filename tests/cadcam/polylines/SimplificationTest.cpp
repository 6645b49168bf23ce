#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/DirectionCone.h"
#include "cadcam/polylines/PolyLineReduction.h"
#include "cadcam/polylines/PolyLineSimplifier.h"
#include "cadcam/polylines/PolyLineSpikes.h"
#include "cadcam/polylines/kx2dPolyReductor.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;

namespace
{

template <class T>
double GetDeviation(const kx2dPolyLine<T>& before, const kx2dPolyLine<T>& after)
{
    double largest = 0;
    for (const kxTPoint2d<T>& point : before.GetPoints())
        largest = std::max(largest, std::sqrt(double(kxMinSquaredDistance::CalculateToGeometry(point, after))));
    return largest;
}

/// Bent runs with sharp corners and noise, or points on a small grid with many repeats and spikes.
template <class T>
kx2dPolyLine<T> MakePolyLine(Random& random, double noise)
{
    kx2dPolyLine<T> polyLine;
    auto& points = polyLine.GetPoints();
    const bool onGrid = random.Integer(0, 3) == 0;
    const int count = random.Integer(1, 50);
    const double bend = random.Number(-0.2, 0.2);
    double angle = random.Number(0, 6), x = 0, y = 0;
    for (int i = 0; i < count; ++i)
    {
        if (onGrid)
            points.emplace_back(T(random.Integer(-3, 3)), T(random.Integer(-3, 3)));
        else
            points.emplace_back(T(x + random.Number(-noise, noise)), T(y + random.Number(-noise, noise)));
        angle += random.Integer(0, 10) == 0 ? random.Number(-3.1, 3.1) : bend;
        const double step = random.Number(0.01, 1);
        x += step * std::cos(angle);
        y += step * std::sin(angle);
    }
    if (random.Flip())
        points.push_back(kxTPoint2d<T>(points.front()));
    return polyLine;
}

/// The definition: every segment tried against every point that it skips.
template <class T>
kx2dPolyLine<T> SimplifySlowly(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() < 3)
        return polyLine;
    std::vector<T> tolerances;
    const std::vector<bool> marks = MarkSpikes(polyLine, tolerances, tolerance);
    kx2dPolyLine<T> result;
    std::size_t start = 0;
    while (start + 1 < points.size())
    {
        const auto reaches = [&](std::size_t end)
        {
            for (std::size_t i = start; i < end; ++i)
                if (std::sqrt(
                        kxMinSquaredDistance::CalculateToGeometry(points[i], kx2dLine<T>(points[start], points[end]))) >
                    tolerance + GeometryConstants<T>::relativeTolerance)
                    return false;
            return true;
        };
        AddPointIfDistinct(result, points[start]);
        std::size_t end = start + 1;
        while (end + 1 < points.size() && !marks[end] && reaches(end + 1))
            ++end;
        start = end;
    }
    if (!polyLine.IsClosed())
        AddPointIfDistinct(result, points.back());
    else if (result.GetPoints().size() >= 2)
        result.Close();
    return result;
}

template <class T>
class SimplificationTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using PolyLine = kx2dPolyLine<T>;

    static PolyLine Reduce(PolyLine polyLine, T tolerance)
    {
        kx2dPolyReductor<T>(polyLine, tolerance).Reduce();
        return polyLine;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SimplificationTest, Precisions);

} // namespace

TYPED_TEST(SimplificationTest, KeepsEveryPointWithinTheTolerance)
{
    using T = TypeParam;
    Random random(1);
    std::size_t before = 0, after = 0;
    for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const T tolerance = T(std::pow(10, random.Number(-3, 0)));
        const kx2dPolyLine<T> polyLine = MakePolyLine<T>(random, random.Flip() ? 0 : double(tolerance));
        const auto expectNear = [&](const kx2dPolyLine<T>& result, double factor) {
            EXPECT_LE(GetDeviation(polyLine, result), tolerance * factor + 3 * GeometryConstants<T>::relativeTolerance);
        };
        kx2dPolyLine<T> simplified = polyLine;
        SimplifyPolyLine(simplified, tolerance);
        expectNear(simplified, 1);
        if (polyLine.GetPoints().size() > 3 && !polyLine.IsClosed())
        {
            EXPECT_TRUE(DoPointsCoincide(simplified.GetStartPoint(), polyLine.GetStartPoint()));
            EXPECT_TRUE(DoPointsCoincide(simplified.GetEndPoint(), polyLine.GetEndPoint()));
        }
        before += polyLine.GetPoints().size();
        after += simplified.GetPoints().size();

        expectNear(SimplifyPolyLineByVertices(polyLine, tolerance), 1);
        expectNear(ReducePolyLine(polyLine, tolerance), 1);
        expectNear(ReducePolyLineIteratively(polyLine, tolerance), 1);
        // Three passes, each with a fifth more.
        expectNear(this->Reduce(polyLine, tolerance), 3.6);
    }
    EXPECT_LT(after, before * 3 / 4);

    kx2dPolyLine<T> line({{0, 0}, {0, 0}, {2, 3}, {2, 3}});
    SimplifyPolyLine(line, T(0.1));
    EXPECT_EQ(line, (kx2dPolyLine<T>({{0, 0}, {2, 3}})));
}

TYPED_TEST(SimplificationTest, ByVerticesSkipsAsManyAsTheDefinitionAllows)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const T tolerance = random.Flip() ? T(random.Integer(1, 4)) / 4 : T(std::pow(10, random.Number(-3, 0)));
        const kx2dPolyLine<T> polyLine = MakePolyLine<T>(random, random.Flip() ? 0 : double(tolerance));
        EXPECT_EQ(SimplifyPolyLineByVertices(polyLine, tolerance), SimplifySlowly(polyLine, tolerance));
    }
    const kx2dPolyLine<T> corner({{0, 0}, {1, 0}, {2, 0}, {2, 1}});
    for (const T nothing : {T(0), T(-1), T(NAN)})
        EXPECT_EQ(SimplifyPolyLineByVertices(corner, nothing), (kx2dPolyLine<T>({{0, 0}, {2, 0}, {2, 1}})));
}

TYPED_TEST(SimplificationTest, KeepsSpikes)
{
    using T = TypeParam;
    // Down and up again, thinner than the tolerance.
    const kx2dPolyLine<T> spike({{0, 0}, {5, 0}, {T(5.1), -5}, {T(5.2), 0}, {10, 0}});
    const kx2dPolyLine<T> blunt({{0, 0}, {5, 0}, {6, -5}, {7, 0}, {10, 0}});
    const T tolerance = T(0.2);
    std::vector<T> tolerances;
    EXPECT_EQ(MarkSpikes(spike, tolerances, tolerance), (std::vector<bool>{true, false, true, false, true}));
    EXPECT_EQ(tolerances[2], 0);
    EXPECT_EQ(MarkSpikes(blunt, tolerances, tolerance), (std::vector<bool>{true, false, false, false, true}));
    EXPECT_EQ(tolerances, (std::vector<T>{0, tolerance, tolerance, tolerance, 0}));

    kx2dPolyLine<T> simplified = spike;
    SimplifyPolyLine(simplified, tolerance);
    EXPECT_NE(std::ranges::find(simplified.GetPoints(), spike.GetPoints()[2]), simplified.GetPoints().end());
}

TYPED_TEST(SimplificationTest, HalvesAtTheFarthestPoint)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    const PolyLine path({{0, 0}, {1, T(0.05)}, {2, 0}, {3, 0}});
    const PolyLine kept({{0, 0}, {1, T(0.05)}, {3, 0}});
    for (const auto reduce : {&ReducePolyLine<T>, &ReducePolyLineIteratively<T>})
    {
        EXPECT_EQ(reduce(path, T(0.1)), PolyLine({{0, 0}, {3, 0}}));
        EXPECT_EQ(reduce(path, T(0.03)), kept);
        EXPECT_EQ(reduce(PolyLine(), 1), PolyLine());
    }
    EXPECT_EQ(ReducePolyLine(path, T(-1)), path);
    EXPECT_EQ(ReducePolyLineIteratively(path, T(-0.03)), kept);

    const PolyLine house({{0, 0}, {1, 0}, {1, 1}, {-1, 1}, {-1, 0}, {0, 0}});
    EXPECT_EQ(ReducePolyLine(house, T(0.01)), PolyLine({{1, 0}, {1, 1}, {-1, 1}, {-1, 0}, {1, 0}}));
    EXPECT_EQ(ReducePolyLineIteratively(house, T(0.01)), house);
}

TYPED_TEST(SimplificationTest, ReductorEndsARunWhereItLeavesTheConeOrComesBack)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    const PolyLine ends({{0, 0}, {20, 0}});
    EXPECT_EQ(this->Reduce(PolyLine({{0, 0}, {10, T(1.1)}, {20, 0}}), 1), ends);
    const PolyLine bent({{0, 0}, {10, T(1.3)}, {20, 0}});
    EXPECT_EQ(this->Reduce(bent, 1), bent);
    const PolyLine back({{0, 0}, {10, 0}, {5, T(0.5)}, {20, 0}});
    EXPECT_EQ(this->Reduce(back, 1), back);
    EXPECT_EQ(this->Reduce(PolyLine({{0, 0}, {T(0.3), 0}, {T(0.6), T(0.1)}, {T(0.9), 0}, {10, 0}}), 1),
              PolyLine({{0, 0}, {10, 0}}));
    EXPECT_EQ(this->Reduce(PolyLine({{0, 0}, {1, 0}}), 1), PolyLine({{1, 0}}));
}

TYPED_TEST(SimplificationTest, ConeHoldsTheWaysThroughAllDiscs)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    Random random(3);
    for (int i = 0; i < 3000; ++i)
    {
        const Point apex = random.Point2d<T>(1);
        struct Disc
        {
            Point center;
            T radius;
        };
        std::vector<Disc> discs;
        const double angle = random.Number(0, 6);
        for (int k = 0; k < 3; ++k)
        {
            const double distance = random.Number(2, 5), turn = angle + random.Number(-0.3, 0.3);
            discs.push_back(
                {apex + Point(T(distance * std::cos(turn)), T(distance * std::sin(turn))), T(random.Number(0.2, 1.5))});
        }
        DirectionCone<T> cone =
            MakeTangentCone<T>(apex, discs[0].center - apex, discs[0].radius / (discs[0].center - apex).Length());
        const bool isOpen =
            NarrowCone(cone, discs[1].center, discs[1].radius) && NarrowCone(cone, discs[2].center, discs[2].radius);
        int common = 0;
        for (int k = 0; k < 200; ++k)
        {
            const double turn = angle + random.Number(-1, 1);
            const Point way(T(std::cos(turn)), T(std::sin(turn)));
            double margin = 1e9;
            for (const Disc& disc : discs)
                margin = std::min(margin, double(disc.radius - std::abs(CrossProduct(disc.center - apex, way))));
            common += margin > 0;
            if (isOpen && std::abs(margin) > 1e-3)
            {
                ASSERT_EQ(IsInsideCone(cone, apex + way), margin > 0) << i;
            }
        }
        ASSERT_TRUE(isOpen || common == 0) << i;
    }

    const auto cross = [](const Point& center, T radius) {
        return CrossRayWithDisc<T>({0, 0}, {1, 0}, center, radius);
    };
    EXPECT_EQ(cross({5, 0}, 1).entry, Point(4, 0));
    EXPECT_EQ(cross({5, 0}, 1).exit, Point(6, 0));
    EXPECT_NEAR(cross({5, T(0.5)}, 1).entry.x, 5 - std::sqrt(0.75), 1e-6);
    EXPECT_FALSE(cross({5, 2}, 1).Exists());
    EXPECT_MESSAGE(CrossRayWithDisc<T>({0, 0}, {0, 0}, {5, 0}, 1), L"Can`t use zero length crossing ray");
}
