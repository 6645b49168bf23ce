/*
 * Checks that circular arcs are replaced by the tangent lines at their ends, in float and double.
 * The cases wrap arcs in a contour, run the eliminator with or without a length limit, and look at
 * the joints, elements or error that come out. The first test takes arcs whose tangents are drawn,
 * whole or cut at the limit; the second takes arcs that stay arcs.
 */
#include "cadcam/arcs/kx2dArcsEliminator.h"

#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

template <class T>
class ArcsEliminator : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using ContourPointer = misc::kxAutoPointer<kx2dContour<T>>;

    template <class G>
    static ContourPointer MakeContour(const G& geometry)
    {
        ContourPointer contour(new kx2dContour<T>);
        contour->AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new G(geometry)));
        return contour;
    }
    static ContourPointer Eliminate(const kx2dArc<T>& arc, T limit = kx2dArcsEliminator<T>::noLimit)
    {
        return kx2dArcsEliminator<T>(limit).EliminateArcs(MakeContour(arc), false);
    }
    static constexpr T tolerance = 2 * GeometryConstants<T>::relativeTolerance;
};

using Scalars = testing::Types<float, double>;

} // namespace

TYPED_TEST_SUITE(ArcsEliminator, Scalars);

TYPED_TEST(ArcsEliminator, ReplacesArcsByTheirTangents)
{
    using T = TypeParam;
    using Point = kxTPoint2d<T>;
    const kx2dArc<T> quarter({0, 0}, 1, 0, 90);
    const auto expectWay = [&](const kx2dContour<T>& contour, const std::vector<Point>& points)
    {
        EXPECT_TRUE(contour.IsContinuous(0));
        // A way of n elements has n + 1 points. A wrong count must leave the helper here, before
        // the loop steps past the last point.
        ASSERT_EQ(contour.GetElements().size() + 1, points.size());
        auto point = points.begin();
        for (const auto& element : contour.GetElements())
            EXPECT_LE((element->GetStartPoint() - *point++).Length(), this->tolerance);
        EXPECT_LE((contour.GetEndPoint() - *point).Length(), this->tolerance);
    };
    expectWay(*this->Eliminate(quarter), {{1, 0}, {1, 1}, {0, 1}});
    kx2dArc<T> reversed = quarter;
    reversed.Reverse();
    expectWay(*this->Eliminate(reversed), {{0, 1}, {1, 1}, {1, 0}});
    // The limit is a length of the tangents; a negative one is never enough.
    expectWay(*this->Eliminate(quarter, T(1.001)), {{1, 0}, {1, 1}, {0, 1}});
    // A tangent is radius * tan(sweep / 2) long, here 3 * tan 45° = 3, which just equals the
    // limit. Rounding at the odd start angles must not make it count as too long.
    for (const T start : {0, 10, 45, 200})
        EXPECT_EQ(this->Eliminate(kx2dArc<T>({0, 0}, 3, start, -90), 3)->GetElements().size(), 2u);
    for (const T limit : {T(0.5), T(-0.5)})
    {
        const auto limited = this->Eliminate(quarter, limit);
        expectWay(*limited, {{1, 0}, {1, T(0.5)}, {T(0.5), 1}, {0, 1}});
        // Joints alone can't tell an arc from its chord. The middle of this arc is about 0.15 away
        // from the chord, so a deviation near 0 shows that a smaller arc rounds the cut corner.
        EXPECT_NEAR(GetDeviation(kx2dArc<T>({T(0.5), T(0.5)}, T(0.5), 0, 90), *limited), 0, 1e-5);
    }
    const kx2dArc<T> half({0, 0}, 1, 0, 180);
    expectWay(*this->Eliminate(half, T(0.5)), {{1, 0}, {1, T(0.5)}, {-1, T(0.5)}, {-1, 0}});
    // The tangents of a half circle never meet, so without a limit there is no place to end them.
    EXPECT_MESSAGE(this->Eliminate(half), L"Parallel lines with no extension limit found");
}

TYPED_TEST(ArcsEliminator, KeepsWhatHasNoTangentsToMeet)
{
    using T = TypeParam;
    const kx2dArcsEliminator<T> eliminator(T(0.5));
    const auto large = this->MakeContour(kx2dArc<T>({0, 0}, 1, 0, 200));
    EXPECT_EQ(CountArcs(*eliminator.EliminateArcs(large, false)), 1);
    for (const T sweep : {0, -90})
        EXPECT_EQ(this->Eliminate(kx2dArc<T>({0, 0}, 1, 30, sweep), -1)->GetElements().size(), 1u);
    // A limited arc stays itself on request.
    const auto contour = this->MakeContour(kx2dArc<T>({0, 0}, 1, 0, 90));
    // The tangents of this arc are tan 15° = 0.27 long, within the limit of 0.5, so it gives two
    // lines. With the kept quarter they make up the three elements, which leaves none for the
    // point.
    contour->AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>({-1, 1}, 1, 0, 30)));
    contour->AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dPoint<T>(0, 0)));
    const auto result = eliminator.EliminateArcs(contour, true);
    ASSERT_EQ(result->GetElements().size(), 3u);
    EXPECT_EQ(&*result->GetElements().front(), &*contour->GetElements().front());
}
