/*
 * Tests a workpiece mesh that is checked against a solid counterpart, with a margin around the
 * mesh. MakePiece sets up the same pair of cubes for most tests. They check the sizes with margin,
 * the stretch of a move that collides, the retraction past a box, and the errors on wrong use.
 */
#include "cc/primitives/shapes/kxCollMesh.h"

#include "cc/primitives/contact/RetractFromTriangle.h"
#include "cc/primitives/reshape/StretchPrimitive.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"

using namespace cc;

namespace
{

using Point = kxFrame::Point;
using Mesh = cadcam::kxTMesh<double>;

const kxTolerance tolerance(measures::Units::METRIC, 0.01);
const Point up(0.0, 0.0, 1.0);

Mesh MakeCubeMesh(const Point& low, double size)
{
    return cadcam::kxContainerMesh<double>(MakeCube(low, size), measures::Units::METRIC);
}

/// A cube of 8 beside the axis, x from 0 to 8, that stands 50 up; against one from (20, -5, 45) to (30, 5, 55).
kxCollMesh MakePiece(double margin)
{
    const auto obstacle =
        solid::kxCollSolidObjectFactory().CreateFromObject(MakeCubeMesh({20.0, -5.0, 45.0}, 10.0), L"");
    // The height given is where the margin begins, not the mesh. With margin 1 the bottom is at
    // 49, the cube stands from 50 to 58, and the top is at 59.
    return kxCollMesh(MakeCubeMesh({0.0, -4.0, 0.0}, 8.0), 50.0 - margin, tolerance, obstacle, margin);
}

} // namespace

TEST(kxCollMesh, KnowsItsSize)
{
    kxCollMesh piece = MakePiece(1.0);
    EXPECT_EQ(piece.GetBottomHeight(), 49.0);
    EXPECT_EQ(piece.GetTopHeight(), 59.0);
    // The farthest corner from the axis is (8, 4), and the margin is added to its distance.
    EXPECT_DOUBLE_EQ(piece.GetTopRadius(), std::hypot(8.0, 4.0) + 1.0);
    EXPECT_DOUBLE_EQ(piece.GetEnclosingRadius(), std::hypot(8.0, 4.0, 58.0) + 1.0);
    // A negative margin must not shrink the box.
    EXPECT_EQ(MakePiece(-1.0).GetFrameBox(), MakePiece(0.0).GetFrameBox());
    // The mesh's own lower edge at 3 is kept: 49 + 3 = 52 is the bottom, and 52 + 8 and twice the
    // margin make 62.
    const kxCollMesh raised(MakeCubeMesh({0.0, -4.0, 3.0}, 8.0), 49.0, tolerance, {}, 1.0);
    EXPECT_EQ(raised.GetBottomHeight(), 52.0);
    EXPECT_EQ(raised.GetTopHeight(), 62.0);

    // A mesh can't be stretched: it keeps its height, and no filler is added to the part either.
    kxPrimitiveVector part(tolerance);
    StretchUpward(part, piece, 3.0);
    EXPECT_EQ(piece.GetTopHeight(), 59.0);
    EXPECT_EQ(part.GetSize(), 0u);
}

TEST(kxCollMesh, KeepsItsMarginAlongAMove)
{
    // With the margin the piece reaches to x = 9, so it meets the obstacle at 20 after 11 and
    // leaves it at 30 after 31. Begin and end are fractions of the move: from 20 to 40 it starts
    // inside and ends at (31 - 20) / 20 = 0.55. The last move stops 0.1 short.
    const struct
    {
        double from, to;
        kxCheckRes expected;
    } cases[] = {{0.0, 100.0, {0.11, 0.31, true}},
                 {20.0, 40.0, {0.0, 0.55, true}},
                 {0.0, 20.0, {0.55, 1.0, true}},
                 {0.0, 10.9, {}}};
    kxCollMesh piece = MakePiece(1.0);
    for (const auto& [from, to, expected] : cases)
    {
        piece.SetMotion(kxFrameMove({from, 0.0, 0.0}, {to, 0.0, 0.0}, up));
        // The piece is checked before it is copied, so the copy must give the right result even
        // when taken from a used piece.
        piece.Check();
        const kxCheckRes result = kxCollMesh(piece).Check();
        EXPECT_EQ(result.collides, expected.collides);
        EXPECT_NEAR(result.begin, expected.begin, 1e-6);
        EXPECT_NEAR(result.end, expected.end, 1e-6);
    }
}

TEST(kxCollMesh, RetractsPastItsCounterpart)
{
    kxCollMesh piece = MakePiece(0.0);
    // The same box as the counterpart in MakePiece, so the final Check can confirm the retraction.
    const cadcam::kx3dBoundingBox<double> obstacle({20.0, -5.0, 45.0}, {30.0, 5.0, 55.0});
    EXPECT_EQ(RetractMesh(piece, up, obstacle), 0.0);
    // The cube now spans x from 13 to 21, and its rear has to get from 13 to 30, hence 17.
    piece.SetPosition(kxFrame({13.0, 0.0, 0.0}, up, {1.0, 0.0, 0.0}));
    EXPECT_NEAR(RetractMesh(piece, {1.0, 0.0, 0.0}, obstacle), 17.0, 1e-5);
    EXPECT_FALSE(piece.Check().collides);
}

TEST(kxCollMesh, RefusesWhatItCannotCheck)
{
    EXPECT_MESSAGE(MakePiece(0.0).CheckPoint({}), L"cc::kxCollMesh::CheckMain: invalid use of kxCollMesh");
    // A missing counterpart is noticed by Check only, while a mesh without triangles already fails
    // in the constructor.
    EXPECT_MESSAGE(kxCollMesh(MakeCubeMesh({}, 1.0), 0.0, tolerance, nullptr, 0.0).Check(),
                   L"Accessing KX_NULL pointer");
    EXPECT_MESSAGE(kxCollMesh(Mesh(measures::Units::METRIC), 0.0, tolerance, nullptr, 0.0),
                   L"Uninitialized bounding box used");
}
