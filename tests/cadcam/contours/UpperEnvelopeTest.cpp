/*
 * Tests the upper envelope of line segments, which tells for each x which segment is highest.
 * Random segments are added one by one, and the resulting pieces are compared with a plain search
 * through the segments. Fixed examples then show where pieces are cut, which one wins a tie, and
 * how gaps between segments appear as pieces of their own.
 */
#include "cadcam/contours/pieces/kxUpperEnvelope.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <optional>

using namespace cadcam;

namespace
{

template <class T>
class UpperEnvelopeTest : public testing::Test
{
protected:
    using Segment = typename kxUpperEnvelope<T>::Segment;

    /// From, to and id of each piece; -2 for a gap.
    static std::vector<std::vector<T>> GetRanges(const kxUpperEnvelope<T>& envelope)
    {
        std::vector<std::vector<T>> ranges;
        for (const Segment& piece : envelope.GetPieces())
            ranges.push_back({piece.x0, piece.x1, piece.IsGap() ? T(-2) : T(piece.id)});
        return ranges;
    }
    using Ranges = std::vector<std::vector<T>>;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(UpperEnvelopeTest, Precisions);

} // namespace

TYPED_TEST(UpperEnvelopeTest, HasTheHighestSegmentEverywhere)
{
    using T = TypeParam;
    const double tolerance = std::is_same_v<T, float> ? 1e-4 : 1e-11;
    Random random(1);
    for (int i = 0; i < GetCaseCount(1000); ++i)
    {
        // On the grid segments end and cross in common points.
        const bool onGrid = random.Flip();
        const auto coordinate = [&] { return onGrid ? T(random.Integer(0, 12)) : T(random.Number(0, 12)); };
        kxUpperEnvelope<T> envelope;
        std::vector<typename kxUpperEnvelope<T>::Segment> segments;
        // Counts accepted segments, so one that is too steep is replaced by another draw.
        for (int count = random.Integer(1, 12); int(segments.size()) < count;)
        {
            const T xa = coordinate(), ya = coordinate(), xb = coordinate(), yb = coordinate();
            // Where a segment is too steep, values can't be compared.
            if (xa != xb && std::abs(xa - xb) < T(0.1))
                continue;
            // The id is the index that the segment gets in segments. A vertical one is not stored
            // there and the next one reuses its id, which does no harm as it must not show up in
            // the envelope.
            envelope.AddSegment(xa, ya, xb, yb, int(segments.size()));
            if (xa != xb)
                segments.emplace_back(std::min(xa, xb), xa < xb ? ya : yb, std::max(xa, xb), xa < xb ? yb : ya, 0);
        }
        const auto& pieces = envelope.GetPieces();
        for (std::size_t k = 0; k < pieces.size(); ++k)
        {
            ASSERT_LT(pieces[k].x0, pieces[k].x1);
            // Pieces follow each other without a break, since gaps are pieces too.
            ASSERT_TRUE(k == 0 || pieces[k].x0 == pieces[k - 1].x1);
            if (pieces[k].x1 - pieces[k].x0 < tolerance)
                continue;
            // Stays off the ends of the piece, where a neighbour may be just as high.
            for (const T share : {T(0.01), T(0.4), T(0.99)})
            {
                const T x = pieces[k].x0 + share * (pieces[k].x1 - pieces[k].x0);
                std::optional<T> highest;
                // Heights are never negative, so -1 gives way to the first segment found.
                for (const auto& segment : segments)
                    if (segment.x0 <= x && x <= segment.x1)
                        highest = std::max(highest.value_or(-1), segment.ValueAt(x));
                ASSERT_EQ(pieces[k].IsGap(), !highest);
                if (!highest)
                    continue;
                ASSERT_NEAR(pieces[k].ValueAt(x), *highest, tolerance);
                // The id must name a segment that really reaches this height, not just any below
                // it.
                ASSERT_NEAR(segments[pieces[k].id].ValueAt(x), *highest, tolerance);
            }
        }
    }
}

TYPED_TEST(UpperEnvelopeTest, JoinsAndKeepsPieces)
{
    using T = TypeParam;
    using Ranges = typename TestFixture::Ranges;
    kxUpperEnvelope<T> apart;
    apart.AddSegment(0, 1, 2, 3, 1);
    // This one is given from right to left, and the next is vertical and adds nothing.
    apart.AddSegment(6, 4, 5, 4, 2);
    apart.AddSegment(3, 0, 3, 9, 3);
    EXPECT_EQ(this->GetRanges(apart), (Ranges{{0, 2, 1}, {2, 5, -2}, {5, 6, 2}}));

    kxUpperEnvelope<T> above = apart, across = apart;
    above.AddSegment(1, 3.5, 5.5, 3.5, 4);
    EXPECT_EQ(this->GetRanges(above), (Ranges{{0, 1, 1}, {1, 5, 4}, {5, 6, 2}}));
    // The first piece is cut at x = 1, where its line has risen from 1 to 2.
    EXPECT_EQ(above.GetPieces()[0].y1, 2);
    across.AddSegment(1, 2.5, 5.5, 2.5, 4);
    // The rising line y = 1 + x reaches 2.5 at x = 1.5, so it is on top again from there to its
    // end at 2.
    EXPECT_EQ(this->GetRanges(across), (Ranges{{0, 1, 1}, {1, 1.5, 4}, {1.5, 2, 1}, {2, 5, 4}, {5, 6, 2}}));

    // The first one stays where others are as high.
    across.AddSegment(0, 1, 2, 3, 5);
    EXPECT_EQ(this->GetRanges(across)[0], (std::vector<T>{0, 1, 1}));

    kxUpperEnvelope<T> low;
    low.AddSegment(2, 1, 4, 1, 1);
    kxUpperEnvelope<T> left = low, right = low;
    left.AddSegment(0, 5, 3, 5, 2);
    // Both parts of the new segment stay separate at x = 2, where the old one began.
    EXPECT_EQ(this->GetRanges(left), (Ranges{{0, 2, 2}, {2, 3, 2}, {3, 4, 1}}));
    right.AddSegment(3, 5, 6, 5, 2);
    EXPECT_EQ(this->GetRanges(right), (Ranges{{2, 3, 1}, {3, 6, 2}}));
    right.AddSegment(6, 0, 7, 0, 3);
    // The new segment starts where the last piece ends, so no gap comes between them.
    EXPECT_EQ(this->GetRanges(right).size(), 3u);
}
