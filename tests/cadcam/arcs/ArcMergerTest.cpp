/*
 * Checks the merging of neighbouring arcs that run on one circle. Known arcs are cut into pieces,
 * and merging must give back the original, in float and in double and also for full circles. Other
 * cases pin what must stay apart: arcs that change side, radius or direction, or that add up to
 * more than a circle. The last test shows how a closed contour is handled when a run of arcs
 * passes over its start.
 */
#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "misc/units/Angles.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"
#include "support/RandomOutlines.h"

#include <algorithm>

using namespace cadcam;

namespace
{

/// The arc in consecutive pieces that meet exactly.
template <class T>
kx2dContour<T> Cut(const kx2dArc<T>& arc, int pieces, Random& random)
{
    std::vector<double> shares{0};
    // The cuts stray from even spacing by at most 0.3 of a piece, so they stay in order and no
    // piece gets shorter than 0.4 of an even one. With four pieces the first cut falls between
    // 0.175 and 0.325.
    for (int i = 1; i < pieces; ++i)
        shares.push_back((i + random.Number(-0.3, 0.3)) / pieces);
    shares.push_back(1);
    kx2dContour<T> contour;
    kxTPoint2d<T> start = arc.GetStartPoint();
    for (int i = 0; i < pieces; ++i)
    {
        const T from = T(arc.GetStartAngle() + shares[i] * arc.GetSweepAngle());
        const T sweep = T((shares[i + 1] - shares[i]) * arc.GetSweepAngle());
        // Brings the start angle back into one turn: 350 + 20 becomes 10. Clockwise arcs can get
        // below zero, which this handles as well.
        const kx2dArc<T> piece(arc.GetCenter(), arc.GetRadius(), measures::FloorModulo<T>(from, 360), sweep);
        // Points computed from angles differ by rounding between neighbours. Handing on the end of
        // one piece as the start of the next makes them meet exactly, and the last piece takes the
        // end of the whole arc.
        const kxTPoint2d<T> end = i + 1 == pieces ? arc.GetEndPoint() : piece.GetEndPoint();
        contour.AddGeometry(RandomGeometry<T>::Share2d(
            kx2dArc<T>(piece.GetCenter(), piece.GetRadius(), piece.GetStartAngle(), sweep, start, end)));
        start = end;
    }
    return contour;
}

template <class T>
class ArcMergerTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcMergerTest, Precisions);

} // namespace

TYPED_TEST(ArcMergerTest, RestoresArcsFromTheirPieces)
{
    using T = TypeParam;
    // The unit for the limits below: in float the centre may be off by 0.002 and the sweep by 0.02
    // degrees.
    const double precision = std::is_same_v<T, float> ? 2e-4 : 1e-8;
    RandomGeometry<T> make(1, false);
    int merged = 0, total = 0;
    for (int i = 0; i < 5000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        kx2dArc<T> arc = make.Arc2d();
        // Every fifth arc becomes a full circle that keeps its sense.
        if (i % 5 == 0)
            arc.SetSweepAngle(arc.IsClockwise() ? -360 : 360);
        // Short or tiny arcs say too little about their centre. They are left out before the total
        // is counted, so they don't affect the share of merged arcs.
        if (std::abs(arc.GetSweepAngle()) < 20 || arc.GetRadius() < 1)
            continue;
        const kx2dContour<T> pieces = Cut(arc, make.random.Integer(2, 5), make.random);
        const kx2dContour<T> result = kx2dArcMerger::MergeContourArcs(pieces, true);
        ++total;
        if (result.GetElements().size() != 1)
            continue;
        ++merged;
        // The cast to a reference throws if the single element is not an arc, which fails the
        // test.
        const auto& whole = dynamic_cast<const kx2dArc<T>&>(*result.GetElements().front());
        EXPECT_EQ(whole.GetStartPoint(), arc.GetStartPoint());
        EXPECT_EQ(whole.GetEndPoint(), arc.GetEndPoint());
        EXPECT_LE((whole.GetCenter() - arc.GetCenter()).Length(), precision * 10);
        EXPECT_NEAR(whole.GetRadius(), arc.GetRadius(), precision * 10);
        EXPECT_NEAR(whole.GetSweepAngle(), arc.GetSweepAngle(), precision * 100);
    }
    // In float the pieces of a flat arc don't tell its centre well enough.
    EXPECT_GE(merged, (std::is_same_v<T, float> ? total * 95 / 100 : total));
}

TEST(ArcMerger, ClosesCirclesOfEitherSenseAnywhere)
{
    Random random(2);
    for (int i = 0; i < 1000; ++i)
    {
        // The centre may be thousands of radii away from the origin, where coordinates keep fewer
        // digits for the circle itself.
        const kx2dArc<double> circle(random.Point2d<double>(5000), random.Number(1, 10), random.Number(0, 360),
                                     random.Flip() ? 360 : -360);
        const auto merged = kx2dArcMerger::MergeContourArcs(Cut(circle, random.Integer(2, 5), random), true);
        ASSERT_EQ(merged.GetElements().size(), 1u) << i;
        // Start and end coincide, so the points can't tell 360 from -360 or from nothing. The
        // sweep has to come from the pieces, and it must be exact.
        EXPECT_EQ(dynamic_cast<const kx2dArc<double>&>(*merged.GetElements().front()).GetSweepAngle(),
                  circle.GetSweepAngle());
    }
}

