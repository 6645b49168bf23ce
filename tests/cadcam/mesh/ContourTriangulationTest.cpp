/*
 * Triangulates nested outlines in each coordinate plane and checks the area, points and units of
 * the mesh. The outlines are shuffled and run in mixed directions, so the nesting alone has to
 * tell holes from islands. The area is summed as a vector, which shows its size and the side the
 * faces look to in one value.
 */
#include "cadcam/mesh/ContourTriangulation.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

template <class T>
class ContourTriangulationTest : public testing::Test
{
protected:
    static kx2dPolyLine<T> MakeSquare(T low, T high, bool isClockwise)
    {
        kx2dPolyLine<T> square({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
        if (isClockwise)
            square.Reverse();
        return square;
    }
    /// Half the sum of the face normals.
    static kxTPoint3d<T> GetAreaVector(const kxTMesh<T>& mesh)
    {
        // A face normal here is as long as twice the area of its triangle, so half the sum is the
        // area, pointing the way the faces look.
        kxTPoint3d<T> sum;
        for (const auto& triangle : mesh.GetTriangles())
            sum += triangle.normal;
        return sum / T(2);
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourTriangulationTest, Precisions);

} // namespace

TYPED_TEST(ContourTriangulationTest, LeavesHolesOpenAndFillsIslands)
{
    using T = TypeParam;
    const auto triangulate = [](const std::vector<kx2dPolyLine<T>>& outlines, bool isReversed, CoordinatePlane plane)
    { return TriangulateOutlines(outlines, 7, measures::Units::METRIC, isReversed, plane); };
    // In any order and direction: a square with two holes, one of which holds an island.
    const std::vector<kx2dPolyLine<T>> outlines{this->MakeSquare(3, 4, true), this->MakeSquare(0, 10, false),
                                                this->MakeSquare(2, 5, true), this->MakeSquare(6, 8, false),
                                                kx2dPolyLine<T>({{1, 1}, {2, 1}, {1, 1}})};
    const struct
    {
        CoordinatePlane plane;
        // The cross product of x and z is -y, hence the negative normal of the XZ plane.
        kxTPoint3d<T> normal;
    } cases[] = {{CoordinatePlane::XY, {0, 0, 1}}, {CoordinatePlane::XZ, {0, -1, 0}}, {CoordinatePlane::YZ, {1, 0, 0}}};
    for (const auto& [plane, normal] : cases)
        for (const bool isReversed : {false, true})
        {
            const kxTMesh<T> mesh = triangulate(outlines, isReversed, plane);
            // 100 for the outer square, less the holes of 9 and 4, plus the island of 1, gives 88.
            EXPECT_EQ(this->GetAreaVector(mesh), normal * T(isReversed ? -88 : 88));
            // Four corners for each of the four squares: the repeated closing points and the
            // outline without area add none.
            EXPECT_EQ(mesh.GetPoints().size(), 16u);
            EXPECT_EQ(mesh.GetUnits(), measures::Units::METRIC);
            for (const auto& point : mesh.GetPoints())
                EXPECT_EQ(std::abs(DotProduct(point, normal)), 7);
        }
    EXPECT_EQ(triangulate({outlines[1]}, false, CoordinatePlane::XY).GetTriangleCount(), 2u);
    EXPECT_EQ(triangulate({}, false, CoordinatePlane::XY).GetTriangleCount(), 0u);
}
