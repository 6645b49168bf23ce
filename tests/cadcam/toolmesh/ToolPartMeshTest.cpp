/*
 * Checks how solid definitions turn into triangle meshes. Mesh sends a kxToolPartMeshCreator
 * through a definition and takes the result, Extrude wraps an outline into a prism, and
 * ExpectSolid asks for a closed surface of a known volume. A positive offset shrinks a solid and a
 * negative one lets it grow with rounded corners; the expected volumes follow from that. Solids
 * given as meshes take another path and keep their size.
 */
#include "cadcam/toolmesh/kxToolPartMeshCreator.h"

#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "support/Random.h"
#include "support/SolidMeshes.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using Point = kxTPoint3d<double>;
using Points = kx2dPolyLine<double>::Points;
constexpr auto metric = measures::Units::METRIC;
constexpr double pi = std::numbers::pi;

template <class T>
kxTMesh<T> Mesh(const kxSolidDefinition<T>& solid, double offset = 0)
{
    kxToolPartMeshCreator<T> creator(T(offset), T(0.0005));
    solid.AcceptVisitor(creator);
    return creator.GetMesh();
}

// The outline lies at level 2 along the direction. The extrusion counts in the frame of the
// outline, with its z along the direction.
template <class T = double>
kxExtrudedSolidDefinition<T> Extrude(const typename kx2dPolyLine<T>::Points& corners, kxTPoint3d<T> extrusion,
                                     kxTPoint3d<T> direction = {0, 0, 1})
{
    kx2dPolyLine<T> outline(corners);
    outline.Close();
    return {typename kxExtrudedSolidDefinition<T>::PolyLineData{{outline}, 2, kx3dPoint<T>(direction)},
            kx3dPoint<T>(extrusion), metric};
}

template <class T>
void ExpectSolid(const kxTMesh<T>& mesh, double volume, double tolerance)
{
    EXPECT_TRUE(IsClosedSurface(mesh));
    EXPECT_NEAR(GetEnclosedVolume(mesh), volume, tolerance);
}

TEST(ToolPartMesh, RevolvedSolidsAndWiresShrinkByTheOffset)
{
    const kxRevolvedSolidDefinition<float> cylinder(kx2dPolyLine<float>({{3, 0}, {3, 10}}), metric);
    // Radius 3 - 1 and height 10 - 2 give 4 * 8 * pi.
    ExpectSolid(Mesh(cylinder, 1), 32 * pi, 0.02);
    EXPECT_EQ(Mesh(cylinder, 4).GetTriangleCount(), 0u);
    ExpectSolid(Mesh(kxWireSolidDefinition<double>(6, 3, metric, false)), 18 * pi, 0.05);
    ExpectSolid(Mesh(kxWireSolidDefinition<double>(6, 2, metric, false)), 18 * pi, 0.05);
    EXPECT_EQ(Mesh(kxWireSolidDefinition<double>(6, 2, metric, true), 1).GetBoundingBox().min, Point(-2, -2, -9999));
}

TEST(ToolPartMesh, OnlyAGivenMeshIsAddedAsOneAndIsNeverOffset)
{
    const kxMeshSolidDefinition<double> cube(kxMeshFactory<double>::CreateBoxMesh({0, 0, 0}, {1, 1, 1}, metric));
    kxToolPartMeshCreator<double> creator(0.3, 0.01);
    EXPECT_TRUE(creator.IsMeshGenerated());
    cube.AcceptVisitor(creator);
    EXPECT_FALSE(creator.IsMeshGenerated());

    const misc::kxAutoPointer<kxTMesh<float>> target(new kxTMesh<float>(metric));
    const auto placement = MakeTranslationMatrix<float>({0, 0, 5});
    // Must leave the target as it is: a wire around the axis would stretch the box expected below
    // to negative x.
    AddMeshDefinitionMesh(target, kxWireSolidDefinition<double>(6, 3, metric, false), placement, 0.3f, 0.01f);
    AddMeshDefinitionMesh(target, cube, placement, 0.3f, 0.01f);
    EXPECT_EQ(target->GetBoundingBox(), kx3dBoundingBox<float>({0, 0, 5}, {1, 1, 6}));
}

