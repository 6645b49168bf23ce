/*
 * Checks cutting with random geometry as well as with small cases worked out by hand. Pieces of a
 * single line or arc are compared with the whole at matching parameters. Whole contours are cut at
 * ascending lengths, and both the cut contour and the split pieces are measured against the
 * original. Deviations are allowed up to a rounding bound, while points where elements or pieces
 * meet have to agree exactly. The random tests start from a fixed seed and stop at the first
 * failure, with the round number in the trace.
 */
#include "cadcam/contours/pieces/ContourCutting.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/SubGeometry.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ContourCuttingTest : public testing::Test
{
protected:
    static constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

    /// In ascending order, some repeated, some where elements end, some behind the end.
    static std::vector<T> MakeLengths(RandomGeometry<T>& make, const kx2dContour<T>& contour)
    {
        std::vector<T> lengths;
        T passed = 0;
        for (const auto& element : contour.GetElements())
        {
            passed += element->GetLength();
            // A cut exactly where an element ends has nothing to divide, so such lengths are mixed
            // in on purpose.
            if (make.random.Integer(0, 3) == 0)
                lengths.push_back(passed);
        }
        // The factor 1.1 reaches past the end: a contour of length 20 gets lengths up to 22.
        for (int i = make.random.Integer(0, 5); i > 0; --i)
            lengths.insert(lengths.end(), std::size_t(make.random.Integer(1, 2)),
                           T(make.random.Number(0, 1.1 * passed)));
        std::ranges::sort(lengths);
        return lengths;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourCuttingTest, Precisions);

} // namespace

TYPED_TEST(ContourCuttingTest, TakesPiecesOutOfLinesAndArcs)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    // Takes from and to as shares of the whole. With from greater than to the piece has to run
    // backwards: for 0.8 and 0.2 the share 0.25 is expected at 0.8 - 0.25 * 0.6 = 0.65 of the
    // whole.
    const auto expectPiece = [](const kx2dGeometry<T>& whole, const kx2dGeometry<T>& piece, T from, T to)
    {
        // A piece that is next to straight comes as a line.
        const double rounding = GetRounding<T>(500);
        EXPECT_NEAR(piece.GetLength(), std::abs(to - from) * whole.GetLength(), rounding);
        for (const T share : {T(0), T(0.25), T(0.5), T(0.8), T(1)})
        {
            const auto expected = kxGeometryEvaluator::GetPointFromParameter(whole, from + share * (to - from));
            // A piece of length zero is represented by its start point instead of being evaluated
            // at a parameter.
            const auto point = piece.GetLength() == 0 ? piece.GetStartPoint()
                                                      : kxGeometryEvaluator::GetPointFromParameter(piece, share);
            EXPECT_LE((point - expected).Length(), rounding);
        }
    };
    for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        auto geometry = make.random.Flip() ? make.Share2d(make.Line2d()) : make.Share2d(make.Arc2d());
        // Full circles in both directions: round 5 turns by 360 degrees, round 10 by -360.
        if (i % 5 == 0)
            geometry = make.Share2d(kx2dArc<T>(make.Point2d(), 3, T(make.random.Number(0, 360)), i % 2 ? 360 : -360));
        T from = T(make.random.Number(0, 1)), to = T(make.random.Number(0, 1));
        // Some pieces are only a few epsilon long, which is where a piece may shrink to nothing.
        // The minimum keeps the parameter within the geometry.
        if (make.random.Integer(0, 4) == 0)
            to = std::min<T>(1, from + T(make.random.Number(0, 5)) * this->epsilon);
        intersect::kx2dSubGeometryCalculator<T> calculator(from, to);
        geometry->AcceptConstVisitor(calculator);
        expectPiece(*geometry, *calculator.GetResult(), from, to);
        // The calculator runs backwards when from is greater than to, but GetSubGeometry goes on
        // round through the start of an arc, so its distances are put in order first.
        if (from > to)
            std::swap(from, to);
        const T length = geometry->GetLength();
        // No piece may come back, which is accepted here. Dividing the rounded distances by the
        // length again gives the shares that were really asked for.
        if (const auto piece = GetSubGeometry(*geometry, from * length, to * length))
            expectPiece(*geometry, *piece, from * length / length, to * length / length);
    }
}

TEST(SubGeometry, HandlesDistancesOutsideAndAcrossTheStart)
{
    const kx2dLine<double> line({0, 0}, {10, 0});
    const struct
    {
        // Distances in reverse order turn the line round, an end behind the line extends it to 15,
        // and distances within 1e-13 of the ends snap to 0 and 10.
        double start, end, from, to;
    } cases[] = {{2, 7, 2, 7}, {7, 2, 7, 2}, {5, 15, 5, 15}, {1e-13, 10 - 1e-13, 0, 10}};
    for (const auto& [start, end, from, to] : cases)
    {
        const auto piece = GetSubGeometry(line, start, end);
        EXPECT_DOUBLE_EQ(piece->GetStartPoint().x, from);
        EXPECT_DOUBLE_EQ(piece->GetEndPoint().x, to);
    }
    // A start behind the end gives no piece, and neither does a line without length.
    EXPECT_FALSE(GetSubGeometry(line, 12, 15));
    EXPECT_FALSE(GetSubGeometry(kx2dLine<double>(), 0, 1));

    // From three quarters of a quarter circle on round to its first quarter.
    const kx2dArc<double> arc({0, 0}, 1, 0, -90);
    // In quarter circles the way is 0.25 to the end of the arc, 3 through the open part and 0.25
    // from its start, together 3.5.
    const double length = arc.GetLength();
    EXPECT_NEAR(GetSubGeometry(arc, 0.75 * length, 0.25 * length)->GetLength(), 3.5 * length, 1e-12);

    const kx2dPolyLine<double> polyLine({{0, 0}, {1, 0}, {1, 1}});
    // A polyline is handed back only as a whole; asking for a part raises the message.
    EXPECT_TRUE(kxIsEqual::IsEqual<double>(*GetSubGeometry(polyLine, 0, 2), polyLine, false));
    EXPECT_MESSAGE(GetSubGeometry(polyLine, 0, 1), L"Not implemented");
}

