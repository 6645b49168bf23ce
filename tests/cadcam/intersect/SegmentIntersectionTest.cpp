/*
 * Checks whether two segments meet, and where. Random segments on whole coordinates are judged by
 * exact integer arithmetic, and the floating-point functions must agree with that verdict without
 * any allowance. Where the segments meet, the parameters and the appended point are checked
 * against each other. A table then fixes the answers for touches, overlaps and segments shrunk to
 * a point.
 */
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace cadcam;
using namespace cadcam::kxIsIntersect;

namespace
{

template <class T>
class SegmentIntersectionTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SegmentIntersectionTest, Precisions);

using Whole = kxTPoint2d<long>;

// Gives 1 when the point is left of the way from a to b, -1 when it is right and 0 when it is in
// line. If a equals b the result is 0 for every point.
int GetSide(const Whole& a, const Whole& b, const Whole& point)
{
    const long cross = CrossProduct(b - a, point - a);
    return (cross > 0) - (cross < 0);
}

bool IsOnSegment(const Whole& a, const Whole& b, const Whole& point)
{
    // In line and between the ends, which are included: there the vectors to a and b point in
    // opposite directions, or one is zero. If a equals b the product is the squared distance, so
    // the point itself is the sole match.
    return GetSide(a, b, point) == 0 && DotProduct(point - a, point - b) <= 0;
}

/// In whole numbers, so without any tolerance.
bool DoSegmentsShareAPoint(const Whole& a0, const Whole& a1, const Whole& b0, const Whole& b1)
{
    // Strict signs find proper crossings; touches and overlaps have a zero side and are left to
    // the end tests below.
    const bool isCrossing =
        GetSide(a0, a1, b0) * GetSide(a0, a1, b1) < 0 && GetSide(b0, b1, a0) * GetSide(b0, b1, a1) < 0;
    return isCrossing || IsOnSegment(a0, a1, b0) || IsOnSegment(a0, a1, b1) || IsOnSegment(b0, b1, a0) ||
           IsOnSegment(b0, b1, a1);
}

} // namespace

TYPED_TEST(SegmentIntersectionTest, AgreesWithWholeNumbersOnAGrid)
{
    using T = TypeParam;
    Random random(1);
    int meetings = 0;
    for (int i = 0; i < 200000; ++i)
    {
        // The small grid produces many touches, overlaps and zero lengths, the large one mostly
        // general positions.
        const int size = i % 2 == 0 ? 3 : 50;
        Whole ends[4];
        kxTPoint2d<T> p[4];
        for (int k = 0; k < 4; ++k)
        {
            ends[k] = {random.Integer(-size, size), random.Integer(-size, size)};
            p[k] = {T(ends[k].x), T(ends[k].y)};
        }
        const bool expected = DoSegmentsShareAPoint(ends[0], ends[1], ends[2], ends[3]);
        const auto text = [&]
        {
            std::ostringstream stream;
            for (const Whole& end : ends)
                stream << end.x << ',' << end.y << ' ';
            return stream.str();
        };
        ASSERT_EQ(CheckSegments(p[0], p[1], p[2], p[3]), expected) << text();
        // Swapping the segments and reversing one must not change the answer.
        ASSERT_EQ(CheckSegments(p[3], p[2], p[0], p[1]), expected) << text();

        std::vector<kxTPoint2d<T>> points;
        ASSERT_EQ(AppendSegmentsIntersectionPoint<T>({p[0], p[1]}, {p[2], p[3]}, points), expected);
        // Even an overlap adds a single point.
        ASSERT_EQ(points.size(), expected ? 1u : 0u);
        if (!expected)
            continue;
        ++meetings;
        const T t = GetSegmentsIntersectionParameter(p[0], p[1], p[2], p[3]);
        const T u = GetSegmentsIntersectionParameter(p[2], p[3], p[0], p[1]);
        const double precision = 100 * size * std::numeric_limits<T>::epsilon();
        ASSERT_TRUE(0 <= t && t <= 1 && 0 <= u && u <= 1) << text();
        ASSERT_LE((points.front() - p[2] - u * (p[3] - p[2])).Length(), precision) << text();
    }
    EXPECT_GT(meetings, 20000);
}

TYPED_TEST(SegmentIntersectionTest, KnowsWhereTheyMeet)
{
    using T = TypeParam;
    // An overlap yields the middle of the common part. From 0 to 4 and 3 to 9 that part is 3 to 4,
    // its middle 3.5, and 3.5 / 4 = 0.875.
    const struct
    {
        kxTPoint2d<T> a0, a1, b0, b1;
        bool areMeeting;
        T parameter;
    } cases[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, true, 0.5},   {{0, 0}, {2, 2}, {2, 2}, {5, 0}, true, 1},
        {{0, 0}, {2, 2}, {5, 0}, {0, 0}, true, 0},     {{0, 0}, {4, 0}, {1, 0}, {3, 0}, true, 0.5},
        {{0, 0}, {4, 0}, {3, 0}, {9, 0}, true, 0.875}, {{0, 0}, {1, 0}, {2, 0}, {3, 0}, false, 0},
        {{0, 0}, {4, 0}, {1, 1}, {3, 1}, false, 0},    {{0, 0}, {2, 2}, {1, 1}, {1, 1}, true, 0.5},
        {{0, 0}, {2, 0}, {1, 1}, {1, 1}, false, 0},    {{1, 1}, {1, 1}, {1, 1}, {1, 1}, true, 0},
    };
    for (const auto& [a0, a1, b0, b1, areMeeting, parameter] : cases)
    {
        EXPECT_EQ(CheckSegments(a0, a1, b0, b1), areMeeting);
        EXPECT_EQ(areMeeting ? GetSegmentsIntersectionParameter(a0, a1, b0, b1) : 0, parameter);
    }
    // A point just beyond an end of a segment is near it, but not on it.
    const T beyond = GeometryConstants<T>::relativeTolerance / 2;
    EXPECT_FALSE(CheckSegments<T>({0, 0}, {1, 1}, {1 + beyond, 1 + beyond}, {1 + beyond, 1 + beyond}));
}
