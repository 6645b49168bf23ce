/*
 * Makes meshes from revolved profiles, rings of silhouettes and basic shapes and compares them
 * with volumes known by formula. The enclosed volume is signed, so a positive result also shows
 * that the faces look outwards. Flat or unusable input is checked through triangle counts and
 * error messages.
 */
#include "cadcam/mesh/kxMeshFactory.h"

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "support/Exceptions.h"
#include "support/SolidMeshes.h"

using namespace cadcam;

namespace
{

constexpr auto inch = measures::Units::INCH;
constexpr double pi = std::numbers::pi;

template <class T>
class MeshFactory : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MeshFactory, Precisions);

TYPED_TEST(MeshFactory, RevolvesProfilesIntoClosedSolidsThatFaceOutwards)
{
    using T = TypeParam;
    const struct
    {
        const char* name;
        kx2dPolyLine<T> profile;
        // Takes x as the radius and y as the height: the ring has pi * (25 - 4) * 1 = 21 pi, the
        // cone pi * 9 * 10 / 3 = 30 pi. Open ends of a profile have to be capped towards the axis
        // to reach these values.
        double volume;
    } cases[] = {
        {"from axis to axis", kx2dPolyLine<T>({{0, 0}, {3, 0}, {3, 10}, {0, 10}}), 90 * pi},
        {"needs both caps", kx2dPolyLine<T>({{3, 0}, {3, 10}}), 90 * pi},
        {"downwards", kx2dPolyLine<T>({{0, 10}, {3, 0}}), 30 * pi},
        {"ring", kx2dPolyLine<T>({{2, 0}, {5, 0}, {5, 1}, {2, 1}, {2, 0}}), 21 * pi},
        {"starts a hair beside the axis", kx2dPolyLine<T>({{T(1e-5), 0}, {3, 10}}), 30 * pi},
    };
    for (const auto& [name, profile, volume] : cases)
        for (const RevolutionAxis axis : {RevolutionAxis::Y, RevolutionAxis::Z})
        {
            SCOPED_TRACE(name);
            const auto mesh = kxMeshFactory<T>::CreateRevolvedMesh(inch, profile, T(0.001), axis);
            EXPECT_EQ(mesh->GetUnits(), inch);
            EXPECT_TRUE(IsClosedSurface(*mesh));
            EXPECT_TRUE(DoNormalsFollowCorners(*mesh));
            EXPECT_NEAR(GetEnclosedVolume(*mesh), volume, 1e-4 * volume);
        }
    // A profile of two equal points gives an empty mesh, not a null pointer.
    EXPECT_EQ(kxMeshFactory<T>::CreateRevolvedMesh(inch, kx2dPolyLine<T>({{1, 1}, {1, 1}}), 1, RevolutionAxis::Z)
                  ->GetTriangleCount(),
              0u);
}

TEST(MeshFactory, LoftsAnyRingOfSilhouettes)
{
    using Factory = kxMeshFactory<double>;
    Factory::Silhouettes ring;
    // Corners of a 2 by 2 square around (10, 1), each drawn up to height 5, so the volume is 20.
    for (const auto& [x, y] : {std::pair(11., 0.), {11., 2.}, {9., 2.}, {9., 0.}})
        ring.push_back(kx3dPolyLine<double>({{x, y, 0}, {x, y, 5}}));
    const auto loft = [&](bool flip, CapsMode caps)
    { return Factory::CreateMeshFromSilhouettes(inch, ring, flip, caps, RevolutionAxis::Z, 10, 1); };
    EXPECT_NEAR(GetEnclosedVolume(*loft(false, CapsMode::Both)), 20, 1e-9);
    EXPECT_NEAR(GetEnclosedVolume(*loft(true, CapsMode::Both)), -20, 1e-9);
    // Four sides of two triangles each and one cap of four make 12.
    EXPECT_EQ(loft(false, CapsMode::End)->GetTriangleCount(), 12u);

    // From here the ring gets worse step by step: unequal silhouettes, then an empty one as well,
    // then only that one left. The messages show the order of the checks: the number of profiles,
    // then empty ones, then unequal ones.
    ring.back().GetPoints().pop_back();
    EXPECT_MESSAGE(loft(false, CapsMode::None),
                   L"kxMeshFactory::ValidateSilhouttes -> All profiles must contain the same number of points!");
    ring.front().GetPoints().clear();
    EXPECT_MESSAGE(loft(false, CapsMode::None), L"kxMeshFactory::ValidateSilhouttes -> Profiles must not be empty!");
    ring.resize(1);
    EXPECT_MESSAGE(loft(false, CapsMode::None),
                   L"kxMeshFactory::ValidateSilhouttes -> Profile list must contain at least two profiles!");
}

TEST(MeshFactory, MeshesEveryShapeInItsPlace)
{
    // The points are 5 apart, the height of the round shapes below. The truncated cone, for one,
    // has pi * 5 / 3 * (1 + 4 + 16) = 35 pi.
    const kxTPoint3d<double> a(1, 2, 3), b(4, -2, 3);
    // The centre of the bounding box is compared for each shape, its lower corner only where the
    // shape's own box fits tightly.
    const auto check = [](const kx3dShape<double>& shape, double volume, bool hasTightBox = true)
    {
        const auto mesh = kxMeshFactory<double>::CreateShapeMesh(shape, inch, 0.005);
        EXPECT_TRUE(IsClosedSurface(*mesh));
        EXPECT_TRUE(DoNormalsFollowCorners(*mesh));
        EXPECT_NEAR(GetEnclosedVolume(*mesh), volume, 0.005 * volume);
        const auto &box = mesh->GetBoundingBox(), &expected = shape.GetBoundingBox();
        EXPECT_TRUE((box.min + box.max).IsTolerantEqual(expected.min + expected.max, 0.02));
        EXPECT_TRUE(!hasTightBox || box.min.IsTolerantEqual(expected.min, 0.02));
    };
    check(kxBox<double>(a, 2, -3, 4, {1, 1, 0}, 30), 24);
    check(kxSphere<double>(a, 3), 36 * pi);
    check(kxCylinder<double>(a, 2, b), 20 * pi);
    check(kxCone<double>(a, 3, b), 15 * pi);
    check(kxTruncatedCone<double>(a, 1, b, 4), 35 * pi);
    // A cylinder of radius 4 and height 5 gives 80 pi. The half-round rim of radius 5 / 2 = 2.5
    // around it adds 25 pi * pi and 4 / 3 * 15.625 * pi.
    check(kxClosedTorus<double>(a, b, 4), pi * (80 + 25 * pi + 4. / 3 * 15.625), false);

    EXPECT_EQ(kxMeshFactory<double>::CreateShapeMesh(kxCylinder<double>(a, 0.5, b), inch, 0.5)->GetTriangleCount(),
              40u);
    // Without an extent in one direction, only two faces of two triangles each remain.
    EXPECT_EQ(kxMeshFactory<double>::CreateShapeMesh(kxBox<double>(a, 2, 0, 4), inch, 0.5)->GetTriangleCount(), 4u);
}

} // namespace