template <class T>
void CheckRandomPrisms()
{
    Random random(4);
    for (int n = 0; n < GetCaseCount(60); ++n)
    {
        kx2dPolyLine<T> star;
        // The nine corners span 8 * 0.7 = 5.6, less than a full turn, so the outline doesn't cross
        // itself. The sign sets its sense of rotation.
        const double turn = random.Flip() ? 0.7 : -0.7;
        for (int i = 0; i < 9; ++i)
            star.GetPoints().push_back(T(random.Number(1, 9)) * kxTPoint2d<T>(std::cos(i * turn), std::sin(i * turn)));
        star.Close();
        kxTPoint3d<T> direction;
        direction[n % 3] = 1;
        const kxTPoint3d<T> extrusion(0, 0, random.Flip() ? 3 : -3), shear = random.Point3d<T>(1);
        const auto prism = Extrude<T>(star.GetPoints(), extrusion, direction);
        kx3dBoundingBox<T> box;
        EXPECT_EQ(Mesh(prism).GetBoundingBox(), prism.GetBoundingBox(box));
        // Shifting the far end sideways leaves the volume at depth times area.
        const kxTMesh<T> sheared = Mesh(Extrude<T>(star.GetPoints(), {shear.x, shear.y, extrusion.z}, direction));
        ExpectSolid(sheared, 3 * GetArea(star), 1e-3);
        EXPECT_TRUE(DoNormalsFollowCorners(sheared));
    }
}

TEST(ExtrudedSolidMesh, HasTheAreaTimesTheDepthInEveryDirection)
{
    CheckRandomPrisms<double>();
    CheckRandomPrisms<float>();
}

TEST(ExtrudedSolidMesh, IsClosedAlsoWhereCornersLieOnOneLine)
{
    Random random(9);
    for (int n = 0; n < 300; ++n)
    {
        // Even rounds stay parallel to the axes. Odd ones are turned, so that rounding can move
        // corners slightly off their common line.
        const double turn = n % 2 * random.Number(0, pi);
        kx2dPolyLine<float> skyline;
        const auto add = [&](int x, int y)
        {
            // Neighbouring columns of equal height share a corner. The second copy is dropped, and
            // the first stays in the middle of a straight edge.
            AddPointIfDistinct(skyline, kxTPoint2d<float>(x * std::cos(turn) - y * std::sin(turn),
                                                          x * std::sin(turn) + y * std::cos(turn)));
        };
        int area = 0;
        for (int x = 0; x < 8; ++x)
        {
            const int height = random.Integer(1, 4);
            add(x, height);
            add(x + 1, height);
            area += height;
        }
        add(8, 0);
        add(0, 0);
        ExpectSolid(Mesh(Extrude<float>(skyline.GetPoints(), {0, 0, 1})), area, 1e-4);
    }
}

TEST(ExtrudedSolidMesh, IsOffsetOnAllSides)
{
    const Points square{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    // Grown by 1, the square has the area 16 + 4 * 4 + pi, and the depth is 3 + 2.
    ExpectSolid(Mesh(Extrude(square, {0, 0, -3}), -1), 5 * (32 + pi), 0.02);
    ExpectSolid(Mesh(Extrude(square, {0, 0, 3}), 1), 4, 1e-9);
    EXPECT_EQ(Mesh(Extrude(square, {2, -1, 3})).GetBoundingBox(), kx3dBoundingBox<double>({0, -1, 2}, {6, 4, 5}));
    // A depth of 1 can't lose 0.6 at both ends, so they meet halfway, at 2 + 0.5.
    EXPECT_EQ(Mesh(Extrude(square, {0, 0, 1}), 0.6).GetBoundingBox().min.z, 2.5);
    // The offset is more than half the width of 4.
    EXPECT_EQ(Mesh(Extrude(square, {0, 0, 9}), 2.5).GetTriangleCount(), 0u);
}

TEST(ExtrudedSolidMesh, MayFallApartOrShutInAHollow)
{
    const Points dumbbell{{0, 0},  {4, 0}, {4, 1.5}, {6, 1.5}, {6, 0}, {10, 0},
                          {10, 4}, {6, 4}, {6, 2.5}, {4, 2.5}, {4, 4}, {0, 4}};
    // The bar is 1 high and vanishes, as it loses 0.6 from both sides. Two squares of 2.8 with the
    // depth 2.2 - 1.2 = 1 stay. Where the bar joined them they bulge a little between arcs around
    // the inner corners, together by some 0.15.
    ExpectSolid(Mesh(Extrude(dumbbell, {0, 0, 2.2}), 0.6), 2 * 2.8 * 2.8 + 0.15, 0.1);
    const Points clamp{{0, 0}, {10, 0}, {10, 4.99}, {8, 4.99},  {8, 2},   {2, 2},
                       {2, 8}, {8, 8},  {8, 5.01},  {10, 5.01}, {10, 10}, {0, 10}};
    // The slit of 0.02 closes and shuts in the hollow, whose 6 * 6 shrinks to 4 * 4 = 16. The
    // outside grows to 100 + 40 + pi and the depth to 3.
    ExpectSolid(Mesh(Extrude(clamp, {0, 0, 1}), -1), 3 * (140 + pi - 16), 0.02);
}

} // namespace
