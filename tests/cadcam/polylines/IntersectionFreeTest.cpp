/*
 * Turns closed, sickle-shaped contours into polylines and checks that no two of the resulting
 * segments cross. The shapes are bounded by two arcs and two short lines, and a pairwise segment
 * test judges every result, for float and for double. Random nested rings are also compared with
 * their contours in both directions, so neither strays beyond the tolerance. Fixed shapes then
 * cover permitted crossings, nearly coincident outlines and contours without extent.
 */
#include "cadcam/contours/repair/kxPolygonizerUtils.h"
#include "support/Deviation.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

template <class T>
class IntersectionFreeTest : public testing::Test
{
protected:
    using Make = RandomGeometry<T>;

    /// Around a centre from one angle to another, between two radii.
    static kx2dContour<T> MakeSickle(const kxTPoint2d<T>& center, T inner, T outer, T from, T sweep)
    {
        // Both arcs run the same way, so the inner one is reversed as a shared copy while back
        // keeps its direction. With radii 4 and 6 around the origin and a sweep of 180, the path
        // is (6, 0), (-6, 0), (-4, 0), (4, 0) and back to (6, 0).
        const kx2dArc<T> there(center, outer, from, sweep), back(center, inner, from, sweep);
        const auto backwards = Make::Share2d(back);
        backwards->Reverse();
        kx2dContour<T> contour;
        contour.AddGeometry(Make::Share2d(there));
        contour.AddGeometry(Make::Share2d(kx2dLine<T>(there.GetEndPoint(), back.GetEndPoint())));
        contour.AddGeometry(backwards);
        contour.AddGeometry(Make::Share2d(kx2dLine<T>(back.GetStartPoint(), there.GetStartPoint())));
        return contour;
    }