TYPED_TEST(ContourCuttingTest, CutsAndSplitsWithoutChangingTheWay)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 2000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            kx2dContour<T> contour = make.Contour2d(make.random.Integer(1, 5));
            // Adds closed contours to the mix, because splitting treats them differently from open
            // ones.
            if (make.random.Flip())
                contour.AddGeometry(make.Share2d(kx2dLine<T>(contour.GetEndPoint(), contour.GetStartPoint())));
            const T whole = contour.GetLength();
            if (whole < 1)
                continue;
            const std::vector<T> lengths = this->MakeLengths(make, contour);
            const kx2dContour<T> cut = CutContourAtLengths(contour, lengths);
            const double rounding = GetRounding<T>(whole + 10);
            EXPECT_TRUE(cut.IsContinuous(0));
            EXPECT_EQ(cut.GetStartPoint(), contour.GetStartPoint());
            EXPECT_EQ(cut.GetEndPoint(), contour.GetEndPoint());
            EXPECT_NEAR(cut.GetLength(), whole, rounding);
            EXPECT_LE(GetMutualDeviation(contour, cut, 5), rounding);

            // Distances from the start to the joints of the cut contour. Each requested length
            // needs a joint close by, and one behind the end counts as the end itself.
            std::vector<T> joints{0};
            for (const auto& element : cut.GetElements())
                joints.push_back(joints.back() + element->GetLength());
            for (const T length : lengths)
            {
                const T nearest = *std::ranges::min_element(joints, {}, [&](T at) { return std::abs(at - length); });
                EXPECT_NEAR(nearest, std::min(length, joints.back()), rounding);
            }

            const std::vector<kx2dContour<T>> pieces = SplitContourAtLengths(contour, lengths);
            T sum = 0;
            for (const kx2dContour<T>& piece : pieces)
            {
                sum += piece.GetLength();
                EXPECT_TRUE(piece.IsContinuous(0));
            }
            for (std::size_t piece = 1; piece < pieces.size(); ++piece)
                EXPECT_EQ(pieces[piece].GetStartPoint(), pieces[piece - 1].GetEndPoint());
            // Only a closed contour is held to keeping its full length, since there the part
            // before the first cut belongs to the piece that runs through the start.
            if (contour.IsClosed())
            {
                EXPECT_EQ(pieces.back().GetEndPoint(), pieces.front().GetStartPoint());
                EXPECT_NEAR(sum, whole, rounding);
            }
        }
    }
}

TYPED_TEST(ContourCuttingTest, JoinsWhatComesBeforeTheFirstCutToTheEnd)
{
    using T = TypeParam;
    const auto square = MakeContourFromPolyLine(kx2dPolyLine<T>({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}));
    // The square is 40 long. Cuts at 5, 5 and 7 give a piece from 7 through the start to 5, which
    // is 38 long, and one of 2; the repeated 5 adds no empty piece. A single cut at 5 only moves
    // the start, a cut at 40 is the same as one at 0, and 50 lies behind the end and is ignored.
    const struct
    {
        std::vector<T> lengths;
        std::vector<T> starts; ///< as distances along the square
        std::vector<T> pieces;
    } cases[] = {
        {{}, {0}, {40}},
        {{5, 25}, {25, 5}, {20, 20}},
        {{0, 20}, {0, 20}, {20, 20}},
        {{5, 5, 7}, {7, 5}, {38, 2}},
        {{5}, {5}, {40}},
        {{50}, {0}, {40}},
        {{20, 40}, {0, 20}, {20, 20}},
        {{5, 50}, {5}, {40}},
    };
    for (const auto& [lengths, starts, pieces] : cases)
    {
        const auto result = SplitContourAtLengths(square, lengths);
        ASSERT_EQ(result.size(), pieces.size());
        for (std::size_t i = 0; i < pieces.size(); ++i)
        {
            EXPECT_NEAR(result[i].GetLength(), pieces[i], 1e-5);
            const auto start = kxGeometryEvaluator::GetPointFromParameter(square, starts[i] / 40);
            EXPECT_LE((result[i].GetStartPoint() - start).Length(), 1e-5);
        }
    }
    const kx2dPolyLine<T> line({{0, 0}, {10, 0}});
    // The repeated 7 inserts one point, 10 coincides with the last point and 12 lies behind it, so
    // neither of these adds another.
    EXPECT_EQ(InsertPointsAtLengths<T>(line, {2, 7, 7, 10, 12}), kx2dPolyLine<T>({{0, 0}, {2, 0}, {7, 0}, {10, 0}}));
}
