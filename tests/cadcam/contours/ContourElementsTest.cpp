/*
 * Checks the helpers that list, search and box the elements of contours. Lists are compared
 * element by element in contour order, by value for copies and by identity for arcs. The point
 * search and the box use small shapes whose answers can be read off the coordinates.
 */
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "support/RandomGeometry.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ContourElementsTest : public testing::Test
{
protected:
    static misc::kxAutoPointer<kx2dGeometry<T>> Line(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
    {
        return RandomGeometry<T>::Share2d(kx2dLine<T>(start, end));
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourElementsTest, Precisions);

} // namespace

TYPED_TEST(ContourElementsTest, ListsCopiesOfAllElementsAndTheArcsThemselves)
{
    using T = TypeParam;
    RandomGeometry<T> random(1, false);
    std::vector<kx2dContour<T>> contours;
    // Addresses of the elements held by the contours, kept to tell a copy from the element itself.
    std::vector<const kx2dGeometry<T>*> elements, arcs;
    for (int i = 0; i < 5; ++i)
    {
        // Asks for 0, 2, 4, 6 and 8 elements, so an empty contour is included and contours[2] has
        // the 4 expected below.
        contours.push_back(random.Contour2d(i * 2));
        for (const auto& element : contours.back().GetElements())
        {
            elements.push_back(element.Get());
            if (dynamic_cast<const kx2dArc<T>*>(element.Get()))
                arcs.push_back(element.Get());
        }
    }

    const auto copies = GetGeometries(contours);
    const auto shared = GetSharedGeometries(contours);
    ASSERT_EQ(copies.size(), elements.size());
    ASSERT_EQ(shared.size(), elements.size());
    for (std::size_t i = 0; i < elements.size(); ++i)
    {
        EXPECT_TRUE(kxIsEqual::IsEqual<T>(*copies[i], *elements[i], false));
        EXPECT_TRUE(kxIsEqual::IsEqual<T>(*shared[i], *elements[i], false));
        // Equal values are not enough for a copy: it has to be a different object.
        EXPECT_NE(copies[i].Get(), elements[i]);
    }
    EXPECT_EQ(GetGeometries(contours[2]).size(), 4u);
    EXPECT_EQ(GetSharedGeometries(contours[2]).size(), 4u);

    const auto collected = CollectArcs(contours);
    ASSERT_EQ(collected.size(), arcs.size());
    for (std::size_t i = 0; i < arcs.size(); ++i)
        EXPECT_EQ(collected[i].Get(), arcs[i]);
}

TYPED_TEST(ContourElementsTest, FindsTheGeometryThatLeavesAPoint)
{
    using T = TypeParam;
    const GeometryPointers<T> lines{this->Line({0, 0}, {1, 0}), this->Line({1, 0}, {2, 0})};
    // A tenth of the tolerance off the line still counts as on it; 20 times this, twice the
    // tolerance, does not.
    const T nothing = GeometryConstants<T>::relativeTolerance / 10;
    // Both lines touch this point, but only the second leaves it. At {2, 0} a line merely ends, so
    // nothing is found.
    EXPECT_EQ(FindGeometryThroughPoint<T>({1, 0}, lines), lines[1]);
    EXPECT_EQ(FindGeometryThroughPoint<T>({T(0.5), nothing}, lines), lines[0]);
    EXPECT_FALSE(FindGeometryThroughPoint<T>({2, 0}, lines));
    EXPECT_FALSE(FindGeometryThroughPoint<T>({T(0.5), 20 * nothing}, lines));

    // The opposite rule to the search above: the start is left out and the end belongs to the
    // geometry.
    EXPECT_FALSE(IsPointOnGeometryAfterStart<T>({0, 0}, *lines[0]));
    EXPECT_TRUE(IsPointOnGeometryAfterStart<T>({T(0.5), 0}, *lines[0]));
    EXPECT_TRUE(IsPointOnGeometryAfterStart<T>({1, 0}, *lines[0]));
}

TYPED_TEST(ContourElementsTest, BoxesASetAsAWhole)
{
    using T = TypeParam;
    // The empty polyline in the middle must not disturb the box, whose upper corner takes x from
    // {6, 5} and y from {5, 7}.
    const std::vector<kx2dPolyLine<T>> polyLines{kx2dPolyLine<T>({{0, 0}, {1, 1}}), kx2dPolyLine<T>(),
                                                 kx2dPolyLine<T>({{5, 7}, {6, 5}})};
    EXPECT_EQ(GetBoundingBox(polyLines), kx2dBoundingBox<T>({0, 0}, {6, 7}));
    // With no points at all the box stays uninitialized instead of shrinking to the origin.
    EXPECT_FALSE(GetBoundingBox(std::vector<kx2dContour<T>>(2)).IsInitialized());
}