    // Segments that merely touch, share an end or lie on one line give a product of zero and don't
    // count, so neighbours in a polyline raise no alarm.
    static bool DoSegmentsCross(const std::vector<kx2dPolyLine<T>>& polyLines)
    {
        std::vector<kx2dLine<T>> segments;
        for (const auto& polyLine : polyLines)
            segments.insert(segments.end(), polyLine.LinesBegin(), polyLine.LinesEnd());
        const auto areOnBothSides = [](const kx2dLine<T>& line, const kx2dLine<T>& other)
        {
            const auto getSide = [&](const kxTPoint2d<T>& p)
            {
                const auto &a = line.GetStartPoint(), &b = line.GetEndPoint();
                // The sign tells on which side of the line p lies. For (0, 0) to (2, 0), the
                // points (1, -1) and (1, 1) give -2 and 2, hence a negative product. Widening
                // comes before the subtraction, so small differences aren't rounded in T.
                return ((long double)b.x - a.x) * ((long double)p.y - a.y) -
                       ((long double)b.y - a.y) * ((long double)p.x - a.x);
            };
            return getSide(other.GetStartPoint()) * getSide(other.GetEndPoint()) < 0;
        };
        for (auto a = segments.begin(); a != segments.end(); ++a)
            for (auto b = segments.begin(); b != a; ++b)
                if (areOnBothSides(*a, *b) && areOnBothSides(*b, *a))
                    return true;
        return false;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(IntersectionFreeTest, Precisions);

} // namespace

TYPED_TEST(IntersectionFreeTest, KeepsNarrowRingsApart)
{
    using T = TypeParam;
    Random random(1);
    int crossing = 0;
    for (int i = 0; i < GetCaseCount(100); ++i)
    {
        SCOPED_TRACE(i);
        // Arcs so near to each other that their chords cross.
        const T tolerance = T(random.Number(0.01, 0.3));
        const auto gap = [&] { return T(tolerance * random.Number(0.05, 2)); };
        std::vector<kx2dContour<T>> contours;
        const auto center = random.Point2d<T>(10);
        T radius = 8;
        // One gap is the width of a ring, the next the distance to the following ring. Three rings
        // use up to five gaps of at most 0.6 each, so the innermost radius stays at about 5 or
        // more.
        for (int k = random.Integer(1, 3); k > 0; --k, radius -= gap())
        {
            const T outer = radius;
            radius -= gap();
            contours.push_back(
                this->MakeSickle(center, radius, outer, T(random.Number(0, 360)), T(random.Number(20, 350))));
        }
        // Counts how often a plain conversion of the same contours crosses. Without enough such
        // cases the check below would prove little.
        crossing += this->DoSegmentsCross(ContoursToPolyLines<T>(contours, {tolerance / 2, tolerance / 1000, false}));

        const auto polyLines =
            kxPolygonizerUtils::PolygonizeIntersectionFree(contours, tolerance, random.Flip(), false);
        ASSERT_FALSE(this->DoSegmentsCross(polyLines));
        const auto expectNear = [&](const auto& from, const auto& to)
        {
            for (const auto& chain : from)
                for (const auto& sample : Sample(chain, 10).points)
                    ASSERT_LE(std::sqrt(kxMinSquaredDistance::CalculateToGeometry({T(sample.x), T(sample.y)}, to)),
                              tolerance);
        };
        // Both directions are needed: a ring missing from the result would go unnoticed here and
        // show up only in the second call.
        expectNear(polyLines, contours);
        expectNear(contours, polyLines);
    }
    EXPECT_GT(crossing, 10);
}

TYPED_TEST(IntersectionFreeTest, LetsContoursCrossOnRequest)
{
    using T = TypeParam;
    std::vector<kx2dContour<T>> contours{this->MakeSickle({0, 0}, 4, 6, 0, 180),
                                         this->MakeSickle({3, 0}, 4, 6, 0, 180)};
    // Takes contours by reference, so later calls work on whatever has been assigned to it by
    // then.
    const auto polygonize = [&](bool mayCross)
    { return kxPolygonizerUtils::PolygonizeIntersectionFree(contours, T(0.01), false, mayCross); };
    EXPECT_TRUE(this->DoSegmentsCross(polygonize(true)));
    EXPECT_EQ(polygonize(true).size(), 2u);
    EXPECT_FALSE(this->DoSegmentsCross(polygonize(false)));

    // Thin ones that lie nearly on each other cross again and again.
    Random random(2);
    for (int i = 0; i < 50; ++i)
    {
        const auto makeThin = [&](const kxTPoint2d<T>& center)
        { return this->MakeSickle(center, T(4.98), 5, T(random.Number(0, 100)), T(random.Number(60, 250))); };
        // The rings are 0.02 wide and their centres 0.001 apart, so the outlines run almost along
        // each other.
        contours = {makeThin({100, 100}), makeThin({T(100.001), 100})};
        EXPECT_FALSE(
            this->DoSegmentsCross(kxPolygonizerUtils::PolygonizeIntersectionFree(contours, T(0.01), false, false)));
    }

    contours[0] = this->MakeSickle({0, 0}, 4, 6, 0, 180);
    // What has no extent leaves nothing.
    contours = {kx2dContour<T>(), kx2dContour<T>(), contours[0]};
    contours[1].AddGeometry(RandomGeometry<T>::Share2d(kx2dLine<T>({1, 1}, {1, 1})));
    EXPECT_EQ(polygonize(false).size(), 1u);
    // A contour counts as empty when it has no elements. The one with a line of no length stays
    // here, although it yields no polyline above.
    EXPECT_EQ(kxPolygonizerUtils::RemoveEmptyContours(contours).size(), 2u);
    // Only the group without any element is dropped, and only the last group holds something that
    // yields a polyline.
    const std::vector<std::vector<kx2dContour<T>>> groups{{contours[0]}, {contours[1]}, contours};
    EXPECT_EQ(kxPolygonizerUtils::RemoveEmptyContours(groups).size(), 2u);
    EXPECT_EQ(kxPolygonizerUtils::Polygonize(groups, T(0.1)).size(), 1u);
}
