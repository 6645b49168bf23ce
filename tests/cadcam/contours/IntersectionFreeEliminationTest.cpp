/*
 * Checks that simplifying a set of closed contours together doesn't make them cross. MakeRings
 * produces noisy outlines around each other with narrow gaps; one copy goes through EliminateAll,
 * which may let them cross, and another through EliminateIntersectionFree. The first copy shows
 * how often crossings arise and serves as the expected result where none do. A half disc thinner
 * than the tolerance covers a contour from which nothing may be removed.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "support/Deviation.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace cadcam;
using Eliminator = kxParallelSegmentsEliminator;

namespace
{

template <class T>
class IntersectionFreeEliminationTest : public testing::Test
{
protected:
    using Contours = std::vector<kx2dContour<T>>;

    /// Closed outlines around each other, so close that they may cross when they are simplified.
    static Contours MakeRings(Random& random, int rings, int corners, double gap, double noise)
    {
        std::vector<kx2dPolyLine<T>> polyLines(static_cast<std::size_t>(rings));
        const double waves = random.Integer(0, 5), height = random.Number(0, 3);
        for (int i = 0; i < corners; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / corners;
            // The innermost radius stays between 6 - 3 and 6 + 3, so the outlines keep clear of
            // the origin.
            double radius = 6 + height * std::cos(waves * angle);
            for (auto& polyLine : polyLines)
            {
                polyLine.GetPoints().emplace_back(T(radius * std::cos(angle)), T(radius * std::sin(angle)));
                // The rings share their angles, and each is at least gap farther out than the one
                // before, so their corners can't change order.
                radius += gap + random.Number(0, noise);
            }
        }
        for (auto& polyLine : polyLines)
            polyLine.GetPoints().push_back(polyLine.GetStartPoint());
        return PolyLinesToContours(polyLines);
    }

    static std::size_t CountElements(const Contours& contours)
    {
        std::size_t count = 0;
        for (const auto& contour : contours)
            count += contour.GetElements().size();
        return count;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(IntersectionFreeEliminationTest, Precisions);

} // namespace

TYPED_TEST(IntersectionFreeEliminationTest, NeverLetsContoursMeet)
{
    using T = TypeParam;
    Random random(1);
    int spoilt = 0;
    std::size_t before = 0, after = 0;
    for (int i = 0; i < 150 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const T tolerance = T(random.Number(0.01, 0.2));
        // At the corners neighbouring rings are between 0.02 and 0.02 + tolerance apart, which is
        // close enough for simplified lines to cross.
        const auto source = this->MakeRings(random, random.Integer(1, 3), random.Integer(10, 60), 0.02, tolerance);
        ASSERT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(source));
        const bool keepStartPoint = random.Flip();
        auto careless = source, result = source;
        Eliminator::EliminateAll(careless, tolerance, keepStartPoint);
        const bool isSpoilt = kx2dSelfIntersectionChecker::IsContourSelfIntersecting(careless);
        spoilt += isSpoilt;

        Eliminator::EliminateIntersectionFree(result, tolerance, keepStartPoint);
        EXPECT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(result));
        for (std::size_t k = 0; k < source.size(); ++k)
        {
            EXPECT_TRUE(result[k].IsClosed());
            EXPECT_LE(GetMutualDeviation(source[k], result[k]), tolerance + GetRounding<T>(10));
            EXPECT_TRUE(!keepStartPoint || result[k].GetStartPoint() == source[k].GetStartPoint());
            // Where plain elimination causes no crossing, the careful one must not give up any
            // reduction and has to equal it.
            EXPECT_TRUE(isSpoilt || kxIsEqual::IsEqual<T>(result[k], careless[k], false));
        }
        before += this->CountElements(source);
        after += this->CountElements(result);
    }
    // More than 25 of the 150 sets must cross under EliminateAll, or the test would prove little.
    // The results must also keep less than four fifths of the elements.
    EXPECT_GT(spoilt, 25);
    EXPECT_LT(after * 5, before * 4);
}

TYPED_TEST(IntersectionFreeEliminationTest, KeepsWhatIsNarrowerThanTheTolerance)
{
    using T = TypeParam;
    const auto share = [](auto geometry) { return RandomGeometry<T>::Share2d(geometry); };
    // Half a disc.
    const kx2dArc<T> arc({0, 0}, 1, 30, 180);
    typename TestFixture::Contours contours(1);
    contours[0].AddGeometry(share(kx2dLine<T>(arc.GetEndPoint(), arc.GetStartPoint())));
    contours[0].AddGeometry(share(arc));
    const auto source = contours;
    // The arc rises 1 above its chord, less than the tolerance of 1.5, so taken alone it could
    // become a line. That line would fall onto the chord and leave no area.
    Eliminator::EliminateIntersectionFree(contours, T(1.5), true);
    EXPECT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contours));
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(contours[0], source[0], false));
}