TYPED_TEST(ArcMergerTest, KeepsWhatDoesNotRunOnOneCircle)
{
    using T = TypeParam;
    using Arc = kx2dArc<T>;
    const auto merge = [](std::initializer_list<Arc> arcs)
    {
        kx2dContour<T> contour;
        for (const Arc& arc : arcs)
            contour.AddGeometry(RandomGeometry<T>::Share2d(arc));
        return kx2dArcMerger::MergeContourArcs(contour, true).GetElements().size();
    };
    EXPECT_EQ(merge({Arc({0, 0}, 1, 0, 90), Arc({0, 0}, 1, 90, 90)}), 1u);
    // Both arcs have radius 1 and share a tangent at (0, 1), but their centres lie on opposite
    // sides of it.
    EXPECT_EQ(merge({Arc({0, 0}, 1, 0, 90), Arc({0, 2}, 1, 270, -90)}), 2u) << "an S";
    EXPECT_EQ(merge({Arc({0, 0}, 1, 0, 90), Arc({0, -1}, 2, 90, 90)}), 2u) << "tangent, but wider";
    // The sweeps add up to 500 degrees, which one arc can't hold.
    EXPECT_EQ(merge({Arc({0, 0}, 1, 0, 200), Arc({0, 0}, 1, 200, 300)}), 2u) << "more than a circle";
    // Its end lies on the circle of the first arc again, but it turns back where they meet.
    const Arc half({-2, 2}, 2, 90, 180), back({-5, -12}, T(std::sqrt(153)), T(75.9637565), T(3.2));
    // The first arc ends at (-2, 0) heading right, and the second leaves from there to the left.
    // It ends near (-2.67, 0.15), which is 1.97 from the first centre and so within 0.06 of the
    // radius 2. Checking the end points alone would let it through.
    Arc merged;
    EXPECT_FALSE(kx2dArcMerger::MergeTwoArcs(half, back, T(0.06), merged));

    kx2dContour<T> withPoint;
    withPoint.AddGeometry(RandomGeometry<T>::Share2d(Arc({0, 0}, 1, 0, 90)));
    withPoint.AddGeometry(RandomGeometry<T>::Share2d(kx2dPoint<T>(0, 1)));
    EXPECT_MESSAGE(kx2dArcMerger::MergeContourArcs(withPoint, false), L"Not implemented");
}

TEST(ArcMerger, TakesFlatArcsOfVeryDifferentRadii)
{
    Random random(1);
    for (int i = 0; i < 5000; ++i)
    {
        SCOPED_TRACE(i);
        const kxTPoint2d<double> start = random.Point2d<double>(10000), along = random.Point2d<double>(1);
        // Drawing the exponent makes the sweeps differ by up to a factor of 1000, and the radii
        // with them.
        const auto getSweep = [&] { return std::pow(10, random.Number(-6, -3)); };
        // All three points lie on one line, and the second chord has between a hundredth and the
        // full length of the first.
        const kx2dContour<double> contour = OutlineBuilder(start)
                                                .ArcTo(start + along, getSweep())
                                                .ArcTo(start + random.Number(1.01, 2) * along, getSweep());
        const kx2dContour<double> merged = kx2dArcMerger::MergeContourArcs(contour, true);
        // Whether the two become one is left open. Either way the end must be exact and the length
        // almost unchanged.
        ASSERT_EQ(merged.GetEndPoint(), contour.GetEndPoint());
        ASSERT_NEAR(merged.GetLength(), contour.GetLength(), 1e-4);
    }
}

TYPED_TEST(ArcMergerTest, StartsAClosedContourWhereARunStarts)
{
    using T = TypeParam;
    const auto share = [](auto geometry) { return RandomGeometry<T>::Share2d(geometry); };
    kx2dContour<T> contour;
    // The contour is a half disc whose arc is in three pieces. Its start lies within the arc, at
    // 60 degrees. The ends at (-1, 0) and (1, 0) are given outright so that arcs and line meet
    // exactly.
    contour.AddGeometry(share(kx2dArc<T>({0, 0}, 1, 60, 60)));
    contour.AddGeometry(share(kx2dArc<T>({0, 0}, 1, 120, 60, contour.GetEndPoint(), {-1, 0})));
    contour.AddGeometry(share(kx2dLine<T>({-1, 0}, {1, 0})));
    contour.AddGeometry(share(kx2dArc<T>({0, 0}, 1, 0, 60, {1, 0}, contour.GetStartPoint())));
    ASSERT_TRUE(contour.IsClosed());

    // With false the start may move. The last piece then joins the first two into a half circle of
    // length pi, and the contour begins with the line.
    const kx2dContour<T> merged = kx2dArcMerger::MergeContourArcs(contour, false);
    ASSERT_EQ(merged.GetElements().size(), 2u);
    EXPECT_TRUE(kxGeometryUtils::Is2dLine(*merged.GetElements().front()));
    EXPECT_TRUE(merged.IsClosed());
    EXPECT_NEAR(merged.GetElements().back()->GetLength(), std::numbers::pi, 1e-5);

    // With true the start stays at 60 degrees. The two pieces after it merge, but the last one
    // remains apart, which makes three elements.
    const kx2dContour<T> kept = kx2dArcMerger::MergeContourArcs(contour, true);
    EXPECT_EQ(kept.GetElements().size(), 3u);
    EXPECT_EQ(kept.GetStartPoint(), contour.GetStartPoint());
    // The input still has its four elements, as merging works on a result of its own.
    EXPECT_EQ(contour.GetElements().size(), 4u);
}
